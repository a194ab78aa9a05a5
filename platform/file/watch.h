#pragma once

#include "platform/text/string.h"

#include <functional>
#include <memory>

// Tells when something changes in a folder. Calls come on a thread of the watch's own: lock, store and post, no more.
class FolderWatch {
public:
    enum Changes : UINT { FileNames = 1, FolderNames = 2, FileContents = 8 };

    FolderWatch();
    ~FolderWatch(); // after it no call runs any more

    // FALSE when the folder is missing. `changed` gets the path of the file or folder and what changed of it.
    BOOL Start(std::string_view folder, bool withSubFolders, UINT changes,
        std::function<void(const CString& path, UINT change)> changed);
    void Stop();

private:
    std::unique_ptr<class FolderWatcher> m_watcher;
};
