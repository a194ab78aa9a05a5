/*
 * Gives the exchanges fixed numbers; the enum is unscoped, so they compare directly with int ids.
 */
#pragma once

namespace market {

enum ExchangeId : int {
    ExchangeTaiwan = 1, // listed and over the counter
    ExchangeEmerging = 2,
    ExchangeTaiwanFutures = 3,
    ExchangeHongKong = 7,
    ExchangeShanghai = 8,
    ExchangeShenzhen = 9,
    ExchangeJapan = 11,
    ExchangeUnitedStates = 12,
    ExchangeCurrencies = 20,
};

}
