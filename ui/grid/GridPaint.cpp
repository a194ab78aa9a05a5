#include "platform/gdi/guards.h"
#include "ui/grid/Grid.h"
#include "ui/grid/GridColors.h"

// A window's pixels reach the screen only when they are finished, so a grid paints straight into them.

// ---- What waits for painting

void CGrid::InvalidateHeader(BOOL erase)
{
    InvalidateRect(GetHeaderRect(), erase);
}

void CGrid::InvalidateRow(int row, bool isWhole)
{
    if (isWhole)
        return InvalidateRect(GetRowRect(row), FALSE);
    auto isFirstHidden = m_columns.fixedCount == 2 && m_columns.Has(0) && !m_columns[0].inView;
    InvalidateCell(row, isFirstHidden ? 1 : 0);
}

// An update region would melt many cells into one box. So only the first cell goes there, to bring the paint about.
void CGrid::InvalidateCell(int row, int column)
{
    if (!m_columns.Has(column) || !m_columns[column].inView)
        return;
    if (m_dueCells.empty()) {
        InvalidateRect(GetCellRect(row, column));
        if (GetUpdateRect(nullptr))
            m_dueCells.resize(static_cast<std::size_t>(GetVisibleRowCount()));
    } else if (row >= 0 && row < std::ssize(m_dueCells))
        m_dueCells[row].set(static_cast<std::size_t>(column));
}

void CGrid::InvalidateColumnRows(int column)
{
    auto area = GetColumnRect(column);
    area.bottom += GetVisibleRowCount() * GetRowHeight();
    InvalidateRect(&area);
}

// ---- Painting

void CGrid::OnPaint()
{
    if (m_trackerX)
        InvertTracker(*m_trackerX);
    PaintUpdateRegion();
    PaintDueCells();
    if (m_trackerX)
        InvertTracker(*m_trackerX);
    NoteSight();
}

// The cells that wait belong on the screen, not into the copy.
LRESULT CGrid::OnPrint(WPARAM, LPARAM)
{
    UpdateWindow();
    return Default();
}

void CGrid::PaintUpdateRegion()
{
    CPaintDC dc(this);
    CRect clip;
    dc.GetClipBox(&clip);
    if (clip.IsRectEmpty())
        return;
    DrawBackground(&dc, clip);
    DrawContent(&dc, clip);
}

void CGrid::PaintDueCells()
{
    if (m_dueCells.empty())
        return;
    auto bands = GetRowBands();
    // What one context has drawn goes to the screen as one box, so each run of rows has its own.
    std::optional<CClientDC> dc;
    std::vector<GridCell> cells;
    for (int row = 0; row < std::min<int>(bands.count, std::ssize(m_dueCells)); ++row) {
        auto& due = m_dueCells[row];
        if (due.none()) {
            dc.reset();
            continue;
        }
        cells.clear();
        for (int column = 0; column < m_columns.Count(); ++column) {
            if (due[column] && m_columns[column].inView)
                cells.push_back({ row, column, CellIn(bands.RectOf(row), column) });
        }
        if (!cells.empty())
            RedrawCells(cells, dc ? &*dc : &dc.emplace(this));
    }
    m_dueCells.clear();
}

void CGrid::RedrawCells(std::span<const GridCell> cells, CDC* dc)
{
    for (auto& cell : cells) {
        auto state = dc->SaveDC();
        dc->IntersectClipRect(&cell.rect);
        DrawBackground(dc, cell.rect);
        DrawGridRow(cell.row, GetRowRect(cell.row), dc);
        dc->RestoreDC(state);
    }
}

void CGrid::PaintTo(CDC* dc)
{
    auto client = GetClient();
    auto state = dc->SaveDC();
    dc->IntersectClipRect(&client);
    DrawBackground(dc, client);
    DrawContent(dc, client);
    dc->RestoreDC(state);
}

void CGrid::DrawContent(CDC* dc, const CRect& clip)
{
    if (m_columns.all.empty())
        return;
    auto bands = GetRowBands();
    if (!(bands.header & clip).IsRectEmpty())
        DrawHeader(bands.header, dc, clip);
    for (int row = 0; row < bands.count; ++row) {
        auto rowRect = bands.RectOf(row);
        if (!(rowRect & clip).IsRectEmpty() && dc->RectVisible(&rowRect))
            DrawGridRow(row, rowRect, dc);
    }
}

void CGrid::DrawHeader(const CRect& header, CDC* dc, const CRect& clip)
{
    if (m_colorSet)
        dc->FillSolidRect(&header, m_colorSet->GetColor(ColorHeader));
    for (int column = 0; column < m_columns.Count(); ++column) {
        auto cell = GetColumnRect(column);
        if (m_columns[column].inView && !(cell & clip).IsRectEmpty())
            DrawHeaderCell(column, cell, dc);
    }
}

void CGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    for (int column = 0; column < m_columns.Count(); ++column) {
        auto cell = CellIn(rowRect, column);
        if (!cell.IsRectEmpty() && dc->RectVisible(&cell))
            DrawGridCell(row, column, cell, dc);
    }
}

// ---- The line that follows a dragged border

void CGrid::InvertTracker(int x)
{
    CClientDC(this).InvertRect(CRect(x, 0, x + 1, GetClient().bottom));
}

void CGrid::DrawResizeTracker(int x, int)
{
    HideTracker();
    InvertTracker(x);
    m_trackerX = x;
}

void CGrid::HideTracker()
{
    if (auto x = std::exchange(m_trackerX, {}))
        InvertTracker(*x);
}
