#pragma once

#include "ui/table/ValueCell.h"

#include <array>

constexpr int ColorQuoteTitle = 91, ColorBidBar = 307, ColorAskBar = 308;

// A value with what may stand beside it.
struct MarkedCell {
    enum Mark : char { NoMark = 0, Rising = '^', Falling = 'v', Even = '=' }; // any other is that letter

    ValueCell value;
    char mark = NoMark; // behind it
    int markColor = ColorValue; // of a letter
    int change = 0; // a triangle before it shows the sign
};

// Texts and figures in their places. A window lays out a new sheet when its data change, and repaints only where that
// differs from the last. What doesn't fit between the top and the bottom of the area is left out; the right edge cuts.
class CellSheet : public CellMetrics {
public:
    struct Item;
    using Figure = void (*)(CellPainter& painter, const Item& item);
    struct Item {
        CRect rect;
        ValueCell cell;
        Figure figure = nullptr; // none: the cell's text
        std::array<int, 2> values {}; // all that the figure depends on, beside the cell's color

        bool operator==(const Item&) const = default;
    };
    enum BarKind { FromLeft = 2, FromRight = 3 };

    CellSheet(const CellMetrics& metrics, const CRect& area);

    const CRect& GetArea() const { return m_area; }
    void SetAir(int pixels) { m_air = pixels; } // that each line gets beside its text
    int GetLineHeight() const { return CellMetrics::GetLineHeight() + m_air; }
    int GetDigitHeight() const { return CellMetrics::GetDigitHeight() + m_air; }
    bool Fits(const CRect& rect) const { return rect.top >= m_area.top && rect.bottom <= m_area.bottom + 1; }
    using CellMetrics::GetWidth;
    int GetWidth(const MarkedCell& cell) const;
    int GetMarkWidth() const;

    void Add(ValueCell cell, const CRect& rect);
    void AddMarked(const MarkedCell& cell, CRect rect);
    void AddMark(char mark, int letterColor, const CRect& rect);
    void AddBar(const CRect& row, int size, int largest, int color, BarKind kind); // a little lower than its row
    void AddFill(const CRect& rect, int color);
    void AddFrame(const CRect& rect, int color);
    void AddFigure(Figure figure, const CRect& rect, int color, std::array<int, 2> values = {});

    void Draw(CellPainter& painter) const;
    std::vector<CRect> FindChanges(const CellSheet& before) const;
    int FindField(CPoint point) const; // 0: none
    bool HasCutText() const; // something is wider than its place

private:
    void Append(Item item);
    int GetTriangleSide() const { return CellMetrics::GetDigitHeight() * 3 / 5; }

    CRect m_area;
    int m_air = 0;
    bool m_hasLostText = false; // there was no place at all
    std::vector<Item> m_items;
};

char GetDeferralMark(int deferral); // the direction in which matching is put off
