#pragma once

#include "pages/pane/ToolPaneBase.h"
#include "panes/bidask/BidAskPlot.h"
#include "ui/ZuvaroTabCtrl.h"

class CBidAskPaneWnd;
class CColorSet;

// A tab for each statistic that the user chose.
class CBidAskTabCtrl : public CZuvaroTabCtrl {
public:
    DECLARE_DYNCREATE(CBidAskTabCtrl)

    void BuildTabs(const CBidAskModeData& settings); // and selects that of the chart
};

// The chart of a bid/ask pane: a statistic over the trading day, with a line for bids, offers and trades. The inspector
// works on it; a "bar" is a row of the pane.
class CBidAskChart : public CToolPaneBase {
public:
    DECLARE_DYNCREATE(CBidAskChart)

    void OnReloaded(); // other rows, another statistic or other settings
    void OnRowsChanged(); // the newest ones
    void OnLooksChanged(); // font or colors
    void PrintTo(CDC& dc);

    // ---- CToolPaneBase. Of a point, Open, High and Low are the values of bids, offers and trades.
    void OnPointInspected(int area, const LogicPoint* point) override;
    bool SupportsInspector() const override { return true; }
    CFontSize GetToolFontSize() const override;
    UINT GetToolPaneKind() const override { return PaneKindTickChart; }
    int GetAreaCount() const override { return BidAskPlot::AreaCount; }
    std::optional<AreaInfo> GetAreaInfo(int area) const override;
    CString GetToolKey(int area) const override { return area == BidAskPlot::Opening ? "FIRST" : "1"; }
    int GetDefaultArea() const override { return BidAskPlot::Main; }
    BarSpan GetShownBars() const override;
    std::optional<LogicPoint> GetBar(int bar) const override;
    std::optional<int> FindBar(int date, int time) const override;
    int BarToX(int bar) const override;
    int XToBar(int x) const override;
    int ValueToY(int area, double value) const override { return m_plot.ValueToY(area, value); }
    double YToValue(int area, int y) const override { return m_plot.YToValue(area, y); }
    CString FormatAxisValue(int area, double value) const override;
    CString FormatBarTime(const LogicPoint& point) const override;
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;

private:
    enum { RotationTimer = 10, TabsId = 9120 };

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override { DeleteSelf(); }
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnTabSelected();
    void OnTabRotation();

    CBidAskPaneWnd* GetPane() const;
    const CBidAskModeData* GetSettings() const;
    std::span<const BidAskRow> GetRows() const;
    int GetTabsHeight() const;
    void Recompute();
    CRect GetNewestStrip() const;
    CString FormatValue(double value) const;
    bool CountsWholes() const;
    void DrawChart(CDC& dc) const;
    void DrawGrid(CDC& dc, const CColorSet& colors, CFontRef& font) const;
    void DrawLine(CDC& dc, int side, COLORREF color) const;

    CBidAskTabCtrl m_tabs;
    BidAskPlot m_plot;

    DECLARE_MESSAGE_MAP()
};
