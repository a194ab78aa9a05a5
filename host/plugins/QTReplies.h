#pragma once

#include "libs/broker/GxProxy2.h"
#include "libs/orders/Order.h"

#include <optional>

// The broker's replies as quick-trade windows get them: what concerns one symbol.

// Without odd lots. An order at a limit of the day has its price.
std::vector<COrder> ReadOrders(ITSResult& result, const CString& symbol);
std::vector<COrder> ReadOrders(const std::deque<GXP_ORDER_RECORD>& records, const CString& symbol);
std::vector<COrder> ReadStockHoldings(ITSResult& result, const CString& symbol);
std::vector<COrder> ReadPositions(ITSResult& result, const CString& symbol);

// Texts in the members of an order: symbolName margin purchase, symbol short sale, accountText and account2 their
// quantities, account a note, that of the second leg whether it may be sold the same day. None without a row.
std::optional<COrder> ReadQuota(const CString& xml);
// The quantity, as origQty.
std::optional<COrder> ReadDayTrade(const CString& xml);
