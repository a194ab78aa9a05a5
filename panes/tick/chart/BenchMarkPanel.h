#pragma once

#include "platform/afx.h"

class CColorSet;
class CFontRef;
class CStockKey;
class CTickModeData;

// How many cells of a row are whole, how wide they are and how far apart.
struct PanelColumns {
    static PanelColumns Fit(int width, int cellWidth, int gap, int columns);
    bool operator==(const PanelColumns&) const = default;

    int count = 0;
    int cellWidth = 0;
    int gap = 0;
};

// The texts above the benchmark's chart, as they read at one moment: its name, six fields of its quote and, for the
// market index, the market's orders.
class BenchMarkPanel {
public:
    BenchMarkPanel(CStockKey& key, const CTickModeData& settings, const CColorSet& colors, int width);

    int GetHeight() const;
    CRect GetTitleRect() const;
    std::vector<CRect> FindChanges(const BenchMarkPanel& before) const;
    void Draw(CDC& dc, bool isTitleHot) const;

private:
    static constexpr int Columns = 3;

    struct Cell {
        CString head;
        CString value;
        COLORREF color = 0;
        int field = 0;
        int mark = 0; // decides the sign beside a price or a change
        bool isText = false; // a column's head in the place of a value
        bool operator==(const Cell&) const = default;
    };

    Cell ReadQuoteCell(int field) const;
    COLORREF ChooseVolumeColor() const;
    void ReadStatistics();
    void Measure();
    int GetMarkRoom(const Cell& cell) const;
    CRect GetCellRect(std::size_t index) const; // empty where it has no room
    void DrawCell(CDC& dc, const Cell& cell, const CRect& rect) const;

    CStockKey* m_key;
    const CColorSet* m_colors;
    CFontRef* m_titleFont;
    CFontRef* m_textFont;
    CFontRef* m_digitFont;
    int m_width;
    CString m_title;
    COLORREF m_titleColor;
    std::vector<Cell> m_cells; // row by row
    int m_rowHeight = 0;
    int m_headWidth = 0;
    PanelColumns m_columns;
};
