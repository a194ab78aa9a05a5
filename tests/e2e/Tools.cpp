/*
 * Uses the tools of the charts: the cross hair with its value tags, and figures that belong to a
 * symbol and outlast a restart. Both tests share the matches below. Figures are recognized by the
 * texts drawn with them, and places for the mouse are reckoned from such a text or from the
 * chart's corner.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Chart = Class("CTAChartWnd");
const auto Quotes = Class("CQuotePaneWnd");
const auto Menu = Class("CXTPPopupBar");
const auto Tag = Class("CToolYValueWnd");
const auto Inspector = Class("CInspector");
const auto Level = TextWith("( 0.618)").In(Chart);
// The color of the lines is read off the label of this level, as a seen text carries its color.
const auto WhiteLevel = Level.Where("white", [](auto& seen) { return seen.color == RGB(255, 255, 255); });

// Mixes the color of the figure's lines from their yellow.
void MakeLevelsWhite(Terminal& terminal)
{
    constexpr int ColorCommand = 25153, LineColor = 1101, Blue = 708;
    const auto colors = Window("顏色"), mixer = Window("色彩"), more = Text("其他顏色...");
    auto text = terminal.WaitFor(Level).rect;
    // A point on the level's line, which runs at the lower edge of its label, 60 pixels behind the
    // text. A label that ends at x 160 and y 90 gives the point 220, 90.
    CPoint line(text.right + 60, text.bottom);
    terminal.ClickAt(line);
    terminal.ClickAt(line, Terminal::RightButton);
    terminal.Click(Command(ColorCommand));
    terminal.Click(Control(LineColor).In(colors));
    terminal.Click(more);
    terminal.WaitFor(mixer);
    EXPECT_FALSE(terminal.Shows(more)) << "the palette stays behind it";
    // Yellow has full red and green already, so 255 in the blue field alone makes 255, 255, 255.
    terminal.DoubleClick(Control(Blue).In(mixer));
    terminal.Type("255");
    // The mixer was opened from the other dialog and has to close first. Both have a button with
    // the id IDOK, so each click names its window and waits until that window is gone.
    for (auto& dialog : { mixer, colors }) {
        terminal.Click(Control(IDOK).In(dialog));
        terminal.WaitUntilGone(dialog);
    }
    terminal.WaitFor(WhiteLevel);
}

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
    // The click brings the keyboard back from the inspector to the chart; Escape must then take
    // away the inspector and the tag.
    terminal.Click(Class("CTickChartWnd"));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Inspector);
    terminal.WaitUntilGone(Tag);

    terminal.Press("F8");
    terminal.WaitFor(Text("日線圖").In(Chart));
    terminal.DoubleClick(Text("946").In(Chart));
    terminal.WaitFor(Text("2026/01/05").In(Tag));
    // 2026/01/05 is a Monday, and one step to the left must reach Friday 2026/01/02: the cross
    // hair goes from bar to bar, not by calendar days.
    terminal.Press("Left");
    terminal.WaitFor(Text("2026/01/02").In(Tag));
    terminal.WaitFor(Text("2026/01/02").In(Chart));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Tag);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Tools, DrawFiguresThatOutlastARestart)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Text("2317.TW").In(Quotes));
    terminal.Press("F8");
    terminal.WaitFor(Text("日線圖").In(Chart));
    auto corner = terminal.WaitFor(Chart).rect.TopLeft();
    // Opens the context menu near the chart's corner, chooses a tool and drags it from one offset
    // to the other. The menus must be gone before the drag, or they could take the mouse. The
    // corner is read once, so the chart must keep its place between the calls.
    auto draw = [&](int command, CSize from, CSize to) {
        terminal.ClickAt(corner + CSize(50, 80), Terminal::RightButton);
        terminal.Choose({ Command("分析工具").In(Menu), Command(command).In(Menu) });
        terminal.WaitUntilGone(Menu);
        terminal.DragAt(corner + from, corner + to);
    };
    draw(7155, { 300, 290 }, { 600, 60 });
    terminal.WaitFor(Level);
    terminal.Press("Escape");
    MakeLevelsWhite(terminal);
    draw(7169, { 200, 60 }, { 400, 140 });
    auto editor = Window("輸入註解文字");
    terminal.WaitFor(editor);
    terminal.Type("neck"); // without a click into the text
    // Starts a second line in the note. The chart shows the two lines as texts of their own, so
    // they are looked for one by one.
    terminal.Press("ctrl+Return");
    terminal.Type("line");
    terminal.Click(Command(25006).In(editor));
    terminal.Press("Return");
    terminal.WaitUntilGone(editor);
    terminal.WaitFor(Text("line").In(Chart));
    terminal.Press("Escape");
    // Figures belong to their symbol: the note must leave with the old one and come back with it.
    terminal.Click(Text("晶圓代工").In(Quotes));
    terminal.WaitUntilGone(Text("line").In(Chart));
    terminal.Click(Text("電子代工").In(Quotes));
    terminal.WaitFor(Text("line").In(Chart));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    // The second run comes to the chart by way of an index and then turns to the stock. The note
    // and the white label show that text and color were both kept.
    terminal.Choose({ Command("技術分析").In(Class("CEazyToolBar")), Command("加權指數").In(Menu) });
    terminal.Click(Text("電子代工").In(Quotes));
    terminal.WaitFor(Text("neck").In(Chart));
    terminal.WaitFor(WhiteLevel);
    EXPECT_EQ(terminal.Quit(), 0);
}
