/*
 * Spreads over two wizard steps what the settings sheet has on one page, with the same groups of
 * controls.
 */
#include "pages/wizard/WizardStepPage.h"
#include "panes/adv/settings/LeadingGroups.h"
#include "shell/PaneKinds.h"

// The wizard's pages for leading indicators; it finds them by their names.

class CWizardPP_Adv_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Adv_1)
    CWizardPP_Adv_1()
        : CWizardStepPage(ModeAdv, { .dialog = 257, .title = 47108, .description = 47207 })
    {
    }

private:
    CLeadingChartGroup m_chart { *this };
};

class CWizardPP_Adv_2 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Adv_2)
    CWizardPP_Adv_2()
        : CWizardStepPage(ModeAdv, { .dialog = 258, .title = 47109, .description = 47208 })
    {
    }

private:
    // Controls are numbered per dialog: 1275 and 1276 belong to the look here, but to the
    // indicator list and the line width on the first page.
    CLeadingLookGroup m_look { *this, { .size = 1276, .textFace = 1275, .digitFace = 1277 }, 1199 };
};

IMPLEMENT_DYNCREATE(CWizardPP_Adv_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Adv_2, CWizardStepPage)
