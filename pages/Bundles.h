#pragma once

#include "platform/text/string.h"

#include <vector>

class CQOSymbolListMgr;

// Pages, favourites and symbol lists in one file, on their way to another machine. A bundle is written whole or not at
// all.

// A link file that leads to the address; its folder is made. False: the last error says why.
bool WriteLinkFile(const CString& address, const CString& path);

struct BundleFolders {
    CString pages;
    CString favourites;
};

struct BundleResult {
    bool isDone = false;
    std::vector<CString> badFiles; // or lists, that were left out

    explicit operator bool() const { return isDone; }
};

// Page files and link files; a link to a page of the user takes that page along.
BundleResult ExportPageBundle(const CString& bundle, const std::vector<CString>& files, const BundleFolders& folders);
// Replaces nothing: a name that another page has gets a number.
BundleResult ImportPageBundle(const CString& bundle, const BundleFolders& folders);

bool ExportSymbolListBundle(const CString& bundle, const std::vector<CString>& names, CQOSymbolListMgr& lists);
// Names of lists that an import would change.
std::vector<CString> FindReplacedLists(const CString& bundle, CQOSymbolListMgr& lists);
// Replaces the lists of the same names, and saves.
BundleResult ImportSymbolListBundle(const CString& bundle, CQOSymbolListMgr& lists);
