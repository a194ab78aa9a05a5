#include "platform/ctl/seenplaces.h"

#include "platform/ctl/remark.h"
#include "platform/res/texts.h"

#include <algorithm>

void SeenPlaces::Show(Places places, bool isMovedByUser)
{
    m_places.Show(std::move(places));
    if (isMovedByUser)
        m_places.Settle();
}

const SeenPlaces::Place* SeenPlaces::Find(int point) const
{
    auto& places = m_places.GetSeen();
    auto seen = std::ranges::find_if(places, [=](auto& place) { return place.begin <= point && point < place.end; });
    return seen == places.end() ? nullptr : &*seen;
}

std::optional<int> SeenPlaces::Follow(int point, const Places& now) const
{
    auto* seen = Find(point);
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
