/*
 * Splits the multi-chart settings over two wizard steps, first the list, then the arrangement,
 * with the same control groups that the settings sheet uses.
 */
#include "pages/wizard/WizardStepPage.h"
#include "panes/multichart/settings/MultiChartGroups.h"
#include "shell/PaneKinds.h"

// The wizard's pages for a multi-chart pane; it finds them by their names.

struct CWizardPP_MultiChart_1 : CWizardStepPage {
    DECLARE_DYNCREATE(CWizardPP_MultiChart_1)

    CWizardPP_MultiChart_1()
        : CWizardStepPage(ModeMultiChart, { .dialog = 286, .title = 47138, .description = 47237 })
    {
    }

    // The sheet passes 1201 here, because 1200 is the volume box of the grid group on that same
    // page.
    CChartedListGroup list { *this, 1200 };
};

struct CWizardPP_MultiChart_2 : CWizardStepPage {
    DECLARE_DYNCREATE(CWizardPP_MultiChart_2)

    CWizardPP_MultiChart_2()
        : CWizardStepPage(ModeMultiChart, { .dialog = 287, .title = 47139, .description = 47238 })
    {
    }

    CChartGridGroup grid { *this };
};

IMPLEMENT_DYNCREATE(CWizardPP_MultiChart_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_MultiChart_2, CWizardStepPage)
