#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/views/multi/QNVStockTradeRec.h"

// The rows of a page with many orders. They are named by the key of their order in its bucket.
class CMultiOrderGrid : public CQotReportCtrl {
public:
    explicit CMultiOrderGrid(const MultiOrderPage& page)
        : m_page(page)
    {
    }

    BOOL CreateWithColumns(CWnd& parent);

    void Put(const COrder& order, bool isTicked); // in place of the row with its key, else as the last one
    CQNVStockTradeRec* Find(const CString& orderKey);
    std::vector<CQNVStockTradeRec*> GetOrderRows();
    std::vector<COrder> GetOrders();
    std::vector<COrder> GetTickedOrders();
    void FocusRow(const CString& orderKey);

    void ShowQuote(const DataNotify& notice);
    void ShowField(OrderField field, bool isShown);
    OrderField FieldOf(const CXTPReportColumn& column) const;

private:
    const MultiOrderPage& m_page;
};
