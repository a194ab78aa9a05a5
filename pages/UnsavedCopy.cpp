/*
 * Saves the content of a page under a free name in the folder Unsaved of the user, and moves what
 * is found there into his Page folder on recovery. The first successful Write fixes the path and
 * later ones overwrite that file, until Delete forgets it.
 */
#include "pages/UnsavedCopy.h"

#include "pages/UserFiles.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

constexpr const char* CopiesFolder = "\\Unsaved";

}

bool CUnsavedCopy::Write(const CString& title, const std::string& content)
{
    auto* folders = Services().GetConfig();
    auto folder = folders ? folders->GetUserFolder() + CopiesFolder : CString();
    auto path = m_path;
    if (path.IsEmpty() && CreateFolder(folder))
        path = MakeUniqueFileName(folder + "\\" + title + PageExtension);
    if (path.IsEmpty() || !WriteWholeFile(path, content))
        return false;
    m_path = path; // not before: another page may take a name that no file has
    return true;
}

void CUnsavedCopy::Delete()
{
    // The path is cleared as it is used, so the destructor does nothing after an explicit Delete.
    if (!m_path.IsEmpty())
        DeleteFile(std::exchange(m_path, {}));
}

std::vector<CString> RecoverUnsavedCopies(const CString& userFolder)
{
    std::vector<CString> recovered;
    for (auto& copy : CollectUserFiles(userFolder + CopiesFolder, PageExtension)) {
        auto folder = userFolder + "\\Page";
        auto path = CreateFolder(folder) ? MakeUniqueFileName(folder + "\\" + GetFileName(copy)) : CString();
        // Only copies that were really moved are reported; the others stay for the next recovery.
        if (!path.IsEmpty() && MoveFile(copy, path, FALSE))
            recovered.push_back(path);
    }
    return recovered;
}
