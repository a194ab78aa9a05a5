#pragma once

#include "panes/tick/chart/BenchMarkPanel.h"
#include "panes/tick/chart/LiveChart.h"
#include "panes/tick/TickChildWnd.h"

// The tab "大盤": quote and chart of the first symbol of the page's benchmark list, or of the exchange's index.
class CBenchMarkWnd : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(CBenchMarkWnd)

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override { RefreshChartSettings(); }
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override;
    void OnFontChange() override { RefreshChartSettings(); }
    void OnColorChange() override { RefreshChartSettings(); }
    void OnModeDataChanged() override { RefreshChartSettings(); }
    void OnDraw(CDC* dc) override;
    bool IsMouseOver() const override;

    const DayChart* GetChart() const { return m_chart.Get(); } // null while hidden

protected:
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnMouseLeave(WPARAM, LPARAM);
    LRESULT OnChartLoaded(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    std::optional<TickChartOptions> ReadOptions() const;
    void RefreshChartSettings(); // keeps the chart while it would be the same
    void ResetChart();
    void UpdatePanel();
    bool IsOnTitle(CPoint point) const { return m_panel && m_panel->GetTitleRect().PtInRect(point); }
    void SetTitleHot(bool isHot);

    LiveChart m_chart { *this };
    std::optional<BenchMarkPanel> m_panel; // reads the chart's key
    bool m_isActive = false;
    bool m_isTitleHot = false;
};
