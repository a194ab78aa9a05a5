/*
 * Checks that volumes are summed per price, that neighbouring prices merge when rows must be
 * fewer, and that rows read back by price or by volume.
 */
#include "libs/quotes/PriceVolume.h"

#include <gtest/gtest.h>

TEST(CSessionArray, MergesNeighboursUntilTheRowsFit)
{
    CSessionArray rows;
    for (int price = 100; price < 110; ++price)
        rows.fnReplaceTickVerT(price, price == 103 ? 50 : 10);
    rows.fnReplaceTickVerT(104, 5);
    EXPECT_EQ(rows.fnReplaceTickVerT(0, 10), 0);

    // Ten prices become two rows of five. The first sums 10+10+10+50+15 = 95 and takes the price
    // with the most volume, 103. With the 50 of the second that makes 145, so the 10 offered at
    // price 0 was not added.
    rows.fnShrink(2);
    ASSERT_EQ(rows.fnGetSize(), 2);
    EXPECT_EQ(rows.fnGetSession(0)->price, 103);
    EXPECT_EQ(rows.fnGetSession(0)->volume, 95);
    EXPECT_EQ(rows.fnGetSession(0)->low, 100);
    EXPECT_EQ(rows.fnGetSession(1)->volume, 50);
}

TEST(CSessionArray, OrdersByVolumeBesidePrice)
{
    CSessionArray rows, more;
    rows.fnReplaceTick(-5, 1);
    rows.fnReplaceTick(5, 7);
    more.fnReplaceTick(5, 1);
    more.fnReplaceTick(9, 3);
    rows.fnAppendArray(more);
    rows.fnSortByVolumeEx();

    EXPECT_EQ(rows.fnGetSession(0, false)->price, 5);
    EXPECT_EQ(rows.fnGetSession(0, false)->volume, 8);
    EXPECT_EQ(rows.fnGetSession(1, false)->price, 9);
    // True reads by price, where -5 comes first although its volume of 1 is the smallest.
    EXPECT_EQ(rows.fnGetSession(0, true)->price, -5);
    EXPECT_EQ(rows.fnGetSession(3), nullptr);
}
