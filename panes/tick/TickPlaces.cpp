/*
 * Divides the client rectangle of a tick page among title, group row, tabs and up to three
 * children. ArrangeTickPage cuts strips off a shrinking remainder with TakeTop and TakeLeft, while
 * Split decides how long a strip is when two neighbours compete. It keeps no state, so equal
 * arguments give equal places.
 */
#include "panes/tick/TickPlaces.h"

#include "panes/tick/TickChildTypes.h"

namespace {

constexpr int GapBelowChart = 10;

// What the first of two parts gets of a length, when they would like so much each.
int Split(int length, int first, int second)
{
    // With a length of 100, wishes of 30 and 30 give 50, 60 and 30 give 60, 30 and 60 give 40.
    // When they don't fit, the part that wants no more than half gets its wish: 70 and 40 give 60.
    // If both want more, they share in proportion: 80 and 120 give 40.
    int half = length / 2;
    if (length >= first + second)
        return first > half ? first : second > half ? length - second : half;
    if (first > half && second <= half)
        return length - second;
    if (first <= half && second > half)
        return first;
    return first + second > 0 ? first * length / (first + second) : 0;
}

CRect TakeTop(CRect& rest, int height)
{
    // Clamping cuts a strip that is too high and makes a negative height an empty strip. It needs
    // rest.top <= rest.bottom.
    auto taken = rest;
    taken.bottom = rest.top = std::clamp<int>(rest.top + height, rest.top, rest.bottom);
    return taken;
}

CRect TakeLeft(CRect& rest, int width)
{
    auto taken = rest;
    taken.right = rest.left = std::clamp<int>(rest.left + width, rest.left, rest.right);
    return taken;
}

}

int GetSwitchPosition(int layout)
{
    // Depends on the numeric order of the layout constants: a new one must be placed accordingly.
    return layout == LayoutSingle ? 0 : layout <= LayoutChartLeft ? 1 : 2;
}

TickPlaces ArrangeTickPage(int layout, const CRect& client, const TickWishes& wishes)
{
    TickPlaces places;
    auto& [first, second, third] = places.children;
    auto [panel, list] = std::pair(wishes.panel, wishes.list);
    auto rest = client;
    bool isChartLeft = layout == LayoutChartLeft || layout == LayoutChartLeftOfTwo;
    int sideWidth = layout == LayoutChartLeft ? panel.cx : std::max(panel.cx, list.cx);
    // The chart asks for two fifths: of 1000 pixels it gets 500 beside a side of 300, 450 beside
    // 550, and 400 beside 700.
    first = TakeLeft(rest, isChartLeft ? Split(client.Width(), client.Width() * 2 / 5, sideWidth) : client.Width());
    places.title = TakeTop(first, wishes.titleHeight);
    // Measured before the group row is taken off, so in LayoutChartAbove that row shortens the
    // lower part, not the chart.
    int belowTitle = first.Height();
    places.groups = TakeTop(first, wishes.groupsHeight);

    if (layout == LayoutChartAbove) {
        if (client.Height() < wishes.titleHeight + wishes.tabsHeight)
            return { .title = places.title };
        second = first;
        first = TakeTop(second, Split(belowTitle, belowTitle / 2, panel.cy));
        TakeTop(second, GapBelowChart);
    } else if (layout == LayoutChartLeft) {
        second = rest;
    } else if (layout == LayoutChartLeftOfTwo) {
        int length = rest.Height() - wishes.gap;
        int spare = length - panel.cy - list.cy;
        bool takesItsWish = spare >= 0 && list.cy <= length / 2;
        // A length of 400 with wishes of 120 and 80 leaves 200 spare, so the panel gets 120 + 30.
        // A negative value goes unused, as takesItsWish is false then.
        int air = std::min<int>(panel.cy / 4, spare / 2); // between the panel's lines
        second = TakeTop(rest, takesItsWish ? panel.cy + air : Split(length, panel.cy, list.cy));
        TakeTop(rest, wishes.gap);
        third = rest;
    } else if (layout != LayoutSingle) {
        third = first;
        first = TakeTop(third, Split(third.Height(), third.Height() / 2, std::max(panel.cy, list.cy)));
        second = TakeLeft(third, Split(third.Width(), panel.cx, list.cx));
    }

    auto& switched = places.children[GetSwitchPosition(layout)];
    // For tabs at the bottom this takes the child's part first, 276 of 300 with tabs of 24, and
    // the swap below puts both names right.
    places.tabs = TakeTop(switched, wishes.areTabsAtTop ? wishes.tabsHeight : switched.Height() - wishes.tabsHeight);
    if (!wishes.areTabsAtTop)
        std::swap(places.tabs, switched);
    return places;
}
