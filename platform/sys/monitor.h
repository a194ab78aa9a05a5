#pragma once

#include "platform/backend/display.h"

// The screens as they are now, the main one first. There is always one.
class CMonitor {
public:
    int GetCount() const { return static_cast<int>(List().size()); }
    Display::Monitor GetAt(int index) const { return List().at(index); }
    // The one that holds most of the rectangle, else the nearest.
    int FindNearest(const CRect& rect) const;
    CRect GetWorkArea(const CRect& rect) const { return GetAt(FindNearest(rect)).workArea; }

private:
    static std::vector<Display::Monitor> List();
};
