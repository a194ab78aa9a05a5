#pragma once

#include "platform/text/string.h"

#include <functional>
#include <memory>

// Tells when something changes in a folder. Calls come on a thread of the watch's own: lock, store and post, no more.
class CFolderWatch {
public:
    enum Changes : UINT { FileNames = 1, FolderNames = 2, FileContents = 8 };

    CFolderWatch();
    ~CFolderWatch(); // after it no call runs any more

    // FALSE when the folder is missing. `changed` gets the path of the file or folder.
    BOOL Start(std::string_view folder, bool withSubFolders, UINT changes, std::function<void(const CString& path)> changed);
    void Stop();

private:
    std::unique_ptr<class FolderWatcher> m_watcher;
};
