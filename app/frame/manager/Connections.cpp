/*
 * Carries the login session through the program. Commands, a retry timer and launch requests begin
 * or end a login, and SetLoginState passes each new state on to the login windows, the features,
 * the frames and finally the QOS side. The login windows exist only between CreateWindows and
 * DestroyWindows, so the methods that use them check m_windows first. Messages for the logs are
 * stored even while there are no windows. Much here can run again before it has returned, so the
 * order of steps and the second look at m_loginState matter.
 */
#include "app/frame/manager/Connections.h"

#include "app/App.h"
#include "app/frame/ConnectionDisplay.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/LaunchBridge.h"
#include "app/frame/LoginWindows.h"
#include "app/frame/MainFrame.h"
#include "app/frame/manager/FirmPrograms.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeMessages.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/RwProxy.h"
#include "pages/XmlConfigMgr.h"
#include "platform/win/modal.h"
#include "services/LoginControl.h"
#include "services/LoginDialogs.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "services/WaitingOrders.h"
#include "shell/FrameMessages.h"
#include "trade/login/NetworkSettingDlg.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT LogoutCaption = 37030;
constexpr UINT LoginLink = 37067;
constexpr UINT LinkIcon = 6546;
constexpr UINT NextLoginText = 47430;

// By LoginState.
constexpr UINT LoginStateTexts[] = { 37374, 37375, 37376, 37379, 37378, 37377 };

}

REGISTER_FEATURE(CConnections, -1) // its windows outlast those of the other features

BEGIN_MESSAGE_MAP(CConnections, CFrameMgrFeature)
ON_WM_TIMER()
ON_MESSAGE(WM_FRAMEMGR_LAUNCH, OnLaunchBridge)
ON_COMMAND_RANGE(manager_command::Login, manager_command::Logout, OnLoginCommand)
ON_UPDATE_COMMAND_UI_RANGE(manager_command::Login, manager_command::Logout, OnUpdateLoginCommand)
ON_COMMAND(manager_command::TogglePopups, OnTogglePopups)
ON_UPDATE_COMMAND_UI(manager_command::TogglePopups, OnUpdateTogglePopups)
ON_COMMAND(manager_command::NetworkSettings, ShowNetworkSettings)
ON_UPDATE_COMMAND_UI(manager_command::NetworkSettings, OnUpdateAlways)
ON_COMMAND(manager_command::ChangePassword, OnChangePassword)
ON_UPDATE_COMMAND_UI(manager_command::ChangePassword, OnUpdateChangePassword)
ON_COMMAND_RANGE(manager_command::ConnectionStatus, manager_command::UserDetails, OnLoginWindow)
ON_COMMAND_RANGE(manager_command::ShowQuoteLog, manager_command::ShowReportLog, OnLoginWindow)
ON_COMMAND_RANGE(manager_command::HistorySchedule, manager_command::HistorySchedule, OnLoginWindow)
ON_UPDATE_COMMAND_UI(manager_command::ConnectionStatus, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(manager_command::ShowQuoteLog, manager_command::ShowReportLog, OnUpdateAlways)
ON_UPDATE_COMMAND_UI(manager_command::UserDetails, OnUpdateWindowOfUser)
ON_UPDATE_COMMAND_UI(manager_command::HistorySchedule, OnUpdateWindowOfUser)
ON_COMMAND_RANGE(manager_command::FirstConnect, manager_command::LastDisconnect, OnConnectService)
ON_UPDATE_COMMAND_UI_RANGE(manager_command::FirstConnect, manager_command::LastDisconnect, OnUpdateConnectService)
END_MESSAGE_MAP()

CConnections::CConnections(IFeatureFrameMgr& manager)
    : CFrameMgrFeature(manager)
{
}

// LoginWindows is a complete type here, which the unique_ptr needs to delete it.
CConnections::~CConnections() = default;

// CFirmPrograms must already be among the manager's features, as the windows are built with its
// programs.
void CConnections::CreateWindows()
{
    m_windows = std::make_unique<LoginWindows>(Manager().GetFeatures().Find<CFirmPrograms>()->GetPrograms());
}

// From here on the other methods skip the windows, while QueueNotice still writes to the stored
// log.
void CConnections::DestroyWindows()
{
    m_windows.reset();
}

void CConnections::Term()
{
    ManagerWnd()->KillTimer(m_loginTimer); // nobody logs in any more
    DestroyWindows();
}

// ---- Windows ------------------------------------------------------------------------------------------------------

bool CConnections::ShowLoginWindow(UINT command)
{
    // The template id tells the manager which dialog it is given.
    auto show = [this](CDialog& dialog) { return Manager().ShowModelessDialog(&dialog, dialog.GetTemplateId()); };
    // False means the command has not been dealt with, just as for an unknown one.
    if (!m_windows)
        return false;
    switch (command) {
    case manager_command::ConnectionStatus:
        show(m_windows->status);
        RwSymbolInfoToLog();
        return true;
    case manager_command::UserDetails:
        if (show(m_windows->userInfo))
            m_windows->userInfo.Refresh();
        return true;
    case manager_command::ShowQuoteLog:
    case manager_command::ShowReportLog:
        // The logs are indexed by the same kinds that QueueNotice gives its items.
        show(m_windows->logs[command == manager_command::ShowQuoteLog ? QuoteLog : ReportLog]);
        return true;
    case manager_command::HistorySchedule:
        show(m_windows->schedule);
        return true;
    default:
        return false;
    }
}

// The status window hears of every state, the others only of those that concern them. The
// scheduler gets its jobs at StateLoggedIn but runs only from StateConnected until the logout.
void CConnections::ShowStateInLoginWindows(int state)
{
    if (!m_windows)
        return;
    UpdateCommStatusState(state);
    auto& schedule = m_windows->schedule;
    if (state == StateLoggingIn) {
        m_windows->notice.Close(); // of the last logout
    } else if (state == StateLoggedIn) {
        schedule.SetJobs(ReadHistJobs(GetXmlConfigMgr()->GetSchedules()));
    } else if (state == StateConnected) {
        schedule.StartScheduler();
    } else if (state == StateLoggedOut) {
        schedule.StopScheduler();
        // Posted, so the dialog closes as if cancelled, but only after the current state change
        // has been handled.
        schedule.PostMessage(WM_COMMAND, IDCANCEL);
    }
}

void CConnections::SetConnStatus(int code)
{
    m_connStatus = code;
    // The status window is refreshed for every code; the costlier recolouring below follows only
    // when quotes turn live or stop being so.
    if (m_windows)
        m_windows->status.RefreshState();
    bool isLive = AreQuotesLiveAfter(code, AreQuotesLive());
    if (isLive == AreQuotesLive())
        return;
    // Set before the frames and the host are told, so that whoever asks AreQuotesLive meanwhile
    // gets the new answer.
    SetQuotesLive(isLive);
    for (auto* frame : GetAppFrameMgr()->GetFrames())
        frame->ApplyWorkspaceColors(frame->GetCurrentWorkspace());
    TellHost(&IUserFilesHost::RefreshColors);
}

void CConnections::UpdateCommStatusState(int state)
{
    if (m_windows)
        m_windows->status.SetConnStatus(state, GetLoginStateText(state));
}

// Zero means the quote log, any other value the report log.
void CConnections::QueueNotice(int log, const CString& text, int)
{
    CommLogItem item { log ? ReportLog : QuoteLog, COleDateTime::GetCurrentTime(), text };
    // Stored first and whether or not there are windows; the log window, if there is one, only
    // gets the same item added.
    AppendCommLog(item);
    if (m_windows)
        m_windows->logs[item.kind].AddItems({ &item, 1 });
}

// ---- Notices ------------------------------------------------------------------------------------------------------

bool CConnections::MayShowPopup() const
{
    // All three must hold: the windows exist, the user wants popups, and no frame is in DispMode2.
    // Because of the first, ShowLogoutNotice can use m_windows without a check of its own.
    return m_windows && GetLoginSetting()->ShowPopup
        && std::ranges::none_of(GetFeatureFrames(), [](auto* frame) { return frame->IsDispMode2(); });
}

void CConnections::ShowLogoutNotice(const CString& text)
{
    // Logged before the popup is decided on, so the reason for the logout can be read later even
    // if no popup appears.
    QueueNotice(QuoteLog, text);
    if (!MayShowPopup())
        return;
    // The notice may stay open for a while, so the state is checked when its link is clicked. The
    // command is posted so that the click has been handled before the login starts.
    auto logIn = [this] {
        if (m_loginState == StateLoggedOut)
            ManagerWnd()->PostMessage(WM_COMMAND, manager_command::Login);
    };
    m_windows->notice.ShowNotice(
        { GetString(LogoutCaption), text, GetString(LoginLink), LinkIcon, logIn }, ManagerWnd());
}

void CConnections::SetConnectLogText(int state, const CString& text)
{
    // Logs a state only when it differs from the last one. The states 3, 3, 4 after another state
    // give two entries, and a new text for the same state gives none.
    if (std::exchange(m_connectLogState, state) != state)
        QueueNotice(QuoteLog, text);
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CConnections::OnTimer(UINT_PTR id)
{
    if (id == m_loginTimer)
        LogInWhenDialogsAreClosed();
}

// Whoever is to log in again has been told, and is asked only for the orders that would end.
void CConnections::OnLoginCommand(UINT)
{
    // The command's id plays no part: what happens depends on whether a user is logged in now,
    // which may have changed since the command was posted.
    if (IsLoggedIn())
        ToggleLogin(m_isReloginDue && !AreOrdersWaiting());
    else
        LogInWhenDialogsAreClosed();
    m_isReloginDue = false; // also when the user has stayed: a later logout is one for good
}

void CConnections::OnUpdateLoginCommand(CCmdUI* command)
{
    // Enables just one of the two commands. With a user logged in, Logout compares true with true
    // and is on, while Login compares true with false and is off.
    command->Enable(IsLoggedIn() == (command->m_nID == manager_command::Logout));
}

void CConnections::OnTogglePopups()
{
    auto* settings = GetLoginSetting();
    settings->ShowPopup = !settings->ShowPopup;
    // Written at once, so the choice doesn't depend on a later saving of settings.
    GetApp().WriteProfileInt("Settings", "ShowPopup", settings->ShowPopup);
}

void CConnections::OnUpdateTogglePopups(CCmdUI* command)
{
    auto* settings = GetLoginSetting();
    // OnTogglePopups relies on this, as it uses the settings without a check.
    command->Enable(settings != nullptr);
    command->SetCheck(settings && settings->ShowPopup);
}

void CConnections::OnChangePassword()
{
    // In trade login mode the password is that of the first trade service, otherwise that of the
    // QOS login.
    if (IsTradeLoginMode())
        GetMgrGx2()->AskForNewPassword(0, GetMgrGx2()->GetTradeServiceText(0), false);
    else
        GetMgrQos()->DoChangePassword();
}

void CConnections::OnUpdateChangePassword(CCmdUI* command)
{
    // With a forced automatic login the password can't be changed here.
    command->Enable(IsLoggedIn() && GetLoginSetting()->AutoPro != AutoLoginForced);
}

void CConnections::OnUpdateWindowOfUser(CCmdUI* command)
{
    command->Enable(m_loginState != StateLoggedOut);
}

void CConnections::OnConnectService(UINT id)
{
    // Connect ids lie below the disconnect ids, and each range counts the services from 0.
    // FirstDisconnect + 2 therefore disconnects service 2.
    bool connects = id < manager_command::FirstDisconnect;
    auto first = connects ? manager_command::FirstConnect : manager_command::FirstDisconnect;
    GetMgrGx2()->SwitchTradeLogin(static_cast<int>(id - first), connects, false);
}

void CConnections::OnUpdateConnectService(CCmdUI* command)
{
    auto* trade = GetMgrGx2();
    bool connects = command->m_nID < manager_command::FirstDisconnect;
    auto first = connects ? manager_command::FirstConnect : manager_command::FirstDisconnect;
    int index = static_cast<int>(command->m_nID - first);
    // Where none has started, logging in tells why.
    bool isThere = trade && (index < trade->GetTradeServiceCount() || !DescribeServiceFailures().IsEmpty());
    // State 0 counts as not connected: it enables the service's Connect and disables its
    // Disconnect, and any other state does the reverse.
    command->Enable(IsLoggedIn() && isThere && (trade->TradeConnState(index) == 0) == connects);
}

// ---- States ------------------------------------------------------------------------------------------

// No dialog outlasts a logout: it works on the pages and files of its user.
void CConnections::LogInWhenDialogsAreClosed()
{
    constexpr UINT RetryMs = 200;
    // KillTimer succeeds only if the timer was running, which tells a retry from a first attempt.
    // It also makes sure that no tick follows once the login goes ahead.
    bool wasWaiting = ManagerWnd()->KillTimer(m_loginTimer);
    // The user may have been logged in while this was waiting; toggling would then log out again.
    if (IsLoggedIn())
        return;
    // An open login dialog is no obstacle, although it may be among the modal windows.
    if (GetModalWindows().empty() || GetLoginDialogs().IsLoginDialogOpen(false))
        return ToggleLogin(0);
    // Only the first attempt brings the last dialog to the front. Doing so at every retry would
    // take the focus from the user five times a second.
    if (!wasWaiting)
        CWnd::FromHandle(GetModalWindows().back())->SetForegroundWindow();
    ManagerWnd()->SetTimer(m_loginTimer, RetryMs);
}

// The table must follow the order of LoginState. State 1 gives text 37375, while -1 or 6 lies
// outside and gives an empty string.
CString CConnections::GetLoginStateText(int state)
{
    return state >= 0 && state < static_cast<int>(std::size(LoginStateTexts)) ? GetString(LoginStateTexts[state])
                                                                              : CString();
}

void CConnections::SetLoginState(int state, const CString& text)
{
    // Stored before anyone is told, because those told may ask for it or set another state, which
    // the loop below recognises by comparing.
    m_loginState = state;
    ShowStateInLoginWindows(state);
    if (state == StateConnected) {
        TellHost(&IAlertHost::InitAlertCentre); // which hits are today's is known only now
        if (auto* settings = GetLoginSetting())
            settings->LoadSave(false);
    }
    // Only the beginning and the end of a session go into both logs; the states between would just
    // fill them.
    if (state == StateLoggedOut || state == StateLoggedIn) {
        QueueNotice(0, GetLoginStateText(state));
        QueueNotice(1, GetLoginStateText(state));
    }
    AllFeatures().Tell(&CFrameMgrFeature::OnLoginState, state);
    for (auto* frame : GetFeatureFrames()) {
        frame->GetFeatures().Find<CConnectionDisplay>()->OnLoginStateChanged(state);
        if (m_loginState != state) // its clock has logged the user out again, and all have heard of that
            return;
    }
    // The number comes first so that a receiver can read it with atoi, as the symbol trees do with
    // QOSC_State. It is sent last, and only for a state that still holds.
    QOSCall("", -1, QOSC_State, CString(FormatText("%d %s", state, text)));
}

LRESULT CConnections::OnLaunchBridge(WPARAM kind, LPARAM parameter)
{
    auto* settings = GetLoginSetting();
    // The text belongs to the sender and must live until this returns, so the message has to be
    // sent, not posted.
    auto* text = reinterpret_cast<const CString*>(parameter);
    if (!settings || !text)
        return 1;
    switch (auto step = TakeLaunchRequest(static_cast<LaunchKind>(kind), *text, IsLoggedIn(), *settings)) {
    case LaunchStep::LogIn:
        WriteProgramLog(LogInformation, "A launch token arrived");
        // Posted, so the sender has its answer before a login dialog can hold it up.
        ManagerWnd()->PostMessage(WM_COMMAND, manager_command::Login);
        break;
    case LaunchStep::LogOut:
        ToggleLogin(1);
        break;
    case LaunchStep::Reload:
    case LaunchStep::LogInAgain:
        // Both steps ask the trade hub to query again; the parameter tells whether a new login is
        // wanted as well.
        GetTradeHub()->PostMessage(WM_TRADE_REQUERY, step == LaunchStep::LogInAgain);
        break;
    case LaunchStep::None:
        break;
    }
    return 1;
}

void CConnections::ShowNetworkSettings()
{
    // Lives until the end of the method and so spans the dialog. If its check fails, the settings
    // don't open.
    CSingleDBChecker checker;
    // The message appears only if the dialog reports that the settings were accepted.
    if (checker.Check(ManagerWnd()) && EditNetworkSettings(ActiveFrameWnd()))
        Manager().ShowAppMessage(GetString(NextLoginText), nullptr, MB_OK);
}
