/*
 * Sorts the visible records, builds a tree of group and record rows from them, and lists the
 * unfolded part of that tree in m_shown, where a row's position is its index. The tree owns the
 * rows; m_shown only points into it. Folding leaves the tree as it is: after flags change,
 * ShowUnfolded must run to number the rows anew. Virtual mode goes past the tree and makes rows
 * into m_virtual on request.
 */
#include "platform/toolkit/report/Rows.h"

#include "platform/toolkit/report/ReportControl.h"

namespace {

// Priorities come before values.
int CompareItems(CXTPReportColumn* column, CXTPReportRecordItem* first, CXTPReportRecordItem* second)
{
    // A missing cell comes before a present one: with only the second there, 0 - 1 gives -1. Two
    // missing ones are equal.
    if (!first || !second)
        return (first != nullptr) - (second != nullptr);
    if (first->GetSortPriority() != second->GetSortPriority())
        return first->GetSortPriority() < second->GetSortPriority() ? -1 : 1;
    return first->Compare(column, second);
}

std::vector<CXTPReportRecord*> SortRecords(const CXTPReportRecords& records, const std::vector<CXTPReportSortKey>& keys)
{
    std::vector<CXTPReportRecord*> sorted;
    sorted.reserve(static_cast<std::size_t>(records.GetCount()));
    for (int i = 0; i < records.GetCount(); ++i) {
        auto* record = records.GetAt(i);
        // A record left out here gets no row, and neither do its children.
        if (record->IsVisible() && !record->IsFiltered())
            sorted.push_back(record);
    }
    if (keys.empty())
        return sorted;
    // Records equal in all keys keep the order in which they were added.
    std::stable_sort(sorted.begin(), sorted.end(), [&keys](auto* a, auto* b) {
        for (auto& key : keys) {
            if (int order = CompareItems(key.column, a->GetItem(key.column), b->GetItem(key.column)))
                return key.isAscending ? order < 0 : order > 0;
        }
        return false;
    });
    return sorted;
}

}

CXTPReportRow* CXTPReportRows::GetAt(int index) const
{
    if (index < 0 || index >= GetCount())
        return nullptr;
    // 0 is virtual mode without rows; only a negative count means rows of records.
    if (m_virtualCount < 0)
        return m_shown[index];
    // The lookup itself adds an empty entry, which is filled at once, so that asking again gives
    // the same row.
    auto& row = m_virtual[index];
    if (!row)
        row = MakeRow(nullptr, index);
    return row.get();
}

int CXTPReportRows::IndexOf(const CXTPReportRow* row) const
{
    // A former row may still carry a number in range, so the row at that place must be this very
    // one.
    if (!row || row->m_index < 0 || row->m_index >= std::ssize(m_shown) || m_shown[row->m_index] != row)
        return -1;
    return row->m_index;
}

std::unique_ptr<CXTPReportRow> CXTPReportRows::MakeRow(CXTPReportRecord* record, int index) const
{
    std::unique_ptr<CXTPReportRow> row(m_control ? m_control->CreateRow() : new CXTPReportRow);
    row->m_control = m_control;
    row->m_record = record;
    row->m_index = index;
    // Find goes by this link. Virtual rows come without a record and leave none.
    if (record)
        record->m_row = row.get();
    return row;
}

// ---- Of records -------------------------------------------------------------------------------------------------

void CXTPReportRows::Build(const CXTPReportRecords& records, const CXTPReportColumns& columns)
{
    auto keys = columns.GetGroupsOrder();
    // Group keys lead, because MakeGroups only joins neighbours.
    keys.insert(keys.end(), columns.GetSortOrder().begin(), columns.GetSortOrder().end());
    m_hasChildRecords = false;
    m_top = MakeGroups(SortRecords(records, keys), 0, nullptr, columns);
    ShowUnfolded();
}

CXTPReportRows::OwnedRows CXTPReportRows::MakeRecordRows(
    std::span<CXTPReportRecord* const> records, CXTPReportRow* parent, int level, const CXTPReportColumns& columns)
{
    OwnedRows rows;
    rows.reserve(records.size());
    for (auto* record : records) {
        auto row = MakeRow(record, -1);
        row->m_parent = parent;
        row->m_level = level;
        if (record->HasChildren()) {
            m_hasChildRecords = true;
            // Children are sorted among themselves, without the group keys.
            row->m_children = MakeRecordRows(
                SortRecords(*record->GetChilds(), columns.GetSortOrder()), row.get(), level + 1, columns);
        }
        rows.push_back(std::move(row));
    }
    return rows;
}

// Of sorted records: those with the same value stand together.
CXTPReportRows::OwnedRows CXTPReportRows::MakeGroups(std::span<CXTPReportRecord* const> records, std::size_t depth,
    CXTPReportGroupRow* parent, const CXTPReportColumns& columns)
{
    // Below the last group column come the records, whose level starts at 0 again.
    if (depth == columns.GetGroupsOrder().size())
        return MakeRecordRows(records, parent, 0, columns);
    auto* column = columns.GetGroupsOrder()[depth].column;
    auto captionOf = [column](CXTPReportRecord* record) {
        auto* item = record->GetItem(column);
        return item ? item->GetGroupCaption(column) : CString();
    };
    OwnedRows rows;
    while (!records.empty()) {
        auto group = std::make_unique<CXTPReportGroupRow>();
        group->m_control = m_control;
        group->m_parent = parent;
        group->m_level = static_cast<int>(depth);
        group->m_column = column;
        group->m_caption = captionOf(records.front());
        // Group TW inside Stocks gets "\x1FStocks\x1FTW", so a TW elsewhere folds on its own. The
        // parent's path must be complete before its children are made.
        group->m_path = (parent ? parent->m_path : CString()) + "\x1F" + group->m_caption;
        group->m_isExpanded = !m_foldedGroups.contains(group->m_path);
        // At least one record is taken, so the loop comes to an end.
        std::size_t count = 1;
        while (count < records.size() && captionOf(records[count]) == group->m_caption)
            ++count;
        group->m_children = MakeGroups(records.first(count), depth + 1, group.get(), columns);
        records = records.subspan(count);
        rows.push_back(std::move(group));
    }
    return rows;
}

void CXTPReportRows::ShowUnfolded()
{
    m_shown.clear();
    Show(m_top, true);
}

void CXTPReportRows::Show(const OwnedRows& rows, bool isShown)
{
    for (auto& row : rows) {
        // Rows below a folded one are visited too, or they would keep an index from before.
        row->m_index = isShown ? static_cast<int>(m_shown.size()) : -1;
        if (isShown)
            m_shown.push_back(row.get());
        if (row->m_children.empty())
            continue;
        if (auto* group = row->IsGroupRow() ? static_cast<CXTPReportGroupRow*>(row.get()) : nullptr) {
            // Build makes new group rows, so folding is remembered by path, even while a group has
            // no records.
            if (group->m_isExpanded)
                m_foldedGroups.erase(group->m_path);
            else
                m_foldedGroups.insert(group->m_path);
        }
        Show(row->m_children, isShown && row->IsExpanded());
    }
}

void CXTPReportRows::SetAllExpanded(BOOL on)
{
    // Only sets the flags; m_shown and the remembered groups follow with ShowUnfolded.
    std::vector<const OwnedRows*> open { &m_top };
    while (!open.empty()) {
        auto* rows = open.back();
        open.pop_back();
        for (auto& row : *rows) {
            row->KeepExpanded(on);
            if (!row->m_children.empty())
                open.push_back(&row->m_children);
        }
    }
}

CXTPReportRows::OldRows CXTPReportRows::Clear()
{
    // These pointers go first, as the rows behind them now pass to the caller.
    m_shown.clear();
    auto old = std::exchange(m_top, {});
    for (auto& [index, row] : std::exchange(m_virtual, {}))
        old.push_back(std::move(row));
    return old;
}

// ---- Virtual ----------------------------------------------------------------------------------------------------

CXTPReportRows::OldRows CXTPReportRows::SetVirtualCount(int count)
{
    m_virtualCount = count;
    OldRows old;
    // Going from 1000 rows to 10 hands out those made from index 10 on; -1 hands out all.
    for (auto row = m_virtual.lower_bound(count); row != m_virtual.end(); row = m_virtual.erase(row))
        old.push_back(std::move(row->second));
    return old;
}

void CXTPReportRows::ForgetVirtualRows(int firstKept, int lastKept)
{
    // Both bounds are kept. Unlike in SetVirtualCount, the others are destroyed at once.
    std::erase_if(m_virtual, [=](auto& entry) { return entry.first < firstKept || entry.first > lastKept; });
}
