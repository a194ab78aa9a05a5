#pragma once

#include "platform/ctl/listctrl.h"

#include <map>
#include <set>

// A report list whose editable columns hold colors as text and show them as swatches. A click on one opens the colors
// to choose from; the parent hears of a choice by WM_COMMAND with the code XTN_COLORCHOSEN, and can ask meanwhile for
// the cell.
class CColorListCtrl : public CListCtrl {
public:
    void SetColumnEditable(int column) { m_editable.insert(column); }
    bool IsColumnEditable(int column) const { return m_editable.contains(column); }
    // Shown for -1 in that column.
    void SetDefaultColor(int column, COLORREF color) { m_defaults[column] = color; }
    int GetEditedRow() const { return m_row; } // -1 = none
    int GetEditedColumn() const { return m_column; }

    // Beside colors there are -1, -2 and -3, shown as white with black, red with green and green with red.
    void DrawItem(DRAWITEMSTRUCT* draw) override;
    virtual void SetCellValue(int row, int column, int value); // nothing in a column that isn't editable
    virtual BOOL GetCellValue(int row, int column, int& value) const; // FALSE for an empty cell and for -1
    // The colors offered for a cell, and its default; FALSE: the standard ones.
    virtual BOOL GetCellColors(int row, int column, int& count, const COLORREF*& colors, COLORREF& standard) const
    {
        return FALSE;
    }
    virtual void EditCell(int row, int column);
    virtual CString FormatValue(int value) const;
    virtual int ParseValue(const CString& text) const;

protected:
    void PreSubclassWindow() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnLButtonDown(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    DECLARE_MESSAGE_MAP()

private:
    std::set<int> m_editable;
    std::map<int, COLORREF> m_defaults;
    int m_row = -1;
    int m_column = -1;
};
