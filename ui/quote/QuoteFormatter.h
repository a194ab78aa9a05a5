#pragma once

#include "ui/quote/QuoteDataItem.h"

class CStockKey;
struct CQuoteCell;

// Makes the cells of one symbol as it is at this moment. What all its cells have in common is read once.
class QuoteFormatter {
public:
    QuoteFormatter(CStockKey* key, CStockKey* relatedKey, const CQuoteCell* context = nullptr);

    // Any field. The text of `before`, the cell so far, is taken over where its number is still the same.
    CQuoteDataItem Format(int field, std::int64_t changeStamp = 0, const CQuoteDataItem* before = nullptr) const;
    int GetSymbolType() const { return m_type; }
    void WritePlain() { m_isPlain = true; } // for files: whole figures with their signs, which no arrow shows there

private:
    CQuoteDataItem::Source GetSource(int field) const;
    int GetSourceField(int field) const;
    int Read(int field, CString& text) const;
    int ReadVolume(int field, CString& text, bool countsShares) const;
    int ReadByRule(int field, CString& text) const;
    int ReadTextByRule(int field, CString& text) const;
    bool IsExchangeEntitled() const;
    void FormatTradedValue(double value, CString& text) const;
    void AddAttributes(CQuoteDataItem& cell) const;
    void AddImpliedOrder(CQuoteDataItem& cell, int attribute, int priceField) const;
    int GetDealDirection() const;

    CStockKey* m_key;
    CStockKey* m_relatedKey;
    const CQuoteCell* m_context;
    int m_type = 0;
    int m_subType = 0;
    bool m_hasData = false;
    bool m_isPlain = false;
    bool m_showsTrial = false;
    bool m_isEmerging = false; // its volumes have fractions of a lot
    bool m_isDelayed = false; // the user may not see its order book
    int m_state = INT_MIN;
    int m_deferral = INT_MIN;
    int m_oddLotState = INT_MIN;
    int m_price = INT_MIN;
    int m_upLimit = INT_MIN;
    int m_downLimit = INT_MIN;
};
