#include "pages/XmlConfigMgr.h"

#include "pages/PageParameters.h"
#include "shell/AppValues.h"
#include "shell/LinkUrl.h"
#include "shell/MenuHandler.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

constexpr const char* Sections[]
    = { "Menus", "SymbolMenus", "TickModes", "SymbolPages", "Urls", "Maps", "Homes", "Commands" };

const char* GetAttributeOf(SymbolPage page)
{
    return page == SymbolPage::Trend ? "Trend" : "Chart";
}

// An element with sections of its own is for the users whose menu key is its name.
void ChooseVariant(XmlNode root, const CString& key)
{
    auto isVariant = [](const XmlNode& node) {
        return std::ranges::any_of(Sections, [&](auto* name) { return static_cast<bool>(node.GetFirstChild(name)); });
    };
    auto variants = root.GetChildren();
    std::erase_if(variants, std::not_fn(isVariant));
    for (auto& variant : variants) {
        for (auto& section : variant.GetName() == key ? variant.GetChildren() : std::vector<XmlNode>()) {
            if (auto standard = root.GetFirstChild(section.GetName()))
                root.RemoveChild(standard);
            root.AddCopy(section);
        }
        root.RemoveChild(variant);
    }
}

// Of the type and sub-type, else of the type alone.
XmlNode FindOfClass(const XmlDocument& document, const char* path, int type, int subType)
{
    auto exact = document.SelectNode(FormatText("%s[@Type='%d' and @SubType='%d']", path, type, subType).c_str());
    return exact ? exact : document.SelectNode(FormatText("%s[@Type='%d' and not(@SubType!='')]", path, type).c_str());
}

}

CXmlConfigMgr* GetXmlConfigMgr()
{
    return Services().GetXmlConfigMgr();
}

BOOL CXmlConfigMgr::Reload()
{
    XmlDocument loaded;
    auto* folders = Services().GetConfig();
    if (!folders || !folders->LoadMainConfigXml(loaded))
        return FALSE;
    ChooseVariant(loaded.GetRoot(), AppValues().GetUserMacroValue("FULLMENUKEY"));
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
    return FindOfClass(m_document, "//SymbolMenu", type, subType);
}

std::vector<CString> CXmlConfigMgr::GetUserMenuCaptions() const
{
    std::vector<CString> captions;
    for (auto& menu : m_document.SelectNodes("//UserMenus/Menu"))
        captions.push_back(menu.GetAttribute("Text"));
    return captions;
}

std::vector<CQOMapNode> CXmlConfigMgr::GetModuleMapArray(int id) const
{
    std::vector<CQOMapNode> nodes;
    for (auto& node : m_document.SelectNodes(FormatText("//Map[@ID='%d']/Node", id).c_str()))
        nodes.push_back({ node.GetAttributeInt("ID"), node.GetAttribute("Name"), node.GetAttribute("Url"),
            node.GetAttribute("Desc"), node.GetAttributeInt("Col"), node.GetAttributeInt("Code", -1),
            node.GetAttributeInt("AccFlag") != 0 });
    return nodes;
}

CString CXmlConfigMgr::GetMapName(int id) const
{
    return m_document.SelectNode(FormatText("//Map[@ID='%d']", id).c_str()).GetAttribute("Name");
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

CString CXmlConfigMgr::GetDefaultPageUrl() const
{
    return m_document.SelectNode("//Homes").GetAttribute("Default");
}

CString CXmlConfigMgr::GetSymbolPageUrl(const CString& key) const
{
    for (auto& page : m_document.SelectNodes("//SymbolPages/Page")) {
        if (page.GetAttribute("Key") == key)
            return page.GetAttribute("Url");
    }
    return {};
}

CString CXmlConfigMgr::GetConfigUrl(int type) const
{
    return m_document.SelectNode(FormatText("//Urls/Item[@Type='%d']", type).c_str()).GetAttribute("Url");
}

int CXmlConfigMgr::GetSymbolPageType(SymbolPage page, int type, int subType) const
{
    return FindOfClass(m_document, "//SymbolPages/Class", type, subType).GetAttributeInt(GetAttributeOf(page));
}

CString CXmlConfigMgr::GetSymbolPageUrl(SymbolPage page, int type, int subType) const
{
    int pageType = GetSymbolPageType(page, type, subType);
    auto address = GetSymbolPageUrl(CString(FormatText("%d,%d,%d", pageType, type, subType)));
    return address.IsEmpty() ? GetSymbolPageUrl(CString(FormatText("%d,0,0", pageType))) : address;
}

std::optional<SymbolPage> CXmlConfigMgr::FindSymbolPageKind(const CString& systemFile) const
{
    for (auto& node : m_document.SelectNodes("//SymbolPages/Page")) {
        CLinkUrl link;
        if (systemFile.IsEmpty() || !link.Parse(node.GetAttribute("Url"))
            || CAppValues::GetRcFileName(link.GetPath()).CompareNoCase(systemFile) != 0)
            continue;
        for (auto page : { SymbolPage::Trend, SymbolPage::Chart }) {
            int pageType = atoi(node.GetAttribute("Key"));
            if (m_document.SelectNode(
                    FormatText("//SymbolPages/Class[@%s='%d']", GetAttributeOf(page), pageType).c_str()))
                return page;
        }
    }
    return {};
}

bool CTickModeMgr::GetModeList(int type, int subType, CString& modes) const
{
    auto entries = m_section.SelectNodes(FormatText("TickMode[@Type='%d']", type).c_str());
    if (entries.empty())
        return false;
    auto found = std::ranges::find(entries, subType, [](auto& entry) { return entry.GetAttributeInt("SubType", -1); });
    modes = (found == entries.end() ? entries.front() : *found).GetAttribute("Modes");
    return true;
}

// Items that were made of symbol groups are known by their descriptions only.
bool CXmlConfigMgr::LookupMenuTitle(const CString& address, CString& title) const
{
    auto wanted = WithoutPageReference(address);
    auto items = m_document.SelectNodes("//MenuItem[@Url]");
    auto found
        = std::ranges::find_if(items, [&](auto& item) { return item.GetAttribute("Url").CompareNoCase(wanted) == 0; });
    title = found == items.end() ? GetDescription(wanted) : found->GetAttribute("Text").SpanExcluding("(\t");
    title.Remove('&');
    return !title.IsEmpty();
}

bool CXmlConfigMgr::HasAction(const CString& address) const
{
    // Behind a semicolon stands for whom the item is.
    auto isThis = [&](const CString& action) { return (action + ";").Std().starts_with((address + ";").Std()); };
    return std::ranges::any_of(m_document.SelectNodes("//*[@Url]"), [&](auto& node) {
        auto action = node.GetAttribute("Url");
        return IsMenuAction(action) && (isThis(action) || isThis(AppValues().ReplaceUrlMacros(action)));
    });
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
