#pragma once

#include "platform/afx.h"

#include <vector>

// A small table of texts that its owner draws into a rectangle. Cells are given column by column; lists that are too
// short are filled with defaults.
class CDataTable {
public:
    CDataTable();
    virtual ~CDataTable() = default;

    void SetFonts(CFont* main, CFont* digit);
    void SetSize(int rows, int columns);
    // With `isPerColumn` an entry stands for a whole column.
    void SetCellFonts(std::vector<CFont*> fonts, bool isPerColumn = false)
    {
        m_fonts = { std::move(fonts), isPerColumn };
    }
    void SetCellColors(std::vector<COLORREF> colors, bool isPerColumn = false)
    {
        m_colors = { std::move(colors), isPerColumn };
    }
    void SetCellTexts(std::vector<CString> texts) { m_texts = { std::move(texts) }; }

    bool Draw(CDC* dc, const CRect& rect); // false: there is nothing to draw, or no room
    int GetTotalWidth() const; // that the columns would like; -1 before the first drawing

protected:
    // Fills m_columnRects with the cells of the first row.
    virtual bool LayoutNatural(const CRect& rect);

    int m_rows = 0, m_columns = 0;
    int m_rowHeight = 0;
    int m_wideWidth = 0, m_digitWidth = 0; // of an ideograph, of a digit
    std::vector<int> m_textWidths, m_naturalWidths; // by column; 0 for one without texts
    std::vector<CRect> m_columnRects;

private:
    template <class Value> struct Cells {
        std::vector<Value> values;
        bool isPerColumn = false;
    };
    template <class Value> Value At(const Cells<Value>& cells, int row, int column, Value otherwise) const;

    void Measure(CDC& dc);
    void DrawColumn(CDC& dc, int column, CRect cell, int bottom) const;
    CString Squeeze(CDC& dc, const CString& text, int width) const;

    CFont m_defaultFont;
    CFont *m_mainFont = &m_defaultFont, *m_digitFont = &m_defaultFont;
    Cells<CFont*> m_fonts;
    Cells<COLORREF> m_colors;
    Cells<CString> m_texts;
};
