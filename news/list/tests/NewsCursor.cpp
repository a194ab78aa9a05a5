/*
 * Checks that NewsCursor moves its selection by a row or a page, stops at both ends of the list
 * and then shifts the top row until the selection is in sight.
 */
#include "news/list/NewsCursor.h"

#include "platform/afx.h"

#include <gtest/gtest.h>

TEST(NewsCursor, MovesAndKeepsTheSelectionInSight)
{
    struct {
        int selected, top;
        UINT key;
        int newSelected, newTop;
    } cases[] = {
        { 0, 0, VK_UP, 0, 0 },
        { 0, 7, VK_UP, 0, 0 },
        { 3, 8, VK_UP, 2, 2 },
        { 15, 3, VK_UP, 14, 10 },
        { 4, 0, VK_DOWN, 5, 1 },
        { 19, 15, VK_DOWN, 19, 15 },
        { 7, 7, VK_PRIOR, 2, 2 },
        { 2, 2, VK_NEXT, 7, 7 },
        { 17, 15, VK_NEXT, 19, 15 },
    };
    for (auto& c : cases) {
        NewsCursor cursor;
        cursor.SetPageRows(5);
        cursor.SetList(20, c.selected, c.top);
        // True even where the selection can't move, as with VK_UP at 0.
        EXPECT_TRUE(cursor.Move(c.key));
        EXPECT_EQ(std::pair(cursor.GetSelected(), cursor.GetTop()), std::pair(c.newSelected, c.newTop))
            << c.selected << "/" << c.top << " key " << c.key;
    }
}
