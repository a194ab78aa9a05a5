/*
 * Keeps the frame's workspaces: finds their windows, switches between them, fills them with their
 * start pages and changes the display mode. SwitchWorkspace checks a request and calls
 * ActivateWorkspace, which does the change itself and keeps m_workspace, the MDI window, the
 * status bar's tab, the bars and the colours in step. LoadWorkspaceContent then fills a page
 * workspace once for each user, with m_userOfWorkspace noting for whom. OpenWorkspaces starts this
 * anew and empties what belonged to another user. SetDisplayMode saves the bars and the window's
 * placement on leaving the normal mode and brings them back on return.
 */
#include "app/frame/bars/FrameBars.h"
#include "app/frame/ChildFrame.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "pages/ChildViewWnd.h"
#include "pages/NavMgr.h"
#include "pages/PageCommands.h"
#include "pages/UserFiles.h"
#include "pages/View.h"
#include "pages/XmlConfigMgr.h"
#include "platform/doc/print.h"
#include "platform/file/path.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/ServiceHost.h"
#include "shell/AppValues.h"
#include "shell/DocumentCommands.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "ui/BarControls.h"
#include "ui/ToolBar.h"
#include "util/ColorScheme.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "web/HtmlViewWnd.h"

// The workspaces: 0 to 3 hold pages, 4 report modules, 5 the trade views. Display modes change what stands around them.

namespace {

constexpr int StartPagesMap = 1700;
constexpr int ReportColorStyle = 2;

// Not all users may change the password of their accounts.
int GetReportMap()
{
    constexpr int WithPassword = 1500, WithoutPassword = 1505;
    auto text = GetUserItem(UserItem::Configuration, "ChangePwd");
    // Takes the text between the first '>' and the next '<', so ">0<" yields "0" and map 1505.
    // Without any '>' the search gives -1 and the text is read from its start. Other values, or
    // none, give 1500.
    return text.Mid(text.Find('>') + 1).SpanExcluding("<") == "0" ? WithoutPassword : WithPassword;
}

bool IsPageThere(const CString& address)
{
    CLinkUrl link;
    auto path = link.Parse(AppValues().ReplaceUrlMacros(address)) ? link.GetPath() : CString();
    // A page file of the user's own is looked for on disk. One that belongs to the program's
    // resources, and other kinds of address, go through the general check instead. An address that
    // doesn't parse has an empty path and counts as missing.
    bool isOwnFile = HasExtension(path, PageExtension) && CAppValues::GetRcFileName(path).IsEmpty();
    return !path.IsEmpty() && (isOwnFile ? PathFileExists(path) : IsAddressAvailable(address));
}

}

// Searches the child frames for the number; null when the workspace has no window.
CChildFrame* CMainFrame::GetWorkspaceWindow(int workspace) const
{
    auto found = std::ranges::find_if(m_childFrames, [&](auto* child) { return child->GetWorkspace() == workspace; });
    return found == m_childFrames.end() ? nullptr : *found;
}

CqoDoc* CMainFrame::GetWorkspaceDoc(int workspace)
{
    auto* child = GetWorkspaceWindow(workspace);
    return child ? dynamic_cast<CqoDoc*>(child->GetActiveDocument()) : nullptr;
}

// Goes by the active MDI window, not by m_workspace. Null when that window holds another kind of
// document.
CqoDoc* CMainFrame::GetActiveDoc()
{
    auto* child = MDIGetActive();
    return child ? dynamic_cast<CqoDoc*>(child->GetActiveDocument()) : nullptr;
}

CqoView* CMainFrame::GetActiveDocView()
{
    auto* child = MDIGetActive();
    return child ? DYNAMIC_DOWNCAST(CqoView, child->GetActiveView()) : nullptr;
}

// Goes by m_workspace and accepts the workspace's window itself as well as anything inside it.
bool CMainFrame::IsInCurrentWorkspace(CWnd* window)
{
    auto* child = GetWorkspaceWindow(m_workspace);
    return child && window && (child == window || child->IsChild(window));
}

// Numbers of page workspaces get their start page, with macros replaced; other modes are looked up
// in the configuration.
CString CMainFrame::GetHomeAddress(int mode) const
{
    auto* configuration = GetXmlConfigMgr();
    if (mode >= 0 && mode < PageWorkspaces)
        return AppValues().ReplaceUrlMacros(GetWorkspaceHome(mode).address);
    return configuration ? configuration->GetHomeUrl(mode) : CString();
}

int CMainFrame::GetWorkspaceKind(int workspace) const
{
    // WorkNone until the status bar exists, so callers may ask early while the frame is being
    // built.
    return m_statusBar ? m_statusBar->GetItemState(workspace) : WorkNone;
}

bool CMainFrame::IsWorkspaceAvailable(int workspace) const
{
    // The report workspace needs a login and a tab of the report kind; the others just a number in
    // range.
    if (workspace == ReportWorkspace)
        return IsLoggedIn() && GetWorkspaceKind(workspace) == WorkReports;
    return workspace >= 0 && workspace <= TradeWorkspace;
}

// ---- Switching ----------------------------------------------------------------------------------------------------

// A document brings its own window to the front when it has a question.
void CMainFrame::SetCurrentWorkspace(int workspace)
{
    m_workspace = workspace;
    if (workspace >= 0 && m_statusBar && m_statusBar->GetSafeHwnd())
        m_statusBar->SelectTabById(workspace);
}

// The checked way to change workspace. A feature may take over the switch, and asking for the
// current workspace does nothing.
void CMainFrame::SwitchWorkspace(int workspace, bool redraws, bool locks)
{
    if (!m_statusBar || m_features.Ask(&CFrameFeature::SwitchWorkspace, workspace, redraws, locks)
        || workspace == m_workspace)
        return;
    if (!IsWorkspaceAvailable(workspace) || !GetWorkspaceWindow(workspace)) {
        // A refused switch puts the tab back on the workspace that is still in view.
        m_statusBar->SelectTabById(m_workspace);
        return;
    }
    StopCountdownTimer();
    // Report and trade workspaces are not filled here, and pages wait until somebody has logged
    // in.
    if (ActivateWorkspace(workspace, redraws, locks) && workspace < PageWorkspaces && IsLoggedIn())
        LoadWorkspaceContent();
}

// Makes the change without asking whether it is allowed, as the caller has to know that. False
// just when there is no window or no status bar. redraws repaints and lays out the frame; locks
// holds back painting in between.
bool CMainFrame::ActivateWorkspace(int workspace, bool redraws, bool locks)
{
    auto* child = workspace >= 0 ? GetWorkspaceWindow(workspace) : nullptr;
    if (!child || !m_statusBar)
        return false;
    // Both conditions are needed: SetCurrentWorkspace may have changed the number while another
    // window is still active, and then the full change has to run.
    if (workspace == m_workspace && MDIGetActive() == child) {
        m_statusBar->SelectTabById(workspace);
        return true;
    }
    CPreviewView::CloseIn(this);
    int before = m_workspace, oldKind = GetWorkspaceKind(before), newKind = GetWorkspaceKind(workspace);
    // Goes to the old content under its old number, so it has to come before m_workspace changes.
    if (auto* content = GetActiveContent())
        content->SendMessageToDescendants(WM_PANE_KREFRESH, static_cast<WPARAM>(m_workspace), 0, TRUE, TRUE);
    // Painting is off from here until the SetRedraw(TRUE) below; a return in between would leave
    // the frame frozen on the screen.
    if (locks)
        SetRedraw(FALSE);
    // Workspaces of one kind share their bars, so going from one page workspace to another leaves
    // the bars alone.
    if (oldKind != newKind && oldKind != WorkNone)
        SwitchBars(oldKind, newKind);
    MDIActivate(child);
    m_workspace = workspace;
    // Follows the change of bars and of m_workspace, and comes before the panes are told of new
    // colours, so that they find the new scheme in place.
    ApplyWorkspaceColors(workspace);
    if (oldKind != newKind)
        SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    HideInspector();
    HideAlertInspector();
    child->ActivateFrame();
    m_features.Tell(&CFrameFeature::OnWorkspaceChanged, before, workspace);
    if (locks)
        SetRedraw(TRUE);
    if (redraws) {
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
        RecalcLayout();
    }
    m_statusBar->SelectTabById(workspace);
    // The surroundings and the title are brought up to date last, when the new window is active.
    FollowActivePane();
    OnUpdateFrameTitle(TRUE);
    return true;
}

void CMainFrame::ShowReportWorkspace(bool show)
{
    auto* configuration = GetXmlConfigMgr();
    auto kinds = configuration ? configuration->GetReportKinds(GetReportMap()) : std::vector<int>();
    // Nothing to do when the tab is already in the wanted state, or when there are no modules to
    // show. This also makes kinds[0] valid further down.
    if (show == (GetWorkspaceKind(ReportWorkspace) == WorkReports) || (show && kinds.empty()))
        return;
    // Leaves the report workspace before its tab and content change.
    if (m_workspace == ReportWorkspace)
        ActivateWorkspace(0, true, true);
    // The window in view is noted, because filling the report slot below may bring another one to
    // the front.
    auto* shown = GetWorkspaceWindow(m_workspace);
    m_statusBar->AddReportTab(show);
    DYNAMIC_DOWNCAST(CMatchReportToolBar, GetFrameBar(ReportBar))->SetReportKinds(kinds);
    auto address
        = show ? CLinkUrl::BuildUrl(LinkModule, CString(FormatText("%d", kinds[0]))) : MakeStartModuleAddress();
    m_pageTemplate->OpenInSlot(ReportWorkspace, address, 0, false);
    if (shown)
        MDIActivate(shown);
}

void CMainFrame::ApplyWorkspaceColors(int workspace)
{
    bool isReport = m_statusBar->GetItemState(workspace) == WorkReports;
    // Pages use the general colour set. Reports use style 2 with their own colour set switched on,
    // otherwise style 0.
    m_colors.ApplyStyle(!isReport ? m_flags.ColorSet : m_flags.MatchColorSet ? ReportColorStyle : 0);
    m_colors.SetReportColoring(isReport);
    m_colors.SetReportStyle(m_flags.MatchColorSet);
    SetWindowScheme(*this, GetSchemeOf(m_colors));
}

void CMainFrame::SwitchBars(int oldKind, int newKind)
{
    // Comes first, so that the layout saved next is the normal one and not the few bars of the
    // full screen.
    SetDisplayMode(Normal);
    if (oldKind == WorkQuotes)
        Bars().SaveBarLayout();
    if (newKind == WorkQuotes)
        Bars().RestoreBarLayout();
    else if (newKind == WorkReports || newKind == WorkTrade) {
        Bars().HideBars();
        Bars().SetBarVisible(ReportBar, newKind == WorkReports);
        // The menu bar is for the trade views, while reports have a bar of their own.
        GetCommandBars()->GetMenuBar()->SetVisible(newKind == WorkTrade);
        m_panes->HideHelpPane();
    }
}

// ---- Filling ------------------------------------------------------------------------------------------------------

PageEntry CMainFrame::GetWorkspaceStartPage(int workspace) const
{
    auto* parameters = Services().GetSysParam();
    // The number has to lie within HomePageType, so it is for page workspaces alone.
    if (parameters && parameters->HomePageType.at(static_cast<std::size_t>(workspace)) == HomeIsLastPage) {
        // The last page is used if it is still there; otherwise the workspace falls back on its
        // home page.
        if (auto page = LoadLastPage(m_settings, GetSection(), workspace); IsPageThere(page.address))
            return page;
    }
    return GetWorkspaceHome(workspace);
}

PageEntry CMainFrame::GetWorkspaceHome(int workspace) const
{
    auto index = static_cast<std::size_t>(workspace);
    auto* parameters = Services().GetSysParam();
    if (parameters && parameters->HomePageType.at(index) == HomeIsOwnPage) {
        auto& text = parameters->HomePageUrl[index];
        int at = text.Find('@');
        // The setting has the form "name@address", split at the first '@'. "News@x" gives the name
        // "News" and the address "x". Without an '@' the position is -1: the whole text is the
        // address and the name is empty.
        if (auto address = text.Mid(at + 1); IsPageThere(address))
            return { address, text.Left(std::max(at, 0)) };
    }
    auto* configuration = GetXmlConfigMgr();
    auto nodes = configuration ? configuration->GetModuleMapArray(StartPagesMap) : std::vector<CQOMapNode>();
    if (nodes.empty())
        return {};
    // A workspace beyond the configured entries shares the first one: with 2 entries, workspace 3
    // takes entry 0.
    auto& node = nodes[index < nodes.size() ? index : 0];
    return { node.address, node.name };
}

void CMainFrame::RefreshWorkspaceTitles()
{
    for (int i = 0; i < PageWorkspaces; ++i) {
        // Workspaces that are already filled keep their captions; the others announce the page
        // that they would open.
        if (auto page = GetWorkspaceStartPage(i); !m_userOfWorkspace.contains(i) && !page.name.IsEmpty())
            m_statusBar->SetQuoteTabCaption(i, page.name);
    }
}

// Fills the current workspace on its first visit and afterwards just follows what is in it. If the
// start page doesn't open, a new empty page takes its place, so the workspace doesn't stay without
// content.
void CMainFrame::LoadWorkspaceContent()
{
    auto* document = GetActiveDoc();
    if (!document || m_workspace >= PageWorkspaces)
        return;
    // The insertion is test and mark in one: it fails when the workspace already has an entry. The
    // mark is set before the opening, so a start page that failed isn't tried again at the next
    // visit.
    if (!m_userOfWorkspace.try_emplace(m_workspace, GetSection()).second)
        return FollowDocument();
    // The history that was gathered before this user's first page is dropped, so that going back
    // doesn't lead there.
    document->GetNavMgr()->Clear();
    if (!ActivateWorkspace(m_workspace))
        return;
    auto address = AppValues().ReplaceUrlMacros(GetWorkspaceStartPage(m_workspace).address);
    // Opened quietly, because the fallback below replaces the usual error message.
    if (!address.IsEmpty() && OpenDocumentUrl(address, OpenQuietly))
        return;
    // The user gets a notice when the file is on disk and still couldn't be opened.
    if (CLinkUrl link; link.Parse(address) && PathFileExists(link.GetPath())) {
        constexpr UINT PageLostText = 46504;
        TellHost(
            &INoticeHost::ShowFileNotice, CString(FormatText(GetString(PageLostText), ToNativePath(link.GetPath()))));
    }
    OpenDocumentUrl(MakeNewPageAddress(), 0);
}

void CMainFrame::FollowDocument()
{
    if (auto* document = GetActiveDoc())
        m_panes->UpdateHelpPane(document->GetLinkUrl().GetAddress());
    if (auto* page = dynamic_cast<CHtmlViewWnd*>(GetActiveContent()))
        page->ShowMenu();
}

void CMainFrame::OpenWorkspaces()
{
    // What another user had open was saved at his logout, and isn't saved again.
    for (auto [workspace, user] : std::map(m_userOfWorkspace)) {
        if (user == GetSection())
            continue;
        m_userOfWorkspace.erase(workspace);
        if (auto* document = GetWorkspaceDoc(workspace))
            document->OnNewDocument();
    }
    RefreshWorkspaceTitles();
    auto& kinds = Services().GetSysParam()->HomePageType;
    auto last = static_cast<std::size_t>(m_settings.Load(GetSection(), "LastWS", 0));
    // The last workspace comes back if nothing is open and its setting asks for the last page. A
    // negative stored number turns into a huge unsigned one and fails the range test.
    if (m_userOfWorkspace.empty() && last < kinds.size() && kinds[last] == HomeIsLastPage)
        ActivateWorkspace(static_cast<int>(last), true, false);
    // Works on m_workspace, so it has to follow the activation above.
    LoadWorkspaceContent();
}

// ---- Display modes ------------------------------------------------------------------------------------------------

void CMainFrame::SetDisplayMode(int mode)
{
    if (mode == m_displayMode || mode < Normal || mode > Bare)
        return;
    bool wasNormal = m_displayMode == Normal;
    // Saved on leaving the normal mode alone. From full screen to bare the bars are already hidden
    // and the window maximized, and saving then would lose the state to return to.
    if (wasNormal) {
        Bars().SaveBarLayout();
        GetWindowPlacement(&m_placementBefore);
    }
    m_displayMode = mode;
    SetRedraw(FALSE);
    if (mode == Normal) {
        Bars().RestoreBarLayout();
        ModifyStyle(WS_POPUP, WS_CAPTION | WS_THICKFRAME, SWP_FRAMECHANGED);
        // The frame gets its caption and border back first, then the placement that was measured
        // with them.
        SetWindowPlacement(&m_placementBefore);
    } else {
        Bars().HideBars();
        Bars().SetBarVisible(FullScreenBar, mode == FullScreen);
        // A popup without caption and border can cover the whole monitor when it is maximized.
        ModifyStyle(WS_CAPTION | WS_THICKFRAME, WS_POPUP, SWP_FRAMECHANGED);
        ShowWindow(SW_SHOWMAXIMIZED);
    }
    Bars().ShowStatusBar(mode == Normal);
    SetRedraw(TRUE);
    BringWindowToTop();
    SetFocus();
    RecalcLayout();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

// A print preview takes the whole frame.
void CMainFrame::ShowCommandBars(bool show)
{
    // Outside the normal mode just the full screen bar comes and goes, and in bare mode it stays
    // hidden. In the normal mode hiding saves the layout that showing restores, so the two calls
    // belong in pairs.
    if (m_displayMode != Normal)
        Bars().SetBarVisible(FullScreenBar, show && m_displayMode == FullScreen);
    else if (show)
        Bars().RestoreBarLayout();
    else {
        Bars().SaveBarLayout();
        Bars().HideBars();
    }
    Bars().ShowStatusBar(show && m_displayMode == Normal);
    RecalcLayout();
}

void CMainFrame::OnDisplayCommand(UINT id)
{
    auto* view = GetActiveDocView();
    bool isPages = m_statusBar->GetItemState(m_workspace) == WorkQuotes;
    if (view && view->IsPrintPreview())
        return;
    // Both toggles need a workspace with pages; pressed a second time they return to the normal
    // mode.
    if (id == ToggleFullScreen && isPages)
        SetDisplayMode(m_displayMode == FullScreen ? Normal : FullScreen);
    else if (id == ToggleBareMode && isPages)
        SetDisplayMode(m_displayMode == Bare ? Normal : Bare);
    else if (m_displayMode != FullScreen)
        return;
    else if (id == CFullScreenButton::Minimize)
        ShowWindow(SW_MINIMIZE);
    else if (id == CFullScreenButton::Restore)
        SetDisplayMode(Normal);
    else if (id == CFullScreenButton::Close)
        SendMessage(WM_CLOSE);
}

void CMainFrame::OnUpdateDisplayCommand(CCmdUI* command)
{
    command->Enable();
    if (command->m_nID == ToggleFullScreen)
        command->SetCheck(m_displayMode == FullScreen);
}

// Not the Escape of somebody who types, or who works in a bar beside the page.
static bool IsInPage(CWnd* focus, CWnd* page)
{
    // The page counts as focused when nothing has the focus, when the focus is in it, or when it
    // is on a window around it.
    bool isThere = !focus || !page || focus == page || page->IsChild(focus) || focus->IsChild(page);
    // Edit controls answer WM_GETDLGCODE with DLGC_HASSETSEL, which is how a text field inside the
    // page is told apart.
    return isThere && !(focus && focus->SendMessage(WM_GETDLGCODE) & DLGC_HASSETSEL);
}

// One press undoes one thing, the nearest first: the print preview, a feature's or pane's running
// tool, a zoomed page, the display mode. When none of these applies, Escape goes back to the page
// before. New cases have to be placed by that order.
void CMainFrame::OnEscape()
{
    constexpr UINT ClosePreview = 0xE300;
    auto* view = GetActiveDocView();
    auto* content = GetActiveContent();
    if (view && view->IsPrintPreview())
        PostCommandToSelf(ClosePreview);
    else if (m_features.Ask(&CFrameFeature::OnEscape) || (content && content->CancelTool(VK_ESCAPE)))
        return;
    else if (view && view->IsPageViewFullScreen())
        PostCommandToSelf(page_command::Zoom);
    else if (m_displayMode != Normal)
        SetDisplayMode(Normal);
    else if (IsInPage(GetFocus(), view))
        PostCommandToSelf(document_command::GoBack);
}
