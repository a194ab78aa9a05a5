/*
 * Carries a window message from the queue to its handler. Call asks the observers first; a window
 * without an object then goes straight to its behaviour or to DefaultProcedure, while one with an
 * object goes through WindowProc, OnWndMsg and the message map, and reaches the same two by
 * DefWindowProc when nobody took the message. Each call to an object leaves a frame on a stack
 * kept for the thread. Default reads the current message from it, and DeleteWhenIdle uses it to
 * put off a deletion until the object's last handler has returned.
 */
#include "platform/win/dispatch.h"

#include <array>

namespace {

// The initial-exec model reads these at a fixed offset from the thread pointer, without a lookup
// call. It needs room in the static thread storage, which a library loaded later may not get.
[[gnu::tls_model("initial-exec")]] thread_local DispatchFrame* theFrame = nullptr;
[[gnu::tls_model("initial-exec")]] thread_local int theDepth = 0;

// A handler that throws leaves the stack as it found it.
class FrameScope {
public:
    // The frame lives inside this scope object and is linked by address, so scopes must end in the
    // reverse order of their start.
    FrameScope(CWnd* target, UINT message, WPARAM wParam, LPARAM lParam)
        : m_frame { theFrame, target, message, wParam, lParam }
    {
        theFrame = &m_frame;
        ++theDepth;
    }
    ~FrameScope()
    {
        theFrame = m_frame.previous;
        --theDepth;
    }
    // Null once ForgetObject has cleared the frame.
    CWnd* Target() const { return m_frame.target; }

private:
    DispatchFrame m_frame;
};

bool AskObservers(const WindowRecord& record, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result)
{
    // A copy, since an observer may add or remove observers while it is asked. One that is added
    // meanwhile does not see this message.
    auto observers = record.observers;
    for (auto next = observers.rbegin(); next != observers.rend(); ++next) {
        // An observer removed by an earlier one may be gone already, so the live list is checked
        // before each call.
        bool isStillThere
            = std::find(record.observers.begin(), record.observers.end(), *next) != record.observers.end();
        if (isStillThere && (*next)->OnObserved(record.handle, message, wParam, lParam, result))
            return true;
    }
    return false;
}

// The constant exists for its initialiser, which hands the callbacks to the queue during static
// initialisation.
const bool isPluggedIn = [] {
    SetQueueClient({ &WindowDispatcher::Call, &AddressInput, &ShowPainted });
    return true;
}();

}

LRESULT WindowDispatcher::Call(void* object, HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    auto& record = *static_cast<WindowRecord*>(object);
    LRESULT result = 0;
    if (!record.observers.empty() && AskObservers(record, message, wParam, lParam, result))
        return result;
    // No frame is made here, so GetDepth counts only calls that reach an object.
    if (!record.object)
        return record.behaviour ? record.behaviour->Handle(message, wParam, lParam)
                                : DefaultProcedure(window, message, wParam, lParam);

    // Kept outside the block because the frame must be off the stack before DeleteWhenIdle runs.
    // Otherwise that would find this very frame and put the deletion off again.
    CWnd* target;
    {
        FrameScope frame(record.object, message, wParam, lParam);
        result = record.object->WindowProc(message, wParam, lParam);
        // Taken from the frame and not from the record, because the handler may have destroyed the
        // object or the window.
        target = frame.Target();
    }
    if (target && target->m_isDeletionDue)
        DeleteWhenIdle(target);
    return result;
}

DispatchFrame* WindowDispatcher::FindFrame(const CWnd* target)
{
    // Starts with the innermost frame, so an object that handles nested messages gets the latest
    // one.
    auto* frame = theFrame;
    while (frame && frame->target != target)
        frame = frame->previous;
    return frame;
}

int WindowDispatcher::GetDepth()
{
    return theDepth;
}

void WindowDispatcher::DeleteWhenIdle(CWnd* object)
{
    // Say an object handles message A, receives B during it and calls DeleteSelf there. The flag
    // is set; when B's call ends, A's frame is still found and the flag stays; when A's call ends,
    // no frame is left and the object is deleted.
    object->m_isDeletionDue = FindFrame(object) != nullptr;
    if (!object->m_isDeletionDue)
        delete object;
}

void WindowDispatcher::ForgetObject(CWnd* object)
{
    // Nested messages can give one object several frames, and all of them must be cleared: Call
    // reads the target after the handler and would otherwise touch a deleted object.
    for (auto* frame = theFrame; frame; frame = frame->previous) {
        if (frame->target == object)
            frame->target = nullptr;
    }
}

namespace {

struct FoundEntry {
    const MessageMap* map = nullptr;
    UINT message = 0;
    // Null is a result as well: neither the map nor its bases have an entry for the message.
    const MessageEntry* entry = nullptr;
};

constexpr std::size_t FoundEntries = 4096;

// Apart from the search, which would pay for the lifetime of the owner at every message.
[[gnu::noinline]] FoundEntry* MakeFoundEntries()
{
    // Owns the table until the thread ends; FindMessageEntry keeps only the plain pointer.
    thread_local std::unique_ptr<FoundEntry[]> owner;
    owner = std::make_unique<FoundEntry[]>(FoundEntries);
    return owner.get();
}

}

// Compares the message alone, not code or id, and returns the first match from the derived class
// upwards. Results are remembered by the map's address, so a map must not change once it has been
// searched.
const MessageEntry* FindMessageEntry(const MessageMap* map, UINT message)
{
    [[gnu::tls_model("initial-exec")]] thread_local FoundEntry* cache = nullptr;
    if (!cache) [[unlikely]]
        cache = MakeFoundEntries();

    auto& line = cache[((reinterpret_cast<std::uintptr_t>(map) >> 4) * 31 + message) % FoundEntries];
    // Different pairs can share a line, so both keys are compared. On a mismatch the search runs
    // and its result takes over the line.
    if (line.map == map && line.message == message)
        return line.entry;
    const MessageEntry* found = nullptr;
    for (auto* step = map; step && !found; step = step->getBase ? step->getBase() : nullptr) {
        for (std::size_t i = 0; i < step->count && !found; ++i) {
            if (step->entries[i].message == message)
                found = &step->entries[i];
        }
    }
    line = { map, message, found };
    return found;
}

// ---- CWnd: from the message to its handler ----------------------------------------------------------------------

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    LRESULT result = 0;
    if (!OnWndMsg(message, wParam, lParam, &result))
        result = DefWindowProc(message, wParam, lParam);
    return result;
}

BOOL CWnd::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // Commands and notifications need their code and id matched too, so they bypass the remembered
    // search. A command whose answer is 0 counts as not taken and goes on to DefWindowProc.
    if (message == WM_COMMAND) {
        *result = OnCommand(wParam, lParam);
        return *result != 0;
    }
    if (message == WM_NOTIFY)
        return OnNotify(wParam, lParam, result);
    auto* entry = FindMessageEntry(GetMessageMap(), message);
    return entry && entry->call(*this, { message, wParam, lParam }, *result);
}

LRESULT CWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Looked up again by handle, since a handler may have destroyed the window before it passes
    // the message on.
    auto* record = static_cast<WindowRecord*>(GetHandleObject(m_hWnd));
    if (!record)
        return 0;
    return record->behaviour ? record->behaviour->Handle(message, wParam, lParam)
                             : DefaultProcedure(m_hWnd, message, wParam, lParam);
}

LRESULT CWnd::Default()
{
    // Repeats the message with the parameters it was dispatched with, even if the handler has
    // changed its own copies. Outside a message there is no frame and the answer is 0.
    auto* frame = WindowDispatcher::FindFrame(this);
    return frame ? DefWindowProc(frame->message, frame->wParam, frame->lParam) : 0;
}

void CWnd::DeleteSelf()
{
    // Outside its handlers the object is deleted at once, so a caller must not touch it
    // afterwards.
    WindowDispatcher::DeleteWhenIdle(this);
}

// ---- What windows do by themselves ------------------------------------------------------------------------------

namespace {

// The control behind a message that its parent received; null for other messages.
HWND FindReflectionTarget(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Scroll messages from a window's own scroll bars carry no control in lParam, so they give
    // null and are not reflected.
    switch (message) {
    case WM_DRAWITEM:
        return lParam ? reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)->hwndItem : nullptr;
    case WM_HSCROLL:
    case WM_VSCROLL:
    case WM_CTLCOLORMSGBOX:
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC:
        return reinterpret_cast<HWND>(lParam);
    default:
        return nullptr;
    }
}

LRESULT SendToParent(const WindowRecord& record, UINT message, WPARAM wParam, LPARAM lParam)
{
    return record.parent ? SendMessage(record.parent->handle, message, wParam, lParam) : 0;
}

// After a short click the button may be up by now, and the window would hang on the pointer.
void DragByMouse(WindowRecord& record, int hitTest)
{
    // GetAsyncKeyState sets the top bit while the button is down, which makes the value negative.
    if (auto* top = GetTopLevel(record)->display.get(); top && GetAsyncKeyState(VK_LBUTTON) < 0)
        top->BeginSystemDrag(hitTest);
}

LRESULT DefaultSystemCommand(WindowRecord& record, WPARAM wParam)
{
    // The low four bits are a detail of the command. 0xF012 is masked to SC_MOVE, 0xF010, and its
    // 2 says that the caption was pressed.
    switch (wParam & 0xFFF0) {
    case SC_CLOSE:
        return SendMessage(record.handle, WM_CLOSE);
    case SC_MINIMIZE:
        return ShowWindow(record.handle, SW_MINIMIZE);
    case SC_MAXIMIZE:
        return ShowWindow(record.handle, SW_MAXIMIZE);
    case SC_RESTORE:
        return ShowWindow(record.handle, SW_RESTORE);
    case SC_MOVE:
        // With a detail the move began with a mouse press and needs the button still held; without
        // one it starts regardless of the button.
        if (wParam & 0xF)
            DragByMouse(record, HTCAPTION);
        else if (auto* top = GetTopLevel(record)->display.get())
            top->BeginSystemDrag(HTCAPTION);
        return 0;
    // Edge 1 gives HTLEFT and edge 8 gives HTLEFT + 7, which is HTBOTTOMRIGHT. Without an edge
    // nothing starts.
    case SC_SIZE:
        // The low bits name the edge, 1 to 8, in the order of the hit-test codes.
        if (auto* top = GetTopLevel(record)->display.get(); top && (wParam & 0xF))
            top->BeginSystemDrag(HTLEFT - 1 + static_cast<int>(wParam & 0xF));
        return 0;
    default:
        return 0;
    }
}

const Surface* FindIconPicture(const WindowRecord& record)
{
    // The large icon is preferred, and the small one serves when no large one is set.
    auto icon = record.icons[ICON_BIG] ? record.icons[ICON_BIG] : record.icons[ICON_SMALL];
    return icon ? GetIconSurface(icon) : nullptr;
}

// WM_SIZE and WM_MOVE follow from the new place, unless a handler keeps it to itself.
void AnnouncePlace(WindowRecord& record, const WINDOWPOS& place)
{
    // The handler of WM_MOVE may destroy the window and its record, so the handle is copied and
    // checked before the record is read for WM_SIZE.
    auto handle = record.handle;
    if (!(place.flags & SWP_NOCLIENTMOVE)) {
        // A top-level window reports its client corner on the screen. A child adds its client
        // offset to its own place: a child at 10, 20 with a client offset of 2, 2 reports 12, 22.
        auto at
            = record.IsTopLevel() ? record.ClientOnScreen().TopLeft() : record.rect.TopLeft() + record.client.TopLeft();
        SendMessage(handle, WM_MOVE, 0, MAKELPARAM(at.x, at.y));
    }
    if (!(place.flags & SWP_NOCLIENTSIZE) && IsWindow(handle)) {
        auto type = record.style & WS_MAXIMIZE ? SIZE_MAXIMIZED
            : record.style & WS_MINIMIZE       ? SIZE_MINIMIZED
                                               : SIZE_RESTORED;
        SendMessage(
            handle, WM_SIZE, static_cast<WPARAM>(type), MAKELPARAM(record.client.Width(), record.client.Height()));
    }
}

}

LRESULT DefaultProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    // Most messages that arrive here are notifications which nobody takes.
    if (message >= WM_USER)
        return 0;
    auto* record = static_cast<WindowRecord*>(GetHandleObject(window));
    if (!record)
        return 0;

    // Here the parent's message map has already had its chance, and the control is asked before
    // the default. With WM_COMMAND and WM_NOTIFY it is the other way round: OnCommand and OnNotify
    // reflect first.
    if (auto control = FindReflectionTarget(message, wParam, lParam); control && control != window) {
        LRESULT result = 0;
        auto* child = CWnd::FromHandle(control);
        if (child && WindowDispatcher::Reflect(child, message, wParam, lParam, &result))
            return result;
    }

    switch (message) {
    case WM_NCCREATE:
        return TRUE;
    // With wParam set, lParam points to NCCALCSIZE_PARAMS, which begins with the same rectangle,
    // so one cast serves both forms.
    case WM_NCCALCSIZE:
        DefaultCalcSize(*record, *reinterpret_cast<RECT*>(lParam));
        return 0;
    case WM_WINDOWPOSCHANGED:
        AnnouncePlace(*record, *reinterpret_cast<const WINDOWPOS*>(lParam));
        return 0;
    case WM_CLOSE:
        return DestroyWindow(window);
    case WM_QUERYENDSESSION:
        return TRUE;
    case WM_ACTIVATE:
        return DefaultActivate(*record, wParam);
    case WM_MOUSEACTIVATE:
        // Children leave it to the top-level window.
        if (auto answer = SendToParent(*record, message, wParam, lParam))
            return answer;
        return record->exStyle & WS_EX_NOACTIVATE ? MA_NOACTIVATE : MA_ACTIVATE;
    case WM_SETTEXT:
        record->text = reinterpret_cast<const char*>(lParam);
        if (record->IsTopLevel() && record->display)
            record->display->SetTitle(record->text);
        return TRUE;
    case WM_GETTEXT: {
        auto size = static_cast<std::size_t>(wParam);
        if (size == 0)
            return 0;
        // The size includes the closing zero. A buffer of 4 gets "Hel" from "Hello", and the
        // answer is 3.
        auto length = std::min(size - 1, record->text.Std().size());
        auto* buffer = reinterpret_cast<char*>(lParam);
        std::copy_n(record->text.GetString(), length, buffer);
        buffer[length] = '\0';
        return static_cast<LRESULT>(length);
    }
    case WM_GETTEXTLENGTH:
        return record->text.GetLength();
    case WM_SETFONT:
        record->font = Held(reinterpret_cast<HFONT>(wParam));
        if (lParam)
            InvalidateWindow(*record, nullptr, true, false);
        return 0;
    case WM_GETFONT:
        return reinterpret_cast<LRESULT>(record->font.Get());
    case WM_SETICON: {
        auto old = std::exchange(record->icons[wParam ? 1 : 0], reinterpret_cast<HICON>(lParam));
        if (record->display && record->IsTopLevel())
            record->display->SetIcon(FindIconPicture(*record));
        return reinterpret_cast<LRESULT>(old);
    }
    case WM_GETICON:
        return reinterpret_cast<LRESULT>(record->icons[wParam ? 1 : 0]);
    case WM_SETREDRAW:
        // Only the flag changes: turning drawing on again does not repaint what changed meanwhile.
        record->isRedrawOn = wParam != 0;
        return 0;
    case WM_PAINT:
        return DefaultPaint(*record);
    case WM_ERASEBKGND:
        return DefaultEraseBackground(*record, reinterpret_cast<HDC>(wParam));
    case WM_NCPAINT:
        DrawWindowFrame(*record);
        return 0;
    case WM_PRINT:
        return DefaultPrint(*record, reinterpret_cast<HDC>(wParam), lParam);
    case WM_SETCURSOR:
        return DefaultSetCursor(*record, wParam, lParam);
    case WM_NCHITTEST:
        return DefaultHitTest(*record, CPoint(lParam));
    case WM_NCLBUTTONDOWN:
        if (wParam == HTVSCROLL || wParam == HTHSCROLL)
            PressScrollBar(*record, wParam == HTVSCROLL ? SB_VERT : SB_HORZ, CPoint(lParam));
        else if (wParam == HTCAPTION || (wParam >= HTLEFT && wParam <= HTBOTTOMRIGHT))
            DragByMouse(*record, static_cast<int>(wParam));
        return 0;
    case WM_NCLBUTTONDBLCLK:
        // A second double click restores the window. Without a maximize box, or in a child,
        // nothing happens.
        if (wParam == HTCAPTION && record->style & WS_MAXIMIZEBOX && record->IsTopLevel())
            SendMessage(window, WM_SYSCOMMAND, record->style & WS_MAXIMIZE ? SC_RESTORE : SC_MAXIMIZE, lParam);
        return 0;
    case WM_SYSCOMMAND:
        return DefaultSystemCommand(*record, wParam);
    case WM_RBUTTONUP: {
        CPoint at(lParam);
        // WM_CONTEXTMENU carries screen coordinates, but WM_RBUTTONUP comes with client ones.
        // WM_NCRBUTTONUP already has screen coordinates and passes them on unchanged.
        at += record->ClientOnScreen().TopLeft();
        return SendMessage(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window), MAKELPARAM(at.x, at.y));
    }
    case WM_NCRBUTTONUP:
        return SendMessage(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window), lParam);
    case WM_CONTEXTMENU:
    case WM_MOUSEWHEEL:
    case WM_MOUSEHWHEEL:
        // Climbs from parent to parent until a window handles it; at the top the answer is 0.
        return SendToParent(*record, message, wParam, lParam);
    case WM_KEYDOWN:
        // The place -1, -1 tells the handler that the menu was asked for by key and not at a
        // point.
        if (wParam == VK_APPS)
            SendMessage(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window), MAKELPARAM(-1, -1));
        return 0;
    case WM_SYSKEYDOWN:
    case WM_SYSKEYUP: {
        bool closes = message == WM_SYSKEYDOWN && wParam == VK_F4;
        // Sent to the top-level window, so Alt+F4 in a child closes the whole window.
        if (closes || AsksForMenu(message, wParam))
            SendMessage(GetTopLevel(*record)->handle, WM_SYSCOMMAND, closes ? SC_CLOSE : SC_KEYMENU);
        return 0;
    }
    case WM_CANCELMODE:
        // Another window's capture is left alone.
        if (GetCapture() == window)
            ReleaseCapture();
        return 0;
    default:
        return 0;
    }
}

ControlBehaviour* GetBehaviourOf(HWND window)
{
    auto* record = FindRecord(window);
    // The record owns the behaviour, so the pointer must not be kept beyond the life of the
    // window.
    return record ? record->behaviour.get() : nullptr;
}

void AddMessageObserver(HWND window, MessageObserver* observer)
{
    // The list holds plain pointers, so an observer must be removed before it is deleted. One that
    // is added twice is asked twice, and a single removal takes out both.
    if (auto* record = FindRecord(window))
        record->observers.push_back(observer);
}

void RemoveMessageObserver(HWND window, MessageObserver* observer)
{
    if (auto* record = FindRecord(window))
        std::erase(record->observers, observer);
}
