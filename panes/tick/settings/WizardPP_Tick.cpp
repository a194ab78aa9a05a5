/*
 * Builds the wizard's steps for a tick pane by putting a settings group into a wizard page and
 * numbering its texts by the step.
 */
#include "pages/wizard/WizardStepPage.h"
#include "panes/tick/settings/TickPage.h"
#include "shell/PaneKinds.h"

// The wizard's pages for a tick pane; it finds them by their names.

namespace {

constexpr UINT FirstDialog = 250, FirstTitle = 47101, FirstDescription = 47200;

// Step 2, for example, takes dialog 252, title 47103 and description 47202, so the resources have
// to be numbered consecutively in step order.
template <UINT step, class Group> class CTickStep : public CTickGroupPage<CWizardStepPage, Group> {
public:
    CTickStep()
        : CTickGroupPage<CWizardStepPage, Group>(
              ModeTick, { FirstDialog + step, FirstTitle + step, FirstDescription + step })
    {
    }
};

}

struct CWizardPP_Tick_1 : CTickStep<0, CTickSymbolGroup> {
    DECLARE_DYNCREATE(CWizardPP_Tick_1)
};

struct CWizardPP_Tick_2 : CTickStep<1, CTickLayoutGroup> {
    DECLARE_DYNCREATE(CWizardPP_Tick_2)
};

struct CWizardPP_Tick_3 : CTickStep<2, CTickChartGroup> {
    DECLARE_DYNCREATE(CWizardPP_Tick_3)
};

struct CWizardPP_Tick_4 : CTickStep<3, CTickSubChartGroup> {
    DECLARE_DYNCREATE(CWizardPP_Tick_4)
};

struct CWizardPP_Tick_5 : CTickStep<4, CTickTabsGroup> {
    DECLARE_DYNCREATE(CWizardPP_Tick_5)
};

// The base given is CWizardStepPage because the templates between declare no runtime class.
IMPLEMENT_DYNCREATE(CWizardPP_Tick_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Tick_2, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Tick_3, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Tick_4, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Tick_5, CWizardStepPage)
