#pragma once

#include "panes/tick/tables/TickTable.h"
#include "panes/tick/tables/TradeRows.h"

// What the lists of trades have in common.

std::vector<int> GetTradeFields(int symbolType);
TableColumn MakeColumn(int field, UINT titleId, UINT align = DT_RIGHT);
std::vector<TableColumn> MakeTradeColumns(const std::vector<int>& fields, int symbolType);

// Volumes of indexes and currencies take their color from the price of the trade before.
ValueCell GetTradeCell(CStockKey& key, RecordRef trade, RecordRef before, int field, const PriceLimits& limits);

bool IsHKStock(const CStockAttr& symbol);
