/*
 * Runs the broker against a simulated market and checks that its books agree with the market's
 * quotes, sessions, auctions and calendar. A test builds a DemoMarket, hands it to the broker as
 * its source of prices and news, and logs a client in. From there the market's clock is the lever:
 * a test moves it, asks a page so that the broker deals with a request at the new time, and then
 * reads orders, fills, holdings or cash straight from the server. The market is shared between
 * test and broker, so a quote that the test reads comes from the same place as the broker's
 * prices.
 */
#include "demo/broker/FeedPrices.h"

#include "demo/broker/tests/Client.h"
#include "libs/market/Calendar.h"
#include "libs/market/demo/DemoMarket.h"
#include "libs/market/SymbolTypes.h"

#include <gtest/gtest.h>

#include <span>

using namespace broker;

// The user must not see a fill that the quotes beside it deny.
TEST(FeedPrices, FillAtTheQuotesOfTheTerminal)
{
    // Times are written as HHMMSS in a plain number, so 100000 is ten in the morning. The date is
    // left at the market's default, and contract codes such as FITXJ4 below depend on it.
    auto market = std::make_shared<market::DemoMarket>(market::MarketOptions { .time = 100000, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    // These two lots exist before any order is sent. The spread further down sells one of them,
    // which is why one is left at the end.
    EXPECT_EQ(server.Holding("9801-0000033", "FITXJ4"), 2) << "the first contract of the set-up's product";
    auto prices = MakeFeedPrices(market, true);
    for (auto& contract : prices->List(Market::Futures))
        EXPECT_TRUE(contract.id.ends_with(".TF")) << contract.id;

    // Price type 4 comes with an empty price, so the order names no limit and should be filled at
    // the ask. The quantity is in lots: 2 stands for 2000 shares.
    Answer answer = client.Ask(
        "eOrder", "9800-0000017", { "", "0", "0", "B", "2330", "2", "4", "", "5", "", "", "", "0", "", "R" });
    EXPECT_EQ(answer.Get("Code"), "") << answer.Get("CodeMsg");
    // Steps of half a second, at most 600 of them, give the order five minutes of market time. The
    // loop ends early once it is filled, and a failure to fill shows in the checks that follow
    // rather than as a hang.
    for (int i = 0; i < 600 && server.Orders().back().state != State::Filled; ++i) {
        market->Advance(500);
        client.Ask("eQueryAll", "9800-0000017");
    }
    auto fills = server.Fills();
    ASSERT_EQ(fills.size(), 2u);
    auto number = market->Symbols()->Find("2330.TW");
    // Each fill is held against the quote of its own moment. The quote of the present would not
    // do, since the market has moved on between the two fills.
    for (auto& fill : fills) {
        market::Quote quote;
        ASSERT_TRUE(market->Read(number, fill.time.Ms(), quote));
        // Quotes are whole numbers in hundredths. Converting to Decimal before the division keeps
        // the fraction: 58050 becomes 580.5, where an integer division would give 580.
        EXPECT_EQ(fill.price, Decimal(quote.Get(market::FieldAsk)) / 100);
    }

    // A spread trades under one name and leaves two positions.
    answer = client.Ask(
        "efOrder", "9801-0000033", { "", "3", "FITX10-11", "B", "0", "500", "1", "2", "R", "", "", "5", "" });
    EXPECT_EQ(answer.Get("Code"), "") << answer.Get("CodeMsg");
    for (int i = 0; i < 600 && server.Orders("9801-0000033").back().state != State::Filled; ++i) {
        market->Advance(500);
        client.Ask("efQueryAll", "9801-0000033");
    }
    // Buying the spread sells the near month and buys the far one: J goes from 2 to 1 and K from 0
    // to 1.
    EXPECT_EQ(server.Holding("9801-0000033", "FITXJ4"), 1);
    EXPECT_EQ(server.Holding("9801-0000033", "FITXK4"), 1);
    Order spread = server.Orders("9801-0000033").back();
    Decimal price = spread.AveragePrice();
    auto numberOf = [](const Answer& listed, const char* name) { return Decimal::Parse(listed.Get(name)); };
    Answer legs = client.Ask("efMatch", "9801-0000033");
    // The price of the spread is the far leg less the near leg. Legs at 20000 and 20150, for
    // example, belong to a spread price of 150.
    EXPECT_EQ(numberOf(legs, "PriceMatch2") - numberOf(legs, "PriceMatch"), price);
    // A leg must show a price of its own. Without this check, a page that put the spread's price
    // in the first field could go unnoticed.
    EXPECT_GT(numberOf(legs, "PriceMatch"), price);
    // The broker was told to share the market's clock, so its time page must give the market's
    // time and not that of the machine.
    EXPECT_EQ(client.Get("/rws/gettime.rwxml").document.child("Result").child_value("Time"),
        Time::FromMs(market->Now()).Text());
    market->Advance(DayMs);
    // The history is asked for the order's own trade date after a day has passed. Its PriceMatch
    // holds the price of the spread, whereas efMatch gave that of the near leg in the field of the
    // same name.
    Answer old = client.Ask("efHisMatch", "9801-0000033", { spread.tradeDate, "" });
    EXPECT_EQ(numberOf(old, "PriceMatch"), price) << "a row for the spread itself";
}

// What is bought by day can be sold at night.
TEST(FeedPrices, AnAllDayContractIsThePositionOfTheDay)
{
    // At nine in the evening the night session is trading and the day session is closed; both
    // halves of the test need that.
    auto market = std::make_shared<market::DemoMarket>(market::MarketOptions { .time = 210000, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    auto symbols = market->Symbols();
    auto day = symbols->Find("FITX01.TF");
    // The same contract is listed twice, once for the day and once for the night, and twinId leads
    // from one symbol to the other.
    auto night = symbols->Find(symbols->At(day).twinId);
    auto& code = symbols->At(day).tradeId;
    Decimal held = server.Holding("9801-0000033", code);

    Answer answer = client.Ask("efOrder", "9801-0000033",
        { "", "0", symbols->At(night).tradeId, "S", "4", "", "1", "2", "I", "", "", "5", "" });
    EXPECT_EQ(answer.Get("Code"), "") << answer.Get("CodeMsg");
    market->Advance(5000);
    client.Ask("efQueryAll", "9801-0000033");
    // The sale named the night's code but has to lower the position under the day's code. If it
    // were booked under its own code, there would be a long and a short position side by side,
    // which the next check rules out.
    EXPECT_EQ(server.Holding("9801-0000033", code), held - 1);
    EXPECT_EQ(server.Holding("9801-0000033", symbols->At(night).tradeId), 0);
    // Session "1" is the night and "0" the day.
    EXPECT_EQ(server.Orders("9801-0000033").back().session, "1");

    market::Quote quote;
    // The position stands under the day's code, yet its current price must come from the night's
    // symbol, the one that is trading at this hour.
    market->Read(night, market->Now(), quote);
    answer = client.Ask("efPositionSum", "9801-0000033");
    auto rows = answer.Rows();
    auto position = std::ranges::find(rows, code, [](auto& row) { return row.attribute("CommID").value(); });
    ASSERT_NE(position, rows.end());
    EXPECT_EQ(position->attribute("CurPrice").as_int(), quote.Get(market::FieldPrice) / 100) << "as it trades now";

    // The same order under the day's code meets a closed session, so it is kept as a reservation
    // instead of being sent.
    client.Ask("efOrder", "9801-0000033", { "", "0", code, "S", "4", "", "1", "2", "I", "", "", "5", "" });
    auto reserved = server.Orders("9801-0000033").back();
    EXPECT_EQ(reserved.state, State::PreOrder);
    EXPECT_EQ(reserved.session, "0") << "for the next day";
}

TEST(FeedPrices, ANightBelongsToTheNextDayAndItsOrdersEndWithIt)
{
    // At 14:40 the day session is over and the night opens only at 15:00, so the first three
    // orders below are placed while neither trades.
    auto market = std::make_shared<market::DemoMarket>(
        market::MarketOptions { .date = 20260105, .time = 144000, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    auto symbols = market->Symbols();
    auto& day = symbols->At(symbols->Find("FITX01.TF"));
    auto& night = symbols->At(symbols->Find(day.twinId));
    market::Quote quote;
    market->Read(day.number, market->Now(), quote);
    // Takes its price from the quote captured by reference, as it stands at the time of the call.
    // Reading another symbol into that quote changes the price of later orders.
    auto place = [&](const market::Symbol& symbol, int field) {
        auto price = std::to_string(quote.Get(field) / 100);
        auto answer = client.Ask(
            "efOrder", "9801-0000033", { "", "0", symbol.tradeId, "B", "0", price, "1", "2", "R", "", "", "5", "" });
        EXPECT_EQ(answer.Get("Code"), "") << answer.Get("CodeMsg");
    };
    auto moveTo = [&](const char* time) {
        market->AdvanceTo(Time::FromText(time).Ms());
        client.Ask("efQueryAll", "9801-0000033");
    };
    // A buy at the upper limit can be filled at whatever price the session opens. One at the lower
    // limit is meant to stay open.
    place(night, market::FieldUpLimit);
    place(day, market::FieldUpLimit);
    place(day, market::FieldDownLimit); // the next day's limits are others
    moveTo("20260105 150500");
    // Five minutes into the night, its order is filled while the two for the day session still
    // wait.
    EXPECT_EQ(server.Fills("9801-0000033").size(), 1u);
    moveTo("20260106 010000");
    // Reads the night's symbol into the shared quote, so that the fourth order uses the night's
    // own lower limit and not the one read on the 5th.
    market->Read(night.number, market->Now(), quote);
    place(night, market::FieldDownLimit);

    moveTo("20260106 050500");
    auto orders = server.Orders("9801-0000033");
    ASSERT_EQ(orders.size(), 4u);
    // Two evenings' halves make one trading day: orders placed on the afternoon of the 5th and
    // after midnight alike carry the date of the 6th.
    for (auto& order : orders)
        EXPECT_EQ(order.tradeDate, "20260106");
    EXPECT_EQ(server.Fills("9801-0000033").size(), 1u) << "of this day, whose books are open since two o'clock";
    EXPECT_EQ(orders[0].state, State::Filled);
    EXPECT_EQ(orders[1].state, State::PreOrder);
    // The order placed during the night ends when the night does, at five o'clock. It does not
    // pass into the day session, although both share a trade date.
    EXPECT_EQ(orders[3].state, State::Cancelled) << "not for the day";

    moveTo("20260106 084600");
    orders = server.Orders("9801-0000033");
    EXPECT_EQ(orders[1].state, State::Filled);
    EXPECT_EQ(server.Fills("9801-0000033").size(), 2u);
    // Its price is the lower limit read on the 5th. On the 6th the limits are others, so the
    // broker turns it down when the session opens instead of sending it on.
    EXPECT_EQ(orders[2].state, State::RefusedByBroker);
}

TEST(FeedPrices, AStockIsHeldOnTheBoardToWhichItHasGone)
{
    constexpr auto Account = "9800-0000017", Code = "6999";
    auto market = std::make_shared<market::DemoMarket>(
        market::MarketOptions { .date = 20260105, .time = 103000, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    // Looks the stock up in the position page. The words "no row" keep a missing position apart
    // from an empty Market attribute, which is a valid answer after the move.
    auto read = [&](const char* name) -> std::string {
        auto answer = client.Ask("eRtPosition", Account);
        for (auto& row : answer.Rows())
            if (row.attribute("StockID").value() == std::string(Code))
                return row.attribute(name).value();
        return "no row";
    };
    // Here the quantity is 1000 with trade type 5, unlike the lots of trade type 0 used elsewhere.
    // The limit of 500 is meant to be high enough to fill within the minute that follows.
    auto answer
        = client.Ask("eOrder", Account, { "", "5", "0", "B", Code, "1000", "0", "500", "5", "", "", "", "0", "", "R" });
    EXPECT_EQ(answer.Get("Code"), "") << answer.Get("CodeMsg");
    market->Advance(60000);
    EXPECT_EQ(read("Market"), "R");
    // The stock changes boards at 10:45 on this day. The position has to follow it: the market
    // goes from "R" to empty.
    market->AdvanceTo(Time::FromText("20260105 104500").Ms());
    EXPECT_EQ(read("Market"), "");
    // After the move a price must still be found for the holding, now on the new board.
    EXPECT_GT(Decimal::Parse(read("MarketPrice")), 0);
}

TEST(FeedPrices, AReservationIsFilledAtTheOpeningThatItWaitsFor)
{
    auto market = std::make_shared<market::DemoMarket>(
        market::MarketOptions { .date = 20260105, .time = 140000, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    constexpr auto account = "9801-0000033";
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    auto symbols = market->Symbols();
    auto& day = symbols->At(symbols->Find("FITX01.TF"));
    auto& night = symbols->At(symbols->Find(day.twinId));
    auto& option = symbols->At(symbols->Find("TXO21900A6.TF"));
    // Reserves one future and one option for the session given. The upper limit is used as the
    // price so that no opening price can lie above it.
    auto reserve = [&](const char* session) {
        for (auto* symbol : { &night, &option }) {
            market::Quote quote;
            market->Read(symbol->number, market->Now(), quote);
            auto price = std::to_string(quote.Get(market::FieldUpLimit) / 100);
            auto answer = client.Ask("efOrder", account,
                { "", symbol->right ? "1" : "0", symbol->tradeId, "B", "0", price, "1", "2", "R", "", "", "5", "" });
            EXPECT_EQ(answer.Get("Code"), "") << answer.Get("CodeMsg");
            auto order = server.Orders(account).back();
            EXPECT_EQ(std::pair(order.state, order.session), std::pair(State::PreOrder, std::string(session)));
        }
    };
    // The opening hour is counted from midnight of the trading day, so the evening before is
    // negative: 15 - 24 is -9, or -32400000 milliseconds. The ASSERT inside returns from this
    // lambda alone, which is possible because it returns nothing.
    auto expectFills = [&](const char* time, int openingHour) {
        market->AdvanceTo(Time::FromText(time).Ms());
        client.Ask("efQueryAll", account);
        auto fills = server.Fills(account);
        ASSERT_GE(fills.size(), 2u);
        for (auto* symbol : { &night, &option }) {
            auto trading = market->TheWorld().TradingOn(symbol->number, market::TradingDayNumber(20260106));
            // Finds the first trade at or after the opening. For the day session, 8 hours skips
            // the trades of the night, which lie between -9 and 5 hours on the same scale.
            auto opening = std::ranges::find_if(
                trading->trades, [&](auto& trade) { return trade.millis >= openingHour * 3600000; });
            // Looks at the last two fills, as the second round adds to those of the first.
            // Counting matches leaves open in which order the future and the option were filled.
            EXPECT_EQ(std::ranges::count(std::span(fills).last(2), Decimal(opening->price) / 100, &Fill::price), 1)
                << symbol->id;
        }
    };
    reserve("1");
    expectFills("20260105 150500", 15 - 24);
    // At six the night has ended and the day has not begun, so new orders are reservations for
    // session "0".
    market->AdvanceTo(Time::FromText("20260106 060000").Ms());
    client.Ask("efQueryAll", account);
    reserve("0");
    expectFills("20260106 085000", 8);
}

TEST(FeedPrices, AWarrantIsPaidOutAndLeavesTheListWithItsLastDay)
{
    constexpr auto Account = "9800-0000017";
    auto market = std::make_shared<market::DemoMarket>(
        market::MarketOptions { .date = 20260105, .time = 100000, .isSmall = true });
    // Picks the stock symbol that expires first. Symbols that are no stocks or have no expiry
    // count as INT_MAX and so sort behind any warrant. The reference points into the market's own
    // data, which the shared pointer keeps alive.
    auto& warrant = *std::ranges::min_element(market->TheWorld().universe.symbols, {},
        [](auto& symbol) { return symbol.type == market::TypeStock && symbol.expiry ? symbol.expiry : INT_MAX; });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market), .checksStamps = false });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    // The date is joined directly to the time, so callers pass the time with a leading space:
    // 20260109 and " 132000" give "20260109 132000".
    auto moveTo = [&](int date, const char* time) {
        market->AdvanceTo(Time::FromText(std::to_string(date) + time).Ms());
        client.Ask("eQueryAll", Account);
    };
    auto answer = client.Ask(
        "eOrder", Account, { "", "0", "0", "B", warrant.tradeId, "2", "4", "", "5", "", "", "", "0", "", "R" });
    EXPECT_EQ(answer.Get("Code"), "") << answer.Get("CodeMsg");
    moveTo(warrant.expiry, " 132000");
    ASSERT_EQ(server.Holding(Account, warrant.tradeId), 2000);
    // Taken after the purchase has been booked, so that the difference later on is the payout
    // alone.
    auto cash = server.Cash(Account);
    moveTo(warrant.expiry, " 133100");
    market::Quote quote;
    market->Read(warrant.number, market->Now(), quote);
    EXPECT_EQ(server.Holding(Account, warrant.tradeId), 0);
    // The price is in hundredths and 2000 shares are held, hence the factor of 20: a price of 150
    // means 1.50 a share, and 1.50 * 2000 is 3000, the same as 150 * 20.
    auto payout = Decimal(quote.Get(market::FieldPrice)) * 20;
    EXPECT_EQ(server.Cash(Account) - cash, payout);
    EXPECT_EQ(Decimal::Parse(client.Ask("eTransMoney", Account, { "0" }).Get("Net")), payout);
    EXPECT_EQ(Decimal::Parse(client.Ask("ePayMoney", Account).Get("NetPay")), payout);
    // On its last day the warrant is already paid out but still listed. It goes on the next
    // trading day, found by counting trading days so that a weekend or holiday is passed over.
    EXPECT_NE(market->Symbols()->Find(warrant.id), market::NoSymbol);
    moveTo(market::TradingDate(market::TradingDayNumber(warrant.expiry) + 1), " 080100");
    EXPECT_EQ(market->Symbols()->Find(warrant.id), market::NoSymbol);
}

TEST(FeedPrices, AContractIsPaidOutWhenItHasEnded)
{
    constexpr auto Account = "9801-0000033", Ending = "FITXA6";
    // The contract must end at the same moment whether the broker follows the market's clock or
    // keeps one of its own.
    for (bool sharesClock : { true, false }) {
        auto market = std::make_shared<market::DemoMarket>(
            market::MarketOptions { .date = 20260121, .time = 132000, .isSmall = true });
        // The start matters in the round with separate clocks: the broker has to begin at the
        // market's time for the two to be moved in step.
        TestBroker server({ .start = Time::FromText("20260121 132000"),
            .prices = MakeFeedPrices(market, sharesClock),
            .news = MakeFeedNews(market),
            .checksStamps = false });
        Client client(server);
        ASSERT_EQ(client.LogIn("K200000001").Error(), "");
        auto moveTo = [&](const char* time) {
            market->AdvanceTo(Time::FromText(time).Ms());
            // A broker with its own clock is moved by the distance to the target, after the
            // market, so that the prices of that time are there when it gets there.
            if (!sharesClock)
                server.Advance(Time::FromText(time) - server.Now());
            client.Ask("efQueryAll", Account);
        };
        auto order = [&](const char* contract) {
            client.Ask("efOrder", Account, { "", "0", contract, "B", "4", "", "1", "2", "I", "", "", "5", "" });
            return server.Orders(Account).back();
        };
        EXPECT_EQ(server.Holding(Account, Ending), 2);
        auto cash = server.Cash(Account);
        moveTo("20260121 133100");
        EXPECT_EQ(server.Holding(Account, Ending), 0);
        // Whether the contract ended with a gain or a loss depends on the market, so the test asks
        // just for a change.
        EXPECT_NE(server.Cash(Account), cash);
        EXPECT_EQ(order(Ending).state, State::RefusedByBroker);
        moveTo("20260121 150100");
        // By 15:01 the next night has opened. The night's code of the ended month is refused like
        // the day's, while the following month is taken.
        EXPECT_EQ(order("FITXNA6").state, State::RefusedByBroker);
        EXPECT_NE(order("FITXNB6").state, State::RefusedByBroker);
        EXPECT_GT(client.Ask("efClosedPosition", Account, { "20260121", "20260121" }).Rows().size(), 0u);
    }
}

TEST(FeedPrices, AuctionsFillWhatTheirPriceAllowsAtThatPrice)
{
    // At 8:50 the opening auction is still collecting orders, ten minutes before trading starts.
    auto market = std::make_shared<market::DemoMarket>(market::MarketOptions { .time = 85000, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    auto number = market->Symbols()->Find("2330.TW");
    auto price = [&](int field) {
        market::Quote quote;
        market->Read(number, market->Now(), quote);
        return Decimal(quote.Get(field)) / 100;
    };
    auto place = [&](const char* side, Decimal limit, const char* tradeType = "0") {
        Answer answer = client.Ask("eOrder", "9800-0000017",
            { "", tradeType, "0", side, "2330", "2", "0", limit.ToText(), "5", "", "", "", "0", "", "R" });
        EXPECT_EQ(answer.Get("Code"), "") << answer.Get("CodeMsg");
    };
    auto advance = [&](std::int64_t ms) {
        market->Advance(ms);
        client.Ask("eQueryAll", "9800-0000017");
    };

    // Both orders stand at the upper limit. The buy accepts whatever price the auction finds, the
    // sale only that highest one, so the auction should fill the first and leave the second.
    place("B", price(market::FieldUpLimit));
    place("S", price(market::FieldUpLimit));
    advance(5000);
    EXPECT_EQ(server.Orders().back().state, State::Working);
    EXPECT_TRUE(server.Fills().empty()) << "orders are collected";
    // From 8:50:05 this leads to 9:01:05, just past the opening.
    advance(11 * 60000);
    ASSERT_EQ(server.Fills().size(), 1u);
    // The fill is at the auction's price and not at the buyer's higher limit.
    EXPECT_EQ(server.Fills()[0].price, price(market::FieldOpen));
    EXPECT_EQ(server.Fills()[0].quantity, 2);

    market->AdvanceTo(market->Now() + (4 * 60 + 25) * 60000); // 13:26
    place("B", price(market::FieldUpLimit));
    place("B", price(market::FieldUpLimit), "3");
    // The lower limit lies under the closing price, so this one must go unfilled. It is placed
    // last because the final check looks at the last order.
    place("B", price(market::FieldDownLimit));
    // From 13:26:05 this leads to 13:29:25, still before the close; the minute after it crosses
    // 13:30.
    advance(200000);
    EXPECT_EQ(server.Fills().size(), 1u) << "orders are collected";
    advance(60000);
    ASSERT_EQ(server.Fills().size(), 3u) << "odd lots, too";
    for (auto i : { 1, 2 }) {
        EXPECT_EQ(server.Fills()[i].price, price(market::FieldPrice));
        // The fills bear the time of the auction, 13:30:00, although the broker is asked 25
        // seconds later.
        EXPECT_EQ(server.Fills()[i].time.TimeOfDay(), 133000);
    }
    EXPECT_EQ(server.Orders().back().state, State::Cancelled) << "below the closing price: it ended with the day";
}

TEST(FeedPrices, HongKongCollectsOrdersForItsAuctions)
{
    auto market = std::make_shared<market::DemoMarket>(
        market::MarketOptions { .date = 20260105, .time = 85900, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    constexpr auto account = "9802-0000041";
    auto buy = [&](const char* price) {
        // The state is read at once, before the clock moves again, so it tells how the session
        // received the order.
        client.Ask("eHKOrder", account, { "", "199", "0700", "B", "0", "200", "0", price, "HKD", "0", "", "", "R" });
        return server.Orders(account).back().state;
    };
    auto moveTo = [&](int hour, int minute) {
        // Adding 1000000 and cutting off the first digit pads the time to six places: 9:01 becomes
        // 1090100 and then "090100".
        auto time = Time::FromText("20260105 " + std::to_string(1000000 + hour * 10000 + minute * 100).substr(1));
        market->AdvanceTo(time.Ms());
        client.Ask("eHKQueryAll", account);
        return server.Orders(account);
    };
    // The limits are chosen to lie well above and well below the price, so that one fills at the
    // first chance and the other stays open.
    constexpr auto high = "600", low = "300";
    EXPECT_EQ(buy(high), State::PreOrder);
    moveTo(9, 1);
    // At 8:59 an order was kept as a reservation. Two minutes later the auction has begun to
    // collect and the order is taken, but not filled before 9:30.
    EXPECT_EQ(buy(high), State::Taken);
    EXPECT_TRUE(server.Fills(account).empty());
    auto orders = moveTo(9, 31);
    EXPECT_EQ(orders[0].state, State::Filled);
    EXPECT_EQ(orders[1].state, State::Filled);

    EXPECT_EQ(buy(low), State::Taken);
    moveTo(12, 30);
    // During the noon break a new order is reserved, while the low one from the morning stays
    // alive.
    EXPECT_EQ(buy(high), State::PreOrder);
    orders = moveTo(16, 1);
    EXPECT_EQ(orders[2].state, State::Working) << "over noon, and for the last auction";
    EXPECT_EQ(orders[3].state, State::Filled);
    EXPECT_EQ(buy(high), State::Taken);
    orders = moveTo(16, 11);
    // The closing auction ends what is left of the day's orders, and an order after it is a
    // reservation again.
    EXPECT_EQ(orders[2].state, State::Cancelled);
    EXPECT_EQ(orders[4].state, State::Filled);
    EXPECT_EQ(buy(high), State::PreOrder);
}

TEST(FeedPrices, AReservationAtTheDaysLimitIsAtThatOfItsDay)
{
    auto market = std::make_shared<market::DemoMarket>(
        market::MarketOptions { .date = 20260105, .time = 143500, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    constexpr auto account = "9800-0000017";
    // Price type 2 comes with a price of 0: the broker fills in the day's limit itself. After the
    // close it can know just the old limit, so the price has to be set anew for the day of the
    // order.
    client.Ask("eOrder", account, { "", "0", "0", "S", "2330", "1", "2", "0", "5", "", "", "", "0", "", "R" });
    auto reserved = server.Orders(account).back();
    ASSERT_EQ(reserved.state, State::PreOrder);
    market->AdvanceTo(Time::FromText("20260106 090500").Ms());
    client.Ask("eQueryAll", account);
    EXPECT_EQ(server.Orders(account).back().state, State::Filled);
    EXPECT_NE(server.Orders(account).back().price, reserved.price);
}

TEST(FeedPrices, AnOrderOfNewYorkIsForOneNight)
{
    // At 20:00 in Taipei, New York has not opened, so both purchases start as reservations.
    auto market = std::make_shared<market::DemoMarket>(market::MarketOptions { .time = 200000, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    auto buy = [&](const char* price) {
        client.Ask(
            "eHKOrder", "9802-0000041", { "", "199", "AAPL", "B", "0", "3", "0", price, "USD", "0", "", "", "R" });
        EXPECT_EQ(server.Orders().back().state, State::PreOrder);
    };
    auto states = [&](int hours) {
        market->AdvanceTo(market->Now() + hours * 3600000);
        client.Ask("eHKQueryAll", "9802-0000041");
        auto orders = server.Orders("9802-0000041");
        // The two last orders are the ones at 300 and at 30, in the order in which they were
        // placed.
        return std::pair(orders.end()[-2].state, orders.back().state);
    };
    buy("300");
    buy("30");
    EXPECT_EQ(states(3), std::pair(State::Filled, State::Working));
    // Ten hours after the start it is six in the morning and New York has closed. The order at 30
    // ends there instead of waiting for the next night.
    EXPECT_EQ(states(7).second, State::Cancelled);
}

TEST(FeedPrices, AnOverseasOrderMayLiveOnUntilItIsFilled)
{
    constexpr auto account = "9802-0000041", longValid = "5", ofTheDay = "0";
    auto market = std::make_shared<market::DemoMarket>(
        market::MarketOptions { .date = 20260105, .time = 220000, .isSmall = true });
    TestBroker server({ .prices = MakeFeedPrices(market, true), .news = MakeFeedNews(market) });
    Client client(server);
    ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    auto advanceTo = [&](const char* time) {
        market->AdvanceTo(Time::FromText(time).Ms());
        client.Ask("eHKQueryAll", account);
        return server.Orders(account);
    };
    auto buy = [&](const char* symbol, const char* currency, const char* priceType) {
        client.Ask(
            "eHKOrder", account, { "", "199", symbol, "B", "0", "200", priceType, "1", currency, "0", "", "", "R" });
    };
    // A limit of 1 keeps the three orders from being filled at ordinary prices. What becomes of
    // them then depends on how long they are valid.
    buy("AAPL", "USD", longValid);
    advanceTo("20260106 100000");
    buy("0700", "HKD", longValid);
    buy("0700", "HKD", ofTheDay);
    // Lowering the price to the limit lets the American order be filled, after it has outlived its
    // first hours.
    server.SetPrice("AAPL", 1);
    auto orders = advanceTo("20260107 100000"); // after one night in New York and one day in Hong Kong
    // Of three orders two are left: the one for the day is no longer listed on the 7th.
    ASSERT_EQ(orders.size(), 2u);
    EXPECT_EQ(std::pair(orders[0].state, orders[0].tradeDate), std::pair(State::Filled, std::string("20260106")));
    // An order that lives on takes the date of the day it is now working for: placed on the 6th,
    // it reads the 7th.
    EXPECT_EQ(std::pair(orders[1].state, orders[1].tradeDate), std::pair(State::Working, std::string("20260107")));
}
