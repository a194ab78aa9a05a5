/*
 * Turns tick records into running totals of buying and selling, one point a minute. ChooseSets
 * names the record sets for a symbol type, and Update reads what has arrived since its last call.
 * Single trades are added up by side, while order records already hold totals and replace the
 * former ones. CalcBuySellTop rounds the largest value up to a scale.
 */
#include "panes/tick/children/BuySellSeries.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradeVolume.h"

#include <algorithm>
#include <cmath>

using namespace market;

std::vector<int> BuySellSeries::ChooseSets(int symbolType, bool excludesWarrants)
{
    if (symbolType == TypeStock)
        return { SetTrades };
    if (symbolType == TypeMarketIndex && excludesWarrants)
        return { SetMarketOrders, SetCallWarrantOrders, SetPutWarrantOrders };
    if (IsTypeAmong(symbolType, TypeMarketIndex, TypeSubIndustryIndex, TypeFutures, TypeOption))
        return { SetOrderStatistics };
    return {};
}

BuySellSeries::BuySellSeries(std::vector<int> sets, const TimeAxis& axis)
    : m_sets(std::move(sets))
    , m_axis(axis)
{
}

std::optional<int> BuySellSeries::Update(CStockKey& key)
{
    constexpr int Minute = 60;
    int count = m_sets.empty() ? 0 : INT_MAX;
    // Records of several sets are combined by index, so reading stops at the shortest set. A
    // negative index counts as no records.
    for (int set : m_sets)
        count = std::min(count, std::max(0, key.GetTickCurrentIndex(set)));
    std::optional<int> changed;
    // Fewer records than already read means the data began anew. All totals are dropped and 0 is
    // reported, even if no point follows.
    if (count < m_read) {
        *this = BuySellSeries(std::move(m_sets), m_axis);
        changed = 0;
    }
    for (; m_read < count; ++m_read) {
        int time = key.GetTickField(m_sets.front(), m_read, FieldTime);
        if (!IsValidTimeSeconds(time) || !m_axis.Contains(time))
            continue;
        if (m_sets.front() == SetTrades)
            TakeTrade(key, m_read);
        else
            TakeOrders(key, m_read);
        m_total.date = key.GetTradingDate();
        m_total.difference = m_total.buying - m_total.selling;
        // Cuts to the full minute: 32459 becomes 32400. The first minute after midnight gives 1,
        // never 0.
        m_total.time = std::max(1, time / Minute * Minute);
        // A late record belongs to the totals of the newest minute.
        if (m_points.empty() || m_axis.Unwrap(m_total.time) > m_axis.Unwrap(m_points.back().time))
            m_points.push_back(m_total);
        else
            m_points.back() = { m_total.date, m_points.back().time, m_total.buying, m_total.selling, m_total.traded,
                m_total.difference };
        changed = std::min(changed.value_or(INT_MAX), static_cast<int>(m_points.size()) - 1);
    }
    return changed;
}

void BuySellSeries::TakeTrade(CStockKey& key, int record)
{
    int volume = std::max(0, GetTradeLots(key, SetTrades, record));
    int side = key.GetTickField(SetTrades, record, FieldSide);
    m_total.buying += side == SideOuter ? volume : 0;
    m_total.selling += side == SideInner ? volume : 0;
}

void BuySellSeries::TakeOrders(CStockKey& key, int record)
{
    auto read = [&](int field) {
        double value = 0;
        for (int set : m_sets)
            value += (set == m_sets.front() ? 1 : -1) * std::max(0, key.GetTickField(set, record, field));
        return value;
    };
    m_total.buying = read(FieldTotalBidVolume);
    m_total.selling = read(FieldTotalAskVolume);
    if (key.GetSymbolType() == TypeMarketIndex)
        m_total.traded = read(FieldTradedLots);
}

double BuySellSeries::GetLargestValue() const
{
    double largest = 0;
    for (auto& point : m_points)
        largest = std::max({ largest, point.buying, point.selling, point.traded });
    return largest;
}

double BuySellSeries::GetLargestDifference() const
{
    double largest = 0;
    for (auto& point : m_points)
        largest = std::max(largest, std::abs(point.difference));
    return largest;
}

double CalcBuySellTop(double largest)
{
    constexpr double Headroom = 1.07;
    constexpr int Parts = 5;
    double top = std::floor(largest * Headroom);
    if (top <= 0)
        return 0;
    // A largest value of 50 gives 53, which is no multiple of the step 5 and grows to 58. A fifth,
    // cut to 11, is rounded up to 15, so the top is 75.
    double unit = top <= 100 ? 1 : top < 1000 ? 10 : top < 100'000 ? 100 : 1000, step = 5 * unit;
    if (std::fmod(top, step) != 0)
        top += step;
    return std::ceil(std::floor(top / Parts) / step) * step * Parts;
}
