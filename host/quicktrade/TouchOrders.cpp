/*
 * Compares an order with what is held and with the orders beside it, and talks to the user about
 * orders that wait for a price. The functions keep nothing between calls: the caller brings the
 * holdings, the other orders and the set of task ids that DescribeLeftover fills. Descriptions
 * come back as text, and an empty one means that there is nothing to tell.
 */
#include "host/quicktrade/TouchOrders.h"

#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SentOrder.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/program/Common.h"
#include "services/WaitingOrders.h"
#include "trade/ladder/PriceBasis.h"
#include "trade/ladder/TouchPrice.h"

namespace {

constexpr UINT PassedText = 64177, HiddenText = 64178, TakeBackText = 64179, RefusedText = 45173, TooManyText = 45174;
constexpr UINT PositionText = 59677;

bool MayClose(const COrder& order)
{
    return order.offsetType == GX_OFFSET_AUTO || order.offsetType == GX_OFFSET_CLOSE;
}

double CountLeft(const COrder& other)
{
    // Nothing open is taken to mean that the order hasn't left yet, so its whole quantity counts.
    // A filled one would count in full too: callers pass orders that are open or wait.
    double open = other.GetOpenQty();
    return open > 0 ? open : other.GetQty(); // it waits for its price
}

double CountToClose(const COrder& order, const PositionSum& held)
{
    // A buy closes what was sold, a sale what was bought.
    return static_cast<double>(order.IsBuy() ? held.sold : held.bought);
}

CString DescribeTooMany(const COrder& order, double count, double held)
{
    return count <= held ? CString()
                         : FormatText(GetString(TooManyText), CTradeFormatUtil::FormatQty(order, count),
                               CTradeFormatUtil::FormatBSString(order.side), CTradeFormatUtil::FormatQty(order, held));
}

// The broker takes it whole or not at all, and counts what he has been sent already.
CString DescribeRefusal(const COrder& order, const CString& kind, double held, const std::vector<COrder>& others)
{
    // For a stock, others of the same order type use up the same holding; elsewhere those that may
    // close do. With 5000 held and 3000 ordered, 2000 more pass and 3000 are refused.
    bool isStock = order.market == GX_DEAL_STOCK;
    double ordered = 0;
    for (auto& other : others) {
        bool takesTheSame = isStock ? other.orderType == order.orderType : MayClose(other);
        ordered += takesTheSame && other.IsBuy() == order.IsBuy() ? CountLeft(other) : 0;
    }
    if (order.GetQty() <= held - ordered)
        return {};
    auto format = [&](double quantity) { return CTradeFormatUtil::FormatQty(order, quantity); };
    return FormatText(GetString(RefusedText), kind, format(held), format(ordered),
        CTradeFormatUtil::FormatBSString(order.side), format(order.GetQty()));
}

}

TouchAnswer ConfirmTouch(COrder& order, double touchPrice, ITradeTask::Direction direction,
    OrderConfirmation confirmation, CWnd& owner, const CString& warning)
{
    auto condition = FormatTouch(touchPrice, direction);
    PriceBasis basis(order.symbol); // of the day on which he is asked
    // The questions below let other messages run, so the owner may be gone when they return.
    WindowGuard alive(&owner);
    if (!DealMgr()->ApproveWaitingOrder(order, condition, touchPrice, &owner, confirmation, warning) || !alive)
        return TouchAnswer::Dropped;
    // This comes before the look at the market: a touch price from before the change can't be
    // compared with a price after it.
    if (basis.HasChanged()) {
        auto text = CTradeFormatUtil::FormatOrder(order) + "  " + condition + "\n\n" + GetString(OutdatedText);
        qoShowMessageStr(&owner, text, MB_OK | MB_ICONWARNING);
        return TouchAnswer::Dropped;
    }
    // Without a traded price there is nothing to compare, and the order waits. A direction other
    // than the one asked for means that the market got there during the question.
    auto price = COrderUtil::GetTradedPrice(PooledKey(order.symbol).Get());
    if (!price || FindDirection(order.IsBuy(), touchPrice, *price) == direction)
        return TouchAnswer::Waits;
    CString passed;
    passed.Format(PassedText, COrderUtil::FormatPrice(*price), condition);
    bool isWanted = ConfirmOrders({ { order, AUTH_NEWORDER, { order.GetQty() } } }, { passed }, &owner);
    return isWanted ? TouchAnswer::SendNow : TouchAnswer::Dropped;
}

CString DescribeRefusal(const COrder& order, const StockBalances& held, const std::vector<COrder>& others)
{
    bool isCash = order.orderType == GX_OT_CASH, isMargin = order.orderType == GX_OT_MARGIN;
    bool isShort = order.orderType == GX_OT_SHORT;
    // A buy can lack stock if it is of the short type, a sale if it is of cash or margin. The rest
    // need no holding and are never refused here.
    if (order.IsBuy() ? !isShort : !isCash && !isMargin)
        return {};
    // Balances are in lots, orders in units: 3 lots of 1000 are compared as 3000.
    int lots = isShort ? held.shortSale : isMargin ? held.margin : held.cash;
    return DescribeRefusal(order, order.FormatOTString(), double(lots) * order.GetVolUnit(), others);
}

CString DescribeRefusal(const COrder& order, const PositionSum& held, const std::vector<COrder>& others)
{
    // GX_OFFSET_AUTO isn't judged here, as it may open a position instead; DescribeTooMany speaks
    // of that.
    return order.offsetType == GX_OFFSET_CLOSE
        ? DescribeRefusal(order, GetString(PositionText), CountToClose(order, held), others)
        : CString();
}

CString DescribeLeftover(const CTaskRecord& task, const PositionSum& held, std::set<CString>& closing)
{
    // The id is noted while there is something to close, so the set has to outlive the call. An
    // automatic order for 2 with 3 held is noted and gets no text; once 0 are held, the next call
    // tells of it. One that never had a position to close stays without a text.
    double open = CountToClose(task.order, held);
    if (task.order.offsetType == GX_OFFSET_AUTO && open > 0)
        closing.insert(task.id);
    return closing.contains(task.id) ? DescribeTooMany(task.order, task.order.GetQty(), open) : CString();
}

CString DescribeTooMany(const COrder& order, const PositionSum& held, const std::vector<COrder>& others)
{
    auto mayClose = [&](const COrder& other) { return other.IsBuy() == order.IsBuy() && MayClose(other); };
    bool mayOpen = order.offsetType == GX_OFFSET_AUTO;
    // All that may close on this side is added up. With 3 held, an automatic order for 2 beside
    // another for 2 makes 4, and one would open. If each of them is a plain close, or nothing is
    // held, the text stays empty.
    double open = CountToClose(order, held), count = order.GetQty();
    for (auto& other : others) {
        if (!mayClose(other))
            continue;
        mayOpen |= other.offsetType == GX_OFFSET_AUTO;
        count += CountLeft(other);
    }
    return open > 0 && mayOpen && mayClose(order) ? DescribeTooMany(order, count, open) : CString();
}

bool MayHide(const std::vector<CTaskRecord>& waiting, IMITHost& host, CWnd& owner)
{
    if (waiting.empty())
        return true;
    std::vector<CString> lines, left;
    std::ranges::transform(waiting, std::back_inserter(lines), DescribeTask);
    WindowGuard alive(&owner);
    int answer = qoShowMessageStr(&owner, DescribeWaitingOrders(HiddenText, lines) + "\n\n" + GetString(TakeBackText),
        MB_YESNOCANCEL | MB_ICONQUESTION | MB_DEFBUTTON3);
    // No hides the window and lets the orders wait on. Cancel, the default button, keeps the
    // window.
    if (answer != IDYES)
        return answer == IDNO;
    // Each task is removed by a call of its own, so that the ones that stay can be named.
    for (auto& task : waiting) {
        if (!host.RemoveTasks({ task.id }))
            left.push_back(DescribeTask(task));
    }
    if (!left.empty() && alive) // the window stays, and shows what became of them
        qoShowMessageStr(&owner, DescribeWaitingOrders(HaveLeftText, left), MB_OK | MB_ICONWARNING);
    return left.empty();
}
