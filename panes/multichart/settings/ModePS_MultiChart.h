/*
 * Holds a multi-chart pane's settings in a copy of its own, handed out by GetWorkingCopy, beside
 * the one page whose two groups show and write such settings.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "panes/multichart/MultiChartModeData.h"
#include "panes/multichart/settings/MultiChartGroups.h"

// The settings sheet of a multi-chart pane.
class CModePS_MultiChart : public CModePropertySheet {
public:
    DECLARE_DYNCREATE(CModePS_MultiChart)

    explicit CModePS_MultiChart(CWnd* parent = nullptr);

    CMultiChartModeData& GetWorkingCopy() override { return m_settings; }

private:
    struct Page : CModePropertyPage {
        Page();

        CChartedListGroup list;
        CChartGridGroup grid;
    };

    CMultiChartModeData m_settings;
    Page m_page;
};
