/*
 * Declares two chart windows that leave most work to others. CPaneKWnd owns a SmallKChart and
 * answers nearly every event by running Reload again, while CPaneChartWnd inherits its chart and
 * overrides the options and the tool switch.
 */
#pragma once

#include "charts/engine/SmallKChart.h"
#include "panes/tick/chart/TickChartWnd.h"

// The two charts of the integrated information. Neither takes drawing tools.

// The newest daily bars.
class CPaneKWnd : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(CPaneKWnd)

    void OnShowChild(bool isShown) override { Reload(); }
    void OnSymbolChange() override { Reload(); }
    void OnReload() override { Reload(); }
    void OnFontChange() override { Reload(); }
    void OnModeDataChanged() override { Reload(); }
    // Colours and sizes need only a new layout; the symbol and settings given by the last Reload
    // still hold.
    void OnColorChange() override { m_chart.Layout(); }
    // Passed on whatever isForPaneSymbol says, so sorting out foreign notices is left to the
    // chart.
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override { m_chart.OnDataNotify(notify); }
    void OnDraw(CDC* dc) override;

    const CTAObj& GetChart() const { return m_chart.GetChart(); }

private:
    void Reload();
    void OnSize(UINT, int, int) { m_chart.Layout(); }

    SmallKChart m_chart { *this, { .hasVolume = false, .hasFrequencyButton = false, .hasEndOfDayNotice = false } };

    DECLARE_MESSAGE_MAP()
};

// The day's prices as a line.
class CPaneChartWnd : public CTickChartWnd {
public:
    DECLARE_DYNCREATE(CPaneChartWnd)

    bool IsToolEnabled() const override { return false; }

protected:
    TickChartOptions GetChartOptions(CTickModeData& settings, CStockKey& key) const override;
};
