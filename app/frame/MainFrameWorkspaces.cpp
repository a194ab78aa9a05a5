#include "app/frame/ChildFrame.h"
#include "app/frame/FrameCommands.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "pages/ChildViewWnd.h"
#include "pages/View.h"
#include "pages/XmlConfigMgr.h"
#include "platform/file/path.h"
#include "services/LoginControl.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "ui/ToolBar.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "pages/UserFiles.h"

// The workspaces: 0 to 3 hold pages, 4 report modules, 5 the trade views. Display modes change what stands around them.

namespace {

constexpr int StartPagesMap = 1700;
constexpr int ReportColours = 2;

}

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

CChildViewWnd* CMainFrame::GetActiveContent()
{
    auto* view = GetActiveDocView();
    return view ? view->GetContentWnd() : nullptr;
}

bool CMainFrame::IsInActiveView(CWnd* window)
{
    auto* child = GetWorkspaceWindow(m_workspace);
    return child && window && (child == window || child->IsChild(window));
}

CString CMainFrame::GetHomeAddress(int mode) const
{
    auto* configuration = GetXmlConfigMgr();
    if (mode >= 0 && mode < PageWorkspaces)
        return GetStartPage(mode).second;
    return configuration ? configuration->GetHomeUrl(mode) : CString();
}

bool CMainFrame::IsWorkspaceAvailable(int workspace) const
{
    if (workspace == ReportWorkspace)
        return IsLoggedIn() && GetWorkspaceWindow(workspace);
    return workspace >= 0 && workspace <= TradeWorkspace;
}

// ---- Switching ----------------------------------------------------------------------------------------------------

void CMainFrame::SwitchWorkspace(int workspace, bool redraws, bool locks)
{
    if (!m_statusBar || workspace == m_workspace)
        return;
    if (!IsWorkspaceAvailable(workspace) || !GetWorkspaceWindow(workspace)) {
        m_statusBar->SelectTabById(m_workspace);
        return;
    }
    m_previousWorkspace = m_workspace;
    StopCountdownTimer();
    if (ActivateWorkspace(workspace, redraws, locks) && workspace < PageWorkspaces && IsLoggedIn())
        LoadWorkspaceContent(true);
}

bool CMainFrame::ActivateWorkspace(int workspace, bool redraws, bool locks)
{
    auto* child = workspace >= 0 ? GetWorkspaceWindow(workspace) : nullptr;
    if (!child || !m_statusBar)
        return false;
    if (workspace == m_workspace && MDIGetActive() == child) {
        m_statusBar->SelectTabById(workspace);
        return true;
    }
    int oldKind = m_statusBar->GetItemState(m_workspace), newKind = m_statusBar->GetItemState(workspace);
    if (auto* content = GetActiveContent())
        content->SendMessageToDescendants(WM_PANE_KREFRESH, static_cast<WPARAM>(m_workspace), 0, TRUE, TRUE);
    if (locks)
        SetRedraw(FALSE);
    if (oldKind != newKind && oldKind != WorkNone)
        SwitchBars(oldKind, newKind);
    MDIActivate(child);
    m_workspace = workspace;
    ApplyWorkspaceColours(workspace);
    if (oldKind != newKind)
        SendMessageToDescendants(newKind == WorkReports ? WM_PANE_BARMODE : WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    HideInspector();
    HideAlertInspector();
    child->ActivateFrame();
    if (locks)
        SetRedraw(TRUE);
    if (redraws) {
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
        RecalcLayout();
    }
    m_statusBar->SelectTabById(workspace);
    OnUpdateFrameTitle(TRUE);
    return true;
}

void CMainFrame::ApplyWorkspaceColours(int workspace)
{
    bool isReport = m_statusBar->GetItemState(workspace) == WorkReports;
    m_colors.ApplyStyle(!isReport ? m_flags.ColorSet : m_flags.MatchColorSet ? ReportColours : 0);
    m_colors.SetReportColoring(isReport);
}

void CMainFrame::SwitchBars(int oldKind, int newKind)
{
    SetDisplayMode(Normal);
    if (oldKind == WorkQuotes)
        SaveBarLayout();
    if (newKind == WorkQuotes) {
        SetBarVisible(ReportBar, false);
        SetBarVisible(WebMenuBar, false);
        if (!LoadBarLayout())
            ShowDefaultBars();
        return;
    }
    if (newKind != WorkReports)
        return;
    GetCommandBars()->GetMenuBar()->SetVisible(FALSE);
    for (auto id : { GeneralBar, AnalysisBar, EditBar, FirstOwnBar, SecondOwnBar, CommonPagesBar, SimpleBar })
        SetBarVisible(id, false);
    SetBarVisible(ReportBar, true);
    m_panes->HideHelpPane();
}

// ---- Filling ------------------------------------------------------------------------------------------------------

std::pair<CString, CString> CMainFrame::GetStartPage(int workspace) const
{
    enum Kind { Default, LastPage, OwnPage };
    auto* configuration = GetXmlConfigMgr();
    auto nodes = configuration ? configuration->GetModuleMap(StartPagesMap) : std::vector<CQOMapNode>();
    std::pair<CString, CString> standard;
    if (!nodes.empty()) {
        auto& node = nodes[workspace < std::ssize(nodes) ? static_cast<std::size_t>(workspace) : 0];
        standard = { node.name, node.address };
    }
    auto* parameters = Services().GetSysParam();
    auto index = static_cast<std::size_t>(workspace);
    if (!parameters || workspace < 0 || workspace >= PageWorkspaces || parameters->HomePageType[index] == Default)
        return standard;
    CString title, address;
    if (parameters->HomePageType[index] == LastPage) {
        address = m_settings.Load(GetSection(), CString(FormatText("LastUrl%d", workspace)), "");
        title = m_settings.Load(GetSection(), CString(FormatText("LastUrlTitle%d", workspace)), "");
    } else {
        auto& text = parameters->HomePageUrl[index];
        int at = text.Find('@');
        title = at >= 0 ? text.Left(at) : CString();
        address = text.Mid(at + 1);
    }
    bool isFile = address.Right(4).CompareNoCase(PageExtension) == 0;
    CLinkUrl link;
    auto path = link.Parse(address) ? link.GetPath() : address;
    bool isMissing = isFile && path.Find("[ZOLT") < 0 && !PathFileExists(path);
    return address.IsEmpty() || isMissing ? standard : std::pair(title, address);
}

void CMainFrame::RefreshWorkspaceTitles()
{
    for (int i = 0; i < PageWorkspaces; ++i) {
        auto [title, address] = GetStartPage(i);
        auto* document = GetWorkspaceDoc(i);
        if (document && document->IsUntitledPage() && !title.IsEmpty() && !address.IsEmpty())
            m_statusBar->SetQuoteTabCaption(i, title);
    }
}

bool CMainFrame::LoadWorkspaceContent(bool isNew)
{
    auto* document = GetActiveDoc();
    if (!document)
        return false;
    if (document->IsUntitledPage())
        return m_workspace < PageWorkspaces ? LoadPageWorkspace(m_workspace, isNew) : true;
    m_panes->UpdateHelpPane(document->GetLinkUrl().GetAddress());
    return false;
}

bool CMainFrame::LoadPageWorkspace(int workspace, bool isNew)
{
    ActivateWorkspace(workspace, false, false);
    if (isNew) {
        auto page = GetStartPage(workspace);
        if (auto remembered = m_rememberedPages.extract(workspace); !remembered.empty())
            page = remembered.mapped();
        if (!page.second.IsEmpty() && OpenDocumentUrl(AppValues().ReplaceUrlMacros(page.second), OpenQuietly))
            return true;
    }
    return OpenDocumentUrl(MakeNewPageAddress(), 0) != nullptr;
}

// ---- Display modes ------------------------------------------------------------------------------------------------

void CMainFrame::SetDisplayMode(int mode)
{
    if (mode == m_displayMode || mode < Normal || mode > Bare)
        return;
    bool wasNormal = m_displayMode == Normal;
    if (wasNormal) {
        SaveBarLayout();
        GetWindowPlacement(&m_placementBefore);
    }
    m_displayMode = mode;
    SetRedraw(FALSE);
    SetBarVisible(CommandBar, false);
    if (mode == Normal) {
        SetBarVisible(FullScreenBar, false);
        if (!LoadBarLayout())
            ShowDefaultBars();
        ModifyStyle(WS_POPUP, WS_CAPTION | WS_THICKFRAME, SWP_FRAMECHANGED);
        SetWindowPlacement(&m_placementBefore);
        m_statusBar->ShowWindow(m_isStatusBarShown ? SW_SHOW : SW_HIDE);
    } else {
        GetCommandBars()->GetMenuBar()->SetVisible(FALSE);
        for (auto* bar : GetToolBars())
            bar->SetVisible(FALSE);
        SetBarVisible(SimpleBar, false);
        SetBarVisible(FullScreenBar, mode == FullScreen);
        m_statusBar->ShowWindow(SW_HIDE);
        if (wasNormal && IsZoomed())
            ShowWindow(SW_RESTORE);
        ModifyStyle(WS_CAPTION | WS_THICKFRAME, WS_POPUP, SWP_FRAMECHANGED);
        ShowWindow(SW_SHOWMAXIMIZED);
    }
    SetRedraw(TRUE);
    BringWindowToTop();
    RecalcLayout();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void CMainFrame::OnDisplayCommand(UINT id)
{
    auto* view = GetActiveDocView();
    bool isPages = m_statusBar->GetItemState(m_workspace) == WorkQuotes;
    if (view && view->IsPrintPreview())
        return;
    if (id == ToggleFullScreen && isPages)
        SetDisplayMode(m_displayMode == FullScreen ? Normal : FullScreen);
    else if (id == ToggleBareMode && isPages)
        SetDisplayMode(m_displayMode == Bare ? Normal : Bare);
    else if (m_displayMode != FullScreen)
        return;
    else if (id == MinimizeFullScreen)
        ShowWindow(SW_MINIMIZE);
    else if (id == LeaveFullScreen)
        SetDisplayMode(Normal);
    else if (id == CloseFullScreen)
        SendMessage(WM_CLOSE);
}

void CMainFrame::OnUpdateDisplayCommand(CCmdUI* command)
{
    command->Enable();
    if (command->m_nID == ToggleFullScreen)
        command->SetCheck(m_displayMode == FullScreen);
}

void CMainFrame::OnEscape()
{
    constexpr UINT ClosePreview = 0xE300, ZoomCell = 6206;
    auto* view = GetActiveDocView();
    auto* content = GetActiveContent();
    if (view && view->IsPrintPreview())
        PostCommandToSelf(ClosePreview);
    else if (view && view->IsPageViewFullScreen())
        view->PostMessage(WM_COMMAND, ZoomCell);
    else if (m_autoPlay)
        StopCountdownTimer();
    else if (m_displayMode != Normal)
        SetDisplayMode(Normal);
    else if (!content || !content->CancelTool(VK_ESCAPE))
        PostCommandToSelf(GoBack);
}
