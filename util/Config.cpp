/*
 * Works out the folders of the program and its user, and loads or saves the XML files that belong
 * to them. SetRoot has to come first, because the folder paths start from m_root. Until
 * SetUserFolderName has been called, the paths of the user are those of the folder for all users.
 */
#include "util/Config.h"

#include "libs/files/SettingsFile.h"
#include "libs/files/UserFile.h"
#include "libs/program/Common.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "util/Services.h"
#include "util/SysParam.h"

#include <atomic>

namespace {

constexpr UINT MainConfigId = 140;

// "a@firm.tw" has "a=40firm.tw".
CString ToFolderName(const CString& user)
{
    constexpr std::string_view Plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.=";
    CString name;
    // Unsigned, so that a byte above 127 doesn't turn negative and print as more than two hex
    // digits.
    for (unsigned char sign : user.Std()) {
        // A backslash becomes "=5C" and so adds no folder level. A name that is just "." or ".."
        // is encoded whole, as it would mean the folder itself or its parent.
        bool isPlain = Plain.find(static_cast<char>(sign)) != Plain.npos && user != "." && user != "..";
        name += isPlain ? CString(static_cast<char>(sign)) : FormatText("=%02X", int(sign));
    }
    return name;
}

}

BOOL CConfig::SetRoot()
{
    m_root = GetProgramFolder();
    m_root.Replace('/', '\\');
    CreateFolder(GetConfigFolder());
    return TRUE;
}

void CConfig::CreateUserFolders() const
{
    for (auto* name : SettingsFolders)
        CreateFolder(GetUserFolder() + "\\" + name);
}

CString CConfig::GetUserFolder(const CString& user) const
{
    return GetUserRootFolder() + (user.IsEmpty() ? CString() : "\\" + ToFolderName(user));
}

void CConfig::SetUserFolderName(const CString& user)
{
    m_user = ToFolderName(user);
}

CString CConfig::NewTempFileName() const
{
    // Shared by all objects and atomic, so calls from several threads get different names. The
    // count starts afresh with each run, so a name can come up again.
    static std::atomic<int> last = 0;
    return GetConfigFolder() + FormatText("\\%d.TMP", ++last);
}

bool CConfig::LoadMainConfigXml(XmlDocument& document) const
{
    auto delivered = FindInstalledFile("qo.xml");
    // An installed file that is there but fails to load doesn't end the search; the resource is
    // tried next.
    if (PathFileExists(delivered) && document.LoadFile(delivered))
        return true;
    return document.LoadText(FindResourceText(ResourceKind::Xml, MainConfigId));
}

bool CConfig::LoadMatchReportXml(XmlDocument& document) const
{
    return LoadUserFile(document, GetMatchReportFile());
}

bool CConfig::SaveMatchReportXml(const XmlDocument& document) const
{
    return document.SaveFile(GetMatchReportFile(), GetXmlEncoding());
}

CString GetSettingsFolder()
{
    auto* config = Services().GetConfig();
    auto* parameters = Services().GetSysParam();
    // Without parameters the user's own folder is taken, as if SaveSettingByAcc were 1; without a
    // CConfig the result is empty.
    return config ? config->GetUserFolder(parameters ? parameters->SaveSettingByAcc : 1) : CString();
}
