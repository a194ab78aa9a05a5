/*
 * Helps with painting and placing: buffers that copy themselves to their target on destruction,
 * pens and brushes selected for a scope, the work area of the best matching monitor, and color
 * mixing. The scoped classes rely on destruction order, as each must deselect its own GDI object
 * before that object is freed.
 */
#include "platform/toolkit/core/DrawHelpers.h"

#include "platform/backend/display.h"
#include "platform/win/dispatch.h"

#include <cmath>

CXTMemDC::CXTMemDC(CDC* target, const CRect& rect, COLORREF background)
    : m_target(target)
    , m_rect(rect)
{
    // Returning here leaves m_oldBitmap null, which tells the destructor that there is nothing to
    // copy or restore.
    if (!target || !target->GetSafeHdc() || rect.IsRectEmpty())
        return;
    CreateCompatibleDC(target);
    m_bitmap.CreateCompatibleBitmap(target, rect.Width(), rect.Height());
    m_oldBitmap = SelectObject(&m_bitmap);
    // Lets callers draw in the target's coordinates: with rect.left at 100, x = 100 lands in the
    // bitmap's first column.
    SetViewportOrg(-rect.left, -rect.top);
    if (background != CLR_NONE)
        FillSolidRect(rect, background);
}

CXTMemDC::~CXTMemDC()
{
    if (!m_oldBitmap)
        return;
    // The source corner is m_rect's too, because the shifted origin also applies when reading.
    if (!m_isDiscarded && m_target->GetSafeHdc())
        m_target->BitBlt(
            m_rect.left, m_rect.top, m_rect.Width(), m_rect.Height(), this, m_rect.left, m_rect.top, SRCCOPY);
    // m_bitmap is destroyed right after this body and must not be selected any more by then.
    SelectObject(m_oldBitmap);
}

CXTPBufferDC::CXTPBufferDC(CDC* target, const CRect& rect)
    : CXTMemDC(target, rect)
{
    if (GetSafeHdc())
        BitBlt(rect.left, rect.top, rect.Width(), rect.Height(), target, rect.left, rect.top, SRCCOPY);
}

void CXTPPenDC::SetColor(COLORREF color)
{
    if (!HasContext())
        return;
    auto pen = std::make_unique<CPen>(PS_SOLID, 1, color);
    auto before = m_dc->SelectObject(pen->GetSafeHandle());
    // Only the first call keeps what it replaced; later ones would get this object's own previous
    // pen.
    if (!m_old)
        m_old = before;
    // Frees the previous pen, which is possible only now that the new one has taken its place in
    // the DC.
    m_pen = std::move(pen);
}

CXTPPenDC::~CXTPPenDC()
{
    if (m_old && HasContext())
        m_dc->SelectObject(m_old);
}

// Follows the same order as the pen: select the new brush, remember the first old one, then free
// the previous.
void CXTPBrushDC::SetColor(COLORREF color)
{
    if (!HasContext())
        return;
    auto brush = std::make_unique<CBrush>(color);
    auto before = m_dc->SelectObject(brush->GetSafeHandle());
    if (!m_old)
        m_old = before;
    m_brush = std::move(brush);
}

CXTPBrushDC::~CXTPBrushDC()
{
    if (m_old && HasContext())
        m_dc->SelectObject(m_old);
}

void CXTPDrawHelpers::GradientFill(CDC* dc, const CRect& rect, COLORREF from, COLORREF to, BOOL isHorizontal)
{
    if (dc && !rect.IsRectEmpty())
        dc->GradientFill(rect, from, to, !isHorizontal);
}

CRect CXTPDrawHelpers::GetWorkArea(CPoint point)
{
    // A size of one pixel gives the point an area, so it can overlap a monitor.
    return GetWorkArea(CRect(point, CSize(1, 1)));
}

CRect CXTPDrawHelpers::GetWorkArea(const CRect& rect)
{
    auto* display = FindDisplay();
    CRect nearest { 0, 0, 1024, 768 };
    std::int64_t best = -1;
    auto middle = rect.CenterPoint();
    for (auto& monitor : display ? display->GetMonitors() : std::vector<Display::Monitor>()) {
        auto common = monitor.bounds & rect;
        // Without any common part the nearest monitor wins.
        auto away = [](int at, int from, int to) {
            return static_cast<std::int64_t>(at < from ? from - at : at > to ? at - to : 0);
        };
        auto distance = away(middle.x, monitor.bounds.left, monitor.bounds.right)
            + away(middle.y, monitor.bounds.top, monitor.bounds.bottom);
        // Any overlap scores above 1,000,000 and so beats every monitor without one, which scores
        // 1,000,000 less its distance from the middle. Overlaps of 120 x 300 and 280 x 300 score
        // 1,036,000 and 1,084,000, so the second wins. On a tie the first monitor stays.
        std::int64_t share = common.IsRectEmpty()
            ? std::max<std::int64_t>(0, 1'000'000 - distance)
            : 1'000'000 + static_cast<std::int64_t>(common.Width()) * common.Height();
        if (share > best) {
            best = share;
            nearest = monitor.workArea;
        }
    }
    return nearest;
}

CRect CXTPDrawHelpers::GetWorkArea(const CWnd* window)
{
    return GetWorkArea(static_cast<const CRect&>(CXTPWindowRect(window)));
}

CPoint CXTPDrawHelpers::MoveIntoView(const CRect& place)
{
    // The outer max favors the top left corner when the place is larger than the area. In an area
    // from 0 to 1920, a width of 400 at 1800 moves to 1520, and a width of 2500 starts at 0.
    auto area = GetWorkArea(place);
    return { std::max(area.left, std::min(place.left, area.right - place.Width())),
        std::max(area.top, std::min(place.top, area.bottom - place.Height())) };
}

COLORREF CXTPDrawHelpers::BlendColors(COLORREF first, COLORREF second, double share)
{
    // A share of 0.25 mixes 200 and 100 to 125.
    auto mix = [share](int a, int b) { return static_cast<int>(std::lround(a * share + b * (1 - share))); };
    return RGB(mix(GetRValue(first), GetRValue(second)), mix(GetGValue(first), GetGValue(second)),
        mix(GetBValue(first), GetBValue(second)));
}
