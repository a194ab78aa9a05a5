/*
 * Spreads over two wizard steps what the settings sheet has on one page: first the lights, then
 * their look, with the same groups of controls.
 */
#include "pages/wizard/WizardStepPage.h"
#include "panes/bar/settings/LightGroups.h"
#include "shell/PaneKinds.h"

// The wizard's pages for market lights; it finds them by their names.

class CWizardPP_Bar_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Bar_1)
    CWizardPP_Bar_1()
        : CWizardStepPage(ModeBar, { .dialog = 255, .title = 47106, .description = 47205 })
    {
    }

private:
    CLightsGroup m_lights { *this };
};

class CWizardPP_Bar_2 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Bar_2)
    CWizardPP_Bar_2()
        : CWizardStepPage(ModeBar, { .dialog = 256, .title = 47107, .description = 47206 })
    {
    }

private:
    // On this dialog 1275 is the text face; the combo box with that number is on the other step.
    CLightLookGroup m_look { *this, { .size = 1276, .textFace = 1275, .digitFace = 1277 }, 1199 };
};

IMPLEMENT_DYNCREATE(CWizardPP_Bar_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Bar_2, CWizardStepPage)
