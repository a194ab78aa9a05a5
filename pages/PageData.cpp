#include "pages/PageData.h"

#include "libs/qoUtil/AttrSet.h"
#include "pages/Layout.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr int PageVersion = 116;
constexpr int OldestVersion = 100;

// Where a cell stands is written in each of its tabs.
CRect ReadCellRect(const XmlNode& cell)
{
    CRect rect;
    attr_text::Read(cell.SelectNode("Modes/Param/@Rect").GetText(), static_cast<RECT&>(rect));
    return rect;
}

void SetFlag(XmlNode& element, const char* name, int value)
{
    if (value)
        element.SetAttribute(name, value);
}

}

// ---- CPageData ----------------------------------------------------------------------------------------------------

CPageData& CPageData::operator=(const CPageData& other)
{
    if (this == &other)
        return *this;
    XmlDocument copy;
    auto element = copy.CreateRoot("PageData");
    other.Write(element);
    Read(element);
    return *this;
}

void CPageData::ApplyLayout(const CLayout& layout)
{
    m_size = layout.GetSize();
    m_cells.resize(static_cast<std::size_t>(layout.GetPaneCount()));
    for (int i = 0; i < GetCellCount(); ++i) {
        auto& cell = m_cells[static_cast<std::size_t>(i)];
        cell.rect = layout.GetPaneRect(i);
        for (auto& param : cell.content.SelectNodes("//Modes/Param"))
            param.SetAttribute("Rect", attr_text::Write(static_cast<const RECT&>(cell.rect)));
    }
    m_activeCell = 0;
}

void CPageData::GetLayout(CLayout& layout) const
{
    layout.m_size = m_size;
    layout.m_paneCount = GetCellCount();
    for (int i = 0; i < GetCellCount(); ++i)
        layout.SetPaneRect(i, m_cells[static_cast<std::size_t>(i)].rect);
}

bool CPageData::IsEmptyPage() const
{
    return m_cells.empty() || (m_cells.size() == 1 && !m_cells[0].content.SelectNode("//Modes/Param[@Mode!='0']"));
}

bool CPageData::Read(const XmlNode& element)
{
    Name = element.GetAttribute("Name");
    SIZE size {};
    attr_text::Read(element.GetAttribute("Size"), size);
    m_size = size;
    m_activeCell = element.GetAttributeInt("Active");
    ShowCrossLine = element.GetAttributeInt("ShowCrossLine");
    Zoom = element.GetAttributeInt("Zoom");
    auto rule = element.GetFirstChild("PageRule");
    Rule = { rule.GetAttribute("Content"), rule.GetAttribute("WLinkAddrs"), rule.GetAttribute("SplitData") };
    m_cells.clear();
    for (auto& child : element.GetChildren("Cell")) {
        if (GetCellCount() == MaximumCells)
            break;
        auto& cell = m_cells.emplace_back();
        cell.content.LoadText(child.GetXml());
        cell.rect = ReadCellRect(child);
    }
    return m_size.cx > 0 && m_size.cy > 0;
}

void CPageData::Write(XmlNode element) const
{
    if (!Name.IsEmpty())
        element.SetAttribute("Name", Name);
    element.SetAttribute("Size", attr_text::Write(static_cast<const SIZE&>(m_size)));
    element.SetAttribute("Active", m_activeCell);
    SetFlag(element, "ShowCrossLine", ShowCrossLine);
    SetFlag(element, "Zoom", Zoom);
    if (!Rule.IsEmpty()) {
        auto rule = element.AddChild("PageRule");
        for (auto& [name, text] : { std::pair("Content", &Rule.Content), { "WLinkAddrs", &Rule.WLinkAddrs }, { "SplitData", &Rule.SplitData } }) {
            if (!text->IsEmpty())
                rule.SetAttribute(name, *text);
        }
    }
    for (int i = 0; i < GetCellCount(); ++i) {
        auto& cell = m_cells[static_cast<std::size_t>(i)];
        if (auto content = cell.content.GetRoot()) {
            element.AddCopy(content).SetAttribute("Index", i);
            continue;
        }
        auto empty = element.AddChild("Cell");
        empty.SetAttribute("Index", i);
        empty.SetAttribute("ModeNo", 1);
        empty.SetAttribute("Active", 0);
        empty.SetAttribute("RotateTime", 3);
        auto tab = empty.AddChild("Modes");
        tab.SetAttribute("Index", 0);
        auto param = tab.AddChild("Param");
        param.SetAttribute("Rect", attr_text::Write(static_cast<const RECT&>(cell.rect)));
        param.SetAttribute("Mode", 0);
        param.SetAttribute("SyncID", -1);
    }
}

// ---- CMultiPageData -----------------------------------------------------------------------------------------------

CMultiPageData::CMultiPageData()
{
    if (auto* parameters = Services().GetSysParam())
        ShowTab = parameters->SingleBigTab;
}

CMultiPageData::CMultiPageData(const CMultiPageData& other)
    : System(other.System), Lock(other.Lock), ShowTab(other.ShowTab), SyncSymbol(other.SyncSymbol), Rotate(other.Rotate)
    , RotateTime(other.RotateTime), Symbol(other.Symbol), SystemForm(other.SystemForm), m_activeIndex(other.m_activeIndex)
{
    for (auto& page : other.m_pages)
        m_pages.push_back(std::make_unique<CPageData>(*page));
}

CPageData* CMultiPageData::GetPage(int index) const
{
    return index >= 0 && index < GetPageCount() ? m_pages[static_cast<std::size_t>(index)].get() : nullptr;
}

BOOL CMultiPageData::AddPage(int index, CPageData* page)
{
    auto at = index < 0 || index > GetPageCount() ? m_pages.end() : m_pages.begin() + index;
    m_pages.emplace(at, page);
    if (m_pages.size() == 1)
        m_activeIndex = 0;
    return TRUE;
}

BOOL CMultiPageData::RemovePage(int index)
{
    if (!GetPage(index) || GetPageCount() == 1)
        return FALSE;
    m_pages.erase(m_pages.begin() + index);
    m_activeIndex = std::min(m_activeIndex > index ? m_activeIndex - 1 : m_activeIndex, GetPageCount() - 1);
    return TRUE;
}

BOOL CMultiPageData::IsEmpty() const
{
    return std::ranges::all_of(m_pages, [](auto& page) { return page->IsEmptyPage(); });
}

void CMultiPageData::InitPages()
{
    for (auto& page : m_pages)
        page->Init();
}

BOOL CMultiPageData::ReadRoot(IAttrSet* root) const { return root && root->GetNode().GetName() == "Page"; }

BOOL CMultiPageData::Read(IAttrSet* root, BOOL system)
{
    auto element = root->GetNode();
    int version = element.GetAttributeInt("Version");
    if (version < OldestVersion || version > PageVersion)
        return FALSE;
    System = system || element.GetAttributeInt("System");
    Lock = element.GetAttributeInt("Lock");
    ShowTab = element.GetAttributeInt("ShowTab");
    SyncSymbol = element.GetAttributeInt("SyncSymbol");
    Rotate = element.GetAttributeInt("Rotate");
    RotateTime = element.GetAttributeInt("RotateTime", 3);
    m_pages.clear();
    for (auto& child : element.GetChildren("PageData")) {
        auto page = std::make_unique<CPageData>();
        if (!page->Read(child))
            return FALSE;
        m_pages.push_back(std::move(page));
    }
    m_activeIndex = std::clamp(element.GetAttributeInt("Active"), 0, std::max(0, GetPageCount() - 1));
    return !m_pages.empty();
}

BOOL CMultiPageData::Write(IAttrSet* root) const
{
    auto element = root->GetNode();
    element.SetAttribute("Version", PageVersion);
    SetFlag(element, "System", System);
    SetFlag(element, "Lock", Lock);
    SetFlag(element, "ShowTab", ShowTab);
    SetFlag(element, "SyncSymbol", SyncSymbol);
    SetFlag(element, "Rotate", Rotate);
    if (Rotate)
        element.SetAttribute("RotateTime", RotateTime);
    element.SetAttribute("Active", m_activeIndex);
    for (int i = 0; i < GetPageCount(); ++i) {
        auto page = element.AddChild("PageData");
        page.SetAttribute("Index", i);
        m_pages[static_cast<std::size_t>(i)]->Write(page);
    }
    return TRUE;
}
