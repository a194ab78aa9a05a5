/*
 * Hosts a report pane as a child that fills the client area, and passes colour changes and requery
 * messages on to it, returning the pane's own answer. The pane is created within the window's own
 * creation, so if it fails, the window fails too.
 */
#include "trade/reports/QuickReportWnd.h"

#include "shell/IMainFrame.h"
#include "shell/Messages.h"

IMPLEMENT_DYNAMIC(CQuickReportWnd, CWnd)

BEGIN_MESSAGE_MAP(CQuickReportWnd, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_TRADE_REQUERY, OnRequery)
END_MESSAGE_MAP()

CColorSet* CQuickReportWnd::GetOwnColorSet()
{
    auto* first = GetMainFrameOf(nullptr);
    return first ? first->GetColorSet() : nullptr;
}

int CQuickReportWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1 || !m_pane.Create(this, m_place))
        return -1;
    CRect client;
    GetClientRect(client);
    m_pane.MoveWindow(client);
    m_pane.ShowWindow(SW_SHOWNA);
    return 0;
}

void CQuickReportWnd::OnSize(UINT, int width, int height)
{
    // Minimizing reports a size of 0 by 0; the pane then keeps its last size. The handle check
    // covers sizes that arrive before the pane exists.
    if (m_pane.m_hWnd && width && height)
        m_pane.MoveWindow(0, 0, width, height);
}

LRESULT CQuickReportWnd::OnColorsChanged(WPARAM wParam, LPARAM lParam)
{
    return m_pane.SendMessage(WM_PANE_COLORSCHANGED, wParam, lParam);
}

LRESULT CQuickReportWnd::OnRequery(WPARAM wParam, LPARAM lParam)
{
    return m_pane.SendMessage(WM_TRADE_REQUERY, wParam, lParam);
}
