#pragma once

#include "platform/afx.h"

class CPaneWnd;

// Held while the menu of a pane is open: the page with that pane is the current one, and pages don't rotate.
class CActivePaneGuard {
public:
    explicit CActivePaneGuard(CPaneWnd* pane);
    ~CActivePaneGuard();
    CActivePaneGuard(const CActivePaneGuard&) = delete;
    CActivePaneGuard& operator=(const CActivePaneGuard&) = delete;

private:
    HWND m_view = nullptr; // may be gone when the menu closes
};
