/*
 * Puts the settings of a pane on a sheet with a single page, made of a chart group and a look
 * group; the sheet owns both the page and the copy being edited.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "panes/adv/AdvModeData.h"
#include "panes/adv/settings/LeadingGroups.h"

class CModePP_Adv_1 : public CModePropertyPage {
public:
    CModePP_Adv_1()
        : CModePropertyPage(305, ModeAdv)
    {
    }

private:
    CLeadingChartGroup m_chart { *this };
    CLeadingLookGroup m_look { *this, { .size = 1277, .textFace = 1278, .digitFace = 1279 }, 1199 };
};

// The settings sheet of a pane of leading indicators.
class CModePS_Adv : public CModePropertySheet {
public:
    explicit CModePS_Adv(CWnd* parent)
        : CModePropertySheet("CModePS_Adv", parent, ModeAdv)
    {
        // AddPage takes the address, so the page is a member.
        AddPage(&m_general);
    }

    CAdvModeData& GetWorkingCopy() override { return m_settings; }

private:
    CAdvModeData m_settings;
    CModePP_Adv_1 m_general;
};
