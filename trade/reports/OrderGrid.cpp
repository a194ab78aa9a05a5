/*
 * Shows orders as rows that the user can tick, cancel, change or look into. Row buttons, keys and
 * the menu lead to ActOn, which opens the details or goes on through Act to RunOrderAction. The
 * results of cancellations and changes come in through TakeChange, and a timer asks again for
 * orders in transit. Dialogs and menus run messages meanwhile, so actions work on copies of the
 * orders, and the window is checked before it is used again.
 */
#include "trade/reports/OrderGrid.h"

#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "platform/ctl/popup.h"
#include "trade/reports/OrderActions.h"

BEGIN_MESSAGE_MAP(COrderGrid, CReportGrid)
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_MESSAGE(WM_GETDLGCODE, OnDialogCode)
ON_WM_CONTEXTMENU()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace {

constexpr COLORREF ErrorColor = RGB(255, 0, 0);
constexpr UINT_PTR TransitTimer = 2;

}

void COrderGrid::ShowAccepted(const std::deque<GXP_ORDER_RECORD>& accepted)
{
    if (accepted.empty())
        return;
    Change([&] { m_orders.Take(accepted, false); });
    EnsureVisible(m_orders.FindRow(accepted.front().Key())); // what the user has just ordered, wherever he reads
}

void COrderGrid::SetFilter(OrderFilter filter)
{
    Change([&] { m_orders.SetFilter(filter); });
}

void COrderGrid::TickAll(bool isTicked)
{
    // Holds what was last done to all rows, not what is ticked now: a single tick leaves it alone,
    // and the next click on the header does the opposite.
    m_hasTickedAll = isTicked;
    Change([&] { m_orders.TickAll(isTicked); });
}

void COrderGrid::TickSide(GXP_SIDE side)
{
    Change([&] { m_orders.TickSide(side); });
}

void COrderGrid::ToggleTick(int row)
{
    if (m_orders.CanTick(row))
        Change([&] { m_orders.Tick(m_orders.GetRowState(row).key, !m_orders.IsTicked(row)); });
}

void COrderGrid::CancelTicked()
{
    auto orders = m_orders.GetTickedOrders();
    // Orders already leaving are not sent again. If only such orders were ticked, nothing happens.
    // If none was ticked at all, erase_if returns 0 and the empty list goes on to RunOrderAction,
    // which tells the user to tick some.
    if (std::erase_if(orders, [](auto& order) { return order.result.IsLeaving(); }) && orders.empty())
        return;
    Act(RowCancel, std::move(orders));
}

void COrderGrid::TakeChange(const CString& oid, const OrderResult& result)
{
    if (result.GetAction() == AUTH_CANCEL || result.GetAction() == AUTH_OVERSEASCANCEL2) {
        Change([&] { m_orders.TakeCancellation(oid, result); });
        // A cancellation that is no longer leaving and wasn't refused clears the flag, so that the
        // next click on the header ticks all again.
        m_hasTickedAll &= result.IsLeaving() || result.GetOutcome() == OrderOutcome::Refused;
    }
    if (!result.IsLeaving())
        RequeryOrders({ oid });
}

void COrderGrid::Act(RowAction action, std::vector<COrder> orders)
{
    WindowGuard alive(this);
    int opensReport = 0;
    // The guard must be read before onSent, a member that is gone if the grid was destroyed during
    // the dialog. The orders are this function's own, so the first one is still there.
    if (RunOrderAction(action, orders, *this, opensReport) && alive && onSent && opensReport)
        onSent(orders.front());
}

void COrderGrid::ActOn(COrder order, RowAction action)
{
    action == RowDetail ? ShowOrderDetail(order, *this) : Act(action, { order });
}

// No report tells that an order has reached the exchange.
void COrderGrid::OnRecordsTaken(bool areNew)
{
    if (areNew)
        m_transitPause.Reset();
    // Setting a timer with the same id replaces the pending one, so there is one at most. OnTimer
    // kills it before asking again, which makes it a single shot.
    if (m_orders.HasOrdersInTransit() && !IsQuerying())
        SetTimer(TransitTimer, m_transitPause.GetNextMs());
}

void COrderGrid::OnTimer(UINT_PTR id)
{
    if (id != TransitTimer)
        return CReportGrid::OnTimer(id);
    KillTimer(TransitTimer);
    RequeryOrders(m_orders.GetOrdersInTransit());
}

bool COrderGrid::HasError(int row) const
{
    auto state = m_orders.GetRowState(row);
    // Rows without a key and legs after the first are left out, so an order shows its error once.
    if (state.key.IsEmpty() || state.leg)
        return false;
    auto& result = m_orders.GetRowOrder(row).result;
    return result.GetOutcome() != OrderOutcome::Accepted && !result.IsLeaving();
}

void COrderGrid::OnCellNotice(const XTP_NM_REPORTRECORDITEM& notice)
{
    if (!notice.column)
        return;
    auto field = GetField(*notice.column);
    // A notice without a row gives -1; in the tick column such a click turns the ticks of all
    // rows.
    int row = notice.row ? notice.row->GetIndex() : -1;
    if (notice.hdr.code == QOT_NM_REPORT_BUTTON) {
        ActOn(
            m_orders.GetRowOrder(row), static_cast<RowAction>(static_cast<const QOT_NM_REPORTBUTTON&>(notice).action));
    } else if (notice.hdr.code == XTP_NM_REPORT_CHECKED)
        ToggleTick(row);
    else if (notice.hdr.code == NM_CLICK && field == ReportField::Tick && row < 0)
        TickAll(!m_hasTickedAll);
    else if (notice.hdr.code == NM_CLICK && field == ReportField::Status && HasError(row))
        ShowOrderError(m_orders.GetRowOrder(row), *this);
}

void COrderGrid::PrepareCell(CXTPReportRecordItem& cell, ReportField field, int row)
{
    CReportGrid::PrepareCell(cell, field, row);
    auto& order = m_orders.GetRowOrder(row);
    // An order may take several rows, one for each leg. Only leg 0 gets the buttons, so that an
    // action is offered once.
    bool isFirstLeg = m_orders.GetRowState(row).leg == 0;
    if (field == ReportField::Tick) {
        cell.SetCheckboxShown(m_orders.CanTick(row));
        cell.SetChecked(m_orders.IsTicked(row));
    } else if (field == ReportField::Actions)
        static_cast<CQotRecItemButton&>(cell).GetActions() = isFirstLeg ? GetOrderButtons(order) : CActionArgs();
    else if (field == ReportField::Detail)
        static_cast<CQotRecItemButton&>(cell).GetActions()
            = { { RowDetail, PictureDetail, isFirstLeg && !HasError(row) } };
    else if (field == ReportField::Status) {
        // The underlined font is made from the grid's text font when first needed, then reused for
        // all status cells.
        if (LOGFONT font; !m_linkFont.GetSafeHandle() && GetPaintManager()->GetTextFont()->GetLogFont(&font)) {
            font.lfUnderline = TRUE;
            m_linkFont.CreateFontIndirect(font);
        }
        // All three are set either way, so a cell whose error is gone loses its color, underline
        // and tooltip.
        cell.SetTextColor(HasError(row) ? ErrorColor : CLR_DEFAULT);
        cell.SetFont(HasError(row) ? &m_linkFont : nullptr);
        cell.SetTooltip(HasError(row) ? order.result.GetErrorText() : CString());
    }
}

// ---- Keys ---------------------------------------------------------------------------------------------------------

LRESULT COrderGrid::OnDialogCode(WPARAM key, LPARAM)
{
    return OnGetDlgCode() | (key == VK_RETURN ? DLGC_WANTMESSAGE : 0); // else it would press a button of the dialog
}

void COrderGrid::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    auto* row = GetFocusedRow();
    if (!row || (key != VK_SPACE && key != VK_DELETE && key != VK_RETURN))
        return CReportGrid::OnKeyDown(key, repeat, flags);
    if (FindRowRect(row->GetIndex()).IsRectEmpty()) // a key acts on what is seen
        return EnsureVisible(row);
    if (key == VK_SPACE)
        return ToggleTick(row->GetIndex());
    auto& order = m_orders.GetRowOrder(row->GetIndex());
    auto buttons = GetOrderButtons(order); // the first one cancels, the last one changes the price
    // Delete keeps the first button alone. Space has returned above, so the other key is Enter: it
    // drops the first button and takes the last enabled one, the price if it may change, else the
    // quantity. The cast to void gives both branches the same type.
    key == VK_DELETE ? buttons.resize(1) : void(buttons.erase(buttons.begin()));
    std::erase_if(buttons, [](auto& button) { return !button.isEnabled; });
    if (!buttons.empty())
        ActOn(order, static_cast<RowAction>(buttons.back().command));
}

void COrderGrid::OnContextMenu(CWnd*, CPoint screen)
{
    auto* row = GetFocusedRow();
    // Windows sends (-1, -1) when the menu is asked for from the keyboard; it then opens at the
    // focused row.
    if (!row || screen != CPoint(-1, -1)) { // by the mouse: each row has its buttons
        Default();
        return;
    }
    auto order = m_orders.GetRowOrder(row->GetIndex()); // it may move while the menu is open
    CMenu menu;
    menu.CreatePopupMenu();
    // The row actions serve as menu ids, so the chosen id is cast straight back to an action.
    for (auto& button : GetOrderButtons(order))
        menu.AppendMenu(MF_STRING | (button.isEnabled ? 0u : MF_GRAYED), button.command,
            CTradeFormatUtil::GetProcessString(static_cast<int>(button.command)));
    menu.AppendMenu(MF_STRING, RowDetail, GetString(trade_text::DetailTitle));
    CRect place = FindRowRect(row->GetIndex());
    ClientToScreen(&place);
    WindowGuard alive(this);
    if (auto chosen = DropPopupMenu(menu, place, *this); chosen && alive)
        ActOn(order, static_cast<RowAction>(chosen));
}

BOOL COrderGrid::OnSetCursor(CWnd* window, UINT hit, UINT message)
{
    CPoint point;
    ::GetCursorPos(&point);
    ScreenToClient(&point);
    CXTPReportColumn* column = nullptr;
    auto* row = HitTest(point);
    if (!row || !row->HitTest(point, nullptr, &column) || GetField(*column) != ReportField::Status
        || !HasError(row->GetIndex()))
        return CReportGrid::OnSetCursor(window, hit, message);
    ::SetCursor(LoadCursor(IDC_HAND));
    // TRUE ends the handling of the message, so that no other window sets the cursor back. The
    // hand shows only where a click opens the error.
    return TRUE;
}
