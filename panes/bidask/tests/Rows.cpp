/*
 * Checks how bid and ask records are thinned into rows, how their numbers are written, and how
 * BidAskSeries turns rows into chart lines. Rows hold running totals, so the figures of one period
 * are the difference to the row before, while the total statistics take a row as it stands.
 */
#include "panes/bidask/BidAskQuoteTable.h"
#include "panes/bidask/BidAskSeries.h"

#include <gtest/gtest.h>

namespace {

constexpr int At(int hours, int minutes, int seconds = 0)
{
    return (hours * 60 + minutes) * 60 + seconds;
}

}

// The newest record stays until a later one replaces it. In the first case 9:03 and 9:04 drop out
// once 9:05 is there, and 9:07 remains though no five minutes have passed. A repeated time gives
// no second row.
TEST(BidAskRows, KeepTheirFrequencyAndTheNewestRecord)
{
    struct {
        int frequency;
        std::vector<int> times, kept;
    } cases[] = {
        { EveryFiveMinutes, { At(9, 0), At(9, 3), At(9, 4), At(9, 5), At(9, 7) }, { At(9, 0), At(9, 5), At(9, 7) } },
        { EveryMinute, { At(9, 0), At(9, 0, 5), At(9, 1), At(9, 1, 5), At(9, 1, 5) },
            { At(9, 0), At(9, 1), At(9, 1, 5) } },
        { EveryRecord, { At(9, 0), At(9, 0, 5), At(9, 0, 5), At(9, 0, 10) }, { At(9, 0), At(9, 0, 5), At(9, 0, 10) } },
    };
    for (auto& c : cases) {
        BidAskRows rows;
        for (int time : c.times)
            rows.Add({ .time = time }, c.frequency);
        std::vector<int> kept;
        for (auto& row : rows.Get())
            kept.push_back(row.time);
        EXPECT_EQ(kept, c.kept) << c.frequency;
    }
}

TEST(BidAskRows, ZeroHasItsDecimalsAndNoSign)
{
    // A value that rounds to zero loses its minus sign: -0.004 with two decimals is "0.00", but
    // -10.5 keeps it.
    const std::tuple<double, int, const char*> cases[]
        = { { 0, 2, "0.00" }, { -0.004, 2, "0.00" }, { -0.04, 1, "0.0" }, { -0.4, 0, "0" }, { -10.5, 2, "-10.50" } };
    for (auto& [value, decimals, text] : cases)
        EXPECT_EQ(FormatBidAskNumber(value, decimals), text);
}

TEST(BidAskSeries, EachStatisticHasItsLines)
{
    constexpr int Unit = 100;
    const BidAskRow rows[]
        = { { 1, { 20000, 5000, 4000 }, { 400, 500, 100 } }, { 2, { 30000, 12000, 6000 }, { 600, 500, 200 } } };
    // For the second period the first side has (30000 - 20000) / (600 - 400) = 50 as average and
    // 10000 / 100 = 100 lots. The second side has no new orders there, so its average is 0 instead
    // of a division by zero.
    struct {
        UINT statistic;
        std::array<std::vector<double>, SideCount> lines;
    } cases[] = {
        { StatAverages, { { { 50, 50 }, { 10, 0 }, { 40, 20 } } } },
        { StatLots, { { { 200, 100 }, { 50, 70 }, { 40, 20 } } } },
        { StatOrders, { { { 4, 2 }, { 5, 0 }, { 1, 1 } } } },
        { StatTotalAverages, { { { 50, 50 }, { 10, 24 }, { 40, 30 } } } },
        { StatTotalLots, { { { 200, 300 }, { 50, 120 }, { 40, 60 } } } },
        { StatTotalOrders, { { { 4, 6 }, { 5, 5 }, { 1, 2 } } } },
        { StatUnfilled, { { { 160, 80 }, { 10, 50 }, {} } } },
        { StatTotalUnfilled, { { { 160, 240 }, { 10, 60 }, {} } } },
        { StatDifference, { { {}, {}, { 150, 30 } } } },
        { StatTotalDifference, { { {}, {}, { 150, 180 } } } },
    };
    for (auto& c : cases)
        EXPECT_EQ(BidAskSeries::Make(rows, c.statistic, Unit).lines, c.lines) << c.statistic;
}

TEST(BidAskSeries, TheOpeningHasARangeOfItsOwn)
{
    const BidAskRow rows[] = { { 1, { 900, 800, 10 } }, { 2, { 912, 805, 14 } } };
    auto byPeriod = BidAskSeries::Make(rows, StatLots, 1);
    // The first period, 900, would flatten the later ones. The range therefore covers 912 - 900 =
    // 12, and the trades' 10 still fits into it.
    EXPECT_EQ(byPeriod.range, (ValueRange { 0, 12 }));
    ASSERT_TRUE(byPeriod.opening);
    EXPECT_EQ(byPeriod.opening->high, 900);
    EXPECT_TRUE(byPeriod.IsAtOpening(Bids, 0));
    EXPECT_FALSE(byPeriod.IsAtOpening(Trades, 0) || byPeriod.IsAtOpening(Bids, 1));
    EXPECT_FALSE(BidAskSeries::Make(rows, StatTotalLots, 1).opening);
    // A single row has nothing to be set apart from, so it gets no opening range.
    EXPECT_FALSE(BidAskSeries::Make(std::span(rows, 1), StatLots, 1).opening);
    EXPECT_EQ(BidAskSeries::Make({}, StatTotalAverages, 1).range, (ValueRange { 0, 3 }));
}

TEST(BidAskSeries, RangesDivideWell)
{
    // The expected spans 3, 15, 60, 510 and 60 all split into three whole steps, and the low end
    // may move down too, as from 12 to 10.
    const std::pair<ValueRange, ValueRange> cases[] = { { { 0, 2.4 }, { 0, 3 } }, { { 0, 12.3 }, { 0, 15 } },
        { { 0, 47 }, { 0, 60 } }, { { 12, 460 }, { 10, 520 } }, { { -37.5, 0 }, { -40, 20 } } };
    for (auto& [range, rounded] : cases)
        EXPECT_EQ(RoundRange(range), rounded) << range.low << " " << range.high;
}
