/*
 * Pure arithmetic for the grid of small charts: it cuts a cell into title, plot, volume and time
 * axis, places the cells, and picks the tops of the scales. Nothing here keeps state or draws, so
 * the results depend on the arguments alone.
 */
#include "panes/multichart/MChartAreas.h"

MChartAreas MChartAreas::Calc(const Request& request)
{
    auto [timeWidth, line] = request.timeText;
    CRect inner = request.bounds;
    inner.DeflateRect(1 + timeWidth / 2, 1, 1, 1); // half a label stands out at the left
    int titleHeight = request.titleHeight;
    // At this limit, with a title of 16 and a line of 12, the plot is still 4 pixels high.
    if (inner.Height() < titleHeight + 2 * line || inner.Width() <= 0)
        return {};

    MChartAreas areas;
    areas.title = { inner.left, inner.top, inner.right, inner.top + titleHeight };
    if (request.hasBadge) {
        areas.badge = { CPoint(inner.left, inner.top), CSize(titleHeight, titleHeight) };
        areas.badge.DeflateRect(1, 1);
        areas.title.left = std::min<int>(inner.left + titleHeight, inner.right);
    }
    areas.timeAxis = { inner.left - timeWidth / 2, inner.bottom - line, inner.right, inner.bottom };
    areas.plot = { inner.left, inner.top + titleHeight + 2, inner.right, inner.bottom - line - line / 2 };
    areas.quote = { inner.left, areas.plot.top + 1, inner.right,
        std::min<int>(areas.plot.top + 1 + titleHeight, areas.plot.bottom) };
    if (request.hasVolume)
        areas.volume = { inner.left, areas.plot.bottom - areas.plot.Height() / 2, inner.right, areas.plot.bottom };
    return areas;
}

TitleRoom ChooseTitleRoom(int width, int name, int price, int change, int ratio)
{
    constexpr int Gap = 8;
    // Change and ratio go together: widths of 60, 40, 40 and 50 need 222 pixels, and below that
    // the price alone needs 108.
    if (name + price + change + ratio + 4 * Gap <= width)
        return TitleRoom::All;
    return name + Gap + price <= width ? TitleRoom::Price : TitleRoom::NameOnly;
}

CRect MChartGrid::GetCellRect(int cell) const
{
    constexpr int Narrowest = 30, Lowest = 20;
    // Both counts must be at least 1. Three columns in 302 pixels are (302 - 2) / 3 = 100 wide and
    // start at 0, 101 and 202. With the minimum size, cells can reach beyond the area.
    int width = std::max((area.Width() - columns + 1) / columns, Narrowest);
    int height = std::max((area.Height() - rows + 1) / rows, Lowest);
    CPoint corner(area.left + cell % columns * (width + 1), area.top + cell / columns * (height + 1));
    return { corner, CSize(width, height) };
}

int CalcScaleTop(double largestChange)
{
    constexpr int Percent = 100, Largest = 10'000'000;
    // Capped before the cast, which also keeps the later product with 100 in LayOut within an int.
    auto change = static_cast<int>(std::min<double>(largestChange, Largest));
    if (largestChange <= 0)
        return 0;
    // Rounds up: 100 stays 100, 101 becomes 200, and a fraction below 1 still gives 100.
    return std::max((change + Percent - 1) / Percent, 1) * Percent;
}

std::int64_t CalcVolumeTop(std::int64_t largest)
{
    if (largest <= 0)
        return 6;
    // 100 becomes 120; for 3 the integer division gives 3 again, so the top is 4.
    return std::max(largest * 12 / 10, largest + 1);
}
