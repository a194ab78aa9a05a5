#pragma once

#include "panes/quote/QuoteGridPane.h"
#include "panes/quote/QuoteRowEntry.h"
#include "ui/grid/LiveGrid.h"

class CStockList;
struct QuoteCellSource;
struct QuoteCellStyle;

// The table of a quote pane: a slice of its rows under its columns. A "row" counts from the top of this grid, an
// "entry" in the pane's row table.
class CQuoteGrid : public CLiveGrid {
public:
    DECLARE_DYNAMIC(CQuoteGrid)

    explicit CQuoteGrid(IQuoteGridPane& pane);

    // ---- Columns: those of the title set, and with one width more the message column. False without a title set.
    bool BuildColumns(const CUIntArray& widths);
    bool RefreshColumnTitles(int level);
    void SetTitleLevel(int level) { m_titleLevel = level; }
    void SetAlign(int align);
    void RecalcLayout() override;

    // ---- Rows. The caller repaints.
    void SetRows(const std::vector<CQuoteRowEntry>& entries, int count);
    void ClearRows() { m_entries.clear(); }
    bool SetRowCount(int count);
    void SetListHolder(const std::unique_ptr<CStockList>* holder);
    void SetShowSubTitleRows(bool isShown) { m_showsSubTitleRows = isShown; }
    bool SetTopRow(int entry); // repaints; refused during a border drag
    int GetRowListIndex(int entry) const; // -1 = none
    bool IsSubTitleRow(int row) const;
    int GetRowsHeight(int rows) const; // with the header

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
    int GetHotColumn() const { return m_hotCell.column; }

protected:
    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void RedrawCells(std::span<const GridCell> cells, CDC* dc) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

    void OnPaint();
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint screen);
    BOOL OnToolTipShow(UINT id, NMHDR* header, LRESULT* result);
    DECLARE_MESSAGE_MAP()

private:
    CFontRef* GetTextFont() const override;
    CString GetRowName(int row) const override;
    // A row of the list, with all that its cells need.
    struct SymbolRow {
        QuoteGridContent content;
        int row = 0;
        int listIndex = 0;
        CString symbol;
        CStockKey* key = nullptr;
        bool showsTrial = false;
    };
    // How the room in a cell is shared.
    struct CellParts {
        CRect inside; // without the grid lines
        CRect cursorMark;
        CRect badge;
        CRect text;
    };

    CStockList* GetList() const { return m_listHolder ? m_listHolder->get() : nullptr; }
    const CQuoteRowEntry* GetEntry(int row) const; // null for a row that shows nothing
    bool IsListRow(int row) const;
    std::optional<SymbolRow> GetSymbolRow(int row) const;
    int GetField(const QuoteGridContent& content, int column) const;
    std::optional<int> FindListRow(int from, int step) const;
    bool MoveCursor(int step);
    void PlaceCursor(int row);
    bool IsListEmpty() const override;
    bool IsStill() const override;
    CQuoteDataArray* FindRowData(int row) const override;
    int GetShownField(int column) const override { return GetField(m_pane.GetGridContent(), column); }

    // QuoteGridPaint.cpp
    bool HasRoomForNumbers(const QuoteGridContent& content, int column) const; // all that are on the screen
    int FindCutOffColumn() const;
    CellParts GetCellParts(const SymbolRow& row, const GridCell& cell, int field) const;
    QuoteCellSource GetCellSource(const SymbolRow& row, int field) const;
    QuoteCellStyle GetCellStyle(const SymbolRow& row, int field) const;
    void DrawSubTitleRow(CDC* dc, const CRect& rowRect, int row, const CString& heading);
    void DrawCell(CDC* dc, const SymbolRow& row, const GridCell& cell);
    void DrawLink(CDC* dc, const CString& symbol, const CRect& text, int colorId);
    void DrawMessage(CDC* dc, const SymbolRow& row, const CRect& rect);
    void DrawBadge(CDC* dc, const SymbolRow& row, const CRect& rect);

    // QuoteGridMouse.cpp
    CStockKey* GetLinkedKey(const SymbolRow& row, int field) const;
    CString GetLinkedSymbol(const SymbolRow& row, int field) const;
    bool IsOverSymbolText(const GridCell& cell, CPoint point) const;
    std::optional<GridCell> FindLink(CPoint point) const override;
    bool OfferToTrade(CStockKey* quote, int field, bool onlyAsks);
    CString GetTipText(UINT_PTR tool) const override;

    IQuoteGridPane& m_pane;
    const std::unique_ptr<CStockList>* m_listHolder = nullptr;
    std::vector<CQuoteRowEntry> m_entries;
    int m_rowCount = 0;
    int m_titleLevel = 0;
    bool m_showsSubTitleRows = false;

    int m_cutOffColumn = -1; // at the edge of the pane: it shows nothing

    int m_cursorRow = -1;
    bool m_isCursorShown = false;

    int m_menuHeader = -1;
    bool m_isMenuOnHeader = false;
};
