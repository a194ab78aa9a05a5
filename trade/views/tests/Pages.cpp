#include "demo/testing/TestDealing.h"
#include "platform/gdi/shade.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "platform/win/scheme.h"
#include "shell/tests/PlainFrames.h"
#include "trade/views/TradeBook.h"
#include "trade/views/TradeLayoutOwner.h"
#include "trade/views/ViewTabContainer.h"
#include "trade/views/ViewTitleReport.h"
#include "trade/views/ViewTrade.h"

#include <gtest/gtest.h>

// Counts how often it was shown, also over its ends.
class CCountingPage : public CViewStrategyBaseFooter {
public:
    DECLARE_DYNCREATE(CCountingPage)
    void OnInitialUpdate() override { ++showings; }
    void DoPropExchange(CXTPPropExchange* exchange) override { PX_Int(exchange, "Showings", showings); }
    int showings = 0;
};
IMPLEMENT_DYNCREATE(CCountingPage, CViewStrategyBaseFooter)

namespace {

class CHoldingsPage : public CViewStrategyTitleReport {
public:
    void AddAccountBox() { m_accountBox.Create(WS_CHILD | CBS_DROPDOWNLIST, CRect(0, 0, 200, 200), this, AccountBox); }
    int results = 0;

private:
    std::vector<int> GetAccountKinds() const override { return { GX_ACCOUNT_STOCK }; }
    BOOL MakeRequest() override
    {
        CComPtr<ITSRequest> request;
        return GxPRequest_QueryHolding(DealMgr()->GetTSObject(), &request, {}) && RunRequest(request);
    }
    void OnRequestResult(ITSResult&) override { ++results; }
};

struct TradePages : testing::Test, TestQuotes {
    TradePages()
    {
        window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1100, 500), nullptr, 0);
    }
    ~TradePages() override { window.DestroyWindow(); }

    TestDealing dealing;
    CWnd window;
};

TEST_F(TradePages, AreMadeWhenShownAndComeBackAsTheyWereLeft)
{
    XmlDocument layout;
    layout.LoadText(
        "<GroupDoc ViewCount='4'><View-0 Class='CNoSuchPage'/><View-1 Class='CCountingPage'/>"
        "<View-2 Class='CWnd'/><View-3 Class='CViewTabContainer' ViewData='2' InitView='1'>"
        "<View-0 Class='CCountingPage'/><View-1 Class='CCountingPage' Description='inner'/></View-3></GroupDoc>");
    CTradeGroupItem group(layout.GetRoot());
    CTradePageTabs tabs;
    tabs.Create(window, 1);
    tabs.SetPlace({ "pages", {} });
    tabs.Fill(group, nullptr, true);

    tabs.SelectOrFirst(0);
    EXPECT_EQ(tabs.GetCurSel(), 1);
    EXPECT_FALSE(tabs.GetPage(3));
    tabs.SelectNext(1);
    auto* container = dynamic_cast<CViewTabContainer*>(tabs.GetShownPage());
    ASSERT_TRUE(container);
    EXPECT_EQ(container->GetCurrentCaption(), "inner");
    container->GetTabs().Select(0);
    tabs.SelectNext(1);

    tabs.Fill(group, nullptr, true);
    tabs.SelectOrFirst(tabs.GetLastTab());
    EXPECT_EQ(dynamic_cast<CCountingPage&>(*tabs.GetShownPage()).showings, 3);
    tabs.Select(3);
    EXPECT_EQ(dynamic_cast<CViewTabContainer&>(*tabs.GetShownPage()).GetTabs().GetCurSel(), 0);

    GxPLogout(dealing.service, TestTrading::User); // the next user inherits nothing
    DealMgr()->UpdateAccount();
    dealing.SignIn("K200000002");
    DealMgr()->UpdateAccount();
    tabs.Fill(group, nullptr, true);
    EXPECT_EQ(tabs.GetLastTab(), -1);
    tabs.DestroyWindow();
}

TEST_F(TradePages, EachSetOpensTheBarOfItsMarketAndSendsNothing)
{
    CQotViewWnd host;
    host.Create(window, 1);
    for (auto [set, bar] : { std::pair(1, BarStock), { 2, BarFutures }, { 3, BarOverseas }, { 7, BarEmerging } }) {
        host.LoadSet(set);
        ASSERT_TRUE(host.GetTradeBar());
        EXPECT_EQ(host.GetTradeBar()->GetTrade(), bar) << set;
    }
    auto order = TestDealing::MakeOrder("2330.TW", GX_BS_SELL, 3);
    host.ShowView(GroupStock, 0, -1, &order);
    EXPECT_EQ(host.GetTradeBar()->GetActiveTradeDlgInterface()->GetOrder()->GetQty(), 3000);
    host.LoadSet(4);
    EXPECT_FALSE(host.GetTradeBar());
    EXPECT_TRUE(dealing.broker.Orders().empty());
}

TEST_F(TradePages, AnOrderPageTradesWithTheBrokerWhoIsChosenInItsFrame)
{
    struct : CWnd, PlainMainFrame, ITradeLayoutOwner {
        CWnd* GetWnd() override { return this; }
        CString GetActiveServiceId() const override { return TestTrading::FirstService; }
        CQotAppProp* GetAppProp() override { return nullptr; }
    } frame;
    frame.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1100, 500), nullptr, 0);
    dealing.StartTwoServices();
    dealing.service = DealMgr()->GetTSObject(TestTrading::FirstService);
    ASSERT_TRUE(dealing.SignIn(TestTrading::User));
    DealMgr()->UpdateAccount(TestTrading::FirstService);
    DealMgr()->SetActService(TestTrading::SecondService); // in another frame
    auto* page = new CViewTrade;
    page->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1100, 300), &frame, 1);
    page->EnableDeal(TestTrading::SecondService, FALSE);
    auto& form = *dynamic_cast<CTradeBar&>(*page->GetTopWindow()).GetActiveTradeDlgInterface();
    EXPECT_EQ(form.GetOrder()->account, TestTrading::StockAccount);
    EXPECT_EQ(form.GetOrder()->TSID, TestTrading::FirstService);
    frame.DestroyWindow();
}

TEST_F(TradePages, AnOrderPageIsDarkBelowItsBar)
{
    auto* page = new CViewTrade;
    page->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1100, 500), &window, 1);
    SetWindowScheme(*page, ColorScheme::Dark);
    page->UpdateWindow();
    EXPECT_TRUE(IsDark(CClientDC(page).GetPixel(1, 499)));
}

TEST_F(TradePages, AnOrderPageSendsOnceAndKeepsAnUnclearOrderUnclear)
{
    DealMgr()->GetTradeSetting()->OrderOptions[WordStock] |= OptionNoConfirm;
    auto* page = new CViewTrade;
    page->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1100, 300), &window, 1);
    auto order = TestDealing::MakeOrder("2330.TW");
    order.account.Empty();
    ASSERT_TRUE(page->CheckOrder(order));
    EXPECT_TRUE(page->SendOrder(order));
    EXPECT_EQ(order.GetOutcome(), OrderOutcome::Accepted);
    EXPECT_EQ(dealing.broker.Orders().size(), 1u);

    order.result.SetUnclear();
    CViewTrade::PrepareOrder(order);
    EXPECT_EQ(order.GetOutcome(), OrderOutcome::Unclear);
    DealMgr()->GetTradeSetting()->Init();
}

TEST_F(TradePages, OnlyTheLatestQueryOfAPageIsAnswered)
{
    auto* page = new CHoldingsPage;
    page->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1100, 300), &window, 1);
    page->AddAccountBox();
    EXPECT_FALSE(page->StartQuery());
    page->OnInitialUpdate();
    ASSERT_TRUE(page->GetSelectedAccount());
    EXPECT_TRUE(page->StartQuery());
    EXPECT_TRUE(page->StartQuery());
    EXPECT_TRUE(app.PumpUntil([&] { return page->results > 0; }, 60'000));
    app.Pump();
    EXPECT_EQ(page->results, 1);
    page->EnableDeal("", FALSE);
    EXPECT_FALSE(page->GetSelectedAccount());
}

}
