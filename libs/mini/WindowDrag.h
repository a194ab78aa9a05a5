/*
 * Lets a window follow the mouse from a press to a release: Begin notes its rectangle and the
 * mouse position and captures the mouse, Follow places it for the current position, and End gives
 * the capture back. Follow measures from those first values, not from its last step, so a size
 * held at the minimum leaves no offset behind.
 */
#pragma once

#include "platform/afx.h"

// Moves or sizes a window with the mouse that no window manager knows of.
class WindowDrag {
public:
    void Begin(CWnd& window, int hitTest = HTCAPTION, CSize smallest = {})
    {
        window.GetWindowRect(m_start);
        ::GetCursorPos(&m_mouse);
        m_hitTest = hitTest;
        m_smallest = smallest;
        m_isOn = true;
        window.SetCapture();
    }
    bool Follow(CWnd& window) const // false: there is no drag
    {
        if (!m_isOn)
            return false;
        CPoint mouse;
        ::GetCursorPos(&mouse);
        auto place = GetPlace(mouse - m_mouse);
        window.SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
            SWP_NOZORDER | SWP_NOACTIVATE | (m_hitTest == HTCAPTION ? SWP_NOSIZE : 0));
        return true;
    }
    // True only for the call that ends a drag; another one returns false and leaves the capture
    // alone.
    bool End()
    {
        if (m_isOn)
            ReleaseCapture();
        return std::exchange(m_isOn, false);
    }

private:
    CRect GetPlace(CSize way) const
    {
        auto isAmong = [this](auto... edges) { return ((m_hitTest == edges) || ...); };
        if (isAmong(HTCAPTION))
            return m_start + CPoint(way.cx, way.cy);
        auto place = m_start;
        // The moving edge is held back and the opposite one stays: with left 100, right 300 and a
        // smallest width of 120, a pull of +150 stops left at 180.
        if (isAmong(HTLEFT, HTTOPLEFT, HTBOTTOMLEFT))
            place.left = std::min(place.left + way.cx, place.right - m_smallest.cx);
        if (isAmong(HTRIGHT, HTTOPRIGHT, HTBOTTOMRIGHT))
            place.right = std::max(place.right + way.cx, place.left + m_smallest.cx);
        if (isAmong(HTTOP, HTTOPLEFT, HTTOPRIGHT))
            place.top = std::min(place.top + way.cy, place.bottom - m_smallest.cy);
        if (isAmong(HTBOTTOM, HTBOTTOMLEFT, HTBOTTOMRIGHT))
            place.bottom = std::max(place.bottom + way.cy, place.top + m_smallest.cy);
        return place;
    }

    CRect m_start;
    CPoint m_mouse;
    int m_hitTest = HTCAPTION;
    CSize m_smallest;
    bool m_isOn = false;
};
