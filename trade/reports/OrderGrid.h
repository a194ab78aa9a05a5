#pragma once

#include "libs/tradegrid/ActionCells.h"
#include "trade/reports/ReportGrid.h"

// The orders of an account, with their tick boxes, their buttons and the reasons of refusals.
class COrderGrid : public CReportGrid {
public:
    COrderGrid()
        : CReportGrid(m_orders)
    {
    }
    ~COrderGrid() override { DestroyWindow(); }

    const OrderReport& GetReport() const { return m_orders; }
    void ShowAccepted(const std::deque<GXP_ORDER_RECORD>& accepted);
    void SetFilter(OrderFilter filter);
    void TickAll(bool isTicked);
    void TickSide(GXP_SIDE side);
    void CancelTicked();
    // A change or cancellation of the order has left, from whatever window, or got its answer.
    void TakeChange(const CString& oid, const OrderResult& result);

    void OnCellNotice(const XTP_NM_REPORTRECORDITEM& notice); // its own notification, from its parent

    std::function<void(const COrder& first)>
        onSent; // a cancellation or a change was taken, and the user has waited for it

private:
    void PrepareCell(CXTPReportRecordItem& cell, ReportField field, int row) override;
    void OnRecordsTaken(bool areNew) override;
    bool HasError(int row) const;
    void ToggleTick(int row);
    void Act(RowAction action, std::vector<COrder> orders);
    void ActOn(COrder order, RowAction action);

    void OnTimer(UINT_PTR id);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    LRESULT OnDialogCode(WPARAM key, LPARAM);
    void OnContextMenu(CWnd* window, CPoint screen);
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    DECLARE_MESSAGE_MAP()

    OrderReport m_orders;
    CFont m_linkFont;
    bool m_hasTickedAll = false;
    LagPause m_transitPause;
};
