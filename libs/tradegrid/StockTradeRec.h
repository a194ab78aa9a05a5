#pragma once

#include "libs/orders/Order.h"
#include "platform/toolkit/report/Record.h"

// A row of a trade grid: an order, a fill, a holding or a position. It appends one cell for each column.
class CStockTradeRec : public CXTPReportRecord {
public:
    DECLARE_DYNCREATE(CStockTradeRec)

    void SetOrder(std::unique_ptr<COrder> order);
    void SetOrder(COrder* order); // which stays another's, as that of a second leg stays its parent row's
    COrder* GetOrder() const { return m_order; }
    static COrder* OrderOf(const CXTPReportRecord* record); // null for any other record

    // A row that is new.
    void SetSignal(bool on) { m_isSignal = on; }

    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;

    static CString GetFormat(int decimals);
    static COLORREF GetSideColor(int side);
    static void SetBSTextColor(CXTPReportRecordItem* cell, const COrder& order, int leg = 0);

protected:
    // Dark text on the tint of the row's side, whatever the grid's colors are.
    void DoGetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics);
    // In the grid's colors.
    void DoGetItemMetrics2(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics);
    virtual COLORREF BuySellMode(); // CLR_NONE: it has no side
    virtual COLORREF EvenOddMode(const CXTPReportRow* row);

private:
    void ShowSignal(XTP_REPORTRECORDITEM_METRICS& metrics) const;

    std::unique_ptr<COrder> m_ownOrder;
    COrder* m_order = nullptr;
    bool m_isSignal = false;
};
