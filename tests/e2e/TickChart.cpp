/*
 * Picks an indicator and a benchmark symbol for the tick chart through its context menu, quits,
 * and looks for both after a second start with the same Terminal.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(TickChart, KeepsItsIndicatorAndBenchmarksOverARestart)
{
    Terminal terminal;
    auto inChart = [](const std::string& text) { return Text(text).In(Class("CTickChartWnd")); };
    auto open = [&] {
        terminal.Start();
        terminal.SignIn();
        terminal.Type("2330");
        terminal.Press("Return");
        terminal.WaitFor(inChart("13:30"));
    };
    auto openDialog = [&](const std::string& command) {
        terminal.RightClick(Class("CTickChartWnd"));
        terminal.Click(Command(command));
    };
    open();
    openDialog("即時指標...");
    terminal.Click(Control(1198));
    terminal.DoubleClick(Text("內外盤成交比"));
    terminal.WaitFor(inChart("內外盤成交比"));

    openDialog("參考指標商品...");
    terminal.Click(Control(1122));
    terminal.Type("2317");
    terminal.Click(Control(1));
    terminal.WaitUntilGone(Control(1122));
    // The program has to end before the second start, which must show both choices without anyone
    // picking them again.
    EXPECT_EQ(terminal.Quit(), 0);

    open();
    terminal.WaitFor(inChart("內外盤成交比"));
    openDialog("參考指標商品...");
    // The benchmark is looked for in the dialog's text, so the dialog has to be opened once more.
    terminal.WaitFor(TextWith("2317 "));
}
