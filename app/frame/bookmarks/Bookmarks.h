#pragma once

#include "platform/afx.h"
#include "platform/xml/dom.h"

#include <optional>
#include <vector>

// Why something was not done to the bookmarks; each is the number of its message.
enum class BookmarkRefusal : UINT {
    TooManyBars = 62925,
    TooManyEntries = 62926,
    NameTaken = 62927,
    NotSaved = 62928,
    NameTooLong = 62988,
    NoName = 62989,
    TooDeep = 62995,
};
using BookmarkResult = std::optional<BookmarkRefusal>; // none: done

// A bookmark, or without an address a folder or a bar.
struct Bookmark {
    static constexpr int MostEntries = 30; // directly in a bar or a folder
    static constexpr int MostFolderLevels = 3; // below the bar
    static constexpr int LongestName = 61; // in Big5 units

    // The way to an entry: its place among the children at each level. Empty: this one itself.
    using Path = std::vector<int>;

    CString name;
    CString address;
    std::vector<Bookmark> children;

    bool IsFolder() const { return address.IsEmpty(); }
    Bookmark& At(const Path& path);
    // Names count without their case, and those of folders and of bookmarks apart. -1: none.
    int FindChild(const CString& wanted, bool isFolder) const;
    bool HoldsBookmark(const CString& wanted) const; // at any depth

    // Into the folder at `place`, or behind the bookmark there; `place` becomes the entry's own. A bookmark whose name
    // is taken there gets a number.
    BookmarkResult Insert(Path& place, Bookmark entry);
    BookmarkResult Rename(const Path& path, const CString& newName);
    void Remove(const Path& path);
    bool Move(Path& path, int by); // among its siblings
};

// The name itself, else the first of "name(1)", "name(2)" ... that is free.
CString NumberName(const CString& name, const std::function<bool(const CString&)>& isTaken);
// As buttons and menus show it: eight wide characters at most.
CString ShortenBookmarkName(const CString& name);

// The user's bars of bookmarks, which are the children of the root.
class CBookmarkFile {
public:
    static constexpr int MostBars = 20;

    explicit CBookmarkFile(CString path = GetUsersPath())
        : m_path(std::move(path))
    {
    }

    // A missing file is made first: the delivered bars, then five empty ones. A broken one is put aside before. False
    // for one that can't be read just now, which Save then leaves alone.
    bool Load(const XmlNode& delivered = {});
    BookmarkResult Save() const;

    Bookmark& Root() { return m_root; }
    int GetBarCount() const { return static_cast<int>(m_root.children.size()); }
    Bookmark* GetBar(int index); // null outside
    BookmarkResult AddBar(const CString& name); // at the end

private:
    static CString GetUsersPath();

    CString m_path;
    Bookmark m_root;
    bool m_isLoaded = false;
};
