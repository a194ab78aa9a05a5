#pragma once

#include "shell/AppValues.h"
#include "trade/reports/QuickReportPane.h"

// Orders or fills outside a page: in a tab of the mini trade window or of the trade view.
class CQuickReportWnd : public CWnd, public IColorSetOwner {
public:
    DECLARE_DYNAMIC(CQuickReportWnd)

    explicit CQuickReportWnd(const TradePlace& place)
        : m_place(place)
    {
    }
    ~CQuickReportWnd() override { DestroyWindow(); }

    void SetLayout(ReportLayout layout) { m_pane.SetLayout(layout); } // before or after Create
    void RefreshConnection() { m_pane.RefreshAfterTradeLogin(); }
    CQuickReportPane& GetPane() { return m_pane; }
    CColorSet* GetOwnColorSet() override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    LRESULT OnColorsChanged(WPARAM wParam, LPARAM lParam);
    LRESULT OnRequery(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    TradePlace m_place;
    CQuickReportPane m_pane;
};
