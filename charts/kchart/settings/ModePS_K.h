/*
 * Holds a working copy of a chart's settings together with the pages that edit it, each of them a
 * CKChartPage around one group. GetWorkingCopy hands out that copy, and OnOK has the pages stored
 * before the sheet may close.
 */
#pragma once

#include "charts/kchart/settings/KChartPage.h"
#include "pages/settings/ModePropertySheet.h"
#include "shell/PaneKinds.h"

// The settings sheet of a chart pane.
class CModePS_K : public CModePropertySheet {
public:
    DECLARE_DYNCREATE(CModePS_K)

    enum Pages { AllPages, OverlayPages };
    // Both arguments have defaults because DECLARE_DYNCREATE needs a constructor that can be
    // called without any.
    explicit CModePS_K(CWnd* parent = nullptr, Pages pages = AllPages);

    CKChartModeData& GetWorkingCopy() override { return m_settings; }

protected:
    void TidyTemplate(CModeData& defaults) override;

private:
    template <class Group> using Page = CKChartPage<CModePropertyPage, Group>;

    void OnOK();

    CKChartModeData m_settings;
    Page<CKSymbolGroup> m_symbol { 319, ModeKChart };
    Page<CKMainChartGroup> m_mainChart { 320, ModeKChart };
    Page<CAveragesGroup> m_averages { 321, ModeKChart };
    Page<COverlaysGroup> m_overlays { 322, ModeKChart };
    Page<CSubChartsGroup> m_subCharts { 323, ModeKChart };
    Page<CKFontGroup> m_font { 326, ModeKChart };

    DECLARE_MESSAGE_MAP()
};
