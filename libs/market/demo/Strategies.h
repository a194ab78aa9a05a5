#pragma once

#include "libs/market/demo/World.h"

// What the strategy centre tells its users: a stock whose price has just moved with the market watching.
namespace market {

std::vector<int32_t> StrategyTimes(int date); // seconds since midnight
std::string WriteStrategyHit(const World&, int date, int32_t time); // the message, empty when no stock has moved
std::vector<std::string> ReadStrategyHits(
    const World&, Moment); // the messages of that day up to then, as users get them

}
