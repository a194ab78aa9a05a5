#include "trade/views/QotBucketWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/forms/OrderForm.h"
#include "libs/orders/tests/Desk.h"
#include "libs/orders/TradeLayouts.h"
#include "libs/orders/TradeUtility.h"
#include "platform/base/clock.h"
#include "platform/ctl/listbox.h"
#include "platform/file/file.h"
#include "platform/win/hand.h"
#include "trade/views/multi/ViewTradeM.h"
#include "trade/views/QotView.h"
#include "trade/views/tests/ManagerWnd.h"

#include <filesystem>

namespace {

struct BucketWnd : Desk {
    BucketWnd()
    {
        char name[] = "/tmp/bucketsXXXXXX";
        folder = mkdtemp(name);
        store.Load(folder);
        for (auto* each : { &first, &second }) {
            each->SetInstance("X");
            each->Create(window, 1);
            each->SelectTradeViewSet(CQotBucketWnd::StockSet);
        }
    }
    ~BucketWnd() override
    {
        first.DestroyWindow();
        second.DestroyWindow();
        std::filesystem::remove_all(folder.Std());
    }

    static std::vector<CString> Captions(CQotBucketWnd& buckets)
    {
        std::vector<CString> captions;
        for (int i = 0; i < buckets.GetTabs().GetItemCount(); ++i)
            captions.push_back(buckets.GetTabCaption(i));
        return captions;
    }
    static std::vector<CString> Rows(CQotBucketWnd& buckets)
    {
        std::vector<CString> symbols;
        auto* page = dynamic_cast<CViewTradeM*>(buckets.GetTabs().GetShownPage());
        for (int i = 0; page && i < page->GetGrid().GetRecords()->GetCount(); ++i)
            symbols.push_back(CStockTradeRec::OrderOf(page->GetGrid().GetRecords()->GetAt(i))->symbol);
        return symbols;
    }
    LRESULT Hand(std::vector<COrder>& orders)
    {
        COrderArray list;
        ListOrders(orders, list);
        return first.SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddListToBucket), reinterpret_cast<LPARAM>(&list));
    }
    void Tell(BOOL isOn) // after a login or logout
    {
        DealMgr()->UpdateAccount();
        QosTSState state { .on = isOn };
        CopyFixed(state.tsid, DealMgr()->GetActServiceTSID());
        for (CWnd* each : std::initializer_list<CWnd*> { &manager, &first, &second })
            each->SendMessage(WM_QOS_NOTIFY, QOS_TradeService, reinterpret_cast<LPARAM>(&state));
    }
    // What has turned by itself sends nothing until the user can have seen it.
    void ExpectNoPressAfter(TradeHost& host, const std::function<void()>& turn)
    {
        setting.OrderOptions[WordStock] = setting.OrderOptions[WordFutures] = OptionNoConfirm;
        app.Pump();
        HoldClock(GetWallTime());
        NoteLook();
        user.isHurried = true;
        MoveClock(1);
        turn();
        for (int sent : { 0, 1 }) {
            user.Click(*host.GetShownLeafPage()->GetDlgItem(CViewTradeM::SendButton));
            EXPECT_EQ(CountOrders(), sent);
            MoveClock(HandDelay);
        }
        ReleaseClock();
    }
    void Command(UINT id) { first.SendMessage(WM_COMMAND, id); }
    void NameNext(const char* name)
    {
        modal.OnNext([=](CWnd& dialog) {
            dialog.SetDlgItemText(1121, name);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
    }

    CManagerWnd manager;
    CBucketOrderMgr& store = *manager.GetFeatures().Find<IOrderBucketsFeature>()->GetBucketOrderMgr();
    CString folder;
    CQotBucketWnd first, second;
};

// Of the trade workspace, without a frame.
class CLoneTradeView : public CQotView {
public:
    CLoneTradeView()
    {
        m_layout.InitAppData(~DWORD {}, DealMgr()->GetActServiceTSID());
        for (auto& list : m_layout.GetNode().SelectNodes("GroupDoc/View-0")) // which this program lacks
            list.SetAttribute("Class", "CCountingPage");
    }
    CXTPPropExchangeXMLNode* GetFrameTradeNode(CWnd*) override { return &m_layout; }

private:
    CQotAppProp m_layout;
};

using Names = std::vector<CString>;

}

TEST_F(BucketWnd, OrdersGoToTheBucketOfTheirMarketOrNotAtAll)
{
    std::vector orders { Make("2330.TW"), Make("2317.TW") };
    EXPECT_TRUE(Hand(orders));
    EXPECT_EQ(Rows(first), (Names { "2330.TW", "2317.TW" }));
    EXPECT_EQ(Rows(second), Rows(first));

    std::vector faulty { Make("2330.TW"), Make("2330.TW") };
    faulty[1].price = 1; // below the day's limit
    modal.AnswerNext(IDNO);
    EXPECT_FALSE(Hand(faulty));
    std::vector offTick { Make("0700.HK", GX_BS_BUY, 100) };
    offTick[0].price += 0.01;
    modal.AnswerNext(IDNO);
    EXPECT_FALSE(Hand(offTick));
    EXPECT_EQ(Rows(first).size(), 2u);

    auto contract = CStockMgr2::arrFutures.LookupFromTargetID("FITX00.TF")->futures[0].symbol;
    std::vector mixed { Make("2888.TW"), Make(contract) };
    EXPECT_TRUE(Hand(mixed));
    EXPECT_EQ(first.GetTradeViewSet(), CQotBucketWnd::FutOptSet);
    EXPECT_EQ(Rows(first), (Names { contract }));
    EXPECT_EQ(Rows(second).size(), 3u);
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(BucketWnd, WhoeverPreparesOddLotsStaysThereWhenHisOrderOpensAnotherMarket)
{
    auto& bar = *first.GetTradeBar();
    for (auto& order : { Make(TestDealing::EmergingStock()), Make("2330.TW", GX_BS_BUY, 50, GX_TT_INTRADAYODD) }) {
        bar.ChangeTrade(CTradeUtility::TransTTToTradeType(order.tradeType));
        std::vector orders { order };
        EXPECT_TRUE(Hand(orders));
    }
    EXPECT_EQ(bar.GetTrade(), BarOddLot) << "the next 50 would be lots";
    constexpr UINT Stocks = 6711, FutOpt = 6712;
    Command(FutOpt);
    Command(Stocks);
    EXPECT_EQ(bar.GetTrade(), BarStock);
}

TEST_F(BucketWnd, AllWindowsOfAnOwnerShowTheSameBuckets)
{
    enum : UINT { Add = 25156, Delete, Rename, Reorder };
    EXPECT_EQ(Captions(second), (Names { "暫存匣1", "暫存匣2", "暫存匣3" }));
    NameNext("new");
    Command(Add);
    EXPECT_EQ(first.GetTabs().GetCurSel(), 3);
    NameNext("暫存匣1"); // taken
    modal.AnswerNext(IDOK);
    Command(Rename);
    NameNext("last");
    Command(Rename);
    modal.OnNext([](CWnd& dialog) {
        dynamic_cast<CListBox&>(*dialog.GetDlgItem(1225)).SetCurSel(1);
        dialog.SendMessage(WM_COMMAND, 1102);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Command(Reorder);
    EXPECT_EQ(Captions(first), (Names { "暫存匣1", "暫存匣3", "暫存匣2", "last" }));
    EXPECT_EQ(first.GetTabCaption(first.GetTabs().GetCurSel()), "last");
    EXPECT_EQ(Captions(second), Captions(first));

    second.GetTabs().Select(3);
    modal.AnswerNext(IDOK);
    Command(Delete);
    EXPECT_EQ(Captions(second), (Names { "暫存匣1", "暫存匣3", "暫存匣2" }));

    first.GetTabs().Select(1);
    first.SaveGroup();
    first.SelectTradeViewSet(CQotBucketWnd::StockSet);
    EXPECT_EQ(first.GetTabs().GetCurSel(), 1);
    first.DestroyWindow();
    EXPECT_TRUE(first.Create(window, 1)) << "after the next login";
}

TEST_F(BucketWnd, ABucketIsDeletedWithTheOrdersThatWereSeenAndNoOthers)
{
    constexpr UINT Delete = 25157;
    std::vector orders { Make("2330.TW"), Make("2317.TW") };
    orders[1].SetAccount(*DealMgr()->GetTradeService()->FindAccount(TestTrading::SecondStockAccount));
    EXPECT_TRUE(Hand(orders));
    auto* page = dynamic_cast<CViewTradeM*>(first.GetTabs().GetShownPage());
    auto& box = static_cast<CComboBox&>(*page->GetDlgItem(CViewTradeM::AccountFilter));
    auto answer = [&](int choice, const char* text) {
        box.SetCurSel(choice);
        page->SendMessage(
            WM_COMMAND, MAKEWPARAM(CViewTradeM::AccountFilter, CBN_SELCHANGE), reinterpret_cast<LPARAM>(box.m_hWnd));
        modal.OnNext([=](CWnd& dialog) {
            EXPECT_TRUE(ShowsText(dialog, text));
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        Command(Delete);
        return first.GetTabs().GetItemCount();
    };
    EXPECT_EQ(answer(1, "此暫存匣還有 1 筆委託未顯示，請先選擇「全部帳號」"), 3);
    EXPECT_EQ(answer(0, "確定要刪除此暫存匣和其中的 2 筆委託?"), 2);
}

// As when another trade service has logged in: a row must not stand for the order that now has its key.
TEST_F(BucketWnd, OpenWindowsFollowAReload)
{
    std::vector orders { Make("2330.TW"), Make("2317.TW"), Make("2412.TW") };
    EXPECT_TRUE(Hand(orders));
    auto tab = store.GetGroupTabs("X", BucketStock)[0]->Key;
    COrderArray stored;
    store.FindTab(tab)->GetOrders(&stored);
    store.RemoveOrder(window.m_hWnd, tab, COrder(*stored[0]));
    store.Load(folder);
    auto* page = dynamic_cast<CViewTradeM*>(first.GetTabs().GetShownPage());
    auto shown = *CStockTradeRec::OrderOf(page->GetGrid().GetRecords()->GetAt(0));
    EXPECT_EQ(shown.symbol, "2317.TW");
    store.RemoveOrder(window.m_hWnd, tab, shown);
    EXPECT_EQ(Rows(first), (Names { "2412.TW" }));

    store.Save();
    auto file = folder + "/OrderBucket.xml";
    auto content = ReadWholeFile(file).value_or("");
    content.replace(content.find(tab.Std()), tab.Std().size(), "{of another machine}");
    WriteWholeFile(file, content);
    store.Load(folder);
    EXPECT_EQ(Rows(second), (Names { "2412.TW" }));
}

// With what the user is typing, though the other one's order goes and comes.
TEST_F(BucketWnd, OneMoreIdLeavesThePagesAsTheyAre)
{
    constexpr auto Guest = "K200000002", GuestAccount = "9800-0000058";
    trading.SignIn(Guest);
    Tell(TRUE);
    std::vector orders { Make("2330.TW"), Make("2317.TW") };
    orders[1].SetAccount(*DealMgr()->GetTradeService()->FindAccount(GuestAccount));
    EXPECT_TRUE(Hand(orders));
    auto* page = dynamic_cast<CViewTradeM*>(first.GetTabs().GetShownPage());
    auto& grid = page->GetGrid();
    auto isQuantity
        = [&](int column) { return grid.FieldOf(*grid.GetColumns()->GetAt(column)) == OrderField::Quantity; };
    int column = 0;
    while (!isQuantity(column))
        ++column;
    app.Pump();
    ASSERT_TRUE(grid.EditItem(grid.GetRows()->GetAt(0), grid.GetColumns()->GetAt(column)));
    for (std::size_t rows : { 1, 2 }) {
        if (rows == 1)
            GxPLogout(trading.service, Guest);
        else
            trading.SignIn(Guest);
        Tell(TRUE);
        EXPECT_EQ(first.GetTabs().GetShownPage(), page);
        EXPECT_EQ(Rows(first).size(), rows);
        EXPECT_TRUE(grid.GetEditor()->IsOpen());
    }
    auto window = page->m_hWnd;
    Tell(FALSE);
    Tell(TRUE); // another user, perhaps
    EXPECT_FALSE(IsWindow(window));
}

TEST_F(BucketWnd, EachTabShowsItsOwnOrders)
{
    std::vector orders { Make("2330.TW") };
    EXPECT_TRUE(Hand(orders));
    auto& tabs = first.GetTabs();
    tabs.SetSelectedItem(tabs.GetItem(1));
    ASSERT_TRUE(tabs.GetShownPage());
    EXPECT_TRUE(tabs.GetShownPage()->IsWindowVisible());
    EXPECT_TRUE(Rows(first).empty());
    EXPECT_FALSE(tabs.GetPage(0)->IsWindowVisible());
    std::vector others { Make("2317.TW") };
    EXPECT_TRUE(Hand(others));
    EXPECT_EQ(Rows(first), (Names { "2317.TW" }));
    EXPECT_EQ(Rows(second), (Names { "2330.TW" }));
}

TEST_F(BucketWnd, TheBarAboveAFolderPageCollectsWhileOrdersAreShown)
{
    CQotViewWnd host;
    host.Create(window, 1);
    host.LoadSet(1);
    auto& bar = *host.GetTradeBar();
    first.SetHostedInFolder(&host);
    first.SelectTradeViewSet(CQotBucketWnd::StockSet);
    auto& tabs = first.GetTabs();
    for (int tab : { 1, 0, 1 }) {
        tabs.Select(tab);
        EXPECT_TRUE(bar.m_isMultiOrder) << tab;
    }
    tabs.GetShownPage()->ShowWindow(SW_HIDE);
    EXPECT_FALSE(bar.m_isMultiOrder);
    first.DestroyWindow();
}

TEST_F(BucketWnd, ALookAtAnAccountLeavesABarOnOddLots)
{
    auto& view = *new CLoneTradeView;
    view.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1100, 600), &window, 2);
    for (auto [chosen, page] : { std::pair(GroupOddLot, BarOddLot), { GroupStock, BarStock } }) {
        for (auto group : { chosen, GroupFutOpt, GroupStockAccount })
            view.ChangeGroup(group);
        EXPECT_EQ(view.GetTradeBar()->GetTrade(), page);
    }
    view.DestroyWindow();
}

TEST_F(BucketWnd, APageThatTheProgramTurnsToTakesNoPressThatWasMeantForTheLast)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    second.ShowWindow(SW_HIDE);
    first.MoveWindow(0, 0, 1100, 600);
    std::vector orders { Make("2330.TW") };
    ASSERT_TRUE(Hand(orders));
    first.SelectPage(1);
    app.Pump();

    HoldClock(GetWallTime());
    NoteLook();
    user.isHurried = true;
    MoveClock(1);
    auto countAfterClick = [&] {
        user.Click(*first.GetShownLeafPage()->GetDlgItem(CViewTradeM::SendButton));
        return CountOrders();
    };
    first.SelectPage(0);
    EXPECT_EQ(countAfterClick(), 0);
    MoveClock(HandDelay);
    EXPECT_EQ(countAfterClick(), 1);
    ReleaseClock();
}

TEST_F(BucketWnd, AFolderThatTurnsToAnotherMarketTakesNoPressThatWasMeantForTheLast)
{
    setting.OrderOptions[WordStock] = setting.OrderOptions[WordFutures] = OptionNoConfirm;
    second.ShowWindow(SW_HIDE);
    first.MoveWindow(0, 0, 1100, 600);
    auto contract = CStockMgr2::arrFutures.LookupFromTargetID("FITX00.TF")->futures[0].symbol;
    std::vector future { Make(contract) }, stock { Make("2330.TW") }, moreFutures = future, moreStocks = stock;
    ASSERT_TRUE(Hand(future));
    ASSERT_TRUE(Hand(stock));
    app.Pump();

    HoldClock(GetWallTime());
    NoteLook();
    user.isHurried = true;
    auto countAfter = [&](std::vector<COrder>& added) {
        MoveClock(1);
        EXPECT_TRUE(Hand(added));
        user.Click(*first.GetShownLeafPage()->GetDlgItem(CViewTradeM::SendButton));
        return CountOrders();
    };
    EXPECT_EQ(countAfter(moreFutures), 0);
    MoveClock(HandDelay);
    EXPECT_EQ(countAfter(future), 3) << "who adds one there may send them at once";
    MoveClock(HandDelay);
    EXPECT_EQ(countAfter(moreStocks), 3);
    ReleaseClock();
}

TEST_F(BucketWnd, AFolderWhoseMarketLeavesWithItsClientTakesNoPressThatWasMeantForIt)
{
    constexpr auto OnlyStocks = "K200000002", OnlyFutures = "K200000004";
    second.ShowWindow(SW_HIDE);
    first.MoveWindow(0, 0, 1100, 600);
    trading.SignIn(OnlyStocks);
    trading.SignIn(OnlyFutures);
    GxPLogout(trading.service, TestTrading::User);
    Tell(TRUE);
    for (auto* client : { OnlyStocks, OnlyFutures }) {
        setting.FollowClient(client);
        setting.OrderOptions[WordStock] = setting.OrderOptions[WordFutures] = OptionNoConfirm;
    }
    auto contract = CStockMgr2::arrFutures.LookupFromTargetID("FITX00.TF")->futures[0].symbol;
    std::vector forgotten { Make("2330.TW") }, seen { Make(contract) };
    forgotten[0].SetAccount(*DealMgr()->GetTradeService()->FindAccount("9800-0000058"));
    seen[0].SetAccount(*DealMgr()->GetTradeService()->FindAccount("9801-0000074"));
    ASSERT_TRUE(Hand(forgotten));
    ASSERT_TRUE(Hand(seen));
    ExpectNoPressAfter(first, [&] {
        GxPLogout(trading.service, OnlyFutures);
        Tell(TRUE);
        EXPECT_EQ(Rows(first), (Names { "2330.TW" }));
    });
}

TEST_F(BucketWnd, AGroupThatTheWorkspaceTurnsToTakesNoPressThatWasMeantForTheLast)
{
    first.ShowWindow(SW_HIDE);
    second.ShowWindow(SW_HIDE);
    auto& view = *new CLoneTradeView;
    view.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1100, 600), &window, 2);
    for (auto [group, symbol] : { std::pair(GroupStock, "2330.TW"), { GroupFutOpt, "FITX*1.TF" } }) {
        std::vector orders { Make(symbol) };
        COrderArray list;
        ListOrders(orders, list);
        view.ChangeGroup(group);
        ASSERT_TRUE(view.ShowOrderBucketPage(LocationOrderBucket, reinterpret_cast<LPARAM>(&list)));
    }
    ExpectNoPressAfter(view, [&] {
        view.ChangeGroup(GroupFutOpt);
        EXPECT_FALSE(HasJustCome(view.GetTabs())) << "where the user has turned himself, he may go on at once";
        view.TurnBarTo(GroupStock);
    });
    view.GetTradeBar()->GetTopWindow()->GetDlgItem(COrderForm::PagesId)->SetFocus();
    user.Key(VK_LEFT);
    EXPECT_NE(view.GetGroupIndex(), GroupStock);
    EXPECT_FALSE(HasJustCome(view.GetTabs())) << "he has chosen another market in the bar";
    view.DestroyWindow();
}

TEST_F(BucketWnd, ABarGoesOnCollectingOrSendingInAnotherMarket)
{
    setting.OrderOptions[WordStock] = setting.OrderOptions[WordFutures] = OptionNoConfirm;
    auto& view = *new CLoneTradeView;
    view.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1100, 600), &window, 2);
    view.ChangeGroup(GroupStock);
    view.SelectPage(view.GetViewLocation(LocationOrderBucket).viewIndex);
    auto& bar = *view.GetTradeBar();
    auto control = [&](int id) -> auto& { return dynamic_cast<CFormControl&>(*bar.GetTopWindow()->GetDlgItem(id)); };
    for (auto& symbol : { TestDealing::EmergingStock(), CString("2330.TW"), CString("FITX*1.TF") }) {
        control(COrderForm::SymbolId).Focus();
        user.Type(symbol.SpanExcluding("."));
        auto entered = Make(symbol);
        bar.GetActiveTradeDlgDealHelper()->LoadOrder(&entered, FALSE);
        NoteLook();
        control(COrderForm::SendId).OnKey(VK_RETURN, false);
        auto* page = dynamic_cast<CViewTradeM*>(view.GetShownLeafPage());
        ASSERT_TRUE(page) << symbol;
        EXPECT_EQ(page->CountShown(), 1) << symbol;
    }
    EXPECT_EQ(CountOrders(), 0);
    // As when the last client leaves who has accounts in his market. The pages of an account have none for it.
    for (auto group : { GroupOddLot, GroupFutOptAccount, GroupStockAccount }) {
        view.TurnBarTo(group);
        EXPECT_TRUE(bar.m_isMultiOrder) << group;
    }
    view.SelectPage(0);
    EXPECT_FALSE(bar.m_isMultiOrder);
    view.FollowBar(BarStock); // where he has left the other page
    EXPECT_FALSE(bar.m_isMultiOrder);
    view.DestroyWindow();
}
