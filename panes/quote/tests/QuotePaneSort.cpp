/*
 * Checks how a quote pane sorts its rows, fits its column widths and prints. Most sorts start with
 * a click on a column header, and their result is read back from the screen rows and the settings.
 * Some tests move the simulated market's clock as well as the pane's own, since quotes change with
 * the first and the pane catches up with the second. A sort may be the user's change of the page
 * or a mere refresh, which the document's change level tells apart.
 */
#include "panes/quote/tests/QuoteWorld.h"

#include "libs/quotes/RwProxy.h"
#include "util/FontMgr2.h"
#include "util/SysParam.h"

namespace {

// Positions on screen, counted from 0 in the fixture's column set "1,2,48,52". Settings such as
// SortColumn take the field numbers instead, so price is 2 here and 48 there.
constexpr int CodeColumn = 0, PriceColumn = 2, VolumeColumn = 3;
using Rows = std::vector<CString>;

class QuoteColumns : public testing::Test, public QuoteWorld {
protected:
    QuoteColumns() { SetColumns("1,2,48,52"); }

    void ClickHeader(int column, int cell = 0)
    {
        user.Click(Grid(0, cell), Grid(0, cell).GetColumnRect(column).CenterPoint());
        // Lets the messages that the click has left behind run before a test looks at the rows.
        app.Pump();
    }
    // Of all listed shares, whose first quotes take a while.
    void OpenWholeMarket()
    {
        Rows ids;
        for (auto number : Market().Symbols()->OfExchange(1))
            ids.push_back(Market().Symbols()->At(number).id);
        // An explicit list carries its symbols in the ID, so nothing is stored under a name.
        Open({ { "ListID", CListID(ListExplicit, Join(ids)).ToString() } });
    }
    UINT Width(int column) { return Settings().GetColumnWidths().at(column); }

    // At 966, 26.1, without a trade, and 22128.27.
    const CString dear = "2330.TW", cheap = "1218.TW", idle = "1819.TW", index = "TSE.TW";
};

}

TEST_F(QuoteColumns, ClicksGoDownUpAndBackWhileTheCursorKeepsItsSymbol)
{
    Open({ { "ListID", AddList("mine", Join(Rows { cheap, idle, dear })) } });
    ClickHeader(PriceColumn);
    // The first click puts the highest price first, and a share without a trade comes last. The
    // second click turns all of it round, and the third gives back the list's own order.
    EXPECT_EQ(ScreenRows(), (Rows { dear, cheap, idle }));
    EXPECT_EQ(CellText(Grid(), 0, CodeColumn).Left(4), "2330");
    EXPECT_EQ(CursorSymbol(), cheap);
    EXPECT_EQ(document.GetChangeLevel(), ContentChange);
    ClickHeader(PriceColumn);
    EXPECT_EQ(ScreenRows(), (Rows { idle, cheap, dear }));
    ClickHeader(PriceColumn);
    EXPECT_EQ(ScreenRows(), (Rows { cheap, idle, dear }));
    EXPECT_EQ(Settings().GetSortColumn(), -1);

    ClickHeader(PriceColumn);
    ClickHeader(CodeColumn);
    // A click on another column starts again from the top: 2330, 1819, 1218.
    EXPECT_EQ(ScreenRows(), (Rows { dear, idle, cheap }));

    Advance(1000);
    user.isHurried = true;
    ClickHeader(PriceColumn);
    // Row 2 held cheap before this sort and holds idle after it. As the user's own click moved the
    // rows, the cell counts as what it shows now.
    ClickCell(Grid(), 2, CodeColumn);
    EXPECT_EQ(CursorSymbol(), idle) << "the user has moved it there himself";
}

TEST_F(QuoteColumns, SectionsAreSortedApartOrTogether)
{
    Open({ { "ListID", AddList("mine", Join(Rows { "#a", idle, dear, "#b", cheap, index })) } });
    ClickHeader(PriceColumn);
    EXPECT_EQ(ScreenRows(), (Rows { "#a", dear, idle, "#b", index, cheap }));
    Command(ID_QUOTE_SORTWHOLE);
    // Sorted as a whole, the symbols no longer belong to a section, so the headings go to the end.
    EXPECT_EQ(ScreenRows(), (Rows { index, dear, cheap, idle, "#a", "#b" }));
    EXPECT_TRUE(StateOf(ID_QUOTE_SORTWHOLE).isChecked);
    user.Click(*Quotes().GetDlgItem(ID_QUOTE_SORTMODE), CPoint(5, 5));
    EXPECT_EQ(ScreenRows(), (Rows { "#a", dear, idle, "#b", index, cheap }));
}

TEST_F(QuoteColumns, AStoredOrderIsShownUnlessItDoesNotFitTheList)
{
    auto list = AddList("mine", Join(Rows { cheap, idle, dear }));
    // The order holds indexes into the list: "1,0,2" shows idle, cheap, dear, which no sort by
    // price would give. "1,0" is one short, and "1,1,77" has one index twice and one beyond the
    // list, so both are dropped for a fresh sort.
    std::pair<const char*, Rows> cases[]
        = { { "1,0,2", { idle, cheap, dear } }, { "1,0", { dear, cheap, idle } }, { "1,1,77", { dear, cheap, idle } } };
    for (auto& [order, rows] : cases) {
        Open({ { "ListID", list }, { "SortColumn", "48" }, { "Ascending", "1" }, { "SortIdxInList", order },
            { "SortIdx", order } });
        EXPECT_EQ(ScreenRows(), rows) << order;
    }
}

// Each frame that shows the list would else have a change of its own to keep.
TEST_F(QuoteColumns, ASortedListThatChangesElsewhereIsNoChangeOfThePage)
{
    auto list = AddList("mine", Join(Rows { cheap, dear }));
    Open({ { "ListID", list }, { "SortColumn", "48" }, { "Ascending", "1" } });
    hub->GetSymbolListMgr()->InsertSymbolList("mine", 0, idle, 0);
    Broadcast(QOSC_SymbolLists, "ListCntChange");
    // The new share goes to its sorted place, which is last, as it has no trade.
    EXPECT_EQ(ScreenRows(), (Rows { dear, cheap, idle }));
    EXPECT_LT(document.GetChangeLevel(), ContentChange);
}

TEST_F(QuoteColumns, ThePanesOfAWarrantPageShareTheirOrder)
{
    auto tab = QuoteTab({ { "ListID", CListID(ListExplicit, Join(Rows { cheap, idle, dear })).ToString() } });
    // As long as the others but with one different symbol, so an equal count alone must not make a
    // pane follow.
    auto other = QuoteTab({ { "ListID", AddList("as many", Join(Rows { cheap, idle, index })) } });
    ASSERT_TRUE(Show({ { { tab } }, { { tab } }, { { other } } }));
    // A locked pane has to follow the shared order all the same.
    Settings(0).SetLockSymbol(1);
    ClickHeader(CodeColumn, 1);
    EXPECT_EQ(ScreenRows(0), (Rows { cheap, idle, dear }));
    // Only from here on is it a warrant page. The click before this one had to leave pane 0 alone.
    View()->GetPageData()->Rule.Content = "Warrant";
    ClickHeader(PriceColumn, 1);
    EXPECT_EQ(ScreenRows(0), (Rows { dear, cheap, idle }));
    EXPECT_EQ(Settings(0).GetSortColumn(), 48);
    EXPECT_EQ(ScreenRows(2), (Rows { cheap, idle, index }));
}

TEST_F(QuoteColumns, ALongLoadShowsItsProgressAndCanBeCancelled)
{
    OpenWholeMarket();
    auto before = ScreenRows();
    Receiver watcher;
    hub->AddNotifyWnd(watcher);
    int dialogs = 0;
    watcher.onNotify = [&](UINT, int kind, LPARAM) {
        // Only the first progress message with an open dialog cancels the load. Later ones are
        // just counted, so the second sort can run to its end.
        if (kind == RWS_BackProcStatus && !GetModalWindows().empty() && ++dialogs == 1)
            Dialog().SendMessage(WM_COMMAND, IDCANCEL);
    };
    ClickHeader(VolumeColumn);
    ASSERT_TRUE(app.PumpUntil([&] { return dialogs > 0; }));
    // A cancelled sort must leave both the rows and the sort settings as they were.
    EXPECT_EQ(ScreenRows(), before);
    EXPECT_EQ(Settings().GetAscending(), 0);

    ClickHeader(VolumeColumn);
    ASSERT_TRUE(app.PumpUntil([&] { return Settings().GetAscending() == 1; }, 30'000));
    EXPECT_TRUE(GetModalWindows().empty());
    EXPECT_TRUE(std::ranges::is_sorted(Quotes().GetRows().GetEntries(), std::greater(), &CQuoteRowEntry::sortKey));
    EXPECT_GE(Quotes().GetGrids().GetActiveGridForCursor(), 0);
    // The watcher is a local object, so the hub has to forget it before the test ends.
    hub->RemoveNotifyWnd(watcher);
}

TEST_F(QuoteColumns, WidthsGrowWithTheRowsAndNarrowOnCommand)
{
    // Sixty rows of 26.1 fill the first screens, and the one wide price, 22128.27, comes last. The
    // column can grow only when that row scrolls into view.
    Rows ids(60, cheap);
    ids.push_back(index);
    Open({ { "ListID", CListID(ListExplicit, Join(ids)).ToString() } });
    auto narrow = Width(PriceColumn);
    EXPECT_EQ(Grid().GetColumnRect(PriceColumn).Width(), narrow);

    auto scroll = [&](UINT code) {
        Quotes().SendMessage(WM_VSCROLL, code), Quotes().SendMessage(WM_VSCROLL, code),
            Quotes().SendMessage(WM_VSCROLL, code);
    };
    scroll(SB_PAGEDOWN);
    auto wide = Width(PriceColumn);
    EXPECT_GT(wide, narrow);
    scroll(SB_PAGEUP);
    // Going back must not narrow the column again, or it would jump with each scroll.
    EXPECT_EQ(Width(PriceColumn), wide);
    Command(ID_QUOTE_AUTOWIDTH);
    EXPECT_EQ(Width(PriceColumn), narrow);
}

TEST_F(QuoteColumns, WidthsFollowTheDayUntilTheUserSetsOne)
{
    Market().Seek(20240923, 90001);
    app.Pump();
    Open({ { "ListID", AddList("mine", "FITX*1.TF," + index) } });
    auto morning = Width(VolumeColumn);
    // Four hours in milliseconds, in which the traded volume gains digits. The pane's own clock
    // then has to run for it to fit the column again.
    Market().Advance(4 * 3600'000);
    Advance(10'000);
    EXPECT_GT(Width(VolumeColumn), morning);

    auto fitted = Width(PriceColumn);
    // Worked out anew at each use, since the drag moves the border that is double-clicked later.
    auto border = [&] { return CPoint(Grid().GetColumnRect(PriceColumn).right, 5); };
    user.Drag(Grid(), border(), border() - CSize(30, 0));
    Advance(10'000);
    // Ten more seconds have passed, so automatic fitting would have undone the user's width by
    // now.
    EXPECT_NEAR(Width(PriceColumn), fitted - 30, 1);
    EXPECT_FALSE(Settings().IsAutoColumnWidth());
    user.DoubleClick(Grid(), border());
    EXPECT_EQ(Width(PriceColumn), fitted);
}

TEST_F(QuoteColumns, WidthsFollowTheDayAgainOnceNoneIsTheUsers)
{
    for (UINT command : { UINT { CmdFontLarger }, UINT { ID_QUOTE_AUTOWIDTH } }) {
        Market().Seek(20240923, 83000);
        app.Pump();
        Open({ { "ListID", AddList("mine", "FITX*1.TF," + index) } });
        auto border = Grid().GetColumnRect(VolumeColumn).right;
        // The drag switches automatic widths off. Either command has to switch them on again, or
        // the column would not grow with the volume below.
        user.Drag(Grid(), { border, 5 }, { border + 30, 5 });
        Command(command);
        auto morning = Width(VolumeColumn);
        Market().Advance(4 * 3600'000);
        Advance(10'000);
        EXPECT_GT(Width(VolumeColumn), morning) << command;
    }
}

TEST_F(QuoteColumns, TheServerKeepsASortByChangeUpToDate)
{
    // The last column now shows field 79 in place of the volume, at the same position.
    constexpr int RatioColumn = 3;
    SetColumns("1,2,48,79");
    Open({ { "ListID", AddList("mine", Join(MostTraded(12))) } });
    app.Pump();
    Services().GetSysParam()->SetRealTimeSort(1);
    auto isSorted = [&] {
        // Compares the rows with the market's present figures and not with the pane's cells, which
        // may be behind.
        return std::ranges::is_sorted(ScreenRows(), std::greater(), [](auto& id) {
            market::Quote quote;
            Market().Read(Market().Symbols()->Find(id), Market().Now(), quote);
            return quote.Get(market::FieldChangeRatio);
        });
    };
    ClickHeader(RatioColumn);
    ASSERT_TRUE(CAutoSort::IsAllowed(Settings().GetSortColumn()));
    auto cursor = CursorSymbol();
    auto before = ScreenRows();
    // Set back after the click, which is a change by the user. Whatever the later sorts by the
    // server do to the level can then be seen.
    document.SetChangeLevel(Unchanged);
    Market().Advance(3600'000);
    // An answer from before that hour may still be on its way.
    ASSERT_TRUE(app.PumpUntil([&] { return ScreenRows() != before && isSorted(); }, 30'000));
    EXPECT_EQ(CursorSymbol(), cursor);
    EXPECT_EQ(document.GetChangeLevel(), Unchanged);
    // Not every field may be kept sorted this way; the price is refused.
    EXPECT_FALSE(CAutoSort::IsAllowed(market::FieldPrice));
}

TEST_F(QuoteColumns, TheRankingFollowsTheTradedValue)
{
    Open({ { "ListID", "3,L01,L0101" } });
    for (int hour = 0; hour < 2; ++hour) {
        // Cuts the time to a whole minute and adds an hour: 32'401'000 gives 540 + 60 = 600
        // minutes, which is 36'000'000.
        Market().AdvanceTo((Market().Now() / 60'000 + 60) * 60'000);
        app.Pump();
        EXPECT_EQ(Quotes().GetRows().GetCount(), 50);
        EXPECT_TRUE(std::ranges::is_sorted(ScreenRows(), std::greater(), [](auto& id) {
            market::Quote quote;
            Market().Read(Market().Symbols()->Find(id), Market().Now(), quote);
            return quote.GetNumber(market::FieldValue);
        }));
    }
}

TEST_F(QuoteColumns, PaperTakesAllRowsInTheirOrderAndThenTheNextColumns)
{
    SetColumns("1,2,48,78,79,161,253,80,52,126");
    // One heading and 59 symbols make 60 rows, which is four pages of 15.
    Open({ { "ListID", AddList("mine", "#a," + Join(MostTraded(59))) } });
    ClickHeader(CodeColumn);
    auto& rows = Quotes().GetRows().GetEntries();
    // Stands in for the printer: it paints one printed page into a window, where the drawn texts
    // can be read.
    struct Sheet : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message != WM_PAINT)
                return CWnd::WindowProc(message, wParam, lParam);
            CPaintDC dc(this);
            dc.FillSolidRect(0, 0, 2000, 2000, RGB(255, 255, 255));
            pane->PaintAt(&dc, 1, page, CRect(0, 0, 9000, 9000), 0, 0);
            return 0;
        }
        CPaneWnd* pane = nullptr;
        int page = 0;
    } sheet;
    sheet.pane = &Quotes();
    sheet.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 780), nullptr, 0);
    auto holds = [&](int page, const CString& text) {
        sheet.page = page;
        sheet.Invalidate();
        app.Pump();
        return std::ranges::any_of(DrawnTexts(sheet), [&](auto& drawn) { return drawn.text == text; });
    };

    int rowHeight = Services().GetFontMgr()->GetFontOfSize(12)->GetHeight() + 20;
    // The paper is 500 wide and 15 rows high at a scale of 3. PaintAt gets a far larger rectangle,
    // so the division into pages has to come from this call, made before the first painting.
    int pages = Quotes().GetPrintPageCount(3, CRect(0, 0, 3 * 500, 3 * 15 * rowHeight), false, 12);
    // Every set of columns takes four pages for all rows, so the count is a multiple of 4. At
    // least 8 means that the columns did not fit side by side.
    ASSERT_TRUE(pages >= 8 && pages % 4 == 0) << pages;
    // Entry 0 is the heading, printed without its "#". The first page therefore ends with entry
    // 14.
    EXPECT_TRUE(holds(1, "a") && holds(1, rows[14].code) && !holds(1, rows[15].code));
    EXPECT_TRUE(holds(4, rows.back().code) && holds(4, "代碼"));
    // The last page belongs to the last set of columns, where the code column is not repeated.
    EXPECT_TRUE(holds(pages, "近期跳動") && !holds(pages, "代碼"));
    sheet.DestroyWindow();
}
