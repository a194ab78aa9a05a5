#pragma once

#include "platform/base/rect.h"

class CDC;

// The text's own color, in a shade that can be read on that ground.
COLORREF MakeReadable(COLORREF text, COLORREF ground);
// What lies under a drawing with that corner, also when only another part of it is painted.
COLORREF GetGroundAt(const CDC& dc, CPoint corner);
