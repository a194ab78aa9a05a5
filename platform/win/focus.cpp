/*
 * Keeps the focus, the capture and the active window of each thread, and passes them on when a
 * window goes. SetFocus activates the top-level window first; that sends WM_ACTIVATE, whose
 * default handling calls SetFocus again with the window remembered in lastFocus. State is changed
 * before the messages about it are sent, and checked again afterwards, because a handler may move
 * the focus, activate another window or destroy the one in hand. A running count of activations,
 * kept in lastActive, tells who was used last.
 */
#include "platform/base/clock.h"
#include "platform/win/dispatch.h"
#include "platform/win/hand.h"
#include "platform/win/keyboardstays.h"
#include "platform/win/modal.h"
#include "platform/win/shown.h"

// Who has the keys and the mouse. Each thread speaks of its own windows; input reaches those of the display's thread
// only.

namespace {

thread_local HWND theFocus = nullptr;
thread_local HWND theCapture = nullptr;
thread_local HWND theActive = nullptr;
thread_local HWND theFormerActive = nullptr; // none for whoever comes from another program
thread_local unsigned theActivations = 0;
// Activations up to this number don't count as the user's choice; with 0 all of them do.
thread_local unsigned theLastUnchosen = 0; // of them
thread_local std::int64_t theLeavingTime = 0; // when another program got the keyboard
thread_local bool theKeyIsAstray = false;
// Inside this window SetFocus moves nothing and at most remembers its target.
thread_local HWND theQuietArea = nullptr;

// A disabled or dying ancestor is enough to refuse.
bool TakesFocus(const WindowRecord& record)
{
    for (auto* step = &record; step; step = step->parent) {
        if (step->isDying || step->style & WS_DISABLED)
            return false;
    }
    return true;
}

}

HWND GetFocus()
{
    return theFocus;
}
HWND GetCapture()
{
    return theCapture;
}
HWND GetActiveWindow()
{
    return theActive;
}

KeyboardStays::KeyboardStays(const CWnd& area)
    : m_before(theQuietArea)
{
    auto* record = FindRecord(area.m_hWnd);
    auto* focus = FindRecord(theFocus);
    // The keyboard is here if the focus lies in the area or in a window around it, or, without a
    // focus, if the area's top-level window is active. Then the focus may move freely.
    bool isHere = record
        && (focus ? IsInside(focus, *record) || IsInside(record, *focus) : GetTopLevel(*record)->handle == theActive);
    if (record && !isHere)
        theQuietArea = area.m_hWnd;
}

KeyboardStays::~KeyboardStays()
{
    // Restoring the former area rather than clearing it lets these objects nest.
    theQuietArea = m_before;
}

// Returns the window that had the focus, or null when the request was refused or only remembered.
HWND SetFocus(HWND window)
{
    auto* record = FindRecord(window);
    auto old = theFocus;
    if (window == old)
        return old;
    if (record && !TakesFocus(*record))
        return nullptr;
    if (auto* quiet = FindRecord(theQuietArea); record && quiet && IsInside(record, *quiet)) {
        auto* focus = FindRecord(old);
        // If the focus is in another top-level window, the target gets it when its own is
        // activated. Within the same one, lastFocus stays with whoever is typing.
        if (auto* top = GetTopLevel(*record); !focus || GetTopLevel(*focus) != top)
            top->lastFocus = window;
        return nullptr;
    }
    if (record) {
        auto* top = GetTopLevel(*record);
        // Must precede the activation, as DefaultActivate reads it to choose where the focus goes.
        top->lastFocus = window;
        if (theActive != top->handle && top->style & WS_VISIBLE) {
            ActivateWindow(top, WA_ACTIVE);
            // The nested SetFocus has often done the work already; going on would send the
            // messages twice.
            if (!IsWindow(window) || theFocus == window)
                return old;
        }
    }
    // Ends a running composition, so that the text is whole when its window loses the focus.
    if (auto* display = FindDisplay(); display && HasInput())
        display->SetFocus(window);
    // Read anew, since activation and the end of a composition may have moved the focus. It
    // changes before WM_KILLFOCUS, so a handler that asks already sees the new one.
    old = std::exchange(theFocus, window);
    if (IsWindow(old))
        SendMessage(old, WM_KILLFOCUS, reinterpret_cast<WPARAM>(window));
    // The loser's handler may have given the focus to someone else, who then has been told
    // already.
    if (theFocus == window && IsWindow(window))
        SendMessage(window, WM_SETFOCUS, reinterpret_cast<WPARAM>(old));
    return old;
}

HWND SetCapture(HWND window)
{
    // Anything that is no window counts as null. The exchange comes first, so a handler of
    // WM_CAPTURECHANGED finds the new holder.
    auto old = std::exchange(theCapture, IsWindow(window) ? window : nullptr);
    if (IsWindow(old) && old != theCapture)
        SendMessage(old, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(theCapture));
    return old;
}

BOOL ReleaseCapture()
{
    SetCapture(nullptr);
    return TRUE;
}

namespace {

// Follows owners, not parents, over any number of steps; a window doesn't own itself.
bool IsOwnedBy(const WindowRecord& window, const WindowRecord& ancestor)
{
    auto* owner = FindRecord(window.owner);
    while (owner && owner != &ancestor)
        owner = FindRecord(owner->owner);
    return owner;
}

// Other frames can be used while a dialog runs, but don't hide what has to be answered.
void KeepDialogsInFront(HWND active)
{
    auto* top = FindRecord(active);
    auto waiting = GetModalWindows();
    // The active window may lie on top if it is a waiting dialog itself or belongs to one, such as
    // a message box opened from it.
    auto isOf = [top](HWND window) {
        auto* dialog = FindRecord(window);
        return dialog && (dialog == top || IsOwnedBy(*top, *dialog));
    };
    // A dialog that is just being made has the focus before it is shown.
    if (!top || !(top->style & WS_VISIBLE) || std::ranges::any_of(waiting, isOf))
        return;
    for (auto window : waiting) {
        if (::IsWindowVisible(window))
            CWnd::FromHandle(window)->SetWindowPos(&CWnd::wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
}

}

void NoteMinimized(bool isMinimized)
{
    // After 7 activations this becomes 8: the 8th isn't taken for the user's choice, the 9th is.
    theLastUnchosen = isMinimized ? theActivations + 1 : 0; // the window manager may have chosen the next one already
}

void NoteKeyWindow(const WindowRecord* topLevel)
{
    theKeyIsAstray = topLevel && topLevel->handle != theActive;
}

bool HasUserChosenWindow()
{
    auto* active = FindRecord(theActive);
    return active && active->lastActive > theLastUnchosen && !theKeyIsAstray;
}

// Does nothing for the window that is already active, except after a click. The old window is told
// first, then the display is asked, then the new window is told.
void ActivateWindow(WindowRecord* topLevel, int how, bool isReported)
{
    auto window = topLevel ? topLevel->handle : nullptr;
    if (how == WA_CLICKACTIVE)
        theLastUnchosen = 0;
    if (window == theActive) {
        if (how == WA_CLICKACTIVE) // for which the window manager raises it each time
            KeepDialogsInFront(window);
        return;
    }
    auto old = std::exchange(theActive, window);
    if (old)
        theFormerActive = old;
    if (!window)
        theLeavingTime = GetSteadyTime();
    else if (!old && !IsTooRecent(theLeavingTime)) { // the user comes back; the window manager chooses at once
        // Away for less than HandDelay, the return counts as the window manager's doing: leaving
        // at 10.0 s and returning at 10.2 s clears nothing, returning at 10.5 s does.
        theLastUnchosen = 0;
        theFormerActive = nullptr;
    }
    if (topLevel)
        topLevel->lastActive = ++theActivations;
    theKeyIsAstray = false;
    WakeMessageFilter();
    if (IsWindow(old)) {
        // Saved before the old window hears of it, so that it finds its focus again when it comes
        // back.
        if (auto* focus = FindRecord(theFocus); focus && GetTopLevel(*focus)->handle == old)
            FindRecord(old)->lastFocus = theFocus;
        SendMessage(old, WM_ACTIVATE, WA_INACTIVE, reinterpret_cast<LPARAM>(window));
    }
    // The handler may have activated another window, which then has had its messages, or destroyed
    // this one. Only when the whole application lost the keyboard is the focus still to be
    // cleared.
    if (theActive != window || !IsWindow(window)) {
        if (!window)
            SetFocus(nullptr);
        return;
    }
    if (topLevel->display && !isReported)
        topLevel->display->Activate(how == WA_CLICKACTIVE);
    SendMessage(window, WM_ACTIVATE, static_cast<WPARAM>(how), reinterpret_cast<LPARAM>(old));
    KeepDialogsInFront(window);
}

void LeaveInactive(const WindowRecord& pressed)
{
    // If the press has activated its window, the one before it comes back; otherwise the active
    // one is brought forward again.
    auto* former = FindRecord(theActive == pressed.handle ? theFormerActive : theActive);
    if (former && former->IsVisible() && TakesFocus(*former))
        CWnd::FromHandle(former->handle)->SetForegroundWindow();
}

bool ActivateDialogOver(const WindowRecord& disabled)
{
    auto dialog = FindDialogOver(disabled.handle);
    return dialog && CWnd::FromHandle(dialog)->SetForegroundWindow();
}

// An active window gives the focus back to whoever had it in there.
LRESULT DefaultActivate(WindowRecord& record, WPARAM wParam)
{
    if (LOWORD(wParam) == WA_INACTIVE || record.style & WS_MINIMIZE)
        return 0;
    auto* focus = FindRecord(theFocus);
    // SetFocus may have activated this window for a child that has the focus by now; it is left
    // there.
    if (focus && GetTopLevel(*focus) == &record)
        return 0;
    auto* last = FindRecord(record.lastFocus);
    // The remembered window may have died, been hidden or disabled, or moved to another parent
    // since.
    bool canReturn = last && IsInside(last, record) && last->IsVisible() && TakesFocus(*last);
    if (!TakesFocus(record)) // for a moment; no other window gets the keys that are meant for it
        SetFocus(nullptr);
    else
        SetFocus(canReturn ? last->handle : record.handle);
    return 0;
}

// Where the user was before, whatever lies on top, and also while that waits for an answer.
static WindowRecord* FindLastActive(const WindowRecord& leaving)
{
    WindowRecord* last = nullptr;
    for (auto* top : GetTopLevels()) {
        bool takesKeys = top != &leaving && top->style & WS_VISIBLE && !(top->style & WS_MINIMIZE)
            && !(top->exStyle & WS_EX_NOACTIVATE) && !top->isDying;
        // Of equals the first one stays, which is the one further up.
        if (takesKeys && (!last || top->lastActive > last->lastActive))
            last = top;
    }
    return last;
}

std::vector<HWND> ListShownWindows()
{
    std::vector<WindowRecord*> shown;
    std::ranges::copy_if(GetTopLevels(), std::back_inserter(shown), [](auto* top) { return top->style & WS_VISIBLE; });
    std::ranges::reverse(shown); // the topmost came first
    // The last in the list was used last. Windows active as 5th and 9th and a minimised one as
    // 12th give the minimised one, the 5th, the 9th. Being stable, the sort keeps equals from
    // bottom to top.
    std::ranges::stable_sort(shown, {}, [](auto* top) { return top->style & WS_MINIMIZE ? 0 : top->lastActive; });
    std::vector<HWND> windows;
    std::ranges::transform(shown, std::back_inserter(windows), &WindowRecord::handle);
    return windows;
}

// While that waits for a dialog, the dialog.
static WindowRecord* FindNextActive(const WindowRecord& leaving)
{
    auto* next = FindLastActive(leaving);
    auto* dialog = next ? FindRecord(FindDialogOver(next->handle)) : nullptr;
    return dialog && dialog != &leaving && dialog->IsVisible() ? dialog : next;
}

// Capture goes first, then activation, then whatever focus is still inside.
void LeaveWindow(WindowRecord& record)
{
    if (auto* capture = FindRecord(theCapture); capture && IsInside(capture, record)) {
        auto window = record.handle;
        // Lets the holder end its drag or tracking while it still has the mouse. Its handler may
        // destroy the window, hence the check below.
        SendMessage(theCapture, WM_CANCELMODE);
        ReleaseCapture();
        if (!IsWindow(window))
            return;
    }
    StopMouseTracking(record);
    if (theActive == record.handle)
        ActivateWindow(FindNextActive(record), WA_ACTIVE);
    // Activating the next window usually has taken the focus away. What remains, as when a child
    // is hidden, goes to the parent, or nowhere if that can't take it.
    if (auto* focus = FindRecord(theFocus); focus && IsInside(focus, record))
        SetFocus(record.parent && TakesFocus(*record.parent) ? record.parent->handle : nullptr);
}

CWnd* CWnd::SetFocus()
{
    return FromHandle(::SetFocus(m_hWnd));
}
CWnd* CWnd::GetFocus()
{
    return FromHandle(theFocus);
}
CWnd* CWnd::SetCapture()
{
    return FromHandle(::SetCapture(m_hWnd));
}
CWnd* CWnd::GetCapture()
{
    return FromHandle(theCapture);
}
CWnd* CWnd::GetActiveWindow()
{
    return FromHandle(theActive);
}

// Returns the window that was active before; for a child window nothing changes.
CWnd* CWnd::SetActiveWindow()
{
    auto old = theActive;
    auto* record = GetRecord();
    if (record && record->IsTopLevel())
        ActivateWindow(record, WA_ACTIVE);
    return FromHandle(old);
}

BOOL CWnd::SetForegroundWindow()
{
    auto* record = GetRecord();
    if (!record || !record->IsTopLevel())
        return FALSE;
    BringWindowToTop();
    // Asked here too, because ActivateWindow returns early when the window is already active in
    // the program.
    if (record->display)
        record->display->Activate(false);
    ActivateWindow(record, WA_ACTIVE);
    return TRUE;
}
