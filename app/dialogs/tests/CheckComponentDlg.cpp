#include "app/dialogs/CheckComponentDlg.h"

#include <gtest/gtest.h>

TEST(Components, AreFetchedWhenMissingOrOlder)
{
    struct {
        const char *installed, *attributes;
        bool isOutdated;
    } cases[] = {
        { "1.9", "Version='1.10' MustRemove='1' Path='p'", true },
        { "1.10", "Version='1.9' MustRemove='1' Path='p'", false },
        { "2", "Version='2.0' MustRemove='1' Path='p'", false },
        { "", "Version='0' MustRemove='1' Path='p'", true },
        { "", "Version='1' MustRemove='0' Path='p'", false },
        { "", "Version='1' MustRemove='1'", false },
        { "", "MustRemove='1' Path='p'", false },
    };
    for (auto& c : cases) {
        auto manifest = std::string("<R><Modules><M Name='n' UnInstallKey='k' ") + c.attributes + "/></Modules></R>";
        auto found = FindOutdatedComponents(manifest, [&](const CString&) { return CString(c.installed); });
        EXPECT_EQ(!found.empty(), c.isOutdated) << c.installed << " " << c.attributes;
    }
}
