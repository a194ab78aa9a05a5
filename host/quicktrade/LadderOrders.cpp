/*
 * Keeps what is known of one ladder's orders and works out which of them a cancellation can take
 * and whether one may have escaped it. A list from the broker replaces the known orders and single
 * updates amend them, while new orders on their way wait in m_leaving until they are answered.
 * TurnTo comes first, since it sets the account and symbol that IsAbout compares with; it leaves
 * m_leaving alone, which spans symbols.
 */
#include "host/quicktrade/LadderOrders.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SentOrder.h"
#include "trade/ladder/PriceOrders.h"

#include <algorithm>

namespace {

bool IsSame(const COrder& one, const COrder& other)
{
    // The order number counts where the first order has no OID; two orders with neither are not
    // the same.
    return one.OID.IsEmpty() ? !one.orderNo.IsEmpty() && one.orderNo == other.orderNo : one.OID == other.OID;
}

bool IsLadderOrder(const COrder& order)
{
    return !order.IsOddLot() && !order.HasTwoLegs();
}

}

void LadderOrders::TurnTo(const CString& account, const CString& symbol)
{
    m_account = account;
    m_symbol = symbol;
    m_orders.clear();
    m_cancelled.clear();
    m_isWhole = m_hasMissed = false;
}

bool LadderOrders::IsAbout(const COrder& order) const
{
    return order.account == m_account && COrderUtil::IsOrderOf(order, m_symbol);
}

void LadderOrders::Set(std::vector<COrder> orders)
{
    std::erase_if(orders, std::not_fn(IsLadderOrder));
    m_orders = std::move(orders);
    m_cancelled.clear();
    m_isWhole = true;
    // Comes after m_isWhole is set: LacksAny is true without it, so an earlier miss could not end
    // here.
    m_hasMissed = HasMissed();
}

void LadderOrders::Update(const COrder& order)
{
    if (!IsLadderOrder(order))
        return;
    // An update with a lower orderKey than the known order's is dropped, so a late message can't
    // bring back an older state.
    auto known = std::ranges::find_if(m_orders, [&](auto& mine) { return IsSame(mine, order); });
    if (known == m_orders.end())
        m_orders.push_back(order);
    else if (order.orderKey >= known->orderKey)
        *known = order;
}

void LadderOrders::NoteAnswered(const COrder& order)
{
    std::erase_if(m_leaving, [&](auto& leaving) { return leaving.CID == order.CID; });
}

void LadderOrders::NoteCancelled(const std::vector<COrder>& sent)
{
    std::ranges::copy_if(sent, std::back_inserter(m_cancelled),
        [](auto& order) { return order.GetOutcome() == OrderOutcome::Accepted; });
}

// Or a piece of it, which may be open.
bool LadderOrders::Lacks(const COrder& sent) const
{
    if (std::ranges::count(m_orders, sent.CID, &COrder::CID))
        return false;
    double inPieces = 0;
    for (auto& order : m_orders)
        inPieces += IsPieceOf(order.CID, sent.CID) ? order.GetQty() : 0;
    // If 10 were sent and the list shows pieces of 4 and 6, nothing is lacking; with the 4 alone,
    // 4 < 10 and the rest is.
    return inPieces < sent.GetQty();
}

bool LadderOrders::LacksAny(const Condition& isMeant) const
{
    auto isMissing = [&](const COrder& sent) { return IsAbout(sent) && isMeant(sent) && Lacks(sent); };
    return !m_isWhole || std::ranges::any_of(m_leaving, isMissing)
        || std::ranges::any_of(DealMgr()->ListUnclearOrders(), isMissing);
}

std::vector<COrder> LadderOrders::GetOpen(const Condition& isMeant) const
{
    std::vector<COrder> open;
    std::ranges::copy_if(m_orders, std::back_inserter(open), [&](auto& order) {
        return isMeant(order) && order.GetOpenQty() > 0 && order.GetOutcome() != OrderOutcome::Refused
            && std::ranges::none_of(m_cancelled, [&](auto& cancelled) { return IsSame(cancelled, order); });
    });
    return open;
}

std::vector<COrder> LadderOrders::TakeOpen(GX_BS side, std::optional<double> price)
{
    auto isMeant = [&](const COrder& order) {
        return (side == GX_BS_NONE || (side == GX_BS_BUY ? order.IsBuy() : order.IsSell()))
            && (!price || PriceKey(order.price) == PriceKey(*price));
    };
    // A miss among the buys outlasts a later cancellation of the sells, as long as some order is
    // still lacking.
    m_hasMissed = LacksAny(isMeant) || (m_hasMissed && LacksAny());
    return GetOpen(isMeant);
}

bool LadderOrders::HasMissed() const
{
    return m_hasMissed && (LacksAny() || !GetOpen().empty());
}
