/*
 * Makes the wizard's two steps for a news pane, content and then filters, from the same page
 * templates as the settings sheet.
 */
#include "news/pane/settings/NewsPages.h"
#include "pages/wizard/WizardStepPage.h"
#include "shell/PaneKinds.h"

// The wizard's pages for a news pane; it finds them by their names.

struct CWizardPP_News_1 : CNewsContentPage<CWizardStepPage> {
    DECLARE_DYNCREATE(CWizardPP_News_1)
    CWizardPP_News_1()
        : CNewsContentPage(ModeNews, { .dialog = 284, .title = 47136, .description = 47235 })
    {
    }
};

struct CWizardPP_News_2 : CNewsFilterPage<CWizardStepPage> {
    DECLARE_DYNCREATE(CWizardPP_News_2)
    CWizardPP_News_2()
        : CNewsFilterPage(ModeNews, { .dialog = 285, .title = 47137, .description = 47236 })
    {
    }
};

// CWizardStepPage is named as the base because the template between them declares no runtime class
// of its own.
IMPLEMENT_DYNCREATE(CWizardPP_News_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_News_2, CWizardStepPage)
