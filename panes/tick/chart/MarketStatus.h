#pragma once

#include "platform/text/string.h"

class CStockKey;

// What a chart says behind its lines: a halt, a delay, an auction, trial matching.
struct MarketStatus {
    // `state` and `deferral` are the symbol's, of its board lots or its odd lots.
    static MarketStatus Read(CStockKey& key, int state, int deferral);
    bool operator==(const MarketStatus&) const = default;

    CString text; // mostly none
    int color = 0;
};
