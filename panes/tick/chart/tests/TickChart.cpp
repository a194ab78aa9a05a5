/*
 * Runs the tick chart and the benchmark tab against a scripted market and checks what they draw,
 * hold in memory and pass to their host. Settings are made first, ShowChart opens the chart,
 * Advance or Seek moves the market on, and the drawn texts, colours and series are then compared
 * with the fields of Key(). A setting changed while a chart is shown reaches it through
 * OnModeDataChanged. Key() gives present values, so an expected text has to be formed at the same
 * market time as the picture it is compared with.
 */
#include "panes/tick/chart/tests/ChartWorld.h"

#include "demo/testing/TestDealing.h"
#include "libs/alerts/AlertMgr.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/demo/Universe.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeMessages.h"
#include "libs/quotes/ExchAuth.h"
#include "panes/tick/chart/BenchMarkWnd.h"
#include "platform/testing/clock.h"
#include "platform/win/record.h"

using namespace market;

namespace {

struct TickChart : ChartWorld {
    CString PriceText(int field) { return FormatPriceText(Key(), Key().GetField(field)); }
    // Turns on many optional parts at once, so that their drawing overlaps. Call it before
    // ShowChart; a test can still replace single settings afterwards, as SetInd(2) does for the
    // inspector.
    void ShowEverything()
    {
        settings.SetShowInd(1);
        settings.SetInd(1);
        settings.SetShowCDP(1);
        settings.SetShowMaxMinPrice(1);
        settings.SetShowMaxMinuteVol(1);
        settings.SetShowPriceDiff(1);
        settings.SetOddPrice(true);
        settings.SetOddPriceDif(true);
        settings.SetLineColor(CTickModeData::LineByDirection);
        settings.SetYScale(CTickModeData::ScaleAutomatic);
    }
    // An absent name gives the text "missing", so a comparison fails readably instead of
    // dereferencing the end iterator.
    static CString ValueOf(const std::vector<CInspectItem>& items, const char* name)
    {
        auto found = std::ranges::find(items, CString(name), &CInspectItem::name);
        return found == items.end() ? "missing" : found->value;
    }
};

}

TEST_F(TickChart, ShowsAStockBetweenItsLimits)
{
    auto& chart = ShowChart(Stock);
    SavePictureOf(chart, "chart-stock");
    EXPECT_EQ(FindText(chart, PriceText(FieldUpLimit).Std())->color, chart.GetColor(ColorUpperLimit));
    EXPECT_TRUE(ShowsText(chart, PriceText(FieldReference).Std()));
    EXPECT_TRUE(ShowsText(chart, "13:30"));

    // Kept from before the switch, because PriceText formats whatever Key() holds at the time of
    // the call.
    auto before = PriceText(FieldUpLimit);
    SetSymbol(Index);
    SavePictureOf(chart, "chart-index");
    EXPECT_FALSE(ShowsText(chart, before.Std()));
    EXPECT_EQ(chart.GetBar(chart.GetShownBars().last)->Close, Key().GetField(FieldPrice));
}

// After each step the incrementally painted chart has to equal a full repaint. The cases vary
// style, volume, line width and indicator together, so that several kinds of symbol and layout are
// covered in few runs.
TEST_F(TickChart, PaintsOnlyWhatChangesAndLeavesNothingStale)
{
    ShowEverything();
    struct {
        const char* symbol;
        int style, volume, width, indicator;
    } cases[] = {
        { Stock, CTickModeData::StyleBand, CTickModeData::VolumeApart, 2, 1 },
        { Stock, CTickModeData::StyleStrokes, CTickModeData::VolumeInside, 4, 78 },
        { Futures, CTickModeData::StyleSeconds, CTickModeData::VolumeApart, 1, 37 },
        { NightFutures, CTickModeData::StyleCloses, CTickModeData::VolumeNone, 3, 39 },
        { "2317.TW", CTickModeData::StyleTicks, CTickModeData::VolumeApart, 2, 5 },
    };
    for (auto& c : cases) {
        settings.SetChart(c.style);
        settings.SetVolume(c.volume);
        settings.SetLineWidth(c.width);
        settings.SetInd(c.indicator);
        auto& chart = ShowChart(c.symbol, { 900, 480 });
        int count = chart.GetShownBars().last;
        for (int step = 0; step < 14; ++step) {
            Advance(5000);
            ASSERT_TRUE(IsAsIfRepainted(chart)) << c.symbol << ", style " << c.style << ", step " << step;
        }
        // The steps add up to 14 * 5000 = 70000, enough for new bars. Without this check a chart
        // that stood still would pass the loop above.
        EXPECT_GT(chart.GetShownBars().last, count);
        SavePictureOf(chart, FormatText("chart-style%d", c.style));
    }
}

// Uses a DayChart without its window, so that the rectangles returned by Update can be looked at
// directly.
TEST_F(TickChart, ATickDirtiesANarrowStrip)
{
    ShowChild<CTickChildWnd>(Futures);
    auto chart = DayChart::Create(TickChartOptions::Read(settings, Key()), {});
    auto* font = settings.GetFontRef(FontDigit);
    DayChart::View view { { 0, 0, 800, 400 }, font, font, font };
    chart->Update(view);
    // The first Update takes in the whole day; a second one with no market change in between must
    // ask for no painting.
    EXPECT_TRUE(chart->Update(view).empty());
    int narrow = 0;
    for (int step = 0; step < 20; ++step) {
        Advance(2000);
        auto dirty = chart->Update(view);
        // The check for empty is needed because all_of is true for an empty list, which would
        // count steps that painted nothing.
        narrow += !dirty.empty() && std::ranges::all_of(dirty, [](auto& rect) { return rect.Width() < 20; });
    }
    // At least 16 of the 20 steps must stay narrow; the others may touch more, or nothing.
    EXPECT_GT(narrow, 15);
}

// A positive index of SetRunningTotals shows that the set is held, a negative one that it is
// released. Hiding the chart must release it, and a settings change while hidden must not fetch it
// again.
TEST_F(TickChart, HoldsNothingWhileHiddenAndCatchesUp)
{
    auto& chart = ShowChart(Stock);
    EXPECT_GT(Key().GetTickCurrentIndex(SetRunningTotals), 0);
    chart.ShowChild(false);
    settings.SetYLabel(CTickModeData::LabelPercents);
    chart.OnModeDataChanged();
    EXPECT_LT(Key().GetTickCurrentIndex(SetRunningTotals), 0);
    Advance(60000);
    chart.ShowChild(true);
    app.Pump();
    // The last minute must close at the present price, although the chart was hidden while the
    // time moved on.
    EXPECT_EQ(chart.GetChart()->GetSeries().GetMinutes().back().close, Key().GetField(FieldPrice));
    // The percent labels were chosen while the chart was hidden, so this proves that the setting
    // was not lost.
    EXPECT_TRUE(
        ShowsText(chart, FormatChangeRatio(Key(), Key().GetField(FieldUpLimit), Key().GetField(FieldReference)).Std()));
}

// Takes one chart through a halt, the resumption, the close and the next morning's trial matching
// without opening it anew, so that anything left over from an earlier phase shows up.
TEST_F(TickChart, FollowsTheCourseOfADay)
{
    ShowEverything();
    auto& chart = ShowChart(ScriptSymbols::Suspended);
    Advance(2000);
    SavePictureOf(chart, "chart-halt");
    EXPECT_TRUE(ShowsText(chart, "暫停交易"));
    // Times are written as digits of hours, minutes and seconds: 103100 is 10:31:00.
    Seek(103100);
    EXPECT_FALSE(ShowsText(chart, "暫停交易"));
    Seek(140000);
    SavePictureOf(chart, "chart-closed");
    // The arrow may stand on either side of the price, depending on where the label was placed, so
    // both forms are accepted.
    EXPECT_TRUE(
        ShowsText(chart, ("←" + PriceText(FieldLow)).Std()) || ShowsText(chart, (PriceText(FieldLow) + "→").Std()));

    // On the next day before the opening, the series must have dropped yesterday's minutes and
    // must not make new ones from trial matches; the reference price is still labelled.
    Market().Seek(Key().GetTradingDate() + 1, 84500);
    Advance(1000);
    SavePictureOf(chart, "chart-trial");
    EXPECT_TRUE(ShowsText(chart, "開盤前試撮"));
    EXPECT_TRUE(chart.GetChart()->GetSeries().GetMinutes().empty());
    EXPECT_TRUE(ShowsText(chart, PriceText(FieldReference).Std()));
    EXPECT_TRUE(IsAsIfRepainted(chart));
}

// Compares the price line as corrected while trading went on with the one built from scratch by a
// reload. Both must have the same slots.
TEST_F(TickChart, TakesBackACorrectedTrade)
{
    settings.SetChart(CTickModeData::StyleSeconds);
    auto& chart = ShowChart(ScriptSymbols::Corrected);
    Seek(101455);
    Advance(10000);
    WaitForWorker(chart);
    auto kept = chart.GetChart()->GetSeries().GetPriceLine(0).slots;
    // A copy is needed, since the reload may replace the slots that the series hands out.
    std::vector<DaySlot> before(kept.begin(), kept.end());
    chart.OnReload();
    WaitForWorker(chart);
    EXPECT_TRUE(std::ranges::equal(before, chart.GetChart()->GetSeries().GetPriceLine(0).slots));
}

// Combines ten symbols with three sets of settings and three sizes, 90 layouts in all, some of
// them with negative settings or no room at all. Getting through them is the main point; the one
// explicit check is on the inspector.
TEST_F(TickChart, CopesWithOddSymbolsSizesAndSettings)
{
    ShowEverything();
    for (CString symbol : { CString(ScriptSymbols::WithoutTrade), CString(ScriptSymbols::LimitUp), CString("JPY.FX"),
             CString("0700.HK"), CString("AAPL.US"), CString("030000.TW"), CString("TPFI.TW"), CString("BILL.TW"),
             CString("NOSUCH.TW"), FindOption() }) {
        for (int value : { 3, -7, 1 }) {
            settings.SetChart(value);
            // The value 3 becomes scale 4 here, while -7 and 1 are passed on unchanged.
            settings.SetYScale(value == 3 ? 4 : value);
            settings.SetPercent(value * 1000);
            settings.SetLineWidth(value * 2);
            settings.SetVolumeScale(value);
            auto& chart = ShowChart(symbol, { 500, 320 });
            SavePictureOf(chart, "odd-" + symbol);
            for (CSize size : { CSize(0, 0), CSize(70, 45), CSize(300, 70) }) {
                Resize(size);
                // In a very small window the pixel may belong to no area; then there is no point
                // to inspect.
                if (auto point = chart.PixelToLogic(0, { 60, 20 }))
                    EXPECT_FALSE(chart.GetInspectItems(0, *point).empty());
            }
        }
    }
}

TEST_F(TickChart, TellsDelayedUsersAndThoseWithoutTheDay)
{
    for (auto [rights, text] : { std::pair { "D20", "延遲報價20分鐘" }, { "", "走勢圖不提供當日資訊" } }) {
        ExchAuthTable table;
        table.Add(1, rights);
        SetExchAuthTable(table);
        EXPECT_TRUE(ShowsText(ShowChart(Stock), text));
    }
    // The table is set for the whole process, so it is emptied again for later tests. The loop
    // uses EXPECT, not ASSERT, so a failure still gets here.
    SetExchAuthTable({});
}

TEST_F(TickChart, TellsTheInspectorWhatIsUnderTheCursor)
{
    ShowEverything();
    settings.SetInd(2);
    auto& chart = ShowChart(Stock);
    auto info = chart.GetAreaInfo(CChartChild::PriceArea);
    // One pixel inside the right edge lies on the newest bar. The assertion below makes sure of
    // that, because the expected values are the latest fields of the key.
    auto point = chart.PixelToLogic(CChartChild::PriceArea, { info->Rect.right - 1, info->Rect.top });
    ASSERT_EQ(point->BarIndex, Key().GetTickCurrentIndex(SetTrades) - 1);
    auto items = chart.GetInspectItems(CChartChild::PriceArea, *point);
    EXPECT_EQ(ValueOf(items, "成交"), PriceText(FieldPrice));
    EXPECT_EQ(ValueOf(items, "總量"), CString(FormatText("%d張", Key().GetField(FieldVolume))));
    EXPECT_EQ(ValueOf(items, "外盤張數"), CString(FormatText("%d張", Key().GetField(FieldOuterVolume))));
    // Doubles keep the division from being cut to an integer: 600 outer and 400 inner lots give
    // 60.00%.
    double outer = Key().GetField(FieldOuterVolume), inner = Key().GetField(FieldInnerVolume);
    EXPECT_EQ(ValueOf(items, "內外盤成交比"), CString(FormatText("%.2f%%", 100 * outer / (outer + inner))));
    // The field counts hundredths, so the allowed 50 is half a unit of the displayed price.
    EXPECT_NEAR(std::atof(ValueOf(items, "均價")) * 100, Key().GetField(FieldAverage), 50);
    // A bar index of -1 stands for no bar; the item remains, but its value is N/A.
    EXPECT_EQ(ValueOf(chart.GetInspectItems(0, { -1 }), "成交"), "N/A");

    EXPECT_EQ(chart.HitTestArea(chart.GetAreaInfo(2)->Rect.CenterPoint()), CChartChild::IndicatorArea);
    // The middle of the indicator area must read about 50, so 48 to 52 is accepted to allow for
    // whole pixels.
    EXPECT_NEAR(chart.YToValue(2, chart.GetAreaInfo(2)->Rect.CenterPoint().y), 50, 2);
    EXPECT_EQ(chart.ParseToolKey("3"), 2);
    EXPECT_EQ(chart.FindBar(point->Date, point->Time), point->BarIndex);
    EXPECT_FALSE(chart.FindBar(point->Date - 1, point->Time));

    chart.OnPointInspected(0, &*point);
    EXPECT_EQ(host.scrolledTo, point->BarIndex);
    user.Click(chart);
    EXPECT_EQ(host.toolChild, &chart);
}

// Of the three entries the unknown symbol is left out, and the one with other trading hours is
// kept but not drawn. The index is therefore benchmark 0.
TEST_F(TickChart, DrawsBenchmarksOnItsOwnScaleAndNamesThem)
{
    auto& chart = ShowChart(Stock);
    auto& list = *settings.GetBenchmarkList(CBenchList::Relative);
    list.GetEntries() = { { "NOSUCH.TW", true }, { Index, true }, { "AAPL.US", true } };
    settings.SetYScale(CTickModeData::ScaleAutomatic);
    chart.OnModeDataChanged();
    app.Pump();
    SavePictureOf(chart, "chart-benchmark");
    auto& benchmarks = chart.GetChart()->GetSeries().GetBenchmarks();
    ASSERT_EQ(benchmarks.size(), 2u);
    EXPECT_FALSE(benchmarks[1].IsDrawn()); // other hours

    auto& index = benchmarks[0].GetKey();
    auto& plot = chart.GetChart()->GetPlot();
    // The index is drawn by its relative change from the stock's reference. An index 1% up with a
    // stock reference of 10000 lies at 10100. The factor 1.0 prevents integer division.
    double price = 1.0 * index.GetField(FieldPrice) / index.GetField(FieldReference) * Key().GetField(FieldReference);
    // Two pixels right of the last slot still count as on the line; nine more must find nothing,
    // which OnToolHitTest reports as -1.
    CPoint end(plot.PositionToX(benchmarks[0].GetSlots().back().position) + 2, plot.price->PriceToY(price));
    CString name;
    index.GetName(name);
    EXPECT_EQ(chart.GetChart()->GetSymbolNamesAt(end).back(), name);
    EXPECT_EQ(chart.OnToolHitTest(end + CSize(9, 0), nullptr), -1);
}

TEST_F(TickChart, ExplainsACdpLineUnderTheMouse)
{
    settings.SetShowCDP(1);
    auto& chart = ShowChart(Stock);
    auto& line = chart.GetChart()->GetCdpLines().GetLines()[1];
    ASSERT_FALSE(line.Label.IsEmpty());
    user.Move(chart, CdpLines::GetLabelRect(chart.GetChart()->GetPlot(), line).CenterPoint());
    // The explanation appears in a top-level window of its own, not in the chart, so each of them
    // is searched.
    bool isExplained = false;
    for (auto* record : GetTopLevels())
        isExplained |= ShowsText(record->handle, line.PriceText.Std());
    EXPECT_TRUE(isExplained);
}

// Marks are grouped by price, and orders and fills at one price get separate lines. The done order
// has nothing left open and yesterday's is of another day, so the buy line says 2 lots, not 4 or
// 6.
TEST_F(TickChart, GroupsTheDaysOpenOrdersAndFills)
{
    ShowChart(Stock);
    COrder open;
    open.symbol = Stock;
    open.side = GX_BS_BUY;
    open.price = Key().GetField(FieldReference) / 100.0;
    open.orderTime = CTime(Key().GetField(FieldTradingDay)) - CTimeSpan(0, 2, 29, 50);
    open.SetQty(open.orderQty = 2000);
    auto done = open, yesterdays = open, sale = open;
    done.filledQty = 2000;
    yesterdays.orderTime = open.orderTime - CTimeSpan(1, 0, 0, 0);
    sale.side = GX_BS_SELL;
    // A limit-up order is marked at the upper limit, although its price field still holds the
    // copied reference price.
    sale.priceType = GX_PT_LIMITUP;
    // A thousand million shares are 1000000 lots, which must be written out in full.
    sale.SetQty(sale.orderQty = 1'000'000'000);
    auto marks = GroupOrderMarks(Key(), std::vector { open, done, yesterdays, sale }, std::vector { open });
    ASSERT_EQ(marks.size(), 2u);
    ASSERT_EQ(marks[0].lines.size(), 2u);
    EXPECT_EQ(marks[0].lines[0].text, "委買 2@" + PriceText(FieldReference));
    EXPECT_EQ(marks[0].lines[1].text, "買 2@" + PriceText(FieldReference));
    EXPECT_EQ(marks[1].price, Key().GetField(FieldUpLimit));
    EXPECT_EQ(marks[1].lines[0].text, "委賣 1000000@" + PriceText(FieldUpLimit));

    open.tradeType = GX_TT_INTRADAYODD;
    // Intraday odd lots are counted in shares: 500 stays 500 instead of becoming a fraction of a
    // lot.
    open.SetQty(open.orderQty = 500);
    marks = GroupOrderMarks(Key(), std::vector { open }, {});
    EXPECT_EQ(marks.at(0).lines.at(0).text, "委買 500股@" + PriceText(FieldReference));
}

TEST_F(TickChart, MarksOrdersAsTheBrokerTakesThemAndAlertsAsTheyAreSet)
{
    TestDealing dealing;
    settings.SetShowMOPrice(1);
    settings.SetShowAlertPrice(1);
    auto& chart = ShowChart(Stock);
    auto order = TestDealing::MakeOrder(Stock, GX_BS_BUY, 3);
    // 95% of the reference need not be a valid price step, so CheckLowerPrice adjusts it. The
    // field counts hundredths, while the order takes whole units.
    int price = Key().CheckLowerPrice(Key().GetField(FieldReference) * 95 / 100);
    order.price = price / 100.0;
    COrderArray orders;
    orders.Add(&order);
    DealMgr()->SendOrder(orders, AUTH_NEWORDER, nullptr, &frame, &frame, ConfirmedAlready);
    ASSERT_EQ(order.GetOutcome(), OrderOutcome::Accepted) << order.result.GetErrorText();
    DealMgr()->GetTradeCenter()->SetQueryData();
    auto mark = "委買 3@" + FormatPriceText(Key(), price);
    // The chart takes up changed orders with a delay, so the clock is moved on between the looks
    // at it.
    EXPECT_TRUE(app.PumpUntil([&] {
        clock.Advance(app, 250);
        return ShowsText(chart, mark.Std());
    }));

    // One of the three alerts is switched off, and only one of the other two may be labelled in
    // the picture.
    GetMgrAlert()->AlertMap()[Stock].conditions
        = { { .priceText = "1000" }, { .active = false, .priceText = "990" }, { .priceText = "5000" } };
    QosCommand changed { .command = QOSC_AlertParameters };
    // SendMessage returns only after the message is handled, so passing the address of a local is
    // enough.
    chart.SendMessage(WM_QOS_NOTIFY, QOS_Command, reinterpret_cast<LPARAM>(&changed));
    app.Pump();
    SavePictureOf(chart, "chart-orders");
    EXPECT_EQ(
        std::ranges::count_if(DrawnTexts(chart), [](auto& drawn) { return CString(drawn.text).Find("警") == 0; }), 1);
    GetMgrAlert()->AlertMap().clear(); // not before: changed orders let the chart read the alerts again
    // Closes the chart while dealing still exists; locals of the test end before the fixture does.
    CloseChild();
}

// The first change is read at once. Those that follow within 250 ms are put off, and then only the
// newest state is read, without another message.
TEST_F(TickChart, ReadsOrdersThatChangeAllTheTimeFourTimesASecond)
{
    settings.SetShowAlertPrice(1);
    auto& chart = ShowChart(Stock);
    TestClock clock;
    auto& conditions = GetMgrAlert()->AlertMap()[Stock].conditions; // read together with them
    auto change = [&](const char* price) {
        conditions = { { .priceText = price } };
        chart.SendMessage(WM_TRADE_ORDERS_CHANGED);
        app.Pump();
        return ShowsText(chart, "警" + std::string(price));
    };
    EXPECT_TRUE(change("1000"));
    for (auto* price : { "1005", "1010", "1015" })
        EXPECT_FALSE(change(price));
    clock.Advance(app, 250);
    EXPECT_TRUE(ShowsText(chart, "警1015"));
    EXPECT_FALSE(change("1005"));
    // Twice the interval: the first half lets the postponed 1005 be read, the second passes
    // quietly, so the next change is read at once again.
    clock.Advance(app, 500);
    EXPECT_TRUE(change("1000"));
    GetMgrAlert()->AlertMap().clear();
    CloseChild();
}

TEST_F(TickChart, TheBenchmarkTabShowsTheMarket)
{
    auto& tab = ShowChild<CBenchMarkWnd>(Stock, { 460, 420 });
    // With no entries of its own in the list, the tab falls back to the market index.
    settings.GetBenchmarkList(CBenchList::Relative)->GetEntries().clear();
    tab.OnModeDataChanged();
    WaitForWorker(tab);
    for (int step = 0; step < 6; ++step) {
        Advance(5000);
        ASSERT_TRUE(IsAsIfRepainted(tab));
    }
    SavePictureOf(tab, "benchmark-index");
    auto& index = tab.GetChart()->GetKey();
    EXPECT_TRUE(ShowsText(tab, FormatPriceText(index, index.GetField(FieldPrice)).Std()));
    // The difference is shown in units of 10000 with its sign: 1250000 bid and 1000000 ask give
    // +25.00.
    EXPECT_TRUE(ShowsText(tab,
        FormatText("%+.2f", (index.GetField(FieldTotalBidVolume) - index.GetField(FieldTotalAskVolume)) / 10000.0)));
    user.Click(tab, { 5, 5 });
    EXPECT_EQ(host.asked, std::vector<CString> { "link TSE.TW" });
    Resize({ 230, 300 });
    SavePictureOf(tab, "benchmark-narrow");

    Resize({ 460, 420 });
    // A currency has no totals of buying and selling, so that text must vanish, and the axis
    // changes to ticks.
    settings.GetBenchmarkList(CBenchList::Relative)->GetEntries() = { { "JPY.FX", false } };
    tab.OnModeDataChanged();
    for (int step = 0; step < 6; ++step) {
        Advance(5000);
        ASSERT_TRUE(IsAsIfRepainted(tab));
    }
    SavePictureOf(tab, "benchmark-currency");
    EXPECT_TRUE(tab.GetChart()->GetOptions().hasTickAxis);
    EXPECT_FALSE(ShowsText(tab, "買賣差"));
}

// The arguments are width, smallest column, gap and wanted columns. 400 leaves (400 - 2 * 8) / 3 =
// 128 for each column; 306 keeps three by narrowing the gaps to 3; 250 drops to two without
// stretching them; 90 has room for none.
TEST(BenchMarkPanel, StretchesOrDropsColumns)
{
    EXPECT_EQ(PanelColumns::Fit(400, 100, 8, 3), (PanelColumns { 3, 128, 8 }));
    EXPECT_EQ(PanelColumns::Fit(306, 100, 8, 3), (PanelColumns { 3, 100, 3 }));
    EXPECT_EQ(PanelColumns::Fit(250, 100, 8, 3), (PanelColumns { 2, 100, 8 }));
    EXPECT_EQ(PanelColumns::Fit(90, 100, 8, 3).count, 0);
}
