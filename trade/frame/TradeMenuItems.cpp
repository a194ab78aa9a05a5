/*
 * Reads the XML of a trade service's menus into a tree of items, without checking whether their
 * pages or handlers exist. Pop-ups directly under the root come first, then those of the three
 * named sections; text that can't be read gives no menus.
 */
#include "trade/frame/TradeMenuItems.h"

#include "libs/files/AttrSet.h"
#include "platform/xml/dom.h"

namespace {

// Ends the recursion: an item at depth 8 loses its children.
constexpr int DeepestMenu = 8;

TradeMenuItem ReadItem(const XmlNode& element, int depth = 0)
{
    POINT view {};
    // Must not stay 0, 0, which would mean that the item runs something.
    if (!attr_text::Read(element.GetAttribute("Url"), view))
        view = { -1, -1 };
    TradeMenuItem item { element.GetAttribute("Text"), element.GetAttribute("Param"), view.x, view.y,
        element.GetAttributeInt("Footer", -1), element.GetAttribute("Class"), false, {} };
    for (auto& child : depth < DeepestMenu ? element.GetChildren("MenuItem") : std::vector<XmlNode>())
        item.children.push_back(ReadItem(child, depth + 1));
    return item;
}

// The groups of a section stand in one pop-up, with lines between them.
TradeMenuItem ReadSection(const XmlNode& section)
{
    auto popup = ReadItem(section);
    for (auto& group : section.GetChildren("PopupMenu")) {
        auto items = ReadItem(group).children;
        // The line stands between groups, so the first one with items gets none.
        if (!items.empty() && !popup.children.empty())
            items.front().beginsGroup = true;
        popup.children.insert(popup.children.end(), items.begin(), items.end());
    }
    return popup;
}

}

std::vector<TradeMenuItem> ParseTradeMenu(const CString& xml)
{
    XmlDocument document;
    if (!document.LoadText(xml))
        return {};
    auto root = document.GetRoot();
    auto menus = ReadItem(root).children;
    for (auto* name : { "Trade", "Query", "Book" }) {
        if (auto section = root.GetFirstChild(name))
            menus.push_back(ReadSection(section));
    }
    return menus;
}
