#pragma once

#include "app/dialogs/UserForm.h"
#include "platform/ctl/progress.h"
#include "platform/ctl/static.h"
#include "ui/ColorCtrl.h"
#include "ui/SizedListCtrl.h"
#include "util/HttpDownload.h"

class CAppMenuMap;
struct CAppMenuItem;

// The programs that have a newer version: checks, downloads and installs.
class CUserVerDlg : public CUserForm {
public:
    enum Command : int { CheckCommand = 6645, DownloadCommand = 6657 };

    explicit CUserVerDlg(CAppMenuMap& programs);

    void Refresh() override;
    void OnVersionNotify(bool hasUpdate); // the answer to the user's check
    BOOL OnInitDialog() override;

private:
    CAppMenuItem* GetSelected();
    void ShowSelected();
    void Answer(const CString& text, UINT style, const std::function<void(int button)>& onAnswer = [](int) { });
    void ShowProgress(DWORD received, DWORD total);
    void EnableControls();
    void StartDownload(CAppMenuItem& program);
    void FetchPackage();
    void EndDownload();
    void Install(CAppMenuItem& program, bool asks);

    void OnCheck();
    void OnDownload();
    void OnSelectionChanged(NMHDR*, LRESULT*) { ShowSelected(); }
    LRESULT OnDownloadNotify(WPARAM notice, LPARAM value);
    void OnDestroy();

    CAppMenuMap& m_programs;
    CSizedListCtrl m_list;
    CProgressCtrl m_progress;
    CHttpDownloadThread m_download;
    CAppMenuItem* m_downloading = nullptr;
    bool m_isFetchingSignature = false; // which comes before its package
    DWORD m_totalBytes = 0;

    DECLARE_MESSAGE_MAP()
};

// The login service takes no program this old. IDOK: the user wants the new one now.
class CUserVerForceDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CUserVerForceDlg)

    CUserVerForceDlg(CString message, CWnd* parent);

    BOOL OnInitDialog() override;

private:
    CString m_message;
    CColorCtrl<CFontCtrlEx<CStatic, FontBold, 13>> m_label;
};
