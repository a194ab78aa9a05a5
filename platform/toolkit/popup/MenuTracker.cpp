/*
 * Keeps the chain of open bars, root first, and steers input to it while it stands. Open installs
 * Filter when a chain starts and CloseFrom removes it once the chain is empty; in between, Filter
 * hands keys to OnKey and mouse messages to OnMouse, which take them or let them flow on. Run puts
 * a nested message loop around one pop-up, with a Session on its stack that Choose fills in before
 * it closes the chain. The loop ends when its pop-up has left the chain. The state is global and
 * has no lock, so all calls must come from one thread.
 */
#include "platform/toolkit/popup/MenuTracker.h"

#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/win/dispatch.h"
#include "platform/win/loop.h"

namespace menu_tracker {
namespace {

struct Session {
    CXTPCommandBar* popup;
    UINT flags;
    Result result;
};

std::vector<CXTPCommandBar*> theOpen; // the root first
std::vector<Session*> theSessions; // running TrackPopupMenus, the innermost last
HWND theActiveWindow = nullptr; // when the first one opened
char32_t theTyped = 0;

bool IsOpen(const CXTPCommandBar* bar)
{
    return std::find(theOpen.begin(), theOpen.end(), bar) != theOpen.end();
}

// The innermost session counts only while its own pop-up is the root: a chain that something else
// opened during that loop must not fill in its result.
Session* FindSession()
{
    return !theOpen.empty() && !theSessions.empty() && theSessions.back()->popup == theOpen.front() ? theSessions.back()
                                                                                                    : nullptr;
}

bool IsInside(HWND window, const CXTPCommandBar* bar)
{
    return bar->GetSafeHwnd()
        && (window == bar->GetSafeHwnd() || CWnd::FromHandle(bar->GetSafeHwnd())->IsChild(CWnd::FromHandle(window)));
}

bool OnKey(MSG& message)
{
    auto* top = theOpen.back();
    bool isShared = top->SharesKeyboard();
    bool isDown = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    // Releases and character messages are taken too, or the focused window would see keystrokes
    // without their beginning.
    if (!isDown)
        return !isShared;
    if (!isShared && (message.wParam == VK_MENU || message.wParam == VK_F10)) {
        CloseAll();
        ForgetPress(); // or the release of Alt would open the next one
        return true;
    }
    theTyped = message.typed;
    int result = top->OnHookKeyDown(static_cast<UINT>(message.wParam), message.lParam);
    theTyped = 0;
    // The bar leaves this key to a window. It is delivered here, because the true below takes it
    // from the loop.
    if (result == xtpKeyForWindow) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    return result != xtpKeyIgnored || !isShared;
}

bool OnMouse(MSG& message)
{
    auto window = message.hwnd;
    for (auto* bar : theOpen) {
        if (IsInside(window, bar))
            return false;
    }
    // Client and non-client messages run in the same order from their move message: 0 move, then
    // press, release and double click for each button. So 4, the right press, gives 4 % 3 = 1 and
    // counts, while 5, its release, gives 2 and does not.
    auto kind = message.message >= WM_MOUSEFIRST ? message.message - WM_MOUSEMOVE : message.message - WM_NCMOUSEMOVE;
    bool isPress = kind != 0 && kind <= WM_MBUTTONDBLCLK - WM_MOUSEMOVE && kind % 3 != 2;
    // Read before CloseAll, which leaves theOpen without a last element.
    bool isShared = theOpen.back()->SharesKeyboard();
    if (message.message == WM_LBUTTONDBLCLK && !isShared) // its first press has opened the menu
        return true;

    // The bar that the first pop-up dropped from goes on working.
    auto* root = theOpen.front()->GetParentCommandBar();
    if (root && IsInside(window, root)) {
        // A press on the control whose menu is open must not close it here; the control gets the
        // press and decides itself.
        bool isOwnControl
            = window != root->GetSafeHwnd() ? isShared : root->HitTest(CPoint(message.lParam)) == root->GetPoppedUp();
        if (isPress && !isOwnControl)
            CloseAll();
        return false;
    }
    if (!isPress)
        return !isShared && message.message != WM_NCLBUTTONUP;
    CloseAll();
    // A press beside a menu only closes it, lest it hit something unseen; the right button opens the next menu at once.
    bool isRight = message.message == WM_RBUTTONDOWN || message.message == WM_RBUTTONDBLCLK;
    // Non-client presses lie below WM_MOUSEFIRST and pass, so a caption or a frame still reacts to
    // the press that closes the menu.
    bool isTaken = !isRight && !isShared && message.message >= WM_MOUSEFIRST;
    if (isRight)
        QueueInputFirst(message);
    if (isTaken)
        ForgetPress();
    return isRight || isTaken;
}

bool Filter(MSG& message)
{
    if (theOpen.empty())
        return false;
    if (::GetActiveWindow() != theActiveWindow) {
        CloseAll();
        return false;
    }
    auto kind = message.message;
    if (kind >= WM_KEYFIRST && kind <= WM_KEYLAST)
        return OnKey(message);
    // The range ends before the wheel messages, which therefore flow on untouched.
    bool isMouse
        = (kind >= WM_MOUSEFIRST && kind <= WM_MBUTTONDBLCLK) || (kind >= WM_NCMOUSEMOVE && kind <= WM_NCMOUSEMOVE + 9);
    return isMouse && OnMouse(message);
}

// Keys, and clicks in other programs, are told only while a window of this one is active: an unseen one, where the menu
// belongs to a window that never is.
class MenuKeeper : public CWnd {
public:
    explicit MenuKeeper(CPoint at)
    {
        if (::GetActiveWindow()
            || !CreateEx(
                WS_EX_TOOLWINDOW, AfxRegisterWndClass(0), "menu", WS_POPUP, CRect(at, CSize(1, 1)), nullptr, 0))
            return;
        ShowWindow(SW_SHOW);
        SetForegroundWindow();
    }
    ~MenuKeeper() override
    {
        if (m_hWnd)
            DestroyWindow();
    }
};

// Closes from the innermost outwards. Each bar leaves the list before it is told, so a Close that
// comes back for it finds nothing, and the size is read anew each round in case a call has closed
// more.
void CloseFrom(std::size_t index)
{
    while (theOpen.size() > index) {
        auto* bar = theOpen.back();
        theOpen.pop_back();
        bar->SetTrackingMode(FALSE);
    }
    if (!theOpen.empty())
        return;
    SetMessageFilter(nullptr);
    if (!theSessions.empty())
        PostThreadMessage(GetCurrentThreadId(), WM_NULL); // its loop may be asleep
}

}

bool IsAnyOpen()
{
    return !theOpen.empty();
}
char32_t GetTypedCharacter()
{
    return theTyped;
}

bool IsRightButtonChoosing()
{
    auto* session = FindSession();
    return session && session->flags & TPM_RIGHTBUTTON;
}

void Open(CXTPCommandBar* bar)
{
    if (IsOpen(bar))
        return;
    // With A, B, C open and a new child of A, depth falls from 3 to 1: C and B close and the chain
    // becomes A, D for the new bar D. Without an open parent it falls to 0 and all close.
    std::size_t depth = theOpen.size();
    while (depth > 0 && theOpen[depth - 1] != bar->GetParentCommandBar())
        --depth;
    CloseFrom(depth);
    if (theOpen.empty()) {
        theActiveWindow = ::GetActiveWindow();
        SetMessageFilter(&Filter);
    }
    theOpen.push_back(bar);
}

void Close(CXTPCommandBar* bar)
{
    auto found = std::find(theOpen.begin(), theOpen.end(), bar);
    if (found != theOpen.end())
        CloseFrom(static_cast<std::size_t>(found - theOpen.begin()));
}

void CloseAll()
{
    CloseFrom(0);
}

bool Choose(CXTPControl* control)
{
    // Looked up and filled in before CloseAll, since FindSession needs the chain to be standing.
    auto* session = control->IsOnPopup() ? FindSession() : nullptr;
    if (session)
        session->result = { control->GetID(), control };
    CloseAll();
    return session != nullptr;
}

void Forget(CXTPCommandBar* bar)
{
    Close(bar);
    for (auto* session : theSessions) {
        if (session->popup == bar)
            session->popup = nullptr;
    }
}

void Forget(CXTPControl* control)
{
    // Only the pointer is cleared; the id stays, so the command still reaches the caller of Run.
    for (auto* session : theSessions) {
        if (session->result.control == control)
            session->result.control = nullptr;
    }
}

Result Run(CXTPPopupBar& popup, CPoint at, UINT flags, const CRect& exclude, HWND target)
{
    CloseAll();
    if (auto capture = ::GetCapture()) {
        ::SendMessage(capture, WM_CANCELMODE);
        ReleaseCapture();
    }
    // Made before the pop-up opens, so that Open records this window as the active one; otherwise
    // Filter would close the menu at the first message.
    MenuKeeper keeper(at);
    Session session { &popup, flags, {} };
    theSessions.push_back(&session);
    popup.PopupAt(at, exclude, flags);
    // If PopupAt showed nothing, the pop-up is not in the chain and the loop never starts. A null
    // popup means that Forget was called for it.
    while (session.popup && IsOpen(session.popup)) {
        if (target && !::IsWindow(target)) {
            CloseAll();
            break;
        }
        if (!PumpMessage()) {
            CloseAll();
            break;
        }
    }
    std::erase(theSessions, &session);
    // A menu inside this one closed it while its loop still ran.
    if (!theSessions.empty())
        PostThreadMessage(GetCurrentThreadId(), WM_NULL);
    return target && !::IsWindow(target) ? Result {} : session.result;
}

}
