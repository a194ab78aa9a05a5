#include "platform/backend/inputtime.h"
#include "platform/base/clock.h"
#include "platform/text/mbcs.h"
#include "platform/win/arrangement.h"
#include "platform/win/dispatch.h"
#include "platform/win/hand.h"
#include "platform/win/ime.h"
#include "platform/win/keyboardstays.h"
#include "platform/win/modal.h"

#include <array>

// From what the user does to messages for windows.

namespace {

constexpr int LongestDelay = 5'000; // milliseconds; what the display tells is older only by another clock
constexpr std::int64_t WheelPause = 1'000'000;
constexpr UINT DefaultHoverMs = 400;
constexpr int HoverSlack = 4;
constexpr int HandTremor = 10; // pixels between two presses of one place
constexpr UINT_PTR MouseHoverTimer = 0xFFFE0001;

// What the display told, on its way through the queue.
enum RawMessage : UINT {
    RawMoved = 0xFFFF0000,
    RawStateChanged,
    RawActivated,
    RawApplicationActivated,
    RawScreensChanged,
    RawScaleChanged,
    RawMouseLeft,
    RawKeyboardTaken,
};

struct MouseState {
    HWND under = nullptr; // the window under the pointer
    CPoint at;
    int moves = 0;
    HWND leaveWanted = nullptr;
    HWND hoverWanted = nullptr;
    CPoint hoverStart;
    bool isAwakening = false; // the last press gave its window the keyboard
    HWND pressed = nullptr; // where it went, and with what
    UINT pressedMessage = 0;
    DWORD rightPressedAt = 0; // the right button, in the time of messages
    HWND wheelWindow = nullptr;
    int wheelSums[2] {}; // up and down, sideways: fingers on a touchpad move both ways at once
    std::int64_t wheelTime = 0;
};
thread_local MouseState theMouse;
thread_local CRect theCursorClip; // all zero: the pointer is free
thread_local std::array<bool, 256> theKeys {}; // as of the message in hand
thread_local std::array<bool, 256> theToggles {};
thread_local std::array<HWND, 256> thePressedIn {}; // the top-level window that got each key's last press
thread_local unsigned theAltActivation = 0; // when the one with Alt's last press had become active

// The last press of a key or button.
struct HandState {
    HWND pressedIn = nullptr; // top-level
    std::int64_t pressedAt = 0, pressedBefore = 0;
    std::int64_t repeatedSince = 0; // the first of those that were the same, with no other input between
    int key = 0; // 0: there was other input since
    CPoint at;
    bool mayAnswer = true;
    HWND strayIn = nullptr; // a dialog that was typed into and takes no text
    CRect uncovered; // the place of a notice that has gone by itself
    std::int64_t uncoveredAt = 0;
};
thread_local HandState theHand;
thread_local DWORD theInputTime = 0; // by the display's clock; 0: unknown

DWORD GetMilliseconds()
{
    return static_cast<DWORD>(GetSteadyTime() / 1000);
}

// Of the input that is reported now. A display on this machine has our clock; any other time means nothing here.
DWORD TakeInputTime()
{
    auto now = GetMilliseconds(), told = std::exchange(theInputTime, 0);
    return told && now - told < DWORD { LongestDelay } ? told : now;
}

void QueueRaw(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0, CPoint at = theMouse.at)
{
    QueueInput({ window, message, wParam, lParam, TakeInputTime(), at });
}

UINT MouseMessage(DisplayEvents::MouseKind kind, int button)
{
    // Three messages for each button, in this order: down, up, double click.
    auto first = button == VK_RBUTTON ? WM_RBUTTONDOWN : button == VK_MBUTTON ? WM_MBUTTONDOWN : WM_LBUTTONDOWN;
    switch (kind) {
    case DisplayEvents::MouseKind::Press:
        return first;
    case DisplayEvents::MouseKind::Release:
        return first + 1;
    case DisplayEvents::MouseKind::DoubleClick:
        return first + 2;
    case DisplayEvents::MouseKind::Wheel:
        return WM_MOUSEWHEEL;
    case DisplayEvents::MouseKind::HorizontalWheel:
        return WM_MOUSEHWHEEL;
    case DisplayEvents::MouseKind::Leave:
        return RawMouseLeft;
    case DisplayEvents::MouseKind::Move:
        break;
    }
    return WM_MOUSEMOVE;
}

bool IsPress(UINT message)
{
    return message != WM_MOUSEMOVE && message < WM_MOUSEWHEEL && (message - WM_LBUTTONDOWN) % 3 != 1;
}
bool IsDoubleClick(UINT message)
{
    return message != WM_MOUSEMOVE && message < WM_MOUSEWHEEL && (message - WM_LBUTTONDOWN) % 3 == 2;
}
int ButtonOf(UINT message)
{
    return message <= WM_LBUTTONDBLCLK ? VK_LBUTTON : message <= WM_RBUTTONDBLCLK ? VK_RBUTTON : VK_MBUTTON;
}

int MouseKeys()
{
    return (theKeys[VK_LBUTTON] ? MK_LBUTTON : 0) | (theKeys[VK_RBUTTON] ? MK_RBUTTON : 0)
        | (theKeys[VK_MBUTTON] ? MK_MBUTTON : 0) | (theKeys[VK_SHIFT] ? MK_SHIFT : 0)
        | (theKeys[VK_CONTROL] ? MK_CONTROL : 0);
}

LPARAM Pack(CPoint point)
{
    return MAKELPARAM(point.x, point.y);
}

bool IsEnabledHere(const WindowRecord& record)
{
    for (auto* step = &record; step; step = step->parent) {
        if (step->style & WS_DISABLED)
            return false;
    }
    return true;
}

// `point` as the window's rectangle is measured.
bool IsCovering(const WindowRecord& record, CPoint point)
{
    if (!record.rect.PtInRect(point))
        return false;
    point -= record.rect.TopLeft();
    return record.shape.empty()
        || std::any_of(record.shape.begin(), record.shape.end(), [&](auto& part) { return part.PtInRect(point); });
}

struct Hit {
    WindowRecord* window = nullptr;
    int code = HTNOWHERE;
};

// The window that gets the mouse there: disabled ones leave it to their parents, transparent ones to what lies below.
Hit FindHit(WindowRecord& record, CPoint screen, bool skipsDisabled)
{
    auto handle = record.handle;
    auto inner = record.ClientOnScreen();
    if (inner.PtInRect(screen)) {
        auto point = screen - inner.TopLeft();
        auto children = record.children;
        for (auto* child : children) {
            bool isCandidate
                = child->style & WS_VISIBLE && !(skipsDisabled && child->style & WS_DISABLED) && !child->isDying;
            if (!isCandidate || !IsCovering(*child, { point.cx, point.cy }))
                continue;
            if (auto hit = FindHit(*child, screen, skipsDisabled); hit.window)
                return hit;
            if (!IsWindow(handle))
                return {};
        }
    }
    auto code = static_cast<int>(SendMessage(handle, WM_NCHITTEST, 0, Pack(screen)));
    return code == HTTRANSPARENT || !IsWindow(handle) ? Hit {} : Hit { &record, code };
}

CRect DrawnRect(const WindowRecord& top)
{
    auto rect = top.rect;
    rect.DeflateRect(top.frame);
    return rect;
}

// Where the pointer is over several top-levels, the one that the display named wins.
WindowRecord* FindTopLevelAt(CPoint screen, HWND named)
{
    auto isThere = [screen](const WindowRecord& top) {
        if (!(top.style & WS_VISIBLE) || top.style & WS_MINIMIZE || !DrawnRect(top).PtInRect(screen))
            return false;
        // A tool tip lets the mouse through.
        return !(top.exStyle & WS_EX_NOACTIVATE)
            || SendMessage(top.handle, WM_NCHITTEST, 0, Pack(screen)) != HTTRANSPARENT;
    };
    auto* first = FindRecord(named);
    // An open menu above it may not have been on the display yet when the user, who knows it, pressed there.
    for (auto* top : GetTopLevels()) {
        if (!HasMessageFilter() || top == first || !(top->exStyle & WS_EX_NOACTIVATE))
            break;
        if (isThere(*top))
            return top;
    }
    if (first && isThere(*first))
        return first;
    for (auto* top : GetTopLevels()) {
        if (isThere(*top))
            return top;
    }
    return nullptr;
}

void Leave(HWND window)
{
    if (theMouse.hoverWanted == window)
        theMouse.hoverWanted = nullptr;
    if (window && theMouse.leaveWanted == window) {
        theMouse.leaveWanted = nullptr;
        PostMessage(window, WM_MOUSELEAVE);
    }
}

void NoteWindowUnder(HWND window)
{
    if (auto old = std::exchange(theMouse.under, window); old != window)
        Leave(old);
}

void OnHoverTimer(HWND window, UINT, UINT_PTR id, DWORD)
{
    KillTimer(window, id);
    if (std::exchange(theMouse.hoverWanted, nullptr) != window)
        return;
    auto* record = FindRecord(window);
    auto point = theMouse.at - record->ClientOnScreen().TopLeft();
    PostMessage(window, WM_MOUSEHOVER, static_cast<WPARAM>(MouseKeys()), MAKELPARAM(point.cx, point.cy));
}

// False when the window does not want the press that woke it.
bool ActivateByMouse(const Hit& hit, UINT message, bool isAwakening)
{
    auto window = hit.window->handle;
    auto* top = GetTopLevel(*hit.window);
    if (window == GetActiveWindow()) {
        ActivateWindow(top, WA_CLICKACTIVE);
        return true;
    }
    auto answer = SendMessage(window, WM_MOUSEACTIVATE, reinterpret_cast<WPARAM>(top->handle),
        MAKELPARAM(hit.code, static_cast<int>(message)));
    bool staysInactive = answer == MA_NOACTIVATE || answer == MA_NOACTIVATEANDEAT;
    if (!staysInactive && IsWindow(top->handle))
        ActivateWindow(top, WA_CLICKACTIVE);
    else if (isAwakening && IsWindow(top->handle)) // the display was faster
        LeaveInactive(*top);
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

bool IsButton(int key)
{
    return key == VK_LBUTTON || key == VK_RBUTTON || key == VK_MBUTTON;
}

bool IsAnswer(int key)
{
    return IsButton(key) || key == VK_RETURN || key == VK_SPACE;
}

bool IsSamePress(int key)
{
    auto distance = theMouse.at - theHand.at;
    return key == theHand.key
        && (!IsButton(key) || std::max(std::abs(distance.cx), std::abs(distance.cy)) <= HandTremor);
}

void NotePress(const WindowRecord& topLevel, int key)
{
    theHand.pressedIn = topLevel.handle;
    theHand.pressedBefore = std::exchange(theHand.pressedAt, GetSteadyTime());
    if (!IsSamePress(key))
        theHand.repeatedSince = theHand.pressedAt;
    theHand.key = key;
    theHand.at = theMouse.at;
}

// Of two presses that are one, the second is for the window of the first, and for none that this has opened or
// uncovered.
bool IsRestOfPress(const WindowRecord& topLevel, int key)
{
    return IsAnswer(key) && topLevel.handle != theHand.pressedIn && IsSamePress(key)
        && IsTooRecent(theHand.pressedAt, RepeatDelay);
}

// A window that has come by itself takes no answer before it can have been seen, nor one by key after text typed
// astray.
bool IsMeantFor(const WindowRecord& topLevel, int key)
{
    NotePress(topLevel, key);
    bool isAstray = theHand.strayIn == topLevel.handle && !IsButton(key);
    theHand.mayAnswer = !isAstray && !IsTooRecent(topLevel.replacedAt);
    return theHand.mayAnswer || !IsAnswer(key);
}

// Of a window and those that it lies in.
template <class Condition> bool IsAnyAround(const WindowRecord* window, Condition isMeant)
{
    while (window && !isMeant(*window))
        window = window->parent;
    return window;
}

// The message in hand means what the user saw at that time.
void NoteHandTime(DWORD time)
{
    auto delay = static_cast<int>(GetMilliseconds() - time);
    NoteInputDelay(std::clamp(delay, 0, LongestDelay) * 1000LL);
}

bool AddressMouse(MSG& message)
{
    NoteKeyWindow(nullptr);
    auto kind = message.message;
    auto screen = CPoint(message.pt);
    if (kind == WM_MOUSEMOVE && screen == theMouse.at && theMouse.under && !GetCapture())
        return false; // the pointer stands still; something moved below it
    if (!theCursorClip.IsRectEmpty() && !theCursorClip.PtInRect(screen)) {
        screen = { std::clamp(screen.x, theCursorClip.left, theCursorClip.right - 1),
            std::clamp(screen.y, theCursorClip.top, theCursorClip.bottom - 1) };
        SetCursorPos(screen.x, screen.y);
        message.pt = screen;
    }
    if (std::exchange(theMouse.at, screen) != screen)
        ++theMouse.moves;
    if (kind != WM_MOUSEMOVE)
        theKeys[ButtonOf(kind)] = IsPress(kind);
    if (IsPress(kind) && ButtonOf(kind) == VK_RBUTTON)
        theMouse.rightPressedAt = message.time;
    if (theMouse.hoverWanted
        && (std::abs(screen.x - theMouse.hoverStart.x) > HoverSlack
            || std::abs(screen.y - theMouse.hoverStart.y) > HoverSlack)) {
        theMouse.hoverStart = screen;
        SetTimer(theMouse.hoverWanted, MouseHoverTimer, DefaultHoverMs, &OnHoverTimer);
    }

    bool isAwakening = IsPress(kind) && message.wParam;
    message.wParam = static_cast<WPARAM>(MouseKeys());
    if (auto* capture = FindRecord(GetCapture())) {
        if (auto* top = IsPress(kind) ? FindTopLevelAt(screen, message.hwnd) : nullptr)
            NotePress(*top, ButtonOf(kind)); // which may close it, as the dropped list of a combo box
        message.hwnd = capture->handle;
        if (IsDoubleClick(kind) && !(capture->windowClass->properties.style & CS_DBLCLKS))
            message.message -= 2;
        auto point = screen - capture->ClientOnScreen().TopLeft();
        message.lParam = MAKELPARAM(point.cx, point.cy);
        return true;
    }

    auto* top = FindTopLevelAt(screen, message.hwnd);
    if (!top) {
        NoteWindowUnder(nullptr);
        return false;
    }
    if (top->style & WS_DISABLED) {
        NoteWindowUnder(nullptr);
        if (IsPress(kind)) {
            auto* dialog = FindRecord(FindDialogOver(top->handle));
            if (dialog && dialog->handle != GetActiveWindow())
                NoteComing(*dialog);
            if (dialog && dialog->style & WS_MINIMIZE && dialog->display)
                dialog->display->SetState(SW_RESTORE);
            ActivateDialogOver(*top);
        }
        return false;
    }
    auto hit = FindHit(*top, screen, true);
    if (!hit.window)
        return false;
    auto window = hit.window->handle;
    NoteWindowUnder(window);
    if (kind == WM_RBUTTONUP)
        NoteHandTime(theMouse.rightPressedAt); // however long he has held it
    bool isRelease = kind != WM_MOUSEMOVE && !IsPress(kind);
    if (isRelease && !theMouse.pressed) // of a press that was lost
        return false;
    if (IsPress(kind) && IsRestOfPress(*top, ButtonOf(kind))) {
        theMouse.pressed = nullptr;
        if (isAwakening) // nor does it get the keys that come next
            LeaveInactive(*top);
        return false;
    }
    if (IsPress(kind))
        theMouse.isAwakening = isAwakening || top->handle != GetActiveWindow() || !HasUserChosenWindow();
    bool isMeant = !IsPress(kind) || IsMeantFor(*top, ButtonOf(kind));
    if (!isMeant)
        theMouse.pressed = nullptr; // the next press is a first one
    // A double click needs a first press at the same window, or below what that has opened, and a class that wants it.
    auto wasPressed = [](auto& around) { return around.handle == theMouse.pressed; };
    bool isSecond = theMouse.pressedMessage == kind - 2 && IsAnyAround(hit.window, wasPressed);
    if (IsDoubleClick(kind) && !(isSecond && hit.window->windowClass->properties.style & CS_DBLCLKS))
        message.message = kind -= 2;
    if (IsPress(kind) && (!ActivateByMouse(hit, kind, isAwakening) || !IsWindow(window) || !isMeant))
        return false;
    SendMessage(window, WM_SETCURSOR, reinterpret_cast<WPARAM>(window), MAKELPARAM(hit.code, static_cast<int>(kind)));
    if (!IsWindow(window))
        return false;

    if (IsPress(kind)) {
        theMouse.pressed = window;
        theMouse.pressedMessage = kind;
    }
    message.hwnd = window;
    if (hit.code == HTCLIENT) {
        auto point = screen - hit.window->ClientOnScreen().TopLeft();
        message.lParam = MAKELPARAM(point.cx, point.cy);
    } else {
        message.message = kind - WM_MOUSEMOVE + WM_NCMOUSEMOVE;
        message.wParam = static_cast<WPARAM>(hit.code);
        message.lParam = Pack(screen);
    }
    return true;
}

// Of the press on the cross of a caption that the display draws nothing else is told.
bool AddressClose(const WindowRecord& topLevel)
{
    GetCursorPos(&theMouse.at);
    if (topLevel.style & WS_DISABLED || IsRestOfPress(topLevel, VK_LBUTTON))
        return false;
    NotePress(topLevel, VK_LBUTTON);
    return true;
}

// To the window under the pointer. Fine steps are summed until a whole one is reached.
bool AddressWheel(MSG& message)
{
    auto* target = FindRecord(GetCapture());
    if (!target) {
        auto* top = FindTopLevelAt(message.pt, message.hwnd);
        target = top ? FindHit(*top, message.pt, true).window : nullptr;
    }
    if (!target || !IsEnabledHere(*target))
        return false;
    auto delta = static_cast<int>(message.lParam);
    auto now = GetSteadyTime();
    if (theMouse.wheelWindow != target->handle || now - theMouse.wheelTime > WheelPause)
        std::ranges::fill(theMouse.wheelSums, 0);
    auto& sum = theMouse.wheelSums[message.message == WM_MOUSEHWHEEL];
    if ((sum < 0) != (delta < 0))
        sum = 0;
    theMouse.wheelWindow = target->handle;
    theMouse.wheelTime = now;
    sum += delta;
    auto steps = sum / WHEEL_DELTA * WHEEL_DELTA;
    if (!steps)
        return false;
    sum -= steps;
    message.hwnd = target->handle;
    message.wParam = MAKEWPARAM(MouseKeys(), steps);
    message.lParam = Pack(message.pt);
    return true;
}

bool AddressKey(MSG& message)
{
    auto key = message.wParam & 0xFF;
    bool isDown = message.message == WM_KEYDOWN;
    bool wasDown = !isDown || HIWORD(message.lParam) & KF_REPEAT;
    theKeys[key] = isDown;
    if (isDown && !wasDown)
        theToggles[key] = !theToggles[key];
    auto* record = FindRecord(message.hwnd);
    NoteKeyWindow(record ? GetTopLevel(*record) : nullptr);

    auto* target = FindRecord(GetFocus());
    while (target && target->parent && !IsEnabledHere(*target)) // disabled while it had the focus
        target = target->parent;
    bool hasNoFocus = !target;
    if (!target)
        target = FindRecord(GetActiveWindow());
    auto window = target && IsEnabledHere(*target) ? GetTopLevel(*target)->handle : nullptr;
    // What a held key opened or came back to isn't what the user pressed it for.
    if (isDown && wasDown && window != thePressedIn[key])
        return false;
    // Released alone, Alt opens the menu; not after it was held for another key or button, or has led to another window
    // and back.
    if (auto* top = FindRecord(window); top && key == VK_MENU) {
        if (isDown && !wasDown)
            theAltActivation = top->lastActive;
        else if (!isDown
            && (HIWORD(message.lParam) & KF_REPEAT || window != thePressedIn[key] || theHand.key != VK_MENU
                || top->lastActive != theAltActivation))
            return false;
    }
    if (auto* top = FindRecord(window); top && isDown && !wasDown
        && (IsRestOfPress(*top, static_cast<int>(key)) || !IsMeantFor(*top, static_cast<int>(key))))
        window = nullptr;
    if (isDown)
        thePressedIn[key] = window;
    if (!window)
        return false;
    bool isAlt = theKeys[VK_MENU] && !theKeys[VK_CONTROL];
    bool isSystemKey = isAlt || key == VK_MENU || key == VK_F10 || hasNoFocus;
    if (isSystemKey)
        message.message += WM_SYSKEYDOWN - WM_KEYDOWN;
    message.hwnd = target->handle;
    // Bit 29 tells that Alt is held, 31 a release.
    auto flags = static_cast<std::uint32_t>(message.lParam);
    flags |= (wasDown ? KF_REPEAT << 16 : 0) | (isAlt ? 0x20000000u : 0) | (isDown ? 0 : 0x80000000u);
    message.lParam = static_cast<LPARAM>(flags);
    return true;
}

template <class Action> void ForEachTopLevel(Action action)
{
    std::vector<HWND> windows;
    for (auto* top : GetTopLevels())
        windows.push_back(top->handle);
    for (auto window : windows) {
        if (auto* top = FindRecord(window))
            action(*top);
    }
}

}

void NoteInputTime(std::uint64_t displayMs)
{
    theInputTime = static_cast<DWORD>(displayMs);
}

void NoteKeyboardTaken()
{
    QueueRaw(nullptr, RawKeyboardTaken);
}

bool AddressInput(MSG& message)
{
    NoteHandTime(message.time);
    switch (message.message) {
    case WM_KEYDOWN:
    case WM_KEYUP:
        return AddressKey(message);
    case WM_CHAR:
    case WM_IME_STARTCOMPOSITION:
        theHand.key = 0;
        message.hwnd = GetFocus();
        return IsWindow(message.hwnd);
    case WM_MOUSEWHEEL:
    case WM_MOUSEHWHEEL:
        theHand.key = 0;
        return AddressWheel(message);
    case RawKeyboardTaken:
        theHand.key = 0;
        return false;
    case RawMouseLeft:
        if (!GetCapture())
            NoteWindowUnder(nullptr);
        return false;
    default:
        break;
    }
    if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST)
        return AddressMouse(message);

    auto* record = FindRecord(message.hwnd);
    switch (message.message) {
    case RawMoved:
        if (record)
            TakeDisplayBounds(*record);
        return false;
    case RawStateChanged:
        if (record)
            ApplyWindowState(*record, static_cast<int>(message.wParam));
        return false;
    case RawActivated:
        if (message.wParam && record && record->style & WS_VISIBLE) { // it may be hidden by now
            if (!(record->style & WS_DISABLED) || !ActivateDialogOver(*record))
                ActivateWindow(record, WA_ACTIVE, true);
        } else if (!message.wParam && GetActiveWindow() == message.hwnd)
            ActivateWindow(nullptr, WA_INACTIVE);
        return false;
    case RawApplicationActivated:
        if (!message.wParam && GetActiveWindow()) // the program has shown one since
            return false;
        theKeys = {};
        if (!message.wParam)
            NoteWindowUnder(nullptr);
        ForEachTopLevel([&](WindowRecord& top) { SendMessage(top.handle, WM_ACTIVATEAPP, message.wParam); });
        return false;
    case RawScreensChanged:
        ForEachTopLevel([](WindowRecord& top) { SendMessage(top.handle, WM_DISPLAYCHANGE, 32); });
        ArrangeWindows();
        return false;
    case RawScaleChanged:
        if (record)
            InvalidateWindow(*record, nullptr, true, true);
        return false;
    case WM_SYSCOMMAND:
        return record && AddressClose(*record);
    default:
        return false;
    }
}

bool AsksForMenu(UINT message, WPARAM key)
{
    bool isMenuKey = message == WM_SYSKEYUP ? key == VK_MENU : message == WM_SYSKEYDOWN && key == VK_F10;
    return isMenuKey && GetKeyState(VK_SHIFT) >= 0 && GetKeyState(VK_CONTROL) >= 0;
}

void ForgetPress()
{
    theMouse.pressed = nullptr;
    thePressedIn[theHand.key] = nullptr;
}

// ---- From the display -------------------------------------------------------------------------------------------

void DisplayEvents::Mouse(HWND topLevel, MouseKind kind, int button, int wheelDelta, CPoint screen, bool isAwakening)
{
    auto message = MouseMessage(kind, button);
    if (auto* display = FindDisplay(); display && IsPress(message)) {
        // A modifier may have gone down while another program had the keys.
        for (auto key : { VK_SHIFT, VK_CONTROL, VK_MENU })
            theKeys[key] = display->IsKeyDown(key);
    }
    QueueRaw(topLevel, message, isAwakening, wheelDelta, screen);
}

void DisplayEvents::Key(HWND topLevel, bool isDown, int virtualKey, int scanCode, bool isRepeat, const CString& text)
{
    // The display knows what is held: the release of a key that closes a window may never arrive here.
    MSG message { topLevel, isDown ? WM_KEYDOWN : WM_KEYUP, static_cast<WPARAM>(virtualKey),
        1 | (scanCode & 0xFF) << 16 | (isRepeat ? KF_REPEAT << 16 : 0), TakeInputTime(), theMouse.at };
    std::size_t position = 0;
    if (isDown && !text.IsEmpty())
        message.typed = NextCharacter(text, position);
    QueueInput(message);
    // A dead key that combines with nothing types two characters.
    while (isDown && position < text.Std().size())
        QueueRaw(topLevel, WM_CHAR, NextCharacter(text, position), 1);
}

bool DoesFocusCompose()
{
    if (HasMessageFilter()) // an open menu needs the plain keys
        return false;
    auto* window = FindRecord(GetFocus());
    while (window && !(window->exStyle & WS_EX_COMPOSES))
        window = window->parent;
    return window;
}

void QueueCompositionStart()
{
    QueueRaw(GetFocus(), WM_IME_STARTCOMPOSITION);
}

void QueueComposedText(std::string_view text)
{
    for (std::size_t position = 0; position < text.size();)
        QueueRaw(GetFocus(), WM_CHAR, NextCharacter(text, position), 1);
}

void DisplayEvents::Moved(HWND topLevel)
{
    QueueRaw(topLevel, RawMoved);
}
void DisplayEvents::StateChanged(HWND topLevel, int sizeType)
{
    QueueRaw(topLevel, RawStateChanged, static_cast<WPARAM>(sizeType));
}
void DisplayEvents::CloseRequested(HWND topLevel)
{
    QueueRaw(topLevel, WM_SYSCOMMAND, SC_CLOSE);
}
void DisplayEvents::Activated(HWND topLevel, bool isActive)
{
    QueueRaw(topLevel, RawActivated, isActive);
}
void DisplayEvents::ApplicationActivated(bool isActive)
{
    QueueRaw(nullptr, RawApplicationActivated, isActive);
}
void DisplayEvents::ScreensChanged()
{
    QueueRaw(nullptr, RawScreensChanged);
}
void DisplayEvents::ScaleChanged(HWND topLevel)
{
    QueueRaw(topLevel, RawScaleChanged);
}
LRESULT DisplayEvents::Ask(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    return SendMessage(window, message, wParam, lParam);
}

// ---- What programs ask ------------------------------------------------------------------------------------------

void StopMouseTracking(const WindowRecord& record)
{
    for (auto* window : { &theMouse.under, &theMouse.leaveWanted, &theMouse.hoverWanted }) {
        if (auto* tracked = FindRecord(*window); tracked && IsInside(tracked, record))
            *window = nullptr;
    }
}

void NoteComing(WindowRecord& window)
{
    if (window.exStyle & WS_EX_NOACTIVATE) // menus and lists are part of what the user is doing
        return;
    window.cameAt = GetSteadyTime();
    if (!IsLedByUser() || !IsTooRecent(theHand.pressedAt))
        window.replacedAt = window.cameAt;
}

void NoteGoing(const WindowRecord& topLevel)
{
    if (topLevel.handle == theHand.pressedIn && theHand.key > VK_MENU) // no button or modifier
        theKeys[theHand.key] = false;
}

bool HasPressedSince(std::int64_t time)
{
    return theHand.pressedAt > time;
}

bool IsFirstPressSince(std::int64_t time)
{
    return HasPressedSince(time) && theHand.pressedBefore <= time;
}

bool HasOnlyRepeatedSince(std::int64_t time)
{
    return HasPressedSince(time) && theHand.repeatedSince <= time;
}

int CountMouseMoves()
{
    return theMouse.moves;
}

bool MayAnswer()
{
    return theHand.mayAnswer;
}

std::int64_t GetComingTime(const CWnd& window)
{
    std::int64_t cameAt = 0;
    for (auto* step = FindRecord(window.m_hWnd); step; step = step->parent)
        cameAt = std::max(cameAt, step->cameAt);
    return cameAt;
}

bool HasJustCome(const CWnd& window)
{
    bool isForNotice
        = IsButton(theHand.key) && theHand.uncovered.PtInRect(theHand.at) && IsTooRecent(theHand.uncoveredAt);
    return isForNotice
        || IsAnyAround(FindRecord(window.m_hWnd), [](auto& step) { return IsTooRecent(step.replacedAt); });
}

void NoteFollowing(const CWnd& window)
{
    if (!IsLedByUser())
        NoteReplaced(window);
}

void NoteStrayText()
{
    auto* dialog = FindRecord(theHand.pressedIn);
    if (dialog && std::ranges::count(GetModalWindows(), dialog->handle))
        theHand.strayIn = dialog->handle;
}

void NoteTakenText()
{
    theHand.strayIn = nullptr;
}

void NoteReplaced(const CWnd& window)
{
    if (auto* record = FindRecord(window.m_hWnd))
        record->replacedAt = GetSteadyTime();
}

void LayOutAnew(const CWnd& window, const std::function<void()>& layOut)
{
    auto listPlaces = [handle = window.m_hWnd] {
        std::vector<CRect> places;
        if (auto* record = FindRecord(handle))
            std::ranges::transform(record->children, std::back_inserter(places),
                [](auto* part) { return part->style & WS_VISIBLE ? part->rect : CRect(); });
        return places;
    };
    auto before = listPlaces();
    layOut();
    if (listPlaces() != before)
        NoteFollowing(window);
}

void NoteUncovered(const CRect& place)
{
    if (IsLedByUser())
        return;
    theHand.uncovered = place;
    theHand.uncoveredAt = GetSteadyTime();
}

bool IsAwakeningPress()
{
    return theMouse.isAwakening;
}

BOOL TrackMouseEvent(TRACKMOUSEEVENT* track)
{
    if (!IsWindow(track->hwndTrack))
        return FALSE;
    auto window = track->hwndTrack;
    bool isCancelled = track->dwFlags & TME_CANCEL;
    if (track->dwFlags & TME_LEAVE) {
        theMouse.leaveWanted = isCancelled ? nullptr : window;
        if (!isCancelled && theMouse.under != window && GetCapture() != window)
            Leave(window);
    }
    if (track->dwFlags & TME_HOVER) {
        theMouse.hoverWanted = isCancelled ? nullptr : window;
        theMouse.hoverStart = theMouse.at;
        auto time = track->dwHoverTime && track->dwHoverTime != 0xFFFFFFFF ? track->dwHoverTime : DefaultHoverMs;
        if (!isCancelled)
            SetTimer(window, MouseHoverTimer, time, &OnHoverTimer);
    }
    return TRUE;
}

HWND WindowFromPoint(POINT screen)
{
    auto* top = FindTopLevelAt(screen, nullptr);
    auto hit = top ? FindHit(*top, screen, false) : Hit {};
    return hit.window ? hit.window->handle : nullptr;
}

CWnd* CWnd::WindowFromPoint(POINT screen)
{
    return FromHandle(::WindowFromPoint(screen));
}

BOOL GetCursorPos(POINT* point)
{
    auto* display = FindDisplay();
    *point = display ? display->GetCursorPosition() : theMouse.at;
    return TRUE;
}

BOOL SetCursorPos(int x, int y)
{
    if (auto* display = FindDisplay())
        display->SetCursorPosition({ x, y });
    return TRUE;
}

BOOL ClipCursor(const RECT* screen)
{
    theCursorClip = screen ? CRect(*screen) : CRect();
    return TRUE;
}

short GetKeyState(int virtualKey)
{
    auto key = virtualKey & 0xFF;
    return static_cast<short>((theKeys[key] ? 0x8000 : 0) | (theToggles[key] ? 1 : 0));
}

short GetAsyncKeyState(int virtualKey)
{
    auto* display = FindDisplay();
    return static_cast<short>((display ? display->IsKeyDown(virtualKey) : theKeys[virtualKey & 0xFF]) ? 0x8000 : 0);
}
