#pragma once

#include "panes/quote/QuotePaging.h"
#include "panes/quote/QuotePaneGeometry.h"
#include "panes/quote/QuoteRowEntry.h"
#include "platform/afx.h"

#include <span>

class CQuoteColumns;
class CQuoteGrid;
class CQuoteRowTable;
class CStockList;
class IQuoteTablePane;

// The grids of a quote table, each of which shows the rows behind those of the one before. Together they show a screen
// of rows, whose first one stands in the settings.
class CQuoteGridBlock {
public:
    CQuoteGridBlock(CWnd& window, IQuoteTablePane& pane, const CQuoteRowTable& rows, const CQuoteColumns& columns);
    ~CQuoteGridBlock();

    void Create(CStockList* const* list); // as many as the settings ask for, in place of those before
    void Destroy();
    int GetCount() const { return static_cast<int>(m_grids.size()); }
    CQuoteGrid* GetGrid(int index) const; // null outside
    void SetRowTextHeight(int height);
    void EnableServerTime(bool isEnabled);
    void SetResizing(bool isResizing); // while the user drags the border of a column
    bool IsResizing() const { return m_isResizing; }
    void Redraw();

    // ---- Which rows are on screen
    QuotePaging GetPaging() const; // as of the last FitRows
    int GetScreenStart() const;
    std::span<const CQuoteRowEntry> GetScreenRows() const;
    int FindScreenRow(int listIndex) const; // in the table; -1 off screen
    int GetGridOfCursor() const; // -1 while it is off screen
    // Both answer whether the screen holds other rows now.
    bool FitRows(const CRect& area);
    bool MoveScreen(int start); // as far as there are rows

    // ---- What the grids take over: from the table, the settings and the columns
    void ShowRows();
    void ShowPosition(int sortMark); // first rows, cursor and the mark of the sort
    void ShowColumns();
    void ShowColumnWidths();
    void ShowTitleLevel();
    void RepaintFields(int row, std::span<const int> fields);
    void RepaintColumns(int field);

    // ---- Places, and columns that have none
    QuotePaneGeometry GetGeometry(const CRect& area) const;
    void Arrange(const QuotePaneGeometry& geometry);
    bool NeedsColumnArrows(const CRect& area) const;
    void ShiftColumns(bool isForward);
    HiddenColumns FindHiddenColumns() const;

private:
    CWnd& m_window;
    IQuoteTablePane& m_pane;
    const CQuoteRowTable& m_rows;
    const CQuoteColumns& m_columns;
    std::vector<std::unique_ptr<CQuoteGrid>> m_grids;
    int m_rowsPerGrid = 0;
    bool m_isResizing = false;
};
