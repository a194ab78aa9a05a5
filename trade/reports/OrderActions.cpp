/*
 * Tells which buttons an order gets and carries out the action picked. GetOrderButtons joins the
 * order's action flags with rules on its market and price mode. RunOrderAction asks for a new
 * quantity or price where needed and hands the orders to DealMgr. Its dialog runs messages, so the
 * owner window may be gone by the time the orders are sent.
 */
#include "trade/reports/OrderActions.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderModify.h"
#include "libs/orders/forms/TradeViewDialogs.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "util/ProgramLog.h"

namespace {

constexpr int RangePriceMode = 2;

bool MayReduce(const COrder& order)
{
    if (AccountKindOf(order.market) == GX_ACCOUNT_STOCK)
        return order.IsValidSymbol();
    // Orders of GX_DEAL_OPTION2 can be reduced in range price mode alone, while MayReprice turns
    // them down in any mode.
    return order.market != GX_DEAL_OPTION2 || order.priceMode == RangePriceMode;
}

bool MayReprice(const COrder& order)
{
    if (AccountKindOf(order.market) == GX_ACCOUNT_STOCK)
        return order.tradeType != GX_TT_FIXED && order.IsValidSymbol();
    // In range price mode the price can change only with GX_COND_ROD; in other modes the time in
    // force doesn't matter.
    return order.market != GX_DEAL_OPTION2 && (order.priceMode != RangePriceMode || order.timeInForce == GX_COND_ROD);
}

AUTH_OPTION OptionOf(RowAction action)
{
    switch (action) {
    case RowReduce:
        return AUTH_CHANGEQTY;
    case RowReprice:
        return AUTH_CHANGEPRICE;
    case RowWithdraw:
        return AUTH_OVERSEASCANCEL2;
    default:
        return AUTH_CANCEL;
    }
}

bool AskForChange(RowAction action, COrder& order, CWnd& owner)
{
    COrderModify dialog(&order, &owner);
    dialog.m_nModifyType = action == RowReduce ? COrderModify::Quantity : COrderModify::Price;
    return qoDoModal(&dialog) == IDOK;
}

// Logs the start of a step when made and its end when destroyed, so that RunOrderAction logs both
// whichever way it returns. The log manager may be null.
class LoggedStep {
public:
    explicit LoggedStep(CString name)
        : m_name(std::move(name))
    {
        if (auto* log = Services().GetLogMgr())
            log->WriteProcStart(m_name);
    }
    ~LoggedStep()
    {
        if (auto* log = Services().GetLogMgr())
            log->WriteProcEnd(m_name);
    }

private:
    CString m_name;
};

}

CActionArgs GetOrderButtons(const COrder& order)
{
    auto allows = [&](ORDER_ACTION action) { return (order.actions & action) != 0; };
    // The order of the buttons matters: COrderGrid::OnKeyDown takes the first for Delete and the
    // others for Enter. An overseas order has no button for the price, so its last one reduces the
    // quantity.
    CActionArgs buttons { { RowCancel, PictureCancel, allows(ORDER_MAY_CANCEL) },
        { RowReduce, PictureReduce, allows(ORDER_MAY_REDUCE) && MayReduce(order) } };
    if (order.market != GX_DEAL_OVERSEAS)
        buttons.push_back({ RowReprice, PictureReprice, allows(ORDER_MAY_REPRICE) && MayReprice(order) });
    else if (!allows(ORDER_MAY_CANCEL) && allows(ORDER_MAY_CANCEL2))
        buttons.front() = { RowWithdraw, PictureWithdraw };
    return buttons;
}

bool RunOrderAction(RowAction action, std::vector<COrder>& orders, CWnd& owner, int& opensReport)
{
    LoggedStep step(CTradeFormatUtil::GetProcessString(static_cast<int>(action)));
    if (orders.empty()) {
        qoShowMessageStr(&owner, GetString(texts::TickOrders), MB_OK);
        return false;
    }
    // The list may go while the dialog stands: what is confirmed there is sent, or the user is told why not.
    WindowGuard alive(&owner);
    // Looked up before the dialog, since a destroyed owner could no longer name its parent. It
    // stands in as the sender then.
    auto* frame = owner.GetTopLevelParent();
    bool isChange = action == RowReduce || action == RowReprice;
    // A change takes one order at a time: with two or more, nothing is asked or sent.
    if (isChange && (orders.size() > 1 || !AskForChange(action, orders.front(), owner)))
        return false;
    COrderArray list;
    for (auto& order : orders) {
        list.Add(&order);
        WriteProgramLog(LogInformation, "TradeGetOrder ID:%s eType:%d OrderNo:%s", order.symbol, int { order.market },
            order.brokerOrderNo);
    }
    auto* sender = alive ? &owner : frame;
    DealMgr()->SendOrder(list, OptionOf(action), &opensReport, sender, sender);
    return true;
}

void ShowOrderDetail(COrder order, CWnd& owner)
{
    qoTradeViewOpenDetail(order.TSID, &order, &owner);
}

void ShowOrderError(COrder order, CWnd& owner)
{
    if (order.market == GX_DEAL_OVERSEAS)
        qoShowMessageStr(
            &owner, FormatBrokerError(order.result.GetErrorCode(), order.result.GetErrorText()), MB_ICONERROR);
    else
        qoTradeViewOpenErrMsg(&order, &owner);
}

CString FormatBrokerError(const CString& code, const CString& message)
{
    return FormatText("%s:%s\n%s:%s", GetString(trade_text::Code), code, GetString(trade_text::Message), message);
}
