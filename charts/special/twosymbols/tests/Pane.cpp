/*
 * Tests the two-symbol chart on two levels. EqualiseRatio and AlignCloses are given tables of
 * numbers, while the TwoSymbols tests open a real chart window on a simulated market. Those set
 * symbols and options through ShowChart, menu commands or Edit, let time go on with Advance, and
 * then read back keys, items, figures or the pixels on the screen. Pixels show only what has been
 * painted, so changes have to be pumped through before they are compared.
 */
#include "charts/engine/Periods.h"
#include "charts/special/twosymbols/DuelChartWnd.h"
#include "charts/tools/Figure.h"
#include "charts/tools/tests/ToolWorld.h"
#include "libs/market/Fields.h"

namespace {

// All four prices are the same, since only the close matters to the alignment. The time stays 0
// for bars of a day or longer.
TABar Close(int date, int close, int time = 0)
{
    return { date, time, close, close, close, close, 0 };
}

struct TwoSymbols : testing::Test, ToolWorld {
    static CString With(const CString& compared, const CString& more = {})
    {
        return FormatText("<Main7 Type='4' CompareSymbol='%s' %s/>", compared, more);
    }
    // A cast to a reference throws if the pane shows another kind of chart, so a test cannot go on
    // with the wrong window.
    CDuelChartWnd& Window() { return dynamic_cast<CDuelChartWnd&>(*ChartPane().GetChartWnd()); }
    const CTAObj& Chart() { return Window().GetChart(); }
    // Reads one pixel column of the plot from the screen, top to bottom, as it was last painted.
    std::vector<COLORREF> GetColorsAt(int x)
    {
        CClientDC dc(&Window());
        std::vector<COLORREF> colors;
        auto& body = Chart().GetArea(0).body;
        for (int y = body.top; y < body.bottom; ++y)
            colors.push_back(dc.GetPixel(x, y));
        return colors;
    }
};

}

TEST(EqualiseRatio, MakesEqualChangesEquallyTall)
{
    // The cases cover a smaller change on either side, two flat ranges and a missing second one. A
    // flat range such as 100 to 100 must be widened too, or it would have no height; an empty one
    // must stay empty.
    struct {
        ValueRange one, other;
    } cases[] = {
        { { 100, 110 }, { 1000, 2000 } },
        { { 100, 200 }, { 5, 6 } },
        { { 100, 100 }, { 7, 7 } },
        { { 100, 120 }, {} },
    };
    for (auto& [one, other] : cases) {
        auto [first, second] = EqualiseRatio(one, other);
        EXPECT_LT(first.min, one.min);
        EXPECT_GT(first.max, one.max);
        EXPECT_EQ(second.IsEmpty(), other.IsEmpty());
        if (!other.IsEmpty()) {
            EXPECT_LT(second.min, other.min);
            EXPECT_GT(second.max, other.max);
            // The ratio is compared, not the difference: 10 points on 100 weigh as much as 100
            // points on 1000.
            EXPECT_NEAR(first.max / first.min, second.max / second.min, 1e-9);
        }
    }
}

// Each main bar gets the close of the other symbol's bar for the same period, or None. By day, 3
// January has no counterpart and stays None, while the other's 4 January is dropped. By week, a
// bar dated Friday the 5th takes the one dated Thursday the 4th.
TEST(AlignCloses, PutsEachCloseOnItsPeriod)
{
    constexpr double None = TANoValue;
    // Hourly bars may end at different minutes: 94500 goes with 100000, and 100000 with 94500. A
    // bar too far off is not used: 133000 lies 75 minutes before 144500, so that one gets None.
    // Over midnight, 0:10 on the 6th takes 23:45 of the 5th, 25 minutes earlier and within the 30
    // of the period.
    struct {
        int frequency;
        std::vector<TABar> bars, other;
        std::vector<double> closes;
    } cases[] = {
        { FreqDay, { Close(20240102, 1), Close(20240103, 2), Close(20240105, 3) },
            { Close(20231229, 7), Close(20240102, 8), Close(20240104, 9), Close(20240105, 10) }, { 8, None, 10 } },
        { FreqWeek, { Close(20240105, 1), Close(20240112, 2) }, { Close(20240104, 5), Close(20240111, 6) }, { 5, 6 } },
        { FreqMin1, { Close(20240105, 1, 90100), Close(20240105, 2, 90200) }, { Close(20240105, 4, 90200) },
            { None, 4 } },
        { FreqMin60, { Close(20240105, 1, 100000), Close(20240105, 2, 110000), Close(20240108, 3, 100000) },
            { Close(20240105, 4, 94500), Close(20240105, 5, 104500), Close(20240105, 6, 134500) }, { 4, 5, None } },
        { FreqMin60, { Close(20240105, 1, 94500), Close(20240105, 2, 104500), Close(20240105, 3, 144500) },
            { Close(20240105, 4, 100000), Close(20240105, 5, 110000), Close(20240105, 6, 133000) }, { 4, 5, None } },
        { FreqMin30, { Close(20240106, 1, 1000) }, { Close(20240105, 4, 234500) }, { 4 } }, // over midnight
        { FreqDay, {}, { Close(20240102, 1) }, {} },
    };
    for (auto& [frequency, bars, other, closes] : cases)
        EXPECT_EQ(AlignCloses(bars, other, frequency), closes) << frequency;
}

TEST_F(TwoSymbols, OpenFromTheMenuWithABenchmarkAndFollowBoth)
{
    for (int frequency : { FreqDay, FreqMin5, FreqAdjustedWeek }) {
        ASSERT_TRUE(ShowChart("2330.TW", frequency));
        // The command names no second symbol, so the window must come up with one, and it must not
        // be the main symbol itself.
        Command(CmdFirstChartType + 4);
        ASSERT_TRUE(Window().GetCompared().GetKey());
        auto& key = *Window().GetCompared().GetKey();
        EXPECT_FALSE(key.IsMyID("2330.TW"));
        Advance(300'000, 20'000);
        // After time has passed, the last bar of either series must have followed its symbol's
        // current price.
        EXPECT_EQ(Chart().GetSeries().GetBars().back().close, ChartPane().GetStockKey()->GetField(market::FieldPrice));
        EXPECT_EQ(Window().GetCompared().GetSeries().GetBars().back().close, key.GetField(market::FieldPrice));
        app.Pump();
        // One pixel left of the newest bar lies on the last piece of line, inside the strip that a
        // tick repaints.
        int x = Window().BarToX(Window().GetShownBars().last) - 1;
        auto live = GetColorsAt(x);
        Window().Invalidate();
        app.Pump();
        // The column painted bit by bit with the ticks must equal the one from a full repaint; a
        // strip that is too narrow would leave old pixels behind.
        EXPECT_EQ(live, GetColorsAt(x));
        // An older column has to show both line colors, so neither line is missing.
        auto old = GetColorsAt(Window().BarToX(Window().GetShownBars().first + 3) - 1);
        for (int id : { ColorChartCloseLine, ColorChartFirstLine })
            EXPECT_GT(std::ranges::count(old, frame.colors.GetColor(id)), 0) << id;
        SavePictureOf(frame, FormatText("duel-%d", frequency));
    }
}

TEST_F(TwoSymbols, CompareMarketsThatOpenAtOtherTimes)
{
    // Hourly bars of these two need not end at the same times, so the second line appears only if
    // bars are matched by period.
    ASSERT_TRUE(ShowChart("2330.TW", FreqMin60, {}, "<Main6 Type='4' CompareSymbol='FITX*1.TF'/>"));
    auto shown = Window().GetShownBars();
    SavePictureOf(frame, "hours");
    auto bar = GetColorsAt(Window().BarToX(shown.last - 3));
    EXPECT_GT(std::ranges::count(bar, frame.colors.GetColor(ColorChartFirstLine)), 0);
    EXPECT_GT(Window().GetInspectItems(0, *Window().GetBar(shown.last - 3)).size(), 12u) << "and both are told of";
}

TEST_F(TwoSymbols, ChangeTheOtherOneAndGoWithoutIt)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqDay, "ShowDR='1' ShowHighLowPrice='1'", With("2317.TW")));
    app.Pump();
    auto* button = Window().GetDlgItem(CDuelChartWnd::SwitchButtonId);
    EXPECT_TRUE(button->IsWindowVisible());
    // The points lie in the two title rows, y 12 in the first and y 32 in the second, and each
    // must give its own symbol.
    EXPECT_EQ(Window().FindNamedSymbol({ 20, 12 }), ChartPane().GetStockKey());
    EXPECT_EQ(Window().FindNamedSymbol({ 20, 32 }), Window().GetCompared().GetKey());
    SavePictureOf(frame, "duel-marks");
    CClientDC screen(&Window());
    CDC paper;
    CBitmap sheet;
    paper.CreateCompatibleDC(&screen);
    sheet.CreateCompatibleBitmap(&screen, 1000, 700);
    paper.SelectObject(&sheet);
    // Drawing into a bitmap must give what the screen shows. The row through the middle of the
    // plot is compared from the left edge to the end of the right axis, so it crosses both axes
    // and the plot.
    Window().DrawTo(paper);
    for (int x = 0, y = Chart().GetArea(0).body.CenterPoint().y; x < Chart().GetFrame().valueAxis.right; ++x)
        ASSERT_EQ(paper.GetPixel(x, y), screen.GetPixel(x, y)) << x;

    ChartPane().Edit([](CKChartModeData& settings) { settings.GetAreas().main.CompareSymbol = "2454.TW"; });
    EXPECT_TRUE(Window().GetCompared().GetKey()->IsMyID("2454.TW"));

    // The main symbol set against itself: the button must go, but the bars must stay.
    ChartPane().Edit([](CKChartModeData& settings) { settings.GetAreas().main.CompareSymbol = "2330.TW"; });
    app.Pump();
    EXPECT_FALSE(button->IsWindowVisible());
    EXPECT_FALSE(Window().GetShownBars().IsEmpty());
    SavePictureOf(frame, "duel-alone");
}

TEST_F(TwoSymbols, TellTheNewestPriceOfAnotherMarket)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqDay, {}, With("SPX.US")));
    auto& abroad = *Window().GetCompared().GetKey();
    // Makes sure the case is a real one: the market abroad must be a trading day behind, or the
    // next check would prove nothing.
    EXPECT_LT(abroad.GetTradingDate(), ChartPane().GetStockKey()->GetTradingDate());
    // The second title must show the other symbol's own newest price, although its date is not
    // that of the newest main bar.
    EXPECT_TRUE(ShowsText(Window(), FormatPrice(abroad, abroad.GetField(market::FieldPrice))));
    SavePictureOf(frame, "duel-abroad");
}

TEST_F(TwoSymbols, TellOfBothUnderTheCursorAndKeepFiguresApart)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqDay, "FixedShowInspectWnd='1'", With("2317.TW", "Coord='2'")));
    Take(ToolSegment);
    user.Drag(Window(), At(30, 30), At(60, 70));
    ASSERT_EQ(Figures().size(), 1u);
    EXPECT_EQ(Figures()[0].Key, "4");
    // The stored value, turned back into a height, must meet the spot where the mouse let go. One
    // pixel is allowed for rounding.
    EXPECT_NEAR(Window().ValueToY(0, Figures()[0].Points[1].Value), At(60, 70).y, 1);
    auto items = Window().GetInspectItems(0, *Window().PixelToLogic(0, At(60, 70)));
    for (auto* key : { ChartPane().GetStockKey(), Window().GetCompared().GetKey() }) {
        // Each name must appear exactly once, so neither symbol is left out or told of twice.
        CString name;
        key->GetName(name);
        EXPECT_EQ(std::ranges::count(items, name, &CInspectItem::value), 1) << name;
    }
    SavePictureOf(frame, "duel-figures");
    Command(CmdFirstChartType + 1);
    // Another chart type must refuse the key, which keeps the figure from showing up there.
    EXPECT_EQ(ChartPane().GetChartWnd()->ParseToolKey(Figures()[0].Key), -1);
}

// Goes through 12 pairs in 3 sizes, among them unknown symbols, symbols set against themselves and
// a window of 40 by 30 that hardly has room for titles and axes. Apart from the chart opening
// there is nothing to compare: the point is that keys and ticks are survived.
TEST_F(TwoSymbols, ScrollZoomAndBearEverySymbol)
{
    for (auto* symbol : { "2330.TW", "TSE.TW", "0700.HK", "NOSUCH.TW" }) {
        for (auto* compared : { "TSE.TW", "NOSUCH.TW", "0700.HK" }) {
            ASSERT_TRUE(ShowChart(symbol, FreqDay, "LineWidth='3'", With(compared)));
            for (CSize size : { CSize(40, 30), CSize(200, 120), CSize(1000, 700) }) {
                frame.MoveWindow(CRect(CPoint(), size));
                ChartPane().SetFocus();
                for (int key : { VK_HOME, VK_ADD, VK_SUBTRACT, VK_LEFT, VK_PRIOR, VK_END })
                    user.Key(key);
                Advance(2000);
            }
        }
    }
}

TEST_F(TwoSymbols, FollowTheComparedStockToItsNewBoard)
{
    Market().Seek(Market().TheWorld().options.date, 103900);
    ASSERT_TRUE(ShowChart("2330.TW", FreqDay, {}, With(market::ScriptSymbols::EmergingBefore)));
    // Time passes over the moment of the change. The test never names the new symbol, so the
    // compared key can learn it only from the market's notices.
    Advance(120'000, 10'000);
    CString id;
    Window().GetCompared().GetKey()->GetID(id);
    EXPECT_EQ(id, market::ScriptSymbols::ListedLate);
}
