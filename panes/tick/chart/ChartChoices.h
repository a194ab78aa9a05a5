#pragma once

class CStockAttr;
class CStockKey;
class CTickModeData;
class CWnd;

// What the user chooses for the intraday chart by symbol, and what is remembered of it.

bool SupportsIndicator(const CStockAttr& symbol);
// Keeps the indicator that the settings name if the symbol offers it; else takes the last one of its type, or the
// type's first. True when that is another one.
bool SelectIndicatorForSymbolType(CTickModeData& settings, const CStockAttr& symbol);

// The symbols that can be drawn beside that one, and which list of them is. Without a key there are none.
void ReadBenchmarks(CTickModeData& settings, CStockKey* key, bool takesStoredMarks);

// Each runs its dialog over `pane`, which owns the settings and shows their symbol. True when something was changed;
// never when the pane has ended meanwhile.
bool ChooseIndicator(CWnd& pane, CTickModeData& settings);
bool ChooseBenchmarks(CWnd& pane, CTickModeData& settings);
