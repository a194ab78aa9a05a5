#pragma once

#include "platform/base/rect.h"

// Where hidden columns wait.
struct HiddenColumns {
    bool isAnyBefore = false;
    bool isAnyBehind = false;
};

// The block of grids of a quote pane and the strip of controls at its right edge.
struct QuotePaneGeometry {
    static constexpr int StripWidth = 16;

    CRect area; // below the caption band
    int blockRows = 1;
    int blockColumns = 1;
    bool isRowMajor = false;
    int headerHeight = 0;
    bool isCompact = false; // the grids take the whole width, and the strip lies outside
    bool hasScrollBar = false;
    bool hasArrows = false;
    bool hasSortButton = false;

    static int GetGridHeight(int areaHeight, int blockRows);
    int GetGridIndex(int blockRow, int blockColumn) const;
    CRect GetGridArea() const;
    CRect GetGridRect(int blockRow, int blockColumn) const;

    // Empty for a control that isn't shown.
    CRect GetLeftArrowRect() const;
    CRect GetRightArrowRect() const;
    CRect GetScrollBarRect() const;
    CRect GetSortButtonRect() const;
    CRect GetRotateButtonRect() const;

private:
    CRect GetStripRect(int top, int height) const;
    int GetTopBelowArrows() const;
};
