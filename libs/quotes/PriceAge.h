#pragma once

class CStockKey;

// Why the price isn't that of now: "e" shown after the day, "d" delayed, "c" after the close, "!" suspended. Else
// empty.
const char* GetPriceAgeMark(CStockKey& key);
