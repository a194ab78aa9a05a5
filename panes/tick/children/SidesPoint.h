#pragma once

#include "util/Values.h"

// Buying against selling, up to one minute of a day or on one day.
struct SidesPoint {
    int date = 0; // yyyymmdd
    int time = 0; // of the minute's start, in seconds; 0: the whole day
    double buying = 0;
    double selling = 0;
    double traded = NoNumber; // where the market tells it beside the orders
    double difference = 0; // buying less selling
    bool operator==(const SidesPoint&) const = default;
};
