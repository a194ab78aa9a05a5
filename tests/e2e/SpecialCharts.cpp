/*
 * Switches a chart to two special kinds in turn and checks that the last one is used again after a
 * restart.
 */
#include "charts/kchart/KChartCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(SpecialCharts, ReplaceTheKChartAndComeBackAfterARestart)
{
    constexpr UINT PointAndFigure = CmdFirstChartType + 3, TwoSymbols = CmdFirstChartType + 4;
    const auto quotes = Class("CQuotePaneWnd"), menu = Class("CXTPPopupBar");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Text("2317.TW").In(quotes));
    terminal.Press("F8");
    // The chart passed in is the one shown before the switch. The second call therefore waits for
    // the window that the first has brought, and so confirms the first switch.
    auto choose = [&](const Match& chart, UINT type) {
        terminal.WaitFor(TextWith("2317").In(chart));
        terminal.RightClick(chart);
        terminal.Click(Command("圖形").In(menu));
        terminal.Click(Command("主圖種類").In(menu));
        terminal.Click(Command(type).In(menu));
    };
    choose(Class("CTAChartWnd"), PointAndFigure);
    choose(Class("COXChartWnd"), TwoSymbols);
    terminal.WaitFor(TextWith("TSE").In(Class("CDuelChartWnd")));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    // Opens a chart without choosing a kind, so the two-symbol window must come from the stored
    // choice.
    terminal.Choose({ Command("技術分析").In(Class("CEazyToolBar")), Command("加權指數").In(menu) });
    terminal.WaitFor(TextWith("TSE").In(Class("CDuelChartWnd")));
    EXPECT_EQ(terminal.Quit(), 0);
}
