#pragma once

#include "ui/grid/TickGrid.h"

// The quotes of a panel beside the sector table. What a turnover share differs from the usual one is colored by its
// sign.
class CSectorIdxInfoGrid : public CTickGrid {
public:
    using CTickGrid::CTickGrid;

    void ShowTriangles(bool isShown) { m_showsTriangles = isShown; } // before changes

protected:
    CRect DrawValue(CDC* dc, const Cell& cell) override;

private:
    bool m_showsTriangles = true;
};
