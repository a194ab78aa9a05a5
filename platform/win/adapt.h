#pragma once

#include "platform/win/theme.h"

// Standard controls are light, as dialogs are. Inside a window with this extended style they take the scheme of its
// frame.
constexpr DWORD WS_EX_FOLLOWSFRAME = 0x20000000;

namespace theme {

bool FollowsFrame(HWND window);

// While it lives, parts are drawn for the ground that they stand on, such as a pale row of a dark grid.
class OnGround {
public:
    explicit OnGround(COLORREF ground); // CLR_NONE: that of the window
    OnGround(const OnGround&) = delete;
    ~OnGround();

private:
    bool m_before;
};

// One of the theme's colors as the window that is being drawn shows it; any other color stays.
COLORREF Adapt(COLORREF color);

}
