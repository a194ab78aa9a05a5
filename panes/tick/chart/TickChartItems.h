#pragma once

#include "pages/pane/ChartGeometry.h"

class CColorSet;
class DayChart;

// The inspector's rows for a tick of the chart, or for -1 with every value missing: the trade, the benchmarks and the
// indicator. `value` is where the cursor stands on the scale of that area, a CChartChild::Area.
std::vector<CInspectItem> BuildInspectorItems(
    const DayChart& chart, const CColorSet& colors, int tick, int area, double value);
