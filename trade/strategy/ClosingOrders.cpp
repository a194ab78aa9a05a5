#include "trade/strategy/ClosingOrders.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "trade/strategy/SentStrategies.h"

#include <algorithm>
#include <array>
#include <map>

namespace {

// Another strategy has, or may get, the contract the other way round.
bool IsSetOff(const COrder& closing)
{
    auto isOpposite = [&](auto& unit) {
        bool isOpen = !unit.Closes && (unit.Vol != 0 || !unit.Order.IsEmpty());
        return isOpen && unit.IsSold() != closing.IsBuy() && IsSameHolding(unit.ProdID, closing.symbol);
    };
    for (int i = 0; i < StrategyMgr()->GetCount(); ++i) {
        auto& record = *StrategyMgr()->GetStrategy(i);
        bool isOfAccount = record.Account.IsEmpty() || record.Account == closing.account;
        if (isOfAccount && std::ranges::any_of(record.Units, isOpposite))
            return true;
    }
    return false;
}

}

ClosingKey GetClosingKey(const COrder& order)
{
    return { order.tag, GetHeldId(order.symbol), order.IsBuy() };
}

int CountLeft(const COrder& closing, const std::vector<COrder>& prepared)
{
    auto* closed = StrategyMgr() ? StrategyMgr()->FindStrategy(closing.tag) : nullptr;
    int left = closed ? CountToClose(*closed, closing, *DealMgr()->GetTradeCenter()) : 0;
    for (auto& order : prepared) {
        if (left > 0 && order.GetOutcome() == OrderOutcome::Unclear && GetClosingKey(order) == GetClosingKey(closing))
            left -= static_cast<int>(order.GetQty());
    }
    return std::max(left, 0);
}

std::vector<int> CountOpposites(const std::vector<COrder>& orders, const std::vector<COrder>& prepared)
{
    std::map<ClosingKey, int> left;
    std::map<CString, std::array<int, 2>> closing; // of a contract: sold, bought
    std::vector<int> counts;
    for (auto& order : orders) {
        auto [strategy, isNew] = left.try_emplace(GetClosingKey(order));
        if (isNew)
            strategy->second = CountLeft(order, prepared);
        int count = order.ClosesStrategy() ? std::min(static_cast<int>(order.GetQty()), strategy->second) : 0;
        strategy->second -= count;
        closing[GetHeldId(order.symbol)][order.IsBuy()] += count;
        counts.push_back(count);
    }
    for (auto& [contract, sides] : closing)
        sides.fill(std::ranges::min(sides));
    for (std::size_t i = 0; i < orders.size(); ++i) {
        auto& opposite = closing[GetHeldId(orders[i].symbol)][orders[i].IsBuy()];
        counts[i] = std::min(counts[i], opposite);
        opposite -= counts[i];
    }
    return counts;
}

void LeaveOffsetToBroker(std::vector<COrder>& orders, const std::vector<COrder>& prepared)
{
    std::map<ClosingKey, int> closing;
    for (auto& order : orders) {
        if (!(order.state & ORDER_ENDSSTRATEGY) || order.offsetType != GX_OFFSET_CLOSE)
            continue;
        int ordered = closing[GetClosingKey(order)] += static_cast<int>(order.GetQty());
        if (int left = CountLeft(order, prepared); left > 0 && ordered <= left && IsSetOff(order))
            order.offsetType = GX_OFFSET_AUTO;
    }
}
