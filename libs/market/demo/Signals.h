#pragma once

#include "libs/market/demo/Trading.h"

#include <map>
#include <span>

namespace market {

// A condition that the service watches all day, as a symbol of the catalogue.
struct AlertDefinition {
    enum Direction { Up, Down, Neither };

    int exchange, number;
    const char* name; // %1: the user's threshold
    Direction direction;
    const char* strategy; // null: no choice of a list; the user sets its threshold
};
std::span<const AlertDefinition> AlertDefinitions();
int AlertNumberOf(const Symbol& alert);

// The hits of each alert of an exchange on one day, those to come included.
struct Hit {
    int32_t millis;
    Signal signal;
};
using HitsByAlert = std::map<int, std::vector<Hit>>;

// Adds what one stock's trades hit; the hits of several stocks are then still to be ordered and numbered.
void FindHits(const Symbol&, const TradingDay&, const DayBar& dayBefore, HitsByAlert&);

}
