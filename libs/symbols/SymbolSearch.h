#pragma once

#include "libs/market/Feed.h"
#include "platform/text/string.h"

#include <span>
#include <vector>

// Symbols whose code or name holds the text, best first: as a whole, codes that begin so, names that begin so, the
// rest; alike ones in the order of the exchanges. Exchange -1: all that are offered. Several words must all fit.
std::vector<market::SymbolNo> FindSymbols(const market::Feed& feed, std::string_view text, int exchange,
    std::span<const int> exchangeOrder, std::size_t most);

// A code without its suffix.
inline std::string_view CodeOf(const market::Symbol& symbol)
{
    return std::string_view(symbol.id).substr(0, symbol.id.rfind('.'));
}

// Clients leave out the zeros in front: 700 is 0700.
CString FillHongKongCode(const CString& code);
// The exchange itself has one more: 00700 is 0700, too. Elsewhere such a code may be, or begin, that of a fund.
CString ReadHongKongCode(const CString& code);
