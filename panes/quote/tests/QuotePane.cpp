/*
 * Runs real quote panes against a simulated market and compares what their grids show with the
 * quote data itself. A test first prepares lists and columns, then opens one pane with Open or
 * several cells with Show, and from there on acts as user, market or another part of the program:
 * clicks, Advance, or a Broadcast after a list or column set was changed. Panes learn of such
 * changes through the broadcast, so it has to follow the change and precede the checks. The pane,
 * its settings and its grids are reached by cell number, 0 unless stated.
 */
#include "panes/quote/tests/QuoteWorld.h"

#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockData.h"
#include "pages/PageData.h"
#include "pages/PageParameters.h"
#include "pages/pane/PaneMessages.h"
#include "shell/Messages.h"

namespace {

// Positions counted from 0 in the fixture's "1,2,48,52": field 48 stands at 2 and field 52 at 3. A
// test that sets other columns can use these names only where its own fields stand at the same
// places.
constexpr int PriceColumn = 2, VolumeColumn = 3;

class QuotePane : public testing::Test, public QuoteWorld {
protected:
    QuotePane() { SetColumns("1,2,48,52"); }

    // The four widths belong to the four columns of the fixture and keep the layout independent of
    // the automatic widths.
    static Attributes Showing(const CString& list, Attributes others = {})
    {
        others.insert({ { "ListID", list }, { "ColumnWidth", "110,110,110,110" } });
        return others;
    }
    // Takes stocks as they are at the moment of the call, so a test that wants a shorter or
    // reversed list changes them first.
    CQuotePaneWnd& OpenLongList(Attributes others = {})
    {
        return Open(Showing(AddList("long", Join(stocks)), std::move(others)));
    }
    // Reads the field through a new key that is updated here, past the grid. A cell that missed a
    // quote therefore differs from this text.
    static CString FieldText(const CString& symbol, int field)
    {
        CStockKey key;
        CString text;
        key.Setup(symbol);
        key.UpdateQuote();
        key.GetFieldString(field, text);
        return text;
    }
    // A symbol without any data yet counts as not subscribed.
    static bool IsSubscribed(const CString& symbol)
    {
        auto* data = StockData::Find(stock_source::Find(symbol));
        return data && data->IsSubscribed(0);
    }
    CComboBox& Selector(UINT id, int cell = 0) { return *static_cast<CComboBox*>(Quotes(cell).GetDlgItem(id)); }
    // SelectString takes the first entry that begins with the name and sends no notification, so
    // the command that a user's choice would cause is sent by hand. The pump lets the work that
    // the pane posted finish before the test reads on.
    void Choose(UINT selector, const char* name)
    {
        ASSERT_GE(Selector(selector).SelectString(-1, name), 0) << name;
        Quotes().SendMessage(
            WM_COMMAND, MAKEWPARAM(selector, CBN_SELENDOK), reinterpret_cast<LPARAM>(Selector(selector).m_hWnd));
        app.Pump();
    }
    bool IsShown(UINT control) { return Quotes().GetDlgItem(control)->IsWindowVisible(); }
    // The message carries only a pointer to the list. SendMessage returns after the pane has
    // handled it, so even a temporary lives long enough. An answer of 0 means that the pane
    // refused the list.
    LRESULT Offer(const CListID& list)
    {
        return Quotes().SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list));
    }

    std::vector<CString> stocks = MostTraded(300);
};

}

TEST_F(QuotePane, ShowsTheLatestQuotesInEveryGrid)
{
    auto& pane = OpenLongList({ { "Column", "2" } });
    auto rows = pane.GetGrids().GetPaging().rowsPerGrid;
    // With too few rows the first and last row checked below would tell little about the rows
    // between them.
    ASSERT_GT(rows, 10);
    auto before = CellText(Grid(1), 0, VolumeColumn);

    Advance(60'000);
    // Proves that the market moved; otherwise the comparisons below could succeed on quotes that
    // were never refreshed.
    EXPECT_NE(CellText(Grid(1), 0, VolumeColumn), before);
    for (auto [grid, row] : { std::pair(0, 0), { 0, rows - 1 }, { 1, 0 }, { 1, rows - 1 } }) {
        // The second grid goes on where the first ends: with 30 rows in each, row 0 of grid 1 is
        // stocks[30].
        auto& symbol = stocks[grid * rows + row];
        EXPECT_EQ(CellText(Grid(grid), row, VolumeColumn), FieldText(symbol, 52)) << symbol;
        // The price has to stand at the start of the cell; the cell may draw more after it.
        EXPECT_EQ(CellText(Grid(grid), row, PriceColumn).Find(FieldText(symbol, 48)), 0) << symbol;
    }
}

TEST_F(QuotePane, SubscribesThreeScreensAroundTheOneShown)
{
    auto& pane = OpenLongList();
    auto screen = pane.GetGrids().GetPaging().GetRowsPerScreen();
    // At the top there is no screen before the shown one, and the range still spans three. With 20
    // rows in a screen, rows 0 to 59 are subscribed and row 60 is not.
    EXPECT_TRUE(IsSubscribed(stocks[3 * screen - 1]));
    EXPECT_FALSE(IsSubscribed(stocks[3 * screen]));

    Advance(20'000);
    pane.SetFocus();
    user.Wheel(Grid(), { 50, 100 }, -1);
    EXPECT_EQ(CellText(Grid(), 0, VolumeColumn), FieldText(stocks[screen], 52)); // it traded off screen
    user.Wheel(Grid(), { 50, 100 }, -1);
    // Two turns of the wheel are two screens. With 20 rows the start is now 40, and the range
    // covers one screen on either side: 20 to 79, so row 19 has been given up again.
    EXPECT_EQ(Settings().GetScreenStart(), 2 * screen);
    EXPECT_FALSE(IsSubscribed(stocks[screen - 1]));
    EXPECT_TRUE(IsSubscribed(stocks[screen]));
    EXPECT_TRUE(IsSubscribed(stocks[4 * screen - 1]));
    // Scrolling leaves the cursor on its symbol. That is out of sight now, which the grid reports
    // as row -1.
    EXPECT_EQ(CursorSymbol(), stocks[0]);
    EXPECT_EQ(Grid().GetCursorRow(), -1);
}

TEST_F(QuotePane, HiddenTabTakesNoQuotesAndCatchesUp)
{
    auto other = AddList("other", stocks[1]);
    ASSERT_TRUE(Show({ { { QuoteTab(Showing(AddList("one", stocks[0]))), QuoteTab(Showing(other)) } } }));
    Cell().SetActiveTab(1);
    EXPECT_FALSE(IsSubscribed(stocks[0]));

    // The list changes while its tab is hidden. The pane may take note of it, but must not
    // subscribe to the new stock before it is shown.
    AddList("one", stocks[2] + "," + stocks[0]);
    Broadcast(QOSC_UserLists);
    EXPECT_FALSE(IsSubscribed(stocks[2]));
    Advance(20'000);
    Cell().SetActiveTab(0);
    // The new list puts stocks[0] in second place. Cell and cursor both have to follow it there,
    // with the quotes that were missed in the meantime.
    EXPECT_EQ(CellText(Grid(), 1, VolumeColumn), FieldText(stocks[0], 52));
    EXPECT_EQ(CursorSymbol(), stocks[0]);
}

TEST_F(QuotePane, PagesByItselfAndComesBackToTheTop)
{
    // Fifty stocks need more than one screen and fit on two, so one step reaches the end and the
    // next returns to the start.
    stocks.resize(50);
    auto& pane = OpenLongList({ { "CycleMode", "1" } });
    ASSERT_TRUE(pane.GetGrids().GetPaging().NeedsVScroll());
    Advance(3000);
    EXPECT_EQ(ScreenRows().back(), stocks.back());
    Advance(3000);
    EXPECT_EQ(ScreenRows().front(), stocks.front());
}

TEST_F(QuotePane, AClickIsForTheRowThatStoodThereBeforeAnotherPaneLedItAway)
{
    OpenLongList();
    Advance(1000);
    user.isHurried = true;
    // The symbol from another pane scrolls this one to its end. A click right after that was aimed
    // at a row that is gone, so it must not move the cursor; half a second later the same click
    // counts.
    SendSymbol(Quotes(), stocks.back());
    ASSERT_EQ(ScreenRows().back(), stocks.back());
    ClickCell(Grid(), 0, 1);
    EXPECT_EQ(CursorSymbol(), stocks.back());
    Advance(500);
    ClickCell(Grid(), 0, 1);
    EXPECT_EQ(CursorSymbol(), ScreenRows().front());
}

TEST_F(QuotePane, RotatesStackedColumns)
{
    SetColumns("1,2,48:6,52");
    // The colon stacks fields 48 and 6 in one column, and the set turns to the next level every 2
    // seconds: field 6 with its heading after the first turn, field 48 again after the second.
    hub->GetTitleMgr()->GetTitle(0)->SetCycleTime(2);
    OpenLongList();
    Advance(2000);
    EXPECT_TRUE(ShowsText(Grid(), "昨收"));
    EXPECT_EQ(CellText(Grid(), 0, PriceColumn), FieldText(stocks[0], 6));
    Advance(2000);
    EXPECT_TRUE(ShowsText(Grid(), "成交"));
}

TEST_F(QuotePane, ShowsOnlyTheControlsThatItNeeds)
{
    auto list = AddList("short", "#heading," + stocks[0]);
    auto& plain = Open(Showing(list, { { "ShowSubTitle", "0" } }));
    // The heading is not shown as a row, but the settings still count it: the count says what the
    // list holds and not what is visible.
    EXPECT_EQ(ScreenRows(), std::vector { stocks[0] });
    EXPECT_EQ(Settings().GetSubTitleCnt(), 1);
    EXPECT_TRUE(ShowsText(plain, "修改商品"));
    for (UINT control : { 8057, 8058, 8068, 8069, 105000, 1275 })
        EXPECT_FALSE(IsShown(control)) << control;

    // Four columns of 110 make 440, too much for a third of the pane, so the buttons that shift
    // columns appear. At the first column there is nothing to the left, and that button is
    // disabled.
    Open(Showing(list, { { "Column", "3" } }));
    EXPECT_EQ(CursorSymbol(), stocks[0]);
    EXPECT_TRUE(IsShown(ID_QUOTE_SORTMODE));
    EXPECT_TRUE(IsShown(ID_COLUMNS_RIGHT));
    EXPECT_TRUE(Quotes().GetDlgItem(ID_COLUMNS_RIGHT)->IsWindowEnabled());
    EXPECT_FALSE(Quotes().GetDlgItem(ID_COLUMNS_LEFT)->IsWindowEnabled());

    auto& ranking = Open(Showing("3,L01,L0101"));
    EXPECT_TRUE(IsShown(ID_QUOTE_SCROLLBAR) && IsShown(ID_QUOTE_ROTATE));
    EXPECT_TRUE(ShowsText(ranking, "成交值前五十"));
    EXPECT_FALSE(ShowsText(ranking, "修改商品"));

    // A list that is a single symbol needs neither a caption nor a choice of lists.
    EXPECT_EQ(Open(Showing("5," + stocks[0])).GetCaptionHeight(), 0);
    EXPECT_FALSE(IsShown(ID_QUOTE_LISTS));
}

TEST_F(QuotePane, OpensWhereItWasLeftAsFarAsThatMakesSense)
{
    OpenLongList({ { "ActiveSymbolID", stocks[101] }, { "ScreenStart", "100" } });
    EXPECT_EQ(ScreenRows().front(), stocks[100]);
    EXPECT_EQ(Grid().GetCursorRow(), 1);

    // A start beyond the end comes back to the last full screen, so that the last stock stands in
    // the last row.
    OpenLongList({ { "ActiveSymbolID", stocks[299] }, { "ScreenStart", "2000000000" } });
    EXPECT_EQ(ScreenRows().back(), stocks[299]);

    // The start of 100 would be valid here, but the symbol it was saved with is no longer in the
    // list, so the pane begins at the top.
    OpenLongList({ { "ActiveSymbolID", "GONE.TW" }, { "ScreenStart", "100" } });
    EXPECT_EQ(ScreenRows().front(), stocks[0]);

    // Neither group nor list exists and the selected group is out of range. The pane has to open
    // and run on without rows.
    Open(Showing("2,NOGROUP,NOLIST", { { "SelectedGroup", "7" } }));
    Advance(1000);
    EXPECT_TRUE(ScreenRows().empty());
}

TEST_F(QuotePane, AnAddressLeavesALockedListOfAnOwnPage)
{
    Open({ { "LockSymbol", "1" }, { "ListID", "2,TSE,Cement" } });
    auto& pages = *document.GetPageSet();
    // The same address is applied twice. On the first pass the page is the user's own and the
    // locked list stays; then System is set, and on the second pass the address replaces the list
    // in spite of the lock.
    for (auto* list : { "2,TSE,Cement", "2,TSE,Food" }) {
        PageParameters::Parse("2330.TW|2,TSE,Food").ApplyTo(pages);
        EXPECT_EQ(Quotes().GetQuoteModeData()->GetStoredListID().ToString(), list);
        pages.System = 1;
    }
}

TEST_F(QuotePane, PanesOfAGroupFollowItsSymbolAndList)
{
    auto list = AddList("long", Join(stocks));
    auto reversed = stocks;
    std::ranges::reverse(reversed);
    auto other = AddList("reversed", Join(reversed));
    // The second argument of QuoteTab is the group. All three cells are in group 1, and the lock
    // keeps the third from following.
    ASSERT_TRUE(Show({ { { QuoteTab(Showing(list), 1) } }, { { QuoteTab(Showing(other), 1) } },
        { { QuoteTab(Showing(other, { { "LockSymbol", "1" } }), 1) } } }));

    ClickCell(Grid(), 3, PriceColumn);
    EXPECT_EQ(CursorSymbol(0), stocks[3]);
    // In the reversed list stocks[3] is at index 296, so the second pane has to scroll to it. The
    // locked one stays on its first row, stocks[299].
    EXPECT_EQ(CursorSymbol(1), stocks[3]);
    EXPECT_EQ(Quotes(1).GetGrids().GetActiveGridForCursor(), 0);
    EXPECT_EQ(CursorSymbol(2), stocks[299]);
    // Following a click is a matter of the view and must not mark the content of the page as
    // changed.
    EXPECT_EQ(document.GetChangeLevel(), ViewChange);

    AddList("new", stocks[7]);
    // The selectors have to hear of the new list before Choose can find it among their entries.
    Broadcast(QOSC_SymbolLists, "ListCntChange");
    Choose(ID_QUOTE_LISTS, "new");
    EXPECT_EQ(ScreenRows(0), std::vector { stocks[7] });
    EXPECT_EQ(ScreenRows(1), std::vector { stocks[7] });
    EXPECT_EQ(ScreenRows(2).front(), stocks[299]);
    EXPECT_EQ(Quotes(1).GetTitle(true).Find("new "), 0);
    EXPECT_FALSE(Selector(ID_QUOTE_LISTS, 2).IsWindowEnabled());
}

// Else the page would leave the stock that the user is about to trade, within a minute.
TEST_F(QuotePane, ARankingThatMovesLeavesItsGroupWhereTheUserIs)
{
    // Reversed, the list starts with the least traded stocks. So stocks[3] isn't where the ranking
    // has its cursor, and a ranking that led its group would show.
    std::ranges::reverse(stocks);
    auto list = AddList("reversed", Join(stocks));
    ASSERT_TRUE(Show({ { { QuoteTab(Showing("3,L01,L0101", { { "LockSymbol", "1" } }), 1) } },
        { { QuoteTab(Showing(list), 1) } } }));
    ClickCell(Grid(0, 1), 3, PriceColumn);
    ASSERT_EQ(CursorSymbol(1), stocks[3]);
    ASSERT_NE(CursorSymbol(0), stocks[3]);
    // Goes to the second full minute from now: from 150,000 ms to (2 + 2) * 60,000 = 240,000. That
    // lies more than a minute ahead at any starting point, so the ranking gets its chance to move.
    Market().AdvanceTo((Market().Now() / 60'000 + 2) * 60'000);
    app.Pump();
    EXPECT_EQ(CursorSymbol(1), stocks[3]);
}

TEST_F(QuotePane, SwitchesOnlyBetweenItsCategories)
{
    // Holdings are left out: there are none.
    Open(Showing(
        "2,G03020,G13020010", { { "GroupType", "6,2,1" }, { "GroupID", "H,G00040,U" }, { "SelectedGroup", "0,1,2" } }));
    // Types and IDs pair up by position, 6 with H, 2 with G00040 and 1 with U. Without holdings
    // two of the three pairs remain.
    EXPECT_EQ(Selector(ID_QUOTE_CATEGORIES).GetCount(), 2);
    // The stored list belongs to none of the categories, so the pane starts with the first list of
    // the first one that is left.
    EXPECT_EQ(Settings().GetStoredListID(), CListID(ListGroup, "G00040,G10040010"));

    Choose(ID_QUOTE_LISTS, "特別股");
    EXPECT_EQ(Settings().GetStoredListID(), CListID(ListGroup, "G00040,G10040020"));
    // A list from a group outside the categories is refused even when another pane offers it.
    EXPECT_FALSE(Offer({ ListGroup, "G03020,G13020010" }));

    Choose(ID_QUOTE_CATEGORIES, "我的商品組合");
    EXPECT_EQ(Quotes().GetListHolder()->GetListID().GetType(), ListUser);
    EXPECT_EQ(Selector(ID_QUOTE_LISTS).GetCount(), Lists().GetQOSymbolListCount());
    Open(Showing("1,")); // as in a new cell
    EXPECT_EQ(Selector(ID_QUOTE_LISTS).GetCount(), Lists().GetQOSymbolListCount());
}

TEST_F(QuotePane, FollowsChangesOfListsAndColumnsFromElsewhere)
{
    // Starts at row 290 of a list that shrinks to two. The start has to come back into the list
    // and the cursor must stay with its symbol, now in row 1.
    OpenLongList({ { "ActiveSymbolID", stocks[299] }, { "ScreenStart", "290" } });
    AddList("long", stocks[5] + "," + stocks[299]);
    Broadcast(QOSC_SymbolLists);
    EXPECT_EQ(ScreenRows(), (std::vector { stocks[5], stocks[299] }));
    EXPECT_EQ(Grid().GetCursorRow(), 1);

    // Works on a copy, so the pane still has the old columns until the set is saved and broadcast.
    CQOTitle title(*hub->GetTitleMgr()->GetTitle(0));
    title.ChangeTitleField("2,48,52,6");
    hub->GetTitleMgr()->SaveSysTitleList(title);
    Broadcast(QOSC_Titles);
    EXPECT_EQ(Grid().GetFixedColumnCount(), 1);
    EXPECT_EQ(CellText(Grid(), 0, 3), FieldText(stocks[5], 6));

    // Two renames before a single broadcast: the pane has to follow the chain from "long" over
    // "shorter" to "short", though it never heard of the name between.
    Lists().RenameSymbolList("long", "shorter");
    Lists().RenameSymbolList("shorter", "short");
    Lists().SaveSymbolList();
    Broadcast(QOSC_SymbolLists);
    EXPECT_EQ(Settings().GetStoredListID().GetID(), "short");

    Lists().RemoveSymbolList("short");
    Lists().SaveSymbolList();
    Broadcast(QOSC_SymbolLists);
    EXPECT_NE(Settings().GetStoredListID().GetID(), "short");
    EXPECT_EQ(Settings().GetStoredListID().GetName(), Settings().GetStoredListID().GetID())
        << "a saved page would bring a list of the old name back";
    EXPECT_FALSE(ScreenRows().empty());
}

TEST_F(QuotePane, ItsGroupFollowsFromADeletedListToTheNext)
{
    QOSymbolListInfo next;
    CQOSymbolList* list = nullptr;
    ASSERT_TRUE(Lists().GetQOSymbolListInfo(0, &next) && Lists().GetSymbolList(next.id, list));
    auto first = list->GetSymbols().front();
    auto gone = AddList("gone", stocks[299]);
    // The other list must contain the first symbol of the list that steps in, or its pane would
    // have nothing to move to.
    auto other = AddList("other", Join(std::vector { stocks[299], stocks[298], first }));
    ASSERT_TRUE(Show({ { { QuoteTab(Showing(gone), 1) } }, { { QuoteTab(Showing(other), 1) } } }));
    ASSERT_EQ(CursorSymbol(1), stocks[299]);

    Lists().RemoveSymbolList("gone");
    Lists().SaveSymbolList();
    Broadcast(QOSC_SymbolLists);
    // The deletion alone moves the first pane, with no click. Its new cursor symbol must reach the
    // group like a symbol chosen by the user.
    EXPECT_EQ(CursorSymbol(0), first);
    EXPECT_EQ(CursorSymbol(1), first);
}

TEST_F(QuotePane, WarrantsFollowTheirUnderlying)
{
    SetColumns("1,2,268,143");
    auto& pane = Open(Showing("3,L01,L0102"));
    Advance(120'000);
    for (int row = 0; row < 5; ++row) {
        CString underlying;
        CStockAttr(pane.GetScreenRows()[row].code).GetSpotID(underlying);
        // Field 268 of a warrant has to agree with field 48 of its underlying, which is itself not
        // in the list; a quote of the underlying must therefore refresh the warrant's row.
        EXPECT_EQ(CellText(Grid(), row, 2).Find(FieldText(underlying, 48)), 0) << underlying;
        EXPECT_GT(std::atof(CellText(Grid(), row, 3)), 0) << underlying;
    }
}

TEST_F(QuotePane, ComputedColumnsAreNeverStale)
{
    struct {
        const char* list;
        int field;
    } cases[] = { { "3,L01,L0102", 261 }, { "3,L01,L0102", 263 }, { "3,L01,L0102", 147 }, { "3,L01,L0102", 213 },
        { "2,G01010,G11010110", 151 }, { "2,G01010,G11010110", 143 }, { "2,G01010,G11010010", 66 } };
    auto column = [&] {
        std::vector<CString> texts;
        for (int row = 0; row < 15; ++row)
            texts.push_back(CellText(Grid(), row, 3));
        return texts;
    };
    for (auto& c : cases) {
        SetColumns(FormatText("1,2,48,%d", c.field));
        Open(Showing(c.list));
        auto before = column();
        auto changes = 0;
        for (int step = 0; step < 10; ++step) {
            Advance(5000);
            auto live = column();
            // A reload computes every cell anew. If the texts before and after it differ, a quote
            // arrived without the column being redrawn.
            Quotes().SendMessage(WM_PANE_RELOAD);
            ASSERT_EQ(live, column()) << c.field;
            changes += live != before;
        }
        // Without a change the comparisons above would hold for a column that is constant or
        // empty.
        EXPECT_GT(changes, 0) << c.field;

        // The demonstration market quotes contracts so often that their own ticks hide a missing underlying.
        CQuoteFeed feed;
        // With just this field shown, a non-empty answer means that the column itself asks for the
        // quotes of other symbols; field 48 beside it can't be the reason.
        feed.SetShownFields([&](int field) { return field == c.field; });
        EXPECT_NE(feed.GetRelatedIds(Quotes().GetScreenRows()), "") << c.field;
    }
}

TEST_F(QuotePane, AContractsDaysRunOutWithTheNewDay)
{
    SetColumns("1,2,254,139");
    Open(Showing("2,G01010,G11010110"));
    auto days = std::atoi(CellText(Grid(), 0, 2));
    auto theta = CellText(Grid(), 0, 3);
    Market().NextDay();
    app.Pump();
    EXPECT_LT(std::atoi(CellText(Grid(), 0, 2)), days);
    // atoi turns "--" into 0, which would pass as fewer days, so an empty value has to be ruled
    // out separately.
    EXPECT_NE(CellText(Grid(), 0, 2), "--");
    EXPECT_NE(CellText(Grid(), 0, 3), theta);
}

TEST_F(QuotePane, HoldingsComeWithTheTradeLoginAndFollowTheAccount)
{
    auto categories = Attributes { { "GroupType", "1,6" }, { "GroupID", "U,H" }, { "SelectedGroup", "0,1" } };
    ASSERT_TRUE(Show({ { { QuoteTab(Showing("1,", categories)) } }, { { QuoteTab(Showing("6,"), 1) } } }));
    auto chosen = [&](int cell) {
        CString name;
        Selector(ID_QUOTE_LISTS, cell).GetLBText(Selector(ID_QUOTE_LISTS, cell).GetCurSel(), name);
        return name;
    };
    // Before the login only the user's lists are a category. The pane on holdings stays open
    // without rows, under a general name in place of an account.
    EXPECT_EQ(Selector(ID_QUOTE_CATEGORIES).GetCount(), 1);
    EXPECT_TRUE(ScreenRows(1).empty());
    EXPECT_EQ(chosen(1), "我的庫存股");

    QOSAddTS("broker", "Broker");
    QOSSetTSStatus("broker", 1);
    // The second set is smaller than the first, so a stock that was sold has to leave the pane.
    for (auto& held : { std::vector { stocks[1], stocks[0] }, { stocks[0] } }) {
        QOSSetAccountHolding("broker", "9800001", 1, Join(held));
        ASSERT_TRUE(app.PumpUntil([&] { return ScreenRows(1) == held; }));
    }
    Advance(5000);
    EXPECT_EQ(CellText(Grid(0, 1), 0, 0), stocks[0]);
    EXPECT_EQ(chosen(1), "9800001");
    Choose(ID_QUOTE_CATEGORIES, "我的庫存股");
    EXPECT_EQ(ScreenRows(0), std::vector { stocks[0] });
    EXPECT_EQ(CellText(Grid(), 0, VolumeColumn), FieldText(stocks[0], 52));

    // Another client signs in: all holdings are asked for anew, his perhaps first. His stand in while the first is
    // away.
    for (bool isAway : { false, true, false }) {
        SetTradeAccounts(isAway ? std::vector { "9800002" } : std::vector { "9800002", "9800001" });
        QOSSetAccountHolding("broker", "9800002", 1, stocks[2]);
        // Pumping between the two answers gives the panes the chance to settle on the account that
        // came first. They must still return to 9800001 when its holdings arrive.
        app.Pump();
        if (!isAway)
            QOSSetAccountHolding("broker", "9800001", 1, stocks[0]);
        app.Pump();
        for (int cell : { 0, 1 }) {
            EXPECT_EQ(ScreenRows(cell), std::vector { stocks[isAway ? 2 : 0] }) << cell;
            EXPECT_EQ(chosen(cell), isAway ? "9800002" : "9800001");
            // The account that stands in is shown but not stored. If it were, the chosen one would
            // not come back in the last pass.
            EXPECT_EQ(Settings(cell).GetStoredListID().ToString(), "6,19800001");
        }
    }
}

TEST_F(QuotePane, CloudListsSwitchFollowTheirChangesAndAreEditableOnceTheyAreTheUsers)
{
    auto offersEditing = [&] {
        return std::ranges::count(DrawnTexts(Quotes()), "修改商品", [](auto& drawn) { return drawn.text; }) > 0;
    };
    Open(Showing("8,ORYXG01,ORYXG0101"));
    auto first = ScreenRows();
    Choose(ID_QUOTE_LISTS, "雲端自選二");
    EXPECT_EQ(ScreenRows().size(), 12u);
    EXPECT_NE(ScreenRows(), first);
    EXPECT_FALSE(offersEditing());

    Lists().SetCloudeList("", "雲端自選一", stocks[0]); // in place of the service's
    Lists().SetCloudeList("b", "b", stocks[1]);
    // The same list under its bare name and with its group in front. Both have to find the
    // category with its two lists.
    for (auto* id : { "8,雲端自選一", "8,ORYXG01,雲端自選一" }) {
        Open(Showing(id, { { "GroupType", "8" }, { "GroupID", "ORYXG01" }, { "SelectedGroup", "0" } }));
        EXPECT_EQ(Selector(ID_QUOTE_LISTS).GetCount(), 2) << id;
        EXPECT_EQ(ScreenRows(), std::vector { stocks[0] });
        Choose(ID_QUOTE_LISTS, "b");
        EXPECT_EQ(ScreenRows(), std::vector { stocks[1] }) << id;
        EXPECT_TRUE(offersEditing());
    }
    // Same ID and name with another stock: the pane can't see this from its stored list and
    // depends on the broadcast.
    Lists().SetCloudeList("b", "b", stocks[2]);
    Broadcast(QOSC_CloudLists);
    EXPECT_EQ(ScreenRows(), std::vector { stocks[2] });
}

TEST_F(QuotePane, ShowsTheNewDayAfterSunrise)
{
    OpenLongList();
    Advance(5000);
    auto volume = CellText(Grid(), 0, VolumeColumn);
    Market().NextDay();
    app.Pump();
    EXPECT_NE(CellText(Grid(), 0, VolumeColumn), volume);

    // Goes to another time of the same trading date. After the reload the cell has to agree with
    // the data at that time and not with what was shown before the jump.
    Market().Seek(Market().TradingDate(stock_source::Find(stocks[0]), Market().Now()), 93000);
    Advance(1000);
    Quotes().SendMessage(WM_PANE_RELOAD);
    EXPECT_EQ(CellText(Grid(), 0, VolumeColumn), FieldText(stocks[0], 52));
}

TEST_F(QuotePane, PriceCuesComeAndGo)
{
    IQuoteGridPane& pane = (IQuoteGridPane&)OpenLongList({ { "BkCue", "1" } });
    auto cued = [&] {
        return std::ranges::count_if(Quotes().GetScreenRows(),
            [&](auto& row) { return pane.GetCueColorId(row.listIndex, 2) != IQuoteGridPane::NoCue; });
    };
    Advance(2000);
    EXPECT_GT(cued(), 0);
    // No quote may leave its mark for good: 6 seconds later every cue has worn off.
    clock.Advance(app, 6000);
    EXPECT_EQ(cued(), 0);
}

TEST_F(QuotePane, KeepsItsPlaceAndQuotesThroughChangesOfExchangesAndGroups)
{
    auto tab = QuoteTab(Showing("2,G05010,G15010010"));
    ASSERT_TRUE(Show({ { { tab, tab } } }));
    // One line down, so that a pane that falls back to the top is noticed.
    Quotes().SendMessage(WM_VSCROLL, SB_LINEDOWN);
    auto rows = ScreenRows();
    // The payload goes by address, and SendMessage finishes before the temporary passed by the
    // caller ends.
    auto notify = [&](int kind, const auto& payload) {
        hub->SendMessage(WM_RW_NOTIFY, kind, reinterpret_cast<LPARAM>(&payload));
    };

    // The notices come once to the visible tab and once while it is hidden. In both cases the rows
    // must be the same afterwards and the subscriptions still alive, which the 20 seconds of
    // trading show.
    for (auto isHidden : { false, true }) {
        Cell().SetActiveTab(isHidden ? 1 : 0);
        notify(RWS_ExchChange, std::int16_t(1));
        notify(RWS_GroupChange, RwGroupChange { 1, "G05010" });
        Cell().SetActiveTab(0);
        Advance(20'000);
        EXPECT_EQ(ScreenRows(), rows);
        EXPECT_EQ(CellText(Grid(), 0, VolumeColumn), FieldText(rows[0], 52));
    }
}

TEST_F(QuotePane, PaintsItsPictureAsItIsOnScreen)
{
    auto& pane = OpenLongList({ { "Column", "2" } });
    CRect client;
    pane.GetClientRect(client);
    CClientDC screen(&pane);
    CBitmap bitmap;
    CDC picture;
    // The bitmap is made for the screen's context: one made for the new memory context would be
    // monochrome, and no colour could match.
    bitmap.CreateCompatibleBitmap(&screen, client.Width(), client.Height());
    picture.CreateCompatibleDC(&screen);
    picture.SelectObject(&bitmap);
    pane.Paint(&picture, 1);

    // Children paint themselves on the screen, so the pane has to draw them into the picture at
    // their places as well.
    for (CWnd* child :
        std::initializer_list<CWnd*> { &Grid(1), &Selector(ID_QUOTE_LISTS), pane.GetDlgItem(ID_QUOTE_SCROLLBAR) }) {
        CRect place;
        child->GetWindowRect(place);
        pane.ScreenToClient(place);
        CClientDC own(child);
        auto different = 0;
        // Reading single pixels is slow, so 60 lines of a child have to do.
        for (int y = 0; y < std::min(place.Height(), 60); ++y) {
            for (int x = 0; x < place.Width(); ++x)
                different += own.GetPixel(x, y) != picture.GetPixel(place.left + x, place.top + y);
        }
        EXPECT_EQ(different, 0) << child->GetDlgCtrlID();
    }
}
