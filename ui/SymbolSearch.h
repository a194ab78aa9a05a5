#pragma once

#include "platform/afx.h"
#include "util/SymbolSearch.h"

// To the window that asked for a search; lParam: a CSearchResultParam, now the window's.
constexpr UINT WM_SYMBOLSEARCH_RESULT = WM_USER + 0x249;

struct CSearchResultParam {
    CString text; // as it was asked for
    std::vector<CString> symbols;
};

// What a search looks for. Ids are "code.exchange".
struct SymbolSearchRequest {
    static constexpr int MostResults = 51; // one more than a list shows

    CString text;
    std::vector<int> exchanges; // in this order; none: all
    CString allowedExchanges; // suffixes separated by commas; empty: no restriction
    int limit = MostResults;
};

// A text that begins with a dot is a code of the exchanges themselves. Slow: for worker threads.
std::vector<CString> FindSymbols(const SymbolSearchRequest& request);
// On the thread pool. False: there is none, and no answer comes.
bool StartSymbolSearch(HWND window, SymbolSearchRequest request);

bool IsExchangeAllowed(const CString& exchange, const CString& allowed);

// Appends the ids in the order of their codes, whatever their case and exchange. FALSE when there are none.
BOOL SortSymbolIDs(const CStringArray& ids, CStringArray& sorted);

// Those of the user's recent symbols whose code, exchange or name contains the text, sorted by code; all for no text.
std::vector<CString> FindRecentSymbols(const CString& text, const CString& allowedExchanges);
// Whether code, exchange or name contain it, without regard to case.
bool MatchesSymbol(const CString& symbol, const CString& text);
CString GetSymbolDisplayName(const CString& symbol); // empty when unknown
