#include "app/frame/ChildFrame.h"

#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "pages/Doc.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"
#include "pages/View.h"

IMPLEMENT_DYNCREATE(CChildFrame, CMDIChildWnd)

namespace {

constexpr UINT NextWindow = 0xF040;
constexpr UINT PreviousWindow = 0xF050;
// Modules whose tab keeps its own name
constexpr int FirstNamelessModule = 8, LastNamelessModule = 14;

}

BEGIN_MESSAGE_MAP(CChildFrame, CMDIChildWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_MDIACTIVATE()
ON_WM_SYSCOMMAND()
END_MESSAGE_MAP()

BOOL CChildFrame::PreCreateWindow(CREATESTRUCT& create)
{
    create.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN;
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(0, LoadCursor(IDC_ARROW));
    return CMDIChildWnd::PreCreateWindow(create);
}

int CChildFrame::OnCreate(CREATESTRUCT* create)
{
    if (CMDIChildWnd::OnCreate(create) == -1)
        return -1;
    if (auto* frame = dynamic_cast<CMainFrame*>(GetMDIFrame())) {
        m_workspace = frame->GetPendingWorkspace();
        frame->AddChildFrame(this);
    }
    return 0;
}

void CChildFrame::OnDestroy()
{
    if (auto* frame = dynamic_cast<CMainFrame*>(GetMDIFrame()))
        frame->RemoveChildFrame(this);
    CMDIChildWnd::OnDestroy();
}

void CChildFrame::OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated)
{
    auto* frame = dynamic_cast<CMainFrame*>(GetMDIFrame());
    if (frame && m_workspace >= 0) {
        if (activate)
            frame->SetCurrentWorkspace(m_workspace);
        else if (frame->GetCurrentWorkspace() == m_workspace)
            frame->SetCurrentWorkspace(-1);
        if (auto* view = DYNAMIC_DOWNCAST(CqoView, GetActiveView()))
            view->ShowContent(activate);
        m_isActive = activate;
    }
    CMDIChildWnd::OnMDIActivate(activate, activated, deactivated);
}

// Workspaces are chosen by their tabs only.
void CChildFrame::OnSysCommand(UINT id, LPARAM param)
{
    UINT command = id & 0xFFF0;
    if (command != NextWindow && command != PreviousWindow && command != SC_CLOSE)
        CMDIChildWnd::OnSysCommand(id, param);
}

void CChildFrame::OnUpdateFrameTitle(BOOL)
{
    auto* view = DYNAMIC_DOWNCAST(CqoView, GetActiveView());
    UpdateTitle(view && view->IsPageViewFullScreen());
}

void CChildFrame::UpdateTitle(bool isZoomed)
{
    auto* document = dynamic_cast<CqoDoc*>(GetActiveDocument());
    auto* frame = dynamic_cast<CMainFrame*>(GetMDIFrame());
    if (!document || !frame)
        return;
    auto title = document->GetTitle();
    for (int i = 0; i < document->GetChangeLevel(); ++i)
        title += "*";
    auto* page = isZoomed ? dynamic_cast<CPageViewWnd*>(document->GetContentWnd()) : nullptr;
    if (auto* pane = page ? page->GetActivePane() : nullptr)
        title += "-" + pane->GetModeName();
    SetWindowText(title);
    auto* status = frame->GetStatusBar();
    int module = document->GetKind() == LinkModule ? document->GetModuleKind() : -1;
    bool isNameless = module == 0 || (module >= FirstNamelessModule && module <= LastNamelessModule);
    bool holdsPlace = !m_isActive && document->GetUrl().IsEmpty(); // its tab names the page that it will open
    if (!holdsPlace && !isNameless && status && status->GetItemState(m_workspace) == WorkQuotes)
        status->SetQuoteTabCaption(m_workspace, document->GetTitle());
}
