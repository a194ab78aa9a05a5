/*
 * Computes the rectangles of a block of grids and of the control strip beside it from the area and
 * the flags. The strip is stacked from the top: arrows, scroll bar, sort button, rotate button.
 */
#include "panes/quote/QuotePaneGeometry.h"

#include <algorithm>

namespace {

constexpr int GridGap = 2;
constexpr int ButtonHeight = 16;

}

int QuotePaneGeometry::GetGridHeight(int areaHeight, int blockRows)
{
    // Zero rows count as one. A height of 400 in 4 rows gives 98 after the gap.
    return std::max(0, areaHeight / std::max(blockRows, 1) - GridGap);
}

int QuotePaneGeometry::GetGridIndex(int blockRow, int blockColumn) const
{
    // In 2 rows of 3 columns, the grid at row 1, column 0 is number 3 by rows and 1 by columns.
    return isRowMajor ? blockRow * blockColumns + blockColumn : blockColumn * blockRows + blockRow;
}

CRect QuotePaneGeometry::GetGridArea() const
{
    auto grids = area;
    if (!isCompact && (hasScrollBar || hasArrows || hasSortButton))
        grids.right = std::max(grids.left, grids.right - StripWidth);
    return grids;
}

CRect QuotePaneGeometry::GetGridRect(int blockRow, int blockColumn) const
{
    // Whole pixels per column; a remainder stays blank at the right.
    auto width = GetGridArea().Width() / blockColumns;
    CPoint corner { area.left + blockColumn * width, area.top + blockRow * (area.Height() / blockRows) };
    return { corner, CSize(std::max(0, width - GridGap), GetGridHeight(area.Height(), blockRows)) };
}

CRect QuotePaneGeometry::GetStripRect(int top, int height) const
{
    return { CPoint(isCompact ? area.right : area.right - StripWidth, top), CSize(StripWidth, std::max(height, 0)) };
}

int QuotePaneGeometry::GetTopBelowArrows() const
{
    return area.top + (hasArrows ? headerHeight : 0);
}

CRect QuotePaneGeometry::GetLeftArrowRect() const
{
    return hasArrows ? GetStripRect(area.top, headerHeight / 2) : CRect();
}

CRect QuotePaneGeometry::GetRightArrowRect() const
{
    return hasArrows ? GetStripRect(area.top + headerHeight / 2, headerHeight / 2) : CRect();
}

CRect QuotePaneGeometry::GetScrollBarRect() const
{
    // One button's height is kept free for rotation and another for sorting if shown: an area
    // ending at 300 leaves the bar 268 or 284 as its bottom.
    auto bottom = area.bottom - (hasSortButton ? 2 : 1) * ButtonHeight;
    return hasScrollBar ? GetStripRect(GetTopBelowArrows(), bottom - GetTopBelowArrows()) : CRect();
}

CRect QuotePaneGeometry::GetSortButtonRect() const
{
    if (!hasSortButton || (isCompact && !hasScrollBar))
        return {};
    // Directly above the rotate button, or at the top of the strip without a scroll bar.
    return GetStripRect(hasScrollBar ? area.bottom - 2 * ButtonHeight : GetTopBelowArrows(), ButtonHeight);
}

CRect QuotePaneGeometry::GetRotateButtonRect() const
{
    return hasScrollBar ? GetStripRect(area.bottom - ButtonHeight, ButtonHeight) : CRect();
}
