#pragma once

#include "charts/engine/Plot.h"

// Draws the Xs and Os of a point-and-figure chart, one in each cell.
class OXSymbols {
public:
    OXSymbols(const Plot& plot, int cell);

    // The cells from row to row, as far as they lie in the clip.
    void DrawColumn(int left, int top, int bottom, bool isRising) const;

private:
    const Plot& m_plot;
    int m_cell;
    std::vector<POINT> m_ring; // in the cell at 0,0
};
