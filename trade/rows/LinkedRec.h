#pragma once

#include "libs/tradegrid/Cells.h"
#include "libs/tradegrid/StockTradeRec.h"

// A cell whose caption may be a link; the grid underlines it.
template <class Cell = CReportRecordItemNumber> class CReportRecordItemHyperlink : public Cell {
public:
    using Cell::Cell;

    void LinkWholeCaption() { this->AddHyperlink(new CXTPReportHyperlink(0, 0)); }
};

// A row in the grid's colors whose links keep the color of their cell: holdings, positions, gains and losses.
class CLinkedTradeRec : public CStockTradeRec {
public:
    DECLARE_DYNAMIC(CLinkedTradeRec)

    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;

protected:
    // Blank when it is no number.
    CReportRecordItemNumber* AddNumber(double value, int decimals = -1, bool isLink = false);
};
