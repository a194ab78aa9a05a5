/*
 * Spreads the sector settings over three wizard pages: market and group, then table and bars, then
 * fonts and caption. The pages add little but their own dialog ids and leave the work to the
 * control groups they share with the sheet. The first page puts the market into the settings at
 * once, and the second reads it from there.
 */
#include "pages/wizard/WizardStepPage.h"
#include "panes/sector/settings/SectorSettingsGroups.h"
#include "shell/PaneKinds.h"

// The wizard's pages for a sector pane; it finds them by their names.

class CWizardPP_Sector_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Sector_1)
    CWizardPP_Sector_1()
        : CWizardStepPage(ModeSector, { .dialog = 275, .title = 47127, .description = 47226 })
    {
    }

private:
    CSectorChoiceGroup m_choice { *this, { .market = 1276, .group = 1275 } };
};

class CWizardPP_Sector_2 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Sector_2)
    CWizardPP_Sector_2()
        : CWizardStepPage(ModeSector, { .dialog = 276, .title = 47128, .description = 47227 })
    {
    }

    BOOL OnSetActive() override
    {
        // The user may have gone back and chosen another market, so what is enabled is worked out
        // again whenever the page comes up.
        m_view.FitToMarket();
        return CWizardStepPage::OnSetActive();
    }

private:
    CSectorViewGroup m_view { *this,
        { .columns = { 1206, 1207, 1208, 1209, 1210, 1211, 1212, 1213 },
            .upDownSigns = 1204,
            .scatter = 1214,
            .indexInfo = 1201 } };
};

class CWizardPP_Sector_3 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_Sector_3)
    CWizardPP_Sector_3()
        : CWizardStepPage(ModeSector, { .dialog = 277, .title = 47129, .description = 47228 })
    {
    }

private:
    CSectorLookGroup m_look { *this, { .size = 1276, .textFace = 1275, .digitFace = 1277 } };
};

IMPLEMENT_DYNCREATE(CWizardPP_Sector_1, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Sector_2, CWizardStepPage)
IMPLEMENT_DYNCREATE(CWizardPP_Sector_3, CWizardStepPage)
