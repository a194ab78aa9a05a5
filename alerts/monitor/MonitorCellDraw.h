#pragma once

#include "alerts/monitor/trades/MatchCells.h"

class CDC;
class CFontRef;

struct MonitorCellLook {
    CFontRef* font = nullptr;
    COLORREF color = 0;
    bool isLabel = false; // a text at the left of its cell, not a number
    bool isHot = false;
    bool hasTriangle = false; // where it tells a change
};

void DrawMonitorCell(CDC& dc, const CColorSet& colors, CRect rect, MatchCell cell, const MonitorCellLook& look);
