#pragma once

#include "panes/quote/QuotePaging.h"
#include "panes/quote/QuotePaneGeometry.h"
#include "panes/quote/QuoteRowEntry.h"
#include "panes/quote/QuoteSideControls.h"
#include "platform/win/seen.h"

#include <functional>
#include <span>

class CQuoteColumns;
class CQuoteGrid;
class CQuoteRowTable;
class CStockList;
class IQuoteTablePane;

// The grids of a quote table and how they scroll. Each shows the rows behind those of the one before; together they
// show a screen of rows, whose first one stands in the settings.
class CQuoteGridBlock {
public:
    CQuoteGridBlock(CWnd& window, IQuoteTablePane& pane, CQuoteRowTable& rows, const CQuoteColumns& columns);
    ~CQuoteGridBlock();

    // As many as the settings ask for, in place of those before.
    void Create(const std::unique_ptr<CStockList>* list);
    void Destroy();
    int GetCount() const { return static_cast<int>(m_grids.size()); }
    CQuoteGrid* GetGrid(int index) const; // null outside
    CQuoteSideControls& GetControls() { return m_controls; }
    void SetRowTextHeight(int height);
    void ApplyColors(CColorSet* colors); // null: no frame is left
    void EnableServerTime(bool isEnabled);
    void SetResizing(bool isResizing); // while the user drags the border of a column
    bool IsResizing() const { return m_isResizing; }
    void Redraw();

    // ---- Which rows are on screen
    QuotePaging GetPaging() const; // as of the last Fit
    int GetScreenStart() const;
    std::span<const CQuoteRowEntry> GetScreenRows() const;
    int FindScreenRow(int listIndex) const; // in the table; -1 off screen
    int GetActiveGridForCursor() const; // -1 while it is off screen

    // ---- Scrolling
    void ScrollTo(int start); // as far as there are rows
    void Scroll(UINT code, int thumb); // as a scroll bar asks for it
    void ShowPageOfCursor();
    void ShowCursor(); // a line further on, where that will do
    void StartAtPageOfCursor(); // when the rows are shown anew next
    void MoveCursor(UINT key);
    bool SelectRow(UINT gridId, int row); // false: no such row
    bool SyncSelectionToActiveSymbol(); // of the settings; false: no row has it
    bool GoToSeenCursor(); // the symbol that a key means, for the user has seen it there; false: it has gone
    void Sync(); // first rows, cursor and scroll bar

    // ---- What the grids take over: from the table, the settings and the columns
    void Configure(); // all that follows
    void ShowRows();
    void ShowColumnWidths();
    void ShowTitleLevel();
    void RepaintFields(int row, std::span<const int> fields);
    void RepaintColumns(int field);
    void RepaintField(int field, const std::function<bool(const CString& symbol)>& isChanged);

    // ---- Places, and columns that have none
    bool Fit(const CRect& area); // true: other rows are on the screen, which nobody has subscribed
    void Arrange();
    QuotePaneGeometry GetGeometry() const;
    void DrawSeparators(CDC& dc, const CColorSet& colors) const;
    bool ShiftColumns(bool isForward); // false: all are in view

private:
    void BuildColumns();
    bool MoveScreen(int start); // true: other rows are on it
    bool AreColumnsCut() const;
    HiddenColumns FindHiddenColumns() const;

    CWnd& m_window;
    IQuoteTablePane& m_pane;
    CQuoteRowTable& m_rows;
    const CQuoteColumns& m_columns;
    std::vector<std::unique_ptr<CQuoteGrid>> m_grids;
    CQuoteSideControls m_controls;
    CRect m_area;
    int m_rowsPerGrid = 0;
    bool m_isResizing = false;
    SeenValue<CString> m_cursorSymbol;
};
