#pragma once

#include "platform/gdi/data.h"

// Objects that everybody shares and nobody deletes.
PenData* StockPen(int index);
BrushData* StockBrush(int index);
FontData* StockFont();
BitmapData* StockBitmap(); // one pixel, in memory contexts without a bitmap
