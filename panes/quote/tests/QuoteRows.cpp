/*
 * Checks the parts of a quote pane that can be computed without a window: the order of symbol and
 * heading rows, paging, the places of grids and side controls, price colors and whether an offered
 * list replaces the current one. Each test fills a small object by hand and compares plain
 * results, so no market and no message loop is involved. A symbol's place in the list and its row
 * on the screen are different numbers here, because headings take up rows too.
 */
#include "panes/quote/QuoteCues.h"
#include "panes/quote/QuoteListCatalog.h"
#include "panes/quote/QuotePaging.h"
#include "panes/quote/QuotePaneGeometry.h"
#include "panes/quote/QuoteRowTable.h"
#include "util/ColorSet.h"

#include <gtest/gtest.h>

namespace {

// #one A B #two #three C #four
CQuoteRowTable TableWithSections()
{
    CQuoteRowTable table;
    // A heading's number is its row in the finished table, with the headings before it counted in.
    // "two" at 3 follows #one, A and B, and C ends up in row 5.
    table.Build({ "A", "B", "C" }, { { 0, "one" }, { 3, "two" }, { 4, "three" }, { 6, "four" } });
    return table;
}

std::vector<int> ListIndexes(const CQuoteRowTable& table)
{
    std::vector<int> indexes;
    for (auto& entry : table.GetEntries())
        indexes.push_back(entry.listIndex);
    return indexes;
}

}

// Symbols keep their index in the list as listIndex, while headings get 100000, 200000 and so on
// in their own order. That lets both arrangements be rebuilt from the same entries, however they
// stand now.
TEST(QuoteRowTable, PutsHeadingsAtTheirPlacesOrBehindAllSymbols)
{
    auto table = TableWithSections();
    std::vector inPlace { 100000, 0, 1, 200000, 300000, 2, 400000 };
    EXPECT_EQ(ListIndexes(table), inPlace);
    EXPECT_EQ(table.GetSymbolRowCount(), 3);
    EXPECT_EQ(table.FindSymbolRow("C"), 5);
    // Headings have no code that could be found, so an empty code gives -1 and not the first
    // heading.
    EXPECT_EQ(table.FindSymbolRow(""), -1);

    table.RestoreListOrder(false);
    EXPECT_EQ(ListIndexes(table), (std::vector { 0, 1, 2, 100000, 200000, 300000, 400000 }));
    table.RestoreListOrder(true);
    EXPECT_EQ(ListIndexes(table), inPlace);
}

// A move that ends on a heading goes on in its direction: from 2 to 3 it passes rows 3 and 4 and
// stops at C in row 5, and from 5 to 4 it stops at B. Where no symbol follows that way, as from 1
// to 0 or from 5 to 6, the cursor stays with the nearest symbol. Targets beyond the table, such as
// 99 and -3, end at the last or first symbol.
TEST(QuoteRowTable, CursorNeverRestsOnAHeading)
{
    struct {
        int from, to;
        const char* symbol;
    } moves[] = { { 2, 3, "C" }, { 5, 4, "B" }, { 1, 0, "A" }, { 5, 6, "C" }, { 1, 99, "C" }, { 5, -3, "A" } };
    for (auto& move : moves) {
        auto table = TableWithSections();
        table.PlaceCursor(move.from);
        table.MoveCursor(move.to);
        EXPECT_EQ(table.GetCursorSymbol(), move.symbol) << move.from << " to " << move.to;
    }

    CQuoteRowTable onlyHeading;
    onlyHeading.Build({}, { { 0, "one" } });
    onlyHeading.MoveCursor(4);
    EXPECT_EQ(onlyHeading.GetCursorSymbol(), "");
}

TEST(QuotePaging, ScrollsWithinTheListAndKeepsTheLastScreenFull)
{
    // Two grids of 10 rows make a screen of 20, so 30 is the last start that leaves no empty rows.
    // A page down from 20 therefore gives 30 and not 40. Only a page down that already stands at
    // 30 wraps to 0; a line down stays there even when wrapping is allowed.
    QuotePaging paging { .rowsPerGrid = 10, .gridCount = 2, .rowCount = 50 };
    struct {
        int start;
        unsigned code;
        bool wrapsAround;
        std::optional<int> result;
    } cases[] = {
        { 0, SB_LINEUP, false, 0 },
        { 29, SB_LINEDOWN, false, 30 },
        { 30, SB_LINEDOWN, true, 30 },
        { 7, SB_PAGEUP, false, 0 },
        { 0, SB_PAGEDOWN, true, 20 },
        { 20, SB_PAGEDOWN, true, 30 },
        { 30, SB_PAGEDOWN, false, 30 },
        { 30, SB_PAGEDOWN, true, 0 },
        { 0, SB_THUMBPOSITION, false, 13 },
        { 0, SB_THUMBTRACK, false, {} },
    };
    for (auto& c : cases)
        EXPECT_EQ(paging.Scroll(c.start, c.code, 13, c.wrapsAround), c.result) << c.start << ", code " << c.code;

    // The first number is the row and the second the start of the screen. With a start of 5 the
    // screen holds rows 5 to 24, and row 15 is the first one of the second grid.
    EXPECT_EQ(paging.GetGridOfRow(4, 5), -1);
    EXPECT_EQ(paging.GetGridOfRow(15, 5), 1);
    EXPECT_EQ(paging.GetGridOfRow(25, 5), -1);
    // Row 25 lies in the page that starts at 20. Row 45 would lead to 40, which is cut to 30 to
    // keep the screen full.
    EXPECT_EQ(paging.GetScreenStartFor(25, 0), 20);
    EXPECT_EQ(paging.GetScreenStartFor(45, 0), 30);
    // With no rows in a grid there is no page to compute, and the old start comes back.
    EXPECT_EQ((QuotePaging { 0, 2, 50 }).GetScreenStartFor(9, 3), 3);
}

TEST(QuotePaneGeometry, StacksTheSideControlsBesideTheGrids)
{
    QuotePaneGeometry geometry { .area = { 0, 20, 416, 220 }, .blockRows = 2, .blockColumns = 2, .headerHeight = 22 };
    // The area of 416 by 200 gives blocks of 208 by 100, and each grid leaves 2 pixels free at its
    // right and bottom edge.
    EXPECT_EQ(geometry.GetGridRect(1, 1), CRect(208, 120, 414, 218));
    EXPECT_EQ(geometry.GetGridIndex(1, 0), 1);
    geometry.isRowMajor = true;
    EXPECT_EQ(geometry.GetGridIndex(1, 0), 2);

    geometry.hasArrows = geometry.hasSortButton = true;
    // The side controls take a strip of 16 pixels, so 400 remain for the grids and a block is 200
    // wide.
    EXPECT_EQ(geometry.GetGridRect(1, 1), CRect(200, 120, 398, 218));
    EXPECT_EQ(geometry.GetRightArrowRect(), CRect(400, 31, 416, 42));
    EXPECT_EQ(geometry.GetSortButtonRect(), CRect(400, 42, 416, 58));
    EXPECT_TRUE(geometry.GetRotateButtonRect().IsRectEmpty());

    geometry.hasScrollBar = true;
    // The scroll bar fills what the arrows above and the two buttons of 16 pixels below leave
    // over, from 42 to 188. The sort button moves down to make room for it, and the rotate button
    // has a place only now.
    EXPECT_EQ(geometry.GetScrollBarRect(), CRect(400, 42, 416, 188));
    EXPECT_EQ(geometry.GetSortButtonRect(), CRect(400, 188, 416, 204));
    EXPECT_EQ(geometry.GetRotateButtonRect(), CRect(400, 204, 416, 220));

    geometry.isCompact = true;
    EXPECT_EQ(geometry.GetGridArea(), geometry.area);
}

TEST(QuoteCues, ColorANewPriceForThreeSeconds)
{
    CQuoteCues cues;
    EXPECT_TRUE(cues.SetByPrice(1, 101, 100, 50));
    EXPECT_TRUE(cues.SetByPrice(2, 99, 100, 51));
    // INT_MIN stands for a missing price to compare with, so no cue is set.
    EXPECT_FALSE(cues.SetByPrice(3, 99, INT_MIN, 50));
    EXPECT_EQ(cues.GetColorId(1), ColorUp);
    EXPECT_TRUE(cues.Expire(52).empty());
    // The cue set at 50 ends at 53, while that of key 2, set at 51, still has a second to go.
    EXPECT_EQ(cues.Expire(53), std::vector { 1 });
    EXPECT_EQ(cues.GetColorId(2), ColorDown);
    // The same fall again while its cue is still shown takes the color away, and that counts as a
    // change to paint.
    EXPECT_TRUE(cues.SetByPrice(2, 99, 100, 53));
    EXPECT_EQ(cues.GetColorId(2), IQuoteGridPane::NoCue);
}

// An equal user or cloud list is no change, but an equal group or explicit list is. The lock holds
// back only groups other than the current one: another user list still gets through.
TEST(IsListChange, GoesByTheKindOfListAndTheGroupLock)
{
    struct {
        CListID current, offered;
        bool isGroupLocked, changes;
    } cases[] = {
        { { ListUser, "a" }, { ListUser, "a" }, false, false },
        { { ListUser, "a" }, { ListHolding, "a" }, false, true },
        { { ListUser, "a" }, { ListUser, "b" }, true, true },
        { { ListUser, "a" }, { ListGroup, "G1,x" }, true, false },
        { { ListGroup, "G1,x" }, { ListGroup, "G1,x" }, true, true },
        { { ListGroup, "G1,x" }, { ListGroup, "G2,x" }, true, false },
        { { ListExplicit, "A" }, { ListExplicit, "A" }, true, true },
        { { ListCloud, "C,a" }, { ListCloud, "C,a" }, true, false },
    };
    for (auto& c : cases)
        EXPECT_EQ(IsListChange(c.current, c.offered, c.isGroupLocked), c.changes) << c.offered.ToString();
}
