#pragma once

#include "libs/orders/Order.h"
#include "panes/option/grids/OptSpreadQuoteGrid.h"

// Orders of several legs from an option chain. Nothing here sends one.

// `opening` is the table's price, below zero for one that costs money.
COrder MakeSpreadOrder(int kind, const SpreadRow& row, double opening);

// A call and a put against the futures of their month, all at the market; `column` is ColumnLongSpread or
// ColumnShortSpread. Empty when one of them has no price.
std::vector<COrder> MakeArbitrageOrders(int column, CStockKey& call, CStockKey& put, CStockKey& futures);
