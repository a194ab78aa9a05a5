#pragma once

#include "platform/afx.h"

#include <array>

constexpr int TickPositionCount = 3;

// What the parts of a tick page ask for, in pixels; 0 for one that isn't shown.
struct TickWishes {
    int titleHeight = 0;
    int groupsHeight = 0;
    int tabsHeight = 0;
    bool areTabsAtTop = false;
    CSize panel; // the quote panel
    CSize list; // the trade list, with its heading alone
    int gap = 0; // between these two, one above the other
};

struct TickPlaces {
    CRect title, groups, tabs;
    std::array<CRect, TickPositionCount> children;
};

TickPlaces ArrangeTickPage(int layout, const CRect& client, const TickWishes& wishes);

// The position of the child that the tabs choose. Those before it hold the chart and the quote panel, whose types are
// the position + 1.
int GetSwitchPosition(int layout);
inline bool IsFixedLayoutType(int type, int layout)
{
    return type >= 1 && type <= GetSwitchPosition(layout);
}
inline int GetDefaultSwitchType(int layout)
{
    return GetSwitchPosition(layout) + 1;
}
