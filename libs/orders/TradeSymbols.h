#pragma once

#include "libs/broker/gxtypes.h"
#include "libs/market/Types.h"
#include "platform/text/string.h"

#include <memory>

// The pages of an order bar.
enum TradeBarType : int {
    BarStock = 0,
    BarFutures = 1,
    BarFutures2 = 2,
    BarOption = 3,
    BarOption2 = 4,
    BarEmerging = 5,
    BarOverseas = 6,
    BarOddLot = 7,
    BarTypeCount = 8,
    BarDefault = 520,
};

// Of a symbol's type and sub-type.
GX_DEAL TradeTypeToKind(int symbolType, int subType);
GX_TT SymbolTypeToTradeType(int symbolType, int subType);

GX_ACCOUNT AccountKindOf(GX_DEAL market);
inline int DealKindToMarketGroup(int market)
{
    return AccountKindOf(static_cast<GX_DEAL>(market));
}
GX_DEAL DealKindOfBar(int barType);
GX_TT TradeTypeOfBar(int barType);
DWORD SupportBitOfBar(int barType);

// The symbol table, from any thread. Null: unknown.
std::shared_ptr<const market::Symbol> FindSymbol(const CString& id);
// By the id under which it is traded, or its own with or without the suffix.
std::shared_ptr<const market::Symbol> FindTradedSymbol(const CString& code, GX_DEAL market);
// By a broker's code and the exchange that he names beside it, "HK"; overseas the same code stands for several symbols.
std::shared_ptr<const market::Symbol> FindBrokerSymbol(const CString& code, const CString& exchange, GX_DEAL market);
// The shortest text that FindTradedSymbol reads as this very symbol.
CString EntryCodeOf(const CString& id, GX_DEAL market);
GX_DEAL DealKindOf(const market::Symbol& symbol); // GX_DEAL_NONE: no broker trades it
CString CodeOf(const CString& id); // without the suffix
