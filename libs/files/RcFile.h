#pragma once

#include "platform/coll/arrays.h"

#include <optional>
#include <string>
#include <vector>

// System files: pages, layouts and column sets that the installation brings and the user may change. Installed ones
// come with the resource library, or from System/Rc of the program folder, which wins and where files.tsv names them by
// number; the user's copies lie in a store of his data folder, one for each language. Names are plain file names.

void qoRCSetPath(const char* dataFolder);
int qoRCFileInit(const char* language); // "TW", "CN"

std::optional<std::string> qoRcLoadFile(const char* name); // the user's, else the installed one
std::optional<std::string> qoRcLoadOwnFile(const char* name); // the user's
std::optional<std::string> qoRcLoadRWFile(const char* name); // the installed one
bool qoRcIsDelivered(const char* name);
std::vector<CString> qoRcListOwnFiles(); // the names of the user's
int qoRcSaveSysFile(const char* name, const char* bytes, int length, CString& error);

// Another store comes in with settings: its files win over those of the same names in the user's, which keeps the rest.
std::vector<CString> ListReplacedFiles(const CString& storePath, std::string_view other); // that differ
std::optional<std::string> JoinStores(const CString& storePath, std::string_view other); // none: one can't be read

// Back to the installed form.
int qoRcDoResetSysFileByName(const char* name);
int qoRcDoResetSysFileAll();

CString qoRcMapIDToFileName(int id); // empty when unknown
int qoRcGetRWFileArr(CUIntArray& ids);
int qoRcDoInitOtherMap(); // reads files.tsv again
inline int qoRcIsLoadFromRC()
{
    return 1;
}

// Containers of earlier versions can't be read: the store is only made.
int qoCopyDllInfoToDB(const char* container, const char* store);
