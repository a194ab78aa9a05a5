#include "services/ProductCatalogue.h"

#include "platform/res/module.h"
#include "platform/text/mbcs.h"

#include <gtest/gtest.h>

namespace {

CProductCatalogue MakeCatalogue()
{
    CProductCatalogue catalogue;
    catalogue.Load(
        "<ECCenter><ECURL><P IDList='9' Display='no product'/></ECURL>"
        "<Exch><P IDList='7,8' Display='港股' Cost='100;50;30' SubDisplay='Basic;Plus;Pro' SubIDList='a;b,c'/></Exch>"
        "<News><P IDList='CNW' Display='新聞'/></News></ECCenter>");
    return catalogue;
}

}

TEST(ProductCatalogue, NamesProductsAndTheirAddOns)
{
    struct {
        const char *id, *subId, *name;
    } cases[] = { { "8", "", "港股(Basic)" }, { "7", "a", "港股(Plus)" }, { "7", "c", "港股(Pro)" }, { "7", "x", "" },
        { "CNW", "", "新聞" }, { "9", "", "" } };
    auto catalogue = MakeCatalogue();
    for (auto& c : cases)
        EXPECT_EQ(catalogue.GetProductDisplayName(c.id, c.subId), c.name) << c.id << " " << c.subId;
    catalogue.Load("<ECCenter><Exch>");
    EXPECT_FALSE(catalogue.FindProduct("7", ""));
}

TEST(ProductCatalogue, TellsWhatEndsSoonAndWhatHasEnded)
{
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    struct {
        const char *id, *end, *reminder;
        bool isExpired;
        bool isOn = true;
    } cases[] = {
        { "CNW", "202503031459", "新聞4小時59分鐘後即將到期\r\n", false },
        { "CNW", "202503031300", "新聞3小時後即將到期\r\n", false },
        { "CNW", "202503031020", "新聞20分鐘後即將到期\r\n", false },
        { "CNW", "202503031501", "", false },
        { "FEX", "202503031100", "", false }, // in no product
        { "CNW", "202503031000", "", true },
        { "CNW", "20250303", "", true },
        { "CNW", "20250303", "", false, false },
        { "CNW", "", "", false },
    };
    CTime now(2025, 3, 3, 10, 0, 0);
    for (auto& c : cases) {
        QosAuth right { .on = c.isOn };
        CopyFixed(right.id, c.id);
        CopyFixed(right.end, c.end);
        EXPECT_EQ(DescribeExpiring(MakeCatalogue().FindExpiring({ &right, 1 }, now)), c.reminder) << c.end;
        EXPECT_EQ(!FindExpired({ &right, 1 }, now).empty(), c.isExpired) << c.end;
    }
}
