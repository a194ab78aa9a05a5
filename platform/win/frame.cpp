/*
 * Measures, draws and operates the borders and scroll bars around a client area. Rectangles here
 * start at the window's own top left corner, inside the window manager's frame, and record.client
 * is measured from there too. DefaultCalcSize cuts the client area out, and BarRect finds the bars
 * in what is left over, so drawing and hit testing follow from the same sizes. PressScrollBar runs
 * its own message loop while a bar is held. The CWnd methods change a bar's state and redraw it,
 * or pass the request on as a message if the window is itself a scroll bar.
 */
#include "platform/gdi/dc.h"
#include "platform/win/dispatch.h"
#include "platform/win/scheme.h"
#include "platform/win/theme.h"

// What surrounds the client area and is drawn by us: borders and scroll bars.

namespace {

constexpr UINT_PTR RepeatTimer = 0xFFFE0002;

int BorderOf(const WindowRecord& record)
{
    // The window manager draws the frame of captioned windows.
    if (record.IsTopLevel() && (!(record.style & WS_POPUP) || (record.style & WS_CAPTION) == WS_CAPTION))
        return 0;
    // WS_BORDER with WS_EX_CLIENTEDGE makes 3. WS_CAPTION consists of the two bits tested here,
    // which is why it is compared as a whole above: a popup with only WS_BORDER has no caption and
    // gets its line from us.
    return (record.style & (WS_BORDER | WS_DLGFRAME) ? 1 : 0) + (record.exStyle & WS_EX_CLIENTEDGE ? 2 : 0)
        + (record.exStyle & WS_EX_STATICEDGE ? 1 : 0);
}

CRect WholeOf(const WindowRecord& record)
{
    auto whole = record.rect;
    whole.DeflateRect(record.frame);
    return { {}, whole.Size() };
}

// Measured like the client rectangle; empty when the bar is not shown.
CRect BarRect(const WindowRecord& record, int bar)
{
    auto border = BorderOf(record);
    auto inner = WholeOf(record);
    inner.DeflateRect(border, border);
    if (!(record.style & (bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL)))
        return {};
    // Each bar stops where the client area ends, which leaves the corner free. If bars were 16
    // thick, a child of 200 x 100 with a border of 1 and both bars would have its client area from
    // 1,1 to 183,83, this bar from 183,1 to 199,83 and the other from 1,83 to 183,99.
    if (bar == SB_VERT)
        return { record.client.right, inner.top, inner.right, record.client.bottom };
    return { inner.left, record.client.bottom, record.client.right, inner.bottom };
}

// The screen position of the point from which client and bars are measured: a client area at
// 103,203 on the screen and at 3,3 in the window gives 100,200.
CPoint CornerOnScreen(const WindowRecord& record)
{
    auto corner = record.ClientOnScreen().TopLeft();
    corner -= record.client.TopLeft();
    return corner;
}

void RedrawFrame(WindowRecord& record)
{
    if (record.IsShown())
        DrawWindowFrame(record);
}

void SetBarShown(WindowRecord& record, int bar, bool show)
{
    auto flag = bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
    // Without this, each change of a scroll range would lay the window out again.
    if (((record.style & flag) != 0) == show)
        return;
    record.style = show ? record.style | flag : record.style & ~flag;
    // Nothing moves, but SWP_FRAMECHANGED has the client area calculated anew. That sends
    // messages, so callers must expect the window to be gone.
    PlaceWindow(
        record, nullptr, record.rect, SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

}

// Takes the window's rectangle in `rect` and leaves the client area there.
void DefaultCalcSize(const WindowRecord& record, RECT& rect)
{
    CRect client = rect;
    auto border = BorderOf(record);
    client.DeflateRect(border, border);
    // A window too narrow for the bar keeps its whole width as client area; BarRect then comes out
    // empty, and the bar is neither drawn nor hit.
    if (record.style & WS_VSCROLL && client.Width() >= ScrollBarPart::Thickness)
        client.right -= ScrollBarPart::Thickness;
    if (record.style & WS_HSCROLL && client.Height() >= ScrollBarPart::Thickness)
        client.bottom -= ScrollBarPart::Thickness;
    rect = client;
}

LRESULT DefaultHitTest(WindowRecord& record, CPoint screen)
{
    auto point = screen;
    point -= CornerOnScreen(record);
    if (record.client.PtInRect(point))
        return HTCLIENT;
    if (BarRect(record, SB_VERT).PtInRect(point))
        return HTVSCROLL;
    if (BarRect(record, SB_HORZ).PtInRect(point))
        return HTHSCROLL;
    // What remains is the border and the corner between two bars.
    return WholeOf(record).PtInRect(point) ? HTBORDER : HTNOWHERE;
}

void DrawWindowFrame(WindowRecord& record)
{
    auto whole = WholeOf(record);
    if (record.client == whole)
        return;
    CWindowDC dc(CWnd::FromHandle(record.handle));
    if (auto border = BorderOf(record)) {
        auto edge = CXTPColorTable().Get(xtpColorEditBorder);
        dc.Draw3dRect(whole, edge, edge);
        auto inside = whole;
        // The outermost line is drawn already: a border of 3 gets two more inside it, in the
        // colour of a field.
        for (int i = 1; i < border; ++i) {
            inside.DeflateRect(1, 1);
            dc.Draw3dRect(inside, theme::Field, theme::Field);
        }
    }
    for (int bar : { SB_HORZ, SB_VERT }) {
        if (auto rect = BarRect(record, bar); !rect.IsRectEmpty())
            record.scroll[bar].Draw(dc, rect);
    }
    auto vertical = BarRect(record, SB_VERT);
    auto horizontal = BarRect(record, SB_HORZ);
    if (!vertical.IsRectEmpty() && !horizontal.IsRectEmpty()) {
        CRect corner { vertical.left, horizontal.top, vertical.right, horizontal.bottom };
        dc.FillSolidRect(corner, CXTPColorTable().Get(xtpColorSite));
    }
}

// Holds the mouse until it is released, while everything else goes on.
void PressScrollBar(WindowRecord& record, int bar, CPoint screen)
{
    // `record` and `part` die with the window, so after everything that may send a message this
    // handle is checked before they are used.
    auto window = record.handle;
    auto& part = record.scroll[bar];
    auto message = bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL;
    auto send = [=](int code, int position) { SendMessage(window, message, MAKEWPARAM(code, position)); };
    // Works out the corner at each call, as the window may move while the bar is held.
    auto point = [&](CPoint at) {
        at -= CornerOnScreen(record);
        return at;
    };
    SetCapture(window);
    SetTimer(window, RepeatTimer, ScrollBarPart::FirstRepeatMs);
    part.Press(BarRect(record, bar), point(screen), send);
    if (IsWindow(window))
        RedrawFrame(record);

    MSG next;
    // Ends when the bar is released, when another window takes the mouse, or when the window dies
    // in a handler.
    while (IsWindow(window) && GetCapture() == window && part.IsTracking() && GetMessage(&next)) {
        if (!IsWindow(window))
            return;
        if (next.hwnd == window && next.message == WM_MOUSEMOVE)
            part.Move(BarRect(record, bar), point(next.pt), send);
        else if (next.hwnd == window && next.message == WM_LBUTTONUP)
            part.Release(send);
        else if (next.hwnd == window && next.message == WM_TIMER && next.wParam == RepeatTimer) {
            // The same timer is set again with the shorter interval: the first repeat waits longer
            // than those that follow.
            SetTimer(window, RepeatTimer, ScrollBarPart::RepeatMs);
            POINT at;
            // The bar repeats for where the mouse is now.
            GetCursorPos(&at);
            part.Repeat(BarRect(record, bar), point(at), send);
        } else {
            // Timers, painting and other windows go on as usual. They didn't touch the bar, so the
            // redraw below is skipped.
            TranslateMessage(&next);
            DispatchMessage(&next);
            continue;
        }
        if (IsWindow(window))
            RedrawFrame(record);
    }
    if (!IsWindow(window))
        return;
    KillTimer(window, RepeatTimer);
    // The empty function keeps this from sending the window anything.
    part.Release([](int, int) { }); // when another window took the mouse
    // If another window holds the mouse by now, it must keep it.
    if (GetCapture() == window)
        ReleaseCapture();
    RedrawFrame(record);
}

// ---- CWnd: scroll bars ------------------------------------------------------------------------------------------

BOOL CWnd::SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw)
{
    // With SB_CTL the window is itself the scroll bar and answers by message.
    if (bar == SB_CTL)
        return static_cast<BOOL>(
            SendMessage(SBM_SETSCROLLINFO, static_cast<WPARAM>(redraw), reinterpret_cast<LPARAM>(info)));
    auto* record = GetRecord();
    if (!record)
        return 0;
    auto& part = record->scroll[bar == SB_VERT];
    auto position = part.SetInfo(*info);
    // Kept because this object, too, may be gone after SetBarShown.
    HWND window = m_hWnd;
    // A bar that has nothing to scroll goes, unless it is only to be disabled.
    if (info->fMask & SIF_DISABLENOSCROLL)
        part.Enable(part.IsNeeded());
    // Only a new range or page can show or hide the bar; a new position never does.
    if (info->fMask & (SIF_RANGE | SIF_PAGE) && !(info->fMask & SIF_DISABLENOSCROLL))
        SetBarShown(*record, bar, part.IsNeeded());
    if (redraw && IsWindow(window))
        RedrawFrame(*record);
    return position;
}

BOOL CWnd::GetScrollInfo(int bar, SCROLLINFO* info, UINT mask)
{
    info->fMask = mask;
    if (bar == SB_CTL)
        return static_cast<BOOL>(SendMessage(SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(info)));
    auto* record = GetRecord();
    if (record)
        record->scroll[bar == SB_VERT].GetInfo(*info);
    // Without a window the result is FALSE, and only the mask in `info` has been set.
    return record != nullptr;
}

int CWnd::SetScrollPos(int bar, int position, BOOL redraw)
{
    auto old = GetScrollPos(bar);
    SCROLLINFO info;
    info.fMask = SIF_POS;
    info.nPos = position;
    SetScrollInfo(bar, &info, redraw);
    return old;
}

int CWnd::GetScrollPos(int bar) const
{
    SCROLLINFO info;
    const_cast<CWnd*>(this)->GetScrollInfo(bar, &info, SIF_POS);
    return info.nPos;
}

void CWnd::SetScrollRange(int bar, int low, int high, BOOL redraw)
{
    SCROLLINFO info;
    info.fMask = SIF_RANGE;
    info.nMin = low;
    info.nMax = high;
    // Goes through SetScrollInfo, so a range with nothing to scroll hides the bar.
    SetScrollInfo(bar, &info, redraw);
}

void CWnd::GetScrollRange(int bar, int* low, int* high) const
{
    SCROLLINFO info;
    const_cast<CWnd*>(this)->GetScrollInfo(bar, &info, SIF_RANGE);
    *low = info.nMin;
    *high = info.nMax;
}

int CWnd::GetScrollLimit(int bar)
{
    SCROLLINFO info;
    GetScrollInfo(bar, &info, SIF_RANGE | SIF_PAGE);
    // The last position at which a page still fits: range 0 to 99 with a page of 10 gives 90, and
    // without a page 99. A page longer than the range gives the minimum.
    return std::max(info.nMin, info.nMax - std::max(static_cast<int>(info.nPage) - 1, 0));
}

void CWnd::ShowScrollBar(UINT bar, BOOL show)
{
    for (int one : { SB_HORZ, SB_VERT }) {
        // Asked for in each round, since showing the first bar may have destroyed the window.
        if (auto* record = GetRecord(); record && (static_cast<int>(bar) == one || bar == SB_BOTH))
            SetBarShown(*record, one, show);
    }
    if (bar == SB_CTL)
        ShowWindow(show ? SW_SHOW : SW_HIDE);
}

BOOL CWnd::EnableScrollBar(int bar, UINT arrows)
{
    if (bar == SB_CTL)
        return static_cast<BOOL>(SendMessage(SBM_ENABLE_ARROWS, arrows));
    auto* record = GetRecord();
    if (!record)
        return FALSE;
    for (int one : { SB_HORZ, SB_VERT }) {
        // Arrows aren't disabled singly: anything but ESB_DISABLE_BOTH enables the whole bar.
        if (bar == one || bar == SB_BOTH)
            record->scroll[one].Enable(arrows != ESB_DISABLE_BOTH);
    }
    RedrawFrame(*record);
    return TRUE;
}
