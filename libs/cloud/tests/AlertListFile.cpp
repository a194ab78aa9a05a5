/*
 * Takes one alert through reading, merging and writing, starting from a base with date 5 that
 * still waits. Each case changes the alert on one side or both and says which state must win.
 */
#include "libs/cloud/AlertListFile.h"

#include <gtest/gtest.h>

TEST(AlertListFile, AnAlertIsAsTheUserHasSetItLast)
{
    auto file = [](const std::string& alerts) { return "<AlertList>" + alerts + "</AlertList>"; };
    enum State : int { Met, Waits };
    // A higher date stands for a newer setting; `Met` turns Active to 0 and leaves the date as it
    // is.
    auto setOn = [](int date, State state = Waits) {
        return FormatText("<Alert Value=\"600\" Date=\"%d\" Trades=\"9\" Active=\"%d\"/>", date, int(state));
    };
    struct {
        const char* what;
        std::string mine, theirs, merged;
    } cases[] = {
        { "met there", setOn(5), setOn(5, Met), setOn(5, Met) },
        { "set again here", setOn(6), setOn(5), setOn(6) },
        { "set again here, met there", setOn(6), setOn(5, Met), setOn(6) },
        { "met here, set again there", setOn(5, Met), setOn(6), setOn(6) },
        { "set again by both", setOn(7), setOn(6, Met), setOn(7) },
        { "deleted here, met there", "", setOn(5, Met), "" },
        { "deleted here, set again there", "", setOn(6), setOn(6) },
    };
    auto before = *ReadAlertListFile(file(setOn(5)));
    for (auto& [what, mine, theirs, merged] : cases) {
        auto lists = MergeLists(before, *ReadAlertListFile(file(mine)), *ReadAlertListFile(file(theirs)));
        // Both files are read back before they are compared, so their lists count and not their
        // exact text.
        EXPECT_EQ(ReadAlertListFile(ReplaceAlerts(file(mine), lists, file(theirs))), ReadAlertListFile(file(merged)))
            << what;
    }
}
