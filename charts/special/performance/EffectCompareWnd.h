/*
 * Shows a comparison, which it only refers to, in a child window that other tools can query as
 * chart geometry. The columns of the comparison's lines serve as bars and a single percent axis
 * converts between values and pixels. The private drawing methods are const, so they work from a
 * layout that has been settled beforehand and can't alter it.
 */
#pragma once

#include "charts/special/performance/Comparison.h"
#include "charts/special/performance/PerformanceAxes.h"
#include "charts/special/performance/PerformanceLegend.h"
#include "libs/controls/ToolTip.h"
#include "pages/pane/ToolPaneBase.h"
#include "ui/AlertMarks.h"

// The chart of a performance pane: a line of percentages for each symbol, all on one scale. The inspector works on it;
// figures, which belong to one symbol's prices, don't.
class CEffectCompareWnd : public CToolPaneBase {
public:
    DECLARE_DYNAMIC(CEffectCompareWnd)

    explicit CEffectCompareWnd(const Comparison& data)
        : m_data(data)
    {
    }

    void OnReloaded(); // lines or settings are others
    void OnDataChanged(); // the newest values
    void OnQuoteChanged(); // prices alone
    void DrawTo(CDC& dc); // all of it, for paper and pictures

    void OnPointInspected(int area, const LogicPoint* point) override;

    // ---- IChartGeometry. Values are percentages, those of a point the main symbol's.
    UINT GetToolPaneKind() const override { return PaneKindTickChart; }
    int GetAreaCount() const override { return 1; }
    std::optional<AreaInfo> GetAreaInfo(int area) const override;
    // With no columns this is { 0, -1 }, an end before its start, so a loop over the span runs
    // zero times.
    BarSpan GetShownBars() const override { return { 0, m_data.GetLines().GetCount() - 1 }; }
    std::optional<LogicPoint> GetBar(int bar) const override;
    // The time is ignored: two times of one date find the same column.
    std::optional<int> FindBar(int date, int time) const override { return m_data.GetLines().FindColumn(date); }
    int BarToX(int bar) const override;
    int XToBar(int x) const override;
    int GetBarWidth() const override;
    // The area is ignored since there is only one. This and YToValue use the same scale object, so
    // both directions follow a change of it together.
    int ValueToY(int area, double value) const override { return m_axis.scale.ToY(value); }
    double YToValue(int area, int y) const override { return m_axis.scale.ToValue(y); }
    CString FormatAxisValue(int area, double value) const override { return FormatPercent(value, true); }
    CString FormatBarTime(const LogicPoint& point) const override;
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;
    bool SupportsInspector() const override { return true; }

private:
    using Line = PerformanceLines::Line;

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    // Claiming that the background is erased avoids flicker, but OnPaint then has to cover the
    // whole client area itself.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { m_alerts.OnMouseLeave(); }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);

    const CEffectModeData* GetModeData() const;
    ChartLook GetLook() const;
    COLORREF GetLineColor(size_t place) const;
    void RecalcLayout();
    void LayOutLegend(const ChartLook& look);
    std::vector<PerformanceLegend::Entry> MakeLegend(const ChartLook& look) const;
    std::vector<int> GetAxisDates() const;
    void DrawChart(CDC& dc, const ChartLook& look) const;
    void DrawGrid(CDC& dc, const ChartLook& look) const;
    void DrawLine(CDC& dc, size_t place, int width) const;
    void AddInspectItems(size_t place, int column, std::vector<CInspectItem>& items) const;

    // A reference, so the comparison must outlive the window.
    const Comparison& m_data;
    PerformanceLegend m_legend;
    PercentAxis m_axis;
    std::vector<TimeLabel> m_dateLabels;
    CRect m_plot;
    CRect m_valueAxis;
    CRect m_dateAxis;
    int m_columnCount = 0;
    CQOToolTip m_toolTip;
    // Must stay below m_toolTip, to which it is bound: members are built in order of declaration
    // and destroyed in reverse.
    AlertMarks m_alerts { *this, m_toolTip };

    DECLARE_MESSAGE_MAP()
};
