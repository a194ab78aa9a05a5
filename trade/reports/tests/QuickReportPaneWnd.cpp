/*
 * Drives the query pane inside a test frame: a page is shown with a stored layout number, the
 * user's acts are played, and the settings, the title and the document's change level are checked.
 * The layout number holds both the market and the kind of list, so a choice of either shows up as
 * another layout. Steps inside a modal sheet or wizard are handed to frame.Then before it opens.
 * The last test checks how layout numbers are fitted to an account and needs no window.
 */
#include "trade/reports/QuickReportPaneWnd.h"

#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "trade/reports/QuickReportPane.h"
#include "trade/reports/tests/ReportDesk.h"

namespace {

constexpr int SummaryButton = 1188, OrderEntryButton = 1186, SyncBox = 1279;

struct QueryPane : testing::Test, PageWorld {
    bool ShowLayout(const CString& settings) { return Show({ { { Tab(ModeTradeReport, settings) } } }); }
    CQuickReportModeData& Settings() { return *Pane<CQuickReportPaneWnd>()->GetSettings(); }
    CQuickReportPane& Lists()
    {
        // Cast to a reference, so an active view of another kind throws std::bad_cast instead of
        // giving null.
        return dynamic_cast<CQuickReportPane&>(*Pane<CQuickReportPaneWnd>()->GetActiveViewWnd());
    }
    // Needs an open property sheet, so it is used within the steps given to frame.Then.
    static CWnd& Page() { return *static_cast<CPropertySheet&>(Dialog()).GetActivePage(); }

    TestDealing trading;
};

}

TEST_F(QueryPane, ShowsItsStoredMarketAndStoresTheOneThatTheUserChooses)
{
    ASSERT_TRUE(ShowLayout("Layout='11'"));
    EXPECT_STREQ(Lists().GetSelectedAccount()->id, TestTrading::FuturesAccount);
    EXPECT_EQ(Pane()->GetDefaultTitle(false), "委託");

    // Choosing the account changes the stored layout itself, and ViewChange marks the document for
    // it.
    Lists().SelectAccount(TestTrading::StockAccount, GX_ACCOUNT_STOCK);
    EXPECT_EQ(Settings().GetLayout(), LayoutStockOrders);
    EXPECT_EQ(document.GetChangeLevel(), ViewChange);
    auto buy = ReportDesk::Resting("2317.TW", 2), sell = ReportDesk::Resting("2330.TW", 1, GX_BS_SELL);
    COrderArray list;
    list.Add(&buy);
    list.Add(&sell);
    DealMgr()->SendSpecialOrder(list, nullptr, nullptr);
    // The condition reads buy.OID anew on each try, so an id that the order gets after sending is
    // seen too.
    EXPECT_TRUE(app.PumpUntil([&] { return Lists().GetOrderGrid().GetReport().FindRow(buy.OID) >= 0; }, 60'000));
    app.Pump();
    KeepPicture(frame, "pane");
}

TEST_F(QueryPane, F10InItsGridShowsItAlone)
{
    // Two cells, so that showing one of them alone makes a difference.
    ASSERT_TRUE(Show({ { { Tab(ModeTradeReport, "Layout='0'") } }, { { Tab(ModeTradeReport, "Layout='1'") } } }));
    Lists().GetOrderGrid().SetFocus();
    user.Key(VK_F10);
    app.Pump();
    EXPECT_TRUE(Pane()->GetPageView()->IsCellZoomed());
}

TEST_F(QueryPane, TheSheetChangesWhatIsShownAndKeepsTheMarket)
{
    ASSERT_TRUE(ShowLayout("Layout='9'"));
    // Given before the command, because the sheet holds up the test until IDOK closes it.
    frame.Then([&] {
        user.Click(*Page().GetDlgItem(SummaryButton));
        KeepPicture(Dialog(), "sheet");
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    Command(CmdPaneSettings);
    // The market is part of the layout, so keeping it means arriving at the fills of the overseas
    // market.
    EXPECT_EQ(Settings().GetLayout(), LayoutOverseasFills);
    EXPECT_TRUE(Lists().GetFillGrid().IsWindowVisible() && Lists().GetFillGrid().GetReport().IsSummary());
    EXPECT_EQ(Pane()->GetDefaultTitle(false), "成交");
}

TEST_F(QueryPane, ThePageIsSavedForWhatOrderEntryFollows)
{
    constexpr UINT SyncBothWaysCommand = 25524;
    ASSERT_TRUE(ShowLayout("Layout='8'"));
    // Showing the page must not count as a change, or the ContentChange below would prove nothing
    // about the command.
    EXPECT_EQ(document.GetChangeLevel(), Unchanged);
    Command(SyncBothWaysCommand);
    EXPECT_EQ(Settings().GetMiniSyncType(), SyncBothWays);
    EXPECT_EQ(document.GetChangeLevel(), ContentChange);
}

TEST_F(QueryPane, ACodeThatIsEnteredLeadsThePageWhereTheUserWantsThat)
{
    ASSERT_TRUE(ShowLayout("Layout='8'"));
    // The case that leaves the frame without a symbol comes first, since the other one sets it.
    for (auto [sync, chosen] : { std::pair(SyncTradeOnly, ""), { SyncQuotesOnly, "1101.TW" } }) {
        Settings().SetMiniSyncType(sync);
        auto order = std::make_unique<COrder>(ReportDesk::Resting("1101.TW"));
        // release gives up the order, so whoever takes the message has to free it.
        Pane()->SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionTakeSymbol), LPARAM(order.release()));
        EXPECT_STREQ(frame.currentSymbol, chosen);
    }
}

TEST_F(QueryPane, TheWizardSetsUpOrderEntry)
{
    CWizardPropertySheet wizard(&frame);
    wizard.StartWith(ModeTradeReport);
    frame.Then([&] {
        // Checked before the click, because choosing order entry is what makes the box available.
        EXPECT_FALSE(Page().GetDlgItem(SyncBox)->IsWindowEnabled());
        user.Click(*Page().GetDlgItem(OrderEntryButton));
        // CB_SETCURSEL sends no CBN_SELCHANGE, so the page has to read the box itself when the
        // wizard finishes.
        Page().GetDlgItem(SyncBox)->SendMessage(CB_SETCURSEL, 2);
        KeepPicture(Dialog(), "wizard");
        Dialog().SendMessage(WM_COMMAND, ID_WIZFINISH);
    });
    ASSERT_TRUE(wizard.Run());
    auto& chosen = static_cast<CQuickReportModeData&>(*wizard.GetModeData(ModeTradeReport));
    EXPECT_EQ(chosen.GetLayout(), LayoutOrderEntry);
    // A fresh object takes over the values, which shows that the sync type survives
    // CopyValuesFrom.
    CQuickReportModeData made;
    made.CopyValuesFrom(chosen);
    EXPECT_EQ(made.GetMiniSyncType(), SyncQuotesOnly);
}

TEST(QuickReportModeData, FitsTheLayoutToTheMarketsOfTheUser)
{
    constexpr DWORD Stock = GX_SUPPORT_STOCK, Futures = GX_SUPPORT_FUTURES, Overseas = GX_SUPPORT_OVERSEAS;
    // A stored layout that the user's markets do not cover is replaced: 5 becomes 3 with stocks
    // and 4 with futures. What is covered stays, as 17 does with overseas, and with no market
    // known 10 stays too.
    struct {
        int stored;
        DWORD support;
        int shown;
    } cases[] = { { 14, Stock, 0 }, { 17, Futures, 1 }, { 17, Overseas, 17 }, { 10, 0, 10 }, { 5, Stock, 3 },
        { 5, Futures, 4 }, { 13, Stock | Overseas, 3 }, { 13, Overseas, 5 }, { 20, Stock, 0 } };
    for (auto& c : cases) {
        CQuickReportModeData settings;
        settings.SetLayout(c.stored);
        settings.FitLayoutToAccount(c.support);
        EXPECT_EQ(settings.GetLayout(), c.shown) << c.stored;
    }
}
