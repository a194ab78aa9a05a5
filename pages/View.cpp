/*
 * Hosts one child window that fills the view and does the real work. OnInitialUpdate picks its
 * class from the document, creates it and replaces the former one, except that a browser may
 * simply navigate on. Sizes, focus, commands and symbol messages are then handed down to it. The
 * content can be missing or vanish during a call, so m_content is tested before it is used here.
 */
#include "pages/View.h"

#include "pages/PageViewWnd.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNCREATE(CqoView, CView)

namespace {

constexpr UINT ContentId = 1;
// Preview and print have to stay neighbours: one range entry in the message map updates both.
constexpr UINT PreviewCommand = 6007;
constexpr UINT PrintCommand = 6008;
constexpr UINT PictureCommand = 6009;
constexpr int TabInset = 2;

CRuntimeClass* FindContentClass(const char* name)
{
    auto* found = CRuntimeClass::FromName(name);
    // The class is looked up by name, so this test is what makes the cast to CChildViewWnd in
    // OnInitialUpdate valid.
    return found && found->IsDerivedFrom(RUNTIME_CLASS(CChildViewWnd)) ? found : nullptr;
}

bool HasPageTabs(const CqoDoc* document)
{
    return document && document->GetPageSet() && document->GetPageSet()->ShowTab;
}

}

BEGIN_MESSAGE_MAP(CqoView, CView)
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_WM_DESTROY()
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_COMMAND(PreviewCommand, OnPreviewCommand)
ON_COMMAND(PrintCommand, OnPrintCommand)
ON_COMMAND(ID_FILE_PRINT, OnPrintCommand)
ON_COMMAND(PictureCommand, OnPictureCommand)
ON_UPDATE_COMMAND_UI(PictureCommand, OnUpdatePicture)
ON_UPDATE_COMMAND_UI_RANGE(PreviewCommand, PrintCommand, OnUpdatePrint)
ON_UPDATE_COMMAND_UI(ID_FILE_PRINT, OnUpdatePrint)
END_MESSAGE_MAP()

BOOL CqoView::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the background that OnDraw fills from painting over the content window.
    create.style |= WS_CLIPCHILDREN;
    // This window class has no background brush. As OnEraseBkgnd does nothing either, the
    // background comes from OnDraw alone, which avoids flicker.
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(0, LoadCursor(IDC_ARROW));
    return CView::PreCreateWindow(create);
}

// ---- Content ------------------------------------------------------------------------------------------------------

CRuntimeClass* CqoView::GetContentClass() const
{
    auto* document = GetDocument();
    if (!document)
        return nullptr;
    switch (document->GetKind()) {
    case LinkPage: {
        auto* page = document->GetActivePage();
        // A split page falls back to the ordinary page view when its own class can't be found.
        auto* split = page && page->GetPageType() == "SplitPage" ? FindContentClass("CSplitPageView") : nullptr;
        return split ? split : RUNTIME_CLASS(CPageViewWnd);
    }
    case LinkHttp:
    case LinkHttp2:
        return FindContentClass("CHtmlViewWnd");
    case LinkModule:
        return CqoDoc::GetContentClass(document->GetModuleKind());
    case LinkProfile:
        return FindContentClass("CF10ProfileView");
    default:
        return nullptr;
    }
}

CRect CqoView::GetContentRect() const
{
    CRect rect;
    GetClientRect(&rect);
    // Leaves a rim at the top, right and bottom but none at the left: a client area of 800 by 600
    // gives the content 0, 2 to 798, 598.
    if (HasPageTabs(GetDocument()) && !IsMainFrameDispMode2(this))
        rect.DeflateRect(0, TabInset, TabInset, TabInset);
    return rect;
}

void CqoView::OnInitialUpdate()
{
    // A browser that shows a page already goes on to the next one.
    if (m_content && GetDocument()->IsWebDocument() && m_content->Navigate(GetDocument()->GetWebAddress()))
        return;
    // The member is cleared before the window goes, so messages that arrive during its destruction
    // aren't passed to it.
    if (auto* old = std::exchange(m_content, nullptr))
        old->DestroyWindow();
    auto* contentClass = GetContentClass();
    // Owned here only until the window exists.
    std::unique_ptr<CChildViewWnd> content(
        contentClass ? static_cast<CChildViewWnd*>(contentClass->CreateObject()) : nullptr);
    if (!content) {
        WriteProgramLog(LogInformation, "CqoView::OnInitialUpdate():CreateObject() Fail!");
        Invalidate();
        return;
    }
    if (!content->Create(nullptr, "", WS_CHILD | WS_VISIBLE, GetContentRect(), this, ContentId))
        return;
    Invalidate(FALSE);
    // From now on the window deletes itself. The member is set before OnInitialView, so that calls
    // coming back to this view already find the content.
    m_content = content.release();
    m_content->OnInitialView();
    // Tested again, because OnInitialView can lead to the content being replaced or destroyed.
    if (m_content)
        m_content->SetFocus();
}

void CqoView::ShowContent(BOOL show)
{
    if (!m_content)
        return;
    m_content->ShowWindow(show ? SW_SHOW : SW_HIDE);
    m_content->OnActivateView(show);
}

void CqoView::OnSize(UINT type, int width, int height)
{
    CView::OnSize(type, width, height);
    // The content keeps its last size while there is no room to show it.
    if (type == SIZE_MINIMIZED || !width || !height)
        return;
    if (m_content)
        m_content->MoveWindow(GetContentRect());
}

void CqoView::OnDestroy()
{
    if (auto* content = std::exchange(m_content, nullptr))
        content->DestroyWindow();
    CView::OnDestroy();
}

void CqoView::OnSetFocus(CWnd*)
{
    if (m_content)
        m_content->SetFocus();
}

void CqoView::OnDraw(CDC* dc)
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    CRect rect;
    GetClientRect(&rect);
    // The colour matches the rim that GetContentRect leaves around a page with tabs.
    dc->FillSolidRect(rect, colors->GetColor(HasPageTabs(GetDocument()) ? ColorPaneBack : ColorBackground));
}

// ---- Commands and symbols -----------------------------------------------------------------------------------------

BOOL CqoView::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    // A handler in the base class may destroy this view. The guard is therefore asked before
    // m_content is read. The content gets only those commands that the view itself didn't handle.
    WindowGuard alive(this);
    return CView::OnCmdMsg(id, code, extra, handlerInfo)
        || (alive && m_content && m_content->OnCmdMsg(id, code, extra, handlerInfo));
}

LRESULT CqoView::OnSetSymbol(WPARAM wParam, LPARAM lParam)
{
    return m_content ? m_content->SendMessage(WM_PANE_SETSYMBOL, wParam, lParam) : 0;
}

LRESULT CqoView::OnListChanged(WPARAM wParam, LPARAM lParam)
{
    // Only pages are told; for other kinds the message ends here.
    return m_content && GetDocument()->GetKind() == LinkPage
        ? m_content->SendMessage(WM_PANE_LISTCHANGED, wParam, lParam)
        : 0;
}

int CqoView::ResolveSymbolInput(const CString& text, CString& symbol)
{
    return m_content && GetDocument()->GetKind() == LinkPage ? m_content->ResolveSymbolInput(text, symbol) : 1;
}

int CqoView::AcceptsSymbol(const CString& symbol, bool check)
{
    auto* document = GetDocument();
    // A page takes any symbol as long as no check is wanted; with one, its content decides.
    if (document->GetKind() == LinkPage && !check)
        return 1;
    if (document->GetKind() == LinkModule) {
        constexpr int BasicData = 7, Navigation = 15, HongKong = 16;
        int module = document->GetModuleKind();
        // Modules 7 and 15 take every symbol and the others none, except 16, which asks its
        // content as the remaining kinds of document do.
        if (module != HongKong)
            return module == BasicData || module == Navigation;
    }
    return m_content ? m_content->AcceptsSymbol(symbol, check) : 0;
}

bool CqoView::IsPageViewFullScreen() const
{
    return m_content && m_content->IsPageState(CChildViewWnd::FullScreen);
}
