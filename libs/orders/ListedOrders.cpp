/*
 * Looks up what became of sent orders in the broker's lists of orders and fills. Both Add methods
 * store the addresses of the records, not copies, so these must stay in place as long as lookups
 * are made.
 */
#include "libs/orders/ListedOrders.h"

#include <algorithm>

GXP_ORDER_ANSWER ListedOrders::AnswerOf(const GXP_ORDER_RECORD& record)
{
    return { record.status == GXP_STATUS_FAILED ? GXP_OUTCOME::Refused : GXP_OUTCOME::Accepted, record.oid,
        record.orderNo, record.tradeDate, record.isPreOrder, record.errorCode, record.errorText };
}

void ListedOrders::Add(const GXP_ORDER_RECORD& order)
{
    m_orders.push_back(&order);
    m_byOid.emplace(order.oid, &order);
    if (!order.cid.IsEmpty())
        m_byCid.emplace(order.cid, &order);
}

void ListedOrders::Add(const GXP_MATCH_RECORD& fill)
{
    if (!fill.cid.IsEmpty())
        m_fills.emplace(fill.cid, &fill);
}

const GXP_ORDER_RECORD* ListedOrders::Find(const CString& oid) const
{
    auto found = m_byOid.find(oid);
    return found == m_byOid.end() ? nullptr : found->second;
}

GXP_ORDER_ANSWER ListedOrders::FindSent(const CString& cid) const
{
    if (auto order = m_byCid.find(cid); order != m_byCid.end())
        return AnswerOf(*order->second);
    // A fill proves that the broker took the order, even if the order itself isn't listed. The
    // order is asked first, as it can also tell of a refusal.
    if (auto fill = m_fills.find(cid); fill != m_fills.end())
        return { .outcome = GXP_OUTCOME::Accepted, .oid = fill->second->oid, .orderNo = fill->second->orderNo };
    // Not refused: it may be listed without a cid, which MayHoldNameless checks by its likeness.
    return { .outcome = GXP_OUTCOME::Unclear };
}

bool ListedOrders::MayHoldNameless(const GXP_ORDER& sent) const
{
    // Of two legs either may be listed first, or both under one name.
    bool hasTwoLegs = sent.deal == GX_DEAL_OPTION2 || sent.deal == GX_DEAL_FUTURES2;
    auto isLikeIt = [&](const GXP_ORDER_RECORD& order) {
        return hasTwoLegs ? order.deal == sent.deal : order.symbol == sent.symbol && order.side == sent.side;
    };
    return std::ranges::any_of(m_orders, [&](auto* order) { return order->cid.IsEmpty() && isLikeIt(*order); });
}
