#pragma once

#include "platform/afx.h"

class CColorSet;
class CStockKey;

// The badge of a halt or deferral of odd-lot trading, as high as the selected font, at the left of the area. The area
// loses the room that it took.
void PaintTradeStatusMark(CDC* dc, RECT* area, CStockKey* key, const CColorSet* colors);
