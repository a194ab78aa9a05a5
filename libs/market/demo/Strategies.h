#pragma once

#include "libs/market/demo/World.h"

// What the strategy centre tells its users: a stock whose price has just moved with the market watching.
namespace market {

std::vector<int32_t> StrategyTimes(int date); // seconds since midnight
struct StrategyHit {
    SymbolNo symbol;
    std::string message;
};
std::optional<StrategyHit> FindStrategyHit(const World&, int date, int32_t time); // none when no stock has moved

}
