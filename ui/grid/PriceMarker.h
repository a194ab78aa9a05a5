#pragma once

#include "util/ColorSet.h"

#include <climits>

class CStockKey;

// The small sign right of a trade price: how fresh the quote is, what state trading is in, or which way the price went.
struct PriceMarker {
    enum Shape { None, Letter, Up, Even, Down };

    Shape shape = None;
    const char* letter = "";
    int colorId = ColorPlain;

    bool operator==(const PriceMarker&) const = default;
};

struct PriceState {
    enum Freshness { Live, EndOfDay, Delayed, AfterClose };

    Freshness freshness = Live;
    int state = 0;
    int direction = 0; // while matching is deferred: '1' falling, '2' rising
    int price = INT_MIN;
    int previous = INT_MIN;
    bool isOddLot = false;
    bool showsTrial = false; // the values of trial matching are shown
};

PriceState ReadPriceState(CStockKey& key, bool showsTrial);
// For a price that stands alone: outside trading hours a delayed one is as good as any other.
PriceState ReadSinglePriceState(CStockKey& key, bool showsTrial);
PriceState ReadOddLotState(CStockKey& key, int price, bool showsTrial);

PriceMarker ChoosePriceMarker(const PriceState& price);
PriceMarker ChooseDeferralArrow(CStockKey& key); // of a stock whose match is put off
// For the trial price of odd lots: where a deferred match is heading.
PriceMarker ChooseStateArrow(const PriceState& price);
