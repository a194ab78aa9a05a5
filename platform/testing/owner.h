#pragma once

#include "platform/afx.h"

#include <deque>

// A window for dialogs to open over. While one has the thread, it takes its steps one after another, each when the
// program has come to rest.
class Owner : public CWnd {
public:
    Owner() { CreateEx(0, nullptr, "owner", WS_POPUP | WS_VISIBLE, CRect(50, 50, 650, 450), nullptr, 0); }

    void Run(std::initializer_list<std::function<void()>> steps)
    {
        m_steps = steps;
        SetTimer(1, StepDelay);
    }
    void Then(std::function<void()> step) { Run({ std::move(step) }); }

    std::function<void(WPARAM)> onCommand;

private:
    static constexpr UINT StepDelay = 10; // ms: a key that was pressed before the step comes first

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_COMMAND && onCommand)
            onCommand(wParam);
        if (message != WM_TIMER)
            return CWnd::WindowProc(message, wParam, lParam);
        KillTimer(1);
        auto step = std::move(m_steps.front());
        m_steps.pop_front();
        HWND window = m_hWnd;
        step();
        if (::IsWindow(window) && !m_steps.empty())
            SetTimer(1, StepDelay);
        return 0;
    }

    std::deque<std::function<void()>> m_steps;
};
