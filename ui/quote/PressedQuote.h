#pragma once

#include "libs/quotes/StockKey.h"

// What the first click of two has hit. Before the second a live order may move the rows, a longer text the columns, and
// a trade the price.
class PressedQuote {
public:
    PressedQuote() = default;
    PressedQuote(const CString& symbol, int field, CStockKey* key)
        : m_symbol(symbol)
        , m_field(field)
        , m_quote(key ? key->fnDupCopy() : nullptr)
    {
    }

    bool Is(const CString& symbol, int field) const { return symbol == m_symbol && field == m_field; }
    std::unique_ptr<CStockKey> Take() { return std::move(m_quote); } // with its prices of that moment

private:
    CString m_symbol;
    int m_field = -1;
    std::unique_ptr<CStockKey> m_quote;
};
