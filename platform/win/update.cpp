/*
 * Collects the stale areas of each window and turns them into WM_PAINT. Invalidating adds client
 * rectangles to the record's `update` set and marks the window as pending; validating takes them
 * out again and drops the mark once neither area nor frame is left. UpdateNow sends the message at
 * once, parents before children. The set's rectangles never overlap, because Add cuts the newcomer
 * out of the known ones before storing it.
 */
#include "platform/win/dispatch.h"

// Which parts of windows wait for painting.

namespace {

constexpr std::size_t MaximumRects = 32;

// Splits each rectangle that the hole touches into full-width strips above and below it and two
// pieces beside it. Cutting (2, 3, 5, 6) out of (0, 0, 10, 10) leaves (0, 0, 10, 3), (0, 3, 2, 6),
// (5, 3, 10, 6) and (0, 6, 10, 10). A rectangle wholly inside the hole leaves only empty parts and
// vanishes.
void CutOut(std::vector<CRect>& rects, const CRect& hole)
{
    std::vector<CRect> rest;
    for (auto& rect : rects) {
        auto common = rect & hole;
        if (common.IsRectEmpty()) {
            rest.push_back(rect);
            continue;
        }
        CRect parts[] = {
            { rect.left, rect.top, rect.right, common.top },
            { rect.left, common.top, common.left, common.bottom },
            { common.right, common.top, rect.right, common.bottom },
            { rect.left, common.bottom, rect.right, rect.bottom },
        };
        std::copy_if(std::begin(parts), std::end(parts), std::back_inserter(rest),
            [](auto& part) { return !part.IsRectEmpty(); });
    }
    rects = std::move(rest);
}

}

void RectSet::Add(const CRect& rect)
{
    if (rect.IsRectEmpty())
        return;
    // Cells of a list change again and again, and seldom overlap others.
    bool overlaps = false;
    for (auto& known : m_rects) {
        auto common = known & rect;
        if (common == rect)
            return;
        overlaps |= !common.IsRectEmpty();
    }
    if (overlaps)
        CutOut(m_rects, rect);
    m_rects.push_back(rect);
    // Past the limit the set falls back to one bounding rectangle, so it may then cover more than
    // was ever added, but not less.
    if (m_rects.size() > MaximumRects)
        m_rects = { Bounds() };
}

void RectSet::Subtract(const CRect& rect)
{
    CutOut(m_rects, rect);
}

void RectSet::Offset(int dx, int dy)
{
    for (auto& rect : m_rects)
        rect.OffsetRect(dx, dy);
}

void RectSet::Clip(const CRect& to)
{
    for (auto& rect : m_rects)
        rect = rect & to;
    std::erase_if(m_rects, [](auto& rect) { return rect.IsRectEmpty(); });
}

CRect RectSet::Bounds() const
{
    CRect bounds;
    for (auto& rect : m_rects)
        bounds = bounds | rect;
    return bounds;
}

bool IsCoveredByChildren(const WindowRecord& record)
{
    // One visible child must cover the whole client area alone; several that do so together don't
    // count.
    for (auto* child : record.children) {
        if (child->style & WS_VISIBLE && (child->rect & record.ClientRect()) == record.ClientRect())
            return true;
    }
    return false;
}

namespace {

void UpdateNow(WindowRecord& record, bool withChildren)
{
    // The handle is kept apart because a WM_PAINT handler may destroy the window, after which the
    // record must not be touched.
    auto handle = record.handle;
    if (!record.IsOnScreen())
        return;
    if (!record.update.IsEmpty() || record.isFramePending) {
        SetPaintPending(handle, false);
        SendMessage(handle, WM_PAINT);
        if (!IsWindow(handle))
            return;
        // A handler that made no paint DC has painted all the same.
        record.update.Clear();
    }
    if (!withChildren)
        return;
    // Handles, not records, are remembered: painting one child may destroy another, which
    // FindRecord then no longer finds.
    std::vector<HWND> children;
    for (auto* child : record.children)
        children.push_back(child->handle);
    for (auto child : children) {
        if (auto* childRecord = FindRecord(child))
            UpdateNow(*childRecord, true);
    }
}

}

void InvalidateWindow(WindowRecord& record, const CRect* rect, bool erase, bool withChildren)
{
    if (!record.isRedrawOn || !record.IsOnScreen())
        return;
    auto client = record.ClientRect();
    auto area = rect ? *rect & client : client;
    if (withChildren) {
        for (auto* child : record.children) {
            if (!(child->style & WS_VISIBLE))
                continue;
            if (!rect) {
                // Set before the call, so that the child is marked for painting even where its own
                // client area is empty or covered.
                child->isFramePending = true;
                InvalidateWindow(*child, nullptr, erase, true);
                continue;
            }
            // Moves the common part into the child's client coordinates. With the child at (20,
            // 10) and its client area 2 further in both ways, the point (30, 20) becomes (8, 8).
            auto part = (area & child->rect) - (child->rect.TopLeft() + child->client.TopLeft());
            if (!part.IsRectEmpty())
                InvalidateWindow(*child, &part, erase, true);
        }
    }
    // A pending frame needs WM_PAINT even without any client area; Add then ignores the empty
    // rectangle.
    if ((area.IsRectEmpty() || IsCoveredByChildren(record)) && !record.isFramePending)
        return;
    record.update.Add(area);
    record.isErasePending |= erase;
    SetPaintPending(record.handle, true);
}

BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase)
{
    auto* record = FindRecord(window);
    if (!record)
        return FALSE;
    CRect area;
    if (rect)
        area = *rect;
    InvalidateWindow(*record, rect ? &area : nullptr, erase, false);
    return TRUE;
}

BOOL UpdateWindow(HWND window)
{
    auto* record = FindRecord(window);
    if (record)
        UpdateNow(*record, false);
    return record != nullptr;
}

void CWnd::Invalidate(BOOL erase)
{
    ::InvalidateRect(m_hWnd, nullptr, erase);
}
void CWnd::InvalidateRect(const RECT* rect, BOOL erase)
{
    ::InvalidateRect(m_hWnd, rect, erase);
}
void CWnd::UpdateWindow()
{
    ::UpdateWindow(m_hWnd);
}

void CWnd::ValidateRect(const RECT* rect)
{
    auto* record = GetRecord();
    if (!record)
        return;
    if (rect)
        record->update.Subtract(*rect);
    else
        record->update.Clear();
    if (record->update.IsEmpty() && !record->isFramePending) {
        record->isErasePending = false;
        SetPaintPending(m_hWnd, false);
    }
}

// The result is the bounding box of all pieces, so it can include parts that are valid. A null
// `rect` merely asks whether anything waits.
BOOL CWnd::GetUpdateRect(RECT* rect, BOOL)
{
    auto* record = GetRecord();
    auto bounds = record ? record->update.Bounds() : CRect();
    if (rect)
        *rect = bounds;
    return !bounds.IsRectEmpty();
}

BOOL CWnd::RedrawWindow(const RECT* rect, CRgn* region, UINT flags)
{
    auto* record = GetRecord();
    if (!record)
        return FALSE;
    bool withChildren = flags & RDW_ALLCHILDREN;
    if (flags & RDW_INVALIDATE) {
        record->isFramePending |= (flags & RDW_FRAME) != 0;
        CRect area;
        if (rect)
            area = *rect;
        if (region && !rect)
            InvalidateRgn(region, (flags & RDW_ERASE) != 0);
        else
            InvalidateWindow(*record, rect ? &area : nullptr, flags & RDW_ERASE, withChildren);
    } else if (flags & RDW_VALIDATE)
        ValidateRect(rect);
    // Invalidating reaches children only with RDW_ALLCHILDREN, while painting at once reaches them
    // unless RDW_NOCHILDREN is set.
    if (flags & (RDW_UPDATENOW | RDW_ERASENOW))
        UpdateNow(*record, !(flags & RDW_NOCHILDREN));
    return TRUE;
}

void CWnd::SetRedraw(BOOL on)
{
    SendMessage(WM_SETREDRAW, static_cast<WPARAM>(on));
}
