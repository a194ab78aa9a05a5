/*
 * Tests the Hong Kong page on three levels: its layout, addresses and history texts as plain
 * functions, the whole page opened from an address in a frame, and the page inside a tab of the
 * tick pane. Open puts document, view and frame together, and the helpers below it reach into what
 * it has made, so they may be called only after it. The tests of single functions need no window
 * and so do without the fixture.
 */
#include "pages/NavMgr.h"
#include "pages/pane/PaneMessages.h"
#include "panes/tick/hk/HKModuleViewWnd.h"
#include "panes/tick/hk/TickChartHKModuleWnd.h"
#include "panes/tick/hk/TickCreditRateWnd.h"
#include "panes/tick/hk/TickHKWnd.h"
#include "panes/tick/hk/TickIndexWnd.h"
#include "panes/tick/TabContainerWnd.h"
#include "panes/tick/tests/TickWorld.h"
#include "panes/tick/TickCommands.h"
#include "panes/tick/TickPaneWnd.h"

namespace {

constexpr int ChartTab = 2;

struct HongKongPage : testing::Test, TickWorld {
    // Takes the steps of the framework by hand: the view is created with the document in its
    // context, made active, laid out, and only then given its first update. It starts with an
    // empty rectangle, as RecalcLayout gives the room left in the frame to the window with the ID
    // AFX_IDW_PANE_FIRST.
    void Open(const CString& query)
    {
        if (auto* old = frame.GetActiveView())
            old->DestroyWindow();
        ASSERT_TRUE(document.OnOpenDocument("module://16?" + query));
        document.UpdateNavRecord();
        CCreateContext context { .m_pCurrentDoc = &document };
        // Not deleted here, as a CView deletes itself once its window is destroyed. That is also
        // why an earlier one is ended by DestroyWindow above.
        auto* view = new CqoView;
        view->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), &frame, AFX_IDW_PANE_FIRST, &context);
        frame.SetActiveView(view);
        frame.RecalcLayout();
        view->OnInitialUpdate();
        app.Pump();
    }
    // Casting to a reference makes a content window of another type throw, so that a test stops
    // here and doesn't go on with a null pointer.
    CHKModuleViewWnd& ModuleView() { return dynamic_cast<CHKModuleViewWnd&>(*document.GetContentWnd()); }
    CHKPageWnd& Page() { return ModuleView().GetPageWnd(); }
    CTabContainerWnd& Tabs(HKCell cell) { return dynamic_cast<CTabContainerWnd&>(*Page().GetCell(cell)); }
    static void Choose(CTabContainerWnd& tabs, int tab)
    {
        static_cast<CZuvaroTabCtrl*>(tabs.GetDlgItem(TickTabsId))->SetCurSel(tab, TRUE);
    }
};

TEST(HongKongPageLayout, FillsAnyWindow)
{
    for (CRect client : { CRect(0, 40, 1400, 900), CRect(0, 0, 640, 300), CRect(0, 0, 300, 70), CRect(0, 0, 3, 3) }) {
        auto places = ArrangeHKPage(client, 20);
        for (auto& place : places) {
            EXPECT_LE(place.left, place.right);
            EXPECT_LE(place.top, place.bottom);
            // Each cell is held against all others. One that got no room is empty, and so overlaps
            // nothing.
            for (auto& other : places)
                EXPECT_TRUE(&other == &place || (other & place).IsRectEmpty()) << client.Height();
        }
        // The limit is 4 * 20 + 21 = 101: the windows of height 860 and 300 have room for the
        // ratings, those of 70 and 3 don't.
        EXPECT_EQ(places[CellRatings].IsRectEmpty(), client.Height() < 4 * 20 + 21);
        EXPECT_EQ(places[CellChartTabs].bottom, places[CellNews].top);
        EXPECT_EQ(places[CellNews].bottom, client.bottom);
    }
}

TEST(HongKongPageLayout, ReadsWhatTheHistoryKept)
{
    // A count comes first, then so many entries of cell and tab, each closed by "#". "2;5,1#8"
    // gives only the first, since the second isn't closed; "1;5,0#8,3#" stops after one, as its
    // count says; and "5,0#" has no count and gives none.
    const std::pair<const char*, HKSubPages> cases[] = { { "2;5,1#8,3#", { { 5, 1 }, { 8, 3 } } }, { "0;", {} },
        { "", {} }, { "2;5,1#8", { { 5, 1 } } }, { "1;5,0#8,3#", { { 5, 0 } } }, { "5,0#", {} } };
    for (auto& [text, subPages] : cases)
        EXPECT_EQ(ParseHKSubPages(text), subPages) << text;
    EXPECT_EQ(FormatHKSubPages({ { 5, 0 }, { 8, 0 } }), "2;5,0#8,0#");
}

TEST(HongKongPageLayout, ReadsAddresses)
{
    struct {
        // The symbol may stand alone, before a list or between other parts. Changing it must leave
        // all that surrounds it as it was.
        const char *query, *symbol, *list, *renamed;
    } cases[] = {
        { "0700.hk|2,G13020010", "0700.hk", "2,G13020010", "0005.hk|2,G13020010" },
        { "x;PG,0700.hk|1,L;SetSymbolToDoc", "0700.hk", "1,L", "x;PG,0005.hk|1,L;SetSymbolToDoc" },
        { "0700.hk", "0700.hk", "", "0005.hk" },
    };
    for (auto& c : cases) {
        auto address = HKAddress::Parse(c.query);
        EXPECT_EQ(address.symbol, c.symbol);
        EXPECT_EQ(address.list, c.list);
        EXPECT_EQ(address.WithSymbol("0005.hk"), c.renamed);
    }
}

TEST(CreditRatings, TheLatestTakeTurns)
{
    // Two ratings share the latest date, so both their indexes come back, in order; the earlier
    // one at 0 is left out.
    EXPECT_EQ(FindLatestRatings({ { 20240105, {} }, { 20250301, {} }, { 20250301, {} } }),
        (std::vector<std::size_t> { 1, 2 }));
    EXPECT_TRUE(FindLatestRatings({}).empty());
}

TEST_F(HongKongPage, ShowsTheSymbolOfItsAddressAndStepsThroughTheList)
{
    Open("0700.HK|2,G03020,G13020010;SetSymbolToDoc");
    ASSERT_TRUE(Page().IsPageShown());
    CString first, next;
    EXPECT_TRUE(Page().GetSymbolID(first));
    EXPECT_EQ(first.CompareNoCase("0700.HK"), 0);
    SavePictureOf(frame, "page");
    Command(CmdNextSymbol);
    Page().GetSymbolID(next);
    EXPECT_NE(next, first);
    // A step through the list must reach the address of the document too, not just the cells.
    EXPECT_EQ(HKAddress::Parse(document.GetLinkUrl().GetQuery()).symbol, next);
    Command(CmdPreviousSymbol);
    Page().GetSymbolID(next);
    EXPECT_EQ(next, first);

    // A symbol from another market hides the page without destroying it, so the next one from Hong
    // Kong finds the cells still there. IsWindowVisible asks the parents as well, so a cell counts
    // as hidden along with its page.
    SendSymbol(ModuleView(), "2330.TW");
    EXPECT_FALSE(Page().IsPageShown());
    EXPECT_FALSE(Page().GetCell(CellRatings)->IsWindowVisible());
    SendSymbol(ModuleView(), "0005.HK");
    EXPECT_TRUE(Page().GetCell(CellRatings)->IsWindowVisible());
}

TEST_F(HongKongPage, KeepsItsTabsInTheHistory)
{
    Open("0700.HK");
    auto& tabs = Tabs(CellChartTabs);
    Choose(tabs, ChartTab);
    ASSERT_TRUE(dynamic_cast<CTickChartHKModuleWnd*>(tabs.GetChartChild()));
    EXPECT_EQ(Page().GetToolTarget(), tabs.GetChartChild());
    EXPECT_TRUE(dynamic_cast<CTickChartHKModuleWnd&>(*tabs.GetChartChild()).GetChart());
    SavePictureOf(frame, "chart");
    auto state = document.GetNavMgr()->GetViewState(&document);
    EXPECT_EQ(ParseHKSubPages(state)[CellChartTabs], ChartTab);

    // A height of 20 leaves no room for a child below the tabs. Once there's room again, the chart
    // must return without a new choice of tab.
    tabs.MoveWindow(0, 0, 300, 20);
    EXPECT_FALSE(tabs.GetShownChild());
    tabs.MoveWindow(0, 0, 300, 200);
    EXPECT_TRUE(tabs.GetChartChild()) << "the same one again";
}

TEST_F(HongKongPage, StandsInATabOfTheTickPage)
{
    ASSERT_TRUE(Show({ { { Tab(ModeTick) } } }));
    auto* pane = Pane<CTickPaneWnd>();
    pane->GetTickModeData()->SetLayout(LayoutSingle);
    pane->GetTickModeData()->SetRotatePaneIDs({ ChildTrades, ChildHongKong });
    pane->SetSymbol("0700.HK", true);
    pane->SelectChildType(ChildHongKong);
    app.Pump();
    auto* tab = dynamic_cast<CTickHKWnd*>(pane->GetShownChild(0));
    ASSERT_TRUE(tab && tab->GetModuleView());
    auto& page = tab->GetModuleView()->GetPageWnd();
    EXPECT_TRUE(page.IsPageShown());
    EXPECT_EQ(page.GetHostPane(), pane);
    pane->SetSymbol("0005.HK");
    CString symbol;
    page.GetSymbolID(symbol);
    EXPECT_EQ(symbol.CompareNoCase("0005.HK"), 0);
    pane->SelectChildType(ChildTrades);
    EXPECT_FALSE(page.GetStockKey()) << "hidden, it holds no data";
    pane->SelectChildType(ChildHongKong);
    EXPECT_TRUE(page.IsPageShown());
}

TEST_F(HongKongPage, PrintsEachCellInItsPlace)
{
    Open("0700.HK");
    CRect cell;
    Page().GetCell(CellBidAsk)->GetWindowRect(cell);
    Page().ScreenToClient(cell);
    // Prints at one and at two device pixels to the unit. GetPixel takes logical points, so the
    // same coordinates hold for both scales and can be compared with the pixels of the cell on the
    // screen.
    for (int scale : { 1, 2 }) {
        CClientDC screen(Page().GetCell(CellBidAsk));
        CBitmap sheet;
        CDC paper;
        paper.CreateCompatibleDC(&screen);
        // Made for the screen and not for the paper, because a new memory DC holds a bitmap of one
        // bit per pixel and would pass that on.
        sheet.CreateCompatibleBitmap(&screen, 1000 * scale, 700 * scale);
        paper.SelectObject(&sheet);
        // The mode has to come before the extents, which have no effect in the default mode.
        paper.SetMapMode(MM_ANISOTROPIC);
        paper.SetWindowExt(1000, 700);
        paper.SetViewportExt(1000 * scale, 700 * scale);
        ModuleView().OnPrint(&paper, 0, 0, nullptr);
        for (CPoint corner : { CPoint(5, 5), CPoint(5, 25), CPoint(cell.Width() - 6, 5) })
            EXPECT_EQ(paper.GetPixel(cell.left + corner.x, cell.top + corner.y), screen.GetPixel(corner.x, corner.y))
                << scale << ": " << corner.x;
    }
}

TEST_F(HongKongPage, IndexStripsLeaveWhatWasRelated)
{
    auto& strip = ShowChild<CTickStockIndexWnd>("0700.HK");
    EXPECT_EQ(strip.GetSelection(), 0);
    ASSERT_GT(strip.GetEntries().size(), 1U);
    // Selection 1 outlasts the change of stock. The one numbered by the count of entries, chosen
    // further down, doesn't: the next stock begins at FirstSelection again.
    strip.Select(1);
    SetSymbol("0005.HK");
    EXPECT_EQ(strip.GetSelection(), 1);
    strip.Select(static_cast<int>(strip.GetEntries().size()));
    SetSymbol("0700.HK");
    EXPECT_EQ(strip.GetSelection(), CTickIndustryWnd::FirstSelection);
}

}
