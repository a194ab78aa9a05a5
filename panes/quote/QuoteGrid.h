#pragma once

#include "panes/quote/QuoteGridPane.h"
#include "panes/quote/QuoteRowEntry.h"
#include "shell/IFrameMgr.h"
#include "ui/grid/Grid.h"

class CStockList;

enum SortMark : int { SortMarkNone = 0, SortMarkDescending = 1, SortMarkAscending = 2 };

// The table of a quote pane: a slice of its rows under its columns. A "row" counts from the top of this grid, an
// "entry" in the pane's row table.
class CQuoteGrid : public CGrid, private IServerTimeNotify {
public:
    DECLARE_DYNAMIC(CQuoteGrid)

    explicit CQuoteGrid(IQuoteGridPane& pane);
    ~CQuoteGrid() override;

    BOOL Create(CWnd* parent, UINT id);
    // The clock's tick ends the change marks; on after Create.
    void EnableServerTime(bool isEnabled);

    // ---- Columns: those of the title set, and with one width more the message column. False without a title set.
    bool BuildColumns(const CUIntArray& widths);
    bool RefreshColumnTitles(int level);
    void SetTitleLevel(int level) { m_titleLevel = level; }
    void SetSortMark(int mark) { m_sortMark = mark; }
    void SetAlign(int align);
    void RecalcLayout() override;

    // ---- Rows. The caller repaints.
    void SetRows(const std::vector<CQuoteRowEntry>& entries, int count);
    void ClearRows() { m_entries.clear(); }
    bool SetRowCount(int count);
    void SetListHolder(CStockList* const* holder);
    void SetShowSubTitleRows(bool isShown) { m_showsSubTitleRows = isShown; }
    bool SetTopRow(int entry); // repaints; refused during a border drag
    int GetTopRow() const { return m_topRow; }
    int GetRowListIndex(int entry) const; // -1 = none
    bool IsSubTitleRow(int row) const;
    bool HasListRowOnScreen() const;
    int GetRowsHeight(int rows) const; // with the header
    int GetTextHeight() const override;

    // ---- Cursor. False: there is no such row in this grid, the pane scrolls.
    bool SetCursorRow(int row);
    int GetCursorRow() const { return m_cursorRow; }
    bool MoveCursorUp() { return MoveCursor(-1); }
    bool MoveCursorDown() { return MoveCursor(1); }
    void SetCursorShown(bool isShown);

    // ---- Changed cells. Cheap enough for every tick: a cell is painted once, when the ticks in hand are done.
    void RepaintCell(int row, int column) { InvalidateCell(row, column); }
    bool RepaintChangedCell(int entry); // all cells that the buffer marks as changed; false when there is none

    // ---- Mouse
    bool GetMenuHeader(int& column) const; // was the last right click on the header?
    int GetHotColumn() const { return m_hotColumn; }

    static void DrawKBarCell(CDC* dc, const CColorSet& colors, const CRect& cell, CStockKey* key, const QuoteKBar& bar,
        bool isOutline = false);

private:
    void OnServerTimeNotify() override;
    bool MoveCursor(int step);

    IQuoteGridPane& m_pane;
    CStockList* const* m_listHolder = nullptr;
    std::vector<CQuoteRowEntry> m_entries;
    int m_rowCount = 0;
    int m_topRow = 0;
    int m_titleLevel = 0;
    int m_sortMark = SortMarkNone;
    bool m_showsSubTitleRows = false;
    int m_cursorRow = -1;
    int m_hotColumn = -1;
};
