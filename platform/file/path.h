#pragma once

#include "platform/text/string.h"

#include <optional>

// Program texts name files as "\User\Data\SysParam.xml". Every function of this folder takes such paths: both
// separators are read, an existing entry is found whatever its case, a new one gets the case that was given.
std::string ToNativePath(std::string_view path);
// A name from a page file, a bundle or the network, below this folder; null when it leads out of it.
std::optional<std::string> ResolveBelow(std::string_view folder, std::string_view name);

// Without a separator at the end. The program folder holds logs, user files and stores; it is that of the executable
// until somebody sets it.
CString GetProgramFolder();
void SetProgramFolder(std::string_view folder);
CString GetInstalledFolder(); // that of the executable, perhaps shared by several users
// A file that the installation brings, from where the program was installed, so that a later version's holds for
// everybody; where that has none, from the program folder.
CString FindInstalledFile(std::string_view name);
CString GetConfigFolder();
CString GetTempFolder();
// For sockets and the like: gone when the user logs out, closed to others.
CString GetRuntimeFolder();

// "/a/b.txt": "b.txt", "b", ".txt", "/a"
CString GetFileName(std::string_view path);
CString GetFileTitle(std::string_view path);
CString GetFileExtension(std::string_view path);
CString GetFolderOf(std::string_view path);

BOOL PathFileExists(std::string_view path);
BOOL PathIsDirectory(std::string_view path);
// With all its parents; TRUE when it is there afterwards.
BOOL CreateFolder(std::string_view path);
// With all that is in it.
BOOL DeleteFolder(std::string_view path);
// With sub-folders, over what is there; asks and shows nothing.
BOOL CopyFolder(std::string_view from, std::string_view to);
BOOL CopyFile(std::string_view from, std::string_view to, BOOL failIfExists);
BOOL MoveFile(std::string_view from, std::string_view to, BOOL replaceExisting = FALSE);
BOOL DeleteFile(std::string_view path);
