#pragma once

#include "ui/ZuvaroTabCtrl.h"

// The tabs of a tick page, one for each child type that it offers; none for a single one.
class CTickTabCtrl : public CZuvaroTabCtrl {
public:
    void RebuildTabs(const std::vector<int>& types);
    bool IsTabNeeded() const { return m_types.size() > 1; }
    void SelectType(int type); // none for a type that has no tab
    int GetCurType() const { return TypeAtIndex(GetCurSel()); }
    int TypeAtIndex(int index) const; // 0: no such tab
    int IndexOfType(int type) const; // -1
    int GetNeighbourType(int step) const; // round the ends

private:
    std::vector<int> m_types;
};
