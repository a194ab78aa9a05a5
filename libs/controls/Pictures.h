#pragma once

#include "platform/gdi/dc.h"
#include "platform/gdi/shade.h"

#include <functional>

constexpr COLORREF StripMask = RGB(192, 192, 192);

// One cell of a bitmap of the resource library. Columns are pictures from 0, rows are states. Empty when there is none.
Picture CutStrip(UINT strip, CSize cell, int column, int row = 0, COLORREF mask = StripMask);

// Drawn once for each resolution, on a clear ground.
Picture DrawPicture(CSize size, const std::function<void(CDC&)>& draw);
void PaintPicture(CDC& dc, CPoint at, const Picture& picture);

// The colors of our own controls in a color style (0 to 5); negative: on a dialog.
struct ControlColors {
    COLORREF back;
    COLORREF text;
    COLORREF dimText;
    COLORREF border;
    COLORREF track; // of scroll bars
    COLORREF face; // thumbs, tabs that are not selected
    COLORREF faceHot;
    COLORREF accent;
};
const ControlColors& GetControlColors(int style);
