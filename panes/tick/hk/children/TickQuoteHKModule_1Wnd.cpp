/*
 * Lists labelled figures of one stock, as many as the height allows, with a scroll bar for the
 * rest. The rows are read whole on load and on each change. Arrange measures them and tells the
 * view their number and the page size; drawing and repainting then go by slot, a line on the
 * screen, which the view turns into a row.
 */
#include "panes/tick/hk/children/TickQuoteHKModule_1Wnd.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "shell/IMainFrame.h"
#include "ui/table/CellSheet.h"

IMPLEMENT_DYNCREATE(CTickQuoteHKModule_1Wnd, CTickRowsWnd)

namespace {

constexpr UINT HKQuoteScrollBarId = 9687;
constexpr int Margin = 2;

}

CTickQuoteHKModule_1Wnd::CTickQuoteHKModule_1Wnd()
    : HKTable(HKQuoteScrollBarId, RowView::Fixed)
{
}

void CTickQuoteHKModule_1Wnd::LoadRows(CStockKey& key, Start)
{
    key.UpdateDBData(market::ItemDailyCloses);
    m_rows = ReadHKQuoteRows(key);
}

void CTickQuoteHKModule_1Wnd::TakeChange(CStockKey& key, const DataNotify&)
{
    // The former rows are kept for the comparison, so that only lines whose row differs are drawn
    // again. A row that the former list didn't have counts as changed.
    auto before = std::exchange(m_rows, ReadHKQuoteRows(key));
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        auto row = static_cast<std::size_t>(m_view.RowAt(slot));
        if (auto line = GetLine(slot); row >= before.size() || before[row] != m_rows[row])
            Repaint(&line);
    }
}

void CTickQuoteHKModule_1Wnd::Arrange(CStockKey&)
{
    auto metrics = GetMetrics();
    m_area = GetInnerRect();
    m_area.DeflateRect(Margin, Margin);
    m_lineHeight = metrics.GetLineHeight();
    m_labelWidth = 0;
    // The labels of all rows are measured, not just of those in view, so that the values don't
    // shift sideways while the user scrolls.
    for (int row = 0; row < std::ssize(m_rows); ++row)
        m_labelWidth = std::max(m_labelWidth, metrics.GetWidth(LabelCell(GetHKQuoteLabel(row))));
    m_view.SetRowCount(static_cast<int>(m_rows.size()));
    // The margins can make the height of a tiny window negative: 3 less twice 2 is -1, which
    // counts as no rows. A height of 100 with lines of 18 gives 5, and the rest stays blank.
    m_view.SetPageRows(std::max(m_area.Height(), 0) / m_lineHeight);
    // Asked only now, since the view needs the row count and the page size to answer. The rows
    // give up the width of the strip only if the bar is really there.
    bool hasScrollBar = m_view.NeedScrollBar() && !IsMainFrameDispMode2(this);
    auto strip = GetInnerRect();
    strip.left = strip.right - ControlSize;
    PlaceStrip(strip, {}, hasScrollBar);
    if (hasScrollBar)
        m_area.right = strip.left - Margin;
}

CRect CTickQuoteHKModule_1Wnd::GetLine(int slot) const
{
    return { CPoint(m_area.left, m_area.top + slot * m_lineHeight), CSize(m_area.Width(), m_lineHeight) };
}

void CTickQuoteHKModule_1Wnd::DrawContent(CDC* dc, CStockKey& key)
{
    auto painter = GetPainter(dc);
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        auto line = GetLine(slot), label = line;
        label.right = std::min(label.left + m_labelWidth, line.right);
        painter.Draw(LabelCell(GetHKQuoteLabel(m_view.RowAt(slot)), ColorPlain, DT_LEFT), label);
        DrawValue(painter, key, m_view.RowAt(slot), { label.right, line.top, line.right, line.bottom });
    }
}

void CTickQuoteHKModule_1Wnd::DrawValue(CellPainter& painter, CStockKey& key, int row, CRect rect) const
{
    auto& data = m_rows[row];
    MarkedCell cell { .value = { .text = data.text } };
    // A change of INT_MIN gets neither the triangle nor the colour of a direction. Rows whose
    // field is 0 or less keep the cell's own colour.
    if (data.field == market::FieldChange && data.value != INT_MIN) {
        cell.change = data.value;
        cell.value.color = GetDirectionColor(data.value); // also of the triangle
    } else if (data.field > 0)
        cell.value.userColor = GetFieldValueColor(GetColorSet(), &key, data.field, data.value);
    CellSheet sheet(painter, rect);
    sheet.AddMarked(cell, rect);
    sheet.Draw(painter);
}
