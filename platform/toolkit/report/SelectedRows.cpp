/*
 * Holds a selection as sorted stretches of indices that neither overlap nor touch. Add and Remove
 * keep that form, on which the lookups and the comparison of two sets rely. Indices become rows
 * only when somebody asks the grid for them.
 */
#include "platform/toolkit/report/SelectedRows.h"

#include "platform/toolkit/report/ReportControl.h"

void CXTPReportIndexSet::Add(int first, int last)
{
    if (first > last)
        return;
    // Joined with every stretch that it touches.
    auto next = m_stretches.upper_bound(first);
    // The stretch before may reach or touch the new one: 0 to 4 and 5 to 7 become 0 to 7.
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
    // The stretch that begins at or before first may reach into the range.
    if (next != m_stretches.begin())
        --next;
    while (next != m_stretches.end() && next->first <= last) {
        auto [from, to] = *next;
        if (to < first) {
            ++next;
            continue;
        }
        // Taking 12 to 14 out of 10 to 19 leaves 10 to 11 and 15 to 19.
        next = m_stretches.erase(next);
        if (from < first)
            m_stretches.emplace(from, first - 1);
        if (to > last)
            next = std::next(m_stretches.emplace(last + 1, to).first);
    }
}

bool CXTPReportIndexSet::Contains(int index) const
{
    // Only the last stretch that begins at or before the index can hold it.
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

CXTPReportRow* CXTPReportSelectedRows::GetAt(int position) const
{
    // Walks from the first index; a position past the end arrives at -1, for which the grid's rows
    // give null.
    int index = m_indices.GetFirst();
    while (index >= 0 && position-- > 0)
        index = m_indices.GetNext(index);
    return m_control->GetRows()->GetAt(index);
}

std::vector<CXTPReportRow*> CXTPReportSelectedRows::GetAll() const
{
    std::vector<CXTPReportRow*> rows;
    for (int i = m_indices.GetFirst(); i >= 0; i = m_indices.GetNext(i))
        rows.push_back(m_control->GetRows()->GetAt(i));
    return rows;
}

void CXTPReportSelectedRows::Replace(std::span<CXTPReportRow* const> rows)
{
    m_indices.Clear();
    for (auto* row : rows) {
        // Folded and former rows have no index and drop out.
        if (int index = m_control->GetRows()->IndexOf(row); index >= 0)
            m_indices.Add(index, index);
    }
}

void CXTPReportSelectedRows::Clear()
{
    if (!m_indices.IsEmpty())
        m_control->SelectRows(0, m_control->GetRows()->GetCount() - 1, false);
}
