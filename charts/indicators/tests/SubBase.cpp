/*
 * Runs the chart indicators over a demo market and over hand-made bars. A chart holds a symbol's
 * key and loaded bars; Make feeds them to a new indicator and calculates it at once. Paint then
 * hands the indicator a view, a scale and a device context, in that order, and counts the pixels
 * it leaves, while Describe turns one row of its values into text. Some tests compare such results
 * with numbers worked out by hand, others with a second indicator calculated from scratch.
 * Painting goes to one bitmap that the fixture owns, divided into 3 by 9 cells.
 */
#include "charts/engine/BarSeries.h"
#include "charts/indicators/IndexList.h"
#include "charts/indicators/tests/TestBars.h"
#include "libs/market/Calendar.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/clock.h"

namespace {

constexpr CSize CellSize { 630, 130 };
constexpr int AxisWidth = 60;

// A symbol of the demo market with its bars.
struct Chart {
    explicit Chart(const CString& symbol, int frequency = FreqDay)
    {
        // EXPECT rather than ASSERT, which returns from the function and so cannot stand in a
        // constructor. The load below runs even after a failure.
        EXPECT_TRUE(key.Setup(symbol)) << symbol.GetString();
        series.Load(key, frequency, 600);
    }
    // Points at this chart's own key, so the chart has to outlive the input. After an update of
    // the series, take a new input.
    IndicatorInput GetInput() { return { &key, series.GetFrequency(), series.GetVolumeUnit(), series.GetBars() }; }
    int GetNewest() const { return series.GetCount() - 1; }

    CTAStockKey key;
    BarSeries series;
};

class Indicators : public PageWorld, public testing::Test {
protected:
    Indicators()
    {
        // The market goes to 13:00:00 of its current day before the clock advances, so each test
        // starts from the same time of day.
        RwConnect(RwRealTime);
        Market().Seek(market::DateOf(Market().Now()), 130000);
        clock.Advance(app, 500, 500);
        dc.CreateCompatibleDC(nullptr);
        sheet.CreateCompatibleBitmap(&dc, 3 * CellSize.cx, 9 * CellSize.cy);
        dc.SelectObject(&sheet);
        dc.SelectObject(Font().GetFont());
        dc.SetBkMode(TRANSPARENT);
    }

    static market::DemoMarket& Market() { return TestMarket(); }
    CFontRef& Font() { return *fonts.GetFont(FontDigit, {}, 13); }

    // The call that is traded most.
    static CString FindOption()
    {
        // Whatever is not a call counts as volume 0. Where several symbols share the highest
        // volume the first one wins, so a market without a traded call would give its first
        // symbol, of any type.
        auto& world = Market().TheWorld();
        auto volumeOf = [&](auto& symbol) {
            return symbol.type == market::TypeOption && symbol.right == 'C' ? world.InstrumentAt(symbol.number).volume
                                                                            : 0;
        };
        return std::ranges::max(world.universe.symbols, {}, volumeOf).id;
    }

    static std::unique_ptr<CTASubBase> Make(int id, Chart& chart, std::optional<IndicatorParams> params = {})
    {
        // Starts from the defaults of the spec and replaces the numbers only if the caller gave
        // some. The result is already calculated, but has no view yet: SetView must come before a
        // scale is asked for.
        auto argument = MakeDefaultArgument(*FindIndicatorSpec(id));
        argument.params = params.value_or(argument.params);
        argument.symbolType = chart.key.GetSymbolType();
        argument.param = GetDefaultTAIndexParam(id).value_or(TAIndexParam()).text;
        auto indicator = CreateIndicator(argument);
        indicator->Calculate(chart.GetInput());
        return indicator;
    }

    // As a chart does, with the newest bars in view. Gives the number of pixels painted in the middle of the slots.
    int Paint(CTASubBase& indicator, CPoint corner = {})
    {
        // The plot gets 570 by 126 of the cell's 630 by 130 pixels; the strip at the right is left
        // for the axis labels.
        CRect cell(corner, CellSize), area(corner, CSize(CellSize.cx - AxisWidth, CellSize.cy - 4));
        auto bars = indicator.GetBars();
        Viewport view;
        view.SetBand(area.left, area.right, 5);
        // Two empty slots follow the newest bar, and up to 26 more for an indicator that draws
        // ahead of it.
        view.SetBlankSlots(2 + std::min(indicator.GetForwardBars(), 26));
        view.Reset(static_cast<int>(bars.size()));
        indicator.SetView(view.GetFirst(), view.GetLast());
        Plot plot { dc, frame.colors, Font(), view, area, area };
        dc.FillSolidRect(cell, plot.GetColor(ColorPaneBack));
        // An overlay shares the scale of the prices, so its own range is widened by the lows and
        // highs in view. The last pixel row is area.bottom - 1. Other indicators work out a scale
        // of their own from the view set above.
        if (indicator.GetSpec().IsOverlay()) {
            auto range = indicator.GetRange();
            for (int bar = view.GetFirst(); bar <= view.GetShownBars().last; ++bar)
                range.Include({ double(bars[bar].low), double(bars[bar].high) });
            plot.scale = { range, area.top, area.bottom - 1 };
        } else {
            indicator.CalcScale(area, Font().GetHeight());
        }
        // The clip holds for the indicator's drawing alone. It has to be lifted again because
        // Annotate writes into the axis strip outside the area.
        int saved = dc.SaveDC();
        dc.IntersectClipRect(area);
        indicator.DrawBeneathPrices(plot);
        indicator.Draw(plot);
        dc.RestoreDC(saved);
        // Counted before Annotate, whose price bars, grid rows and title would otherwise pass for
        // something the indicator drew. One column per slot is looked at, blank slots included.
        int painted = 0;
        for (int y = area.top; y < area.bottom; ++y) {
            for (int bar = view.GetFirst(); bar <= view.GetLast(); ++bar)
                painted += dc.GetPixel(view.BarToX(bar), y) != plot.GetColor(ColorPaneBack);
        }
        Annotate(indicator, plot, cell);
        return painted;
    }

    // Takes the plot by value, so that widening the clip to the whole cell leaves the caller's
    // plot alone.
    void Annotate(const CTASubBase& indicator, Plot plot, const CRect& cell)
    {
        plot.clip = cell;
        auto bars = indicator.GetBars();
        // Price bars are drawn for overlays only; in the other cells the scale does not belong to
        // prices.
        for (int bar = plot.view.GetFirst(); indicator.GetSpec().IsOverlay() && bar <= plot.view.GetShownBars().last;
            ++bar)
            plot.DrawOhlcBar(bar, bars[bar].open, bars[bar].high, bars[bar].low, bars[bar].close);
        for (auto& label : indicator.GetScaleLabels()) {
            plot.DrawGridRow(label.y);
            plot.DrawHaloText(
                plot.area.right + 2, label.y - Font().GetHeight() / 2, label.text, plot.GetColor(ColorPlain));
        }
        dc.Draw3dRect(plot.area, RGB(90, 90, 90), RGB(90, 90, 90));
        int x = plot.DrawHaloText(cell.left + 2, cell.top, FormatText("%d ", indicator.GetID()), RGB(128, 128, 128));
        // The title tells the row before the newest bar. With fewer than two bars that row is
        // negative, and Paint is also run on such histories.
        indicator.DrawTitle(plot, { x, cell.top }, cell.right, static_cast<int>(bars.size()) - 2);
    }

    // Gives "name=value", the mark and a space for each entry, which is why the expected texts end
    // in a space.
    CString Describe(const CTASubBase& indicator, int row)
    {
        CString text;
        for (auto& entry : indicator.GetValueEntries(frame.colors, row))
            text += entry.name + "=" + entry.value + entry.mark + " ";
        return text;
    }

    TestClock clock;
    CBitmap sheet;
    CDC dc;
};

}

// For a look at all of them, the variable PICTURES names a folder.
TEST_F(Indicators, EachDrawsOnSomeSymbol)
{
    Chart stock("2330.TW"), market("TSE.TW"), industry("TSE23.TW"), future("FITX*1.TF"), option(FindOption());
    // The cells fill row by row and start over after 27. For place 31 the column is 31 % 3 = 1 and
    // the row 31 / 3 % 9 = 1, so the corner is (630, 130).
    for (int place = 0; auto& spec : GetIndicatorSpecs()) {
        CPoint corner(place % 3 * CellSize.cx, place / 3 % 9 * CellSize.cy);
        auto drawsOn = [&](Chart* chart) { return Paint(*Make(spec.id, *chart), corner) >= 10; };
        auto charts = { &stock, spec.id == 28 ? &industry : &market, &future, &option };
        // Stops at the first chart on which at least 10 pixels are painted. Each try fills the
        // same cell anew, so the picture shows the chart that passed, or the last one tried.
        EXPECT_TRUE(std::ranges::any_of(charts, drawsOn)) << spec.id;
        // Here place is already one further: the 27th indicator makes it 27, and (27 - 1) / 27
        // gives sheet 0. A last sheet that is only partly filled is saved too.
        bool isSheetFull = ++place % 27 == 0 || place == std::ssize(GetIndicatorSpecs());
        if (auto* folder = std::getenv("PICTURES"); folder && isSheetFull)
            sheet.SaveAsBmp(FormatText("%s/indicators-%d.bmp", folder, (place - 1) / 27).c_str());
    }
}

TEST_F(Indicators, SurviveAnyHistoryAndParameters)
{
    Chart stock("2330.TW");
    // Bars 30 to 49 have prices of 1 and no volume, a sudden fall and rise in the middle of the
    // history.
    auto gapped = MakeTestBars(70);
    for (auto& bar : std::span(gapped).subspan(30, 20))
        bar = { bar.date, 0, 1, 1, 1, 1, 0 };
    // Close to the largest int, 2147483647, so the sum of two such prices no longer fits into one.
    gapped[60].high = gapped[60].close = 2'000'000'000;
    auto aroundZero = MakeTestBars(70); // as differences of two months' prices
    for (auto& bar : aroundZero) {
        for (int* price : { &bar.open, &bar.high, &bar.low, &bar.close })
            *price -= 10000;
    }
    // No bar at all, a single one, flat prices without volume, bars with nothing but a date, and
    // the two made above.
    const std::vector<TABar> histories[]
        = { {}, MakeTestBars(1), std::vector(70, TABar { 20240102, 0, 500, 500, 500, 500, 0 }),
              std::vector(70, TABar { 20240102 }), gapped, aroundZero };
    // Chosen around the 70 bars of the longer histories: a period of 70 fits exactly once, 71
    // never does, and 1000 is far beyond. The loop below adds negative, zero and extreme numbers
    // in all four places.
    std::vector<IndicatorParams> choices = { { 9, 0, 3, 2 }, { 70, 1, 71, 5 }, { 1, 69, 1, 1 }, { 50, 1000, 1000, 5 } };
    for (int same : { INT_MIN, 0, 1, 2, 9999, INT_MAX })
        choices.push_back({ same, same, same, same });
    for (auto& spec : GetIndicatorSpecs()) {
        for (auto& params : choices) {
            for (auto& bars : histories) {
                CTASubBase indicator(spec, { spec.id, 1, "?", params, { 1, 1, 1, 1 } });
                // An indicator with a seriesKind gets no key here, so it has to cope without its
                // symbol.
                indicator.Calculate({ .key = spec.seriesKind ? nullptr : &stock.key, .bars = bars });
                // The view runs on to slot 80, past the last bar at 69.
                indicator.SetView(0, 80);
                indicator.CalcScale({ 0, 0, 500, 100 }, 14);
                for (auto& line : indicator.GetLines()) {
                    // Rows without a value are checked too, so TANoValue itself has to be finite.
                    ASSERT_TRUE(std::ranges::all_of(
                        indicator.GetValues(line.column), [](double value) { return std::isfinite(value); }))
                        << spec.id << " with " << params[0] << ", " << params[1];
                }
                ASSERT_LE(indicator.GetScaleLabels().size(), 7u)
                    << spec.id << " with " << params[0] << ", " << params[1];
                // Painting is limited to the six choices whose second number is below 3, and it
                // sets a new view and scale.
                if (params[1] < 3 && !spec.seriesKind)
                    Paint(indicator);
            }
        }
    }
}

TEST_F(Indicators, TitlesTellValueTrendAndUnit)
{
    Chart stock("2330.TW");
    std::vector<TABar> bars;
    // Prices count in hundredths: 10.00, 12.00, 14.00 and 10.01, with volumes of 10, 12, 14 and
    // 10.01. The odd last close moves the average of three from 12.00 to 12.0033, which reads the
    // same and is therefore marked N, not U.
    for (int close : { 1000, 1200, 1400, 1001 })
        bars.push_back({ 20240101 + static_cast<int>(bars.size()), 0, close, close, close, close, close / 100.0 });
    // Row 4 lies behind the last bar and gives N/A. For the bands at row 2 the mean is 12 and the
    // deviation sqrt(8 / 3) = 1.633, twice which gives 15.27 and 8.73. K and D start at 50: at row
    // 2 the RSV is 100, so K = (50 + 100) / 2 = 75 and D = (50 + 75) / 2 = 62.5. At row 3 the
    // close is the lowest of its window, so the RSV is 0, K falls to 37.5 and D to (62.5 + 37.5) /
    // 2 = 50.
    struct {
        CTAIndexArgument argument;
        int row;
        const char* text;
    } cases[] = {
        { { .id = 3001, .params = { 3 } }, 3, "SMA3=12.00N " },
        { { .id = 3001, .params = { 3, 2 } }, 4, "WMA3=N/A " },
        { { .id = 3011, .params = { 3, 200, 200, 1 } }, 2, "UB2.00=15.27 BBandMA3=12.00 LB2.00=8.73 " },
        { { .id = 3010, .params = { 1, 3, 2, 2 } }, 0, "UB_6%=10.60 UB_3%=10.30 MA1=10.00 LB_2%=9.80 LB_4%=9.60 " },
        { { .id = 1002, .params = { 3, 2, 2 } }, 2, "K(3,2)=75.00%U D(3,2)=62.50%U " },
        { { .id = 1002, .params = { 3, 2, 2 }, .showLines = { 0, 0, 0, 1 } }, 3,
            "K(3,2)=37.50%D D(3,2)=50.00%D RSV3=0.00%D " },
        { { .id = 1008, .params = { 2, 3 } }, 0, "２-３乖離率=N/A " },
        { { .id = 1009, .params = { 1, 2 } }, 1, "1-2MA-Osc=1.00 " },
        { { .id = 1020, .params = { 2 } }, 2, "寶塔線2=翻紅 " },
        { { .id = 2001, .params = { 2, 0, 3, 4 }, .showLines = { 1, 1, 0, 0 } }, 2, "成交量=14U MA2=13U " },
    };
    for (auto& c : cases) {
        auto indicator = CreateIndicator(c.argument);
        indicator->Calculate({ .key = &stock.key, .bars = bars });
        EXPECT_EQ(Describe(*indicator, c.row), c.text);
    }
}

TEST_F(Indicators, AxesHaveRoundLabelsAroundWhatIsInView)
{
    Chart stock("2330.TW");
    auto bars = MakeTestBars(90);
    // Labels are expected from the top down. With a text height of 14, a pane of 40 pixels keeps
    // just the middle label, and one of 12 is lower than the text and has none.
    struct {
        int id, height;
        const char* labels;
    } cases[] = {
        { IndicatorRSI, 100, "80 50 20 " }, { 1012, 100, "-20 -50 -80 " }, { 1015, 100, "75 50 25 " },
        { IndicatorKD, 40, "50 " }, { IndicatorKD, 12, "" }, { IndicatorVolume, 100, "1000 500 " },
        { 24, 100, "0 " }, // a stock has no such series
    };
    for (auto& c : cases) {
        auto indicator = CreateIndicator(MakeDefaultArgument(*FindIndicatorSpec(c.id)));
        indicator->Calculate({ .key = &stock.key, .bars = bars });
        indicator->SetView(0, 92);
        // CalcScale tells whether the scale changed, so the same call again must give false.
        EXPECT_TRUE(indicator->CalcScale({ 0, 0, 500, c.height }, 14));
        EXPECT_FALSE(indicator->CalcScale({ 0, 0, 500, c.height }, 14));
        CString labels;
        for (auto& label : indicator->GetScaleLabels())
            labels += label.text + " ";
        EXPECT_EQ(labels, c.labels) << c.id;
    }

    // The last 30 bars are all alike, and the view from 70 to 89 sees nothing else. Without any
    // move in view, 1020 must still label prices, while 1031 starts with N/A.
    std::fill(bars.begin() + 60, bars.end(), TABar { 20240601, 0, 20000, 20000, 20000, 20000, 10 });
    for (auto [id, hasPrices] : { std::pair(1020, true), std::pair(1031, false) }) {
        auto blocks = CreateIndicator({ .id = id, .params = { 3 } });
        blocks->Calculate({ .key = &stock.key, .bars = bars });
        blocks->SetView(70, 89);
        blocks->CalcScale({ 0, 0, 500, 100 }, 14);
        ASSERT_FALSE(blocks->GetScaleLabels().empty());
        EXPECT_EQ(blocks->GetScaleLabels()[0].text != "N/A", hasPrices) << id;
    }

    auto macd = Make(IndicatorMACD, stock);
    Paint(*macd);
    // The scale lies evenly around zero, with room beyond the newest value, which Paint keeps in
    // view.
    auto range = macd->GetScale().GetRange();
    EXPECT_EQ(range.min, -range.max);
    EXPECT_GT(range.max, std::abs(macd->GetValue(stock.GetNewest(), 0)));

    std::vector leap(4, TABar { 20240102, 0, 1000, 1000, 1000, 1000, 1 });
    leap.back().high = leap.back().close = 1100; // an RSV of 100, the other lines below
    // The scale must reach above 100 whether or not the RSV line is shown, so hiding it does not
    // make the scale shrink.
    for (int showsRsv : { 0, 1 }) {
        auto kdj
            = CreateIndicator({ .id = IndicatorKDJ, .params = { 3, 3, 3, 1 }, .showLines = { 0, 0, 0, showsRsv } });
        kdj->Calculate({ .key = &stock.key, .bars = leap });
        kdj->SetView(0, 3);
        kdj->CalcScale({ 0, 0, 500, 100 }, 14);
        EXPECT_GT(kdj->GetScale().GetRange().max, 100) << showsRsv;
    }
}

TEST_F(Indicators, PricesOfTheServiceLieAmongTheBars)
{
    Chart plain("2330.TW"), restored("2330.TW", FreqAdjustedDay);
    auto cost = Make(IndicatorControlCost, plain), restoredCost = Make(IndicatorControlCost, restored);
    int restoredRows = 0;
    for (int row = 0; row <= plain.GetNewest(); ++row) {
        // The factor 1.0 keeps the division from being one of integers. Both charts are read by
        // the same row, so they must hold the same days.
        double share = 1.0 * restored.series[row].close / plain.series[row].close, price = cost->GetValue(row, 0);
        if (price == TANoValue || share == 1)
            continue;
        ASSERT_NEAR(restoredCost->GetValue(row, 0), price * share, 0.01) << plain.series[row].date;
        ++restoredRows;
    }
    // Rows without a value or without an adjustment were skipped; this keeps the loop from passing
    // with hardly anything compared.
    EXPECT_GT(restoredRows, 100);

    Chart hours("FITX*1.TF", FreqMin60);
    auto index = Make(IndicatorComparedSymbol, hours);
    EXPECT_LT(std::ranges::count(index->GetValues(0), TANoValue), hours.series.GetCount()) << "it opens later";
}

TEST_F(Indicators, SeriesFollowTheQuoteAtEveryFrequency)
{
    constexpr int Turnover = 2007, InOutVolume = 14;
    Market().Seek(market::TradingDate(market::TradingDayNumber(market::DateOf(Market().Now())) + 1), 100000);
    clock.Advance(app, 500, 500);
    Chart days("2330.TW"), weeks("2330.TW", FreqWeek), minutes("2330.TW", FreqMin5);
    // Three indicators per chart, in the order of the loops: 0 to 2 belong to the days, 3 to 5 to
    // the weeks, 6 to 8 to the minutes. The fixed indexes further down rely on this order.
    std::vector<std::pair<Chart*, std::unique_ptr<CTASubBase>>> shown;
    for (auto* chart : { &days, &weeks, &minutes }) {
        for (int id : { Turnover, InOutVolume, int(IndicatorComparedSymbol) })
            shown.emplace_back(chart, Make(id, *chart));
    }
    double before = shown[0].second->GetValue(days.GetNewest(), 0);

    // Eleven minutes from 10:00 pass two borders of 5-minute bars, so that chart has to go on to
    // new bars while the others change their running one.
    Market().Advance(11 * 60 * 1000);
    clock.Advance(app, 500, 500);
    for (auto* chart : { &days, &weeks, &minutes }) {
        auto change = chart->series.Update();
        ASSERT_TRUE(change);
        for (auto& [owner, indicator] : shown) {
            if (owner != chart)
                continue;
            // Recalculates from the first changed bar on. The result must equal that of an
            // indicator made from the same bars in one go.
            indicator->CalculateFrom(chart->GetInput(), change->firstChanged);
            auto fresh = Make(indicator->GetID(), *chart);
            // Needed besides the comparison, which would also hold if neither had a value.
            EXPECT_NE(indicator->GetValue(chart->GetNewest(), 0), TANoValue);
            EXPECT_TRUE(std::ranges::equal(indicator->GetValues(0), fresh->GetValues(0))) << indicator->GetID();
        }
    }
    EXPECT_GT(shown[0].second->GetValue(days.GetNewest(), 0), before);
    EXPECT_EQ(shown[1].second->GetValue(days.GetNewest(), 1), days.key.GetField(market::FieldOuterVolume));
    // The money of a week, the running one too, is that of all its lots.
    for (int row : { weeks.GetNewest() - 1, weeks.GetNewest() }) {
        auto& week = weeks.series[row];
        // Money divided by lots and by 1000 shares a lot is the average price, and times 100
        // brings it to the hundredths of the bars. It has to lie between the week's low and high,
        // or money and volume cover different days.
        double price = shown[3].second->GetValue(row, 0) / week.volume / 1000 * 100;
        EXPECT_TRUE(price >= week.low && price <= week.high) << price;
    }
}

TEST_F(Indicators, TheLastBarOfTheDayHasOnlyItsOwnVolumes)
{
    constexpr int InOutVolume = 14;
    for (int frequency : { FreqMin15, FreqMin20, FreqMin30, FreqMin60, FreqMin120 }) {
        // Five minutes after the close at 13:30. The time is set again for each frequency because
        // every pass moves the clock on.
        Market().Seek(market::DateOf(Market().Now()), 133500);
        clock.Advance(app, 500, 500);
        Chart chart("2330.TW", frequency);
        auto indicator = Make(InOutVolume, chart);
        for (int line = 0; line < 2; ++line)
            EXPECT_NE(indicator->GetValue(chart.GetNewest(), line), indicator->GetValue(chart.GetNewest() - 1, line))
                << frequency;
    }
}
