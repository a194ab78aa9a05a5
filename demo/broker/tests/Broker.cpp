/*
 * Tests the broker's handling of orders from outside: a Client sends forms over a socket, and the
 * answers are compared with what the TestBroker in the same process says of its orders, fills,
 * cash and holdings. The fixture gives each test a new server and a client that is logged in.
 * Tests move the market's clock with Advance or SetTime instead of sleeping, so the order of
 * price, order and advance decides what fills.
 */
#include "demo/broker/tests/Client.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace broker;

namespace {

constexpr const char* Account1 = "9800-0000017";

// p0 to p14 of a new order.
std::vector<std::string> StockOrder(const char* side, const char* code, const char* quantity, const char* price,
    const char* tradeType = "0", const char* condition = "R", const char* clientId = "")
{
    // Some tests overwrite p2, the kind of trade, with "5" or "16". An empty price turns p6 from
    // "0" to "4" and leaves p7 empty. The quantity counts lots of 1000 shares for trade type "0"
    // but single shares for the odd-lot type "3".
    return { "20260105", tradeType, "0", side, code, quantity, price[0] ? "0" : "4", price, "5", clientId, "", "", "0",
        "", condition };
}

// The code picks what happens: "1" changes the quantity, "2" the price, and "0" cancels. The new
// quantity goes to p12, the new price to p13. p4 names the order by the OID that its answer gave.
std::vector<std::string> Change(
    const char* code, const std::string& id, const char* quantity = "", const char* price = "")
{
    return { code, "20260105", "0", "0", id, "", "2330", "B", "", "", "", "0", quantity, price, "0", "R" };
}

class Broker : public testing::Test {
protected:
    void SetUp() override
    {
        server.SetPrice("2330", 580);
        ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    }

    // Declared before the client, which keeps a reference to it and so has to be destroyed first.
    TestBroker server;
    Client client { server };
};

}

TEST_F(Broker, TakesFillsAndReportsAnOrderOverEveryEnvelope)
{
    // All three envelopes work on the same account, so each pass compares with the cash and shares
    // it found at its own start.
    for (const char* method : { "", "M1", "M2" }) {
        SCOPED_TRACE(method);
        client.method = method;
        Decimal cash = server.Cash(Account1);
        Decimal held = server.Holding(Account1, "2330");

        Answer answer = client.Ask("eOrder", Account1, StockOrder("B", "2330", "4", "580"));
        ASSERT_EQ(answer.status, 200);
        EXPECT_EQ(answer.headers["x-kv-encmethod"], method);
        EXPECT_EQ(answer.Get("Code"), "");
        EXPECT_EQ(answer.Get("State"), "10");
        EXPECT_EQ(answer.Get("CreateTime").size(), 18u);
        std::string id = answer.Get("OID");

        // Four lots fill as 2, 1 and 1: half of what is left each time, and at least one lot.
        // Hence 2 after this step and three fill ids at the end.
        server.Advance(400);
        EXPECT_EQ(server.Orders().back().filled, 2) << "half of the rest at a time";
        server.Advance(10000);
        EXPECT_EQ(server.Orders().back().state, State::Filled);
        EXPECT_EQ(server.Holding(Account1, "2330"), held + 4000);
        // 4 lots x 1000 shares x 580 = 2320000; the fee on top has to lie between 0 and 4000.
        EXPECT_LT(server.Cash(Account1), cash - 2320000);
        EXPECT_GT(server.Cash(Account1), cash - 2324000);

        answer = client.Ask("eQueryAll", Account1, { "", "", id, "", "" });
        ASSERT_EQ(answer.Rows().size(), 1u);
        EXPECT_EQ(answer.Get("Qmatched"), "4") << "lots";
        EXPECT_EQ(answer.Get("AvgPrice"), "580");
        EXPECT_NE(answer.Get("StateMsg").find("示範"), std::string::npos);
        Decimal shares;
        std::set<std::string> fillIds;
        Answer fills = client.Ask("eMatch", Account1, { "", "", id, "", "" });
        for (auto row : fills.Rows()) {
            shares += Decimal::Parse(row.attribute("Qmatched").value());
            fillIds.insert(row.attribute("OMID").value());
        }
        EXPECT_EQ(shares, 4000);
        EXPECT_EQ(fillIds.size(), 3u);
    }
}

TEST_F(Broker, ChangesAndCancelsOnlyWhatIsStillOpen)
{
    // 560 is below the market price of 580, so the purchase stays open for the changes.
    std::string id = client.Ask("eOrder", Account1, StockOrder("B", "2330", "5", "560")).Get("OID");
    server.Advance(1000);
    EXPECT_EQ(client.Ask("eModifyOrder", Account1, Change("1", id, "3")).Get("Qcurrent"), "3");
    EXPECT_NE(client.Ask("eModifyOrder", Account1, Change("1", id, "4")).Get("Code"), "") << "never larger again";
    EXPECT_EQ(client.Ask("eModifyOrder", Account1, Change("2", id, "", "565")).Get("Price"), "565");
    EXPECT_NE(client.Ask("eModifyOrder", Account1, Change("2", id, "", "565.5")).Get("Code"), "") << "off the ladder";
    EXPECT_EQ(client.Ask("eModifyOrder", Account1, Change("0", id)).Get("State"), "60");
    EXPECT_NE(client.Ask("eModifyOrder", Account1, Change("0", id)).Get("Code"), "");
    EXPECT_NE(client.Ask("eModifyOrder", Account1, Change("0", "20260105999")).Get("Code"), "");

    std::vector<int> actions;
    // The order is copied first, so that the events belong to an object that lives as long as the
    // loop. Refused changes leave no event: what remains is the order (1), the quantity (3, 31),
    // the price (6, 61) and the cancellation (4, 41).
    for (Order order = server.Orders().back(); auto& event : order.events)
        actions.push_back(event.action);
    EXPECT_EQ(actions, (std::vector { 1, 3, 31, 6, 61, 4, 41 }));
}

TEST_F(Broker, ReportsOfAChangeWhatIsLeftToFill)
{
    server.SetPrice("2330", 580, 1);
    std::string id = client.Ask("eOrder", Account1, StockOrder("B", "2330", "5", "580")).Get("OID");
    server.Advance(1500);
    Decimal filled = server.Orders().back().filled;
    ASSERT_GT(filled, 0);
    // The new quantity includes what is already filled. With 2 of 5 lots filled, the change asks
    // for 3; the report then has 1 in field 22, what is left to fill, and 3 in field 23, what was
    // left before.
    client.Ask("eModifyOrder", Account1, Change("1", id, (filled + 1).ToText().c_str()));
    auto report = client.Report(0).text;
    // The literals are split because a hex escape takes in every hex digit that follows: \x0722
    // would be read as one character. \x07 stands between fields, \x06 between a field's number
    // and its value.
    EXPECT_NE(report.find("\x07"
                          "22\x06"
                          "1\x07"
                          "23\x06"
                  + (Decimal(5) - filled).ToText()),
        std::string::npos)
        << report;

    server.Advance(5000);
    Order order = server.Orders().back();
    ASSERT_EQ(order.state, State::Filled);
    // The order is full by now, yet QuantityIn still has to work out the 1 that was left at the
    // time of the change.
    auto change = std::ranges::find(order.events, 3, &Event::action);
    EXPECT_EQ(change->QuantityIn(order), 1) << "who signs in later is told the same";
}

TEST_F(Broker, RefusesWhatAnExchangeWouldRefuse)
{
    // In turn: an unknown code, a quantity of zero, too many lots, 1000 shares as an odd lot, a
    // price off the ladder, one above the day's limit, more shares than are held, more money than
    // there is (200 x 1000 x 580 = 116000000) and a missing side.
    struct {
        std::vector<std::string> order;
        const char* code;
    } cases[] = {
        { StockOrder("B", "9999", "1", "10"), "E103" },
        { StockOrder("B", "2330", "0", "580"), "E105" },
        { StockOrder("B", "2330", "500", "580"), "E105" },
        { StockOrder("B", "2330", "1000", "580", "3"), "E105" },
        { StockOrder("B", "2330", "1", "580.5"), "E107" },
        { StockOrder("B", "2330", "1", "700"), "E108" },
        { StockOrder("S", "2330", "13", "580"), "E122" },
        { StockOrder("B", "2330", "200", "580"), "E123" },
        { StockOrder("", "2330", "1", "580"), "E104" },
    };
    for (auto& c : cases) {
        Answer answer = client.Ask("eOrder", Account1, c.order);
        EXPECT_EQ(answer.Get("Code"), c.code) << c.order[4] << " " << c.order[5];
        EXPECT_EQ(answer.Get("State"), "91");
    }
    // Money and shares that open orders need are not given away twice.
    EXPECT_EQ(client.Ask("eOrder", Account1, StockOrder("S", "2330", "12", "600")).Get("Code"), "");
    // The open sale of 12 lots ties up its shares. The account holds fewer than 13000, as the
    // refused sale of 13 lots showed, so one more lot is not covered.
    EXPECT_EQ(client.Ask("eOrder", Account1, StockOrder("S", "2330", "1", "600")).Get("Code"), "E122");
}

// p2 decides whether a sale needs shares: "0" does, while "16" may take the holding below zero.
// The purchase afterwards is of the ordinary kind "0" and brings -1000 back to 0.
TEST_F(Broker, WhatWasSoldFirstIsBoughtBackWithCash)
{
    server.SetPrice("2454", 1000);
    ASSERT_EQ(server.Holding(Account1, "2454"), 0);
    auto sale = StockOrder("S", "2454", "1", "1000");
    EXPECT_NE(client.Ask("eOrder", Account1, sale).Get("Code"), "") << "nothing is held";
    sale[2] = "16";
    EXPECT_EQ(client.Ask("eOrder", Account1, sale).Get("Code"), "");
    server.Advance(10000);
    EXPECT_EQ(server.Holding(Account1, "2454"), -1000);
    client.Ask("eOrder", Account1, StockOrder("B", "2454", "1", "1000"));
    server.Advance(10000);
    EXPECT_EQ(server.Holding(Account1, "2454"), 0);
}

TEST_F(Broker, TaxesADayTradeLess)
{
    constexpr const char *Cash = "0", *Margin = "5", *SellFirst = "16";
    Decimal held = server.Holding(Account1, "2330");
    ASSERT_GE(held, 3000) << "older shares, which a day trade leaves alone";
    // Sets the market to the order's own price so that it fills, advances past the fills and
    // returns the tax summed over the fills of this newest order.
    auto trade = [&](const char* kind, const char* side, const char* lots, const char* price) {
        server.SetPrice("2330", Decimal::Parse(price));
        auto order = StockOrder(side, "2330", lots, price);
        order[2] = kind;
        EXPECT_EQ(client.Ask("eOrder", Account1, order).Get("Code"), "");
        server.Advance(10000);
        Decimal tax;
        for (auto& fill : server.Fills())
            if (fill.orderId == server.Orders().back().id)
                tax += fill.tax;
        return tax;
    };
    EXPECT_EQ(trade(Cash, "B", "1", "580"), 0);
    // The lot bought today pays 1.5 per thousand and the two older ones 3 per thousand: 885 + 3540
    // = 4425.
    EXPECT_EQ(trade(Cash, "S", "3", "590"), 590 * (1.5 + 2 * 3)) << "one of them was bought today";
    EXPECT_EQ(trade(SellFirst, "S", "1", "600"), 600 * 1.5);
    EXPECT_EQ(trade(Cash, "B", "1", "590"), 0);
    // One lot up, three down, one down and one up leave 2000 shares less.
    EXPECT_EQ(server.Holding(Account1, "2330"), held - 2000);
    trade(Margin, "B", "1", "580");
    // A lot bought and sold as kind "5" within the day still pays the full 3 per thousand, 1770.
    EXPECT_EQ(trade(Margin, "S", "1", "590"), 590 * 3);

    std::vector<std::pair<std::string, std::string>> gains; // kind and what was paid
    Answer closed = client.Ask("eGains", Account1);
    for (auto& row : closed.Rows())
        gains.emplace_back(row.attribute("OT").value(), row.attribute("Bcost").value());
    // Fees are cut to whole dollars: 0.1425 % of 580000 is 826.5 and gives 826, of 590000 it is
    // 840.75 and gives 840.
    EXPECT_EQ(gains.front(), std::pair(std::string(Cash), std::to_string(580000 + 826))) << "the purchase of today";
    EXPECT_TRUE(std::ranges::count(gains, std::pair(std::string(SellFirst), std::to_string(590000 + 840))));
}

// Odd shares are no part of it, whether they come or go between its two halves.
TEST_F(Broker, SetsADayTradeOffAgainstTheWholeLotsOfTheDay)
{
    constexpr const char *Cash = "0", *SellFirst = "16", *Lots = "0", *Odd = "3";
    struct Trade {
        const char *kind, *side, *tradeType, *quantity;
        int price;
    };
    struct {
        std::vector<Trade> trades;
        // In the first case (225 - 220) x 1000 = 5000, less the fees 313 and 320 and the lower tax
        // 337, leaves 4030. In the second the 900 odd shares gain 4500 and pay the full tax, 0.3 %
        // of 900 x 240 = 648; the whole lots are still paired with each other and give 4030 again.
        std::vector<int> gains; // after fees and taxes
    } cases[] = {
        { { { Cash, "B", Lots, "1", 220 }, { Cash, "B", Odd, "900", 235 }, { Cash, "S", Lots, "1", 225 } },
            { 5000 - 313 - 320 - 337 } },
        { { { Cash, "B", Lots, "1", 220 }, { Cash, "B", Odd, "900", 235 }, { Cash, "S", Odd, "900", 240 },
              { Cash, "S", Lots, "1", 225 } },
            { 4500 - 301 - 307 - 648, 5000 - 313 - 320 - 337 } },
        { { { SellFirst, "S", Lots, "1", 225 }, { Cash, "B", Odd, "900", 235 }, { Cash, "B", Lots, "1", 220 } },
            { 5000 - 313 - 320 - 337 } },
    };
    for (auto& [trades, gains] : cases) {
        // Reset keeps the trades of one case out of the next; the client logs in again after it.
        server.Reset();
        ASSERT_EQ(client.LogIn("K200000001").Error(), "");
        for (auto& trade : trades) {
            server.SetPrice("2454", trade.price);
            // Without a price p6 is "4", and the order fills at the price just set.
            auto order = StockOrder(trade.side, "2454", trade.quantity, "", trade.tradeType);
            order[2] = trade.kind;
            EXPECT_EQ(client.Ask("eOrder", Account1, order).Get("Code"), "");
            server.Advance(70000); // odd lots meet once a minute
        }
        std::vector<int> realised;
        Answer closed = client.Ask("eGains", Account1);
        for (auto& row : closed.Rows())
            realised.push_back(row.attribute("Benefit").as_int());
        EXPECT_EQ(realised, gains) << trades.size();
    }
}

TEST_F(Broker, KeepsConditionsAndTradingHours)
{
    server.SetPrice("2330", 580, 3);
    client.Ask("eOrder", Account1, StockOrder("B", "2330", "5", "580", "0", "I"));
    client.Ask("eOrder", Account1, StockOrder("B", "2330", "5", "580", "0", "F"));
    server.SetTime(Time::FromText("20260105 140000"));
    client.Ask("eOrder", Account1, StockOrder("B", "2330", "4", "0", "2")); // at the closing price
    client.Ask("eOrder", Account1, StockOrder("B", "2330", "30", "585", "1")); // an odd lot
    client.Ask("eOrder", Account1, StockOrder("B", "2330", "30", "575", "1"));
    // This leads from 14:00 to 14:29. Two minutes later the auction of 14:30 is over: it fills the
    // four lots and the odd lot bid at 585, both at 580, and leaves out the bid at 575.
    server.Advance(29 * 60000);
    EXPECT_TRUE(server.Fills().empty()) << "what comes after the close waits for its auction";
    server.Advance(2 * 60000);
    ASSERT_EQ(server.Fills().size(), 2u);
    for (auto& fill : server.Fills())
        EXPECT_EQ(std::pair(fill.time.TimeOfDay(), fill.price), std::pair(143000, Decimal(580)));
    server.SetTime(Time::FromText("20260105 150000"));
    client.Ask("eOrder", Account1, StockOrder("B", "2330", "1", "580"));
    auto orders = server.Orders();
    EXPECT_EQ(orders[2].price, 580);
    EXPECT_EQ(orders[4].filled, 0) << "below the closing price";
    EXPECT_EQ(orders[5].state, State::PreOrder);
    // 15:00 plus 18 hours and one minute is 09:01 of the next day. The order reserved at 15:00 has
    // become a live one and filled, while the other five are now found through eQueryHisOrder.
    server.Advance(18 * 3600 * 1000 + 60000);
    orders = server.Orders();
    ASSERT_EQ(orders.size(), 1u) << "the others went to the history";
    EXPECT_EQ(orders[0].tradeDate, "20260106");
    EXPECT_EQ(orders[0].state, State::Filled);
    EXPECT_EQ(client.Ask("eQueryHisOrder", Account1, { "20260105", "20260105" }).Rows().size(), 5u);
}

// By rate, an order of 4 x 1000 x 2 = 8000 would cost a fee of about 11, so the least fee of 20
// applies. The three fills share it; taken for each fill it would be 60.
TEST_F(Broker, TakesTheLeastFeeOnceForAnOrder)
{
    server.SetPrice("2888", 2);
    Decimal cash = server.Cash(Account1);
    client.Ask("eOrder", Account1, StockOrder("B", "2888", "4", ""));
    server.Advance(10000);
    EXPECT_EQ(server.Fills().size(), 3u);
    EXPECT_EQ(server.Cash(Account1), cash - 8000 - 20);
}

TEST_F(Broker, SumsUpTheFillsOfAnOrderToTheDollar)
{
    client.Ask("eOrder", Account1, StockOrder("B", "2317", "3", "110"));
    // Each price stands until one more fill has come, so that each of the three lots gets a price
    // of its own.
    for (double price : { 100.05, 100.05, 100.1 }) {
        server.SetPrice("2317", price, 1);
        for (auto count = server.Fills().size(); server.Fills().size() == count;)
            server.Advance(100);
    }
    Answer sums = client.Ask("eMatchSum", Account1, { "20260105", "20260105" });
    ASSERT_EQ(sums.Rows().size(), 1u);
    EXPECT_EQ(sums.Get("Qmatched"), "3000");
    // 100050 + 100050 + 100100 = 300200. Divided by 3000 shares this is 100.06666..., which is cut
    // after four places and not rounded up.
    EXPECT_EQ(sums.Get("Amount"), "300200");
    EXPECT_EQ(sums.Get("MatchPrice"), "100.0666");
}

TEST_F(Broker, WhatIsReservedAfterTheCloseIsForTheNextDay)
{
    server.SetTime(Time::FromText("20260105 134500"));
    client.Ask("eOrder", Account1, StockOrder("B", "2330", "1", "700")); // above today's limit
    client.Ask("eOrder", Account1, StockOrder("B", "2330", "30", "580", "1")); // an odd lot of today
    // At 13:45 the whole lot is too late for today. It waits for the next day, and today's limit
    // does not stop it; the odd lot still belongs to today.
    EXPECT_EQ(server.Orders()[0].tradeDate, "20260106");
    EXPECT_EQ(server.Orders()[0].state, State::PreOrder);
    EXPECT_EQ(server.Orders()[1].tradeDate, "20260105");
    server.Advance(2 * DayMs);
    EXPECT_EQ(client.Ask("eQueryHisOrder", Account1, { "20260105", "20260105" }).Rows().size(), 2u)
        << "by the day on which it was ordered";
}

TEST_F(Broker, LetsNobodyInWithoutTheRightWords)
{
    std::string form = client.Form(Account1, StockOrder("B", "2330", "1", "580"));
    // Replaces the first match in a copy of one valid form, so that the rest of the form stays as
    // it was.
    auto change = [&](const char* from, const std::string& to) {
        std::string changed = form;
        return changed.replace(changed.find(from), std::string_view(from).size(), to);
    };
    EXPECT_EQ(client.Post("/o/eOrder.aspx", change("u9=", "u9=x")).Error(), "E005");
    EXPECT_EQ(client.Post("/o/eOrder.aspx", change("t1=", "t1=x")).Error(), "E011");
    // The check value t1 covers the stamp and no longer fits here either; E010 in place of E011
    // shows that the stamp is judged first.
    EXPECT_EQ(client.Post("/o/eOrder.aspx", change("t0=2", "t0=1")).Error(), "E010");
    // Form computes a fitting check value for these accounts too, so it is the account itself that
    // is refused: first another one, then two at once.
    EXPECT_EQ(client.Post("/o/eOrder.aspx", client.Form("9800-0000058", StockOrder("B", "2330", "1", "580"))).Error(),
        "E012");
    EXPECT_EQ(
        client.Post("/o/eOrder.aspx", client.Form("9800-0000017,9800-0000025", StockOrder("B", "2330", "1", "580")))
            .Error(),
        "E013");
    EXPECT_EQ(client.Post("/o/eNothing.aspx", form).status, 404);
    EXPECT_TRUE(server.Orders().empty());

    Client other(server);
    // A wrong password and an unknown user get the same words, so the answer does not tell which
    // users exist.
    EXPECT_EQ(other.LogIn("K200000002", "wrong").text, other.LogIn("K200000099", "wrong").text);
    EXPECT_EQ(other.LogIn("K200000001").Error(), "");
    EXPECT_EQ(client.Ask("eQueryAll", Account1).Error(), "E005") << "the later login ends the earlier one";
    EXPECT_NE(client.Report(0).text.find("kicked"), std::string::npos);
}
