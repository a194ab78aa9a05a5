#pragma once

#include "libs/orders/forms/TradeBar.h"
#include "trade/views/ViewFooterBase.h"

class CQotReportCtrl;
class CXTPReportControl;

// A trade page to order from, and the base of those with lists of orders. It has an order bar of its own when its host
// has none.
class CViewTrade : public CViewStrategyBaseFooter {
public:
    DECLARE_DYNCREATE(CViewTrade)

    explicit CViewTrade(UINT templateId = 401, int barType = BarStock);

    virtual BOOL SetTradeBarOrder(const COrder* order); // FALSE without a bar
    CTradeBar& GetOwnBar() { return m_bar; }

    void DoPropExchange(CXTPPropExchange* exchange) override;
    void EnableDeal(const char* tsid, BOOL enable) override;

    // An order that has an account keeps it. Others are for the client of the window; if it has none, the user is told.
    bool FillAccount(COrder& order) { return FillAccount(order, this, GetPlace()); }
    static bool FillAccount(COrder& order, CWnd* asker, const TradePlace& place);
    static void PrepareOrder(COrder& order); // trade date, market data
    // Fills and prepares it; one that breaks a rule passes only when the user says so.
    bool CheckOrder(COrder& order) { return CheckOrder(order, this, GetPlace()); }
    static bool CheckOrder(COrder& order, CWnd* asker, const TradePlace& place);
    int SendOrder(COrder& order); // which gets the outcome. Non-zero: it has reached the broker
    // Whether so many more fit into the list; else the user is told.
    bool CheckOrderCount(CXTPReportControl& grid, int added = 1);
    // The row whose order has that key in its bucket. The record gives back what it holds.
    static bool RemoveOrderRecord(CQotReportCtrl& grid, const CString& orderKey); // false: an empty key

protected:
    void ShowReportOf(const COrder& order);
    virtual bool HasOrderBar() const { return true; } // of its own or its host's
    void LayOut(CRect area) override;

    int OnCreate(CREATESTRUCT* create);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    DECLARE_MESSAGE_MAP()

private:
    CTradeBar m_bar;
    int m_barType;
};

class CViewTradeFutOpt : public CViewTrade {
public:
    DECLARE_DYNCREATE(CViewTradeFutOpt)

    explicit CViewTradeFutOpt(UINT templateId = 401)
        : CViewTrade(templateId, BarFutures)
    {
    }
};
