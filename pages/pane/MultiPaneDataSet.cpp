/*
 * Copies, loads and saves one cell: its tab records, its flags and its rotation time. The flags go
 * through one table of attribute names and member pointers, so a flag added there is copied, read
 * and written without further code. Load rebuilds the tab list from numbered "Modes" elements, and
 * Save numbers the tabs from 0 again.
 */
#include "pages/pane/MultiPaneDataSet.h"

#include "libs/files/AttrSet.h"

namespace {

constexpr int LongestRotateTime = 3600;

constexpr std::pair<const char*, bool CMultiPaneDataSet::*> Flags[] = {
    { "MultiSync", &CMultiPaneDataSet::MultiSync },
    { "AssignTab", &CMultiPaneDataSet::AssignTab },
    { "ShowTab", &CMultiPaneDataSet::ShowTab },
    { "Rotate", &CMultiPaneDataSet::Rotate },
    { "ShowModeTB", &CMultiPaneDataSet::ShowModeTB },
};

AttrSetPtr GetTabElement(IAttrSet* cell, int index)
{
    return cell->GetChildSet("Modes", "Index", attr_text::Write(index));
}

}

CMultiPaneDataSet::CMultiPaneDataSet(const CRect& rect)
{
    Tabs.push_back(std::make_unique<CPaneData>());
    SetRect(rect);
}

CMultiPaneDataSet::CMultiPaneDataSet(const CMultiPaneDataSet& other)
    : Active(other.Active)
    , RotateTime(other.RotateTime)
    , PRIndex(other.PRIndex)
    , SyncSymbol(other.SyncSymbol)
    , LastChange(other.LastChange)
{
    // The copy constructor of CPaneData brings the text of the drawing tools along, which Assign
    // leaves out.
    for (auto& tab : other.Tabs)
        Tabs.push_back(std::make_unique<CPaneData>(*tab));
    for (auto& [name, flag] : Flags)
        this->*flag = other.*flag;
}

void CMultiPaneDataSet::Assign(const CMultiPaneDataSet& source)
{
    if (this == &source || source.Tabs.empty())
        return;
    TabRecords copies;
    for (auto& tab : source.Tabs)
        copies.emplace_back(std::make_unique<CPaneData>())->Assign(*tab);
    // The old tabs are destroyed here, after the copies are complete. The copies keep their order
    // and number, so the source's Active fits them.
    Tabs = std::move(copies);
    Active = source.Active;
    RotateTime = source.RotateTime;
    for (auto& [name, flag] : Flags)
        this->*flag = source.*flag;
}

CPaneData* CMultiPaneDataSet::GetTab(int index) const
{
    return index >= 0 && index < GetTabCount() ? Tabs[index].get() : nullptr;
}

bool CMultiPaneDataSet::IsEmpty() const
{
    return std::ranges::all_of(Tabs, &CPaneData::IsEmpty);
}

CRect CMultiPaneDataSet::GetRect() const
{
    return Tabs.empty() ? CRect() : Tabs.front()->Rect;
}

void CMultiPaneDataSet::SetRect(const CRect& rect)
{
    for (auto& tab : Tabs)
        tab->Rect = rect;
}

void CMultiPaneDataSet::SetSyncID(int group)
{
    for (auto& tab : Tabs)
        tab->SyncID = group;
}

bool CMultiPaneDataSet::Load(IAttrSet* cell, int version, bool isSystem, int* lostTabs)
{
    auto element = cell ? cell->GetNode() : XmlNode();
    int count = 0, shown = 0;
    // Both attributes must be readable; when one isn't, the cell is left as it was.
    if (!attr_text::Read(element.GetAttribute("ModeNo"), count)
        || !attr_text::Read(element.GetAttribute("Active"), shown))
        return false;

    Tabs.clear();
    Active = 0;
    for (int index = 0; index < std::min(count, MaximumTabs); ++index) {
        auto tab = std::make_unique<CPaneData>();
        if (!tab->LoadCurrentMode(GetTabElement(cell, index).get(), version))
            continue;
        if (isSystem)
            tab->ApplyUserOptionsAll();
        // Active counts the kept tabs only. With tabs 0 to 3 stored, 1 unreadable and 2 shown, tab
        // 2 is the second one kept and Active becomes 1. If the shown tab itself is lost, the
        // nearest kept one before it is taken, else the first.
        if (index <= shown)
            Active = GetTabCount();
        Tabs.push_back(std::move(tab));
    }
    if (lostTabs) {
        // Tabs beyond the limit count as lost, too: 20 stored and announced tabs, of which the
        // first 16 are read, give max(20, 16) - 16 = 4.
        auto stored = static_cast<int>(element.GetChildren("Modes").size());
        *lostTabs += std::max(stored, std::min(count, MaximumTabs)) - GetTabCount();
    }

    for (auto& [name, flag] : Flags)
        this->*flag = element.GetAttributeInt(name) != 0;
    ShowTab = ShowTab || GetTabCount() > 1;
    RotateTime = element.GetAttributeInt("RotateTime", DefaultRotateTime);
    if (RotateTime < 1 || RotateTime > LongestRotateTime)
        RotateTime = DefaultRotateTime;
    PRIndex = element.GetAttributeInt("PRIndex", -1);
    return !Tabs.empty();
}

bool CMultiPaneDataSet::Save(IAttrSet* cell, int version) const
{
    if (!cell)
        return false;
    auto element = cell->GetNode();
    element.SetAttribute("ModeNo", GetTabCount());
    element.SetAttribute("Active", Active);
    element.SetAttribute("RotateTime", RotateTime);
    if (PRIndex != -1)
        element.SetAttribute("PRIndex", PRIndex);
    for (auto& [name, flag] : Flags) {
        // With several tabs the strip is stored as shown even if the member is false, which
        // matches what Load makes of it.
        if (this->*flag || (flag == &CMultiPaneDataSet::ShowTab && GetTabCount() > 1))
            element.SetAttribute(name, 1);
    }
    for (int index = 0; index < GetTabCount(); ++index) {
        if (!GetTab(index)->SaveCurrentMode(GetTabElement(cell, index).get(), version))
            return false;
    }
    return true;
}
