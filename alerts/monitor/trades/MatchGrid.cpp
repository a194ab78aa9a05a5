/*
 * Paints one of the side-by-side tables of the tape and turns mouse actions on a symbol into calls
 * to the pane. It stores no trades: a row is converted to a row of the whole page, and the owner's
 * tape is asked for the trade there. The fonts and the looked-up symbols come from the owner as
 * well. The table itself remembers just the hot cell and the symbol last pressed.
 */
#include "alerts/monitor/trades/MatchGrid.h"

#include "alerts/monitor/MonitorCellDraw.h"
#include "alerts/monitor/RIRModeData.h"
#include "alerts/monitor/RIRPaneWnd.h"
#include "alerts/monitor/trades/RIRMatchGrids.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/GridLook.h"

IMPLEMENT_DYNAMIC(CMatchGrid, CGrid)

BEGIN_MESSAGE_MAP(CMatchGrid, CGrid)
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

int CMatchGrid::GetTextHeight() const
{
    auto* font = m_owner.GetFont(false);
    return font ? font->GetHeight() : 0;
}

// The page runs down the first table and goes on at the top of the next. With 20 visible rows, row
// 3 of table 1 is page row 23. This counts on all tables having the same number of rows.
int CMatchGrid::GetPageRow(int row) const
{
    return row + m_number * GetVisibleRowCount();
}

// ---- Painting

void CMatchGrid::DrawBackground(CDC* dc, const CRect& clip)
{
    if (m_colorSet)
        dc->FillSolidRect(&clip, m_colorSet->GetColor(ColorGridBackground));
}

void CMatchGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    auto* font = m_owner.GetFont(false);
    if (!font || !m_colorSet || cell.IsRectEmpty())
        return;
    auto field = m_owner.GetPane().GetColumnField(column);
    DrawGridHeading(dc, *m_colorSet, cell,
        { .title = m_columns[column].title, .font = font, .field = field, .isText = IsLabelColumn(field) });
}

void CMatchGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    auto pageRow = GetPageRow(row);
    // A table may draw rows that the page doesn't have, for instance before the first layout has
    // set the row count.
    if (!m_colorSet || pageRow >= m_owner.GetTape().GetRowCount())
        return;
    // The newest row is tested first, so that its mark wins over the stripes. The stripes go by
    // the row within the table and thus start alike in all tables.
    if (pageRow == m_owner.GetTape().GetNewestRow())
        dc->FillSolidRect(&rowRect, m_colorSet->GetColor(ColorChangedBack));
    else if (row % 2 == 0)
        dc->FillSolidRect(&rowRect, m_colorSet->GetColor(ColorEvenRow));
    // An empty row keeps its background but gets no cells. That is how the gap below the newest
    // trade looks.
    if (m_owner.GetTape().GetAt(pageRow))
        CGrid::DrawGridRow(row, rowRect, dc);
}

void CMatchGrid::DrawGridCell(int row, int column, const CRect& place, CDC* dc)
{
    auto field = m_owner.GetPane().GetColumnField(column);
    auto* item = m_owner.GetTape().GetAt(GetPageRow(row));
    auto isLabel = IsLabelColumn(field);
    // Codes, names and exchanges use the text font, the rest the digit font. WidenColumns measures
    // by the same division, so a change here needs one there.
    auto* font = m_owner.GetFont(!isLabel);
    if (!item || !font)
        return;
    auto cell = FormatMatchCell(m_owner.GetSymbol(item->symbol), item->trade, field);
    auto isSymbol = IsSymbolLabelField(field);
    DrawMonitorCell(*dc, *m_colorSet, place, cell,
        { .font = font,
            .color = isSymbol ? GetSymbolColor(item->symbol, m_colorSet) : m_colorSet->GetColor(cell.color),
            .isLabel = isLabel,
            .isHot = m_hot == std::pair(row, column),
            .hasTriangle = field == market::FieldChange && m_owner.GetPane().GetSettings()->ShowUpDownSymbol });
}

// ---- Mouse

CString CMatchGrid::GetItem(int row) const
{
    auto* item = m_owner.GetTape().GetAt(GetPageRow(row));
    return item ? item->symbol : CString();
}

// A hit needs a symbol column, a row with a trade and a point on the text itself. The empty space
// to the right of a short name is no hit.
std::optional<CMatchGrid::SymbolHit> CMatchGrid::HitSymbol(CPoint point) const
{
    auto cell = HitTest(point);
    auto field = cell ? m_owner.GetPane().GetColumnField(cell->column) : 0;
    auto symbol = cell && IsSymbolLabelField(field) ? GetSeenItem(cell->row) : CString();
    auto* font = m_owner.GetFont(false);
    if (symbol.IsEmpty() || !font)
        return {};
    auto text = m_owner.GetSymbol(symbol).GetLabel(field);
    // The width is that of the same label in the same font as it is drawn, starting from the left
    // edge of the cell plus the margin.
    if (point.x > cell->rect.left + GridTextMargin + font->CalcTextSizeCached(nullptr, text).cx)
        return {};
    return SymbolHit { symbol, *cell };
}

void CMatchGrid::SetHot(std::optional<std::pair<int, int>> cell)
{
    if (m_hot == cell)
        return;
    // The exchange runs before the second entry is read, so the loop sees the old cell and then
    // the new one. Both have to be redrawn, one to lose the mark and one to gain it.
    for (auto& changed : { std::exchange(m_hot, cell), cell }) {
        if (changed)
            InvalidateCell(changed->first, changed->second);
    }
}

// The columns fit themselves to their texts; their borders can't be dragged.
BOOL CMatchGrid::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    return CWnd::OnSetCursor(window, hitTest, message);
}

void CMatchGrid::OnMouseMove(UINT flags, CPoint point)
{
    auto hit = HitSymbol(point);
    SetHot(hit ? std::optional(std::pair(hit->cell.row, hit->cell.column)) : std::nullopt);
    // Windows ends the tracking once it has sent the leave message, so it is requested again with
    // each move. Otherwise the hot cell would stay marked after the mouse has left.
    TRACKMOUSEEVENT track { sizeof track, TME_LEAVE, m_hWnd, 0 };
    TrackMouseEvent(&track);
    CGrid::OnMouseMove(flags, point);
}

void CMatchGrid::OnLButtonDown(UINT flags, CPoint point)
{
    // Following a symbol can lead to this window being destroyed. The guard tells whether the base
    // class may still be called.
    WindowGuard alive(this);
    auto hit = HitSymbol(point);
    // Stored before the pane is called, and emptied by a press beside the symbols, so that a
    // double click there does nothing.
    m_pressedSymbol = hit ? hit->symbol : CString();
    if (hit)
        m_owner.GetPane().FollowSymbol(hit->symbol, false);
    if (alive)
        CGrid::OnLButtonDown(flags, point);
}

void CMatchGrid::OnLButtonDblClk(UINT, CPoint)
{
    if (!m_pressedSymbol.IsEmpty())
        m_owner.GetPane().FollowSymbol(m_pressedSymbol, true);
}

void CMatchGrid::OnContextMenu(CWnd*, CPoint screen)
{
    // ScreenToClient changes the point in place, and the pane's menu still needs the screen
    // position.
    auto point = screen;
    ScreenToClient(&point);
    auto hit = HitSymbol(point);
    if (!hit)
        return m_owner.GetPane().ShowPaneMenu(screen);
    // The symbol's menu opens at the lower left corner of the cell, so it doesn't cover the
    // symbol.
    CPoint corner(hit->cell.rect.left, hit->cell.rect.bottom);
    ClientToScreen(&corner);
    m_owner.GetPane().ShowSymbolMenu(hit->symbol, corner);
}
