/*
 * Keeps the time since when each painted row has stood at its place.
 */
#include "platform/toolkit/report/SeenRows.h"

#include "platform/win/hand.h"

#include <algorithm>

const CXTPReportSeenRows::Line* CXTPReportSeenRows::Find(const CString& name, int top) const
{
    auto found = std::ranges::find_if(m_lines, [&](auto& line) { return line.top == top && line.name == name; });
    return found == m_lines.end() ? nullptr : &*found;
}

void CXTPReportSeenRows::Show(std::vector<Line> lines, std::int64_t time, bool isMovedByUser)
{
    for (auto& line : lines) {
        // Searches the former picture, so m_lines may be replaced only after this loop.
        auto* before = Find(line.name, line.top);
        line.since = before ? before->since : isMovedByUser ? 0 : time;
    }
    m_lines = std::move(lines);
}

bool CXTPReportSeenRows::HasJustMoved(const CString& name, int top) const
{
    // Rows without a name never count as moved; a named one that wasn't painted at this top does.
    if (name.IsEmpty())
        return false;
    auto* line = Find(name, top);
    return !line || IsTooRecent(line->since);
}
