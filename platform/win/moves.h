#pragma once

#include "platform/base/types.h"

// Posted to the window, once for each call, when another one has been moved, shown or hidden.
constexpr UINT WM_OTHERSMOVED = WM_USER + 0x385;
void AwaitMoves(HWND window);
