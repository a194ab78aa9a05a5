#pragma once

#include "platform/afx.h"
#include "platform/win/modal.h"

#include <algorithm>

// Keeps input from the window during the usual time of an answer. It is painted all the while.
class InputPause {
public:
    explicit InputPause(CWnd* window)
    {
        auto* top = window ? window->GetTopLevelParent() : nullptr;
        if (top && top->IsWindowEnabled()) {
            m_window = top->m_hWnd;
            top->EnableWindow(FALSE);
        }
    }
    InputPause(const InputPause&) = delete;
    ~InputPause()
    {
        if (::IsWindow(m_window))
            ::EnableWindow(m_window, TRUE);
    }

    // One that came meanwhile found the window disabled, and relies on that.
    bool HasDialog() const
    {
        auto frameOf
            = [](HWND window) { return ::IsWindow(window) ? CWnd::FromHandle(window)->GetTopLevelOwner() : nullptr; };
        return std::ranges::count(GetModalWindows(), frameOf(m_window), frameOf) > 0;
    }

private:
    HWND m_window = nullptr;
};
