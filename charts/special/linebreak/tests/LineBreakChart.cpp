/*
 * Tests the line-break chart through a chart pane: the fixture opens the pane with main chart type
 * 6, drives it with keys, the mouse, edited settings and advancing market time, and reads the
 * result back from the window's chart object. Live boxes are compared with those of a freshly
 * loaded chart, and printed pixels with those on the screen.
 */
#include "charts/special/linebreak/TLBChartWnd.h"
#include "charts/tools/tests/ToolWorld.h"
#include "pages/pane/PaneMessages.h"

namespace {

struct LineBreakChart : testing::Test, ToolWorld {
    // The tag name carries the frequency less one, so 5 gives "<Main4". Success also needs the
    // exact window class, which makes the cast in Window() valid.
    bool ShowBoxes(const CString& symbol, int frequency, const CString& main = "TLB='3'", const CString& options = {})
    {
        return ShowChart(symbol, frequency, options, FormatText("<Main%d Type='6' %s/>", frequency - 1, main))
            && ChartPane().GetChartWnd()->GetRuntimeClass() == RUNTIME_CLASS(CTLBChartWnd);
    }
    // Looked up at each call, since a change of the chart type can replace the window. The cast
    // throws std::bad_cast while another kind of chart is shown.
    CTLBChartWnd& Window() { return dynamic_cast<CTLBChartWnd&>(*ChartPane().GetChartWnd()); }
    const CTATLBObj& Boxes() { return Window().GetChart(); }
    void Key(int key, std::initializer_list<int> modifiers = {})
    {
        ChartPane().SetFocus();
        user.Key(key, modifiers);
    }
    // First and last day, top and bottom, oldest first.
    std::vector<std::array<int, 4>> Describe(const CTATLBObj& chart)
    {
        // Boxes point to bars by index, and the index of a bar depends on how much history is
        // loaded. Dates make the boxes of two charts comparable.
        std::vector<std::array<int, 4>> boxes;
        auto& bars = chart.GetSeries();
        for (auto& box : chart.GetBoxes().GetAll())
            boxes.push_back({ bars[box.firstBar].date, bars[box.lastBar].date, box.GetTop(), box.GetBottom() });
        return boxes;
    }
};

}

TEST_F(LineBreakChart, KeepsUpWithTheMarketAsAFreshLoadWould)
{
    for (int frequency : { FreqMin1, FreqMin60, FreqDay, FreqWeek }) {
        SCOPED_TRACE(frequency);
        Seek(100000, 1);
        ASSERT_TRUE(ShowBoxes("2330.TW", frequency, "TLB='2'"));
        auto before = Describe(Boxes());
        for (int round = 0; round < 10; ++round)
            Advance(120'000, 20'000);
        CTATLBObj fresh;
        CStockKey key;
        ASSERT_TRUE(key.Setup("2330.TW"));
        // Same line count and frame as the live chart, so that only the way the data came in
        // differs.
        fresh.Arrange({}, { .linesToBreak = 2 }, Boxes().GetFrame());
        fresh.LoadBars(&key, frequency);
        auto live = Describe(Boxes()), loaded = Describe(fresh);
        // The two charts may hold different amounts of history, so only their newest boxes are
        // compared, 40 at most. With 55 live and 30 loaded ones the last 30 are.
        auto common = std::min({ live.size(), loaded.size(), size_t(40) });
        ASSERT_GT(common, 5u);
        EXPECT_TRUE(std::equal(live.end() - common, live.end(), loaded.end() - common));
        // Only minute bars have to show a change; within the advanced time longer bars may keep
        // their boxes.
        EXPECT_TRUE(frequency != FreqMin1 || live != before);
        EXPECT_TRUE(Boxes().GetView().ShowsNewest());
        SavePictureOf(frame, FormatText("boxes-%d", frequency));
        // The key is declared after the chart and destroyed before it, so the chart is emptied
        // while the key still exists.
        fresh.LoadBars(nullptr, 0);
    }
}

TEST_F(LineBreakChart, ScrollsIntoHistoryAndStaysOnItsBoxes)
{
    ASSERT_TRUE(ShowBoxes("2330.TW", FreqMin1));
    auto bars = Boxes().GetSeries().GetCount();
    Key(VK_LEFT);
    // A copy, to be compared after the market has moved on. Having left the newest box, the view
    // must not shift when further ones are added.
    auto shown = *Boxes().GetBar(Boxes().GetShownBars().last);
    Advance(600'000, 60'000);
    EXPECT_EQ(Boxes().GetBar(Boxes().GetShownBars().last)->Date, shown.Date);
    EXPECT_EQ(Boxes().GetBar(Boxes().GetShownBars().last)->Time, shown.Time);
    Key(VK_HOME);
    // Home has to fetch history until none is left: if 300 bars were loaded at first, more than
    // 900 must be there now.
    EXPECT_GT(Boxes().GetSeries().GetCount(), 3 * bars);
    EXPECT_FALSE(Boxes().GetSeries().HasOlder());
    EXPECT_EQ(Boxes().GetShownBars().first, 0);
    Key(VK_END);
    EXPECT_TRUE(Boxes().GetView().ShowsNewest());
    Key(VK_ADD);
    EXPECT_EQ(Boxes().GetBarWidth(), 10);
    EXPECT_TRUE(Boxes().GetView().ShowsNewest());
}

TEST_F(LineBreakChart, FollowsItsSettings)
{
    ASSERT_TRUE(ShowBoxes("2330.TW", FreqDay, "TLB='3'", "FixedShowInspectWnd='1'"));
    int boxes = Boxes().GetBoxes().GetCount();
    // Boxes count from 0, so the newest one, whose state the header shows, has the index count -
    // 1.
    EXPECT_TRUE(ShowsText(Window(), "新價線3 " + Boxes().GetBoxStateText(boxes - 1)));
    EXPECT_TRUE(ShowsText(*ChartPane().GetInspectWnd(), "區間起始"));
    // Turning past one box takes a smaller move than turning past three, so the same bars give
    // more boxes.
    ChartPane().Edit([](CKChartModeData& settings) { settings.SetTLBAll(1); });
    EXPECT_GT(Boxes().GetBoxes().GetCount(), boxes);
    kb_command::TALogChart(ChartPane());
    EXPECT_TRUE(Boxes().GetScale().IsLogarithmic());
    SavePictureOf(frame, "settings");
    ChartPane().Edit([](CKChartModeData& settings) { settings.SetMainChartTypeAll(ChartCandles); });
    EXPECT_EQ(ChartWnd().GetAreaCount(), 4);
    ChartPane().Edit([](CKChartModeData& settings) { settings.SetMainChartTypeAll(ChartLineBreak); });
    EXPECT_EQ(Boxes().GetBoxes().GetCount(), Describe(Boxes()).size());
    // The chart doesn't take ticks: asked for them, it stays with its daily bars.
    ChartPane().SetFrequency(FreqTick);
    EXPECT_EQ(Boxes().GetSeries().GetFrequency(), FreqDay);
}

TEST_F(LineBreakChart, KeepsFiguresOfItsOwn)
{
    ASSERT_TRUE(ShowBoxes("2330.TW", FreqDay));
    Take(ToolTrendLine);
    user.Drag(Window(), At(30, 40), At(60, 60));
    ASSERT_EQ(Figures().size(), 1u);
    EXPECT_EQ(Figures()[0].Key, "5");
    auto day = *Boxes().GetBar(Boxes().XToBar(At(30, 40).x));
    EXPECT_EQ(Figures()[0].Points[0].Date, day.Date);
    SavePictureOf(frame, "figure");
    // Another line count rebuilds the boxes. The day may then have another index or none, so the
    // box is looked up by date and its absence is accepted.
    ChartPane().Edit([](CKChartModeData& settings) { settings.SetTLBAll(2); });
    if (auto box = Boxes().FindBar(day.Date, day.Time)) {
        EXPECT_EQ(Boxes().GetBar(*box)->Date, day.Date);
    }
    Take(ToolInspector);
    user.Click(Window(), At(50, 50));
    auto point = *Boxes().GetBar(Boxes().XToBar(At(50, 50).x));
    EXPECT_TRUE(ShowsText(Window(), Boxes().FormatBarTime(point)));
    EXPECT_EQ(Boxes().GetCurrentBox(), point.BarIndex);
    SavePictureOf(frame, "inspected");
}

TEST_F(LineBreakChart, IsNeverTooNarrowForItsBoxesAndTellsWhereTheCursorIs)
{
    ASSERT_TRUE(ShowBoxes("2330.TW", FreqDay, "TLB='3'", "StatusIdx='21'"));
    EXPECT_EQ(Boxes().GetBarWidth(), 8);
    auto point = *Window().PixelToLogic(0, At(60, 30));
    auto items = Window().GetInspectItems(0, point);
    for (auto [name, value] : { std::pair(CString("商品名稱"), CString("晶圓代工")),
             { CString("游標"), Boxes().FormatAxisValue(0, point.Value) } }) {
        auto item = std::ranges::find(items, name, &CInspectItem::name);
        ASSERT_NE(item, items.end()) << name;
        EXPECT_EQ(item->value, value);
    }
}

TEST_F(LineBreakChart, PrintsWhatItShowsInEveryStyle)
{
    ASSERT_TRUE(ShowBoxes("TSE.TW", FreqWeek, "TLB='3'", "FixedShowInspectWnd='1'"));
    for (int style : { 1, 2 }) {
        frame.colors.ApplyStyle(style);
        // Applying a style changes the colours only; the pane is told by message, and pumping lets
        // it repaint before the picture is taken.
        ChartPane().SendMessage(WM_PANE_COLORSCHANGED);
        app.Pump();
        SavePictureOf(frame, FormatText("style%d", style));
    }
    CClientDC screen(&Window());
    CDC paper;
    CBitmap sheet;
    paper.CreateCompatibleDC(&screen);
    // Made for the screen DC, because a new memory DC holds a monochrome bitmap and one compatible
    // with it would lose the colours.
    sheet.CreateCompatibleBitmap(&screen, 1000, 700);
    paper.SelectObject(&sheet);
    Window().DrawTo(paper);
    auto plot = Boxes().GetFrame().plot;
    // One row through the middle of the plot stands for the whole picture, as GetPixel is slow.
    for (int x = 0, y = plot.CenterPoint().y; x < plot.right; ++x)
        ASSERT_EQ(paper.GetPixel(x, y), screen.GetPixel(x, y)) << x;
}

TEST_F(LineBreakChart, BearsEverySizeSymbolAndCount)
{
    // Line counts of zero, below zero and far above the number of boxes must all give a working
    // chart.
    for (auto* main : { "TLB='0' Coord='2'", "TLB='-7'", "TLB='2000000000'" }) {
        for (auto* symbol : { "2330.TW", "NOSUCH.TW", "TSE.TW", "FITX*1.TF" }) {
            ASSERT_TRUE(ShowBoxes(symbol, FreqMin5, main, "StatusIdx='21' NullSize='200' FixedShowInspectWnd='1'"));
            for (CSize size : { CSize(40, 30), CSize(200, 120), CSize(1000, 700) }) {
                frame.MoveWindow(CRect(CPoint(), size));
                for (int key : { VK_HOME, VK_F9, VK_SPACE, VK_ADD, VK_END })
                    Key(key);
                Advance(2000);
                SavePictureOf(frame, FormatText("size-%s-%d", CString(symbol).Left(4), size.cx));
            }
            // Boxes exist exactly when the symbol has a key, so an unknown symbol leaves an empty
            // chart that still takes every key and size.
            EXPECT_EQ(Boxes().GetBoxes().GetCount() > 0, ChartPane().GetStockKey() != nullptr) << symbol;
        }
    }
}
