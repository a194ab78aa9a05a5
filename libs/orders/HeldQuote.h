#pragma once

#include "libs/orders/StockMgr2.h"

CString FindAllDayTwin(const CString& symbol); // of a contract of the day; empty: none

// What a holding counts at: the quote of its symbol, and at night that of the all-day contract, which is the same one.
class HeldQuote {
public:
    HeldQuote() = default;
    explicit HeldQuote(const CString& symbol);

    CStockKey* Get() const; // null for an unknown symbol
    bool IsChangedBy(const DataNotify& notice) const;

private:
    PooledKey m_own, m_allDay;
};
