#pragma once

#include "platform/gdi/dc.h"

// A line one point thick along an axis, without its end point. The pattern's bits count from the high one on, again
// after eight points; gaps take `gapColor` unless that is CLR_NONE. Only what can be seen costs time.
void DrawDottedLine(CDC& dc, CPoint from, CPoint to, BYTE pattern, COLORREF color, COLORREF gapColor);
