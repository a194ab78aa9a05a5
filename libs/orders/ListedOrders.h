#pragma once

#include "libs/broker/gxorders.h"
#include "libs/broker/gxrecords.h"

#include <map>
#include <string_view>
#include <unordered_map>
#include <vector>

// What the broker's lists of an account tell of its orders. The lists must outlive it.
class ListedOrders {
public:
    using Fills = std::map<CString, GXP_MATCH_RECORD>;

    template <class Orders> ListedOrders(const Orders& orders, const Fills& fills)
    {
        for (auto& order : orders)
            Add(order);
        for (auto& [key, fill] : fills)
            Add(fill);
    }

    const GXP_ORDER_RECORD* Find(const CString& oid) const;
    // What became of a new order; unclear when they don't name it.
    GXP_ORDER_ANSWER FindSent(const CString& cid) const;
    bool MayHoldNameless(const GXP_ORDER& sent) const;
    const std::vector<const GXP_ORDER_RECORD*>& GetOrders() const { return m_orders; }

    static GXP_ORDER_ANSWER AnswerOf(const GXP_ORDER_RECORD& order);

private:
    void Add(const GXP_ORDER_RECORD& order);
    void Add(const GXP_MATCH_RECORD& fill);

    std::vector<const GXP_ORDER_RECORD*> m_orders;
    std::unordered_map<std::string_view, const GXP_ORDER_RECORD*> m_byOid, m_byCid;
    std::unordered_map<std::string_view, const GXP_MATCH_RECORD*> m_fills; // by what we called their order
};
