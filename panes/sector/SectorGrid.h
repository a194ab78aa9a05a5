#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "panes/sector/SectorColumns.h"
#include "ui/grid/Grid.h"
#include "ui/table/RowScrollBar.h"

class CSectorModeData;
class CSectorPaneWnd;
struct SectorFigures;

// The table of a sector pane: one row for each industry, with a bar behind its figures where the settings want that.
class CSectorGrid : public CGrid {
public:
    DECLARE_DYNAMIC(CSectorGrid)

    explicit CSectorGrid(CSectorPaneWnd& pane);
    ~CSectorGrid() override;

    BOOL Create(CWnd* parent, UINT id);
    void ApplySettings(); // fonts, columns, header and rotation
    void ApplyColors();
    void OnRowsChanged(); // other industries, or another order
    void MarkChanged(int position, const SectorFigures& before); // what differs, for a second

    int GetTopRow() const { return m_topRow; }
    void SetTopRow(int row);
    void ShowPosition(int position); // scrolls there when it is out of view
    bool HandleKey(UINT key);
    void ScrollPages(int pages);
    void PaintContent(CDC& dc, int scale);

    void RecalcLayout() override;
    int GetTextHeight() const override;

protected:
    void DrawBackground(CDC* dc, const CRect& clip) override;
    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) override;
    CString GetRowName(int row) const override;

    void OnSize(UINT type, int width, int height);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnTimer(UINT_PTR id);
    void OnRotateButton();
    DECLARE_MESSAGE_MAP()

private:
    enum Timer : UINT_PTR { MarkTimer = 1, RotationTimer = 2 };

    CSectorModeData& Settings() const;
    int GetRowCount() const;
    bool NeedsScrollBar() const;
    void PlaceScrollBar();
    CString GetTitle(int column) const;
    CString GetShortTitle(int column) const; // where the other doesn't fit
    int GetSortMarkSize(int column) const; // 0: not sorted by it
    std::vector<int> MeasureColumns() const;

    struct CellText {
        CString text;
        COLORREF color = 0;
        bool isNumber = true;
        int triangle = 0; // its sign; 0: none
    };
    CellText GetCellText(int position, int column) const;
    void DrawBar(int position, const CRect& cell, CDC* dc) const;
    void DrawChangeMark(CDC* dc, const CRect& cell, int textHeight) const;
    bool IsMarked(int position, int column) const;
    CRect GetNameRect(int position, const CRect& cell) const; // what a click takes
    std::optional<int> FindName(CPoint point) const;
    void SetHotName(int position);

    CSectorPaneWnd& m_pane;
    CRowScrollBar m_scrollBar;
    CQOTwoStateBtn m_rotateButton;
    CQOToolTip m_tips;
    int m_topRow = 0;
    int m_hotName = -1;
    std::vector<std::array<std::int64_t, SectorColumnCount>> m_markEnds; // by position, in steady time
};
