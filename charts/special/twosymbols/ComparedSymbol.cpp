/*
 * Holds the second symbol of a chart and fits its prices to those of the first. Load picks a
 * frequency that the symbol has, AlignWith fetches older bars until they reach back as far as the
 * given ones, and the free functions pair closes by period, find their extremes and scale both
 * ranges alike.
 */
#include "charts/special/twosymbols/ComparedSymbol.h"

#include "charts/engine/Periods.h"
#include "libs/quotes/StockKey.h"
#include "services/StockMgr.h"

#include <cmath>

std::pair<ValueRange, ValueRange> EqualiseRatio(ValueRange one, ValueRange other)
{
    constexpr double Room = 1.05, LeastRatio = 1.002;
    double ratio = LeastRatio;
    for (auto* range : { &one, &other }) {
        if (!range->IsEmpty() && range->min > 0)
            ratio = std::max(ratio, range->max / range->min);
    }
    // The power adds room in proportion to the ratio. Ranges of 100 to 110 and 50 to 100 share the
    // ratio 2, raised to about 2.07; around their geometric middles they become about 73 to 151
    // and 49 to 102. The least ratio gives a flat range some height.
    ratio = std::pow(ratio, Room);
    auto stretch = [ratio](ValueRange range) {
        double middle = range.IsEmpty() ? 0 : std::sqrt(range.min * range.max);
        return range.IsEmpty() ? range : ValueRange { middle / std::sqrt(ratio), middle * std::sqrt(ratio) };
    };
    return { stretch(one), stretch(other) };
}

std::vector<double> AlignCloses(std::span<const TABar> bars, std::span<const TABar> other, int frequency)
{
    std::vector<double> closes(bars.size(), TANoValue);
    std::ranges::transform(bars, closes.begin(), [&](const TABar& bar) {
        auto* beside = FindBarBeside(bar, other, frequency);
        return beside ? beside->close : TANoValue;
    });
    return closes;
}

CloseExtremes FindExtremes(std::span<const double> closes, BarSpan shown)
{
    CloseExtremes found;
    for (int bar = shown.first; bar <= std::min<int>(shown.last, std::ssize(closes) - 1); ++bar) {
        double close = closes[bar];
        if (close == TANoValue)
            continue;
        // The strict comparisons keep the earliest bar when closes are equal.
        if (close > found.closes.max)
            found.highBar = bar;
        if (close < found.closes.min)
            found.lowBar = bar;
        found.closes.Include(close);
    }
    return found;
}

// ---- The symbol ---------------------------------------------------------------------------------------------------

void ComparedSymbol::Open(const CString& symbol)
{
    Close();
    m_symbol = symbol;
    m_key = GetSymbolHub() ? GetSymbolHub()->CreateStockKey(symbol) : nullptr;
}

void ComparedSymbol::Close()
{
    // The series was loaded through the key, so it is cleared before the key goes.
    m_series.Clear();
    m_key.reset();
    m_symbol.Empty();
}

void ComparedSymbol::Load(int frequency)
{
    if (m_key && stock_source::HasMoved(m_key->GetSymbolNo()))
        Open(CString(m_symbol));
    frequency = GetChartFreq(m_key.get(), frequency);
    if (m_key && !(IsIntraday(frequency) && IsEndOfDayOnly(m_key.get())))
        m_series.Load(*m_key, frequency, 0);
}

std::vector<double> ComparedSymbol::AlignWith(std::span<const TABar> bars)
{
    int frequency = m_series.GetFrequency();
    auto keyOf = [frequency](const TABar& bar) { return GetBarKey(frequency, bar.date, bar.time); };
    // The checks for empty bars come first, as front and index 0 need a bar. A request that brings
    // nothing ends the loop.
    while (!bars.empty() && m_series.GetCount() > 0 && m_series.HasOlder() && keyOf(m_series[0]) > keyOf(bars.front())
        && m_series.LoadOlder(0) > 0) { }
    return AlignCloses(bars, m_series.GetBars(), frequency);
}

bool ComparedSymbol::Update()
{
    auto change = m_key ? m_series.Update() : std::nullopt;
    // Withdrawn bars cannot be patched, so as many are loaded again at the same frequency.
    if (change && change->isWithdrawn)
        m_series.Load(*m_key, m_series.GetFrequency(), m_series.GetCount());
    return change.has_value();
}
