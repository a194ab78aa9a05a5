/*
 * Keeps what a ladder shows of the user's orders at its prices. PriceOrders adds up accepted
 * orders by side and price, and Find and GetSum read these sums. TouchPriceOrders keeps whole
 * tasks of whatever symbol and filters them by side and by m_symbol at each question, so a change
 * of symbol needs no new list.
 */
#include "trade/ladder/PriceOrders.h"

#include "libs/orders/OrderUtil.h"
#include "trade/ladder/TouchPrice.h"

void PriceOrders::Add(const COrder& order)
{
    // What was cancelled no longer counts: 10 ordered and 3 cancelled leave 7, and an order
    // cancelled in full is left out.
    int total = static_cast<int>(order.GetQty()) - order.cancelQty;
    if (order.GetOutcome() != OrderOutcome::Accepted || total <= 0 || !(order.IsBuy() || order.IsSell()))
        return;
    // A new price begins with zeros. Orders of 5 and 3 at one price, the first with 2 filled, give
    // a total of 8 with 2 matched.
    auto& entry = GetSide(order.IsBuy())[PriceKey(order.price)];
    entry.total += total;
    entry.matched += static_cast<int>(order.GetFilledQty());
}

const CQTPriceOrder* PriceOrders::Find(double price, bool isBuy) const
{
    auto& side = GetSide(isBuy);
    auto found = side.find(PriceKey(price));
    // The pointer leads into the map. It holds while other prices are added, but not after Remove
    // for this price or after Clear.
    return found == side.end() ? nullptr : &found->second;
}

CQTPriceOrder PriceOrders::GetSum(bool isBuy) const
{
    CQTPriceOrder sum;
    for (auto& [price, entry] : GetSide(isBuy)) {
        sum.total += entry.total;
        sum.matched += entry.matched;
    }
    return sum;
}

bool TouchPriceOrders::IsOfSide(const CTaskRecord& task, bool isBuy) const
{
    return task.order.IsBuy() == isBuy && COrderUtil::IsOrderOf(task.order, m_symbol);
}

template <class Visitor> void TouchPriceOrders::VisitSide(bool isBuy, Visitor visit) const
{
    for (auto& task : m_tasks) {
        if (IsOfSide(task, isBuy))
            visit(task);
    }
}

// Each row of a ladder asks for its own: prices are told apart first.
template <class Visitor> void TouchPriceOrders::VisitPrice(double price, bool isBuy, Visitor visit) const
{
    for (PriceKey wanted(price); auto& task : m_tasks) {
        if (PriceKey(task.touchPrice) == wanted && IsOfSide(task, isBuy))
            visit(task);
    }
}

bool TouchPriceOrders::Add(const CTaskRecord& task)
{
    bool hasSide = task.order.IsBuy() || task.order.IsSell();
    // A task that is reported twice would otherwise count twice in the totals.
    if (task.id.IsEmpty() || !hasSide || std::ranges::count(m_tasks, task.id, &CTaskRecord::id))
        return false;
    m_tasks.push_back(task);
    return true;
}

bool TouchPriceOrders::Remove(const CString& id)
{
    return std::erase_if(m_tasks, [&](auto& task) { return task.id == id; }) > 0;
}

int TouchPriceOrders::GetTotal(bool isBuy) const
{
    int total = 0;
    VisitSide(isBuy, [&](auto& task) { total += static_cast<int>(task.order.GetQty()); });
    return total;
}

CString TouchPriceOrders::Describe(double price, bool isBuy, int unit, bool isBrief) const
{
    int total = 0, directions = 0;
    VisitPrice(price, isBuy, [&](auto& task) {
        total += static_cast<int>(task.order.GetQty());
        // The directions are combined as bits, so tasks that wait for a rise and for a fall at the
        // same price are both described.
        directions |= task.direction;
    });
    if (total <= 0)
        return {};
    // Whole units are shown: 1500 shares with a unit of 1000 read as 1. The unit must not be 0.
    return FormatText(isBrief ? "%d" : "%d ", total / unit) + FormatDirections(directions, isBrief);
}

std::vector<CString> TouchPriceOrders::GetIds(bool isBuy) const
{
    std::vector<CString> ids;
    VisitSide(isBuy, [&](auto& task) { ids.push_back(task.id); });
    return ids;
}

std::vector<CString> TouchPriceOrders::GetIds(double price, bool isBuy) const
{
    std::vector<CString> ids;
    VisitPrice(price, isBuy, [&](auto& task) { ids.push_back(task.id); });
    return ids;
}
