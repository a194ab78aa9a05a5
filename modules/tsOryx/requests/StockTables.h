#pragma once

#include "modules/tsOryx/requests/RecordTable.h"

// The rows of today's securities orders and fills, whichever page lists them.

namespace oryx {

extern const RecordTable<CResultOrder> StockOrderRows;
extern const RecordTable<CResultOrder> StockOrderRowsInShares;
extern const RecordTable<CResultStockOrderDetail> StockEventRows;
extern const RecordTable<CResultMatch> StockFillRows;

// The same columns for a page that counts shares whatever the trade type.
RecordTable<CResultOrder>::Columns InSharesAlready(RecordTable<CResultOrder>::Columns columns);

}
