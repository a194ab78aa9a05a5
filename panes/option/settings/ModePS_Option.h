/*
 * Declares the settings sheet with its two pages; each page is made up of control groups that do
 * the work, and the sheet owns the copy of the settings being edited.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "panes/option/OptionModeData.h"
#include "panes/option/settings/OptionGroups.h"

class CModePP_Option_1 : public CModePropertyPage {
public:
    CModePP_Option_1();

private:
    // Each group is given its page and the ids of its controls, which must match those in the
    // page's dialog.
    COptionProductGroup m_product { *this, { .market = 1279, .group = 1280, .item = 1275 } };
    COptionLookGroup m_look { *this, { .size = 1276, .textFace = 1277, .digitFace = 1278 } };
};

class CModePP_Option_2 : public CModePropertyPage {
public:
    CModePP_Option_2();

private:
    COptionFieldsGroup m_fields { *this };
};

// The settings sheet of an option chain.
class CModePS_Option : public CModePropertySheet {
public:
    // Dynamic creation calls the constructor without arguments, so `parent` needs its default.
    DECLARE_DYNCREATE(CModePS_Option)

    explicit CModePS_Option(CWnd* parent = nullptr);

    // The reference is good only as long as the sheet lives.
    COptionModeData& GetWorkingCopy() override { return m_settings; }

protected:
    void TidyTemplate(CModeData& defaults) override;
    void TidyRestored(CModeData& workingCopy) override;

private:
    COptionModeData m_settings;
    CModePP_Option_1 m_general;
    CModePP_Option_2 m_columns;
};
