#include "services/LoginInfo.h"

#include "libs/files/RegConfig.h"
#include "libs/files/UserFile.h"
#include "libs/program/Common.h"
#include "platform/file/file.h"
#include "platform/file/registry.h"
#include "platform/text/mbcs.h"
#include "platform/xml/dom.h"

namespace {

constexpr UINT PrimaryServerText = 65001;
constexpr UINT BackupServerText = 65002;

// Where installers and older versions leave them.
CString GetInstalledServersPath()
{
    return GetApplicationKeyPath() + "\\Qos";
}

CString EscapeAttribute(CString text)
{
    for (auto [sign, name] :
        { std::pair("&", "&amp;"), std::pair("<", "&lt;"), std::pair(">", "&gt;"), std::pair("'", "&apos;") })
        text.Replace(sign, name);
    return text;
}

}

int CLoginInfo::Load()
{
    Clear();
    if (ReadConfig())
        return 1;
    if (ReadRegistry()) {
        if (WriteConfig())
            DeleteOldRegistryKey();
        return 1;
    }
    return LoadDefaults() && WriteConfig();
}

int CLoginInfo::ReadConfig()
{
    XmlDocument document;
    if (m_file.IsEmpty() || !LoadUserFile(document, m_file, "Config"))
        return 0;
    auto list = document.SelectNode("/Config/Server");
    if (!list)
        return 0;
    EnableHostSel = list.GetAttributeInt("EnableHostSel", EnableHostSel);
    EnableSSL = list.GetAttributeInt("EnableSSL", EnableSSL);
    for (auto& child : list.GetChildren()) {
        QosServerEntry server {};
        CopyFixed(server.Name, child.GetAttribute("Name"));
        CopyFixed(server.IP, child.GetAttribute("IP"));
        CopyFixed(server.Path, child.GetAttribute("Path"));
        server.Backup = child.GetAttribute("Backup").Left(1) == "1";
        if (*server.IP && *server.Path)
            m_servers.push_back(server);
    }
    return 1;
}

int CLoginInfo::ReadRegistry()
{
    CRegKey key;
    if (!key.Open(HKEY_LOCAL_MACHINE, GetInstalledServersPath()))
        return 0;
    AddServer(key.GetString("Primary"), 1);
    AddServer(key.GetString("Backup"), 0);
    return !m_servers.empty();
}

void CLoginInfo::DeleteOldRegistryKey()
{
    RegDeleteTree(HKEY_LOCAL_MACHINE, GetInstalledServersPath());
}

int CLoginInfo::LoadDefaults()
{
    CString primary, backup;
    primary.LoadString(PrimaryServerText);
    backup.LoadString(BackupServerText);
    AddServer(primary, 1);
    AddServer(backup, 0);
    return !m_servers.empty();
}

int CLoginInfo::AddServer(const CString& addressAndPath, int isPrimary)
{
    if (addressAndPath.IsEmpty())
        return 0;
    auto slash = addressAndPath.Find('/');
    if (slash < 0)
        return 1;
    QosServerEntry server {};
    CopyFixed(server.IP, addressAndPath.Left(slash));
    CopyFixed(server.Path, addressAndPath.Mid(slash + 1));
    server.Backup = !isPrimary;
    m_servers.push_back(server);
    return 1;
}

// Line by line as the installers and the other programs of the login expect it.
int CLoginInfo::WriteConfig() const
{
    CString encoding = GetXmlEncoding();
    auto text = FormatText(
        "<?xml version='1.0' encoding='%s' ?>\r\n<Config>\r\n<Server EnableHostSel='%d' EnableSSL='%d' >\r\n", encoding,
        EnableHostSel == 1, EnableSSL == 1);
    for (auto& server : m_servers)
        text += FormatText("<Qos Name='%s' IP='%s' Path='%s' Backup='%d' />\r\n", EscapeAttribute(server.Name),
            EscapeAttribute(server.IP), EscapeAttribute(server.Path), server.Backup);
    text += "</Server>\r\n</Config>";
    return WriteWholeFile(m_file, encoding == "big5" ? ToBig5(text) : ToGbk(text));
}
