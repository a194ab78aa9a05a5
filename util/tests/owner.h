#pragma once

#include "platform/win/wnd.h"

#include <functional>

// A window that does something while a dialog over it has the thread.
class Owner : public CWnd {
public:
    Owner() { CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(50, 50, 650, 450), nullptr, 0); }
    void Then(std::function<void()> step)
    {
        m_step = std::move(step);
        SetTimer(1, 1);
    }

    std::function<void(WPARAM)> onCommand;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_COMMAND && onCommand)
            onCommand(wParam);
        if (message != WM_TIMER)
            return CWnd::WindowProc(message, wParam, lParam);
        KillTimer(1);
        m_step();
        return 0;
    }

    std::function<void()> m_step;
};
