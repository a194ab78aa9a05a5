#include "ui/ProgressDlg.h"

#include "platform/dlg/ddx.h"

namespace {

constexpr UINT DialogId = 358, LabelId = 1151, BarId = 1295;

}

CProgressDlg::CProgressDlg(CWnd* parent)
    : CDialog(DialogId, parent)
    , m_owner(parent)
{
}

void CProgressDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, BarId, m_bar);
}

BOOL CProgressDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_bar.SetRange(0, 100);
    ShowProgress();
    return TRUE;
}

void CProgressDlg::SetProgress(int count)
{
    m_count = count;
    if (!GetSafeHwnd() || total <= 0)
        return;
    ShowProgress();
    if (count < total)
        return;
    if (m_owner)
        m_owner->SendMessage(WM_PROGRESS_END, ProgressDone);
    EndIf(true);
}

void CProgressDlg::ShowProgress()
{
    auto percent = total > 0 ? static_cast<int>(std::clamp(m_count, 0, total) * 100LL / total) : 0;
    m_bar.SetPos(percent);
    CString label;
    GetDlgItemText(LabelId, label);
    SetDlgItemText(LabelId, label.SpanExcluding(":") + FormatText(": %d%%", percent));
}

void CProgressDlg::EndIf(bool isDone)
{
    if (isDone && GetSafeHwnd())
        EndDialog(IDOK);
}

void CProgressDlg::OnCancel()
{
    if (m_owner)
        m_owner->SendMessage(WM_PROGRESS_END, ProgressCancelled);
    CDialog::OnCancel();
}
