#pragma once

#include "ui/table/CellSheet.h"

class CColorSet;
class CStockKey;

// A field of the symbol's odd lots, or the board lots' price beside them, as quote panels and titles show it.
MarkedCell ReadOddLotValue(CStockKey& key, const CColorSet& colors, int field);
