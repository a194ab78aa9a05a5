#pragma once

#include "platform/toolkit/bars/ToolBar.h"

// The frame's menu: pop-ups side by side, reached with Alt and F10.
class CXTPMenuBar : public CXTPToolBar {
public:
    DECLARE_DYNCREATE(CXTPMenuBar)

    CXTPMenuBar();

    // Alt, F10 or Alt with a letter, from anywhere in the frame. TRUE: taken.
    BOOL TranslateMenuKey(MSG* message);
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
};
