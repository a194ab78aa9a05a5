/*
 * Shows the bars of one fixed symbol in a child window and leaves layout, drawing and quotes to a
 * SmallKChart. The window registers for quote notices when it is created and passes them on until
 * it is destroyed.
 */
#include "trade/strategy/StrategyKChart.h"

#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"

IMPLEMENT_DYNCREATE(CStrategyKChartModeData, CModeData)
IMPLEMENT_DYNCREATE(CStrategyKChart, CToolPaneBase)

BEGIN_MESSAGE_MAP(CStrategyKChart, CToolPaneBase)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_COMMAND(SmallKChart::FrequencyButtonId, OnFreqButton)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
END_MESSAGE_MAP()

BOOL CStrategyKChart::Create(CWnd* parent, UINT id)
{
    return CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, id);
}

int CStrategyKChart::OnCreate(CREATESTRUCT* create)
{
    if (CToolPaneBase::OnCreate(create) == -1)
        return -1;
    // Must precede Reload, which hands this symbol to the chart.
    m_symbol = PooledKey("TSE.TW");
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    Reload();
    return 0;
}

void CStrategyKChart::OnDestroy()
{
    // Done while the handle is still valid, so that no notice goes to a dead window.
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    CToolPaneBase::OnDestroy();
}

void CStrategyKChart::Reload()
{
    m_chart.Show(m_symbol.Get(), m_settings, m_settings.Freq, m_settings.LineWidth);
}

void CStrategyKChart::OnSize(UINT type, int width, int height)
{
    // A minimised or empty window has no room to lay out, so the last layout stays.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0)
        m_chart.Layout();
}

void CStrategyKChart::OnPaint()
{
    CPaintDC dc(this);
    m_chart.Draw(dc, dc.m_ps.rcPaint);
}

LRESULT CStrategyKChart::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    m_chart.OnDataNotify(DataNotify::FromMessage(kind, payload));
    return 0;
}

void CStrategyKChart::OnFreqButton()
{
    auto frequency = m_chart.ChooseFrequency();
    if (!frequency)
        return;
    // The exchange stores the new frequency and returns the old one: choosing 8 while 8 is shown
    // loads nothing. The focus still goes back to the parent, though not after a cancelled choice.
    if (std::exchange(m_settings.Freq, *frequency) != *frequency)
        Reload();
    GetParent()->SetFocus();
}
