#pragma once

#include "platform/text/string.h"

class CStockKey;

// The tool tip of a symbol in a table: a line for each main figure.
CString GetSymbolTip(CStockKey& key, bool showsState = true);
