#include "app/App.h"
#include "app/frame/AppMenu.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/LaunchBridge.h"
#include "app/frame/MainFrame.h"
#include "libs/alerts/AlertMgr.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeMessages.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/RwProxy.h"
#include "platform/file/path.h"
#include "platform/sys/process.h"
#include "platform/win/modal.h"
#include "platform/win/remote.h"
#include "services/LoginControl.h"
#include "services/LoginDialogs.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "services/WaitingOrders.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameCommands.h"
#include "shell/LinkUrl.h"
#include "shell/Messages.h"
#include "trade/login/NetworkSettingDlg.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "web/HtmlDataStore.h"

namespace {

constexpr UINT FirstAppHelp = CAppMenuMap::FirstCommand - CAppMenuMap::HelpOffset;
constexpr UINT LastAppHelp = CAppMenuMap::LastCommand - CAppMenuMap::HelpOffset;
constexpr UINT LaunchFailedText = 37171;
constexpr UINT ConfirmOthersText = 37181;
constexpr UINT ConfirmExitText = 37182;
constexpr UINT NextLoginText = 47430;

// By LoginState.
constexpr UINT LoginStateTexts[] = { 37374, 37375, 37376, 37379, 37378, 37377 };

// A program of its own, which an installation may bring.
CString GetLogCourier()
{
    return GetProgramFolder() + "/LogCourier";
}

bool HasHelp(const CString& applicationId)
{
    return IsLoggedIn() && !GetUserItem(UserItem::HelpAddress, applicationId).IsEmpty();
}
}

BEGIN_MESSAGE_MAP(CFrameMgr, CXTPFrameWnd)
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_WM_TIMECHANGE()
ON_WM_SYSCOMMAND()
ON_WM_COPYDATA()
ON_MESSAGE(WM_ANOTHERSTART, OnNewFrameRequest)
ON_MESSAGE(WM_FRAMEMGR_SHELLCOMMAND, OnShellCommand)
ON_MESSAGE(WM_FRAMEMGR_SERVERTIME, OnServerTimeNotice)
ON_MESSAGE(WM_FRAMEMGR_FRAMECLOSED, OnFrameClosed)
ON_MESSAGE(WM_FRAMEMGR_FRAMEGONE, OnFrameGone)
ON_MESSAGE(WM_FRAMEMGR_OFFLINELOGOUT, OnOfflineLogout)
ON_MESSAGE(WM_FRAMEMGR_LAUNCH, OnLaunchBridge)
ON_MESSAGE(WM_ALERT_SETUP, OnAlertSetup)
ON_MESSAGE(WM_ALERT_HISTORY, OnAlertHistory)
ON_MESSAGE(WM_XTP_TRAYICON, OnTrayMouse)
ON_MESSAGE(WM_FRAMEMGR_TRAYMENU, OnShowTrayMenu)
ON_COMMAND_RANGE(FirstAppHelp, manager_command::LastDisconnect, OnFrameCommand)
ON_COMMAND(manager_command::PaneAlertHistory, ShowAlertHistory)
ON_COMMAND(manager_command::ReloadKeys, OnReloadKeys)
ON_COMMAND_RANGE(manager_command::SendUsageLog, manager_command::SendUsageLog, OnFrameCommand)
ON_UPDATE_COMMAND_UI_RANGE(FirstAppHelp, manager_command::LastDisconnect, OnUpdateFrameCommand)
ON_UPDATE_COMMAND_UI(manager_command::SendUsageLog, OnUpdateFrameCommand)
END_MESSAGE_MAP()

// ---- Features -----------------------------------------------------------------------------------------------------

BOOL CFrameMgr::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    return m_features.RouteCommand(id, code, extra, handlerInfo)
        || CXTPFrameWnd::OnCmdMsg(id, code, extra, handlerInfo);
}

BOOL CFrameMgr::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    WindowGuard alive(this);
    bool isHandled = CXTPFrameWnd::OnWndMsg(message, wParam, lParam, result);
    return (alive && m_features.RouteMessage({ message, wParam, lParam }, *result)) || isHandled;
}

BOOL CFrameMgr::PreTranslateMessage(MSG* message)
{
    return m_features.Ask(&CFrameMgrFeature::PreTranslateMessage, *message)
        || CXTPFrameWnd::PreTranslateMessage(message);
}

ICompanionBridge* CFrameMgr::GetCompanionBridge()
{
    auto* companion = m_features.Find<ICompanionFeature>();
    return companion ? companion->GetCompanionBridge() : nullptr;
}

IWVApp* CFrameMgr::GetWVApp()
{
    auto* plugins = m_features.Find<IPluginFeature>();
    return plugins ? plugins->GetWVApp() : nullptr;
}

bool CFrameMgr::IsMiniMode() const
{
    auto* mini = m_features.Find<IMiniModeFeature>();
    return mini && mini->IsMiniMode();
}

void CFrameMgr::LeaveMiniMode()
{
    if (auto* mini = m_features.Find<IMiniModeFeature>())
        mini->ReturnToNormal();
}

BOOL CFrameMgr::ShowMiniTradeWithOrder(COrder* order, IMainFrame* frame)
{
    auto* windows = m_features.Find<IMiniTradeFeature>();
    return windows && order && frame && windows->ShowMiniTradeWithOrder(*order, *frame);
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CFrameMgr::OnFrameCommand(UINT id)
{
    if (id >= CAppMenuMap::FirstCommand && id <= CAppMenuMap::LastCommand) {
        LaunchApplication(id);
        return;
    }
    if (ShowLoginWindow(id))
        return;
    auto* hub = GetStockMgr();
    auto* settings = GetLoginSetting();
    switch (id) {
    case manager_command::TogglePopups:
        settings->ShowPopup = !settings->ShowPopup;
        GetApp().WriteProfileInt("Settings", "ShowPopup", settings->ShowPopup);
        break;
    case manager_command::NetworkSettings:
        ShowNetworkSettings();
        break;
    case manager_command::ChangePassword:
        if (IsTradeLoginMode())
            GetMgrGx2()->AskForNewPassword(0, GetMgrGx2()->GetTradeServiceText(0), false);
        else
            GetMgrQos()->DoChangePassword();
        break;
    case manager_command::SymbolLists:
        if (!SendToFirstRestoredMainFrame(WM_COMMAND, ::EditSymbolLists) && hub)
            hub->ShowSymbolListUI(m_hWnd);
        break;
    case manager_command::ColumnSets:
        if (!SendToFirstRestoredMainFrame(WM_COMMAND, EditColumnSets) && hub)
            hub->ShowTitleListUI(m_hWnd);
        break;
    case manager_command::AlertSettings:
        ShowAlertSettings({});
        break;
    case manager_command::AlertHistory:
        ShowAlertHistory();
        break;
    case manager_command::UpdateSystem:
        GetMgrRw()->RefreshSystem(GetActiveFrameOfUser());
        break;
    case manager_command::Help:
        ShowHelpOfCommand(id);
        break;
    case manager_command::Login:
    case manager_command::Logout:
        if (IsLoggedIn())
            ToggleLogin(0);
        else
            LogInWhenDialogsAreClosed();
        break;
    case manager_command::Exit:
        AskToExit();
        break;
    case manager_command::SendUsageLog:
        if (auto courier = StartProcess(GetLogCourier(), { "/UserID=" + settings->UserID() }))
            CloseHandle(courier);
        break;
    default:
        if (id >= FirstAppHelp && id <= LastAppHelp)
            ShowHelpOfCommand(id);
        else if (id >= manager_command::FirstConnect && id < manager_command::FirstDisconnect)
            GetMgrGx2()->SwitchTradeLogin(static_cast<int>(id - manager_command::FirstConnect), 1, 0);
        else if (id >= manager_command::FirstDisconnect && id <= manager_command::LastDisconnect)
            GetMgrGx2()->SwitchTradeLogin(static_cast<int>(id - manager_command::FirstDisconnect), 0, 0);
        break;
    }
}

LRESULT CFrameMgr::OnAlertSetup(WPARAM, LPARAM setup)
{
    if (setup && IsLoggedIn())
        ShowAlertSettings(reinterpret_cast<const AlertSetup*>(setup)->symbol);
    return 0;
}

void CFrameMgr::ShowAlertSettings(const CString& symbol)
{
    CQoAlertMgr::SetupAlert(GetSettingsFolder() + "\\Data", GetMgrAlert(), symbol, GetActiveFrameOfUser());
}

LRESULT CFrameMgr::OnAlertHistory(WPARAM, LPARAM)
{
    ShowAlertHistory();
    return 0;
}

void CFrameMgr::ShowAlertHistory()
{
    if (IsLoggedIn())
        CQoAlertMgr::AlertHistory(GetSettingsFolder(), GetMgrAlert(), GetActiveFrameOfUser());
}

void CFrameMgr::ShowNetworkSettings()
{
    CSingleDBChecker checker;
    if (checker.Check(this) && EditNetworkSettings(GetActiveFrameOfUser()))
        ShowAppMessage(GetString(NextLoginText));
}

bool CFrameMgr::GetHtmlData(const CString& key, CString& value)
{
    return CHtmlDataStore::OfUser().Read(key, value);
}

bool CFrameMgr::SetHtmlData(const CString& key, const CString& value)
{
    return CHtmlDataStore::OfUser().Write(key, value);
}

bool CFrameMgr::ShowAppHelp(const CString& applicationId)
{
    CLinkUrl link;
    auto* frame = GetActiveFrameOfUser();
    return frame && link.Parse(AppValues().ReplaceUrlMacros(GetUserItem(UserItem::HelpAddress, applicationId)))
        && frame->OpenUrl(MakeHelpAddress(link.GetPath(), link.GetQuery()));
}

void CFrameMgr::ShowHelpOfCommand(UINT id)
{
    auto* program = m_appMenu->Find(id + CAppMenuMap::HelpOffset);
    ShowAppHelp(program ? program->id : AppValues().Identity().id);
}

void CFrameMgr::OnUpdateFrameCommand(CCmdUI* command)
{
    auto id = command->m_nID;
    bool isLoggedIn = IsLoggedIn();
    auto* settings = GetLoginSetting();
    auto* trade = GetMgrGx2();
    if (id >= CAppMenuMap::FirstCommand && id <= CAppMenuMap::LastCommand) {
        command->Enable(m_appMenu->Find(id) != nullptr);
        return;
    }
    if (id == manager_command::Help || (id >= FirstAppHelp && id <= LastAppHelp)) {
        auto* program = m_appMenu->Find(id + CAppMenuMap::HelpOffset);
        command->Enable(HasHelp(program ? program->id : AppValues().Identity().id));
        return;
    }
    if (id >= manager_command::FirstConnect && id <= manager_command::LastDisconnect) {
        bool connects = id < manager_command::FirstDisconnect;
        int index
            = static_cast<int>(id - (connects ? manager_command::FirstConnect : manager_command::FirstDisconnect));
        command->Enable(isLoggedIn && trade && index < trade->GetTradeServiceCount()
            && (trade->TradeConnState(index) == 0) == connects);
        return;
    }
    switch (id) {
    case manager_command::TogglePopups:
        command->Enable(settings != nullptr);
        command->SetCheck(settings && settings->ShowPopup);
        break;
    case manager_command::ChangePassword:
        command->Enable(isLoggedIn && settings->AutoPro != AutoLoginForced);
        break;
    case manager_command::SymbolLists:
    case manager_command::ColumnSets:
    case manager_command::AlertSettings:
    case manager_command::AlertHistory:
    case manager_command::UpdateSystem:
    case manager_command::Logout:
        command->Enable(isLoggedIn);
        break;
    case manager_command::SendUsageLog:
        command->Enable(isLoggedIn && PathFileExists(GetLogCourier()));
        break;
    case manager_command::Login:
        command->Enable(!isLoggedIn);
        break;
    case manager_command::NetworkSettings:
    case manager_command::Exit:
        command->Enable();
        break;
    default:
        command->Enable(CanShowLoginWindow(id));
        break;
    }
}

bool CFrameMgr::IsCommandEnabled(UINT id)
{
    struct State : CCmdUI {
        void Enable(BOOL on) override { isEnabled = on; }
        void SetCheck(int) override { }
        bool isEnabled = false;
    } state;
    state.m_nID = id;
    OnCmdMsg(id, CN_UPDATE_COMMAND_UI, &state, nullptr);
    return state.isEnabled;
}

void CFrameMgr::LaunchApplication(UINT id)
{
    auto* item = m_appMenu->Find(id);
    bool isStarted = false;
    if (item && item->executable.IsEmpty())
        ShowAppMessage(FormatText("Error Command %s(%d)!", item->name, id));
    else if (item)
        isStarted = QOSWinExec(AppValues().Identity().id, item->executable, "") != 0;
    if (isStarted)
        return;
    CString text;
    text.Format(LaunchFailedText, item ? item->name : CString());
    ShowAppMessage(text);
}

void CFrameMgr::AskToExit()
{
    auto warning = WarnOfWaitingOrders();
    if (!IsTradeLoginMode() || !warning.IsEmpty()) {
        bool isAlone = QOSApCount() <= 1 && m_frames.empty();
        if (ShowAppMessage(GetString(isAlone ? ConfirmExitText : ConfirmOthersText) + warning, nullptr,
                MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2)
            != IDYES)
            return;
    }
    ExitApplication();
}

// ---- Login --------------------------------------------------------------------------------------------------------

// A dialog that outlasted a logout would go on with the pages and files of whoever comes next.
void CFrameMgr::LogInWhenDialogsAreClosed()
{
    constexpr UINT RetryMs = 200;
    bool wasWaiting = KillTimer(LoginTimer);
    if (IsLoggedIn())
        return;
    if (GetModalWindows().empty() || GetLoginDialogs().IsLoginDialogOpen(false))
        return ToggleLogin(0);
    if (!wasWaiting)
        CWnd::FromHandle(GetModalWindows().back())->SetForegroundWindow();
    SetTimer(LoginTimer, RetryMs);
}

CString CFrameMgr::GetLoginStateText(int state)
{
    return state >= 0 && state < static_cast<int>(std::size(LoginStateTexts)) ? GetString(LoginStateTexts[state])
                                                                              : CString();
}

void CFrameMgr::SetLoginState(int state, const CString& text)
{
    m_loginState = state;
    ShowLoginInTray(state);
    ShowStateInLoginWindows(state);
    if (state == StateConnected) {
        InitAlertCentre(); // which hits are today's is known only now
        if (auto* settings = GetLoginSetting())
            settings->LoadSave(false);
    }
    if (state == StateLoggedOut || state == StateLoggedIn) {
        QueueNotice(0, GetLoginStateText(state));
        QueueNotice(1, GetLoginStateText(state));
    }
    m_features.Tell(&CFrameMgrFeature::OnLoginState, state);
    for (auto* frame : std::vector(m_frames)) {
        frame->OnLoginStateChanged(state);
        if (m_loginState != state) // its clock has logged the user out again, and all have heard of that
            return;
    }
    QOSCall("", -1, QOSC_State, CString(FormatText("%d %s", state, text)));
}

LRESULT CFrameMgr::OnOfflineLogout(WPARAM, LPARAM)
{
    WriteProgramLog(LogWarning, "Do Offline logout\n");
    if (GetLoginState() != 0)
        Logout(1);
    ShowLogoutNotice(GetMgrQos()->GetMaintenanceNotice());
    return 1;
}

LRESULT CFrameMgr::OnLaunchBridge(WPARAM kind, LPARAM parameter)
{
    auto* settings = GetLoginSetting();
    auto* text = reinterpret_cast<const CString*>(parameter);
    if (!settings || !text)
        return 1;
    switch (auto step = TakeLaunchRequest(static_cast<LaunchKind>(kind), *text, IsLoggedIn(), *settings)) {
    case LaunchStep::LogIn:
        WriteProgramLog(LogInformation, "A launch token arrived");
        PostMessage(WM_COMMAND, manager_command::Login);
        break;
    case LaunchStep::LogOut:
        ToggleLogin(1);
        break;
    case LaunchStep::Reload:
    case LaunchStep::LogInAgain:
        StockMgr()->PostMessage(WM_TRADE_REQUERY, step == LaunchStep::LogInAgain);
        break;
    case LaunchStep::None:
        break;
    }
    return 1;
}
