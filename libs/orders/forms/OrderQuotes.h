#pragma once

#include "libs/orders/Order.h"
#include "libs/orders/StockMgr2.h"

#include <optional>

// The prices of what an order trades: a symbol, or two legs as one.
class OrderQuotes {
public:
    void Hold(const COrder& order); // when it has another symbol
    CStockKey* GetKey() const { return m_key.Get(); } // of the first leg; null without a symbol
    std::optional<double> Get(const COrder& order, int field) const; // in its session
    std::optional<double> GetCurrent(const COrder& order) const; // which one that is say the user's settings

private:
    PooledKey m_key, m_secondKey;
};
