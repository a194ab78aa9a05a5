/*
 * Lays out the columns of three strategy report grids as constant tables. The second value in a
 * row counts up from 0 within its table, and the third is a number that no other row in these
 * tables shares.
 */
#include "trade/strategy/StrategyColumns.h"

// The first row is the odd one out: it has the check column class, and 0 where the others have -1.
const std::vector<ZoltFieldReport> StrategyTrackDetailColumns {
    { RUNTIME_CLASS(CQotRepColCheck), 0, 51026, 36, 0, false, AlignCenter, true, true, false },
    { RUNTIME_CLASS(CQotReportCol), 1, 63682, 76, -1, true, AlignCenter, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 2, 63683, 180, -1, false, AlignLeft, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 3, 63684, 64, -1, false, AlignRight, false, false, true },
    { RUNTIME_CLASS(CQotReportCol), 4, 63685, 85, -1, false, AlignRight, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 5, 63686, 96, -1, true, AlignRight, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 6, 63687, 38, -1, false, AlignCenter, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 7, 63688, 38, -1, false, AlignCenter, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 8, 63689, 38, -1, false, AlignCenter, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 9, 63690, 38, -1, false, AlignCenter, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 10, 63691, 70, -1, false, AlignLeft, false, true, true },
};

// Counts from 0 again, so an index names a column only together with its table: 1 is 63701 here
// but 63682 above.
const std::vector<ZoltFieldReport> StrategyTrackTotalColumns {
    { RUNTIME_CLASS(CQotReportCol), 0, 63700, 180, -1, true, AlignLeft, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 1, 63701, 85, -1, true, AlignRight, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 2, 63702, 85, -1, true, AlignRight, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 3, 63703, 64, -1, false, AlignRight, false, true, true },
};

// The last two columns have true as their eighth value, as the check column of the first table
// does.
const std::vector<ZoltFieldReport> StrategyRecordEditColumns {
    { RUNTIME_CLASS(CQotReportCol), 0, 63695, 180, -1, false, AlignLeft, false, true, true },
    { RUNTIME_CLASS(CQotReportCol), 1, 63696, 100, -1, false, AlignRight, true, true, true },
    { RUNTIME_CLASS(CQotReportCol), 2, 63697, 110, -1, false, AlignRight, true, true, true },
};
