#pragma once

#include "libs/qoReport/QotReportCtrl.h"
#include "trade/views/ViewTitleBase.h"

class CStockKey;
class CStockTradeRec;

// A trade page with one grid of orders below its title row, from the top of the anchor control downwards.
class CViewStrategyTitleReport : public CViewStrategyTitleBase {
public:
    DECLARE_DYNCREATE(CViewStrategyTitleReport)

    using CViewStrategyTitleBase::CViewStrategyTitleBase;
    CViewStrategyTitleReport() = default;

    CQotReportCtrl& GetGrid() { return m_grid; }
    void ResetView() override;
    COrder* GetRecordData(int row) override;

protected:
    // Shows the symbol's price in that column of its rows. True: some row has changed.
    bool UpdateQuotePrice(const CString& symbol, int column);
    virtual bool UpdateSpreadRow(CStockKey* key, CStockTradeRec* record) { return false; }
    virtual bool OnRowQuoteUpdated(COrder* order, CStockTradeRec* record, CStockKey* key) { return false; }

    void LayOut(CRect area) override;
    void PaintBackground(CDC& dc, const CRect& area) override { PaintTitleStrip(dc, area); }

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

    bool m_poolsQuotes = false; // each row holds its symbols in the pool, until ResetView

private:
    CQotReportCtrl m_grid;
};

// The orders of the rows that are ticked in that column. Each remembers its row.
void GetMarkedOrders(CXTPReportControl& grid, COrderArray& orders, int checkColumn);
// Writes sent copies back into the rows that they came from, as far as those are still there.
void ApplyOrderChanges(CXTPReportControl& grid, const COrderArray& sent);
