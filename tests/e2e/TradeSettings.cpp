/*
 * Sets a safety limit in one run of the program and expects to read it again in a second, after a
 * normal end.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

TEST(TradeSettings, ASafetyLimitOutlivesTheProgram)
{
    Terminal terminal;
    terminal.StartBroker();
    for (bool isFirstRun : { true, false }) {
        terminal.Start();
        terminal.SignIn();
        if (!isFirstRun) // it may be set before
            terminal.SignInToTrading();
        terminal.Choose({ Command("選單"), Command("交易設定"), Command("下單保險設定...") });
        if (isFirstRun) {
            terminal.Click(Control(1198).In(Class("CTradeSafeStockTab")));
            terminal.Press("Tab");
            terminal.Type("37");
        }
        // Checked in both runs: first it shows that the typing was taken, then, with nothing
        // typed, that the value was stored.
        terminal.WaitFor(Control(1121).Reading("37").Enabled());
        terminal.Click(Control(IDOK).Reading("確定"));
        terminal.WaitUntilGone(Class("CTradeSafeSettingDlg"));
        EXPECT_EQ(terminal.Quit(), 0);
    }
}

}
