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
#include "shell/FeatureRoles.h"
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

// From the services and the frame manager
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_FRAME_RESTORE, OnRestore)
ON_MESSAGE(WM_FRAME_REQUEST, OnFrameRequest)

// Handed on
ON_COMMAND_RANGE(manager_command::FirstOfMainFrames, manager_command::LastOfMainFrames, OnManagerCommand)
ON_UPDATE_COMMAND_UI_RANGE(
    manager_command::FirstOfMainFrames, manager_command::LastOfMainFrames, OnUpdateManagerCommand)
ON_COMMAND_RANGE(manager_command::FirstConnect, manager_command::LastDisconnect, OnManagerCommand)
ON_UPDATE_COMMAND_UI_RANGE(manager_command::FirstConnect, manager_command::LastDisconnect, OnUpdateManagerCommand)
ON_COMMAND_RANGE(manager_command::SendUsageLog, manager_command::SendUsageLog, OnManagerCommand)
ON_UPDATE_COMMAND_UI(manager_command::SendUsageLog, OnUpdateManagerCommand)
ON_COMMAND(FrameLogout, OnLogout)

// Display and workspaces
ON_COMMAND_RANGE(ToggleFullScreen, ToggleFullScreen, OnDisplayCommand)
ON_COMMAND_RANGE(ToggleBareMode, ToggleBareMode, OnDisplayCommand)
ON_COMMAND_RANGE(CFullScreenButton::Minimize, CFullScreenButton::Close, OnDisplayCommand)
ON_UPDATE_COMMAND_UI(ToggleFullScreen, OnUpdateDisplayCommand)
ON_UPDATE_COMMAND_UI(ToggleBareMode, OnUpdateDisplayCommand)
ON_UPDATE_COMMAND_UI_RANGE(CFullScreenButton::Minimize, CFullScreenButton::Close, OnUpdateDisplayCommand)
ON_COMMAND(EscapeCommand, OnEscape)
ON_COMMAND_RANGE(FirstTabCommand, LastTabCommand, OnTabCommand)
ON_UPDATE_COMMAND_UI_RANGE(FirstTabCommand, LastTabCommand, OnUpdateTabCommand)
ON_COMMAND_RANGE(FirstNumberKey, LastNumberKey, OnNumberKey)
ON_COMMAND_RANGE(FirstTabKey, LastTabKey, OnNumberKey)
ON_COMMAND_RANGE(FirstWorkspace, LastWorkspace, OnWorkspaceCommand)
ON_COMMAND_RANGE(NewQuoteFrame, NewTradeFrame, OnNewFrame)
ON_UPDATE_COMMAND_UI_RANGE(NewQuoteFrame, NewTradeFrame, OnUpdateNewFrame)
END_MESSAGE_MAP()

BOOL CMainFrame::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    WindowGuard alive(this);
    bool isHandled = CXTPMDIFrameWnd::OnWndMsg(message, wParam, lParam, result);
    return (alive && m_features.RouteMessage({ message, wParam, lParam }, *result)) || isHandled;
}

BOOL CMainFrame::PreTranslateMessage(MSG* message)
{
    return m_features.Ask(&CFrameFeature::PreTranslateMessage, *message)
        || CXTPMDIFrameWnd::PreTranslateMessage(message);
}

// ---- The gates ----------------------------------------------------------------------------------------------------

BOOL CMainFrame::OnCommand(WPARAM wParam, LPARAM lParam)
{
    auto id = static_cast<UINT>(LOWORD(wParam));
    if (id == manager_command::Login || id == manager_command::NetworkSettings)
        return CXTPMDIFrameWnd::OnCommand(wParam, lParam);
    if (!IsLoggedIn() && !IsPreLoginCommand(id))
        return TRUE;
    if (id == Refresh || IsWithin(id, FirstRecentFile, LastRecentFile)) // whatever the page in view has for these
        return m_features.RouteCommand(id, CN_COMMAND, nullptr, nullptr);
    if (id == ExitCommand) {
        PostMessage(WM_CLOSE);
        return TRUE;
    }
    if (id == ToggleInspector && !GetActivePageView())
        wParam = InspectorTool;
    if (IsWithin(id, CmdSelectTool, LastDrawingTool))
        AskFeature(this, &IBarControlsFeature::ShowLastTool, id);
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
    if (!m_features.Ask(&CFrameFeature::DescribeCommand, id, message))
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

// ---- Workspaces --------------------------------------------------------------------------------------------------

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
    command->Enable(GetWorkspaceWindow(workspace) != nullptr);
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
