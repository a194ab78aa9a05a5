#include "pages/PageChanges.h"

#include "pages/PageFiles.h"
#include "pages/pane/PaneData.h"

#include <algorithm>

namespace {

constexpr const char* Tools = "ToolDataCommand";

std::set<CString> GetSymbolsOfTools(const CString& text)
{
    std::set<CString> symbols;
    for (int start = text.Find('['); start >= 0; start = text.Find('[', start + 1))
        symbols.insert(text.Mid(start + 1).SpanExcluding("]"));
    return symbols;
}

// What was drawn in either stays, and what was removed in either goes.
CString JoinTools(const CString& stored, const CString& before, const CString& now)
{
    CPaneData joined, old, own;
    joined.SetToolDataCommand(stored);
    old.SetToolDataCommand(before);
    own.SetToolDataCommand(now);
    auto has = [](CPaneData& tab, const CString& record) { return std::ranges::count(tab.GetToolList(), record) > 0; };
    for (auto& symbol : GetSymbolsOfTools(before + now)) {
        for (auto* tab : { &joined, &old, &own })
            tab->LoadToolData(symbol);
        std::erase_if(joined.GetToolList(), [&](auto& record) { return has(old, record) && !has(own, record); });
        joined.SaveToolData();
        for (auto& record : own.GetToolList()) {
            if (!has(old, record))
                joined.AddTool(record);
        }
    }
    return joined.GetToolDataCommand();
}

XmlNode FindSame(const XmlNode& parent, const XmlNode& child)
{
    auto children = parent.GetChildren(child.GetName());
    auto found = std::ranges::find(
        children, child.GetAttribute("Index"), [](auto& each) { return each.GetAttribute("Index"); });
    return found == children.end() ? XmlNode() : *found;
}

void TakeChanges(XmlNode stored, const XmlNode& before, const XmlNode& now)
{
    auto tools = stored.GetAttribute(Tools);
    for (auto& [name, value] : before.GetAttributes()) {
        if (!now.HasAttribute(name))
            stored.RemoveAttribute(name);
    }
    for (auto& [name, value] : now.GetAttributes()) {
        if (!before.HasAttribute(name) || before.GetAttribute(name) != value)
            stored.SetAttribute(name, value);
    }
    if (before.HasAttribute(Tools) || now.HasAttribute(Tools))
        stored.SetAttribute(Tools, JoinTools(tools, before.GetAttribute(Tools), now.GetAttribute(Tools)));

    for (auto& child : before.GetChildren()) {
        if (auto gone = FindSame(now, child) ? XmlNode() : FindSame(stored, child))
            stored.RemoveChild(gone);
    }
    for (auto& child : now.GetChildren()) {
        if (auto same = FindSame(stored, child))
            TakeChanges(same, FindSame(before, child), child);
        else if (FindSame(before, child).GetXml() != child.GetXml())
            stored.AddCopy(child);
    }
}

std::vector<CString> DescribeCells(const XmlDocument& page)
{
    std::vector<CString> cells;
    for (auto& value : page.SelectNodes("//Param/@Rect | //Param/@Mode"))
        cells.push_back(value.GetText());
    return cells;
}

}

std::string JoinPageChanges(const std::string& stored, const std::string& before, const std::string& now)
{
    XmlDocument page, old, own;
    if (!page.LoadBytes(stored) || !old.LoadBytes(before) || !own.LoadBytes(now))
        return {};
    if (auto cells = DescribeCells(old); DescribeCells(page) != cells || DescribeCells(own) != cells)
        return {};
    TakeChanges(page.GetRoot(), old.GetRoot(), own.GetRoot());
    return ToFileText(page);
}
