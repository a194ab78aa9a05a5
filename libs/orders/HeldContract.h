#pragma once

#include "libs/orders/Order.h"
#include "libs/orders/StockMgr2.h"

#include <optional>

// A future is quoted as the contract of the day, as the all-day one and as a continuous one of either, and held as the
// first.
CString GetHeldId(const CString& symbol); // others stay
bool IsSameHolding(const CString& one, const CString& other);
bool ChangesHolding(const COrder& order, const CString& symbol); // when it is filled, with either leg

// A contract is named by its month alone, and a year later another one has its name. An ended warrant's code is given
// to a new one.
int GetLastDay(const CString& contract); // yyyymmdd; 0: it has none, as a continuous one
bool HasNamePassedOn(const CString& contract, int lastDay); // since that was its last day; 0: unknown

CString FindAllDayTwin(const CString& symbol); // of a contract of the day; empty: none
// What is ordered for a holding has its all-day contract where that is traded first: at night, and before it.
COrder GetTradedNow(const COrder& holding);

// What a holding counts at: the quote of its symbol, and at night that of the all-day contract, which is the same one.
class HeldQuote {
public:
    HeldQuote() = default;
    explicit HeldQuote(const CString& symbol);

    CStockKey* Get() const; // null for an unknown symbol
    std::optional<double> GetLivePrice() const; // the settlement price after the close, else the last price
    double GetPointValue() const { return m_pointValue; } // money; also once the contract has left the list
    bool IsChangedBy(const DataNotify& notice) const;

private:
    PooledKey m_own, m_allDay;
    double m_pointValue = 0;
};

// That of GetPriceAgeMark for the first whose price isn't that of now. Else empty.
CString FindAgeMark(std::span<const HeldQuote> quotes);
