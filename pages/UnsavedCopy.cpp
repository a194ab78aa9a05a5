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
    if (m_path.IsEmpty() && CreateFolder(folder))
        m_path = MakeUniqueFileName(folder + "\\" + title + PageExtension);
    return !m_path.IsEmpty() && WriteWholeFile(m_path, content);
}

void CUnsavedCopy::Delete()
{
    if (!m_path.IsEmpty())
        DeleteFile(std::exchange(m_path, {}));
}

std::vector<CString> RecoverUnsavedCopies(const CString& userFolder)
{
    std::vector<CString> recovered;
    for (auto& copy : CollectUserFiles(userFolder + CopiesFolder, PageExtension)) {
        auto folder = userFolder + "\\Page";
        auto path = CreateFolder(folder) ? MakeUniqueFileName(folder + "\\" + GetFileName(copy)) : CString();
        if (!path.IsEmpty() && MoveFile(copy, path, FALSE))
            recovered.push_back(path);
    }
    return recovered;
}
