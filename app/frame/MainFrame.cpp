/*
 * Creates, places, titles and closes a main window of the terminal. OnCreate sets up templates,
 * features, bars and panes, and ShowInitialLayout later opens the documents and shows the window.
 * Closing goes from OnClose through AskWhatToClose, which decides between this frame and the whole
 * application, to SaveAndClose; OnDestroy then dismantles the windows and signs off at the frame
 * manager. Parts with a state of their own live in m_features and are looked up there when needed.
 * A timer keeps the clock and the command states current and runs pending shell commands.
 */
#include "app/frame/MainFrame.h"
#include "libs/text/Texts.h"
#include "shell/FrameCommands.h"

#include "app/App.h"
#include "app/dialogs/ExitDialogs.h"
#include "app/frame/bars/BarsMgr.h"
#include "app/frame/bars/FrameBars.h"
#include "app/frame/ChildFrame.h"
#include "app/frame/ConnectionDisplay.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/manager/Connections.h"
#include "app/frame/menus/FrameMenus.h"
#include "app/frame/StatusBar.h"
#include "app/ShellCmd.h"
#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/program/Unasked.h"
#include "pages/View.h"
#include "platform/dlg/dialog.h"
#include "platform/doc/bars.h"
#include "platform/doc/print.h"
#include "platform/file/registry.h"
#include "platform/sys/monitor.h"
#include "platform/text/time.h"
#include "platform/win/painted.h"
#include "services/LoginControl.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "services/WaitingOrders.h"
#include "shell/Messages.h"
#include "trade/frame/TradeWorkspace.h"
#include "trade/views/QotView.h"
#include "ui/BarControls.h"
#include "ui/ToolBar.h"
#include "util/Services.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CMainFrame, CXTPMDIFrameWnd)

namespace {

constexpr const char* FrameClass = "ZoltOryxHKWnd";
constexpr UINT TradeTemplateId = 1014;
constexpr UINT FrameConfirmExitText = 230;
constexpr UINT VersionText = 59401;
constexpr UINT NotLoggedInText = 60110;
constexpr UINT SimulationText = 64907;
constexpr UINT_PTR CommandStateTimer = 2;
constexpr UINT CommandStatePeriodMs = 250;
constexpr int QuoteTabs = 4;
constexpr int NoticeSeconds = 300;
constexpr UINT NoticeText = 43784;
constexpr UINT HelpPaneTitle = 62909;

// What the broker wants to say to a user who leaves.
GXP_PAGE GetExitMessage()
{
    constexpr int Number = 10012;
    return DealMgr()->GetConfigObject().GetHtmlTextMessage(Number, "ExitMessage").value_or(GXP_PAGE());
}

bool AskBeforeExit(CWnd* parent, const CString& warning)
{
    auto message = GetExitMessage();
    // A warning makes No the default button, so that a hasty Enter does not end the program.
    auto style = MB_YESNO | MB_ICONQUESTION | (warning.IsEmpty() ? MB_DEFBUTTON1 : MB_DEFBUTTON2);
    // The plain question is left out only when the broker has a message and there is no warning.
    // With both, the question comes first and the broker's dialog follows after Yes.
    if ((message.IsEmpty() || !warning.IsEmpty())
        && qoShowMessageStr(parent, GetString(FrameConfirmExitText) + warning, style) != IDYES)
        return false;
    if (message.IsEmpty())
        return true;
    CExitConfirmDlg dialog(parent, message.width, message.height);
    dialog.SetCaptionText(GetString(texts::ProgramTitle));
    dialog.SetBodyHtml(message.html);
    dialog.SetBodyUrl(message.url);
    return qoDoModal(&dialog) == IDOK;
}

bool ConfirmExit(CWnd* parent)
{
    return ConfirmTheirEnd([&](auto& warning) { return AskBeforeExit(parent, warning); });
}

void PrepareTips(CXTPToolTipContext& tips)
{
    constexpr int Margin = 2, Widest = 240;
    tips.ShowTitleAndDescription(FALSE, TRUE);
    tips.SetMargin({ Margin, Margin, Margin, Margin });
    tips.SetMaxTipWidth(Widest);
    tips.SetFont(XTPPaintManager()->GetIconFont());
    tips.Apply(); // this font is that of all windows' tips
}

}

CMainFrame::CMainFrame() = default;
CMainFrame::~CMainFrame() = default;

void CMainFrame::SetFrameNumber(int number)
{
    m_number = number;
    // Frame 2 keeps its settings in the subkey "\2" of the application's key, so the number must
    // be set before any setting is loaded or saved.
    m_settings.Init(HKEY_CURRENT_USER, GetApplicationKeyPath() + CString(FormatText("\\%d", number)));
}

// ---- Creation -----------------------------------------------------------------------------------------------------

BOOL CMainFrame::PreCreateWindow(CREATESTRUCT& create)
{
    // Without FWS_ADDTOTITLE the framework does not add document names to the title, which
    // OnUpdateFrameTitle composes itself.
    create.style = (create.style & ~FWS_ADDTOTITLE) | WS_CLIPCHILDREN;
    if (!CXTPMDIFrameWnd::PreCreateWindow(create))
        return FALSE;
    WNDCLASS ours;
    // Starts from the class that the base has chosen, so that only the fields set below differ.
    GetClassInfo(create.lpszClass, &ours);
    ours.lpszClassName = FrameClass;
    ours.cbWndExtra = 4;
    ours.hIcon = LoadIcon(ResourceId);
    // A further frame can pass here again, since AfxRegisterClass accepts a class that is
    // registered already.
    AfxRegisterClass(ours);
    create.lpszClass = FrameClass;
    return TRUE;
}

int CMainFrame::OnCreate(CREATESTRUCT* create)
{
    if (CXTPMDIFrameWnd::OnCreate(create) == -1) {
        qoShowMessage(this, FrameFailedText, MB_OK);
        return -1;
    }
    if (!m_colors.LoadColorSets()) {
        _qoSetErrCode(texts::StartFailed);
        return -1;
    }
    CreateTemplates();
    SetTitle(GetString(texts::ProgramTitle));
    // Must come before the bars are set up: Bars() and Menus() dereference what they find in
    // m_features without a check.
    m_features.Create(*this);
    LoadFrameSettings();
    if (!InitSymbolEditComboBox()) {
        qoShowErrMessage(this);
        return -1;
    }
    // SaveAndClose takes this registration back.
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    if (!m_features.RunStep(&CFrameFeature::CreateWindows))
        return -1;
    SetTimer(CommandStateTimer, CommandStatePeriodMs);
    return 0;
}

bool CMainFrame::InitSymbolEditComboBox()
{
    // The first frame brings the look of all bars.
    if (!dynamic_cast<CQOTheme*>(XTPPaintManager()))
        CXTPPaintManager::SetCustomTheme(new CQOTheme);
    if (!InitCommandBars(RUNTIME_CLASS(CQOBarsMgr)))
        return false;
    ApplyCommandBarFonts();
    GetCommandBars()->EnableDocking();
    PrepareTips(*GetCommandBars()->GetToolTipContext());
    Bars().LoadAccelerators();
    if (!CreateStatusBar())
        return false;
    // The panes come after the command bars because they borrow the image manager of those.
    m_panes = std::make_unique<CWVPaneManager>();
    if (!m_panes->InstallPanes(this, HelpPaneTitle))
        return false;
    m_panes->SetHelpPaneCloseable(false);
    m_panes->SetHelpPaneDisplayFlag(0);
    m_panes->SetImageManager(GetCommandBars()->GetImageManager());
    // The chain stops at the first failure, and OnCreate then gives up the window. The command
    // maps are set up ahead of the menu bar and the tool bars.
    return Menus().InitCommandMaps() && Menus().CreateMenuBar() && Bars().CreateFirstBars()
        && m_features.RunStep(&CFrameFeature::CreateToolBars);
}

bool CMainFrame::CreateStatusBar()
{
    m_statusBar = std::make_unique<CQOStatusBar>();
    if (!m_statusBar->CreateBar(this, QuoteTabs))
        return false;
    m_statusBar->SetCommandBars(GetCommandBars());
    m_statusBar->SetNoticeInterval(NoticeSeconds);
    m_statusBar->SetNoticeText(NoticeText);
    // A further frame may be created while the user is logged in already, so the light cannot
    // simply start as logged out.
    m_statusBar->SetLoginState(IsLoggedIn() ? CQOStatusBar::LightLoggedIn : CQOStatusBar::LightLoggedOut);
    return true;
}

CFrameBars& CMainFrame::Bars() const
{
    return *m_features.Find<CFrameBars>();
}

CFrameMenus& CMainFrame::Menus() const
{
    return *m_features.Find<CFrameMenus>();
}

CQOToolBar* CMainFrame::GetFrameBar(FrameBar id) const
{
    // Null until the command bars exist, and also for a bar of another class.
    return GetCommandBars() ? DYNAMIC_DOWNCAST(CQOToolBar, GetCommandBars()->GetToolBar(id)) : nullptr;
}

void CMainFrame::CreateTemplates()
{
    auto add = [this](UINT id, CRuntimeClass* view) {
        auto* documents = new CqoDocTemplate(id, RUNTIME_CLASS(CqoDoc), RUNTIME_CLASS(CChildFrame), view);
        documents->SetMainFrame(this);
        m_documents.AddDocTemplate(documents);
        return documents;
    };
    m_pageTemplate = add(ResourceId, RUNTIME_CLASS(CqoView));
    // The class is looked up by name at run time, so this code does not depend on the trade views
    // being there. If they are not, m_tradeTemplate stays null and ShowInitialLayout removes the
    // tab.
    if (auto* tradeView = CRuntimeClass::FromName("CQotView"))
        m_tradeTemplate = add(TradeTemplateId, tradeView);
}

int CMainFrame::GetPendingWorkspace() const
{
    // A slot of 0 or more in the page template wins; otherwise the trade template is asked, if
    // there is one.
    int page = m_pageTemplate->GetPendingSlot();
    return page >= 0 || !m_tradeTemplate ? page : m_tradeTemplate->GetPendingSlot();
}

void CMainFrame::ShowInitialLayout(FrameRequest request, CMainFrame* over)
{
    for (int i = 0; i < PageWorkspaces; ++i) {
        if (!m_pageTemplate->OpenInSlot(i, nullptr))
            return;
    }
    // Either the trade workspace gets its document or its tab goes, so that no tab leads to an
    // empty workspace.
    if (m_tradeTemplate)
        m_tradeTemplate->OpenInSlot(TradeWorkspace, nullptr);
    else
        m_statusBar->RemoveTab(TradeWorkspace);
    PlaceWindow(over); // floating bars stay above a window that was there before them
    Bars().RestoreBarLayout();
    Bars().ShowHKUpdateButton(GetSymbolHub() && GetSymbolHub()->IsHKUpdateEnabled());
    ActivateWorkspace(0, false, false);
    RefreshWorkspaceTitles();
    m_features.Tell(&CFrameFeature::OnInitialLayout);
    // A frame that opens after the login has missed its notification and catches up here.
    if (IsLoggedIn()) {
        OnLoggedIn();
        m_features.Find<CConnectionDisplay>()->OnLoginStateChanged(
            FindFrameMgrFeature<CConnections>()->GetLoginStateShown());
    }
    // Has to follow the activation of workspace 0 above, which would otherwise replace the
    // requested one.
    if (request == FrameRequest::Trade || request == FrameRequest::Reports)
        SwitchWorkspace(request == FrameRequest::Trade ? TradeWorkspace : ReportWorkspace);
    UpdateWindow();
    RefreshCommandUI(); // a login dialog may come before any idle time
}

void CMainFrame::PlaceWindow(CMainFrame* over)
{
    auto* monitors = Services().GetMonitor();
    CRect rect;
    // The place of an existing frame comes first, then the last monitor, then one chosen by
    // number. With two monitors, frames 1 and 3 go to the first and frame 2 to the second.
    if (over)
        over->GetWindowRect(&rect);
    else if (monitors && !GetLastMonitorRect(rect))
        rect = monitors->GetAt((m_number - 1) % monitors->GetCount()).workArea;
    // Moved before it is maximized, because a window is maximized on the monitor where it lies. An
    // empty rectangle leaves the position alone.
    if (!rect.IsRectEmpty())
        MoveWindow(rect);
    OnUpdateFrameTitle(TRUE);
    ShowWindow(SW_SHOWMAXIMIZED);
}

bool CMainFrame::RunModal(CDialog& dialog)
{
    CSingleDBChecker checker;
    if (!checker.Check(this))
        return false;
    // The frame can be destroyed while the dialog runs. In that case m_modal must not be touched
    // any more, and the result is false.
    WindowGuard alive(this);
    m_modal = &dialog;
    int result = qoDoModal(&dialog);
    if (alive)
        m_modal = nullptr;
    return alive && result == IDOK;
}

// ---- The end ------------------------------------------------------------------------------------------------------

bool CMainFrame::AskWhatToClose()
{
    auto* manager = GetAppFrameMgr();
    // Once the application is exiting, the frames close without further questions.
    if (!manager || manager->IsExiting())
        return true;
    // Closing the only frame means leaving the program. The result is false even after a yes,
    // since ExitApplication then takes care of the closing.
    if (manager->GetMainFrameCount() == 1) {
        if (ConfirmExit(this))
            manager->ExitApplication();
        else
            manager->SetExiting(false);
        return false;
    }
    CAppExistDlg dialog(this);
    if (!RunModal(dialog))
        return false;
    if (dialog.GetChoice() == CAppExistDlg::ThisFrame)
        return true;
    // The choice in the dialog is confirmation enough, unless the broker has a message or orders
    // are waiting.
    if ((GetExitMessage().IsEmpty() && !AreOrdersWaiting()) || ConfirmExit(this))
        manager->ExitApplication();
    return false;
}

void CMainFrame::OnClose()
{
    BringWindowToTop();
    WindowGuard alive(this);
    // CloseIn is called in either case: normally closing an open preview is all that happens, but
    // during an exit the frame goes on to close as well.
    if (CPreviewView::CloseIn(this) && !(GetAppFrameMgr() && GetAppFrameMgr()->IsExiting()))
        return;
    // The questions run message loops in which the frame may be destroyed, hence the check of
    // alive before members are used again.
    if (AskWhatToClose() && alive)
        SaveAndClose();
}

void CMainFrame::SaveAndClose()
{
    auto* manager = GetAppFrameMgr();
    // Used on both ways out, so that the manager also hears of a frame that stays open because its
    // documents were not saved.
    auto tellManager = [&] {
        if (manager)
            manager->PostMessage(WM_FRAMEMGR_FRAMECLOSED);
    };
    StopCountdownTimer();
    if (m_isLoggedIn) { // else the logout has saved them
        // Both values must be saved before the next steps reset them to Normal and workspace 0.
        m_settings.Save(GetSection(), "DispMode", m_displayMode);
        m_settings.Save(GetSection(), "LastWS", m_workspace);
    }
    SetDisplayMode(Normal);
    ActivateWorkspace(0, false, false);
    Bars().SaveBarLayout();
    SaveFrameSettings();
    if (!m_documents.SaveAllModified()) {
        tellManager();
        return;
    }
    // Needs the documents and therefore comes before CloseAllDocuments.
    SaveLastAddresses();
    ShowWindow(SW_HIDE);
    MoveUnasked(*this);
    m_documents.CloseAllDocuments(TRUE);
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    if (auto* parameters = Services().GetSysParam())
        parameters->SaveAndNotify();
    tellManager();
    CXTPMDIFrameWnd::OnClose();
}

void CMainFrame::SaveUnasked()
{
    for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
        if (auto* document = GetWorkspaceDoc(workspace))
            document->SaveUnasked();
    }
    SaveLastAddresses();
}

void CMainFrame::KeepChanges()
{
    if (!m_isLoggedIn)
        return;
    {
        // The inner block ends the batch before the documents store their own changes.
        CRegBatch batch;
        m_settings.Save(GetSection(), "LastWS", m_workspace);
        SaveFrameSettings();
        SaveLastAddresses();
        Bars().SaveBarLayout();
    }
    for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
        if (auto* document = GetWorkspaceDoc(workspace))
            document->KeepChanges();
    }
}

void CMainFrame::OnDestroy()
{
    KillTimer(CommandStateTimer);
    m_features.TellInReverse(&CFrameFeature::DestroyWindows);
    // The panes are missing if OnCreate failed early. Their windows go before the base class
    // handles the message, the manager object only afterwards.
    if (m_panes)
        m_panes->DestroyAll();
    CXTPMDIFrameWnd::OnDestroy();
    m_panes.reset();
    if (auto* manager = GetAppFrameMgr())
        manager->RemoveMainFrame(this);
}

void CMainFrame::OnTimer(UINT_PTR id)
{
    if (id != CommandStateTimer) {
        CXTPMDIFrameWnd::OnTimer(id);
        return;
    }
    auto* manager = GetAppFrameMgr();
    // Runs four times a second, with the period of 250 ms.
    if (manager)
        m_features.Find<CConnectionDisplay>()->ShowClock(manager->GetServerTime());
    // While a dialog runs there is no idle time.
    if (IsWindowEnabled() && IsOnScreen(m_hWnd) && CSingleDBChecker::RefCount() > 0)
        RefreshCommandUI();
    // With several frames open, only the one the user works in takes the pending command.
    if (m_isLoggedIn && manager && manager->GetActiveFrameOfUser() == this)
        RunPendingShellCmd(*this);
}

void CMainFrame::OnSysCommand(UINT id, LPARAM parameter)
{
    if (m_statusBar)
        m_statusBar->CancelNotice();
    CXTPMDIFrameWnd::OnSysCommand(id, parameter);
}

// ---- Title and status ---------------------------------------------------------------------------------------------

void CMainFrame::OnUpdateFrameTitle(BOOL)
{
    auto* manager = GetAppFrameMgr();
    // The service is asked only once it has accepted the login: until then it names another user.
    auto user = m_isLoggedIn && IsLoggedIn() ? AppValues().GetUserMacroValue("USERIDFULL") : CString();
    if (user.IsEmpty())
        user = GetString(NotLoggedInText);
    CString title(FormatText("[%s %s][%s]", GetString(VersionText), AppValues().Identity().version, user));
    // With two or more frames the program's name goes in front and the workspace behind, so that
    // the windows can be told apart.
    if (manager && manager->GetMainFrameCount() >= 2)
        title = GetTitle() + " " + title + "[" + GetWorkspaceTitle() + "]";
    if (DealMgr()->IsTradeSimType())
        title = "[" + GetString(SimulationText) + "] " + title;
    title += m_features.Find<CConnectionDisplay>()->GetTitlePart();
    if (auto* login = GetLoginSetting(); login && !login->TitleLabel.IsEmpty())
        title += " [" + login->TitleLabel + "]";
    SetWindowText(title);
}

CString CMainFrame::GetWorkspaceTitle() const
{
    int kind = GetWorkspaceKind(m_workspace);
    if (kind == WorkReports)
        return GetString(texts::ReportTab);
    // Page workspaces are counted from 1 for the user: index 0 is shown as "1".
    if (kind != WorkTrade)
        return FormatText("%d", m_workspace + 1);
    auto* trade = GetFeatures().Find<CTradeWorkspace>();
    // The trade view may not exist yet or may have no caption; both cases fall back to the general
    // text.
    auto page = trade && trade->GetView() ? trade->GetView()->GetActiveTabCaption() : CString();
    return page.IsEmpty() ? GetString(texts::TradeReports) : page;
}

void CMainFrame::RefreshCommandUI()
{
    if (GetCommandBars() && IsWindowEnabled())
        GetCommandBars()->UpdateCommandBars();
}

CWnd* CMainFrame::GetStatusBarWnd()
{
    return m_statusBar.get();
}
