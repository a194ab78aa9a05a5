#pragma once

#include "platform/ctl/theme.h"

// Standard controls are light, as dialogs are. Inside a window with this extended style they take the scheme of its
// frame.
constexpr DWORD WS_EX_FOLLOWSFRAME = 0x20000000;

namespace theme {

// One of the theme's colours as the window that is being drawn shows it; any other colour stays.
COLORREF Adapt(COLORREF colour);

}
