#pragma once

#include "platform/base/constants.h"
#include "platform/file/watch.h"

// Called on a thread of the watch: store and post, no more.
class IFolderChangeNotify {
public:
    virtual void OnFolderChange() = 0;

protected:
    ~IFolderChangeNotify() = default;
};

// Tells when files or folders come, go or change their names in a folder and below it.
class CFolderWatch {
public:
    void SetFolder(const CString& folder); // stops a running watch
    void SetTarget(IFolderChangeNotify* target) { m_target = target; }
    bool Start(); // false for a missing folder, or without a target
    void Stop() { m_watch.Stop(); } // no call runs afterwards

private:
    CString m_folder;
    IFolderChangeNotify* m_target = nullptr;
    FolderWatch m_watch;
};

// wParam: what changed
constexpr UINT WM_WATCHER = WM_USER + 0x1a5;
constexpr WPARAM WatcherFileName = 1;
constexpr WPARAM WatcherFolderName = 2;
constexpr WPARAM WatcherFileContents = 24;

// The same for a dialog, which gets messages; contents of files count too.
class CWatcher {
public:
    explicit CWatcher(HWND window)
        : m_window(window)
    {
    }
    bool SetFolder(const CString& folder); // watches that one from now on

private:
    HWND m_window;
    FolderWatch m_watch;
};
