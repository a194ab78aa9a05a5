#include "pages/PageChanges.h"

#include "pages/PageFiles.h"
#include "pages/pane/PaneData.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <span>

namespace {

constexpr const char* Tools = "ToolDataCommand";

// Each workspace looks at a stock, a cell and a zoom of its own, which is worth no question: the last one stays.
constexpr const char* ViewValues[] = { "Active", "Zoom", "SymbolID", "ActiveSymbolID", "StatusIdx" };
// Addresses bring the stock with the list that it was chosen from.
constexpr const char* AddressedValues[] = { "ListID", "WatchListID" };

std::vector<XmlNode> FindTabs(const XmlDocument& page)
{
    return page.SelectNodes("/Page/PageData/Cell/Modes/Param");
}

CString DescribeTabs(const XmlDocument& page)
{
    CString text;
    for (auto& tab : FindTabs(page)) {
        for (auto& [name, value] : tab.GetAttributes())
            text += name == Tools ? CString() : name + "=" + value + "\n";
    }
    return text;
}

void RemoveValues(const XmlDocument& page, std::span<const char* const> names)
{
    for (auto* name : names) {
        for (auto& element : page.SelectNodes(FormatText("//*[@%s]", name).c_str()))
            element.RemoveAttribute(name);
    }
}

bool AreTabsDistinct(const XmlDocument& page)
{
    std::set<CString> known;
    return std::ranges::all_of(page.SelectNodes("/Page/PageData/Cell/Modes/Mode"),
        [&](auto& settings) { return known.insert(settings.GetXml()).second; });
}

CString DescribeWithoutTools(const std::string& content)
{
    XmlDocument page;
    page.LoadBytes(content);
    RemoveValues(page, { &Tools, 1 });
    auto whole = page.GetXml();
    RemoveValues(page, ViewValues);
    if (page.GetRoot().GetAttributeInt("System"))
        RemoveValues(page, AddressedValues);
    // Charts that only their stocks tell apart may have changed places.
    return AreTabsDistinct(page) ? page.GetXml() : whole;
}

std::set<std::pair<CString, CString>> SplitTools(const CString& text)
{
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
    for (auto& symbol : FindChangedSymbols(before, now)) {
        for (auto* tab : { &joined, &old, &own })
            tab->LoadToolData(symbol);
        auto& tools = joined.GetToolList();
        std::erase_if(tools, [&](auto& record) { return has(old, record) && !has(own, record); });
        std::ranges::copy_if(own.GetToolList(), std::back_inserter(tools),
            [&](auto& record) { return !has(old, record) && !has(joined, record); });
        if (joined.GetToolCount() > CPaneData::MostTools)
            return {};
        joined.SaveToolData();
    }
    return joined.GetToolDataCommand();
}

}

std::string JoinDrawings(const std::string& stored, const std::string& before, const std::string& now)
{
    XmlDocument page, old, own;
    if (!page.LoadBytes(stored) || !old.LoadBytes(before) || !own.LoadBytes(now))
        return {};
    // Panes complete their settings when they are first shown, so that of the page as it was read only the tabs count.
    if (DescribeWithoutTools(stored) != DescribeWithoutTools(now) || DescribeTabs(old) != DescribeTabs(own))
        return {};
    auto tabs = FindTabs(page), oldTabs = FindTabs(old), ownTabs = FindTabs(own);
    for (std::size_t i = 0; i < ownTabs.size(); ++i) {
        auto tools
            = JoinTools(tabs[i].GetAttribute(Tools), oldTabs[i].GetAttribute(Tools), ownTabs[i].GetAttribute(Tools));
        if (!tools)
            return {};
        if (tools->IsEmpty())
            ownTabs[i].RemoveAttribute(Tools);
        else
            ownTabs[i].SetAttribute(Tools, *tools);
    }
    return ToFileText(own);
}
