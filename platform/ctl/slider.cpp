/*
 * Lets the user choose a number by a thumb on a channel. Mouse, wheel and keys go through MoveTo,
 * which clamps and stores the position and then tells the parent; the TBM messages store without
 * telling. GetThumb and GetPositionAt convert between numbers and pixels and have to agree on
 * GetRoom. A drag lasts until the capture is lost, and EndDrag then reports its end. The parent
 * may destroy the slider while it is being told, hence the IsAlive checks.
 */
#include "platform/ctl/slider.h"

#include "platform/ctl/behaviour.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CSliderCtrl, CWnd)

BOOL CSliderCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("msctls_trackbar32", "", style, rect, parent, id);
}

void CSliderCtrl::SetRange(int low, int high, BOOL redraw)
{
    // Sent as two messages, since TBM_SETRANGE holds just 16 bits an end. The position is clamped
    // after each: at 50 in 0 to 100, a change to 200 to 300 first lifts it to 200, where it stays.
    SetRangeMin(low, FALSE);
    SetRangeMax(high, redraw);
}

namespace {

// Length runs along the way of the thumb, breadth across it.
constexpr int ThumbLength = 11;
constexpr int ThumbBreadth = 19;

class SliderBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Paint(CDC& dc, const CRect& clip) override;
    bool IsVertical() const { return Style() & TBS_VERT; }
    // The pixels that the thumb's near edge can travel. At least 1, because other methods divide
    // by it.
    int GetRoom() const
    {
        return std::max(1, (IsVertical() ? ClientRect().Height() : ClientRect().Width()) - ThumbLength);
    }
    CRect GetThumb() const;
    int GetPositionAt(CPoint point) const;
    void MoveTo(int position, int code);
    void Send(int code) const;
    void SetPosition(int position);
    void EndDrag();

    int m_low = 0;
    int m_high = 100;
    int m_position = 0;
    // How far into the thumb it was gripped, in pixels along its way.
    int m_grip = 0;
    bool m_isDragging = false;
};

const bool isSliderRegistered
    = RegisterControlClass({ { .style = CS_HREDRAW | CS_VREDRAW, .lpszClassName = "msctls_trackbar32" },
        MakeBehaviour<SliderBehaviour>, MakeControlObject<CSliderCtrl> });

LRESULT SliderBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto value = static_cast<int>(lParam);
    // A fifth of the range, 20 for 0 to 100, but at least 1 so that short ranges still move.
    int page = std::max(1, (m_high - m_low) / 5);
    switch (message) {
    case WM_GETDLGCODE:
        // Keeps a dialog from using the arrow keys to change the focus.
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
        ::SetFocus(m_window);
        // Taking the focus sends messages to other windows, whose handlers may destroy this one.
        if (!IsAlive())
            return 0;
        CPoint point(lParam);
        CRect thumb = GetThumb();
        if (thumb.PtInRect(point)) {
            m_isDragging = true;
            // Keeps the thumb from jumping so that its edge meets the pointer.
            m_grip = IsVertical() ? point.y - thumb.top : point.x - thumb.left;
            CWnd::FromHandle(m_window)->SetCapture();
            Redraw();
        } else {
            bool isBefore = IsVertical() ? point.y < thumb.top : point.x < thumb.left;
            MoveTo(m_position + (isBefore ? -page : page), isBefore ? SB_PAGEUP : SB_PAGEDOWN);
        }
        return 0;
    }
    case WM_MOUSEMOVE:
        // The parent hears of a drag when the number changes, not at each pixel.
        if (m_isDragging && GetPositionAt(CPoint(lParam)) != m_position)
            MoveTo(GetPositionAt(CPoint(lParam)), SB_THUMBTRACK);
        break;
    case WM_LBUTTONUP:
        // Brings WM_CAPTURECHANGED, where the drag ends.
        if (::GetCapture() == m_window)
            ::ReleaseCapture();
        return 0;
    case WM_CAPTURECHANGED:
    case WM_CANCELMODE:
        EndDrag();
        return 0;
    case WM_KEYDOWN: {
        // Positions may lie outside the range here, as MoveTo clamps them. The parent is told even
        // if the thumb was already at the end.
        const struct {
            int key;
            int position;
            int code;
        } moves[] = {
            { VK_LEFT, m_position - 1, SB_LINEUP },
            { VK_UP, m_position - 1, SB_LINEUP },
            { VK_RIGHT, m_position + 1, SB_LINEDOWN },
            { VK_DOWN, m_position + 1, SB_LINEDOWN },
            { VK_PRIOR, m_position - page, SB_PAGEUP },
            { VK_NEXT, m_position + page, SB_PAGEDOWN },
            { VK_HOME, m_low, SB_TOP },
            { VK_END, m_high, SB_BOTTOM },
        };
        for (auto& move : moves) {
            if (move.key == static_cast<int>(wParam)) {
                MoveTo(move.position, move.code);
                break;
            }
        }
        return 0;
    }
    case WM_MOUSEWHEEL:
        // Without the focus the wheel is left to the base class.
        if (::GetFocus() != m_window)
            break;
        MoveTo(m_position + (static_cast<short>(HIWORD(wParam)) > 0 ? -1 : 1), SB_THUMBTRACK);
        return 0;
    case TBM_GETPOS:
        return m_position;
    case TBM_SETPOS:
        SetPosition(value);
        return 0;
    case TBM_SETRANGE:
        // Signed words, so each end lies within -32768 to 32767.
        m_low = GET_X_LPARAM(lParam);
        m_high = GET_Y_LPARAM(lParam);
        SetPosition(m_position);
        return 0;
    case TBM_SETRANGEMIN:
        m_low = value;
        SetPosition(m_position);
        return 0;
    case TBM_SETRANGEMAX:
        m_high = value;
        SetPosition(m_position);
        return 0;
    }
    return StandardControl::Handle(message, wParam, lParam);
}

// The flag is cleared before anything is sent, so a second WM_CAPTURECHANGED or WM_CANCELMODE
// during that does nothing. The final position comes first, then the end of scrolling, then the
// release.
void SliderBehaviour::EndDrag()
{
    if (!std::exchange(m_isDragging, false))
        return;
    Redraw();
    Send(SB_THUMBPOSITION);
    if (IsAlive())
        Send(SB_ENDSCROLL);
    NMHDR released;
    if (IsAlive())
        NotifyParent(m_window, released, NM_RELEASEDCAPTURE);
}

void SliderBehaviour::Send(int code) const
{
    // Other codes carry 0, and the position is cut to 16 bits; TBM_GETPOS gives it in full.
    bool hasPosition = code == SB_THUMBPOSITION || code == SB_THUMBTRACK;
    ::SendMessage(Parent(), IsVertical() ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, hasPosition ? m_position : 0),
        reinterpret_cast<LPARAM>(m_window));
}

void SliderBehaviour::SetPosition(int position)
{
    // With a high end below the low one, which may happen between two range messages, the position
    // is the low end. std::clamp would be undefined for such bounds.
    m_position = std::clamp(position, m_low, std::max(m_low, m_high));
    Redraw();
}

void SliderBehaviour::MoveTo(int position, int code)
{
    SetPosition(position);
    Send(code);
}

CRect SliderBehaviour::GetThumb() const
{
    auto rect = ClientRect();
    // In a slider 211 wide the room is 200, so 25 of 0 to 100 puts the thumb at 50. An empty range
    // leaves it at the start.
    int start = m_high > m_low
        ? static_cast<int>(static_cast<std::int64_t>(GetRoom()) * (m_position - m_low) / (m_high - m_low))
        : 0;
    if (IsVertical()) {
        int breadth = std::min(ThumbBreadth, rect.Width());
        return { CPoint((rect.Width() - breadth) / 2, start), CSize(breadth, ThumbLength) };
    }
    int breadth = std::min(ThumbBreadth, rect.Height());
    return { CPoint(start, (rect.Height() - breadth) / 2), CSize(ThumbLength, breadth) };
}

// The reverse of GetThumb, rounded to the nearest number by adding half the room: with a room of
// 200 and 0 to 100, pixel 51 gives (5100 + 100) / 200 = 26.
int SliderBehaviour::GetPositionAt(CPoint point) const
{
    int at = std::clamp((IsVertical() ? point.y : point.x) - m_grip, 0, GetRoom());
    return m_low + static_cast<int>((static_cast<std::int64_t>(m_high - m_low) * at + GetRoom() / 2) / GetRoom());
}

void SliderBehaviour::Paint(CDC& dc, const CRect&)
{
    auto rect = ClientRect();
    FillBackground(dc, rect, AskColors(dc, WM_CTLCOLORSTATIC, theme::Face));
    if (Style() & TBS_AUTOTICKS && !(Style() & TBS_NOTICKS) && m_high > m_low) {
        // Not closer than the eye can tell apart.
        constexpr int LeastGap = 4;
        // For 0 to 1000 in a room of 200 a tick stands at every 20th number, 4 pixels apart; for 0
        // to 10 at each number.
        auto step = std::max<std::int64_t>(1, (static_cast<std::int64_t>(m_high) - m_low) * LeastGap / GetRoom());
        for (std::int64_t value = m_low; value <= m_high; value += step) {
            // Half a thumb further in, so that a tick meets the middle of the thumb at that
            // number.
            int at = ThumbLength / 2 + static_cast<int>(GetRoom() * (value - m_low) / (m_high - m_low));
            IsVertical() ? dc.FillSolidRect(rect.right - 3, at, 3, 1, theme::Adapt(theme::Border))
                         : dc.FillSolidRect(at, rect.bottom - 3, 1, 3, theme::Adapt(theme::Border));
        }
    }
    // Begins and ends half a thumb from the edges, where the middle of the thumb stops.
    CRect channel = rect;
    if (IsVertical())
        channel = { rect.Width() / 2 - 2, ThumbLength / 2, rect.Width() / 2 + 2, rect.bottom - ThumbLength / 2 };
    else
        channel = { ThumbLength / 2, rect.Height() / 2 - 2, rect.right - ThumbLength / 2, rect.Height() / 2 + 2 };
    theme::DrawSlider(dc, channel, GetThumb(),
        { .isHot = IsHot(), .isPressed = m_isDragging, .isDisabled = !IsEnabled(), .isDefault = HasFocus() });
}

}
