/*
 * Two wizard pages built from the same groups as the settings sheet: content and look on the
 * first, columns on the second. They supply only ids and resource numbers; the groups and the base
 * pages do the showing and storing.
 */
#include "alerts/monitor/settings/MonitorGroups.h"
#include "pages/wizard/WizardStepPage.h"

// The wizard's pages for a real-time monitor; it finds them by their names.

class CWizardPP_TS_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_TS_1)
    CWizardPP_TS_1()
        : CWizardStepPage(ModeMonitor, { .dialog = 262, .title = 47113, .description = 47212 })
    {
    }

private:
    // The ids differ from those of the sheet, where 1198 is the lock and 1201 the signs, so
    // neither set can stand in for the other.
    CMonitorContentGroup m_content { *this, { .lockSymbol = 1201, .header = 1198, .upDownSigns = 1200 } };
    CFontAndTitleGroup<RIRModeData> m_look { *this, { .size = 1277, .textFace = 1275, .digitFace = 1279 }, 1199 };
};

class CWizardPP_TS_2 : public CMonitorColumnsPage<CWizardStepPage> {
public:
    DECLARE_DYNCREATE(CWizardPP_TS_2)
    CWizardPP_TS_2()
        : CMonitorColumnsPage(ModeMonitor, Step { .dialog = 263, .title = 47114, .description = 47213 })
    {
    }
};

IMPLEMENT_DYNCREATE(CWizardPP_TS_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_TS_2, CWizardStepPage)
