#pragma once

#include "platform/text/time.h"

// Deletes what was made before that time. `pattern` has "*" for any characters. With sub-folders their files go, too,
// and those that are left empty.
void DeleteOldFiles(const CString& folder, const CString& pattern, bool withSubFolders, CTime before);
// The oldest first, until the rest has so many bytes. What was written within the last day stays.
void DeleteSurplus(const CString& folder, std::uintmax_t mostBytes);
// Logs, records and downloads of more than seven days, in the program's folders; of logs sooner when they are large. At
// the start and each day.
void DeleteOldRecords();
// Lists, accounts and orders are nobody else's business: closes the folders in which all of them lie. Clears away what
// a killed program was writing.
void TidyUserFolders();
