/*
 * Tests that a chart type chosen from the context menu, and a figure drawn on that chart, outlast
 * a restart. The first run chooses, draws and quits; the second signs in again and only waits for
 * the same two texts, without opening the chart itself.
 */
#include "charts/kchart/KChartCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(LineBreak, IsChosenFromTheMenuDrawnOnAndThereAfterARestart)
{
    constexpr UINT LineBreakType = CmdFirstChartType + 5;
    const auto chart = Class("CTLBChartWnd"), menu = Class("CXTPPopupBar"), tag = Class("CToolYValueWnd");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Text("2317.TW").In(Class("CQuotePaneWnd")));
    terminal.Press("F8");
    terminal.WaitFor(TextWith("2317").In(Class("CTAChartWnd")));
    terminal.RightClick(Class("CTAChartWnd"));
    terminal.Choose({ Command("圖形").In(menu), Command("主圖種類").In(menu), Command(LineBreakType).In(menu) });
    terminal.WaitFor(TextWith("新價線3").In(chart));

    terminal.DoubleClick(chart);
    terminal.WaitFor(tag);
    terminal.Press("Escape");
    terminal.WaitUntilGone(tag);
    auto corner = terminal.WaitFor(chart).rect.TopLeft();
    terminal.RightClick(chart);
    terminal.Choose({ Command("分析工具").In(menu), Command(7155).In(menu) });
    // An open menu would take the mouse, so the drag waits until it is gone.
    terminal.WaitUntilGone(menu);
    // Both points are offsets from the chart's corner, so the drag runs up and to the right
    // wherever the window stands.
    terminal.DragAt(corner + CSize(300, 290), corner + CSize(600, 60));
    terminal.WaitFor(TextWith("( 0.618)").In(chart));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(TextWith("新價線3").In(chart));
    terminal.WaitFor(TextWith("( 0.618)").In(chart));
    EXPECT_EQ(terminal.Quit(), 0);
}
