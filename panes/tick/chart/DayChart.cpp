/*
 * Keeps one intraday chart in step with its quotes and paints it. A notice goes to TakeNotify,
 * which answers whether to do nothing, to call Update or to build a new chart. Update refreshes
 * the series, fits the scales to them, lays out the plot again if its request has changed and
 * returns the rectangles to repaint. Draw and GetSymbolNamesAt work from the series, plot and
 * marks that the last Update left, so new records show after the next one.
 */
#include "panes/tick/chart/DayChart.h"

#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"
#include "util/ProgramLog.h"

using namespace market;

namespace {

constexpr int ColorAverageLine = 476, ColorOddPriceLine = 612;

// With the option LogPerformance, a step that is slow enough to be felt goes into the log.
template <class Step> void RunTimed(const char* name, const CString& symbol, Step step)
{
    constexpr int SlowMs = 10;
    auto start = AppValues().IsLogPerformance() ? std::optional(GetSteadyTime()) : std::nullopt;
    step();
    // The clock counts microseconds and the division cuts off: 10900 gives 10 and stays out of the
    // log, 11000 gives 11 and is written.
    if (int ms = start ? static_cast<int>((GetSteadyTime() - *start) / 1000) : 0; ms > SlowMs)
        WriteProgramLog(LogInformation, "[%s]%s over elapse([%d]millisecs)!", symbol, name, ms);
}

DayChart::Need AskKey(CStockKey& key, const DataNotify& notify)
{
    using enum DayChart::Need;
    if (!key.OnRwSDataNotify(notify) || !key.IsNotifyForMe(notify))
        return Nothing;
    auto* item = notify.AsItemChange();
    bool isOfExchange = notify.GetKind() == RWS_ExchChange || notify.GetKind() == RWS_ExchSymbolChage;
    if (isOfExchange || notify.AsSunrise() || notify.AsTickListChange() || (item && item->item == ItemSupportLevels))
        return NewChart;
    return notify.AsTick() ? Update : Nothing;
}

}

std::unique_ptr<DayChart> DayChart::Create(const TickChartOptions& options, std::function<void()> onLoaded)
{
    auto key = OpenStockKey(options.symbol);
    return std::unique_ptr<DayChart>(key ? new DayChart(std::move(key), options, std::move(onLoaded)) : nullptr);
}

// m_series keeps a reference to the options, so it is handed the chart's own copy, not the
// caller's; m_options therefore has to be declared before it.
DayChart::DayChart(std::unique_ptr<CStockKey> key, const TickChartOptions& options, std::function<void()> onLoaded)
    : m_options(options)
    , m_series(std::move(key), m_options, std::move(onLoaded))
{
    // An id that FindIntradayIndicator doesn't know leaves the chart without an indicator. The
    // layer is made here because ChartSeries may have widened the axis that it is given.
    if (auto* indicator = FindIntradayIndicator(options.indicator))
        m_indicator.emplace(*indicator, GetKey(), m_series.GetAxis(), options.hasTickAxis);
    if (options.showsCdp)
        m_cdp = CdpLines(GetKey());
}

// ---- Keeping up ---------------------------------------------------------------------------------------------------

DayChart::Need DayChart::TakeNotify(const DataNotify& notify)
{
    auto need = AskKey(GetKey(), notify);
    // Every key is shown the notice, even after one has already asked for a new chart. The maximum
    // picks the strongest answer, which relies on the order of the enumerators in Need.
    for (auto& benchmark : m_series.GetBenchmarks())
        need = std::max(need, AskKey(benchmark.GetKey(), notify));
    if (m_indicator && notify.AsTick() && m_indicator->GetValues().IsFedBy(notify.GetSymbolID()))
        need = std::max(need, Need::Update);
    // Asked only after the keys have taken the notice, since IsOutdated compares their present day
    // and record counts with what was read.
    return need == Need::Update && m_series.IsOutdated() ? Need::NewChart : need;
}

std::vector<CRect> DayChart::Update(const View& view)
{
    bool isWhole = std::exchange(m_view, view) != view;
    std::vector<CRect> dirty;
    // Without a label font nothing can be measured. The view is stored all the same, so the first
    // one with a font differs from it and repaints the whole chart.
    if (!view.labelFont)
        return dirty;
    RunTimed("TickChartWnd CalcPriceValue", m_options.symbol, [&] { isWhole |= UpdatePlot(dirty); });
    // How many ticks fit depends on the width of the labels, and these on the ticks.
    if (FollowTicks() != m_plot.ticks)
        isWhole |= UpdatePlot(dirty);
    UpdateMarks(dirty);
    // A notice may stand in the chart's place until the close.
    int state = GetKey().GetField(IsOfOddLots() ? FieldOddLotState : FieldState);
    isWhole |= std::exchange(m_state, state) != state;
    if (m_options.showsStatus) {
        auto status = MarketStatus::Read(
            GetKey(), state, GetKey().GetField(IsOfOddLots() ? FieldOddLotDeferral : FieldDeferral));
        isWhole |= std::exchange(m_status, status) != status;
    }
    if (isWhole)
        dirty = { view.bounds };
    return dirty;
}

TickAxis DayChart::FollowTicks() const
{
    if (!m_options.hasTickAxis)
        return {};
    TickAxis axis { m_plot.ticks.first, TickAxis::CalcTickStep(m_view.bounds.Width()) };
    // Before the first layout the chart area is unknown and the full width has to do; Update then
    // calls this again with the real one.
    int width = m_plot.IsEmpty() ? m_view.bounds.Width() : m_plot.areas.chart.Width();
    if (m_options.family == ChartFamily::Benchmark)
        axis.PageToNewest(GetTicks().GetTickCount(), width);
    else
        axis.KeepNewestAtRight(GetTicks().GetTickCount(), width);
    return axis;
}

// True when a scale has changed; else the strips of the new data are added to `dirty`.
bool DayChart::UpdatePlot(std::vector<CRect>& dirty)
{
    auto ticks = FollowTicks();
    bool isRescaled = ticks != m_plot.ticks;
    // The order matters: the indicator reads the refreshed ticks, and the request takes its price
    // range and largest volume from the refreshed series.
    auto changes = m_series.Update(ticks.first);
    auto indicatorChange = m_indicator ? m_indicator->Update(m_series.GetTicks()) : std::nullopt;
    auto request = MakeRequest();
    // Rescale comes before the request is compared, because the width of the indicator's labels is
    // part of the layout.
    if (m_indicator) {
        isRescaled |= m_indicator->Rescale(request);
        request.indicatorLabelWidth = m_indicator->GetLabelWidth();
    }
    auto differences = FindCloseRange(m_series.GetDifferences());
    isRescaled |= std::exchange(m_differenceRange, differences) != differences;
    // An equal request keeps the layout, so additions within the present scales cost only their
    // strips. Otherwise the old and the new plot yield the band that differs.
    if (request != m_plot.GetRequest()) {
        auto before = std::exchange(m_plot, DayPlot(request, GetKey()));
        dirty.push_back(m_plot.GetChangedBand(before));
    }
    // Set on a kept and a new plot alike, since a new one isn't given any ticks when it is made.
    m_plot.ticks = ticks;
    if (isRescaled || m_plot.IsEmpty())
        return isRescaled;

    for (auto& [slots, position] : changes)
        dirty.push_back(m_plot.GetChangedStrip(slots, position, m_options.lineWidth));
    if (indicatorChange)
        dirty.push_back(m_indicator->GetChangedStrip(m_plot, *indicatorChange, m_options.lineWidth));
    if (m_options.hasTickAxis && !changes.empty())
        dirty.emplace_back(
            m_plot.areas.timeAxis.left, m_plot.areas.chart.bottom, m_view.bounds.right, m_view.bounds.bottom);
    return false;
}

PlotRequest DayChart::MakeRequest() const
{
    PlotRequest request { .bounds = m_view.bounds,
        .font = m_view.labelFont,
        .family = m_options.family,
        .time = m_series.GetAxis(),
        .hasTickAxis = m_options.hasTickAxis,
        .rightStrip = m_options.showsCdp ? CdpLines::GetStripWidth(*m_view.labelFont) : 0,
        .basis = ReadDayBasis(GetKey(), m_options.tradeSet),
        .labelsPercents = m_options.labelsPercents,
        .leavesRoomForMarks = m_options.marksPrices,
        .volume = m_options.volume,
        .isVolumeLogarithmic = m_options.isVolumeLogarithmic,
        .largestVolume = m_options.volume == VolumeLayout::None ? 0 : m_series.GetLargestVolume(),
        .hasIndicator = m_indicator.has_value() };
    // m_plot is still the previous layout here, as UpdatePlot replaces it after this call. A main
    // chart over time hands the request of that layout to FitPrices, other charts give null.
    bool onlyWidens = m_options.family == ChartFamily::Main && !m_options.hasTickAxis;
    if (request.basis) {
        request.FitPrices(GetKey(), m_options.scaleMode, m_options.percent, FindDataRange(*request.basis),
            onlyWidens ? &m_plot.GetRequest() : nullptr);
    }
    return request;
}

PriceRange DayChart::FindDataRange(const DayBasis& basis) const
{
    auto find = m_options.family == ChartFamily::Module ? FindCloseRange : FindPriceRange;
    auto range = find(m_series.GetVolumes()).value_or(PriceRange { basis.reference, basis.reference });
    if (m_options.family != ChartFamily::Benchmark || !m_options.hasTickAxis)
        range.Include(basis.reference);
    if (auto boardLots = IsOfOddLots() ? find(m_series.GetOtherPrices()) : std::nullopt)
        range.Include(*boardLots);
    m_cdp.ExtendRange(range, GetKey(), basis);
    for (auto& benchmark : m_series.GetBenchmarks()) {
        auto line = benchmark.GetLine(GetKey(), basis.reference, m_options);
        auto own = line ? find(line->slots) : std::nullopt;
        // Guards the casts to int, which are undefined beyond its range. With a factor of 10000, a
        // high of 200000 comes to 2000000000, more than half of INT_MAX, so that benchmark doesn't
        // stretch the scale.
        if (own && std::abs(own->high * line->factor) < INT_MAX / 2)
            range.Include({ static_cast<int>(own->high * line->factor), static_cast<int>(own->low * line->factor) });
    }
    return range;
}

void DayChart::UpdateMarks(std::vector<CRect>& dirty)
{
    // Begins empty, so a mark whose condition no longer holds differs from the old one and gets
    // erased.
    Marks marks;
    if (m_options.marksPrices && m_plot.price && !HidesTicks()) {
        if (auto prices = FindExtremes(m_series.GetPriceLine(0).slots); prices.highest) {
            marks.high = m_plot.PlaceHighMark(GetKey(), *prices.highest);
            marks.low = m_plot.PlaceLowMark(GetKey(), *prices.lowest);
        }
    }
    if (auto* largest = m_options.marksVolume ? FindExtremes(m_series.GetVolumes()).largest : nullptr)
        marks.volume = m_plot.PlaceVolumeMark(GetKey(), *largest, marks.high.rect, marks.low.rect);
    for (auto mark : { &Marks::high, &Marks::low, &Marks::volume }) {
        if (marks.*mark == m_marks.*mark)
            continue;
        for (CRect rect : { (marks.*mark).rect, (m_marks.*mark).rect }) {
            rect.InflateRect(1, 1);
            dirty.push_back(rect);
        }
    }
    m_marks = marks;
}

// ---- Painting -----------------------------------------------------------------------------------------------------

bool DayChart::HidesTicks() const
{
    return m_options.hasTickAxis && AreTradesWithheld(GetKey());
}

void DayChart::Draw(CDC& dc, const CColorSet& colors, const std::function<void(ChartLayers&)>& drawOverPrices) const
{
    if (m_plot.IsEmpty())
        return;
    ChartLayers layers(dc, colors, m_plot);
    if (!m_options.isTransparent)
        layers.DrawChartBack();
    // The layers go from back to front, and a later one covers an earlier one: axes under the
    // data, the window's own additions over the prices, the marks on top. A view that is to be
    // painted must carry the status font, and with an indicator the legend font.
    layers.DrawWatermark(m_status.text, m_status.color, *m_view.statusFont);
    layers.DrawTimeAxis(m_series.GetTicks());
    layers.DrawPriceAxis();
    layers.DrawVolumeAxis();
    if (m_indicator)
        m_indicator->DrawAxis(layers, m_plot);
    layers.DrawAreaBorders();
    m_cdp.Draw(layers, m_plot);
    // Withheld trades hide the volumes, differences and prices; axes, CDP lines and the indicator
    // remain.
    if (!HidesTicks()) {
        RunTimed("TickChart DrawMinVol", m_options.symbol, [&] { layers.DrawVolumeBars(m_series.GetVolumes()); });
        layers.DrawDifferenceBars(m_series.GetDifferences(), m_options.showsSpread);
        DrawPriceLines(layers, colors);
    }
    if (drawOverPrices)
        drawOverPrices(layers);
    if (m_indicator)
        RunTimed("TickChart DrawIndicator", m_options.symbol,
            [&] { m_indicator->Draw(layers, m_plot, m_options.lineWidth, *m_view.legendFont); });
    layers.DrawMark(m_marks.high, ColorPlotHighest);
    layers.DrawMark(m_marks.low, ColorPlotLowest);
    layers.DrawMark(m_marks.volume, ColorPlotLargest);
}

void DayChart::DrawPriceLines(ChartLayers& layers, const CColorSet& colors) const
{
    if (!m_plot.price)
        return;
    int reference = m_plot.price->GetReference(), width = m_options.lineWidth;
    auto draw = [&](const char* name, const PriceLine& line, COLORREF color, bool showsDirection = false) {
        RunTimed(name, m_options.symbol, [&] { layers.DrawPriceLine(line, color, showsDirection); });
    };
    // The symbol's own price goes last and so lies over the average, the benchmarks and the other
    // prices.
    draw("TickChart DrawMinuteAVG", { m_series.GetAverages(), reference, std::max(1, width - 1) },
        colors.GetColor(ColorAverageLine));
    for (auto& benchmark : m_series.GetBenchmarks()) {
        if (auto line = benchmark.GetLine(GetKey(), reference, m_options))
            draw("TickChart DrawBenchMark", *line, colors.GetLevelColor(benchmark.GetNumber()));
    }
    auto otherShape = IsOfOddLots() ? PriceLine::Strokes : m_options.shape;
    draw("TickChart DoDrawOddPriceData", { m_series.GetOtherPrices(), reference, width, otherShape },
        colors.GetColor(ColorOddPriceLine));
    draw("TickChart DrawMinPrice", m_series.GetPriceLine(reference), colors.GetColor(ColorPlotEven),
        m_options.showsDirection);
}

std::vector<CString> DayChart::GetSymbolNamesAt(CPoint point) const
{
    std::vector<CString> names;
    if (!m_plot.price || !m_plot.areas.price.PtInRect(point) || HidesTicks())
        return names;
    // Tests the lines of the symbols as DrawPriceLines draws them, with the same reference, so a
    // hit matches what is on screen. The chart's own symbol is named before its benchmarks.
    auto test = [&](const CStockAttr& symbol, const std::optional<PriceLine>& line) {
        if (line && line->PassesThrough(m_plot, point))
            symbol.GetName(names.emplace_back());
    };
    test(GetKey(), m_series.GetPriceLine(m_plot.price->GetReference()));
    for (auto& benchmark : m_series.GetBenchmarks())
        test(benchmark.GetKey(), benchmark.GetLine(GetKey(), m_plot.price->GetReference(), m_options));
    return names;
}
