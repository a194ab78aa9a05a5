#include "libs/quotes/TradedSymbol.h"

#include "libs/quotes/StockAttr.h"

CString GetTradedSymbol(const CStockAttr& symbol)
{
    CString id;
    symbol.GetReadID(id);
    if (id.IsEmpty())
        symbol.GetID(id);
    return id;
}
