/*
 * Wraps the groups of the settings sheet in wizard pages. CKChartStep combines a step number with
 * a group, and each struct adds the runtime class from which its page can be created. Finishing
 * goes through StoreKChartPages, as OK does in the sheet.
 */
#include "charts/kchart/settings/KChartPage.h"
#include "pages/wizard/WizardStepPage.h"
#include "shell/PaneKinds.h"

// The wizard's pages for a chart pane; it finds them by their names.

namespace {

constexpr UINT FirstDialog = 278, FirstTitle = 47130, FirstDescription = 47229;
// Page indexes are one above the step numbers: the sub charts are step 4 but page 5.
constexpr int SubChartsPage = 5; // the picker is 0

// The ids count up with the step: step 4 has dialog 282, title 47134 and description 47233.
template <UINT step, class Group> class CKChartStep : public CKChartPage<CWizardStepPage, Group> {
public:
    CKChartStep()
        : CKChartPage<CWizardStepPage, Group>(
              ModeKChart, { FirstDialog + step, FirstTitle + step, FirstDescription + step })
    {
    }

    BOOL OnWizardFinish() override
    {
        return StoreKChartPages(*this->GetParentSheet(), AsKChart(*this->GetSettings()), SubChartsPage);
    }
};

}

struct CWizardPP_K_1 : CKChartStep<0, CKSymbolGroup> {
    DECLARE_DYNCREATE(CWizardPP_K_1)
};

struct CWizardPP_K_2 : CKChartStep<1, CKMainChartGroup> {
    DECLARE_DYNCREATE(CWizardPP_K_2)
};

struct CWizardPP_K_3 : CKChartStep<2, CAveragesGroup> {
    DECLARE_DYNCREATE(CWizardPP_K_3)
};

struct CWizardPP_K_4 : CKChartStep<3, COverlaysGroup> {
    DECLARE_DYNCREATE(CWizardPP_K_4)
};

struct CWizardPP_K_5 : CKChartStep<4, CSubChartsGroup> {
    DECLARE_DYNCREATE(CWizardPP_K_5)
};

struct CWizardPP_K_6 : CKChartStep<5, CKFontGroup> {
    DECLARE_DYNCREATE(CWizardPP_K_6)
};

// The macros name CWizardStepPage as base because the templates in between declare no runtime
// class.
IMPLEMENT_DYNCREATE(CWizardPP_K_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_K_2, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_K_3, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_K_4, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_K_5, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_K_6, CWizardStepPage)
