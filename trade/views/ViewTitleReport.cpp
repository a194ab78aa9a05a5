#include "trade/views/ViewTitleReport.h"

#include "libs/tradegrid/StockTradeRec.h"
#include "platform/toolkit/core/DrawHelpers.h"

IMPLEMENT_DYNCREATE(CViewStrategyTitleReport, CViewStrategyTitleBase)

BEGIN_MESSAGE_MAP(CViewStrategyTitleReport, CViewStrategyTitleBase)
ON_WM_CREATE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

namespace {

std::vector<CStockTradeRec*> GetOrderRows(CXTPReportControl& grid)
{
    std::vector<CStockTradeRec*> rows;
    for (int i = 0; i < grid.GetRecords()->GetCount(); ++i) {
        if (auto* row = dynamic_cast<CStockTradeRec*>(grid.GetRecords()->GetAt(i)); row && row->GetOrder())
            rows.push_back(row);
    }
    return rows;
}

}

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
    CViewStrategyTitleReport::ResetView();
    CViewStrategyTitleBase::OnDestroy();
}

void CViewStrategyTitleReport::LayOut(CRect area)
{
    LayoutFooterArea(area, &m_grid, nullptr, 0);
}

void CViewStrategyTitleReport::ResetView()
{
    if (m_grid.m_hWnd)
        m_grid.Clear();
}

COrder* CViewStrategyTitleReport::GetRecordData(int row)
{
    auto* shown = m_grid.GetRows()->GetAt(row);
    return shown ? CStockTradeRec::OrderOf(shown->GetRecord()) : nullptr;
}

void ApplyOrderChanges(CXTPReportControl& grid, const COrderArray& sent)
{
    // A row that was made during the send may have the address of one that is gone; its order has no row yet.
    for (auto* row : GetOrderRows(grid)) {
        auto copy = std::ranges::find(sent, row, &COrder::row);
        if (copy != sent.end() && row->GetOrder()->row == row)
            *row->GetOrder() = **copy;
    }
}
