#pragma once

#include "app/dialogs/TabPages.h"
#include "app/dialogs/UserAuthDlg.h"
#include "app/dialogs/UserUpDlg.h"
#include "app/dialogs/UserVerDlg.h"
#include "platform/gdi/imagelist.h"

// Who is logged in, what he may see, which programs he has and which are newer. Modeless; remembers its page.
class CUserInfoDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CUserInfoDlg)

    explicit CUserInfoDlg(CAppMenuMap& programs);
    ~CUserInfoDlg() override;

    void Refresh();
    void OpenVersionPage(int option); // an UpgradeOption; once the window exists
    void OnVersionNotify(bool hasUpdate) { m_versionPage.OnVersionNotify(hasUpdate); }

    BOOL OnInitDialog() override;

private:
    CImageList m_images;
    CTabPages m_tabs;
    CUserAuthDlg m_rightsPage;
    CUserUpDlg m_programsPage;
    CUserVerDlg m_versionPage;
};
