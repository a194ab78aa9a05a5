/*
 * Tests CQuoteGrid in a real window through what it draws and what it asks of its pane. The
 * fixture starts the world, puts a clock manager in place and builds a GridPane with four rows;
 * Trade changes data, Tick lets a second pass, and the helpers read pixels, texts and tips back.
 * Several tests concern timing: a click counts for what stood under the mouse until HandDelay has
 * passed since rows or columns moved.
 */
#include "panes/quote/tests/GridPane.h"
#include "platform/backend/surface.h"
#include "platform/ctl/tooltip.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/win/hand.h"
#include "services/tests/World.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/tests/GridFrame.h"

#include <numeric>

namespace {

using Requests = std::vector<CString>;

// Column positions for the fixture's field list "1,2,48,78:79,52". Change holds two fields, of
// which the title level picks one: 78 at level 0, 79 at level 1.
enum Column { Code, Name, Price, Change, Volume, Message };

// Takes the place of the frame manager while it lives, so that the grid registers with it and Tick
// can reach the grid.
class ClockMgr : public PlainFrameMgr, public IClockFeature {
public:
    ClockMgr() { SetFrameMgr(this); }
    ~ClockMgr() override { SetFrameMgr(nullptr); }
    void AddServerTimeNotify(IServerTimeNotify* listener) override { listeners.insert(listener); }
    void RemoveServerTimeNotify(IServerTimeNotify* listener) override { listeners.erase(listener); }

    std::set<IServerTimeNotify*> listeners;
};

// Three symbols with a heading after the first.
class QuoteGridTest : public testing::Test {
protected:
    QuoteGridTest()
    {
        // The rows become 0 = 2330.TW, 1 = heading, 2 = 2317.TW, 3 = nobody. After the heading a
        // row is one more than its list index, which is why Trade takes both.
        pane.entries.insert(pane.entries.begin() + 1, { .listIndex = CQuoteRowEntry::SectionStep, .text = "電子" });
        pane.ShowEntries();
        world.app.Pump();
    }
    void Trade(int listIndex, int row)
    {
        TestMarket().Advance(60'000);
        world.app.Pump();
        pane.buffer.UpdateRow(pane.GetRowKey(listIndex), nullptr, nullptr, listIndex, nullptr, true);
        EXPECT_TRUE(grid.RepaintChangedCell(row));
        world.app.Pump();
    }
    void Tick()
    {
        clock.Advance(world.app, 1000);
        for (auto* listener : frameMgr.listeners)
            listener->OnServerTimeNotify();
        world.app.Pump();
    }
    bool IsMarked(int row, int column)
    {
        auto cell = grid.GetCellRect(row, column);
        // Near the corner, so that the background is read and not the text.
        return CClientDC(&grid).GetPixel(cell.left + 1, cell.top + 2) == frame.colors.GetColor(ColorChangedBack);
    }
    int CountPixelsThatAFullPaintChanges()
    {
        auto before = TakePicture(grid);
        grid.Invalidate();
        auto after = TakePicture(grid);
        auto size = before->Stride() * before->DeviceHeight();
        // Adds 1 for each element that differs: 5, 7, 7 against 5, 8, 7 gives 1. The result is 0
        // when painting cell by cell has left the same picture.
        return std::inner_product(
            before->Row(0), before->Row(0) + size, after->Row(0), 0, std::plus(), std::not_equal_to());
    }
    // Waits a second for the tip to appear; an empty result means that none is visible. Each line
    // ends in a newline, so a tip of one line still has one.
    CString TipAt(CPoint point)
    {
        user.Move(grid, point);
        clock.Advance(world.app, 1000);
        CString tip;
        if (auto* control = GetThreadToolTip(); control->IsWindowVisible()) {
            for (auto& line : DrawnTexts(*control))
                tip += line.text + "\n";
        }
        return tip;
    }
    CPoint On(const char* text) { return FindText(grid, text).value().rect.CenterPoint(); }

    World world;
    // Members are initialized in this order: the world has to run and the clock manager to be in
    // place before the pane creates its grid.
    bool isStarted = world.Start();
    TestClock clock;
    TestUser user { world.app };
    ClockMgr frameMgr;
    GridFrame frame { { 600, 300 } };
    GridPane pane { frame, { 0, 0, 600, 200 }, "2330.TW,2317.TW,nobody", "1,2,48,78:79,52",
        { 100, 100, 80, 80, 80, 20 } };
    CQuoteGrid& grid = pane.grid;
};

}

TEST_F(QuoteGridTest, ShowsItsSliceOfTheRows)
{
    for (auto* text : { "成交", "...", "2330.TW", "晶圓代工", "966", "2.00", "電子", "nobody", "--" })
        EXPECT_TRUE(ShowsText(grid, text)) << text;
    EXPECT_EQ(FindText(grid, "966")->color, frame.colors.GetColor(ColorDown));

    grid.SetTitleLevel(1);
    grid.RefreshColumnTitles(1);
    EXPECT_TRUE(ShowsText(grid, "-0.21"));
    EXPECT_FALSE(ShowsText(grid, "2.00"));

    grid.SetShowSubTitleRows(false);
    grid.SetTopRow(1);
    EXPECT_FALSE(ShowsText(grid, "2330.TW"));
    EXPECT_FALSE(ShowsText(grid, "電子"));
    // Rows are counted from the top one shown: 2317.TW is entry 2 and the top row 1, so it is row
    // 1. The heading keeps its place though its text is gone.
    EXPECT_TRUE(grid.GetRowRect(1).PtInRect(On("2317.TW")));
}

TEST_F(QuoteGridTest, AChangeStaysMarkedForTwoSeconds)
{
    Trade(0, 0);
    Tick();
    EXPECT_TRUE(IsMarked(0, Volume));
    EXPECT_FALSE(IsMarked(0, Name));
    EXPECT_FALSE(IsMarked(2, Volume));
    // Comes a second after the first trade, so the next tick is row 0's second and row 2's first.
    Trade(1, 2);
    Tick();
    EXPECT_FALSE(IsMarked(0, Volume));
    EXPECT_TRUE(IsMarked(2, Volume));

    // An active resize holds the marks: this would otherwise be the tick that ends row 2's.
    grid.SetResizeActive(true);
    Tick();
    EXPECT_TRUE(IsMarked(2, Volume));
    grid.DestroyWindow();
    EXPECT_TRUE(frameMgr.listeners.empty());
}

TEST_F(QuoteGridTest, CellsPaintedOneByOneLookLikeAFullPaint)
{
    grid.MoveWindow(0, 0, 420, 200); // cuts a column
    grid.SetCursorShown(true);
    for (int lines : { GridLinesNone, GridLinesBoth, GridLinesVertical }) {
        for (int mark : { 0, 1, 3 }) {
            world.parameters.GridLineType = lines;
            world.parameters.ShowDataUpdateBkClr = mark;
            grid.RedrawWindow();
            // First a change, the cursor and the mouse come to row 0; then cursor and mouse leave
            // it, and two ticks let the marks run out. Neither half may leave pixels that a full
            // paint would alter.
            Trade(0, 0);
            grid.SetCursorRow(0);
            user.Move(grid, On("2330.TW"));
            EXPECT_EQ(CountPixelsThatAFullPaintChanges(), 0) << lines << " " << mark;
            Trade(1, 2);
            grid.MoveCursorDown();
            user.Move(grid, { 5, 190 });
            Tick();
            Tick();
            EXPECT_EQ(CountPixelsThatAFullPaintChanges(), 0) << lines << " " << mark;
        }
    }
}

TEST_F(QuoteGridTest, ACutColumnHasItsTitleOnlyWithAllItsNumbers)
{
    // 260 = 100 + 80 + 80, the columns before the price. With 9 pixels beside the text, cuts of 5
    // to 8 leave 4 to 1 of them.
    constexpr int Others = 260, BesideText = 9;
    auto show = [&](int width, int shown) {
        return std::make_unique<GridPane>(frame, CRect(0, 200, Others + shown, 300), "TSE.TW", "1,2,52,48",
            std::initializer_list<UINT> { 100, 80, 80, static_cast<UINT>(width) });
    };
    auto whole = show(200, 200);
    CString price;
    whole->GetRowKey(0)->GetFieldString(market::FieldPrice, price);
    auto width = FindText(whole->grid, price.Std())->rect.Width() + BesideText;
    for (int lines : { GridLinesNone, GridLinesBoth, GridLinesVertical }) {
        world.parameters.GridLineType = lines;
        for (int cut : { 5, 6, 7, 8 }) {
            auto cutOff = show(width, width - cut);
            EXPECT_EQ(ShowsText(cutOff->grid, "成交"), ShowsText(cutOff->grid, price.Std()))
                << lines << ", cut by " << cut;
        }
    }
}

TEST_F(QuoteGridTest, ACutColumnIsHiddenOnlyWhileANumberOnTheScreenHasNoRoom)
{
    constexpr int WidestSoFar = 150, Shown = 60;
    GridPane pane(frame, {}, "TSE.TW,1101.TW", "1,2,52,48", { 100, 40, 40, WidestSoFar });
    // 180 is the first three columns, so 60 of the price column's 150 stay in view, and the height
    // has room for one row.
    pane.grid.MoveWindow(0, 200, 180 + Shown, pane.grid.GetRowsHeight(1));
    auto isShown = [&] { return ShowsText(pane.grid, "成交"); };
    EXPECT_FALSE(isShown());
    pane.grid.SetTopRow(1);
    EXPECT_TRUE(isShown());

    auto& price = pane.buffer.FindCell(1, market::FieldPrice)->text;
    for (auto* text : { "1000000.00", "33.75" }) {
        price = text;
        // Row 0 of the screen is buffer row 1, since the top row is 1.
        pane.grid.RepaintCell(0, 3);
        world.app.Pump();
        EXPECT_EQ(isShown(), price == "33.75") << "after a tick";
    }
    pane.grid.SetTopRow(0);
    EXPECT_FALSE(isShown());
}

TEST_F(QuoteGridTest, TheCursorNeverRestsOnAHeading)
{
    grid.SetCursorShown(true);
    // Row 1 is the heading, so the cursor goes on to 2; moving up from there skips it as well and
    // reaches 0.
    EXPECT_TRUE(grid.SetCursorRow(1));
    EXPECT_EQ(grid.GetCursorRow(), 2);
    EXPECT_TRUE(grid.GetRowRect(2).PtInRect(On(">>")));
    EXPECT_TRUE(grid.MoveCursorUp());
    EXPECT_FALSE(grid.MoveCursorUp());
    EXPECT_EQ(grid.GetCursorRow(), 0);
    // Row 6 lies past the last entry and yields row 3; 99 is refused and the mark disappears.
    EXPECT_TRUE(grid.SetCursorRow(6));
    EXPECT_EQ(grid.GetCursorRow(), 3);
    EXPECT_FALSE(grid.MoveCursorDown());
    EXPECT_FALSE(grid.SetCursorRow(99));
    EXPECT_FALSE(ShowsText(grid, ">>"));
}

TEST_F(QuoteGridTest, ASymbolsTextIsALink)
{
    // Six pixels inside the cell's corner, clear of the text: only the row notice comes from here,
    // and the heading gives none.
    auto besideText = grid.GetCellRect(0, Name).BottomRight() - CSize(6, 6);
    user.Click(grid, besideText);
    user.Click(grid, On("電子"));
    EXPECT_EQ(pane.requests, Requests());
    EXPECT_EQ(frame.notices, (std::vector<GridFrame::Notice> { { GridRowClicked, 8050, 0 } }));

    user.DoubleClick(grid, On("晶圓代工"));
    user.RightClick(grid, On("2317.TW"));
    EXPECT_EQ(std::exchange(pane.requests, {}), (Requests { "pass 2330.TW", "open 2330.TW", "menu 2 1" }));

    frame.tradeField = 48;
    user.DoubleClick(grid, On("966"));
    user.DoubleClick(grid, On("2.00"));
    EXPECT_EQ(frame.trades, 1);
    EXPECT_EQ(pane.requests, Requests { "pass 2330.TW" });
}

TEST_F(QuoteGridTest, ASymbolIsALinkBeforeTheMouseHasMovedThere)
{
    auto name = On("2317.TW"), screen = name; // a menu has just closed, or the wheel has brought it
    grid.ClientToScreen(&screen);
    // A context menu message carries screen coordinates, the button messages client ones.
    grid.SendMessage(WM_CONTEXTMENU, 0, MAKELPARAM(screen.x, screen.y));
    grid.SendMessage(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(name.x, name.y));
    grid.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(name.x, name.y));
    EXPECT_EQ(pane.requests, (Requests { "menu 2 1", "pass 2317.TW", "open 2317.TW" }));
}

TEST_F(QuoteGridTest, ADoubleClickIsForTheRowOfItsFirstClick)
{
    frame.tradeField = 48;
    auto place = On("966"), name = On("2330.TW");
    // Sends just the second press, so that rows can change between the two.
    auto clickAgain = [&] { grid.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(place.x, place.y)); };
    user.Click(grid, place);
    std::swap(pane.entries[0], pane.entries[2]);
    pane.ShowEntries();
    clickAgain();
    EXPECT_EQ(frame.trades, 1) << "though another symbol has come under the mouse";
    std::swap(pane.entries[0], pane.entries[2]);
    pane.ShowEntries();
    grid.UpdateWindow();
    // Lets the delay run out, so the earlier arrangement no longer counts for the clicks that
    // follow.
    MoveClock(HandDelay);

    user.isHurried = true;
    MoveClock(1);
    std::swap(pane.entries[0], pane.entries[2]);
    pane.ShowEntries();
    grid.UpdateWindow();
    pane.requests.clear();
    user.DoubleClick(grid, place);
    EXPECT_EQ(frame.trades, 2);
    user.Click(grid, name);
    user.Press(grid, name, VK_RBUTTON);
    MoveClock(HandDelay);
    user.Release(grid, name, VK_RBUTTON);
    // 2330.TW has moved to row 2; the menu names its present row, though the mouse was on row 0.
    EXPECT_EQ(std::exchange(pane.requests, {}), (Requests { "pass 2330.TW", "pass 2330.TW", "menu 2 1" }))
        << "which stood there when he pressed, however long he has held the button";
    user.RightClick(grid, name);
    EXPECT_EQ(std::exchange(pane.requests, {}), Requests { "menu 0 1" });
    user.Click(grid, name);
    EXPECT_EQ(pane.requests, Requests { "pass 2317.TW" });

    // By the given widths Change covers 280 to 360, its centre 320. Code grows by 80, which puts
    // the price there instead.
    place = grid.GetCellRect(0, Change).CenterPoint();
    grid.SetColumnWidth(Code, 180);
    grid.Layout();
    grid.RedrawWindow();
    user.DoubleClick(grid, place);
    EXPECT_EQ(frame.trades, 2) << "the price has just moved there";
    MoveClock(HandDelay);
    user.DoubleClick(grid, place);
    EXPECT_EQ(frame.trades, 3);

    // At level 1 the column shows field 79, which now trades, yet until the delay has passed the
    // place still counts as field 78.
    frame.tradeField = 79;
    grid.SetTitleLevel(1);
    grid.RefreshColumnTitles(1);
    grid.RedrawWindow();
    place = grid.GetCellRect(0, Change).CenterPoint();
    user.DoubleClick(grid, place);
    EXPECT_EQ(frame.trades, 3) << "the column has just turned to its next field";
    pane.requests.clear();
    user.Click(grid, name);
    EXPECT_EQ(pane.requests, Requests { "pass 2317.TW" }) << "this one never turns";
    MoveClock(HandDelay);
    user.DoubleClick(grid, place);
    EXPECT_EQ(frame.trades, 4);
}

TEST_F(QuoteGridTest, ADoubleClickOrdersAtThePriceOfItsFirstClick)
{
    frame.tradeField = market::FieldPrice;
    auto place = On("966");
    auto& quote = *pane.GetRowKey(0);
    int pressed = quote.GetField(market::FieldPrice);
    user.Click(grid, place);
    // A trade may leave the price as it was, so trade until it moves.
    while (quote.GetField(market::FieldPrice) == pressed)
        Trade(0, 0);
    auto clickAgain = [&] { grid.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(place.x, place.y)); };
    clickAgain();
    EXPECT_EQ(frame.tradedPrice, pressed);

    user.Click(grid, place);
    user.Click(grid, { place.x, 2 });
    clickAgain();
    EXPECT_EQ(frame.trades, 1) << "the first one has hit the heading, and an earlier price is no longer meant";
}

TEST_F(QuoteGridTest, RemembersWhereTheMenuWasAskedFor)
{
    int column = -1;
    user.RightClick(grid, On("成交"));
    EXPECT_TRUE(grid.GetMenuHeader(column));
    EXPECT_EQ(column, Price);
    user.RightClick(grid, On("966"));
    EXPECT_FALSE(grid.GetMenuHeader(column));

    user.isHurried = true;
    MoveClock(1);
    auto place = grid.GetColumnRect(Change).CenterPoint();
    grid.SetColumnWidth(Code, 180);
    grid.Layout();
    grid.RedrawWindow();
    user.RightClick(grid, place);
    EXPECT_TRUE(grid.GetMenuHeader(column));
    EXPECT_EQ(column, Change) << "though a longer text has just moved another column there";
    MoveClock(HandDelay);
    user.RightClick(grid, place);
    EXPECT_TRUE(grid.GetMenuHeader(column));
    EXPECT_EQ(column, Price);
}

TEST_F(QuoteGridTest, TipsTellOfColumnsAndSymbols)
{
    pane.sortField = 48;
    pane.sortMark = SortMarkDescending;
    EXPECT_EQ(TipAt(On("成交")), "成交 遞減排序\n");
    EXPECT_EQ(TipAt(On("966")), "");
    auto tip = TipAt(On("晶圓代工"));
    EXPECT_GE(tip.Find("現價　　 ： 966\n"), 0) << tip.Std();
    EXPECT_EQ(std::ranges::count(tip.Std(), '\n'), 9) << "no line for an ordinary state";
}

TEST_F(QuoteGridTest, AHaltedSymbolHasABadgeAndKeepsItsCode)
{
    GridPane halted(frame, { 0, 200, 300, 300 }, "2509.TW", "1,2,48", { 88, 56, 80 });
    EXPECT_TRUE(ShowsText(halted.grid, "2509.TW"));
    EXPECT_TRUE(ShowsText(halted.grid, "霖昌")) << "no room to spread it";
    auto badge = FindText(halted.grid, "停");
    ASSERT_TRUE(badge);
    // The badge's place is in the coordinates of the second grid, which lies 200 pixels lower in
    // the frame than the one that TipAt starts from.
    EXPECT_EQ(TipAt(badge->rect.CenterPoint() + CSize(0, 200)), "暫停交易\n");
}

TEST_F(QuoteGridTest, ASingleScrolledColumnCannotBeScrolledAway)
{
    GridPane narrow(frame, { 0, 200, 300, 300 }, "2330.TW", "2,48", { 100, 80 });
    narrow.grid.SetFixedColumnCount(1);
    // There is no column 5; the one column that can scroll has to stay.
    narrow.grid.SetFirstScrollColumn(5);
    EXPECT_TRUE(ShowsText(narrow.grid, "966"));
}
