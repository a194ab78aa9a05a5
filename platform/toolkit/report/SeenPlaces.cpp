/*
 * Compares where a row or column stands now with the places that m_places gives as seen.
 */
#include "platform/toolkit/report/SeenPlaces.h"

#include <algorithm>

void CXTPReportSeenPlaces::Show(std::vector<Place> places, bool isMovedByUser)
{
    m_places.Show(std::move(places));
    if (isMovedByUser)
        m_places.Settle();
}

bool CXTPReportSeenPlaces::HasJustMoved(const Place& place) const
{
    constexpr int Unseen = 4; // pixels by which nobody misses what he aims at
    auto stoodThere = [&](auto& seen) {
        // Both edges count: 100 to 120 may become 104 to 124, but not 100 to 125.
        return seen.name == place.name && std::abs(seen.begin - place.begin) <= Unseen
            && std::abs(seen.end - place.end) <= Unseen;
    };
    return std::ranges::none_of(m_places.GetSeen(), stoodThere);
}

bool CXTPReportSeenPlaces::StoodAt(const CString& name, int point) const
{
    // The end is exclusive, so neighbours don't share a point.
    return std::ranges::any_of(
        m_places.GetSeen(), [&](auto& seen) { return seen.name == name && seen.begin <= point && point < seen.end; });
}
