/*
 * Paints a scroll bar and turns mouse input into scroll messages for the parent window. The
 * ScrollBarPart holds range, position and the running gesture, while the window adds capture,
 * timer, hot part and colors. Press, move and timer tick go to the part, which reports back
 * through a callback to Tell, and Tell sends the message. A gesture starts with the capture and
 * ends in OnCaptureChanged. The parent may destroy the bar while it handles a message, so handlers
 * that go on afterwards ask a WindowGuard first.
 */
#include "libs/controls/FlatScrollbar.h"

#include "libs/controls/Pictures.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CFlatScrollbar, CWnd)

BEGIN_MESSAGE_MAP(CFlatScrollbar, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
ON_WM_TIMER()
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR RepeatTimer = 1;
constexpr UINT FirstRepeatMs = 400;
constexpr UINT RepeatMs = 50;

}

BOOL CFlatScrollbar::Create(
    const char*, const char*, DWORD style, const RECT& rect, CWnd* parent, UINT id, BOOL horizontal, int colorStyle)
{
    m_isHorizontal = horizontal;
    m_bar = ScrollBarPart(!horizontal);
    m_isSet = false;
    m_colorStyle = colorStyle;
    // The low word of a window style belongs to the control class. Bits such as SBS_VERT are
    // dropped there, and the direction comes from the horizontal argument alone.
    constexpr DWORD WindowStyles = 0xFFFF0000;
    return CWnd::Create(nullptr, "", (style & WindowStyles) | WS_CHILD, rect, parent, id);
}

// Fails until the window exists. A bar with nothing to scroll hides itself unless
// SIF_DISABLENOSCROLL is given.
BOOL CFlatScrollbar::SetScrollInfo(SCROLLINFO info, BOOL redraw)
{
    if (!m_hWnd)
        return FALSE;
    m_isSet = true;
    m_bar.SetInfo(info);
    if (!m_bar.IsNeeded() && !(info.fMask & SIF_DISABLENOSCROLL) && IsWindowVisible()) {
        // Remembers that the range hid the bar, so that a later range brings back just such a bar
        // and not one its owner has hidden.
        m_isHiddenByRange = true;
        ShowWindow(SW_HIDE);
    } else if (m_bar.IsNeeded() && std::exchange(m_isHiddenByRange, false))
        ShowWindow(SW_SHOWNA);
    if (redraw)
        Invalidate(FALSE);
    return TRUE;
}

BOOL CFlatScrollbar::GetScrollInfo(SCROLLINFO& info) const
{
    info = { .fMask = SIF_ALL };
    m_bar.GetInfo(info);
    if (!m_isSet)
        info.fMask = 0;
    return m_isSet;
}

int CFlatScrollbar::SetScrollPos(int position, BOOL redraw)
{
    int before = m_bar.GetPosition();
    m_bar.SetInfo({ .fMask = SIF_POS, .nPos = position });
    // Compares with what the part now holds, not with the argument, so a position that changes
    // nothing causes no repaint.
    if (redraw && m_hWnd && before != m_bar.GetPosition())
        Invalidate(FALSE);
    return before;
}

void CFlatScrollbar::ColorSetChange(int colorStyle)
{
    m_colorStyle = colorStyle;
    if (m_hWnd)
        Invalidate(FALSE);
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

CRect CFlatScrollbar::GetBar() const
{
    CRect client;
    GetClientRect(client);
    return client;
}

void CFlatScrollbar::Draw(CDC& dc, const CRect& rect) const
{
    using Part = ScrollBarPart::Part;
    if (rect.IsRectEmpty())
        return;
    auto& colors = GetControlColors(m_colorStyle);
    dc.FillSolidRect(rect, colors.track);

    // Half the length is the limit, so the arrows of a short bar meet but don't overlap: at 20
    // pixels neither gets more than 10.
    int arrow = std::min(ScrollBarPart::Thickness, (m_isHorizontal ? rect.Width() : rect.Height()) / 2);
    CRect first = rect, last = rect;
    (m_isHorizontal ? first.right : first.bottom) = (m_isHorizontal ? rect.left : rect.top) + arrow;
    (m_isHorizontal ? last.left : last.top) = (m_isHorizontal ? rect.right : rect.bottom) - arrow;
    auto drawArrow = [&](const CRect& place, theme::Arrow direction, Part part) {
        bool isHot = m_hot == part && m_bar.IsEnabled();
        if (isHot)
            dc.FillSolidRect(place, colors.face);
        theme::DrawArrow(dc, place, direction, m_bar.IsEnabled() ? colors.text : colors.dimText);
    };
    drawArrow(first, m_isHorizontal ? theme::Arrow::Left : theme::Arrow::Up, Part::LineUp);
    drawArrow(last, m_isHorizontal ? theme::Arrow::Right : theme::Arrow::Down, Part::LineDown);

    CRect thumb = m_bar.GetThumb(rect);
    if (thumb.IsRectEmpty())
        return;
    thumb.DeflateRect(m_isHorizontal ? 0 : 2, m_isHorizontal ? 2 : 0);
    // While dragged, the thumb stays highlighted even when the pointer has slipped off it.
    auto face = m_hot == Part::Thumb || m_bar.IsTracking() ? colors.faceHot : colors.face;
    theme::FillRoundRect(dc, thumb, 3, face, face, face);
}

void CFlatScrollbar::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc, GetBar());
}

LRESULT CFlatScrollbar::OnPrintClient(WPARAM wParam, LPARAM)
{
    Printing(CDC::FromHandle(reinterpret_cast<HDC>(wParam)));
    return 0;
}

void CFlatScrollbar::Printing(CDC* dc)
{
    if (dc && m_hWnd)
        Draw(*dc, GetBar());
}

// ---- Input ------------------------------------------------------------------------------------------------------

void CFlatScrollbar::Tell(int code, int position)
{
    // A dragged thumb moves at once, before the parent hears of it. The message has just 16 bits
    // for the position, so 70000 arrives as 4464; a parent with a longer range has to ask the bar
    // itself.
    if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION)
        m_bar.SetInfo({ .fMask = SIF_POS, .nPos = position });
    // SB_LINEUP 0 becomes 6 and SB_LINEDOWN 1 becomes 7; the page codes 2 and 3 pass unchanged.
    if (m_isHorizontal && code <= SB_LINEDOWN)
        code += SB_TOP; // owners of horizontal bars know the arrows by these codes
    if (auto* parent = GetParent())
        parent->SendMessage(m_isHorizontal ? WM_HSCROLL : WM_VSCROLL, static_cast<WPARAM>(MAKELPARAM(code, position)),
            reinterpret_cast<LPARAM>(m_hWnd));
}

void CFlatScrollbar::OnLButtonDown(UINT, CPoint point)
{
    WindowGuard guard(this);
    SetCapture();
    // Kept for the timer, whose message brings no mouse position.
    m_mouse = point;
    m_bar.Press(GetBar(), point, [this](int code, int position) { Tell(code, position); });
    if (!guard)
        return;
    if (m_bar.IsRepeating())
        SetTimer(RepeatTimer, FirstRepeatMs);
    Invalidate(FALSE);
}

void CFlatScrollbar::OnMouseMove(UINT, CPoint point)
{
    m_mouse = point;
    WindowGuard guard(this);
    if (m_bar.IsTracking())
        m_bar.Move(GetBar(), point, [this](int code, int position) { Tell(code, position); });
    else if (std::exchange(m_hot, m_bar.HitTest(GetBar(), point)) == m_hot)
        return;
    if (!guard)
        return;
    // Windows drops the request once it has sent WM_MOUSELEAVE, so it is made anew here; without
    // it the hot part would stay lit.
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&track);
    Invalidate(FALSE);
}

void CFlatScrollbar::OnMouseLeave()
{
    m_hot = ScrollBarPart::Part::None;
    Invalidate(FALSE);
}

void CFlatScrollbar::OnLButtonUp(UINT, CPoint)
{
    // Releasing sends WM_CAPTURECHANGED, and that handler ends the gesture.
    if (GetCapture() == this)
        ReleaseCapture();
}

// Every gesture ends here, also one that something else took the mouse from.
void CFlatScrollbar::OnCaptureChanged(CWnd*)
{
    // The window is dealt with first, because Release can reach the parent, which may destroy the
    // bar. Nothing after that call touches the window, so no guard is needed.
    KillTimer(RepeatTimer);
    Invalidate(FALSE);
    m_bar.Release([this](int code, int position) { Tell(code, position); });
}

void CFlatScrollbar::OnTimer(UINT_PTR id)
{
    if (id != RepeatTimer)
        return;
    WindowGuard guard(this);
    m_bar.Repeat(GetBar(), m_mouse, [this](int code, int position) { Tell(code, position); });
    // Setting a timer under the same id replaces the old one: the first repeat comes after 400 ms,
    // the following ones every 50 ms.
    if (guard && m_bar.IsRepeating())
        SetTimer(RepeatTimer, RepeatMs);
}
