/*
 * Puts the choice of lights and their look on a single page of a settings sheet, which edits its
 * own CBarModeData.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "panes/bar/BarModeData.h"
#include "panes/bar/settings/LightGroups.h"

class CModePP_Bar_1 : public CModePropertyPage {
public:
    CModePP_Bar_1()
        : CModePropertyPage(304, ModeBar)
    {
    }

private:
    CLightsGroup m_lights { *this };
    // Both groups share one dialog, so the text face can't use 1275, the combo box of markets.
    CLightLookGroup m_look { *this, { .size = 1276, .textFace = 1278, .digitFace = 1277 }, 1199 };
};

// The settings sheet of a pane of market lights.
class CModePS_Bar : public CModePropertySheet {
public:
    explicit CModePS_Bar(CWnd* parent)
        : CModePropertySheet("CModePS_Bar", parent, ModeBar)
    {
        AddPage(&m_general);
    }

    CBarModeData& GetWorkingCopy() override { return m_settings; }

private:
    CBarModeData m_settings;
    CModePP_Bar_1 m_general;
};
