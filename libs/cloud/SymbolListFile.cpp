/*
 * Reads symbol lists from XML and writes changed ones back into the same document. Besides the
 * lists, the file holds the position of the default list and the former names, each with the name
 * it leads to now. ReplaceSymbolLists gathers the former names of both files before it removes the
 * old lists, then has FollowNames lead each to a list that still exists, or to nothing.
 */
#include "libs/cloud/SymbolListFile.h"

#include "platform/xml/dom.h"

#include <algorithm>
#include <map>
#include <set>

namespace {

constexpr const char* RootName = "SymbolList";
constexpr const char* ListName = "List";
constexpr const char* FormerName = "Former";

std::vector<CString> SplitCodes(const CString& text)
{
    std::vector<CString> pieces;
    int at = 0;
    // Tokenize sets `at` below zero once nothing is left, so an empty text gives no codes.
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

// The lists that old names lead to by now, over one another or in circles.
FormerNames FollowNames(const FormerNames& names, const std::set<CString>& lists)
{
    FormerNames ends;
    for (auto& [first, now] : names) {
        std::vector<CString> way;
        auto name = first;
        // `ends` also marks the names already met, at first with an empty end. With A now B, B now
        // C, and C a list, both A and B end at C. With A now B and B now A, the second visit to A
        // stops the walk, and both stay empty, as deleted.
        while (!lists.contains(name) && ends.try_emplace(name).second) {
            way.push_back(name);
            auto next = names.find(name);
            // A name without a successor turns empty, and the empty name stops the walk on its
            // second visit.
            name = next == names.end() ? CString() : next->second;
        }
        auto end = lists.contains(name) ? name : ends[name];
        for (auto& passed : way)
            ends[passed] = end;
    }
    return ends;
}

}

std::optional<NamedLists> ReadSymbolListFile(const std::string& bytes)
{
    XmlDocument document;
    if (!document.LoadBytes(bytes) || document.GetRoot().GetName() != RootName)
        return {};
    NamedLists lists;
    // A readable file without lists gives an empty result, which differs from none.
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
    // `Default` is a position, so the name has to be taken before the lists are removed. A
    // negative position becomes huge in the cast and fails the range test.
    CString defaultName = chosen < former.size() ? former[chosen].GetAttribute("Name") : CString();
    auto names = ReadFormerNames(root);
    // merge leaves entries that are already there, so for the same former name mine wins over
    // theirs.
    if (XmlDocument other; other.LoadBytes(theirs))
        names.merge(ReadFormerNames(other.GetRoot()));
    for (auto& node : former) {
        // Each old list counts as deleted at first, unless a rename of it is known; those still
        // present are passed over further down.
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
    std::set<CString> present;
    for (auto& list : lists)
        present.insert(list.name);
    auto ends = FollowNames(names, present);
    for (auto& [name, now] : names) {
        if (present.contains(name)) // a name that is back leads to its own list again
            continue;
        auto node = root.AddChild(FormerName);
        node.SetAttribute("Name", name);
        node.SetAttribute("Now", ends[name]);
    }
    // A renamed list stays the default under its new name. If it was deleted, position 0 takes
    // over.
    if (!present.contains(defaultName))
        defaultName = ends[defaultName];
    auto found = std::ranges::find(lists, defaultName, &NamedList::name);
    root.SetAttribute("Default", found == lists.end() ? 0 : static_cast<int>(found - lists.begin()));
    return document.ToBytes("utf-8");
}
