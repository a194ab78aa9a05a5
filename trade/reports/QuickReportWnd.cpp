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

BEGIN_MESSAGE_MAP(CQuickTradeHoldingDlg, CDialog)
ON_WM_SIZE()
END_MESSAGE_MAP()

namespace {

constexpr UINT HoldingTemplateId = 25189;

}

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

CQuickTradeHoldingDlg::CQuickTradeHoldingDlg(const AccInfo& account, CWnd* parent)
    : CDialog(HoldingTemplateId, parent)
    , m_account(account)
{
}

BOOL CQuickTradeHoldingDlg::Create(CWnd* parent)
{
    return CDialog::Create(HoldingTemplateId, parent);
}

BOOL CQuickTradeHoldingDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    auto layout = m_account.kind == GX_ACCOUNT_FUTOPT ? LayoutPositions : LayoutStockHoldings;
    m_view = MakeReportView(layout);
    if (m_view
        && dynamic_cast<IReportView&>(*m_view).CreateView(this,
            { .place = { "holdings of " + CString(m_account.id), {} }, .layout = layout, .account = &m_account })) {
        FitView();
        m_view->ShowWindow(SW_SHOWNA);
    }
    return TRUE;
}

void CQuickTradeHoldingDlg::FitView()
{
    CRect client;
    GetClientRect(client);
    if (m_view && m_view->m_hWnd)
        m_view->MoveWindow(client);
}

void CQuickTradeHoldingDlg::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    FitView();
}
