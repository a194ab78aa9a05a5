#include "trade/login/IDSetupDlg.h"

#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "services/accounts/AccountMgr.h"
#include "services/LoginDialogs.h"
#include "services/LoginSetting.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/WaitingOrders.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"

namespace {

enum : UINT { SetupTemplate = 218, MiniTemplate = 225 };

enum : int {
    LogInTyped = 1101,
    CloseButton = 1102,
    MoveUp = 1103,
    MoveDown = 1104,
    DeleteSelected = 1105,
    LogInSelected = 1106,
    LogOutSelected = 1107,
    StatusBox = 1123,
    CurrentId = 1151,
    IdList = 1225,
};

enum : UINT {
    CancelledText = 37165,
    LoggingIn = 37375,
    NotLoggedInText = 37963,
    CloseCaption = 47051,
    CancelCaption = 59251,
    LogoutFailed = 59346,
    AlreadyLoggedIn = 59384,
    AskDelete = 59385,
    AskDeleteLoggedIn = 59386,
};

CString GetShownId(const CTradeSvcAccount& service, const CString& uid)
{
    auto* user = service.FindAccount(uid);
    return user && !user->GetDispUID().IsEmpty() ? user->GetDispUID() : uid;
}

}

bool SwitchLoginId(
    CTradeSvcAccount& service, const CString& uid, CWnd* parent, AccountChoice::Turn turn, CIDMiniDlg::Start start)
{
    bool isNew = !service.IsLoggedIn(uid);
    CIDMiniDlg dialog(service, uid, start, parent);
    if (isNew && qoDoModal(&dialog) != IDOK)
        return false;
    AccountChoice(service.TSID(), GetOrderBarPlace(GetMainFrameOf(parent)), {}).ChooseClient(uid, turn);
    if (isNew)
        GetLoginDialogs().RunLoginIDUpdate(uid);
    return true;
}

// ---- One login ----

IMPLEMENT_DYNAMIC(CIDMiniDlg, CDialog)

BEGIN_MESSAGE_MAP(CIDMiniDlg, CDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

CIDMiniDlg::CIDMiniDlg(CTradeSvcAccount& service, const CString& uid, Start start, CWnd* parent)
    : CLoginForm(MiniTemplate, parent)
    , m_service(service)
    , m_uid(uid)
    , m_start(start)
{
}

BOOL CIDMiniDlg::OnInitDialog()
{
    constexpr UINT StartMs = 100;
    CDialog::OnInitDialog();
    SetDlgItemText(AccountBox, m_uid);
    Enable(AccountBox, false);
    if (m_start == AtOnce)
        SetTimer(1, StartMs);
    GetDlgItem(IDOK)->SetFocus();
    return FALSE;
}

void CIDMiniDlg::OnTimer(UINT_PTR)
{
    OnOK();
}

void CIDMiniDlg::SetBusy(bool isBusy, const CString& status)
{
    m_isBusy = isBusy;
    Enable(IDOK, !isBusy);
    SetDlgItemText(IDCANCEL, GetString(isBusy ? CancelCaption : CloseCaption));
    SetDlgItemText(StatusBox, status);
}

bool CIDMiniDlg::LogIn()
{
    auto& manager = *GetMgrGx2();
    auto* stored = GetAccountMgr() ? GetAccountMgr()->FindUIDItem(m_uid) : nullptr;
    auto password = stored ? stored->GetPassword() : GetLoginSetting()->TradePassword();
    if (manager.SetUIDLogin(m_service.TSID(), m_uid, password, this))
        return true;
    bool isRefused = !password.IsEmpty() && manager.WasLoginWrong();
    return isRefused && manager.SetUIDLogin(m_service.TSID(), m_uid, "", this);
}

void CIDMiniDlg::OnOK()
{
    KillTimer(1);
    if (m_isBusy)
        return;
    SetBusy(true, GetString(LoggingIn));
    bool isLoggedIn = LogIn();
    if (!GetSafeHwnd())
        return;
    if (!isLoggedIn && GetMgrGx2()->GetLastErrorCode() == CMgrGx2::LoginAborted)
        return SetBusy(false, GetString(CancelledText));
    auto outcome = isLoggedIn ? GetString(texts::LoginSucceeded) : GetTradeFailure(LoginFailedText);
    SetBusy(false, outcome);
    qoShowMessageStr(this, outcome, MB_OK | (isLoggedIn ? MB_ICONINFORMATION : MB_ICONWARNING));
    if (isLoggedIn || m_start == AtOnce)
        EndDialog(isLoggedIn ? IDOK : IDCANCEL);
}

void CIDMiniDlg::OnCancel()
{
    if (m_isBusy)
        AbortTradeRequest();
    else
        CDialog::OnCancel();
}

// ---- The list ----

IMPLEMENT_DYNAMIC(CIDSetupDlg, CDialog)

BEGIN_MESSAGE_MAP(CIDSetupDlg, CDialog)
ON_BN_CLICKED(LogInTyped, OnOK)
ON_BN_CLICKED(CloseButton, OnCancel)
ON_COMMAND_RANGE(MoveUp, MoveDown, OnMoveRow)
ON_BN_CLICKED(DeleteSelected, OnDelete)
ON_BN_CLICKED(LogInSelected, OnLogInSelected)
ON_BN_CLICKED(LogOutSelected, OnLogOutSelected)
ON_CONTROL(LBN_SELCHANGE, IdList, UpdateButtons)
END_MESSAGE_MAP()

CIDSetupDlg::CIDSetupDlg(CTradeSvcAccount& service, CWnd* parent)
    : CLoginForm(SetupTemplate, parent)
    , m_service(service)
{
}

BOOL CIDSetupDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(IdList, this);
    SetUpListButton(m_upButton, *this, MoveUp, PictureUp);
    SetUpListButton(m_downButton, *this, MoveDown, PictureDown);
    SetUpListButton(m_deleteButton, *this, DeleteSelected, PictureRemove);
    Refresh(0);
    return TRUE;
}

void CIDSetupDlg::Refresh(int selectedRow)
{
    if (!GetSafeHwnd())
        return;
    m_list.ResetContent();
    m_uids.clear();
    for (int i = 0; i < m_service.GetUserCount(); ++i) {
        auto& user = *m_service.GetUserAt(i);
        if (user.GetUID() == m_service.UID())
            continue;
        m_uids.push_back(user.GetUID());
        m_list.AddString(GetShownId(m_service, user.GetUID()) + " ("
            + GetString(user.IsLoggedIn() ? texts::LoggedIn : NotLoggedInText) + ")");
    }
    m_list.SetCurSel(std::min(std::max(selectedRow, 0), m_list.GetCount() - 1));
    SetDlgItemText(CurrentId, GetShownId(m_service, FindClientOf(GetMainFrameOf(this))));
    UpdateButtons();
}

CString CIDSetupDlg::GetSelectedUID() const
{
    return m_list.GetCurSel() < 0 ? CString() : m_uids[m_list.GetCurSel()];
}

void CIDSetupDlg::UpdateButtons()
{
    int row = m_list.GetCurSel();
    bool isLoggedIn = m_service.IsLoggedIn(GetSelectedUID());
    Enable(IdList, !m_uids.empty());
    Enable(LogInSelected, row >= 0 && !isLoggedIn);
    Enable(LogOutSelected, isLoggedIn);
    Enable(DeleteSelected, row >= 0);
    Enable(MoveUp, row > 0);
    Enable(MoveDown, row >= 0 && row < m_list.GetCount() - 1);
}

bool CIDSetupDlg::LogOut(const CString& uid)
{
    TellHost(&IWaitingOrdersHost::EndWaitingOrders, m_service.TSID(), uid);
    if (GetMgrGx2()->LogOutUID(m_service.TSID(), uid))
        return true;
    Warn(GetTradeFailure(LogoutFailed));
    return false;
}

bool CIDSetupDlg::ConfirmsEndOf(const CString& uid, const CString& question)
{
    auto ask = [&](const CString& warning) {
        auto style = MB_YESNO | MB_ICONQUESTION | (warning.IsEmpty() ? MB_DEFBUTTON1 : MB_DEFBUTTON2);
        return qoShowMessageStr(this, question + warning, style) == IDYES && GetSafeHwnd();
    };
    return ConfirmTheirEnd(ask, m_service.TSID(), uid);
}

void CIDSetupDlg::OnOK()
{
    auto uid = GetTrimmedText(AccountBox).MakeUpper();
    if (uid.IsEmpty() || m_service.IsLoggedIn(uid))
        return void(Refuse(GetString(uid.IsEmpty() ? UINT(EnterIDText) : UINT(AlreadyLoggedIn)), AccountBox));
    if (!SwitchLoginId(m_service, uid, this, AccountChoice::Look, CIDMiniDlg::AtOnce))
        return;
    SetDlgItemText(AccountBox, "");
    Refresh(static_cast<int>(std::ranges::find(m_uids, uid) - m_uids.begin()));
}

void CIDSetupDlg::OnLogInSelected()
{
    int row = m_list.GetCurSel();
    if (row >= 0 && SwitchLoginId(m_service, GetSelectedUID(), this, AccountChoice::Look))
        Refresh(row);
}

void CIDSetupDlg::OnLogOutSelected()
{
    int row = m_list.GetCurSel();
    auto uid = GetSelectedUID();
    if (row >= 0 && ConfirmsEndOf(uid, GetString(texts::AskLogout)) && LogOut(uid))
        Refresh(row);
}

void CIDSetupDlg::OnDelete()
{
    int row = m_list.GetCurSel();
    auto uid = GetSelectedUID();
    if (row < 0 || !ConfirmsEndOf(uid, GetString(m_service.IsLoggedIn(uid) ? AskDeleteLoggedIn : AskDelete)))
        return;
    if (!m_service.IsLoggedIn(m_service.UID())) // his next login would bring the id back
        return Warn(GetString(texts::PleaseLogIn));
    if (m_service.IsLoggedIn(uid) && !LogOut(uid))
        return;
    // In the files, too: another login of the main id reads them, and so does the next start after a crash.
    m_service.RemoveUser(uid, TRUE);
    m_service.SaveUIDFile();
    if (auto* store = GetAccountMgr(); store && store->DelUIDItem(uid))
        store->Save();
    Refresh(row - 1);
}

void CIDSetupDlg::OnMoveRow(UINT button)
{
    int target = m_list.GetCurSel() + (button == MoveUp ? -1 : 1);
    if (target < 0 || target >= std::ssize(m_uids) || !m_service.SwapUsers(GetSelectedUID(), m_uids[target]))
        return;
    m_service.SaveUIDFile();
    Refresh(target);
}
