/*
 * Checks the queue that carries notices to a reader and the record sets that are copied while they
 * grow, with made-up values and no market behind them. The queue may join waiting ticks of one
 * symbol as long as the order against other notices holds. A copy of a record set has to keep its
 * size and values while the original is appended to.
 */
#include "libs/market/Feed.h"
#include "libs/market/rwtypes.h"

#include <gtest/gtest.h>

using namespace market;

namespace {

Notice Tick(SymbolNo symbol, uint64_t sets, int price, int16_t kind = NoticeTick)
{
    return { .kind = kind, .symbol = symbol, .sets = sets, .price = price };
}

}

TEST(NoticeQueue, MergesTicksOfASymbolButNothingOvertakes)
{
    int wakeUps = 0;
    NoticeQueue queue([&] { ++wakeUps; });
    queue.Post(Tick(7, SetBit(1), 100));
    queue.Post(Tick(8, SetBit(1), 55));
    queue.Post(Tick(7, SetBit(50), 101));
    queue.Post(Tick(7, SetBit(8), 0, NoticeSymbol));
    queue.Post({ .kind = NoticeSunrise, .symbol = 7 });
    queue.Post(Tick(7, SetBit(1), 102));
    queue.Post(Tick(7, AllSets, 103));
    queue.Post(Tick(7, SetBit(1), 104));

    // Prices 100 and 101 of symbol 7 become one entry with both set bits and the later price, in
    // the place of the first, ahead of symbol 8. The notices of other kinds in between keep 102
    // from joining it, so 102 to 104 form a new entry at the end.
    struct {
        int16_t kind;
        SymbolNo symbol;
        uint64_t sets;
        int price;
    } expected[] = {
        { NoticeTick, 7, SetBit(1) | SetBit(50), 101 },
        { NoticeTick, 8, SetBit(1), 55 },
        { NoticeSymbol, 7, SetBit(8), 0 },
        { NoticeSunrise, 7, AllSets, NoValue },
        { NoticeTick, 7, AllSets, 104 },
    };
    Notice notice;
    for (auto& e : expected) {
        ASSERT_TRUE(queue.Take(notice));
        EXPECT_EQ(notice.kind, e.kind);
        EXPECT_EQ(notice.symbol, e.symbol);
        EXPECT_EQ(notice.sets, e.sets);
        EXPECT_EQ(notice.price, e.price);
    }
    EXPECT_FALSE(queue.Take(notice));
    // Eight posts gave one wake-up, so a reader has to go on taking until Take returns false.
    EXPECT_EQ(wakeUps, 1);

    // A taken entry is never written again.
    queue.Post(Tick(7, SetBit(1), 105));
    queue.Post(Tick(8, SetBit(1), 56));
    ASSERT_TRUE(queue.Take(notice));
    queue.Post(Tick(7, SetBit(1), 106));
    ASSERT_TRUE(queue.Take(notice));
    // The entry of symbol 7 was taken before 106 was posted, so 106 queues up behind symbol 8
    // instead of changing it.
    EXPECT_EQ(notice.price, 56);
    ASSERT_TRUE(queue.Take(notice));
    EXPECT_EQ(notice.price, 106);
}

TEST(Records, CopiesStayAsTheyWereWhileTheSetGrows)
{
    static const SetLayout layout { 47, 48, 51 };
    Records records;
    EXPECT_EQ(records.Get(0, 48), NoValue);
    records.Reset(layout, 3, 20240105);
    for (int i = 0; i < 1000; ++i)
        records.Append({ i, i * 2, i * 3 });
    Records copy = records;
    for (int i = 1000; i < 3000; ++i)
        records.Append({ i, i * 2, i * 3 });
    EXPECT_EQ(copy.Size(), 1000);
    // The original has 2000 at this index by now; the copy ends at 999 and has to answer NoValue.
    EXPECT_EQ(copy.Get(1000, 48), NoValue);
    EXPECT_EQ(records.Get(-1, 48), NoValue);
    // 49 lies in the gap between 48 and 51 of the layout and must not yield a neighbour's value.
    EXPECT_EQ(records.Get(5, 49), NoValue);
    for (int i = 0; i < 3000; ++i)
        ASSERT_EQ(records.Get(i, 51), i * 3);
}
