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

namespace {

constexpr auto StocksOnly = "K200000002", FuturesOnly = "K200000004";
constexpr auto HisStocks = "9800-0000058"; // of the first
using Use = AccountChoice::Use;

struct Accounts : Desk, IAccountMgr {
    Accounts() { DealMgr()->SetAccMgrIF(this); }

    void SignIn(const char* client)
    {
        ASSERT_TRUE(trading.SignIn(client));
        DealMgr()->UpdateAccount();
    }
    void SignOut(const char* client)
    {
        GxPLogout(trading.service, client);
        DealMgr()->UpdateAccount();
    }
    // A window is made anew for each question, as most are.
    static AccountChoice At(const char* place, int kind = GX_ACCOUNT_STOCK, Use use = Use::Form)
    {
        return { "", { place, "bar" }, { kind }, use };
    }
    static CString Shown(const AccountChoice& choice)
    {
        auto shown = choice.Get();
        return shown.what == AccountChoice::Chosen::All ? "all" : shown.account ? shown.account->id : "";
    }
    void ChooseElsewhere(const char* id, const CWnd* where = nullptr)
    {
        DealMgr()->ChooseAccount(AccInfo(*DealMgr()->GetTradeService()->FindAccount(id)), true, where);
    }

    CString GetDefAccount(const CString& kind) override { return defaults[kind]; }
    void GetUIDList(CStringArray* ids) override { ids->Copy(known); }
    void GetAccountSort(CStringArray*) override { }

    std::map<CString, CString> defaults;
    CStringArray known;
};

struct Mornings : Accounts {
    Mornings()
    {
        SetRegistryFolder(folder);
        store.Init(HKEY_CURRENT_USER, "Software\\Test");
        Restart();
    }
    ~Mornings() override
    {
        DealMgr()->Term();
        SetRegistryFolder("");
        DeleteFolder(folder);
    }

    void Restart()
    {
        DealMgr()->Term();
        DealMgr()->SetPlaceStore(&store);
        DealMgr()->SetAccMgrIF(this);
        DealMgr()->Init(nullptr);
    }
    void Hide(const char* account)
    {
        auto accounts = trading.service->GetAccounts();
        std::erase_if(accounts, [=](auto& one) { return CString(account) == one.id; });
        trading.service->SetAccounts(accounts);
        DealMgr()->UpdateAccount();
    }
    static AccountChoice In(const char* place)
    {
        return { "", { place, "bar", PlaceMemory::EveryRun }, { GX_ACCOUNT_STOCK }, Use::Form };
    }

    int Open(CTradeBar& bar)
    {
        TradePlace place("bar", "", PlaceMemory::EveryRun);
        CTradeUtility::SetupTradeBar("", &bar, &window, place, CTradeBar::InPane, TRUE);
        return bar.GetTrade();
    }
    static void Choose(CTradeBar& bar, UINT id, int value)
    {
        dynamic_cast<CChoiceBox&>(*bar.GetTopWindow()->GetDlgItem(static_cast<int>(id))).onChoice(value);
    }

    CString folder = CreatePrivateFolder();
    CRegConfig store;
};

}

TEST_F(Accounts, StayWithTheClientWhoWasChosenThere)
{
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(At("untouched")), TestTrading::StockAccount);
    ASSERT_TRUE(At("bar").Choose(HisStocks, window));
    SignOut(StocksOnly);
    ChooseElsewhere(TestTrading::SecondStockAccount);
    EXPECT_EQ(Shown(At("bar")), "");
    EXPECT_FALSE(At("bar").Choose(HisStocks, window));
    SignOut(TestTrading::User);
    SignIn(TestTrading::User);
    EXPECT_EQ(Shown(At("bar")), "");
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(At("bar")), HisStocks);
    EXPECT_EQ(Shown(At("untouched")), TestTrading::StockAccount);

    At("bar").ChooseAll();
    EXPECT_EQ(Shown(At("bar")), "all");
    SignOut(TestTrading::User);
    SignOut(StocksOnly);
    SignIn(TestTrading::SigningUser);
    EXPECT_EQ(Shown(At("bar")), TestTrading::SigningAccount) << "of the next user";
}

TEST_F(Accounts, StayThoughAnotherOfThoseWhoTradeTogetherComesBackFirst)
{
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(At("bar")), TestTrading::StockAccount);
    ASSERT_TRUE(At("his bar").Choose(HisStocks, window));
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
    ASSERT_TRUE(At("bar").Choose(TestTrading::SecondStockAccount, window));
    EXPECT_EQ(Shown(At("bar", GX_ACCOUNT_FUTOPT)), TestTrading::FuturesAccount);
    ASSERT_TRUE(At("bar").Choose(HisStocks, window));
    EXPECT_EQ(Shown(At("bar", GX_ACCOUNT_FUTOPT)), "");
    ASSERT_TRUE(At("bar", GX_ACCOUNT_FUTOPT).Choose(TestTrading::FuturesAccount, window));
    EXPECT_EQ(Shown(At("bar")), TestTrading::SecondStockAccount) << "the one that he had";
    AccountChoice page("", { "page", "bar" }, { 0, GX_ACCOUNT_STOCK }, Use::Form); // also for those without a kind
    EXPECT_EQ(Shown(page), TestTrading::SecondStockAccount);
}

TEST_F(Accounts, OfTwoClientsMayHaveOneNumber)
{
    SignIn(StocksOnly);
    auto accounts = trading.service->GetAccounts();
    auto twin = *std::ranges::find_if(accounts, [](auto& one) { return CString(HisStocks) == one.id; });
    strcpy(twin.uid, TestTrading::User);
    twin.kind = GX_ACCOUNT_FUTOPT;
    accounts.insert(accounts.begin(), twin);
    trading.service->SetAccounts(accounts);
    DealMgr()->UpdateAccount();
    COrder order;
    order.market = GX_DEAL_STOCK;
    order.account = HisStocks;
    At("bar").TakeFrom(order);
    EXPECT_EQ(Shown(At("bar")), HisStocks);

    GXP_NOTIFY notice { .account = HisStocks, .accountKind = GX_ACCOUNT_FUTOPT };
    notice.accepted.emplace_back().deal = GX_DEAL_FUTURES;
    GetTradeHub()->SendMessage(WM_TRADESESSION, 0, reinterpret_cast<LPARAM>(&notice));
    auto count = [] {
        return DealMgr()->GetTradeCenter()->GetQueryData(GX_DEAL_FUTURES, CTradeCenter::Orders, "", HisStocks).size();
    };
    EXPECT_EQ(count(), 1u);
    accounts.erase(accounts.begin()); // one of them leaves
    trading.service->SetAccounts(accounts);
    DealMgr()->UpdateAccount();
    EXPECT_EQ(count(), 0u);
}

TEST_F(Accounts, BeginWithTheOrderBarOfTheirFrame)
{
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(At("ladder 1")), TestTrading::StockAccount);
    auto oneClick = At("ladder 2", GX_ACCOUNT_STOCK, Use::OneClickForm);
    EXPECT_EQ(Shown(oneClick), "") << "nobody was chosen in that frame";
    ASSERT_TRUE(At("bar").Choose(HisStocks, window));
    EXPECT_EQ(Shown(oneClick), HisStocks);
    EXPECT_EQ(Shown(At("mini", GX_ACCOUNT_FUTOPT)), "") << "the client of the bar has none";
    EXPECT_EQ(Shown(At("positions", GX_ACCOUNT_FUTOPT, Use::List)), "");

    EXPECT_EQ(Shown(At("ladder 1")), TestTrading::StockAccount);
    SignOut(TestTrading::User);
    EXPECT_EQ(Shown(At("ladder 1")), "") << "a logout is no choice";
}

TEST_F(Mornings, FindEachWindowToOrderFromOnTheAccountThatItWasLeftOn)
{
    SignIn(StocksOnly);
    ASSERT_TRUE(In("bar").Choose(HisStocks, window));
    EXPECT_EQ(Shown(In("ladder")), HisStocks);
    ASSERT_TRUE(In("bar").Choose(TestTrading::SecondStockAccount, window));
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::SecondStockAccount);
    EXPECT_EQ(Shown(In("ladder")), HisStocks);
    EXPECT_EQ(Shown(At("page")), TestTrading::SecondStockAccount);
    auto stored = ReadWholeFile(folder + "/user.registry").value_or("");
    EXPECT_NE(stored.find("ladder"), std::string::npos);
    for (auto* id : { "9800-", "K20000000" })
        EXPECT_EQ(stored.find(id), std::string::npos);

    ASSERT_TRUE(In("bar").Choose(HisStocks, window));
    SignOut(StocksOnly);
    Restart();
    for (auto* place : { "bar", "ladder", "opened for the first time" })
        EXPECT_EQ(Shown(In(place)), "") << place;
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(In("bar")), HisStocks);

    ASSERT_TRUE(In("bar").Choose(TestTrading::StockAccount, window));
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
    SignIn(StocksOnly);
    for (auto* place : { "keyboard bar", "order folder", "ladder 2" })
        ASSERT_TRUE(In(place).Choose(HisStocks, window));
    ASSERT_TRUE(In("frame 1/order folder").Choose(TestTrading::SecondStockAccount, window));
    Restart();
    EXPECT_EQ(Shown(In("frame 1/keyboard bar")), HisStocks);
    EXPECT_EQ(Shown(In("frame 1/ladder 2")), HisStocks);
    EXPECT_EQ(Shown(In("frame 1/order folder")), TestTrading::SecondStockAccount) << "chosen since";
}

TEST_F(Mornings, FindEachOrderBarOnItsPageAndWhoeverOrdersOddLotsThere)
{
    for (int page : { BarStock, BarOddLot, BarStock }) {
        {
            CTradeBar bar;
            Open(bar);
            bar.ChangeTrade(page);
            // Elsewhere his next code is another company's, and his shares are lots.
            Choose(bar, COrderForm::PagesId, BarOverseas);
        }
        Restart();
        CTradeBar next;
        EXPECT_EQ(Open(next), BarOverseas);
        EXPECT_EQ(next.GetActiveTradeDlgInterface()->GetStockPage(), page);
        Choose(next, COrderForm::PagesId, page);
    }
}

TEST_F(Mornings, FindTheOrderBarInTheMarketThatWasChosenThereWhateverWasLookedAtSince)
{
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
        dynamic_cast<CFormControl&>(*bar->GetTopWindow()->GetDlgItem(COrderForm::SymbolId)).Focus();
        user.Type(typed);
        COrder order;
        ASSERT_TRUE(COrderUtil::SetSymbol(order, seen));
        bar->ChangeTrade(CTradeUtility::TransTTToTradeType(order.tradeType));
        EXPECT_TRUE(bar->GetActiveTradeDlgInterface()->SetOrder(&order, FALSE, PriceFromQuote));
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
        SignOut(TestTrading::User);
        SignIn(StocksOnly);
        EXPECT_EQ(bar.GetTrade(), BarStock);
    }
    Restart();
    CTradeBar next;
    EXPECT_EQ(Open(next), BarStock);
}

TEST_F(Mornings, ALookAtAListOrAHoldingIsNoChoice)
{
    SignIn(StocksOnly);
    ASSERT_TRUE(In("bar").Choose(TestTrading::SecondStockAccount, window));
    COrder held;
    held.account = HisStocks;
    const std::function<void()> looks[] = {
        [&] { In("bar").Follow({ GX_ACCOUNT_STOCK, HisStocks, false, true, window, StocksOnly }, window); },
        [&] { In("bar").TakeFrom(held); },
    };
    for (auto& look : looks) {
        look();
        EXPECT_EQ(Shown(In("bar")), HisStocks);
        Restart();
        EXPECT_EQ(Shown(In("bar")), TestTrading::SecondStockAccount);
    }
}

TEST_F(Mornings, OfAClientsAccountsTheLatestChoiceCountsAndATickIsOne)
{
    AccountChoice untouched("", { "other bar", "", PlaceMemory::EveryRun }, { GX_ACCOUNT_STOCK }, Use::Form);
    SignIn(StocksOnly);
    EXPECT_EQ(Shown(untouched), TestTrading::StockAccount);
    ASSERT_TRUE(In("bar").Choose(TestTrading::StockAccount, window));
    ASSERT_TRUE(In("his bar").Choose(HisStocks, window));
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
    ASSERT_TRUE(In("bar").Choose(TestTrading::StockAccount, window));
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::StockAccount) << "chosen since";
}

TEST_F(Mornings, WithoutTheDefaultClientFindNobodyElseInHisPlace)
{
    SignIn(StocksOnly);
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
    ASSERT_TRUE(In("ladder").Choose(TestTrading::StockAccount, window));
    Hide(TestTrading::StockAccount);
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::SecondStockAccount);
    EXPECT_EQ(Shown(In("ladder")), "");
}

TEST_F(Mornings, NoWindowWaitsForAClientWhoWasRemoved)
{
    SignIn(StocksOnly);
    ASSERT_TRUE(In("bar").Choose(HisStocks, window));
    SignOut(StocksOnly);
    DealMgr()->GetTradeService()->GetPlaces().ForgetAfterLogout(StocksOnly);
    EXPECT_EQ(Shown(In("bar")), "");
    Restart();
    EXPECT_EQ(Shown(In("bar")), TestTrading::StockAccount);
}

TEST_F(Accounts, FollowOnlyChoicesInTheSameWindow)
{
    SignIn(StocksOnly);
    DeskWnd other;
    auto bar = At("bar"), list = At("list", GX_ACCOUNT_STOCK, Use::List);
    struct {
        HWND frame;
        bool isForViews;
        const char *bar, *list;
    } cases[] = {
        { nullptr, false, TestTrading::StockAccount, TestTrading::StockAccount },
        { other, false, TestTrading::StockAccount, TestTrading::StockAccount },
        { window, true, TestTrading::StockAccount, HisStocks },
        { window, false, HisStocks, HisStocks },
    };
    for (auto& c : cases) {
        TradeAccountChange change { GX_ACCOUNT_STOCK, HisStocks, c.isForViews, true, c.frame, StocksOnly };
        bar.Follow(change, window);
        list.Follow(change, window);
        EXPECT_EQ(std::pair(Shown(bar), Shown(list)), std::pair(CString(c.bar), CString(c.list)));
    }
    TradeAccountChange futures { GX_ACCOUNT_FUTOPT, TestTrading::FuturesAccount, false, true, window,
        TestTrading::User };
    TradeAccountChange ofAnotherBroker { GX_ACCOUNT_STOCK, "7000-0000001", false, true, window, TestTrading::User };
    for (auto& change : { futures, ofAnotherBroker })
        EXPECT_FALSE(bar.Follow(change, window));
    EXPECT_EQ(Shown(bar), HisStocks);
}

TEST_F(Accounts, OfTheFormsOfAFrameGoTogetherWhereTheUserWantsThat)
{
    SignIn(StocksOnly);
    SignIn(FuturesOnly);
    DeskWnd small;
    auto bar = At("frame 1/bar"), mini = At("frame 1/mini", GX_ACCOUNT_FUTOPT), neighbour = At("frame 2/bar");
    auto changeOf = [](const char* account, const char* client, const char* place, bool isForViews) {
        return TradeAccountChange { GX_ACCOUNT_STOCK, account, isForViews, false, nullptr, client, place };
    };
    EXPECT_EQ(Shown(mini), TestTrading::FuturesAccount);
    EXPECT_FALSE(mini.Follow(changeOf(HisStocks, StocksOnly, "frame 1/bar", true), small));
    EXPECT_FALSE(neighbour.Follow(changeOf(HisStocks, StocksOnly, "frame 1/bar", false), small));
    EXPECT_TRUE(mini.Follow(changeOf(HisStocks, StocksOnly, "frame 1/bar", false), small));
    EXPECT_EQ(Shown(mini), "") << "he has no futures";
    EXPECT_EQ(Shown(At("frame 1/mini")), HisStocks);
    EXPECT_TRUE(
        bar.Follow(changeOf(TestTrading::SecondStockAccount, TestTrading::User, "frame 1/mini", false), window));
    EXPECT_EQ(Shown(bar), TestTrading::SecondStockAccount);
    auto byList = changeOf(HisStocks, StocksOnly, "frame 1/reports", false);
    byList.staysInMarket = true;
    EXPECT_FALSE(mini.Follow(byList, small));
}
