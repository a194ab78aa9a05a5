/*
 * Fills the tabs, numbering those of single alerts and naming them in tips and menu, and steps
 * through them in a circle.
 */
#include "alerts/signal/pane/SignalTab.h"

#include "alerts/signal/SignalUIDataManager.h"

IMPLEMENT_DYNAMIC(CSignalTab, CZuvaroTabCtrl)

void CSignalTab::FillTabs(std::size_t count)
{
    auto selected = std::max(GetCurSel(), 0);
    RemoveAllTabs();
    for (int tab = 0; tab < static_cast<int>(count); ++tab)
        InsertTab(
            tab, tab == CSignalUIDataManager::AllAlerts ? m_data.GetTabTitle(tab) : CString(FormatText("  %d  ", tab)));
    RecalcTabLayout();
    SetCurSel(selected < GetTabCount() ? selected : 0);
}

void CSignalTab::SelectNext(int step, int first)
{
    auto count = GetTabCount() - first;
    // With 4 tabs and first at 1, a step of 1 from tab 3 gives (2 + 1 + 3) % 3 = 0, so tab 1.
    if (GetTabCount() > 1)
        SetCurSel(first + (std::max(GetCurSel() - first, first ? -1 : 0) + step + count) % count, TRUE);
}

void CSignalTab::GetToolTipText(int index, CString& text)
{
    text = m_data.GetTabTitle(index);
}

void CSignalTab::GetMenuText(int index, CString& text)
{
    text = m_data.GetTabTitle(index);
}
