/*
 * Defines the wizard's three steps from the groups that the settings sheet uses too, so both
 * validate alike.
 */
#include "charts/special/performance/settings/ModePS_Performance.h"
#include "pages/wizard/WizardStepPage.h"

// The wizard's pages for a performance pane; it finds them by their names.

namespace {

constexpr UINT FirstDialog = 292, FirstTitle = 47144, FirstDescription = 47243;

// Steps count from 0 though the page names count from 1: step 2 has dialog 294 and title 47146.
// Dynamic creation needs the default constructor.
template <UINT step, class Group> class CPerformanceStep : public CPerformancePage<CWizardStepPage, Group> {
public:
    CPerformanceStep()
        : CPerformancePage<CWizardStepPage, Group>(
              ModePerformance, { FirstDialog + step, FirstTitle + step, FirstDescription + step })
    {
    }
};

}

struct CWizardPP_Performance_1 : CPerformanceStep<0, CMainSymbolGroup> {
    DECLARE_DYNCREATE(CWizardPP_Performance_1)
};

struct CWizardPP_Performance_2 : CPerformanceStep<1, CComparedGroup> {
    DECLARE_DYNCREATE(CWizardPP_Performance_2)
};

struct CWizardPP_Performance_3 : CPerformanceStep<2, CLooksGroup> {
    DECLARE_DYNCREATE(CWizardPP_Performance_3)
};

// The templates in between have no runtime class, so CWizardStepPage is named as the base.
IMPLEMENT_DYNCREATE(CWizardPP_Performance_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Performance_2, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Performance_3, CWizardStepPage)
