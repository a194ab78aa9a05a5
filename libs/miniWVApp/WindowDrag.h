#pragma once

#include "platform/afx.h"

// Moves a window with the mouse that no window manager knows of.
class WindowDrag {
public:
    void Begin(CWnd& window)
    {
        CRect rect;
        window.GetWindowRect(rect);
        ::GetCursorPos(&m_mouse);
        m_corner = rect.TopLeft();
        m_isOn = true;
        window.SetCapture();
    }
    bool Follow(CWnd& window) const // false: there is no drag
    {
        if (!m_isOn)
            return false;
        CPoint mouse;
        ::GetCursorPos(&mouse);
        auto corner = m_corner + (mouse - m_mouse);
        window.SetWindowPos(nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        return true;
    }
    bool End()
    {
        if (m_isOn)
            ReleaseCapture();
        return std::exchange(m_isOn, false);
    }

private:
    CPoint m_mouse;
    CPoint m_corner;
    bool m_isOn = false;
};
