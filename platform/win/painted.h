#pragma once

#include "platform/base/types.h"

// The window whose context was opened last and is still open; null while nothing is drawn.
HWND GetPaintedWindow();

// With their frames and children.
void RepaintWithOwnedWindows(HWND topLevel);
