/*
 * Types one symbol into the watch list, deletes another and checks both changes after a restart.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(WatchListEditing, TypedAndDeletedSymbolsOutlastARestart)
{
    auto row = [](const char* id) { return Text(id).In(Class("CQuotePaneWnd")); };
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Click(row("OTC.TW"));
    terminal.Type("1819");
    terminal.Press("Insert");
    terminal.WaitFor(row("1819.TW"));
    // The new row stands selected above OTC.TW, so Down leads back to it before Delete.
    terminal.Press("Down Delete");
    terminal.WaitUntilGone(row("OTC.TW"));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(row("1819.TW"));
    EXPECT_FALSE(terminal.Shows(row("OTC.TW")));
    EXPECT_EQ(terminal.Quit(), 0);
}
