#pragma once

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockAttr.h"

#include <algorithm>

// The module that shows a Hong Kong symbol whole; its address names the symbol.
constexpr int HongKongPageModule = 16;

inline bool HasHongKongPage(const CStockAttr& symbol)
{
    constexpr int SubTypes[] = { 2, 201, 203, 204, 205 };
    return symbol.GetSymbolType() == market::TypeGeneralStock && std::ranges::count(SubTypes, symbol.GetSubType());
}
