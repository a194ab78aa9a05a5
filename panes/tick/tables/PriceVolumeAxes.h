#pragma once

#include <vector>

class CStockAttr;

// The axes of the chart of the volume at each price.

double CalcVolumeAxisMax(double largestVolume);
// Into how many equal parts it is divided, 0 to 8. The widths are those of the plot, of "00" and of the maximum's text.
int CalcVolumeLabelCount(double axisMax, int plotWidth, int gapWidth, int labelWidth);
// The prices of the grid lines between the two, with room for that many.
std::vector<int> CalcGridPrices(const CStockAttr& symbol, int bottom, int top, int room);
