/*
 * Puts a grid of orders where the form has its anchor control. Creation swaps the anchor for the
 * grid, layout hands the grid to the footer code, and destruction empties it before the base goes
 * down.
 */
#include "trade/views/ViewTitleReport.h"

#include "libs/tradegrid/StockTradeRec.h"
#include "platform/toolkit/core/DrawHelpers.h"

IMPLEMENT_DYNCREATE(CViewStrategyTitleReport, CViewStrategyTitleBase)

BEGIN_MESSAGE_MAP(CViewStrategyTitleReport, CViewStrategyTitleBase)
ON_WM_CREATE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

int CViewStrategyTitleReport::OnCreate(CREATESTRUCT* create)
{
    if (CViewStrategyTitleBase::OnCreate(create) == -1)
        return -1;
    CRect place;
    if (auto* anchor = GetDlgItem(BodyAnchor)) {
        place = CXTPWindowRect(anchor);
        ScreenToClient(&place);
        anchor->DestroyWindow();
    }
    return m_grid.Create(this, CQotReportCtrl::UsualId, place) ? 0 : -1;
}

void CViewStrategyTitleReport::OnDestroy()
{
    // The class name keeps this from calling an override of ResetView in a derived page.
    CViewStrategyTitleReport::ResetView();
    CViewStrategyTitleBase::OnDestroy();
}

void CViewStrategyTitleReport::LayOut(CRect area)
{
    LayoutFooterArea(area, &m_grid, nullptr, 0);
}

void CViewStrategyTitleReport::ResetView()
{
    // A reset may come while the grid has no window; there are no rows to clear then.
    if (m_grid.m_hWnd)
        m_grid.Clear();
}

COrder* CViewStrategyTitleReport::GetRecordData(int row)
{
    auto* shown = m_grid.GetRows()->GetAt(row);
    return shown ? CStockTradeRec::OrderOf(shown->GetRecord()) : nullptr;
}
