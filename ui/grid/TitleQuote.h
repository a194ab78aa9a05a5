#pragma once

#include "ui/grid/PriceMarker.h"
#include "util/ColorSet.h"

class CFontRef;

// What the title of a chart says of the symbol's quote.
struct TitleQuote {
    struct Value {
        CString text = "--";
        int color = ColorValue;
        bool operator==(const Value&) const = default;
    };

    Value time, price, change, ratio, volume;
    CString volumeUnit;
    int limit = 0; // 1 the price is at the upper limit, -1 at the lower one
    int direction = 0; // of the change
    PriceMarker marker;
    int state = 0, deferral = 0;

    bool operator==(const TitleQuote&) const = default;
};
TitleQuote ReadTitleQuote(CStockKey& key);

// Draws its values one by one, each with the marks that belong to it, on whatever is there.
class TitleQuotePainter {
public:
    static constexpr int Gap = 8; // between two values

    TitleQuotePainter(CDC& dc, CFontRef& text, CFontRef& digits, const CColorSet& colors, const TitleQuote& quote);

    int Measure(const TitleQuote::Value& value) const;
    void Draw(const TitleQuote::Value& value, CRect place) const;

private:
    int MeasureText(const TitleQuote::Value& value) const;

    CDC& m_dc;
    CFontRef &m_text, &m_digits;
    const CColorSet& m_colors;
    const TitleQuote& m_quote;
    int m_markWidth;
};
