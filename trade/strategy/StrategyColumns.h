#pragma once

#include "libs/tradegrid/ReportColumn.h"

// The columns of the strategy grids.

extern const std::vector<ZoltFieldReport> StrategyTrackDetailColumns, StrategyTrackTotalColumns,
    StrategyRecordEditColumns;
