/*
 * Asks the quote service for one data series of a symbol and lays its records beside the bars, so
 * that row n of the figures belongs to bar n. The constructor settles whether the symbol has the
 * series at all; without it the figures stay blank. Loading fetches the records and then merges
 * today's live one. Later updates either fetch again or only merge, and the merge leans on
 * m_newest, the last record that a fetch left behind.
 */
#include "charts/indicators/SeriesData.h"

#include "charts/engine/BarSeries.h"
#include "charts/engine/Periods.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/quotes/Frequency.h"

namespace {

// These numbers go to the service as they stand, so they must not be renumbered. A kind that has
// no case in ReadInstant is asked for by its number.
enum SeriesKind {
    KindInOutVolume = 11,
    KindInOutAverage = 12,
    KindOpeningOrders = 13,
    KindOrders = 14,
    KindAverageOrders = 15,
    KindAverageTrade = 16,
    KindOpenInterest = 22,
    KindBasis = 23,
    KindComparedSymbol = 27,
    KindTurnover = 59,
};

bool IsAllowed(int id, const CStockKey& symbol)
{
    constexpr int ShortToMarginRatio = 3;
    return id != ShortToMarginRatio
        || (symbol.GetExchID() != market::ExchangeShanghai && symbol.GetExchID() != market::ExchangeShenzhen);
}

CString GetTADataParamText(const IndicatorSpec& spec, const CTAIndexArgument& argument, CStockKey& symbol)
{
    constexpr int FirstPositions = 215, VIX = 218, LastPositions = 236;
    CString text;
    if (spec.id >= FirstPositions && spec.id <= LastPositions && spec.id != VIX) {
        symbol.GetFieldString(market::FieldProduct, text);
    } else if (spec.setup == IndicatorSetup::Symbol) {
        // Whatever follows the first comma is dropped, and the type is looked up afresh. A symbol
        // without a type leaves the text empty.
        auto id = argument.param.SpanExcluding(",");
        if (int type = CStockAttr(id).GetSymbolType(); type > 0)
            text.Format("%s,%d", id, type);
    } else if (spec.setup == IndicatorSetup::Item) {
        text = argument.param;
    }
    return text;
}

Figures ToFigures(const TAData& record)
{
    Figures figures;
    std::ranges::replace_copy(record.Values, figures.begin(), TANoValue, NoFigure);
    return figures;
}

// Lets getters that fill records of different widths share one result type: Count follows from the
// member pointer, and the values are copied to the front of a TAData. Empty when the getter fails.
template <int Count, class... Arguments>
std::optional<TAData> Ask(
    CTAStockKey& key, int (CTAStockKey::*get)(TADataOf<Count>*, Arguments...), Arguments... arguments)
{
    TADataOf<Count> record;
    if (!(key.*get)(&record, arguments...))
        return {};
    TAData wide { record.Date };
    std::ranges::copy(record.Values, wide.Values);
    return wide;
}

}

// An adjusted frequency becomes its plain counterpart by a fixed shift, so the service is asked
// for plain records. Overlays also keep the frequency as given, to restore their prices later.
SeriesData::SeriesData(const IndicatorSpec& spec, const CTAIndexArgument& argument, CStockKey& symbol, int frequency)
    : m_kind(spec.seriesKind)
    , m_frequency(CFrequencyUtility::IsAdjustDWM(frequency) ? frequency - (FreqAdjustedDay - FreqDay) : frequency)
    , m_text(GetTADataParamText(spec, argument, symbol))
{
    if (spec.IsOverlay())
        m_restoredFrequency = frequency;
    CString id;
    symbol.GetID(id);
    // Setup comes first because both later tests read the key that it fills.
    m_isSupported = m_key.Setup(id) && IsAllowed(spec.id, m_key) && m_key.IsTADataTypeSupported(m_kind, m_frequency);
    if (m_isSupported)
        m_key.UpdateQuote();
}

void SeriesData::Load(std::span<const TABar> bars)
{
    m_figures.assign(bars.size(), NoFigures);
    if (!m_isSupported || bars.empty())
        return;
    // Fetch must run first: the merge reads m_newest and overwrites the last row.
    Fetch(bars, 0);
    MergeInstant(bars);
}

// The service itself keeps minutes and other symbols' prices up to date.
void SeriesData::Update(std::span<const TABar> bars, int firstChanged)
{
    m_figures.resize(bars.size(), NoFigures);
    if (!m_isSupported || firstChanged >= std::ssize(bars))
        return;
    if (CFrequencyUtility::IsMin(m_frequency) || m_kind == KindComparedSymbol)
        Fetch(bars, firstChanged);
    else
        MergeInstant(bars);
}

void SeriesData::Fetch(std::span<const TABar> bars, int first)
{
    // Dates are written yyyymmdd, so taking off 10000 goes back a year: 20240315 becomes 20230315.
    constexpr int All = 1 << 20, LongestPeriodYears = 1;
    bool isMinutes = CFrequencyUtility::IsMin(m_frequency);
    // A record of a long period may bear an earlier day than its bar.
    int since = bars[first].date - (isMinutes ? 0 : LongestPeriodYears * 10000);
    auto records = m_key.GetNewTAData(m_kind, m_frequency, m_text, since, All, false);
    // Bare bars with only date and time, in the order of the records, so that the position of a
    // found one gives its record.
    std::vector<TABar> places(records.size());
    std::ranges::transform(
        records, places.begin(), [](const TAData& record) { return TABar { record.Date, record.Time }; });
    auto keyOf = [this](const TABar& bar) { return GetBarKey(m_frequency, bar.date, bar.time); };
    for (int row = first; row < std::ssize(bars); ++row) {
        auto* beside = FindBarBeside(bars[row], places, m_frequency);
        // Only another symbol's bars end at other times.
        if (beside && (m_kind == KindComparedSymbol || keyOf(*beside) == keyOf(bars[row])))
            m_figures[row] = ToFigures(records[beside - places.data()]);
    }
    // Only an overlay on adjusted bars gets here. Its records were asked for unadjusted, so each
    // price is multiplied by the factor of its bar to lie among the prices.
    if (CFrequencyUtility::IsAdjustDWM(m_restoredFrequency)) {
        auto restorations = FindRestorations(m_key, m_restoredFrequency, bars);
        for (int row = first; row < std::ssize(bars); ++row)
            std::ranges::for_each(m_figures[row], [&](double& price) { price *= restorations[row]; });
    }
    if (!records.empty())
        m_newest = records.back();
}

std::optional<TAData> SeriesData::ReadInstant()
{
    switch (m_kind) {
    case KindInOutVolume:
        return Ask(m_key, &CTAStockKey::GetInstant_InOut);
    case KindInOutAverage: {
        auto record = Ask(m_key, &CTAStockKey::GetInstant_InOut);
        int inner = m_key.GetField(market::FieldInnerTrades), outer = m_key.GetField(market::FieldOuterTrades);
        if (!record || inner < 0 || outer < 0)
            return {};
        return TAData { record->Date, 0, { Ratio(record->Values[0], inner, 0), Ratio(record->Values[1], outer, 0) } };
    }
    case KindOpeningOrders:
        return Ask(m_key, &CTAStockKey::GetInstant_OpenBidAsk, false);
    case KindOrders:
        return Ask(m_key, &CTAStockKey::GetInstant_BidAsk);
    case KindAverageOrders:
        return Ask(m_key, &CTAStockKey::GetInstant_AvgBidAsk);
    case KindAverageTrade:
        return Ask(m_key, &CTAStockKey::GetInstant_AvgTrade);
    case KindOpenInterest:
        return Ask(m_key, &CTAStockKey::GetInstant_OI);
    case KindBasis:
        return Ask(m_key, &CTAStockKey::GetInstant_BasDif);
    case KindTurnover:
        return Ask(m_key, &CTAStockKey::GetInstant_StockValue);
    default:
        TAData_1 record;
        if (!m_key.GetInstant_Option(m_kind, &record))
            return {};
        return TAData { record.Date, 0, { record.Values[0] } };
    }
}

// What is traded adds to the earlier days of a week or longer; all else stands for the period.
void SeriesData::MergeInstant(std::span<const TABar> bars)
{
    auto instant = CFrequencyUtility::IsMin(m_frequency) ? std::nullopt : ReadInstant();
    // When the fetched records already reach this day, adding it would count it twice.
    if (!instant || instant->Date <= m_newest.Date)
        return;
    int period = GetPeriodOf(m_frequency, instant->Date);
    if (period != GetPeriodOf(m_frequency, bars.back().date))
        return;
    bool isSum = m_kind == KindInOutVolume || m_kind == KindOrders || m_kind == KindTurnover;
    m_figures.back() = ToFigures(*instant);
    // Adds to m_newest, not to the row as it stands, so repeated updates don't pile up. With 500
    // up to yesterday and 120 today the week shows 620, and 630 once today reaches 130.
    if (isSum && m_newest.Date > 0 && GetPeriodOf(m_frequency, m_newest.Date) == period)
        std::ranges::transform(m_figures.back(), ToFigures(m_newest), m_figures.back().begin(), std::plus());
}

double SeriesData::GetTradingUnit()
{
    CString text;
    m_key.GetStockInfoString(market::FieldTradingUnit, text);
    int unit = std::atoi(text);
    // Text that isn't a number reads as 0 and falls through to the field; the result is at least
    // 1.
    return unit > 0 ? unit : std::max(m_key.GetField(market::FieldEmergingUnit), 1);
}
