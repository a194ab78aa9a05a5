#pragma once

#include "pages/ChildPaneSplitWnd.h"
#include "panes/bidask/BidAskRows.h"
#include "ui/table/ColumnFit.h"
#include "ui/table/RowScrollBar.h"
#include "ui/table/RowView.h"
#include "ui/table/ValueCell.h"

class CBidAskPaneWnd;

// What is more, in the names of the sides: "買>賣=成".
CString FormatOrdering(const BidAskValues& values);

// The cells of a line, by column: the time, then lots, orders and averages, each followed by how their sides compare.
std::vector<ValueCell> MakeBidAskCells(const BidAskRow& row, int unit, bool comparesSides = true);

// The table of a bid/ask pane, with the totals of the day in its last line.
class CBidAskQuoteTable : public CChildPaneSplitWnd {
public:
    DECLARE_DYNCREATE(CBidAskQuoteTable)

    void OnReloaded(); // shows the newest rows
    void OnRowsChanged(); // stays with them unless the user has scrolled away
    void OnLooksChanged();
    void PrintTo(CDC& dc);

private:
    enum { ScrollBarId = 8058 };

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnLButtonDown(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);

    CBidAskPaneWnd* GetPane() const;
    std::optional<CellMetrics> GetMetrics() const;
    void Arrange();
    void ArrangeColumns(const CellMetrics& metrics, const std::vector<std::vector<ValueCell>>& lines, int right);
    void Draw(CDC& dc);
    void DrawLine(CellPainter& painter, const std::vector<ValueCell>& cells, int top, int height) const;
    std::vector<ValueCell> MakeHeading() const;
    std::vector<std::vector<ValueCell>> MakeLines() const;

    RowView m_view { RowView::Growing };
    CRowScrollBar m_scrollBar;
    std::vector<int> m_shownColumns;
    ColumnFit m_columns;

    DECLARE_MESSAGE_MAP()
};
