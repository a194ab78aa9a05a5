/*
 * Puts the five groups of tick settings on a property sheet, each wrapped in a page by
 * CTickGroupPage, and holds the one CTickModeData that GetWorkingCopy gives out.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "panes/tick/settings/TickPage.h"
#include "panes/tick/TickModeData.h"

// The settings sheet of a tick pane.
class CModePS_Tick : public CModePropertySheet {
public:
    explicit CModePS_Tick(CWnd* parent)
        : CModePropertySheet("CModePS_Tick", parent, ModeTick)
    {
        // The order here is the order of the tabs. AddPage keeps pointers only, so the pages have
        // to live as long as the sheet, which they do as members.
        for (auto* page :
            std::initializer_list<CPropertyPage*> { &m_symbol, &m_layout, &m_chart, &m_subCharts, &m_tabs })
            AddPage(page);
    }

    CTickModeData& GetWorkingCopy() override { return m_settings; }

private:
    template <class Group> using Page = CTickGroupPage<CModePropertyPage, Group>;

    CTickModeData m_settings;
    Page<CTickSymbolGroup> m_symbol { 299, ModeTick };
    Page<CTickLayoutGroup> m_layout { 300, ModeTick };
    Page<CTickChartGroup> m_chart { 301, ModeTick };
    Page<CTickSubChartGroup> m_subCharts { 302, ModeTick };
    Page<CTickTabsGroup> m_tabs { 303, ModeTick };
};
