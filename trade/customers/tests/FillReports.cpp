/*
 * Tests the fill-report pane, its grid and its settings against a demonstration broker. The
 * FillReports fixture signs in to quotes and trading before a test opens a pane. Reports arrive
 * while messages are pumped, so tests move the broker's clock or send a message and then wait for
 * a text to be drawn. Where a text is checked without a wait, the change has to be complete when
 * the call returns.
 */
#include "demo/testing/TestDealing.h"
#include "libs/files/AttrSet.h"
#include "libs/login/LoginService.h"
#include "libs/login/VelProxy.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/ctl/listctrl.h"
#include "platform/dlg/sheet.h"
#include "platform/testing/drawn.h"
#include "platform/win/hand.h"
#include "services/LoginState.h"
#include "services/MgrMsg.h"
#include "shell/Messages.h"
#include "trade/customers/MatchReportBarData.h"
#include "trade/customers/MatchReportPaneWnd.h"
#include "trade/customers/ReportGrid.h"

#include <gtest/gtest.h>

TEST(FillColumns, TheLastOnesGiveWayFirst)
{
    constexpr FillColumnWidths Least { 20, 30, 30, 40, 10, 50, 40, 30, 50 }; // 300 in all
    // With 320 there are 20 to spare: 2 for each of the nine columns, and the 2 left over go to
    // the last, 50 + 2 + 2 = 54. With 299 the last column is dropped, and the 49 to spare give
    // eight columns 6 each and the eighth one more. With 10 the first three stay at their least
    // width, though they need 80.
    struct {
        int room;
        FillColumnWidths widths;
    } cases[] = {
        { 320, { 22, 32, 32, 42, 12, 52, 42, 32, 54 } },
        { 299, { 26, 36, 36, 46, 16, 56, 46, 37, 0 } },
        { 10, { 20, 30, 30 } },
    };
    for (auto& c : cases)
        EXPECT_EQ(FitFillColumns(Least, c.room), c.widths) << c.room;
}

namespace {

// The salesperson of the demonstration, signed in to quotes and to the broker that has the customers.
struct FillReports : testing::Test, PageWorld {
    FillReports()
    {
        RwConnect(RwRealTime);
        LoginService::Get().Login({ .notify = frame, .account = "sales", .password = "demo" });
        app.PumpUntil([] {
            // The login ends while messages are pumped, so the account is looked at under the
            // service's lock each time.
            std::lock_guard guard(LoginService::Get().lock);
            return LoginService::Get().account && LoginService::Get().account->sales;
        });
        trading.SignIn("K200000020");
        DealMgr()->Init(nullptr);
        VelConnect();
    }
    // Takes down the last two steps of the constructor in reverse order.
    ~FillReports() override
    {
        VelDisconnect();
        DealMgr()->Term();
    }

    // Opens a pane that follows two accounts, written with their branch in front: 9A011234567
    // shows as 1234567. More settings can be added in the form Name='value'. A failure to show is
    // recorded and the method goes on, since ASSERT_TRUE can't stand in a method that returns a
    // value.
    CMatchReportPaneWnd& Open(const CString& settings = {})
    {
        EXPECT_TRUE(Show(
            { { { Tab(ModeMatchReport, "Init='1' BID='9A01' Accounts='9A011234567,9A010045678,' " + settings) } } }));
        return *Pane<CMatchReportPaneWnd>();
    }

    // The customers trade by themselves, whenever the clock moves.
    static broker::Options WithCustomers()
    {
        broker::Options options;
        options.hasSampleDay = options.hasBusyCustomers = true;
        return options;
    }

    // Built before the constructor's body runs, which signs in through it.
    TestTrading trading { TestTrading::Nobody, WithCustomers() };
};

}

TEST_F(FillReports, ATableFollowsTheCustomersAsTheyTrade)
{
    auto& pane = Open();
    constexpr int TableId = 9191;
    auto& table = *pane.GetDlgItem(TableId);
    ASSERT_TRUE(app.PumpUntil([&] { return ShowsText(table, "1234567") && ShowsText(table, "0045678"); }));
    EXPECT_TRUE(ShowsText(pane, "警示回報查詢"));
    // Makes sure that the fill looked for after the clock moves wasn't there before.
    EXPECT_FALSE(ShowsText(table, "09:15:12"));
    trading.broker.Advance(12000);
    EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(table, "09:15:12"); }));

    // What is known already has to be back in the table when the reload returns, hence no wait.
    pane.SendMessage(WM_PANE_RELOAD);
    EXPECT_TRUE(ShowsText(table, "1234567"));
    // Plays the notice of a changed login state, with the number of the state first in the text.
    // The command is a local variable, which is enough because SendMessage returns after the pane
    // has handled it.
    auto tell = [&](int state) {
        QosCommand command { .command = QOSC_State };
        CopyFixed(command.text, FormatText("%d x", state));
        pane.SendMessage(WM_QOS_NOTIFY, QOS_Command, reinterpret_cast<LPARAM>(&command));
    };
    tell(StateLoggedOut);
    EXPECT_FALSE(ShowsText(table, "1234567"));
    tell(StateLoggedIn);
    EXPECT_TRUE(ShowsText(table, "1234567"));
    pane.SendMessage(WM_COMMAND, 9226);
    // The ticker shows its reports in turn, so this waits until one of 0045678 comes by.
    constexpr int TickerId = 9194;
    EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(*pane.GetDlgItem(TickerId), "0045678"); }));
}

TEST_F(FillReports, ANewDayBeginsWithoutTheLast)
{
    auto& pane = Open();
    auto& table = *pane.GetDlgItem(9191);
    ASSERT_TRUE(app.PumpUntil([&] { return ShowsText(table, "1234567") && ShowsText(table, "0045678"); }));
    // Sets the broker's clock to the morning of the next trading day, before the date is asked
    // for.
    trading.broker.SetTime(broker::Time::FromText("20260106 080000"));
    CComPtr<ITSRequest> dates;
    ASSERT_TRUE(GxPRequest_TDate(trading.service, &dates) && DealMgr()->HandleRequest(dates, 10));
    GetMgrMsg()->BeginDay(); // as the manager of the trade logins does
    // No wait here: BeginDay itself has to empty the table.
    EXPECT_TRUE(!ShowsText(table, "1234567") && !ShowsText(table, "0045678"));
    // A reload shows again what is kept, so yesterday's reports must be gone from there too, not
    // just from the window.
    pane.SendMessage(WM_PANE_RELOAD);
    EXPECT_FALSE(ShowsText(table, "1234567"));
}

TEST_F(FillReports, LinesThatGotLostOnTheirWayAreFetched)
{
    auto& table = *Open().GetDlgItem(9191);
    ASSERT_TRUE(app.PumpUntil([&] { return ShowsText(table, "1234567") && ShowsText(table, "0045678"); }));
    // Set after the first reports are in, so the loss can strike just the later ones.
    for (auto* account : { "1234567", "0045678" })
        trading.broker.SetFault({ .kind = broker::FaultKind::LostLine, .account = account, .hits = -1 });
    trading.broker.Advance(12000);
    EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(table, "09:15:12"); }));
    // Without this the test would also pass if no line had been lost.
    EXPECT_GT(trading.broker.FaultHits(), 0);
}

TEST_F(FillReports, NewReportsDontMoveWhatTheUserReads)
{
    // Takes the place of the pane: it gives the grid its settings and notes the order number that
    // was last asked for.
    struct Owner : IFillReportOwner {
        const CModeData* GetFillSettings() const override { return &settings; }
        void QueryAccount(const CMatchReportShowItem& item) override { asked = item.orderNumber; }
        CMatchReportModeData settings;
        CString asked;
    } owner;
    CMatchReportGrid table(owner);
    ASSERT_TRUE(table.CreateGrid(&frame, 1));
    table.MoveWindow(0, 0, 1000, 200);
    EXPECT_TRUE(ShowsText(table, "查無資料"));
    int last = 0;
    // Adds reports one second apart, counted on from call to call. The order number has the count
    // in it, so it tells which report a row shows: number 299 is A0299 at 09:04:59.
    auto report = [&](int count) {
        CMsgSymbol message;
        message.id = "TDF1";
        message.key = "1234567";
        for (int end = last + count; last < end; ++last)
            message.lines.Add(FormatText("10881234567A%04d00B2330  %08d%08d%14s20260105%02d%02d%02d%08d", last, 60000,
                1, "", 9 + last / 3600, last / 60 % 60, last % 60, last));
        message.newCount = count;
        table.AddMessageLines(message);
    };
    constexpr int Most = 300;
    report(Most);
    EXPECT_TRUE(ShowsText(table, "A0299"));
    // The newest report is on top, so row 100 of A0299 to A0000 is A0199. After one more report it
    // is row 101, after another 20 row 121, and it has to stay the top row in view.
    table.Scroll(SB_THUMBPOSITION, 100);
    for (int more : { 1, 20 }) {
        report(more);
        EXPECT_TRUE(ShowsText(table, "A0199") && !ShowsText(table, "A0200")) << more;
    }

    // A spot inside the query cell of the first row.
    auto first = table.GetCellRect(0, FillQuery).TopLeft() + CPoint(5, 5);
    auto at = MAKELPARAM(first.x, first.y);
    table.Scroll(SB_THUMBPOSITION, 0);
    table.UpdateWindow();
    // The button goes down on A0320, and A0321 takes its row before the double click. The query
    // has to be for the report that was pressed.
    table.SendMessage(WM_LBUTTONDOWN, MK_LBUTTON, at);
    report(1);
    table.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, at);
    EXPECT_EQ(owner.asked, "A0320");

    table.UpdateWindow();
    // The row shows A0321 at this moment. A0322 is drawn there right before the double click,
    // which still has to count for A0321.
    NoteLook();
    report(1);
    table.UpdateWindow();
    user.isHurried = true;
    user.DoubleClick(table, first);
    EXPECT_EQ(owner.asked, "A0321") << "A0322 has just come there";
}

TEST_F(FillReports, ACustomerJoinsWithHisPassword)
{
    enum { Account = 1121, Password = 1122, Add = 1101, List = 1225 };
    auto& pane = Open();
    auto& settings = dynamic_cast<CMatchReportModeData&>(*pane.GetModeData(ModeMatchReport));
    // Takes away the two accounts that Open has set, so the list in the sheet starts empty.
    settings.SetAccounts({});
    // The settings command further down doesn't return before the sheet is closed, so what is done
    // in the sheet has to be queued ahead of it.
    frame.Then([&] {
        auto& sheet = dynamic_cast<CPropertySheet&>(Dialog());
        sheet.SetActivePage(1);
        auto& page = *sheet.GetActivePage();
        auto& list = dynamic_cast<CListCtrl&>(*page.GetDlgItem(List));
        // The button is disabled while the password is being checked and enabled again with the
        // answer, whether the customer is taken or refused.
        auto add = [&](const char* account, const char* password) {
            page.SetDlgItemText(Account, account);
            page.SetDlgItemText(Password, password);
            page.GetDlgItem(Add)->SendMessage(BM_CLICK);
            EXPECT_FALSE(page.GetDlgItem(Add)->IsWindowEnabled());
            EXPECT_TRUE(app.PumpUntil([&] { return page.GetDlgItem(Add)->IsWindowEnabled(); }));
        };
        // Closes the message that a refusal puts on top of the sheet. The sheet is the first modal
        // window, so more than one means the message is there; until then the function queues
        // itself again.
        std::function<void()> closeRefusal = [&] {
            if (GetModalWindows().size() > 1)
                Dialog().SendMessage(WM_COMMAND, IDOK);
            else
                frame.Then(closeRefusal);
        };
        // Queued before the attempt, because add pumps messages and would wait behind the open
        // message.
        frame.Then(closeRefusal);
        add("45678", "wrong");
        EXPECT_EQ(list.GetItemCount(), 0);
        add("45678", "demo");
        EXPECT_EQ(list.GetItemCount(), 1);
        frame.Then(closeRefusal);
        // The first round adds 1234567 with OK. The second tries him again with a wrong password,
        // which is refused and leaves the list at two.
        for (auto* password : { "demo", "wrong" }) {
            page.SetDlgItemText(Account, "1234567");
            page.SetDlgItemText(Password, password);
            sheet.SendMessage(WM_COMMAND, IDOK); // takes him along
            EXPECT_TRUE(app.PumpUntil([&] { return page.GetDlgItem(Add)->IsWindowEnabled(); }));
            EXPECT_EQ(list.GetItemCount(), 2);
        }
        // Closes the sheet, and with it the settings command returns.
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    // The short number 45678 has been filled up to seven digits, and the accounts are in ascending
    // order. Stored, they have the branch 9A01 in front.
    EXPECT_EQ(settings.GetAccounts(), (std::vector<CString> { "0045678", "1234567" }));
    EXPECT_EQ(settings.GetStoredAccounts(), (std::vector<CString> { "9A010045678", "9A011234567" }));
}

TEST_F(FillReports, ACustomerWhomHeMayNotSeeAtPresentStays)
{
    auto& pane = Open();
    auto& settings = dynamic_cast<CMatchReportModeData&>(*pane.GetModeData(ModeMatchReport));
    // After the filter is loaded again the page lists one of these two.
    settings.SetAccounts({ "7654321", "1234567" });
    GetSymbolHub()->ReloadSalesAccountFilter(0);
    frame.Then([&] {
        auto& sheet = dynamic_cast<CPropertySheet&>(Dialog());
        sheet.SetActivePage(1);
        EXPECT_EQ(dynamic_cast<CListCtrl&>(*sheet.GetActivePage()->GetDlgItem(1225)).GetItemCount(), 1);
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    // OK writes back what the page lists, and the account that it couldn't list has to survive
    // that.
    EXPECT_EQ(settings.GetAccounts(), (std::vector<CString> { "1234567", "7654321" }));
}

TEST_F(FillReports, PanesOfDeliveredPagesShareTheirAccounts)
{
    ASSERT_TRUE(Show({ { { Tab(ModeMatchReport) } }, { { Tab(ModeMatchReport) } } }));
    // Marks the pages as delivered ones, whose panes have their accounts in common.
    document.GetPageSet()->System = 1;
    auto settingsOf = [&](int cell) -> auto& {
        return dynamic_cast<CMatchReportModeData&>(*Pane(cell)->GetModeData(ModeMatchReport));
    };
    // The change is made in a copy and handed to the first pane, as its settings sheet would do.
    CMatchReportModeData edited;
    edited.CopyFrom(settingsOf(0));
    edited.SetAccounts({ "1234567" });
    Pane(0)->OnModeDataChanged(&edited);
    // Queued for the sheet that the next line opens, which would otherwise stay open.
    Answer(IDOK);
    Pane(1)->SendMessage(WM_COMMAND, CmdPaneSettings);
    EXPECT_EQ(settingsOf(1).GetAccounts(), std::vector<CString> { "1234567" });
}

TEST_F(FillReports, AccountsBelongToTheirBranch)
{
    FollowedAccounts own, others;
    // The account of branch 9999 is left out. 7654321 has no branch in front and is taken for one
    // of this branch, so it is stored as 9A017654321 at the end.
    own.SetStoredAccounts("9A01", { "9A011234567", "99990000001", "7654321" }, true);
    EXPECT_EQ(own.GetAccounts(), (std::vector<CString> { "1234567", "7654321" }));
    EXPECT_EQ(own.GetDisTypes(), (std::vector { 1, 2 }));
    others.SetStoredAccounts("9999", { "99990000001" });
    EXPECT_TRUE(others.GetAccounts().empty());
    others.SetAccounts({}); // what a sheet writes that showed none
    // Writing an empty list must not wipe out the accounts of another branch.
    EXPECT_EQ(others.GetStoredAccounts(), std::vector<CString> { "99990000001" });
    LoginService::Get().Logout(); // while the sheet was open
    ASSERT_TRUE(app.PumpUntil([] { return GetSalesBranch().IsEmpty(); }));
    // The login no longer tells the branch, so the 9A01 in front has to come from what the object
    // kept.
    own.SetAccounts({ "1234567", "7654321" });
    EXPECT_EQ(own.GetStoredAccounts(), (std::vector<CString> { "9A011234567", "9A017654321" }));
}

TEST_F(FillReports, TheBarIsStoredForTheMachineAndItsAccountsForTheUser)
{
    CMatchReportBarData bar, read;
    bar.SetAccounts({ "1234567" });
    bar.SetDisTypes({ 2, 3, 1 });
    bar.Rows = 7;
    bar.SaveRegistry(registry);
    read.LoadRegistry(registry);
    EXPECT_TRUE(read.GetAccounts() == bar.GetAccounts() && read.GetDisTypes() == bar.GetDisTypes() && read.Rows == 7);

    auto file = config.GetRootFolder() + "\\Accounts0.xml";
    bar.SetAccounts({ "0045678" });
    EXPECT_TRUE(bar.SaveAccountsXml(file));
    // The registry still has 1234567 from the first save. Loading it after the file shows that it
    // doesn't replace the accounts that were read from the file.
    EXPECT_TRUE(read.LoadAccountsXml(file));
    read.LoadRegistry(registry);
    EXPECT_EQ(read.GetAccounts(), std::vector<CString> { "0045678" });
}
