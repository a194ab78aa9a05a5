#pragma once

#include "pages/pane/ChartGeometry.h"

class CColorSet;
class CStockKey;
class DayChart;
class TickList;

// What the inspector tells of a trade of the odd-lot chart, and of the cursor's value in one of its areas.
std::vector<CInspectItem> BuildOddLotItems(
    const DayChart& chart, const CColorSet& colors, int trade, int area, double value);
// The board lots' last trade at that time.
void AddBoardLotItems(std::vector<CInspectItem>& items, const TickList& boardLots, const CColorSet& colors, int time);
CString DescribeOddLot(const TickList& trades, int trade); // for the status bar
CString FormatOddLots(CStockKey& key, double shares, int field);
