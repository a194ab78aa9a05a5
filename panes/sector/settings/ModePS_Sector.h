/*
 * Puts the settings of a sector pane on a single sheet page built from three control groups, which
 * get their dialog ids here because the wizard numbers the same controls differently.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "panes/sector/SectorModeData.h"
#include "panes/sector/settings/SectorSettingsGroups.h"

class CModePP_Sector_1 : public CModePropertyPage {
public:
    CModePP_Sector_1()
        : CModePropertyPage(318, ModeSector)
    {
    }

private:
    CSectorChoiceGroup m_choice { *this, { .market = 1277, .group = 1275 } };
    CSectorViewGroup m_view { *this,
        { .columns = { 1204, 1208, 1209, 1210, 1211, 1212, 1213, 1214 },
            .upDownSigns = 1206,
            .scatter = 1215,
            .indexInfo = 1207 } };
    CSectorLookGroup m_look { *this, { .size = 1276, .textFace = 1278, .digitFace = 1279 } };
};

// The settings sheet of a sector pane.
class CModePS_Sector : public CModePropertySheet {
public:
    explicit CModePS_Sector(CWnd* parent)
        : CModePropertySheet("FA7BF1CA-48C2-4475-9638-0D18DA89F87A", parent, ModeSector)
    {
        // The sheet keeps a pointer to the page, so the page is a member and lives as long as the
        // sheet.
        AddPage(&m_page);
    }

    CSectorModeData& GetWorkingCopy() override { return m_settings; }

private:
    CSectorModeData m_settings;
    CModePP_Sector_1 m_page;
};
