#include "app/frame/CommandGates.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "libs/login/QOSProxy.h"
#include "libs/mini/MiniWV.h"
#include "libs/program/Common.h"
#include "libs/quotes/RwProxy.h"
#include "libs/web/HtmlCtrl.h"
#include "pages/PageCommands.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/View.h"
#include "services/LoginControl.h"
#include "services/ManagerCommands.h"
#include "services/MgrMsg.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "ui/BarControls.h"
#include "ui/ToolBar.h"
#include "util/Services.h"
#include "util/SysParam.h"

BEGIN_MESSAGE_MAP(CMainFrame, CXTPMDIFrameWnd)
ON_WM_CREATE()
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_WM_SYSCOMMAND()
ON_WM_GETMINMAXINFO()

// From the services, the frame manager and the panes
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_TRADEMSG, OnReportChannel)
ON_MESSAGE(WM_PANE_SETSYMBOLALL, OnSetSymbolInAllCells)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_SHOWTOOL, OnShowTool)
ON_MESSAGE(WM_FRAME_NEWPANE, OnNewPane)
ON_MESSAGE(WM_FRAME_RESTORE, OnRestore)
ON_MESSAGE(WM_FRAME_REQUEST, OnFrameRequest)
ON_MESSAGE(WM_FRAME_OPENADDRESS, OnOpenAddress)
ON_MESSAGE(WM_HTML_OPENOUTSIDE, OnOpenInBrowser)
ON_MESSAGE(WM_XTP_CREATECONTROL, OnCreateControl)
ON_MESSAGE(WM_XTP_POPUPOPENING, OnPopupOpening)

// Handed on
ON_COMMAND_RANGE(manager_command::FirstOfMainFrames, manager_command::LastOfMainFrames, OnManagerCommand)
ON_UPDATE_COMMAND_UI_RANGE(
    manager_command::FirstOfMainFrames, manager_command::LastOfMainFrames, OnUpdateManagerCommand)
ON_COMMAND_RANGE(manager_command::FirstConnect, manager_command::LastDisconnect, OnManagerCommand)
ON_UPDATE_COMMAND_UI_RANGE(manager_command::FirstConnect, manager_command::LastDisconnect, OnUpdateManagerCommand)
ON_COMMAND_RANGE(manager_command::SendUsageLog, manager_command::SendUsageLog, OnManagerCommand)
ON_UPDATE_COMMAND_UI(manager_command::SendUsageLog, OnUpdateManagerCommand)
ON_COMMAND(FrameLogout, OnLogout)

// Menus of the configuration
ON_COMMAND_RANGE(FirstMenuAddress, LastMenuAddress, OnMenuAddress)
ON_UPDATE_COMMAND_UI_RANGE(FirstMenuAddress, LastMenuAddress, OnUpdateMenuAddress)
ON_COMMAND_RANGE(FirstPopupAddress, LastPopupAddress, OnMenuAddress)
ON_UPDATE_COMMAND_UI_RANGE(FirstPopupAddress, LastPopupAddress, OnUpdateMenuAddress)
ON_COMMAND_RANGE(FirstSymbolItem, LastSymbolItem, OnSymbolItem)
ON_UPDATE_COMMAND_UI_RANGE(FirstSymbolItem, LastSymbolItem, OnUpdateMenuAddress)
ON_COMMAND_RANGE(FirstSymbolItem + SymbolItemOffset, LastSymbolItem + SymbolItemOffset, OnSymbolItemNow)
ON_COMMAND_RANGE(OwnTrendPage, PendingPage, OnSymbolAction)
ON_COMMAND_RANGE(PendingWebPage1, PendingWebPage2, OnSymbolAction)
ON_COMMAND_RANGE(RelatedWarrants, RelatedFutures, OnRelatedSymbols)
ON_UPDATE_COMMAND_UI_RANGE(RelatedWarrants, RelatedFutures, OnUpdateSymbolAction)
ON_UPDATE_COMMAND_UI_RANGE(FirstTopMenu, LastTopMenu, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(ReportMenu, PagesMenu, OnUpdateAlways)
ON_UPDATE_COMMAND_UI(GeneralItem, OnUpdateGeneralItem)

// Bars
ON_COMMAND(ToggleStatusBar, OnStatusBarToggle)
ON_UPDATE_COMMAND_UI(ToggleStatusBar, OnUpdateStatusBarToggle)
ON_COMMAND_RANGE(FirstBarToggle, LastBarToggle, OnBarToggle)
ON_UPDATE_COMMAND_UI_RANGE(FirstBarToggle, LastBarToggle, OnUpdateBarToggle)
ON_COMMAND_RANGE(ToggleCommonBar, ToggleCommonBar, OnBarToggle)
ON_UPDATE_COMMAND_UI(ToggleCommonBar, OnUpdateBarToggle)
ON_COMMAND(CustomizeBars, OnCustomizeBars)
ON_COMMAND_RANGE(StandardMenu, SimpleMenu, OnMenuStyle)
ON_UPDATE_COMMAND_UI_RANGE(StandardMenu, SimpleMenu, OnUpdateMenuStyle)
ON_COMMAND(ToggleSimpleBar, OnSimpleBarToggle)
ON_UPDATE_COMMAND_UI(ToggleSimpleBar, OnUpdateSimpleBarToggle)
ON_NOTIFY_RANGE(XTP_NOTIFY_EXECUTE, ListCategoryBox, ApplyListButton, OnListBoxChosen)
ON_NOTIFY_RANGE(XTP_NOTIFY_EXECUTE, SymbolBox, ChartPageButton, OnSymbolBox)
ON_NOTIFY(XTP_NOTIFY_EXECUTE, PaneKindBox, OnPaneKindChosen)
ON_NOTIFY_RANGE(XTP_NOTIFY_EXECUTE, FirstTopMenuButton, LastTopMenuButton, OnButtonOnly)
ON_NOTIFY_RANGE(XTP_NOTIFY_EXECUTE, FavouritesButton, MenuButton, OnButtonOnly)
ON_UPDATE_COMMAND_UI_RANGE(SymbolBoxGroup, SearchSymbolButton, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(TrendPageButton, ChartPageButton, OnUpdateSymbolPage)
ON_UPDATE_COMMAND_UI(CmdSwitchMode, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(FirstTopMenuButton, LastTopMenuButton, OnUpdateAlways)
ON_UPDATE_COMMAND_UI(ColorButton, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(FavouritesButton, MenuButton, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(OwnPagesButton, ReportsButton, OnUpdateAlways)
ON_COMMAND(SubmitSymbol, OnSubmitSymbol)

// Pages and files
ON_COMMAND(NewPage, OnNewPage)
ON_COMMAND(OpenPage, OnOpenPage)
ON_COMMAND(page_command::CopyAsNewPage, OnCopyPage)
ON_COMMAND(page_command::RestoreSystemPage, OnRestoreSystemPages)
ON_UPDATE_COMMAND_UI_RANGE(NewPage, OpenPage, OnUpdatePageCommand)
ON_UPDATE_COMMAND_UI(page_command::CopyAsNewPage, OnUpdatePageCommand)
ON_UPDATE_COMMAND_UI(page_command::RestoreSystemPage, OnUpdatePageCommand)
ON_COMMAND_RANGE(FirstSystemPage, LastSystemPage, OnSystemPage)
ON_UPDATE_COMMAND_UI_RANGE(FirstSystemPage, LastSystemPage, OnUpdateSystemPage)
ON_COMMAND_RANGE(QuickPage, QuickPage, OnMapPage)
ON_COMMAND_RANGE(ShowFavourites, ShowFavourites, OnMapPage)
ON_COMMAND_RANGE(FirstCommonPage, LastCommonPage, OnCommonPage)
ON_COMMAND(EditCommonPages, OnEditCommonPages)
ON_COMMAND(AddFavourite, OnAddFavourite)
ON_COMMAND(EditFavourites, OnEditFavourites)
ON_COMMAND(PageNumbers, OnPageNumbers)
ON_COMMAND(ListPageNumbers, OnListPageNumbers)

// Settings
ON_COMMAND_RANGE(FirstColorStyle, LastColorStyle, OnColorStyle)
ON_UPDATE_COMMAND_UI_RANGE(FirstColorStyle, LastColorStyle, OnUpdateColorStyle)
ON_COMMAND(SystemParameters, OnSystemParameters)
ON_COMMAND(SymbolColors, OnSymbolColors)
ON_COMMAND(FieldColors, OnFieldColors)
ON_COMMAND_RANGE(EditSymbolLists, EditColumnSets, OnEditLists)
ON_COMMAND_RANGE(EditCloudLists, EditCloudLists, OnEditLists)
ON_UPDATE_COMMAND_UI(EditCloudLists, OnUpdateCloudLists)
ON_COMMAND(ChooseNews, OnChooseNews)

// The login service's windows, help, and other programs
ON_COMMAND_RANGE(AlertSettings, ChangePassword, OnServiceWindow)
ON_UPDATE_COMMAND_UI_RANGE(AlertSettings, ChangePassword, OnUpdateServiceWindow)
ON_UPDATE_COMMAND_UI(CmdSymbolAlert, OnUpdateSymbolAlert)
ON_COMMAND(UpdateHongKong, OnUpdateHongKong)
ON_COMMAND(UpdateProgram, OnUpdateProgram)
ON_COMMAND(HelpContents, OnHelpContents)
ON_UPDATE_COMMAND_UI(HelpContents, OnUpdateHelpContents)
ON_COMMAND_RANGE(Agreement, Agreement, OnAbout)
ON_COMMAND_RANGE(AboutCommand, AboutCommand, OnAbout)
ON_COMMAND_RANGE(MakerSite, BrokerSite, OnWebSite)
ON_COMMAND(EmbeddedNews, OnEmbeddedNews)
ON_COMMAND_RANGE(QuotesToSheet, HistoryToSheet, OnExportToSheet)
ON_COMMAND_RANGE(IndustryToSheet, IndustryToSheet, OnExportToSheet)

// Display and workspaces
ON_COMMAND_RANGE(ToggleFullScreen, ToggleFullScreen, OnDisplayCommand)
ON_COMMAND_RANGE(ToggleBareMode, ToggleBareMode, OnDisplayCommand)
ON_COMMAND_RANGE(CFullScreenButton::Minimize, CFullScreenButton::Close, OnDisplayCommand)
ON_UPDATE_COMMAND_UI(ToggleFullScreen, OnUpdateDisplayCommand)
ON_UPDATE_COMMAND_UI(ToggleBareMode, OnUpdateDisplayCommand)
ON_UPDATE_COMMAND_UI_RANGE(CFullScreenButton::Minimize, CFullScreenButton::Close, OnUpdateDisplayCommand)
ON_COMMAND(EscapeCommand, OnEscape)
ON_COMMAND(ActivePaneMenu, OnActivePaneMenu)
ON_COMMAND_RANGE(FloatHelpPane, DockHelpPane, OnHelpPane)
ON_UPDATE_COMMAND_UI_RANGE(FloatHelpPane, DockHelpPane, OnUpdateHelpPane)
ON_COMMAND_RANGE(FirstTabCommand, LastTabCommand, OnTabCommand)
ON_UPDATE_COMMAND_UI_RANGE(FirstTabCommand, LastTabCommand, OnUpdateTabCommand)
ON_COMMAND_RANGE(FirstNumberKey, LastNumberKey, OnNumberKey)
ON_COMMAND_RANGE(FirstTabKey, LastTabKey, OnNumberKey)
ON_COMMAND_RANGE(FirstWorkspace, LastWorkspace, OnWorkspaceCommand)
ON_COMMAND_RANGE(NewQuoteFrame, NewTradeFrame, OnNewFrame)
ON_UPDATE_COMMAND_UI_RANGE(NewQuoteFrame, NewTradeFrame, OnUpdateNewFrame)

// Last, since the numbers of the status bar and of other commands lie among theirs.
ON_COMMAND_RANGE(FirstFavourite, LastFavourite, OnFavourite)
END_MESSAGE_MAP()

// ---- The gates ----------------------------------------------------------------------------------------------------

BOOL CMainFrame::OnCommand(WPARAM wParam, LPARAM lParam)
{
    auto id = static_cast<UINT>(LOWORD(wParam));
    if (id == manager_command::Login || id == manager_command::NetworkSettings)
        return CXTPMDIFrameWnd::OnCommand(wParam, lParam);
    if (!IsLoggedIn() && !IsPreLoginCommand(id))
        return TRUE;
    if (id == Refresh) {
        OnRefresh();
        return TRUE;
    }
    if (id >= FirstRecentFile && id <= LastRecentFile) {
        OnRecentFile(id);
        return TRUE;
    }
    if (id == ExitCommand) {
        PostMessage(WM_CLOSE);
        return TRUE;
    }
    if (id == ToggleInspector && !GetActivePageView())
        wParam = InspectorTool;
    if (IsWithin(id, CmdSelectTool, LastDrawingTool)) {
        for (UINT popup = CmdFirstToolGroup; popup <= CmdLastToolGroup; ++popup)
            UpdateToolbarPrompt(id, popup);
    }
    return CXTPMDIFrameWnd::OnCommand(wParam, lParam);
}

// The number of the control counts, not that of its bar.
BOOL CMainFrame::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* header = reinterpret_cast<NMHDR*>(lParam);
    if (!header || header->code != XTP_NOTIFY_EXECUTE)
        return CXTPMDIFrameWnd::OnNotify(wParam, lParam, result);
    NotifyCall call { header, result };
    return OnCmdMsg(
        static_cast<UINT>(header->idFrom), MAKELONG(static_cast<int>(XTP_NOTIFY_EXECUTE), WM_NOTIFY), &call, nullptr);
}

BOOL CMainFrame::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    if (code == CN_UPDATE_COMMAND_UI && !handlerInfo) {
        auto* command = static_cast<CCmdUI*>(extra);
        if (!IsLoggedIn()) {
            if (!IsPreLoginCommand(id)) {
                command->Enable(IsEnabledBeforeLogin(id));
                return TRUE;
            }
        } else if (AppValues().GetUserMacroValue("EXCHAUTH").IsEmpty()) {
            command->Enable(IsEnabledWithoutExchanges(id));
            return TRUE;
        }
        if (id == Refresh || id == ExitCommand) {
            command->Enable();
            return TRUE;
        }
    }
    return RouteCommand(id, code, extra, handlerInfo);
}

// The features stand before the frame's own map, whose ranges cover some of their commands.
BOOL CMainFrame::RouteCommand(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    auto* child = MDIGetActive();
    auto* manager = GetAppFrameMgr();
    return (child && child->OnCmdMsg(id, code, extra, handlerInfo))
        || m_features.RouteCommand(id, code, extra, handlerInfo) || CFrameWnd::OnCmdMsg(id, code, extra, handlerInfo)
        || (manager && manager->GetFeatures().RouteCommand(id, code, extra, handlerInfo));
}

void CMainFrame::GetMessageString(UINT id, CString& message) const
{
    auto* command = id >= FirstMenuAddress && id <= LastMenuAddress ? Map(MenuMap).GetCommand(id)
        : id >= FirstFavourite && id <= LastFavourite               ? Map(FavouriteMap).GetCommand(id)
                                                                    : nullptr;
    if (command)
        message = command->description;
    else
        CXTPMDIFrameWnd::GetMessageString(id, message);
}

void CMainFrame::OnManagerCommand(UINT id)
{
    if (auto* manager = GetAppFrameMgr())
        manager->SendMessage(WM_COMMAND, id);
}

void CMainFrame::OnLogout()
{
    OnManagerCommand(manager_command::Logout);
}

void CMainFrame::OnUpdateManagerCommand(CCmdUI* command)
{
    auto* manager = GetAppFrameMgr();
    if (!manager || !manager->OnCmdMsg(command->m_nID, CN_UPDATE_COMMAND_UI, command, nullptr))
        command->Enable(FALSE);
}

// ---- Panes and workspaces -----------------------------------------------------------------------------------------

void CMainFrame::OnHelpPane(UINT id)
{
    bool isOpen = m_panes->IsHelpPaneOpen();
    if (isOpen)
        m_panes->HideHelpPane();
    else
        m_panes->ShowHelpPane(id == FloatHelpPane);
    m_panes->SetHelpPaneDisplayFlag(1); // who asks for the panel gets all its trees
    m_panes->SetHelpPaneVisible(!isOpen);
}

void CMainFrame::OnUpdateHelpPane(CCmdUI* command)
{
    command->Enable(m_panes->FindPane(CWVPaneManager::HelpPane) != nullptr);
    command->SetCheck(m_panes->IsHelpPaneOpen());
}

void CMainFrame::OnWorkspaceCommand(UINT id)
{
    SwitchWorkspace(static_cast<int>(id - FirstWorkspace));
}
void CMainFrame::OnTabCommand(UINT id)
{
    SwitchWorkspace(m_statusBar->GetTabId(static_cast<int>(id - FirstTabCommand)));
}

void CMainFrame::OnUpdateTabCommand(CCmdUI* command)
{
    int workspace = m_statusBar->GetTabId(static_cast<int>(command->m_nID - FirstTabCommand));
    command->Enable(HasWorkspaceWindow(workspace));
    command->SetCheck(workspace == m_workspace);
}

void CMainFrame::OnNumberKey(UINT id)
{
    constexpr int DigitsBelongToViews = 1; // KeyBoardType
    if (id >= FirstTabKey)
        return SwitchWorkspace(m_statusBar->GetTabId(static_cast<int>(id - FirstTabKey)));
    auto* page = GetActivePageView();
    if (page ? page->ExecuteKBCommand(static_cast<int>(id))
             : GetActiveContent() && Services().GetSysParam()->KeyBoardType == DigitsBelongToViews)
        return;
    SwitchWorkspace(m_statusBar->GetTabId(static_cast<int>(id - FirstNumberKey)));
}

void CMainFrame::OnNewFrame(UINT id)
{
    if (auto* manager = GetAppFrameMgr())
        manager->CreateMainFrames(id == NewQuoteFrame ? FrameRequest::Quotes : FrameRequest::Trade, this);
}

void CMainFrame::OnUpdateNewFrame(CCmdUI* command)
{
    command->Enable(command->m_nID == NewQuoteFrame || m_tradeTemplate);
}
