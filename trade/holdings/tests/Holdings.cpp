/*
 * Runs the query pages against a broker inside the test program and compares what their grids
 * show. Open makes a page from its view data and waits in Settle until the answer is in; RowOf
 * then joins the cells of a record into one text, and Send and Press stand for an order and a
 * click. What comes later by itself, such as the effect of a fill, is awaited with PumpUntil. The
 * broker's clock, its fills and its faults are set by the tests. Some tests need no page and check
 * statements, closing orders or profits directly.
 */
#include "libs/broker/GxObj.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/TradeLayouts.h"
#include "libs/quotes/PriceAge.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/ActionCells.h"
#include "platform/testing/clock.h"
#include "platform/testing/modal.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "platform/xml/dom.h"
#include "trade/holdings/ModeViewFutOptTFXQueryOI.h"
#include "trade/holdings/ModeViewStockHolding.h"
#include "trade/holdings/Positions.h"
#include "trade/holdings/StatementView.h"
#include "trade/holdings/ViewQuery.h"
#include "trade/reports/tests/ReportDesk.h"

#include <gtest/gtest.h>

namespace {

struct Holdings : testing::Test, TestQuotes {
    static broker::Options WithSampleDay()
    {
        auto options = TestTrading::OnMarket();
        options.hasSampleDay = true;
        return options;
    }

    Holdings()
    {
        host.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1000, 240), nullptr, 0);
    }
    // The page is a child window of the host and is destroyed along with it.
    ~Holdings() override { host.DestroyWindow(); }

    template <class View = CAccountGridView> View* Open(int data)
    {
        if (page)
            page->DestroyWindow();
        page = new CViewQuery;
        static_cast<CWnd*>(page)->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1000, 240), &host, 1);
        page->SetViewData(data);
        Settle();
        // Null when the content is of another class or there is none; the test of all layouts
        // makes use of that.
        return dynamic_cast<View*>(page->GetContent());
    }

    void Settle()
    {
        auto* view = dynamic_cast<CAccountView*>(page->GetContent());
        app.Pump();
        // The pump before it gives a query the chance to begin, or IsQuerying would be false too
        // early. Content that isn't an account view has nothing to wait for. The last pump handles
        // what the answer has posted.
        app.PumpUntil([&] { return !view || !view->IsQuerying(); }, ReportDesk::PatienceMs);
        app.Pump();
    }

    // The first button of the first row.
    void Press(CAccountGridView& view)
    {
        auto& grid = view.GetGrid();
        // The buttons are expected in the last column. The 0 at the end of the click is the number
        // of the button, and so the first action of the cell.
        auto* column = grid.GetColumns()->GetAt(grid.GetColumns()->GetCount() - 1);
        auto* row = grid.GetRows()->GetAt(0);
        QOT_NM_REPORTBUTTON click { { .row = row, .item = row->GetRecord()->GetItem(column), .column = column }, 0 };
        grid.NotifyItem(QOT_NM_REPORT_BUTTON, click);
        Settle();
    }

    // The shown cells of the row that begins so.
    static std::string RowOf(CAccountGridView& view, const char* start)
    {
        auto& grid = view.GetGrid();
        // Goes through the records, not the rows on the screen, so sorting doesn't matter. Each
        // cell ends with a bar, which lets a test look for a whole number such as "|500|". An
        // empty start fits the first record, and a grid without records gives an empty text.
        for (int i = 0; i < grid.GetRecords()->GetCount(); ++i) {
            std::string text;
            for (int column = 0; column < grid.GetColumns()->GetCount(); ++column)
                text += grid.GetRecords()->GetAt(i)->GetItem(column)->GetCaption().Std() + "|";
            if (text.starts_with(start))
                return text;
        }
        return {};
    }

    int Send(COrder order)
    {
        COrderArray list;
        // The list gets the address of the copy, so the outcome is read from the copy and the
        // caller's order doesn't change.
        list.Add(&order);
        DealMgr()->SendOrder(list, AUTH_NEWORDER, nullptr, &host, &host, ConfirmedAlready);
        return order.GetOutcome() == OrderOutcome::Accepted;
    }

    TestDealing trading { WithSampleDay() };
    NoticeRelay relay;
    CWnd host;
    CViewQuery* page = nullptr;
};

}

TEST_F(Holdings, FollowOrdersStylesAccountsAndTheLogout)
{
    auto& view = *Open<CModeViewStockHolding>(206);
    EXPECT_TRUE(RowOf(view, "電子代工").starts_with("電子代工(2317)|30|0|0|0|0|30|")) << RowOf(view, "");
    ASSERT_TRUE(Send(ReportDesk::Resting("2317.TW", 4, GX_BS_SELL)));
    // Nothing here asks the view to query again: the 4 lots on sale must show up because the view
    // follows orders.
    EXPECT_TRUE(app.PumpUntil([&] { return RowOf(view, "電子代工(2317)|30|0|0|4|") != ""; }, ReportDesk::PatienceMs));

    Settle();
    // Counted after the view has come to rest, so that a late request caused by the sale isn't
    // blamed on the changes of style. Those show other parts of the answer that is already there.
    auto asked = trading.broker.Arrivals().size();
    view.SetStyle(HoldingStyle::OddShares);
    EXPECT_EQ(RowOf(view, ""), "晶圓代工(2330)|345|0|0|0|0|345|");
    view.SetStyle(HoldingStyle::Emerging);
    EXPECT_TRUE(RowOf(view, "").ends_with("|3,500|0|0|0|0|3,500|"));
    EXPECT_EQ(trading.broker.Arrivals().size(), asked);

    // The answer for the account in between is dropped.
    view.SelectAccount(TestTrading::OverseasAccount, GX_ACCOUNT_OVERSEAS);
    view.SelectAccount(TestTrading::SecondStockAccount, GX_ACCOUNT_STOCK);
    Settle();
    EXPECT_EQ(view.GetGrid().GetRecords()->GetCount(), 1);

    trading.SignOut();
    DealMgr()->UpdateAccount();
    EXPECT_EQ(RowOf(view, ""), "");
    EXPECT_TRUE(ShowsText(view.GetGrid(), "請登入系統"));
}

TEST_F(Holdings, TurnToAnAccountWhoseNumberAnotherMarketHasToo)
{
    auto accounts = trading.service->GetAccounts();
    auto twin = accounts.front();
    strcpy(twin.id, TestTrading::SecondStockAccount);
    twin.kind = GX_ACCOUNT_FUTOPT;
    // The twin goes to the front, where a search by number alone would find it first and turn to
    // the futures account.
    accounts.insert(accounts.begin(), twin);
    trading.service->SetAccounts(accounts);
    DealMgr()->UpdateAccount();
    auto& view = *Open<CModeViewStockHolding>(206);
    COrder order;
    order.account = TestTrading::SecondStockAccount;
    page->SetQueryData(&order);
    Settle();
    EXPECT_EQ(view.GetGrid().GetRecords()->GetCount(), 1);
}

TEST_F(Holdings, StayWhenOneMoreClientSignsIn)
{
    auto& view = *Open<CModeViewStockHolding>(206);
    auto row = RowOf(view, "電子代工");
    ASSERT_TRUE(trading.SignIn("K200000002"));
    DealMgr()->UpdateAccount();
    EXPECT_EQ(RowOf(view, "電子代工"), row);

    std::set<CString> names;
    auto listNames = [&] {
        for (int i = 0; i < view.GetGrid().GetRows()->GetCount(); ++i)
            names.insert(view.GetGrid().GetRowName(i));
        // The names pile up over both calls. If the second client's row had a name that the first
        // one's already has, the set wouldn't grow and the count below would be one short.
        return std::ssize(names);
    };
    auto hisOwn = listNames();
    ASSERT_TRUE(view.SelectAccount("9800-0000058", GX_ACCOUNT_STOCK));
    Settle();
    ASSERT_NE(RowOf(view, "晶圓代工"), "");
    EXPECT_EQ(listNames(), hisOwn + 1) << "a press on the one's stock isn't meant for the other's";
}

TEST_F(Holdings, ComeBackAfterALostAnswerAndAnEmptyOne)
{
    auto& view = *Open<CModeViewStockHolding>(206);
    for (auto kind : { broker::FaultKind::Lost, broker::FaultKind::NoRows }) {
        trading.broker.SetFault({ .kind = kind, .page = "eRtPosition" });
        // One query is asked for in each round. The rows must vanish with the failed answer and
        // come back with a later one that the view asks for by itself.
        view.SendMessage(WM_TRADE_REQUERY);
        EXPECT_TRUE(app.PumpUntil([&] { return RowOf(view, "") == ""; }, ReportDesk::PatienceMs));
        EXPECT_TRUE(app.PumpUntil([&] { return RowOf(view, "電子代工") != ""; }, ReportDesk::PatienceMs));
    }
}

TEST_F(Holdings, TurnToAPartThatHoldsSomethingUntilTheUserChooses)
{
    auto lots = ReportDesk::Resting("0050.TW", 3, GX_BS_SELL);
    lots.SetAccount(trading.Account(TestTrading::SecondStockAccount));
    ASSERT_TRUE(Send(lots));
    trading.Fill("0050", lots.price);
    trading.broker.Advance(broker::DayMs); // only 500 shares are left

    auto& view = *Open<CModeViewStockHolding>(206);
    auto readPart = [&] {
        CString part;
        view.GetDlgItemText(CAccountView::SelectButton, part);
        return part;
    };
    // The text names the part that is shown; the brackets count what the other parts hold, and
    // they are missing when those are empty.
    EXPECT_EQ(readPart(), "整股 (零股 1, 興櫃 1)");
    view.SelectAccount(TestTrading::SecondStockAccount, GX_ACCOUNT_STOCK);
    Settle();
    EXPECT_EQ(readPart(), "零股");
    EXPECT_TRUE(RowOf(view, "").ends_with("|500|0|0|0|0|500|")) << RowOf(view, "");

    auto first = ReportDesk::Resting("2317.TW", 1);
    first.SetAccount(trading.Account(TestTrading::SecondStockAccount));
    ASSERT_TRUE(Send(first));
    trading.Fill("2317", first.price);
    // The view was on the odd shares because there was nothing else. Nobody has chosen a part yet,
    // so it turns to the lots once the purchase is filled.
    EXPECT_TRUE(app.PumpUntil([&] { return readPart() == "整股 (零股 1)"; }, ReportDesk::PatienceMs)) << readPart();
    EXPECT_NE(RowOf(view, "電子代工"), "");

    // From here on the user has chosen. The part is empty for this account, yet the next query
    // must not turn away from it.
    view.SetStyle(HoldingStyle::Emerging);
    view.SendMessage(WM_TRADE_REQUERY);
    Settle();
    EXPECT_EQ(readPart(), "興櫃 (整股 1, 零股 1)");
    EXPECT_EQ(RowOf(view, ""), "");

    view.SetStyle(HoldingStyle::OddShares);
    auto rest = ReportDesk::Resting("0050.TW", 500, GX_BS_SELL, GX_TT_INTRADAYODD);
    rest.SetAccount(trading.Account(TestTrading::SecondStockAccount));
    ASSERT_TRUE(Send(rest));
    trading.Fill("0050", rest.price);
    trading.broker.Advance(broker::DayMs);
    view.SendMessage(WM_TRADE_REQUERY);
    // The odd shares held something when they were chosen and have now been sold, so here the view
    // does turn back to the lots.
    EXPECT_TRUE(app.PumpUntil([&] { return readPart() == "整股"; }, ReportDesk::PatienceMs)) << readPart();
    EXPECT_NE(RowOf(view, "電子代工"), "");
}

TEST_F(Holdings, APageOfEmergingStocksBeginsWithThem)
{
    Open(206);
    CXTPPropExchangeXMLNode description(TRUE, nullptr, "View-3");
    description.SetCompactMode();
    ASSERT_TRUE(description.LoadFromString("<View-3 TradeTypes='9'/>") && description.OnBeforeExchange());
    page->DoPropExchange(&description);
    Settle();
    // Loading the trade types replaces the content, so the view is fetched from the page again and
    // not taken from Open.
    auto row = RowOf(dynamic_cast<CAccountGridView&>(*page->GetContent()), "");
    EXPECT_TRUE(row.ends_with("|3,500|0|0|0|0|3,500|")) << row;
}

TEST_F(Holdings, AreAskedForUntilAFillIsInThem)
{
    auto& view = *Open<CModeViewStockHolding>(206);
    auto sale = ReportDesk::Resting("2317.TW", 30, GX_BS_SELL);
    ASSERT_TRUE(Send(sale));
    Settle();
    // Four answers in a row still show the holdings from before the fill. The view has to go on
    // asking until the 30 sold lots are in the row and 0 are left, hence the longer patience
    // below.
    trading.broker.SetFault({ .kind = broker::FaultKind::Stale, .page = "eRtPosition", .hits = 4 });
    trading.Fill("2317", sale.price);
    EXPECT_TRUE(app.PumpUntil([&] { return RowOf(view, "電子代工(2317)|30|0|0|30|30|0|") != ""; }, 60'000))
        << RowOf(view, "電子代工");
}

TEST_F(Holdings, SettlementsCreditAndGainsFollowEachFill)
{
    // Each page gets an order of the type that its row counts, such as a margin purchase for 243.
    // The first page is compared by its first row, whatever that begins with.
    for (auto [data, start, orderType] :
        { std::tuple(213, "", GX_OT_CASH), { 243, "電子代工", GX_OT_MARGIN }, { 224, "電子代工", GX_OT_CASH } }) {
        auto& view = *Open(data);
        auto before = RowOf(view, start);
        auto purchase = ReportDesk::Resting("2317.TW", 2);
        purchase.orderType = orderType;
        ASSERT_TRUE(Send(purchase));
        trading.Fill("2317", purchase.price);
        // The list may be empty for a moment while it is renewed; that alone must not pass for a
        // change.
        auto hasFollowed = [&] { return RowOf(view, start) != "" && RowOf(view, start) != before; };
        EXPECT_TRUE(app.PumpUntil(hasFollowed, ReportDesk::PatienceMs)) << before;
    }
}

TEST_F(Holdings, ARefusalIsAskedAgainEverLaterAndSaysWhen)
{
    auto& view = *Open<CModeViewStockHolding>(206);
    auto textOf = [&] { return view.GetGrid().GetPaintManager()->m_noItemsText; };
    trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = "E999", .page = "eRtPosition", .hits = -1 });
    // Lets the waiting times pass without real waiting, over 1,600 seconds in all.
    TestClock clock;
    view.SendMessage(WM_TRADE_REQUERY);
    auto countAsked = [&](int seconds) {
        auto before = trading.broker.Arrivals().size();
        // Four steps of 250 ms make a second. Small steps let each timer fire and its answer
        // arrive before the clock moves on.
        for (int i = 0; i < seconds * 4; ++i) {
            clock.Advance(app, 250);
            Settle();
        }
        return trading.broker.Arrivals().size() - before;
    };
    EXPECT_GE(countAsked(10), 3u);
    EXPECT_GE(textOf().Find("自動重試"), 0) << textOf();
    countAsked(1000);
    // At first there are at least 3 requests in 10 seconds. After another 1,000 seconds, at most 6
    // in 600 seconds are allowed, which is one in 100 seconds on average.
    EXPECT_LE(countAsked(600), 6u);
}

TEST_F(Holdings, AHiddenViewAsksWhenItIsShown)
{
    // The page is made while its host is hidden and must stay empty. Showing the host is the only
    // trigger for the query that follows.
    host.ShowWindow(SW_HIDE);
    auto& view = *Open(507);
    EXPECT_EQ(RowOf(view, ""), "");
    host.ShowWindow(SW_SHOW);
    Settle();
    EXPECT_NE(RowOf(view, "港股"), "");
}

TEST_F(Holdings, SharesAndMoneyAbroadHaveTheDecimalsOfTheirKind)
{
    struct {
        int data;
        const char *start, *end;
    } cases[] = {
        { 507, "港股", "|800|1,000|200|0|0|1,000|港幣||" },
        { 507, "美股", "|12.5|0|0|0|0|12.5|美元||" },
        { 519, "美元", "|200,000.00|200,000.00|200,000.00|31.40|||" },
        { 519, "台幣", "|2,000,000|2,000,000|2,000,000|1.00|||" },
    };
    // Decimals depend on the row, not just on the column: 12.5 shares stand in the same column as
    // 1,000, and US dollars have two decimals where Taiwan dollars have none.
    for (auto& [data, start, end] : cases) {
        auto row = RowOf(*Open(data), start);
        EXPECT_TRUE(row.ends_with(end)) << row;
    }
}

TEST_F(Holdings, TheShortListOfOverseasStocksFollowsTheLogin)
{
    CModeViewBriskHolding list;
    ASSERT_TRUE(list.CreateView(&host, { .place = { "list", "" }, .layout = LayoutOverseasHoldings }));
    list.MoveWindow(0, 0, 500, 240);
    list.ShowWindow(SW_SHOW);
    // The list is made here without a page, and Settle would look for one, so the test waits for
    // the first record instead.
    app.PumpUntil([&] { return list.GetGrid().GetRecords()->GetCount() > 0; }, ReportDesk::PatienceMs);
    EXPECT_EQ(RowOf(list, ""), "網路平臺控股(0700)|800|200|1,000|");

    trading.SignOut();
    DealMgr()->UpdateAccount();
    EXPECT_EQ(RowOf(list, ""), "");
}

TEST_F(Holdings, ALinkNeverOffersMoreThanIsFree)
{
    using enum HoldingStyle;
    // What is free is what is held, less what open orders already claim. 3000 held and 1000 on
    // sale leave 2000; with 4000 on sale it is 0 and not negative. Of 145 odd shares on sale 45
    // are filled, so 100 are open and 300 - 100 = 200 remain. In the last but one case 2000 + 300
    // are held and 2000 - 700 = 1300 are open, which leaves 1000.
    struct {
        HoldingStyle style;
        int item;
        OrderHolding held;
        GX_BS side;
        GX_OT type;
        double quantity;
    } cases[] = {
        { Lots, 1, { .depository = { .prev = 3000, .sellOrdered = 1000 } }, GX_BS_SELL, GX_OT_CASH, 2000 },
        { Lots, 1, { .depository = { .prev = 3000, .sellOrdered = 4000 } }, GX_BS_SELL, GX_OT_CASH, 0 },
        { Lots, 3, { .depository = { .buyFilled = 3000, .sellOrdered = 1000 } }, GX_BS_SELL, GX_OT_CASH, 2000 },
        { Lots, 5, { .depository = { .buyOrdered = 1000, .sellFilled = 3000 } }, GX_BS_BUY, GX_OT_CASH, 2000 },
        { Lots, 7, { .margin = { .prev = 2000 } }, GX_BS_SELL, GX_OT_MARGIN, 2000 },
        { Lots, 9, { .margin = { .buyFilled = 1000 }, .shortSale = { .sellOrdered = 3000 } }, GX_BS_SELL, GX_OT_SHORT,
            0 },
        { Lots, 13, { .shortSale = { .prev = 2000, .buyOrdered = 1000 } }, GX_BS_BUY, GX_OT_SHORT, 1000 },
        { OddShares, 1, { .odd = { .today = 300, .sellOrdered = 145, .sellFilled = 45 } }, GX_BS_SELL, GX_OT_CASH,
            200 },
        { Emerging, 1, { .depository = { .prev = 1000, .today = 1000 }, .odd = { .prev = 234, .today = 234 } },
            GX_BS_SELL, GX_OT_CASH, 1000 },
        { Emerging, 1, { .odd = { .today = 200, .buyFilled = 200, .sellOrdered = 50 } }, GX_BS_SELL, GX_OT_CASH, 150 },
        { Emerging, 1,
            { .depository = { .today = 2000, .sellOrdered = 2000 }, .odd = { .today = 300, .sellFilled = 700 } },
            GX_BS_SELL, GX_OT_CASH, 1000 },
        { Brisk, 3, { .overseas = { .prev = 3000, .buyFilled = 1000, .sellOrdered = 500 } }, GX_BS_SELL, GX_OT_CASH,
            3500 },
    };
    for (auto& c : cases) {
        auto holding = TestDealing::MakeOrder("2330.TW");
        holding.holding = c.held;
        auto order = PrepareQuickOrder(c.style, holding, c.item, nullptr);
        // The price is expected to be 0: the link fills in side, type and quantity, but no price.
        EXPECT_EQ(std::tuple(order.side, order.orderType, order.GetQty(), order.price),
            std::tuple(c.side, c.type, c.quantity, 0))
            << "case " << &c - cases;
    }
}

TEST_F(Holdings, AWarrantThatWasBoughtTodayCanBeSoldWithAClick)
{
    auto* account = DealMgr()->GetDefaultAccount(GX_DEAL_STOCK);
    ASSERT_TRUE(account->canSellFirst);
    EXPECT_EQ(DealMgr()->CanHedge("030000.TW", account), 1);
    EXPECT_EQ(DealMgr()->CanHedge("2330.TW", account), 2);
}

TEST_F(Holdings, PositionsMergeAtTheirMeanPriceAndCountEachLeg)
{
    COrder one;
    one.market = GX_DEAL_FUTURES2;
    one.leg1Side = GX_BS_BUY, one.origQty = 1, one.avgPrice = 100, one.gain = 7;
    one.leg2.side = GX_BS_SELL, one.leg2.qty = 1, one.leg2.price = 110, one.leg2.gain = 1;
    std::vector all(3, one);
    // One contract at 100 and three at 104 give (100 + 3 * 104) / 4 = 103, whereas a mean that
    // ignored the quantities would be 102.
    all[1].origQty = all[1].leg2.qty = 3, all[1].avgPrice = 104;
    // Differs from the first in its currency alone, which is enough to keep it apart; so two
    // positions come out of three.
    all[2].currencyCode = "USD";
    auto merged = MergePositions(all);
    ASSERT_EQ(merged.size(), 2u);
    EXPECT_EQ(merged[0].avgPrice, 103);
    constexpr double MoneyForPoint = 200;
    HeldQuote quote(CDealMgr::GetTfxNID("FITX*1.TF")), none;
    auto price = *quote.GetLivePrice();
    // Four contracts are merged. The bought leg gains as the price rises above 103, the sold one
    // as it falls below 110.
    auto first = (price - 103) * 4 * MoneyForPoint, second = (110 - price) * 4 * MoneyForPoint;
    EXPECT_EQ(GetLiveProfit(merged[0], quote, quote), first + second);
    // A leg without a quote falls back on the gains that came with the positions, here 1 + 1 for
    // the second leg and 7 + 7 for the first.
    EXPECT_EQ(GetLiveProfit(merged[0], quote, none), first + 2);
    EXPECT_EQ(GetLiveProfit(merged[0], none, none), 14 + 2);
}

TEST_F(Holdings, AContractThatHasLeftTheListHasGainedNoLess)
{
    constexpr int Hour = 60 * 60'000;
    constexpr double MoneyForPoint = 200;
    COrder held;
    held.symbol = CDealMgr::GetTfxNID("FITX*1.TF");
    held.leg1Side = GX_BS_BUY, held.origQty = 2, held.avgPrice = 100, held.gain = 7;
    HeldQuote quote(held.symbol);
    // The clock runs on until the contract has expired and its symbol can't be found. The quote
    // above was made before that and must still give a price.
    while (FindSymbol(held.symbol))
        Advance(Hour);
    EXPECT_EQ(GetLiveProfit(held, quote, {}), (*quote.GetLivePrice() - 100) * 2 * MoneyForPoint);
    // A quote made only now has no contract to follow, so the gain that came with the position, 7,
    // is used.
    EXPECT_EQ(GetLiveProfit(held, HeldQuote(held.symbol), {}), 7) << "it had gone when the position came";
}

TEST_F(Holdings, AContractCountsAtItsNightPricesUntilTheNextDayOpens)
{
    constexpr int Minute = 60'000;
    auto contract = CDealMgr::GetTfxNID("FITX*1.TF");
    HeldQuote quote(contract), stock("2330.TW");
    // The minutes add up from one case to the next: 10:00 and 240 minutes make 14:00, and 21:00
    // and 690 minutes make 08:30 of the next morning.
    struct {
        int minutes; // since the last
        bool isOfTheDay;
        const char* time;
    } cases[] = { { 0, true, "10:00" }, { 4 * 60, true, "14:00" }, { 55, true, "14:55, before the first trade" },
        { 6 * 60 + 5, false, "21:00" }, { 11 * 60 + 30, false, "08:30" }, { 45, true, "09:15" } };
    for (auto& each : cases) {
        Advance(each.minutes * Minute);
        EXPECT_EQ(quote.Get()->IsMyID(contract) != 0, each.isOfTheDay) << each.time;
        // A stock has no contract for the night, so its quote must keep its own symbol at all
        // these times.
        EXPECT_TRUE(stock.Get()->IsMyID("2330.TW")) << each.time;
    }
}

TEST_F(Holdings, EveryPositionHasAClosingOrderThatTurnsEachLegAndIsAccepted)
{
    auto& view = *Open<CModeViewFutOptTFXQueryOI>(407);
    std::vector<COrder> positions;
    // The loop ends when GetAt gives null past the last record. The orders are copied, as the list
    // is asked for again further down.
    for (int i = 0; auto* record = view.GetGrid().GetRecords()->GetAt(i); ++i)
        positions.push_back(*CStockTradeRec::OrderOf(record));
    // Makes sure that there are positions with two legs; without them the checks of the second leg
    // would pass without testing anything.
    ASSERT_EQ(std::ranges::count_if(positions, &COrder::HasTwoLegs), 2);
    std::set<CString> names;
    for (int row = 0; row < view.GetGrid().GetRows()->GetCount(); ++row)
        names.insert(view.GetGrid().GetRowName(row));
    EXPECT_EQ(std::ssize(names), view.GetGrid().GetRows()->GetCount()) << "a click finds its row by them";
    for (auto& held : positions) {
        PooledKey first(held.symbol), second(held.leg2.symbol);
        auto order = MakeClosingOrder(held, first.Get(), second.Get());
        // The closing order may list the two legs in the other order, so each side is looked up by
        // its symbol and not by its place.
        auto sideIn = [&](const CString& symbol) { return symbol == order.symbol ? order.leg1Side : order.leg2.side; };
        EXPECT_NE(sideIn(held.symbol), held.leg1Side) << held.symbol;
        EXPECT_TRUE(!held.HasTwoLegs() || sideIn(held.leg2.symbol) != held.leg2.side) << held.symbol;
        EXPECT_EQ(order.offsetType, GX_OFFSET_CLOSE);
        // Orders for this option market are tested as immediate or cancel, the others as good for
        // the day. Of the former only the validity is checked; they aren't sent.
        order.timeInForce = order.market == GX_DEAL_OPTION2 ? GX_COND_IOC : GX_COND_ROD;
        ASSERT_EQ(order.IsValid(nullptr), ORDER_VALID) << held.symbol;
        if (order.market != GX_DEAL_OPTION2)
            EXPECT_TRUE(Send(order)) << held.symbol;
    }
    view.SetKind(GX_TT_OPTION2);
    // Read before the view settles: while the answer is on its way, the grid must say so and not
    // claim that there is nothing.
    EXPECT_EQ(view.GetGrid().GetPaintManager()->m_noItemsText, GetString(texts::Asking));
    Settle();
    CString shown;
    view.GetDlgItemText(CAccountView::SelectButton, shown);
    EXPECT_EQ(shown, "選擇權複式交易") << "the others would seem to be closed";
    EXPECT_EQ(view.GetGrid().GetRows()->GetCount(), 2);
    // Without live quotes some cell of the row ends in a question mark, and with them none may.
    for (bool areLive : { false, true }) {
        SetQuotesLive(areLive);
        EXPECT_EQ(RowOf(view, "").find("?|") == std::string::npos, areLive);
    }
}

TEST_F(Holdings, AtNightAndBeforeItAPositionIsClosedInItsAllDayContract)
{
    auto& view = *Open<CModeViewFutOptTFXQueryOI>(407);
    auto held = *CStockTradeRec::OrderOf(view.GetGrid().GetRecords()->GetAt(0));
    for (auto [time, isOfTheDay] :
        { std::pair("100000", true), { "140000", false }, { "210000", false }, { "060000", true } }) {
        // The time is set on the same date, so 06:00 is the early morning of that day and not the
        // one after the 21:00 before it. A new login follows each time, before the contract is
        // asked for.
        trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " " + time));
        trading.SignOut();
        trading.SignIn(TestTrading::User);
        EXPECT_EQ(GetTradedNow(held).symbol == held.symbol, isOfTheDay) << time;
    }
}

TEST_F(Holdings, EveryQueryPageOfTheLayoutsIsAnswered)
{
    // These pages may have no rows at the start of a day. They still have to be answered.
    const std::set<int> emptyOnANewDay { 226, 409, 420, 428, 517, 518, 533 };
    std::set<int> pages;
    constexpr int Equity = 408; // needs a browser
    for (int text : { GxTextLayout, GxTextTradeBook, GxTextViewSets, GxTextTypeBar }) {
        XmlDocument layout;
        layout.LoadText(GxGetTradeConfig(text, DealMgr()->GetActServiceTSID()));
        // Some entries of the layouts give the page in ViewData and others in Param. The set keeps
        // a page that several layouts contain from being opened twice.
        for (auto& node : layout.SelectNodes("//*[@Class='CViewQuery']"))
            pages.insert(node.GetAttributeInt("ViewData", node.GetAttributeInt("Param")));
    }
    // Taken out, but it must have been there: erase returns 0 if the layouts no longer contain it,
    // and the test fails.
    ASSERT_TRUE(pages.erase(Equity));
    for (int data : pages) {
        auto* view = Open(data);
        ASSERT_TRUE(page->GetContent()) << data;
        KeepPicture(host, std::to_string(data).c_str());
        if (!view)
            continue;
        // The text for an empty list is checked even when there are rows, as it differs while the
        // view is asking and after a refusal. So it shows that the broker has answered.
        EXPECT_EQ(view->GetGrid().GetPaintManager()->m_noItemsText, "查無資料") << data;
        EXPECT_TRUE(emptyOnANewDay.contains(data) || RowOf(*view, "") != "") << data;
    }
}

TEST_F(Holdings, AWithdrawalIsWhatTheQuestionShowedAndIsSentOnce)
{
    struct Case {
        const char* account;
        GX_ACCOUNT kind;
        int accounts, withdrawals; // query pages
        int amountColumn;
        const char* service; // at the broker
    } cases[] = {
        { TestTrading::FuturesAccount, GX_ACCOUNT_FUTOPT, 429, 409, 4, "efWithdrawApply" },
        { TestTrading::OverseasAccount, GX_ACCOUNT_OVERSEAS, 519, 518, 6, "eHKWithdraw" },
    };
    for (auto& [account, kind, accountsPage, withdrawalsPage, amountColumn, service] : cases) {
        SCOPED_TRACE(account);
        auto open = [&](int data) -> CAccountGridView& {
            auto& view = *Open(data);
            view.SelectAccount(account, kind);
            Settle();
            return view;
        };
        // Of all currencies: the first row may be any.
        auto cash = [&] {
            double sum = 0;
            for (auto* currency : { "TWD", "HKD", "USD" })
                sum += trading.broker.Cash(account, currency).ToDouble();
            return sum;
        };
        auto before = cash();
        ModalUser user;
        auto& accounts = open(accountsPage);
        user.AnswerNext(IDOK); // without an amount
        Press(accounts);
        // False when the cell doesn't open for editing or refuses the text. The comma operator
        // puts the text into the editor before it is committed.
        auto enter = [&](const char* amount) {
            auto& grid = accounts.GetGrid();
            return grid.EditItem(grid.GetRows()->GetAt(0), grid.GetColumns()->Find(amountColumn))
                && (grid.GetEditor()->GetWindow()->SetWindowText(amount), grid.GetEditor()->Commit());
        };
        // Commas may group thousands, as in the amounts below, but this one is in the wrong place
        // and the cell refuses it.
        EXPECT_FALSE(enter("12,5"));
        // The cell accepts any positive amount. The limit is checked at the click, and the amount
        // must still stand there after the message.
        ASSERT_TRUE(enter("99,999,999,999"));
        user.AnswerNext(IDOK); // it says the limit
        Press(accounts);
        EXPECT_NE(RowOf(accounts, "").find("99,999,999,999"), std::string::npos);
        ASSERT_TRUE(enter("25,000"));
        user.AnswerNext(IDCANCEL);
        Press(accounts);
        // None of the three clicks may have moved money: one without an amount, one above the
        // limit and one that was cancelled at the question.
        EXPECT_EQ(cash(), before);

        // The outcome appears in a window of its own once the broker has answered, not as an
        // answer to a modal question, so it is awaited and closed here.
        auto readOutcome = [&] {
            EXPECT_TRUE(app.PumpUntil([&] { return FindUnasked(); }, ReportDesk::PatienceMs));
            if (auto* outcome = FindUnasked())
                outcome->SendMessage(WM_COMMAND, IDOK);
        };
        auto isEntered = [&] { return RowOf(accounts, "").find("|25,000|") != std::string::npos; };
        // The broker refuses this one. The entry is cleared only when an action is accepted, so
        // the amount must still be there for another try.
        trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = "E062", .page = service });
        user.AnswerNext(IDOK);
        Press(accounts);
        readOutcome();
        EXPECT_TRUE(isEntered()) << "after a refusal";

        user.OnNext([&](CWnd& question) {
            KeepPicture(question, "withdrawal");
            EXPECT_TRUE(ShowsText(*question.GetDlgItem(CTableDialog::TableId), trading.Account(account).dispId));
            // This click comes while the first is still being asked about and must be dropped. If
            // it went through, the cash below would fall by 50,000 instead of 25,000.
            Press(accounts); // behind the question
            question.SendMessage(WM_COMMAND, IDOK);
        });
        Press(accounts);
        readOutcome();
        EXPECT_EQ(cash(), before - 25000);
        EXPECT_FALSE(isEntered());

        user.AnswerNext(IDOK);
        // The button on this page takes the withdrawal back, and the cash returns to what it was.
        // Opening the page destroys the one before, so accounts must not be used from here on.
        Press(open(withdrawalsPage));
        readOutcome();
        EXPECT_EQ(cash(), before);
    }
}

TEST_F(Holdings, WhatCanBeWithdrawnFollowsOrdersWhileAnAmountIsEntered)
{
    auto& view = *Open(429);
    view.SelectAccount(TestTrading::FuturesAccount, GX_ACCOUNT_FUTOPT);
    Settle();
    auto& grid = view.GetGrid();
    ASSERT_TRUE(grid.EditItem(grid.GetRows()->GetAt(0), grid.GetColumns()->Find(4)));
    // The amount is typed but not committed, so the editor is open when the order changes what can
    // be withdrawn. The numbers must be renewed in the records that stand, as a new list would
    // lose the editor and its text.
    grid.GetEditor()->GetWindow()->SetWindowText("25,000");
    auto before = RowOf(view, "");
    ASSERT_TRUE(Send(ReportDesk::Resting("FITX*1.TF", 1)));
    EXPECT_TRUE(app.PumpUntil([&] { return RowOf(view, "") != before; }, ReportDesk::PatienceMs)) << before;
    EXPECT_TRUE(grid.GetEditor()->IsOpen() && grid.GetEditor()->Commit());
    EXPECT_NE(RowOf(view, "").find("|25,000|"), std::string::npos);
}

TEST(Statement, CountsEachCurrencyForItself)
{
    auto statement = Statement::Find("<Statements Rows='Row'><Statement ID='420'><Column Field='F0'/>"
                                     "<Column Field='F1' Kind='Gain' Sum='1'/><Column Field='F2' Kind='Currency'/>"
                                     "</Statement></Statements>",
        420);
    // The two rows in TWD add up to 10 + 5 = 15, and the one without a number adds nothing. The
    // totals come in the order in which the currencies first appear.
    auto totals = statement->GetTotals(statement->ReadRows("<Result><Data><Row F1='10' F2='TWD'/>"
                                                           "<Row F1='-3' F2='USD'/><Row F1='5' F2='TWD'/>"
                                                           "<Row F1='' F2='TWD'/></Data></Result>",
        ""));
    ASSERT_EQ(totals.size(), 2u);
    EXPECT_EQ(totals[0][1].value, 15);
    EXPECT_EQ(totals[1][1].value, -3);
    // A total below zero has the color of selling, just as a single loss does.
    EXPECT_EQ(totals[1][1].tone, GX_BS_SELL);
    EXPECT_EQ(totals[1][2].text, "USD");
}

TEST(Statement, CountsWhatWasSoldShortAsOwed)
{
    auto statement = Statement::Find("<Statements Rows='Row'><Statement ID='224'><Column Field='F0' Kind='OrderType'/>"
                                     "<Column Field='F1' Kind='Number' Sum='Net'/>"
                                     "<Column Field='F2' Kind='Gain' Sum='1'/></Statement></Statements>",
        224);
    // Two of the three rows are of kinds that were sold short. The net column takes them off, 100
    // - 30 - 5 = 65, while the plain sum beside it adds all three, 7 + 2 + 1 = 10.
    auto totals
        = statement->GetTotals(statement->ReadRows("<Result><Data><Row F0='0' F1='100' F2='7'/><Row F0='4' F1='30' "
                                                   "F2='2'/><Row F0='16' F1='5' F2='1'/></Data></Result>",
            ""));
    ASSERT_EQ(totals.size(), 1u);
    EXPECT_EQ(totals[0][1].value, 65);
    EXPECT_EQ(totals[0][2].value, 10);
}

TEST_F(Holdings, DatesThatNobodyChoseFollowTheTradingDay)
{
    constexpr int FillSums = 253, Minute = 60'000;
    auto& view = *Open(FillSums);
    auto& first = dynamic_cast<CDateTimeCtrl&>(*view.GetDlgItem(CStatementView::FirstDay));
    auto& last = dynamic_cast<CDateTimeCtrl&>(*view.GetDlgItem(CStatementView::LastDay));
    // The day passes while nobody is signed in, so the view learns of the new trading day from the
    // query that follows the login.
    auto startNextDay = [&] {
        trading.SignOut();
        DealMgr()->UpdateAccount();
        trading.broker.Advance(24 * 60 * Minute);
        trading.SignIn(TestTrading::User);
        DealMgr()->UpdateAccount();
        Settle();
    };
    auto monday = last.GetDate();
    // This statement spans no months, so both boxes begin on the same day.
    EXPECT_EQ(first.GetDate(), monday);
    startNextDay();
    EXPECT_EQ(first.GetDate(), monday.AddDays(1));
    EXPECT_EQ(last.GetDate(), monday.AddDays(1));

    // Counts as a choice of the user. The first day then stays for good, while the last one, which
    // nobody touched, moves on to the second day after.
    first.SetDate(monday);
    startNextDay();
    EXPECT_EQ(first.GetDate(), monday);
    EXPECT_EQ(last.GetDate(), monday.AddDays(2));
}

TEST_F(Holdings, AnOfferIsAppliedForAndCancelled)
{
    auto& offers = *Open(301);
    ModalUser user;
    // The same button is pressed twice. The first press applies for the offer and the second
    // cancels that; each text is the state that the row must show afterwards.
    for (auto* state : { "已申購", "可申購" }) {
        user.AnswerNext(IDOK);
        Press(offers);
        ASSERT_TRUE(app.PumpUntil([] { return FindUnasked(); }, ReportDesk::PatienceMs));
        KeepPicture(*FindUnasked(), state);
        FindUnasked()->SendMessage(WM_COMMAND, IDOK);
        Settle();
        EXPECT_NE(RowOf(offers, "6901").find(state), std::string::npos) << RowOf(offers, "6901");
    }
}

TEST_F(Holdings, TotalsStayUnderTheRowsHoweverTheyAreSorted)
{
    auto& grid = Open(224)->GetGrid();
    // The second click on the same header reverses the order. The rows are read as they are
    // displayed, not the records, because sorting is what is tested.
    for (int click = 0; click < 2; ++click) {
        grid.GetReportHeader()->OnClickColumn(grid.GetColumns()->GetAt(7));
        auto* last = grid.GetRows()->GetAt(grid.GetRows()->GetCount() - 1);
        EXPECT_EQ(last->GetRecord()->GetItem(0)->GetCaption(), "合計");
    }
}
