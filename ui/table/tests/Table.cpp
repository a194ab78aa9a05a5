/*
 * Checks RowView in both orders of rows and the widths that ColumnFit hands out. MakeView gives a
 * growing view with 10 rows to a page, which the tests then scroll, fill and turn around.
 */
#include "ui/table/ColumnFit.h"
#include "ui/table/RowView.h"

#include <gtest/gtest.h>

namespace {

RowView MakeView(int rows, bool isNewestAtTop)
{
    RowView view(RowView::Growing);
    view.SetNewestAtTop(isNewestAtTop);
    view.SetRowCount(rows);
    view.SetPageRows(10);
    return view;
}

}

TEST(RowView, FollowsTheNewestRowUntilTheUserScrollsAway)
{
    for (bool isNewestAtTop : { false, true }) {
        auto view = MakeView(4, isNewestAtTop);
        EXPECT_FALSE(view.NeedScrollBar());
        view.SetRowCount(30);
        // Of 30 rows the last 10 are in sight, so row 29 is in slot 9, or in slot 0 when the
        // newest is on top.
        EXPECT_EQ(view.SlotOf(29), isNewestAtTop ? 0 : 9);

        view.Scroll(isNewestAtTop ? SB_PAGEDOWN : SB_PAGEUP, 0, 9);
        int first = view.RowAt(0);
        view.SetRowCount(45);
        EXPECT_EQ(view.RowAt(0), first);

        view.ShowNewest();
        view.SetPageRows(5);
        EXPECT_EQ(view.SlotOf(44), isNewestAtTop ? 0 : 4);

        view.ShowFrom(12);
        EXPECT_EQ(view.SlotOf(12), isNewestAtTop ? 4 : 0);
        // Fewer rows than a page of 5 bring the position back to 0.
        view.SetRowCount(3);
        EXPECT_EQ(view.GetSlotCount(), 3);
    }
}

TEST(RowView, TurningTheOrderKeepsAPositionInTheMiddle)
{
    auto view = MakeView(30, false);
    // The view stood at its end, position 20, so turning it shows the newest row again; position 7
    // further down is at neither end and stays.
    view.SetNewestAtTop(true);
    EXPECT_EQ(view.RowAt(0), 29);
    view.ScrollTo(7);
    view.SetNewestAtTop(false);
    EXPECT_EQ(view.GetPosition(), 7);
}

TEST(ColumnFit, SpreadsCentresAndCuts)
{
    ColumnFit columns(3);
    for (int column : { 0, 1, 2 })
        columns.Widen(column, 20 + 10 * column);
    EXPECT_FALSE(columns.Widen(2, 5));

    // The columns are 20, 30 and 40 wide. A room of 150 leaves gaps of 30; in 430 the gaps are 70
    // and the block of 230 is centered; in 80 the gaps are 10 and the last column is cut to 10; in
    // 50 nothing of it is left.
    struct {
        int room, firstLeft, lastLeft, lastRight;
    } cases[] = { { 150, 0, 110, 150 }, { 430, 100, 290, 330 }, { 80, 0, 70, 80 }, { 50, 0, 50, 50 } };
    for (auto& c : cases) {
        columns.Spread(0, c.room);
        EXPECT_EQ(columns.GetCell(0, 0, 1).left, c.firstLeft) << c.room;
        EXPECT_EQ(columns.GetCell(2, 0, 1), CRect(c.lastLeft, 0, c.lastRight, 1)) << c.room;
    }

    columns.SpreadEvenly(0, 200);
    EXPECT_EQ(columns.GetCell(0, 0, 1).Width(), 40);
    columns.SpreadEvenly(0, 100);
    EXPECT_EQ(columns.GetCell(0, 0, 1).Width(), 20);
}
