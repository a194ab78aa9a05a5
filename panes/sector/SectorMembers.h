#pragma once

#include "libs/quotes/StockKey.h"

#include <optional>

// The symbols that a database item (market::ItemSubIndustries, ItemConstituents) of an industry names: its
// sub-industries or its companies. Unknown ones are left out.
std::vector<CString> ReadMembers(CStockKey& industry, int item);

// What a symbol has traded today in the unit of that market's indexes; none before its first trade.
std::optional<double> ReadTurnover(CStockKey& key, CStockKey& marketIndex);

// The part of its market's turnover that it usually has, in percent.
std::optional<double> ReadUsualShare(CStockKey& key);
