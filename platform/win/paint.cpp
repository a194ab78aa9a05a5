/*
 * Gives windows their pixels and lends out contexts that draw into them. GetSurface makes or
 * replaces a window's surface on demand; the contexts opened on it are noted in theContexts, which
 * keeps the surface alive until Close. Drawing reports back through onDrawn, MarkChanged collects
 * the rectangles in the window's record, and ShowPainted passes them to the displays, spaced by
 * FrameTime. BeginPaint and EndPaint must come in pairs; printing takes the same path with a
 * surface of its own. The lists are kept per thread.
 */
#include "platform/win/paint.h"

#include "platform/base/clock.h"
#include "platform/gdi/context.h"
#include "platform/gdi/recorder.h"
#include "platform/win/adapt.h"
#include "platform/win/dispatch.h"
#include "platform/win/painted.h"
#include "platform/win/scheme.h"

#include <cstring>

// Surfaces of windows and the contexts that draw into them.

IMPLEMENT_DYNAMIC(CClientDC, CDC)
IMPLEMENT_DYNAMIC(CWindowDC, CDC)
IMPLEMENT_DYNAMIC(CPaintDC, CDC)

namespace {

// The least distance between two frames, in the units of the time given to ShowPainted.
constexpr std::int64_t FrameTime = 16'000;

// An open context keeps its pixels, whatever happens to the window meanwhile.
struct OpenContext {
    HDC dc;
    // A share in the pixels: when GetSurface replaces the window's surface, this one lives on
    // until the context is closed. Null when there is nothing to draw on.
    std::shared_ptr<Surface> surface;
    HWND window = nullptr;
};
// In the order of opening, the innermost last; GetPaintedWindow and PaintingFor rely on that.
thread_local std::vector<OpenContext> theContexts;

// Windows with something to show in the next frame. Handles and not records, because a window may
// be gone by then.
thread_local std::vector<HWND> theChangedWindows;
thread_local std::int64_t theLastFrame = 0;

void MarkChanged(WindowRecord& record, const CRect& surfaceRect)
{
    // While printing, drawing goes to the print surface and the screen has nothing new.
    if (record.printSurface)
        return;
    // Asked before the rectangle is added: the window is listed when its set stops being empty,
    // not for each drawing.
    if (record.changed.IsEmpty())
        theChangedWindows.push_back(record.handle);
    record.changed.Add(surfaceRect);
}

// Contexts report in client coordinates, and the client area may begin further in on the surface:
// with the client at (0, 20), a point (5, 5) is marked at (5, 25).
void OnDrawn(HWND window, const CRect& clientRect)
{
    if (auto* record = FindRecord(window))
        MarkChanged(*record, clientRect + record->client.TopLeft());
}

// The surface covers the window without its frame: 400 by 300 with a frame of 8, 30, 8, 8 leaves
// 384 by 262.
CSize SurfaceSize(const WindowRecord& record)
{
    return { record.rect.Width() - record.frame.left - record.frame.right,
        record.rect.Height() - record.frame.top - record.frame.bottom };
}

// The old picture stays until the new one is painted over it.
void CopyPixels(const Surface& from, Surface& to)
{
    // Only the part common to both is copied; what a larger surface has beyond it keeps its ground
    // color. Both must have the same scale, which the caller checks.
    auto height = std::min(from.DeviceHeight(), to.DeviceHeight());
    auto bytes = static_cast<std::size_t>(std::min(from.DeviceWidth(), to.DeviceWidth())) * sizeof(std::uint32_t);
    for (int y = 0; y < height; ++y)
        std::memcpy(to.Row(y), from.Row(y), bytes);
}

int GetScale(WindowRecord& record)
{
    auto* display = FindDisplay();
    auto* top = GetTopLevel(record)->display.get();
    // A child window takes the scale of its top-level window's display; without a display it is 1.
    return display && top ? display->GetScale(top) : 1;
}

COLORREF GetGroundOf(const WindowRecord& record)
{
    // Makes GetPaintedWindow name this window while the color is chosen, even if another one is
    // being painted.
    PaintingFor painted(record.handle);
    // No white flash before a frame or a pane is drawn.
    bool isInDarkFrame = theme::HasDarkScheme(record.handle) && (!record.parent || !theme::FollowsFrame(record.handle));
    return isInDarkFrame ? GetSchemeColor(ColorScheme::Dark, xtpColorSite) : theme::Adapt(theme::Face);
}

// Null for a window that nobody sees.
std::shared_ptr<Surface> GetSurface(WindowRecord& record)
{
    // Comes before the checks below, so that a window can be printed while it is hidden.
    if (record.printSurface)
        return record.printSurface;
    auto size = SurfaceSize(record);
    // A window covered by its children still needs pixels if its client area is smaller than the
    // surface, because the rest is its own to draw.
    if (size.cx <= 0 || size.cy <= 0 || !record.IsOnScreen()
        || (IsCoveredByChildren(record) && record.ClientRect().Size() == size))
        return nullptr;
    auto scale = GetScale(record);
    auto& surface = record.surface;
    if (surface && surface->Width() == size.cx && surface->Height() == size.cy && surface->Scale() == scale)
        return surface;
    auto fresh = std::make_shared<Surface>(size.cx, size.cy, scale, true, ToPixel(GetGroundOf(record)));
    // At another scale the old pixels would have the wrong size, so the new surface then starts
    // with the plain ground.
    if (surface && surface->Scale() == scale)
        CopyPixels(*surface, *fresh);
    // The display gets a bare pointer. It must learn of the new surface before the assignment
    // below may free the old one.
    if (record.display)
        record.display->SetSurface(fresh.get());
    return surface = fresh;
}

// Without a surface the context is opened all the same, so callers need no special case; there are
// no pixels to draw on and no changes to report.
HDC OpenOn(
    const std::shared_ptr<Surface>& surface, const WindowRecord& record, CPoint origin, const std::vector<CRect>& clip)
{
    DeviceContextOptions options;
    options.window = record.handle;
    if (surface) {
        options.surface = surface.get();
        options.origin = origin;
        options.clip = clip;
        options.onDrawn = &OnDrawn;
    }
    auto dc = CreateDeviceContext(options);
    theContexts.push_back({ dc, surface, record.handle });
    return dc;
}

void Close(HDC dc)
{
    auto found = std::find_if(theContexts.begin(), theContexts.end(), [&](auto& open) { return open.dc == dc; });
    // A context that is not listed, for example one closed already, is left alone.
    if (found == theContexts.end())
        return;
    auto surface = std::move(found->surface); // the context still looks at it
    theContexts.erase(found);
    ReleaseDeviceContext(dc);
}

}

// ---- Contexts ---------------------------------------------------------------------------------------------------

HWND GetPaintedWindow()
{
    auto& contexts = theContexts;
    // Searches from the innermost outwards and passes over contexts that belong to no window.
    auto last = std::find_if(contexts.rbegin(), contexts.rend(), [](auto& open) { return open.window; });
    return last == contexts.rend() ? nullptr : last->window;
}

PaintingFor::PaintingFor(HWND window)
{
    // An entry without context or pixels, there just to name the window.
    theContexts.push_back({ nullptr, nullptr, window });
}

PaintingFor::~PaintingFor()
{
    // Takes away the last entry, whichever it is, so contexts opened during the object's life must
    // be closed before it ends.
    theContexts.pop_back();
}

void RepaintAllWindows()
{
    for (auto* top : GetTopLevels()) {
        // BeginPaint sends WM_NCPAINT only with this flag set; invalidating the client area would
        // not be enough for the frame.
        top->isFramePending = true;
        InvalidateWindow(*top, nullptr, true, true);
    }
}

bool IsOnScreen(HWND window)
{
    auto* record = FindRecord(window);
    return record && record->IsOnScreen();
}

HDC GetDC(HWND window)
{
    auto* record = FindRecord(window);
    if (!record) {
        // Without a window there is a context with no pixels, good for measuring.
        auto dc = CreateDeviceContext({});
        theContexts.push_back({ dc, nullptr });
        return dc;
    }
    return OpenOn(GetSurface(*record), *record, record->client.TopLeft(), { record->ClientRect() });
}

HDC GetWindowDC(HWND window)
{
    auto* record = FindRecord(window);
    if (!record)
        return GetDC(nullptr);
    DeviceContextOptions options;
    auto surface = GetSurface(*record);
    options.window = window;
    if (surface) {
        options.surface = surface.get();
        // The origin stays at the corner of the surface and the clip spans all of it, so parts
        // outside the client area can be drawn.
        options.clip = { CRect({}, SurfaceSize(*record)) };
        // The rectangle is in surface coordinates already; OnDrawn would shift it by the client's
        // position once more.
        options.onDrawn = [](HWND drawn, const CRect& rect) {
            if (auto* drawnRecord = FindRecord(drawn))
                MarkChanged(*drawnRecord, rect);
        };
    }
    auto dc = CreateDeviceContext(options);
    theContexts.push_back({ dc, surface, window });
    return dc;
}

int ReleaseDC(HWND, HDC dc)
{
    Close(dc);
    return 1;
}

HDC BeginPaint(HWND window, PAINTSTRUCT* paint)
{
    *paint = {};
    auto* record = FindRecord(window);
    if (!record)
        return paint->hdc = GetDC(nullptr);
    // Cleared before the messages below, so that a window invalidated while it paints is not
    // forgotten.
    SetPaintPending(window, false);
    if (std::exchange(record->isFramePending, false))
        SendMessage(window, WM_NCPAINT, 1);
    // Taken out before painting starts: what becomes invalid from here on belongs to the next
    // WM_PAINT.
    auto update = std::exchange(record->update, {});
    update.Clip(record->ClientRect());
    paint->rcPaint = update.Bounds();
    // The clip is the exact set of rectangles, while rcPaint is just their bounds and may be
    // larger.
    paint->hdc = OpenOn(GetSurface(*record), *record, record->client.TopLeft(), update.Rects());
    // The flag is cleared even when nothing is to be painted. fErase becomes TRUE when the handler
    // answers 0, which leaves the background to the painter.
    if (std::exchange(record->isErasePending, false) && !update.IsEmpty())
        paint->fErase = !SendMessage(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(paint->hdc));
    return paint->hdc;
}

void EndPaint(HWND window, const PAINTSTRUCT* paint)
{
    Close(paint->hdc);
    auto* record = FindRecord(window);
    if (!record)
        return;
    // Children that copied the parent's picture by DrawParentBackground now show an old one, so
    // those touching the painted part are painted again.
    for (auto* child : record->children) {
        CRect common;
        if (child->showsParent && common.IntersectRect(child->rect, paint->rcPaint))
            InvalidateWindow(*child, nullptr, true, false);
    }
}

CClientDC::CClientDC(CWnd* window)
{
    Attach(GetDC(window ? window->GetSafeHwnd() : nullptr));
}

CClientDC::~CClientDC()
{
    // The window is read from the context itself; after an earlier Detach there is nothing to
    // release.
    if (HDC dc = Detach())
        ReleaseDC(dc->options.window, dc);
}

CWindowDC::CWindowDC(CWnd* window)
{
    Attach(GetWindowDC(window ? window->GetSafeHwnd() : nullptr));
}

CWindowDC::~CWindowDC()
{
    if (HDC dc = Detach())
        ReleaseDC(dc->options.window, dc);
}

// Here the window must not be null, unlike for the other two contexts.
CPaintDC::CPaintDC(CWnd* window)
{
    Attach(BeginPaint(window->GetSafeHwnd(), &m_ps));
    m_window = window->GetSafeHwnd();
}

CPaintDC::~CPaintDC()
{
    // Detached first, because EndPaint closes the handle and the base class must not do so again.
    Detach();
    EndPaint(m_window, &m_ps);
}

CDC* CWnd::GetDC()
{
    return CDC::FromHandle(::GetDC(m_hWnd));
}

int CWnd::ReleaseDC(CDC* dc)
{
    return dc ? ::ReleaseDC(m_hWnd, dc->GetSafeHdc()) : 0;
}

void CWnd::InvalidateRgn(CRgn* region, BOOL erase)
{
    // A null region means the whole client area, while an empty region invalidates nothing.
    if (!region)
        return Invalidate(erase);
    for (auto& rect : region->GetRects())
        InvalidateRect(&rect, erase);
}

void DrawParentBackground(HWND control, CDC& dc)
{
    auto* record = FindRecord(control);
    if (!record || !record->parent)
        return;
    // Remembered for EndPaint of the parent, which then repaints this control too.
    record->showsParent = true;
    auto& parent = *record->parent;
    auto surface = GetSurface(parent);
    CRect area = record->ClientRect();
    if (!surface) {
        dc.FillSolidRect(&area, GetSysColor(COLOR_BTNFACE));
        return;
    }
    // Where the control's client area lies on the parent's surface. Parent client at (0, 20),
    // control at (10, 30), its client at (2, 2) make (12, 52); drawing the picture at (-12, -52)
    // brings that pixel to the control's corner.
    CPoint at = parent.client.TopLeft() + record->rect.TopLeft() + record->client.TopLeft();
    dc.DrawSurface(-at.x, -at.y, *surface);
}

// ---- What windows without handlers do ---------------------------------------------------------------------------

LRESULT DefaultPaint(WindowRecord& record)
{
    // Opening and closing is enough: it takes the update region and sends the frame and background
    // messages.
    PAINTSTRUCT paint;
    auto handle = record.handle;
    BeginPaint(handle, &paint);
    EndPaint(handle, &paint);
    return 0;
}

LRESULT DefaultEraseBackground(WindowRecord& record, HDC dc)
{
    auto brush = record.windowClass->properties.hbrBackground;
    auto* context = CDC::FromHandle(dc);
    // FALSE makes BeginPaint set fErase.
    if (!brush || !context)
        return FALSE;
    CRect clip;
    context->GetClipBox(&clip);
    if (auto* data = static_cast<BrushData*>(brush); data->fill == BrushData::Fill::Solid) {
        context->FillSolidRect(&clip, theme::AdaptGround(data->color));
        return TRUE;
    }
    // The brush belongs to the window class. It is borrowed and detached again, so that the
    // destructor does not delete it.
    CBrush background;
    background.Attach(brush);
    context->FillRect(&clip, &background);
    background.Detach();
    return TRUE;
}

// Paints the window into pixels of its own, at the target's resolution, and copies them.
LRESULT DefaultPrint(WindowRecord& record, HDC dc, LPARAM flags)
{
    auto* target = CDC::FromHandle(dc);
    auto size = SurfaceSize(record);
    if (!target || size.cx <= 0 || size.cy <= 0 || (flags & PRF_CHECKVISIBLE && !record.IsShown()))
        return 0;
    // Measures how many pixels 1000 units take, rounded to a whole scale from 1 to 16: 2500 gives
    // 3, and 300 gives 0, raised to 1.
    POINT probe[2] = { {}, { 1000, 0 } };
    target->LPtoDP(probe, 2);
    auto scale = std::clamp((probe[1].x - probe[0].x + 500) / 1000, 1, 16);

    auto handle = record.handle;
    auto pixels = std::make_shared<Surface>(size.cx, size.cy, scale);
    // From here on GetSurface hands out the print pixels. What waited for the screen is put aside,
    // so that printing does not use it up.
    auto shown = std::exchange(record.printSurface, pixels);
    auto waiting = std::exchange(record.update, {});
    auto wasErasePending = std::exchange(record.isErasePending, true);
    record.update.Add(record.ClientRect());
    record.isFramePending = true;
    SendMessage(handle, WM_PAINT);
    // The handler may have destroyed the window, and then the record must not be touched any more.
    if (!IsWindow(handle))
        return 0;
    record.printSurface = shown;
    record.update = waiting;
    record.isErasePending = wasErasePending;
    // BeginPaint cleared the pending mark during printing; without this, the repaint that waited
    // would not come.
    if (!waiting.IsEmpty())
        SetPaintPending(handle, true);
    target->DrawSurface(0, 0, *pixels);

    if (!(flags & PRF_CHILDREN))
        return 0;
    // Handles are collected first, since a handler may destroy windows. The order is reversed, so
    // the first child of the list is drawn last, over the others.
    std::vector<HWND> children;
    for (auto child = record.children.rbegin(); child != record.children.rend(); ++child)
        children.push_back((*child)->handle);
    for (auto child : children) {
        auto* childRecord = FindRecord(child);
        if (!childRecord || !(childRecord->style & WS_VISIBLE))
            continue;
        auto at = childRecord->rect.TopLeft() + record.client.TopLeft();
        auto origin = target->GetWindowOrg();
        // Moving the origin by the child's position lets it print from (0, 0): with an origin of
        // (0, 0) and a child at (10, 20) it becomes (-10, -20). It is put back after each child.
        target->SetWindowOrg(origin.x - at.x, origin.y - at.y);
        SendMessage(child, WM_PRINT, reinterpret_cast<WPARAM>(dc), flags);
        target->SetWindowOrg(origin.x, origin.y);
    }
    return 0;
}

void CWnd::Print(CDC* dc, DWORD flags)
{
    SendMessage(WM_PRINT, reinterpret_cast<WPARAM>(dc->GetSafeHdc()), flags);
}

// ---- Scrolling pixels -------------------------------------------------------------------------------------------

void CWnd::ScrollWindow(int dx, int dy, const RECT* rect, const RECT* clip)
{
    auto* record = GetRecord();
    if (!record || (!dx && !dy))
        return;
    CRect area = record->ClientRect();
    if (rect)
        area = area & *rect;
    if (clip)
        area = area & *clip;
    auto surface = GetSurface(*record);
    // Where the pixels that stay in sight end up: for rows 0 to 100 and dy of -10 that is 0 to 90,
    // fetched from 10 to 100.
    auto kept = (area + POINT { dx, dy }) & area;
    if (surface && !kept.IsRectEmpty()) {
        auto scale = surface->Scale();
        auto corner = record->client.TopLeft();
        auto to = kept + corner;
        auto from = to - POINT { dx, dy };
        auto bytes = static_cast<std::size_t>(kept.Width() * scale) * sizeof(std::uint32_t);
        auto rows = kept.Height() * scale;
        for (int i = 0; i < rows; ++i) {
            // Moving down, the rows are copied from the bottom up, or a row would be overwritten
            // before it is read. Overlap within a row is left to memmove.
            int row = dy > 0 ? rows - 1 - i : i;
            std::memmove(surface->Row(to.top * scale + row) + to.left * scale,
                surface->Row(from.top * scale + row) + from.left * scale, bytes);
        }
        MarkChanged(*record, to);
    }
    ScrollDrawnTexts(record->handle, area, { dx, dy });
    // What waited for painting moves along, and what came into sight joins it.
    auto moved = record->update;
    // Clipped before the move, so that nothing from outside the area comes in, and after it, so
    // that nothing leaves it.
    moved.Clip(area);
    moved.Offset(dx, dy);
    moved.Clip(area);
    for (auto& part : moved.Rects())
        InvalidateWindow(*record, &part, true, false);
    // The strip that the move laid bare; in the example above, rows 90 to 100. Without a surface
    // it still has to be painted.
    RectSet uncovered;
    uncovered.Add(area);
    uncovered.Subtract(kept);
    for (auto& part : uncovered.Rects())
        InvalidateWindow(*record, &part, true, false);

    // Children move along only when the caller named no rectangle.
    if (rect)
        return;
    std::vector<HWND> children;
    for (auto* child : record->children)
        children.push_back(child->handle);
    for (auto child : children) {
        if (auto* childRecord = FindRecord(child))
            PlaceWindow(*childRecord, nullptr, childRecord->rect + POINT { dx, dy },
                SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOREDRAW);
    }
}

// ---- To the screen ----------------------------------------------------------------------------------------------

void DropSurfaces(WindowRecord& record)
{
    // The display must let go of the surface before it may be freed in the next step.
    if (record.surface && record.display)
        record.display->SetSurface(nullptr);
    record.surface.reset();
    record.update.Clear();
    record.changed.Clear();
    SetPaintPending(record.handle, false);
    for (auto* child : record.children)
        DropSurfaces(*child);
}

std::int64_t ShowPainted(std::int64_t now)
{
    EmptyGraveyard();
    ShowCursorNow();
    if (theChangedWindows.empty())
        return -1;
    // Too early for a frame: tells how long to wait. With the last one at 100000 and now at 105000
    // that is 11000; the changes stay listed. -1 means that nothing waits.
    if (now >= theLastFrame && now - theLastFrame < FrameTime) // a clock that was held falls back when it is released
        return theLastFrame + FrameTime - now;
    theLastFrame = now;
    // The list is emptied first, so windows that change from now on are listed for the next frame.
    for (auto window : std::exchange(theChangedWindows, {})) {
        auto* record = FindRecord(window);
        if (!record)
            continue;
        // A window can be listed twice, if DropSurfaces emptied its set in between; the second
        // time there is nothing left to mark.
        auto changed = std::exchange(record->changed, {});
        if (!record->display || !record->surface)
            continue;
        for (auto& rect : changed.Rects())
            record->display->MarkChanged(rect);
    }
    return -1;
}
