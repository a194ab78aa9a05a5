/*
 * Keeps daily volumes of buying and selling orders sorted by date, works out the range they span
 * and counts the scale lines that fit. Load fills and sorts the list before it calls UpdateToday,
 * which takes the last point for the newest day.
 */
#include "panes/tick/children/OpeningOrders.h"

#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int OpeningOrdersKind = 13, MostDays = 100;

SidesPoint MakeDay(int date, const double* values)
{
    // The difference is cut after subtracting: 10.6 and 3.9 give 10, 3 and a difference of 6, not
    // 7.
    return { .date = date,
        .buying = std::trunc(values[0]),
        .selling = std::trunc(values[1]),
        .difference = std::trunc(values[0] - values[1]) };
}

// The largest of the allowed counts that gives every line `row` pixels.
int CountLines(int height, double row, double span, std::initializer_list<int> counts)
{
    // A height of 100 with rows of 30 and a span of 4 has room for 3, so of 1, 2, 4 and 5 the
    // result is 2. It is 0 if not even the smallest count fits.
    int room = row > 0 ? static_cast<int>(std::min(height / row, std::max(0.0, span))) : 0, lines = 0;
    for (int count : counts)
        lines = count <= room ? count : lines;
    return lines;
}

}

void OpeningOrders::Load(CTAStockKey& key, bool excludesWarrants)
{
    m_points.clear();
    for (auto& day : key.GetNewTAData(OpeningOrdersKind, FreqDay, excludesWarrants ? "1" : "0", -1, MostDays, true))
        m_points.push_back(MakeDay(day.Date, day.Values));
    std::ranges::sort(m_points, {}, &SidesPoint::date);
    UpdateToday(key, excludesWarrants);
}

bool OpeningOrders::UpdateToday(CTAStockKey& key, bool excludesWarrants)
{
    TAData_2 record;
    if (!key.GetInstant_OpenBidAsk(&record, excludesWarrants))
        return false;
    auto today = MakeDay(record.Date, record.Values);
    // A later date gets a point of its own, which the exchange below fills.
    if (m_points.empty() || m_points.back().date < today.date)
        m_points.emplace_back();
    // A record older than the newest day is ignored.
    return m_points.back().date <= today.date && std::exchange(m_points.back(), today) != today;
}

OpeningExtent OpeningExtent::Of(std::span<const SidesPoint> days)
{
    if (days.empty())
        return {};
    OpeningExtent extent { std::min(days[0].buying, days[0].selling) };
    double high = 0, difference = 0;
    for (auto& day : days) {
        extent.low = std::min({ extent.low, day.buying, day.selling });
        high = std::max({ high, day.buying, day.selling });
        difference = std::max(difference, std::abs(day.difference));
    }
    extent.high = RoundUpOpening(high);
    extent.difference = RoundUpOpening(difference);
    return extent;
}

double RoundUpOpening(double value)
{
    constexpr double Smallest = 10;
    value = std::max(value, 0.0);
    // The tiny addition keeps an exact power of ten from falling one power lower by a rounding
    // error.
    double step = value < 1 ? 1 : std::pow(10.0, std::floor(std::log10(value) + 1e-9));
    // Always goes above the value: 345 and 300 both become 400.
    double rounded = (std::floor(value / step) + 1) * step;
    // Small results double until they reach 10: 7 becomes 8, then 16.
    while (rounded < Smallest)
        rounded *= 2;
    return rounded;
}

int CountOrderLines(int height, int row, double span)
{
    return CountLines(height, row, span, { 1, 2, 4, 5 });
}

int CountDifferenceLines(int height, int row, double span)
{
    constexpr double Tightness = 0.66;
    return CountLines(height, row * Tightness, span, { 1, 3, 5, 7 });
}
