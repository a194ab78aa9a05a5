#pragma once

#include "platform/base/constants.h"
#include "platform/file/watch.h"

// wParam: what changed
constexpr UINT WM_WATCHER = WM_USER + 0x1a5;
constexpr WPARAM WatcherFileName = 1;
constexpr WPARAM WatcherFolderName = 2;
constexpr WPARAM WatcherFileContents = 24;

// Tells a dialog when files come, go, or change their names or contents in a folder.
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
