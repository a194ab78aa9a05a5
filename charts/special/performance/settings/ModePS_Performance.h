#pragma once

#include "charts/special/performance/settings/PerformanceGroups.h"
#include "pages/settings/ModePropertySheet.h"

// A page of the settings sheet or of the wizard that is made of one group.
template <class Page, class Group> class CPerformancePage : public Page {
public:
    using Page::Page;

private:
    Group m_group { *this };
};

// The settings sheet of a performance pane.
class CModePS_Performance : public CModePropertySheet {
public:
    DECLARE_DYNCREATE(CModePS_Performance)

    explicit CModePS_Performance(CWnd* parent = nullptr);

    CEffectModeData& GetWorkingCopy() override { return m_settings; }

private:
    template <class Group> using Page = CPerformancePage<CModePropertyPage, Group>;

    CEffectModeData m_settings;
    Page<CMainSymbolGroup> m_symbol { 335, ModePerformance };
    Page<CComparedGroup> m_comparison { 336, ModePerformance };
    Page<CLooksGroup> m_looks { 338, ModePerformance };
};
