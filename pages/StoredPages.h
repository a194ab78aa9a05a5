#pragma once

#include "platform/text/string.h"

#include <cstdint>

// What stands at a page's path now: in its file, or among the user's copies of delivered pages.
struct StoredPage {
    std::int64_t version = 0; // of its content: another one whenever that is saved, and when anybody replaces the file
    std::int64_t lastChange = 0; // the last one that was saved, among the changes of all pages
};

StoredPage& GetStoredPage(const CString& path);
void NoteSavedPage(const CString& path, std::int64_t lastChange, bool hasNewContent);
void FollowMovedFile(const CString& from, const CString& to); // or a folder of them
