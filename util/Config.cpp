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

BOOL CConfig::SetUserFolderName(const CString& name)
{
    constexpr std::string_view Allowed = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.";
    if (name == "." || name == ".." || name.SpanIncluding(Allowed) != name)
        return FALSE;
    m_user = name;
    return TRUE;
}

CString CConfig::NewTempFileName() const
{
    static std::atomic<int> last = 0;
    return GetConfigFolder() + FormatText("\\%d.TMP", ++last);
}

bool CConfig::LoadMainConfigXml(XmlDocument& document) const
{
    auto delivered = FindInstalledFile("qo.xml");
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
    return config ? config->GetUserFolder(parameters ? parameters->SaveSettingByAcc : 1) : CString();
}
