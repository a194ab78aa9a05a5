#pragma once

#include "libs/controls/Progress.h"
#include "platform/dlg/dialog.h"
#include "platform/net/http.h"
#include "platform/sync/waitable.h"
#include "util/HttpDownload.h"
#include "util/Installer.h"

#include <deque>
#include <future>

// An outside program that the site says is needed.
struct Component {
    CString name;
    CString key; // under which the program remembers its version
    CString version;
    CString installedVersion; // empty: not installed
    CString address; // of its installer
    bool installsAtOnce = false;
};

// Those of the manifest that are missing or older than it asks for. The function gives the version under a key.
std::deque<Component> FindOutdatedComponents(
    std::string_view manifest, const std::function<CString(const CString& key)>& getInstalledVersion);

// Fetches the manifest and then the installers, one by one, and runs those that the publisher has signed. It closes
// itself when all went well; after a failure it stays for the user to read.
class CCheckComponentDlg : public CDialog {
public:
    explicit CCheckComponentDlg(CWnd* parent);
    ~CCheckComponentDlg() override;

private:
    BOOL OnInitDialog() override;
    void OnTimer(UINT_PTR timer);
    LRESULT OnDownload(WPARAM notice, LPARAM);

    void StartNext();
    void Download(const CString& address, const CString& file);
    void Install();
    void Finish(UINT failureText = 0); // the first component
    void Report(const CString& line);

    HttpSession m_session;
    std::future<HttpReply> m_manifest;
    std::deque<Component> m_components;
    CHttpDownloadThread m_download;
    CString m_installer;
    std::optional<InstallerRelease> m_release;
    bool m_hasInstaller = false;
    HANDLE m_process = nullptr;
    bool m_hasFailed = false;
    CProgressCtrlEx m_busy;

    DECLARE_MESSAGE_MAP()
};
