/*
 * Builds a grid's columns from tables, sorts on clicks and can draw a second level of captions
 * above groups of columns. For two levels, InitTreeReportHeader comes first and notes which item
 * indexes belong to each group; InitHeader then creates the columns. At layout the groups find
 * their columns by item index, so both must be given the same table of leaves.
 */
#include "libs/tradegrid/ReportHeader.h"

#include "platform/toolkit/report/ReportControl.h"

IMPLEMENT_DYNAMIC(CCustomReportHeader, CXTPReportHeader)
IMPLEMENT_DYNAMIC(CTreeReportHeader, CCustomReportHeader)

namespace {

CString LoadCaption(UINT id)
{
    CString caption;
    if (id)
        caption.LoadString(id);
    return caption;
}

bool AddColumn(CXTPReportControl& control, const ZoltFieldReport& field)
{
    std::unique_ptr<CObject> made(field.ColumnClass ? field.ColumnClass->CreateObject() : nullptr);
    // A class that isn't a CQotReportCol is refused, and the unique_ptr deletes the object.
    if (!dynamic_cast<CQotReportCol*>(made.get()))
        return false;
    auto* column = static_cast<CQotReportCol*>(made.release());
    column->Init(field.ItemIndex, LoadCaption(field.CaptionID), field.Width, FALSE, field.IconID, field.Sortable,
        field.Alignment, field.Editable, field.Visible, field.ExtraFlag);
    control.AddColumn(column);
    return true;
}

}

CCustomReportHeader::CCustomReportHeader(CXTPReportControl* control)
    : CXTPReportHeader(control, control->GetColumns())
{
}

bool CCustomReportHeader::InitHeader(CXTPReportControl* control, std::span<const ZoltFieldReport> table)
{
    control->BeginUpdate();
    control->GetRecords()->RemoveAll();
    control->GetColumns()->Clear();
    // Stops at the first line that fails. The grid is still populated and its update ended, so the
    // caller must look at the result.
    bool isWhole = std::ranges::all_of(table, [control](auto& field) { return AddColumn(*control, field); });
    control->Populate();
    control->EndUpdate();
    return isWhole;
}

void CCustomReportHeader::ShowColumns(CXTPReportControl* control, std::span<const int> items)
{
    auto* columns = control->GetColumns();
    control->BeginUpdate();
    for (int i = 0; i < columns->GetCount(); ++i)
        columns->GetAt(i)->SetVisible(std::ranges::count(items, columns->GetAt(i)->GetItemIndex()) > 0);
    int position = 0;
    for (int item : items) {
        // An item without a column takes up no position: for { 5, 9, 2 } without a 9, column 5
        // goes to 0 and column 2 to 1.
        if (columns->Find(item))
            columns->ChangeColumnOrder(position++, item);
    }
    control->EndUpdate();
}

int CCustomReportHeader::GetSortStatus() const
{
    auto& keys = m_columns->GetSortOrder();
    return keys.empty() ? 0 : keys.front().isAscending ? 1 : -1;
}

void CCustomReportHeader::OnClickColumn(CXTPReportColumn* column)
{
    // The toolkit handles clicks on an unsorted (0) or ascending (1) column. A descending one (-1)
    // gets the third click, which clears the sorting.
    if (column->GetSortOrder() >= 0) {
        CXTPReportHeader::OnClickColumn(column);
        return;
    }
    DoSortReset();
    m_control->ApplySortOrder(column);
}

CTreeReportHeader::CTreeReportHeader(CXTPReportControl* control)
    : CCustomReportHeader(control)
{
    m_allowsReorder = FALSE; // a column stays under its group
}

bool CTreeReportHeader::InitTreeReportHeader(
    CXTPReportControl* control, std::span<const TreeReportHeaderField> tree, std::span<const ZoltFieldReport> leaves)
{
    auto header = std::make_unique<CTreeReportHeader>(control);
    std::size_t leaf = 0;
    for (auto& field : tree) {
        // Takes the direct children of the root. Parents are compared by address, so they must
        // point into this very table.
        if (field.Parent != tree.data())
            continue;
        auto children = static_cast<std::size_t>(std::ranges::count(tree, &field, &TreeReportHeaderField::Parent));
        // A field without children is itself a leaf. With A over two columns and B alone, A takes
        // leaves 0 and 1 and B takes 2; given two leaves, B fails on 2 + 1 > 2. The grid then
        // keeps its old header.
        if (leaf + std::max<std::size_t>(children, 1) > leaves.size())
            return false;
        if (!children) {
            ++leaf;
            continue;
        }
        auto& group = header->m_groups.emplace_back(Group { .caption = LoadCaption(field.CaptionID) });
        while (children--)
            group.items.push_back(leaves[leaf++].ItemIndex);
    }
    control->SetReportHeader(header.release());
    return true;
}

int CTreeReportHeader::GetHeight(CDC* dc, int width)
{
    return CCustomReportHeader::GetHeight(dc, width) * (m_groups.empty() ? 1 : 2);
}

void CTreeReportHeader::AdjustLayout(const CRect& rect)
{
    CCustomReportHeader::AdjustLayout(rect);
    int middle = rect.CenterPoint().y;
    for (auto& group : m_groups) {
        // Starting from empty, the group spans its visible columns, which move to the lower half.
        // If all are hidden it stays empty and Draw skips it. Columns outside a group keep the
        // full height.
        group.rect.SetRectEmpty();
        for (int item : group.items) {
            auto* column = m_columns->Find(item);
            if (!column || !column->IsVisible())
                continue;
            CRect place = column->GetRect();
            group.rect.UnionRect(group.rect, CRect(place.left, rect.top, place.right, middle));
            column->SetRect({ place.left, middle, place.right, rect.bottom });
        }
    }
}

void CTreeReportHeader::Draw(CDC* dc, const CRect& rect)
{
    CCustomReportHeader::Draw(dc, rect);
    auto* look = m_control->GetPaintManager();
    for (auto& group : m_groups) {
        if (group.rect.IsRectEmpty())
            continue;
        // A temporary column lets the paint manager draw the group like any other caption; it
        // never joins the grid.
        CXTPReportColumn caption(-1, group.caption, group.rect.Width());
        caption.SetAlignment(AlignCenter);
        look->DrawColumn(dc, &caption, this, group.rect);
        dc->FillSolidRect(group.rect.left, group.rect.bottom - 1, group.rect.Width(), 1, look->m_gridLineColor);
    }
}
