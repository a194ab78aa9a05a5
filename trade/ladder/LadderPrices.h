#pragma once

#include "platform/afx.h"

class CStockAttr;
class CStockKey;

// The prices of a ladder, the highest first, in the symbol's price units. The last row has none: it leaves room for the
// summary below the lowest price.
class LadderPrices {
public:
    // 0: none.
    struct Quote {
        int upLimit = 0, downLimit = 0, price = 0;

        static Quote Read(CStockKey& key); // before the first trade the reference price
    };
    static constexpr int RowsAround = 50; // on each side of the price, where there are no limits

    void Update(const CStockAttr& symbol, const Quote& quote, bool isCentred);
    void Clear() { m_prices.clear(), m_centre = 0; } // the next update builds it anew

    int GetCount() const { return static_cast<int>(m_prices.size()); }
    int GetPrice(int row) const { return row >= 0 && row < GetCount() ? m_prices[row] : 0; }
    int GetLast() const { return GetCount() - 2; } // the row of the lowest price
    int GetCentre() const { return m_centre; } // the row at or next below the price
    int Find(int price) const; // -1: on no row
    int FindAtOrBelow(int price) const; // the nearest row; -1 without a price
    // The rows of several orders from that one on: buys go down, sells up, each `step` rows further.
    std::vector<int> GetSpread(int row, bool isBuy, int count, int step) const;

    static int StepUp(const CStockAttr& symbol, int price);
    static int StepDown(const CStockAttr& symbol, int price);
    // 0 for a field without a price.
    static int ReadPrice(CStockKey& key, int field);

private:
    void BuildBetween(const CStockAttr& symbol, int upLimit, int downLimit);
    void BuildAround(const CStockAttr& symbol, int price);

    std::vector<int> m_prices;
    int m_centre = 0;
    bool m_wasBuilt = false;
};
