/*
 * Feeds a small chart of daily bars and a chart of the day's prices as a line. The first passes
 * symbol and settings to its chart in Reload and later only draws what the chart holds; the second
 * changes just the options that its base class asks for.
 */
#include "panes/tick/quotes/PaneCharts.h"

#include "libs/quotes/Frequency.h"
#include "panes/tick/quotes/QuoteSheetWnd.h"
#include "panes/tick/TickModeData.h"

IMPLEMENT_DYNCREATE(CPaneKWnd, CTickChildWnd)
IMPLEMENT_DYNCREATE(CPaneChartWnd, CTickChartWnd)

BEGIN_MESSAGE_MAP(CPaneKWnd, CTickChildWnd)
ON_WM_SIZE()
END_MESSAGE_MAP()

void CPaneKWnd::Reload()
{
    // A hidden child passes no symbol. Without mode data the chart keeps what it had.
    if (auto* settings = GetModeData())
        m_chart.Show(IsChildShown() ? GetStockKey() : nullptr, *settings, FreqDay, settings->GetLineWidth());
}

void CPaneKWnd::OnDraw(CDC* dc)
{
    auto* key = GetStockKey();
    if (!key)
        return DrawBackground(dc);
    SlowStep step(*key, "[%s]PaneKWnd OnDraw over elapse([%d]millisecs)!");
    CRect clip;
    dc->GetClipBox(&clip);
    m_chart.Draw(*dc, clip);
}

TickChartOptions CPaneChartWnd::GetChartOptions(CTickModeData& settings, CStockKey& key) const
{
    auto options = TickChartOptions::ReadPricesOnly(settings, key);
    options.family = ChartFamily::Module;
    options.shape = PriceLine::Closes;
    options.showsDirection = settings.GetLineColor() == CTickModeData::LineByDirection;
    options.hasTickAxis = options.prefersSeconds = false;
    return options;
}
