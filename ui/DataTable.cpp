/*
 * Draws a table of texts into a rectangle, measuring it afresh with each drawing. Draw has Measure
 * find the widths and the row height, LayoutNatural turn them into the first row's cells, and
 * DrawColumn step each cell down its column. At picks fonts, colours and texts from the lists and
 * falls back on defaults. Fonts are held as plain pointers, so they must outlive the drawing.
 */
#include "ui/DataTable.h"

#include "platform/gdi/guards.h"

#include <numeric>

namespace {

constexpr int RowPadding = 4;
constexpr COLORREF DefaultColor = RGB(0, 0, 255);

CSize MeasureText(CDC& dc, CFont* font, const CString& text)
{
    CContextObjHandler<CFont> selected(&dc, font);
    return text.IsEmpty() ? CSize() : dc.GetTextExtent(text);
}

}

CDataTable::CDataTable()
{
    LOGFONT face { .lfHeight = 15, .lfWeight = FW_BOLD, .lfFaceName = "新細明體" };
    m_defaultFont.CreateFontIndirect(&face);
}

void CDataTable::SetFonts(CFont* main, CFont* digit)
{
    m_mainFont = main;
    m_digitFont = digit;
}

void CDataTable::SetSize(int rows, int columns)
{
    m_rows = rows;
    m_columns = columns;
}

template <class Value> Value CDataTable::At(const Cells<Value>& cells, int row, int column, Value otherwise) const
{
    // Column by column: with 3 rows, row 1 of column 2 is entry 2 * 3 + 1 = 7.
    auto index = static_cast<std::size_t>(cells.isPerColumn ? column : column * m_rows + row);
    return index < cells.values.size() ? cells.values[index] : otherwise;
}

int CDataTable::GetTotalWidth() const
{
    return m_naturalWidths.empty() ? -1 : std::reduce(m_naturalWidths.begin(), m_naturalWidths.end());
}

bool CDataTable::Draw(CDC* dc, const CRect& rect)
{
    if (!dc || rect.IsRectEmpty() || m_texts.values.empty())
        return false;
    Measure(*dc);
    // LayoutNatural appends, so the cells of the previous drawing have to go first.
    m_columnRects.clear();
    if (m_columns > 0)
        LayoutNatural(rect);
    for (int column = 0; auto cell : m_columnRects) {
        cell.right = std::min(cell.right, rect.right);
        if (cell.right > cell.left)
            DrawColumn(*dc, column, cell, rect.bottom);
        ++column;
    }
    return true;
}

void CDataTable::Measure(CDC& dc)
{
    m_wideWidth = MeasureText(dc, m_mainFont, "國").cx;
    m_digitWidth = MeasureText(dc, m_digitFont, "0").cx;
    m_textWidths.clear();
    m_naturalWidths.clear();
    int height = 0;
    for (int column = 0; column < m_columns; ++column) {
        int width = 0;
        for (int row = 0; row < m_rows; ++row) {
            auto size = MeasureText(dc, At(m_fonts, row, column, m_mainFont), At(m_texts, row, column, CString()));
            width = std::max<int>(width, size.cx);
            height = std::max<int>(height, size.cy);
        }
        m_textWidths.push_back(width);
        m_naturalWidths.push_back(width > 0 ? width + m_wideWidth : 0);
    }
    m_rowHeight = height + RowPadding;
}

bool CDataTable::LayoutNatural(const CRect& rect)
{
    int filled = m_columns - static_cast<int>(std::ranges::count(m_naturalWidths, 0));
    // Columns without text get no share. With 300 pixels, a total of 240 and 3 filled columns,
    // each gains 20; when room is lacking the share is 0 and Draw cuts off what sticks out.
    int share = filled > 0 ? std::max(rect.Width() - GetTotalWidth(), 0) / filled : 0;
    for (int left = rect.left; int width : m_naturalWidths) {
        m_columnRects.emplace_back(CPoint(left, rect.top), CSize(width > 0 ? width + share : 0, m_rowHeight));
        left = m_columnRects.back().right;
    }
    return filled > 0;
}

void CDataTable::DrawColumn(CDC& dc, int column, CRect cell, int bottom) const
{
    // The comparison is strict: with rows of 20 from 0 and a bottom at 60, two rows are drawn,
    // since the third would end on the bottom itself.
    for (int row = 0; row < m_rows && cell.bottom < bottom; ++row, cell.OffsetRect(0, cell.Height())) {
        CContextObjHandler<CFont> selected(&dc, At(m_fonts, row, column, m_mainFont));
        CColorText color(&dc, At(m_colors, row, column, DefaultColor));
        dc.DrawText(Squeeze(dc, At(m_texts, row, column, CString()), cell.Width()), cell,
            DT_CENTER | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
    }
}

// Dots stand for a text of which too little would be left.
CString CDataTable::Squeeze(CDC& dc, const CString& text, int width) const
{
    // The caller must have selected the cell's font, as the text is measured with it below. With
    // an ideograph of 16, a cell of 25 or more takes the whole text and leaves any cutting to
    // DrawText.
    if (text.IsEmpty() || 2 * width > 3 * m_wideWidth)
        return text;
    if (dc.GetTextExtent(text).cx > m_digitWidth)
        return width > m_wideWidth ? ".." : width >= m_digitWidth ? "." : "";
    return width > m_digitWidth ? text : CString(2 * width >= m_digitWidth ? "." : "");
}
