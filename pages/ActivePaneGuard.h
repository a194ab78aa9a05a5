#pragma once

#include "platform/afx.h"

class CPaneWnd;

// Held while a menu or the settings of a pane are open: the page with that pane is the current one, and neither pages
// nor what the pane shows take turns.
class CActivePaneGuard {
public:
    explicit CActivePaneGuard(CPaneWnd* pane);
    ~CActivePaneGuard();
    CActivePaneGuard(const CActivePaneGuard&) = delete;
    CActivePaneGuard& operator=(const CActivePaneGuard&) = delete;

private:
    // Both may be gone when the menu closes.
    HWND m_pane = nullptr;
    HWND m_view = nullptr;
};
