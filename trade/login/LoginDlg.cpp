/*
 * Logs the user in to the data service from a dialog whose login button also gives a running login
 * up. OnOK reads the boxes, settles the server and hands account and password to m_login; the
 * answer comes back later as WM_QOS_NOTIFY. OnLoginNotify passes it to OnAccepted, which leads to
 * Finish, or to OnRefused, which may press the button again for another attempt or a backup
 * server. The flags for cancelled, accepted and finished decide which late messages still count.
 * SetIdle keeps the buttons and the connection state of m_login in step.
 */
#include "trade/login/LoginDlg.h"

#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "libs/web/QocUtil.h"
#include "platform/net/proxy.h"
#include "platform/win/adapt.h"
#include "services/LoginInfo.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"
#include "shell/FrameMessages.h"
#include "trade/login/LoginDialogs.h"
#include "trade/login/NetworkSettingDlg.h"
#include "util/DialogParts.h"
#include "util/Refresher.h"
#include "util/Services.h"

#include <cstring>

namespace {

constexpr UINT QuoteLoginTemplateId = 371;

enum : int {
    OkButton = IDOK,
    CancelButton = IDCANCEL,
    Disclaimer = 1121,
    Banner = 1152,
    Account = 6510,
    QuoteLoginPassword = 6511,
    Servers = 6514,
    AutoLogin = 6515,
    Messages = 6516,
    TypedAddress = 6517,
    PullMode = 6518,
    NetworkSettings = 6900,
};

enum Text : UINT {
    BackupServer = 37076,
    BadAddress = 37078,
    ServerAddress = 37079,
    AskBackup = 37090,
};

// A main frame restores itself in stages; these follow a login.
constexpr WPARAM LoginStages[] = { RestoreDisplayMode, RestoreBookmarks };

constexpr COLORREF BannerTop = RGB(22, 74, 130);
constexpr COLORREF BannerBottom = RGB(15, 52, 96);

}

BEGIN_MESSAGE_MAP(CLoginServerBox, CXTFlatComboBox)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CLoginServerBox::ShowText(const CString& text)
{
    m_text = text;
    Invalidate();
}

void CLoginServerBox::OnPaint()
{
    // The combo box draws itself first; the text then goes on top, and only while no item is
    // selected.
    Default();
    if (GetCurSel() >= 0 || m_text.IsEmpty())
        return;
    constexpr int ButtonWidth = 18, Margin = 5;
    CRect rect;
    GetClientRect(&rect);
    rect.left += Margin;
    rect.right -= ButtonWidth + 1;
    // Default() has already validated the update region, so a CPaintDC would be clipped to nothing
    // here. A client DC can still draw.
    CClientDC dc(this);
    dc.SelectObject(GetFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme::Adapt(theme::Text));
    dc.DrawText(m_text, &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

IMPLEMENT_DYNAMIC(CLoginDlg, CXTResizeDialog)

BEGIN_MESSAGE_MAP(CLoginDlg, CXTResizeDialog)
ON_BN_CLICKED(NetworkSettings, OnNetworkSettings)
ON_CONTROL(EN_CHANGE, Account, OnAccountChange)
ON_CONTROL(CBN_SELCHANGE, Servers, OnServerSelChange)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_REFRESHER, OnRefreshResult)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

CLoginDlg::CLoginDlg(CWnd* parent)
    : CXTResizeDialog(QuoteLoginTemplateId, parent)
    , m_login(*GetMgrQos())
{
}

void CLoginDlg::DoDataExchange(CDataExchange* exchange)
{
    CXTResizeDialog::DoDataExchange(exchange);
    DDX_Control(exchange, Account, m_accountEdit);
    DDX_Control(exchange, QuoteLoginPassword, m_passwordEdit);
    DDX_Control(exchange, TypedAddress, m_addressEdit);
    DDX_Control(exchange, Messages, m_messages);
    DDX_Control(exchange, Servers, m_servers);
    DDX_Control(exchange, OkButton, m_okButton);
    DDX_Control(exchange, CancelButton, m_cancelButton);
    DDX_Control(exchange, NetworkSettings, m_networkButton);
    // These two work in both directions: the base OnInitDialog puts the preset account and
    // password into the boxes, and UpdateData in OnOK reads them back.
    DDX_Text(exchange, Account, m_account);
    DDX_Text(exchange, QuoteLoginPassword, m_password);
}

BOOL CLoginDlg::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    SetProgramIcon(*this);
    for (int id : { Account, QuoteLoginPassword, Servers, TypedAddress, Messages, Banner })
        SetResize(id, { 0, 0 }, { 1, 0 });
    SetResize(Disclaimer, { 0, 0 }, { 1, 1 });
    SetResize(NetworkSettings, { 0, 1 }, { 0, 1 });
    SetResize(OkButton, { 1, 1 }, { 1, 1 });
    SetResize(CancelButton, { 1, 1 }, { 1, 1 });

    LOGFONT font;
    GetFont()->GetLogFont(&font);
    // Integer arithmetic, and the sign survives: a height of -11 becomes -16, still a character
    // height rather than a cell height.
    font.lfHeight = font.lfHeight * 3 / 2;
    font.lfWeight = FW_BOLD;
    m_titleFont.CreateFontIndirect(font);

    InitControls();
    // The values the dialog was opened with. OnAccountChange compares with them later, when
    // m_account and m_password may hold newer input.
    m_rememberedAccount = m_account;
    m_rememberedPassword = m_password;
    m_attemptsLeft = 1;
    // PressLogin only posts the click, so the login starts after this method has returned and the
    // disclaimer is set.
    if (GetLoginSetting()->AutoPro && !m_password.IsEmpty())
        PressLogin();
    SetDlgItemText(Disclaimer, GetString(texts::Disclaimer));
    // FALSE keeps the focus that InitControls has set; TRUE would let Windows move it to the first
    // control.
    return FALSE;
}

void CLoginDlg::InitControls()
{
    FillServerList(true);
    for (auto* button : { &m_okButton, &m_cancelButton, &m_networkButton })
        button->SetXButtonStyle(xtpButtonThemed);
    SetIdle(true);
    m_cancelButton.SetWindowText(GetString(texts::Leave));
    m_messages.SetWindowText("");
    if (auto* pullMode = GetDlgItem(PullMode)) {
        pullMode->ShowWindow(SW_HIDE);
        pullMode->EnableWindow(FALSE);
    }
    GotoDlgCtrl(m_account.IsEmpty() ? &m_accountEdit : &m_passwordEdit);
}

// A remembered password isn't tried for anybody else.
void CLoginDlg::OnAccountChange()
{
    CString account;
    CSecret password;
    m_accountEdit.GetWindowText(account);
    m_passwordEdit.GetWindowText(password);
    // Clears the box only while it still holds the remembered password, so one typed by hand
    // survives a change of account. With "abc" remembered, "ABC " keeps the password and "abcd"
    // removes it.
    if (m_rememberedPassword.IsEmpty() || password != m_rememberedPassword
        || account.Trim().CompareNoCase(m_rememberedAccount) == 0)
        return;
    m_passwordEdit.SetWindowText("");
    // FillServerList may have locked the box under forced automatic login; another account needs a
    // password typed.
    m_passwordEdit.EnableWindow();
}

// ---- Servers ------------------------------------------------------------------------------------------------------

void CLoginDlg::FillServerList(bool select)
{
    m_servers.ResetContent();
    int current = 0;
    // Backup servers stay out of the box, so a row number is no server index; the item data holds
    // that index. Of three servers with the second a backup, the box gets two items with the data
    // 0 and 2, and one backup is left to offer.
    for (int i = 0; i < m_login.GetServerCount(); ++i) {
        auto* server = m_login.GetServer(i);
        if (server->Backup)
            continue;
        int item = m_servers.AddString(*server->Name ? server->Name : server->IP);
        m_servers.SetItemData(item, static_cast<DWORD_PTR>(i));
        if (i == m_login.GetCurrent())
            current = item;
    }
    m_backupsLeft = m_login.GetServerCount() - m_servers.GetCount();

    bool hasServers = m_servers.GetCount() > 0;
    m_servers.ShowWindow(hasServers ? SW_SHOW : SW_HIDE);
    // The box is visible with any server in it, but the choice can be changed only where
    // EnableHostSel permits it.
    m_servers.EnableWindow(hasServers && Services().GetQocMgr()->LoginInfo()->EnableHostSel != 0);
    // List and address box exclude each other: an address is typed only when no server is listed.
    m_addressEdit.ShowWindow(hasServers ? SW_HIDE : SW_SHOW);
    m_addressEdit.EnableWindow(!hasServers);
    if (!hasServers)
        m_addressEdit.SetWindowText(m_login.GetTypedAddress());
    else if (select)
        m_servers.SetCurSel(current);

    auto automatic = GetLoginSetting()->AutoPro;
    CheckDlgButton(AutoLogin, automatic ? BST_CHECKED : BST_UNCHECKED);
    // Forced automatic login takes the tick out of the user's hands, and the password box opens
    // only when no password was supplied.
    if (automatic == AutoLoginForced) {
        GetDlgItem(AutoLogin)->EnableWindow(FALSE);
        m_passwordEdit.EnableWindow(m_password.IsEmpty());
    }
}

void CLoginDlg::OnServerSelChange()
{
    if (int item = m_servers.GetCurSel(); item >= 0)
        SelectServer(static_cast<int>(m_servers.GetItemData(item)), false);
    else
        SelectServer(m_backupsLeft, true);
}

void CLoginDlg::SelectServer(int index, bool isBackup)
{
    // Backups are numbered from 1, ordinary servers from 0. An index of -1 leaves the current
    // server as it is.
    if (isBackup)
        m_login.SelectBackupServer(index + 1);
    else if (index != -1)
        m_login.SetCurrent(index);
}

bool CLoginDlg::ValidateServer()
{
    // AskForBackup only raises the flag; the switch happens here, on the next press, and the
    // exchange makes sure it happens once.
    if (std::exchange(m_isSwitching, false))
        OnServerSelChange();
    if (m_servers.GetCount() == 0)
        return TakeTypedAddress();
    // Only a server chosen from the list is stored as the last one. A backup isn't, so it does not
    // become the stored choice.
    if (m_servers.GetCurSel() >= 0) {
        if (auto* store = Services().GetRegConfig())
            store->Save("Setting", "LastHostIdx", m_login.GetCurrent());
        return true;
    }
    // No row is selected while a backup is tried, so the box shows the backup's address in its own
    // text.
    CString address, path;
    m_login.GetLoginServer(address, path);
    m_servers.ShowText(FormatText("%s(%s-%s)", GetString(BackupServer), address, path));
    return true;
}

bool CLoginDlg::TakeTypedAddress()
{
    CString address;
    m_addressEdit.GetWindowText(address);
    address.Trim();
    int parts[4];
    if (std::sscanf(address, "%d.%d.%d.%d", &parts[0], &parts[1], &parts[2], &parts[3]) == 4) {
        // Index -1 stands for a typed address. OnRefused then neither retries nor offers a backup,
        // and AbortLogin leaves the count of backups alone.
        m_login.SetCurrent(-1);
        m_login.SetTypedAddress(address);
        return true;
    }
    qoShowMessage(this, BadAddress, MB_OK | MB_ICONWARNING);
    m_addressEdit.SetFocus();
    m_addressEdit.SetSel(0, -1);
    return false;
}

// ---- Logging in ---------------------------------------------------------------------------------------------------

void CLoginDlg::OnOK()
{
    // Has to come before the test for a running login; otherwise the second click of a double
    // click would give up the login that the first one began.
    if (m_press.IsSecond())
        return;
    if (QOSIsLogin()) {
        AbortLogin();
        return;
    }
    if (!UpdateData())
        return;
    // Cleared for the new attempt; left set by an earlier AbortLogin it would make OnLoginNotify
    // drop the new answer.
    m_isCancelled = false;
    // With the products that have run out, system files have to go.
    if (auto* host = GetHost<ISessionHost>();
        host && host->HasExpiredProducts() && GetLoginSetting()->IsRefreshedInSession) {
        host->RunFirstRefresh(this);
        ShowWindow(SW_SHOW);
        SetForegroundWindow();
    }
    if (!ValidateServer() || !ValidateCredentials())
        return;
    SetIdle(false);
    CString address, path;
    m_login.GetLoginServer(address, path);
    CString text;
    text.Format(ServerAddress, address);
    ShowMessage(text);
    AllowProxyPasswords();
    // True means only that the login is under way. The answer arrives at m_hWnd as WM_QOS_NOTIFY,
    // and until then the dialog stays in its busy state.
    if (m_login.HandleConn(m_account, m_password, m_hWnd, "")) {
        ShowMessage(texts::CheckingCredentials);
        return;
    }
    SetIdle(true);
    qoShowMessage(this, texts::CannotStartLogin, MB_OK | MB_ICONWARNING);
}

bool CLoginDlg::ValidateCredentials()
{
    // Both are trimmed in place, so a password of nothing but blanks counts as missing and
    // HandleConn gets the trimmed values.
    m_account.Trim();
    m_password.Trim();
    if (!m_account.IsEmpty() && !m_password.IsEmpty())
        return true;
    qoShowMessage(this, texts::CredentialsMissing, MB_OK | MB_ICONWARNING);
    (m_account.IsEmpty() ? m_accountEdit : m_passwordEdit).SetFocus();
    return false;
}

void CLoginDlg::AbortLogin()
{
    m_login.SetAppInitState(InitCancelled);
    // Set before EndSession, so that an answer still under way is dropped instead of reaching
    // OnRefused and starting a retry.
    m_isCancelled = true;
    m_attemptsLeft = 1;
    // After an abort all backups may be offered again: the count returns to the servers that are
    // not in the list.
    if (m_login.GetCurrent() != -1)
        m_backupsLeft = m_login.GetServerCount() - m_servers.GetCount();
    EndSession();
    ShowMessage(texts::LoginAborted);
}

void CLoginDlg::EndSession()
{
    m_login.Connect(0, 1);
    SetIdle(true);
}

void CLoginDlg::SetIdle(bool isIdle)
{
    m_isLoggingIn = !isIdle;
    // The login button is enabled in both states because it also gives up; leaving and the network
    // settings have to wait until the login has ended.
    m_okButton.EnableWindow();
    m_okButton.SetWindowText(GetString(isIdle ? texts::LogIn : texts::GiveUp));
    m_cancelButton.EnableWindow(isIdle);
    m_networkButton.EnableWindow(isIdle);
    m_login.SetConnState(isIdle ? StateLoggedOut : StateLoggingIn);
}

void CLoginDlg::ShowMessage(const CString& text)
{
    CQocUtil::Report(&m_messages, text);
}
void CLoginDlg::ShowMessage(UINT textId)
{
    ShowMessage(GetString(textId));
}

void CLoginDlg::PressLogin()
{
    // Posted rather than called, so the handler that asks for a retry returns before OnOK runs.
    // The retry then passes the same checks as a click.
    PostMessage(WM_COMMAND, MAKEWPARAM(IDOK, BN_CLICKED), reinterpret_cast<LPARAM>(m_okButton.GetSafeHwnd()));
}

LRESULT CLoginDlg::OnLoginNotify(WPARAM kind, LPARAM result)
{
    if (kind != QOS_LoginAnswer)
        return 0;
    if (m_isCancelled)
        return 1;
    m_result = static_cast<int>(result);
    // The hub gets the address of a copy. SendMessage returns only after the hub is done with it,
    // and m_result stays untouched whatever the hub writes.
    auto code = m_result;
    if (auto* hub = GetSymbolHub(); hub && ::IsWindow(hub->GetSafeHwnd()))
        hub->SendMessage(WM_QOS_NOTIFY, QOS_LoginAnswer, reinterpret_cast<LPARAM>(&code));
    switch (m_result) {
    case market::LoginAccepted:
        OnAccepted();
        break;
    case market::LoginOldVersion: // the caller tells
        EndSession();
        EndDialog(static_cast<int>(IDCANCEL));
        break;
    default:
        OnRefused();
        break;
    }
    return 1;
}

void CLoginDlg::OnAccepted()
{
    // Only 1 means the login is taken over. A 2 reports changed rights, and other values get the
    // general text; both end the session and leave the dialog open.
    auto taken = m_login.OnLoginSucceeded(this);
    KeepCredentials();
    if (taken != 1) {
        bool mayRetry;
        ShowMessage(taken == 2 ? texts::RightsChanged : GetLoginResultText(-1, mayRetry));
        EndSession();
        return;
    }
    // Set before the refresh starts, because OnRefreshResult ignores messages until then and the
    // refresh may report while it is being started.
    m_isAccepted = true;
    auto* host = GetHost<ISessionHost>();
    if (host)
        host->LoadProductCatalogue();
    ShowMessage(texts::CredentialsAccepted);
    bool isConnecting = !GetLoginSetting()->IsRefreshedInSession && host && host->RunFirstRefresh(this);
    // The refresh can have led to Finish already, or the dialog may have been closed during it.
    if (m_isFinished || !GetSafeHwnd())
        return;
    if (!QOSIsLogin()) { // the service has ended the session meanwhile
        SetIdle(true);
        ShowWindow(SW_SHOW);
        return;
    }
    // When the refresh has taken the work on, the quotes aren't connected a second time from here.
    if (!isConnecting)
        GetMgrRw()->ConnectAfterLogin();
    Finish();
}

void CLoginDlg::OnRefused()
{
    // The session ends first, so that the buttons are usable again and a retry finds no login
    // running; OnOK would otherwise take the press as giving up.
    EndSession();
    bool mayRetry = false;
    ShowMessage(m_result == market::LoginMaintenance ? m_login.GetMaintenanceNotice()
                                                     : GetString(GetLoginResultText(m_result, mayRetry)));
    if (m_result == market::LoginWrongPassword) {
        GetLoginSetting()->ForgetPassword(m_password);
        m_passwordEdit.EnableWindow(); // also where the installation has given one
        m_passwordEdit.SetFocus();
        m_passwordEdit.SetSel(0, -1);
    }
    // Some results make a repetition pointless, and a typed address has no backups.
    if (!mayRetry || m_login.GetCurrent() < 0)
        return;
    // With one attempt and two backups, the first refusal lowers the attempts to 0 and asks. A yes
    // leaves one backup and restores one attempt, so the next refusal asks again; after the second
    // backup nothing more is offered.
    if (--m_attemptsLeft > 0 || (m_backupsLeft > 0 && AskForBackup()))
        PressLogin();
}

bool CLoginDlg::AskForBackup()
{
    // Messages keep running while the box is open, so the dialog may be gone when it returns.
    if (qoShowMessage(this, AskBackup, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES || !GetSafeHwnd())
        return false;
    --m_backupsLeft;
    m_isSwitching = true;
    m_attemptsLeft = 1;
    auto* store = Services().GetRegConfig();
    // An empty selection is what leads OnServerSelChange to the backup servers.
    if (!store || store->Load("Qos", "EnableSelectHost", 0) == 0)
        m_servers.SetCurSel(-1);
    return true;
}

void CLoginDlg::KeepCredentials()
{
    auto* setting = GetLoginSetting();
    setting->UserID(m_account);
    setting->Password(m_password);
}

void CLoginDlg::Finish()
{
    // OnAccepted and OnRefreshResult can both get here for one login; the first call does the
    // work.
    if (std::exchange(m_isFinished, true))
        return;
    // EndDialog destroys the window only later. With the flag cleared, OnDestroy does not take the
    // login for a running one and end its session.
    m_isLoggingIn = false;
    m_okButton.EnableWindow(FALSE);
    EndDialog(IDOK);
    m_login.SetConnState(StateLoggedIn);
    if (!m_login.IsLoginFinished()) // its time of logout has passed already
        return;
    QOSVersionCheck();
    if (auto* host = GetServiceHost()) {
        for (auto stage : LoginStages)
            host->SendToAllMainFrames(WM_FRAME_RESTORE, stage);
    }
}

// A refresh before a login changes nothing here: the login goes on by itself.
LRESULT CLoginDlg::OnRefreshResult(WPARAM state, LPARAM)
{
    if (state == RefresherProgress || !m_isAccepted || m_isFinished)
        return 1;
    ShowMessage(TakeRefreshResult(state == RefresherFinished));
    m_okButton.SetWindowText(GetString(texts::GiveUp));
    Finish();
    return 1;
}

void CLoginDlg::OnNetworkSettings()
{
    EditNetworkSettings(this);
}

void CLoginDlg::OnDestroy()
{
    // Closed from outside while a login runs: nobody would take its answer.
    if (m_isLoggingIn) {
        m_isCancelled = true;
        EndSession();
    }
    // The child controls still exist during WM_DESTROY, so the tick can be read here, before the
    // base class runs.
    auto isAutomatic = IsDlgButtonChecked(AutoLogin) == BST_CHECKED;
    if (auto* store = Services().GetRegConfig())
        store->Save("Settings", "AutoPro", static_cast<int>(isAutomatic));
    // A forced setting isn't replaced by the plain yes or no of the tick.
    if (auto& automatic = GetLoginSetting()->AutoPro; automatic != AutoLoginForced)
        automatic = isAutomatic;
    // A wish to log in automatically is of no use without the account, however the program ends.
    if (m_isAccepted)
        GetLoginSetting()->LoadSave(false);
    CXTResizeDialog::OnDestroy();
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void CLoginDlg::OnPaint()
{
    CPaintDC dc(this);
    // The control serves only as a placeholder: it gives the rectangle, in screen coordinates,
    // that the banner is painted into.
    auto* place = GetDlgItem(Banner);
    if (!place)
        return;
    CRect banner;
    place->GetWindowRect(&banner);
    ScreenToClient(&banner);
    dc.GradientFill(&banner, BannerTop, BannerBottom, true);
    constexpr int IconSize = 32, Margin = 16;
    auto top = banner.top + (banner.Height() - IconSize) / 2;
    dc.DrawIconEx(banner.left + Margin, top, LoadIcon(ProgramIconId, IconSize, IconSize), IconSize, IconSize);
    // The title starts 56 pixels from the banner's left edge: 16 of margin, 32 of icon and 8 of
    // gap.
    banner.left += Margin + IconSize + Margin / 2;
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(255, 255, 255));
    auto* before = dc.SelectObject(&m_titleFont);
    dc.DrawText(GetString(ProgramTitleText), &banner, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    // The font belongs to the dialog and must not stay selected when the DC goes.
    dc.SelectObject(before);
}

HBRUSH CLoginDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    auto brush = CXTResizeDialog::OnCtlColor(dc, control, kind);
    if (control && control->GetDlgCtrlID() == Disclaimer)
        dc->SetTextColor(theme::Adapt(theme::DimText));
    return brush;
}
