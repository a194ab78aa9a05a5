#pragma once

#include "platform/afx.h"
#include "platform/dlg/dialog.h"
#include "util/HttpDownload.h"

// Fetches the installer of a component that a page asks for, and its signature. It runs only when the publisher has
// signed it. IDOK: it has succeeded.
class CDLProgressDlg : public CDialog {
public:
    explicit CDLProgressDlg(CWnd* parent);

    void SetJob(const CString& address, const CString& file);
    // Into a folder of its own, which nobody else can write to, and which goes afterwards.
    static bool DownloadToTemp(CWnd* parent, const CString& address);

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

private:
    void Fetch(const CString& address, const CString& file);
    LRESULT OnDownload(WPARAM notice, LPARAM value);
    void ShowProgress(long long bytes);
    void OnFetched();
    bool Install();

    enum class Stage { Installer, Signature, Ready, Installing };

    CHttpDownloadThread m_download;
    CString m_address;
    CString m_file;
    long long m_totalBytes = 0;
    Stage m_stage = Stage::Installer;

    DECLARE_MESSAGE_MAP()
};
