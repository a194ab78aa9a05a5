/*
 * Tests which client's account a place in the order windows shows, and when an order leaves for it
 * unasked, as clients log in and out, the program restarts, and accounts are chosen, looked at or
 * ticked as default. An AccountChoice names a place such as "bar" and the kinds of account it
 * takes; what was chosen is kept behind DealMgr(), so two choices built for one place give one
 * answer. Accounts plays the account manager, Mornings adds a store that outlives a restart, and
 * Turns works a real order bar. A change to the service's logins or accounts reaches the places
 * through UpdateAccount, which has to follow it. The table tests clear the remembered places
 * between cases where these would mix.
 */
#include "libs/orders/AccountChoice.h"

#include "libs/broker/GxObj.h"
#include "libs/files/RegConfig.h"
#include "libs/orders/forms/OrderForm.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/tests/Desk.h"
#include "libs/orders/TradeUtility.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/win/hand.h"

namespace {

// Two client ids besides TestTrading::User: the first has a stock account and none for futures,
// the second the reverse. Tests use them to see what a place shows when its client has nothing of
// the wanted kind.
constexpr auto StocksOnly = "K200000002", FuturesOnly = "K200000004";
constexpr auto HisStocks = "9800-0000058"; // of the first

// The fixture is itself the account manager that DealMgr() asks for defaults, so a test ticks an
// account by writing to the map below.
struct Accounts : Desk, IAccountMgr {
    Accounts() { DealMgr()->SetAccMgrIF(this); }

    // ASSERT_TRUE leaves only this helper when it fails, not the test that called it, so the test
    // runs on without the client.
    void SignIn(const char* client)
    {
        ASSERT_TRUE(trading.SignIn(client));
        DealMgr()->UpdateAccount();
    }
    // Only the session ends here. What the places remember of the client stays, unless a test also
    // calls ForgetAfterLogout.
    void SignOut(const char* client)
    {
        GxPLogout(trading.service, client);
        DealMgr()->UpdateAccount();
    }
    // The place is the window itself, with no window that it was opened from. The choice is built
    // anew at each call, which loses nothing, as what was chosen is kept under the place and not
    // in this object.
    static AccountChoice At(const char* window, int kind = GX_ACCOUNT_STOCK, TradePlace::Part part = TradePlace::Form)
    {
        return { "", TradePlace(window).As(part), { kind } };
    }
    // The third argument of TradePlace names the main window from which this one was opened. Until
    // somebody is chosen in the window itself, it goes by that one.
    static AccountChoice FromBar(
        const char* window, int kind = GX_ACCOUNT_STOCK, TradePlace::Part part = TradePlace::Form)
    {
        return { "", TradePlace(window, {}, "bar").As(part), { kind } };
    }
    // Tells three answers apart in one string: "all" for a filter on all accounts, an id for one
    // account, and the empty string when the place shows nobody, as when it waits for a client who
    // is logged out.
    static CString Shown(const AccountChoice& choice)
    {
        auto shown = choice.Get();
        return shown.what == AccountChoice::Chosen::All ? "all" : shown.account ? shown.account->id : "";
    }

    // A kind that no test has set gets an empty string from operator[], which stands for no ticked
    // account.
    CString GetDefAccount(const CString& kind) override { return defaults[kind]; }
    void GetUIDList(CStringArray* ids) override { ids->Copy(known); }
    void GetAccountSort(CStringArray*) override { }

    // By kind of account. The tests use the key "S", for stock accounts.
    std::map<CString, CString> defaults;
    CStringArray known;
};

// Each test is a row of mornings: Restart ends one run of the program and begins the next on the
// same store, so only what was written there is found again.
struct Mornings : Accounts {
    Mornings()
    {
        // The folder must be set before Init, so that the store writes to the private folder of
        // this test. The member initializer has created that folder by now.
        SetRegistryFolder(folder);
        store.Init(HKEY_CURRENT_USER, "Software\\Test");
        Restart();
    }
    // Term comes first, while the store and its folder still exist, since DealMgr() was given a
    // pointer to the store. The members are destroyed only after this body.
    ~Mornings() override
    {
        DealMgr()->Term();
        SetRegistryFolder("");
        DeleteFolder(folder);
    }

    // Term drops what was kept for one run. The store and the account manager are handed over
    // again before Init, so that they are in place when the new run begins. The logins of the
    // trading service outlast this, so a test that wants somebody gone signs him out first.
    void Restart()
    {
        DealMgr()->Term();
        DealMgr()->SetPlaceStore(&store);
        DealMgr()->SetAccMgrIF(this);
        DealMgr()->Init(nullptr);
    }
    // Takes one account out of the service's list while its client stays logged in, unlike
    // SignOut, which ends the client's session.
    void Hide(const char* account)
    {
        auto accounts = trading.service->GetAccounts();
        std::erase_if(accounts, [=](auto& one) { return CString(account) == one.id; });
        trading.service->SetAccounts(accounts);
        DealMgr()->UpdateAccount();
    }
    static AccountChoice In(const char* place) { return At(place); }

    // Sets the bar up at the place "bar" and returns the page on which it opened, which is what
    // the tests of remembered pages compare.
    int Open(CTradeBar& bar)
    {
        CTradeUtility::SetupTradeBar("", &bar, &window, { "bar" }, CTradeBar::InPane, TRUE);
        return bar.GetTrade();
    }
    // Calls the handler of the control directly, as a click on that value would. The cast to a
    // reference throws if the control is not a choice box, so a wrong id fails at once.
    static void Choose(CTradeBar& bar, UINT id, int value)
    {
        dynamic_cast<CChoiceBox&>(*bar.GetTopWindow()->GetDlgItem(static_cast<int>(id))).onChoice(value);
    }

    // Declared before the store, so it is made first and destroyed last.
    CString folder = CreatePrivateFolder();
    CRegConfig store;
};

}

TEST_F(Accounts, StayWithTheClientWhoWasChosenThere)
{
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(At("untouched")), TestTrading::StockAccount);
    ASSERT_TRUE(At("bar").Choose(HisStocks));
    SignOut(StocksOnly);
    ASSERT_TRUE(At("elsewhere").Choose(TestTrading::SecondStockAccount));
    // The bar waits for its client. It does not fall back on TestTrading::User, who is still
    // logged in, and an account of somebody who is logged out can't be chosen either.
    EXPECT_EQ(Shown(At("bar")), "");
    EXPECT_FALSE(At("bar").Choose(HisStocks));
    // Now everybody is logged out. That alone doesn't free the bar: when the same user comes back,
    // it still waits for the other client.
    SignOut(TestTrading::User);
    SignIn(TestTrading::User);
    EXPECT_EQ(Shown(At("bar")), "");
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(At("bar")), HisStocks);
    EXPECT_EQ(Shown(At("untouched")), TestTrading::StockAccount);

    auto filter = At("filter", GX_ACCOUNT_STOCK, TradePlace::Filter);
    ASSERT_TRUE(filter.Choose(HisStocks));
    EXPECT_EQ(Shown(filter), HisStocks);
    filter.ChooseAll();
    EXPECT_EQ(Shown(filter), "all");
    // Again everybody leaves, but this time a user comes who was not there before. The bar then
    // shows his account instead of waiting for those who left.
    SignOut(TestTrading::User);
    SignOut(StocksOnly);
    SignIn(TestTrading::SigningUser);
    EXPECT_EQ(Shown(At("bar")), TestTrading::SigningAccount) << "of the next user";
}

TEST_F(Accounts, StayThoughAnotherOfThoseWhoTradeTogetherComesBackFirst)
{
    SignIn(StocksOnly);
    // Nobody is chosen in this bar; it has only shown the first client's account. That is enough
    // for it to wait for him below, when the other client logs in first.
    EXPECT_EQ(Shown(At("bar")), TestTrading::StockAccount);
    ASSERT_TRUE(At("his bar").Choose(HisStocks));
    for (auto* client : { TestTrading::User, StocksOnly })
        SignOut(client);
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(At("bar")), "");
    EXPECT_EQ(Shown(At("his bar")), HisStocks);
    SignIn(TestTrading::User);
    EXPECT_EQ(Shown(At("bar")), TestTrading::StockAccount);
}

TEST_F(Accounts, OfAnotherMarketAreTheSameClients)
{
    SignIn(StocksOnly);
    SignIn(FuturesOnly);
    // A choice of one kind picks the client for the other kinds too: the second stock account
    // brings his futures account with it.
    ASSERT_TRUE(At("bar").Choose(TestTrading::SecondStockAccount));
    EXPECT_EQ(Shown(At("bar", GX_ACCOUNT_FUTOPT)), TestTrading::FuturesAccount);
    ASSERT_TRUE(At("bar").Choose(HisStocks));
    // The chosen client has no futures account, so the place shows nobody there rather than the
    // futures account of another client.
    EXPECT_EQ(Shown(At("bar", GX_ACCOUNT_FUTOPT)), "");
    ASSERT_TRUE(At("bar", GX_ACCOUNT_FUTOPT).Choose(TestTrading::FuturesAccount));
    EXPECT_EQ(Shown(At("bar")), TestTrading::SecondStockAccount) << "the one that he had";
    AccountChoice page("", { "page", "bar" }, { 0, GX_ACCOUNT_STOCK }); // also for those without a kind
    EXPECT_EQ(Shown(page), TestTrading::SecondStockAccount);
}

TEST_F(Accounts, OfTwoClientsMayHaveOneNumber)
{
    SignIn(StocksOnly);
    // Builds a second account with the same number, but of another client and another kind, and
    // puts it first in the list. A search by number alone would find the wrong one.
    auto accounts = trading.service->GetAccounts();
    auto twin = *std::ranges::find_if(accounts, [](auto& one) { return CString(HisStocks) == one.id; });
    strcpy(twin.uid, TestTrading::User);
    twin.kind = GX_ACCOUNT_FUTOPT;
    accounts.insert(accounts.begin(), twin);
    trading.service->SetAccounts(accounts);
    DealMgr()->UpdateAccount();
    ASSERT_TRUE(At("bar").Choose(HisStocks));
    EXPECT_EQ(Shown(At("bar")), HisStocks);

    GXP_NOTIFY notice { .account = HisStocks, .accountKind = GX_ACCOUNT_FUTOPT };
    notice.accepted.emplace_back().deal = GX_DEAL_FUTURES;
    // SendMessage returns only when the hub has handled the notice, so the address of a local
    // variable will do.
    GetTradeHub()->SendMessage(WM_TRADESESSION, 0, reinterpret_cast<LPARAM>(&notice));
    auto count = [] {
        return DealMgr()->GetTradeCenter()->GetQueryData(GX_DEAL_FUTURES, CTradeCenter::Orders, "", HisStocks).size();
    };
    EXPECT_EQ(count(), 1u);
    // The twin was inserted at the front, so this removes it and leaves the stock account with
    // that number. The futures order must go with the twin, though its number is still in the
    // list.
    accounts.erase(accounts.begin()); // one of them leaves
    trading.service->SetAccounts(accounts);
    DealMgr()->UpdateAccount();
    EXPECT_EQ(count(), 0u);
}

TEST_F(Accounts, OfAWindowOfItsOwnAreThoseThatWereChosenInItElseThoseOfItsMainWindow)
{
    SignIn(StocksOnly);
    const CString own = TestTrading::StockAccount, second = TestTrading::SecondStockAccount, his = HisStocks;
    // The first three texts set a case up, an empty one meaning that this step is left out. The
    // others are what is shown: by the ordinary window, by the one-click window, and by both when
    // they are opened again.
    struct {
        const char* way;
        CString inBar, inIt, ticked;
        CString opened, withOneClick, reopened; // once the bar has turned to the second account
    } cases[] = {
        { "nobody was chosen", "", "", "", own, "", second },
        { "in the bar", his, "", "", his, his, second },
        { "in it", own, his, "", his, his, his },
        { "by a tick", "", "", his, his, his, second },
    };
    for (auto& [way, inBar, inIt, ticked, opened, withOneClick, reopened] : cases) {
        SCOPED_TRACE(way);
        // The predicate accepts every place, so nothing chosen in the case before is left.
        DealMgr()->GetLogins().GetPlaces().Forget([](auto&) { return true; });
        defaults["S"] = ticked;
        if (!inBar.IsEmpty())
            ASSERT_TRUE(At("bar").Choose(inBar));
        // Two windows opened from the bar, one of them for orders with one click. That one shows
        // nobody unless somebody was really chosen or ticked, as the first case has it.
        AccountChoice windows[] = { FromBar("mini"), FromBar("ladder", GX_ACCOUNT_STOCK, TradePlace::OneClickForm) };
        for (auto& window : windows) {
            if (!inIt.IsEmpty())
                ASSERT_TRUE(window.Choose(inIt));
            window.Open();
        }
        EXPECT_EQ(std::pair(Shown(windows[0]), Shown(windows[1])), std::pair(opened, withOneClick));
        // An open window keeps its account when the bar turns. In the first case the mini window
        // stays on the first account, while the one-click window, which showed nobody, takes the
        // second.
        ASSERT_TRUE(At("bar").Choose(second));
        EXPECT_EQ(std::pair(Shown(windows[0]), Shown(windows[1])),
            std::pair(opened, withOneClick.IsEmpty() ? second : withOneClick));
        // Opened anew, a window follows the bar again unless somebody was chosen in it: only the
        // case "in it" keeps his account, the others show the second.
        for (auto& window : windows) {
            window.Open();
            EXPECT_EQ(Shown(window), reopened);
        }
    }
    defaults.clear();
    ASSERT_TRUE(At("bar").Choose(his));
    EXPECT_EQ(Shown(FromBar("another", GX_ACCOUNT_FUTOPT)), "") << "the client of the bar has none";
    SignOut(StocksOnly);
    EXPECT_EQ(Shown(FromBar("another")), "") << "a logout is no choice";
}

// For which accounts an order that is entered leaves unasked, in a main window and in one that was opened from it.
TEST_F(Accounts, AreOrderedForUnaskedOnlyWhereTheyWereChosenOrOrderedForLastOrStandAlone)
{
    // The last one is the futures account of the client FuturesOnly. It is expected only at the
    // end, when TestTrading::User is gone.
    const CString own = TestTrading::StockAccount, second = TestTrading::SecondStockAccount,
                  futures = TestTrading::FuturesAccount, his = HisStocks, others = "9801-0000074";
    // Each account is asked about with its own kind, so the result can hold one for stocks and one
    // for futures, in the order in which the logins list them. Overseas accounts are left out of
    // the comparison.
    auto listUnasked = [](const TradePlace& place) {
        std::vector<CString> unasked;
        for (auto& account : DealMgr()->GetLogins().GetAccounts()) {
            if (account.kind != GX_ACCOUNT_OVERSEAS && !AccountChoice("", place, { account.kind }).AsksFor(account.id))
                unasked.emplace_back(account.id);
        }
        return unasked;
    };
    // All three stand for the same main window or one opened from it. A choice in its list counts
    // as a look only: the list turns, but orders for that client are still asked about.
    auto bar = At("bar"), mini = FromBar("mini"), list = At("bar", GX_ACCOUNT_STOCK, TradePlace::List);
    auto look = [&](auto& account) { EXPECT_TRUE(list.Choose(account)); };
    auto signInOthers = [&] { SignIn(StocksOnly), SignIn(FuturesOnly); };
    // The map must be set before TakeDefault, so that a manager asked for the default already
    // answers with the new account.
    auto tick = [&](auto& account) {
        defaults["S"] = account, AccountChoice::TakeDefault("", TestTrading::User, GX_ACCOUNT_STOCK);
    };
    // The two lists are the accounts that leave unasked, from the main window and from the one
    // opened from it. A choice holds for the client: after the second account is chosen, his
    // futures account is unasked too, while his first stock account is asked about.
    struct {
        bool isAlone;
        const char* way;
        std::function<void()> turn;
        std::vector<CString> inBar, inMini;
    } cases[] = {
        { true, "nothing", [] {}, { own, futures }, { own, futures } },
        { true, "a look at a second account", [&] { look(second); }, { own, futures }, { futures } },
        { true, "a tick", [&] { tick(second); }, { own, futures }, { futures } },
        { true, "an order in another market after a look",
            [&] { look(second), At("bar", GX_ACCOUNT_FUTOPT).Confirm(TestTrading::User, futures); }, { own, futures },
            { futures } },
        { true, "others sign in", signInOthers, {}, {} },
        { true, "others sign in after an order", [&] { bar.Confirm(TestTrading::User, own), signInOthers(); },
            { own, futures }, { own, futures } },
        { true, "an order once others have signed in",
            [&] { look(second), signInOthers(), At("bar", GX_ACCOUNT_FUTOPT).Confirm(TestTrading::User, futures); },
            { own, futures }, { futures } },
        { false, "nothing", [] {}, {}, {} },
        { false, "a look at his list", [&] { look(his); }, {}, {} },
        { false, "a choice", [&] { bar.Choose(his); }, { his }, { his } },
        { false, "a choice, and a look back", [&] { bar.Choose(his), look(own); }, { his }, {} },
        { false, "a choice of a second account", [&] { bar.Choose(second); }, { second, futures },
            { second, futures } },
        { false, "a choice by id", [&] { bar.ChooseClient(StocksOnly); }, { his }, { his } },
        { false, "a choice by id of whom a list shows", [&] { look(second), bar.ChooseClient(TestTrading::User); },
            { second, futures }, { second, futures } },
        { false, "an order", [&] { look(his), bar.Confirm(StocksOnly, his); }, { his }, { his } },
        { false, "orders for both",
            [&] { look(his), bar.Confirm(StocksOnly, his), look(own), bar.Confirm(TestTrading::User, own); },
            { own, futures }, { own, futures } },
        { false, "a choice in the other window", [&] { mini.Choose(his); }, {}, { his } },
        { false, "a choice in it of whom both show", [&] { mini.Choose(own); }, {}, { own, futures } },
        { false, "an order in it", [&] { mini.Confirm(StocksOnly, his); }, {}, { his } },
        { false, "an order in it for whom both show", [&] { mini.Confirm(TestTrading::User, own); }, { own, futures },
            { own, futures } },
        { false, "an unasked order in it for whom a list shows",
            [&] { look(his), mini.Choose(his), mini.Confirm(StocksOnly, his); }, {}, { his } },
        { false, "an order in it, while the main window has another client",
            [&] { bar.Choose(his), look(own), mini.Confirm(TestTrading::User, own); }, { his }, { own, futures } },
        { false, "an order for one who is removed, and added again",
            [&] {
                // The client is forgotten while still logged in, then all log out and come back,
                // TestTrading::User first. Without the call to ForgetAfterLogout his order would
                // still count when he returns, and he would be unasked.
                bar.Confirm(StocksOnly, his);
                DealMgr()->GetLogins().GetPlaces().ForgetAfterLogout(StocksOnly);
                for (auto* client : { StocksOnly, FuturesOnly, TestTrading::User })
                    SignOut(client);
                for (auto* client : { TestTrading::User, StocksOnly, FuturesOnly })
                    SignIn(client);
            },
            {}, {} },
        { false, "it opens anew for whom was chosen there", [&] { bar.Choose(own), mini.Choose(his), mini.Open(); },
            { own, futures }, { own, futures } },
        { false, "the main window opens anew for whom was chosen there", [&] { bar.Choose(his), bar.Open(); }, {}, {} },
    };
    for (auto& [isAlone, way, turn, inBar, inMini] : cases) {
        // The others leave before each case, so that those marked as alone start with one client,
        // and the rest log them in anew.
        for (auto* other : { StocksOnly, FuturesOnly })
            SignOut(other);
        if (!isAlone)
            signInOthers();
        DealMgr()->GetLogins().GetPlaces().Forget([](auto&) { return true; });
        // The results are dropped on purpose. Both windows have to have shown their accounts
        // before the turn, as windows on the screen would have.
        for (int kind : { GX_ACCOUNT_STOCK, GX_ACCOUNT_FUTOPT })
            Shown(At("bar", kind)), Shown(FromBar("mini", kind));
        turn();
        EXPECT_EQ(std::pair(listUnasked({ "bar" }), listUnasked({ "mini", {}, "bar" })), std::pair(inBar, inMini))
            << way << (isAlone ? ", alone" : "");
        // The case "a tick" sets a default, which would otherwise reach the cases after it.
        defaults.clear();
    }
    // The last case has left the two others logged in. Each has the only account of its kind, so
    // both are unasked, though the bar was only looked at.
    SignOut(TestTrading::User);
    look(his);
    EXPECT_EQ(listUnasked({ "bar" }), (std::vector { his, others })) << "nobody can mistake the only one in his market";
}

TEST_F(Mornings, FindEachWindowToOrderFromOnTheAccountThatItWasLeftOn)
{
    SignIn(StocksOnly);
    // The mini window shows this client only because the bar does; in the ladder he is chosen.
    // After the restart the ladder keeps him, and the mini window goes with the bar to the second
    // account.
    ASSERT_TRUE(In("bar").Choose(HisStocks));
    EXPECT_EQ(Shown(FromBar("mini")), HisStocks);
    ASSERT_TRUE(FromBar("ladder").Choose(HisStocks));
    ASSERT_TRUE(In("bar").Choose(TestTrading::SecondStockAccount));
    auto& places = DealMgr()->GetLogins().GetPlaces();
    places.Set("mini 2", "shown client", GetMarkOf(StocksOnly), PlaceMemory::EveryRun); // by an earlier program
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::SecondStockAccount);
    EXPECT_EQ(Shown(FromBar("ladder")), HisStocks);
    for (auto* place : { "mini", "mini 2" })
        EXPECT_EQ(Shown(FromBar(place)), TestTrading::SecondStockAccount) << "nobody was chosen there";
    // A file that can't be read counts as empty, and then the search for "ladder" fails. So the
    // checks after it can't pass merely because nothing was stored.
    auto stored = ReadWholeFile(folder + "/user.registry").value_or("");
    EXPECT_NE(stored.find("ladder"), std::string::npos);
    // The beginnings of the account number and of both client ids. The store may hold a mark of a
    // client, as GetMarkOf makes it, but not the number or id itself.
    for (auto* id : { "9800-", "K20000000" })
        EXPECT_EQ(stored.find(id), std::string::npos);

    // The bar's client is logged out before the restart. The windows opened from it show nobody
    // either, even one that was not opened before, since they go by the bar.
    ASSERT_TRUE(In("bar").Choose(HisStocks));
    SignOut(StocksOnly);
    Restart();
    EXPECT_EQ(Shown(In("bar")), "");
    for (auto* place : { "ladder", "opened for the first time" })
        EXPECT_EQ(Shown(FromBar(place)), "") << place;
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(In("bar")), HisStocks);

    ASSERT_TRUE(In("bar").Choose(TestTrading::StockAccount));
    SignOut(TestTrading::User);
    Restart();
    EXPECT_EQ(Shown(In("bar")), "") << "the other one comes first";
    SignIn(TestTrading::User);
    EXPECT_EQ(Shown(In("bar")), TestTrading::StockAccount);

    for (auto* client : { TestTrading::User, StocksOnly })
        SignOut(client);
    SignIn(TestTrading::SigningUser);
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::SigningAccount) << "of the next user";
}

// The frames had them in common before; the first frame takes them over.
TEST_F(Mornings, AfterAnUpdateFindTheWindowsThatFramesHadInCommonAsTheyWereLeft)
{
    // The names without "frame 1/" are those that the frames had in common. The frame's own entry
    // for the order folder wins over the common one; the other two are taken from there.
    SignIn(StocksOnly);
    for (auto* place : { "keyboard bar", "order folder", "ladder 2" })
        ASSERT_TRUE(In(place).Choose(HisStocks));
    ASSERT_TRUE(In("frame 1/order folder").Choose(TestTrading::SecondStockAccount));
    Restart();
    EXPECT_EQ(Shown(In("frame 1/keyboard bar")), HisStocks);
    EXPECT_EQ(Shown(In("frame 1/ladder 2")), HisStocks);
    EXPECT_EQ(Shown(In("frame 1/order folder")), TestTrading::SecondStockAccount) << "chosen since";
}

TEST_F(Mornings, FindEachOrderBarOnItsPageAndWhoeverOrdersOddLotsThere)
{
    // The stock page comes a second time so that a pass also follows the one with odd lots, and an
    // odd-lot page left in the store would show.
    for (int page : { BarStock, BarOddLot, BarStock }) {
        {
            // The inner block closes the bar before the restart, so the next one opens from what
            // was stored.
            CTradeBar bar;
            Open(bar);
            bar.ChangeTrade(page);
            // Elsewhere his next code is another company's, and his shares are lots.
            Choose(bar, COrderForm::PagesId, BarOverseas);
        }
        Restart();
        CTradeBar next;
        EXPECT_EQ(Open(next), BarOverseas);
        // The bar opens on the overseas page, where it was left, yet still knows which stock page
        // to go back to.
        EXPECT_EQ(next.GetActiveTradeDlgInterface()->GetStockPage(), page);
        // Turns away from the overseas page, so that the next pass doesn't begin on it.
        Choose(next, COrderForm::PagesId, page);
    }
}

TEST_F(Mornings, FindTheOrderBarInTheMarketThatWasChosenThereWhateverWasLookedAtSince)
{
    // An evening may hold a click on a page and a typed code, then a look at another stock. The
    // bar opens on "left" within the same run and on "found" after a restart. In the third row a
    // typed AAPL.US counts as a choice of the overseas page, so that is found, though 2330.TW was
    // seen last. The rows run on one store, so each begins where the one before ended.
    struct {
        std::optional<int> clicked;
        const char *typed, *seen;
        int left, found;
    } evenings[] = {
        { {}, "", "AAPL.US", BarOverseas, BarStock },
        { BarFutures, "", "AAPL.US", BarOverseas, BarFutures },
        { {}, "AAPL.US", "2330.TW", BarStock, BarOverseas },
        { {}, "2330.TW", "AAPL.US", BarOverseas, BarStock },
    };
    for (auto& [clicked, typed, seen, left, found] : evenings) {
        auto bar = std::make_unique<CTradeBar>();
        Open(*bar);
        if (clicked)
            Choose(*bar, COrderForm::PagesId, *clicked);
        // Typing goes to the control with the focus. An empty text types nothing, so such a row
        // has no choice by code.
        dynamic_cast<CFormControl&>(*bar->GetTopWindow()->GetDlgItem(COrderForm::SymbolId)).Focus();
        user.Type(typed);
        COrder order;
        ASSERT_TRUE(COrderUtil::SetSymbol(order, seen));
        // The page has to be that of the stock's market before its form is given the order.
        bar->ChangeTrade(CTradeUtility::TransTTToTradeType(order.tradeType));
        EXPECT_TRUE(bar->GetActiveTradeDlgInterface()->SetOrder(&order, FALSE, PriceFromQuote));
        // The assignment destroys the old bar once the new one is constructed, so the old one is
        // gone before Open sets the new one up.
        bar = std::make_unique<CTradeBar>();
        EXPECT_EQ(Open(*bar), left) << "the same evening, after " << seen;
        bar.reset();
        Restart();
        CTradeBar next;
        EXPECT_EQ(Open(next), found) << "after " << seen;
    }
}

TEST_F(Mornings, FindNoOddLotsThatTheLastUserOrdered)
{
    {
        CTradeBar bar;
        Open(bar);
        Choose(bar, COrderForm::PagesId, BarOddLot);
        // The bar stays open while the user changes. Odd lots were the choice of the one who left,
        // so the bar goes back to the stock page for the next user, and the restart must not bring
        // them back.
        SignOut(TestTrading::User);
        SignIn(StocksOnly);
        EXPECT_EQ(bar.GetTrade(), BarStock);
    }
    Restart();
    CTradeBar next;
    EXPECT_EQ(Open(next), BarStock);
}

TEST_F(Mornings, ALookIsNoChoice)
{
    SignIn(StocksOnly);
    ASSERT_TRUE(In("bar").Choose(TestTrading::SecondStockAccount));
    // A look turns the place for this run but is not stored as its choice, so the restart brings
    // back the second account.
    ASSERT_TRUE(In("bar").Choose(HisStocks, AccountChoice::Look));
    EXPECT_EQ(Shown(In("bar")), HisStocks);
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::SecondStockAccount);
}

TEST_F(Mornings, OfAClientsAccountsTheLatestChoiceCountsAndATickIsOne)
{
    // Used across the restarts below: the object holds only the place and the kinds, and finds its
    // answer anew at each Get.
    AccountChoice untouched("", { "other bar" }, { GX_ACCOUNT_STOCK });
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(untouched), TestTrading::StockAccount);
    ASSERT_TRUE(In("bar").Choose(TestTrading::StockAccount));
    ASSERT_TRUE(In("his bar").Choose(HisStocks));
    // A tick moves a place only if its client is the one ticked, or if nobody was chosen there.
    // The first row turns the bar from his first to his second account; the second row ticks
    // another client's, so the bar stays and only the untouched one follows.
    struct {
        const char *ticked, *client, *bar, *untouched;
    } evenings[] = {
        { TestTrading::SecondStockAccount, TestTrading::User, TestTrading::SecondStockAccount,
            TestTrading::SecondStockAccount },
        { HisStocks, StocksOnly, TestTrading::SecondStockAccount, HisStocks },
    };
    for (auto& evening : evenings) {
        defaults["S"] = evening.ticked;
        AccountChoice::TakeDefault("", evening.client, GX_ACCOUNT_STOCK);
        Restart();
        EXPECT_EQ(Shown(In("bar")), evening.bar);
        EXPECT_EQ(Shown(In("his bar")), HisStocks);
        EXPECT_EQ(Shown(untouched), evening.untouched) << "nobody has chosen a client there";
    }
    // The tick of the last evening is still in the map. The choice made after it wins.
    ASSERT_TRUE(In("bar").Choose(TestTrading::StockAccount));
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::StockAccount) << "chosen since";
}

TEST_F(Mornings, WithoutTheDefaultClientFindNobodyElseInHisPlace)
{
    SignIn(StocksOnly);
    // Nobody is chosen in the bar: it follows the ticked account, and having shown that client it
    // waits for him once he is gone, even when the tick is cleared.
    defaults["S"] = HisStocks;
    Restart();
    EXPECT_EQ(Shown(In("bar")), HisStocks);
    SignOut(StocksOnly);
    for (auto* ticked : { HisStocks, "" }) { // a wrong password clears it
        defaults["S"] = ticked;
        Restart();
        EXPECT_EQ(Shown(In("bar")), "");
    }
}

TEST_F(Mornings, AnAccountThatIsGoneIsMissedOnlyWhereItWasChosen)
{
    EXPECT_EQ(Shown(In("bar")), TestTrading::StockAccount);
    ASSERT_TRUE(In("ladder").Choose(TestTrading::StockAccount));
    // The client stays logged in and only this account goes. The bar merely showed it and moves on
    // to his second one; the ladder, where it was chosen, shows nobody instead of ordering for
    // another account.
    Hide(TestTrading::StockAccount);
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::SecondStockAccount);
    EXPECT_EQ(Shown(In("ladder")), "");
}

TEST_F(Mornings, NoWindowWaitsForAClientWhoWasRemoved)
{
    SignIn(StocksOnly);
    ASSERT_TRUE(In("bar").Choose(HisStocks));
    SignOut(StocksOnly);
    // Forgetting him doesn't turn the open bar to somebody else at once. It shows nobody until the
    // restart, and only then the first client's account.
    DealMgr()->GetTradeService()->GetPlaces().ForgetAfterLogout(StocksOnly);
    EXPECT_EQ(Shown(In("bar")), "");
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::StockAccount);
}

TEST_F(Accounts, StayWithTheClientWhoIsLookedAtWhenTheChosenOneIsRemoved)
{
    SignIn(StocksOnly);
    ASSERT_TRUE(At("bar").Choose(HisStocks));
    // Choice and look differ here: one client is chosen, but the bar shows the other. Removing the
    // chosen one must leave the bar on the account in view.
    ASSERT_TRUE(At("bar").Choose(TestTrading::StockAccount, AccountChoice::Look));
    DealMgr()->GetLogins().GetPlaces().ForgetAfterLogout(StocksOnly);
    SignOut(StocksOnly);
    EXPECT_EQ(Shown(At("bar")), TestTrading::StockAccount);
}

TEST_F(Accounts, OfAClientWhoWasOnlyLookedAtAreInNoWindowWhereOneClickOrders)
{
    SignIn(StocksOnly);
    auto ladder = FromBar("ladder", GX_ACCOUNT_STOCK, TradePlace::OneClickForm);
    ASSERT_TRUE(At("bar").Choose(TestTrading::StockAccount));
    ASSERT_TRUE(At("bar").Choose(HisStocks, AccountChoice::Look));
    // Opened while the bar only looks at the client, the one-click window shows nobody, not even
    // the one chosen before. The confirmed order in the bar makes him count, and the window then
    // follows without being opened again.
    ladder.Open();
    EXPECT_EQ(Shown(ladder), "");
    At("bar").Confirm(StocksOnly, HisStocks);
    EXPECT_EQ(Shown(ladder), HisStocks);
}

// With the two ticks of the user; each part is chosen in, and the others are asked.
TEST_F(Accounts, OfAllThatBelongsToAWindowAreOne)
{
    SignIn(StocksOnly);
    const TradePlace mini("mini", {}, "bar");
    // The second argument of TradePlace is the window a part belongs to, the third the one it was
    // opened from. The order matches the names in each row below.
    const TradePlace parts[] = { { "bar" }, { "form on a page", "bar" }, TradePlace("list", "bar").As(TradePlace::List),
        TradePlace("filter", "bar").As(TradePlace::Filter), mini, mini.GetNeighbour("list in it").As(TradePlace::List),
        TradePlace("ladder", {}, "bar").As(TradePlace::OneClickForm), { "other bar" } };
    // Parts with the same name in a row turn together. With only the first tick, a choice in the
    // bar turns the form and the list with it, all named "a", but not the filter. The ladder and
    // the other bar stand alone in all four rows.
    struct {
        int syncsLists, syncsWindows;
        std::vector<CString> windows; // those with one name are one
    } cases[] = {
        { 1, 0, { "a", "a", "a", "filter", "b", "b", "ladder", "c" } },
        { 0, 0, { "a", "a", "list", "filter", "b", "list in it", "ladder", "c" } },
        { 1, 1, { "a", "a", "a", "a", "a", "a", "ladder", "c" } },
        { 0, 1, { "a", "a", "list", "a", "a", "list in it", "ladder", "c" } },
    };
    auto choiceOf = [](const TradePlace& place) { return AccountChoice("", place, { GX_ACCOUNT_STOCK }); };
    for (auto& [syncsLists, syncsWindows, windows] : cases) {
        setting.SetViewSyncAccView(syncsLists);
        setting.SetViewSyncAccTrade(syncsWindows);
        for (std::size_t chosen = 0; chosen < std::size(parts); ++chosen) {
            // Each part is put back by itself, since in most rows one choice doesn't reach them
            // all.
            for (auto& part : parts)
                choiceOf(part).Choose(TestTrading::StockAccount);
            ASSERT_TRUE(choiceOf(parts[chosen]).Choose(HisStocks));
            for (std::size_t i = 0; i < std::size(parts); ++i) {
                bool isOne = windows[i] == windows[chosen];
                EXPECT_EQ(Shown(choiceOf(parts[i])), isOne ? HisStocks : TestTrading::StockAccount)
                    << parts[i].name << " after " << parts[chosen].name << ", " << syncsLists << syncsWindows;
            }
        }
    }
}

namespace {

// An order bar and a list of one window.
struct Turns : Accounts {
    // RefusedLater has the same value as StateCount. So the tables have three columns, and the
    // fourth state is compared with the column of Refused.
    enum State { NothingBegun, Begun, Refused, StateCount, RefusedLater = StateCount };

    // The option is set twice because each client has his own: first for the one already logged
    // in, then, once FollowClient has turned the settings to him, for the second.
    Turns()
    {
        setting.OrderOptions[WordStock] = OptionNoConfirm;
        SignIn(StocksOnly);
        setting.FollowClient(StocksOnly);
        setting.OrderOptions[WordStock] = OptionNoConfirm; // of each for himself
        CTradeUtility::SetupTradeBar("", &bar, &window, { "bar" }, CTradeBar::InView, TRUE);
        bar.MoveWindow(0, 0, 1100, bar.GetMinMaxSize(1100).cy);
        window.SetActiveWindow();
    }
    CFormControl& Field(UINT id)
    {
        NoteLook(); // nobody is as fast
        return dynamic_cast<CFormControl&>(*bar.GetTopWindow()->GetDlgItem(static_cast<int>(id)));
    }
    void Type(UINT id, const char* text)
    {
        app.Pump(); // the keyboard comes back from a dialog
        Field(id).Focus();
        user.Type(text);
    }
    // Enters only a code and the side, then presses Enter on the send button. Whose account the
    // order goes to is left to the form, which is what the tests look at.
    void Send(const char* code)
    {
        Type(COrderForm::SymbolId, code);
        dynamic_cast<CChoiceBox&>(Field(COrderForm::FirstTermId + UINT(OrderTicket::Side))).onChoice(GX_BS_BUY);
        Field(COrderForm::SendId).OnKey(VK_RETURN, false);
    }
    // Brings the form into the given state and turns to another client. In all but the last state
    // the turn comes afterwards; in RefusedLater it runs inside the notice of the refusal, before
    // the form has heard of it.
    void Turn(const std::function<void()>& turn, int state)
    {
        if (state == Begun) {
            Type(COrderForm::SymbolId, "2317");
            Type(COrderForm::QuantityId, "3");
        } else if (state >= Refused) {
            // Makes the broker refuse the order, so that it comes back to the form as one that may
            // still be changed.
            trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
            window.onNotice = state == RefusedLater ? turn : nullptr; // the form hears of it last
            Send("2317");
            // Taken off again, or the turn would run once more at the notices of later orders.
            window.onNotice = nullptr;
            user.Key(VK_ESCAPE); // he has read it
        }
        // For RefusedLater the turn has already run in the notice.
        if (state != RefusedLater)
            turn();
    }
    // The account in the form's order, which may differ from the one in the list while an order is
    // begun.
    CString InForm() { return bar.GetActiveTradeDlgInterface()->GetOrder()->account; }
    static CString InList()
    {
        return Shown({ "", TradePlace("list", "bar").As(TradePlace::List), { GX_ACCOUNT_STOCK } });
    }

    CTradeBar bar;
};

}

// Of each way to turn to another client: for whom the form and the list are then, and the next code that is typed and
// sent; and whether that is confirmed though its user has switched it off. The first one was chosen there before.
TEST_F(Turns, EachLeadsTheWholeWindowAndABegunOrderStaysUnlessItsClientIsNamed)
{
    const CString own = TestTrading::StockAccount, second = TestTrading::SecondStockAccount, his = HisStocks;
    auto choiceIn = [](const TradePlace& place) { return AccountChoice("", place, { GX_ACCOUNT_STOCK }); };
    // Each way has one column for nothing begun, one for a begun order and one for a refused
    // order. After a look at his list with an order begun, the form and the next order stay with
    // the own account, the list shows his, and the order is asked about. Where isAsked is left out
    // it is false.
    struct {
        const char* way;
        std::function<void()> turn;
        struct {
            CString form, list, next;
            bool isAsked;
        } expected[StateCount];
    } cases[] = {
        { "nothing", [] {}, { { own, own, own }, { own, own, own }, { own, own, own } } },
        { "chosen in the form", [&] { dynamic_cast<CChoiceBox&>(Field(COrderForm::AccountId)).onChoice(2); },
            { { his, his, his }, { his, his, his }, { his, his, his } } },
        { "chosen in a form on a page", [&] { choiceIn({ "page", "bar" }).Choose(his); },
            { { his, his, his }, { own, his, own, true }, { own, his, his } } },
        { "chosen by his id", [&] { choiceIn({ "bar" }).ChooseClient(StocksOnly); },
            { { his, his, his }, { his, his, his }, { his, his, his } } },
        { "a look at his list", [&] { choiceIn(TradePlace("list", "bar").As(TradePlace::List)).Choose(his); },
            { { his, his, his, true }, { own, his, own, true }, { own, his, his, true } } },
        { "a look at another account", [&] { choiceIn(TradePlace("list", "bar").As(TradePlace::List)).Choose(second); },
            { { second, second, second, true }, { own, second, own, true }, { own, second, second, true } } },
        { "his id was signed in", [&] { choiceIn({ "bar" }).ChooseClient(StocksOnly, AccountChoice::Look); },
            { { his, his, his, true }, { own, his, own, true }, { own, his, his, true } } },
        { "his login, or a prepared order for him", [&] { choiceIn({ "bar" }).Choose(his, AccountChoice::Look); },
            { { his, his, his, true }, { own, his, own, true }, { own, his, his, true } } },
        { "chosen in another window", [&] { choiceIn(TradePlace("mini", {}, "bar")).Choose(his); },
            { { own, own, own }, { own, own, own }, { own, own, own } } },
        { "the window opens anew", [&] { choiceIn({ "bar" }).Open(); },
            { { own, own, own, true }, { own, own, own, true }, { own, own, own, true } } },
    };
    for (auto& [way, turn, expected] : cases) {
        for (int state = 0; state <= RefusedLater; ++state) {
            SCOPED_TRACE(CString(way) + FormatText(", state %d", state).c_str());
            // Each state starts from the same point: nothing remembered, the first account chosen
            // in the bar, and the form cleared of what the state before had typed.
            DealMgr()->GetLogins().GetPlaces().Forget([](auto&) { return true; });
            choiceIn({ "bar" }).Choose(own);
            Field(COrderForm::ClearId).OnKey(VK_RETURN, false);
            Turn(turn, state);
            // RefusedLater, which is 3, is brought down to 2, the column of Refused.
            auto& [form, list, next, isAsked] = expected[std::min<int>(state, Refused)];
            EXPECT_EQ(std::pair(InForm(), InList()), std::pair(form, list));
            // The second code checks that sending the first has settled the client: it goes to the
            // same account and is not asked about.
            for (auto [code, asksNow] : { std::pair("2330", isAsked), { "2412", false } }) { // once
                if (asksNow)
                    modal.AnswerNext(IDOK);
                Send(code);
                EXPECT_EQ(std::pair(LastOrder().account, LastOrder().symbol), std::pair(next.Std(), std::string(code)));
                // Sending brings form and list together. Where the list showed him and the begun
                // order was the own one, the list turns back to the own account.
                EXPECT_EQ(std::pair(InForm(), InList()), std::pair(next, next));
                EXPECT_TRUE(modal.IsDone());
            }
        }
    }
}

// A holding or a prepared order names its client, and the window turns to him once it is sent.
TEST_F(Turns, AnOrderOfAnotherClientTurnsItsWindowOnceItIsSent)
{
    // The order names its own client, so the form takes him while the list stays on the first
    // account until the order is sent.
    auto order = TestDealing::MakeResting("2317.TW");
    order.SetAccount(*DealMgr()->GetTradeService()->FindAccount(HisStocks));
    EXPECT_TRUE(bar.GetActiveTradeDlgDealHelper()->LoadOrder(&order, FALSE));
    EXPECT_EQ(std::pair(InForm(), InList()), std::pair(CString(HisStocks), CString(TestTrading::StockAccount)));
    // The question comes although both clients have switched it off, since this client was not
    // chosen in the window. Even when it is cancelled, the list has turned to him and the next
    // code is for him too.
    modal.AnswerNext(IDCANCEL); // whatever becomes of it
    Field(COrderForm::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(std::pair(InForm(), InList()), std::pair(CString(HisStocks), CString(HisStocks)));
    Type(COrderForm::SymbolId, "2330");
    EXPECT_EQ(InForm(), HisStocks);
}
