/*
 * Lists the files of one kind below a folder as a flat sequence in tree order, and does the path
 * arithmetic for moving, naming and addressing them. Paths are compared in the native form with
 * slashes, while the paths that are put together here get backslashes.
 */
#include "pages/UserFiles.h"

#include "platform/file/file.h"
#include "platform/file/path.h"
#include "shell/AppValues.h"
#include "shell/LinkUrl.h"

namespace {

constexpr int DeepestFolder = 16; // links in the file system may go round

// Lists and sorts one level, then appends it entry by entry. Each folder is followed at once by
// its own content, which is what gives the order of a tree.
void AppendUserFiles(const CString& folder, const CString& extension, int depth, std::vector<UserFile>& all)
{
    std::vector<UserFile> here;
    CFileFind files;
    for (bool more = files.FindFile(folder + "\\*.*"); more;) {
        // The getters speak of an entry only after this call, whose result tells whether another
        // one follows. So the last entry is handled while `more` is already false.
        more = files.FindNextFile();
        if (files.IsDirectory())
            here.push_back({ files.GetFilePath(), files.GetFileName(), depth, true });
        else if (HasExtension(files.GetFileName(), extension))
            here.push_back({ files.GetFilePath(), files.GetFileTitle(), depth, false });
    }
    std::ranges::sort(here, [](const UserFile& a, const UserFile& b) {
        return a.isFolder != b.isFolder ? a.isFolder : a.title.CompareNoCase(b.title) < 0;
    });
    for (auto& file : here) {
        all.push_back(file);
        // A folder at depth 16 is still listed, but no longer opened.
        if (file.isFolder && depth < DeepestFolder)
            AppendUserFiles(file.path, extension, depth + 1, all);
    }
}

}

std::vector<UserFile> ListUserFiles(const CString& folder, const CString& extension)
{
    std::vector<UserFile> all;
    AppendUserFiles(folder, extension, 0, all);
    return all;
}

std::vector<CString> CollectUserFiles(const CString& folder, const CString& extension)
{
    std::vector<CString> paths;
    for (auto& file : ListUserFiles(folder, extension)) {
        if (!file.isFolder)
            paths.push_back(file.path);
    }
    return paths;
}

bool HasExtension(const CString& path, const CString& extension)
{
    return GetFileExtension(path).CompareNoCase(extension) == 0;
}

CString GetPathBelow(const CString& folder, const CString& path)
{
    // The added slash keeps out neighbours whose names merely begin alike: a/Page2/x.qop doesn't
    // start with a/Page/.
    auto start = ToNativePath(folder) + "/", whole = ToNativePath(path);
    return whole.starts_with(start) ? CString(whole.substr(start.size())) : CString();
}

CString GetMovedPath(const CString& path, const CString& from, const CString& to)
{
    auto below = GetPathBelow(from, path);
    if (below.IsEmpty())
        return ToNativePath(path) == ToNativePath(from) ? to : CString();
    below.Replace("/", "\\");
    return to + "\\" + below;
}

CString MakeUniqueFileName(const CString& path, const std::optional<std::string_view>& content)
{
    constexpr int MostTries = 100;
    // Without `content` an existing file is always in the way, and nothing is read.
    auto isFree = [&](auto& file) { return !PathFileExists(file) || (content && ReadWholeFile(file) == *content); };
    if (isFree(path))
        return path;
    auto name = GetFileName(path);
    // The counter goes before the first dot, so all endings stay together: a.b.qop becomes
    // a(1).b.qop.
    auto stem = name.SpanExcluding(".");
    auto before = path.Left(path.GetLength() - name.GetLength()) + stem, after = name.Mid(stem.GetLength());
    for (int counter = 1; counter <= MostTries; ++counter) {
        CString candidate(FormatText("%s(%d)%s", before, counter, after));
        if (isFree(candidate))
            return candidate;
    }
    return {};
}

CString MakePageAddress(const CString& path)
{
    return AppValues().MakeUrlPortable(CLinkUrl::BuildUrl(LinkPage, path));
}
