#pragma once

#include "platform/backend/display.h"
#include "platform/gdi/data.h"
#include "platform/win/control.h"
#include "platform/win/scrollpart.h"

#include <memory>
#include <string>
#include <vector>

// What the layer knows of a window. Focus, rectangles and visibility are answered from here, never read back from the
// screen. Used by win/, ctl/ and dlg/ only.

struct WindowClass {
    WNDCLASS properties;
    std::unique_ptr<ControlBehaviour> (*makeBehaviour)(HWND window) = nullptr;
    CWnd* (*makeObject)() = nullptr;
};

// A region as a handful of disjoint rectangles; many small ones become their common box.
class RectSet {
public:
    void Add(const CRect& rect);
    void Subtract(const CRect& rect);
    void Clear() { m_rects.clear(); }
    void Offset(int dx, int dy);
    void Clip(const CRect& to);
    bool IsEmpty() const { return m_rects.empty(); }
    CRect Bounds() const;
    const std::vector<CRect>& Rects() const { return m_rects; }

private:
    std::vector<CRect> m_rects;
};

struct WindowRecord {
    HWND handle = nullptr;
    CWnd* object = nullptr;
    bool isLayerObject = false; // made for a template, goes with the window
    bool isCreated = false; // WM_CREATE succeeded
    bool isDying = false;
    bool isBehind = false; // a sibling covers it wholly
    const WindowClass* windowClass = nullptr;
    std::unique_ptr<ControlBehaviour> behaviour;
    std::vector<MessageObserver*> observers;

    WindowRecord* parent = nullptr; // null for top-levels
    HWND owner = nullptr; // of a top-level
    HWND lastFocus = nullptr; // in a top-level: where the focus returns to
    unsigned lastActive = 0; // of a top-level; the higher, the later
    std::int64_t cameAt = 0; // when it was shown at last, or a top-level came to the front
    std::int64_t replacedAt = 0; // when the program last put it there by itself, or other things into it
    std::vector<WindowRecord*> children; // the topmost first

    DWORD style = 0;
    DWORD exStyle = 0;
    int id = 0;
    INT_PTR userData = 0;
    std::vector<std::byte> extra;
    CString text;
    Held<GdiObjectData> font; // kept alive, whatever its owner does
    HICON icons[2] = {};

    // The whole window: in the parent's client coordinates, a top-level on the screen with the manager's frame.
    CRect rect;
    // Of the window manager, around what we draw; zero for children and frameless windows.
    CRect frame;
    // The client area, measured from the corner inside the frame. The rest is ours too: borders and scroll bars.
    CRect client;
    CRect normalBounds; // before it was maximised or minimised, without the manager's frame
    ScrollBarPart scroll[2] { ScrollBarPart(false), ScrollBarPart(true) }; // SB_HORZ, SB_VERT

    std::vector<CRect> shape; // its outline, from the window's corner; none: the whole rectangle
    std::shared_ptr<CMenu> systemMenu; // once somebody asked for it

    // Painting. The surface covers the window without the manager's frame.
    std::shared_ptr<Surface> surface;
    std::shared_ptr<Surface> printSurface; // takes its place while the window is printed
    RectSet update; // client coordinates
    bool isErasePending = false;
    bool isFramePending = false;
    bool isRedrawOn = true;
    bool showsParent = false; // paints over what its parent painted there
    RectSet changed; // since the last frame; surface coordinates

    std::unique_ptr<DisplayWindow> display;

    bool IsTopLevel() const { return !parent; }
    bool IsVisible() const; // with all its parents, as programs ask
    bool IsShown() const; // and no sibling lies over it
    bool IsOnScreen() const; // nor is it minimised: only then it is painted
    CRect ClientOnScreen() const;
    CRect ClientRect() const { return { 0, 0, client.Width(), client.Height() }; }
};

// The living window's record, null for a dead one. Asserts that the caller is on its thread.
WindowRecord* FindRecord(HWND window);
// In z-order, of this thread.
const std::vector<WindowRecord*>& GetTopLevels();
// What the display is told of a window: of those with an owner, only a dialog stays above it.
TopLevelKind KindOf(const WindowRecord& record);
// The display side of a window; made when it is first needed. Null in a program without a display.
DisplayWindow* GetDisplayWindow(WindowRecord& record);
