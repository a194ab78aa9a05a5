/*
 * Checks the rules of time that decide whether a market takes orders now, whether an order counts
 * for the next day and whether its contract has ended. The first tests hand clock times, dates and
 * sessions straight to the functions. The last two move a test feed and a test broker, each with
 * its own clock, and change the rights to quotes, which decide whether the feed's state can be
 * relied on.
 */
#include "libs/orders/TradingHours.h"

#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/orders/tests/Desk.h"
#include "libs/quotes/ExchAuth.h"

#include <gtest/gtest.h>

TEST(TradingHours, NightsBelongToTheEveningBeforeAndDaysToTheBrokersDate)
{
    // Each session packs its start and end as HHMM followed by HHMM: 15002400 is 15:00 to 24:00,
    // 500 is 00:00 to 05:00 and 8451345 is 08:45 to 13:45. The end is exclusive, so 13:45 is
    // closed.
    const int allDay[] = { 15002400, 500, 8451345, 0 };
    struct {
        int day, hour, minute, tradingDate;
        bool isOpen;
        // The trading date before tradingDate, or 0 if it is not known. It tells which evening a
        // night belongs to: with 20260106 before 20260108, the night begun on the 6th is open at
        // 04:59 on the 7th, while the evening of the 7th is closed.
        int lastDate = 0;
    } cases[] = {
        { 5, 8, 44, 20260105, false }, // a Monday
        { 5, 8, 45, 20260105, true },
        { 5, 13, 45, 20260105, false },
        { 5, 15, 0, 20260106, true },
        { 6, 4, 59, 20260106, true },
        { 5, 4, 59, 20260105, false }, // Sunday night
        { 10, 4, 59, 20260112, true }, // Friday night
        { 10, 16, 0, 20260112, false },
        { 7, 10, 0, 20260108, false }, // a holiday, says the broker
        { 7, 10, 0, 0, true },
        { 7, 16, 0, 20260108, false, 20260106 }, // and its evening
        { 8, 4, 59, 20260108, false, 20260106 },
        { 7, 4, 59, 20260108, true, 20260106 }, // the night before it
        { 5, 15, 0, 20260105, true, 20260102 }, // the date of the evening hasn't come yet
        { 10, 4, 59, 20260112, true, 20260109 },
    };
    for (auto& c : cases) {
        CTime now(2026, 1, c.day, c.hour, c.minute, 0);
        EXPECT_EQ(IsWithin(allDay, now, c.tradingDate, c.lastDate), c.isOpen)
            << c.day << " " << c.hour << ":" << c.minute;
    }
}

// The night of a trading date runs from 15:00 on the day before, yet the date begins at 08:45 and
// ends at 13:45. At 16:00 on the 20th the night for the 21st is under way and neither function
// returns true; after midnight on the 22nd both do.
TEST(TradingHours, TheDayBeginsAfterItsNight)
{
    const int allDay[] = { 15002400, 500, 8451345, 0 };
    struct {
        int day, hour, minute;
        bool hasBegun, hasEnded;
    } cases[] = { { 20, 16, 0, false, false }, { 21, 4, 0, false, false }, { 21, 8, 44, false, false },
        { 21, 8, 45, true, false }, { 21, 13, 44, true, false }, { 21, 13, 45, true, true }, { 22, 0, 0, true, true } };
    for (auto& c : cases) {
        CTime now(2026, 1, c.day, c.hour, c.minute, 0);
        EXPECT_EQ(HasDayBegun(allDay, now, 20260121), c.hasBegun) << c.hour;
        EXPECT_EQ(HasDayEnded(allDay, now, 20260121), c.hasEnded) << c.hour;
    }
}

// What counts is lastDate, not date: between 20260105 and 20260107 the 6th was cancelled, so its
// orders have not passed until lastDate reaches the 7th. Without a lastDate it is enough to lie
// before date, and with neither nothing has passed.
TEST(TradingHours, OrdersOfACancelledDayAreOpenUntilTheNextOneHasPassed)
{
    struct {
        int lastDate, date, day;
        bool hasPassed;
    } cases[] = { { 20260105, 20260106, 20260105, true }, { 20260105, 20260106, 20260106, false },
        { 20260105, 20260107, 20260106, false }, // a typhoon
        { 20260105, 20260107, 20260105, true }, { 20260107, 20260108, 20260106, true }, { 0, 20260107, 20260106, true },
        { 0, 0, 20260106, false } };
    for (auto& c : cases) {
        GXP_TDATE dates { .date = c.date, .lastDate = c.lastDate };
        EXPECT_EQ(dates.HasPassed(c.day), c.hasPassed) << c.day << " on " << c.date;
    }
}

TEST(TradingHours, HongKongTakesOrdersForItsAuctionsAroundItsSessions)
{
    market::Symbol share { .exchange = market::ExchangeHongKong, .type = market::TypeGeneralStock };
    share.sessions = { 9301200, 13001600 };
    // The first session starts half an hour earlier and the last ends ten minutes later: 09:30
    // becomes 09:00 and 16:00 becomes 16:10, while the noon break stays.
    EXPECT_EQ(WithAuctions(share), (std::array<int32_t, 4> { 9001200, 13001610 }));
    // A lone morning session is first and last at once, so both its ends move.
    share.sessions = { 9301200 }; // on the eve of a holiday
    EXPECT_EQ(WithAuctions(share), (std::array<int32_t, 4> { 9001210 }));
    share.exchange = market::ExchangeUnitedStates;
    EXPECT_EQ(WithAuctions(share), share.sessions);
}

TEST(TradingHours, AContractEndsByItsOwnCloseNotByThatOfTheDayBefore)
{
    TestQuotes quotes;
    auto& feed = *stock_source::GetFeed();
    auto table = feed.Symbols();
    int today = market::DateOf(feed.Now());
    const market::Symbol* option = nullptr; // of the next week that ends
    for (auto number : table->OfExchange(market::ExchangeTaiwanFutures)) {
        auto& symbol = table->At(number);
        // The nearest expiry after today, so that moving to its last day takes the clock forwards.
        if (symbol.type == market::TypeOption && symbol.expiry > today && (!option || symbol.expiry < option->expiry))
            option = &symbol;
    }
    ASSERT_TRUE(option);
    // Advances by the distance from the feed's present time, so the moments asked for must come in
    // rising order.
    auto moveTo = [&](int hour, int minute) {
        auto moment = market::MidnightOf(option->expiry) + (hour * 60 + minute) * market::Minute;
        quotes.Advance(static_cast<int>(moment - feed.Now()));
    };
    moveTo(10, 0);
    TestDealing trading;
    auto order = TestDealing::MakeOrder(option->id);
    auto hasEnded = [&] { return HasContractEnded(order, PooledKey(option->id).Get()); };
    EXPECT_FALSE(hasEnded());
    EXPECT_FALSE(IsForNextDay(order, PooledKey(option->id).Get()));

    ExchAuthTable onlyPastDays;
    onlyPastDays.Add(market::ExchangeTaiwanFutures, "");
    auto setRights = [](const ExchAuthTable& rights) {
        SetExchAuthTable(rights);
        DataService::Get().ApplyRights();
    };
    setRights(onlyPastDays);
    // A closed state alone does not prove that the contract has ended: it is 10:00 on its last
    // day, and the state is left from an earlier one.
    EXPECT_EQ(PooledKey(option->id).Get()->GetField(market::FieldState), market::StateClosed);
    EXPECT_FALSE(hasEnded());
    EXPECT_TRUE(IsForNextDay(order, PooledKey(option->id).Get())); // its limits are those of the day before
    setRights({});
    moveTo(13, 31);
    EXPECT_TRUE(hasEnded());

    auto ofSameSpot = [&](auto number) {
        auto& symbol = table->At(number);
        return symbol.type == market::TypeOption && symbol.spotId == option->spotId && symbol.expiry > option->expiry;
    };
    // The result is used at once, so the feed has to list an option on the same spot that expires
    // later.
    CString later = table->At(*std::ranges::find_if(table->OfExchange(market::ExchangeTaiwanFutures), ofSameSpot)).id;
    auto pair = TestDealing::MakeCombination(10); // a calendar spread ends with either leg
    // The key passed in is that of the first leg, so in the second round the expired option has to
    // be found through leg2.
    for (auto& [first, second] : { std::pair(order.symbol, later), { later, order.symbol } }) {
        pair.symbol = first;
        pair.leg2.symbol = second;
        EXPECT_TRUE(HasContractEnded(pair, PooledKey(first).Get())) << first;
    }
    pair.symbol = later;
    pair.leg2.symbol = later;
    EXPECT_FALSE(HasContractEnded(pair, PooledKey(later).Get()));

    ExchAuthTable delayed;
    delayed.Add(market::ExchangeTaiwanFutures, "D20");
    setRights(delayed);
    EXPECT_FALSE(hasEnded()); // by the broker's clock it is ten o'clock
    // With delayed quotes the broker's clock decides. At 13:31 by that clock the contract has
    // ended although the quote still says it is trading.
    trading.broker.SetTime(broker::Time::FromText(std::to_string(option->expiry) + " 133100"));
    trading.SignIn(TestTrading::User);
    EXPECT_EQ(PooledKey(option->id).Get()->GetField(market::FieldState), market::StateTrading);
    EXPECT_TRUE(hasEnded());
    // The rights are not part of the fixture objects, so they are put back for whatever runs next.
    setRights({});
}

TEST(TradingHours, AStockWhoseClosingMatchIsPutOffTakesOrdersForTodayUntilThen)
{
    constexpr auto Delayed = market::ScriptSymbols::CloseDelayed;
    TestQuotes quotes;
    quotes.Advance(static_cast<int>(211 * market::Minute)); // to 13:31
    TestDealing trading;
    DeskWnd window;
    auto order = TestDealing::MakeOrder(Delayed);
    EXPECT_TRUE(IsMarketOpen(order));
    EXPECT_FALSE(IsForNextDay(order, PooledKey(Delayed).Get()));
    // The delay holds for the board session of this one stock: its intraday odd lots and another
    // stock are closed at the same minute.
    EXPECT_FALSE(IsMarketOpen(TestDealing::MakeOrder(Delayed, GX_BS_BUY, 1, GX_TT_INTRADAYODD)));
    EXPECT_FALSE(IsMarketOpen(TestDealing::MakeOrder("2330.TW")));
    ExchAuthTable late;
    late.Add(market::ExchangeTaiwan, "D20");
    SetExchAuthTable(late);
    EXPECT_FALSE(IsMarketOpen(order)) << "the match may be over";
    SetExchAuthTable({});

    order.price = COrderUtil::GetFieldPrice(PooledKey(Delayed).Get(), market::FieldUpLimit).value();
    ASSERT_TRUE(window.Send(order));
    auto stateNow = [&] { return trading.broker.Orders().back().state; };
    // The order is still working after 30,000 and filled after 90,000 in total, so the delayed
    // match falls in between.
    trading.broker.Advance(30'000);
    EXPECT_EQ(stateNow(), broker::State::Working);
    trading.broker.Advance(60'000);
    EXPECT_EQ(stateNow(), broker::State::Filled);
}
