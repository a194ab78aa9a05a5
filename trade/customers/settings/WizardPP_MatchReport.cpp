/*
 * Offers the look and the customers of a fill report as two wizard steps, made from the same
 * control groups as the settings sheet.
 */
#include "pages/wizard/WizardStepPage.h"
#include "trade/customers/settings/CustomerGroup.h"
#include "trade/customers/settings/FillGroups.h"

// The wizard's pages for a fill-report pane; it finds them by their names.

class CWizardPP_MatchReport_1 : public CWizardStepPage {
public:
    // Creation at run time uses the constructor without arguments, so the numbers of the dialog
    // and its texts are fixed there.
    DECLARE_DYNCREATE(CWizardPP_MatchReport_1)
    CWizardPP_MatchReport_1()
        : CWizardStepPage(ModeMatchReport, { .dialog = 289, .title = 47141, .description = 47240 })
    {
    }

private:
    CFillLookGroup m_look { *this };
};

class CWizardPP_MatchReport_2 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_MatchReport_2)
    CWizardPP_MatchReport_2()
        : CWizardStepPage(ModeMatchReport, { .dialog = 290, .title = 47142, .description = 47241 })
    {
    }

private:
    CCustomerGroup m_customers { *this };
};

IMPLEMENT_DYNCREATE(CWizardPP_MatchReport_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_MatchReport_2, CWizardStepPage)
