/*
 * Keeps the view, the column widths and the font of a list in step with rows that a derived class
 * supplies. LoadRows asks for sets, columns, looks and limits, then for the rows. Later TakeChange
 * passes ticks to TakeRows, which adds rows and scrolls the pixels where it can, or it starts over
 * after a correction. Arrange and TakeRows both go through Place, which measures rows into
 * m_widths and spreads them as m_placed, in smaller fonts if need be. Drawing takes its positions
 * from that placement, so rows must be placed before they are painted.
 */
#include "panes/tick/tables/TickTable.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/TickModeData.h"
#include "shell/IMainFrame.h"
#include "ui/table/StripControls.h"

IMPLEMENT_DYNAMIC(CTickTable, CTickRowsWnd)

BEGIN_MESSAGE_MAP(CTickTable, CTickRowsWnd)
ON_COMMAND(OrderButtonId, OnToggleOrder)
END_MESSAGE_MAP()

namespace {

constexpr UINT OrderBitmap = 88, LatestAtTopTipId = 39160, LatestAtBottomTipId = 39161;
constexpr int MarkGap = 3;

ValueCell MarkCell(const CString& mark)
{
    return { .text = mark, .color = ColorPlain };
}

}

CTickTable::CTickTable(UINT scrollBarId)
    : CTickRowsWnd(scrollBarId, RowView::Growing)
{
}

bool CTickTable::CreateControls()
{
    return CreateButton(m_orderButton, OrderButtonId);
}

// ---- Rows ---------------------------------------------------------------------------------------------------------

void CTickTable::LoadRows(CStockKey& key, Start start)
{
    m_sets = GetSets(key);
    for (int set : m_sets)
        Subscribe(set);
    m_columns = GetColumns(key);
    m_looks = GetLooks(key);
    m_limits = ReadLimits(key);
    // Needs this symbol's m_columns and m_looks, since the widths start from the titles and the
    // mark probe.
    BeginFontAnew(0);
    ApplyLatestAtTop();
    m_view.SetRowCount(ReadRows(key, true).count);
    if (start != Start::Corrected)
        m_view.ShowNewest();
}

void CTickTable::TakeChange(CStockKey& key, const DataNotify& notify)
{
    // ReadRows looks only at unseen records, so a correction in a listed set can't reach the old
    // rows without a restart.
    if (auto* change = notify.AsTickListChange(); change && std::ranges::count(m_sets, change->set))
        return Restart(Start::Corrected);
    if (!notify.AsTick())
        return;
    if (auto limits = ReadLimits(key); std::exchange(m_limits, limits) != limits)
        Repaint();
    TakeRows(key);
}

void CTickTable::TakeRows(CStockKey& key)
{
    // The top row is noted before the view changes; the slot it has afterwards tells how far the
    // pixels must move.
    int known = m_view.GetRowCount(), topRow = m_view.RowAt(0);
    auto rows = ReadRows(key, false);
    if (rows.count == known && !rows.hasOlderChanged)
        return;
    bool isAppended = !rows.hasOlderChanged && rows.count > known && known > 0;
    auto before = std::tuple(m_placed, m_body, m_markWidth);
    m_view.SetRowCount(rows.count);
    Place(key, isAppended ? known : 0);

    int shift = m_view.SlotOf(topRow);
    // The old pixels are of use only if nothing but the end has grown, no column or body has
    // moved, and less than a page has gone by.
    if (!isAppended || before != std::tie(m_placed, m_body, m_markWidth) || std::abs(shift) >= m_view.GetPageRows())
        return Repaint();
    if (GetTickHost()->PutOffRepaint())
        return;
    CRect slots(m_body.left, m_body.top, m_body.right, GetSlotRect(m_view.GetPageRows()).top);
    // If the old top row now stands in slot 2 and rows are 16 high, the pixels go down by 32; a
    // negative slot moves them up.
    ScrollWindow(0, shift * m_rowHeight, &slots, &slots);
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        // A new row can also fill an empty slot while the shift is 0. Scrolling uncovers nothing
        // then, so new rows are repainted by their number.
        if (auto line = GetSlotRect(slot); m_view.RowAt(slot) >= known)
            Repaint(&line);
    }
}

void CTickTable::OnScroll(int tickIndex)
{
    auto* key = GetShownKey();
    if (int row = key ? FindRowOfTick(*key, tickIndex) : -1; row >= 0 && m_view.ShowFrom(row))
        Rearrange();
}

// ---- Order --------------------------------------------------------------------------------------------------------

bool CTickTable::IsLatestAtTop() const
{
    return GetModeData()->GetLatestAtTop() != 0;
}

void CTickTable::SetLatestAtTop(bool isAtTop)
{
    GetModeData()->SetLatestAtTop(isAtTop);
    NotifyPageChanged();
}

void CTickTable::ApplyLatestAtTop()
{
    bool isAtTop = m_looks.hasOrderButton && IsLatestAtTop();
    m_view.SetNewestAtTop(isAtTop);
    m_orderButton.InitBitmap(OrderBitmap, { ControlSize, ControlSize }, isAtTop ? 0 : 1);
    m_toolTip.AddWindowTool(&m_orderButton, GetString(isAtTop ? LatestAtTopTipId : LatestAtBottomTipId));
}

void CTickTable::OnToggleOrder()
{
    if (!GetShownKey() || !m_looks.hasOrderButton)
        return;
    SetLatestAtTop(!IsLatestAtTop());
    ApplyLatestAtTop();
    Rearrange();
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CTickTable::OnFontChange()
{
    if (GetShownKey())
        BeginFontAnew(0);
    Rearrange();
}

void CTickTable::Arrange(CStockKey& key)
{
    int width = GetTableRect().Width();
    // A new width may have room for the full font again, so the steps go back to 0 and Place
    // shrinks anew. The exchange stands first so that the width is noted even at 0 steps.
    if (std::exchange(m_fittedWidth, width) != width && m_fontSteps != 0)
        BeginFontAnew(0);
    Place(key, 0);
}

void CTickTable::BeginFontAnew(int steps)
{
    m_fontSteps = steps;
    ResetColumnWidths();
}

void CTickTable::ResetColumnWidths()
{
    auto metrics = GetMetrics();
    m_widths.Reset(static_cast<int>(m_columns.size()));
    for (int index = 0; auto& column : m_columns)
        m_widths.Widen(index++, metrics.GetWidth(column.title));
    m_markWidth = m_looks.markProbe.IsEmpty() ? 0 : GetMetrics(true).GetWidth(MarkCell(m_looks.markProbe)) + MarkGap;
}

void CTickTable::MeasureRow(CStockKey& key, int row)
{
    auto metrics = GetMetrics(true);
    for (int index = 0; auto& column : m_columns)
        m_widths.Widen(index++, metrics.GetWidth(GetCell(key, row, column.field)));
    if (auto mark = GetMark(key, row); !mark.IsEmpty())
        m_markWidth = std::max(m_markWidth, metrics.GetWidth(MarkCell(mark)) + MarkGap);
}

bool CTickTable::IsTooWide() const
{
    // Gaps inside the cells count once per column, gaps between them once less: 5 columns of 300
    // in all with a least gap of 4 need 320 or 316.
    int gaps = m_placed.GetCount() - !m_looks.gaps.isInCells;
    return m_placed.GetTotalWidth() + gaps * m_looks.gaps.least > m_body.Width();
}

// In a smaller font before a column is cut.
void CTickTable::Place(CStockKey& key, int firstNewRow)
{
    PlaceRows(key, firstNewRow);
    // Each step drops the widths, so the rows in sight are measured again from row 0. At
    // LeastFontSteps the table stays as it is, however wide.
    while (IsTooWide() && m_fontSteps > LeastFontSteps) {
        BeginFontAnew(m_fontSteps - 1);
        PlaceRows(key, 0);
    }
}

void CTickTable::PlaceRows(CStockKey& key, int firstNewRow)
{
    auto table = GetTableRect();
    int titleHeight = GetMetrics().GetTextHeight() + m_looks.padding;
    m_rowHeight = GetMetrics(true).GetLineHeight() + m_looks.padding;
    m_header = { table.left, table.top, table.right, std::min(table.top + titleHeight, table.bottom) };
    m_body = { table.left, std::min(m_header.bottom + m_looks.titleGap, table.bottom), table.right, table.bottom };
    m_view.SetPageRows(m_body.Height() / m_rowHeight);

    // NeedScrollBar comes after SetPageRows, as the answer hangs on how many rows fit. The strip
    // then narrows the body, which must be done before the columns are spread.
    bool hasScrollBar = m_view.NeedScrollBar() && (m_looks.keepsScrollBar || !IsMainFrameDispMode2(this));
    CRect strip(table.right - ControlSize, table.top, table.right, table.bottom);
    if (m_looks.hasOrderButton)
        PlaceStrip(strip, { &m_orderButton }, hasScrollBar);
    else {
        PlaceControl(m_orderButton, {});
        PlaceStrip(strip, {}, hasScrollBar);
    }
    if (hasScrollBar || m_looks.hasOrderButton)
        m_header.right = m_body.right = strip.left - 1;

    if (m_looks.shrinksColumns)
        ResetColumnWidths();
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        if (m_looks.shrinksColumns || m_view.RowAt(slot) >= firstNewRow)
            MeasureRow(key, m_view.RowAt(slot));
    }
    // m_placed still holds the former columns during this call.
    ArrangeAround(key);

    // The additions go to a copy, as m_widths would otherwise grow with each placement. A price
    // text of 40 with padding 4 and a mark width of 15 gets 59 when the table fills its width.
    m_placed = m_widths;
    int padding = m_looks.fillsWidth ? m_looks.padding : 0; // else the gaps have room for it
    for (int index = 0; auto& column : m_columns) {
        int width = m_widths.GetWidth(index) + padding + (column.field == market::FieldPrice ? m_markWidth : 0);
        m_placed.Widen(index++, width);
    }
    if (m_looks.fillsWidth)
        m_placed.SpreadEvenly(m_body.left, m_body.right);
    else
        m_placed.Spread(m_body.left, m_body.right, m_looks.gaps);
}

CRect CTickTable::GetSlotRect(int slot) const
{
    return { CPoint(m_body.left, m_body.top + slot * m_rowHeight), CSize(m_body.Width(), m_rowHeight) };
}

// Where the text goes: inside the cell's frame, and before the room of the marks.
CRect CTickTable::GetCellRect(int column, const CRect& line) const
{
    auto cell = m_placed.GetCell(column, line.top, line.bottom);
    cell.DeflateRect(m_looks.padding / 2, 0);
    // Takes the additions off again: 59 less 2 on either side less 15 leaves 40. A cell no wider
    // than twice the mark width keeps its room for the text.
    if (m_columns[column].field == market::FieldPrice && cell.Width() > 2 * m_markWidth)
        cell.right -= m_markWidth;
    return cell;
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CTickTable::DrawContent(CDC* dc, CStockKey& key)
{
    if (!m_header.IsRectEmpty() && dc->RectVisible(m_header)) {
        auto painter = GetPainter(dc);
        DrawHeader(painter, key, m_header);
    }
    auto painter = GetPainter(dc, true);
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        // After a scroll, lines outside the clip region are passed over, so GetCell isn't asked
        // for them.
        if (auto line = GetSlotRect(slot); dc->RectVisible(line))
            DrawRow(painter, key, m_view.RowAt(slot), line);
    }
}

void CTickTable::DrawHeader(CellPainter& painter, CStockKey&, const CRect& header)
{
    for (int index = 0; auto& column : m_columns)
        painter.Draw(column.title, GetCellRect(index++, header));
}

void CTickTable::DrawRow(CellPainter& painter, CStockKey& key, int row, const CRect& line)
{
    DrawRowBackground(painter, key, row, line);
    for (int index = 0; auto& column : m_columns) {
        auto cell = GetCellRect(index, line), whole = m_placed.GetCell(index++, line.top, line.bottom);
        painter.Draw(GetCell(key, row, column.field), cell);
        if (column.field == market::FieldPrice && m_markWidth > 0)
            painter.Draw(
                MarkCell(GetMark(key, row)), { cell.right, cell.top, whole.right - m_looks.padding / 2, cell.bottom });
    }
}
