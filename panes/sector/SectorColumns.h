#pragma once

#include <vector>

enum SectorColumn {
    SectorName,
    SectorTime,
    SectorIndex,
    SectorChange,
    SectorChangeRatio,
    SectorTurnover,
    SectorShare,
    SectorAverageShare,
    SectorShareDifference,
    SectorBar,
    SectorColumnCount,
};

// The width of each column; those with 0 are not wanted. The less important ones give way, and the others share what is
// left over.
std::vector<int> FitSectorColumns(std::vector<int> widths, int room);
