/*
 * Prefers the symbol's read ID and falls back to its plain ID.
 */
#include "libs/qoStock/TradedSymbol.h"

#include "libs/qoStock/StockAttr.h"

CString GetTradedSymbol(const CStockAttr& symbol)
{
    CString id;
    symbol.GetReadID(id);
    if (id.IsEmpty())
        symbol.GetID(id);
    return id;
}
