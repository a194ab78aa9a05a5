/*
 * Wraps a SmallKChart as a tab child that drawing tools can work on. Events that change what is
 * shown reload the chart, while quotes go straight to it. The geometry that the base class
 * forwards is the chart's own, so tools and bars share one set of coordinates.
 */
#pragma once

#include "charts/engine/ForwardedGeometry.h"
#include "charts/engine/SmallKChart.h"
#include "panes/tick/chart/ToolChild.h"

// The tab "K線圖": the newest bars of the page's symbol, on a frequency that the user chooses.
class CTickKWnd : public ForwardedGeometry<CToolChild> {
public:
    DECLARE_DYNCREATE(CTickKWnd)

    CTickKWnd()
        : CTickKWnd(SmallKChart::Features())
    {
    }

    void OnShowChild(bool isShown) override { ReloadChart(); }
    void OnSymbolChange() override { ReloadChart(); }
    void OnReload() override;
    void OnFontChange() override { ReloadChart(); }
    void OnModeDataChanged() override { ReloadChart(); }
    // Colors change neither the symbol nor the settings, so a new layout is enough and ReloadChart
    // is not needed.
    void OnColorChange() override { m_chart.Layout(); }
    void OnRwDataNotify(const DataNotify& notify, bool) override { m_chart.OnDataNotify(notify); }
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;

    UINT GetToolPaneKind() const override { return CToolChild::GetToolPaneKind(); } // it takes no figures
    bool CanUseTool(int tool = CurrentTool) const override;

protected:
    // Lets a derived class choose the chart's features; the public constructor delegates here with
    // the default set.
    explicit CTickKWnd(SmallKChart::Features features)
        : m_chart(*this, features)
    {
    }

    const IChartGeometry& GetGeometry() const override { return m_chart.GetChart(); }

private:
    void ReloadChart();
    void DrawContent(CDC& dc);
    void OnSize(UINT, int, int) { m_chart.Layout(); }
    void OnFreqButton();

    SmallKChart m_chart;

    DECLARE_MESSAGE_MAP()
};
