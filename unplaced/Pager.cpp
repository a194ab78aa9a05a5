/*
 * Scrolls a tall child by moving it up behind its parent's client area and clipping it with a
 * window region. RecalcSize asks the parent for the child's height, and Place then turns height
 * and position into the child's rectangle and shape. Buttons, held mouse and wheel all go through
 * Scroll, which lets the parent change the step before SetPos places the child again.
 */
#include "unplaced/Pager.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/control.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CXTPagerCtrl, CWnd)

BEGIN_MESSAGE_MAP(CXTPagerCtrl, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_TIMER()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR PagerRepeatTimer = 1;
constexpr UINT PagerRepeatMs = 60;
constexpr int StepPixels = 20;

}

BOOL CXTPagerCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    // OnPaint fills the whole client area; without WS_CLIPCHILDREN it would paint over the child.
    return CWnd::Create(AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), "", style | WS_CLIPCHILDREN, rect, parent, id);
}

void CXTPagerCtrl::SetChild(CWnd* child)
{
    m_child = HandleOf(child);
    if (m_child && child->GetParent() != this)
        child->SetParent(this);
    RecalcSize();
}

void CXTPagerCtrl::RecalcSize()
{
    CXTPClientRect client(this);
    // The present height goes along as the default: a parent that doesn't answer gets a child as
    // high as the pager.
    NMPGCALCSIZE wanted { .dwFlag = PGF_CALCHEIGHT, .iWidth = client.Width(), .iHeight = client.Height() };
    NotifyParent(m_hWnd, wanted.hdr, PGN_CALCSIZE);
    m_childHeight = wanted.iHeight;
    Place();
}

int CXTPagerCtrl::GetRange() const
{
    // The largest position, or 0 if all fits: a child of 300 with a border of 2 in a client area
    // of 200 gives 104.
    return std::max(0, m_childHeight + 2 * m_border - CXTPClientRect(this).Height());
}

void CXTPagerCtrl::Place()
{
    // Must come first, since a resize can shrink the range and GetButton below depends on the
    // position.
    m_position = std::clamp(m_position, 0, GetRange());
    if (!::IsWindow(m_child))
        return;
    CXTPClientRect client(this);
    // The buttons stand on free strips, so that they never hide an entry.
    CRect room { m_border, GetButton(true).Height(), client.right - m_border,
        client.bottom - GetButton(false).Height() };
    auto* child = CWnd::FromHandle(m_child);
    // A child shorter than the pager is stretched to fill it.
    child->MoveWindow(
        room.left, m_border - m_position, room.Width(), std::max(m_childHeight, client.Height() - 2 * m_border));
    CRgn shape;
    // A region counts from the child's own corner, so the visible strip is shifted by the child's
    // offset. With no border, position 40, a client height of 200 and both buttons of 12 showing,
    // the child stands at -40 and shows its rows 52 to 228.
    shape.CreateRectRgn(0, room.top + m_position - m_border, room.Width(), room.bottom + m_position - m_border);
    child->SetWindowRgn(shape, TRUE);
    Invalidate(FALSE);
}

void CXTPagerCtrl::SetPos(int position)
{
    m_position = position;
    Place();
}

CRect CXTPagerCtrl::GetButton(bool isUp) const
{
    CXTPClientRect client(this);
    if (isUp)
        return m_position > 0 ? CRect(0, 0, client.right, m_buttonSize) : CRect();
    return m_position < GetRange() ? CRect(0, client.bottom - m_buttonSize, client.right, client.bottom) : CRect();
}

void CXTPagerCtrl::Scroll(int direction)
{
    NMPGSCROLL step { .iDir = direction, .iScroll = StepPixels };
    NotifyParent(m_hWnd, step.hdr, PGN_SCROLL);
    // Overshooting is harmless, as Place clamps: from 10, a step of 20 upwards gives -10 and ends
    // at 0.
    SetPos(m_position + direction * step.iScroll);
}

void CXTPagerCtrl::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    RecalcSize();
}

void CXTPagerCtrl::OnPaint()
{
    CPaintDC dc(this);
    dc.FillSolidRect(CXTPClientRect(this), XTPPaintManager()->GetColor(xtpColorWindow));
    if (CRect up = GetButton(true); !up.IsRectEmpty())
        theme::DrawScrollArrow(dc, up, theme::Arrow::Up, { .isPressed = m_direction < 0 });
    if (CRect down = GetButton(false); !down.IsRectEmpty())
        theme::DrawScrollArrow(dc, down, theme::Arrow::Down, { .isPressed = m_direction > 0 });
}

void CXTPagerCtrl::OnLButtonDown(UINT, CPoint point)
{
    // A hidden button has an empty rectangle, which contains no point, so it can't be pressed.
    m_direction = GetButton(true).PtInRect(point) ? -1 : GetButton(false).PtInRect(point) ? 1 : 0;
    if (!m_direction)
        return;
    // With the capture, the release arrives here even if the mouse has left the button.
    SetCapture();
    SetTimer(PagerRepeatTimer, PagerRepeatMs);
    // The first step comes at once; the timer adds the others while the button is held.
    Scroll(m_direction);
}

void CXTPagerCtrl::OnLButtonUp(UINT, CPoint)
{
    KillTimer(PagerRepeatTimer);
    m_direction = 0;
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    Invalidate(FALSE);
}

void CXTPagerCtrl::OnTimer(UINT_PTR)
{
    // Another window may have taken the capture, and then no release comes; the repeating ends
    // here instead.
    if (m_direction && ::GetCapture() == m_hWnd)
        Scroll(m_direction);
    else
        KillTimer(PagerRepeatTimer);
}

BOOL CXTPagerCtrl::OnMouseWheel(UINT flags, short delta, CPoint point)
{
    // With nothing to scroll, the wheel is left to the default handling, which can pass it on to a
    // parent.
    if (!GetRange())
        return CWnd::OnMouseWheel(flags, delta, point);
    Scroll(delta > 0 ? -1 : 1);
    return TRUE;
}

// The parent cares about the child, not about what lies between.
BOOL CXTPagerCtrl::OnCommand(WPARAM wParam, LPARAM lParam)
{
    return static_cast<BOOL>(GetParent()->SendMessage(WM_COMMAND, wParam, lParam));
}
