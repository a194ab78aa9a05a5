#pragma once

#include "panes/quote/QuoteGridPane.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

// Backgrounds that mark rows for a few seconds after a tick, by list index. Times are seconds since 1970.
class CQuoteCues {
public:
    // Both answer whether the row's color has changed.
    bool Set(int listIndex, int colorId, std::int64_t now);
    // Up or down against the opening price; none for a trade at the last price.
    bool SetByPrice(int listIndex, int price, int open, std::int64_t now);

    int GetColorId(int listIndex) const; // IQuoteGridPane::NoCue without one
    std::vector<int> Expire(std::int64_t now); // the rows that lost their color
    void Clear() { m_cues.clear(); }

private:
    struct CQuoteCue {
        int colorId = IQuoteGridPane::NoCue;
        std::int64_t time = 0;
        int price = INT_MIN;
    };

    std::unordered_map<int, CQuoteCue> m_cues;
};
