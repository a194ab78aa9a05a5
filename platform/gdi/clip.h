#pragma once

#include "platform/gdi/dc.h"

#include <vector>

// What can be drawn on, as disjoint rectangles from the top; GetClipBox gives only the box around them.
std::vector<CRect> GetClipRects(const CDC& dc);
