/*
 * Offers the kinds as tabs; kinds count from 1 and tabs from 0, so kind 3 is tab 2, and one
 * without a tab is ignored.
 */
#include "panes/sector/SectorTab.h"

IMPLEMENT_DYNAMIC(CSectorTab, CZuvaroTabCtrl)

void CSectorTab::FillTabs(bool isNational)
{
    constexpr UINT FirstTitle = 40311;
    RemoveAllTabs();
    for (UINT kind = 0; kind < (isNational ? 1 : 3); ++kind)
        InsertTab(static_cast<int>(kind), GetString(FirstTitle + kind));
    SetShowRotationBtn(!isNational);
    RecalcTabLayout();
}

void CSectorTab::SelectKind(int kind)
{
    if (kind >= 1 && kind <= GetTabCount())
        SetCurSel(kind - 1);
}
