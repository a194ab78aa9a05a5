#pragma once

#include "ui/grid/LiveGrid.h"
#include "ui/grid/TickGridRows.h"

class CFontRef;
class CQuoteDataBuf;
class CStockKey;
class CStockkeyPoolMgr;

// The window around a tick grid, as the grid sees it. It has the scroll bar too, and gets WM_VSCROLL for the wheel.
class ITickGridOwner {
public:
    virtual CFontRef* GetGridFont(bool ofDigits) = 0; // null: nothing is written
    virtual void ScrollGridTo(int topRow) = 0; // the selection has left the view; SetTopRow follows
    virtual void StoreGridSort(const TickGridSort& sort) = 0; // the user has chosen it
    virtual bool IsSplitterDragged() = 0; // meanwhile change marks stay

    virtual void PassSymbol(const CString& symbol) = 0; // a click on its text
    virtual void OpenSymbol(const CString& symbol) = 0; // a double click on its text
    virtual void ShowSymbolMenu(const CString& symbol, CPoint onScreen) = 0;

protected:
    ~ITickGridOwner() = default;
};

// A short quote list inside a page of one symbol. The owner keeps the quotes: row buffer and pool, whose row keys are
// the indexes of the symbols. All columns are frozen; one without a width is hidden.
class CTickGrid : public CLiveGrid {
public:
    DECLARE_DYNAMIC(CTickGrid)

    explicit CTickGrid(ITickGridOwner& owner);

    // ---- Columns. Changes show after the next Layout.
    void SetColumnField(int column, int field);
    int GetColumnField(int column) const; // -1: none
    void SetColumnWidth(int column, int width);
    virtual int GetColumnWidthForField(int field, const CString& text) const;
    void RecalcLayout() override;

    // ---- Rows
    void SetSymbols(const std::vector<CString>& symbols); // selects the first one
    void SetStockPool(const CStockkeyPoolMgr* pool) { m_pool = pool; }
    void SetDataSource(CQuoteDataBuf* buffer); // may be null; sorts
    int GetRowCount() const { return m_rows.GetCount(); }
    int GetRowId(int position) const { return m_rows.GetIndex(position); }
    void SetTopRow(int position);
    bool RedrawRowIfChanged(int index); // after an update of the buffer's row

    // ---- Order. SetSort moves no row.
    void SetSort(const TickGridSort& sort) { m_sort = sort; }
    const TickGridSort& GetSort() const { return m_sort; }
    int GetSortField() const { return GetColumnField(m_sort.column); }
    void SetRealTimeSort(bool isOn) { m_isRealTimeSort = isOn; } // the owner has the server sort
    void SortByHeader(int column); // after GridHeaderClicked
    void Resort(); // with new data
    void ApplyRowOrder(const CString& symbols); // of the server or a sibling, separated by commas
    CString GetRowOrder() const { return m_rows.GetOrder(); }

    // ---- Selection: a symbol, wherever it stands
    int GetSelectedIndex() const { return m_selected; }
    CString GetSelectedSymbol() const;
    void SelectIndex(int index);
    bool SelectNextRow() { return MoveSelection(1); } // false: it is the last one
    bool SelectPrevRow() { return MoveSelection(-1); }

protected:
    struct Cell {
        int index = 0;
        CString symbol;
        CStockKey* key = nullptr;
        int field = 0;
        GridCell place;
        CRect inside; // without the grid lines
        CRect text;
    };

    // What a list with values of its own does differently.
    virtual TickGridRows::Cell ReadSortCell(int index, int field) const;
    virtual CRect DrawValue(CDC* dc, const Cell& cell); // gives the place of the text

    const CQuoteDataBuf* GetBuffer() const { return m_buffer; }
    CStockKey* GetRowKey(int index) const;
    ITickGridOwner& GetOwner() const { return m_owner; }

    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    COLORREF GetRowColor(int row) const override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void RedrawCells(std::span<const GridCell> cells, CDC* dc) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

    void OnSize(UINT type, int width, int height);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint screen);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    bool IsListEmpty() const override { return GetRowCount() == 0; }
    CFontRef* GetTextFont() const override { return m_owner.GetGridFont(false); }
    CString GetRowName(int row) const override;
    bool IsStill() const override { return !m_buffer || m_owner.IsSplitterDragged(); }
    CQuoteDataArray* FindRowData(int row) const override;
    int GetShownField(int column) const override { return GetColumnField(column); }
    void OrderRows();
    void FollowSelection(); // after the rows have moved
    void ShowSelection();
    bool MoveSelection(int step);
    void ClearVisibleFlashes();
    void InvalidateMark(int index);

    bool BearsCursorMark(int column) const;
    int GetMarkWidth() const;
    CFontRef* GetFontOf(int field) const;
    std::optional<Cell> GetCell(const GridCell& place) const; // none without a symbol or a font
    void DrawCell(CDC* dc, Cell cell);

    CString GetLabel(const Cell& cell) const;
    bool IsOverSymbolText(const Cell& cell, CPoint point) const;
    std::optional<Cell> GetSymbolCell(CPoint point) const; // of its id or name
    std::optional<Cell> GetHotCell(CPoint point) const; // the symbol whose text is there
    bool OfferToTrade(CStockKey* quote, int field, bool onlyAsks);
    std::optional<GridCell> FindLink(CPoint point) const override;
    CString GetTipText(UINT_PTR tool) const override;

    ITickGridOwner& m_owner;
    const CStockkeyPoolMgr* m_pool = nullptr;
    CQuoteDataBuf* m_buffer = nullptr;
    std::vector<int> m_fields; // by column
    TickGridRows m_rows;
    TickGridSort m_sort;
    bool m_isRealTimeSort = false;
    int m_selected = 0;
};
