/*
 * Keeps, for as long as the program runs, a version number for the content at each page's path.
 * Looking a page up compares the file's stamp with the remembered one, while saving and moving
 * update the entries directly.
 */
#include "pages/StoredPages.h"

#include "pages/UserFiles.h"
#include "platform/file/path.h"
#include "platform/file/stamp.h"

#include <map>

namespace {

struct KnownPage : StoredPage {
    FileStamp stamp;
};

std::int64_t MakeVersion()
{
    static std::int64_t count = 0;
    return ++count;
}

std::map<std::string, KnownPage>& KnownPages()
{
    static std::map<std::string, KnownPage> pages;
    return pages;
}

// A file that is only gone replaces nothing.
KnownPage& FindKnownPage(const CString& path)
{
    auto native = ToNativePath(path);
    auto& page = KnownPages()[native];
    auto stamp = FileStamp::Of(CString(native));
    // A replaced file starts afresh: new version, and lastChange back at 0.
    if (!page.version || (stamp != FileStamp() && stamp != page.stamp))
        page = { { MakeVersion() }, stamp };
    return page;
}

}

StoredPage& GetStoredPage(const CString& path)
{
    return FindKnownPage(path);
}

void NoteSavedPage(const CString& path, std::int64_t lastChange, bool hasNewContent)
{
    auto native = ToNativePath(path);
    auto& page = KnownPages()[native];
    if (hasNewContent || !page.version)
        page.version = MakeVersion();
    page.lastChange = std::max(page.lastChange, lastChange);
    // Taken after the save, so that the next lookup doesn't mistake it for somebody else's
    // replacement.
    page.stamp = FileStamp::Of(CString(native));
}

void FollowMovedFile(const CString& from, const CString& to)
{
    // Goes through a copy, so that entries added here are not visited themselves.
    for (auto& [path, page] : std::map(KnownPages())) {
        if (auto moved = GetMovedPath(CString(path), from, to); !moved.IsEmpty())
            KnownPages()[ToNativePath(moved)] = page;
    }
}
