/*
 * Tests three buffers of trades: a page whose rows are overwritten in a cycle, a queue that gives
 * up its oldest items, and a round that repeats the latest trade of each symbol. An item has just
 * a number as its symbol, so that contents read as short text.
 */
#include "alerts/monitor/trades/MatchBuffers.h"

#include <gtest/gtest.h>

namespace {

MatchGridItem Item(int number)
{
    return { FormatText("%d", number), {} };
}

// The rows from top to bottom, with a mark behind the newest one.
std::string Page(const CMatchGridShowBuffer& page)
{
    std::string text;
    for (int row = 0; row < page.GetRowCount(); ++row) {
        auto* item = page.GetAt(row);
        text += (item ? item->symbol.Std() : ".") + (row == page.GetNewestRow() ? "* " : " ");
    }
    return text;
}

}

TEST(MatchPage, FillsFromTopToBottomAgainAndAgain)
{
    CMatchGridShowBuffer page;
    page.SetRowCount(5, true);
    EXPECT_EQ(Page(page), ". . . . . ");
    for (int number = 1; number <= 3; ++number)
        page.Put(Item(number));
    EXPECT_EQ(Page(page), "1 2 3* . . ");
    // 4 and 5 fill the page, 6 and 7 replace 1 and 2 at the top, and the row after the newest,
    // which held 3, is blanked as a gap.
    for (int number = 4; number <= 7; ++number)
        page.Put(Item(number));
    EXPECT_EQ(Page(page), "6 7* . 4 5 ");
    page.SetRowCount(8, true); // a larger window shows older ones
    EXPECT_EQ(Page(page), "1 2 3 4 5 6 7* . ");
    page.SetRowCount(3, false); // too few for a gap
    EXPECT_EQ(Page(page), "5 6 7* ");
    page.Put(Item(8));
    EXPECT_EQ(Page(page), "8* 6 7 ");
    page.SetRowCount(0, false); // a pane without room
    // Without rows the item is still remembered: 9 appears once there is room again.
    page.Put(Item(9));
    page.SetRowCount(3, false);
    EXPECT_EQ(Page(page), "7 8 9* ");
}

TEST(MatchQueue, KeepsTheNewest)
{
    CMatchGridNotifyBuffer queue;
    for (int number = 0; number < 500; ++number)
        queue.Add(Item(number));
    // Of 0 to 499 the first hundred have been dropped, which makes the capacity 400.
    auto items = queue.TakeAll();
    ASSERT_EQ(items.size(), CMatchGridNotifyBuffer::Capacity);
    EXPECT_EQ(items.front().symbol, "100");
    EXPECT_EQ(items.back().symbol, "499");
    EXPECT_TRUE(queue.TakeAll().empty());
}

TEST(MatchRound, RepeatsTheLatestTradeOfEachSymbol)
{
    CMarqMatchNoiftyBuffer2 round;
    EXPECT_FALSE(round.Take());
    // The second 1 moves its symbol ahead of 2 instead of adding it twice. The round is 3, 1, 2,
    // and the fourth Take starts again at 3.
    for (auto number : { 1, 2, 1, 3 })
        round.Add(Item(number));
    std::string taken;
    for (int count = 0; count < 4; ++count)
        taken += round.Take()->symbol.Std();
    EXPECT_EQ(taken, "3123");
    round.Add(Item(4)); // news goes before the rest
    EXPECT_EQ(round.Take()->symbol, "4");
    EXPECT_EQ(round.GetSymbols(), (std::vector<CString> { "4", "3", "1", "2" }));
}
