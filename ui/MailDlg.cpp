#include "ui/MailDlg.h"

BEGIN_MESSAGE_MAP(CMailDlg, CDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

BOOL CMailDlg::OnInitDialog()
{
    constexpr UINT_PTR CloseTimer = 1;
    CDialog::OnInitDialog();
    SetTimer(CloseTimer, 1, nullptr);
    return TRUE;
}
