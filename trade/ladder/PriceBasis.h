#pragma once

#include "libs/orders/StockMgr2.h"

// Whether a price that somebody has chosen still means what it meant to him. On an ex-dividend or ex-rights day, after
// a capital reduction and after a split a stock begins elsewhere without a trade, and so do the futures on it.
class PriceBasis {
public:
    PriceBasis() = default;
    explicit PriceBasis(const CString& symbol);

    // Since the construction. To be asked at each trade: a new day is compared with what the last answer saw.
    bool HasChanged();

private:
    void Remember(CStockKey& stock);

    PooledKey m_stock;
    int m_day = 0; // 0: there were no quotes yet
    int m_nextReference = 0; // if nothing but trading decides it; 0: that isn't known yet
    int m_lastTradedDay = 0; // at the latest, for that to hold
};
