/*
 * Tests the row order of the tick grid by itself, then the grid in a window on a simulated market.
 * The fixture is also the grid's owner: symbols passed or opened and the stored sort land in its
 * members, and a request to scroll goes straight back to the grid. The window has room for two of
 * the four rows, on which the scrolling test depends.
 */
#include "services/tests/World.h"

#include "demo/testing/TestMarket.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKeyPool.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "ui/grid/tests/GridFrame.h"
#include "ui/grid/TickGrid.h"
#include "ui/quote/QuoteDataBuf.h"

namespace {

using Cell = TickGridRows::Cell;

// Gives the four cells to symbols a to d in turn and returns the symbols in their sorted order.
std::string Sorted(std::vector<Cell> cells, int mark, bool isText = false)
{
    TickGridRows rows;
    rows.SetSymbols({ "a", "b", "c", "d" });
    rows.Sort(std::move(cells), mark, isText);
    return rows.GetOrder().Std();
}

CQuoteDataItem Item(int field, int value, const char* text)
{
    CQuoteDataItem item;
    item.fieldId = field, item.value = value, item.text = text;
    return item;
}

}

TEST(TickGridRows, SortsByWhatTheCellsShow)
{
    auto change = [](int value, const char* text) {
        auto item = Item(market::FieldChange, value, text);
        return GetSortCell(&item);
    };
    // Rows a and d are equal and keep their order in both directions, and a missing value ranks
    // below the others. The text of b has no sign, so its place must come from the value.
    std::vector<Cell> changes { change(30, "0.3"), change(-50, "0.5"), change(INT_MIN, "--"), change(30, "0.3") };
    EXPECT_EQ(Sorted(changes, SortMarkDescending), "a,d,b,c");
    EXPECT_EQ(Sorted(changes, SortMarkAscending), "c,b,a,d");
    EXPECT_EQ(Sorted(changes, SortMarkNone), "a,b,c,d");
    // Here the value is missing and the text decides, with its unit: 1.25億 is 125,000,000 and
    // ranks above 9800萬, which is 98,000,000.
    auto turnover = [](const char* text) {
        auto item = Item(market::FieldValue, INT_MIN, text);
        return GetSortCell(&item);
    };
    EXPECT_EQ(
        Sorted({ change(-5, "-0.00"), change(-200, "2.00"), change(0, "0.00"), change(3, "0.00") }, SortMarkAscending),
        "b,a,c,d")
        << "a finer value behind a rounded text";
    EXPECT_EQ(Sorted({ turnover("9800萬"), turnover("1.25億"), turnover("--"), turnover("350") }, SortMarkDescending),
        "b,a,d,c");
    EXPECT_EQ(Sorted({ { 0, "n" }, { 0, "x" }, { 0, "m" }, { 0, "y" } }, SortMarkDescending, true), "d,b,a,c");
}

TEST(TickGridRows, TakesAnOrderOnlyWhole)
{
    TickGridRows rows;
    rows.SetSymbols({ "a", "b", "c" });
    EXPECT_TRUE(rows.ApplyOrder("c,a,b"));
    // One is too short, one has a double, one a stranger and one is too long; the earlier order
    // must outlast them.
    for (auto* refused : { "c,b", "a,a,b", "a,b,x", "a,b,c,c" })
        EXPECT_FALSE(rows.ApplyOrder(refused)) << refused;
    EXPECT_EQ(rows.GetOrder(), "c,a,b");
    // Symbol 0 is a, which stands second in c,a,b.
    EXPECT_EQ(rows.GetPosition(0), 1);
}

namespace {

class TickGridTest : public testing::Test, protected ITickGridOwner {
protected:
    TickGridTest()
    {
        std::vector<CString> symbols { "2330.TW", "2317.TW", "2454.TW", "1101.TW" };
        std::vector<int> fields { market::FieldId, market::FieldPrice };
        CUIntArray rowKeys;
        for (auto& symbol : symbols) {
            pool.AddPoolStockKey(symbol);
            // Takes the size before the addition, so the keys run 0, 1, 2, 3.
            rowKeys.Add(rowKeys.GetSize());
        }
        buffer.SetSymbols(&pool, symbols, fields.data(), static_cast<int>(fields.size()), rowKeys);
        grid.Create(&frame, 5566);
        for (int column = 0; column < std::ssize(fields); ++column) {
            grid.AddColumn("", 100);
            grid.SetColumnField(column, fields[column]);
        }
        grid.SetStockPool(&pool);
        grid.SetSymbols(symbols);
        grid.SetDataSource(&buffer);
        grid.MoveWindow(0, 0, 200, grid.GetHeaderHeight() + 2 * grid.GetRowHeight());
        world.app.Pump();
    }
    // value() throws when the text isn't on the screen, which ends the test there.
    CPoint On(const char* text) { return FindText(grid, text).value().rect.CenterPoint(); }

    CFontRef* GetGridFont(bool) override { return &font; }
    void ScrollGridTo(int row) override { grid.SetTopRow(row); }
    void StoreGridSort(const TickGridSort& sort) override { stored = sort; }
    bool IsSplitterDragged() override { return false; }
    void PassSymbol(const CString& symbol) override { passed = symbol; }
    void OpenSymbol(const CString& symbol) override { opened = symbol; }
    void ShowSymbolMenu(const CString&, CPoint) override { }

    World world;
    // Starts in an initializer, not in the constructor's body, so the world runs before the
    // members below are built.
    bool isStarted = world.Start();
    TestUser user { world.app };
    CFontRef font { std::make_unique<CFont>("Arial", 15) };
    GridFrame frame { { 400, 300 } };
    CStockkeyPoolMgr pool;
    CQuoteDataBuf buffer;
    CTickGrid grid { *this };
    TickGridSort stored;
    CString passed, opened;
};

}

TEST_F(TickGridTest, SelectsAndOpensSymbolsByTheirText)
{
    EXPECT_TRUE(ShowsText(grid, "2330.TW"));
    user.Click(grid, grid.GetCellRect(1, 1).CenterPoint());
    // The click on a price in row 1 selects nothing; the first symbol stays selected.
    EXPECT_EQ(grid.GetSelectedSymbol(), "2330.TW");
    user.Click(grid, On("2317.TW"));
    EXPECT_EQ(grid.GetSelectedSymbol(), "2317.TW");
    EXPECT_EQ(passed, "2317.TW");
    user.DoubleClick(grid, On("2330.TW"));
    EXPECT_EQ(opened, "2330.TW");

    frame.tradeField = market::FieldPrice;
    user.DoubleClick(grid, grid.GetCellRect(1, 1).CenterPoint());
    EXPECT_EQ(frame.trades, 1);

    // The price may have changed between the two clicks, or the columns have moved.
    auto price = grid.GetCellRect(1, 1).CenterPoint();
    // Sends only the second click's message, so the market or the columns can change after the
    // first.
    auto clickAgain = [&] { grid.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(price.x, price.y)); };
    auto& quote = *pool.GetPoolStockKey("2317.TW");
    int pressed = quote.GetField(market::FieldPrice);
    user.Click(grid, price);
    // Moves the market on until the price differs from the one clicked, which is still the one to
    // be traded.
    while (quote.GetField(market::FieldPrice) == pressed) {
        TestMarket().Advance(60'000);
        world.app.Pump();
        quote.UpdateQuote();
    }
    clickAgain();
    EXPECT_EQ(frame.tradedPrice, pressed);
    user.Click(grid, price);
    frame.tradeField = market::FieldAsk;
    grid.SetColumnField(1, market::FieldAsk);
    clickAgain();
    // The column changed to another field after the click, so that double click adds no trade.
    EXPECT_EQ(frame.trades, 2);
}

TEST_F(TickGridTest, KeepsTheSelectionInViewWhenRowsMove)
{
    for (int step = 0; step < 3; ++step)
        EXPECT_TRUE(grid.SelectNextRow());
    EXPECT_FALSE(grid.SelectNextRow());
    // Four rows in a window of two: the last is in view when row 2 is on top.
    EXPECT_EQ(grid.GetTopRow(), 2);
    EXPECT_EQ(grid.GetSelectedSymbol(), "1101.TW");

    grid.SortByHeader(0);
    EXPECT_EQ(stored.mark, SortMarkDescending);
    EXPECT_EQ(grid.GetRowOrder(), "2454.TW,2330.TW,2317.TW,1101.TW");
    // Further calls go from descending to ascending and then back to the order of SetSymbols.
    // 1101.TW moves from last to first, and the grid scrolls up after it.
    grid.SortByHeader(0);
    EXPECT_EQ(grid.GetRowOrder(), "1101.TW,2317.TW,2330.TW,2454.TW");
    EXPECT_EQ(grid.GetTopRow(), 0);
    grid.SortByHeader(0);
    EXPECT_EQ(grid.GetRowOrder(), "2330.TW,2317.TW,2454.TW,1101.TW");
}

TEST_F(TickGridTest, TellsOfASymbolAllOverItsCell)
{
    auto cell = grid.GetCellRect(0, 0);
    // Near both edges of the cell, so a hit on the text alone wouldn't do.
    for (int x : { int { cell.left } + 2, int { cell.right } - 3 }) {
        TOOLINFO info {};
        EXPECT_NE(static_cast<CWnd&>(grid).OnToolHitTest({ x, cell.CenterPoint().y }, &info), -1) << x;
    }
    EXPECT_EQ(static_cast<CWnd&>(grid).OnToolHitTest(grid.GetCellRect(0, 1).CenterPoint(), nullptr), -1);
}
