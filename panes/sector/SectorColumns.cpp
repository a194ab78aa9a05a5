/*
 * Fits column widths to the room by dropping whole columns, time first and index last, until the
 * rest fit, and then spreading what is left.
 */
#include "panes/sector/SectorColumns.h"

#include <algorithm>
#include <numeric>

std::vector<int> FitSectorColumns(std::vector<int> widths, int room)
{
    auto getSum = [&] { return std::accumulate(widths.begin(), widths.end(), 0); };
    for (auto column : { SectorTime, SectorChange, SectorChangeRatio, SectorTurnover, SectorShareDifference,
             SectorAverageShare, SectorShare, SectorIndex }) {
        if (getSum() > room)
            widths[column] = 0;
    }
    auto shown = std::ranges::count_if(widths, [](int width) { return width > 0; });
    if (shown == 1) {
        widths[SectorName] = room;
        return widths;
    }
    // Name and time take no even part: with 103 left and 4 takers, each gets 25 and the name the
    // last 3.
    auto takers = shown - 1 - (widths[SectorTime] > 0);
    int left = std::max(0, room - getSum());
    int each = takers > 0 ? left / static_cast<int>(takers) : 0;
    for (int column = SectorIndex; column < SectorColumnCount; ++column)
        widths[column] += widths[column] > 0 ? each : 0;
    widths[SectorName] += left - each * static_cast<int>(takers);
    return widths;
}
