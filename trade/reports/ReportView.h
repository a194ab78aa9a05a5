#pragma once

#include "libs/orders/AccountChoice.h"
#include "platform/afx.h"

class COrder;
class CTradeBarCtxInterface;

// What a trade query pane shows. The numbers are stored. Orders and fills have two styles for each market.
enum ReportLayout : int {
    LayoutStockOrders = 0,
    LayoutStockFills = 1,
    LayoutStockOrders2 = 2,
    LayoutStockHoldings = 3,
    LayoutPositions = 4,
    LayoutOverseasHoldings = 5,
    LayoutWebOrders = 6,
    LayoutWebFills = 7,
    LayoutOrderEntry = 8,
    LayoutOverseasOrders = 9,
    LayoutOverseasFills = 10,
    LayoutFutOptOrders = 11,
    LayoutFutOptFills = 12,
    LayoutAnyHoldings = 13,
    LayoutOverseasOrders2 = 14,
    LayoutFutOptOrders2 = 15,
    LayoutStockFills2 = 16,
    LayoutOverseasFills2 = 17,
    LayoutFutOptFills2 = 18,
    LayoutEquity = 19,
    ReportLayoutCount,
};

// The content of a trade query pane: a window class that is made by its name. Its host sizes and deletes it, activates
// the cell on a click, turns F5 into WM_PANE_RELOAD, and hands on that, WM_PANE_COLORSCHANGED, WM_TRADE_REQUERY and
// WM_TRADE_ACTION.
class IReportView {
public:
    struct Setup {
        TradePlace place;
        ReportLayout layout = LayoutStockOrders;
        int dealType = 0; // of order entry
        const AccInfo* account = nullptr; // this one alone, in the grid's own colors
        bool sumsFills = false;
        std::vector<int> tradeTypes = {}; // of securities, these alone; none: all
    };

    virtual ~IReportView() = default;

    virtual BOOL CreateView(CWnd* parent, const Setup& setup) = 0; // as a child
    virtual void RefreshAfterTradeLogin() = 0; // queries while a trade service is connected, else empties itself
    virtual void SetOrder(const COrder&, int /* a PriceRule */) { } // order entry is filled with it
    virtual CTradeBarCtxInterface* GetShownForm() const { return nullptr; } // of order entry
};

// An IReportView for that layout, not yet created; null when this program has none.
std::unique_ptr<CWnd> MakeReportView(ReportLayout layout);
