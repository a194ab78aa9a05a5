#pragma once

#include "pages/pane/ToolData.h"

class CToolPaneBase;

// The figures that a chart's pane keeps for its symbol. Each change is stored in the page and repaints the chart.

bool FillDefaultColors(const CToolPaneBase& host, ToolData& record); // false: its type has none
bool IsDuplicate(const CToolPaneBase& host, const ToolData& record); // a line that would lie on another
bool HasRoomForRecord(CToolPaneBase& host); // else the user is told
void CommitRecord(CToolPaneBase& host, ToolData record);
void ReplaceRecord(CToolPaneBase& host, int index, ToolData record);
void RemoveRecord(CToolPaneBase& host, int index);
