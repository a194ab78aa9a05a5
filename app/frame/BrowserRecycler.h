#pragma once

#include "platform/afx.h"

#include <vector>

// Destroys the browser windows of closed panes one to three minutes later, for that can take a while.
class CBrowserRecycler {
public:
    void Add(HWND window) { m_pending.push_back(window); }
    void OnClockTick(int secondOfDay);
    void DeleteAll();

private:
    void MoveToRecycle();
    void DeleteRecycled();

    std::vector<HWND> m_pending;
    std::vector<HWND> m_recycled;
};
