#pragma once

#include "libs/addons/MITHost.h"

#include <cmath>
#include <map>

// Prices that came as texts and prices of rows mean the same here.
class PriceKey {
public:
    explicit PriceKey(double price)
        : m_units(std::llround(price * 1e6))
    {
    }
    auto operator<=>(const PriceKey&) const = default;

private:
    std::int64_t m_units;
};

// The user's orders of one side at one price, in shares or contracts.
struct CQTPriceOrder {
    int total = 0, matched = 0;

    bool IsOpen() const { return matched < total; }
};

// The working orders of a symbol, by side and price.
class PriceOrders {
public:
    void Clear() { m_buys.clear(), m_sells.clear(); }
    void Add(const COrder& order); // unless it never worked
    void Remove(double price, bool isBuy) { GetSide(isBuy).erase(PriceKey(price)); }

    const CQTPriceOrder* Find(double price, bool isBuy) const;
    CQTPriceOrder GetSum(bool isBuy) const;

private:
    using Side = std::map<PriceKey, CQTPriceOrder>;
    Side& GetSide(bool isBuy) { return isBuy ? m_buys : m_sells; }
    const Side& GetSide(bool isBuy) const { return isBuy ? m_buys : m_sells; }

    Side m_buys, m_sells;
};

// The touch-price tasks, as their host reports them. What is asked is answered for one symbol.
class TouchPriceOrders {
public:
    void SetSymbol(const CString& symbol) { m_symbol = symbol; }
    bool Add(const CTaskRecord& task); // false: it has no side or no id, or is there already
    bool Remove(const CString& id);
    void Clear() { m_tasks.clear(); }

    int GetTotal(bool isBuy) const;
    CString Describe(double price, bool isBuy, int unit, bool isBrief = false) const; // "2 跌至"; empty without any
    std::vector<CString> GetIds(double price, bool isBuy) const; // in the order in which they came
    std::vector<CString> GetIds(bool isBuy) const;

private:
    bool IsOfSide(const CTaskRecord& task, bool isBuy) const;
    template <class Visitor> void VisitSide(bool isBuy, Visitor visit) const;
    template <class Visitor> void VisitPrice(double price, bool isBuy, Visitor visit) const;

    CString m_symbol;
    std::vector<CTaskRecord> m_tasks;
};
