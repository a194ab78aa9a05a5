#pragma once

#include "platform/text/string.h"

class CStockAttr;

// What an order names: the contract that a continuous symbol shows, else the symbol itself.
CString GetTradedSymbol(const CStockAttr& symbol);

// Its id on the board to which its stock has gone since it was taken; empty: it is still there.
CString GetMovedId(const CStockAttr& symbol);
