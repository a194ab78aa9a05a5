#pragma once

#include "platform/afx.h"
#include "platform/ctl/static.h"

// A grid of characters, like the screen of a terminal. One that is as wide as two takes two cells.
class CTextWnd : public CStatic {
public:
    bool SetFont(const CString& face);
    bool SetGridSize(int rows, int columns); // blank, and as large as the window then is
    bool ResetRows();
    // What goes beyond the end of the row is dropped.
    bool SetText(int row, int column, const CString& text, bool redraws = true);

    CSize GetPixelSize() const { return { m_columns * m_cell.cx, static_cast<int>(m_rows.size()) * m_cell.cy }; }
    CString GetRowText(int row) const;
    void Draw(CDC* dc) const;

private:
    using Row = std::vector<CString>; // by cell; the second cell of a wide character is empty

    bool IsValidCell(int row, int column) const;
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }

    CFont m_font;
    CSize m_cell;
    std::vector<Row> m_rows;
    int m_columns = 0;

    DECLARE_MESSAGE_MAP()
};
