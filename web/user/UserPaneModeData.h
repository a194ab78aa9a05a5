#pragma once

#include "pages/settings/ModeData.h"
#include "pages/settings/ModePropertySheet.h"

class CUserPaneModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CUserPaneModeData)

    CUserPaneModeData() { m_mode = ModeUser; }

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = static_cast<const CUserPaneModeData&>(sameClass); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;

    static constexpr const char* BlankAddress = "about:blank";
    static constexpr int FirstSearchItem = 25220;

    CString LinkAddr = BlankAddress; // as typed, with its macros
    int ShowScroll = 1;
    CString WFilterParam; // of the search pages: "query?filter;query?filter"
    // Of the warrant search
    int ActiveItem = FirstSearchItem;
    int Collapse = 0;
    CRect PreClient; // before it was folded
};

// The address and the scroll bars, in the sheet and in the wizard.
class CUserAddressGroup : public CControlGroup {
public:
    using CControlGroup::CControlGroup;

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
};

class CModePP_User_1 : public CModePropertyPage {
public:
    CModePP_User_1();

private:
    CUserAddressGroup m_address { *this };
};

class CModePS_User : public CModePropertySheet {
public:
    DECLARE_DYNCREATE(CModePS_User)

    explicit CModePS_User(CWnd* parent = nullptr);
    CUserPaneModeData& GetWorkingCopy() override { return m_settings; }

private:
    CUserPaneModeData m_settings;
    CModePP_User_1 m_page;
};
