/*
 * Picks the trading date that holds at a given time and the wait until the next look.
 */
#include "services/accounts/TradingDates.h"

#include <algorithm>
#include <random>

namespace {

constexpr std::int64_t LongestWait = 3600;
constexpr unsigned LongestRetry = 59;

bool IsDate(int date)
{
    int month = date / 100 % 100, day = date % 100;
    return date / 10000 >= 1970 && month >= 1 && month <= 12 && day >= 1 && day <= 31;
}

}

int GetDateInForce(const GXP_TDATE& dates, std::int64_t now)
{
    // One improper date, such as 0, refuses the whole record.
    if (!IsDate(dates.date) || !IsDate(dates.nextDate) || !IsDate(dates.lastDate))
        return 0;
    return dates.changeTime > 0 && dates.changeTime <= now ? dates.nextDate : dates.date;
}

int GetSecondsUntilDateCheck(const GXP_TDATE& dates, std::int64_t now)
{
    if (dates.changeTime > now)
        return static_cast<int>(std::min(dates.changeTime - now, LongestWait));
    // The remainder is 0 to 58, so the wait is 1 to 59 seconds and never 0.
    return static_cast<int>(1 + std::random_device()() % LongestRetry);
}
