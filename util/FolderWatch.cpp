#include "util/FolderWatch.h"

#include "platform/win/wnd.h"

bool CWatcher::SetFolder(const CString& folder)
{
    m_watch.Stop();
    if (folder.IsEmpty())
        return false;
    constexpr UINT Changes = FolderWatch::FileNames | FolderWatch::FolderNames | FolderWatch::FileContents;
    return m_watch.Start(folder, false, Changes, [window = m_window](const CString&, UINT change) {
        if (change & FolderWatch::FileContents)
            ::PostMessage(window, WM_WATCHER, WatcherFileContents, 0);
        if (change & FolderWatch::FileNames)
            ::PostMessage(window, WM_WATCHER, WatcherFileName, 0);
        if (change & FolderWatch::FolderNames)
            ::PostMessage(window, WM_WATCHER, WatcherFolderName, 0);
    });
}
