#include "trade/strategy/ClosingOrders.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "trade/strategy/SentStrategies.h"

#include <algorithm>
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
