#include "platform/toolkit/report/SeenPlaces.h"

#include "platform/win/hand.h"

#include <algorithm>

const CXTPReportSeenPlaces::Seen* CXTPReportSeenPlaces::Find(const Place& place) const
{
    auto found = std::ranges::find(m_seen, place, &Seen::place);
    return found == m_seen.end() ? nullptr : &*found;
}

void CXTPReportSeenPlaces::Show(const std::vector<Place>& places, std::int64_t time, bool isMovedByUser)
{
    std::vector<Seen> seen;
    for (auto& place : places) {
        auto* before = Find(place);
        seen.push_back({ place, before ? before->since : isMovedByUser ? 0 : time });
    }
    m_seen = std::move(seen);
}

bool CXTPReportSeenPlaces::HasJustMoved(const Place& place) const
{
    auto* seen = Find(place);
    return !seen || IsTooRecent(seen->since);
}
