/*
 * Runs a main frame with several child frames in one area, where the active child lies in front
 * and the others behind it. A client window fills the middle of the main frame and gives the
 * children its own size. The main frame keeps the handle of the active child; MDIActivate changes
 * it, tells both children and then sees to focus and title. Commands and keys are offered to the
 * active child first and to the main frame after it. A dying child reports through ForgetChild,
 * which activates another one.
 */
#include "platform/doc/mdi.h"

#include "platform/doc/document.h"
#include "platform/doc/view.h"
#include "platform/win/control.h"

IMPLEMENT_DYNCREATE(CMDIFrameWnd, CFrameWnd)
IMPLEMENT_DYNCREATE(CMDIChildWnd, CFrameWnd)

BEGIN_MESSAGE_MAP(CMDIChildWnd, CFrameWnd)
ON_WM_DESTROY()
ON_WM_MDIACTIVATE()
ON_WM_SYSCOMMAND()
END_MESSAGE_MAP()

namespace {

constexpr UINT SC_NEXTWINDOW = 0xF040;
constexpr UINT SC_PREVWINDOW = 0xF050;

// Keeps all child frames as large as itself.
class CMDIClient : public CWnd {
protected:
    void OnSize(UINT type, int width, int height)
    {
        CWnd::OnSize(type, width, height);
        // The handles are collected first and looked up again one by one, since a child that is
        // resized runs its own handlers, which may destroy windows or change their order during
        // the walk.
        std::vector<HWND> children;
        for (auto* child = GetTopWindow(); child; child = child->GetNextWindow())
            children.push_back(*child);
        for (auto child : children) {
            if (auto* frame = CWnd::FromHandle(child))
                frame->MoveWindow(0, 0, width, height);
        }
    }
    void OnPaint()
    {
        CPaintDC dc(this);
        CRect clip;
        dc.GetClipBox(clip);
        dc.FillSolidRect(clip, GetSysColor(COLOR_APPWORKSPACE));
    }
    // Reports the background as done, because OnPaint fills it.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void PostNcDestroy() override { DeleteSelf(); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CMDIClient, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

}

// ---- CMDIFrameWnd -----------------------------------------------------------------------------------------------

BOOL CMDIFrameWnd::OnCreateClient(CREATESTRUCT* create, CCreateContext*)
{
    // The list of windows stands in the last menu but one.
    auto count = static_cast<int>(m_menu.GetMenuItemCount());
    // With five menus this is the one at index 3. With a single menu or none, null is passed on.
    return CreateClient(create, count > 1 ? m_menu.GetSubMenu(count - 2) : nullptr);
}

BOOL CMDIFrameWnd::CreateClient(CREATESTRUCT*, CMenu*)
{
    auto client = std::make_unique<CMDIClient>();
    if (!client->Create(nullptr, "", WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, AFX_IDW_PANE_FIRST))
        return FALSE;
    // From here on the window owns itself and is deleted in PostNcDestroy; the frame keeps only
    // the handle.
    m_hWndMDIClient = client.release()->m_hWnd;
    return TRUE;
}

CMDIChildWnd* CMDIFrameWnd::MDIGetActive(BOOL* maximized) const
{
    // Children fill the whole client area, so the answer is TRUE even when no child is active.
    if (maximized)
        *maximized = TRUE;
    return static_cast<CMDIChildWnd*>(CWnd::FromHandle(m_activeChild));
}

CFrameWnd* CMDIFrameWnd::GetActiveFrame()
{
    auto* child = MDIGetActive();
    return child ? static_cast<CFrameWnd*>(child) : this;
}

void CMDIFrameWnd::MDIActivate(CWnd* child)
{
    auto window = child->GetSafeHwnd();
    if (!window || window == m_activeChild || child->GetParent() != GetClientWindow())
        return;
    // The new child is recorded before any message goes out. A handler that asks for the active
    // child gets the new one, and a nested MDIActivate shows up below as a changed handle.
    auto old = std::exchange(m_activeChild, window);
    // Focus moves along only if the old child or a window in it had it, or if there was none.
    // Focus in a tool bar, for instance, stays there.
    bool hadFocus
        = !GetFocus() || (IsWindow(old) && (GetFocus()->m_hWnd == old || FromHandle(old)->IsChild(GetFocus())));
    WindowGuard alive(this);

    if (IsWindow(old))
        ::SendMessage(old, WM_MDIACTIVATE, reinterpret_cast<WPARAM>(old), reinterpret_cast<LPARAM>(window));
    // The old child's handler may have closed the frame or the new child, or activated a third
    // one. Then nothing is left to do here.
    if (!alive || m_activeChild != window || !IsWindow(window))
        return;
    child->BringWindowToTop();
    SetBehind(window, false);
    if (IsWindow(old))
        SetBehind(old, true);
    ::SendMessage(window, WM_MDIACTIVATE, reinterpret_cast<WPARAM>(old), reinterpret_cast<LPARAM>(window));
    if (!alive || m_activeChild != window || !IsWindow(window))
        return;
    if (hadFocus && GetActiveWindow() == GetTopLevelParent())
        child->SetFocus();
    if (alive)
        OnUpdateFrameTitle(TRUE);
}

void CMDIFrameWnd::ForgetChild(CMDIChildWnd* child)
{
    if (m_activeChild != child->m_hWnd)
        return;
    // Cleared first, so that MDIActivate finds no old child and sends nothing to the one being
    // destroyed.
    m_activeChild = nullptr;
    auto* client = GetClientWindow();
    for (auto* next = client ? client->GetTopWindow() : nullptr; next; next = next->GetNextWindow()) {
        // The dying child may still be in the client's list and must not be activated again.
        if (next != child && next->IsWindowVisible())
            return MDIActivate(next);
    }
}

void CMDIFrameWnd::Step(int by)
{
    std::vector<CWnd*> children;
    for (auto* child = GetClientWindow()->GetTopWindow(); child; child = child->GetNextWindow()) {
        if (child->IsWindowVisible())
            children.push_back(child);
    }
    // In the order of their making, so that stepping goes round.
    std::sort(children.begin(), children.end(), [](auto* a, auto* b) { return a->m_hWnd < b->m_hWnd; });
    auto active = std::find(children.begin(), children.end(), MDIGetActive());
    if (active == children.end())
        return;
    auto count = static_cast<int>(children.size());
    // Adding count keeps the index from going negative on a step back: of three children, from
    // index 0 by -1, (0 - 1 + 3) % 3 gives 2. This holds for steps back of at most count.
    MDIActivate(children[(active - children.begin() + by + count) % count]);
}

BOOL CMDIFrameWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    if (auto* child = MDIGetActive(); child && child->OnCmdMsg(id, code, extra, handlerInfo))
        return TRUE;
    return CFrameWnd::OnCmdMsg(id, code, extra, handlerInfo);
}

BOOL CMDIFrameWnd::PreTranslateMessage(MSG* message)
{
    if (CWnd::PreTranslateMessage(message))
        return TRUE;
    // Keys of the child go before ours.
    auto* child = MDIGetActive();
    // The command goes to the main frame even when the key is from the child's table; OnCmdMsg
    // then offers it to the child first.
    if (child && TranslateAccelerator(m_hWnd, child->GetAcceleratorTable(), message))
        return TRUE;
    return TranslateAccelerator(m_hWnd, GetDefaultAccelerator(), message);
}

// ---- CMDIChildWnd -----------------------------------------------------------------------------------------------

BOOL CMDIChildWnd::Create(
    const char* className, const char* title, DWORD style, const RECT&, CMDIFrameWnd* parent, CCreateContext* context)
{
    auto* client = parent ? parent->GetClientWindow() : nullptr;
    if (!client)
        return FALSE;
    CRect rect;
    client->GetClientRect(rect);
    m_strTitle = title;
    constexpr DWORD Frameless = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN;
    // Only the low 16 bits of the style are taken over: FWS_ADDTOTITLE (0x8000) stays, while the
    // caption and border bits of WS_OVERLAPPEDWINDOW fall away. The client's rectangle replaces
    // the one passed in.
    if (!CWnd::CreateEx(0, className, title, Frameless | (style & 0xFFFF), rect, client, 0, context))
        return FALSE;
    // Shown when it is activated.
    if (parent->MDIGetActive())
        SetBehind(m_hWnd, true);
    return TRUE;
}

BOOL CMDIChildWnd::LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context)
{
    CString title;
    title.LoadString(id);
    // Only the part before the first line break is the title.
    if (auto end = title.Find('\n'); end >= 0)
        title = title.Left(end);
    m_menu.LoadMenu(id);
    LoadAccelTable(id);
    // A parent that is not a CMDIFrameWnd becomes null here, and Create then returns FALSE.
    return Create(nullptr, title, style, DefaultRect, DYNAMIC_DOWNCAST(CMDIFrameWnd, parent), context);
}

CMDIFrameWnd* CMDIChildWnd::GetMDIFrame() const
{
    return DYNAMIC_DOWNCAST(CMDIFrameWnd, GetParentFrame());
}

void CMDIChildWnd::ActivateFrame(int)
{
    // SW_SHOWNA shows the child without activating it; that is left to MDIActivate, which also
    // updates the main frame's record.
    if (!IsWindowVisible())
        ShowWindow(SW_SHOWNA);
    MDIActivate();
}

void CMDIChildWnd::OnUpdateFrameTitle(BOOL addToTitle)
{
    auto* frame = GetMDIFrame();
    if (auto* document = GetActiveDocument(); document && addToTitle)
        SetWindowText(document->GetTitle());
    // A child in the back changes only its own text; the main frame's title follows the active
    // child.
    if (frame && frame->MDIGetActive() == this)
        frame->OnUpdateFrameTitle(addToTitle);
}

void CMDIChildWnd::OnMDIActivate(BOOL activate, CWnd*, CWnd*)
{
    if (auto* view = GetActiveView())
        view->OnActivateView(activate, view, view);
}

void CMDIChildWnd::OnSysCommand(UINT id, LPARAM param)
{
    // Windows uses the low four bits for itself, so 0xF043 has to be compared as 0xF040.
    auto command = id & 0xFFF0;
    if (command != SC_NEXTWINDOW && command != SC_PREVWINDOW && command != SC_CLOSE)
        CFrameWnd::OnSysCommand(id, param);
}

void CMDIChildWnd::OnDestroy()
{
    // Comes before the base class, while the child still has the handle and the parent that this
    // call relies on.
    if (auto* frame = GetMDIFrame())
        frame->ForgetChild(this);
    CFrameWnd::OnDestroy();
}
