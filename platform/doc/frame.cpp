/*
 * Runs frame windows from creation to closing: their view, bars, title and commands. LoadFrame
 * leads through Create to OnCreate and OnCreateClient, where the view is made if a context names
 * its class. A change of size leads through RecalcLayout to RepositionBars, where the bars take
 * their strips and the pane in the middle gets the rest. Commands go to the active view first,
 * then to the frame, then to the application. Handlers called on the way may destroy the frame, so
 * several methods hold a WindowGuard and ask it before they touch the object again.
 */
#include "platform/doc/frame.h"

#include "platform/doc/app.h"
#include "platform/doc/bars.h"
#include "platform/doc/document.h"
#include "platform/doc/print.h"

IMPLEMENT_DYNCREATE(CFrameWnd, CWnd)
IMPLEMENT_DYNCREATE(CMiniFrameWnd, CFrameWnd)

BEGIN_MESSAGE_MAP(CFrameWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ACTIVATE()
ON_WM_ERASEBKGND()
ON_WM_INITMENUPOPUP()
ON_MESSAGE(WM_SETMESSAGESTRING, OnSetMessageString)
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdateCmdUI)
END_MESSAGE_MAP()

namespace {

// Filled by the constructor and emptied by the destructor, so it can also hold frames that have no
// window at the moment.
std::vector<CFrameWnd*> theFrames;

// The n-th line of a resource text.
CString LineOf(const CString& text, int line)
{
    int start = 0;
    while (line-- > 0) {
        start = text.Find('\n', start) + 1;
        if (start == 0)
            return {};
    }
    auto end = text.Find('\n', start);
    return end < 0 ? text.Mid(start) : text.Mid(start, end - start);
}

}

const std::vector<CFrameWnd*>& GetFrames()
{
    return theFrames;
}

CFrameWnd* CWnd::GetParentFrame() const
{
    // The search begins at the parent, so a frame asked for its parent frame never gets itself.
    auto* parent = GetParent();
    while (parent && !parent->IsKindOf(RUNTIME_CLASS(CFrameWnd)))
        parent = parent->GetParent();
    return static_cast<CFrameWnd*>(parent);
}

CFrameWnd* CWnd::GetTopLevelFrame() const
{
    // A frame counts as its own top-level frame if no other frame is above it; any other window
    // starts at the frame around it.
    auto* frame = DYNAMIC_DOWNCAST(CFrameWnd, const_cast<CWnd*>(this));
    for (auto* next = frame ? frame->GetParentFrame() : GetParentFrame(); next; next = frame->GetParentFrame())
        frame = next;
    return frame;
}

CFrameWnd::CFrameWnd()
{
    theFrames.push_back(this);
}

CFrameWnd::~CFrameWnd()
{
    std::erase(theFrames, this);
    DestroyAcceleratorTable(m_hAccelTable);
}

// ---- Creating ---------------------------------------------------------------------------------------------------

BOOL CFrameWnd::Create(const char* className, const char* title, DWORD style, const RECT& rect, CWnd* parent,
    UINT menuId, DWORD exStyle, CCreateContext* context)
{
    // A menu asked for by id must exist. LoadFrame passes 0, because it has already tried to load
    // one and can do without.
    if (menuId && !m_menu.LoadMenu(menuId))
        return FALSE;
    m_strTitle = title;
    return CWnd::CreateEx(exStyle, className, title, style, rect, parent, 0, context);
}

BOOL CFrameWnd::LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context)
{
    CString text;
    text.LoadString(id);
    // Not every frame has a menu and keys of its own.
    m_menu.LoadMenu(id);
    LoadAccelTable(id);
    // The first line of the text with the frame's id is its title.
    if (!Create(nullptr, LineOf(text, 0), style, DefaultRect, parent, 0, 0, context))
        return FALSE;
    WindowGuard alive(this);
    if (auto icon = LoadIcon(id))
        SetIcon(icon, TRUE);
    // With a context the views wait for InitialUpdateFrame, because their document is not filled
    // yet.
    if (!context)
        SendMessageToDescendants(WM_INITIALUPDATE, 0, 0, TRUE, TRUE);
    return static_cast<bool>(alive);
}

BOOL CFrameWnd::LoadAccelTable(UINT id)
{
    SetAcceleratorTable(LoadAccelerators(id));
    return m_hAccelTable != nullptr;
}

void CFrameWnd::SetAcceleratorTable(HACCEL table)
{
    // The frame owns its table. The new one is in place before the old one is destroyed.
    DestroyAcceleratorTable(std::exchange(m_hAccelTable, table));
}

BOOL CFrameWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the frame from painting over its view and bars.
    create.style |= WS_CLIPCHILDREN;
    return CWnd::PreCreateWindow(create);
}

int CFrameWnd::OnCreate(CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    if (!OnCreateClient(create, static_cast<CCreateContext*>(create->lpCreateParams)))
        return -1;
    // Posted rather than sent, so it arrives after creation, when a message bar made by a derived
    // class can exist.
    PostMessage(WM_SETMESSAGESTRING, AFX_IDS_IDLEMESSAGE);
    RecalcLayout();
    return 0;
}

BOOL CFrameWnd::OnCreateClient(CREATESTRUCT*, CCreateContext* context)
{
    // No context or no view class is no failure: the frame simply starts without a view.
    return !context || !context->m_pNewViewClass || CreateView(context);
}

CWnd* CFrameWnd::CreateView(CCreateContext* context, UINT id)
{
    // Must be checked before the object is made, because the cast below does not check anything.
    if (!context->m_pNewViewClass->IsDerivedFrom(RUNTIME_CLASS(CWnd)))
        return nullptr;
    std::unique_ptr<CWnd> view(static_cast<CWnd*>(context->m_pNewViewClass->CreateObject()));
    if (!view || !view->Create(nullptr, "", WS_VISIBLE, CRect(), this, id, context))
        return nullptr;
    return view.release();
}

void CFrameWnd::InitialUpdateFrame(CDocument* document, BOOL makeVisible)
{
    WindowGuard alive(this);
    // The first pane becomes active if no view is yet. It is not told now, since its
    // OnActivateView should come after WM_INITIALUPDATE; the call further down does that. With
    // makeVisible FALSE only the titles are updated.
    if (!GetActiveView()) {
        if (auto* view = DYNAMIC_DOWNCAST(CView, GetDescendantWindow(AFX_IDW_PANE_FIRST, TRUE)))
            SetActiveView(view, FALSE);
    }
    if (makeVisible) {
        SendMessageToDescendants(WM_INITIALUPDATE, 0, 0, TRUE, TRUE);
        if (!alive)
            return;
        ActivateFrame();
        if (!alive)
            return;
        if (auto* view = GetActiveView())
            view->OnActivateView(TRUE, view, view);
    }
    if (!alive)
        return;
    if (document)
        document->UpdateFrameCounts();
    OnUpdateFrameTitle(TRUE);
}

// ---- The end ----------------------------------------------------------------------------------------------------

void CFrameWnd::OnClose()
{
    // A preview has taken the whole frame, so it is what the user means to close.
    if (CPreviewView::CloseIn(this))
        return;
    auto* document = GetActiveDocument();
    // CanCloseFrame may show a message box, and the frame can be gone by the time it is answered.
    WindowGuard alive(this);
    if (document && !document->CanCloseFrame(this))
        return;
    if (!alive)
        return;
    // The last frame of a document closes the document, which takes its frames along.
    if (document && document->GetFrameCount() == 1 && document->m_bAutoDelete)
        document->OnCloseDocument();
    else
        DestroyWindow();
}

void CFrameWnd::OnDestroy()
{
    // WM_DESTROY reaches the frame before its children, so the active view is forgotten before its
    // window goes.
    m_pViewActive = nullptr;
    CWnd::OnDestroy();
}

// ---- The active view --------------------------------------------------------------------------------------------

void CFrameWnd::SetActiveView(CView* view, BOOL notify)
{
    auto* old = m_pViewActive;
    // Activating the same view again tells nobody.
    if (old == view)
        return;
    m_pViewActive = nullptr; // nobody is active while both are told
    if (old)
        old->OnActivateView(FALSE, view, old);
    // The old view's handler may have activated another view. That newer choice stands, and this
    // call gives up.
    if (m_pViewActive)
        return;
    m_pViewActive = view;
    if (view && notify)
        view->OnActivateView(TRUE, view, old);
}

CDocument* CFrameWnd::GetActiveDocument()
{
    auto* view = GetActiveView();
    return view ? view->GetDocument() : nullptr;
}

void CFrameWnd::OnSetFocus(CWnd* old)
{
    // The frame does not keep the focus itself while there is an active view to take it.
    auto* active = GetActiveFrame();
    if (auto* view = active ? active->GetActiveView() : nullptr)
        view->SetFocus();
    else
        CWnd::OnSetFocus(old);
}

void CFrameWnd::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    WindowGuard alive(this);
    CWnd::OnActivate(state, other, minimized);
    auto* active = alive && !minimized ? GetActiveFrame() : nullptr;
    auto* view = active ? active->GetActiveView() : nullptr;
    if (view)
        view->OnActivateFrame(state, this);
}

BOOL CFrameWnd::OnEraseBkgnd(CDC* dc)
{
    // The view covers the area, so erasing it first would only flicker. TRUE tells Windows that
    // the background is done.
    return m_pViewActive ? TRUE : CWnd::OnEraseBkgnd(dc);
}

void CFrameWnd::ActivateFrame(int showCommand)
{
    WindowGuard alive(this);
    // -1 means no special wish: a hidden frame is shown normally, and a visible one is left alone.
    // SW_SHOWNORMAL would shrink a maximized frame.
    if (!IsWindowVisible() || showCommand != -1)
        ShowWindow(showCommand == -1 ? SW_SHOWNORMAL : showCommand);
    if (alive)
        BringWindowToTop();
}

// ---- Commands ---------------------------------------------------------------------------------------------------

BOOL CFrameWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    if (auto* view = GetActiveView(); view && view->OnCmdMsg(id, code, extra, handlerInfo))
        return TRUE;
    if (CWnd::OnCmdMsg(id, code, extra, handlerInfo))
        return TRUE;
    auto* app = AfxGetApp();
    // A child frame leaves the application to the frame around it, so that it is not asked twice
    // for one command.
    return app && !(GetStyle() & WS_CHILD) && app->OnCmdMsg(id, code, extra, handlerInfo);
}

BOOL CFrameWnd::PreTranslateMessage(MSG* message)
{
    if (CWnd::PreTranslateMessage(message))
        return TRUE;
    return TranslateAccelerator(m_hWnd, GetDefaultAccelerator(), message);
}

void CFrameWnd::OnInitMenuPopup(CMenu* menu, UINT, BOOL isSystemMenu)
{
    // Items are brought up to date just before the menu opens. The system menu belongs to Windows
    // and is left out.
    if (menu && !isSystemMenu)
        UpdateMenuItems(*menu, *this);
}

LRESULT CFrameWnd::OnIdleUpdateCmdUI(WPARAM, LPARAM)
{
    // An update handler may remove or delete bars. The loop runs over a copy, and a pointer is
    // looked up in the real list before it is used.
    for (auto* bar : std::vector(m_listControlBars)) {
        bool isStillThere
            = std::find(m_listControlBars.begin(), m_listControlBars.end(), bar) != m_listControlBars.end();
        if (isStillThere && bar->IsVisible())
            bar->OnUpdateCmdUI(this, FALSE);
    }
    return 0;
}

void CFrameWnd::GetMessageString(UINT id, CString& message) const
{
    CString text;
    text.LoadString(id);
    message = LineOf(text, 0);
}

LRESULT CFrameWnd::OnSetMessageString(WPARAM id, LPARAM text)
{
    auto* bar = GetMessageBar();
    if (!bar)
        return 0;
    CString message(reinterpret_cast<const char*>(text));
    // A given text wins over the id. With neither, the bar is cleared.
    if (!text && id)
        GetMessageString(static_cast<UINT>(id), message);
    bar->SetWindowText(message);
    return 0;
}

// ---- Title ------------------------------------------------------------------------------------------------------

void CFrameWnd::OnUpdateFrameTitle(BOOL addToTitle)
{
    if (!(GetStyle() & FWS_ADDTOTITLE))
        return;
    auto* document = addToTitle ? GetActiveDocument() : nullptr;
    UpdateFrameTitleForDocument(document ? document->GetTitle().GetString() : nullptr);
}

void CFrameWnd::UpdateFrameTitleForDocument(const char* documentName)
{
    auto title = m_strTitle;
    // With title "Editor" and document "Notes" this gives "Notes - Editor" under FWS_PREFIXTITLE,
    // else "Editor - Notes". Without a document name the plain title remains.
    if (documentName && *documentName)
        title = GetStyle() & FWS_PREFIXTITLE ? CString(documentName) + " - " + m_strTitle
                                             : m_strTitle + " - " + documentName;
    SetWindowText(title);
}

// ---- Layout -----------------------------------------------------------------------------------------------------

void CFrameWnd::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // A minimized or empty frame would squeeze its bars to nothing, so the old layout is kept.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0)
        RecalcLayout();
}

void CFrameWnd::RecalcLayout(BOOL)
{
    // Moving children can lead back here, and the flag ends such a nested call at once. It is
    // reset only while the frame lives, since it is a member.
    if (std::exchange(m_isInRecalc, true))
        return;
    WindowGuard alive(this);
    RepositionBars();
    if (alive)
        m_isInRecalc = false;
}

void CFrameWnd::RepositionBars(CRect* freeArea)
{
    SizeParentRequest request;
    // A caller that passes freeArea only wants to know what the bars leave over. No window is
    // moved then.
    request.isMeasuring = freeArea != nullptr;
    GetClientRect(request.freeArea);
    CWnd* middle = nullptr;
    // Handles are used because a bar may vanish while another is laid out; a message to a dead
    // handle does nothing. The bars are asked in window order, which decides who gets the outer
    // strip.
    std::vector<HWND> bars;
    for (auto* child = GetTopWindow(); child; child = child->GetNextWindow()) {
        // Only the low 16 bits are compared, so an id that comes back sign-extended, such as
        // 0xFFFFE900, is still read as 0xE900.
        auto id = static_cast<UINT>(child->GetDlgCtrlID()) & 0xFFFF;
        if (id == AFX_IDW_PANE_FIRST)
            middle = child;
        else if (id >= AFX_IDW_CONTROLBAR_FIRST && id <= AFX_IDW_CONTROLBAR_LAST)
            bars.push_back(*child);
    }
    // The guard needs some window, so the frame serves when there is no pane; the test of middle
    // below covers that case.
    WindowGuard middleAlive(middle ? middle : this);
    for (auto bar : bars)
        ::SendMessage(bar, WM_SIZEPARENT, 0, reinterpret_cast<LPARAM>(&request));
    if (freeArea)
        *freeArea = request.freeArea;
    else if (middle && middleAlive)
        middle->MoveWindow(request.freeArea);
}

// ---- Bars -------------------------------------------------------------------------------------------------------

void CFrameWnd::ShowControlBar(CControlBar* bar, BOOL show, BOOL delay)
{
    // Looked up first, because a handler during ShowWindow may change or destroy the bar.
    auto* floating = bar->GetFloatingFrame();
    WindowGuard alive(this);
    bar->ShowWindow(show ? SW_SHOWNA : SW_HIDE);
    // A floating bar takes no room in this frame, so only its small frame is shown or hidden. A
    // docked one needs a new layout, at once or, with delay, together with other changes.
    if (floating)
        floating->ShowWindow(show ? SW_SHOWNA : SW_HIDE);
    else if (alive && !delay)
        RecalcLayout();
    else if (alive)
        bar->DelayLayout();
}

BOOL CMiniFrameWnd::CreateEx(
    DWORD exStyle, const char* className, const char* title, DWORD style, const RECT& rect, CWnd* parent)
{
    // Kept as a member because UpdateFrameTitleForDocument builds later titles from it.
    m_strTitle = title;
    // WS_EX_TOOLWINDOW gives the small caption and keeps the window off the taskbar.
    return CWnd::CreateEx(
        exStyle | WS_EX_TOOLWINDOW, className, title, style | WS_POPUP | WS_CAPTION | WS_SYSMENU, rect, parent, 0);
}
