#include "alerts/signal/pane/settings/ModePS_Signal.h"
#include "pages/wizard/WizardStepPage.h"

IMPLEMENT_DYNCREATE(CModePS_Signal, CModePropertySheet)

// The wizard's pages for a signal pane; it finds them by their names.

class CWizardPP_Signal_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Signal_1)
    CWizardPP_Signal_1()
        : CWizardStepPage(ModeSignal, { .dialog = 272, .title = 47123, .description = 47222 })
    {
    }

    LRESULT OnWizardNext() override { return m_alerts.CheckChoices() ? 0 : -1; }

private:
    CSignalAlertGroup m_alerts { *this,
        { .market = 1276,
            .strategy = 1275,
            .lists = { .offered = 1227, .chosen = 1225, .add = 1103, .remove = 1104, .up = 1101, .down = 1102 } } };
};

class CWizardPP_Signal_2 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Signal_2)
    CWizardPP_Signal_2()
        : CWizardStepPage(ModeSignal, { .dialog = 273, .title = 47124, .description = 47223 })
    {
    }

private:
    CSignalExchangeGroup m_exchanges { *this, { .filter = 1210, .exchanges = 1225 } };
    CSignalListGroup m_list { *this, 1211, { .name = 1133, .choose = 1101 } };
    CSignalLimitGroup m_limits { *this };
};

class CWizardPP_Signal_4 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Signal_4)
    CWizardPP_Signal_4()
        : CWizardStepPage(ModeSignal, { .dialog = 295, .title = 47125, .description = 47224 })
    {
    }

private:
    CSignalTradeGroup m_trades { *this, { .numbers = { 1198, 1199, 1200 }, .shares = { 1201, 1202, 1203 } } };
};

class CWizardPP_Signal_3 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Signal_3)
    CWizardPP_Signal_3()
        : CWizardStepPage(ModeSignal, { .dialog = 274, .title = 47126, .description = 47225 })
    {
    }

private:
    CSignalLookGroup m_look { *this };
};

IMPLEMENT_DYNCREATE(CWizardPP_Signal_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Signal_2, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Signal_3, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Signal_4, CWizardStepPage)
