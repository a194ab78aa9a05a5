#pragma once

#include "platform/base/rect.h"

// Inverts every second pixel of a rectangle on the screen, across all windows of the program that show there; the same
// call again restores it. For bars that are dragged over other windows.
void InvertTracker(const CRect& screen);
