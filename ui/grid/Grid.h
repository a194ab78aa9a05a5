#pragma once

#include "platform/afx.h"
#include "platform/coll/arrays.h"
#include "platform/ctl/seenplaces.h"
#include "ui/grid/GridColumns.h"

#include <bitset>
#include <span>

class CColorSet;
class IMainFrame;

// What a grid tells its parent: WM_NOTIFY with one of these in wParam.
enum GridNotifyCode : UINT {
    GridHeaderClicked = 8063, // control id, column
    GridResizing = 8064, // control id, 1 at the beginning of a border drag and 0 at its end
    GridRowClicked = 8065, // control id, row; 0 and -1 outside the cells
    GridColumnResized = 8066, // new width, column; the parent applies it
    GridBorderDoubleClicked = 8067, // control id, column
};

// Laid out like NMHDR, which default handling takes it for.
struct GridNotify {
    HWND grid = nullptr;
    INT_PTR first = 0;
    int second = 0;
};
// For the parent's OnNotify; null for a notification that is no grid's.
const GridNotify* AsGridNotify(WPARAM wParam, LPARAM lParam);

enum GridScrollCommand : int { GridPageRight = 1452, GridColumnLeft = 1453 };

struct GridCell {
    int row = -1;
    int column = -1;
    CRect rect;
};

// The base of all tables of quotes. It knows columns, not data: rows count from 0 at the top of the visible area, and
// the subclass draws every cell. Rectangles are in client coordinates, and empty for a row or column that isn't there.
class CGrid : public CWnd {
public:
    DECLARE_DYNAMIC(CGrid)

    BOOL Create(const RECT& rect, CWnd* parent, UINT id);

    // ---- Columns. Changes show after the next Layout.
    int AddColumn(const CString& title, int width, bool isShown = true); // the new count; -1 when the table is full
    void RemoveAllColumns();
    void SetColumnTitle(int column, const CString& title);
    bool SetColumnWidth(int column, int width, bool repaints = false); // at least 10
    void SetColumnShown(int column, bool isShown);
    bool IsColumnShown(int column) const { return m_columns.Has(column) && m_columns[column].shown; }
    bool GetColumnInfo(int column, GridColumn& info) const;
    void GetColumnWidths(CUIntArray& widths) const;
    int GetColumnCount() const { return m_columns.Count(); }

    // ---- Layout
    void Layout() { RecalcLayout(); }
    virtual void RecalcLayout();
    bool SetFixedColumnCount(int count);
    int GetFixedColumnCount() const { return m_columns.fixedCount; }
    void SetFirstScrollColumn(int column); // lays out and repaints
    int GetFirstScrollColumn() const { return m_columns.firstScrolled; }
    int GetLastVisibleColumn() const { return m_columns.lastVisible; }
    void SetLayoutMode(int mode) { m_columns.mode = mode; }
    int GetLayoutMode() const { return m_columns.mode; }
    // Set GridFromRight before GridPageRight, GridFromLeft before GridColumnLeft.
    bool ScrollColumns(int command);
    void ShowHeader(bool isShown) { m_isHeaderShown = isShown; }
    bool IsHeaderShown() const { return m_isHeaderShown; }
    void SetRowTextHeight(int height) { m_rowTextHeight = height; } // -1: GetTextHeight

    // ---- Geometry
    virtual CRect GetHeaderRect() const;
    virtual CRect GetColumnRect(int column) const; // its header cell
    virtual int GetHeaderHeight() const;
    virtual int GetRowHeight() const;
    virtual int GetTextHeight() const { return 0; }
    // Whole rows in that height, 0: in the client area. None outside a main frame.
    int GetVisibleRowCount(int height = 0) const;
    CRect GetRowRect(int row) const;
    CRect GetCellRect(int row, int column) const;

    std::optional<GridCell> HitTest(CPoint point) const;
    std::optional<int> HeaderHitTest(CPoint point) const;
    std::optional<int> BorderHitTest(CPoint point) const; // the column left of the border
    bool PointInHeader(CPoint point) const { return GetHeaderRect().PtInRect(point); }

    // ---- Painting
    void InvalidateHeader(BOOL erase = TRUE);
    virtual void InvalidateRow(int row, bool isWhole); // else the cell that holds the cursor mark
    // Any number of cells at little cost: each is painted once, with the next paint, and nothing between them.
    void InvalidateCell(int row, int column);
    void InvalidateColumnRows(int column);
    void PaintTo(CDC* dc);

    // ---- Mouse
    void EnableColumnResize(bool isEnabled) { m_isResizeEnabled = isEnabled; }
    void SetResizeActive(bool isActive) { m_isResizeActive = isActive; }
    bool IsResizeActive() const { return m_isResizeActive; }
    void ReleaseHeaderPress();
    void SetColorSet(CColorSet* colors) { m_colorSet = colors; } // once its window has those of another frame

protected:
    virtual void DrawBackground(CDC* dc, const CRect& clip) { }
    virtual void DrawHeader(const CRect& header, CDC* dc, const CRect& clip);
    virtual void DrawHeaderCell(int column, const CRect& cell, CDC* dc) { }
    virtual void DrawGridRow(int row, const CRect& rowRect, CDC* dc);
    virtual void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) { }
    // The invalidated cells of one row, from left to right, backgrounds included. The base paints each as any other
    // area.
    virtual void RedrawCells(std::span<const GridCell> cells, CDC* dc);
    virtual void DrawResizeTracker(int x, int y);
    virtual void NotifyResizeBegin(int column);
    virtual void NotifyResizeEnd(int column);
    void DrawContent(CDC* dc, const CRect& clip);

    // By what a row is known where rows move by themselves: a press follows the one that the user had seen there.
    virtual CString GetRowName(int row) const { return {}; }
    // The user scrolls: what comes with the next paint stands where he expects it.
    void NoteScrolledByUser() { m_isScrolledByUser = true; }
    virtual void NoteRowsSeen(bool isMovedByUser) { } // after each paint

    IMainFrame* GetMainFrame() const { return m_mainFrame; }
    bool IsCompactDisplay() const;
    CRect GetClient() const;
    CRect CellIn(const CRect& rowRect, int column) const; // empty for a column out of view
    CPoint GetMousePoint() const;
    bool IsTrackerShown() const { return m_trackerX.has_value(); }

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint();
    LRESULT OnPrint(WPARAM wParam, LPARAM lParam);
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnCancelMode();
    DECLARE_MESSAGE_MAP()

    GridColumns m_columns;
    CColorSet* m_colorSet = nullptr;

private:
    struct RowBands {
        CRect RectOf(int row) const;

        CRect header;
        int height = 0;
        int count = 0;
    };

    RowBands GetRowBands() const;
    SeenPlaces::Places ListRowPlaces() const; // those with names
    SeenPlaces::Places ListColumnPlaces() const;
    void NoteSight();
    void PaintUpdateRegion();
    void PaintDueCells();
    void InvertTracker(int x);
    void HideTracker();
    bool Notify(GridNotifyCode code, int first, int second); // false: the grid is gone
    void CaptureMouse();
    void ReleaseMouse();
    void EndResize();
    void FinishResize(int x);
    void FinishHeaderPress(CPoint point);

    IMainFrame* m_mainFrame = nullptr;
    int m_rowTextHeight = -1;
    bool m_isHeaderShown = true;

    std::vector<std::bitset<GridColumns::MaximumCount>> m_dueCells; // by row; empty while none waits

    SeenPlaces m_seenRows;
    SeenPlaces m_seenColumns;
    bool m_isScrolledByUser = false;

    bool m_isResizeEnabled = true;
    bool m_isResizeActive = false;
    bool m_isHeaderPressed = false;
    bool m_isMouseCaptured = false;
    int m_resizeColumn = -1; // while its border is dragged here
    int m_pressedColumn = -1;
    std::optional<int> m_trackerX;
};
