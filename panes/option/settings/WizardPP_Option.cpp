/*
 * Splits the settings of a new option chain over three wizard pages. Each page hands its dialog
 * and text ids to the base class and holds one settings group bound to itself, so the pages have
 * no logic of their own.
 */
#include "pages/wizard/WizardStepPage.h"
#include "panes/option/settings/OptionGroups.h"
#include "shell/PaneKinds.h"

// The wizard's pages for an option chain; it finds them by their names.

class CWizardPP_Option_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Option_1)
    CWizardPP_Option_1()
        : CWizardStepPage(ModeOption, { .dialog = 265, .title = 47116, .description = 47215 })
    {
    }

private:
    COptionProductGroup m_product { *this, { .market = 1276, .group = 1277, .item = 1275 } };
};

class CWizardPP_Option_2 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Option_2)
    CWizardPP_Option_2()
        : CWizardStepPage(ModeOption, { .dialog = 266, .title = 47117, .description = 47216 })
    {
    }

private:
    // Ids 1275 to 1277 are also the product lists of the first page; control ids need to be unique
    // only within one dialog.
    COptionLookGroup m_look { *this, { .size = 1276, .textFace = 1275, .digitFace = 1277 } };
};

class CWizardPP_Option_3 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Option_3)
    CWizardPP_Option_3()
        : CWizardStepPage(ModeOption, { .dialog = 267, .title = 47118, .description = 47217 })
    {
    }

private:
    COptionFieldsGroup m_fields { *this };
};

// DYNCREATE stores the class name as text and creates pages through the default constructor, so a
// renamed class also gets another name at run time.
IMPLEMENT_DYNCREATE(CWizardPP_Option_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Option_2, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Option_3, CWizardStepPage)
