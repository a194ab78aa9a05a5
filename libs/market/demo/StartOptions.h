#pragma once

#include "libs/market/demo/World.h"

#include <ctime>

namespace market {

// Where a program's market starts: at this time of the wall clock, or on an ordinary morning outside trading hours.
// QO_MARKET_START=yyyymmddhhmmss in the environment pins it, for runs that must be repeatable.
// With QO_MARKET_RANKS it tells of rankings as symbols, with QO_MARKET_FALLS Taiwan falls to its limits.
// Programs that have the same QO_MARKET_SINCE (seconds since 1970) share one clock, which started then.
MarketOptions GetStartOptions(std::time_t now);

}
