#pragma once

#include "platform/afx.h"

enum class MiniChartSide { Choose, RightOfMini, LeftOfMini };

// Where a chart of that size stands, asked for at a point of the screen: inside the monitor, beside the point and the
// mini window.
CPoint PlaceMiniChart(
    CSize size, CPoint anchor, const CRect& monitor, const CRect& mini, MiniChartSide side = MiniChartSide::Choose);
