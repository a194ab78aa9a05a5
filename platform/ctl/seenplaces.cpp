/*
 * Compares where named places stood when the user saw them with where they stand now, so that a
 * press can be checked, moved along or refused. Show and ShowOutcome record what is painted;
 * IsStill and Follow read that record; TellGone reports a place that is lost.
 */
#include "platform/ctl/seenplaces.h"

#include "platform/ctl/remark.h"
#include "platform/res/texts.h"

#include <algorithm>

namespace {

const SeenPlaces::Place* FindAt(int point, const SeenPlaces::Places& places)
{
    // The end is exclusive, so a point on the border belongs to the later place.
    auto there = std::ranges::find_if(places, [=](auto& place) { return place.begin <= point && point < place.end; });
    return there == places.end() ? nullptr : &*there;
}

}

void SeenPlaces::Show(Places places, bool isMovedByUser)
{
    // Must come before m_moves is renewed and the new places are stored, as it reads both.
    m_aimedAt = GetAimedAt();
    bool isFirst = std::exchange(m_moves, CountMouseMoves()) < 0;
    m_places.Show(std::move(places));
    if (!isMovedByUser && !isFirst)
        return;
    m_places.Settle();
    m_aimedAt = m_places.GetLast();
}

void SeenPlaces::ShowOutcome(Places places)
{
    Show(std::move(places), false);
    m_aimedAt = m_places.GetLast();
}

bool SeenPlaces::IsStill(int point, const Places& now) const
{
    auto* there = FindAt(point, now);
    auto wasThere = [=](const Places& places) {
        auto* seen = FindAt(point, places);
        // Where either is missing, both must be: empty ground counts as still while it stays
        // empty.
        return seen && there ? seen->name == there->name && seen->begin == there->begin : seen == there;
    };
    return wasThere(m_places.GetSeen()) && wasThere(GetAimedAt());
}

// Shifts the point with its place: pressed at 25 in a row that began at 20 and now begins at 60,
// it gives 65. A point on empty ground comes back unchanged.
std::optional<int> SeenPlaces::Follow(int point, const Places& now) const
{
    auto* seen = FindAt(point, m_places.GetSeen());
    if (!seen)
        return point;
    std::optional<int> way; // the shortest, where several have that name
    for (auto& place : now) {
        if (int step = place.begin - seen->begin; place.name == seen->name && (!way || std::abs(step) < std::abs(*way)))
            way = step;
    }
    return way ? std::optional(point + *way) : std::nullopt;
}

void TellGone(const CWnd& list, CPoint at)
{
    list.ClientToScreen(&at);
    ShowRemark(list, at, dialog_text::ListChanged);
}

void TellGone(const CWnd& list)
{
    CPoint pointer;
    GetCursorPos(&pointer);
    ShowRemark(list, pointer, dialog_text::ListChanged);
}
