#pragma once

#include "platform/text/string.h"

class CStockAttr;
class CStockKey;

// What alerts read of a symbol, as the user reads it: a price with its point, a ratio in percent.

constexpr int QuoteNow = -1; // instead of a trade

double ToShownValue(CStockKey& key, int field, int value);
double ValueOf(CStockKey& key, int field);
double ValueOfTrade(CStockKey& key, int trade, int field);
double ReadWatched(CStockKey& key, int trade, int field); // what a condition is compared with
double ReadPresent(CStockKey& key, int field); // what a new condition begins with
// Windows show volumes of foreign stocks in shares, and those of an index in hundreds of millions.
CString GetUnitText(const CStockAttr& symbol, int field);
