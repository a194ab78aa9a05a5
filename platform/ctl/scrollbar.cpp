/*
 * Makes a scroll bar window out of a ScrollBarPart, which keeps the range and position and does
 * the hit testing and drawing. The behaviour feeds it mouse and timer messages, and passes what it
 * reports to the parent as WM_HSCROLL or WM_VSCROLL. The parent may destroy the bar while it
 * handles such a message, so IsAlive is asked before drawing again. A press lasts from the button
 * going down until the capture is lost.
 */
#include "platform/ctl/scrollbar.h"

#include "platform/ctl/behaviour.h"
#include "platform/win/scrollpart.h"

IMPLEMENT_DYNCREATE(CScrollBar, CWnd)

BOOL CScrollBar::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SCROLLBAR", "", style, rect, parent, id);
}

BOOL CScrollBar::GetScrollInfo(SCROLLINFO* info, UINT mask)
{
    // The mask given here replaces whatever the caller had put into fMask.
    info->fMask = mask;
    return static_cast<BOOL>(SendMessage(SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(info)));
}

// The last position at which a full page still shows: 0 to 99 with a page of 10 gives 90. Without
// a page it is the maximum, and a page larger than the range gives the minimum.
int CScrollBar::GetScrollLimit()
{
    SCROLLINFO info;
    GetScrollInfo(&info, SIF_RANGE | SIF_PAGE);
    return std::max(info.nMin, info.nMax - std::max(static_cast<int>(info.nPage) - 1, 0));
}

namespace {

class ScrollBarBehaviour : public StandardControl {
public:
    explicit ScrollBarBehaviour(HWND window)
        : StandardControl(window)
        , m_part(Style() & SBS_VERT)
    {
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr UINT_PTR RepeatTimer = 1;

    void Paint(CDC& dc, const CRect&) override { m_part.Draw(dc, ClientRect()); }
    void OnHotChanged() override
    {
        // Once the pointer has left, no mouse move comes to clear the highlighted part.
        if (!IsHot())
            m_part.SetHot(ScrollBarPart::Part::None);
        Redraw();
    }
    ScrollBarPart::Send Sender() const;
    void EndTracking();

    ScrollBarPart m_part;
    CPoint m_mouse;
};

const bool isScrollBarRegistered
    = RegisterControlClass({ { .style = CS_HREDRAW | CS_VREDRAW, .lpszClassName = "SCROLLBAR" },
        MakeBehaviour<ScrollBarBehaviour>, MakeControlObject<CScrollBar> });

ScrollBarPart::Send ScrollBarBehaviour::Sender() const
{
    // Captures the handle and direction by value, not the behaviour, so it holds nothing that dies
    // with the bar. The position is cut to 16 bits in the message.
    return [window = m_window, isVertical = (Style() & SBS_VERT) != 0](int code, int position) {
        ::SendMessage(::GetParent(window), isVertical ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, position),
            reinterpret_cast<LPARAM>(window));
    };
}

LRESULT ScrollBarBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_LBUTTONDOWN:
        CWnd::FromHandle(m_window)->SetCapture();
        m_mouse = CPoint(lParam);
        m_part.Press(ClientRect(), m_mouse, Sender());
        if (!IsAlive())
            return 0;
        // The first wait differs from the later ones: WM_TIMER sets the same timer again with
        // RepeatMs.
        if (m_part.IsRepeating())
            ::SetTimer(m_window, RepeatTimer, ScrollBarPart::FirstRepeatMs);
        Redraw();
        return 0;
    case WM_TIMER:
        ::SetTimer(m_window, RepeatTimer, ScrollBarPart::RepeatMs);
        m_part.Repeat(ClientRect(), m_mouse, Sender());
        return 0;
    case WM_MOUSEMOVE:
        // Kept for WM_TIMER too, which repeats at the place where the pointer is by then.
        m_mouse = CPoint(lParam);
        if (m_part.IsTracking()) {
            m_part.Move(ClientRect(), m_mouse, Sender());
            if (IsAlive())
                Redraw();
        } else if (m_part.SetHot(m_part.HitTest(ClientRect(), m_mouse)))
            Redraw();
        break;
    // Letting go of the capture brings WM_CAPTURECHANGED, which ends the tracking. So a release
    // and a capture taken by another window end the same way.
    case WM_LBUTTONUP:
        if (::GetCapture() == m_window)
            ::ReleaseCapture();
        return 0;
    case WM_CAPTURECHANGED:
    case WM_CANCELMODE:
        EndTracking();
        return 0;
    // Keys of both directions work on either bar. They just tell the parent; the bar's own
    // position stays until the parent sets it.
    case WM_KEYDOWN: {
        constexpr struct {
            int key;
            int code;
        } codes[] = { { VK_UP, SB_LINEUP }, { VK_LEFT, SB_LINEUP }, { VK_DOWN, SB_LINEDOWN }, { VK_RIGHT, SB_LINEDOWN },
            { VK_PRIOR, SB_PAGEUP }, { VK_NEXT, SB_PAGEDOWN }, { VK_HOME, SB_TOP }, { VK_END, SB_BOTTOM } };
        for (auto& [key, code] : codes) {
            if (key == static_cast<int>(wParam))
                Sender()(code, 0);
        }
        return 0;
    }
    case SBM_GETPOS:
        return m_part.GetPosition();
    case SBM_SETPOS: {
        int old = m_part.GetPosition();
        // The mask names the position alone, so range and page stay as they were.
        m_part.SetInfo({ .fMask = SIF_POS, .nPos = static_cast<int>(wParam) });
        Redraw();
        return old;
    }
    case SBM_GETRANGE: {
        SCROLLINFO info { .fMask = SIF_RANGE };
        m_part.GetInfo(info);
        *reinterpret_cast<int*>(wParam) = info.nMin;
        *reinterpret_cast<int*>(lParam) = info.nMax;
        return 0;
    }
    case SBM_SETRANGE:
        m_part.SetInfo({ .fMask = SIF_RANGE, .nMin = static_cast<int>(wParam), .nMax = static_cast<int>(lParam) });
        Redraw();
        return 0;
    case SBM_SETSCROLLINFO: {
        int position = m_part.SetInfo(*reinterpret_cast<const SCROLLINFO*>(lParam));
        Redraw();
        return position;
    }
    case SBM_GETSCROLLINFO:
        m_part.GetInfo(*reinterpret_cast<SCROLLINFO*>(lParam));
        return TRUE;
    case SBM_ENABLE_ARROWS:
        // Disabling a single arrow leaves the bar enabled.
        m_part.Enable(wParam != ESB_DISABLE_BOTH);
        Redraw();
        return TRUE;
    }
    return StandardControl::Handle(message, wParam, lParam);
}

// Also reached when no press is under way, and then does nothing. The timer stops before the
// parent hears of the end, as the window may be gone after that.
void ScrollBarBehaviour::EndTracking()
{
    if (!m_part.IsTracking())
        return;
    ::KillTimer(m_window, RepeatTimer);
    m_part.Release(Sender());
    if (IsAlive())
        Redraw();
}

}
