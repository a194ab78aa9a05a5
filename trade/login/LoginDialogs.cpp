#include "trade/login/LoginDialogs.h"

#include "libs/qoCommon/Common.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "trade/login/LoginDlg.h"

bool CLoginDialogs::IsLoginDialogOpen(bool toFront)
{
    if (!m_serverLogin || !m_serverLogin->GetSafeHwnd())
        return false;
    if (toFront)
        m_serverLogin->SetForegroundWindow();
    return true;
}

int CLoginDialogs::RunServerLogin(const CString& userId, const CString& password)
{
    constexpr int NotTried = -1;
    if (IsLoginDialogOpen(true))
        return NotTried;
    auto* frames = GetFrameMgr();
    auto* frame = frames ? frames->GetActiveMainFrame() : nullptr;
    CLoginDlg dialog(frame ? frame->GetWnd() : nullptr);
    dialog.SetUserID(userId);
    dialog.SetPassword(password);
    m_serverLogin = &dialog;
    if (frames)
        frames->RunModal(&dialog);
    else
        qoDoModal(&dialog);
    m_serverLogin = nullptr;
    return dialog.GetResult();
}
