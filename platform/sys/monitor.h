#pragma once

#include "platform/backend/display.h"

// The screens, the main one first. There is always one.
class CMonitor {
public:
    CMonitor() { Refresh(); }

    void Refresh();
    int GetCount() const { return static_cast<int>(m_monitors.size()); }
    const Display::Monitor& GetAt(int index) const { return m_monitors.at(index); }
    // The one that holds most of the rectangle, else the nearest.
    int FindNearest(const CRect& rect) const;
    CRect GetWorkArea(const CRect& rect) const { return GetAt(FindNearest(rect)).workArea; }

private:
    std::vector<Display::Monitor> m_monitors;
};
