#include "trade/login/LoginDialogs.h"

#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/web/WebRequest.h"
#include "platform/win/modal.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "trade/login/BusyDialogs.h"
#include "trade/login/KycWebDlg.h"
#include "trade/login/LoginAlertDlg.h"
#include "trade/login/LoginDlg.h"
#include "trade/login/LoginTrade2Dlg.h"
#include "trade/login/NoticeDialogs.h"
#include "trade/login/PswDlg.h"
#include "trade/login/ReloginDialogs.h"

namespace {

constexpr UINT UnsafeDeclarationText = 65153;

CWnd* GetActiveFrameWnd()
{
    auto* frame = GetFrameMgr() ? GetFrameMgr()->GetActiveMainFrame() : nullptr;
    return frame ? frame->GetWnd() : nullptr;
}

int RunModal(CDialog& dialog)
{
    return GetFrameMgr() ? GetFrameMgr()->RunModal(&dialog) : qoDoModal(&dialog);
}

// The dialog that asks for the next one, while it is open.
CWnd* GetOwner()
{
    bool hasDialog = !GetModalWindows().empty() && ::IsWindowVisible(GetModalWindows().back());
    return hasDialog ? CWnd::FromHandle(GetModalWindows().back()) : GetActiveFrameWnd();
}

}

CLoginDialogs::CLoginDialogs() = default;
CLoginDialogs::~CLoginDialogs() = default;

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

int CLoginDialogs::RunChangePassword(const CString& account, bool isFirstLogin)
{
    CPswDlg dialog(account, isFirstLogin, GetActiveFrameWnd());
    dialog.SetCurrentPassword(GetLoginSetting()->Password());
    return RunModal(dialog);
}

int CLoginDialogs::RunChangeTradePassword(int index, const CString& userId, bool isFirstLogin, CString& password)
{
    CPswDlg dialog(userId, isFirstLogin, GetOwner());
    dialog.SetTradeService(index);
    dialog.SetCurrentPassword(password);
    int result = RunModal(dialog);
    if (result == IDOK)
        password = dialog.GetNewPassword();
    return result;
}

int CLoginDialogs::RunChangePasswordForGood(int kind)
{
    CChangePswForGoodDlg dialog(GetOwner(), kind);
    return RunModal(dialog);
}

int CLoginDialogs::RunPassword(const CString& userId, CString& password)
{
    CPwdDlgUID dialog(userId, GetOwner());
    int result = RunModal(dialog);
    password = dialog.GetPassword();
    return result;
}

void CLoginDialogs::RunLoginIDUpdate(const CString& onlyUserId)
{
    CLoginIDUpdateDlg dialog(GetOwner());
    dialog.SetUIDFilter(onlyUserId);
    RunModal(dialog);
}

int CLoginDialogs::RunSignCheck(int index, const CString& onlyUserId)
{
    CCASignCheck dialog(GetOwner());
    dialog.SetTSID(GetMgrGx2()->GetTSID(index));
    dialog.SetUIDFilter(onlyUserId);
    return RunModal(dialog);
}

void CLoginDialogs::ShowLoginAlert()
{
    if (LoginAlertDlg dialog(GetOwner()); dialog.HasAccounts())
        RunModal(dialog);
}

void CLoginDialogs::ShowCertificateMessage(int kind, const CString& userId, const CString& html)
{
    auto& dialog = m_certificateMessages[{ kind, userId }];
    if (!dialog)
        dialog = std::make_unique<CMsgCADlg>();
    dialog->SetHtml(html);
    ShowUnasked(*dialog, GetOwner());
}

void CLoginDialogs::ShowAnnouncement(const CString& html, UINT captionId)
{
    constexpr int SizeNotice = 11101;
    auto size = DealMgr()->GetConfigObject().GetHtmlTextMessage(SizeNotice, "CAStatus").value_or(GXP_PAGE());
    CUnLoginAnnounceDlg dialog(GetOwner());
    if (captionId)
        dialog.SetCaption(GetString(captionId));
    dialog.SetHtmlText(html);
    dialog.SetSize(size.width, size.height);
    RunModal(dialog);
}

int CLoginDialogs::RunTrustPage(const CString& address, const CString& headers, const CString& body)
{
    if (!IsSafeAddress(address)) { // whoever listens would get the user's key
        qoShowMessage(GetOwner(), UnsafeDeclarationText, MB_ICONWARNING);
        return IDCANCEL;
    }
    CKycWebDlg dialog({ address, headers, body }, GetOwner());
    int result = RunModal(dialog);
    // The caller ends the trade login. The new rights come with the next login to the quotes.
    if (result == IDOK && GetFrameMgr()) {
        TellHost(&IConnectionHost::SetReloginAfterLogout);
        GetFrameMgr()->GetWnd()->PostMessage(WM_COMMAND, manager_command::Logout);
    }
    return result;
}

void CLoginDialogs::ShowPicture(const CString& name, int seconds)
{
    m_greeting = std::make_unique<CPictureDlg>();
    m_greeting->SetGreeting(name, seconds);
    ShowUnasked(*m_greeting, GetOwner());
}

void CLoginDialogs::OnTradeLogout()
{
    m_certificateMessages.clear();
    m_greeting.reset();
}
