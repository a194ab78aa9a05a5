#pragma once

#include "platform/text/string.h"

#include <memory>

class CWnd;

constexpr UINT WM_DOWNLOAD = 0x400 + 0x1a8;

// wParam of WM_DOWNLOAD; the value in lParam.
enum DownloadNotice {
    DownloadModified = 1, // seconds since 1970
    DownloadTotal = 2, // bytes
    DownloadProgress = 3, // bytes so far
    DownloadFailed = 4,
    DownloadComplete = 5,
    DownloadEnded = 6, // after a completed transfer
};

enum UpgradeState : DWORD { UpgradeAbsent = 0, UpgradePartial = 1, UpgradeComplete = 2 };

// What is known of a package. It also heads the part file beside the target, so that a later start can go on.
struct UpgradeInfo {
    DWORD received = 0;
    DWORD total = 0;
    char modified[16] = {}; // "%Y%m%d%H%M%S"
    char applicationId[12] = {};
    char version[8] = {};
    char language[8] = {};
    char address[512] = {}; // the local path after completion
    char vendor[8] = {};
    DWORD state = UpgradeAbsent;
};
static_assert(sizeof(UpgradeInfo) == 576);

inline CString GetPartFile(const CString& target)
{
    return target + ".part";
}

// Fetches a file on a thread of its own. It goes on where an earlier attempt ended when the server's file is still the
// same; the finished file gets its name only when it is whole. Never runs what it fetched.
class CHttpDownloadThread {
public:
    CHttpDownloadThread();
    ~CHttpDownloadThread() { Stop(); }

    BOOL SetJob(const CString& address, const CString& file); // FALSE when either is empty
    void SetProgressWnd(HWND window);
    void SetNotifyWnd(HWND window) { SetProgressWnd(window); }
    BOOL SetFolder(const CString& folder);
    void SetUpgradeInfo(UpgradeInfo* info) { m_info = info; }
    // The pause after each 10 KB in milliseconds; -1 for 0, which changes nothing.
    int SetRateLimit(int limit);

    BOOL Start();
    BOOL IsRunning() const;
    void Stop(); // nothing is posted afterwards
    // After DownloadFailed and before Stop: the text, with the part that a proxy had in it.
    CString Explain(const CString& failure) const;

private:
    struct Job;
    std::shared_ptr<Job> m_job;
    CString m_address;
    CString m_file;
    CString m_folder;
    HWND m_window = nullptr;
    UpgradeInfo* m_info = nullptr;
    int m_pauseMs = 0;
};
