#pragma once

#include "platform/ctl/progress.h"
#include "platform/dlg/dialog.h"
#include "util/HttpDownload.h"

class ICompanionBridge;

// Downloads the companion program's installer from the broker's address and runs it. Stays open beside the frames.
class CUserWVUSDlg : public CDialog {
public:
    static constexpr UINT TemplateId = 515;
    enum Command : UINT { Start = 6657 };

    explicit CUserWVUSDlg(ICompanionBridge& companion)
        : CDialog(TemplateId)
        , m_companion(companion)
    {
    }

private:
    BOOL OnInitDialog() override;
    void OnCancel() override;
    void OnStart();
    void OnCancelDownload();
    LRESULT OnDownloadNotify(WPARAM notice, LPARAM value);
    LRESULT OnInstalled(WPARAM, LPARAM);
    void OnDestroy();

    void FetchPackage();
    void StopDownload();
    void Install();
    void Leave(UINT textId); // and says why

    ICompanionBridge& m_companion;
    CProgressCtrl m_progress;
    CHttpDownloadThread m_download;
    CString m_address, m_file;
    bool m_isFetchingSignature = false;
    DWORD m_totalBytes = 0;

    DECLARE_MESSAGE_MAP()
};
