/*
 * Drives a mini trade window, its order tabs and its quote tabs against a test broker, mostly with
 * clicks and keys as a user would, and checks which order, account, tab or symbol comes of it. The
 * MiniTrade fixture opens one window at the place "mini 1" with its quotes shown. Tests that need
 * the command or several windows create the features of TestFrameMgr, which is the global frame
 * manager while it lives. Tests about the next morning use PlaceStore and change the client twice,
 * so that only stored choices are left. Order entry on a report page is tested through the same
 * order tabs.
 */
#include "demo/testing/TestDealing.h"
#include "libs/files/RegConfig.h"
#include "libs/orders/forms/OrderForm.h"
#include "libs/orders/TradeUtility.h"
#include "pages/pane/UserAtWork.h"
#include "panes/quote/tests/QuoteWorld.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "platform/testing/inject.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"
#include "shell/Messages.h"
#include "trade/frame/TradeCommands.h"
#include "trade/mini/MiniTradeDlg.h"
#include "trade/mini/MiniTradeQuoteWnd.h"
#include "trade/mini/MiniTradeUDQuoteWnd.h"
#include "trade/reports/QuickReportPaneWnd.h"
#include "trade/reports/ReportView.h"
#include "trade/views/TradeBook.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

// These must match the control and command ids of the windows under test, or GetDlgItem finds
// nothing and the commands have no effect.
constexpr UINT TradeTabs = 6945, QuoteTabs = 6946, ShowTrade = 25536, ShowQuotes = 25537, Synchronize = 25273;

// Both masks count. With every service bit but no account only BarOverseas is missing; with stock
// and overseas services just these two tabs remain; without a service there is no tab, whatever
// the accounts are.
TEST(MiniTradeTypes, AnAccountForSubBrokerageBringsItsTab)
{
    constexpr DWORD All = ~DWORD {};
    struct {
        DWORD service, accounts;
        std::vector<int> types;
    } cases[] = {
        { All, All, { BarStock, BarFutures, BarOption, BarFutures2, BarOption2, BarEmerging, BarOverseas, BarOddLot } },
        { All, 0, { BarStock, BarFutures, BarOption, BarFutures2, BarOption2, BarEmerging, BarOddLot } },
        { GX_SUPPORT_STOCK | GX_SUPPORT_OVERSEAS, GX_SUPPORT_OVERSEAS, { BarStock, BarOverseas } },
        { 0, All, {} },
    };
    for (auto& c : cases)
        EXPECT_EQ(GetMiniTradeTypes(c.service, c.accounts), c.types) << c.service;
}

class TestFrameMgr : public PlainManager<IFeatureFrameMgr> {
public:
    explicit TestFrameMgr(IMainFrame& frame)
        : first(&frame)
    {
        // Registers itself globally until its destructor sets null again, so two of them must not
        // live at the same time.
        SetFrameMgr(this);
    }
    ~TestFrameMgr() override { SetFrameMgr(nullptr); }

    CWnd* GetWnd() override { return &m_wnd; }
    int GetMainFrameCount() const override { return 1; }
    IMainFrame* GetMainFrame(int) override { return first; }
    const CFeatureList& GetFeatures() const override { return features; }
    bool IsExiting() const override { return false; }
    void ExitApplication() override { }
    void AnnounceSystemParameters() override { }

    // The answer of GetMainFrame for any index. A test may exchange it to play the loss of a
    // frame.
    IMainFrame* first;
    CFrameMgrFeature::Features features;

private:
    Receiver m_wnd;
};

class PlaceStore {
public:
    // The registry folder is redirected before Init opens the key, so that the settings land in
    // the private folder and not in those of the machine's user.
    PlaceStore()
    {
        SetRegistryFolder(m_folder);
        m_settings.Init(HKEY_CURRENT_USER, "Software\\Test");
        DealMgr()->SetPlaceStore(&m_settings);
    }
    ~PlaceStore()
    {
        // DealMgr must let go of the settings before they are destroyed as a member, and the
        // folder is deleted only when nothing points to it any more.
        DealMgr()->SetPlaceStore(nullptr);
        SetRegistryFolder("");
        DeleteFolder(m_folder);
    }

private:
    CString m_folder = CreatePrivateFolder();
    CRegConfig m_settings;
};

class MiniTrade : public QuoteWorld, public testing::Test {
public:
    MiniTrade()
    {
        // Lets a click on the send button go to the broker without a question. One test below
        // clears the options to get the question back.
        DealMgr()->GetTradeSetting()->OrderOptions[WordStock] |= OptionNoConfirm;
        list = AddList("Mine", "2330.TW,2317.TW");
        SetColumns("1,2,48,49,50");
        window.Create(frame);
        // The command toggles the section, so a single one brings the quotes out beside the forms.
        window.SendMessage(WM_COMMAND, ShowQuotes);
        window.Show();
        app.Pump();
    }
    ~MiniTrade() override
    {
        window.DestroyWindow();
        // DealMgr outlives the test, so the options that were changed above would otherwise carry
        // over into the next one.
        DealMgr()->GetTradeSetting()->Init();
    }

    CMiniTradeMainTab& Forms() { return static_cast<CMiniTradeMainTab&>(*window.GetDlgItem(TradeTabs)); }
    CMiniTradeQuoteTab& Quotes() { return static_cast<CMiniTradeQuoteTab&>(*window.GetDlgItem(QuoteTabs)); }
    // Turns to a quote tab by a click and gives its page. Tab 0 holds the single quote and tab 1
    // the user's list; asking for the wrong type makes the dynamic_cast to a reference throw.
    template <class Page> Page& Show(int tab)
    {
        user.Click(Quotes(), Quotes().GetItem(tab)->GetRect().CenterPoint());
        return dynamic_cast<Page&>(*CWnd::FromHandle(Quotes().GetItem(tab)->GetHandle()));
    }
    // Empty as long as the single quote has no stock key, which lets a test see that a click on a
    // row has not reached that page.
    CString SingleSymbol()
    {
        auto& page = dynamic_cast<CMiniTradeQuoteWnd&>(*CWnd::FromHandle(Quotes().GetItem(0)->GetHandle()));
        CString symbol;
        if (page.GetStockKey())
            page.GetStockKey()->GetID(symbol);
        return symbol;
    }
    CPoint CellOf(CMiniTradeUDQuoteWnd& page, const char* text)
    {
        return FindText(*page.GetPane().GetGrids().GetGrid(0), text).value().rect.CenterPoint();
    }

    // UpdateAccount runs after the sign-out as well as after the sign-in, so DealMgr also goes
    // through a state in which nobody is there and does not just see one client replaced by
    // another.
    void ChangeClient(const char* next)
    {
        dealing.SignOut();
        DealMgr()->UpdateAccount();
        dealing.SignIn(next);
        DealMgr()->UpdateAccount();
    }
    void PassNight() // another user in between leaves nothing but what lasts
    {
        ChangeClient("K200000002");
        ChangeClient(TestTrading::User);
    }

    // Members are built in this order and destroyed in reverse, so the dealing and the frame
    // manager are there before the window and outlast it.
    TestDealing dealing;
    TestFrameMgr manager { frame };
    CString list;
    CMiniTradeDlg window { { "mini 1", "" } };
};

TEST_F(MiniTrade, SendsOneOrderForOneClickWithThePriceThatWasClicked)
{
    auto& page = Show<CMiniTradeUDQuoteWnd>(1);
    auto& grid = *page.GetPane().GetGrids().GetGrid(0);
    CStockKey key;
    key.Setup("2330.TW");
    // The price is read from the quote itself, so the text that is looked for in the grid is the
    // bid of this moment and no fixed number.
    key.UpdateQuote();
    CString price;
    key.GetFieldString(market::FieldBid, price);
    user.DoubleClick(grid, CellOf(page, price));
    auto& form = *Forms().GetShownPage()->GetWindow(GW_CHILD);
    // A double click on a price fills the form and turns the single quote to the row's symbol, but
    // it must not send anything, although no question would have stopped the order.
    EXPECT_TRUE(dealing.broker.Orders().empty());
    EXPECT_EQ(SingleSymbol(), "2330.TW");

    auto order = *window.GetCurrentOrder();
    // The form now holds a quantity of the user's. Neither the second double click nor the click
    // on the symbol may change it or the side.
    order.SetQty(3000);
    window.SetOrder(order, PriceAsGiven);
    user.DoubleClick(grid, CellOf(page, price));
    user.Click(grid, CellOf(page, "2330.TW"));
    EXPECT_EQ(window.GetCurrentOrder()->GetQty(), 3000);
    EXPECT_EQ(window.GetCurrentOrder()->side, order.side);

    constexpr UINT Send = 106;
    user.Click(*form.GetDlgItem(Send));
    ASSERT_EQ(dealing.broker.Orders().size(), 1u);
    user.Click(*form.GetDlgItem(Send)); // the quantity has gone
    EXPECT_EQ(dealing.broker.Orders().size(), 1u);
}

TEST_F(MiniTrade, OfSeveralTheOneInWhichItsUserWasLastComesBackFirst)
{
    // Builds the registered features, CMiniTradeWindows among them. The fixture's own window is
    // not in that feature's vector, so the command below never finds it.
    manager.features.Create(manager);
    auto open = [&] {
        manager.features.RouteCommand(trade_command::MiniTrade, CN_COMMAND, nullptr, nullptr);
        return dynamic_cast<CMiniTradeDlg*>(CWnd::GetActiveWindow());
    };
    CMiniTradeDlg* last = nullptr;
    // Two ways to be last: in the first round the other window stays open and this one is
    // activated after it; in the second the other one is closed and this one is clicked. In both
    // the window that opens after the logout must get this one's place.
    for (bool closesOther : { false, true }) {
        last = open();
        auto place = last->GetPlace().name;
        auto* other = open();
        EXPECT_NE(other->GetPlace().name, place);
        if (closesOther) {
            other->SendMessage(WM_CLOSE);
            Advance(1000);
            user.Click(*last->GetDlgItem(TradeTabs));
        } else
            last->SetActiveWindow();
        manager.features.TellInReverse(&CFrameMgrFeature::DestroyWindows); // as a logout does
        last = open();
        EXPECT_EQ(last->GetPlace().name, place) << closesOther;
        // The second round leaves its window open, because the part below goes on with it in last.
        if (!closesOther)
            manager.features.TellInReverse(&CFrameMgrFeature::DestroyWindows);
    }

    // One that is closed while it sends an order is still there.
    DealMgr()->GetTradeSetting()->OrderOptions[WordStock] = 0;
    last->SetOrder(TestDealing::MakeResting("2330.TW"), PriceAsGiven);
    CMiniTradeDlg* reopened = nullptr;
    // These steps run during the click on the send button below, while the question about the
    // order is open: the window is closed, the command is given again, and only then is the
    // question cancelled.
    frame.Then([&] {
        last->SendMessage(WM_CLOSE);
        reopened = open();
        Dialog().SendMessage(WM_COMMAND, IDCANCEL);
    });
    ReleaseClock();
    auto& forms = static_cast<CMiniTradeMainTab&>(*last->GetDlgItem(TradeTabs));
    user.Click(*forms.GetShownPage()->GetWindow(GW_CHILD)->GetDlgItem(COrderForm::SendId));
    app.Pump();
    // The same pointer comes back, so the closed window was still in the vector, hidden but
    // usable, and the command showed it again where it would otherwise have opened another.
    EXPECT_EQ(reopened, last);
    EXPECT_TRUE(last->IsWindowVisible());
    manager.features.TellInReverse(&CFrameMgrFeature::DestroyWindows);
}

TEST_F(MiniTrade, ItsQuotesOutliveTheFrameWhoseColorsTheyHad)
{
    auto closed = std::make_unique<TestMainFrame>();
    // The frame that will go is main frame 0 while the window is made, yet the window itself is
    // opened for the fixture's frame. It is therefore not moved when the other goes, and depends
    // on being told of the colors again.
    manager.first = closed.get();
    manager.features.Create(manager);
    ASSERT_TRUE(manager.features.Find<IMiniTradeFeature>()->ShowMiniTradeWithOrder(
        TestDealing::MakeOrder("2330.TW"), PriceAsGiven, frame));
    auto& opened = *CWnd::GetActiveWindow();
    opened.SendMessage(WM_COMMAND, ShowQuotes);
    auto& quotes = static_cast<CMiniTradeQuoteTab&>(*opened.GetDlgItem(QuoteTabs));
    quotes.SetCurSel(1);
    auto& page = dynamic_cast<CMiniTradeUDQuoteWnd&>(*CWnd::FromHandle(quotes.GetItem(1)->GetHandle()));
    // The manager must already name the remaining frame when the feature hears of the loss, since
    // the feature asks it for main frame 0 during that call.
    manager.first = &frame;
    manager.features.Tell(&CFrameMgrFeature::OnMainFrameGone, *closed);
    closed.reset();
    // The grid is read only after the old frame has been destroyed, so anything it still took from
    // that frame would show here.
    EXPECT_TRUE(FindText(*page.GetPane().GetGrids().GetGrid(0), "2330.TW"));
    manager.features.TellInReverse(&CFrameMgrFeature::DestroyWindows);
}

TEST_F(MiniTrade, AClickedPriceOfASpreadMayBeZero)
{
    manager.features.Create(manager);
    auto spread = TestDealing::MakeSpread(GX_BS_BUY);
    // Makes sure that the zero below is the test's own and not what MakeSpread gives anyway.
    ASSERT_NE(spread.price, 0);
    spread.price = 0;
    ASSERT_TRUE(manager.features.Find<IMiniTradeFeature>()->ShowMiniTradeWithOrder(spread, PriceAsGiven, frame));
    // With PriceAsGiven a zero is a price like any other for a spread and must not be taken for a
    // missing one.
    EXPECT_EQ(dynamic_cast<CMiniTradeDlg&>(*CWnd::GetActiveWindow()).GetCurrentOrder()->price, 0);
    manager.features.TellInReverse(&CFrameMgrFeature::DestroyWindows);
}

TEST_F(MiniTrade, AReturnSendsNoOrderThatWasLeftInItWhenItComesBack)
{
    window.SetOrder(TestDealing::MakeResting("2330.TW"), PriceAsGiven);
    // The focus is on the send button when the window is hidden, and the order is complete and
    // needs no confirmation. If the focus came back to the button with the window, the Return
    // below would send it.
    Forms().GetShownPage()->GetWindow(GW_CHILD)->GetDlgItem(COrderForm::SendId)->SetFocus();
    window.Hide();
    window.Show();
    user.Key(VK_RETURN);
    EXPECT_TRUE(dealing.broker.Orders().empty());
}

TEST_F(MiniTrade, ABegunOrderIsWorkHoweverLongItsUserThinks)
{
    auto& send = *Forms().GetShownPage()->GetWindow(GW_CHILD)->GetDlgItem(COrderForm::SendId);
    send.SetFocus();
    // The focus in an empty form is not work. An order in it is, until it has been sent: the last
    // check has the focus on the same button again and expects false.
    EXPECT_FALSE(IsUserAtWork(window));
    window.SetOrder(TestDealing::MakeResting("2330.TW"), PriceAsGiven);
    EXPECT_TRUE(IsUserAtWork(window));
    user.Click(send);
    ASSERT_EQ(dealing.broker.Orders().size(), 1u);
    send.SetFocus();
    EXPECT_FALSE(IsUserAtWork(window));
}

TEST_F(MiniTrade, AllItsTabsOrderForTheAccountThatWasChosenInOne)
{
    // Calls the handler of the account box directly, as a pick from its list would. It acts on the
    // form of the tab that shows, so clickTab decides whose account is chosen.
    auto choose = [&](int index) {
        auto& form = *Forms().GetShownPage()->GetWindow(GW_CHILD);
        dynamic_cast<CChoiceBox&>(*form.GetDlgItem(COrderForm::AccountId)).onChoice(index);
    };
    auto clickTab = [&](int barType) {
        auto types
            = GetMiniTradeTypes(DealMgr()->GetConfigObject().supportTrade, DealMgr()->GetAccountSupportTrade(""));
        // The position of a type in GetMiniTradeTypes is the index of its tab, so the types must
        // come from the same services and accounts as the forms have.
        auto tab = static_cast<int>(std::ranges::find(types, barType) - types.begin());
        user.Click(Forms(), Forms().GetItem(tab)->GetRect().CenterPoint());
        EXPECT_EQ(Forms().GetShownPage()->GetTradeType(), barType);
        return Forms().GetShownPage()->GetOrder()->account;
    };
    EXPECT_EQ(clickTab(BarStock), TestTrading::StockAccount);
    choose(1);
    // The choice of the second stock account leaves the futures tab with its own account, but
    // reaches the odd lot tab, which trades with the stock accounts too.
    EXPECT_EQ(clickTab(BarFutures), TestTrading::FuturesAccount);
    EXPECT_EQ(clickTab(BarOddLot), TestTrading::SecondStockAccount);
    // Now the other way round: the first account is chosen on the odd lot tab and must hold on the
    // stock tab, to which the order leads.
    choose(0);
    window.SetOrder(TestDealing::MakeOrder("2330.TW"), PriceAsGiven);
    EXPECT_EQ(Forms().GetShownPage()->GetOrder()->account, TestTrading::StockAccount);
}

TEST_F(MiniTrade, AnOrderThatIsBegunStaysWithItsAccountWhileAnotherTabShows)
{
    window.SetOrder(TestDealing::MakeOrder("2330.TW", GX_BS_SELL), PriceAsGiven);
    Forms().SelectPage(BarFutures);
    // Stands for a choice in another tab: it is made for the place of this window while the stock
    // tab is out of sight. The sell order that was begun there keeps the first account all the
    // same.
    AccountChoice("", window.GetPlace(), { GX_ACCOUNT_STOCK }).Choose(TestTrading::SecondStockAccount);
    Forms().SelectPage(BarStock);
    EXPECT_EQ(Forms().GetShownPage()->GetOrder()->account, TestTrading::StockAccount);
}

TEST_F(MiniTrade, ATypedCodeLeadsToTheTabOfItsMarketWithTheSideThatWasChosen)
{
    auto fieldOf = [](COrderForm& form, UINT id) -> CWnd& { return *form.GetDlgItem(static_cast<int>(id)); };
    // Types into the form that shows at this moment. The code can bring another tab forward, so
    // the shown form is asked for anew each time.
    auto typeCode = [&](const CString& code) {
        dynamic_cast<CEntryBox&>(fieldOf(Forms().GetShownPage()->GetForm(), COrderForm::SymbolId)).Focus();
        user.Type(code.GetString());
    };
    auto& stocks = Forms().GetShownPage()->GetForm();
    dynamic_cast<CChoiceBox&>(fieldOf(stocks, COrderForm::FirstTermId + UINT(OrderTicket::Side))).onChoice(GX_BS_SELL);
    auto code = CodeOf(TestDealing::EmergingStock());
    typeCode(code);
    ASSERT_EQ(Forms().GetShownPage()->GetTradeType(), BarEmerging);
    auto& form = Forms().GetShownPage()->GetForm();
    auto& field = dynamic_cast<CEntryBox&>(fieldOf(form, COrderForm::SymbolId));
    // The new form must have the symbol, the side that was chosen in the old one, the code just as
    // it was typed, and the focus in its code field, so that the user can go on typing.
    EXPECT_EQ(std::tuple(form.GetOrder()->symbol, form.GetOrder()->side, field.GetText(), field.HasFocus()),
        std::tuple(TestDealing::EmergingStock(), GX_BS_SELL, code, true));
    // The code has moved and was not copied: the form that was left must not keep it.
    EXPECT_EQ(dynamic_cast<CEntryBox&>(fieldOf(stocks, COrderForm::SymbolId)).GetText(), "");
    // Typed in the emerging tab, a code of a listed stock leads back, so the change works in both
    // directions.
    typeCode("2317");
    EXPECT_EQ(std::pair(Forms().GetShownPage()->GetTradeType(), stocks.GetOrder()->symbol),
        std::pair(int(BarStock), CString("2317.TW")));
}

TEST_F(MiniTrade, ItAndAllFormsBesideListsTradeWithTheBrokerWhoIsChosen)
{
    dealing.StartTwoServices();
    std::pair<const char*, const char*> brokers[] = { { TestTrading::FirstService, TestTrading::StockAccount },
        { TestTrading::SecondService, TestTrading::SigningAccount } };
    for (auto& [broker, account] : brokers) {
        // SignIn and UpdateAccount are done once for each broker, so that both have a session and
        // a change of broker later needs no login.
        dealing.service = DealMgr()->GetTSObject(broker);
        ASSERT_TRUE(dealing.SignIn(account == brokers[0].second ? TestTrading::User : TestTrading::SigningUser));
        DealMgr()->UpdateAccount(broker);
    }
    CWnd holder;
    holder.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1100, 500), nullptr, 0);
    CQotViewWnd page;
    page.Create(holder, 1);
    page.LoadSet(1);
    CTradeTypeBarDlg keyboard;
    keyboard.Toggle(&holder);
    constexpr int KeyboardBar = 11074;
    // Second, first, second: the broker changes in both directions. The bar of the page, the bar
    // of the keyboard dialog and the mini trade window must all show the account that belongs to
    // him.
    for (auto& [broker, account] : { brokers[1], brokers[0], brokers[1] }) {
        DealMgr()->SetActService(broker);
        for (auto* bar : { page.GetTradeBar(), dynamic_cast<CTradeBar*>(keyboard.GetDlgItem(KeyboardBar)) })
            EXPECT_EQ(bar->GetActiveTradeDlgInterface()->GetOrder()->account, account);
        EXPECT_EQ(window.GetCurrentOrder()->account, account);
    }

    DealMgr()->SetActService(brokers[0].first);
    auto& bar = dynamic_cast<CKBTradeBar&>(*keyboard.GetDlgItem(KeyboardBar));
    auto order = TestDealing::MakeResting("2330.TW");
    // This order waits in the keyboard bar while the user turns to the other broker and back
    // again.
    bar.Order2Ui(&order, FALSE, PriceAsGiven);
    DealMgr()->SetActService(brokers[1].first);
    // From here the time stands still except for MoveClock, so the wait that the checks below
    // depend on does not hang on the speed of the machine.
    HoldClock(GetWallTime());
    MoveClock(1'000'000);
    DealMgr()->SetActService(brokers[0].first); // as when the session with the other ends
    auto& send = *bar.GetWindow(GW_CHILD)->GetDlgItem(COrderForm::SendId);
    auto before = dealing.broker.Orders().size();
    // The order has just come back into sight, so the first Return sends nothing. After the clock
    // has moved on the second one sends it: the broker counts before + 0 orders, then before + 1.
    for (auto sent : { 0u, 1u }) {
        dynamic_cast<CFormControl&>(send).OnKey(VK_RETURN, false);
        EXPECT_EQ(dealing.broker.Orders().size(), before + sent) << "nobody has read it at first";
        MoveClock(1'000'000);
    }
    ReleaseClock();
    keyboard.DestroyWindow();
    holder.DestroyWindow();
}

TEST_F(MiniTrade, IsClosedAndOpenedAsItWasLeft)
{
    auto order = TestDealing::MakeOrder("2330.TW", GX_BS_SELL);
    order.orderType = GX_OT_SHORT;
    order.SetQty(7000);
    window.SetOrder(order, PriceAsGiven);
    Forms().SelectPage(BarFutures);
    auto reopen = [&](const char* place) {
        window.DestroyWindow();
        auto next = std::make_unique<CMiniTradeDlg>(TradePlace(place));
        next->Create(frame);
        auto& forms = static_cast<CMiniTradeMainTab&>(*next->GetDlgItem(TradeTabs));
        // The page is read before the stock tab is selected, so the pair holds both the tab that
        // came up by itself and the order that was kept in another one.
        int page = forms.GetShownPage()->GetTradeType();
        forms.SelectPage(BarStock);
        return std::pair(page, *next->GetCurrentOrder());
    };
    auto [page, kept] = reopen("mini 1");
    EXPECT_EQ(page, BarFutures);
    EXPECT_EQ(std::tuple(kept.symbol, kept.side, kept.orderType, kept.GetQty(), kept.account),
        std::tuple("2330.TW", GX_BS_SELL, GX_OT_SHORT, 7000, TestTrading::StockAccount));
    // What is kept belongs to the place: a window at "mini 2" starts without the order that was
    // left at "mini 1".
    EXPECT_EQ(reopen("mini 2").second.symbol, "");
}

TEST_F(MiniTrade, GoesOnInItsMarketTheNextMorningAndWithOddLotsAfterIt)
{
    PlaceStore store;
    // PassNight drops what the session itself remembers, so whatever the next window still knows
    // must have come through the PlaceStore.
    auto openAnew = [&] {
        window.DestroyWindow();
        PassNight();
        auto next = std::make_unique<CMiniTradeDlg>(TradePlace("mini 1"));
        next->Create(frame);
        next->Show();
        return next;
    };
    for (auto page : { BarOddLot, BarStock }) {
        auto next = openAnew();
        auto& forms = static_cast<CMiniTradeMainTab&>(*next->GetDlgItem(TradeTabs));
        forms.SelectPage(page);
        // Tab 1 is futures in this set of types. The click is the user's own choice of a market,
        // while the SelectPage before it decides which of the two stock tabs he used last.
        user.Click(forms, forms.GetItem(1)->GetRect().CenterPoint());
        EXPECT_EQ(next->GetStockPage(), page);
        next->SetOrder(TestDealing::MakeOrder("AAPL.US"), PriceFromQuote); // that he only looked at
        next = openAnew();
        // The order for AAPL.US did not become his market, since he entered nothing in it. The
        // window opens with futures again and still knows whether stocks meant whole or odd lots.
        EXPECT_EQ(
            std::pair(next->GetCurrentOrder()->market, next->GetStockPage()), std::pair(GX_DEAL_FUTURES, int(page)));
    }
    {
        auto next = openAnew();
        // The same order as above, but now the user types the code himself, and that makes
        // overseas the market in which the next window opens.
        next->SetOrder(TestDealing::MakeOrder("AAPL.US"), PriceFromQuote);
        auto& forms = static_cast<CMiniTradeMainTab&>(*next->GetDlgItem(TradeTabs));
        auto& form = *forms.GetShownPage()->GetWindow(GW_CHILD);
        dynamic_cast<CFormControl&>(*form.GetDlgItem(COrderForm::SymbolId)).Focus();
        user.Type("AAPL");
    }
    EXPECT_EQ(openAnew()->GetCurrentOrder()->market, GX_DEAL_OVERSEAS) << "where he has typed a code";
}

TEST_F(MiniTrade, OrderEntryOnAPageCountsSharesTheNextMorningToo)
{
    window.DestroyWindow();
    PlaceStore store;
    PassNight(); // a login finds it
    // Plays the pane around the page and collects the messages that the page sends to it.
    Receiver pane;
    pane.MoveWindow(0, 0, 424, 300);
    pane.ShowWindow(SW_SHOW);
    std::unique_ptr<CWnd> view;
    // Makes the page anew; stored is the type that was saved with it. The type that comes up can
    // differ, because what the user chose or left last may count for more.
    auto open = [&](int stored) {
        view = MakeReportView(LayoutOrderEntry);
        IReportView::Setup setup { .place = { "entry", "bar" }, .dealType = stored };
        EXPECT_TRUE(dynamic_cast<IReportView&>(*view).CreateView(&pane, setup));
        view->MoveWindow(0, 0, 424, 300);
        view->ShowWindow(SW_SHOW);
        return static_cast<CMiniTradeMainTab*>(view->GetDlgItem(TradeTabs));
    };
    auto lookAt = [&](const char* symbol) {
        view->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol));
        return static_cast<CMiniTradeMainTab&>(*view->GetDlgItem(TradeTabs)).GetShownPage()->GetTradeType();
    };
    auto choose = [&](CMiniTradeMainTab& forms, int type) {
        forms.SelectPage(type);
        user.Click(forms, forms.GetItem(forms.GetCurSel())->GetRect().CenterPoint());
    };
    choose(*open(BarStock), BarOddLot);
    EXPECT_EQ(lookAt("FITX*1.TF"), BarFutures);
    // Just one message: the choice of odd lots is reported so that it can be saved, while the turn
    // to futures that a symbol brought about is not.
    EXPECT_EQ(pane.received, (std::vector { std::pair(WM_MINITRADE_DEALTYPE, int(BarOddLot)) })) << "as he chose";
    EXPECT_EQ(open(BarOddLot)->GetShownPage()->GetTradeType(), BarFutures) << "as he left it";
    for (auto stored : { BarStock, BarOddLot }) { // the page may not have been saved
        view.reset();
        PassNight();
        // After the night both stored types lead to odd lots, since the user's last choice is
        // remembered apart from the page. The futures symbol that he only looked at has no say.
        EXPECT_EQ(open(stored)->GetShownPage()->GetTradeType(), BarOddLot) << stored;
        EXPECT_EQ(lookAt("FITX*1.TF"), BarFutures);
        // A stock symbol goes to the stock tab he chose last, so it leads from futures back to odd
        // lots and not to BarStock.
        EXPECT_EQ(lookAt("2330.TW"), BarOddLot) << stored;
    }

    // The markets of these two are the same, and the page stays open.
    constexpr auto First = "K200000002", Second = TestTrading::SigningUser;
    // Changes the client under an open page and then tells the page, as happens after a login.
    auto changeClient = [&](const char* next) {
        ChangeClient(next);
        dynamic_cast<IReportView&>(*view).RefreshAfterTradeLogin();
        return static_cast<CMiniTradeMainTab&>(*view->GetDlgItem(TradeTabs)).GetShownPage()->GetTradeType();
    };
    ChangeClient(First);
    choose(*open(BarStock), BarOddLot);
    view.reset();
    ChangeClient(Second);
    // The second client has chosen nothing yet, so the stored type counts for him. When the first
    // one comes back, his odd lots take over on the page that is already open.
    EXPECT_EQ(open(BarStock)->GetShownPage()->GetTradeType(), BarStock);
    EXPECT_EQ(changeClient(First), BarOddLot);
    EXPECT_EQ(lookAt("2330.TW"), BarOddLot);
    choose(*open(BarStock), BarFutures);
    // A choice made on the open page itself stays when the client changes, unlike a type that was
    // only stored or remembered.
    EXPECT_EQ(changeClient(Second), BarFutures) << "chosen on this page";
}

TEST_F(MiniTrade, APageThatGoesWithItsClientComesBackWithHim)
{
    constexpr auto WithoutOverseas = "K200000002";
    ASSERT_TRUE(dealing.SignIn(WithoutOverseas));
    auto order = TestDealing::MakeOrder("AAPL.US", GX_BS_SELL, 7);
    ASSERT_TRUE(window.SetOrder(order, PriceAsGiven));
    // Odd lots are shown just before overseas, which makes them the tab to return to when the
    // overseas tab goes.
    Forms().SelectPage(BarOddLot);
    Forms().SelectPage(BarOverseas);
    auto shown = [&](bool isOn) {
        // Only the user with the overseas account comes and goes. The client without one stays
        // signed in throughout, so the other tabs remain.
        isOn ? void(dealing.SignIn(TestTrading::User)) : void(GxPLogout(dealing.service, TestTrading::User));
        DealMgr()->UpdateAccount();
        Forms().ApplyTradeState(DealMgr()->GetActServiceTSID(), true);
        return std::pair(Forms().GetShownPage()->GetTradeType(), window.GetCurrentOrder()->symbol);
    };
    EXPECT_EQ(shown(false), std::pair(int(BarOddLot), CString()));
    // The order for AAPL.US was not lost with its tab: it returns together with the account.
    EXPECT_EQ(shown(true), std::pair(int(BarOverseas), order.symbol));
}

TEST_F(MiniTrade, TheSingleQuoteFollowsTheFormsWhileTheUserWantsThat)
{
    auto follow = [&](const char* symbol) {
        auto order = TestDealing::MakeOrder(symbol);
        // Stands for a form that reports its symbol. The message may carry a pointer to a local
        // order, because SendMessage returns only after it has been handled.
        window.SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionSymbolShown), reinterpret_cast<LPARAM>(&order));
        return SingleSymbol();
    };
    EXPECT_EQ(follow("2330.TW"), "2330.TW");
    auto& page = Show<CMiniTradeQuoteWnd>(0);
    page.SendMessage(WM_COMMAND, Synchronize);
    // The command toggles. With it off, the report of 2317.TW leaves the quote at 2330.TW, and a
    // newly read MiniTradeQuoteFile already has the choice.
    EXPECT_EQ(follow("2317.TW"), "2330.TW");
    EXPECT_FALSE(MiniTradeQuoteFile().IsSynchronized());
    page.SendMessage(WM_COMMAND, Synchronize);
    EXPECT_EQ(follow("2888.TW"), "2888.TW");
    window.SetOrder(TestDealing::MakeOrder("2317.TW"), PriceAsGiven); // a price was clicked elsewhere
    EXPECT_EQ(SingleSymbol(), "2317.TW");
}

TEST_F(MiniTrade, KeepsOneSectionAndItsHeight)
{
    auto size = [&] {
        CRect rect;
        window.GetWindowRect(rect);
        return rect.Size();
    };
    auto both = size();
    window.SendMessage(WM_COMMAND, ShowTrade);
    EXPECT_FALSE(Forms().IsWindowVisible());
    auto quotes = size();
    Answer(IDOK);
    ReleaseClock();
    // The quotes are now the only section. Hiding them too would leave an empty window, so the
    // command must change neither what is visible nor the size.
    window.SendMessage(WM_COMMAND, ShowQuotes);
    EXPECT_TRUE(Quotes().IsWindowVisible());
    EXPECT_EQ(size(), quotes);
    window.SendMessage(WM_COMMAND, ShowTrade);
    EXPECT_EQ(size(), both);
    window.SendMessage(WM_COMMAND, ShowQuotes);
    EXPECT_TRUE(Forms().IsWindowVisible());
    EXPECT_LT(size().cx, both.cx);
    // Without the quotes the window gets narrower but keeps its height, so the forms do not jump
    // to another size.
    EXPECT_EQ(size().cy, both.cy);
}

// The middle of a nine-grid page is low.
TEST_F(MiniTrade, OrderEntryOnAPageShowsAllOfTheFormInALowCell)
{
    auto view = MakeReportView(LayoutOrderEntry);
    ASSERT_TRUE(view);
    ASSERT_TRUE(
        dynamic_cast<IReportView&>(*view).CreateView(&frame, { .place = { "entry", "" }, .dealType = BarFutures }));
    view->MoveWindow(0, 0, 424, 156);
    view->ShowWindow(SW_SHOW);
    app.Pump();
    auto& forms = static_cast<CMiniTradeMainTab&>(*view->GetDlgItem(TradeTabs));
    EXPECT_EQ(forms.GetShownPage()->GetTradeType(), BarFutures);
    for (auto* symbol : { "FITX*1.TF", "2330.TW" }) {
        view->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol));
        auto entered = *forms.GetShownPage()->GetOrder();
        entered.side = GX_BS_SELL;
        entered.orderType = GX_OT_NONE; // as a command does that only names a side
        entered.price = 0;
        // With neither price nor quantity the side is all that the user has entered, and even that
        // must survive when the page names the same symbol once more.
        entered.SetQty(0);
        ASSERT_TRUE(forms.SetOrder(entered, PriceFromQuote));
        view->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol));
        EXPECT_TRUE(forms.GetShownPage()->GetOrder()->IsSell()) << "the same symbol again keeps what is entered";
    }
    EXPECT_EQ(forms.GetShownSymbol(), "2330.TW");
    auto entered = *forms.GetShownPage()->GetOrder();
    entered.SetQty(5000);
    ASSERT_TRUE(forms.SetOrder(entered, PriceFromQuote));
    // In the loop above FITX*1.TF gave way to 2330.TW, as no quantity was entered. With 5000 in
    // the form the page's new symbol must not replace the order.
    view->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>("2317.TW"));
    EXPECT_EQ(forms.GetShownSymbol(), "2330.TW") << "an order with a quantity of the user's stays";

    auto& form = *forms.GetShownPage()->GetWindow(GW_CHILD);
    CRect area;
    form.GetClientRect(area);
    for (auto* control = form.GetWindow(GW_CHILD); control; control = control->GetWindow(GW_HWNDNEXT)) {
        CRect place;
        control->GetWindowRect(place);
        form.ScreenToClient(place);
        // The intersection equals the rectangle only if the control lies wholly inside the form's
        // client area. Hidden controls may lie outside.
        EXPECT_TRUE(!control->IsWindowVisible() || (area & place) == place) << control->GetDlgCtrlID();
    }
    // Writes a picture for looking at only if the environment names a folder. The checks above do
    // not depend on it.
    if (auto* folder = std::getenv("PICTURES"))
        SavePicture(*view, FormatText("%s/entry.png", folder).c_str());
    view->DestroyWindow();
}

TEST_F(MiniTrade, OrderEntryOnAPageTakesASpreadThatIsTradedAtZero)
{
    auto view = MakeReportView(LayoutOrderEntry);
    auto& entry = dynamic_cast<IReportView&>(*view);
    ASSERT_TRUE(entry.CreateView(&frame, { .place = { "entry", "" } }));
    auto spread = TestDealing::MakeSpread(GX_BS_BUY);
    spread.price = 0;
    entry.SetOrder(spread, PriceAsGiven);
    auto& shown = *static_cast<CMiniTradeMainTab&>(*view->GetDlgItem(TradeTabs)).GetShownPage()->GetOrder();
    // The symbol is checked along with the price, since a form that had refused the order could
    // show a zero as well.
    EXPECT_EQ(std::pair(shown.symbol, shown.price), std::pair(spread.symbol, 0.));
    view->DestroyWindow();
}

TEST_F(MiniTrade, OrderEntryOnAPageTurnsToItsMarketWhenALoginBringsThat)
{
    dealing.SignOut();
    DealMgr()->UpdateAccount();
    auto view = MakeReportView(LayoutOrderEntry);
    auto& entry = dynamic_cast<IReportView&>(*view);
    // Nobody is signed in, and without an overseas account there is no such tab. The page has to
    // remember the type it was asked for until RefreshAfterTradeLogin finds the account.
    ASSERT_TRUE(entry.CreateView(&frame, { .place = { "entry", "" }, .dealType = BarOverseas }));
    dealing.SignIn(TestTrading::User);
    DealMgr()->UpdateAccount();
    entry.RefreshAfterTradeLogin();
    auto& forms = static_cast<CMiniTradeMainTab&>(*view->GetDlgItem(TradeTabs));
    EXPECT_EQ(forms.GetShownPage()->GetTradeType(), BarOverseas);
    view->DestroyWindow();
}

TEST_F(MiniTrade, AnOldOrDamagedFileMakesWayAndANewerOneStaysAsItIs)
{
    auto path = MiniTradeQuoteFile::GetPath();
    struct {
        const char* text;
        int fontSize;
        bool isSynchronized;
    } cases[] = {
        { "<Mode Version='109' MiniTradeFontSize='20'><TickQuote MiniTradeSyn='0'/></Mode>", fonts.GetDefaultFontSize(),
            true },
        { "<Mode MiniTradeFontSize='20'/>", fonts.GetDefaultFontSize(), true },
        { "<Mode Version='116' MiniTr", fonts.GetDefaultFontSize(), true },
        { "<Mode Version='110' MiniTradeFontSize='20'><Other/><TickQuote MiniTradeSyn='0'/></Mode>", 20, false },
        { "<Mode Version='116' MiniTradeFontSize='20'/>", 20, true },
    };
    for (auto& c : cases) {
        std::ofstream(ToNativePath(path)) << c.text;
        MiniTradeQuoteFile file;
        EXPECT_EQ(file.GetFontSize(), c.fontSize) << c.text;
        EXPECT_EQ(file.IsSynchronized(), c.isSynchronized) << c.text;
        // Whatever was there before, a setting that is written now must be found by the next
        // object that reads the file.
        file.SetFontSize(24);
        EXPECT_EQ(MiniTradeQuoteFile().GetFontSize(), 24) << c.text;
    }
}

TEST_F(MiniTrade, WhatIsSetInOneWindowOutlastsWhatIsSetInTheOther)
{
    // Both objects exist before either of them writes. When the second one saves its font size, it
    // must not put back the synchronization that it knew from before the first one's change.
    MiniTradeQuoteFile one, other;
    one.SetSynchronized(false);
    other.SetFontSize(24);
    EXPECT_FALSE(MiniTradeQuoteFile().IsSynchronized());
    EXPECT_EQ(MiniTradeQuoteFile().GetFontSize(), 24);
}

TEST_F(MiniTrade, ARowGoesToTheFormAndADoubleClickOrEnterToItsOwnTab)
{
    auto& page = Show<CMiniTradeUDQuoteWnd>(1);
    auto& grid = *page.GetPane().GetGrids().GetGrid(0);
    user.Click(grid, CellOf(page, "2317.TW"));
    EXPECT_EQ(Forms().GetShownSymbol(), "2317.TW");
    // A single click reaches the form alone; the single quote stays empty. The Up key then goes
    // from the second row to the first, and the form follows that too.
    EXPECT_EQ(SingleSymbol(), "");
    user.Key(VK_UP);
    EXPECT_EQ(Forms().GetShownSymbol(), "2330.TW");
    user.Key(VK_RETURN);
    EXPECT_EQ(SingleSymbol(), "2330.TW");
    // Return has turned to the tab of the single quote, so the list has to be brought back before
    // one of its rows can be clicked.
    Show<CMiniTradeUDQuoteWnd>(1);
    user.DoubleClick(grid, CellOf(page, "2317.TW"));
    EXPECT_EQ(Quotes().GetCurSel(), 0);
    EXPECT_EQ(SingleSymbol(), "2317.TW");
    EXPECT_TRUE(dealing.broker.Orders().empty());
}

}

TEST_F(MiniTrade, ItsQuoteFollowsAStockToTheNewBoard)
{
    Market().Seek(Market().TheWorld().options.date, 103900);
    Advance(500);
    auto& page = dynamic_cast<CMiniTradeQuoteWnd&>(*CWnd::FromHandle(Quotes().GetItem(0)->GetHandle()));
    page.SetSymbol(market::ScriptSymbols::EmergingBefore);
    // The page is given the symbol from before the change of board. Nothing sets it again below,
    // so only the passing time and the market can bring the new one.
    EXPECT_EQ(SingleSymbol(), market::ScriptSymbols::EmergingBefore);
    Advance(120'000);
    EXPECT_EQ(SingleSymbol(), market::ScriptSymbols::ListedLate);
}
