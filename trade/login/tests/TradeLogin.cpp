/*
 * Plays trade logins, password changes and logouts against a demo broker and checks what they
 * leave in the accounts, the settings and the broker. Login dialogs and boxes are modal, so their
 * answers are queued with user.OnNext and user.AnswerNext before the call that opens them, in the
 * order in which they appear; IsDone at the end shows that the queue was used up. Faults are set
 * at the broker ahead of the request that they are meant for. Much arrives later by messages,
 * hence the waits with PumpUntil. To tell storage from memory, tests empty the settings and load
 * them again.
 */
#include "trade/login/tests/TradeLogin.h"

#include "demo/broker/tests/Client.h"
#include "libs/broker/Reports.h"
#include "platform/ctl/edit.h"
#include "platform/net/cookies.h"
#include "platform/net/http.h"
#include "services/accounts/AccountFilter.h"
#include "services/accounts/TradingDates.h"
#include "services/LoginControl.h"
#include "services/LoginState.h"
#include "services/MgrQos.h"
#include "shell/MenuHandler.h"
#include "shell/tests/PlainFrames.h"
#include "trade/login/IDSetupDlg.h"
#include "trade/login/OryxTrustWeb.h"

namespace {

// The least that COryxTrustWeb needs as its frame manager: no features, and a program that isn't
// about to exit.
class NoFrames : public PlainManager<IFeatureFrameMgr> {
    const CFeatureList& GetFeatures() const override { return m_features; }
    bool IsExiting() const override { return false; }
    void ExitApplication() override { }
    void AnnounceSystemParameters() override { }

    // A member, because GetFeatures returns a reference that must outlive the call.
    CFeatureList m_features;
};

void TypePassword(CWnd& prompt, const char* password)
{
    prompt.SetDlgItemText(1121, password);
    // Sent, not posted: the prompt has dealt with the password when this returns, including a box
    // it may have opened.
    prompt.SendMessage(WM_COMMAND, IDOK);
}

TEST(TradingDates, RollOverAtTheirMomentAndAreThenAskedForSoon)
{
    constexpr std::int64_t Change = 1'767'591'000;
    GXP_TDATE dates { .date = 20260105, .nextDate = 20260106, .lastDate = 20260102, .changeTime = Change };
    // The new date holds from the moment of the change itself: one second before it is still
    // 20260105, at the moment it is 20260106.
    EXPECT_EQ(GetDateInForce(dates, Change - 1), 20260105);
    EXPECT_EQ(GetDateInForce(dates, Change), 20260106);
    EXPECT_EQ(GetSecondsUntilDateCheck(dates, Change - 90), 90);
    // The wait is capped at an hour: 9000 seconds ahead gives 3600, while 90 seconds ahead gives
    // 90.
    EXPECT_EQ(GetSecondsUntilDateCheck(dates, Change - 9000), 3600);
    // At the moment of the change the remaining time is 0, which would mean asking without a
    // pause. The result has to lie between 1 and 59 instead.
    int retry = GetSecondsUntilDateCheck(dates, Change);
    EXPECT_TRUE(retry > 0 && retry < 60);
    // Without a time of change the current date stays in force, as long as the next one is a real
    // date. Month 13 below spoils the whole answer, and the result is 0.
    dates.changeTime = 0;
    EXPECT_EQ(GetDateInForce(dates, Change), 20260105);
    dates.nextDate = 20261301;
    EXPECT_EQ(GetDateInForce(dates, Change), 0);
}

TEST_F(TradeLogin, BringsAccountsDatesHoldingsAndReportsUntilTheLogout)
{
    // Blanks around the id and a lower-case letter must not hinder the login.
    ASSERT_TRUE(LogIn(" k200000001 "));
    EXPECT_EQ(DealMgr()->GetTradeService()->GetAccounts().size(), 4u);
    EXPECT_EQ(CDealMgr::bDelayQuery, 0);
    auto tsid = manager().GetTSID(0);
    QOS_TDATE date;
    EXPECT_TRUE(QOSGetTDate(tsid, GXP_DATE_STOCK, &date) && CTime(date.date).Format("%Y%m%d") == "20260105");
    auto countDateQueries = [&] {
        auto arrivals = trading.broker.Arrivals();
        return std::ranges::count(arrivals, "etdate", &broker::Arrival::page);
    };
    // Taken right before the wake-up, so that the query made by the login itself doesn't count as
    // the answer to it.
    auto asked = countDateQueries();
    manager().WakeDateKeepers(); // somebody has set the machine's clock
    manager().WakeDateKeepers();
    EXPECT_TRUE(world.app.PumpUntil([&] { return countDateQueries() > asked; }, Patience));
    asked = countDateQueries();
    EXPECT_TRUE(world.app.PumpUntil(
        [&] {
            // Posted anew at each turn of the wait, since a single notice may arrive while the
            // earlier question is still open.
            gxp::PostNotice({ .tsid = tsid, .code = GXP_STATE_RECONNECTED }); // once more after the question before
            return countDateQueries() > asked;
        },
        Patience));
    char held[256] = {};
    EXPECT_TRUE(world.app.PumpUntil(
        [&] {
            // One byte less than the buffer has, which was filled with zeros, so the text stays
            // terminated whatever is written.
            QOSGetAccountHolding(tsid, TestTrading::StockAccount, GX_ACCOUNT_STOCK, held, sizeof held - 1);
            return CString(held).Find("2330.TW") >= 0;
        },
        Patience));

    GXP_ORDER order {
        { .account = TestTrading::StockAccount, .symbol = "2330", .side = GXP_SIDE_BUY, .price = 580, .qty = 1000 }
    };
    CComPtr<ITSOrderRequest> request;
    GxPRequest_Orders(trading.service, &request, AUTH_NEWORDER, { order });
    // The call isn't waited for; what counts is the report that comes back to the fixture through
    // the message loop.
    request->Call();
    EXPECT_TRUE(world.app.PumpUntil([&] { return reports == 1; }, Patience));

    GetLoginSetting()->LaunchedBy.token = "his own";
    // This is the user's own logout. It has to clear the token of the program that launched this
    // one, besides accounts, connection and report channels.
    manager().SwitchTradeLogin(0, false, true);
    EXPECT_EQ(GetLoginSetting()->LaunchedBy.token, "");
    EXPECT_EQ(AccountCount(), 0u);
    EXPECT_FALSE(DealMgr()->IsConnected());
    EXPECT_TRUE(GetMgrMsg()->GetChannels().empty());
}

TEST_F(TradeLogin, AFillHasTheHoldingsOfItsAccountAloneAskedFor)
{
    ASSERT_TRUE(LogIn());
    auto count = [&](const char* account) {
        auto arrivals = trading.broker.Arrivals();
        return std::ranges::count_if(
            arrivals, [&](auto& arrival) { return arrival.page == "ertposition" && arrival.account == account; });
    };
    auto waitFor = [&](const char* account, std::ptrdiff_t queries) {
        return world.app.PumpUntil([&] { return count(account) == queries; }, Patience);
    };
    // Both first queries must be in before the fill is announced, or they would be counted as its
    // consequence.
    ASSERT_TRUE(waitFor(TestTrading::StockAccount, 1) && waitFor(TestTrading::SecondStockAccount, 1));
    gxp::PostNotice({ .kind = GXP_NOTIFY_CHANGED,
        .tsid = manager().GetTSID(0),
        .account = TestTrading::SecondStockAccount,
        .accountKind = GX_ACCOUNT_STOCK,
        .hasFill = true });
    // From 1 to 3: the fill causes two queries for its account, and the other account below stays
    // at 1.
    EXPECT_TRUE(waitFor(TestTrading::SecondStockAccount, 3)); // the list may lag behind
    EXPECT_EQ(count(TestTrading::StockAccount), 1);
}

TEST_F(TradeLogin, AsksAgainForTradingDatesThatDidntComeWithIt)
{
    // The first two date queries come back without rows. The login has to succeed all the same,
    // and the dates follow from a later query.
    trading.broker.SetFault({ .kind = broker::FaultKind::NoRows, .page = "etdate", .hits = 2 });
    ASSERT_TRUE(LogIn());
    QOS_TDATE date;
    EXPECT_TRUE(
        world.app.PumpUntil([&] { return QOSGetTDate(manager().GetTSID(0), GXP_DATE_STOCK, &date) != 0; }, Patience));
}

TEST_F(TradeLogin, RemembersOnlyWhatTheUserAsksFor)
{
    // Three ways: the password is kept within one run, kept across a new start, and not kept at
    // all.
    for (auto [keepsPassword, isNewStart] : { std::pair(true, false), { true, true }, { false, false } }) {
        user.OnNext([&](CWnd& dialog) {
            dialog.CheckDlgButton(RememberAccount, 1);
            dialog.CheckDlgButton(RememberPassword, keepsPassword);
            Enter(dialog, "K200000001", "demo0001");
        });
        ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
        manager().LogoutAll();
        EXPECT_EQ(GetLoginSetting()->TradePassword(), "") << "none stays in memory";
        EXPECT_EQ(store.GetUIDCount(), 0);
        // Emptying the settings and loading them stands for a new start, so what the dialog offers
        // afterwards comes from storage.
        if (isNewStart) {
            GetLoginSetting()->Trade = {};
            GetLoginSetting()->Trade.LoadSave(true);
        }
        user.OnNext([&](CWnd& dialog) {
            // The first three and last three characters stay readable and the four between them
            // are hidden: K200000001 becomes K20****001.
            EXPECT_EQ(TextOf(dialog, IDBox), "K20****001");
            if (keepsPassword)
                dialog.SendMessage(WM_COMMAND, IDOK);
        });
        // With a kept password a plain OK logs in. Otherwise nothing is pressed in the dialog, and
        // no login comes about.
        EXPECT_EQ(manager().SwitchTradeLogin(0, true, false), keepsPassword);
        manager().LogoutAll();
    }
}

TEST_F(TradeLogin, AMaskedIdKeepsWhatItHides)
{
    user.OnNext([](CWnd& dialog) {
        Enter(dialog, "K200000002", "wrong");
        EXPECT_EQ(TextOf(dialog, IDBox), "K20****002");
        // Three stars don't fit the mask of four that was shown, so the hidden part can't be
        // filled in and the box is emptied.
        Enter(dialog, "K20***001", "demo0001"); // nobody knows the rest
        EXPECT_EQ(TextOf(dialog, IDBox), "");
        Enter(dialog, "K200000002", "wrong");
        // The mask is the one shown for K200000002 with its last digit changed. The hidden zeros
        // are put back, which gives K200000001.
        Enter(dialog, "K20****001", "demo0001"); // one digit is corrected
    });
    // One box for each of the three attempts that fail; the fourth goes through.
    for (int box = 0; box < 3; ++box)
        user.AnswerNext(IDOK);
    EXPECT_TRUE(manager().SwitchTradeLogin(0, true, false));
    EXPECT_EQ(manager().GetTradeServiceText(0), "K200000001");
}

TEST_F(TradeLogin, WhatIsRememberedStaysWithItsOwner)
{
    // Saves first, unlike a bare reload, so that what memory holds at this point is what the next
    // start would find.
    auto startAnew = [] {
        GetLoginSetting()->Trade.LoadSave(false);
        GetLoginSetting()->Trade = {};
        GetLoginSetting()->Trade.LoadSave(true);
    };
    user.OnNext([](CWnd& dialog) {
        dialog.CheckDlgButton(RememberAccount, 1);
        dialog.CheckDlgButton(RememberPassword, 1);
        Enter(dialog, "K200000001", "demo0001");
    });
    ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
    manager().LogoutAll();
    user.OnNext([](CWnd& dialog) {
        EXPECT_EQ(TextOf(dialog, Password), "demo0001");
        // Start 0 and end 8 select the eight characters of demo0001, so typing replaces them.
        EXPECT_EQ(dialog.SendDlgItemMessage(Password, EM_GETSEL), MAKELONG(0, 8)) << "is typed over";
        // Another id must not be sent with this client's password, so changing the id empties the
        // box and clears the tick.
        dialog.SetDlgItemText(IDBox, "K200000002");
        EXPECT_EQ(TextOf(dialog, Password), "");
        EXPECT_FALSE(dialog.IsDlgButtonChecked(RememberPassword));
        Enter(dialog, "K200000002", "wrong");
    });
    user.AnswerNext(IDOK);
    EXPECT_FALSE(manager().SwitchTradeLogin(0, true, false));
    // The failed attempt under the other id must not have touched what is stored for the first
    // client.
    startAnew();
    user.OnNext([](CWnd& dialog) {
        EXPECT_EQ(TextOf(dialog, IDBox), "K20****001");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(manager().SwitchTradeLogin(0, true, false));

    // A busy server says nothing against a password, a refusal does.
    for (auto [code, isKept] : { std::pair("E999", true), { "E002", true }, { "E001", false } }) {
        manager().LogoutAll();
        // E001 comes last because it drops the password, which the rounds before it still need for
        // their login with a plain OK.
        trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = code, .page = "eLogin" });
        auto* kept = isKept ? "demo0001" : "";
        user.OnNext([=](CWnd& dialog) {
            dialog.SendMessage(WM_COMMAND, IDOK);
            // Read after the refusal, with the dialog still open: the box has to agree with what
            // is going to be stored.
            EXPECT_EQ(TextOf(dialog, Password), kept) << code;
        });
        user.AnswerNext(IDOK);
        EXPECT_FALSE(manager().SwitchTradeLogin(0, true, false));
        startAnew();
        EXPECT_EQ(GetLoginSetting()->TradePassword(), kept) << code;
    }
    EXPECT_TRUE(user.IsDone());
}

TEST_F(TradeLogin, IsOfferedAsWhoeverIsSignedInToTheQuotesHasKeptIt)
{
    constexpr struct {
        const char *quoteUser, *offered, *client, *password;
    } Logins[] = { { "her", "", "K200000001", "demo0001" }, { "him", "", "K200000002", "demo0002" },
        { "her", "demo0001", "K200000001", "demo0001" }, { "him", "demo0002", "K200000002", "demo0002" } };
    // The first two rounds find nothing and store a login for each quote user. The next two show
    // that each is offered his own again, although the other has logged in between.
    for (auto& login : Logins) {
        GetLoginSetting()->UserID(login.quoteUser);
        user.OnNext([&](CWnd& dialog) {
            EXPECT_EQ(TextOf(dialog, Password), login.offered) << login.quoteUser;
            // The id is offered together with the password or not at all.
            EXPECT_EQ(TextOf(dialog, IDBox).IsEmpty(), !*login.offered);
            dialog.CheckDlgButton(RememberAccount, 1);
            dialog.CheckDlgButton(RememberPassword, 1);
            Enter(dialog, login.client, login.password);
        });
        EXPECT_TRUE(manager().SwitchTradeLogin(0, true, false));
        manager().LogoutAll();
    }
}

TEST_F(TradeLogin, RemembersThePasswordThatTheBrokerHasAskedFor)
{
    auto& setting = *GetLoginSetting();
    setting.BranchID("9800");
    setting.Trade.TradeMethod = LoginByStockAccount;
    setting.Trade.TradeKeepPass = 1;
    setting.SetAccountText(LoginByStockAccount, "0000115");
    setting.TradePassword("demo0015");
    user.OnNext([](CWnd& dialog) { ChangePassword(dialog, "demo0015", "n3wdemo"); });
    user.AnswerNext(IDOK);
    // The last argument makes the login use the settings, so no login dialog is queued, just the
    // change that the broker demands and its box.
    EXPECT_TRUE(manager().SwitchTradeLogin(0, true, true));
    manager().LogoutAll();
    // Nothing is queued for this second login, so it has to pass with the new password from the
    // settings.
    EXPECT_TRUE(manager().SwitchTradeLogin(0, true, true));
    EXPECT_EQ(setting.TradePassword(), "n3wdemo");
    EXPECT_TRUE(user.IsDone());
}

TEST_F(TradeLogin, AfterAChangeWithoutAnswerEitherPasswordMayBeTheOldOne)
{
    constexpr auto User = TestTrading::User;
    // After Lost and Busy the broker has made the change without saying so; after Refuse it
    // hasn't. The client sees the same in the three cases: no answer that tells him which password
    // holds.
    struct {
        broker::FaultKind kind;
        bool isDone;
        const char* fresh;
    } cases[] = { { broker::FaultKind::Lost, true, "n3wdemo" }, { broker::FaultKind::Refuse, false, "k7wdemo" },
        { broker::FaultKind::Busy, true, "p5wdemo" } };
    for (auto [kind, isDone, fresh] : cases) {
        // Read from the broker, as the round before has changed it: n3wdemo is the fresh one in
        // the first round and the old one in the second.
        auto old = trading.broker.Password(User);
        ASSERT_TRUE(LogIn(User, old.c_str()));
        trading.broker.SetFault({ .kind = kind, .page = "eChangePwd" });
        user.OnNext([&](CWnd& dialog) {
            ChangePassword(dialog, old.c_str(), fresh);
            EXPECT_EQ(trading.broker.Password(User), isDone ? fresh : old);
            EXPECT_NE(manager().GetLastErrorMsg().Find("無法確認"), -1) << manager().GetLastErrorMsg();
            // With two candidates neither may be used unasked, so the remembered password is empty
            // until one is confirmed.
            EXPECT_EQ(manager().GetPassword(0, User), "") << "neither is sent by itself";
            dialog.SendMessage(WM_COMMAND, IDCANCEL);
        });
        user.AnswerNext(IDOK);
        EXPECT_FALSE(manager().AskForNewPassword(0, User, false));

        // The same old and new password again. This has to succeed whether the first attempt took
        // effect or not, so both are accepted as the old one.
        user.OnNext([&](CWnd& dialog) { ChangePassword(dialog, old.c_str(), fresh); });
        user.AnswerNext(IDOK);
        EXPECT_TRUE(manager().AskForNewPassword(0, User, false));
        EXPECT_EQ(trading.broker.Password(User), fresh);
        EXPECT_EQ(manager().GetPassword(0, User), fresh);
        EXPECT_EQ(trading.service->GetAccounts().front().password, CString(fresh)) << "orders would be refused";
        manager().LogoutAll();
    }
    EXPECT_TRUE(user.IsDone());
}

TEST_F(TradeLogin, ALoginToOneMarketTellsWhichPasswordHoldsInAll)
{
    constexpr auto User = "K200000014"; // whose futures account has a login of its own
    ASSERT_TRUE(LogIn(User, "demo0014"));
    trading.broker.SetFault({ .kind = broker::FaultKind::Lost, .page = "eChangePwd" });
    EXPECT_FALSE(manager().ChangePwd(0, "n3wdemo", "demo0014", User));
    // The change went unanswered, so it is open which password holds.
    EXPECT_EQ(manager().GetPassword(0, User), "");
    // A login to the futures alone with the new password succeeds, which settles the question for
    // the client as a whole.
    GXP_LOGIN_INFO futures { .kind = GXP_LOGIN_FUTURES, .account = User, .password = "n3wdemo" };
    EXPECT_TRUE(manager().LoginTradeService(manager().GetTSID(0), futures));
    EXPECT_EQ(manager().GetPassword(0, User), "n3wdemo");
}

TEST_F(TradeLogin, AChangeOfPasswordLeavesThatOfAMarketWithItsOwn)
{
    constexpr auto User = TestTrading::User;
    ASSERT_TRUE(LogIn(User, "demo0001"));
    // Gives the futures account a password that differs from the common one and puts the account
    // back, so that a change which overwrites it shows.
    auto futures = trading.Account(TestTrading::FuturesAccount);
    CopyFixed(futures.password, "0ffutures");
    GetActiveSvcAccount()->AddAccount(&futures);
    auto expectChange = [&](const char* fresh, const char* old) {
        EXPECT_TRUE(manager().ChangePwd(0, fresh, old, User));
        EXPECT_EQ(trading.Account().password, CString(fresh));
        // The stock account follows the change, while the password of the futures has to stay as
        // it is.
        EXPECT_EQ(trading.Account(TestTrading::FuturesAccount).password, CString("0ffutures"));
    };
    expectChange("n3wdemo", "demo0001");
    // A change without an answer comes between two that are confirmed; the separate password must
    // survive that as well.
    trading.broker.SetFault({ .kind = broker::FaultKind::Lost, .page = "eChangePwd" });
    EXPECT_FALSE(manager().ChangePwd(0, "k7wdemo", "n3wdemo", User));
    expectChange("p5wdemo", "n3wdemo");
}

TEST_F(TradeLogin, WhoseRememberedPasswordWasChangedElsewhereTypesTheNewOneAndStaysSignedIn)
{
    constexpr auto User = TestTrading::User;
    auto order = [&] {
        CComPtr<ITSOrderRequest> request;
        GXP_ORDER stock {
            { .account = TestTrading::StockAccount, .symbol = "2330", .side = GXP_SIDE_BUY, .price = 580, .qty = 1000 }
        };
        GxPRequest_Orders(trading.service, &request, AUTH_NEWORDER, { stock });
        // Wait runs only if the call has succeeded, and the answers are read after both.
        EXPECT_TRUE(request->Call() >= 0 && request->Wait(Patience / 1000));
        return request->GetAnswers().front().outcome;
    };
    user.OnNext([](CWnd& dialog) {
        dialog.CheckDlgButton(RememberPassword, 1);
        Enter(dialog, User, "demo0001");
    });
    ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
    // Both copies are spoiled, the one with the account and the one in the settings, while the
    // login itself goes on. Orders are refused from here on.
    GetActiveSvcAccount()->ReplacePassword(User, { CSecret("demo0001") }, "outdated");
    GetLoginSetting()->ReplaceTradePassword("demo0001", "outdated");
    manager().RefreshAccounts(0);
    // Remembered to show at the end that the password was renewed without a new login of the
    // service.
    int serial = trading.service->GetLoginSerial();

    for (auto [answer, fault] :
        { std::pair(IDCANCEL, ""), { IDOK, "E002" }, { IDOK, "" } }) { // the next order asks again
        EXPECT_EQ(order(), GXP_OUTCOME::Refused);
        // The refused order brings up a notice that isn't modal, so it is looked for instead of
        // being queued with the user.
        ASSERT_TRUE(world.app.PumpUntil([] { return FindUnasked(); }, Patience));
        // Queued before OK is sent below, as the prompt opens inside that call.
        if (answer == IDOK)
            user.OnNext([](CWnd& prompt) { TypePassword(prompt, "demo0001"); });
        if (*fault)
            trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = fault, .page = "eLogin" });
        // The count is compared before and after: the failed attempt with E002 asks one question,
        // cancelling and success ask none.
        int told = world.host.questions;
        FindUnasked()->SendMessage(WM_COMMAND, answer);
        EXPECT_EQ(world.host.questions - told, *fault != 0);
        // After a failure the notice has to stay open, while cancelling or success takes it away.
        EXPECT_EQ(FindUnasked() != nullptr, *fault != 0) << "his stops would fail unseen";
    }
    EXPECT_EQ(order(), GXP_OUTCOME::Accepted);
    EXPECT_EQ(trading.service->GetLoginSerial(), serial) << "touch orders would have ended";
    GetLoginSetting()->Trade = {};
    GetLoginSetting()->Trade.LoadSave(true);
    EXPECT_EQ(GetLoginSetting()->TradePassword(), "demo0001");

    // Opens the notice once more, so that the logout has one to close.
    manager().AskForPasswordInForce(0, User, "demo0001");
    manager().LogoutAll();
    EXPECT_FALSE(FindUnasked()) << "the next client would read it";
    EXPECT_TRUE(user.IsDone());
}

TEST_F(TradeLogin, AnOutdatedPasswordOfFuturesAloneIsRenewedByALoginToThem)
{
    constexpr auto User = "K200000014", Password = "demo0014", Futures = "9801-0000114";
    ASSERT_TRUE(LogIn(User, Password));
    GXP_LOGIN_INFO login { .kind = GXP_LOGIN_FUTURES, .account = User, .password = Password };
    // The futures need a login of their own for this client, so that one password can be outdated
    // while the other holds.
    ASSERT_TRUE(manager().LoginTradeService(manager().GetTSID(0), login));
    auto account = *trading.service->FindAccount(Futures);
    // Spoils the futures password with the account; the same text goes into the settings below, so
    // that memory and storage agree.
    CopyFixed(account.password, "0utdated");
    GetActiveSvcAccount()->AddAccount(&account);
    manager().RefreshAccounts(0);
    auto& setting = *GetLoginSetting();
    setting.Trade.TradeKeepFutOptPass = 1;
    setting.FuturePassword("0utdated");
    setting.Trade.LoadSave(false);
    manager().AskForPasswordInForce(0, User, "0utdated");
    ASSERT_TRUE(FindUnasked());
    user.OnNext([](CWnd& prompt) {
        // The prompt names the market besides the client, as the rest of his accounts need no new
        // password.
        EXPECT_EQ(TextOf(prompt, 1151), "K200000014 期權");
        TypePassword(prompt, Password);
    });
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    EXPECT_EQ(trading.service->FindAccount(Futures)->password, CString(Password));
    // Loading into emptied settings shows that the renewed password was stored, not just put into
    // the account.
    setting.Trade = {};
    setting.Trade.LoadSave(true);
    EXPECT_EQ(setting.FuturePassword(), Password) << "the next login to them would be refused";
    EXPECT_TRUE(PassesAccountFilter(TestTrading::StockAccount)) << "another client's data would stay as it was";
}

TEST_F(TradeLogin, TheNewLoginForExpiredRightsComesAfterItsDialog)
{
    GetMgrQos()->SetConnState(StateLoggedIn);
    auto& states = world.host.states;
    user.OnNext([&](CWnd& dialog) {
        // Asked for while the trade dialog is open. The quotes must stay logged in until the
        // dialog has closed, and the states recorded after Enter show that.
        GetMgrQos()->ReLogin();
        Enter(dialog, "K200000001", "demo0001");
        EXPECT_EQ(states, std::vector<int> { StateLoggedIn });
    });
    ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
    // The logout that starts the new login follows once the dialog is gone, through the message
    // loop.
    EXPECT_TRUE(world.app.PumpUntil([&] { return std::ranges::count(states, StateLoggedOut) > 0; }, Patience));
}

TEST_F(TradeLogin, EndsWithTheQuotesWhereItIsTheOnlyLogin)
{
    ASSERT_TRUE(LogIn());
    GetMgrQos()->SetConnState(StateLoggedIn);
    auto start = world.owner->GetStart();
    // Makes the trade login the way into the program, so a refused login to the quotes has to end
    // trading too.
    start.isTradeLogin = true;
    world.owner->SetStart(start);
    GetMgrQos()->ReLogin(); // is refused: the service of the quotes doesn't know him
    // The notice marks the end of the refused login; the states are settled when it has been
    // given.
    EXPECT_TRUE(world.app.PumpUntil([&] { return !world.host.notices.empty(); }, Patience));
    EXPECT_EQ(manager().TradeConnState(0), CMgrGx2::Idle);
    EXPECT_FALSE(IsLoggedIn());
}

// As after a new login for the quotes that was refused: he may go on trading without them.
TEST_F(TradeLogin, IsNotLeftToTheNextUserOfTheQuotes)
{
    auto signInToQuotes = [&](const char* id) {
        auto& states = world.host.states;
        // Cleared so that a login recorded earlier can't satisfy the wait below.
        states.clear();
        return GetMgrQos()->HandleConn(id, "demo", nullptr, "")
            && world.app.PumpUntil([&] { return std::ranges::count(states, StateLoggedIn) > 0; }, Patience);
    };
    ASSERT_TRUE(signInToQuotes("demo") && LogIn());
    // The same user of the quotes keeps the trade login, and the host hears of it once more. With
    // another user trading ends, and the host hears nothing.
    for (auto [id, state] : { std::pair("demo", CMgrGx2::LoggedIn), { "sales", CMgrGx2::Idle } }) {
        GetMgrQos()->SetConnState(StateLoggedOut);
        int told = world.host.tradeLogins;
        ASSERT_TRUE(signInToQuotes(id));
        EXPECT_EQ(world.host.tradeLogins - told, state == CMgrGx2::LoggedIn) << "the cloud ended with the quotes";
        // A login may have gone on to a higher state, so the value is capped at LoggedIn before it
        // is compared.
        EXPECT_EQ(std::min<int>(manager().TradeConnState(0), CMgrGx2::LoggedIn), state) << id;
    }
}

TEST_F(TradeLogin, ByTheNumberOfAnAccountAtItsOwnBranch)
{
    auto& setting = *GetLoginSetting();
    setting.BranchID("9800");
    // The number is given without its branch, once for stocks and once for futures; the branch
    // comes from the setting above.
    for (auto [kind, account] : { std::pair(LoginByStockAccount, "0000017"), { LoginByFutureAccount, "0000033" } }) {
        setting.Trade.TradeMethod = kind;
        setting.SetAccountText(kind, account);
        setting.TradePassword("demo0001");
        // Logs in from the settings, so no dialog has to be queued.
        EXPECT_TRUE(manager().SwitchTradeLogin(0, true, true)) << account;
        manager().LogoutAll();
    }
}

TEST_F(TradeLogin, OnlySitesOfTheBrokersConfigurationMayKnowIt)
{
    ASSERT_TRUE(LogIn());
    auto broker = CString(trading.broker.Address());
    EXPECT_TRUE(MayKnowLogin(broker + "web/any?a=1"));
    // Each address resembles the broker's in one way: its text stands in the query, the host has
    // another port, a slash is missing, or it stands before an "@", where it is a user name and
    // evil.tw is the host. An empty address is refused too.
    for (auto& other : { "https://evil.tw/?" + broker, CString("http://127.0.0.1:1/"), CString("https:/evil.tw/"),
             broker.Left(broker.GetLength() - 1) + "@evil.tw/", CString() })
        EXPECT_FALSE(MayKnowLogin(other)) << other;
}

TEST_F(TradeLogin, TheTrustSiteForgetsTheClientAtItsEnd)
{
    NoFrames frames;
    COryxTrustWeb trust(frames);
    trust.Init();
    ASSERT_TRUE(LogIn());
    auto site = CString(trading.broker.Address());
    // The site answers with the client's name as long as the cookies sent along belong to a
    // session of his.
    auto greets = [&] {
        return SendHttp({ .address = site + "web/trust", .usesCookies = true }).body.find("示範一號的")
            != std::string::npos;
    };
    SetCookie(site, "JSESSIONID", "of his visit");
    ASSERT_TRUE(trust.QueryTrustToken("K200000001", "demo0001"));
    ASSERT_TRUE(world.app.PumpUntil(greets, Patience));
    // Kept for later, because the logout deletes the cookies here.
    auto ticket = GetCookie(site, "ticketId");
    trust.OnTradeLogout();
    EXPECT_FALSE(greets());
    EXPECT_EQ(GetCookies(site), "");
    // Puts the old ticket back, so the greeting could return if the site still knew it. That it
    // doesn't shows that the session ended there, not just here.
    SetCookie(site, "ticketId", ticket);
    EXPECT_TRUE(world.app.PumpUntil([&] { return !greets(); }, Patience)); // the site, too
    trust.Term();
    // The ticket was put back by hand and would otherwise stay for the tests that follow.
    ClearCookies();
}

TEST_F(TradeLogin, ASilentBrokerCanBeGivenUp)
{
    user.OnNext([&](CWnd& dialog) {
        // Posted before Enter, which doesn't return until the login has ended. The loop that waits
        // for the broker delivers it as a second press, and that one gives up.
        dialog.PostMessage(WM_COMMAND, IDOK); // served while the first press waits
        Enter(dialog, "K200000001", "demo0001");
        EXPECT_NE(TextOf(dialog, Progress).Find("取消登入"), -1);
        Enter(dialog, "K200000002", "demo0002"); // doesn't wait behind it
    });
    // The delay is tied to the first client, so the second is answered at once, provided that his
    // request isn't held up by the one given up.
    trading.broker.SetFault(
        { .kind = broker::FaultKind::Slow, .value = "600000", .page = "eLogin", .account = "K200000001" });
    EXPECT_TRUE(manager().SwitchTradeLogin(0, true, false));
    EXPECT_EQ(AccountCount(), 1u);
}

TEST_F(TradeLogin, EndsWhenTheBrokerOrTheUserSaysSo)
{
    EXPECT_FALSE(LogIn("K200000017", "demo0017"));
    // The host counts questions through the whole test: 1 here, 3 after the refused check and 4
    // after the session expires.
    EXPECT_EQ(world.host.questions, 1); // for the update
    // Stops the test if the count is wrong, since both entries are read by index next.
    ASSERT_EQ(world.host.notices.size(), 2u); // the offer, then the reason
    EXPECT_NE(world.host.notices[0].Find("<Version"), -1);
    EXPECT_NE(world.host.notices[1].Find("請先更新程式"), -1);

    world.host.answer = IDNO; // to the two-stage check
    EXPECT_FALSE(LogIn("K200000008", "demo0008"));
    EXPECT_EQ(world.host.questions, 3) << "he is told why";
    EXPECT_EQ(AccountCount(), 0u);

    ASSERT_TRUE(LogIn());
    // The broker ends the session, and the call after it makes the client notice: it is told, and
    // the trade login falls back to Idle.
    trading.broker.SetFault({ broker::FaultKind::Expire });
    manager().NotifyTradeService("", GX_ACCOUNT_STOCK);
    EXPECT_TRUE(world.app.PumpUntil([&] { return world.host.questions == 4; }, Patience));
    EXPECT_EQ(manager().TradeConnState(0), CMgrGx2::Idle);
}

TEST_F(TradeLogin, TheReportsStandAgainWhenTheOneWhoLacksThemHasLeft)
{
    constexpr auto Further = "K200000002";
    ASSERT_TRUE(LogIn());
    ASSERT_TRUE(manager().LoginFurtherUID(manager().GetTSID(0), Further, "demo0002"));
    auto doStand = [] { return GetMgrMsg()->GetChannels().begin()->second.connected != 0; };
    ASSERT_TRUE(world.app.PumpUntil(doStand, Patience));
    // A login of the same client from another place ends his session here, and with it his share
    // in the reports.
    broker::Client(trading.broker).LogIn(Further); // elsewhere
    EXPECT_TRUE(world.app.PumpUntil([&] { return !GetActiveSvcAccount()->IsLoggedIn(Further); }, Patience));
    // Once he is out, the channel for the client who remains has to be connected again.
    EXPECT_TRUE(world.app.PumpUntil(doStand, Patience));
}

TEST_F(TradeLogin, TheEndOfAFurtherClientNamesWhatTheUserHasNotReadOfHisOrders)
{
    ASSERT_TRUE(LogIn());
    ASSERT_TRUE(manager().LoginFurtherUID(manager().GetTSID(0), "K200000002", "demo0002"));
    // One order for the main client and one for the further client, both of which fail without the
    // user having read of it.
    for (auto* account : { TestTrading::StockAccount, "9800-0000058" }) {
        COrder order; // that can't leave
        order.SetAccount(trading.Account(account));
        order.symbolName = account;
        COrderArray list;
        list.Add(&order);
        DealMgr()->SendSpecialOrder(list, nullptr, nullptr);
    }
    gxp::PostNotice({ .tsid = manager().GetTSID(0), .uid = "K200000002", .code = GXP_STATE_SESSIONENDED });
    EXPECT_TRUE(world.app.PumpUntil([&] { return !world.host.notices.empty(); }, Patience));
    auto told = world.host.notices.back();
    // Only the account of the client whose session ended is named; the other's order is none of
    // this notice's business.
    EXPECT_TRUE(told.Find("9800-0000058") > 0 && told.Find(TestTrading::StockAccount) < 0) << told;
}

TEST_F(TradeLogin, EndsWithALogoutThatComesWhileABoxIsOpen)
{
    ASSERT_TRUE(LogIn());
    // Two remembered ids whose password is wrong: the login of the main client tries them and
    // opens a box, during which the logout can come.
    for (auto* further : { "K200000002", "K200000004" })
        store.AddUIDItem(further, "outdated");
    manager().LogoutAll();
    user.OnNext([](CWnd& dialog) {
        Enter(dialog, "K200000001", "demo0001");
        // Enter returns after the box below has been handled. The dialog must be ready for a new
        // login instead of taking the one cut short as done.
        EXPECT_EQ(TextOf(dialog, IDOK), "登入");
        // Posted, so that this handler is finished before the dialog closes.
        dialog.PostMessage(WM_COMMAND, IDCANCEL);
    });
    user.OnNext([](CWnd& box) {
        manager().LogoutAll(); // with the quotes, whose login was taken over
        box.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_FALSE(manager().SwitchTradeLogin(0, true, false));
    EXPECT_EQ(manager().TradeConnState(0), CMgrGx2::Idle);
    EXPECT_TRUE(user.IsDone());
}

TEST_F(TradeLogin, AFurtherIdThatWasNotReachedIsKeptWithItsPassword)
{
    constexpr auto Further = "K200000002";
    ASSERT_TRUE(LogIn());
    ASSERT_TRUE(manager().LoginFurtherUID(manager().GetTSID(0), Further, "demo0002"));
    manager().LogoutAll();
    // With hits at -1 the fault lasts until ClearFaults, and it is limited to the further client,
    // so the main one gets in.
    trading.broker.SetFault(
        { .kind = broker::FaultKind::Status, .value = "503", .page = "eLogin", .account = Further, .hits = -1 });
    user.OnNext([](CWnd& dialog) { Enter(dialog, "K200000001", "demo0001"); });
    user.AnswerNext(IDOK); // it reads why
    ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
    EXPECT_FALSE(GetActiveSvcAccount()->IsLoggedIn(Further));
    trading.broker.ClearFaults();

    user.AnswerNext(IDOK); // to the login, which needs no password
    user.AnswerNext(IDOK);
    // The password that was kept is enough here: two boxes are confirmed and no prompt is queued.
    SwitchLoginId(*GetActiveSvcAccount(), Further, nullptr);
    EXPECT_TRUE(GetActiveSvcAccount()->IsLoggedIn(Further));

    manager().LogOutUID(manager().GetTSID(0), Further);
    // Now the kept password is wrong, so a prompt comes between the two boxes, and what is typed
    // there has to replace the kept one.
    store.FindUIDItem(Further)->SetPassword("outdated");
    user.AnswerNext(IDOK);
    user.OnNext([](CWnd& prompt) {
        prompt.SetDlgItemText(1121, "demo0002");
        prompt.SendMessage(WM_COMMAND, IDOK);
    });
    user.AnswerNext(IDOK);
    SwitchLoginId(*GetActiveSvcAccount(), Further, nullptr);
    EXPECT_EQ(store.FindUIDItem(Further)->GetPassword(), "demo0002");
    EXPECT_TRUE(user.IsDone());
}

TEST_F(TradeLogin, AFurtherIdWithoutAccountsHasItsOwnPassword)
{
    ASSERT_TRUE(LogIn());
    ASSERT_TRUE(manager().LoginFurtherUID(manager().GetTSID(0), "K200000005", "demo0005"));
    // With no accounts to read it from, the password has to be kept with the id itself.
    EXPECT_EQ(manager().GetPassword(0, "K200000005"), "demo0005");
}

TEST_F(TradeLogin, OnlyAWrongPasswordDropsAFurtherId)
{
    constexpr auto Further = "K200000002";
    ASSERT_TRUE(LogIn());
    ASSERT_TRUE(manager().LoginFurtherUID(manager().GetTSID(0), Further, "demo0002"));
    // A default account of the further client, to see that it goes when he is dropped and stays
    // when he is kept.
    store.SetDefAccount("S", TestTrading::SecondStockAccount);
    // An error of the server and E002 leave the id in place, E001 removes it. That case comes last
    // because the others need the id.
    for (auto [code, isKept] : { std::pair("E999", true), { "E002", true }, { "E001", false } }) {
        manager().LogoutAll();
        trading.broker.SetFault(
            { .kind = broker::FaultKind::Error, .value = code, .page = "eLogin", .account = Further });
        user.OnNext([](CWnd& dialog) { Enter(dialog, "K200000001", "demo0001"); });
        user.AnswerNext(IDOK); // it reads why
        // The main login succeeds in each round, whatever becomes of the further one.
        ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
        EXPECT_EQ(store.FindUIDItem(Further) != nullptr, isKept) << code;
        EXPECT_EQ(store.GetDefAccount("S"), isKept ? TestTrading::SecondStockAccount : "") << code;
    }
    EXPECT_TRUE(user.IsDone());
}

TEST_F(TradeLogin, AFurtherIdThatIsAnsweredAfterTheLogoutStaysOut)
{
    ASSERT_TRUE(LogIn());
    Receiver window;
    window.onNotify = [&](UINT, int, LPARAM) {
        // A question stands open when the answer comes.
        trading.broker.ClearFaults();
        // With the fault gone the answer can arrive, but it is held up behind this handler. The
        // logout then comes first, and the answer must not bring the client back.
        EXPECT_TRUE(world.app.PumpUntil([] { return !manager().GetRequestTracker().IsWaiting(); }, Patience));
        manager().LogoutAll();
    };
    // Posted ahead of the login, so that the handler runs inside the loop in which LoginFurtherUID
    // waits for the slow broker.
    window.PostMessage(WM_USER);
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eLogin" });
    EXPECT_FALSE(manager().LoginFurtherUID(manager().GetTSID(0), "K200000002", "demo0002"));
    EXPECT_EQ(GetActiveSvcAccount()->GetUserCount(), 0);
    EXPECT_EQ(AccountCount(), 0u);
}

TEST_F(TradeLogin, FurtherIdsComeBackWithTheMainOne)
{
    ASSERT_TRUE(LogIn());
    ASSERT_TRUE(manager().LoginFurtherUID(manager().GetTSID(0), "K200000002", "demo0002"));
    store.AddUIDItem("K200000004", "outdated");
    // Hides the second account of the main client; it is expected to be missing after the next
    // login.
    store.FindUIDItem("k200000001")->GetAccount(1)->isHidden = TRUE;
    // An empty entry and characters that have a meaning in XML, to see that the order of accounts
    // survives the file.
    store.SetAccountSort("9800-0000058,,<&'>");
    manager().LogoutAll();
    auto path = Services().GetConfig()->GetUserRootFolder() + "\\K200000001-AccountMgr.xml";
    auto file = ReadWholeFile(path).value();
    // demo000 is the common beginning of the passwords in use here, so one search covers them.
    EXPECT_EQ(file.find("demo000"), file.npos);

    user.OnNext([](CWnd& dialog) { Enter(dialog, "K200000001", "demo0001"); });
    user.AnswerNext(IDOK); // the one with the outdated password is dropped
    ASSERT_TRUE(manager().SwitchTradeLogin(0, true, false));
    EXPECT_TRUE(user.IsDone());
    // The main client and one further id remain; the third was dropped for its password.
    EXPECT_EQ(store.GetUIDCount(), 2);
    EXPECT_EQ(AccountCount(), 4u);
    EXPECT_FALSE(trading.service->FindAccount(TestTrading::SecondStockAccount));
    // The first place in the sort order is kept, although the account belongs to the further
    // client.
    EXPECT_STREQ(DealMgr()->GetTradeService()->GetAccounts().front().id, "9800-0000058");
    EXPECT_NE(
        GetActiveSvcAccount()->BuildWebHeaders("K200000001", "", "2330").Find("X-KV-UID: K200000001\r\nX-KV-AUTHKEY: "),
        -1);

    // A file that somebody has edited logs nobody in, and doesn't become trusted by being read.
    manager().LogoutAll();
    // Changes one character and keeps the length, so the file stays well-formed and only its check
    // value no longer fits.
    WriteWholeFile(path, file.replace(file.find("USE='1'"), 7, "USE='0'"));
    // The second round shows that reading and logging out in the first hasn't given the edited
    // file a check value that fits.
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(manager().HandleConnUID(manager().GetTSID(0), "K200000001", "demo0001"));
        EXPECT_EQ(store.GetCheckError(), int(CAccountMgr::WrongCheckValue));
        EXPECT_EQ(GetActiveSvcAccount()->GetUserCount(), 2); // remembered, but logged out
        EXPECT_FALSE(GetActiveSvcAccount()->IsLoggedIn("K200000002"));
        // The first round changes the password to n3wdemo, the second changes it back, which works
        // although this client isn't logged in.
        EXPECT_TRUE(
            manager().ChangePwd(0, round ? "demo0002" : "n3wdemo", round ? "n3wdemo" : "demo0002", "K200000002"));
        manager().LogoutAll();
    }
}

}
