/*
 * Turns bid/ask rows into the lines a chart draws for one statistic, and the span of values to
 * draw them in. Make takes the sides that HasLine allows, gets a value per row from CalcValue and
 * ends with RoundRange. The first row is collected apart, since it may dwarf the rest; if it still
 * tops the finished range, it gets a second range above it, which IsAtOpening tests for.
 */
#include "panes/bidask/BidAskSeries.h"

#include <cmath>

namespace {

bool IsByPeriod(UINT statistic)
{
    return statistic < StatTotalAverages || statistic == StatUnfilled || statistic == StatDifference;
}

bool HasLine(UINT statistic, int side)
{
    // A difference is a single line, kept in the Trades slot. Unfilled lots are a side's lots less
    // the trades, so for Trades they would be zero throughout.
    if (statistic == StatDifference || statistic == StatTotalDifference)
        return side == Trades;
    return (statistic != StatUnfilled && statistic != StatTotalUnfilled) || side != Trades;
}

double CalcValue(const BidAskRow& row, UINT statistic, int side, double unit)
{
    // INT_MIN stands for an absent number and counts as 0.
    auto lots = [&](int of) { return row.lots[of] == INT_MIN ? 0.0 : row.lots[of]; };
    switch (statistic) {
    case StatAverages:
    case StatTotalAverages:
        return row.GetAverage(side);
    case StatOrders:
    case StatTotalOrders:
        return row.orders[side] == INT_MIN ? 0 : row.orders[side] / unit;
    case StatUnfilled:
    case StatTotalUnfilled:
        return (lots(side) - lots(Trades)) / unit;
    case StatDifference:
    case StatTotalDifference:
        return (lots(Bids) - lots(Offers)) / unit;
    default:
        return lots(side) / unit;
    }
}

bool IsWhole(double value)
{
    return value == std::trunc(value);
}

}

void ValueRange::Include(double value)
{
    low = std::min(low, value);
    high = std::max(high, value);
}

ValueRange RoundRange(ValueRange range)
{
    constexpr int LeastSteps = 3, WideStep = 30, Tens = 10;
    auto [low, high] = range;
    if (high <= LeastSteps && low == 0)
        return { 0, LeastSteps };
    // From 0 to 250, the multiple is 5 * 10 = 50, which 250 already meets, and the step of 30 then
    // widens it to 270. From 0 to 7 goes to 8, then to 9.
    int step = high - low < 50 ? 2 : 5;
    int multiple = step * (high > 300 ? 20 : high > 100 ? 10 : 1);
    // Fractions move outward: 2.5 becomes 1 as the low end and 3 as the high end.
    low = std::trunc(IsWhole(low) ? low : low - 1);
    high = std::trunc(IsWhole(high) ? high : high + 1);
    if (high - low > Tens)
        low = std::floor(low / Tens) * Tens;
    auto widenTo = [&](int divisor) { high = low + std::ceil((high - low) / divisor) * divisor; };
    widenTo(multiple);
    widenTo(high - low < WideStep ? LeastSteps : WideStep);
    return { low, high };
}

int BidAskSeries::GetMainSide() const
{
    return lines[Bids].empty() ? Trades : Bids;
}

bool BidAskSeries::IsAtOpening(int side, int row) const
{
    // A side asked about at row 0 must have a line once there is an opening range, as front()
    // needs a value.
    return row == 0 && opening && lines[side].front() >= opening->low;
}

BidAskSeries BidAskSeries::Make(std::span<const BidAskRow> rows, UINT statistic, int unit)
{
    BidAskSeries series;
    ValueRange opening;
    bool isRunning = statistic == StatTotalLots || statistic == StatTotalOrders;
    for (int side = Bids; side < SideCount; ++side) {
        if (!HasLine(statistic, side))
            continue;
        for (int row = 0; row < std::ssize(rows); ++row) {
            double value = CalcValue(GetShownRow(rows, row, IsByPeriod(statistic)), statistic, side, unit);
            series.lines[side].push_back(value);
            (row == 0 && !isRunning ? opening : series.range).Include(value);
        }
    }
    // Averages since the opening stay near the first.
    if (statistic == StatTotalAverages && !rows.empty()) {
        // The range starts as 0 to 0, so low is raised first to let the smallest average set it.
        series.range.low = INT_MAX;
        for (auto& line : series.lines) {
            for (double value : line)
                series.range.Include(value);
        }
        series.range = RoundRange(series.range);
        return series;
    }
    // With nothing but zeros after the first row, that row's values become the range and no
    // opening is left.
    if (series.range == ValueRange())
        series.range = std::exchange(opening, {});
    series.range = RoundRange(series.range);
    // If later rows reach 100, the range is 0 to 120, and a first value of 500 gets an opening of
    // 120 to 500.
    if (opening.high > series.range.high)
        series.opening = { series.range.high, std::ceil(opening.high) };
    return series;
}
