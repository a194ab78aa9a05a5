/*
 * Gives links the text color of the cell they stand in, and builds number cells that may be links.
 */
#include "trade/rows/LinkedRec.h"

#include "platform/toolkit/report/ReportControl.h"

IMPLEMENT_DYNAMIC(CLinkedTradeRec, CStockTradeRec)

void CLinkedTradeRec::GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    DoGetItemMetrics2(args, metrics);
    // The link color belongs to the paint manager of the whole grid, so each cell with links sets
    // it anew.
    if (args->item && args->item->GetHyperlinksCount())
        args->control->GetPaintManager()->m_hyperlinkColor = metrics->foreground;
}

CReportRecordItemNumber* CLinkedTradeRec::AddNumber(double value, int decimals, bool isLink)
{
    auto* cell = new CReportRecordItemHyperlink<>(value, decimals);
    cell->SetInvalidValueShowSpace(TRUE);
    if (isLink)
        cell->LinkWholeCaption();
    AddItem(cell);
    return cell;
}
