#include "pages/XmlConfigMgr.h"

#include "shell/LinkUrl.h"
#include "util/Config.h"
#include "util/Services.h"

CXmlConfigMgr* GetXmlConfigMgr() { return Services().GetXmlConfigMgr(); }

BOOL CXmlConfigMgr::Reload()
{
    XmlDocument loaded;
    auto* folders = Services().GetConfig();
    if (!folders || !folders->LoadMainConfigXml(loaded))
        return FALSE;
    m_document = std::move(loaded);
    m_descriptions.clear();
    return TRUE;
}

std::vector<XmlNode> CXmlConfigMgr::GetMenus(int set) const
{
    return m_document.SelectNodes(FormatText("//Menu[@Set='%d']", set).c_str());
}

XmlNode CXmlConfigMgr::GetSymbolMenuNode(int type, int subType) const
{
    auto exact = m_document.SelectNode(FormatText("//SymbolMenu[@Type='%d' and @SubType='%d']", type, subType).c_str());
    return exact ? exact : m_document.SelectNode(FormatText("//SymbolMenu[@Type='%d' and not(@SubType)]", type).c_str());
}

std::vector<CString> CXmlConfigMgr::GetUserMenuCaptions() const
{
    std::vector<CString> captions;
    for (auto& menu : m_document.SelectNodes("//UserMenus/Menu"))
        captions.push_back(menu.GetAttribute("Text"));
    return captions;
}

std::vector<CQOMapNode> CXmlConfigMgr::GetModuleMap(int id) const
{
    std::vector<CQOMapNode> nodes;
    for (auto& node : m_document.SelectNodes(FormatText("//Map[@ID='%d']/Node", id).c_str()))
        nodes.push_back({ node.GetAttributeInt("ID"), node.GetAttribute("Name"), node.GetAttribute("Url"), node.GetAttribute("Desc") });
    return nodes;
}

CString CXmlConfigMgr::GetMapUrl(int id) const
{
    if (auto found = m_mapAddresses.find(id); found != m_mapAddresses.end())
        return found->second;
    return m_document.SelectNode(FormatText("//Map[@ID='%d']", id).c_str()).GetAttribute("Url");
}

std::vector<int> CXmlConfigMgr::GetReportKinds(int id) const
{
    std::vector<int> kinds;
    for (auto& node : m_document.SelectNodes(FormatText("//Map[@ID='%d']//*[@Url]", id).c_str())) {
        CLinkUrl link;
        if (link.Parse(node.GetAttribute("Url")) && link.GetKind() == LinkModule)
            kinds.push_back(atoi(link.GetPath()));
    }
    return kinds;
}

CString CXmlConfigMgr::GetHomeUrl(int frameMode) const
{
    auto address = m_document.SelectNode(FormatText("//Homes/Home[@Mode='%d']", frameMode).c_str()).GetAttribute("Url");
    return address.IsEmpty() ? GetDefaultPageUrl() : address;
}

CString CXmlConfigMgr::GetDefaultPageUrl() const { return m_document.SelectNode("//Homes").GetAttribute("Default"); }

CString CXmlConfigMgr::GetWebWorkspaceUrl(int index) const
{
    return m_document.SelectNode(FormatText("//Homes/Web[@Index='%d']", index).c_str()).GetAttribute("Url");
}

CString CXmlConfigMgr::GetSymbolPageUrl(const CString& key) const
{
    for (auto& page : m_document.SelectNodes("//SymbolPages/Page")) {
        if (page.GetAttribute("Key") == key)
            return page.GetAttribute("Url");
    }
    return {};
}

BOOL CXmlConfigMgr::FindCommand(const CString& name, UINT& id) const
{
    for (auto& command : m_document.SelectNodes("//Commands/Command")) {
        if (name.IsEmpty() || command.GetAttribute("Name") != name)
            continue;
        id = static_cast<UINT>(command.GetAttributeInt("ID"));
        return TRUE;
    }
    return FALSE;
}

CString CXmlConfigMgr::GetDescription(const CString& address) const
{
    auto found = m_descriptions.find(address);
    return found == m_descriptions.end() ? CString() : found->second;
}
