/*
 * Gathers the time slots that an intraday chart draws: ticks or minutes, finer slots of some
 * seconds, averages, differences and the lines of benchmark symbols. The constructor settles the
 * time axis first, then subscribes data sets on the symbol's key and makes the series on that
 * axis; a benchmark has a key of its own. Update reads the new records in a fixed order, since
 * later series are derived from earlier ones, and reports where a changed series begins to differ.
 * Once IsOutdated says yes, the owner has to replace the object.
 */
#include "panes/tick/chart/ChartSeries.h"

#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/chart/IndValue.h"
#include "services/StockMgr.h"
#include "ui/intraday/TickList.h"
#include "util/ProgramLog.h"

#include <cmath>

using namespace market;

namespace {

constexpr int ChartSeriesMinute = 60;

}

// ---- Benchmarks ---------------------------------------------------------------------------------------------------

CTickChartBenchmark::CTickChartBenchmark(std::unique_ptr<CStockKey> key, int number, const TimeAxis& axis)
    : m_key(std::move(key))
    , m_number(number)
    , m_axis(axis)
    , m_minutes(SeriesSource::OfBars(*m_key), axis)
{
    m_key->AddTickID(SetTrades);
    m_key->AddTickID(SetMinutes);
}

CTickChartBenchmark::CTickChartBenchmark(CTickChartBenchmark&&) noexcept = default;
CTickChartBenchmark::~CTickChartBenchmark() = default;

std::optional<int> CTickChartBenchmark::Update(CStockKey& main, const TickChartOptions& options, DaySlots tickSlots)
{
    // Overlap of the sessions is asked once and kept; the trading day is compared at every call,
    // because one symbol may move on to the next day before the other.
    if (!m_sharesHours)
        m_sharesHours = SessionsOverlap(m_key.get(), &main);
    m_isDrawn = *m_sharesHours && m_key->GetField(FieldTradingDay) == main.GetField(FieldTradingDay);
    if (!m_isDrawn)
        return {};
    if (options.hasTickAxis)
        return ReplaceItems(m_samples, TickList(*m_key, m_axis).SampleAt(tickSlots));
    return m_minutes.Update(*m_key);
}

DaySlots CTickChartBenchmark::GetSlots() const
{
    return m_samples.empty() ? m_minutes.GetSlots() : m_samples;
}

std::optional<PriceLine> CTickChartBenchmark::GetLine(
    const CStockAttr& main, int mainReference, const TickChartOptions& options) const
{
    auto basis = m_isDrawn && !GetSlots().empty() ? ReadDayBasis(*m_key, SetTrades) : std::nullopt;
    if (!basis || (!options.areBenchmarksAbsolute && (basis->reference <= 0 || mainReference <= 0)))
        return {};
    // Absolute lines only level the decimals: with 2 for the main symbol and 1 for the benchmark
    // the factor is 10, and 1234 is drawn at 12340. Relative lines keep the percentage: references
    // of 5000 and 20000 give 0.25, so a benchmark at 20200, up 1%, is drawn at 5050, up 1% too.
    double factor = options.areBenchmarksAbsolute ? std::pow(10.0, main.GetDecimalPt() - m_key->GetDecimalPt())
                                                  : 1.0 * mainReference / basis->reference;
    bool isMain = options.family == ChartFamily::Main, hasStub = isMain && options.shape != PriceLine::Closes;
    int width = isMain ? options.lineWidth : std::max(1, options.lineWidth - 1);
    return PriceLine { GetSlots(), basis->reference, width, options.shape, hasStub, factor };
}

// ---- The chart's own symbol ---------------------------------------------------------------------------------------

ChartSeries::ChartSeries(
    std::unique_ptr<CStockKey> key, const TickChartOptions& options, std::function<void()> onLoaded)
    : m_key(std::move(key))
    , m_options(options)
    , m_onLoaded(std::move(onLoaded))
    , m_tradingDay(m_key->GetField(FieldTradingDay))
    , m_axis(options.sessions)
    , m_minutes(options.minutes, m_axis)
{
    if (options.indicator == IndicatorVix)
        ExtendSessionsForVix(*m_key, m_axis);
    LoadBenchKeys();
    // Made anew, because the axis may have grown in the lines above since the initializer list
    // built this on the plain sessions.
    m_minutes = DaySeries(options.minutes, m_axis);
    m_key->AddTickID(options.tradeSet);
    m_key->AddTickID(options.minutes.set);
    if (options.tradeSet == SetTrades && (options.hasTickAxis || options.prefersSeconds))
        m_key->AddTickID(SetSpecialTrades);
    if (options.prefersSeconds && !options.hasTickAxis)
        StartSeconds();
    if (options.showsAverage)
        AddSeries(m_averages, { SetRunningTotals, FieldAverage, 0, ChartSeriesMinute, m_key->HasPrice(0) });
    if (options.otherPriceSet)
        AddSeries(m_otherPrices, SeriesSource::OfBars(*m_key, options.otherPriceSet));
    if (options.showsSpread)
        AddSeries(m_differences, SeriesSource::OfValues(SetRunningTotals, FieldMinuteBasis));
    else if (options.showsOddDifference)
        AddSeries(m_differences, SeriesSource::OfValues(SetOddLotDifferences, FieldBasis));
}

ChartSeries::~ChartSeries() = default;

// Those drawn by their prices may trade longer than the symbol: the axis has to be whole before any series is made.
void ChartSeries::LoadBenchKeys()
{
    std::vector<std::unique_ptr<CStockKey>> keys;
    for (auto& symbol : m_options.benchmarks) {
        auto key = OpenStockKey(symbol);
        if (!key)
            continue;
        if (key->GetTradeTime(0) <= 0)
            WriteProgramLog(LogInformation, "BenchMark Symbol (%s) gets no trade time section", symbol);
        else if (m_options.areBenchmarksAbsolute)
            m_axis.Merge(TimeAxis(*key, 0));
        keys.push_back(std::move(key));
    }
    // Numbers run over the symbols that could be opened: if the second of three is unknown, the
    // others get 0 and 1.
    for (int number = 0; auto& key : keys)
        m_benchmarks.emplace_back(std::move(key), number++, m_axis);
}

void ChartSeries::AddSeries(std::optional<DaySeries>& series, const SeriesSource& source)
{
    m_key->AddTickID(source.set);
    series.emplace(source, m_axis);
}

void ChartSeries::StartSeconds()
{
    int screen = GetWidestScreen(), seconds = ChooseSlotSeconds(m_axis.GetLength(), screen);
    WriteProgramLog(
        LogInformation, "[%s]TickChart InitChartDrawSecs MaxRes:%d MergeSecs:%d", m_options.symbol, screen, seconds);
    auto source = SeriesSource::OfTrades(*m_key, seconds, m_options.tradeSet);
    source.takesOutside = m_options.minutes.takesOutside;
    if (seconds < ChartSeriesMinute)
        m_seconds.emplace(source, m_axis, m_onLoaded);
}

std::vector<ChartSeries::Change> ChartSeries::Update(int firstTick)
{
    std::vector<Change> changes;
    // The slots are taken after the update, which may move them.
    auto note = [&](std::optional<int> position, auto getSlots) {
        if (position)
            changes.push_back({ getSlots(), *position });
    };
    if (m_options.hasTickAxis)
        note(UpdateTicks(firstTick), [this] { return GetTicks(); });
    else
        note(m_minutes.Update(*m_key), [this] { return GetMinutes(); });
    if (m_seconds)
        note(UpdateSeconds(), [this] { return m_seconds->GetSlots(); });
    // Own averages are computed from the minutes, which therefore have to be updated before.
    if (m_averages)
        note(UpdateAverages(), [this] { return GetAverages(); });
    for (auto* series : { &m_otherPrices, &m_differences }) {
        if (*series)
            note((*series)->Update(*m_key), [series] { return SlotsOf(*series); });
    }
    // These come last: on a tick axis they are sampled at m_ticks, which UpdateTicks has just
    // replaced.
    for (auto& benchmark : m_benchmarks)
        note(benchmark.Update(*m_key, m_options, m_ticks), [&] { return benchmark.GetSlots(); });
    return changes;
}

std::optional<int> ChartSeries::UpdateSeconds()
{
    // With 500 trades read, a new mark at 500 or later concerns trades still to come, and the
    // series reads on. A mark at 320 concerns one that is already merged into a slot, so the
    // series starts afresh and counts as changed from 0.
    auto marked = m_marked.Update(*m_key);
    if (!marked || *marked >= m_seconds->GetReadCount())
        return m_seconds->Update(*m_key, m_marked);
    StartSeconds();
    m_seconds->Update(*m_key, m_marked);
    return 0;
}

std::optional<int> ChartSeries::UpdateTicks(int firstTick)
{
    TickList ticks(*m_key, m_axis, m_options.tradeSet);
    // A trade that was already measured may have been the largest; when a mark reaches it, the
    // search starts over from the first trade.
    if (auto marked = m_marked.Update(*m_key); marked && *marked < m_measuredTicks)
        m_measuredTicks = m_largestTick = 0;
    for (int count = ticks.GetTickCount(); m_measuredTicks < count; ++m_measuredTicks) {
        int volume = ticks.GetVolume(m_measuredTicks);
        if (volume > m_largestTick && !m_marked.Contains(m_measuredTicks))
            m_largestTick = volume;
    }
    return ReplaceItems(m_ticks, ticks.ReadSlots(firstTick, &m_marked));
}

std::optional<int> ChartSeries::UpdateAverages()
{
    auto changed = m_averages->Update(*m_key);
    bool isOwn = m_averages->GetReadCount() == 0 && !m_key->IsMyID(GetString(texts::RateWithoutVolumes));
    // Once the service has averages, the empty list clears the own ones and GetAverages returns to
    // the service's. The position of that switch goes first, as it concerns the slots drawn so
    // far.
    auto ownChanged = ReplaceItems(m_ownAverages, isOwn ? CalcAveragePrices(GetMinutes()) : std::vector<DaySlot>());
    return ownChanged ? ownChanged : changed;
}

bool ChartSeries::IsOutdated() const
{
    // Fewer records than were read means that the list was cut or begun again, which a series that
    // only grows can't follow.
    if (m_key->GetField(FieldTradingDay) != m_tradingDay
        || m_key->GetTickCurrentIndex(m_options.minutes.set) < m_minutes.GetReadCount())
        return true;
    if (m_options.hasTickAxis && m_key->GetTickCurrentIndex(m_options.tradeSet) < m_measuredTicks)
        return true;
    if (m_options.indicator != IndicatorVix)
        return false;
    // Tried on a copy: index records outside the present axis would widen it, and the series made
    // on the old axis wouldn't fit.
    auto axis = m_axis;
    ExtendSessionsForVix(*m_key, axis);
    return axis != m_axis;
}

DaySlots ChartSeries::GetAverages() const
{
    return m_ownAverages.empty() ? SlotsOf(m_averages) : m_ownAverages;
}

std::int64_t ChartSeries::GetLargestVolume() const
{
    // The maximum of an empty range is undefined; m_largestTick is 0 off a tick axis, since
    // UpdateTicks alone raises it.
    if (m_options.hasTickAxis || GetMinutes().empty())
        return m_largestTick;
    return std::ranges::max(GetMinutes(), {}, &DaySlot::volume).volume;
}

// While a worker gathers the seconds, the minutes stand in for them.
PriceLine ChartSeries::GetPriceLine(int reference) const
{
    bool hasStub = m_options.shape != PriceLine::Closes && m_options.family == ChartFamily::Main;
    PriceLine line { GetVolumes(), reference, m_options.lineWidth, m_options.shape, hasStub };
    // Where a slot would have lasted a minute or more there is no seconds series at all, and the
    // minutes are drawn as strokes too.
    if (m_seconds && !m_seconds->IsLoading())
        line.slots = m_seconds->GetSlots();
    else if (m_options.prefersSeconds && !m_options.hasTickAxis)
        line.shape = PriceLine::Strokes;
    return line;
}
