/*
 * Starts at the anchor, turns the chart back at the monitor's bottom and right edges, and moves it
 * beside the mini window only if the two would overlap.
 */
#include "host/mini/MiniChartPlace.h"

namespace {

constexpr int Gap = 16;

}

CPoint PlaceMiniChart(CSize size, CPoint anchor, const CRect& monitor, const CRect& mini, MiniChartSide side)
{
    CPoint corner(anchor.x, std::max(anchor.y, monitor.top));
    if (corner.y + size.cy > monitor.bottom) {
        // An anchor at y 700, a height of 200 and a bottom of 800 give 700 - 200 - 16 = 484.
        corner.y = anchor.y - size.cy - Gap;
        if (corner.y < monitor.top)
            corner.y = monitor.top + Gap;
    }
    if (corner.x + size.cx > monitor.right)
        corner.x = anchor.x - Gap - size.cx;

    if ((CRect(corner, size) & mini).IsRectEmpty())
        return corner;
    bool hasRoomOnLeft = mini.left - monitor.left >= size.cx;
    bool goesLeft = side == MiniChartSide::LeftOfMini || (side == MiniChartSide::Choose && hasRoomOnLeft);
    return { goesLeft ? mini.left - size.cx : mini.right, corner.y };
}
