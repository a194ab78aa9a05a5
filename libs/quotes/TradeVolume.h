#pragma once

class CStockKey;

// Volumes of indexes are money, in units of 10,000, but for those of most markets abroad.
bool CountsMoney(int symbolType, int subType);

// Hong Kong reports the trades outside its order book in shares, all others in trading units.
bool IsTradeInShares(CStockKey& key, int set, int index);
// In trading units, so that it can be added up.
int GetTradeLots(CStockKey& key, int set, int index);
