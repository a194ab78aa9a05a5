/*
 * Puts the quote pane's control groups on five wizard pages, one group each. The groups are those
 * of the settings sheet, so loading and storing are shared and a page only supplies its dialog,
 * texts and control ids. MFC's dynamic creation makes the pages, hence the default constructors
 * and the macro pairs.
 */
#include "pages/wizard/WizardStepPage.h"
#include "panes/quote/settings/QuoteCategoryGroup.h"
#include "panes/quote/settings/QuoteGroups.h"
#include "panes/quote/settings/QuoteSignalGroup.h"
#include "shell/PaneKinds.h"

// The wizard's pages for a quote pane; it finds them by their names.

class CWizardPP_Quote_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Quote_1)
    CWizardPP_Quote_1()
        : CWizardStepPage(ModeQuote, { .dialog = 259, .title = 62665, .description = 62670 })
    {
    }

private:
    // Ids hold only within one dialog: the group lock is 1199 here and 1205 in the sheet.
    CQuoteListGroup m_list { *this,
        { .list = { .name = 1121, .choose = 1101, .edit = 1102 }, .lockSymbol = 1198, .lockGroup = 1199 } };
};

class CWizardPP_Quote_2 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Quote_2)
    CWizardPP_Quote_2()
        : CWizardStepPage(ModeQuote, { .dialog = 260, .title = 62666, .description = 62671 })
    {
    }

private:
    // 1202 is free for the sub-titles here because the rotation, which also uses it, has its own
    // page.
    CQuoteTableGroup m_table { *this,
        { .header = 1198, .upDownSigns = 1199, .priceSigns = 1200, .hideCursor = 1201, .subTitles = 1202 } };
};

class CWizardPP_Quote_3 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Quote_3)
    CWizardPP_Quote_3()
        : CWizardStepPage(ModeQuote, { .dialog = 261, .title = 62667, .description = 62672 })
    {
    }

private:
    CQuoteLookGroup m_look { *this, { .size = 1278, .textFace = 1275, .digitFace = 1276 } };
};

class CWizardPP_Quote_4 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Quote_4)
    CWizardPP_Quote_4()
        : CWizardStepPage(ModeQuote, { .dialog = 296, .title = 62668, .description = 62673 })
    {
    }

private:
    // This group brings its own ids, so dialog 296 must number these controls as the sheet's
    // dialog 307 does.
    CQuoteCategoryGroup m_categories { *this };
};

class CWizardPP_Quote_5 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Quote_5)
    CWizardPP_Quote_5()
        : CWizardStepPage(ModeQuote, { .dialog = 297, .title = 62669, .description = 62674 })
    {
    }

private:
    CQuoteSignalGroup m_signals { *this };
};

// Registers each class under its name; renaming a class changes the name that it is found by.
IMPLEMENT_DYNCREATE(CWizardPP_Quote_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Quote_2, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Quote_3, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Quote_4, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Quote_5, CWizardStepPage)
