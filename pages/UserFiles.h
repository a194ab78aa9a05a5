#pragma once

#include "platform/text/string.h"

#include <optional>
#include <string_view>
#include <vector>

// The user's pages, favourites and layouts: files of one kind in a folder and below it.

constexpr const char* PageExtension = ".qop";
constexpr const char* LinkExtension = ".qol";
constexpr const char* LayoutExtension = ".qos";

struct UserFile {
    CString path;
    CString title; // a file's name without its extension
    int depth = 0; // 0: directly in the folder that was listed
    bool isFolder = false;
};

// In the order of a tree: folders first, each followed by what it holds; names ascending.
std::vector<UserFile> ListUserFiles(const CString& folder, const CString& extension);
// The paths of the files alone.
std::vector<CString> CollectUserFiles(const CString& folder, const CString& extension);

bool HasExtension(const CString& path, const CString& extension);
// "a/b.qop" for that file below the folder; empty when it lies elsewhere.
CString GetPathBelow(const CString& folder, const CString& path);
// Where a file lies after it, or a folder above it, was moved; empty when it wasn't.
CString GetMovedPath(const CString& path, const CString& from, const CString& to);
// The path itself when it is free, else with "(1)", "(2)" ... before the first dot of the name. Empty when a hundred
// are taken. A file that has the given content already isn't in its way.
CString MakeUniqueFileName(const CString& path, const std::optional<std::string_view>& content = {});

// The address under which a page file is stored in links, lists and numbers.
CString MakePageAddress(const CString& path);
