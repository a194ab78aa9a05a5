/*
 * Shows the line-break chart in a window of the K-line pane by passing geometry, drawing and view
 * moves on to m_chart, which holds the bars, the boxes and the view. A change of settings leads
 * straight to a new layout, while new data, zooming and inspection have handlers of their own.
 */
#pragma once

#include "charts/engine/ForwardedGeometry.h"
#include "charts/kchart/TABaseWnd.h"
#include "charts/special/linebreak/TATLBObj.h"

// The line-break chart of the K-line pane. It has no sub charts.
class CTLBChartWnd : public ForwardedGeometry<CTABaseWnd> {
public:
    DECLARE_DYNCREATE(CTLBChartWnd)

    const CTATLBObj& GetChart() const { return m_chart; }

    void RefreshAll() override;
    void ReleaseData() override { m_chart.LoadBars(nullptr, 0); }
    void OnDataNotify(const DataNotify& notify) override;
    void ReloadKeepView() override;
    void OnModeDataChanged(const CKChartModeData&) override { RecalcLayout(); }
    void OnZoomCommand(UINT command) override;

    void OnPointInspected(int area, const LogicPoint* point) override;

private:
    const IChartGeometry& GetGeometry() const override { return m_chart; }
    void DrawChart(CDC& dc, const CRect& clip) override { m_chart.Draw(dc, clip, *this); }
    void FillInfoHeader(TAInfoLine::Content& content) const override;
    int GetPageBars() const override { return m_chart.GetView().GetCapacity(); }
    void Arrange() override;
    void OnViewChanged() override;
    bool MoveView(int boxes) override { return m_chart.ScrollBy(boxes); }
    void LoadBackTo(int date) override { m_chart.LoadBackTo(date); }
    bool MoveViewTo(int box) override { return m_chart.ScrollToBar(box); }

    void ShowValues();

    // Held by value, so the references that GetChart and GetGeometry give out stay valid as long
    // as the window lives.
    CTATLBObj m_chart;
};
