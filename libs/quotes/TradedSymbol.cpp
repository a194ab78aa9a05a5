/*
 * Gets ids from a symbol object or from the present symbol table, falling back on the plain id
 * when there is nothing better.
 */
#include "libs/quotes/TradedSymbol.h"

#include "libs/quotes/StockAttr.h"
#include "libs/quotes/StockSource.h"

CString GetTradedSymbol(const CStockAttr& symbol)
{
    CString id;
    symbol.GetReadID(id);
    if (id.IsEmpty())
        symbol.GetID(id);
    return id;
}

CString GetPresentId(const CString& id)
{
    auto symbol = stock_source::Find(id.GetString());
    return symbol == market::NoSymbol ? id : CString(stock_source::GetSymbols()->At(symbol).id);
}

CString GetMovedId(const CStockAttr& symbol)
{
    CString id;
    if (!stock_source::HasMoved(symbol.GetSymbolNo()))
        return id;
    // Reached only for a moved symbol, so an empty result always comes from the return above or
    // from an empty id.
    symbol.GetID(id);
    return GetPresentId(id);
}
