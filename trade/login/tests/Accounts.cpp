/*
 * Tests how the accounts of one or more user ids are added, chosen, hidden, ordered, stored and
 * removed, with a broker that the tests run themselves. SetUp logs in, and each test works on from
 * there. Modal dialogs are driven by steps queued on user before DoModal, as that call returns
 * only once the dialog has ended. What must outlast a session is checked after a logout and a new
 * login, or by reading the stored data into a fresh object.
 */
#include "trade/login/tests/TradeLogin.h"

#include "demo/broker/Text.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/net/http.h"
#include "platform/sec/cipher.h"
#include "platform/testing/drawn.h"
#include "platform/xml/dom.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/TradePlaces.h"
#include "trade/login/IDSetupDlg.h"
#include "trade/login/MultiAccount.h"
#include "trade/login/ReloginDialogs.h"
#include "web/TerminalBridge.h"

namespace {

// The numbers belong to the settings dialog and its helpers and mean other things elsewhere: 1102
// is Verify here but Remove among the users, and 1104 is Unhide here but MoveDown in CIDSetupDlg.
// Tests declare local constants for those.
enum Id { Add = 1101, Verify = 1102, Sort = 1103, Unhide = 1104, FirstBox = 1121, SecondBox = 1122, Grid = 1152 };
enum Column { DefaultColumn = 2, HiddenColumn = 5 };

void Press(CWnd& dialog, int button)
{
    // A bare id leaves the high word at zero, which is BN_CLICKED. SendMessage returns only after
    // the handler has, so a dialog opened by the button runs its own steps within this call.
    dialog.SendMessage(WM_COMMAND, static_cast<WPARAM>(button));
}

void Submit(CWnd& dialog, const char* first, const char* second, int button = IDOK)
{
    dialog.SetDlgItemText(FirstBox, first);
    dialog.SetDlgItemText(SecondBox, second);
    Press(dialog, button);
}

CQotReportCtrl& GridOf(CWnd& dialog)
{
    // The cast of a reference throws if the control is of another class, so a mistaken id ends the
    // test instead of reading wrong memory.
    return dynamic_cast<CQotReportCtrl&>(*dialog.GetDlgItem(Grid));
}

void Tick(CWnd& dialog, int row, Column column, bool isOn = true)
{
    // Sets the check in the record without a click, so ticking one default doesn't untick another.
    // Rows count from zero.
    GridOf(dialog).GetRecords()->GetAt(row)->GetItem(column)->SetChecked(isOn);
}

class Accounts : public TradeLogin {
protected:
    // A fatal failure here keeps the body of the test from running.
    void SetUp() override { ASSERT_TRUE(LogIn()); }

    static CTradeSvcAccount& service() { return *GetActiveSvcAccount(); }
    static CString StoreFile() { return Services().GetConfig()->GetUserRootFolder() + "\\K200000001-AccountMgr.xml"; }

    // True: it asks for a new login.
    bool RunSettings(std::vector<ModalUser::Step> steps)
    {
        for (auto& step : steps)
            user.OnNext(step);
        CMultiAccount dialog(store, service(), nullptr);
        dialog.DoModal();
        return dialog.NeedsNewLogin();
    }

    // Settings that ask for a new login are checked after this. A failing ASSERT leaves only this
    // helper, not the test that called it.
    void LogInAgain()
    {
        manager().LogoutAll();
        ASSERT_TRUE(LogIn());
    }

    // Counts the login requests that have reached the broker so far. Compared with an earlier
    // count, it tells when a new one has arrived.
    std::ptrdiff_t CountLogins() const
    {
        auto arrivals = trading.broker.Arrivals();
        return std::ranges::count(arrivals, "elogin", &broker::Arrival::page);
    }

    void AddSecondUser() { ASSERT_TRUE(manager().LoginFurtherUID(service().TSID(), "K200000002", "demo0002")); }

    const ModalUser::Step ok = [](CWnd& dialog) { Press(dialog, IDOK); };
};

TEST_F(Accounts, AreAddedChosenHiddenAndArranged)
{
    // Confirming the defaults as they are proposed needs no new login.
    EXPECT_FALSE(RunSettings({ ok }));
    // The steps nest: Add opens the list of users while the step of the settings is still running,
    // and the ok steps at the end answer the windows that open along the way. The wrong password
    // must leave the list open for the right one.
    EXPECT_TRUE(RunSettings({ [](CWnd& dialog) { Press(dialog, Add); },
        [](CWnd& users) {
            Submit(users, "k200000002", "wrong", Add);
            users.GetDlgItem(IDOK)->SetFocus(); // as a click does
            Submit(users, "k200000002", "demo0002");
            Press(users, IDOK);
        },
        ok, ok, ok }));
    LogInAgain();
    // Four accounts of the main user id and one of the second.
    EXPECT_EQ(AccountCount(), 5u);

    Receiver window;
    AccountChoice bar("", GetOrderBarPlace(nullptr), { GX_ACCOUNT_STOCK });
    // The bar is set on the first stock account by hand, so that the new default below has an
    // earlier choice to override.
    EXPECT_TRUE(bar.Choose(TestTrading::StockAccount));
    EXPECT_TRUE(RunSettings({ [](CWnd& dialog) {
                                 // Row 0 was stored as the default by the first run, so this tick
                                 // makes two and OK must refuse. Once row 0 is unticked, OK goes
                                 // through and also hides row 4, the account of the second user
                                 // id.
                                 Tick(dialog, 1, DefaultColumn);
                                 Press(dialog, IDOK); // two defaults
                                 EXPECT_TRUE(dialog.IsWindowVisible());
                                 Tick(dialog, 0, DefaultColumn, false);
                                 Tick(dialog, 4, HiddenColumn);
                                 Press(dialog, IDOK);
                             },
        ok, ok }));
    LogInAgain();
    EXPECT_EQ(store.GetDefAccount("S"), TestTrading::SecondStockAccount);
    EXPECT_STREQ(DealMgr()->GetDefaultAccount(GX_DEAL_STOCK)->id, TestTrading::SecondStockAccount);
    EXPECT_STREQ(bar.Get().account->id, TestTrading::SecondStockAccount);
    EXPECT_EQ(AccountCount(), 4u);

    EXPECT_TRUE(RunSettings({ [](CWnd& dialog) { Press(dialog, Sort); },
        [](CWnd& order) {
            // Rows 1 and 2 move up as a block. From 17 25 33 41 58 the first press makes 25 33 17
            // 41 58; the block is then at the top and the second press must change nothing.
            GridOf(order).SelectRows(1, 2);
            for (int times = 0; times < 2; ++times)
                Press(order, 1101);
            Press(order, IDOK);
        },
        ok }));
    // Brings back the account hidden above, which is why 58 is among the five in the final order.
    EXPECT_TRUE(RunSettings({ [](CWnd& dialog) { Press(dialog, Unhide); }, ok }));
    LogInAgain();
    CString order;
    for (auto& account : DealMgr()->GetTradeService()->GetAccounts())
        order += CString(account.id).Right(2) + " ";
    EXPECT_EQ(order, "25 33 17 41 58 ");
    EXPECT_TRUE(user.IsDone());
}

TEST_F(Accounts, AProposedDefaultIsStoredOnlyWithOK)
{
    // With no default stored, the settings tick one by themselves. Cancel must leave the store
    // empty, and only OK writes the proposal.
    EXPECT_FALSE(RunSettings({ [](CWnd& dialog) { Press(dialog, IDCANCEL); } }));
    EXPECT_EQ(store.GetDefAccount("S"), "");
    EXPECT_FALSE(RunSettings({ ok }));
    EXPECT_EQ(store.GetDefAccount("S"), TestTrading::StockAccount);
}

TEST_F(Accounts, EachButtonThatEndsWithANewLoginTakesTheTicksAlong)
{
    auto choose = [](int row, int button) {
        return [=](CWnd& dialog) {
            Tick(dialog, row, DefaultColumn);
            // The first two rows are the stock accounts, and 1 - row is the other one: choose(1,
            // Sort) ticks row 1 and unticks row 0, so that exactly one default is left.
            Tick(dialog, 1 - row, DefaultColumn, false);
            Press(dialog, button);
        };
    };
    // Sort, Unhide and Add each leave the settings by a way of their own, so each has to store the
    // ticks as OK does. The default changes every time, so a lost tick can't pass for the earlier
    // value.
    EXPECT_TRUE(RunSettings({ choose(1, Sort), ok, ok }));
    EXPECT_EQ(store.GetDefAccount("S"), TestTrading::SecondStockAccount);
    EXPECT_TRUE(RunSettings({ choose(0, Unhide), ok }));
    EXPECT_EQ(store.GetDefAccount("S"), TestTrading::StockAccount);
    auto add = [](CWnd& users) {
        Submit(users, "k200000002", "demo0002", Add);
        Press(users, IDOK);
    };
    EXPECT_TRUE(RunSettings({ choose(1, Add), add, ok, ok }));
    EXPECT_EQ(store.GetDefAccount("S"), TestTrading::SecondStockAccount);

    // A folder in the place of the file makes saving fail. The dialog must then stay open with its
    // ticks, and once the folder is gone the second OK in the same step can store them. The new
    // login at the end shows that they reached the disk.
    DeleteFile(StoreFile());
    ASSERT_TRUE(CreateFolder(StoreFile())); // where nothing can be written
    EXPECT_TRUE(RunSettings({ [&](CWnd& dialog) {
                                 choose(0, IDOK)(dialog);
                                 EXPECT_TRUE(dialog.IsWindowVisible());
                                 DeleteFolder(StoreFile());
                                 Press(dialog, IDOK);
                             },
        ok, ok }));
    EXPECT_TRUE(user.IsDone());
    LogInAgain();
    EXPECT_EQ(store.GetDefAccount("S"), TestTrading::StockAccount);
}

// The session may end while he chooses, as when he signs in elsewhere.
TEST_F(Accounts, WhatIsChosenAfterTheLogoutIsNotLostWithoutAWord)
{
    constexpr int Delete = 1105;
    AddSecondUser();
    EXPECT_FALSE(RunSettings({ [](CWnd& dialog) {
                                  Tick(dialog, 0, DefaultColumn, false);
                                  Tick(dialog, 1, DefaultColumn);
                                  // The logout comes while the settings are open and already
                                  // changed. OK must then keep the window with what was chosen, so
                                  // Cancel is needed to leave it; the last step answers the
                                  // notice.
                                  manager().LogoutAll();
                                  Press(dialog, IDOK);
                                  ASSERT_TRUE(dialog.IsWindowVisible());
                                  Press(dialog, IDCANCEL);
                              },
        ok }));

    ASSERT_TRUE(LogIn());
    // The same for the dialog of the user ids: the session is gone before Delete is pressed. The
    // question is answered first and then a notice, and IsDone proves that both were shown.
    user.OnNext([](CWnd& dialog) {
        manager().LogoutAll();
        Press(dialog, Delete);
    });
    user.OnNext([](CWnd& question) { Press(question, IDYES); });
    user.OnNext(ok);
    CIDSetupDlg(service(), nullptr).DoModal();
    EXPECT_TRUE(user.IsDone());
}

TEST_F(Accounts, ADefaultStaysWhileItsUserIdIsNotLoggedIn)
{
    manager().LogoutAll();
    ASSERT_TRUE(LogIn("K200000002", "demo0002")); // who has no futures account
    // Both defaults belong to the first user id, which has no rows in the settings now. OK must
    // neither put an account of the second id in their place nor clear the futures default for
    // want of a futures account.
    store.SetDefAccount("S", TestTrading::StockAccount);
    store.SetDefAccount("F", TestTrading::FuturesAccount);
    EXPECT_FALSE(RunSettings({ ok }));
    EXPECT_EQ(store.GetDefAccount("S"), TestTrading::StockAccount);
    EXPECT_EQ(store.GetDefAccount("F"), TestTrading::FuturesAccount);
}

TEST_F(Accounts, AFileWithoutCheckValueNeedsItsPasswords)
{
    AddSecondUser();
    manager().LogoutAll();
    auto file = ReadWholeFile(StoreFile()).value();
    // Cuts everything from <Info> up to </Data>, which itself stays. If <Info> were not there,
    // erase would throw instead of leaving the file whole.
    file.erase(file.find("<Info>"), file.find("</Data>") - file.find("<Info>"));
    auto verify = [](CWnd& dialog) {
        EXPECT_FALSE(dialog.GetDlgItem(Sort)->IsWindowEnabled());
        // OK comes before Verify on the same dialog, so it must not end the dialog while the
        // passwords are unproven.
        Press(dialog, IDOK);
        Press(dialog, Verify);
    };
    // The password prompt has its entry under the same number as FirstBox, so the password goes
    // first and the second text is empty.
    auto tries = [](const char* password) { return [=](CWnd& dialog) { Submit(dialog, password, ""); }; };

    WriteWholeFile(StoreFile(), file);
    ASSERT_TRUE(LogIn());
    EXPECT_FALSE(RunSettings({ verify, tries("wrong"), ok }));
    EXPECT_TRUE(RunSettings({ verify, tries("demo0002"), ok }));
    LogInAgain();
    EXPECT_TRUE(service().IsLoggedIn("K200000002"));

    // The first half has proven the passwords, so the cut file is written again. It has to be done
    // after the logout, or the session could write over it.
    manager().LogoutAll();
    WriteWholeFile(StoreFile(), file);
    ASSERT_TRUE(LogIn());
    // The first two failures leave the settings without a new login, the third demands one. The
    // file is gone after the logout, so the tries can't go on with it.
    for (int failures = 1; failures <= 3; ++failures)
        EXPECT_EQ(RunSettings({ verify, tries("wrong"), ok }), failures == 3);
    manager().LogoutAll();
    EXPECT_FALSE(PathFileExists(StoreFile()));
}

TEST_F(Accounts, TheIdsOfADamagedFileStayAndNeedTheirPasswords)
{
    AddSecondUser();
    manager().LogoutAll();
    auto file = ReadWholeFile(StoreFile()).value();
    // Swaps seven characters for seven others, so the file stays well formed but no longer fits
    // its check value.
    WriteWholeFile(StoreFile(), file.replace(file.find("USE='0'"), 7, "USE='1'"));
    // The first login reports the damaged file. The second finds the id kept but without a
    // password and asks for that instead, so the order of the two texts matters.
    for (auto* reason : { "多帳號設定檔損壞，請重新加入多帳號", "K200000002 登入失敗，請輸入密碼" }) {
        manager().LogoutAll();
        user.OnNext([](CWnd& dialog) { Enter(dialog, "K200000001", "demo0001"); });
        user.OnNext([=](CWnd& notice) {
            EXPECT_TRUE(ShowsText(notice, reason));
            Press(notice, IDOK);
        });
        // Opens the login dialog, which takes the first queued step; the notice after it takes the
        // second.
        ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
        EXPECT_FALSE(RunSettings({ [](CWnd& dialog) { Press(dialog, IDCANCEL); } }));
    }
    ASSERT_TRUE(store.FindUIDItem("K200000002"));
    EXPECT_EQ(store.FindUIDItem("K200000002")->GetPassword(), "");

    // Adding an id that is already in the store must give it its password back and not be refused
    // as a duplicate.
    EXPECT_TRUE(RunSettings({ [](CWnd& dialog) { Press(dialog, Add); },
        [](CWnd& users) {
            Submit(users, "K200000002", "demo0002");
            Press(users, IDOK);
        },
        ok, ok }));
    LogInAgain();
    EXPECT_TRUE(service().IsLoggedIn("K200000002"));
    EXPECT_TRUE(user.IsDone());
}

TEST_F(Accounts, TheWindowTurnsToAFurtherIdThatIsLoggedInThereAndWaitsForHim)
{
    enum { LogOut = 1107, Delete = 1105 };
    auto yes = [](CWnd& question) { Press(question, IDYES); };
    user.OnNext([&](CWnd& dialog) {
        // With no password typed, the dialog tries the main one, which is refused, and then
        // prompts for his own. The steps queued below answer both while this call is still
        // running.
        Submit(dialog, "k200000002", "");
        EXPECT_EQ(FindClientOf(nullptr), "K200000002");
        EXPECT_STREQ(DealMgr()->GetDefaultAccount(GX_DEAL_STOCK)->id, "9800-0000058");
        EXPECT_FALSE(store.FindUIDItem("K200000002")); // nobody has asked to keep its password
        Press(dialog, LogOut);
        // The window doesn't fall back on the main user id once he is logged out, but stays
        // without a client.
        EXPECT_EQ(FindClientOf(nullptr), "");
        EXPECT_EQ(AccountCount(), 4u);
        Press(dialog, Delete);
    });
    user.OnNext(ok); // the main password is refused
    user.OnNext([](CWnd& prompt) { Submit(prompt, "demo0002", ""); });
    for (auto& step : std::vector<ModalUser::Step> { ok, yes, yes })
        user.OnNext(step);
    CIDSetupDlg(service(), nullptr).DoModal();
    EXPECT_TRUE(user.IsDone());
    // Only the main user id is left.
    EXPECT_EQ(service().GetUserCount(), 1);
}

TEST_F(Accounts, StayInWhenAnotherLoginOfTheirsIsNotTaken)
{
    // Proves the session by a real query: it takes the first account, sends a trade request and
    // waits for a good result. The chain stops at the first step that fails, and a login flag
    // alone would not show that the broker still answers.
    auto trades = [&] {
        AccInfo account;
        CComPtr<ITSRequest> request;
        CComPtr<ITSResult> result;
        return trading.service->GetAccount(0, account) && GxPRequest_QueryTrade(trading.service, &request)
            && request->SetAccountInfo(account) >= 0 && request->Call() >= 0
            && world.app.PumpUntil([&] { return request->GetResult(&result) != 0; }, Patience)
            && result->GetResultCode() == GXP_OK;
    };
    // Two ways to disturb a login that is under way: another user id leaves, or the request is
    // cancelled once the broker has it. The count is captured when the lambda is made, so only a
    // login that arrives later counts.
    const std::function<void()> ends[] = {
        [] { manager().LogOutUID(service().TSID(), "K200000002"); }, // by the broker, say
        [&] {
            auto hasArrived = [&, before = CountLogins()] { return CountLogins() > before; };
            world.app.PumpUntil(hasArrived, Patience);
            manager().GetRequestTracker().Abort(CRequestTracker::Cancelled);
        },
    };
    AddSecondUser();
    for (auto& end : ends) {
        Receiver window;
        window.onNotify = [&](UINT, int, LPARAM) {
            end();
            trading.broker.ClearFaults();
        };
        // LoginTradeService handles messages while it waits. The message posted before it is
        // therefore delivered in the middle of the login, which the slow answer holds open, and
        // runs the ending there. The fault is cleared right after, so that the query below is
        // answered.
        window.PostMessage(WM_USER);
        trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eLogin" });
        GXP_LOGIN_INFO futures { .kind = GXP_LOGIN_FUTURES, .account = TestTrading::User, .password = "demo0001" };
        EXPECT_FALSE(manager().LoginTradeService(service().TSID(), futures));
        // Waits for either outcome, so a lost login ends the wait early; the line below then tells
        // which one it was.
        world.app.PumpUntil([&] { return !service().IsLoggedIn(TestTrading::User) || trades(); }, Patience);
        EXPECT_TRUE(service().IsLoggedIn(TestTrading::User) && trades());
    }
}

TEST_F(Accounts, HaveTheirHoldingsShownUntilTheySignOut)
{
    auto* lists = GetSymbolHub()->GetSymbolListMgr();
    auto areKnown = [&](bool isKnown) {
        return world.app.PumpUntil([&] { return (lists->GetQOSymbolListCount(ListHolding) > 0) == isKnown; }, Patience);
    };
    CListID id(ListHolding, CString("1") + TestTrading::StockAccount);
    auto hasCome = [](auto& account) {
        // Without a buffer the call only tells whether there is a holding.
        return QOSGetAccountHolding(service().TSID(), account.id, account.kind, nullptr, 0) != 0;
    };
    auto haveAllCome = [&] { return std::ranges::all_of(trading.service->GetAccounts(), hasCome); };
    EXPECT_TRUE(world.app.PumpUntil(haveAllCome, Patience)); // a late one would be known again below
    EXPECT_TRUE(areKnown(true));
    // The overrides do nothing; the test needs the bridge only for GetTradeHoldings.
    struct : CTerminalBridge {
        CWnd* GetBridgeWnd() override { return nullptr; }
        void FireEvent(const CString&, const std::vector<CString>&) override { }
    } page;
    auto isHeld = [&](const char* symbol) {
        CString held;
        page.GetTradeHoldings("", held);
        return held.Find(symbol) >= 0;
    };
    for (auto* symbol : { "2330.TW", "0050.TW" }) // of either account, whose lists come one by one
        EXPECT_TRUE(world.app.PumpUntil([&] { return isHeld(symbol); }, Patience)) << symbol;
    // Clearing once may not be enough, as a late answer fills the lists again. PumpUntil repeats
    // the clearing and the check until the count is zero right after it.
    auto areForgotten = [&] { // what the broker tells once more comes back
        QOSClearTSAccount(service().TSID());
        QOSSetTSStatus(service().TSID(), 1);
        return lists->GetQOSymbolListCount(ListHolding) == 0;
    };
    EXPECT_TRUE(world.app.PumpUntil(areForgotten, Patience));
    // The account is made known again without any holdings, so the list below is created for an
    // account that is there but has nothing to show yet.
    QOS_ACCOUNTINFO account { .kind = 1 };
    CopyFixed(account.accountId, TestTrading::StockAccount);
    QOSAddTSAccount(service().TSID(), &account);
    auto shown = GetSymbolHub()->CreateStockList(&id); // as a stored page does before they have come
    ASSERT_TRUE(shown);
    EXPECT_TRUE(shown->IsCurrent());
    // Holdings of the other stock account arrive. They make the lists known again but must not
    // outdate the one that is shown.
    QOSSetAccountHolding(service().TSID(), TestTrading::SecondStockAccount, 1, "2317.TW");
    EXPECT_TRUE(areKnown(true));
    EXPECT_TRUE(shown->IsCurrent());

    manager().LogoutAll();
    EXPECT_TRUE(areKnown(false));
    ASSERT_TRUE(LogIn("K200000002", "demo0002"));
    EXPECT_TRUE(areKnown(true));
    // The list belongs to an account of the user who has signed out, so it may not pass for
    // current under the next one, although that one has holdings too.
    EXPECT_FALSE(shown->IsCurrent());
}

TEST_F(Accounts, ComeAndGoWithoutALogoutOfTheOthers)
{
    Receiver window;
    std::vector<int> states;
    window.onNotify = [&](UINT message, int kind, LPARAM payload) {
        // The payload is read at once and only its state is kept, as nothing here owns it.
        if (message == WM_QOS_NOTIFY && kind == QOS_TradeService)
            states.push_back(reinterpret_cast<const QosTSState*>(payload)->on);
    };
    // Handles what the login in SetUp has left in the queue before the window is registered, so
    // that it isn't counted below.
    world.app.Pump(); // the login itself
    GetSymbolHub()->AddNotifyWnd(window);
    AddSecondUser();
    manager().LogOutUID(service().TSID(), "K200000002");
    manager().LogoutAll();
    EXPECT_TRUE(world.app.PumpUntil([&] { return states.size() == 3; }, Patience));
    // The second user id comes: 1. It goes while the first stays: still 1. Everybody is logged
    // out: 0. A 0 in the middle would tell the windows that all accounts were gone.
    EXPECT_EQ(states, (std::vector { 1, 1, 0 }));
    GetSymbolHub()->RemoveNotifyWnd(window);
}

TEST_F(Accounts, AreTradedWithUntilTheLogoutOnceHidden)
{
    EXPECT_TRUE(RunSettings({ [](CWnd& dialog) {
                                 // Hiding takes effect with the next login. Until then the account
                                 // still counts, so the second user id makes five and its logout
                                 // four, and only the new login drops the hidden one.
                                 Tick(dialog, 1, HiddenColumn);
                                 Press(dialog, IDOK);
                             },
        ok }));
    AddSecondUser(); // his answer to the logout was no
    EXPECT_EQ(AccountCount(), 5u);
    manager().LogOutUID(service().TSID(), "K200000002");
    EXPECT_EQ(AccountCount(), 4u);
    LogInAgain();
    EXPECT_FALSE(DealMgr()->GetTradeService()->FindAccount(TestTrading::SecondStockAccount));
}

TEST_F(Accounts, NoFurtherIdComesBackOnceTheLastIsRemoved)
{
    constexpr const char* Ids[] = { "K200000003", "K200000004" };
    for (auto* uid : Ids)
        service().AddUser(uid, uid);
    for (auto* uid : Ids) {
        service().RemoveUser(uid, TRUE);
        // Saved after each removal: the first save leaves one id in the file, the second none. The
        // empty list has to be written as well, or loading would bring the last id back.
        service().SaveUIDFile();
    }
    service().LoadUIDFile();
    EXPECT_EQ(service().GetUserCount(), 1);
}

TEST_F(Accounts, AFurtherIdIsOfferedAgainUntilItIsRemoved)
{
    constexpr int Delete = 1105;
    AddSecondUser();
    LogInAgain();
    ASSERT_TRUE(service().IsLoggedIn("K200000002"));
    user.OnNext([](CWnd& dialog) { Press(dialog, Delete); });
    user.OnNext([](CWnd& question) { Press(question, IDYES); });
    CIDSetupDlg(service(), nullptr).DoModal();
    // Read before any logout, so the removal must be on the disk as soon as the dialog has ended.
    EXPECT_EQ(ReadWholeFile(StoreFile()).value().find("K200000002"), std::string::npos) << "the program may be killed";
    GXP_LOGIN_INFO futures { .kind = GXP_LOGIN_FUTURES, .account = TestTrading::User, .password = "demo0001" };
    // Another login to the same service may add accounts, but must not bring back the id removed a
    // moment ago.
    ASSERT_TRUE(manager().LoginTradeService(service().TSID(), futures));
    EXPECT_FALSE(service().FindAccount("K200000002"));
    LogInAgain();
    EXPECT_FALSE(service().FindAccount("K200000002"));
}

TEST_F(Accounts, FurtherIdsOutlastAKill)
{
    constexpr int MoveDown = 1104;
    constexpr auto Second = "K200000002", Third = "K200000003";
    auto listAtNextStart = [] {
        // A fresh object given only the main user id stands for the next start: it knows nothing
        // but what is stored. The main id is not in its list, as it has not logged in.
        CTradeSvcAccount next;
        next.UID(TestTrading::User);
        next.LoadUIDFile();
        std::vector<CString> ids;
        for (int i = 0; i < next.GetUserCount(); ++i)
            ids.push_back(next.GetUserAt(i)->GetUID());
        return ids;
    };
    AddSecondUser();
    EXPECT_EQ(listAtNextStart(), std::vector<CString> { Second });
    // Added without a login, just to have two ids to reorder. MoveDown turns Second, Third into
    // Third, Second, and the new order must be stored without a logout.
    service().AddUser(Third, Third);
    user.OnNext([](CWnd& dialog) { Press(dialog, MoveDown); });
    CIDSetupDlg(service(), nullptr).DoModal();
    EXPECT_EQ(listAtNextStart(), (std::vector<CString> { Third, Second }));

    // An old password is stored first, so the check below can only succeed if the login with the
    // right one has written it over. The fresh store reads from the disk and not from memory.
    store.FindUIDItem(Second)->SetPassword("outdated");
    ASSERT_TRUE(store.Save());
    ASSERT_TRUE(manager().SetUIDLogin(service().TSID(), Second, "demo0002", nullptr));
    CAccountMgr next;
    next.Load(GetSettingsFolder() + "\\Data");
    EXPECT_EQ(next.FindUIDItem(Second)->GetPassword(), "demo0002");
}

TEST_F(Accounts, AFurtherIdThatIsRemovedInTheSettingsIsOfferedNoMore)
{
    auto removeThere = [](CWnd& dialog) {
        auto& grid = GridOf(dialog);
        // Row 4 comes after the four accounts of the main user id. The click on its button is
        // given to the grid as a notification, as no mouse is used here.
        auto* row = grid.GetRows()->GetAt(4); // his only one
        QOT_NM_REPORTBUTTON click { { .row = row }, 0 };
        grid.NotifyItem(QOT_NM_REPORT_BUTTON, click);
        Press(dialog, IDOK);
    };
    auto removeAmongUsers = [](CWnd& users) {
        constexpr int Remove = 1102;
        GridOf(users).GetRecords()->GetAt(1)->GetItem(0)->SetChecked(true);
        Press(users, Remove);
        Press(users, IDOK);
    };
    auto openUsers = [](CWnd& dialog) { Press(dialog, Add); };
    // Both ways to remove the id are run in turn: by the button in its row of the settings, and by
    // its check in the list of users. The second has two more windows to answer.
    for (auto& steps : { std::vector<ModalUser::Step> { removeThere, ok }, { openUsers, removeAmongUsers, ok, ok } }) {
        AddSecondUser();
        auto& places = DealMgr()->GetTradeService()->GetPlaces();
        // Marks the bar as turned to the id that is about to go. The mark has to vanish with it,
        // or the bar would wait for a user who is not offered any more.
        places.Set("bar", "client", GetMarkOf("K200000002"));
        EXPECT_TRUE(RunSettings(steps));
        LogInAgain();
        EXPECT_FALSE(service().FindAccount("K200000002"));
        EXPECT_EQ(places.Get("bar", "client"), "") << "no window waits for him";
    }
    EXPECT_TRUE(user.IsDone());
}

TEST_F(Accounts, OfOneNumberAreHiddenOneByOne)
{
    constexpr auto Number = "9800-0000058";
    // This user hides the fixture's member of the same name; no dialog is driven in this test.
    CUIDItem user("K200000002", ""), stored("", "");
    AccInfo account;
    for (int kind : { GX_ACCOUNT_STOCK, GX_ACCOUNT_OVERSEAS }) {
        account.kind = kind;
        user.AddAccount(Number, FALSE, account);
    }
    // Only one of two accounts with the same number is hidden. The state then goes through the
    // stored form and back, so the kind has to be written along with the number.
    EXPECT_TRUE(user.HideAccount(Number, GX_ACCOUNT_OVERSEAS, true));
    XmlDocument document;
    ASSERT_TRUE(document.LoadText(user.Format()));
    stored.Load(document.GetRoot());
    EXPECT_FALSE(stored.IsAccountHidden(Number, GX_ACCOUNT_STOCK));
    EXPECT_TRUE(stored.IsAccountHidden(Number, GX_ACCOUNT_OVERSEAS));
}

TEST_F(Accounts, AreKeptAsideWhenTheirFileCantBeRead)
{
    manager().LogoutAll();
    // A folder takes the place of the file, so it can't be read. The login must move it out of the
    // way, and the name is then free for the file that the logout writes.
    DeleteFile(StoreFile());
    ASSERT_TRUE(CreateFolder(StoreFile()));
    ASSERT_TRUE(LogIn());
    EXPECT_FALSE(PathFileExists(StoreFile()));
    manager().LogoutAll();
    EXPECT_TRUE(ReadWholeFile(StoreFile()));
}

TEST_F(Accounts, AnotherOneLogsInByItsNumber)
{
    user.OnNext([&](CWnd& dialog) {
        Submit(dialog, "17", "demo0001"); // is in already
        trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eLogin" });
        // Cancel is posted before the login starts, so it is handled while that login waits for
        // the slow answer. Sent directly, it would end the dialog before there was anything to
        // cancel.
        dialog.PostMessage(WM_COMMAND, IDCANCEL);
        Submit(dialog, "58", "demo0002");
        trading.broker.ClearFaults();
    });
    // The two ok steps belong to the first dialog, the last step to the second one. The blanks
    // around the number are trimmed before it is padded to 0000058.
    for (auto& step : std::vector<ModalUser::Step> { ok, ok, [](CWnd& dialog) { Submit(dialog, " 58 ", "demo0002"); } })
        user.OnNext(step);
    for (int result : { IDCANCEL, IDOK }) {
        // Checked before each run: the cancelled login must leave no account behind for the second
        // one to meet.
        EXPECT_EQ(AccountCount(), 4u);
        RIRReLoginDlg dialog(nullptr);
        dialog.SetContext(trading.service->GetConfig(), service().TSID());
        EXPECT_EQ(dialog.DoModal(), result);
    }
    EXPECT_TRUE(trading.service->FindAccount("9800-0000058"));
    EXPECT_EQ(GetLoginSetting()->TradePassword(), "demo0001");
}

TEST_F(Accounts, TheOneOfItsKindIsChosenWhereAnotherHasItsNumber)
{
    // A copy of the futures account gets the number of the stock account, so the two can be told
    // apart by their kind alone. A search by number would give the same one for both choices.
    auto namesake = trading.Account(TestTrading::FuturesAccount);
    CopyFixed(namesake.id, TestTrading::StockAccount);
    service().AddAccount(&namesake);
    manager().RefreshAccounts(0);
    for (int kind : { GX_ACCOUNT_STOCK, GX_ACCOUNT_FUTOPT }) {
        AccountChoice choice(service().TSID(), GetOrderBarPlace(nullptr), { kind });
        ASSERT_TRUE(choice.Choose(namesake.id));
        EXPECT_EQ(choice.Get().account->kind, kind);
    }
}

TEST_F(Accounts, TheFuturesPasswordIsKeptOnlyOnRequest)
{
    // The box is ticked but the login is refused, so nothing may be kept. The dialog is given no
    // login id here; Submit writes it, which works on a disabled box too.
    user.OnNext([](CWnd& dialog) {
        dialog.CheckDlgButton(1198, TRUE);
        Submit(dialog, TestTrading::User, "refused");
    });
    user.OnNext(ok);
    CLoginfutureDlg refused(nullptr);
    refused.SetTradeServiceId(service().TSID());
    EXPECT_NE(refused.DoModal(), IDOK);
    EXPECT_EQ(GetLoginSetting()->FuturePassword(), "");

    // First kept, then not: the second run must also remove what the first has stored. A fresh
    // setting is loaded each time, since the running one may still hold the password.
    for (bool isKept : { true, false }) {
        user.OnNext([=](CWnd& dialog) {
            dialog.CheckDlgButton(1198, isKept);
            Submit(dialog, TestTrading::User, "demo0001");
        });
        CLoginfutureDlg dialog(nullptr);
        dialog.SetTradeServiceId(service().TSID());
        EXPECT_EQ(dialog.DoModal(), IDOK);
        TradeLoginSetting stored;
        stored.LoadSave(true);
        EXPECT_EQ(stored.TradeFutOptPass.IsEmpty(), !isKept);
    }
    // The broker demands a new password during the login. The dialog still has the old one in its
    // box, so the setting must get the new one from the account itself.
    trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = GXP_CODE_CHANGE_PASSWORD, .page = "eLogin" });
    user.OnNext([](CWnd& dialog) { Submit(dialog, TestTrading::User, "demo0001"); });
    user.OnNext([](CWnd& dialog) { ChangePassword(dialog, "demo0001", "n3wdemo"); });
    user.OnNext(ok);
    CLoginfutureDlg forced(nullptr);
    forced.SetTradeServiceId(service().TSID());
    EXPECT_EQ(forced.DoModal(), IDOK);
    EXPECT_EQ(GetLoginSetting()->FuturePassword(), "n3wdemo");

    CString headers;
    EXPECT_EQ(BuildEncryptedPwdParam(headers, TestTrading::User, TestTrading::FuturesAccount).value().find("pwd="),
        std::string::npos);
    EXPECT_NE(headers.Find("X-KV-AID: 9801-0000033"), -1);
}

TEST_F(Accounts, AKeptFuturesPasswordIsOfferedToItsOwnerAlone)
{
    auto& setting = *GetLoginSetting();
    setting.Trade.TradeKeepFutOptPass = 1;
    setting.SetAccountText(LoginByFutureAccount, TestTrading::User);
    setting.FuturePassword("demo0001");
    // The main login remembers neither of its entries, so what is offered below rests on the
    // futures entries alone.
    setting.Trade.TradeRemAcc = setting.Trade.TradeRemPID = 0;
    setting.Trade.LoadSave(false);
    setting.ReloadTrade(); // as the next start
    // The password is offered when the login id equals the stored futures account; for the other
    // id the box must be empty.
    for (auto [id, offered] : { std::pair(TestTrading::User, "demo0001"), { "K200000002", "" } }) {
        user.OnNext([=](CWnd& dialog) {
            EXPECT_EQ(TextOf(dialog, SecondBox), offered);
            Press(dialog, IDCANCEL);
        });
        CLoginfutureDlg dialog(nullptr);
        dialog.SetLoginId(id);
        dialog.DoModal();
    }

    constexpr auto Other = "K200000014";
    ASSERT_TRUE(manager().LoginFurtherUID(service().TSID(), Other, "demo0014"));
    user.OnNext([](CWnd& dialog) {
        EXPECT_FALSE(dialog.GetDlgItem(1198)->IsWindowEnabled());
        Submit(dialog, Other, "demo0014");
    });
    CLoginfutureDlg dialog(nullptr);
    dialog.SetLoginId(Other);
    dialog.SetTradeServiceId(service().TSID());
    EXPECT_EQ(dialog.DoModal(), IDOK);
    setting.ReloadTrade();
    EXPECT_EQ(setting.GetAccountText(LoginByFutureAccount), TestTrading::User);
    EXPECT_EQ(setting.FuturePassword(), "demo0001");
}

TEST_F(Accounts, TheBrokersPagesOpenForTheClientOfTheOrderBar)
{
    constexpr auto Other = "K200000002", Account = "9800-0000058";
    AccountChoice bar("", GetOrderBarPlace(nullptr), { GX_ACCOUNT_STOCK });
    EXPECT_STREQ(bar.Get().account->uid, TestTrading::User);
    ASSERT_TRUE(manager().LoginFurtherUID(service().TSID(), Other, "demo0002"));
    EXPECT_EQ(FindClientOf(nullptr), TestTrading::User) << "nobody has turned to him";
    // Logging in alone has not moved the bar; this call turns it to him, and the bar and the
    // client change together.
    SwitchLoginId(service(), Other, nullptr); // also while it is hidden
    EXPECT_STREQ(bar.Get().account->id, Account);
    EXPECT_EQ(FindClientOf(nullptr), Other);

    constexpr auto WithoutAccounts = "K200000005";
    // An id without accounts is the client as long as it is alone. The bar is still turned to the
    // other one, so his login makes him the client and his logout leaves none, although the first
    // id is still in.
    manager().LogoutAll();
    EXPECT_EQ(FindClientOf(nullptr), "");
    ASSERT_TRUE(LogIn(WithoutAccounts, "demo0005"));
    EXPECT_EQ(FindClientOf(nullptr), WithoutAccounts);
    ASSERT_TRUE(manager().LoginFurtherUID(service().TSID(), Other, "demo0002"));
    EXPECT_EQ(FindClientOf(nullptr), Other);
    manager().LogOutUID(service().TSID(), Other);
    EXPECT_EQ(FindClientOf(nullptr), "") << "it waits for him";
}

TEST_F(Accounts, TheProofForTheBrokersPagesIsMadeFromWhatEachAsksFor)
{
    // Undoes the sealing: base64 first, then AES-GCM with the SHA-256 of the configured text as
    // the key. A wrong key or a changed text fails the authentication, and no proof comes out.
    auto open = [](const std::string& sealed) {
        return DecipherAesGcm(
            Sha256(DealMgr()->GetConfigObject().GetText("WebKey").Std()), DecodeBase64(sealed).value())
            .value();
    };
    for (auto [proof, source] : { std::pair(WebProof::UserId, "K200000001"), { WebProof::Password, "demo0001" } }) {
        CString headers;
        // The proof is sealed twice: the whole form, and the pwd field within it. The inner text
        // is the source, a bar and the same time as in the form, so the two times must agree.
        broker::Form form(open(BuildEncryptedPwdParam(headers, TestTrading::User, {}, {}, proof).value()));
        EXPECT_EQ(open(form.Get("pwd")), source + ("|" + form.Get("time")));
    }

    // Sends the proof to the broker's page under a user id that may differ from the one it was
    // made for. Only the password proof with its own id passes; the wrong kind of proof and a
    // foreign id both get 403.
    auto askSite = [&](const char* uid, WebProof proof) {
        CString headers;
        auto body = BuildEncryptedPwdParam(headers, TestTrading::User, {}, {}, proof).value();
        return HttpSession().Send({ .method = "POST",
            .address = trading.broker.Address() + "web/password",
            .headers = { { "X-KV-UID", uid } },
            .body = body });
    };
    EXPECT_EQ(askSite("K200000001", WebProof::Password).status, 200);
    EXPECT_EQ(askSite("K200000001", WebProof::UserId).status, 403);
    EXPECT_EQ(askSite("K200000002", WebProof::Password).status, 403);
}

}
