#include "app/dialogs/UserInfoDlg.h"

#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "util/DialogParts.h"

IMPLEMENT_DYNAMIC(CUserInfoDlg, CDialog)

namespace {

constexpr UINT UserInfoTemplateId = 375;
constexpr int UserIdEdit = 6638;
constexpr int UserInfoTabs = 6639;

constexpr UINT TabImages = 96;
constexpr int TabImageWidth = 16;
constexpr COLORREF TabImageMask = RGB(192, 192, 192);

enum Page { RightsPage, ProgramsPage, VersionPage };
constexpr UINT UserInfoPageTitles[] = { 37095, 37096, 37097 };

}

CUserInfoDlg::CUserInfoDlg(CAppMenuMap& programs)
    : CDialog(UserInfoTemplateId)
    , m_programsPage(programs)
    , m_versionPage(programs)
{
    m_images.Create(TabImages, TabImageWidth, 1, TabImageMask);
}

CUserInfoDlg::~CUserInfoDlg()
{
    DestroyWindow();
}

BOOL CUserInfoDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetProgramIcon(*this);
    m_tabs.SubclassDlgItem(UserInfoTabs, this);
    m_tabs.SetImageList(&m_images);
    CUserForm* pages[] = { &m_rightsPage, &m_programsPage, &m_versionPage };
    for (int page : { RightsPage, ProgramsPage, VersionPage })
        m_tabs.AddPage(*pages[page], UserInfoPageTitles[page], page);
    m_tabs.SelectPage(RightsPage);
    m_tabs.SetFocus();
    return FALSE;
}

void CUserInfoDlg::Refresh()
{
    SetDlgItemText(UserIdEdit, GetLoginSetting()->UserID());
    m_rightsPage.Refresh();
    m_versionPage.Refresh();
}

void CUserInfoDlg::OpenVersionPage(int option)
{
    if (m_tabs.SelectPage(VersionPage) && option != UpgradeNone)
        m_versionPage.PostMessage(
            WM_COMMAND, option == UpgradeDownload ? CUserVerDlg::DownloadCommand : CUserVerDlg::CheckCommand);
}
