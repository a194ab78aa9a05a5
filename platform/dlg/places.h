#pragma once

#include "platform/afx.h"

#include <filesystem>

struct FilePlace {
    CString name;
    std::filesystem::path folder;
};

// The user's home, the desktop's folders for it, the drives that are plugged in, and the root.
std::vector<FilePlace> ListPlaces();

// Asks for a name and makes that folder inside the other; nothing when the user cancels.
std::optional<std::filesystem::path> AskForNewFolder(CWnd& owner, const std::filesystem::path& parent);
