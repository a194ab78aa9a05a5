#pragma once

#include "platform/afx.h"
#include "util/SymbolSearch.h"

// To the window that asked for a search; lParam: a CSearchResultParam, now the window's.
constexpr UINT WM_SYMBOLSEARCH_RESULT = WM_USER + 0x249;

struct CSearchResultParam {
    CString text; // as it was asked for
    std::vector<CString> symbols;
};

// A search through all symbols; ids are "code.exchange". A text that begins with a dot is a code of the exchanges
// themselves. The pool works on a copy, so the window that asked may go at any time.
class CSymbolSearchTask {
public:
    static constexpr int MostResults = 51; // one more than a list shows

    CSymbolSearchTask(HWND target, const CString& text, std::size_t limit = MostResults);

    void SetExchangeOrder(std::vector<int> exchanges) { m_exchanges = std::move(exchanges); } // none: all
    void SetExchangeFilter(const CString& exchanges) { m_filter = exchanges; } // "TW,HK"; empty: no restriction

    bool Queue() const; // false: there is no thread pool, and no answer comes
    void Run() const; // slow; posts the answer

private:
    std::vector<CString> Find() const;

    HWND m_target;
    CString m_text;
    std::size_t m_limit;
    std::vector<int> m_exchanges;
    CString m_filter;
};

bool IsExchangeAllowed(const CString& exchange, const CString& allowed);

// Appends the ids in the order of their codes, whatever their case and exchange. FALSE when there are none.
BOOL SortSymbolIDs(const CStringArray& ids, CStringArray& sorted);

// Those of the user's recent symbols whose code, exchange or name contains the text, sorted by code; all for no text.
std::vector<CString> FindRecentSymbols(const CString& text, const CString& allowedExchanges);
// Whether code, exchange or name contain it, without regard to case.
bool MatchesSymbol(const CString& symbol, const CString& text);
CString GetSymbolDisplayName(const CString& symbol); // empty when unknown
