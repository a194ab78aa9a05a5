#pragma once

#include "platform/afx.h"

#include <climits>

class CColorSet;
class CQuoteDataBuf;
class CQuoteDataItem;
class CStockKey;

// Where one cell of a quote table takes its content from: the row buffer when it holds the cell, else the symbol
// itself.
struct QuoteCellSource {
    int field = 0;
    std::string_view symbol; // shown as code and name while nothing else is known
    CStockKey* key = nullptr;
    const CQuoteDataBuf* buffer = nullptr; // scales the bars
    const CQuoteDataItem* item = nullptr;
};

struct QuoteCellText {
    bool HasValue() const { return value != INT_MIN && text != "--"; }

    CString text = "--";
    COLORREF color = 0;
    int value = INT_MIN;
};

QuoteCellText FormatQuoteCellText(const QuoteCellSource& source, const CColorSet& colors);
