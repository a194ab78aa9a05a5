#pragma once

#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "trade/mini/MiniTradeMainTab.h"
#include "trade/reports/ReportView.h"

// The order forms as the content of a trade query pane, which hears what the user does with them.
class CMiniTradeDlgReport : public CXTResizeDialog, public IReportView {
public:
    DECLARE_DYNCREATE(CMiniTradeDlgReport)

    CMiniTradeDlgReport();
    ~CMiniTradeDlgReport() override;

    // IReportView
    BOOL CreateView(CWnd* parent, const Setup& setup) override;
    void RefreshAfterTradeLogin() override;
    void SetOrder(const COrder& order, int priceRule) override;
    CTradeBarCtxInterface* GetShownForm() const override { return m_trade.GetShownForm(); }

    BOOL OnInitDialog() override;
    void OnOK() override { }
    void OnCancel() override { }

private:
    void SetSymbol(const CString& symbol);
    void TellPageChosen();

    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    DECLARE_MESSAGE_MAP()

    std::optional<TradePlace> m_place; // from CreateView on
    CMiniTradeMainTab m_trade;
};
