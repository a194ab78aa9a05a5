/*
 * Fills the trees of indicators, of favourite files and of a web page's menu, and turns a selected
 * entry into a message to the frame. The first two keep nothing and read a folder when it is asked
 * for. The menu arrives whole: SetMenu parses it into m_roots, with all children in their nodes,
 * and files the addresses by code in m_addresses, where OnSelChanged looks them up.
 */
#include "app/frame/help/HelpTreeData.h"

#include "charts/indicators/IndexList.h"
#include "charts/kchart/KChartCommands.h"
#include "pages/UserFiles.h"
#include "platform/xml/dom.h"
#include "shell/FrameMessages.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

// ReadCode accepts digits only, so no real code can be negative.
constexpr int NoCode = -1;
// Limits the recursion of ReadEntries; a submenu at depth 16 is left out with all it holds.
constexpr int DeepestMenu = 16;

std::vector<HelpNode> ListFavourites(const CString& folder)
{
    std::vector<HelpNode> nodes;
    for (auto& file : ListUserFiles(folder, LinkExtension)) {
        // Only direct entries are taken. A folder's path becomes its id, from which GetChildren
        // lists the next level.
        if (file.depth == 0)
            nodes.push_back({ .text = file.title, .isFolder = file.isFolder, .id = file.path });
    }
    return nodes;
}

int ReadCode(const CString& text)
{
    // Nine digits give at most 999,999,999, which fits an int. "007" gives 7, while "-5" and "12a"
    // give NoCode.
    constexpr int MostDigits = 9;
    bool isNumber = !text.IsEmpty() && text.GetLength() <= MostDigits && text.SpanIncluding("0123456789") == text;
    return isNumber ? std::atoi(text) : NoCode;
}

void SendText(CWnd& frame, UINT message, const CString& text)
{
    frame.SendMessage(message, reinterpret_cast<WPARAM>(static_cast<const char*>(text)));
}

}

// ---- Indicators ---------------------------------------------------------------------------------------------------

std::vector<HelpNode> CTecPointTreeData::GetRoots() const
{
    std::vector<HelpNode> nodes;
    for (int group : TAIndexGroups) {
        nodes.push_back({ .isFolder = true, .value = group });
        GetTAIndexGroupTitle(group, nodes.back().text);
    }
    return nodes;
}

std::vector<HelpNode> CTecPointTreeData::GetChildren(const HelpNode& folder) const
{
    std::vector<HelpNode> nodes;
    for (auto& [id, name] : GetTAIndexEntries(folder.value))
        nodes.push_back({ .text = name, .value = id });
    return nodes;
}

void CTecPointTreeData::OnSelChanged(const HelpNode& node, CWnd& frame)
{
    // Only a number travels, so the message can be posted. The command id is the base plus the
    // indicator's id.
    if (!node.isFolder)
        frame.PostMessage(WM_COMMAND, CmdSetIndicator + static_cast<UINT>(node.value));
}

// ---- Favourites ---------------------------------------------------------------------------------------------------

std::vector<HelpNode> CWVHelpMyFavorite::GetRoots() const
{
    auto* config = Services().GetConfig();
    return config ? ListFavourites(config->GetUserFavoriteFolder()) : std::vector<HelpNode>();
}

std::vector<HelpNode> CWVHelpMyFavorite::GetChildren(const HelpNode& folder) const
{
    return ListFavourites(folder.id);
}

void CWVHelpMyFavorite::OnSelChanged(const HelpNode& node, CWnd& frame)
{
    if (!node.isFolder)
        SendText(frame, WM_FRAME_OPENADDRESS, node.id);
}

// ---- The menu of a web page ---------------------------------------------------------------------------------------

bool CWVHelpHTMLData::SetMenu(const CString& xml)
{
    // The same menu again keeps the nodes, and false tells the caller that its tree is still
    // right.
    if (xml.CompareNoCase(m_xml) == 0)
        return false;
    m_xml = xml;
    // Codes of the previous menu must not lead to its addresses any more.
    m_addresses.clear();
    XmlDocument document;
    document.LoadText(xml);
    m_roots = ReadEntries(document.SelectNode("/Menu"), 0);
    return true;
}

std::vector<HelpNode> CWVHelpHTMLData::ReadEntries(const XmlNode& parent, int depth)
{
    std::vector<HelpNode> nodes;
    for (auto& entry : parent.GetChildren()) {
        if (!entry.HasAttribute("Text"))
            continue;
        HelpNode node { .text = entry.GetAttribute("Text"), .value = NoCode };
        if (entry.GetName() == "PopupMenu" && depth < DeepestMenu) {
            node.isFolder = true;
            node.children = ReadEntries(entry, depth + 1);
        } else if (entry.GetName() == "MenuItem" && entry.HasAttribute("Url")) {
            node.id = entry.GetAttribute("Code");
            node.value = ReadCode(node.id);
            // If a code occurs twice, the later address counts. Entries without a usable code
            // share the key NoCode, which OnSelChanged refuses.
            m_addresses[node.value] = entry.GetAttribute("Url");
        } else
            continue;
        nodes.push_back(std::move(node));
    }
    return nodes;
}

void CWVHelpHTMLData::OnSelChanged(const HelpNode& node, CWnd& frame)
{
    // Submenus have this value too, so selecting one goes nowhere.
    if (node.value == NoCode)
        return;
    m_code = node.id;
    // The address is copied because the frame may bring in another menu while it handles the
    // message, which clears the map.
    SendText(frame, WM_FRAME_NAVIGATE, CString(m_addresses[node.value]));
}
