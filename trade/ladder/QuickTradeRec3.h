#pragma once

#include "libs/tradegrid/Cells.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "trade/ladder/LadderFace.h"

// A text cell of the ladder.
class CQTReportItemText : public CQotBaseRecItemText {
public:
    DECLARE_DYNCREATE(CQTReportItemText)

    CQTReportItemText() { SetEditable(FALSE); }
    void Show(const LadderCell& cell, bool isHovered, bool isFlashing);

    int Draw(XTP_REPORTRECORDITEM_DRAWARGS* args) override;
    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;

private:
    CString m_brief; // where the value has no room
    bool m_isHovered = false;
    bool m_keepsGround = false;
};

// The row of a quick-trade ladder: a cell for each LadderColumn.
class CQuickTradeRec3 : public CStockTradeRec {
public:
    DECLARE_DYNCREATE(CQuickTradeRec3)

    CQuickTradeRec3();
    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;
};
