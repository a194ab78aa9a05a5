#pragma once

#include "platform/backend/surface.h"
#include "platform/text/string.h"

#include <memory>
#include <vector>

// The screen side of a window record. win/ owns the records and decides; the display follows, and reports what the user
// and the window manager do by queueing messages (sync/queue.h) and through DisplayEvents. Implemented in qt/.

enum class TopLevelKind {
    None, // a child window
    Frame, // caption and border of the window manager
    Dialog, // stays over its owner
    Popup, // no caption, never takes the focus: menus, lists, tips, notices
    Splash,
};

struct DisplayWindowOptions {
    TopLevelKind kind = TopLevelKind::None;
    bool hasCaption = true; // Frame and Dialog; without it the window manager adds nothing
    bool isResizable = true;
    bool hasMinimize = true;
    bool hasMaximize = true;
    bool staysOnTop = false;

    bool operator==(const DisplayWindowOptions&) const = default;
};

class NativeControl;

class DisplayWindow {
public:
    virtual ~DisplayWindow() = default;

    // Parent coordinates for children, screen coordinates for top-levels; the client area without the manager's frame.
    virtual void SetBounds(const CRect& bounds) = 0;
    virtual CRect GetBounds() const = 0; // of a top-level, as the program or the user has placed it at last
    virtual void SetSizeLimits(CSize minimum, CSize maximum) = 0; // for the user; 0: none
    virtual void SetVisible(bool visible, bool activate) = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual void SetParent(DisplayWindow* parent) = 0;
    // Directly above that sibling; null: at the bottom.
    virtual void StackAbove(DisplayWindow* sibling) = 0;
    virtual void Raise() = 0;
    virtual void Activate(bool isByClick) = 0; // one that may have waited in the queue
    virtual void SetState(int showCommand) = 0; // SW_SHOWMINIMIZED, SW_SHOWMAXIMIZED, SW_RESTORE
    virtual void SetMaximised(bool isMaximised) = 0; // also of one that is minimised and stays so
    virtual void SetOptions(const DisplayWindowOptions& options) = 0;
    virtual void SetOwner(DisplayWindow* owner) = 0;
    virtual void SetTitle(const CString& title) = 0;
    virtual void SetIcon(const Surface* icon) = 0;
    virtual void SetOpacity(int alpha) = 0;
    virtual void SetShape(const std::vector<CRect>& rects) = 0; // none: the whole rectangle
    virtual CRect GetFrameMargins() const = 0;

    // Starts the window manager's own move or resize (an HT* code), when the pointer's press permits it.
    virtual bool BeginSystemDrag(int hitTest) = 0;

    // The pixels of this window; kept by the caller until the next call. Null: nothing painted by the program.
    virtual void SetSurface(Surface* surface) = 0;
    // These pixels changed; shown with the next frame.
    virtual void MarkChanged(const CRect& clientRect) = 0;
    // As the screen would show it, with its children and the controls that Qt draws. Null on other threads than the
    // UI's.
    virtual std::unique_ptr<Surface> TakePicture() = 0;
};

class Display {
public:
    virtual ~Display() = default;

    virtual std::unique_ptr<DisplayWindow> CreateWindow(
        HWND handle, DisplayWindow* parent, const DisplayWindowOptions& options)
        = 0;
    // A picture, else IDC_*; neither: the pointer disappears.
    virtual void SetCursor(const Surface* image, CPoint hotSpot, int systemCursor) = 0;
    virtual CPoint GetCursorPosition() = 0;
    virtual void SetCursorPosition(CPoint screen) = 0;
    virtual bool IsKeyDown(int virtualKey) = 0; // now, not as of the message in hand
    // The keyboard goes to this window's top-level; ends a running composition first.
    virtual void SetFocus(HWND window) = 0;
    virtual int GetScale(DisplayWindow* window) = 0;
    virtual void Beep() = 0;
    virtual CString GetClipboardText() = 0;
    virtual void SetClipboard(const std::vector<std::pair<CString, std::string>>& mimeData) = 0;
    virtual std::string GetClipboardData(const CString& mimeType) = 0;

    struct Monitor {
        CRect bounds;
        CRect workArea;
        CString name;
        int scale = 1;
        bool isPrimary = false;
    };
    virtual std::vector<Monitor> GetMonitors() = 0;
};

// The one display of the process; made at the first call, on the UI thread.
Display& GetDisplay();
// What windows use in its place from now on; null: nothing at all. For tests that need no screen.
void ReplaceDisplay(Display* display);

// How the display tells win/ what happened; implemented in win/, called from the UI thread's pump only, and each of
// these only queues. Screen and client points are logical pixels.
struct DisplayEvents {
    enum class MouseKind { Move, Press, Release, DoubleClick, Wheel, HorizontalWheel, Leave };
    // `button`: VK_LBUTTON, VK_RBUTTON or VK_MBUTTON. The second press of a double click arrives as DoubleClick only.
    // `isAwakening`: a press that gave the window the keyboard, though that may have been reported before it.
    static void Mouse(
        HWND topLevel, MouseKind kind, int button, int wheelDelta, CPoint screen, bool isAwakening = false);
    // `text` is what the key types, empty when an input method took it.
    static void Key(HWND topLevel, bool isDown, int virtualKey, int scanCode, bool isRepeat, const CString& text);
    static void Moved(HWND topLevel);
    static void StateChanged(HWND topLevel, int sizeType); // SIZE_RESTORED, SIZE_MINIMIZED, SIZE_MAXIMIZED
    static void CloseRequested(HWND topLevel);
    static void Activated(HWND topLevel, bool isActive);
    static void ApplicationActivated(bool isActive);
    static void ScreensChanged();
    static void ScaleChanged(HWND topLevel);
    // Runs program code that needs an answer now (a page's question, a control's notification).
    static LRESULT Ask(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
};
