/*
 * Derives the market's starting date and time from the wall clock and the environment, where a
 * pinned start goes before a shared clock and this before the present moment.
 */
#include "libs/market/demo/StartOptions.h"

#include "libs/market/Calendar.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace market {
namespace {

constexpr int FirstTrade = 90000, LastTrade = 133000, OrdinaryMorning = 100000;

// Takes and returns hhmmss: 95950 plus 15 seconds gives 100005. The sum stops at 23:59:59 instead
// of running into the next day.
int AddSeconds(int time, std::time_t seconds)
{
    constexpr std::time_t LastOfDay = 86399;
    auto sum
        = static_cast<int>(std::min(time / 10000 * 3600 + time / 100 % 100 * 60 + time % 100 + seconds, LastOfDay));
    return sum / 3600 * 10000 + sum / 60 % 60 * 100 + sum % 60;
}

std::optional<std::tm> ReadPinnedStart()
{
    auto* text = std::getenv("QO_MARKET_START");
    std::tm start {};
    auto* end = text ? strptime(text, "%Y%m%d%H%M%S", &start) : nullptr;
    // Text left over after the pattern makes the whole value invalid, and the start is then not
    // pinned.
    return end && !*end ? std::optional(start) : std::nullopt;
}

}

MarketOptions GetStartOptions(std::time_t now)
{
    auto* sinceText = std::getenv("QO_MARKET_SINCE");
    // A start in the future counts as now, so the elapsed time is not negative.
    auto since = sinceText ? std::min<std::time_t>(std::atoll(sinceText), now) : now;
    auto pinned = ReadPinnedStart();
    auto start = pinned.value_or(std::tm {});
    if (!pinned)
        localtime_r(&since, &start);
    int date = ((start.tm_year + 1900) * 100 + start.tm_mon + 1) * 100 + start.tm_mday;
    int time = (start.tm_hour * 100 + start.tm_min) * 100 + start.tm_sec;
    bool isOpen = IsTradingDay(date) && time >= FirstTrade && time < LastTrade;
    // Going through the day number turns the date into one of a trading day.
    return { .date = TradingDate(TradingDayNumber(date)),
        .time = AddSeconds(pinned || isOpen ? time : OrdinaryMorning, now - since),
        .tellsRanksBySymbol = std::getenv("QO_MARKET_RANKS") != nullptr,
        .isFalling = std::getenv("QO_MARKET_FALLS") != nullptr };
}

}
