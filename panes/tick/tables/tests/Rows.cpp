/*
 * Checks the plain data behind the tables, without a window or a market: which records become
 * rows, how an axis is rounded and divided, how a broker queue is parsed and how lots are written.
 * Each test feeds literal values and compares the whole result, mostly from a table of cases. The
 * cases lean on the edges, such as late records, empty data and damaged counts.
 */
#include "panes/tick/tables/BillList.h"
#include "panes/tick/tables/BrokerData.h"
#include "panes/tick/tables/OrderStatistics.h"
#include "panes/tick/tables/PriceVolumeAxes.h"
#include "panes/tick/tables/TradeRows.h"

#include <gtest/gtest.h>

namespace {

// Trades by their index, special ones as -1, -2 and so on.
std::vector<int> Listed(const MergedTrades& trades)
{
    std::vector<int> rows;
    for (int row = 0; row < trades.GetCount(); ++row)
        rows.push_back(trades.At(row).set == market::SetTrades ? trades.At(row).index : -1 - trades.At(row).index);
    return rows;
}

TEST(MergedTrades, PlacesLateAndEarlySpecialTradesAndSkipsTradesWithoutTime)
{
    MergedTrades trades;
    for (bool hasTime : { false, true, true, false, false, true })
        trades.AddTrade(hasTime);
    // The second number is the trade before which a special one stands. The first waits for trade
    // 7, which does not exist yet, so it stays at the end until that trade comes.
    trades.Insert(0, 7);
    trades.Insert(1, 2);
    trades.Insert(2, 2);
    trades.Insert(3, 0);
    EXPECT_EQ(Listed(trades), (std::vector { -4, 1, -2, -3, 2, 5, -1 }));

    // Trade 6 has to go in before the waiting special trade and trade 7 after it.
    trades.AddTrade(true);
    trades.AddTrade(true);
    EXPECT_EQ(Listed(trades), (std::vector { -4, 1, -2, -3, 2, 5, 6, -1, 7 }));
    EXPECT_EQ(trades.RowOfTrade(2), 4);
    EXPECT_EQ(trades.RowOfTrade(8), -1);
}

TEST(BillList, FiltersAndFoldsLaterRecordsIntoTheirTrades)
{
    const BillList::Bill bills[] = { { 1, 1, 2, 10, 0 }, { 2, 5, 1, 30, 0 }, { 3, 2, 2, 20, 0 }, { 4, 1, 2, 200, 0 },
        { 2, 5, 1, 30, BillList::Correction }, { 2, 5, 1, 30, BillList::Cancellation } };
    using Shown = std::vector<std::pair<int, int>>; // the trade, and where its values are
    // In { 1, 5 } the row belongs to record 1 but its values come from record 5, the cancellation.
    // The third filter gives the correction, record 4, a row of its own, and both rows still take
    // their values from record 5.
    const std::pair<const char*, Shown> cases[] = {
        { "", { { 0, 0 }, { 1, 5 }, { 2, 2 } } },
        { "0,1,30-1,5-2,1", { { 0, 0 } } },
        { "0,1,30-1,5-1,2,0", { { 1, 5 }, { 4, 5 } } },
        { "0,15-1-1,1", { { 1, 5 }, { 2, 2 } } },
    };
    for (auto& [text, expected] : cases) {
        BillFilter filter;
        filter.Parse(text);
        BillList list(filter);
        for (auto& bill : bills)
            list.Add(bill);
        Shown shown;
        for (int row = 0; row < list.GetCount(); ++row)
            shown.emplace_back(list.GetRecord(row), list.GetLatestRecord(row));
        EXPECT_EQ(shown, expected) << text;
    }
}

TEST(PriceVolumeAxes, RoundTheMaximumAndDivideIt)
{
    // The axis ends above the largest volume in each case, and even an empty table gets 12, so
    // there is no division by zero.
    const std::pair<int, int> maxima[] = { { 0, 12 }, { 1, 20 }, { 50, 80 }, { 100, 140 }, { 150, 200 }, { 170, 240 },
        { 333, 400 }, { 334, 400 }, { 500, 640 }, { 501, 800 }, { 1000, 2000 }, { 4000, 5000 }, { 4500, 6000 },
        { 5000, 6000 }, { 9000, 20000 } };
    for (auto [largest, axis] : maxima)
        EXPECT_EQ(CalcVolumeAxisMax(largest), axis) << largest;

    // The parts are equal and whole: 2000 in 8 makes steps of 250. At a width of 130 an axis of
    // 240 takes three parts of 80, while 200 takes two of 100. At 20 there is no room for a label.
    const int counts[][3] = { { 600, 2000, 8 }, { 600, 140, 5 }, { 600, 12, 6 }, { 130, 200, 2 }, { 130, 240, 3 },
        { 60, 200, 1 }, { 20, 200, 0 } };
    for (auto [width, axis, parts] : counts)
        EXPECT_EQ(CalcVolumeLabelCount(axis, width, 14, 28), parts) << width << " " << axis;
}

TEST(BrokerQueue, IsParsedWholeOrNotAtAll)
{
    std::vector<int> values { 2, 1, 100, 7, 2, 99, 8, 1, 101, 9, 1, 11, 12, 13, 14, 3, 4, 6, 0, 0, 5 };
    CTickHKBrokerData queue;
    ASSERT_TRUE(queue.ParseQueue(values));
    EXPECT_EQ(queue.GetBrokerId(0, BidSide, 1), 12);
    EXPECT_EQ(queue.GetBrokerId(0, AskSide, 0), 14);
    EXPECT_EQ(queue.GetBrokerId(0, AskSide, 1), INT_MIN);
    EXPECT_EQ(queue.GetLevelOrders(0, AskSide), 5);
    EXPECT_EQ(queue.GetLevelOrders(2, BidSide), 6); // the queue ends before that level

    // Each of these places holds a count. INT_MAX could overflow a sum, and 15 is less than the 21
    // values there are but more than can follow. A failed parse must also drop the entries of the
    // good one before it.
    for (auto [place, count] : { std::pair { 0u, INT_MAX }, { 4u, 15 }, { 10u, INT_MAX } }) {
        auto damaged = values;
        damaged[place] = count;
        EXPECT_FALSE(queue.ParseQueue(damaged)) << place;
        EXPECT_TRUE(queue.GetEntries(BidSide).empty());
    }
}

TEST(TradeStatistics, ShowLotsInTenThousands)
{
    // The decimals shrink as the number grows, so 1234567 loses its fraction, and INT_MIN stands
    // for no value.
    for (auto [lots, text] : { std::pair { 999, "0.0999" }, { 5000, "0.50" }, { 1234567, "123" }, { INT_MIN, "--" } })
        EXPECT_EQ(FormatTenThousandths(lots), text);
}

}
