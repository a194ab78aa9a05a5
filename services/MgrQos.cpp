#include "services/MgrQos.h"

#include "libs/files/RegConfig.h"
#include "libs/login/QOSObj.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/text/Texts.h"
#include "platform/sys/shell.h"
#include "services/LoginControl.h"
#include "services/LoginDialogs.h"
#include "services/LoginInfo.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/MgrGx2.h"
#include "services/MgrRw.h"
#include "services/MgrVel.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/SmallMgrs.h"
#include "services/WaitingOrders.h"
#include "util/ProgramLog.h"

#include <condition_variable>

namespace {

constexpr UINT WM_RELOGIN = WM_USER + 0x1c0;
constexpr UINT WM_EXITWAITEND = WM_USER + 0x1c1;
constexpr UINT MaintenanceText = 37224;
constexpr const char* TypedServerPath = "qossvr";

CString JoinMacAddresses()
{
    CString text;
    for (auto& adapter : GetNetworkAdapters())
        text += (text.IsEmpty() ? "" : ";") + adapter.macAddress;
    return text;
}

// Requests of other programs on the login, and the frame manager's commands that answer them.
constexpr std::pair<int, UINT> RequestCommands[] = {
    { QOSC_Login, manager_command::Login },
    { QOSC_AlertSettings, manager_command::AlertSettings },
    { QOSC_AlertHistory, manager_command::AlertHistory },
    { QOSC_Notices, manager_command::Notices },
    { QOSC_ConnectionStatus, manager_command::ConnectionStatus },
    { QOSC_UserDetails, manager_command::UserDetails },
    { QOSC_ChangePassword, manager_command::ChangePassword },
};

}

BEGIN_MESSAGE_MAP(CMgrQos, CMgrObj)
ON_MESSAGE(WM_QOS_NOTIFY, OnNotify)
ON_MESSAGE(WM_RELOGIN, OnReLogin)
ON_MESSAGE(WM_EXITWAITEND, OnExitWaitEnd)
END_MESSAGE_MAP()

UINT GetLoginResultText(int result, bool& mayRetry)
{
    constexpr struct {
        int result;
        UINT text;
        bool mayRetry = false;
    } Results[] = {
        { market::LoginWrongPassword, 37048 },
        { market::LoginExpired, 37049 },
        { market::LoginRepeated, 37050 },
        { market::LoginSuspended, 37051 },
        { market::LoginNoRight, 37052 },
        { market::LoginFull, 37053 },
        { market::LoginEnded, 37210 },
        { market::LoginUnreachable, 37026, true },
        { market::LoginNoServer, 37054, true },
        { market::LoginConnectionFailed, 37046, true },
    };
    auto known = std::ranges::find(Results, result, [](auto& entry) { return entry.result; });
    mayRetry = known == std::end(Results) || known->mayRetry;
    return known == std::end(Results) ? texts::LoginFailed : known->text;
}

CString CMgrQos::GetMaintenanceNotice() const
{
    auto notice = GetLastError();
    return notice.IsEmpty() ? GetString(MaintenanceText) : notice;
}

CMgrQos::CMgrQos()
    : CMgrObj("Qos")
{
}

CMgrQos::~CMgrQos()
{
    EndExitWait();
}

int CMgrQos::InitPre(int* go)
{
    auto* owner = Services().GetQocMgr();
    if (!QOSInitData2(owner->GetStartTextA(), owner->GetLocalAddress(), IsTradeLoginMode(), owner->GetStartTextB()))
        return 0;
    if (!QOSProcessCmdLine(go))
        return 0;
    for (auto& server : owner->LoginInfo()->GetServers())
        QOSAddIP(CString(FormatText("%s//%s", server.IP, server.Path)), server.Name, server.AttrKey, server.Backup);
    return QOSRegisterClassFactory();
}

int CMgrQos::InitPos(CWnd* parent)
{
    if (!CMgrObj::InitPos(parent))
        return 0;
    m_servers = QOSGetQOSInfo();
    auto* store = Services().GetRegConfig();
    auto last = store ? store->Load("Setting", "LastHostIdx", 0) : 0;
    if (auto* server = GetServer(last); server && !server->Backup)
        m_current = last;
    QOSSetNotifyWnd(m_hWnd);
    return 1;
}

int CMgrQos::TermPre()
{
    EndExitWait();
    QOSAbort();
    QOSSetNotifyWnd(nullptr);
    return CMgrObj::TermPre();
}

int CMgrQos::TermPos()
{
    QOSFiniData();
    return CMgrObj::TermPos();
}

int CMgrQos::GetConnState() const
{
    return QOSGetConnState();
}

void CMgrQos::SetConnState(int state)
{
    if (state != QOSGetConnState())
        QOSSetConnState(state);
    // The service changes its state by itself, too, so it can't say what the frames know.
    if (auto* host = GetHost<IConnectionHost>(); host && std::exchange(m_shownState, state) != state)
        host->SetLoginState(state, "");
}

int CMgrQos::Connect(int on, int reason)
{
    return on ? LogIn() : LogOut(reason);
}

int CMgrQos::LogIn()
{
    auto& dialogs = GetLoginDialogs();
    if (dialogs.IsLoginDialogOpen(true))
        return 0;
    auto* setting = GetLoginSetting();
    auto result = dialogs.RunServerLogin(setting->UserID(), setting->RecallPassword());
    if (result == market::LoginOldVersion)
        TellHost(&IUpdateHost::ShowForceVersionPrompt, GetLastError());
    EndLoginDialog();
    return GetConnState() != 0;
}

int CMgrQos::LogOut(int reason)
{
    if (reason == 0 && !ConfirmLogout(texts::AskLogout))
        return 0;
    if (GetConnState() == StateLoggedIn)
        GetMgrGx2()->LogoutAll();
    GetMgrVel()->Connect(0, 0);
    QOSLogout();
    return 1;
}

int CMgrQos::HandleConn(const CString& account, const CString& password, HWND notify, const CString& text)
{
    CString address, path;
    if (!GetLoginServer(address, path) || address.IsEmpty())
        return 0;
    if (auto* store = Services().GetRegConfig()) {
        store->Save("Settings", "LastServer", address.GetString());
        store->Save("Settings", "LastPath", path.GetString());
    }
    return QOSLogin(notify ? notify : m_hWnd, account, password, address, path, text, JoinMacAddresses(), "");
}

int CMgrQos::OnLoginSucceeded(CWnd* owner)
{
    auto& last = GetLoginSetting()->GetExtraValues();
    auto lastSet = last.find("DATASET");
    if (auto dataSet = GetExtraValue("DataSet");
        lastSet != last.end() && !dataSet.IsEmpty() && lastSet->second != dataSet) {
        if (owner == this) // a login that nobody sees
            ShowUnasked(nullptr, GetString(texts::RightsChanged), MB_OK | MB_ICONWARNING);
        else
            qoShowMessage(owner, texts::RightsChanged, MB_OK | MB_ICONWARNING);
        return 2;
    }
    return TakeLoginInfo();
}

int CMgrQos::TakeLoginInfo()
{
    auto* setting = GetLoginSetting();
    QosLoginRecord record;
    if (!QOSGetLoginRecord(record))
        return 0;
    setting->SetFromLoginRecord(record);

    setting->Clear(LoginText::ServiceCatalog);
    setting->ServiceCatalog(GetUserItem(UserItem::ProductCatalogue));
    GetMgrRw()->SetLoginNumber(std::atoi(GetLoginItem(LoginItem::Number)));
    GetMgrRw()->LoadServers();
    TellHost(&IMessageBoardHost::SetHistoryUrl, GetExtraValue("MsgWebUrl"));
    if (auto options = GetExtraValue("ActReport"); options.GetLength() == 2) {
        setting->SetActReportAuto(std::atoi(options.Left(1)));
        setting->SetActReportSound(std::atoi(options.Mid(1)));
    }
    bool wantsReports = setting->GetActReportAuto() != 0 || setting->GetActReportLight() != 0;
    if (wantsReports && GetMgrGx2()->GetTradeServiceCount() > 0)
        TellHost(&IReportTrayHost::EnableReportTray);
    GetMgrVel()->Connect(1, 0);
    Services().GetQocMgr()->RwQuote()->Connect(1, 0);
    return 1;
}

bool CMgrQos::CompleteLogin(CWnd* owner)
{
    int result = market::LoginAccepted;
    Forward(WM_QOS_NOTIFY, QOS_LoginAnswer, &result);
    if (OnLoginSucceeded(owner) != 1) {
        Connect(0, 1);
        SetConnState(StateLoggedOut);
        return false;
    }
    GetMgrRw()->ConnectAfterLogin();
    SetConnState(StateLoggedIn);
    return true;
}

void CMgrQos::ReLogin()
{
    if (GetLoginDialogs().IsLoginDialogOpen(false))
        m_isReLoginDue = true;
    else
        PostMessage(WM_RELOGIN);
}

void CMgrQos::EndLoginDialog()
{
    if (std::exchange(m_isReLoginDue, false) && GetConnState() == StateLoggedIn)
        ReLogin();
}

LRESULT CMgrQos::OnReLogin(WPARAM, LPARAM)
{
    WriteProgramLog(LogInformation, "Qos Do ReLogin");
    QOSLogout();
    GetMgrRw()->Connect(0, RwBothServers);
    SetConnState(StateLoggedOut);
    auto* setting = GetLoginSetting();
    if (auto* trade = GetMgrGx2(); IsTradeLoginMode())
        return HandleConn(trade->GetTradeServiceText(0), setting->TradePassword(), m_hWnd, trade->GetTSID(0));
    return HandleConn(setting->UserID(), setting->Password(), m_hWnd, "");
}

int CMgrQos::GetLoginServer(CString& address, CString& path) const
{
    if (m_current < 0) {
        address = m_typedAddress;
        path = TypedServerPath;
        return !address.IsEmpty();
    }
    if (m_servers.empty())
        return 0;
    auto& server = m_servers[m_current];
    address = server.IP;
    path = server.Path;
    return 1;
}

int CMgrQos::SelectServerGroup(bool useDefault, const CString& id)
{
    if (!(useDefault ? QOSServerGroupDefault() : QOSServerGroupNext(id)))
        return 0;
    return GetMgrRw()->LoadServers();
}

int CMgrQos::SelectBackupServer(int number)
{
    for (int i = 0; i < GetServerCount() && number > 0; ++i) {
        if (m_servers[i].Backup && --number == 0) {
            m_current = i;
            return 1;
        }
    }
    return 0;
}

const QosServerEntry* CMgrQos::GetServer(int index) const
{
    return index >= 0 && index < GetServerCount() ? &m_servers[index] : nullptr;
}

void CMgrQos::SetCurrent(int index)
{
    if (index == -1 || GetServer(index))
        m_current = index;
}

void CMgrQos::SetAppInitState(int state)
{
    GetLoginSetting()->IsInitStateTold = true;
    QOSAppInitState(state);
}

CString CMgrQos::GetDefaultLoginText() const
{
    auto* setting = GetLoginSetting();
    return FormatText("%s,%s", setting->UserID(), setting->GetLoginAccountText());
}

void CMgrQos::ShowWarningDialog()
{
    if (auto warning = GetExtraValue("Warning"); !warning.IsEmpty())
        GetLoginDialogs().ShowAnnouncement(warning, 0);
}

int CMgrQos::CheckVersion()
{
    m_isCheckPending = true;
    if (!QOSVersionCheck())
        PostMessage(WM_QOS_NOTIFY, QOS_VersionCheck, 0); // nothing newer is known; whoever asked waits for an answer
    return 1;
}

std::optional<QosUpdateInfo> CMgrQos::GetUpdateInfo(const CString& application) const
{
    QosUpdateInfo update;
    return QOSGetUpdateInfo(application, &update) ? std::optional(update) : std::nullopt;
}

void CMgrQos::OnVersionsKnown()
{
    TellHost(&IUpdateHost::CheckAddOnUpdates);
    m_isCheckPending = false;
}

int CMgrQos::ChangePassword(const CString& password)
{
    if (!QOSChangePwd(password, 1))
        return 0;
    GetLoginSetting()->Password(password);
    GetLoginSetting()->LoadSave(false); // the stored one opens nothing any more
    return 1;
}

int CMgrQos::DoChangePassword()
{
    return GetLoginDialogs().RunChangePassword(GetLoginSetting()->UserID(), false) == IDOK;
}

bool CMgrQos::TakeNotify()
{
    alignas(8) char payload[sizeof(QosCommand)];
    int kind = 0;
    if (!QOSGetNotify(&kind, payload, sizeof payload))
        return false;
    switch (kind) {
    case QOS_LoginAnswer: // a logout; the frames show it already
        Forward(WM_QOS_NOTIFY, kind, payload);
        break;
    case QOS_Command:
        OnCommand(*reinterpret_cast<QosCommand*>(payload));
        break;
    case QOS_VersionCheck:
        OnVersionsKnown();
        break;
    default:
        Forward(WM_QOS_NOTIFY, static_cast<WPARAM>(kind), payload);
        break;
    }
    return true;
}

LRESULT CMgrQos::OnNotify(WPARAM kind, LPARAM lParam)
{
    if (kind == QOSDataWaiting)
        TakeWaiting();
    else if (kind == QOS_LoginAnswer)
        OnLoginAnswer(static_cast<int>(lParam));
    else if (kind == QOS_VersionCheck)
        OnVersionsKnown();
    return 0;
}

// Of a login that no dialog follows.
void CMgrQos::OnLoginAnswer(int result)
{
    if (result == market::LoginAccepted) {
        CompleteLogin(this);
        return;
    }
    Forward(WM_QOS_NOTIFY, QOS_LoginAnswer, &result);
    SetConnState(StateLoggedOut);
    bool mayRetry = false;
    auto text = GetString(GetLoginResultText(result, mayRetry));
    if (IsTradeLoginMode() && !mayRetry) // whose login is the only one; while nobody answers he can still cancel orders
        Logout(1);
    if (result == market::LoginOldVersion)
        TellHost(&IUpdateHost::ShowForceVersionPrompt, GetLastError());
    else
        TellHost(
            &IConnectionHost::ShowLogoutNotice, result == market::LoginMaintenance ? GetMaintenanceNotice() : text);
}

void CMgrQos::OnCommand(const QosCommand& command)
{
    if (auto* host = GetServiceHost()) {
        auto request = std::ranges::find(RequestCommands, command.command, [](auto& entry) { return entry.first; });
        if (request != std::end(RequestCommands) && host->GetWnd()) {
            host->GetWnd()->PostMessage(WM_COMMAND, request->second);
        } else if (command.command == QOSC_Update)
            TellHost(&IUpdateHost::UpgradeContinue, UpgradeCheck);
        else if (command.command == QOSC_Companion)
            TellHost(&ICompanionHost::ShowCompanionDownload);
    }
    Forward(WM_QOS_NOTIFY, QOS_Command, &command);
}

void CMgrQos::NotifyExitAndWait()
{
    EndExitWait();
    QOSCall("", -1, QOSC_Quit, CString(FormatText("%s %d", GetApplicationId(), GetMgrRw()->GetLoginNumber())));
    m_isBusy = true;
    m_exitWait = std::jthread([window = m_hWnd](std::stop_token stop) {
        constexpr int Seconds = 30;
        std::mutex lock;
        std::condition_variable_any stopped;
        std::unique_lock guard(lock);
        for (int i = 0; i < Seconds && QOSApCount() > 1 && !stop.stop_requested(); ++i)
            stopped.wait_for(guard, stop, std::chrono::seconds(1), [] { return false; });
        if (!stop.stop_requested())
            ::PostMessage(window, WM_EXITWAITEND, QOSApCount() <= 1);
    });
}

LRESULT CMgrQos::OnExitWaitEnd(WPARAM allGone, LPARAM)
{
    auto* host = GetServiceHost();
    if (!allGone)
        m_isBusy = false;
    if (host)
        host->SetExiting(false);
    if (allGone && host && host->GetWnd())
        host->GetWnd()->PostMessage(WM_CLOSE);
    return 0;
}

void CMgrQos::EndExitWait()
{
    m_exitWait = {};
    m_isBusy = false;
}
