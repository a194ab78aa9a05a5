#pragma once

#include "panes/quote/QuoteGridPane.h"

class CColorSet;

// The day of a symbol as one small candle.
struct QuoteCandle {
    static std::optional<QuoteCandle> Of(CStockKey* key, const QuoteKBar& bar); // none before the first trade
    void Draw(CDC* dc, const CColorSet& colors, const CRect& cell, bool isOutline = false) const;

    QuoteKBar bar;
    double top = 0; // the prices at the edges of the cell
    double bottom = 0;
};
