#pragma once

#include "platform/text/string.h"

class CStockAttr;

// What an order names: the contract that a continuous symbol shows, else the symbol itself.
CString GetTradedSymbol(const CStockAttr& symbol);

// Its id on the board where its stock is today; an unknown one as it is.
CString GetPresentId(const CString& id);
// That one when its stock has gone there since the symbol was taken; empty: it is still there.
CString GetMovedId(const CStockAttr& symbol);
