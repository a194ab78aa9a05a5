/*
 * Merges three texts of one page: the common start, the one stored since, and the user's own.
 * JoinPages first refuses pages whose tabs or cells can't be matched, then walks the elements of
 * all three by index. The result grows in the user's own document: settings changed only in the
 * stored text are copied over, drawings are joined record by record, and missing lists and titles
 * are added. Any step that can't decide makes the whole result empty, so a half-merged page never
 * gets out.
 */
#include "pages/PageChanges.h"

#include "pages/PageFiles.h"
#include "pages/pane/PaneData.h"
#include "shell/PaneKinds.h"

#include <algorithm>
#include <iterator>
#include <optional>

namespace {

constexpr const char* Tools = "ToolDataCommand";

// What the user has just looked at here is what he comes back to.
bool IsView(const XmlNode& settings, std::string_view name)
{
    // In a contract table the symbol is a setting to be merged; in other panes it is only what was
    // last looked at.
    bool isStock = name == "SymbolID" && !GetPaneTraits(settings.GetAttributeInt("Index")).isContractTable;
    return isStock || name == "ActiveSymbolID" || name == "Active";
}

std::vector<CString> GetValues(const XmlDocument& page, const char* path)
{
    std::vector<CString> values;
    for (auto& node : page.SelectNodes(path))
        values.push_back(node.GetName() + "=" + node.GetText());
    return values;
}

// Tabs of one kind may have changed places, and nobody knows then which of them was meant.
bool AreTabsInPlace(const XmlDocument& before, const XmlDocument& now)
{
    // Compares elements as well as names and modes, so a tab or pane that was added or removed
    // also counts as a difference.
    constexpr auto Tabs
        = "/Page/PageData | /Page/PageData/@Name | /Page/PageData/* | //Modes/Param/@Mode | //Modes/Mode";
    auto areMoved = [&](auto* path) {
        auto old = GetValues(before, path), values = GetValues(now, path);
        // "A, B" turned into "B, A" is a move and stops the merge; "A, B" turned into "A, C" is an
        // ordinary change and passes.
        return old != values && std::ranges::is_permutation(old, values);
    };
    return GetValues(before, Tabs) == GetValues(now, Tabs) && !areMoved("//Modes/Mode/@SymbolID")
        && !areMoved("//Modes/Mode/@ListID") && !areMoved("//Modes/Mode/@Freq");
}

enum class Newer { Own, Stored, Both };

Newer FindNewer(const auto& stored, const auto& before, const auto& own)
{
    // With 3 before, stored 5 and own 3 give Stored, while stored 5 and own 4 give Both. Equal
    // values count as Own, as there is nothing to take.
    return stored == own || stored == before ? Newer::Own : own == before ? Newer::Stored : Newer::Both;
}

// The areas of a chart, which belong together.
CString DescribeAreas(const XmlNode& settings)
{
    CString text;
    // Any element but a Mode gives an empty text in all three pages, which FindNewer takes for no
    // change.
    for (auto& area : settings.GetName() == "Mode" ? settings.GetChildren() : std::vector<XmlNode>())
        text += area.GetXml();
    return text;
}

// Takes what has changed in `stored` alone. Of a value that both have changed, the last one stays; the areas of a chart
// are more work, and worth a question: false.
bool JoinSettings(const XmlNode& stored, const XmlNode& before, XmlNode now)
{
    std::set<CString> names;
    // The names come from both pages, so an attribute that was removed from the stored one is
    // still visited through `now`.
    for (auto& element : { stored, now }) {
        for (auto& [name, value] : element.GetAttributes())
            names.insert(name);
    }
    for (auto& name : names) {
        auto newer = FindNewer(stored.GetAttribute(name), before.GetAttribute(name), now.GetAttribute(name));
        // Both falls under this test too, which is how the user's own value stays. Drawings are
        // left to JoinDrawings.
        if (newer != Newer::Stored || name == Tools || IsView(now, name))
            continue;
        if (stored.HasAttribute(name))
            now.SetAttribute(name, stored.GetAttribute(name));
        else
            now.RemoveAttribute(name);
    }
    auto newer = FindNewer(DescribeAreas(stored), DescribeAreas(before), DescribeAreas(now));
    // Areas are replaced as a whole, never one by one. `now` is a handle, so the change reaches
    // the user's document although the node is passed by value.
    if (newer == Newer::Stored) {
        now.RemoveChildren();
        for (auto& area : stored.GetChildren())
            now.AddCopy(area);
    }
    return newer != Newer::Both;
}

// Those of the user that the page carries to another machine.
void AddListsAndTitles(const XmlDocument& stored, const XmlDocument& now)
{
    // A ListID counts up to its "|", followed by the ID: "7|x" without an ID is "7". Where both
    // pages have the same key, the user's own entry stays.
    auto getId = [](auto& each) { return each.GetAttribute("ListID").SpanExcluding("|") + each.GetAttribute("ID"); };
    auto own = now.SelectNodes("/Page/List | /Page/Title");
    for (auto& each : stored.SelectNodes("/Page/List | /Page/Title")) {
        if (!std::ranges::count(own, getId(each), getId))
            now.GetRoot().AddCopy(each);
    }
}

std::set<std::pair<CString, CString>> SplitTools(const CString& text)
{
    // "[A]1[B]2" gives the pairs (A, "A]1") and (B, "B]2"). A text without a bracket gives none.
    std::set<std::pair<CString, CString>> entries;
    for (int start = text.Find('['); start >= 0;) {
        int next = text.Find('[', start + 1);
        auto entry = next < 0 ? text.Mid(start + 1) : text.Mid(start + 1, next - start - 1);
        entries.emplace(entry.SpanExcluding("]"), entry);
        start = next;
    }
    return entries;
}

std::set<CString> FindChangedSymbols(const CString& before, const CString& now)
{
    auto old = SplitTools(before), own = SplitTools(now);
    std::vector<std::pair<CString, CString>> changed;
    // An altered entry differs on both sides and turns up twice; the set of symbols below folds it
    // into one. The sorted sets are what this algorithm requires.
    std::set_symmetric_difference(old.begin(), old.end(), own.begin(), own.end(), std::back_inserter(changed));
    std::set<CString> symbols;
    for (auto& [symbol, entry] : changed)
        symbols.insert(symbol);
    return symbols;
}

// What was drawn in either stays, and what was removed in either goes. Nothing when there is no room for all.
std::optional<CString> JoinTools(const CString& stored, const CString& before, const CString& now)
{
    CPaneData joined, old, own;
    joined.SetToolDataCommand(stored);
    old.SetToolDataCommand(before);
    own.SetToolDataCommand(now);
    auto has = [](CPaneData& tab, const CString& record) { return std::ranges::count(tab.GetToolList(), record) > 0; };
    // Only symbols that the user has changed need work. The others keep their stored drawings,
    // because `joined` started from the stored text.
    for (auto& symbol : FindChangedSymbols(before, now)) {
        for (auto* tab : { &joined, &old, &own })
            tab->LoadToolData(symbol);
        auto& tools = joined.GetToolList();
        // With a, b stored, a before and c own, a is erased here, b stays, and c is added below. A
        // record that only the stored page has removed is known to `old`, so it isn't added again.
        std::erase_if(tools, [&](auto& record) { return has(old, record) && !has(own, record); });
        std::ranges::copy_if(own.GetToolList(), std::back_inserter(tools),
            [&](auto& record) { return !has(old, record) && !has(joined, record); });
        if (joined.GetToolCount() > CPaneData::MostTools)
            return {};
        // Must come before the next round, which loads another symbol into the same record.
        joined.SaveToolData();
    }
    return joined.GetToolDataCommand();
}

bool JoinDrawings(const XmlNode& stored, const XmlNode& before, XmlNode now)
{
    auto tools = JoinTools(stored.GetAttribute(Tools), before.GetAttribute(Tools), now.GetAttribute(Tools));
    // No value at all means that the drawings didn't fit: the attribute stays untouched and the
    // caller gives up.
    if (tools && tools->IsEmpty())
        now.RemoveAttribute(Tools);
    else if (tools)
        now.SetAttribute(Tools, *tools);
    return tools.has_value();
}

}

std::string JoinPages(const std::string& stored, const std::string& before, const std::string& now)
{
    XmlDocument page, old, own;
    if (!page.LoadBytes(stored) || !old.LoadBytes(before) || !own.LoadBytes(now))
        return {};
    auto getRects = [](auto& each) { return GetValues(each, "//Modes/Param/@Rect"); };
    // Cells that only one page has rearranged are no obstacle: Rect is an attribute of Param, so
    // JoinSettings takes it like any other.
    if (!AreTabsInPlace(old, page) || !AreTabsInPlace(old, own)
        || FindNewer(getRects(page), getRects(old), getRects(own)) == Newer::Both)
        return {};
    auto getParts
        = [](auto& each) { return each.SelectNodes("/Page | /Page/PageData | /Page/PageData/* | //Modes/*"); };
    auto parts = getParts(page), oldParts = getParts(old), ownParts = getParts(own);
    // The loop pairs elements by index, which means something only when all three lists are
    // equally long.
    if (parts.size() != ownParts.size() || oldParts.size() != ownParts.size())
        return {};
    for (std::size_t i = 0; i < ownParts.size(); ++i) {
        if (!JoinSettings(parts[i], oldParts[i], ownParts[i]) || !JoinDrawings(parts[i], oldParts[i], ownParts[i]))
            return {};
    }
    AddListsAndTitles(page, own);
    return ToFileText(own);
}
