/*
 * Joins three parts in one control bar: a copy of the settings, a grid that draws the reports and
 * a subscription that brings them in. The grid works back through the private IFillReportOwner
 * base, which gives it the settings for its fonts and takes the item whose customer is wanted.
 */
#pragma once

#include "platform/doc/bars.h"
#include "trade/customers/FillSubscription.h"
#include "trade/customers/MatchReportBarData.h"
#include "trade/customers/ReportGrid.h"

// The newest orders and fills of the followed customers, at the bottom of a main frame.
class CMatchReportBar : public CControlBar, private IFillReportOwner {
public:
    DECLARE_DYNAMIC(CMatchReportBar)

    ~CMatchReportBar() override { DestroyWindow(); }

    bool CreateBar(CFrameWnd& frame); // hidden
    void ApplySettings(const CMatchReportBarData& settings);

    CSize CalcDynamicLayout(int length, DWORD mode) override;
    void OnUpdateCmdUI(CFrameWnd*, BOOL) override { }

private:
    // Never null here, unlike in the pane, so the grid always has settings to take its fonts from.
    const CModeData* GetFillSettings() const override { return &m_settings; }
    void QueryAccount(const CMatchReportShowItem& item) override;
    void Follow();

    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    // Claims the erase, so that Windows doesn't clear the background before OnPaint and make the
    // bar flicker.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnContextMenu(CWnd* window, CPoint screen);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    LRESULT OnDataNotify(WPARAM kind, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnTradeMessage(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    CMatchReportBarData m_settings;
    // Declared after m_settings and so destroyed before it, since the grid reads the settings
    // through the bar.
    CMatchReportGrid m_grid { *this };
    FillSubscription m_subscription;
};
