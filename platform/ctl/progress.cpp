/*
 * Draws a bar for a position within a range, or a block that wanders while the marquee timer runs.
 * Initialising the constant at the end ties the window class name to the behaviour and to
 * CProgressCtrl. Messages change the range, position, colour or phase, and Paint works out the
 * filled rectangle from these fields afresh. Positions pass through one clamp, which relies on the
 * low end not lying above the high one.
 */
#include "platform/ctl/progress.h"

#include "platform/ctl/behaviour.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CProgressCtrl, CWnd)

BOOL CProgressCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("msctls_progress32", "", style, rect, parent, id);
}

namespace {

constexpr UINT_PTR MarqueeTimer = 1;
constexpr COLORREF BarColor = RGB(74, 138, 222);

class ProgressBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        auto value = static_cast<int>(wParam);
        switch (message) {
        case WM_NCCALCSIZE:
            return 0; // draws its own border
        // Both ends travel as unsigned words, 0 to 65535; a negative or larger end needs
        // PBM_SETRANGE32.
        case PBM_SETRANGE:
            return SetRange(LOWORD(static_cast<std::uintptr_t>(lParam)), HIWORD(static_cast<std::uintptr_t>(lParam)));
        case PBM_SETRANGE32:
            return SetRange(value, static_cast<int>(lParam));
        case PBM_GETPOS:
            return m_position;
        case PBM_SETPOS:
            return SetPosition(value);
        case PBM_SETSTEP:
            return std::exchange(m_step, value);
        case PBM_SETBARCOLOR:
            Redraw();
            return static_cast<LRESULT>(std::exchange(
                m_color, lParam == static_cast<LPARAM>(CLR_DEFAULT) ? BarColor : static_cast<COLORREF>(lParam)));
        // lParam is the interval in milliseconds, with 0 standing for 30. Stopping leaves the
        // phase as it is, so a restart goes on from there.
        case PBM_SETMARQUEE:
            if (wParam)
                ::SetTimer(m_window, MarqueeTimer, lParam ? static_cast<UINT>(lParam) : 30);
            else
                ::KillTimer(m_window, MarqueeTimer);
            return TRUE;
        case WM_TIMER:
            // Runs 0, 2, ... 128 and begins again: 65 ticks a round.
            m_phase = (m_phase + 2) % 130;
            Redraw();
            return 0;
        }
        return StandardControl::Handle(message, wParam, lParam);
    }

private:
    // Raises a high end below the low one to it, since std::clamp needs ordered bounds, then fits
    // the position in: 80 becomes 50 when 0 to 100 shrinks to 0 to 50.
    int SetRange(int low, int high)
    {
        int old = MAKELONG(m_low, m_high);
        m_low = low;
        m_high = std::max(low, high);
        SetPosition(m_position);
        return old;
    }

    int SetPosition(int position)
    {
        int old = std::exchange(m_position, std::clamp(position, m_low, m_high));
        if (old != m_position)
            Redraw();
        return old;
    }

    void Paint(CDC& dc, const CRect&) override
    {
        auto rect = ClientRect();
        CRect filled = rect;
        filled.DeflateRect(2, 2);
        // The 64-bit share keeps the product from overflowing; an empty range fills nothing.
        auto part = [](int length, std::int64_t share, std::int64_t whole) {
            return whole ? static_cast<int>(length * share / whole) : 0;
        };
        // In a field 200 wide the block is 60 wide and starts at -60 in phase 0, just out of
        // sight, and at 196 in phase 128. The left edge is set last because Width() depends on it.
        if (Style() & PBS_MARQUEE) {
            int start = filled.left + part(filled.Width(), m_phase - 30, 100);
            filled.right = start + part(filled.Width(), 30, 100);
            filled.left = start;
        } else if (Style() & PBS_VERTICAL)
            filled.top = filled.bottom - part(filled.Height(), m_position - m_low, m_high - m_low);
        else
            filled.right = filled.left + part(filled.Width(), m_position - m_low, m_high - m_low);
        dc.FillSolidRect(rect, theme::Adapt(theme::Face));
        theme::DrawProgress(dc, rect, filled, m_color);
    }
    void OnHotChanged() override { }

    int m_low = 0;
    int m_high = 100;
    int m_position = 0;
    int m_step = 10;
    int m_phase = 0;
    COLORREF m_color = BarColor;
};

const bool isProgressRegistered
    = RegisterControlClass({ { .style = CS_HREDRAW | CS_VREDRAW, .lpszClassName = "msctls_progress32" },
        MakeBehaviour<ProgressBehaviour>, MakeControlObject<CProgressCtrl> });

}
