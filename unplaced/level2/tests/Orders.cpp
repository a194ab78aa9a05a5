/*
 * Tests the parts of the level 2 windows that need no window: the parsing of the raw numbers, the
 * queue built from them, the texts and the fit of two lists. Most tests run a table of cases
 * through one function. MakeQueue takes the path the data has in use, from numbers through
 * CLevel2Data to COrderQueue.
 */
#include "platform/testing/drawn.h"
#include "unplaced/level2/Level2Data.h"
#include "unplaced/level2/OrderQueue.h"
#include "unplaced/level2/RankFit.h"

#include <gtest/gtest.h>

namespace {

using Volumes = std::vector<int>;

COrderQueue MakeQueue(const Volumes& elements)
{
    CLevel2Data data;
    data.Parse(elements);
    COrderQueue queue;
    queue.Rebuild(data);
    return queue;
}

TEST(Level2Data, ReadsWhatIsThereAndNoMore)
{
    using Commands = std::vector<CL2DataItem>;
    // After the first number come the count of volumes, the volumes and then the commands. Types 1
    // and 4 give a count and that many values, 3 a count of pairs, 5 a single value without a
    // count, and 2 stands alone. A command cut short or with a negative count ends the reading,
    // but what was read before it is kept. The last case offers six commands of type 2 and expects
    // five.
    struct {
        Volumes elements, volumes;
        Commands commands;
    } cases[] = {
        { {}, {}, {} },
        { { 500 }, {}, {} },
        { { 500, 0, 5, 7 }, {}, {} },
        { { 500, -3, 1 }, {}, {} },
        { { 500, 2, 30, 20, 1, 1, 9, 5, 70 }, { 30, 20 }, { { 1, { 9 } }, { 5, { 70 } } } },
        { { 500, 1, 30, 2, 3, 1, 0, 12, 9, 4, 4, 2, 1, 0 }, { 30 },
            { { 2, {} }, { 3, { 0, 12 } }, { 9, {} }, { 4, { 1, 0 } } } },
        { { 500, 1, 30, 1, 1, 9, 4, -1, 5, 1 }, { 30 }, { { 1, { 9 } } } },
        { { 500, 1, 30, 3, 2, 0, 12 }, { 30 }, {} }, // a pair short
        { { 500, 1, 30, 1 }, { 30 }, {} },
        { { 500, 2'000'000'000, 30 }, { 30 }, {} },
        { { 500, 1, 30, 2, 2, 2, 2, 2, 2, 5, 8 }, { 30 }, Commands(5, { 2, {} }) },
    };
    for (int number = 0; auto& c : cases) {
        CLevel2Data data;
        EXPECT_EQ(data.Parse(c.elements), !c.volumes.empty()) << number;
        EXPECT_EQ(data.GetVols(), c.volumes) << number;
        EXPECT_EQ(data.GetCommands(), c.commands) << number++;
    }
}

TEST(Level2Data, TellsTheLogOfSeveralChanges)
{
    CLevel2Data data;
    data.Parse(Volumes { 500, 2, 30, 20, 3, 1, 0, 12, 1, 1, 9 });
    // Two commands with one entry each do not count as several changes; the single command with
    // two pairs below does.
    EXPECT_FALSE(data.HasSeveralChanges());
    data.Parse(Volumes { 500, 2, 30, 20, 3, 2, 0, 12, 1, 7, 5, 70 });
    EXPECT_TRUE(data.HasSeveralChanges());
    EXPECT_EQ(data.Describe("5.00"),
        "Orderqueue Price = 5.00, TotalVolCnt = 2, Vols = 30,20,,  TotalUpdateCnt = 2\n  "
        "UpdateCmd : Idx = 0 Type = 3 Cnt = 2\n    -- Data = 0,12\n   -- Data = 1,7\n   "
        "UpdateCmd : Idx = 1 Type = 5 Cnt = 1\n    -- Data = 70\n   ");
}

TEST(OrderQueue, MarksWhatHasChangedAndSettles)
{
    using enum CBAQueueItem::Mark;
    using Items = std::vector<CBAQueueItem>;
    // All cases start from 10, 20 and 30. Removed places that reach from the front without a gap
    // count as traded, in whatever order they are named; others count as deleted. Places 2 and 0
    // thus give a deleted 30 and a traded 10. Places beyond the queue, such as 9 and 7, change
    // nothing. A change from 10 to 4 keeps the difference of 6, which outlasts the mark.
    struct {
        Volumes commands;
        Items marked, settled;
    } cases[] = {
        { { 1, 1, 7 }, { { 10 }, { 20 }, { 30 }, { 7, Added } }, { { 10 }, { 20 }, { 30 }, { 7 } } },
        { { 4, 2, 2, 0 }, { { 10, Traded }, { 20 }, { 30, Deleted } }, { { 20 } } },
        { { 4, 3, 0, 2, 1 }, { { 10, Traded }, { 20, Traded }, { 30, Traded } }, {} },
        { { 4, 2, 1, 9 }, { { 10 }, { 20, Deleted }, { 30 } }, { { 10 }, { 30 } } },
        { { 3, 3, 0, 4, 1, -5, 7, 1 }, { { 4, Changed, 6 }, { -5, Changed, 20 }, { 30 } },
            { { 4, Unmarked, 6 }, { -5, Unmarked, 20 }, { 30 } } },
    };
    for (auto& c : cases) {
        Volumes elements { 500, 3, 10, 20, 30 };
        elements.insert(elements.end(), c.commands.begin(), c.commands.end());
        auto queue = MakeQueue(elements);
        EXPECT_EQ(queue.GetItems(), c.marked);
        queue.Settle();
        EXPECT_EQ(queue.GetItems(), c.settled);
    }
}

TEST(OrderQueue, TellsWhenThereAreMoreThanFifty)
{
    struct {
        int listed, all, cells, orders;
    } cases[] = { { 49, 0, 49, 49 }, { 50, 50, 50, 50 }, { 50, 51, 51, 51 }, { 60, 0, 51, 60 }, { 49, 80, 49, 80 } };
    // Up to fifty orders get a cell of their own, and one more cell appears once these are full
    // and there are further orders. The order count is the larger of the two numbers: 49 listed of
    // 80 give 49 cells and 80 orders.
    for (auto& c : cases) {
        Volumes elements(static_cast<std::size_t>(c.listed) + 2, 1);
        elements[1] = c.listed;
        elements.insert(elements.end(), { CL2DataItem::OrderCount, c.all });
        auto queue = MakeQueue(elements);
        EXPECT_EQ(queue.GetCellCount(), c.cells) << c.listed;
        EXPECT_EQ(queue.GetOrderCount(), c.orders) << c.listed;
    }
}

TEST(Level2Texts, ShowFractionsAndCutPrices)
{
    // A negative volume carries the digits behind the point, so -10 keeps its zero and becomes
    // 0.10.
    for (auto [volume, text] : { std::pair(12, "12"), { 0, "0" }, { -5, "0.5" }, { -25, "0.25" }, { -10, "0.10" } })
        EXPECT_EQ(FormatQueueVolume(volume), text);
    struct {
        int price, decimals;
        const char* text;
    } prices[] = { { 9876543, 2, "98,765.43" }, { 98765, 3, "98.76" }, { 4567, 0, "4,567.00" }, { 0, 2, "0.00" } };
    for (auto& c : prices)
        EXPECT_EQ(FormatScaledPrice(c.price, c.decimals, 2), c.text);
}

TEST(RankFit, StacksListsThatHaveNoRoomBesideEachOther)
{
    // Twelve rows of 20 need a height of 240 side by side and 480 stacked, and two lists of 300 a
    // width of 600. At 616 the vertical bar fits beside both lists. At 299 by 490 the horizontal
    // bar takes so much height that 480 no longer fits, which calls for the vertical one as well;
    // 500 is enough.
    struct {
        CSize area;
        RankFit fit;
    } cases[] = {
        { { 600, 240 }, {} },
        { { 599, 480 }, { .isStacked = true } },
        { { 600, 239 }, { .isStacked = true, .hasVerticalBar = true } }, // the bar takes the room
        { { 616, 239 }, { .hasVerticalBar = true } },
        { { 299, 490 }, { .isStacked = true, .hasVerticalBar = true, .hasHorizontalBar = true } },
        { { 299, 500 }, { .isStacked = true, .hasHorizontalBar = true } },
    };
    for (auto& [area, fit] : cases)
        EXPECT_EQ(RankFit::Of(area, { 300, 20 }, 12, 12), fit) << area.cx << "x" << area.cy;
}

}
