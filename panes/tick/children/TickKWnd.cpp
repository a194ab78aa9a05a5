/*
 * Keeps a SmallKChart in step with the page: symbol, visibility, font and settings changes all end
 * in ReloadChart, which hands the chart the page's key, frequency and line width. The frequency
 * button stores the user's choice in the page's settings first and then takes the same path.
 * Painting and printing share DrawContent, and differ in that the screen adds the cross hair and
 * the printout the button.
 */
#include "panes/tick/children/TickKWnd.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/TickModeData.h"

IMPLEMENT_DYNCREATE(CTickKWnd, CToolChild)

BEGIN_MESSAGE_MAP(CTickKWnd, CToolChild)
ON_WM_SIZE()
ON_COMMAND(SmallKChart::FrequencyButtonId, OnFreqButton)
END_MESSAGE_MAP()

void CTickKWnd::ReloadChart()
{
    if (auto* settings = GetModeData()) {
        // While the tab is hidden the chart gets null in place of the page's key; OnShowChild
        // comes back here to hand over the real one.
        m_chart.Show(
            IsChildShown() ? GetStockKey() : nullptr, *settings, settings->GetFreqType(), settings->GetLineWidth());
    }
}

void CTickKWnd::OnReload()
{
    CancelToolOperation();
    ReloadChart();
    ForwardedGeometry::OnReload();
}

void CTickKWnd::DrawContent(CDC& dc)
{
    if (!GetStockKey())
        return DrawBackground(&dc);
    CRect clip;
    dc.GetClipBox(&clip);
    m_chart.Draw(dc, clip);
}

void CTickKWnd::OnDraw(CDC* dc)
{
    DrawContent(*dc);
    DrawCrossHair(*dc);
}

void CTickKWnd::Print(CDC* dc, int scale)
{
    DrawContent(*dc);
    m_chart.PrintButton(*dc, scale);
}

// Who gets the symbol only after its close has the bars of earlier days.
bool CTickKWnd::CanUseTool(int tool) const
{
    return m_chart.CanShowData() && CTickChildWnd::CanUseTool(tool);
}

void CTickKWnd::OnFreqButton()
{
    auto frequency = m_chart.ChooseFrequency();
    auto* settings = frequency ? GetModeData() : nullptr;
    // Reached both when no frequency was chosen and when the page has no settings; nothing is
    // stored then and the focus stays where it is.
    if (!settings)
        return;
    if (*frequency != settings->GetFreqType()) {
        settings->SetFreqType(*frequency);
        NotifyPageChanged();
        ReloadChart();
    }
    if (auto* pane = GetTickPane())
        pane->SetFocus();
}
