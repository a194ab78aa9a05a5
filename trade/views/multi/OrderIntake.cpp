/*
 * Decides which orders may come onto a page and adapts the ones that do, changing the caller's
 * vector in place. Orders handed over are judged with messages to the user, who may also be asked
 * to turn sales into selling first. Orders of a file are filtered without a word and tied to an
 * account of the present login. Both ways run CViewTrade::PrepareOrder on what they keep.
 */
#include "trade/views/multi/OrderIntake.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/program/Common.h"
#include "trade/views/multi/OrderEdits.h"

namespace {

constexpr UINT MayNotSellFirstText = 64638, SellFirstText = 64639, TurnIntoSellFirstText = 64646;

bool IsAllowed(CWnd& owner, const MultiOrderPage& page, const COrder& order)
{
    if (!page.IsFor(order)) {
        TellWrongMarket(owner, order.symbol);
        return false;
    }
    if (!page.asksToSellFirst || order.orderType != GX_OT_SELLFIRST || MaySellFirst(order))
        return true;
    qoShowMessage(&owner, MayNotSellFirstText, MB_OK | MB_ICONWARNING, order.account, order.symbol);
    return false;
}

bool IsOfPage(const MultiOrderPage& page, COrder& order)
{
    if (!order.IsListed() || !page.IsFor(order) || (!page.importsStrategyLegs && (order.state & ORDER_STRATEGYLEG)))
        return false;
    auto accounts = DealMgr()->GetLogins().GetAccountsFor(order.market);
    // Accounts are matched by their displayed text; SetAccount then puts the login's own account
    // in place of what the file held.
    auto account = std::ranges::find(accounts, order.accountText, [](auto* one) { return CString(one->dispId); });
    if (account == accounts.end())
        return false;
    order.SetAccount(**account);
    order.TSID = DealMgr()->GetActServiceTSID();
    CViewTrade::PrepareOrder(order);
    return order.orderType != GX_OT_SELLFIRST || MaySellFirst(order);
}

}

bool AdmitOrders(CViewTrade& view, const MultiOrderPage& page, std::vector<COrder>& orders)
{
    WindowGuard alive(&view);
    // A page that judges each order drops the refused ones and goes on; on others the first
    // refusal ends it all. A message box can outlive the view, so alive is asked before the view
    // is used again.
    for (auto order = orders.begin(); order != orders.end();) {
        bool isTaken = IsAllowed(view, page, *order) && alive
            && (page.judgesEachOrder ? view.CheckOrder(*order) : view.FillAccount(*order));
        CViewTrade::PrepareOrder(*order);
        order->tradeDate = {}; // today's
        if (!alive || (!isTaken && !page.judgesEachOrder))
            return false;
        order = isTaken ? order + 1 : orders.erase(order);
    }
    // Unless the user agrees, the sales stay as they came.
    auto mayTurn = [](auto& order) { return order.orderType == GX_OT_CASH && MaySellFirst(order); };
    // The question comes only when at least one cash sale could really turn.
    if (page.asksToSellFirst && std::ranges::any_of(orders, mayTurn) && AskToSellFirst(view)) {
        for (auto& order : orders)
            order.orderType = mayTurn(order) ? GX_OT_SELLFIRST : order.orderType;
    }
    return alive && !orders.empty();
}

void KeepOrdersOfPage(const MultiOrderPage& page, std::vector<COrder>& orders)
{
    std::erase_if(orders, [&](auto& order) { return !IsOfPage(page, order); });
}

bool AskToSellFirst(CWnd& owner)
{
    auto text = GetString(SellFirstText) + "\n\n" + GetString(TurnIntoSellFirstText);
    return qoShowMessageStr(&owner, text, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
}
