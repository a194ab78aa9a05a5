#include "web/user/UserPaneModeData.h"

#include "libs/files/AttrSet.h"
#include "pages/wizard/WizardStepPage.h"
#include "util/TextLists.h"

IMPLEMENT_DYNCREATE(CUserPaneModeData, CModeData)
IMPLEMENT_DYNCREATE(CModePS_User, CModePropertySheet)

namespace {

constexpr int AddressEdit = 1121, ScrollCheck = 1198;
constexpr UINT PageTemplateId = 328;

}

// Older files hold one filter, without the query of its page.
void CUserPaneModeData::Normalize()
{
    CModeData::Normalize();
    auto parts = SplitText(LinkAddr, '?');
    if (!WFilterParam.IsEmpty() && WFilterParam.Find("?<![CDATA") < 0 && parts.size() == 2
        && WFilterParam.Find(parts[1] + "?") != 0)
        WFilterParam = parts[1] + "?" + WFilterParam;
}

int CUserPaneModeData::Load(IAttrSet* set, int)
try {
    CAttrSetHelper attributes(set);
    attributes.GetOptionalAttr("LinkAddr", LinkAddr, CString(BlankAddress));
    attributes.GetOptionalAttr("ShowScroll", ShowScroll, 1);
    attributes.GetOptionalAttr("WFilterParam", WFilterParam, CString());
    attributes.GetOptionalAttr("ActiveItem", ActiveItem, FirstSearchItem);
    attributes.GetOptionalAttr("Collapse", Collapse, 0);
    attributes.GetOptionalAttr("PreClient", PreClient, CRect());
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

int CUserPaneModeData::Save(IAttrSet* set, int)
{
    CAttrSetHelper attributes(set);
    attributes.SetAttr("LinkAddr", LinkAddr);
    attributes.SetAttr("ShowScroll", ShowScroll);
    attributes.SetAttr("WFilterParam", WFilterParam);
    attributes.SetAttr("ActiveItem", ActiveItem);
    attributes.SetAttr("Collapse", Collapse);
    attributes.SetAttr("PreClient", PreClient);
    return 1;
}

void CUserAddressGroup::Show(CModeData& data)
{
    auto& settings = static_cast<CUserPaneModeData&>(data);
    m_page.SetDlgItemText(AddressEdit, settings.LinkAddr);
    Check(ScrollCheck, settings.ShowScroll);
}

void CUserAddressGroup::Write(CModeData& data)
{
    auto& settings = static_cast<CUserPaneModeData&>(data);
    m_page.GetDlgItemText(AddressEdit, settings.LinkAddr);
    settings.ShowScroll = IsChecked(ScrollCheck);
}

CModePP_User_1::CModePP_User_1()
    : CModePropertyPage(PageTemplateId, ModeUser)
{
}

CModePS_User::CModePS_User(CWnd* parent)
    : CModePropertySheet("CModePS_User", parent, ModeUser)
{
    AddPage(&m_page);
}

// The wizard finds it by its name.
class CWizardPP_User_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_User_1)
    CWizardPP_User_1()
        : CWizardStepPage(ModeUser, { .dialog = 288, .title = 47140, .description = 47239 })
    {
    }

private:
    CUserAddressGroup m_address { *this };
};

IMPLEMENT_DYNCREATE(CWizardPP_User_1, CWizardStepPage)
