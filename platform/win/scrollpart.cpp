/*
 * Turns range, page and position into the geometry of a scroll bar, and mouse input back into
 * scroll codes. Layout, hit test and drawing all derive from GetArrow and GetThumb, so they agree
 * on where each part lies. Press picks the part, Move drags the thumb, Repeat steps the arrows and
 * pages, and Release ends the tracking. A drag changes only the track position; the position
 * itself changes when the owner calls SetInfo.
 */
#include "platform/win/scrollpart.h"

#include "platform/win/theme.h"

#include <algorithm>

int ScrollBarPart::SetInfo(const SCROLLINFO& info)
{
    // The order matters: the page is limited by the new range, and the position by both. The last
    // clamp runs whatever the mask says, so a smaller range alone can move the position. With 0 to
    // 99 and a page of 10, a position of 95 becomes 90.
    if (info.fMask & SIF_RANGE) {
        m_minimum = info.nMin;
        m_maximum = std::max(info.nMin, info.nMax);
    }
    if (info.fMask & SIF_PAGE)
        m_page = static_cast<int>(
            std::min<std::int64_t>(info.nPage, static_cast<std::int64_t>(m_maximum) - m_minimum + 1));
    if (info.fMask & SIF_POS)
        m_position = info.nPos;
    m_position = std::clamp(m_position, m_minimum, GetMaximumPosition());
    return m_position;
}

void ScrollBarPart::GetInfo(SCROLLINFO& info) const
{
    if (info.fMask & SIF_RANGE) {
        info.nMin = m_minimum;
        info.nMax = m_maximum;
    }
    if (info.fMask & SIF_PAGE)
        info.nPage = static_cast<UINT>(m_page);
    if (info.fMask & SIF_POS)
        info.nPos = m_position;
    if (info.fMask & SIF_TRACKPOS)
        info.nTrackPos = m_pressed == Part::Thumb ? m_trackPosition : m_position;
}

int ScrollBarPart::GetMaximumPosition() const
{
    // A page of 0 counts like a page of 1: both let the position reach the maximum.
    return std::max(m_minimum, m_maximum - std::max(m_page - 1, 0));
}

int ScrollBarPart::GetArrow(const CRect& bar) const
{
    int length = m_isVertical ? bar.Height() : bar.Width();
    // On a short bar the arrows share the length: 20 pixels give two arrows of 10 and no room for
    // a thumb.
    return std::min(Thickness, length / 2);
}

int ScrollBarPart::GetRoom(const CRect& bar) const
{
    return (m_isVertical ? bar.Height() : bar.Width()) - 2 * GetArrow(bar);
}

CRect ScrollBarPart::GetThumb(const CRect& bar) const
{
    constexpr int Shortest = 10;
    int room = GetRoom(bar);
    if (!IsEnabled() || room < Shortest)
        return {};
    // Counted in 64 bits, since a range over all of int would overflow. Example: a bar 134 tall
    // has arrows of 17 and a room of 100. With 0 to 9 and a page of 2 the thumb is 100 * 2 / 10 =
    // 20 long. Position 4 of 8 puts it at 80 * 4 / 8 = 40, plus 17 for the arrow.
    auto range = static_cast<std::int64_t>(m_maximum) - m_minimum + 1;
    int length = m_page
        ? static_cast<int>(std::max<std::int64_t>(Shortest, room * static_cast<std::int64_t>(m_page) / range))
        : std::min(room, Thickness);
    auto steps = static_cast<std::int64_t>(GetMaximumPosition()) - m_minimum;
    int position = m_pressed == Part::Thumb ? m_trackPosition : m_position;
    int start
        = steps ? static_cast<int>((room - length) * (static_cast<std::int64_t>(position) - m_minimum) / steps) : 0;
    start += GetArrow(bar);
    return m_isVertical ? CRect(bar.left, bar.top + start, bar.right, bar.top + start + length)
                        : CRect(bar.left + start, bar.top, bar.left + start + length, bar.bottom);
}

ScrollBarPart::Part ScrollBarPart::HitTest(const CRect& bar, CPoint point) const
{
    if (!bar.PtInRect(point) || !IsEnabled())
        return Part::None;
    int at = m_isVertical ? point.y - bar.top : point.x - bar.left;
    int length = m_isVertical ? bar.Height() : bar.Width();
    int arrow = GetArrow(bar);
    if (at < arrow)
        return Part::LineUp;
    if (at >= length - arrow)
        return Part::LineDown;
    CRect thumb = GetThumb(bar);
    if (thumb.IsRectEmpty())
        return Part::None;
    if (thumb.PtInRect(point))
        return Part::Thumb;
    return at < (m_isVertical ? thumb.top - bar.top : thumb.left - bar.left) ? Part::PageUp : Part::PageDown;
}

void ScrollBarPart::Draw(CDC& dc, const CRect& bar) const
{
    using theme::Arrow;
    int arrow = GetArrow(bar);
    CRect first = bar, last = bar;
    (m_isVertical ? first.bottom : first.right) = (m_isVertical ? bar.top : bar.left) + arrow;
    (m_isVertical ? last.top : last.left) = (m_isVertical ? bar.bottom : bar.right) - arrow;
    auto state = [this](Part part) {
        return theme::State { .isHot = m_hot == part, .isPressed = m_pressed == part, .isDisabled = !IsEnabled() };
    };
    theme::DrawScrollTrack(dc, bar);
    theme::DrawScrollArrow(dc, first, m_isVertical ? Arrow::Up : Arrow::Left, state(Part::LineUp));
    theme::DrawScrollArrow(dc, last, m_isVertical ? Arrow::Down : Arrow::Right, state(Part::LineDown));
    CRect thumb = GetThumb(bar);
    if (!thumb.IsRectEmpty())
        theme::DrawScrollThumb(dc, thumb, m_isVertical, state(Part::Thumb));
}

void ScrollBarPart::Press(const CRect& bar, CPoint point, const Send& send)
{
    // Set before m_pressed, because GetThumb follows the track position once the thumb is pressed.
    // A value left from an earlier drag would give a wrong grip.
    m_trackPosition = m_position;
    m_pressed = HitTest(bar, point);
    if (m_pressed == Part::Thumb) {
        CRect thumb = GetThumb(bar);
        m_grip = m_isVertical ? point.y - thumb.top : point.x - thumb.left;
        return;
    }
    Repeat(bar, point, send);
}

void ScrollBarPart::Move(const CRect& bar, CPoint point, const Send& send)
{
    if (m_pressed != Part::Thumb)
        return;
    CRect thumb = GetThumb(bar);
    int room = GetRoom(bar) - (m_isVertical ? thumb.Height() : thumb.Width());
    // The reverse of GetThumb, rounded to the nearest step. In the example there, 80 pixels serve
    // 8 steps: a start of 35 gives (280 + 40) / 80 = 4, and 34 gives 3. Past either end the clamp
    // holds the thumb at the last position.
    int start = (m_isVertical ? point.y - bar.top : point.x - bar.left) - m_grip - GetArrow(bar);
    auto steps = static_cast<std::int64_t>(GetMaximumPosition()) - m_minimum;
    int position
        = room > 0 ? m_minimum + static_cast<int>((steps * std::clamp(start, 0, room) + room / 2) / room) : m_minimum;
    if (position == m_trackPosition)
        return;
    // Stored before sending, as nothing here may be touched once `send` has run.
    m_trackPosition = position;
    send(SB_THUMBTRACK, position);
}

// Off the pressed part nothing is sent, but the tracking goes on, and the steps resume when the
// mouse returns.
void ScrollBarPart::Repeat(const CRect& bar, CPoint point, const Send& send)
{
    // A page step stops when the thumb has reached the mouse.
    if (m_pressed == Part::None || m_pressed == Part::Thumb || HitTest(bar, point) != m_pressed)
        return;
    switch (m_pressed) {
    case Part::LineUp:
        return send(SB_LINEUP, 0);
    case Part::LineDown:
        return send(SB_LINEDOWN, 0);
    case Part::PageUp:
        return send(SB_PAGEUP, 0);
    default:
        return send(SB_PAGEDOWN, 0);
    }
}

void ScrollBarPart::Release(const Send& send)
{
    // Cleared first, so a second Release sends nothing. An arrow or a page ends with SB_ENDSCROLL
    // alone; the thumb reports its final position before that.
    auto released = std::exchange(m_pressed, Part::None);
    auto position = m_trackPosition;
    if (released == Part::None)
        return;
    // The first message may end the owner and this with it.
    auto tell = send;
    if (released == Part::Thumb)
        tell(SB_THUMBPOSITION, position);
    tell(SB_ENDSCROLL, 0);
}

bool ScrollBarPart::SetHot(Part part)
{
    return std::exchange(m_hot, part) != part;
}
