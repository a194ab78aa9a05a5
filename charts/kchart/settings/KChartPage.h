#pragma once

#include "charts/kchart/settings/KChartGroups.h"
#include "charts/kchart/settings/OverlayGroups.h"
#include "charts/kchart/settings/SubChartsGroup.h"

// A page of the settings sheet or of the wizard that is made of one group.
template <class Page, class Group> class CKChartPage : public Page {
public:
    using Page::Page;

private:
    Group m_group { *this };
};

// Stores all pages. Main chart and sub charts stand on different ones, so only then it is known whether anything is
// left to show; if not, the user is told and led to the sub charts.
bool StoreKChartPages(CPropertySheet& sheet, const CKChartModeData& settings, int subChartsPage);
