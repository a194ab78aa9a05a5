#include "libs/cloud/SymbolListFile.h"

#include "platform/xml/dom.h"

#include <algorithm>

namespace {

constexpr const char* RootName = "SymbolList";
constexpr const char* ListName = "List";

std::vector<CString> SplitCodes(const CString& text)
{
    std::vector<CString> pieces;
    int at = 0;
    for (CString piece = text.Tokenize(",", at); at >= 0; piece = text.Tokenize(",", at))
        pieces.push_back(piece);
    return pieces;
}

CString JoinCodes(const std::vector<CString>& pieces)
{
    CString text;
    for (auto& piece : pieces)
        text += (text.IsEmpty() ? "" : ",") + piece;
    return text;
}

}

std::optional<NamedLists> ReadSymbolListFile(const std::string& bytes)
{
    XmlDocument document;
    if (!document.LoadBytes(bytes) || document.GetRoot().GetName() != RootName)
        return {};
    NamedLists lists;
    for (auto& node : document.GetRoot().GetChildren(ListName))
        lists.push_back({ node.GetAttribute("Name", node.GetAttribute("ID")), SplitCodes(node.GetAttribute("Value")) });
    return lists;
}

std::string ReplaceSymbolLists(const std::string& bytes, const NamedLists& lists)
{
    XmlDocument document;
    if (!document.LoadBytes(bytes) || document.GetRoot().GetName() != RootName)
        document.CreateRoot(RootName);
    auto root = document.GetRoot();
    auto former = root.GetChildren(ListName);
    auto chosen = static_cast<std::size_t>(root.GetAttributeInt("Default"));
    CString defaultName = chosen < former.size() ? former[chosen].GetAttribute("Name") : CString();
    for (auto& node : former)
        root.RemoveChild(node);
    for (auto& list : lists) {
        auto node = root.AddChild(ListName);
        node.SetAttribute("ID", list.name);
        node.SetAttribute("Name", list.name);
        node.SetAttribute("Value", JoinCodes(list.entries));
    }
    for (auto& node : root.GetChildren("Former")) { // a name that is back leads to its own list again
        if (std::ranges::find(lists, node.GetAttribute("Name"), &NamedList::name) != lists.end())
            root.RemoveChild(node);
    }
    auto found = std::ranges::find(lists, defaultName, &NamedList::name);
    root.SetAttribute("Default", found == lists.end() ? 0 : static_cast<int>(found - lists.begin()));
    return document.ToBytes("utf-8");
}
