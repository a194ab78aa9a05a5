/*
 * Runs a broker's client library against a simulated broker and checks what becomes of orders,
 * lists, reports, logins and passwords. The fixture signs a user in and keeps the broker within
 * reach, so a test sets a fault there first, then sends a request and compares the client's answer
 * with the broker's own book. Helpers build an order, send it and look it up in the list again by
 * its client order id. The recurring question is whether an order counts as Accepted, Refused or
 * Unclear, the last meaning that it may stand at the broker although no trustworthy answer came.
 * Reports and state changes arrive on their own, so tests pump the application until the awaited
 * one shows up or patience runs out. Some smaller tests feed the library's parsing and bookkeeping
 * classes directly, without the fixture.
 */
#include "demo/broker/HttpServer.h"
#include "demo/testing/TestTrading.h"
#include "libs/broker/Conversions.h"
#include "libs/broker/gxactions.h"
#include "libs/broker/gxlists.h"
#include "libs/broker/ReportChannel.h"
#include "libs/broker/ReportedOrders.h"
#include "libs/broker/Reports.h"
#include "libs/broker/Service.h"
#include "libs/broker/TaggedText.h"
#include "libs/program/Common.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sec/certstore.h"
#include "platform/testing/app.h"
#include "platform/testing/clock.h"

#include <gtest/gtest.h>

using broker::FaultKind;
using enum GXP_OUTCOME;

namespace {

// Wait takes it as it is, PumpUntil wants milliseconds and gets it times 1000. It bounds how long
// a broken test can hang.
constexpr int Patience = 20; // seconds

// Makes a purchase; tests that sell set the side afterwards. Each call draws a new client order
// id, which Find uses later, so a plain copy of an order shares its id and needs a new one
// wherever the two must be told apart.
GXP_ORDER Order(const char* account, GX_DEAL deal, GX_TT type, const CString& symbol, double qty, double price)
{
    GXP_ORDER order;
    order.account = account;
    order.deal = deal;
    order.tradeType = type;
    order.symbol = symbol;
    order.side = GXP_SIDE_BUY;
    order.qty = qty;
    order.price = price;
    order.cid = GxPNewClientOrderID();
    return order;
}

// The quantity is in shares, while the broker books this market in lots of a thousand: the default
// 2000 appears as 2 in its own book.
GXP_ORDER Stock(double shares = 2000, const char* account = TestTrading::StockAccount)
{
    return Order(account, GX_DEAL_STOCK, GX_TT_BOARD, "2330", shares, 580);
}

// Makes a change or cancellation out of a listed row. It carries the row's current and filled
// quantities as they were when the list was read, so take it from a fresh Find. Callers then set
// newQty or price as the action needs.
GXP_ORDER ChangeOf(const GXP_ORDER_RECORD& record)
{
    return { record, 1000, 0, false, record.current, record.filled };
}

class Line : public testing::Test {
protected:
    // Signs and sends, but does not wait, for tests that must act while the order is under way.
    // The caller keeps the returned request in order to Wait for it, Cancel it or read its
    // answers.
    CComPtr<ITSOrderRequest> Start(const std::vector<GXP_ORDER>& orders, AUTH_OPTION action = AUTH_NEWORDER)
    {
        CComPtr<ITSOrderRequest> request;
        GxPRequest_Orders(trading.service, &request, action, orders);
        EXPECT_TRUE(request->Sign()) << request->GetSignError();
        request->Call();
        return request;
    }

    // Blocks until the request is done. The answers stand in the order of the orders, whatever
    // order the broker answered in, so answers[i] belongs to orders[i].
    std::vector<GXP_ORDER_ANSWER> Send(const std::vector<GXP_ORDER>& orders, AUTH_OPTION action = AUTH_NEWORDER)
    {
        auto request = Start(orders, action);
        EXPECT_TRUE(request->Wait(Patience));
        return request->GetAnswers();
    }

    // The counterpart of Send for requests that aren't orders. If Wait fails, GetResult is
    // skipped, the test is marked as failed and an empty pointer goes back.
    static CComPtr<ITSResult> Finish(ITSRequest* request)
    {
        CComPtr<ITSResult> result;
        request->Call();
        EXPECT_TRUE(request->Wait(Patience) && request->GetResult(&result));
        return result;
    }

    // The function passed as pick decides both the kind of list and the Record type. The records
    // are returned as a copy, because the list itself is released on return. A list that cannot be
    // picked gives an empty deque.
    template <class Record>
    std::deque<Record> List(
        const CString& account, int (*pick)(ITSResult*, ITSRecords<Record>**, const GXP_FILTER_INFO*))
    {
        CComPtr<ITSRequest> request;
        CComPtr<ITSRecords<Record>> list;
        GxPRequest_QueryTrade(trading.service, &request);
        request->SetAccountInfo(trading.Account(account));
        return pick(Finish(request), &list, nullptr) ? list->records : std::deque<Record>();
    }

    // Asks for the list anew each time and looks for the client order id. An order that isn't
    // listed gives a default record, whose empty oid the tests take as the sign of absence.
    GXP_ORDER_RECORD Find(const GXP_ORDER& order)
    {
        auto orders = List(order.account, GxPResult_Orders);
        auto found = std::ranges::find(orders, order.cid, &GXP_ORDER_RECORD::cid);
        return found == orders.end() ? GXP_ORDER_RECORD() : *found;
    }

    // Takes notices off the queue until one fits. Those before it are used up, so a test that
    // counts something must do so inside the predicate, which sees each notice that is taken.
    bool AwaitNotice(const std::function<bool(const GXP_NOTIFY&)>& fits)
    {
        return app.PumpUntil(
            [&, hasCome = false]() mutable {
                // hasCome is tested before the next notice is fetched, so what follows the fitting
                // one stays queued for a later call.
                for (GXP_NOTIFY notice; !hasCome && GxGetNotify(&notice);)
                    hasCome = fits(notice);
                return hasCome;
            },
            Patience * 1000);
    }

    // Pages are recorded in lower case, although faults name them in mixed case: a fault for
    // "eOrder" shows up here as "eorder".
    std::ptrdiff_t Count(const char* page) const
    {
        auto arrivals = trading.broker.Arrivals();
        return std::ranges::count(arrivals, page, &broker::Arrival::page);
    }

    // Looks at the newest arrival alone. It therefore suits moments when the awaited page is the
    // last thing to reach the broker, and tests with several requests wait for one before they
    // start the next.
    bool AwaitArrival(const char* page)
    {
        return app.PumpUntil([&] { return trading.broker.Arrivals().back().page == page; }, Patience * 1000);
    }

    // Declared before trading, so it is built first and destroyed last, and the message pump
    // outlives the service that relies on it.
    TestApp app;
    TestTrading trading;
};

// Takes one order per market through its whole life. In the first case 5000 shares are ordered at
// 580, cut to 3000, raised to 581 and filled at 580. The list must then show 5000 ordered, 3000
// filled, 2000 cancelled and the limit of 581.
TEST_F(Line, AnOrderOfEachMarketIsChangedFilledAndListedInShares)
{
    // The futures order borrows symbol and price from a position already held, so that it names a
    // contract the broker knows at a price near its market.
    auto contract = List(TestTrading::FuturesAccount, GxPResult_TFXQueryOI).at(0);
    struct {
        GXP_ORDER order;
        double reduced;
        double tick;
    } cases[] = {
        { Stock(5000), 3000, 1 },
        { Order(TestTrading::StockAccount, GX_DEAL_STOCK, GX_TT_INTRADAYODD, "2330", 50, 580), 30, 1 },
        { Order(TestTrading::FuturesAccount, GX_DEAL_FUTURES, GX_TT_FUTURES, contract.symbol, 3, contract.marketPrice),
            2, 1 },
        { Order(TestTrading::OverseasAccount, GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, "AAPL", 2.5, 170), 1.5, 0.25 },
    };
    trading.broker.SetTime(broker::Time::FromText("20260105 100000"));
    for (auto& [order, reduced, tick] : cases) {
        SCOPED_TRACE(order.tradeType);
        auto answer = Send({ order }).at(0);
        ASSERT_EQ(answer.outcome, Accepted) << answer.errorText;
        // Made once and reused for the steps that follow, so newQty and price gather the changes
        // already accepted.
        auto change = ChangeOf(Find(order));
        EXPECT_EQ(change.oid, answer.oid);
        change.newQty = reduced;
        EXPECT_EQ(Send({ change }, AUTH_CHANGEQTY).at(0).outcome, Accepted);
        change.price += tick;
        EXPECT_EQ(Send({ change }, AUTH_CHANGEPRICE).at(0).outcome, Accepted);
        // The American stock is filled with the broker's clock at 23:00, which in January is 10:00
        // in New York seen from Taipei.
        if (order.deal == GX_DEAL_OVERSEAS)
            trading.broker.SetTime(broker::Time::FromText("20260105 230000"));
        // Subtracting the tick again gives the price before the last change. A purchase with a
        // limit of 581 is filled at 580, which keeps the limit and the price paid distinct in the
        // checks below.
        trading.Fill(order.symbol.Std(), change.price - tick); // better than asked for

        auto listed = Find(order);
        EXPECT_EQ(std::tuple(listed.tradeType, listed.side, listed.qty, listed.filled, listed.cancelled, listed.price),
            std::tuple(order.tradeType, GXP_SIDE_BUY, order.qty, reduced, order.qty - reduced, change.price));
        double filled = 0;
        for (auto& fill : List(order.account, GxPResult_Matches)) {
            // The first two cases share the stock account, so its fills include those of the order
            // before.
            if (fill.oid != listed.oid)
                continue;
            filled += fill.qty;
            // Where the list gives the history of an order, its last event must carry the price
            // paid and not the limit.
            EXPECT_TRUE(listed.events.empty() || listed.events.back().price == fill.price);
        }
        EXPECT_EQ(filled, reduced);
        // Nothing is open any more: part was cancelled by the reduction and the rest is filled.
        EXPECT_EQ(Send({ change }, AUTH_CANCEL).at(0).outcome, Refused);
    }
    auto holdings = List(TestTrading::StockAccount, GxPResult_Holdings);
    auto& held = *std::ranges::find(holdings, CString("2330"), &GXP_HOLDING::symbol);
    // Both purchases of 2330 are added to what was held before: 12000 + 3000 = 15000 shares in
    // whole lots, and the 30 odd ones bring the odd shares from 345 to 375.
    EXPECT_EQ(std::pair(held.depository.today, held.odd.today), std::pair(15000.0, 375.0));
}

// Two fills of one New York session fall on two calendar days at the broker. The time of the fill
// must move on to the 6th, or the later fill would sort before the earlier, while the trading date
// stays the 5th.
TEST_F(Line, WhatNewYorkFillsAfterMidnightIsNewerThanTheEvening)
{
    for (auto* time : { "20260105 233000", "20260106 003000" }) {
        trading.broker.SetTime(broker::Time::FromText(time));
        Send({ Order(TestTrading::OverseasAccount, GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, "AAPL", 1, 170) });
        trading.Fill("AAPL", 170);
        auto fills = List(TestTrading::OverseasAccount, GxPResult_Matches);
        auto newest = std::ranges::max(fills, {}, [](auto& fill) { return fill.matched; });
        // atoi stops at the blank, so "20260106 003000" gives 20260106.
        EXPECT_EQ(std::pair(newest.matched.date, newest.tradeDate), std::pair(atoi(time), 20260105));
    }
}

// Mixes accounts of two users, two markets and several kinds of bad orders in one call. A refused
// one must neither hold back its neighbours nor shift their answers.
TEST_F(Line, ABatchOfSeveralUsersAnswersForEachOrder)
{
    trading.SignIn("K200000002");
    auto offLadder = Stock();
    offLadder.price = 580.3;
    auto noSide = Stock();
    noSide.side = GXP_SIDE_NONE;
    auto noPrice = Stock();
    noPrice.price = 0;
    auto overseas = Order(TestTrading::OverseasAccount, GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, "0700", 100, 290);
    // Taken in turn: good, good for the second user, price off the tick, good overseas, no side,
    // no price, half a lot too many, an account that isn't accepted, and two good ones. The
    // overseas order stands here twice with the same client order id, and both are taken.
    std::vector orders { Stock(), Stock(1000, "9800-0000058"), offLadder, overseas, noSide, noPrice, Stock(1500),
        Stock(1000, "9800-0000066"), Stock(), overseas };
    auto answers = Send(orders);
    std::vector<GXP_OUTCOME> outcomes;
    std::vector<GXP_ORDER> cancellations;
    for (std::size_t i = 0; i < orders.size(); ++i) {
        outcomes.push_back(answers[i].outcome);
        // An error text must come with a refusal and with nothing else.
        EXPECT_EQ(answers[i].errorText.IsEmpty(), answers[i].outcome == Accepted);
        // A cancellation names its order by the oid, which is known from the answer only.
        orders[i].oid = answers[i].oid;
        if (answers[i].outcome == Accepted)
            cancellations.push_back(orders[i]);
    }
    EXPECT_EQ(outcomes,
        (std::vector {
            Accepted, Accepted, Refused, Accepted, Refused, Refused, Refused, Refused, Accepted, Accepted }));
    // Five were accepted. The sixth is one that was refused but still entered in the broker's
    // book, as happens to a price off the tick.
    EXPECT_EQ(trading.broker.Orders().size(), 6u);

    for (auto& answer : Send(cancellations, AUTH_CANCEL))
        EXPECT_EQ(answer.outcome, Accepted) << answer.errorText;
    EXPECT_EQ(std::ranges::count_if(trading.broker.Orders(), &broker::Order::IsOpen), 0);
}

// Orders that travel together must not take on each other's condition, and stocks of the emerging
// market may not share a request with others.
TEST_F(Line, ABatchKeepsConditionsAndEmergingStocksGoAlone)
{
    auto whole = Stock();
    whole.cond = GX_COND_FOK;
    auto emerging = Order(TestTrading::StockAccount, GX_DEAL_EMERGING, GX_TT_EMERGING, "7777", 2000, 63);
    for (auto& answer : Send({ whole, emerging, Stock(), emerging }))
        EXPECT_EQ(answer.outcome, Accepted) << answer.errorText;
    // A multiset, because the order of arrival is left open and the two emerging orders are equal:
    // a set would hide one of them. The listed stock is booked in lots (2), the emerging one in
    // shares (2000).
    std::multiset<std::tuple<std::string, char, double>> taken;
    for (auto& order : trading.broker.Orders())
        taken.emplace(order.symbol, order.condition, order.original.ToDouble());
    EXPECT_EQ(taken,
        (std::multiset<std::tuple<std::string, char, double>> {
            { "2330", 'F', 2 }, { "2330", 'R', 2 }, { "7777", 'R', 2000 }, { "7777", 'R', 2000 } }));
    // Four orders but two arrivals on the page for single orders, one per emerging order. The two
    // for 2330 went together by another page.
    EXPECT_EQ(std::ranges::count(trading.broker.Arrivals(), "eorder", &broker::Arrival::page), 2);
    EXPECT_EQ(Find(emerging).brokerId, "9800");
}

// When the outcome cannot be read, the client must say Unclear and leave it at that, for a second
// attempt could buy twice.
TEST_F(Line, WithoutAReadableAnswerAnOrderIsUnclearAndNeverSentAgain)
{
    struct {
        broker::Fault fault;
        GXP_OUTCOME outcome;
        // How many orders the broker really booked. E999 books none and is still Unclear, as the
        // client cannot tell this from the code, whereas E021 is one it knows as a refusal.
        std::size_t made;
    } cases[] = {
        { { FaultKind::Lost }, Unclear, 1 },
        { { FaultKind::BadXml }, Unclear, 1 },
        { { FaultKind::Status, "502" }, Unclear, 1 },
        { { FaultKind::Error, "E999" }, Unclear, 0 },
        { { FaultKind::Busy }, Unclear, 1 },
        { { FaultKind::Error, "E021" }, Refused, 0 },
    };
    for (auto& [fault, outcome, made] : cases) {
        // The cases share one broker, so its book is compared by growth. A growth of 2 would mean
        // the order had been sent again.
        auto before = trading.broker.Orders().size();
        auto order = Stock();
        trading.broker.SetFault(fault);
        auto answer = Send({ order }).at(0);
        EXPECT_EQ(answer.outcome, outcome);
        // Only these two kinds bring words of the broker along. For the others the error text
        // stays empty.
        bool hasReason = fault.kind == FaultKind::Error || fault.kind == FaultKind::Busy;
        EXPECT_EQ(answer.errorText.IsEmpty(), !hasReason) << answer.errorText;
        EXPECT_EQ(trading.broker.Orders().size() - before, made);
        EXPECT_EQ(Find(order).oid.IsEmpty(), made == 0);
    }
}

// The request as a whole succeeds and the row for the order reports the failure. That must count
// as a refusal for a new order and for a cancellation alike, in all three markets.
TEST_F(Line, ARowMayRefuseASingleOrder)
{
    trading.broker.SetTime(broker::Time::FromText("20260105 100000"));
    for (auto& order :
        { Stock(), Order(TestTrading::FuturesAccount, GX_DEAL_FUTURES, GX_TT_FUTURES, "FITX01", 3, 17000),
            Order(TestTrading::OverseasAccount, GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, "0700", 100, 290) }) {
        // Sets the fault anew at each call, since one request uses it up.
        auto expectRefusal = [&](const GXP_ORDER& sent, AUTH_OPTION action) {
            trading.broker.SetFault({ FaultKind::RowError, "1" });
            auto answer = Send({ sent }, action).at(0);
            EXPECT_EQ(answer.outcome, Refused) << order.symbol;
            EXPECT_NE(answer.errorText.Find("此筆委託處理失敗"), -1) << answer.errorText;
        };
        expectRefusal(order, AUTH_NEWORDER);
        trading.broker.SetTime(
            trading.broker.Now() + 1000); // else the next refusal reads the same, as one that came late
        // The order was refused before, so it is sent once more without a fault to have something
        // that can be cancelled.
        Send({ order });
        expectRefusal(ChangeOf(Find(order)), AUTH_CANCEL);
    }
}

// An OID alone reads as accepted. A StateFlag of "1" outweighs it though the OID is still there,
// and StateMsg becomes the error text.
TEST(OrderAnswer, AnOrderThatIsShownAsFailedIsRefused)
{
    CResultOrder order;
    order.OID = "1";
    EXPECT_EQ(gxp::ReadAnswer(order).outcome, Accepted);
    order.StateFlag = "1";
    order.StateMsg = "no credit";
    EXPECT_EQ(gxp::ReadAnswer(order).outcome, Refused);
    EXPECT_EQ(gxp::ReadAnswer(order).errorText, "no credit");
}

// MatchDate names the trading day, so 02:00 belongs to the night that follows: 20260105 with
// 020000 gives 20260106. The UpdateDate of the 9th only says when the order last changed and must
// not move the fill.
TEST(OverseasFill, OfAMorningStaysThereWhenItsOrderChangesDaysLater)
{
    auto fill = std::make_unique<CResultHKMatch>();
    fill->MatchDate = "20260105";
    fill->MatchTime = "020000";
    fill->UpdateDate = "20260109";
    CResultSet set;
    set.Records.push_back(std::move(fill));
    gxp::Records records;
    records.Add(set, "");
    EXPECT_EQ(records.fills.at(0).matched.date, 20260106);
}

// Both fills have the same OID and no number of their own. If their keys were equal, the second
// would pass for a repetition of the first and be dropped.
TEST(Fills, StayApartWhereTheBrokerNamesNone)
{
    CResultSet set;
    for (int i = 0; i < 2; ++i) {
        auto fill = std::make_unique<CResultTfxMatch>();
        fill->OID = "A";
        set.Records.push_back(std::move(fill));
    }
    gxp::Records records;
    records.Add(set, "");
    EXPECT_NE(records.fills.at(0).Key(), records.fills.at(1).Key());
}

// Feeds the client answers in the wrong order, old ones and those of strangers. It must find its
// own by what the answer says and not by when or where it comes; otherwise an order would take
// another's number and a later cancellation would hit the wrong one.
TEST_F(Line, AnAnswerCountsForItsOwnOrderOnly)
{
    auto future = Order(TestTrading::FuturesAccount, GX_DEAL_FUTURES, GX_TT_FUTURES, "FITX01", 3, 17000);
    auto overseas = Order(TestTrading::OverseasAccount, GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, "0700", 100, 290);
    for (int cancelled = 0; auto& kind : { Stock(), future, overseas }) {
        SCOPED_TRACE(kind.symbol.Std());
        // Copies need an id of their own, or Find would stop at the first order with the shared
        // one.
        auto make = [&] {
            auto order = kind;
            order.cid = GxPNewClientOrderID();
            return order;
        };
        std::vector batch { make(), make(), make() };
        batch[1].side = GXP_SIDE_SELL;
        trading.broker.SetFault({ FaultKind::Swap });
        auto answers = Send(batch);
        for (std::size_t i = 0; i < batch.size(); ++i) {
            // The broker swapped the answers, so the list, searched by client order id, tells
            // which oid each order really has.
            EXPECT_EQ(answers[i].oid, Find(batch[i]).oid) << answers[i].errorText;
            batch[i].oid = answers[i].oid;
            // Both names are kept, because the batch is cancelled further down.
            batch[i].orderNo = answers[i].orderNo;
        }
        // The elements after the first give no type, which braces allow here because the first one
        // names it for the whole list.
        for (broker::Fault fault : { broker::Fault { FaultKind::Repeat }, { FaultKind::Repeat, "1" },
                 { FaultKind::Foreign }, { FaultKind::Foreign, "1" } }) {
            trading.broker.SetFault(fault);
            EXPECT_EQ(Send({ make() }).at(0).outcome, Unclear) << broker::FaultKindText(fault.kind) << fault.value;
        }
        if (kind.deal != GX_DEAL_OVERSEAS) { // whose answers to one order have no refusals
            // Faults add up: these two meet in the same answer. It belongs to another order and
            // has no id that would show this, so the client may not accept it.
            trading.broker.SetFault({ FaultKind::Foreign, "1" });
            trading.broker.SetFault({ FaultKind::NoIds });
            EXPECT_EQ(Send({ make() }).at(0).outcome, Unclear);
        }
        EXPECT_EQ(Send({ batch[0] }, AUTH_CANCEL).at(0).outcome, Accepted);
        trading.broker.SetFault({ FaultKind::Repeat });
        // The repeated answer confirms the cancellation of batch[0] and says nothing about
        // batch[2].
        EXPECT_EQ(Send({ batch[2] }, AUTH_CANCEL).at(0).outcome, Unclear);
        // The count goes up by one per market, to 1, 2 and 3: the cancellation of batch[0] took
        // effect and that of batch[2] did not.
        EXPECT_EQ(
            std::ranges::count(trading.broker.Orders(), broker::State::Cancelled, &broker::Order::state), ++cancelled);
    }
}

// A refusal without ids looks as if it could belong to the next order as well. Believing it would
// report an order as refused that the broker has in fact taken.
TEST_F(Line, TheRefusalOfAnEarlierOrderIsNoneToTheNextAlthoughItNamesNone)
{
    // 400,000 shares at 580 come to 232 million, more than the account may spend. The next order
    // is small enough to be taken.
    auto tooMuch = Stock(400'000), next = Stock(1000);
    trading.broker.SetFault({ FaultKind::NoIds });
    EXPECT_EQ(Send({ tooMuch }).at(0).outcome, Refused);
    trading.broker.SetFault({ FaultKind::Repeat, "1" });
    EXPECT_EQ(Send({ next }).at(0).outcome, Unclear); // it was taken
    EXPECT_FALSE(trading.broker.Orders().back().IsRefused());

    TestClock clock;
    // Both are fresh refusals with the same wording. The client may not call the second one a
    // repetition, since a standing clock gives it no later time to show.
    for (int sent = 0; sent < 2; ++sent) { // at the same second they read alike
        trading.broker.SetFault({ FaultKind::RowError, "1" });
        EXPECT_EQ(Send({ Stock() }).at(0).outcome, Refused);
    }
    // This clock counts microseconds, so the client moves on by three seconds while the broker
    // stands still.
    MoveClock(3'000'000);
    trading.broker.SetFault({ FaultKind::RowError, "1" });
    EXPECT_EQ(Send({ Stock() }).at(0).outcome, Refused); // also later, while the broker's clock stands
    // The broker's clock counts milliseconds and now moves by the same three seconds. From here on
    // a fresh refusal would bear a later time, so the old one can be told from it and leaves the
    // order Unclear.
    trading.broker.Advance(3000);
    trading.broker.SetFault({ FaultKind::Repeat, "1" });
    EXPECT_EQ(Send({ Stock() }).at(0).outcome, Unclear);
}

// Without ids, three orders that are alike could be matched by their places. The fourth differs in
// price, quantity or side, and once its answer turns up in another place, none of the four may be
// trusted.
TEST_F(Line, PlacesMeanNothingOnceOneAnswerDoesNotFitItsOwn)
{
    auto dearer = Stock(), more = Stock(3000), sale = Stock();
    dearer.price += 1;
    sale.side = GXP_SIDE_SELL;
    for (auto& other : { dearer, more, sale }) {
        std::vector batch { Stock(), Stock(), Stock(), other };
        for (auto& order : batch)
            order.cid = GxPNewClientOrderID();
        trading.broker.SetFault({ FaultKind::Swap });
        trading.broker.SetFault({ FaultKind::NoIds });
        for (auto& answer : Send(batch))
            EXPECT_EQ(answer.outcome, Unclear) << answer.orderNo;
    }
}

// The refusals of three orders get lost and come back as the answer to one order or two. There are
// then more rows than orders, so taking them by place would refuse orders that may have been
// accepted.
TEST_F(Line, PlacesMeanNothingInAnAnswerToMoreOrders)
{
    for (auto& next : { std::vector { Stock() }, { Stock(), Stock() } }) {
        trading.broker.SetFault({ FaultKind::NoIds });
        trading.broker.SetFault({ FaultKind::Lost });
        Send({ Stock(400'000), Stock(400'000), Stock(400'000) }); // too much for the account
        trading.broker.SetFault({ FaultKind::Repeat, "1" });
        for (auto& answer : Send(next))
            EXPECT_EQ(answer.outcome, Unclear) << next.size();
    }
}

TEST_F(Line, ALateAnswerToAnOrderThatWasGivenUpTellsTheListsAndTakesItsNumber)
{
    trading.broker.SetFault({ FaultKind::Slow, "600", "eOrder" });
    trading.broker.SetFault({ FaultKind::NoIds, "", "eOrder" });
    // hits = -1 keeps the fault on until it is cleared, while by default it is used up once. With
    // the reports lost, the notice awaited below has to come from the late answer itself.
    trading.broker.SetFault({ .kind = FaultKind::LostLine, .hits = -1 });
    auto silent = Start({ Stock() });
    // Giving up before the order has reached the broker would test something else: an order that
    // never left.
    ASSERT_TRUE(AwaitArrival("eorder"));
    silent->Cancel();
    EXPECT_TRUE(AwaitNotice([](auto& notice) { return notice.kind == GXP_NOTIFY_ORDER; }));
    // The caller was told Unclear when he gave up, and the late answer does not change that. It
    // reaches him by way of the lists.
    EXPECT_EQ(silent->GetAnswers()[0].outcome, Unclear);
    // The late answer has taken its order number. When the same answer is repeated for an order
    // that looks just alike, that number is gone and the new order must not claim it.
    trading.broker.SetFault({ FaultKind::Repeat });
    EXPECT_EQ(Send({ Stock() }).at(0).outcome, Unclear);
}

// The clock jumps as it does over a sleep, without the hours being lived through. The moves add
// up: after 4 hours the date is Monday the 5th, following Friday the 2nd, and after 19 more it is
// Tuesday the 6th.
TEST_F(Line, AMachineThatHasSleptKnowsTheTradingDateOnWhichItWakes)
{
    constexpr std::int64_t Hour = 3'600'000'000;
    // GetWallTime gives microseconds and TestClock starts from seconds.
    TestClock clock(GetWallTime() / 1'000'000);
    for (auto [hours, lastDate, date] : { std::tuple(4, 20260102, 20260105), { 19, 20260105, 20260106 } }) {
        MoveClock(hours * Hour);
        auto dates = trading.service->GetTDate(GXP_DATE_STOCK).value();
        EXPECT_EQ(std::pair(dates.lastDate, dates.date), std::pair(lastDate, date));
    }
}

// An answer without rows is formally in order, so it could overwrite the dates from the login with
// nothing.
TEST_F(Line, AnEmptyAnswerTakesNoTradingDateAway)
{
    trading.broker.SetFault({ .kind = FaultKind::NoRows, .page = "etdate" });
    CComPtr<ITSRequest> dates;
    GxPRequest_TDate(trading.service, &dates);
    EXPECT_EQ(Finish(dates)->GetResultCode(), GXP_OK);
    // Proves that the empty answer was really given, for the check that follows would pass without
    // it too.
    EXPECT_EQ(trading.broker.FaultHits(), 1);
    EXPECT_TRUE(trading.service->GetTDate(GXP_DATE_STOCK));
}

TEST_F(Line, AServiceWithoutSecuritiesKnowsItsDatesButTakesNoStock)
{
    // Let go before GxInitData sets everything up again; the fixture gets a new service from
    // GxPGetTSObject below.
    trading.service.Release();
    CString configuration = ReadWholeFile(GetProgramFolder() + "/Plugin/Oryx.xml").value();
    // The count of 1 makes sure that the setting was found. If it had been written differently,
    // the test would go on with the full configuration and prove nothing.
    ASSERT_EQ(configuration.Replace("SupportTrade=\"0xBF\"", "SupportTrade=\"0x0E\""), 1);
    auto setup = trading.GetSetup();
    // The altered configuration goes to a folder of its own, which leaves the one beside the
    // program as it is for the other tests.
    setup.pluginFolder = CreatePrivateFolder();
    WriteWholeFile(setup.pluginFolder + "/Oryx.xml", configuration);
    GxInitData(setup);
    ASSERT_TRUE(GxPGetTSObject(TestTrading::FirstService, &trading.service));
    ASSERT_TRUE(trading.SignIn(TestTrading::User));
    EXPECT_TRUE(trading.service->GetTDate(GXP_DATE_FUTOPT));
    EXPECT_EQ(Send({ Stock() }).at(0).outcome, Refused);
    // The order was refused by the client itself and did not reach the broker's book.
    EXPECT_TRUE(trading.broker.Orders().empty());
}

// A number can be taken once a day. The oid comes first, and where it is empty the order number
// "a0001" serves instead. Both are free again on the 6th, or the first orders of a new day would
// be taken for old ones.
TEST_F(Line, TheNumbersOfOrdersBeginAnewEachDay)
{
    auto take = [&](int date, const char* oid) {
        // TakeOrderNumber belongs to the implementation, not to the interface which the fixture
        // holds, hence the cast.
        return static_cast<gxp::Service&>(*trading.service).TakeOrderNumber(Stock(), { Accepted, oid, "a0001", date });
    };
    for (int date : { 20260105, 20260106 }) {
        for (auto* oid : { "1", "" }) {
            EXPECT_TRUE(take(date, oid)) << date << oid;
            EXPECT_FALSE(take(date, oid)) << date << oid;
        }
    }
}

// The answer to an order and that to its cancellation name the same oid, so the oid alone cannot
// show which of the two was answered.
TEST_F(Line, TheAnswerToAnOrderIsNoneToItsCancellation)
{
    auto overseas = Order(TestTrading::OverseasAccount, GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, "0700", 100, 290);
    for (auto& sent : { std::vector { Stock(), Stock() }, { overseas }, { overseas, overseas } }) {
        auto batch = sent;
        for (auto& order : batch)
            order.cid = GxPNewClientOrderID();
        batch[0].oid = Send(batch).at(0).oid;
        trading.broker.SetFault({ FaultKind::Repeat });
        EXPECT_EQ(Send({ batch[0] }, AUTH_CANCEL).at(0).outcome, Unclear) << sent[0].symbol << " of " << sent.size();
        // The first attempt has changed nothing at the broker and used up the fault, so the same
        // cancellation now goes through.
        EXPECT_EQ(Send({ batch[0] }, AUTH_CANCEL).at(0).outcome, Accepted);
    }
}

// Harder than the case before: the client has never seen the first answer, so it cannot recognise
// it by comparison when it comes back as the answer to the cancellation.
TEST_F(Line, TheLostAnswerToAnOrderIsNoneToItsCancellation)
{
    auto future = Order(TestTrading::FuturesAccount, GX_DEAL_FUTURES, GX_TT_FUTURES, "FITX01", 3, 17000);
    auto overseas = Order(TestTrading::OverseasAccount, GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, "0700", 100, 290);
    for (auto& sent : { std::vector { Stock(), Stock() }, { future, future }, { overseas }, { overseas, overseas } }) {
        SCOPED_TRACE(sent[0].symbol.Std() + " of " + std::to_string(sent.size()));
        auto batch = sent;
        for (auto& order : batch)
            order.cid = GxPNewClientOrderID();
        // The pattern covers the pages for one order as well as those for several.
        trading.broker.SetFault({ FaultKind::Lost, "", "e*Order" });
        EXPECT_EQ(Send(batch).at(0).outcome, Unclear);
        std::vector<GXP_ORDER> found;
        // As the answers were lost, the oids are not known from them and have to come from the
        // list.
        for (auto& order : batch)
            found.push_back(ChangeOf(Find(order)));
        trading.broker.SetFault({ FaultKind::Repeat });
        for (auto& answer : Send(found, AUTH_CANCEL))
            EXPECT_EQ(answer.outcome, Unclear);
        // Had the old answer been believed, the user would think this order gone while it can
        // still be filled.
        EXPECT_TRUE(trading.broker.Orders().back().IsOpen());
    }
}

// Doubt must stick to the order whose answer was lost. If it spread to others that look alike,
// their cancellations would become Unclear for no reason.
TEST_F(Line, ALostAnswerLeavesNoDoubtAboutOtherOrdersThatWerePlacedElsewhere)
{
    auto make = [] { return Order(TestTrading::OverseasAccount, GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, "0700", 300, 290); };
    std::vector orders { make(), make() };
    Send(orders);
    for (auto& order : orders) {
        order = ChangeOf(Find(order));
        // Orders placed elsewhere have no client order id, so the oid is what remains to tell the
        // two apart.
        order.cid = "";
    }
    orders[0].newQty = 200;
    trading.broker.SetFault({ FaultKind::Lost, "", "e*ModifyOrder" });
    EXPECT_EQ(Send({ orders[0] }, AUTH_CHANGEQTY).at(0).outcome, Unclear);
    EXPECT_EQ(Send({ orders[1] }, AUTH_CANCEL).at(0).outcome, Accepted);
}

// A reduction from 3000 to 2000 and a cancellation concern the same order one after the other, and
// the accepted answer to the first must not stand in for the second.
TEST_F(Line, AnAnswerToAnEarlierChangeIsNoneToACancellation)
{
    auto order = Stock(3000);
    Send({ order });
    auto change = ChangeOf(Find(order));
    change.newQty = 2000;
    EXPECT_EQ(Send({ change }, AUTH_CHANGEQTY).at(0).outcome, Accepted);
    trading.broker.SetFault({ FaultKind::Repeat });
    EXPECT_EQ(Send({ change }, AUTH_CANCEL).at(0).outcome, Unclear);
    EXPECT_TRUE(trading.broker.Orders().back().IsOpen());
    EXPECT_EQ(Send({ change }, AUTH_CANCEL).at(0).outcome, Accepted);
}

// Two requests outlive their session. The one that reached the broker stays Unclear and cannot be
// called again, which would risk a second order. The one that was merely prepared is Refused and
// does not go out under the new login.
TEST_F(Line, WhatIsGivenUpIsUnclearWhenItHasLeftAndElseNeverLeaves)
{
    trading.broker.SetFault({ FaultKind::Slow, "600000", "eOrder" });
    CComPtr<ITSOrderRequest> early;
    GxPRequest_Orders(trading.service, &early, AUTH_NEWORDER, { Stock() });
    auto request = Start({ Stock() });
    ASSERT_TRUE(AwaitArrival("eorder"));
    request->Cancel();
    trading.SignOut();
    trading.SignIn(TestTrading::User);

    EXPECT_EQ(request->GetAnswers()[0].outcome, Unclear);
    EXPECT_LT(request->Call(), 0);
    early->Call();
    EXPECT_TRUE(early->Wait(Patience));
    EXPECT_EQ(early->GetAnswers()[0].outcome, Refused);
    // The single order is the one that had arrived before the request was cancelled.
    EXPECT_EQ(trading.broker.Orders().size(), 1u);
}

// A sold leg without the bought one that covers it would leave the account with an open risk.
// Bought legs therefore go first, though here the sale is listed first, and sales wait for their
// acceptance.
TEST_F(Line, SoldLegsLeaveOnlyOnceTheBoughtOnesAreTaken)
{
    trading.broker.SetTime(broker::Time::FromText("20260105 100000"));
    auto leg = [](GXP_SIDE side) {
        auto order = Order(TestTrading::FuturesAccount, GX_DEAL_FUTURES, GX_TT_FUTURES, "FITX01", 1, 17000);
        order.side = side;
        order.isStrategyLeg = true;
        return order;
    };
    // The stock belongs to no strategy and shows that other orders in the same request are neither
    // held back nor refused with the legs.
    auto spread = [&] { return std::vector { leg(GXP_SIDE_SELL), leg(GXP_SIDE_BUY), Stock() }; };
    struct {
        // Empty in the first case, which shows the undisturbed course.
        std::optional<broker::Fault> fault;
        std::vector<GXP_OUTCOME> outcomes;
    } cases[] = {
        { {}, { Accepted, Accepted, Accepted } },
        { broker::Fault { FaultKind::RowError, "1", "*", TestTrading::FuturesAccount },
            { Refused, Refused, Accepted } },
        { broker::Fault { FaultKind::Lost, "", "*", TestTrading::FuturesAccount }, { Refused, Unclear, Accepted } },
        { broker::Fault { FaultKind::RowError, "1", "*", TestTrading::StockAccount }, { Accepted, Accepted, Refused } },
    };
    for (auto& [fault, outcomes] : cases) {
        if (fault)
            trading.broker.SetFault(*fault);
        std::vector<GXP_OUTCOME> told;
        std::ranges::transform(Send(spread()), std::back_inserter(told), &GXP_ORDER_ANSWER::outcome);
        EXPECT_EQ(told, outcomes);
        // A fault that found nothing to hit would otherwise still wait for the next case.
        trading.broker.ClearFaults();
    }
    auto before = trading.broker.Orders().size();
    trading.broker.SetFault({ FaultKind::Slow, "600000", "*", TestTrading::FuturesAccount });
    auto late = Start({ leg(GXP_SIDE_SELL), leg(GXP_SIDE_BUY) });
    // The broker has booked the purchase and its answer is held back. This is the moment at which
    // the sale must still be waiting.
    ASSERT_TRUE(app.PumpUntil([&] { return trading.broker.Orders().size() > before; }, Patience * 1000));
    late->Cancel();
    trading.broker.ClearFaults();
    EXPECT_EQ(Send({ leg(GXP_SIDE_SELL), leg(GXP_SIDE_SELL) }).at(0).outcome, Accepted) << "none is bought";
    // The sale had not left when the request was cancelled, so it is known to be Refused and not
    // Unclear.
    EXPECT_EQ(late->GetAnswers()[0].outcome, Refused);
    // One purchase of the cancelled request and the two sales without a purchase make 3. The sale
    // that was held back is missing.
    EXPECT_EQ(trading.broker.Orders().size(), before + 3);

    std::vector<GXP_ORDER> closing;
    for (auto* strategy : { "one", "other" }) {
        // The purchase comes before the sale in each strategy, which fixes the order of the
        // outcomes expected at the end.
        for (auto side : { GXP_SIDE_BUY, GXP_SIDE_SELL })
            closing.emplace_back(leg(side)).strategy = strategy;
    }
    trading.broker.SetFault({ FaultKind::Slow, "600000", "*", TestTrading::FuturesAccount, 1 });
    auto silent = Start(closing);
    // The 3 orders from above and the 4 of this request make 7. They must all arrive while an
    // answer is still being held back.
    EXPECT_TRUE(app.PumpUntil([&] { return trading.broker.Orders().size() == before + 7; }, Patience * 1000))
        << "none waits for the sold leg of another strategy";
    trading.broker.ClearFaults();
    EXPECT_TRUE(silent->Wait(Patience));

    trading.broker.SetFault({ FaultKind::RowError, "2", "*", TestTrading::FuturesAccount });
    std::vector<GXP_OUTCOME> told;
    std::ranges::transform(Send(closing), std::back_inserter(told), &GXP_ORDER_ANSWER::outcome);
    // The second row refused is the purchase of the second strategy, which takes its own sale down
    // with it. Both legs of the first strategy are accepted.
    EXPECT_EQ(told, (std::vector { Accepted, Accepted, Refused, Refused })) << "one strategy holds back no other";
}

// As when a spread is rolled.
TEST_F(Line, ASoldLegThatOpensAContractFollowsTheOneThatClosesIt)
{
    // Selling to open before the old position is closed would need cover for both, so the closing
    // sale of a contract has to be accepted before the opening one leaves.
    trading.broker.SetTime(broker::Time::FromText("20260105 100000"));
    auto leg = [](const char* symbol, GXP_SIDE side, GX_OFFSET offset = GX_OFFSET_AUTO, const char* strategy = "") {
        auto order = Order(TestTrading::FuturesAccount, GX_DEAL_FUTURES, GX_TT_FUTURES, symbol, 1, 17850);
        order.side = side;
        order.offset = offset;
        order.isStrategyLeg = true;
        order.strategy = strategy;
        order.heldAs = symbol;
        return order;
    };
    // Bought and filled first, so that the closing sale of this contract below has a position to
    // close.
    Send({ leg("FIMTX01", GXP_SIDE_BUY) });
    trading.Fill("FIMTX01", 17850);
    auto last = leg("FITX01", GXP_SIDE_SELL, GX_OFFSET_CLOSE, "old");
    // The whole holding is closed, as the broker's own book has it, whatever the fixture started
    // with.
    last.qty = trading.broker.Holding(TestTrading::FuturesAccount, "FITX01").ToDouble();
    auto before = trading.broker.Orders().size();
    trading.broker.SetFault({ FaultKind::Slow, "600000", "*", TestTrading::FuturesAccount, 1 });
    auto request = Start({ leg("FITX02", GXP_SIDE_BUY), leg("FIMTX01", GXP_SIDE_SELL, GX_OFFSET_CLOSE), last,
        leg("FITX01", GXP_SIDE_SELL) });
    // Three tenths of a second are enough for orders that don't wait. The fourth, which opens
    // FITX01 by a sale, has to be missing while an answer is still held back.
    EXPECT_FALSE(app.PumpUntil([&] { return trading.broker.Orders().size() == before + 4; }, 300));
    // Clearing the faults also lets go of the answers held back, so the request can finish within
    // the patience allowed.
    trading.broker.ClearFaults();
    EXPECT_TRUE(request->Wait(Patience));
    for (auto& answer : request->GetAnswers())
        EXPECT_EQ(answer.outcome, Accepted) << answer.errorText;

    // One closing sale and a hundred opening ones. The rule must hold as well when the sales are
    // too many for a single request.
    constexpr int MoreThanABatch = 101;
    std::vector sold { leg("FITX01", GXP_SIDE_SELL, GX_OFFSET_CLOSE) };
    while (sold.size() < MoreThanABatch)
        sold.push_back(leg("FITX01", GXP_SIDE_SELL));
    before = trading.broker.Orders().size();
    trading.broker.SetFault({ FaultKind::Slow, "600000", "*", TestTrading::FuturesAccount });
    request = Start(sold);
    EXPECT_FALSE(app.PumpUntil([&] { return trading.broker.Orders().size() == before + MoreThanABatch; }, 300));
    trading.broker.ClearFaults();
    EXPECT_TRUE(request->Wait(Patience));
    EXPECT_EQ(trading.broker.Orders().size(), before + MoreThanABatch);
}

TEST_F(Line, ALoginThatIsGivenUpEndsAtTheBrokerTooAndHoldsUpNoOther)
{
    constexpr auto Other = "K200000002";
    // Leaves a login at the moment when the broker has received it but not answered, so that a
    // session may exist there which nobody on this side knows.
    auto giveUp = [&](const char* user = Other) {
        trading.broker.SetFault({ FaultKind::Slow, "600000", "eLogin" });
        CComPtr<ITSRequest> login;
        GxPRequest_Login(trading.service, &login, { .account = user, .password = trading.broker.Password(user) });
        login->Call();
        EXPECT_TRUE(AwaitArrival("elogin"));
        login->Cancel();
    };
    giveUp();
    trading.broker.ClearFaults();
    // As soon as the held answer comes in, the client has to end that session by itself.
    EXPECT_TRUE(AwaitArrival("elogout"));
    EXPECT_EQ(trading.broker.Arrivals().back().result, "ok");
    giveUp();
    // The difference of unsigned tick counts stays right even if the counter wraps in between.
    auto start = GetTickCount();
    EXPECT_TRUE(trading.SignIn(Other));
    EXPECT_LT(GetTickCount() - start, Patience * 1000u); // the line would be given up after thirty seconds

    // Who is in stays so, but the reports between his former session and this one may be missing.
    giveUp(TestTrading::User);
    trading.broker.ClearFaults();
    EXPECT_TRUE(AwaitNotice([](auto& notice) { return notice.code == GXP_STATE_RECONNECTED; }));
    // The login given up for the same user has not cost him his session.
    EXPECT_EQ(Send({ Stock() }).at(0).outcome, Accepted);
}

// Orders and cancellations may not queue behind a slow list, page or other order. Four pages are
// slowed down, and each request is seen at the broker before the next is started, so that all of
// them are truly under way.
TEST_F(Line, AnOrderLeavesAtOnceWhateverElseIsUnderWay)
{
    auto working = Stock();
    working.oid = Send({ working }).at(0).oid;
    for (auto* page : { "eQuota2", "eOrder", "check" })
        trading.broker.SetFault({ FaultKind::Slow, "600000", page });
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eQueryAll", .hits = 2 });
    auto askForList = [&] {
        CComPtr<ITSRequest> request;
        GxPRequest_QueryOrders(trading.service, &request);
        request->SetAccountInfo(trading.Account());
        request->Call();
        return request;
    };
    auto list = askForList();
    CComPtr<ITSRequest> page;
    ASSERT_TRUE(AwaitArrival("equeryall"));
    GxPRequest_MIXQueryData(trading.service, &page, "eQuota2");
    page->SetAccountInfo(trading.Account());
    page->Call();
    ASSERT_TRUE(AwaitArrival("equota2"));
    // The accounts differ, so the two orders travel separately and one can be answered while the
    // other hangs.
    auto silent = Start({ Stock(), Stock(1000, TestTrading::SecondStockAccount) }); // only the first isn't answered
    ASSERT_TRUE(AwaitArrival("eorder"));

    EXPECT_EQ(Send({ working }, AUTH_CANCEL).at(0).outcome, Accepted);
    EXPECT_EQ(Send({ Stock() }).at(0).outcome, Accepted);
    EXPECT_TRUE(list->IsBusy() && page->IsBusy() && silent->IsBusy()) << "it has waited for one of them";
    // Reads the answers while the request is still busy: they fill in one after the other, not at
    // the end.
    auto count = [&](GXP_OUTCOME outcome) {
        return std::ranges::count(silent->GetAnswers(), outcome, &GXP_ORDER_ANSWER::outcome);
    };
    EXPECT_TRUE(app.PumpUntil([&] { return count(Accepted) == 1; }, Patience * 1000));
    silent->Cancel();
    // Giving up turns only the open answer into Unclear. The one already accepted keeps its
    // outcome.
    EXPECT_EQ(count(Unclear), 1);
    // The first order, the one sent in between and the two of the silent request.
    EXPECT_EQ(trading.broker.Orders().size(), 4u); // none twice

    // A list only reads: it is asked for again.
    list->Cancel();
    list = askForList();
    CComPtr<ITSResult> result;
    CComPtr<ITSResultQueryOrder> orders;
    ASSERT_TRUE(list->Wait(Patience) && list->GetResult(&result) && GxPResult_Orders(result, &orders));
    // The fourth order belongs to the second stock account and is missing from this list.
    EXPECT_EQ(orders->GetCount(), 3);
}

// The client remembers what answers and reports have told it and marks a list that lacks it, so
// that a caller doesn't take an order for gone because the list lags.
TEST_F(Line, AListThatLagsOrComesEmptyIsBehindUntilItShowsWhatWasReported)
{
    auto ask = [&](const char* oid, std::size_t count) {
        CComPtr<ITSRequest> request;
        CComPtr<ITSResultQueryOrder> orders;
        // An empty oid asks for the whole list, another one for that order alone.
        GxPRequest_QueryOrders(trading.service, &request, { .oid = oid });
        request->SetAccountInfo(trading.Account());
        auto result = Finish(request);
        bool isBehind = GxPResult_IsBehind(*result);
        EXPECT_TRUE(GxPResult_Orders(result, &orders));
        EXPECT_EQ(orders->records.size(), count);
        return isBehind;
    };
    auto first = Send({ Stock() }).at(0).oid;
    EXPECT_FALSE(ask("", 1));
    // Lasts for two lists. The next two calls get the old state, with one order of two and then
    // none for the second oid; the third call sees it.
    trading.broker.SetFault({ .kind = FaultKind::Stale, .page = "eQueryAll", .hits = 2 });
    auto second = Send({ Stock() }).at(0).oid;
    EXPECT_TRUE(ask("", 1));
    EXPECT_TRUE(ask(second, 0));
    EXPECT_FALSE(ask(second, 1));
    EXPECT_FALSE(ask("", 2));
    constexpr std::int64_t Hour = 3'600'000'000;
    TestClock clock;
    trading.broker.SetFault({ .kind = FaultKind::NoRows, .page = "eQueryAll", .hits = 3 });
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(ask("", 0)) << "only another trading date ends an order";
        // Three hours pass in all, and an empty list is still marked as behind.
        MoveClock(Hour);
    }
    EXPECT_FALSE(ask("", 2));
}

// Yesterday's order is missed in a list of yesterday but not in today's, where it no longer
// belongs. Without the date, the first list of a new day would be behind for good.
TEST(ReportedOrders, OfAnEarlierDayAreNotMissedInTodaysList)
{
    constexpr int Yesterday = 20260105, Today = 20260106;
    const gxp::ReportedOrders::Account account { "TS", "1", GX_ACCOUNT_STOCK };
    const std::deque<GXP_ORDER_RECORD> empty;
    gxp::ReportedOrders reported;
    reported.Add(account, "1", { Yesterday, 130000 }, true);
    EXPECT_TRUE(reported.IsBehind(account, "", empty, Yesterday));
    EXPECT_FALSE(reported.IsBehind(account, "", empty, Today));
    // One order of today is enough to make the same empty list count as behind.
    reported.Add(account, "2", { Today, 90000 }, true);
    EXPECT_TRUE(reported.IsBehind(account, "", empty, Today));
}

// With the ids withheld throughout, the key of a listed order has to fall back on another number,
// and the answers must give the same one. The two orders are alike otherwise, so each cancellation
// has to hit its own.
TEST_F(Line, ABookNumberNamesAnOrderThatHasNoOtherName)
{
    trading.broker.SetFault({ .kind = FaultKind::NoIds, .value = "1", .hits = -1 });
    std::vector orders { Stock(), Stock() };
    auto answers = Send(orders);
    for (std::size_t i = 0; i < orders.size(); ++i) {
        auto listed = Find(orders[i]);
        EXPECT_TRUE(listed.Key() == answers[i].oid && !listed.Key().IsEmpty());
        EXPECT_EQ(Send({ ChangeOf(listed) }, AUTH_CANCEL).at(0).outcome, Accepted);
    }
    EXPECT_EQ(std::ranges::count_if(trading.broker.Orders(), &broker::Order::IsOpen), 0);
}

// A broker or proxy that answers at once instead of holding the request would let the channel ask
// in a tight loop, so it must pause by itself.
TEST(Reports, OfABrokerThatHoldsNoRequestAreAskedForOnceASecond)
{
    for (auto* answer : { "", "\r\n", "<html>Log in to the proxy</html>" }) {
        // Counted by the server while the test's own thread sleeps, hence atomic.
        std::atomic<int> asked = 0;
        // Port 0 lets the system choose a free one, which server.Port() then reports.
        broker::HttpServer server(
            0, [](auto&) { return true; },
            [&](auto&) {
                ++asked;
                return broker::HttpReply { .body = answer };
            });
        ReportChannel channel({ .base = CString(FormatText("http://127.0.0.1:%d", server.Port())) }, [] { }, [] { });
        std::this_thread::sleep_for(std::chrono::milliseconds(1500));
        // An empty answer or a bare line break still means that the channel works, and a web page
        // in its place does not. For the empty text *answer is the closing zero, which differs
        // from '<' as well.
        EXPECT_EQ(channel.IsUp(), *answer != '<');
        EXPECT_GE(asked, 3);
        // Within a second and a half a few requests are in order. Without a pause there would be
        // far more than eight.
        EXPECT_LE(asked, 8);
    }
}

TEST_F(Line, OddAnswersDoNoHarm)
{
    auto order = Stock();
    order.price += 0.3; // off the tick
    trading.broker.SetFault({ FaultKind::Mute });
    // The broker refuses without a reason, and the client fills in that none was stated instead of
    // showing an empty text.
    EXPECT_NE(Send({ order }).at(0).errorText.Find("未說明"), -1);

    trading.broker.SetFault({ FaultKind::Separators });
    auto holdings = List(TestTrading::StockAccount, GxPResult_Holdings);
    // The same 12000 shares that the account holds at the start, so the separators did not cut the
    // figure short.
    EXPECT_EQ(std::ranges::find(holdings, CString("2330"), &GXP_HOLDING::symbol)->depository.today, 12000);

    auto time = trading.service->GetServerTime();
    trading.broker.SetFault({ FaultKind::WrongTime, "-7200" });
    List(TestTrading::StockAccount, GxPResult_Orders);
    // One answer with a wrong time must not carry the client's idea of the server's time along
    // with it.
    EXPECT_LT(std::abs(trading.service->GetServerTime() - time), 60);

    auto subscription = GxMsgSubscribe(trading.service->GetTSID(), TestTrading::StockAccount);
    trading.broker.SetFault({ FaultKind::OddReport });
    // The first of the two is sent first and meets the fault. Its report is unreadable, and the
    // one after it must still be told.
    auto hidden = Send({ Stock() }).at(0).oid, shown = Send({ Stock() }).at(0).oid;
    std::set<CString> told;
    EXPECT_TRUE(app.PumpUntil(
        [&] {
            for (auto& text : GxMsgRead(subscription))
                told.insert(CTaggedText(text).Get(CTaggedText::OID));
            return told.contains(shown);
        },
        Patience * 1000));
    // The reports of both are due by now, since the later one has come.
    EXPECT_FALSE(told.contains(hidden));
    GxMsgUnsubscribe(subscription);
}

TEST_F(Line, TheBrokersWordsComeInTheCharactersOfTheEdition)
{
    SetTraditionChinese(FALSE);
    auto order = Stock();
    order.price += 0.3; // off the tick
    auto answer = Send({ order }).at(0);
    auto listed = Find(order);
    // The setting holds for the whole process, so it is put back before the checks and the tests
    // that follow find it as usual.
    SetTraditionChinese(TRUE);
    EXPECT_EQ(answer.errorText, "【示范证券】委托价格不符合升降单位");
    // The list was read under the same setting as the answer, and both must come out in simplified
    // characters.
    EXPECT_EQ(listed.errorText, answer.errorText);
    EXPECT_EQ(listed.stateText, "【示范证券】委托失败");
}

// Signs with the user's certificate as long as its file exists. Without it the whole request stays
// here, including the order of the account that needs no signature.
TEST_F(Line, OrdersThatMustBeSignedLeaveSignedOrNotAtAll)
{
    auto login = trading.SignIn(TestTrading::SigningUser);
    CComPtr<ITSRequest> check;
    // Tries the certificate out with the broker first, so that a failure further down is not due
    // to a bad one.
    GxPRequest_CASignCheck(trading.service, &check, login->certificates.at(0));
    ASSERT_TRUE(check->Sign());
    EXPECT_EQ(Finish(check)->GetResultCode(), GXP_OK);
    std::vector orders { Stock(), Stock(1000, TestTrading::SigningAccount) };
    EXPECT_EQ(Send(orders).at(1).outcome, Accepted);

    DeleteFile(GetCertificateFolder() + "/" + TestTrading::SigningUser + ".pem");
    CComPtr<ITSOrderRequest> request;
    GxPRequest_Orders(trading.service, &request, AUTH_NEWORDER, orders);
    EXPECT_FALSE(request->Sign());
    EXPECT_FALSE(request->GetSignError().IsEmpty());
    // A request whose Sign has failed does not go out even if it is called all the same.
    EXPECT_LT(request->Call(), 0);
    // The two orders from before the certificate was deleted.
    EXPECT_EQ(trading.broker.Orders().size(), 2u);
}

// Other actions than orders follow the same rule: after a lost or busy answer the client says so
// and leaves it to the user whether to try again.
TEST_F(Line, AnActionIsTakenOnceRefusedOrUnclear)
{
    constexpr int Subscribe = 3;
    auto subscribe = [&](const char* stock) {
        CComPtr<ITSRequest> request;
        ITSParam parameters;
        parameters.values = { stock };
        GxPRequest_Action(trading.service, &request, oryx::Market::Subscription, Subscribe, parameters);
        request->SetAccountInfo(trading.Account());
        EXPECT_TRUE(request->Sign());
        return Finish(request);
    };
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eTransMoney" });
    CComPtr<ITSRequest> page;
    GxPRequest_MIXQueryData(trading.service, &page, "eTransMoney");
    page->SetAccountInfo(trading.Account());
    page->Call();
    EXPECT_EQ(subscribe("6901")->GetResultCode(), GXP_OK);
    EXPECT_TRUE(page->IsBusy()); // it waits for no page
    // The broker itself turns down a second subscription to the same stock, and its code reaches
    // the caller unchanged.
    EXPECT_EQ(subscribe("6901")->GetCodeText(), "E060");
    trading.broker.SetFault({ .kind = FaultKind::Lost, .page = "eOrderUnderwriting", .hits = -1 });
    auto unclear = subscribe("6902");
    EXPECT_EQ(unclear->GetResultCode(), GXP_UNCLEAR);
    // The message has to warn the user not to send it again.
    EXPECT_NE(unclear->GetMsgText().Find("切勿重送"), -1);
    trading.broker.ClearFaults();
    trading.broker.SetFault({ .kind = FaultKind::Busy, .page = "eOrderUnderwriting" });
    EXPECT_EQ(subscribe("6902")->GetResultCode(), GXP_UNCLEAR);
    // Four calls and four arrivals: two for each stock. One more would mean that the client had
    // repeated an action by itself.
    EXPECT_EQ(std::ranges::count(trading.broker.Arrivals(), "eorderunderwriting", &broker::Arrival::page), 4);
}

TEST_F(Line, ReportsComeOnceAndOnlyFromThisLogin)
{
    // This order and its fill belong to the former login. Nothing of them may turn up in the
    // counts below.
    Send({ Stock(1000) });
    trading.Fill("2330", 580);
    trading.SignOut();
    trading.SignIn(TestTrading::User);
    auto subscription = GxMsgSubscribe(trading.service->GetTSID(), TestTrading::StockAccount);
    // The broker reports fills twice from here on, and each must still be told once.
    trading.broker.SetFault({ .kind = FaultKind::DupFill, .hits = -1 });
    auto oid = Send({ Stock() }).at(0).oid;
    trading.Fill("2330", 580);
    auto last = Send({ Stock() }).at(0).oid;

    std::size_t fills = 0;
    EXPECT_TRUE(AwaitNotice([&](auto& notice) {
        // Counted inside the predicate because AwaitNotice uses up the notices it passes over.
        fills += notice.fills.size();
        return notice.hasFill && notice.orders.at(0).oid == oid && notice.account == TestTrading::StockAccount;
    }));
    std::vector<std::pair<int, int>> told; // code and lots
    EXPECT_TRUE(app.PumpUntil(
        [&, hasCome = false]() mutable {
            for (auto& text : GxMsgRead(subscription)) {
                CTaggedText report(text);
                told.emplace_back(report.GetInt(CTaggedText::ReportCode), report.GetInt(CTaggedText::Quantity));
                // The report of the last order marks the end: a doubled fill would have come
                // before it.
                hasCome |= report.Get(CTaggedText::OID) == last;
            }
            return hasCome;
        },
        Patience * 1000));
    // Two lots ordered, filled in two pieces of one lot, then the last order of two lots.
    EXPECT_EQ(told, (decltype(told) { { 1, 2 }, { 5, 1 }, { 5, 1 }, { 1, 2 } }));
    // Empties the queue, so that a fill told twice after the awaited notice would be counted too.
    for (GXP_NOTIFY notice; GxGetNotify(&notice);)
        fills += notice.fills.size();
    EXPECT_EQ(fills, 2u);
    EXPECT_EQ(trading.service->GetConnState(), GXP_WITH_REPORTS);
    GxMsgUnsubscribe(subscription);
}

// Fill numbers start again each day, so F1 of the 6th is a new fill. On the same day, a second
// report of F1 remains the same fill, even if its time reads differently.
TEST_F(Line, AFillIsToldAlthoughYesterdaysHadItsNumbers)
{
    auto subscription = GxMsgSubscribe(trading.service->GetTSID(), TestTrading::StockAccount);
    for (auto* date : { "20260105", "20260105", "20260106" }) {
        for (auto* time : { "100000", "100001" }) { // told again in other words
            std::string body
                = FormatText("1=5 4=a0001 8=B 9=2330 18=580 22=1000 30=%s 31=%s 37=1 59=100000 60=F1", date, time);
            // The text is written with '=' and blanks to be readable, and these are then replaced
            // by the control characters of the real format.
            std::ranges::replace(body, '=', '\x06');
            std::ranges::replace(body, ' ', '\x07');
            // The head is split into pieces because a hex escape swallows the hex digits after it:
            // "\x062" would be read as one character.
            gxp::AddReport(trading.service->GetTSID(), TestTrading::User, TestTrading::StockAccount,
                "1\x06"
                "2\x07"
                "5\x06"
                "3\x05"
                    + body);
        }
    }
    // Six reports go in, four for the 5th and two for the 6th, and one of each day comes out.
    EXPECT_EQ(GxMsgRead(subscription).size(), 2u);
    GxMsgUnsubscribe(subscription);
}

TEST_F(Line, OfLinesThatWereReadTheNewestStay)
{
    constexpr int Most = 300;
    auto reader = GxMsgSubscribe("TDF1", "1234567");
    // The lambda keeps its own count, so the lines are numbered on through all calls: 1 to 600,
    // then 601 and 602.
    auto add = [count = 0](int lines) mutable {
        while (lines--)
            gxp::AddFollowedLine("TDF1", "1234567", std::to_string(++count));
    };
    add(2 * Most);
    // A reader gets everything that he hasn't read yet, even if it is twice the number kept
    // afterwards.
    EXPECT_EQ(GxMsgRead(reader).size(), 2u * Most);
    add(1);
    EXPECT_EQ(GxMsgRead(reader), std::vector<CString> { "601" });
    auto late = GxMsgSubscribe("TDF1", "1234567");
    auto lines = GxMsgRead(late);
    // Someone who comes later gets the newest 300, from 302 to 601.
    ASSERT_EQ(lines.size(), Most * 1u);
    EXPECT_EQ(lines.back(), "601");
    gxp::ForgetReports("TDF1", "1234567");
    add(1);
    // Forgetting the lines must not leave the reader at a place beyond the end, where he would
    // miss what comes next.
    EXPECT_EQ(GxMsgRead(reader), std::vector<CString> { "602" });
    GxMsgUnsubscribe(reader);
    GxMsgUnsubscribe(late);
}

// A client that skips the numbers it has seen would stay deaf until the new count has passed the
// old one. It has to notice the fresh start, announce it and go on telling.
TEST_F(Line, ReportsThatCountFromOneAgainAreHeard)
{
    auto subscription = GxMsgSubscribe(trading.service->GetTSID(), TestTrading::StockAccount);
    for (int i = 0; i < 3; ++i)
        Send({ Stock() });
    trading.broker.SetFault({ FaultKind::Renumber });
    auto first = Send({ Stock() }).at(0).oid;
    EXPECT_TRUE(AwaitNotice([](auto& notice) { return notice.code == GXP_STATE_RECONNECTED; }));
    auto second = Send({ Stock() }).at(0).oid;
    std::set<CString> told;
    EXPECT_TRUE(app.PumpUntil(
        [&] {
            for (auto& text : GxMsgRead(subscription))
                told.insert(CTaggedText(text).Get(CTaggedText::OID));
            // Both are needed: the first order was reported around the change of numbers, the
            // second after it.
            return told.contains(first) && told.contains(second);
        },
        Patience * 1000));
    GxMsgUnsubscribe(subscription);
}

TEST_F(Line, AReportThatGotLostOnItsWayIsToldOnce)
{
    auto subscription = GxMsgSubscribe(trading.service->GetTSID(), TestTrading::StockAccount);
    trading.broker.SetFault({ FaultKind::LostLine, "1" });
    std::vector<CString> sent { Send({ Stock() }).at(0).oid, Send({ Stock() }).at(0).oid }, told;
    EXPECT_TRUE(app.PumpUntil(
        [&] {
            for (auto& text : GxMsgRead(subscription))
                told.push_back(CTaggedText(text).Get(CTaggedText::OID));
            // Stops at two or more, so that a report told twice is caught by the comparison and
            // not waited out.
            return told.size() >= sent.size();
        },
        Patience * 1000));
    // The lost report may come after the other one. What counts is that neither is missing or
    // doubled.
    EXPECT_TRUE(std::ranges::is_permutation(told, sent));
    EXPECT_EQ(trading.broker.FaultHits(), 1);
    GxMsgUnsubscribe(subscription);
}

TEST_F(Line, AGapABrokenChannelAndALostSessionAreTold)
{
    // Pairs what goes wrong with the state that must be told. The lost session stands last, as
    // nothing further could be sent in it.
    for (auto [kind, code] : { std::pair { FaultKind::LostLine, GXP_STATE_RECONNECTED },
             { FaultKind::CutReport, GXP_STATE_RECONNECTED }, { FaultKind::Expire, GXP_STATE_SESSIONENDED } }) {
        trading.broker.SetFault({ kind });
        Send({ Stock() });
        EXPECT_TRUE(AwaitNotice([&](auto& notice) { return notice.code == code; })) << broker::FaultKindText(kind);
    }
}

// Refused reports alone do not prove that the session is over. Saying so would make the user sign
// in again for nothing.
TEST_F(Line, ASessionHasEndedWhenTheBrokerSaysSoAndNotWhenSomethingOnTheWayBarsTheReports)
{
    trading.broker.SetFault({ .kind = FaultKind::BarReport, .hits = -1 });
    Send({ Stock() });
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(AwaitNotice([](auto& notice) {
            // Checked for each notice on the way, so a wrong one fails the test even if the right
            // one follows.
            EXPECT_NE(notice.code, GXP_STATE_SESSIONENDED);
            // Awaited twice, because the silence must be told repeatedly and not once at its
            // beginning.
            return notice.code == GXP_STATE_SILENT;
        }));
    }
    trading.broker.Reset(); // now it knows nobody
    EXPECT_TRUE(AwaitNotice([](auto& notice) { return notice.code == GXP_STATE_SESSIONENDED; }));
}

// Each such notice gives the program a reason to read the lists again, which is its sole source
// while the reports are cut off. Once they flow, a reconnection has to be told.
TEST_F(Line, WhileNoReportsComeTheListsAreAskedAgainAndAgain)
{
    auto isSilent = [](auto& notice) { return notice.code == GXP_STATE_SILENT; };
    trading.broker.SetFault({ .kind = FaultKind::CutReport, .hits = -1 });
    Send({ Stock() });
    EXPECT_TRUE(AwaitNotice(isSilent));
    EXPECT_TRUE(AwaitNotice(isSilent));
    trading.broker.ClearFaults();
    EXPECT_TRUE(AwaitNotice([](auto& notice) { return notice.code == GXP_STATE_RECONNECTED; }));
}

// Sending a wrong password over and over could lock the user out at the broker, so after one
// refusal the client holds his orders back itself.
TEST_F(Line, ARefusedPasswordIsNotSentAgainUntilItsUserSignsInAnew)
{
    constexpr auto Other = "K200000002";
    trading.SignIn(Other);
    trading.broker.SetFault({ .kind = FaultKind::Error, .value = GXP_CODE_WRONG_LOGIN, .page = "eorder" });
    // before is taken once for both rounds. The order of the first round reaches the broker, that
    // of the second is refused here, and the count stays at 1.
    for (auto before = Count("eorder"); int i : { 0, 1 }) {
        auto answer = Send({ Stock() })[0];
        EXPECT_EQ(answer.outcome, Refused) << i;
        EXPECT_EQ(answer.errorCode, GXP_CODE_WRONG_LOGIN);
        EXPECT_NE(answer.errorText, "");
        EXPECT_EQ(Count("eorder") - before, 1);
        EXPECT_TRUE(AwaitNotice(
            [](auto& notice) { return notice.code == GXP_STATE_PASSWORDREFUSED && notice.uid == TestTrading::User; }));
    }
    EXPECT_FALSE(trading.service->RequirePassword(trading.Account()));
    // Another user's orders are not stopped by it.
    EXPECT_EQ(Send({ Stock(2000, "9800-0000058") })[0].outcome, Accepted) << "his own is right";

    CComPtr<ITSRequest> login;
    GxPRequest_Login(trading.service, &login, { .account = TestTrading::User, .password = "demo0001" });
    EXPECT_EQ(Finish(login)->GetResultCode(), GXP_OK);
    EXPECT_EQ(Send({ Stock() })[0].outcome, Accepted);
}

// When the answer to a change of password is missing, the old one or the new one may be in force.
// The client has to find out by the first order and keep to the one that worked.
TEST_F(Line, AfterAChangeOfPasswordWithoutAnswerOrdersGoWithWhicheverIsInForce)
{
    // With Refuse the old password still holds and no try is wasted. With Lost the new one is in
    // force already, which costs one refused try.
    for (auto [kind, fresh, refused] : { std::tuple(FaultKind::Refuse, "n3wdemo", 0), { FaultKind::Lost, "k7wdemo", 1 },
             { FaultKind::Lost, "p5wdemo", 1 } }) {
        CComPtr<ITSRequest> change;
        trading.broker.SetFault({ .kind = kind, .page = "eChangePwd" });
        // The old password is read from the broker, since each lost change has replaced it by the
        // time of the next round.
        GxPRequest_ChangePassword(
            trading.service, &change, TestTrading::User, CString(trading.broker.Password(TestTrading::User)), fresh);
        EXPECT_EQ(Finish(change)->GetResultCode(), GXP_UNCLEAR);
        auto accounts = trading.service->GetAccounts();
        // A zero in the first place makes the text empty, so the client can't lean on what it had
        // stored with the accounts.
        for (auto& account : accounts)
            *account.password = 0; // nobody knows it, and another client signs in
        trading.service->SetAccounts(accounts);

        auto before = Count("eorder");
        for (int i = 0; i < 2; ++i)
            EXPECT_EQ(Send({ Stock() })[0].outcome, GXP_OUTCOME::Accepted) << fresh;
        // Two orders in each round and one refused try after a lost answer. If the client didn't
        // remember which password worked, the second order would cost another.
        EXPECT_EQ(Count("eorder") - before, 2 + refused) << fresh;
        EXPECT_EQ(Send({ ChangeOf(List(TestTrading::StockAccount, GxPResult_Orders).back()) }, AUTH_CANCEL)[0].outcome,
            GXP_OUTCOME::Accepted);
    }
    // Two orders in each of three rounds. The refused tries have left nothing in the book.
    EXPECT_EQ(trading.broker.Orders().size(), 6u);
}

// The order leaves under the old password and is answered only after the change. It must end as
// Accepted and stand in the book once.
TEST_F(Line, AnOrderIsTakenThoughThePasswordIsChangedWhileItIsOnItsWay)
{
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "60000", .page = "eorder" });
    auto order = Start({ Stock() });
    CComPtr<ITSRequest> change;
    GxPRequest_ChangePassword(trading.service, &change, TestTrading::User, "demo0001", "n3wdemo");
    EXPECT_EQ(Finish(change)->GetResultCode(), GXP_OK);
    trading.broker.ClearFaults();
    EXPECT_TRUE(order->Wait(Patience));
    EXPECT_EQ(order->GetAnswers()[0].outcome, Accepted) << order->GetAnswers()[0].errorText;
    EXPECT_EQ(trading.broker.Orders().size(), 1u);
}

// A user's accounts may have different passwords, so a futures order has to go with that of its
// own account and not with the first one found.
TEST_F(Line, EachMarketMayHaveAPasswordOfItsOwn)
{
    auto accounts = trading.service->GetAccounts();
    CopyFixed(accounts.front().password, "0fstocks");
    trading.service->SetAccounts(accounts);
    auto held = List(TestTrading::FuturesAccount, GxPResult_TFXQueryOI).at(0);
    auto contract
        = Order(TestTrading::FuturesAccount, GX_DEAL_FUTURES, GX_TT_FUTURES, held.symbol, 1, held.marketPrice);
    EXPECT_EQ(Send({ contract })[0].outcome, Accepted);

    CComPtr<ITSRequest> change;
    GxPRequest_ChangePassword(trading.service, &change, TestTrading::User, "demo0001", "n3wdemo");
    EXPECT_EQ(Finish(change)->GetResultCode(), GXP_OK);
    EXPECT_EQ(Send({ contract })[0].outcome, Accepted);
    // The change replaces the common password and leaves alone the account that had another.
    EXPECT_EQ(trading.service->GetAccounts().front().password, CString("0fstocks"));
}

TEST_F(Line, LoginsAreRefusedChangedAndRepeated)
{
    auto logIn = [&](const char* user, const char* password) {
        CComPtr<ITSRequest> request;
        GxPRequest_Login(trading.service, &request, { .account = user, .password = password });
        return Finish(request);
    };
    EXPECT_EQ(logIn("K200000002", "wrong")->GetCodeText(), "E001");
    // A client that the broker considers too old gets a code of its own, and the result says which
    // version is wanted.
    auto tooOld = logIn("K200000017", "demo0017");
    EXPECT_EQ(tooOld->GetResultCode(), GXP_UPDATE_FIRST);
    EXPECT_NE(GxPResult_Versions(tooOld).Find("Ver=\"9.0.0\""), -1);

    CComPtr<ITSRequest> change;
    GxPRequest_ChangePassword(trading.service, &change, TestTrading::User, "demo0001", "another1");
    EXPECT_EQ(Finish(change)->GetResultCode(), GXP_OK);
    // No new login in between: the client has to use the changed password from here on by itself.
    EXPECT_EQ(Send({ Stock() }).at(0).outcome, Accepted);
    EXPECT_EQ(trading.service->GetTDate(GXP_DATE_STOCK)->date, 20260105);

    // The broker sends the older login away, which is no loss.
    EXPECT_EQ(logIn(TestTrading::StockAccount, "another1")->GetResultCode(), GXP_OK);
    auto oid = Send({ Stock() }).at(0).oid;
    // Waits for the report of an order sent after the second login, so a notice about the first
    // session's end would have shown up by then.
    EXPECT_TRUE(AwaitNotice([&](auto& notice) {
        EXPECT_NE(notice.code, GXP_STATE_SESSIONENDED);
        return !notice.orders.empty() && notice.orders.back().oid == oid;
    }));
}

// Guards the sample data shown in demonstrations: each list must have rows of the kinds a user
// would want to see, such as open, partly filled and failed orders.
TEST(SampleDay, HasSomethingInEveryReport)
{
    TestApp app;
    auto options = TestTrading::OnMarket();
    // Times are counted in milliseconds, so this is ten in the morning, when the market is open.
    options.start = options.start.Midnight() + 10 * 3600 * 1000;
    options.hasSampleDay = true;
    TestTrading trading(options);
    CComPtr<ITSRequest> request;
    GxPRequest_QueryTrade(trading.service, &request);
    // One request gathers three accounts, and its single result gives the orders, holdings and
    // positions of them together.
    for (auto* account : { TestTrading::StockAccount, TestTrading::FuturesAccount, TestTrading::OverseasAccount })
        request->SetAccountInfo(trading.Account(account));
    CComPtr<ITSResult> result;
    CComPtr<ITSResultQueryOrder> orders;
    CComPtr<ITSResultHolding> holdings;
    CComPtr<ITSResultTFXQueryOI> positions;
    request->Call();
    ASSERT_TRUE(request->Wait(Patience) && request->GetResult(&result) && GxPResult_Orders(result, &orders)
        && GxPResult_Holdings(result, &holdings) && GxPResult_TFXQueryOI(result, &positions));
    auto count = [](auto& list, auto fits) { return std::ranges::count_if(list->records, fits); };
    EXPECT_EQ(count(orders, [](auto& order) { return order.actions && order.filled == 0; }), 3);
    // Partly filled ones that can still be changed or cancelled, as opposed to the untouched ones
    // above.
    EXPECT_EQ(count(orders, [](auto& order) { return order.actions && order.filled > 0; }), 3);
    EXPECT_EQ(count(orders, [](auto& order) { return order.status == GXP_STATUS_FAILED; }), 3);
    EXPECT_EQ(
        count(holdings, [](auto& held) { return held.shortSale.today > 0 || held.tradeType == GX_TT_EMERGING; }), 2);
    EXPECT_EQ(count(holdings, [](auto& held) { return held.tradeType == GX_TT_OVERSEAS; }), 2);
    for (auto type : { GX_TT_FUTURES, GX_TT_OPTION, GX_TT_OPTION2, GX_TT_FUTURES2 })
        EXPECT_EQ(count(positions, [&](auto& position) { return position.tradeType == type; }), 1) << type;

    trading.SignIn("K200000020");
    for (auto [channel, account, start, length] :
        { std::tuple("TDF1", "1234567", "10011234567", 77), { "TDF2", "0045678", "11F010045678", 94 } }) {
        auto customer = GxMsgSubscribe(channel, account);
        std::vector<CString> lines;
        // Once lines have come, they are not read again, for another GxMsgRead would replace them
        // with an empty list.
        ASSERT_TRUE(
            app.PumpUntil([&] { return !lines.empty() || !(lines = GxMsgRead(customer)).empty(); }, Patience * 1000));
        // These lines have a fixed layout. The account at the start and the exact length show that
        // no column is missing or shifted.
        EXPECT_TRUE(lines[0].Find(start) == 0 && lines[0].GetLength() == length) << lines[0];
        GxMsgUnsubscribe(customer);
    }
}

TEST(TradeServices, PasswordsGoToNoServerInTheClear)
{
    // An address without encryption gives no service at all, so there is nothing through which a
    // login could be sent. No fixture stands behind this test, so it sets up the library and
    // closes it down by itself.
    GxInitData({ .server = "http://broker.example/" });
    EXPECT_EQ(GxPGetTSCount(), 0);
    GxFiniData();
}

}
