#pragma once

#include "util/ColorSet.h"

#include <climits>

class CFontRef;
class CStockAttr;
class CStockKey;

constexpr int MarketOrderPrice = 999999999; // in place of a bid or ask
constexpr int NoColor = -1;

// What one cell of a table shows. Colors are ids of the color set.
struct ValueCell {
    CString text;
    int color = ColorValue;
    int boxColor = NoColor; // behind the text, and as wide
    UINT align = DT_RIGHT;
    bool isDigits = true; // else in the text face
    int field = 0; // of the quote, where a click may take its price
    COLORREF userColor = CLR_NONE; // chosen for the field, in place of `color`

    bool operator==(const ValueCell&) const = default;
};

// What prices are colored against.
struct PriceLimits {
    static PriceLimits Of(CStockKey& key);
    static PriceLimits OfOddLots(CStockKey& key);

    int reference = INT_MIN;
    int upLimit = INT_MIN;
    int downLimit = INT_MIN;

    bool operator==(const PriceLimits&) const = default;
};

ValueCell LabelCell(const CString& text, int color = ColorPlain, UINT align = DT_RIGHT);
ValueCell LabelCell(UINT stringId, int color = ColorPlain, UINT align = DT_RIGHT);
ValueCell MissingCell(); // "--"
// Up or down against the reference, on a box at a limit; "--" without a price, "市價" for a market order.
ValueCell PriceCell(const CStockAttr& symbol, int price, const PriceLimits& limits);
// In the unit that quote lists show for that field.
ValueCell VolumeCell(CStockKey& key, double volume, int field, int color = ColorValue);
// An emerging stock's has its odd shares as decimals. Below 0: none.
double GetQuoteVolume(CStockKey& key, int field);
// The same of the live quote.
ValueCell QuotePriceCell(CStockKey& key, int field, const PriceLimits& limits);
ValueCell QuoteVolumeCell(CStockKey& key, int field, int color = ColorValue);

int GetDirectionColor(std::int64_t difference); // up, down or ColorValue
int GetSideColor(int tradeSide);

// A text that is too wide for even one character and an ellipsis becomes the ellipsis alone. In the selected font.
CString FitCellText(CDC* dc, const CString& text, int width, bool isDigits);

// Measures cells in the two faces of a pane.
class CellMetrics {
public:
    CellMetrics(CFontRef& textFont, CFontRef& digitFont)
        : m_textFont(textFont)
        , m_digitFont(digitFont)
    {
    }

    // Each with a pixel to spare.
    int GetTextHeight() const;
    int GetDigitHeight() const;
    int GetLineHeight() const { return std::max(GetTextHeight(), GetDigitHeight()); }
    int GetWidth(const ValueCell& cell) const;

protected:
    CFontRef& m_textFont;
    CFontRef& m_digitFont;
};

// Draws them. The context is as before when it ends.
class CellPainter : public CellMetrics {
public:
    CellPainter(CDC* dc, const CColorSet& colors, const CellMetrics& fonts);
    ~CellPainter();
    CellPainter(const CellPainter&) = delete;
    CellPainter& operator=(const CellPainter&) = delete;

    // On whatever background is there; shortened when it doesn't fit.
    void Draw(const ValueCell& cell, const CRect& rect);
    void Fill(const CRect& rect, int color);
    void FillFramed(const CRect& rect, int color, int frameColor);

    CDC* GetDC() const { return m_dc; }
    const CColorSet& GetColors() const { return m_colors; }

private:
    CDC* m_dc;
    const CColorSet& m_colors;
    CFont* m_oldFont;
    COLORREF m_oldColor;
    int m_oldMode;
};
