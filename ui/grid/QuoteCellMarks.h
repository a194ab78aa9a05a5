#pragma once

#include "platform/afx.h"
#include "ui/grid/PriceMarker.h"

// What quote cells show in place of a text or beside it. Sizes follow the font that the context has selected.

// Ends a pixel left of the rectangle's right edge. Answers where the text before it has to end.
int DrawPriceMarker(CDC* dc, const CRect& rect, const PriceMarker& marker, const CColorSet& colors);

// One mark for each 'U', 'D' and 'E', at most twelve.
void DrawTrendMarks(CDC* dc, const CRect& rect, std::string_view codes, const CColorSet& colors);

struct RatioPart {
    COLORREF color = 0;
    double percent = 0;
};
void DrawRatioBar(
    CDC* dc, const CRect& rect, RatioPart first, RatioPart second, COLORREF frame, bool fillsWhenEmpty = true);

// `value`: the inner share in thousandths of a per cent; negative: none.
void DrawInnerOuterBar(CDC* dc, const CRect& rect, int value, COLORREF inner, COLORREF outer, COLORREF frame);

// The value as a share of its column's range. One outside that gets a "+" or "-" in the context's text color.
struct BarRange {
    int minimum = 0;
    int maximum = 0;
};
void DrawRangeBar(CDC* dc, const CRect& rect, BarRange range, COLORREF color, int value);
void DrawSignedRangeBar(
    CDC* dc, const CRect& rect, BarRange range, COLORREF positive, COLORREF negative, int value, COLORREF back);
