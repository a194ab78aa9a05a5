#pragma once

#include "libs/market/Types.h"

// Dates are yyyymmdd; trading days are numbered without gaps.
namespace market {

constexpr Moment Second = 1000;
constexpr Moment Minute = 60 * Second;
constexpr Moment Day = 24 * 60 * Minute;

int32_t DaysSince1970(int date);
int32_t DateOfDays(int32_t daysSince1970);
int WeekDay(int date); // 0 Sunday

bool IsTradingDay(int date);
int TradingDayNumber(int date); // of the date itself or the last trading day before it
int TradingDate(int number);

inline Moment MidnightOf(int date)
{
    return DaysSince1970(date) * Day;
}
inline int DateOf(Moment moment)
{
    return DateOfDays(int32_t(moment >= 0 ? moment / Day : (moment - Day + 1) / Day));
}
inline int SecondsOf(Moment moment)
{
    return int(((moment % Day) + Day) % Day / Second);
}
constexpr int SecondsOfClock(int hhmm)
{
    return (hhmm / 100 * 60 + hhmm % 100) * 60;
}
constexpr int ClockOfSeconds(int seconds)
{
    return seconds / 3600 * 10000 + seconds / 60 % 60 * 100 + seconds % 60;
}

bool IsSummerTimeInNewYork(int date);

// The third Wednesday of a month, or the next trading day: contracts end there.
int SettlementDate(int year, int month);

}
