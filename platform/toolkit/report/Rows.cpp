#include "platform/toolkit/report/Rows.h"

#include "platform/toolkit/report/ReportControl.h"

IMPLEMENT_DYNCREATE(CXTPReportRow, CObject)
IMPLEMENT_DYNCREATE(CXTPReportGroupRow, CXTPReportRow)

// ---- Row --------------------------------------------------------------------------------------------------------

CXTPReportRow::~CXTPReportRow()
{
    if (m_record && m_record->m_row == this)
        m_record->m_row = nullptr;
}

CXTPReportRecord* CXTPReportRow::GetRecord() const
{
    return m_control && m_control->IsVirtualMode() ? m_control->GetVirtualRecord() : m_record;
}

BOOL CXTPReportRow::IsSelected() const
{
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

void CXTPReportRow::SetExpanded(BOOL on)
{
    if (!m_record || m_record->IsExpanded() == on)
        return;
    m_record->SetExpanded(on);
    m_control->RebuildFlatRows();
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
        if (!candidate->IsVisible() || point.x < place.left || point.x >= place.right)
            continue;
        CRect cell = GetItemRect(candidate);
        if (!cell.PtInRect(point))
            return nullptr;
        XTP_REPORTRECORDITEM_DRAWARGS args { m_control, nullptr, this, record->GetItem(candidate), candidate, cell,
            candidate->GetAlignment() };
        m_control->OnPrepareCell(&args);
        if (itemRect)
            *itemRect = cell;
        if (column)
            *column = candidate;
        return args.item;
    }
    return nullptr;
}

int CXTPReportRow::GetIndent(const CXTPReportColumn* column) const
{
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
        if (!column->IsVisible() || taken-- > 0)
            continue;
        taken = 0;
        CRect cell { column->GetRect().left, rect.top, column->GetRect().right - lineWidth, rect.bottom };
        if (cell.right <= clip.left || cell.left >= clip.right)
            continue;
        auto* item = record->GetItem(column);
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
    CRect cells { rect.left, rect.top, rect.right, rect.bottom - lineHeight - preview };
    DrawCells(dc, cells);

    if (preview) {
        CRect text { rect.left + 12, cells.bottom, rect.right - 12, rect.bottom - lineHeight };
        CContextObjHandler font(dc, look->GetTextFont());
        CColorText color(dc, IsSelected() ? look->m_highlightTextColor : look->m_greyColor);
        dc->DrawText(GetRecord()->GetPreviewItem()->GetCaption(), text, DT_WORDBREAK | DT_NOPREFIX | DT_EDITCONTROL);
    }
    if (lineHeight)
        look->DrawHorizontalLine(dc, rect.left, rect.bottom - 1, rect.Width());
    if (m_control->GetGridStyle(TRUE) != xtpReportGridNone) {
        auto* columns = m_control->GetColumns();
        for (int i = 0; i < columns->GetCount(); ++i) {
            auto* column = columns->GetAt(i);
            if (column->IsVisible() && column->GetWidth() > 0)
                look->DrawVerticalLine(dc, column->GetRect().right - 1, rect.top, cells.Height() + lineHeight);
        }
    }
    if (IsFocused() && ::GetFocus() == m_control->m_hWnd)
        look->DrawFocusedRow(dc, { rect.left, rect.top, rect.right, rect.bottom - lineHeight });
}

// ---- Headings ---------------------------------------------------------------------------------------------------

void CXTPReportGroupRow::SetExpanded(BOOL on)
{
    if (std::exchange(m_isExpanded, on) != on)
        GetControl()->RebuildFlatRows();
}

void CXTPReportGroupRow::Draw(CDC* dc, const CRect& rect)
{
    GetControl()->GetPaintManager()->DrawGroupRow(dc, this, rect);
}

// ---- Sets of rows -----------------------------------------------------------------------------------------------

void CXTPReportIndexSet::Add(int first, int last)
{
    if (first > last)
        return;
    // Joined with every stretch that it touches.
    auto next = m_stretches.upper_bound(first);
    if (next != m_stretches.begin() && std::prev(next)->second >= first - 1)
        --next;
    while (next != m_stretches.end() && next->first <= last + 1) {
        first = std::min(first, next->first);
        last = std::max(last, next->second);
        next = m_stretches.erase(next);
    }
    m_stretches.emplace(first, last);
}

void CXTPReportIndexSet::Remove(int first, int last)
{
    auto next = m_stretches.upper_bound(first);
    if (next != m_stretches.begin())
        --next;
    while (next != m_stretches.end() && next->first <= last) {
        auto [from, to] = *next;
        if (to < first) {
            ++next;
            continue;
        }
        next = m_stretches.erase(next);
        if (from < first)
            m_stretches.emplace(from, first - 1);
        if (to > last)
            next = std::next(m_stretches.emplace(last + 1, to).first);
    }
}

bool CXTPReportIndexSet::Contains(int index) const
{
    auto next = m_stretches.upper_bound(index);
    return next != m_stretches.begin() && std::prev(next)->second >= index;
}

int CXTPReportIndexSet::GetCount() const
{
    int count = 0;
    for (auto [first, last] : m_stretches)
        count += last - first + 1;
    return count;
}

int CXTPReportIndexSet::GetNext(int after) const
{
    if (Contains(after + 1))
        return after + 1;
    auto next = m_stretches.upper_bound(after + 1);
    return next == m_stretches.end() ? -1 : next->first;
}

CXTPReportRow* CXTPReportRows::GetAt(int index) const
{
    if (index < 0 || index >= GetCount())
        return nullptr;
    if (m_virtualCount < 0)
        return m_flat[index];
    auto& row = m_virtual[index];
    if (!row)
        row = m_control->MakeRow(nullptr, index);
    return row.get();
}

CXTPReportRow* CXTPReportSelectedRows::GetAt(int position) const
{
    int index = m_indices.GetFirst();
    while (index >= 0 && position-- > 0)
        index = m_indices.GetNext(index);
    return m_control->GetRows()->GetAt(index);
}

void CXTPReportSelectedRows::Clear()
{
    if (!m_indices.IsEmpty())
        m_control->SelectRows(0, m_control->GetRows()->GetCount() - 1, false);
}
