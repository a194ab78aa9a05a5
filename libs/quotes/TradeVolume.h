#pragma once

class CStockKey;

// Hong Kong reports the trades outside its order book in shares, all others in trading units.
bool IsTradeInShares(CStockKey& key, int set, int index);
// In trading units, so that it can be added up.
int GetTradeLots(CStockKey& key, int set, int index);
