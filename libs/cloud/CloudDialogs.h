#pragma once

#include "libs/cloud/QOCloud.h"
#include "platform/dlg/dialog.h"

// Whether the lists are kept the same everywhere, and how it last went.
class CloudSettingsDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CloudSettingsDlg)

    CloudSettingsDlg(CQOCloud& cloud, CWnd* parent);

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    CQOCloud& m_cloud;
};

// Brings back lists that a synchronisation or an earlier return has replaced.
class CloudHistoryDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CloudHistoryDlg)

    CloudHistoryDlg(CQOCloud& cloud, CWnd* parent);

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    enum Control : int { CopiesList = 1101, ContentsList = 1102 };

    void ShowLists();
    CString GetChosen() const; // empty: there is none
    DECLARE_MESSAGE_MAP()

    CQOCloud& m_cloud;
    std::vector<CString> m_names;
};
