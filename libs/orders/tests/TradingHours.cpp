#include "libs/orders/TradingHours.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <gtest/gtest.h>

TEST(TradingHours, NightsBelongToTheEveningBeforeAndDaysToTheBrokersDate)
{
    const int allDay[] = { 15002400, 500, 8451345, 0 };
    struct {
        int day, hour, minute, tradingDate;
        bool isOpen;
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

TEST(TradingHours, AContractEndsWithTheDaysSessionOfItsLastDate)
{
    const int allDay[] = { 15002400, 500, 8451330, 0 };
    struct {
        int day, hour, minute;
        bool hasEnded;
    } cases[] = { { 20, 16, 0, false }, { 21, 3, 0, false }, { 21, 8, 0, false }, { 21, 13, 29, false },
        { 21, 13, 30, true }, { 21, 15, 0, true }, { 22, 3, 0, true } };
    for (auto& c : cases) {
        CTime now(2026, 1, c.day, c.hour, c.minute, 0);
        EXPECT_EQ(IsAfterLastSession(allDay, now, 20260121), c.hasEnded) << c.day << " " << c.hour << ":" << c.minute;
    }
}

TEST(TradingHours, HongKongTakesOrdersForItsAuctionsAroundItsSessions)
{
    market::Symbol share { .exchange = market::ExchangeHongKong, .type = market::TypeGeneralStock };
    share.sessions = { 9301200, 13001600 };
    EXPECT_EQ(WithAuctions(share), (std::array<int32_t, 4> { 9001200, 13001610 }));
    share.sessions = { 9301200 }; // on the eve of a holiday
    EXPECT_EQ(WithAuctions(share), (std::array<int32_t, 4> { 9001210 }));
    share.exchange = market::ExchangeUnitedStates;
    EXPECT_EQ(WithAuctions(share), share.sessions);
}
