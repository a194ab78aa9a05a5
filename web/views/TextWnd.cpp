/*
 * Holds a text as rows of cells and draws it cell by cell, so that columns line up in a font of
 * uneven widths too. SetFont measures the cell and has to come before SetGridSize, which sizes the
 * window by it. SetText splits UTF-8 text into characters, and Draw centers each in the cells it
 * takes.
 */
#include "web/views/TextWnd.h"

#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

BEGIN_MESSAGE_MAP(CTextWnd, CStatic)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

namespace {

int GetLengthOfCharacter(unsigned char first)
{
    // The first byte of a UTF-8 character tells its length: "國" starts with 0xE5 and has three
    // bytes.
    return first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
}

int GetCells(const CString& character)
{
    // Judged by bytes: a character of three or four takes two cells, a shorter one takes one.
    return character.GetLength() > 2 ? 2 : 1;
}

}

bool CTextWnd::SetFont(const CString& face)
{
    if (!GetSafeHwnd())
        return false;
    // In tenths of a point, so 12 points.
    constexpr int DecipointHeight = 120;
    m_font.DeleteObject();
    m_font.CreatePointFont(DecipointHeight, face);
    CClientDC dc(this);
    CContextObjHandler<CFont> selected(&dc, &m_font);
    TEXTMETRIC metrics;
    dc.GetTextMetrics(&metrics);
    // Half an ideograph, so that columns stand below one another.
    int half = (dc.GetTextExtent("國").cx + 1) / 2;
    // Half an ideograph is rounded up, 15 pixels to 8, so that two cells hold a whole one.
    m_cell = { std::max<int>(dc.GetTextExtent("0").cx, half), metrics.tmHeight + metrics.tmExternalLeading };
    return true;
}

bool CTextWnd::SetGridSize(int rows, int columns)
{
    if (!GetSafeHwnd() || rows <= 0 || columns <= 0)
        return false;
    m_rows.resize(static_cast<std::size_t>(rows));
    m_columns = columns;
    SetWindowPos(nullptr, 0, 0, columns * m_cell.cx, rows * m_cell.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Rows that resize kept still have the old number of columns; this gives them the new one.
    return ResetRows();
}

bool CTextWnd::ResetRows()
{
    for (auto& row : m_rows)
        row.assign(static_cast<std::size_t>(m_columns), " ");
    if (GetSafeHwnd())
        Invalidate(FALSE);
    return !m_rows.empty() && m_columns > 0;
}

bool CTextWnd::IsValidCell(int row, int column) const
{
    return row >= 0 && row < std::ssize(m_rows) && column >= 0 && column < m_columns;
}

bool CTextWnd::SetText(int row, int column, const CString& text, bool redraws)
{
    if (!IsValidCell(row, column))
        return false;
    auto& cells = m_rows[row];
    for (int place = 0; place < text.GetLength();) {
        auto character = text.Mid(place, GetLengthOfCharacter(static_cast<unsigned char>(text[place])));
        // Goes by what Mid returned, which is shorter if the text ends within a character.
        place += character.GetLength();
        int width = GetCells(character);
        // A wide character isn't split: in ten columns, one at column 9 would need 11, so the row
        // ends before it.
        if (column + width > m_columns)
            break;
        cells[column] = character;
        // Empty rather than blank, so that GetRowText adds no space behind the wide character.
        if (width > 1)
            cells[column + 1].Empty();
        column += width;
    }
    if (redraws && GetSafeHwnd())
        Invalidate(FALSE);
    return true;
}

CString CTextWnd::GetRowText(int row) const
{
    CString text;
    if (IsValidCell(row, 0)) {
        for (auto& cell : m_rows[row])
            text += cell;
    }
    return text;
}

void CTextWnd::Draw(CDC* dc) const
{
    auto* colors = GetColorSetOf(const_cast<CTextWnd*>(this));
    if (!colors)
        return;
    dc->FillSolidRect(CRect(CPoint(), GetPixelSize()), colors->GetColor(ColorPaneBack));
    CColorText textColor(dc, colors->GetColor(ColorPlain));
    int mode = dc->SetBkMode(TRANSPARENT);
    CContextObjHandler<CFont> selected(dc, const_cast<CFont*>(&m_font));
    for (int top = 0; auto& row : m_rows) {
        for (int left = 0; auto& cell : row) {
            // A letter 4 pixels wide in a cell of 8 starts 2 pixels to the right.
            if (!cell.IsEmpty() && cell != " ")
                dc->TextOut(left + (GetCells(cell) * m_cell.cx - dc->GetTextExtent(cell).cx) / 2, top, cell);
            left += m_cell.cx;
        }
        top += m_cell.cy;
    }
    dc->SetBkMode(mode);
}

void CTextWnd::OnPaint()
{
    CPaintDC dc(this);
    Draw(&dc);
}
