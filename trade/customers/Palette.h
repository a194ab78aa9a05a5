#pragma once

#include "platform/base/types.h"

struct CMatchReportShowItem;

// The columns of a fill report.
enum FillColumn {
    FillQuery,
    FillTime,
    FillOrder,
    FillAccount,
    FillKind,
    FillProduct,
    FillSide,
    FillPrice,
    FillQuantity,
    FillColumnCount,
};

// Of a text, in a style of the color set.
COLORREF FillReportCellColor(int style, int column, int side);
