/*
 * Holds what a ladder may show of one account and symbol. A whole list replaces the orders, single
 * news are merged in by identity, and cancellations that were accepted are kept beside them until
 * the next whole list. The queries filter by open quantity, side and price, or tell whether a sent
 * order has yet to appear. Balances are summed apart from this, from holdings turned into lots.
 */
#include "host/quicktrade/SymbolOrders.h"

#include "libs/orders/SentOrder.h"
#include "trade/ladder/PriceOrders.h"

#include <algorithm>

namespace {

bool IsSame(const COrder& one, const COrder& other)
{
    // The order number counts where the first has no OID, and two empty numbers are no match:
    // orders without either stay apart.
    return one.OID.IsEmpty() ? !one.orderNo.IsEmpty() && one.orderNo == other.orderNo : one.OID == other.OID;
}

bool IsLadderOrder(const COrder& order)
{
    return !order.IsOddLot() && !order.HasTwoLegs();
}

}

void SymbolOrders::Set(std::vector<COrder> orders)
{
    // The same filter stands in Update, so that neither way lets in an order that a ladder can't
    // show.
    std::erase_if(orders, std::not_fn(IsLadderOrder));
    m_orders = std::move(orders);
    m_cancelled.clear();
}

void SymbolOrders::Update(const COrder& order)
{
    if (!IsLadderOrder(order))
        return;
    // Older news are dropped by their key; with an equal key the later call wins.
    auto known = std::ranges::find_if(m_orders, [&](auto& mine) { return IsSame(mine, order); });
    if (known == m_orders.end())
        m_orders.push_back(order);
    else if (order.orderKey >= known->orderKey)
        *known = order;
}

void SymbolOrders::NoteCancelled(const std::vector<COrder>& sent)
{
    std::ranges::copy_if(sent, std::back_inserter(m_cancelled),
        [](auto& order) { return order.GetOutcome() == OrderOutcome::Accepted; });
}

bool SymbolOrders::Lacks(const COrder& sent) const
{
    if (sent.GetOutcome() == OrderOutcome::Refused || std::ranges::count(m_orders, sent.CID, &COrder::CID))
        return false;
    // A big order may come back in pieces under other CIDs: of 600'000 sent, a listed piece of
    // 499'000 still leaves some lacking.
    double inPieces = 0;
    for (auto& order : m_orders)
        inPieces += IsPieceOf(order.CID, sent.CID) ? order.GetQty() : 0;
    return inPieces < sent.GetQty();
}

bool SymbolOrders::IsCancelled(const COrder& open) const
{
    return std::ranges::any_of(m_cancelled, [&](auto& order) { return IsSame(order, open); });
}

std::vector<COrder> SymbolOrders::GetOpen(GX_BS side, std::optional<double> price) const
{
    std::vector<COrder> open;
    std::ranges::copy_if(m_orders, std::back_inserter(open), [&](auto& order) {
        return order.GetOpenQty() > 0 && order.statusCode != ORDER_STATUS_FAILED
            && (side == GX_BS_NONE || (side == GX_BS_BUY ? order.IsBuy() : order.IsSell()))
            && (!price || PriceKey(order.price) == PriceKey(*price));
    });
    return open;
}

StockBalances StockBalances::Of(const std::vector<COrder>& holdings)
{
    StockBalances sum;
    for (auto& row : holdings) {
        // The sums are whole lots; what a row holds beyond them is dropped as it is added.
        sum.cash += row.holding.depository.today / row.GetVolUnit();
        sum.margin += row.holding.margin.today / row.GetVolUnit();
        sum.shortSale += row.holding.shortSale.today / row.GetVolUnit();
    }
    return sum;
}
