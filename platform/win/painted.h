#pragma once

#include "platform/base/types.h"

// The window whose context was opened last and is still open; null while nothing is drawn.
HWND GetPaintedWindow();

// While it lives, colors are those of this window, though no context of it is open.
class PaintingFor {
public:
    explicit PaintingFor(HWND window);
    PaintingFor(const PaintingFor&) = delete;
    ~PaintingFor();
};

// With their frames and children.
void RepaintAllWindows();

// Shown with all its parents, covered by no sibling, and not minimised. Whoever moves for the eye alone rests
// otherwise; a paint tells it that it can be seen again.
bool IsOnScreen(HWND window);
