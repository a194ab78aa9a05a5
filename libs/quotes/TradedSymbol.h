#pragma once

#include "platform/text/string.h"

class CStockAttr;

// What an order names: the contract that a continuous symbol shows, else the symbol itself.
CString GetTradedSymbol(const CStockAttr& symbol);
