#include "trade/login/LoginDialogs.h"

#include "libs/qoCommon/Common.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "trade/login/LoginDlg.h"
#include "trade/login/LoginTrade2Dlg.h"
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
    if (!m_login || !m_login->GetSafeHwnd())
        return false;
    if (toFront)
        m_login->SetForegroundWindow();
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
    RunLogin(dialog);
    return dialog.GetResult();
}

int CLoginDialogs::RunTradeLogin(int index, ITSConfig* config)
{
    CLoginTrade2Dlg dialog(GetActiveFrameWnd());
    dialog.SetTradeService(index, config);
    return RunLogin(dialog);
}

int CLoginDialogs::RunLogin(CDialog& dialog)
{
    m_login = &dialog;
    int result = RunModal(dialog);
    m_login = nullptr;
    return result;
}

CString TakeRefreshResult(bool isDone)
{
    constexpr UINT DoneText = 37085, CancelledText = 37087, SystemSettingsText = 37088;
    if (isDone)
        GetLoginSetting()->IsRefreshedInSession = true;
    GetMgrQos()->SetAppInitState(isDone ? InitRefreshed : InitCancelled);
    GetMgrRw()->ConnectAfterLogin();
    return GetString(SystemSettingsText) + GetString(isDone ? DoneText : CancelledText);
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
