#pragma once

#include "libs/market/Feed.h"
#include "platform/text/string.h"

#include <span>
#include <vector>

class CSymbolTableMgr;

// Symbols whose code or name holds the text, best first: what it names as a whole, codes that begin so, names that
// begin so, the rest; alike ones in the order of the exchanges, and only from these. Several words must all fit.
std::vector<market::SymbolNo> FindSymbols(
    const market::Feed& feed, std::string_view text, std::span<const int> exchanges, std::size_t most);

// The id of the only symbol that the text names as a whole: by its code, its name or both. Empty: none, or several.
CString ReadSymbol(const CSymbolTableMgr& table, const CString& text);

// What a typed or pasted text names: one symbol by its code, its name or both, or many by their codes.
struct EnteredSymbols {
    static EnteredSymbols Read(const CSymbolTableMgr& table, const CString& typed);

    std::vector<CString> ids;
    CString unknown; // of many codes
};

// What the exchange with this suffix calls the code. In Hong Kong clients leave out the zeros in front, and the
// exchange itself has one more: 700 and 00700 are 0700. Elsewhere such a code may be that of a fund.
CString ToCodeOf(std::string_view suffix, const CString& typed);
