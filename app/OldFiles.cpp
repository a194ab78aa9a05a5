#include "app/OldFiles.h"

#include "platform/file/care.h"
#include "platform/file/file.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <fnmatch.h>
#include <sys/stat.h>

namespace {

namespace fs = std::filesystem;

// A file that is written every day is still as old as its first line. Where the file system doesn't know, the last
// change has to serve.
std::optional<std::int64_t> GetCreationTime(const fs::path& path)
{
    struct statx info {};
    if (statx(AT_FDCWD, path.c_str(), AT_SYMLINK_NOFOLLOW, STATX_BTIME | STATX_MTIME, &info) != 0)
        return {};
    return info.stx_mask & STATX_BTIME ? info.stx_btime.tv_sec : info.stx_mtime.tv_sec;
}

void DeleteOldFilesIn(const fs::path& folder, const CString& pattern, bool withSubFolders, std::int64_t before)
{
    std::error_code error;
    std::vector<fs::directory_entry> entries;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        entries.push_back(*entry);
    for (auto& entry : entries) {
        if (entry.is_directory(error) && !entry.is_symlink(error)) {
            if (!withSubFolders)
                continue;
            DeleteOldFilesIn(entry.path(), pattern, true, before);
            fs::remove(entry.path(), error); // only when it is empty
        } else if (fnmatch(pattern, entry.path().filename().c_str(), FNM_CASEFOLD) == 0) {
            if (auto created = GetCreationTime(entry.path()); created && *created < before)
                fs::remove(entry.path(), error);
        }
    }
}

}

void DeleteOldFiles(const CString& folder, const CString& pattern, bool withSubFolders, CTime before)
{
    DeleteOldFilesIn(ToNativePath(folder), pattern.IsEmpty() || pattern == "*.*" ? CString("*") : pattern,
        withSubFolders, before.GetTime());
}

void DeleteOldRecords()
{
    constexpr int KeptDays = 7;
    auto before = CTime::GetCurrentTime() - CTimeSpan(KeptDays, 0, 0, 0);
    auto root = GetProgramFolder();
    DeleteOldFiles(root + "\\Log", "*", true, before);
    DeleteOldFiles(root + "\\User\\Data", "AlertHist*.*", false, before);
    DeleteOldFiles(root + "\\MsgRec", "MSGREC*.*", false, before);
    DeleteOldFiles(root + "\\CommLog", "*", false, before);
}

void TidyUserFolders()
{
    auto root = GetProgramFolder();
    for (auto& folder : { root + "\\User", root + "\\Log", root + "\\MsgRec", root + "\\CommLog", GetConfigFolder() })
        MakePrivate(folder);
    DeleteUnfinishedFiles(root);
    DeleteUnfinishedFiles(GetConfigFolder());
}
