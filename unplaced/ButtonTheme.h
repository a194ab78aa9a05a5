#pragma once

#include "platform/toolkit/dialogs/Button.h"

// The colors of our buttons.
class CQotButtonTheme : public CXTButtonTheme {
public:
    DECLARE_DYNCREATE(CQotButtonTheme)

    explicit CQotButtonTheme(int = 1) { }

    // Of tab strips: normal, pressed, under the mouse, selected.
    static constexpr COLORREF clrBack2 = RGB(245, 246, 248);
    static constexpr COLORREF clrBackPushed2 = RGB(212, 218, 227);
    static constexpr COLORREF clrBackHilite2 = RGB(228, 232, 238);
    static constexpr COLORREF clrChecked2 = RGB(255, 255, 255);
};
