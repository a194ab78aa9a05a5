/*
 * Spreads the setting groups over four wizard pages, one group to a page. CBidAskStep derives the
 * dialog and its texts from the step number, and the runtime classes let the pages be created by
 * name.
 */
#include "pages/wizard/WizardStepPage.h"
#include "panes/bidask/settings/BidAskGroups.h"

// The wizard's pages for a bid/ask pane; it finds them by their names.

namespace {

constexpr UINT FirstDialog = 268, FirstTitle = 47119, FirstDescription = 47218;

// The step counts from 0: step 2 uses dialog 270, title 47121 and description 47220. Dialogs and
// texts must therefore be numbered without gaps.
template <UINT step> class CBidAskStep : public CWizardStepPage {
public:
    CBidAskStep()
        : CWizardStepPage(ModeBidAsk, { FirstDialog + step, FirstTitle + step, FirstDescription + step })
    {
    }
};

}

class CWizardPP_BidAsk_1 : public CBidAskStep<0> {
    DECLARE_DYNCREATE(CWizardPP_BidAsk_1)
    CBidAskMarketGroup m_market { *this, { .withLimits = 1178, .wholeMarket = 1180, .firstCategory = 1198 } };
};

class CWizardPP_BidAsk_2 : public CBidAskStep<1> {
    DECLARE_DYNCREATE(CWizardPP_BidAsk_2)
    CBidAskViewGroup m_view { *this, { .rotation = 1201, .lineWidth = 1275, .firstColumn = 1202 } };
};

class CWizardPP_BidAsk_3 : public CBidAskStep<2> {
    DECLARE_DYNCREATE(CWizardPP_BidAsk_3)
    CBidAskTabsGroup m_tabs { *this };
};

class CWizardPP_BidAsk_4 : public CBidAskStep<3> {
    DECLARE_DYNCREATE(CWizardPP_BidAsk_4)
    CBidAskLooksGroup m_looks { *this, { .size = 1277, .textFace = 1278, .digitFace = 1279 } };
};

// CBidAskStep has no runtime class of its own, so CWizardStepPage is named as the base.
IMPLEMENT_DYNCREATE(CWizardPP_BidAsk_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_BidAsk_2, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_BidAsk_3, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_BidAsk_4, CWizardStepPage)
