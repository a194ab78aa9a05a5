#include "trade/login/LoginDialogs.h"

#include "libs/qoCommon/Common.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "trade/login/LoginDlg.h"
#include "trade/login/PswDlg.h"

namespace {

CWnd* GetActiveFrameWnd()
{
    auto* frame = GetFrameMgr() ? GetFrameMgr()->GetActiveMainFrame() : nullptr;
    return frame ? frame->GetWnd() : nullptr;
}

int RunModal(CDialog& dialog)
{
    return GetFrameMgr() ? GetFrameMgr()->RunModal(&dialog) : qoDoModal(&dialog);
}

}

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
    CLoginDlg dialog(GetActiveFrameWnd());
    dialog.SetUserID(userId);
    dialog.SetPassword(password);
    m_serverLogin = &dialog;
    RunModal(dialog);
    m_serverLogin = nullptr;
    return dialog.GetResult();
}

int CLoginDialogs::RunChangePassword(const CString& account, bool isFirstLogin, CString& password)
{
    CPswDlg dialog(account, isFirstLogin, GetActiveFrameWnd());
    dialog.SetCurrentPassword(GetLoginSetting()->Password());
    int result = RunModal(dialog);
    if (result == IDOK)
        password = dialog.GetNewPassword();
    return result;
}
