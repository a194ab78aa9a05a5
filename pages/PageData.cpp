/*
 * Holds the cells of one page, their rectangles and the active index, and turns them into XML and
 * back. Reading keeps what it can, counts the rest in the omissions, and then repairs the layout
 * and the active index. The page owns its cells: the pointers from GetCell, AddCell and GetTabs
 * are only borrowed and end with the cell or tab. Whatever inserts or deletes cells must keep the
 * active index on the right one.
 */
#include "pages/PageData.h"

#include "libs/files/AttrSet.h"
#include "pages/Layout.h"
#include "pages/pane/MultiPaneDataSet.h"
#include "platform/text/mbcs.h"

namespace {

constexpr int LongestName = 64;

// Even a cell that can't be read may still say where it stands.
CRect FindCellRect(const XmlNode& cell)
{
    CRect rect;
    attr_text::Read(cell.SelectNode("Modes/Param/@Rect").GetText(), static_cast<RECT&>(rect));
    return rect;
}

std::unique_ptr<CMultiPaneDataSet> ReadCell(
    const XmlNode& element, int version, bool isDelivered, int tabLimit, PageOmissions& omissions)
{
    auto cell = std::make_unique<CMultiPaneDataSet>();
    int lostTabs = 0;
    // An unreadable cell is replaced by an empty one in the same place, so its neighbours still
    // fit together.
    if (!cell->Load(CXmlAttrSet::Create(element, FALSE).get(), version, isDelivered, &lostTabs)) {
        ++omissions.cells;
        return std::make_unique<CMultiPaneDataSet>(FindCellRect(element));
    }
    // Tabs are cut from the end: five with a limit of three lose two, which join those that Load
    // has already lost.
    for (; cell->GetTabCount() > tabLimit; ++lostTabs)
        cell->Tabs.pop_back();
    // The active tab may have been among those cut, so the index falls back to the last one left.
    cell->Active = std::min(cell->Active, cell->GetTabCount() - 1);
    omissions.tabs += lostTabs;
    omissions.unknownPanes += static_cast<int>(std::ranges::count_if(cell->Tabs, &CPaneData::IsKindMissing));
    return cell;
}

void SetText(XmlNode element, const char* name, const CString& text)
{
    if (!text.IsEmpty())
        element.SetAttribute(name, text);
}

}

CPageData::CPageData() = default;
CPageData::CPageData(const CLayout& layout)
{
    ApplyLayout(layout);
}
CPageData& CPageData::operator=(CPageData&& other) noexcept = default;
CPageData::~CPageData() = default;

// The cells sit in unique_ptr and must be cloned one by one, which is why the members are listed
// by hand. A new field has to be added here too, or copies lose it.
CPageData::CPageData(const CPageData& other)
    : Name(other.Name)
    , ShowCrossLine(other.ShowCrossLine)
    , Zoom(other.Zoom)
    , Rule(other.Rule)
    , m_size(other.m_size)
    , m_activeCell(other.m_activeCell)
{
    for (auto& cell : other.m_cells)
        m_cells.push_back(std::make_unique<CMultiPaneDataSet>(*cell));
}

void CPageData::Init()
{
    for (auto& cell : m_cells) {
        if (auto* tab = cell->GetActiveTab())
            tab->ClearInitAll();
    }
}

// ---- Cells --------------------------------------------------------------------------------------------------------

void CPageData::ApplyLayout(const CLayout& layout)
{
    m_size = layout.GetSize();
    // Surplus cells go from the end, with their content. Those that remain keep theirs and only
    // take new rectangles; further panes get empty cells.
    while (GetCellCount() > layout.GetPaneCount())
        DeleteCell(GetCellCount() - 1);
    for (int i = 0; i < layout.GetPaneCount(); ++i) {
        if (auto* cell = GetCell(i))
            cell->SetRect(layout.GetPaneRect(i));
        else
            AddCell(layout.GetPaneRect(i));
    }
}

void CPageData::GetLayout(CLayout& layout) const
{
    layout.m_size = m_size;
    layout.m_paneCount = GetCellCount();
    for (int i = 0; i < GetCellCount(); ++i)
        layout.SetPaneRect(i, GetCell(i)->GetRect());
}

CMultiPaneDataSet* CPageData::GetCell(int cell) const
{
    return cell >= 0 && cell < GetCellCount() ? m_cells[cell].get() : nullptr;
}

CMultiPaneDataSet* CPageData::AddCell(const CRect& rect)
{
    // Gives null when the page is full.
    return GetCellCount() < MaximumCells ? m_cells.emplace_back(std::make_unique<CMultiPaneDataSet>(rect)).get()
                                         : nullptr;
}

void CPageData::InsertCell(int cell, std::unique_ptr<CMultiPaneDataSet> record)
{
    // A position out of range is moved to the nearest end, so -1 inserts first and a large number
    // appends.
    cell = std::clamp(cell, 0, GetCellCount());
    // Keeps the same cell active: with cell 2 active, an insertion at 1 makes it 3. In an empty
    // page the index stays 0, which is the new cell.
    if (m_activeCell >= cell && !m_cells.empty())
        ++m_activeCell;
    m_cells.insert(m_cells.begin() + cell, std::move(record));
}

std::unique_ptr<CMultiPaneDataSet> CPageData::DeleteCell(int cell)
{
    if (!GetCell(cell))
        return nullptr;
    // The record is moved out before its slot is erased, so the caller receives the cell alive and
    // owns it.
    auto record = std::move(m_cells[cell]);
    m_cells.erase(m_cells.begin() + cell);
    // With cell 2 active, deleting 1 or 2 makes the index 1: the same cell in the first case, the
    // one before it in the second. Index 0 stays, and then means the cell that moves up.
    if (m_activeCell >= cell && m_activeCell > 0)
        --m_activeCell;
    return record;
}

CPaneData* CPageData::GetActiveCellRecord(int cell) const
{
    return GetCell(cell) ? GetCell(cell)->GetActiveTab() : nullptr;
}

std::vector<CPaneData*> CPageData::GetTabs() const
{
    std::vector<CPaneData*> tabs;
    for (auto& cell : m_cells) {
        for (auto& tab : cell->Tabs)
            tabs.push_back(tab.get());
    }
    return tabs;
}

bool CPageData::IsEmptyPage() const
{
    return m_cells.empty() || (m_cells.size() == 1 && m_cells[0]->IsEmpty());
}

bool IsComRule(const CPageData* page)
{
    // Matches the word anywhere in the content; a null page has no rule.
    return page && page->Rule.Content.Find("Com") >= 0;
}
bool IsWarrantRule(const CPageData* page)
{
    return page && page->Rule.Content.Find("Warrant") >= 0;
}
bool IsPreferredRule(const CPageData* page)
{
    return page && page->Rule.Content.Find("Preferred") >= 0;
}

// ---- The stored form ----------------------------------------------------------------------------------------------

void CPageData::Read(IAttrSet* set, int version, bool isDelivered, int paneLimit, PageOmissions& omissions)
{
    auto element = set->GetNode();
    auto rule = element.GetFirstChild("PageRule");
    Name = MbLeft(element.GetAttribute("Name"), LongestName);
    ShowCrossLine = element.GetAttributeInt("ShowCrossLine") != 0;
    Zoom = element.GetAttributeInt("Zoom") != 0;
    Rule = { rule.GetAttribute("Content"), rule.GetAttribute("WLinkAddrs"), rule.GetAttribute("SplitData") };
    m_size = {};
    attr_text::Read(element.GetAttribute("Size"), static_cast<SIZE&>(m_size));

    m_cells.clear();
    for (auto& cell : element.GetChildren("Cell")) {
        // The limit is one budget of tabs for the whole page. With 5, a first cell of three tabs
        // leaves 2; a second of four is cut to two, and every cell after it is only counted.
        if (GetCellCount() == MaximumCells || paneLimit <= 0) {
            ++omissions.cells;
            continue;
        }
        m_cells.push_back(ReadCell(cell, version, isDelivered, paneLimit, omissions));
        paneLimit -= m_cells.back()->GetTabCount();
    }

    CLayout layout;
    GetLayout(layout);
    // Rectangles that don't tile the page are given up together for a default grid. Its minimum of
    // one pane gives a page without cells an empty one, and such a page isn't counted as a lost
    // layout.
    if (!layout.IsTiled()) {
        omissions.layouts += !m_cells.empty();
        layout.SetGrid({ CLayout::DefaultSide, CLayout::DefaultSide }, std::max(1, GetCellCount()));
    }
    ApplyLayout(layout);
    // Has to wait for ApplyLayout, which may have added the cell that the index points to.
    m_activeCell = std::clamp(element.GetAttributeInt("Active"), 0, GetCellCount() - 1);
}

bool CPageData::Write(IAttrSet* set, int version) const
{
    auto element = set->GetNode();
    SetText(element, "Name", Name);
    element.SetAttribute("Size", attr_text::Write(static_cast<const SIZE&>(m_size)));
    element.SetAttribute("Active", m_activeCell);
    // Flags are written only when set, as are the name and the rule when they have content.
    if (ShowCrossLine)
        element.SetAttribute("ShowCrossLine", 1);
    if (Zoom)
        element.SetAttribute("Zoom", 1);
    if (!Rule.IsEmpty()) {
        auto rule = element.AddChild("PageRule");
        SetText(rule, "Content", Rule.Content);
        SetText(rule, "WLinkAddrs", Rule.WLinkAddrs);
        SetText(rule, "SplitData", Rule.SplitData);
    }
    for (int i = 0; i < GetCellCount(); ++i) {
        // Read goes by the order of the elements, not by Index, so the cells must be written in
        // theirs. A failure stops at once and leaves the element incomplete.
        if (!GetCell(i)->Save(set->GetChildSet("Cell", "Index", attr_text::Write(i)).get(), version))
            return false;
    }
    return true;
}
