#include "libs/cloud/SymbolListFile.h"

#include "platform/xml/dom.h"

#include <algorithm>
#include <map>

namespace {

constexpr const char* RootName = "SymbolList";
constexpr const char* ListName = "List";
constexpr const char* FormerName = "Former";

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

using FormerNames = std::map<CString, CString>; // and what such a list is called now; empty: deleted

FormerNames ReadFormerNames(const XmlNode& root)
{
    FormerNames names;
    for (auto& node : root.GetChildren(FormerName))
        names[node.GetAttribute("Name")] = node.GetAttribute("Now");
    return names;
}

bool HasList(const NamedLists& lists, const CString& name)
{
    return std::ranges::find(lists, name, &NamedList::name) != lists.end();
}

// The list that an old name leads to by now; empty: none.
CString FollowName(const FormerNames& names, const NamedLists& lists, CString name)
{
    for (std::size_t steps = 0; steps <= names.size() && !HasList(lists, name); ++steps) {
        auto next = names.find(name);
        if (next == names.end())
            return {};
        name = next->second;
    }
    return HasList(lists, name) ? name : CString();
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

std::string ReplaceSymbolLists(const std::string& bytes, const NamedLists& lists, const std::string& theirs)
{
    XmlDocument document;
    if (!document.LoadBytes(bytes) || document.GetRoot().GetName() != RootName)
        document.CreateRoot(RootName);
    auto root = document.GetRoot();
    auto former = root.GetChildren(ListName);
    auto chosen = static_cast<std::size_t>(root.GetAttributeInt("Default"));
    CString defaultName = chosen < former.size() ? former[chosen].GetAttribute("Name") : CString();
    auto names = ReadFormerNames(root);
    if (XmlDocument other; other.LoadBytes(theirs))
        names.merge(ReadFormerNames(other.GetRoot()));
    for (auto& node : former) {
        names.try_emplace(node.GetAttribute("Name", node.GetAttribute("ID")));
        root.RemoveChild(node);
    }
    for (auto& list : lists) {
        auto node = root.AddChild(ListName);
        node.SetAttribute("ID", list.name);
        node.SetAttribute("Name", list.name);
        node.SetAttribute("Value", JoinCodes(list.entries));
    }
    // Pages still name the lists that are gone, and would bring them back.
    for (auto& node : root.GetChildren(FormerName))
        root.RemoveChild(node);
    for (auto& [name, present] : names) {
        if (HasList(lists, name)) // a name that is back leads to its own list again
            continue;
        auto node = root.AddChild(FormerName);
        node.SetAttribute("Name", name);
        node.SetAttribute("Now", FollowName(names, lists, present));
    }
    auto found = std::ranges::find(lists, defaultName, &NamedList::name);
    root.SetAttribute("Default", found == lists.end() ? 0 : static_cast<int>(found - lists.begin()));
    return document.ToBytes("utf-8");
}
