/*
 * Keeps a list of window handles without duplicates and passes messages on to them, either waiting
 * for each window or only queueing.
 */
#pragma once

#include "platform/win/wnd.h"

#include <algorithm>
#include <vector>

// Windows that want to be told. They may come, go and die while they are.
class NotifyWindows {
public:
    void Add(HWND window)
    {
        std::erase_if(m_windows, [](HWND known) { return !::IsWindow(known); });
        if (!Has(window))
            m_windows.push_back(window);
    }
    void Remove(HWND window) { std::erase(m_windows, window); }
    bool Has(HWND window) const { return std::ranges::find(m_windows, window) != m_windows.end(); }

    void Send(UINT message, WPARAM wParam, LPARAM lParam) const
    {
        // Goes through a copy, since a window may add or remove others while it handles the
        // message. Each is looked up again because an earlier one may have removed or destroyed
        // it.
        for (auto window : std::vector(m_windows)) {
            if (Has(window) && ::IsWindow(window))
                ::SendMessage(window, message, wParam, lParam);
        }
    }
    void Post(UINT message) const
    {
        for (auto window : m_windows)
            ::PostMessage(window, message, 0, 0);
    }

private:
    std::vector<HWND> m_windows;
};
