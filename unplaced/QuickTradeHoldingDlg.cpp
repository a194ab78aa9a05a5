/*
 * Shows one report view that fills the dialog. The account's kind picks the layout when the dialog
 * starts, and each later resize fits the view to the client area again.
 */
#include "unplaced/QuickTradeHoldingDlg.h"

BEGIN_MESSAGE_MAP(CQuickTradeHoldingDlg, CDialog)
ON_WM_SIZE()
END_MESSAGE_MAP()

namespace {

constexpr UINT HoldingTemplateId = 25189;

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
    // The view gets a pointer to the dialog's own copy of the account. That copy is declared
    // before m_view and so is destroyed after it.
    if (m_view
        && dynamic_cast<IReportView&>(*m_view).CreateView(this,
            { .place = { "holdings of " + CString(m_account.id), {} }, .layout = layout, .account = &m_account })) {
        FitView();
        // Shown without taking the activation.
        m_view->ShowWindow(SW_SHOWNA);
    }
    return TRUE;
}

void CQuickTradeHoldingDlg::FitView()
{
    CRect client;
    GetClientRect(client);
    // WM_SIZE can come before the view is made, and a view whose creation failed has no window to
    // move.
    if (m_view && m_view->m_hWnd)
        m_view->MoveWindow(client);
}

void CQuickTradeHoldingDlg::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    FitView();
}
