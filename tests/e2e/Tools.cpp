#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Chart = Class("CTAChartWnd");
const auto Quotes = Class("CQuotePaneWnd");
const auto Tag = Class("CToolYValueWnd");
const auto Inspector = Class("CInspector");

}

TEST(Tools, ReadBothChartsWithTheCrossHair)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Text("2317.TW").In(Quotes));
    terminal.Type("2330");
    terminal.Press("Return");
    terminal.DoubleClick(Class("CTickChartWnd"));
    terminal.WaitFor(Inspector);
    terminal.Press("ctrl+Left ctrl+Left ctrl+Left");
    terminal.WaitFor(Tag);
    terminal.Click(Class("CTickChartWnd"));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Inspector);
    terminal.WaitUntilGone(Tag);

    terminal.Press("F8");
    terminal.WaitFor(Text("日線圖").In(Chart));
    terminal.DoubleClick(Text("1475").In(Chart));
    terminal.WaitFor(Text("2026/01/05").In(Tag));
    terminal.Press("Left");
    terminal.WaitFor(Text("2026/01/02").In(Tag));
    terminal.WaitFor(Text("2026/01/02").In(Chart));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Tag);
    EXPECT_EQ(terminal.Quit(), 0);
}
