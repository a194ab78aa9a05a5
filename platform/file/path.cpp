/*
 * Turns the path spellings of program texts into paths that the file system knows, and builds the
 * program's folders and file operations on that. ToNativePath is the centre: it changes the
 * separators and, where the exact path is missing, looks for each part in its folder without
 * regard to case. The operations on files and folders pass their paths through it and report
 * failure as FALSE. The program folder is shared by all threads and kept under its own lock.
 */
#include "platform/file/path.h"

#include "platform/file/file.h"

#include <algorithm>
#include <dirent.h>
#include <filesystem>
#include <mutex>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

namespace {

constexpr const char* OwnFolderName = "terminal";

// lstat doesn't follow links, so a link whose target is gone counts as an entry here, while
// PathFileExists follows it and says no.
bool Exists(const std::string& path)
{
    struct stat status {};
    return lstat(path.c_str(), &status) == 0;
}

// The entry of that name without regard to case, else the name as given.
std::string FindEntry(const std::string& folder, const std::string& name)
{
    // The exact name comes first: it saves a search of the folder, and it wins where two entries
    // differ only in case.
    if (name == "." || name == ".." || Exists(folder + name))
        return name;
    auto* entries = opendir(folder.empty() ? "." : folder.c_str());
    if (!entries)
        return name;
    std::string found = name;
    while (auto* entry = readdir(entries)) {
        if (strcasecmp(entry->d_name, name.c_str()) == 0) {
            found = entry->d_name;
            break;
        }
    }
    closedir(entries);
    return found;
}

std::vector<std::string> SplitPath(std::string_view path)
{
    std::vector<std::string> parts;
    while (!path.empty()) {
        auto end = std::min(path.find_first_of("/\\"), path.size());
        if (end > 0)
            parts.emplace_back(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return parts;
}

std::string GetVariable(const char* name)
{
    auto* value = getenv(name);
    return value && value[0] == '/' ? value : "";
}

CString WithoutSeparator(std::string path)
{
    while (path.size() > 1 && (path.back() == '/' || path.back() == '\\'))
        path.pop_back();
    return path;
}

struct ProgramFolder {
    std::mutex lock;
    CString path;
} theProgramFolder;

template <class Action> BOOL Try(Action action)
{
    std::error_code error;
    action(error);
    return !error;
}

}

std::string ToNativePath(std::string_view path)
{
    std::string native(path);
    std::replace(native.begin(), native.end(), '\\', '/');
    if (native.empty() || Exists(native))
        return native;

    // Each part is looked up in what was found so far. For "/user/data" and a folder "/User",
    // FindEntry gets "/" with "user", then "/User/" with "data". From the first missing part on,
    // names stay as given.
    std::string found = native[0] == '/' ? "/" : "";
    auto parts = SplitPath(native);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (i > 0)
            found += '/';
        found += FindEntry(found, parts[i]);
    }
    return native.back() == '/' && found.back() != '/' ? found + '/' : found;
}

std::optional<std::string> ResolveBelow(std::string_view folder, std::string_view name)
{
    bool hasControls = std::any_of(name.begin(), name.end(), [](unsigned char c) { return c < ' '; });
    bool hasDrive = name.size() > 1 && name[1] == ':';
    if (hasControls || hasDrive)
        return {};
    // ".." takes back the part before it: "a/../b" gives b, while "../b" and "a/../.." have
    // nothing left to take back and give null. SplitPath drops a leading separator, so "/b" lies
    // below the folder too.
    std::vector<std::string> below;
    for (auto& part : SplitPath(name)) {
        if (part == "..") {
            if (below.empty())
                return {};
            below.pop_back();
        } else if (part != ".")
            below.push_back(part);
    }
    if (below.empty())
        return {};
    std::string path(folder);
    for (auto& part : below)
        path += "/" + part;
    return ToNativePath(path);
}

// ---- Folders of the program ---------------------------------------------------------------------------------------

CString GetInstalledFolder()
{
    std::error_code error;
    return fs::read_symlink("/proc/self/exe", error).parent_path().string();
}

CString GetProgramFolder()
{
    std::lock_guard lock(theProgramFolder.lock);
    if (theProgramFolder.path.IsEmpty())
        theProgramFolder.path = GetInstalledFolder();
    return theProgramFolder.path;
}

void SetProgramFolder(std::string_view folder)
{
    std::lock_guard lock(theProgramFolder.lock);
    theProgramFolder.path = WithoutSeparator(ToNativePath(folder));
}

CString FindInstalledFile(std::string_view name)
{
    auto installed = GetInstalledFolder() + "/" + name;
    return Exists(installed.Std()) ? installed : GetProgramFolder() + "/" + name;
}

CString GetConfigFolder()
{
    auto folder = GetVariable("XDG_CONFIG_HOME");
    return (folder.empty() ? GetVariable("HOME") + "/.config" : folder) + "/" + OwnFolderName;
}

CString GetTempFolder()
{
    std::error_code error;
    auto folder = fs::temp_directory_path(error);
    return error ? CString("/tmp") : WithoutSeparator(folder.string());
}

CString GetRuntimeFolder()
{
    auto folder = GetVariable("XDG_RUNTIME_DIR");
    auto path = folder.empty() ? FormatText("/tmp/%s-%u", OwnFolderName, geteuid()) : folder + "/" + OwnFolderName;
    // The result isn't looked at, since the folder may be there already; the test below decides.
    mkdir(path.c_str(), 0700);
    struct stat status {};
    // Anybody can make an entry of this name in /tmp. It counts only when it is a real folder, not
    // a link, belongs to this user and gives others no rights: 0700 passes, 0755 doesn't. Else the
    // result is empty, which callers must expect.
    bool isOurs = lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid()
        && (status.st_mode & 077) == 0;
    return isOurs ? CString(path) : CString();
}

// ---- Names --------------------------------------------------------------------------------------------------------

CString GetFileName(std::string_view path)
{
    return path.substr(path.find_last_of("/\\") + 1);
}

CString GetFileTitle(std::string_view path)
{
    auto name = GetFileName(path);
    return name.Left(name.GetLength() - GetFileExtension(path).GetLength());
}

CString GetFileExtension(std::string_view path)
{
    auto name = GetFileName(path);
    // The last dot counts: "a.tar.gz" has the extension ".gz" and the title "a.tar", while
    // ".profile" is all extension and its title is empty.
    auto dot = name.ReverseFind('.');
    return dot < 0 ? CString() : name.Mid(dot);
}

CString GetFolderOf(std::string_view path)
{
    auto separator = path.find_last_of("/\\");
    // Keeps the separator of the root: "/a" gives "/", not the empty text that stands for a path
    // without a folder.
    return separator == std::string_view::npos ? std::string_view()
                                               : path.substr(0, std::max<std::size_t>(separator, 1));
}

// ---- Files and folders --------------------------------------------------------------------------------------------

BOOL PathFileExists(std::string_view path)
{
    return !path.empty() && access(ToNativePath(path).c_str(), F_OK) == 0;
}

BOOL PathIsDirectory(std::string_view path)
{
    std::error_code error;
    return fs::is_directory(ToNativePath(path), error);
}

BOOL CreateFolder(std::string_view path)
{
    return Try([&](auto& error) { fs::create_directories(ToNativePath(WithoutSeparator(std::string(path))), error); })
        && PathIsDirectory(path);
}

BOOL DeleteFolder(std::string_view path)
{
    // remove_all would delete a plain file too and take a missing path for a success, hence the
    // test before it.
    return PathIsDirectory(path) && Try([&](auto& error) { fs::remove_all(ToNativePath(path), error); });
}

BOOL CopyFolder(std::string_view from, std::string_view to)
{
    std::error_code error;
    BOOL isWhole = CreateFolder(to);
    for (fs::directory_iterator entry(ToNativePath(from), error), end; !error && entry != end; entry.increment(error)) {
        auto name = "/" + entry->path().filename().string();
        auto target = std::string(to) + name;
        auto source = entry->path().string();
        // A failed entry makes the result FALSE, but the rest is still copied.
        isWhole &= PathIsDirectory(source) ? CopyFolder(source, target) : CopyFile(source, target, FALSE);
    }
    return isWhole && !error;
}

BOOL CopyFile(std::string_view from, std::string_view to, BOOL failIfExists)
{
    if (failIfExists && PathFileExists(to))
        return FALSE;
    try {
        CFile source(from, CFile::modeRead);
        CFile target(to, CFile::modeCreate | CFile::modeWrite);
        std::vector<char> block(1 << 16);
        while (auto count = source.Read(block.data(), static_cast<UINT>(block.size())))
            target.Write(block.data(), count);
        // Closed here and not by the destructor, since the new file takes its place on closing and
        // a failure must still end in FALSE. An exception before this leaves an old target as it
        // was.
        target.Close();
        return TRUE;
    } catch (const CFileException&) {
        return FALSE;
    }
}

BOOL MoveFile(std::string_view from, std::string_view to, BOOL replaceExisting)
{
    if (!replaceExisting && PathFileExists(to))
        return FALSE;
    auto source = ToNativePath(from);
    if (rename(source.c_str(), ToNativePath(to).c_str()) == 0)
        return TRUE;
    // To another disk
    return errno == EXDEV && !PathIsDirectory(source) && CopyFile(source, to, FALSE) && DeleteFile(source);
}

BOOL DeleteFile(std::string_view path)
{
    return unlink(ToNativePath(path).c_str()) == 0;
}
