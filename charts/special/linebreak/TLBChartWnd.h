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
    void RecalcLayout() override;
    bool ScrollBars(int boxes) override;
    void OnZoomCommand(UINT command) override;

    bool ScrollToBar(int box) override;
    void OnPointInspected(int area, const LogicPoint* point) override;

private:
    const IChartGeometry& GetGeometry() const override { return m_chart; }
    void DrawChart(CDC& dc, const CRect& clip) override { m_chart.Draw(dc, clip, *this); }
    void FillInfoHeader(TAInfoLine::Content& content) const override;
    int GetPageBars() const override { return m_chart.GetView().GetCapacity(); }

    void Arrange();
    void OnViewChanged();
    void ShowValues();

    CTATLBObj m_chart;
};
