/*
 * Keeps the tabs in step with a list of child types, whose order is the tab order, and translates
 * between index and type. A single type stays in the list but gets no tab.
 */
#include "panes/tick/TickTabCtrl.h"

#include "panes/tick/TickChildTypes.h"

void CTickTabCtrl::RebuildTabs(const std::vector<int>& types)
{
    if (types == m_types)
        return;
    m_types = types;
    RemoveAllTabs();
    if (IsTabNeeded()) {
        for (int type : m_types)
            InsertTab(GetTabCount(), GetTickChildTitle(type));
    }
    RecalcTabLayout();
}

void CTickTabCtrl::SelectType(int type)
{
    // When SetCurSel refuses the index, the old selection is dropped by hand, with a new layout
    // only if there was one.
    if (!SetCurSel(IndexOfType(type)) && std::exchange(m_selected, -1) != -1)
        RecalcTabLayout();
}

int CTickTabCtrl::TypeAtIndex(int index) const
{
    return index >= 0 && index < std::ssize(m_types) ? m_types[index] : ChildNone;
}

int CTickTabCtrl::IndexOfType(int type) const
{
    auto found = std::ranges::find(m_types, type);
    return found == m_types.end() ? -1 : static_cast<int>(found - m_types.begin());
}

int CTickTabCtrl::GetNeighbourType(int step) const
{
    int count = GetTabCount();
    if (count == 0)
        return ChildNone;
    // Adding count keeps a step back from going negative: from tab 0 of 4, -1 leads to 3. Without
    // a selection the first type is taken.
    return TypeAtIndex(GetCurSel() < 0 ? 0 : (GetCurSel() + step + count) % count);
}
