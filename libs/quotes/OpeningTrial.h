#pragma once

class CStockKey;

// Before its opening a contract has the result of a trial matching where its last trade, bid and ask stand otherwise.
bool IsOpeningTrial(CStockKey& symbol);
// The last price at which it really traded, as quotes have it; INT_MIN before the first trade.
int GetTradedPrice(CStockKey& symbol);
