/*
 * Couples a pane window with the small chart inside it. The pane holds symbol and settings and
 * passes them to the chart, whose geometry it offers to its base class as its own.
 */
#pragma once

#include "charts/engine/ForwardedGeometry.h"
#include "charts/engine/SmallKChart.h"
#include "libs/orders/StockMgr2.h"
#include "pages/settings/ModeData.h"

// GetFreqType reports the current Freq, so it follows the user's choice at once.
class CStrategyKChartModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CStrategyKChartModeData)

    int GetFreqType() const override { return Freq; }

    int LineWidth = 1;
    int Freq = 8; // daily
};

// The bars of the index beside the strategy pages. The user chooses their frequency, which isn't stored.
class CStrategyKChart : public ForwardedGeometry<CToolPaneBase> {
public:
    DECLARE_DYNCREATE(CStrategyKChart)

    BOOL Create(CWnd* parent, UINT id = 348);

    // The answer is the same whatever the tool, so the pane accepts none.
    bool CanUseTool(int tool = CurrentTool) const override { return false; }

protected:
    const IChartGeometry& GetGeometry() const override { return m_chart.GetChart(); }

private:
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    void OnFreqButton();
    LRESULT OnQuoteNotice(WPARAM kind, LPARAM payload);
    void Reload();

    // Bound to the pane before the pane has a window; nothing is shown in it until OnCreate.
    SmallKChart m_chart { *this, { .offersTicks = true } };
    CStrategyKChartModeData m_settings;
    // Set in OnCreate.
    PooledKey m_symbol;

    DECLARE_MESSAGE_MAP()
};
