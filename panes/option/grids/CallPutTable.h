#pragma once

#include "panes/option/grids/OptGrid.h"
#include "panes/option/OptionComputedColumns.h"

class COptionFeed;

// The calls and the puts of a page in two grids that scroll together. The rows on the screen are live; the pane has
// their page, and says which of them these are.
class COptCallPutTable {
public:
    COptCallPutTable(IOptionPane& pane, COptionFeed& feed);

    bool Create() { return m_calls.Create() && m_puts.Create(); } // the windows, as children of the pane
    void Place(const CRect& calls, const CRect& puts); // empty: hidden
    COptGrid& GetGrid(bool isCall) { return isCall ? m_calls : m_puts; }
    COptGrid& GetShownGrid(); // that of the calls where both are

    // ---- Columns
    void SetColumns(); // from the settings and the page
    void ResizeColumn(int column, int width);
    void SetResizing(bool isResizing);
    void ShiftColumns(bool isRight, bool isCallSide); // both grids, unless the puts have columns of their own
    void SaveColumnWidths();

    // ---- Rows
    void Clear() { m_computed.Clear(); } // those of the page are others
    void ShowRows(); // when others are on the screen: subscribes and computes them
    void Sort(); // the page, by the present values; later ones don't move the rows
    std::vector<OptionRow*> GetShownRows(bool isCall); // none of a side that is hidden
    std::optional<IOptionPane::ComputedValue> GetComputedValue(int row, int column) const
    {
        return m_computed.Get(row, column);
    }

    // ---- Changes
    void OnQuote(const char* contract, bool isTrade);
    void UpdateAll(); // something else that the cells are computed from has changed
    void ComputeColumns(bool marksChanges); // those of OptionColumn
    void OnServerTime(); // ends the marks of changed cells

private:
    int GetFirstRow() { return m_pane.IsTransposed() ? 0 : m_pane.GetScrollTop(); } // of those on the screen
    void Subscribe(std::span<OptionRow* const> calls, std::span<OptionRow* const> puts);
    void UpdateCells(int row, bool isCall, bool isTrade);
    void ComputeRow(int row, bool marksChanges);
    int MeasureTitle(CDC& dc, const CString& title);
    int MeasureColumn(CDC& dc, int column);

    IOptionPane& m_pane;
    COptionFeed& m_feed;
    COptGrid m_calls;
    COptGrid m_puts;
    COptionComputedColumns m_computed;
    std::vector<int> m_changedFields; // of one update; kept for its memory
};

CString GetOptionColumnTitle(int column);
