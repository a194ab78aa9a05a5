#include "util/FolderWatch.h"

#include "platform/win/wnd.h"

void CFolderWatch::SetFolder(const CString& folder)
{
    Stop();
    m_folder = folder;
}

bool CFolderWatch::Start()
{
    if (m_folder.IsEmpty() || !m_target)
        return false;
    return m_watch.Start(m_folder, true, FolderWatch::FileNames | FolderWatch::FolderNames,
        [target = m_target](const CString&, UINT) { target->OnFolderChange(); });
}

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
