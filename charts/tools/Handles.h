#pragma once

#include "charts/tools/Figure.h"

// A small square by which a selected figure is reshaped. It moves the bar of one point and the value of one point.
struct Handle {
    static constexpr int Neither = -1;

    CPoint at;
    int barOf = Neither;
    int valueOf = Neither;

    bool MovesWhole() const { return barOf == Neither && valueOf == Neither; }
    CRect GetRect() const { return { at.x - 4, at.y - 4, at.x + 4, at.y + 4 }; }
};

std::vector<Handle> GetHandles(const Figure& figure); // the first one that is hit counts
std::optional<Handle> HitTestHandles(const Figure& figure, CPoint point); // or the figure itself, to move it whole
UINT GetPartCursor(const Figure& figure, const Handle& handle);
