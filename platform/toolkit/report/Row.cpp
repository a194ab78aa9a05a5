/*
 * Ties a record to its place in the grid and answers where the row lies, which cell a point hits
 * and how it is painted. Columns, selection, focus and paint manager belong to the control, which
 * the row asks each time. Hit testing and drawing both pass a cell through the control's
 * OnPrepareCell and then go by the item left in the arguments. The index is the link to the
 * control's list of rows; a negative one marks a row that isn't shown.
 */
#include "platform/toolkit/report/Row.h"

#include "platform/toolkit/report/ReportControl.h"

IMPLEMENT_DYNCREATE(CXTPReportRow, CObject)
IMPLEMENT_DYNCREATE(CXTPReportGroupRow, CXTPReportRow)

// ---- Row --------------------------------------------------------------------------------------------------------

CXTPReportRow::~CXTPReportRow()
{
    // The record may meanwhile point to another row, whose link must survive.
    if (m_record && m_record->m_row == this)
        m_record->m_row = nullptr;
}

CXTPReportRecord* CXTPReportRow::GetRecord() const
{
    // In virtual mode the rows share the control's one record, so its contents can't be taken as
    // belonging to this row.
    return m_control && m_control->IsVirtualMode() ? m_control->GetVirtualRecord() : m_record;
}

BOOL CXTPReportRow::IsSelected() const
{
    // The selection is kept by index in the control, so it belongs to the position and not to this
    // object.
    return m_control->GetSelectedRows()->Contains(m_index);
}

void CXTPReportRow::SetSelected(BOOL isSelected)
{
    m_control->SelectRows(m_index, m_index, isSelected);
}

BOOL CXTPReportRow::IsFocused() const
{
    return m_index >= 0 && m_control->GetFocusedRow() == this;
}

BOOL CXTPReportRow::IsExpanded() const
{
    return m_record && m_record->IsExpanded();
}

void CXTPReportRow::KeepExpanded(BOOL on)
{
    // Notes the state in the record alone; SetExpanded is what also tells the control.
    if (m_record)
        m_record->SetExpanded(on);
}

void CXTPReportRow::SetExpanded(BOOL on)
{
    if (IsExpanded() == on)
        return;
    // The record must hold the new state before the control is told.
    KeepExpanded(on);
    if (m_control)
        m_control->OnRowsFolded();
}

CXTPReportRow* CXTPReportRow::GetShownRow()
{
    auto* row = this;
    // A row with index -1 under a parent with index 4 yields that parent. Null if no ancestor is
    // shown.
    while (row && row->m_index < 0)
        row = row->m_parent;
    return row;
}

int CXTPReportRow::GetPreviewHeight(CDC* dc, int width) const
{
    auto* record = m_control->IsPreviewMode() ? GetRecord() : nullptr;
    auto* preview = record ? record->GetPreviewItem() : nullptr;
    return preview ? m_control->GetPaintManager()->GetPreviewHeight(dc, preview->GetCaption(), width) : 0;
}

int CXTPReportRow::GetHeight(CDC* dc, int width)
{
    return m_control->GetPaintManager()->GetRowHeight(dc, this, width) + GetPreviewHeight(dc, width);
}

CRect CXTPReportRow::GetRect() const
{
    return m_control->FindRowRect(m_index);
}

CRect CXTPReportRow::GetItemRect(const CXTPReportColumn* column) const
{
    CRect rect = GetRect();
    if (rect.IsRectEmpty() || !column || !column->IsVisible())
        return {};
    // Only for measuring the preview, which is cut off so that the cell ends above it.
    CClientDC dc(nullptr);
    rect.bottom -= GetPreviewHeight(&dc, rect.Width());
    rect.left = column->GetRect().left;
    rect.right = column->GetRect().right;
    return rect;
}

CXTPReportRecordItem* CXTPReportRow::HitTest(CPoint point, CRect* itemRect, CXTPReportColumn** column)
{
    auto* record = GetRecord();
    if (!record || IsGroupRow())
        return nullptr;
    auto* columns = m_control->GetColumns();
    for (int i = 0; i < columns->GetCount(); ++i) {
        auto* candidate = columns->GetAt(i);
        CRect place = candidate->GetRect();
        // The right edge is exclusive: where one column ends at 100 and the next begins there, a
        // point at 100 belongs to the next.
        if (!candidate->IsVisible() || point.x < place.left || point.x >= place.right)
            continue;
        CRect cell = GetItemRect(candidate);
        // Also the way out for a point in the preview, below the cells.
        if (!cell.PtInRect(point))
            return nullptr;
        // There is no device context here, so whatever OnPrepareCell runs must cope with null.
        XTP_REPORTRECORDITEM_DRAWARGS args { m_control, nullptr, this, record->GetItem(candidate), candidate, cell,
            candidate->GetAlignment() };
        m_control->OnPrepareCell(&args);
        if (itemRect)
            *itemRect = cell;
        if (column)
            *column = candidate;
        // May be null although the rectangle and column were handed out: the point then lies in a
        // cell without an item.
        return args.item;
    }
    return nullptr;
}

int CXTPReportRow::GetIndent(const CXTPReportColumn* column) const
{
    // One step more than the level makes room for the expand box: at level 2 with steps of 16, the
    // box spans 32 to 48 and the contents start at 48.
    return column && column == m_control->GetTreeColumn() ? m_control->GetPaintManager()->m_treeIndent * (m_level + 1)
                                                          : 0;
}

CRect CXTPReportRow::GetExpandBoxRect(const CRect& cell) const
{
    int indent = m_control->GetPaintManager()->m_treeIndent;
    return { cell.left + indent * m_level, cell.top, cell.left + indent * (m_level + 1), cell.bottom };
}

void CXTPReportRow::DrawCells(CDC* dc, const CRect& rect)
{
    auto* record = GetRecord();
    if (!record)
        return;
    CRect clip;
    dc->GetClipBox(clip);
    auto* columns = m_control->GetColumns();
    int lineWidth = m_control->GetGridStyle(TRUE) != xtpReportGridNone;
    int taken = 0; // by a cell further left
    for (int i = 0; i < columns->GetCount(); ++i) {
        auto* column = columns->GetAt(i);
        // If Draw returns 3, taken is 2 and the next two visible columns are skipped. Hidden ones
        // don't use it up, as their test comes first.
        if (!column->IsVisible() || taken-- > 0)
            continue;
        // The test above has just lowered it to -1.
        taken = 0;
        CRect cell { column->GetRect().left, rect.top, column->GetRect().right - lineWidth, rect.bottom };
        if (cell.right <= clip.left || cell.left >= clip.right)
            continue;
        auto* item = record->GetItem(column);
        // A negative alignment of the item stands for that of the column.
        int alignment = item && item->GetAlignment() >= 0 ? item->GetAlignment() : column->GetAlignment();
        XTP_REPORTRECORDITEM_DRAWARGS args { m_control, dc, this, item, column, cell, alignment };
        m_control->OnPrepareCell(&args);
        if (args.item)
            taken = std::max(0, args.item->Draw(&args) - 1);
    }
}

void CXTPReportRow::Draw(CDC* dc, const CRect& rect)
{
    auto* look = m_control->GetPaintManager();
    look->FillRow(dc, this, rect);

    int preview = GetPreviewHeight(dc, rect.Width());
    int lineHeight = m_control->GetGridStyle(FALSE) != xtpReportGridNone;
    // A row 58 high with a line and a preview of 36 has its cells from 0 to 21, the preview from
    // 21 to 57 and the line at 57.
    CRect cells { rect.left, rect.top, rect.right, rect.bottom - lineHeight - preview };
    DrawCells(dc, cells);

    if (preview) {
        CRect text { rect.left + 12, cells.bottom, rect.right - 12, rect.bottom - lineHeight };
        CContextObjHandler font(dc, look->GetTextFont());
        CColorText color(dc, IsSelected() ? look->m_highlightTextColor : look->m_greyColor);
        // DT_EDITCONTROL leaves out a last line that fits only in part, as happens when the
        // preview's height was limited.
        dc->DrawText(GetRecord()->GetPreviewItem()->GetCaption(), text, DT_WORDBREAK | DT_NOPREFIX | DT_EDITCONTROL);
    }
    if (lineHeight)
        look->DrawHorizontalLine(dc, rect.left, rect.bottom - 1, rect.Width());
    if (m_control->GetGridStyle(TRUE) != xtpReportGridNone) {
        auto* columns = m_control->GetColumns();
        for (int i = 0; i < columns->GetCount(); ++i) {
            auto* column = columns->GetAt(i);
            // Ends above the preview, which runs across the columns.
            if (column->IsVisible() && column->GetWidth() > 0)
                look->DrawVerticalLine(dc, column->GetRect().right - 1, rect.top, cells.Height() + lineHeight);
        }
    }
    // Drawn last to lie over cells and lines, and only while the control itself has the keyboard
    // focus.
    if (IsFocused() && ::GetFocus() == m_control->m_hWnd)
        look->DrawFocusedRow(dc, { rect.left, rect.top, rect.right, rect.bottom - lineHeight });
}

// ---- Headings ---------------------------------------------------------------------------------------------------

void CXTPReportGroupRow::Draw(CDC* dc, const CRect& rect)
{
    // Replaces the whole drawing of the base class, so a heading gets no cells, preview or column
    // lines.
    GetControl()->GetPaintManager()->DrawGroupRow(dc, this, rect);
}
