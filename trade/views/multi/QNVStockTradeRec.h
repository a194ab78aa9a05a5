#pragma once

#include "libs/orders/StockMgr2.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "trade/views/multi/MultiOrderPage.h"

// The row of an order that is being prepared, with a cell for each column of its page.
class CQNVStockTradeRec : public CStockTradeRec {
public:
    DECLARE_DYNAMIC(CQNVStockTradeRec)

    CQNVStockTradeRec(const COrder& order, const MultiOrderPage& page);

    COrder& Order() const { return *GetOrder(); }
    void SetTo(const COrder& order);
    void Show(); // the order as it is now
    bool IsOpen() const; // it can be edited and sent
    bool IsTicked() const { return GetTick().IsChecked(); }
    void SetTicked(bool isTicked) { GetTick().SetChecked(isTicked); }
    // Takes over what the user has entered in a cell. False: it can't be edited now.
    bool ReadCell(OrderField field);

    bool IsQuotedBy(const DataNotify& notice) const;
    bool ShowLastPrice(); // true: it takes more room than the one before

private:
    CXTPReportRecordItem& GetTick() const { return *GetItem(m_page.FindColumn(OrderField::Tick)); }
    std::unique_ptr<CXTPReportRecordItem> MakeCell(OrderField field) const;
    void ShowCell(CXTPReportRecordItem& cell, OrderField field);
    CString GetText(OrderField field) const;
    bool IsEditable(OrderField field) const;
    void ShowOutcome();
    void MarkMissedPrice();

    const MultiOrderPage& m_page;
    PooledKey m_key, m_secondKey;
};
