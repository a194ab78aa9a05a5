/*
 * Drives the small charts of the tick page in a test market and compares what they show with the
 * quote fields of the same symbol. The fixture tests put their choices into the shared settings,
 * show a child for a symbol, let the clock run with Advance and then check bars, points or drawn
 * text. Pictures are saved on the way, and IsAsIfRepainted is asked between steps. The first two
 * tests need no window and check the rounding of the scales alone.
 */
#include "panes/tick/chart/tests/ChartWorld.h"
#include "panes/tick/children/OddTickChart.h"
#include "panes/tick/children/TickBAChartWnd.h"
#include "panes/tick/children/TickKWnd.h"
#include "panes/tick/children/TickOpenBAWnd.h"
#include "panes/tick/children/TickPreMarketSimWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"

using namespace market;

namespace {

struct SmallCharts : ChartWorld {
    // Rows count from 0. A chart without bars, or with fewer rows than asked for, gives "missing",
    // so that the caller's comparison fails with a readable text instead of reading past the end.
    CString NewestText(int area, const CTickChildWnd& chart, std::size_t row)
    {
        auto newest = chart.GetBar(chart.GetShownBars().last);
        auto items = newest ? chart.GetInspectItems(area, *newest) : std::vector<CInspectItem>();
        return row < items.size() ? items[row].value : CString("missing");
    }
};

}

TEST(BuySellTop, LeavesRoomAndDividesEvenly)
{
    // The tops come in coarse steps: about 1153.7 and 2336.45 both end at 2500, while 20 goes to
    // 25. Zero stays zero.
    struct {
        double largest, top;
    } cases[] = { { 0, 0 }, { 20, 25 }, { 1234.5 / 1.07, 2500 }, { 2336.45, 2500 }, { 4'000'000, 4'300'000 } };
    for (auto [largest, top] : cases) {
        EXPECT_EQ(CalcBuySellTop(largest), top) << largest;
        EXPECT_GE(CalcBuySellTop(largest), largest);
    }
}

TEST(OpeningExtent, RoundsUpAndIsSymmetric)
{
    // A value that is already round moves on to the next step, as 10 gives 20, and zero still gets
    // an extent of 16.
    struct {
        double value, rounded;
    } cases[] = { { 0, 16 }, { 4, 10 }, { 10, 20 }, { 999, 1000 }, { 12'345, 20'000 }, { 3210, 4000 } };
    for (auto [value, rounded] : cases)
        EXPECT_EQ(RoundUpOpening(value), rounded) << value;
    // The extent covers both days at once: the smallest side is 5000, the largest, 12'345, becomes
    // 20'000, and of the differences 3345 and -3210 the larger magnitude becomes 4000.
    SidesPoint days[] = { { .buying = 12'345, .selling = 9000, .difference = 3345 },
        { .buying = 5000, .selling = 8210, .difference = -3210 } };
    EXPECT_EQ(OpeningExtent::Of(days), (OpeningExtent { 5000, 20'000, 4000 }));
    EXPECT_EQ(CountOrderLines(100, 30, 1000), 2);
    EXPECT_EQ(CountDifferenceLines(100, 30, 1000), 5);
}

TEST_F(SmallCharts, TheKChartFollowsItsSymbolAndFrequency)
{
    auto& chart = ShowChild<CTickKWnd>(Stock);
    EXPECT_EQ(chart.GetBar(chart.GetShownBars().last)->Close, Key().GetField(FieldPrice));
    SavePictureOf(chart, "kchart-day");
    // The chart is told of the changed setting by hand, and the clock runs on before its last bar
    // is compared with a price that may have moved meanwhile.
    settings.SetFreqType(FreqMin5);
    chart.OnModeDataChanged();
    Advance(10'000);
    EXPECT_EQ(chart.GetBar(chart.GetShownBars().last)->Close, Key().GetField(FieldPrice));
    SavePictureOf(chart, "kchart-5");
    SetSymbol("2317.TW");
    EXPECT_EQ(chart.GetBar(chart.GetShownBars().last)->Close, Key().GetField(FieldPrice));
}

TEST_F(SmallCharts, BuyingPowerSumsUpWhatTheSymbolHas)
{
    struct {
        const char *symbol, *name;
        int market;
    } cases[]
        = { { Stock, "外盤張數", 1 }, { Index, "委買張數", 1 }, { Index, "成交張數", 2 }, { Futures, "委賣口數", 1 } };
    for (auto& c : cases) {
        // Set before the chart is shown, so that its first points already belong to this
        // sub-market.
        settings.SetSubMarket(c.market);
        auto& chart = ShowChild<CTickBAChartWnd>(c.symbol);
        ASSERT_FALSE(chart.GetPoints().empty()) << c.symbol;
        EXPECT_TRUE(ShowsText(chart, CString("-") + c.name)) << c.symbol;
        // The drawing is compared after each step, as a leftover of one update may be painted over
        // by the next.
        for (int step = 0; step < 30; ++step) {
            Advance(5000);
            ASSERT_TRUE(IsAsIfRepainted(chart)) << c.symbol << ", step " << step;
        }
        SavePictureOf(chart, FormatText("power-%s-%d", c.symbol, c.market));
    }
    // All trades but those between bid and ask are on one of the two sides.
    auto& chart = ShowChild<CTickBAChartWnd>(Stock);
    // The newest point holds the totals of the day so far, which is why it can be compared with
    // the volume fields of the quote.
    auto newest = chart.GetPoints().back();
    EXPECT_EQ(newest.buying, Key().GetField(FieldOuterVolume));
    EXPECT_EQ(newest.selling, Key().GetField(FieldInnerVolume));
    EXPECT_EQ(newest.difference, newest.buying - newest.selling);
}

TEST_F(SmallCharts, BuyingPowerWithoutWarrantsIsLessAndRemembered)
{
    settings.SetSubMarket(CSidesChartWnd::WholeMarket);
    auto& chart = ShowChild<CTickBAChartWnd>(Index);
    // Copied, because the points are summed anew once the warrants are left out.
    auto whole = chart.GetPoints().back();
    // SendMessage returns when the command has been handled; Pump then runs what it may have
    // posted.
    chart.SendMessage(WM_COMMAND, 1102);
    app.Pump();
    EXPECT_EQ(settings.GetSubMarket(), CSidesChartWnd::WithoutWarrants);
    EXPECT_GT(host.changeLevel, 0);
    EXPECT_GT(chart.GetPoints().back().buying, 0);
    EXPECT_LT(chart.GetPoints().back().buying, whole.buying);
    // The newest point alone would not show a gap earlier in the day.
    for (auto& point : chart.GetPoints())
        EXPECT_GT(point.buying, 0) << point.time;

    constexpr int NoWarrantButton = 1102;
    EXPECT_TRUE(chart.GetDlgItem(NoWarrantButton)->GetStyle() & WS_VISIBLE);
    // The test market has to hold a symbol of this type, as the result is used without a
    // comparison with the end.
    auto industry
        = std::ranges::find(TestMarket().TheWorld().universe.symbols, TypeSubIndustryIndex, &market::Symbol::type);
    auto& sector = ShowChild<CTickBAChartWnd>(CString(industry->id));
    EXPECT_FALSE(sector.GetDlgItem(NoWarrantButton)->GetStyle() & WS_VISIBLE) << "it would change nothing";
    auto& foreign = ShowChild<CTickBAChartWnd>("USD.FX");
    EXPECT_TRUE(foreign.GetShownBars().IsEmpty());
}

TEST_F(SmallCharts, TheOpeningChartEndsWithToday)
{
    for (auto* symbol : { Index, Stock, Futures }) {
        auto& chart = ShowChild<CTickOpenBAWnd>(symbol);
        SavePictureOf(chart, CString("opening-") + symbol);
        // The checks below are for the index; the stock and the futures are only shown and saved
        // as pictures.
        if (symbol != Index)
            continue;
        EXPECT_GT(chart.GetPoints().size(), 50U);
        EXPECT_EQ(chart.GetPoints().back().date, Key().GetTradingDate());
        auto shown = chart.GetShownBars();
        // A bar turned into a pixel and back has to be the same bar, or pointing at it would pick
        // a neighbour.
        EXPECT_EQ(chart.XToBar(chart.BarToX(shown.first)), shown.first);
        // Above 0 means that something stands before the unit; a text that begins with it fails.
        EXPECT_TRUE(NewestText(CSidesChartWnd::SidesArea, chart, 2).Find("萬張") > 0);
    }
}

TEST_F(SmallCharts, OddLotsHaveAChartOfTheirOwn)
{
    settings.SetShowHighLowPriceForOdd(true);
    auto& chart = ShowChild<COddTickChart>(Stock);
    // The worker has to be done before bars are read.
    WaitForWorker(chart);
    SavePictureOf(chart, "odd");
    EXPECT_EQ(chart.GetBar(chart.GetShownBars().last)->Close, Key().GetField(FieldOddLotPrice));
    EXPECT_EQ(NewestText(0, chart, 2), FormatPriceText(Key(), Key().GetField(FieldOddLotPrice)));
    auto rows = [&] { return chart.GetInspectItems(0, *chart.GetBar(chart.GetShownBars().last)).size(); };
    auto withBoardLots = rows();
    for (int step = 0; step < 20; ++step) {
        Advance(5000);
        ASSERT_TRUE(IsAsIfRepainted(chart)) << "step " << step;
    }
    auto last = *chart.GetBar(chart.GetShownBars().last);
    // Integer division gives whole minutes: times from 120 to 179 all become 2.
    auto minuteOf = [](const LogicPoint& point) { return point.Time / 60; };
    // A step in the volume area leads to another minute, while in the price area it leads to the
    // neighbouring bar.
    auto before = *chart.SnapPoint(CChartChild::VolumeArea, last, -1, 0);
    EXPECT_LT(minuteOf(before), minuteOf(last));
    EXPECT_GT(minuteOf(*chart.SnapPoint(CChartChild::VolumeArea, before, 1, 0)), minuteOf(before));
    EXPECT_EQ(chart.SnapPoint(CChartChild::PriceArea, last, -1, 0)->BarIndex, last.BarIndex - 1);
    chart.SendMessage(WM_COMMAND, 26515);
    EXPECT_FALSE(settings.GetShowTickChartForOdd());
    // Without the board lots the newest bar has three rows fewer to inspect.
    EXPECT_EQ(rows() + 3, withBoardLots);
    chart.SendMessage(WM_COMMAND, 26519);
    EXPECT_TRUE(ShowsText(chart, FormatPriceText(Key(), Key().GetField(FieldUpLimit)).Std()));
    SavePictureOf(chart, "odd-limits");

    SetSymbol(Index);
    EXPECT_TRUE(ShowsText(chart, "本商品不支援零股走勢頁面"));
}

TEST_F(SmallCharts, TheMatchesBeforeTheOpeningAreAListOrAChart)
{
    // The clock is set first, so that the child opens at a time before the opening.
    Seek(84400);
    auto& child = ShowChild<CTickPreMarketSimWnd>(Futures);
    SavePictureOf(child, "premarket-list");
    EXPECT_TRUE(child.GetView(CTickPreMarketSimWnd::ListView).IsChildShown());
    child.SendMessage(WM_COMMAND, 1102);
    app.Pump();
    // The cast relies on the view at ChartView being a CTickPMSChartWnd.
    auto& chart = static_cast<CTickPMSChartWnd&>(child.GetView(CTickPreMarketSimWnd::ChartView));
    WaitForWorker(chart);
    SavePictureOf(child, "premarket-chart");
    EXPECT_EQ(settings.GetPreMarketSim(), CTickPreMarketSimWnd::ChartView);
    EXPECT_TRUE(chart.IsChildShown());
    EXPECT_TRUE(ShowsText(chart, "08:35"));
    int matches = chart.GetShownBars().last;
    Advance(10'000);
    EXPECT_GT(chart.GetShownBars().last, matches);

    SetSymbol(Stock);
    EXPECT_TRUE(ShowsText(child, "本商品不支援盤前模擬頁面"));
    EXPECT_FALSE(chart.IsChildShown());
}

TEST_F(SmallCharts, FitAnySizeAndStyle)
{
    // The lambdas name their return type because a function pointer needs exactly that type; left
    // to deduction, each would return a pointer to its own class and not convert.
    struct {
        std::unique_ptr<CTickChildWnd> (*make)();
        const char* symbol;
    } cases[] = {
        { []() -> std::unique_ptr<CTickChildWnd> { return std::make_unique<CTickKWnd>(); }, Stock },
        { []() -> std::unique_ptr<CTickChildWnd> { return std::make_unique<COddTickChart>(); }, Stock },
        { []() -> std::unique_ptr<CTickChildWnd> { return std::make_unique<CTickBAChartWnd>(); }, Index },
        { []() -> std::unique_ptr<CTickChildWnd> { return std::make_unique<CTickOpenBAWnd>(); }, Index },
        { []() -> std::unique_ptr<CTickChildWnd> { return std::make_unique<CTickPreMarketSimWnd>(); }, Futures },
    };
    // Makes the last case show its chart instead of the list.
    settings.SetPreMarketSim(CTickPreMarketSimWnd::ChartView);
    for (int number = 0; auto& c : cases) {
        auto& child = ShowChild(c.make(), c.symbol);
        // At width 0 nothing is compared, but resizing and updating still have to work. The last
        // size is a usable one again, for the pictures of the styles.
        for (CSize size : { CSize(300, 160), { 120, 60 }, { 15, 15 }, { 0, 0 }, { 640, 400 } }) {
            Resize(size);
            Advance(1000);
            ASSERT_TRUE(size.cx == 0 || IsAsIfRepainted(child)) << c.symbol << ", " << size.cx;
            if (size.cx == 300)
                SavePictureOf(child, FormatText("narrow%d", number));
        }
        for (int style = 1; style < ColorStyleCount; ++style) {
            frame.colors.ApplyStyle(style);
            child.OnColorChange();
            app.Pump();
            SavePictureOf(child, FormatText("style%d-%d", style, number));
        }
        // The frame is shared by all cases, so the next one has to start with style 0 again.
        frame.colors.ApplyStyle(0);
        ++number;
    }
}

TEST_F(SmallCharts, OpeningOrdersWithoutWarrantsDoNotChangeLater)
{
    settings.SetOpenBAMarket(CSidesChartWnd::WithoutWarrants);
    Seek(90030);
    auto& chart = ShowChild<CTickOpenBAWnd>(Index);
    // A copy, to be compared with the last point after the clock has run on by 60'000.
    auto opening = chart.GetPoints().back();
    EXPECT_EQ(opening.date, Key().GetTradingDate());
    Advance(60'000);
    EXPECT_EQ(chart.GetPoints().back(), opening);
}
