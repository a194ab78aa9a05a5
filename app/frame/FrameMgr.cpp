#include "app/frame/FrameMgr.h"

#include "app/App.h"
#include "app/frame/AppMenu.h"
#include "app/frame/LaunchBridge.h"
#include "app/frame/LoginWindows.h"
#include "app/frame/MainFrame.h"
#include "app/ShellCmd.h"
#include "app/Splash.h"
#include "app/StartTimes.h"
#include "libs/alerts/SymbolAlertData.h"
#include "libs/alerts/SymbolAlertMgr.h"
#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "pages/pane/ModeTemplate.h"
#include "platform/dlg/dialog.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "platform/sys/monitor.h"
#include "platform/win/modal.h"
#include "platform/win/remote.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrQos.h"
#include "services/push/StrategyHits.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "util/ProgramLog.h"
#include "util/ServerClock.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CFrameMgr, CXTPFrameWnd)

namespace {

constexpr UINT StockMgrId = 1001;
constexpr UINT TooManyFramesCode = 35002;
constexpr UINT TooManyFramesText = 35006;
constexpr UINT TitleText = 0xE000;
constexpr UINT SystemOpenText = 37487;
constexpr UINT SystemClosedText = 37488;
constexpr int FramesPerMonitor = 2;
constexpr const char* FramesSection = "Settings";
constexpr const char* LastFrameNumbers = "LastFrames";
constexpr std::string_view ShellMark = "ShellCmd:";

CString GetFrameMgrClass()
{
    return "ZoltFrameMgr" + GetApp().GetInstanceName();
}
}

CFrameMgr* GetAppFrameMgr()
{
    return GetApp().GetFrameMgr();
}

CFrameMgr::CFrameMgr()
    : m_appMenu(std::make_unique<CAppMenuMap>())
{
}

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
    ReloadDefaults();
    if (!m_features.RunStep(&CFrameMgrFeature::Init))
        return FALSE;
    SetVersionType(1);
    StartSystemTimeTimer();
    StartDailyResetTimer();
    return TRUE;
}

void CFrameMgr::InitQocData()
{
    if (auto* settings = GetLoginSetting())
        settings->LoadSave(true);
    m_appMenu->Load();
    m_loginWindows = std::make_unique<LoginWindows>(*m_appMenu);
    LoadCommandIcons();
    MarkTime("pictures of commands");
    QueueNotice(ReportLog, GetString(SystemOpenText));
    QueueNotice(QuoteLog, GetString(SystemOpenText));
}

void CFrameMgr::ReloadDefaults()
{
    if (!LoadUserDefaults())
        WriteProgramLog(LogError, "CFrameMgr: def.xml can't be read");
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

// Each number has its own pages and bars: those that the user saw last come back, whichever he had closed before.
int CFrameMgr::NextFrameNumberAtStart() const
{
    auto numbers = GetApp().GetProfileString(FramesSection, LastFrameNumbers);
    for (int start = 0; start >= 0;) {
        int number = std::atoi(numbers.Tokenize(",", start));
        if (number > 0 && !IsFrameNumberTaken(number))
            return number;
    }
    return NextFrameNumber();
}

void CFrameMgr::SaveFrameNumbers() const
{
    CString numbers;
    for (auto* frame : m_frames)
        numbers.AppendFormat(numbers.IsEmpty() ? "%d" : ",%d", frame->FrameNumber());
    GetApp().WriteProfileString(FramesSection, LastFrameNumbers, numbers);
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
        text.Format(TooManyFramesText, FramesPerMonitor, GetString(TitleText));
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
    if (!command || command->kind != 1)
        return 1;
    SetPendingShellCmd(*command);
    if (auto* frame = GetActiveFrameOfUser(); frame && GetLoginState() >= StateLoggedIn)
        RunPendingShellCmd(*frame);
    return 1;
}

// ---- The end ------------------------------------------------------------------------------------------------------

// Whoever opened a dialog goes on when that ends, and needs his frame for it.
void CFrameMgr::ExitApplication()
{
    LeaveMiniMode(); // they may have something to ask
    if (GetModalWindows().empty())
        return CloseMainFrames();
    for (auto window : std::vector(GetModalWindows()))
        EndModal(window, IDCANCEL);
    SetTimer(ExitTimer, 1);
}

void CFrameMgr::CloseMainFrames()
{
    KillTimer(ExitTimer);
    m_isExiting = true;
    int count = GetMainFrameCount();
    auto* monitors = Services().GetMonitor();
    GetApp().WriteProfileInt(FramesSection, "LastMonitorOpened", monitors && count == monitors->GetCount() ? 0 : count);
    if (count == 0) {
        QuitIfLastApplication();
        return;
    }
    SaveFrameNumbers();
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
    if (m_pendingCloses > 0 && --m_pendingCloses == 0)
        m_isExiting = false;
    return 1;
}

LRESULT CFrameMgr::OnFrameGone(WPARAM, LPARAM frame)
{
    RemoveMainFrame(reinterpret_cast<CMainFrame*>(frame));
    return 1;
}

void CFrameMgr::QuitIfLastApplication()
{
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
    CTickMeter meter("CFrameMgr::OnClose");
    MarkTime("main frames closed");
    if (m_modal && m_modal->GetSafeHwnd())
        m_modal->SendMessage(WM_COMMAND, IDCANCEL);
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
    m_tray.reset();
    m_reportTray.reset();
    m_loginWindows.reset();
    QueueNotice(ReportLog, GetString(SystemClosedText));
    QueueNotice(QuoteLog, GetString(SystemClosedText));
}

void CFrameMgr::OnDestroy()
{
    CTickMeter meter("CFrameMgr::OnDestroy");
    StopTimers();
    m_browserRecycler.DeleteAll();
    m_features.TellInReverse(&CFrameMgrFeature::Term);
    m_loginWindows.reset();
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

void CFrameMgr::RecycleBrowserWindow(HWND window)
{
    if (auto* browser = CWnd::FromHandlePermanent(window)) {
        browser->ShowWindow(SW_HIDE);
        browser->SetParent(this); // so that it outlives its own parent
    }
    m_browserRecycler.Add(window);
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
    if (!dialog->GetSafeHwnd()) {
        if (!dialog->Create(templateId, GetActiveFrameOfUser()))
            return FALSE;
        dialog->CenterWindow(GetActiveFrameOfUser());
    }
    dialog->ShowWindow(dialog->IsIconic() ? SW_RESTORE : SW_SHOW);
    dialog->SetForegroundWindow();
    return TRUE;
}

void CFrameMgr::CloseSplash()
{
    GetApp().CloseSplash();
}

void CFrameMgr::SetConnectLogText(int state, const CString& text)
{
    std::lock_guard lock(m_lock);
    if (state == m_connectLogState)
        return;
    m_connectLogState = state;
    m_connectLogText = text;
    m_isConnectLogPending = true;
}

void CFrameMgr::FlushConnectLogText()
{
    CString text;
    {
        std::lock_guard lock(m_lock);
        if (!std::exchange(m_isConnectLogPending, false))
            return;
        text = m_connectLogText;
    }
    QueueNotice(QuoteLog, text);
}

void CFrameMgr::ShowInMainFrames(const CString& text)
{
    for (auto* frame : m_frames)
        frame->SetStatusText(text);
}

void CFrameMgr::InitAlertCentre()
{
    if (auto* services = Services().GetQocMgr())
        InitWVSymbolAlertData(services->GetAlertMgrInterface(), ReadTodaysStrategyHits());
    InitWVSymbolAlertMgr(GetIWVSymbolAlertData(), GetWVApp());
}

void CFrameMgr::LogoutAlertCentre()
{
    LogoutWVSymbolAlertData();
}

void CFrameMgr::OnMsgData(int16_t type)
{
    if (auto* alerts = GetIWVSymbolAlertData())
        alerts->OnMsgData(type);
}

void CFrameMgr::ReloadColorList1()
{
    for (auto* frame : m_frames)
        frame->GetColorSet()->ReloadList1(Services().GetSysParam()->SymbolColor);
}

void CFrameMgr::ReloadColorList2()
{
    for (auto* frame : m_frames)
        frame->GetColorSet()->ReloadList2(Services().GetSysParam()->FieldColor);
}

void CFrameMgr::RefreshColors()
{
    ReloadColorList1();
    ReloadColorList2();
    for (auto* frame : std::vector(m_frames))
        frame->SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    SendMessage(WM_PANE_COLORSCHANGED);
}
