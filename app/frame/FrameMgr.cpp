#include "app/frame/FrameMgr.h"

#include "app/App.h"
#include "app/frame/LaunchBridge.h"
#include "app/frame/MainFrame.h"
#include "app/frame/manager/Connections.h"
#include "app/frame/manager/FirmPrograms.h"
#include "app/ShellCmd.h"
#include "app/Splash.h"
#include "app/StartTimes.h"
#include "libs/alerts/SymbolAlertData.h"
#include "libs/alerts/SymbolAlertMgr.h"
#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/text/Texts.h"
#include "pages/pane/ModeTemplate.h"
#include "platform/dlg/dialog.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "platform/sys/monitor.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/modal.h"
#include "platform/win/remote.h"
#include "services/CloudListHost.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "services/WaitingOrders.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "trade/login/CommLogDlg.h"
#include "util/ProgramLog.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CFrameMgr, CXTPFrameWnd)

namespace {

constexpr UINT StockMgrId = 1001;
constexpr UINT TooManyFramesCode = 35002;
constexpr UINT TooManyFramesText = 35006;
constexpr UINT SystemOpenText = 37487;
constexpr UINT SystemClosedText = 37488;
constexpr int FramesPerMonitor = 2;
constexpr UINT ConfirmOthersText = 37181;
constexpr UINT ConfirmExitText = 37182;
constexpr const char* FramesSection = "Settings";
constexpr const char* LastFrameNumbers = "LastFrames";
constexpr std::string_view ShellMark = "ShellCmd:";

CString GetFrameMgrClass()
{
    return "ZoltFrameMgr" + GetApp().GetInstanceName();
}
}

BEGIN_MESSAGE_MAP(CFrameMgr, CXTPFrameWnd)
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_WM_SYSCOMMAND()
ON_WM_COPYDATA()
ON_MESSAGE(WM_ANOTHERSTART, OnNewFrameRequest)
ON_MESSAGE(WM_FRAMEMGR_SHELLCOMMAND, OnShellCommand)
ON_MESSAGE(WM_FRAMEMGR_FRAMECLOSED, OnFrameClosed)
ON_MESSAGE(WM_FRAMEMGR_FRAMEGONE, OnFrameGone)
ON_COMMAND(manager_command::Exit, AskToExit)
ON_UPDATE_COMMAND_UI(manager_command::Exit, OnUpdateExit)
END_MESSAGE_MAP()

CFrameMgr* GetAppFrameMgr()
{
    return GetApp().GetFrameMgr();
}

CFrameMgr::CFrameMgr() = default;

CFrameMgr::~CFrameMgr()
{
    if (::GetFrameMgr() == this)
        SetFrameMgr(nullptr);
}

// ---- Start --------------------------------------------------------------------------------------------------------

BOOL CFrameMgr::PreCreateWindow(CREATESTRUCT& create)
{
    if (!CXTPFrameWnd::PreCreateWindow(create))
        return FALSE;
    static CString name;
    name = GetFrameMgrClass();
    WNDCLASS ours;
    GetClassInfo(create.lpszClass, &ours);
    ours.lpszClassName = name;
    ours.isPublic = true; // a second start of the program finds it
    AfxRegisterClass(ours);
    create.lpszClass = name;
    return TRUE;
}

// All frames take the pictures of their commands from here. Bars of texts have none.
static void LoadCommandIcons()
{
    auto* library = GetModuleResources(AfxGetResourceHandle());
    for (auto bar : library ? library->ListIds(ResourceKind::ToolBar) : std::vector<uint32_t>())
        XTPImageManager()->SetIcons(bar);
}

BOOL CFrameMgr::Init(int extraFrames)
{
    CTickMeter meter("CFrameMgr::Init");
    m_extraFrames = extraFrames;
    if (!Create(nullptr, "", 0))
        return FALSE;
    SetFrameMgr(this);
    auto* services = Services().GetQocMgr();
    m_features.Create(*this);
    services->SetHost(this);
    InitQocData();
    if (!services->InitPos(this))
        return FALSE;
    MarkTime("service managers");
    if (!InitStockMgr())
        return FALSE;
    MarkTime("symbol hub");
    TellHost(&IUserFilesHost::ReloadDefaults);
    if (!m_features.RunStep(&CFrameMgrFeature::Init))
        return FALSE;
    SetVersionType(1);
    return TRUE;
}

void CFrameMgr::InitQocData()
{
    if (auto* settings = GetLoginSetting())
        settings->LoadSave(true);
    m_features.Find<CFirmPrograms>()->GetPrograms().Load();
    m_features.Find<CConnections>()->CreateWindows();
    LoadCommandIcons();
    MarkTime("pictures of commands");
    for (int log : { ReportLog, QuoteLog })
        TellHost(&IConnectionHost::QueueNotice, log, GetString(SystemOpenText), 0);
}

bool CFrameMgr::InitStockMgr()
{
    m_stockMgr = std::make_unique<CStockMgr>();
    // Before a login the service names no user yet; the hub then waits for it.
    return m_stockMgr->Create(this, StockMgrId) && (m_stockMgr->Init(), true);
}

// ---- Main frames --------------------------------------------------------------------------------------------------

IMainFrame* CFrameMgr::GetMainFrame(int index)
{
    return GetFrame(index);
}
IMainFrame* CFrameMgr::GetActiveMainFrame()
{
    return GetActiveFrameOfUser();
}

CMainFrame* CFrameMgr::GetFrame(int index) const
{
    return index >= 0 && index < GetMainFrameCount() ? m_frames[index] : nullptr;
}

CMainFrame* CFrameMgr::GetActiveFrameOfUser() const
{
    auto* active = CWnd::GetActiveWindow();
    auto found = std::ranges::find_if(
        m_frames, [&](auto* frame) { return active && (frame == active || active->GetTopLevelOwner() == frame); });
    return found != m_frames.end() ? *found : GetFrame(0);
}

int CFrameMgr::NextFrameNumber() const
{
    int number = 1;
    while (IsFrameNumberTaken(number))
        ++number;
    return number;
}

bool CFrameMgr::IsFrameNumberTaken(int number) const
{
    return std::ranges::any_of(m_frames, [&](auto* frame) { return frame->FrameNumber() == number; });
}

// Each number has its own pages and bars: those that the user saw last come back.
int CFrameMgr::NextFrameNumberAtStart() const
{
    auto numbers = GetApp().GetProfileString(FramesSection, NameOnThisDesk(LastFrameNumbers));
    for (int start = 0; start >= 0;) {
        int number = std::atoi(numbers.Tokenize(",", start));
        if (number > 0 && !IsFrameNumberTaken(number))
            return number;
    }
    return NextFrameNumber();
}

CString NameOnThisDesk(const char* value)
{
    auto* monitors = Services().GetMonitor();
    int count = monitors ? monitors->GetCount() : 1;
    return count > 1 ? CString(FormatText("%s%d", value, count)) : CString(value);
}

void CFrameMgr::KeepOpenFrames() const
{
    int count = GetMainFrameCount();
    auto* monitors = Services().GetMonitor();
    GetApp().WriteProfileInt(
        FramesSection, NameOnThisDesk("LastMonitorOpened"), monitors && count == monitors->GetCount() ? 0 : count);
    CString numbers;
    for (auto* frame : m_frames)
        numbers.AppendFormat(numbers.IsEmpty() ? "%d" : ",%d", frame->FrameNumber());
    GetApp().WriteProfileString(FramesSection, NameOnThisDesk(LastFrameNumbers), numbers);
}

BOOL CFrameMgr::CreateMainFrames(FrameRequest request, CMainFrame* asking)
{
    if (!GetSafeHwnd() || m_isClosing)
        return FALSE;
    auto* monitors = Services().GetMonitor();
    int places = std::max(1, (monitors ? monitors->GetCount() : 1) + m_extraFrames);
    if (GetMainFrameCount() >= FramesPerMonitor * places) {
        _qoSetErrCode(TooManyFramesCode);
        CString text;
        text.Format(TooManyFramesText, FramesPerMonitor, GetString(texts::ProgramTitle));
        ShowAppMessage(text, asking, MB_ICONEXCLAMATION);
        return FALSE;
    }
    int count = request == FrameRequest::Start ? places - GetMainFrameCount() : 1;
    if (request == FrameRequest::Start && m_lastOpenedCap > 0)
        count = std::min(count, m_lastOpenedCap);
    for (int i = 0; i < count; ++i) {
        auto* frame = new CMainFrame;
        frame->SetFrameNumber(request == FrameRequest::Start ? NextFrameNumberAtStart() : NextFrameNumber());
        if (!frame->LoadFrame(CMainFrame::ResourceId, WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE))
            return FALSE;
        m_frames.push_back(frame);
        frame->ShowInitialLayout(request, asking);
        m_features.Tell(&CFrameMgrFeature::OnMainFrameCreated, *frame);
    }
    RefreshFrameTitles();
    if (auto* front = request == FrameRequest::Start ? GetFrame(0) : GetFrame(GetMainFrameCount() - 1))
        BringWindowToFront(front);
    return TRUE;
}

BOOL CFrameMgr::RemoveMainFrame(CMainFrame* frame)
{
    if (!std::erase(m_frames, frame))
        return FALSE;
    m_features.Tell(&CFrameMgrFeature::OnMainFrameGone, *frame);
    if (m_frames.empty())
        QuitIfLastApplication();
    RefreshFrameTitles();
    return TRUE;
}

// They name the workspace only while there are several frames.
void CFrameMgr::RefreshFrameTitles()
{
    for (auto* frame : m_frames)
        frame->OnUpdateFrameTitle(TRUE);
}

BOOL CFrameMgr::SendToAllMainFrames(UINT message, WPARAM wParam, LPARAM lParam, bool onlyWhenReady)
{
    if (m_frames.empty() || (onlyWhenReady && !GetApp().IsInitStateReached()))
        return FALSE;
    for (auto* frame : std::vector(m_frames)) {
        if (std::ranges::find(m_frames, frame) != m_frames.end())
            frame->SendMessage(message, wParam, lParam);
    }
    return TRUE;
}

void CFrameMgr::SetVersionType(int type)
{
    if (type == GetRestrictedUIMode())
        return;
    m_versionType = type;
    SendToAllMainFrames(WM_FRAME_RESTORE, RestoreBars);
}

BOOL CFrameMgr::SendToFirstRestoredMainFrame(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto found = std::ranges::find_if(m_frames, [](auto* frame) { return !frame->IsIconic(); });
    if (!GetApp().IsInitStateReached() || found == m_frames.end())
        return FALSE;
    (*found)->SendMessage(message, wParam, lParam);
    return TRUE;
}

// ---- Commands of other starts -------------------------------------------------------------------------------------

BOOL NotifyRunningInstance()
{
    auto running = FindRemoteWindow(GetFrameMgrClass());
    if (running)
        PostMessage(running, WM_ANOTHERSTART);
    return running != nullptr;
}

BOOL SendShellCommandToRunningInstance(const CString& arguments)
{
    auto running = FindRemoteWindow(GetFrameMgrClass());
    auto text = CString(ShellMark) + arguments;
    COPYDATASTRUCT data { 0, static_cast<DWORD>(text.GetLength()), const_cast<char*>(text.GetString()) };
    if (running)
        SendMessage(running, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data));
    return running != nullptr;
}

LRESULT CFrameMgr::OnNewFrameRequest(WPARAM, LPARAM)
{
    if (KillTimer(CloseTimer)) { // the end has waited for an order
        m_isClosing = m_isExiting = m_isEndUnasked = false;
        GetApp().SetUpgradeInstaller({});
    } else if (!IsLoggedIn()) // another frame would hide the login
        return PostMessage(WM_COMMAND, manager_command::Login);
    LeaveMiniMode();
    return CreateMainFrames(FrameRequest::Quotes);
}

// The sender waits: what may take long runs later. What is no command is a symbol.
BOOL CFrameMgr::OnCopyData(CWnd*, COPYDATASTRUCT* data)
{
    if (!data || !data->lpData)
        return FALSE;
    std::string_view text(static_cast<const char*>(data->lpData), data->cbData);
    if (auto command = ReadLaunchCommand(CString(text))) {
        if (!command->text.IsEmpty())
            SendMessage(
                WM_FRAMEMGR_LAUNCH, static_cast<WPARAM>(command->kind), reinterpret_cast<LPARAM>(&command->text));
    } else if (text.starts_with(ShellMark)) {
        PostMessage(WM_FRAMEMGR_SHELLCOMMAND, reinterpret_cast<WPARAM>(new CString(text.substr(ShellMark.size()))));
    } else if (auto* frame = GetFrame(0); frame && !text.empty()) {
        frame->SetSymbolBoxText(CString(text));
        frame->PostMessage(WM_COMMAND, SubmitSymbol);
    }
    return FALSE;
}

LRESULT CFrameMgr::OnShellCommand(WPARAM text, LPARAM)
{
    std::unique_ptr<CString> arguments(reinterpret_cast<CString*>(text));
    auto command = arguments ? ParseShellCmd(*arguments) : std::nullopt;
    LeaveMiniMode();
    if (!command || command->kind != 1)
        return 1;
    SetPendingShellCmd(*command);
    if (auto* frame = GetActiveFrameOfUser(); frame && GetLoginState() >= StateLoggedIn)
        RunPendingShellCmd(*frame);
    return 1;
}

// ---- The end ------------------------------------------------------------------------------------------------------

void CFrameMgr::LeaveMiniMode(CWnd* front)
{
    if (auto* mini = m_features.Find<IMiniModeFeature>())
        mini->ReturnToNormal(front);
}

void CFrameMgr::OnTimer(UINT_PTR id)
{
    if (id == ExitTimer)
        ExitApplication();
    else if (id == CloseTimer)
        SendMessage(WM_CLOSE);
    else
        CXTPFrameWnd::OnTimer(id);
}

void CFrameMgr::AskToExit()
{
    auto ask = [&](const CString& warning) {
        bool isAlone = QOSApCount() <= 1 && m_frames.empty();
        return (IsTradeLoginMode() && warning.IsEmpty())
            || ShowAppMessage(GetString(isAlone ? ConfirmExitText : ConfirmOthersText) + warning, nullptr,
                   MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2)
            == IDYES;
    };
    if (ConfirmTheirEnd(ask))
        ExitApplication();
    else
        CallOffUpgrade();
}

// Unless the user has agreed to the end once more, which waits for the dialogs.
void CFrameMgr::CallOffUpgrade()
{
    if (KillTimer(ExitTimer))
        SetTimer(ExitTimer, 1);
    else
        GetApp().SetUpgradeInstaller({});
}

static void EndModals()
{
    for (auto window : std::vector(GetModalWindows()))
        EndModal(window, IDCANCEL);
}

// One that has ended and still awaits an answer holds up nothing.
static bool IsAnyDialogOpen()
{
    return !GetModalWindows().empty() && !IsDialogHeldUp();
}

// The frames close once no dialog is open: what a dialog leads to needs its frame.
void CFrameMgr::ExitApplication()
{
    LeaveMiniMode(); // they may have something to ask
    if (!EndUnaskedWaits() && !IsAnyDialogOpen())
        return CloseMainFrames();
    EndModals();
    SetTimer(ExitTimer, 1);
}

void CFrameMgr::CloseMainFrames()
{
    KillTimer(ExitTimer);
    m_isExiting = true;
    int count = GetMainFrameCount();
    if (count == 0) {
        QuitIfLastApplication();
        return;
    }
    KeepOpenFrames();
    m_pendingCloses = count;
    for (int i = count - 1; i > 0; --i) {
        if (auto* frame = GetFrame(i))
            frame->SendMessage(WM_CLOSE);
    }
    if (auto* first = GetFrame(0))
        first->PostMessage(WM_CLOSE);
}

LRESULT CFrameMgr::OnFrameClosed(WPARAM, LPARAM)
{
    if (m_pendingCloses > 0 && --m_pendingCloses == 0) {
        m_isExiting = false;
        if (!m_frames.empty()) // one stays for its pages, or a new one has come
            CallOffUpgrade();
    }
    return 1;
}

LRESULT CFrameMgr::OnFrameGone(WPARAM, LPARAM frame)
{
    RemoveMainFrame(reinterpret_cast<CMainFrame*>(frame));
    return 1;
}

void CFrameMgr::QuitIfLastApplication()
{
    if (!m_isEndUnasked) // the user was told so, and something may hold up the end
        TellHost(&IWaitingOrdersHost::EndWaitingOrders, CString(), CString());
    if (QOSApCount() <= 1) {
        m_isClosing = true;
        PostMessage(WM_CLOSE);
    } else if (m_isExiting) {
        if (auto* login = GetMgrQos())
            login->NotifyExitAndWait();
    }
}

void CFrameMgr::OnClose()
{
    KillTimer(CloseTimer);
    auto* lists = GetHost<ICloudListHost>();
    bool isUserBusy = IsAnyDialogOpen() || (!m_isEndUnasked && DealMgr()->IsAnyOutcomeUnread());
    if (isUserBusy || DealMgr()->IsSending() || (lists && lists->MustWaitForLists())) {
        if (m_isEndUnasked)
            EndModals();
        SetTimer(CloseTimer, 10);
        return;
    }
    CTickMeter meter("CFrameMgr::OnClose");
    MarkTime("main frames closed");
    DestroyOwnedWindows();
    GetApp().ShowSplash(GetSavingSplash());
    if (IsLoggedIn())
        Logout(1);
    if (auto* settings = GetLoginSetting())
        settings->LoadSave(false);
    MarkTime("logged out, settings saved");
    CXTPFrameWnd::OnClose();
}

void CFrameMgr::DestroyOwnedWindows()
{
    m_features.TellInReverse(&CFrameMgrFeature::DestroyWindows);
    for (int log : { ReportLog, QuoteLog })
        TellHost(&IConnectionHost::QueueNotice, log, GetString(SystemClosedText), 0);
}

void CFrameMgr::OnDestroy()
{
    CTickMeter meter("CFrameMgr::OnDestroy");
    m_features.TellInReverse(&CFrameMgrFeature::Term);
    if (m_stockMgr) {
        m_stockMgr->Term();
        m_stockMgr->DestroyWindow();
        m_stockMgr.reset();
    }
    FiniWVSymbolAlertMgr();
    FinitWVSymbolAlertData();
    MarkTime("symbol hub ended");
    GetApp().WriteProfileInt("Settings", "VerType", m_versionType);
    CString catalogue = GetUserItem(UserItem::ProductCatalogue);
    bool hasProducts = !catalogue.IsEmpty() && catalogue.CompareNoCase("<ECCenter/>") != 0;
    GetApp().WriteProfileString("Settings", "WVAPType", hasProducts ? "EC" : "");
    Services().GetQocMgr()->SetHost(nullptr);
    GetApp().QocTerm();
    GetApp().ForgetFrameMgr();
    CXTPFrameWnd::OnDestroy();
}

// ---- Dialogs and notices ------------------------------------------------------------------------------------------

int CFrameMgr::ShowAppMessage(const CString& text, CWnd* owner, UINT style)
{
    return qoShowMessageStr(owner ? owner : static_cast<CWnd*>(GetActiveFrameOfUser()), text, style | MB_TOPMOST);
}

int CFrameMgr::RunModal(CDialog* dialog)
{
    auto* outer = std::exchange(m_modal, dialog);
    int result = dialog ? qoDoModal(dialog) : 0;
    m_modal = outer;
    return result;
}

BOOL CFrameMgr::ShowModelessDialog(CDialog* dialog, UINT templateId)
{
    auto* frame = GetActiveFrameOfUser();
    if (!dialog->GetSafeHwnd()) {
        if (!dialog->Create(templateId, frame))
            return FALSE;
        dialog->CenterWindow(frame);
    }
    BringDialogTo(*dialog, frame);
    dialog->ShowWindow(dialog->IsIconic() ? SW_RESTORE : SW_SHOW);
    dialog->SetForegroundWindow();
    return TRUE;
}

void CFrameMgr::CloseSplash()
{
    GetApp().CloseSplash();
}

void CFrameMgr::ShowInMainFrames(const CString& text)
{
    for (auto* frame : m_frames)
        frame->SetStatusText(text);
}

void CFrameMgr::AnnounceSystemParameters()
{
    constexpr int OptionGrids = 27;
    Services().GetSysParam()->SaveAndNotify();
    TellHost(&IUserFilesHost::RebuildCommandBars);
    QOSCall("", -1, QOSC_TabFont, "1");
    for (int notice : std::initializer_list<int> { QOSC_Colors, QOSC_TabFont, QOSC_ServerSortReleased, OptionGrids,
             QOSC_QuoteGrids, QOSC_QuoteGridLines, QOSC_SignalGrids })
        QOSCall("", -1, notice);
}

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
