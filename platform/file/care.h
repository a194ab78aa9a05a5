#pragma once

#include "platform/text/string.h"

#include <functional>
#include <vector>

// Keeping the folders of the program in order.

struct DamagedFile {
    CString path;
    CString keptAs; // empty: it could not be moved
};

struct FileTroubles {
    std::vector<DamagedFile> damaged; // by PutFileAside
    std::vector<CString> unwritten; // by WriteWholeFile and NoteUnwritten
};

// `onFound` is called on any thread when there is something for TakeFileTroubles, at once if there is already.
// All it may do is to wake the reader.
void WatchFileTroubles(std::function<void()> onFound);
FileTroubles TakeFileTroubles();
void NoteUnwritten(std::string_view path);

// What a program that was killed in the middle of a save has left in the folder and below it.
void DeleteUnfinishedFiles(std::string_view folder);
// Closes a file, or a folder with all that is in it, to other users.
void MakePrivate(std::string_view path);
// A new folder below that of temporary files, closed to other users from the start. Empty: it can't be made.
CString CreatePrivateFolder();
