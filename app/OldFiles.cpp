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

void DeleteSurplus(const CString& folder, std::uintmax_t mostBytes)
{
    struct File {
        fs::file_time_type written;
        std::uintmax_t size;
        fs::path path;
    };
    std::error_code error;
    std::vector<File> files;
    for (fs::recursive_directory_iterator entry(ToNativePath(folder), error), end; !error && entry != end;
        entry.increment(error)) {
        std::error_code unreadable; // it was deleted meanwhile
        if (auto size = entry->file_size(unreadable); !unreadable && entry->is_regular_file(unreadable))
            files.push_back({ entry->last_write_time(unreadable), size, entry->path() });
    }
    std::ranges::sort(files, std::greater(), &File::written);
    auto yesterday = fs::file_time_type::clock::now() - std::chrono::days(1);
    std::uintmax_t bytes = 0;
    for (auto& file : files) {
        bytes += file.size;
        if (bytes > mostBytes && file.written < yesterday)
            fs::remove(file.path, error);
    }
}

void DeleteOldRecords()
{
    constexpr int KeptDays = 7;
    constexpr std::uintmax_t MostLogBytes = 500'000'000;
    auto before = CTime::GetCurrentTime() - CTimeSpan(KeptDays, 0, 0, 0);
    auto root = GetProgramFolder();
    DeleteOldFiles(root + "\\Log", "*", true, before);
    DeleteSurplus(root + "\\Log", MostLogBytes);
    DeleteOldFiles(root + "\\User\\Data", "AlertHist*.*", false, before);
    std::error_code error;
    for (fs::directory_iterator user(ToNativePath(root + "\\User"), error), end; !error && user != end;
        user.increment(error))
        DeleteOldFiles((user->path() / "Data").string(), "AlertHist*.*", false, before);
    DeleteOldFiles(root + "\\MsgRec", "MSGREC*.*", false, before);
    DeleteOldFiles(root + "\\CommLog", "*", false, before);
    DeleteOldFiles(root + "\\Download", "*", false, before); // of updates that somebody else has installed
}

void TidyUserFolders()
{
    auto root = GetProgramFolder();
    for (auto& folder : { root + "\\User", root + "\\Log", root + "\\MsgRec", root + "\\CommLog", root + "\\Config",
             GetConfigFolder() }) {
        CreateFolder(folder);
        MakePrivate(folder);
    }
    DeleteUnfinishedFiles(root);
    DeleteUnfinishedFiles(GetConfigFolder());
}
