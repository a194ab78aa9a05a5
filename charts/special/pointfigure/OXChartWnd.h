/*
 * Joins a COXChart to the pane's window framework. Questions about geometry are answered by
 * m_chart, which GetGeometry hands out, while the overridden commands and notifications change
 * that chart and then refresh what depends on it.
 */
#pragma once

#include "charts/engine/ForwardedGeometry.h"
#include "charts/kchart/TABaseWnd.h"
#include "charts/special/pointfigure/OXChart.h"

struct Plot;

// The point-and-figure chart of a K-line pane.
class COXChartWnd : public ForwardedGeometry<CTABaseWnd> {
public:
    DECLARE_DYNCREATE(COXChartWnd)

    const COXChart& GetChart() const { return m_chart; }

    void RefreshAll() override;
    void ReloadKeepView() override;
    // A null key makes Load clear the series, and the frequency and parameters are then not used.
    void ReleaseData() override { m_chart.Load(nullptr, 0, {}); }
    void OnDataNotify(const DataNotify& notify) override;
    void OnModeDataChanged(const CKChartModeData& old) override;
    void OnScroll(int code, int position) override;
    void OnVScroll(int code, int position) override;
    bool HasVerticalScrollBar() const override { return true; }
    void OnZoomCommand(UINT command) override;

    std::optional<LogicPoint> PixelToLogic(int area, CPoint point) const override
    {
        return m_chart.PixelToLogic(area, point);
    }
    std::optional<LogicPoint> SnapPoint(int area, const LogicPoint& from, int columns, int rows) override;
    void OnPointInspected(int area, const LogicPoint* point) override;

private:
    // Steps of paging in columns and rows; they are fixed and do not grow with the window.
    static constexpr int PageColumns = 4, PageRows = 4;

    const IChartGeometry& GetGeometry() const override { return m_chart; }
    void DrawChart(CDC& dc, const CRect& clip) override;
    void FillInfoHeader(TAInfoLine::Content& content) const override;
    int GetPageBars() const override { return PageColumns + 1; }
    void Arrange() override;
    void OnViewChanged() override;
    void LoadBackTo(int date) override { m_chart.LoadBackTo(date); }
    // The sum may be negative: from first column 2, a move by -5 gives -3, for which ScrollTo
    // loads older columns if there are some.
    bool MoveView(int columns) override { return m_chart.ScrollTo(m_chart.GetView().GetFirst() + columns); }
    bool MoveViewTo(int column) override;

    bool HasWholePrices() const;
    void ShowValues();
    void DrawColumns(const Plot& plot) const;
    void DrawPendingRange(const Plot& plot) const;

    COXChart m_chart;
};
