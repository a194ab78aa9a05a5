/*
 * Holds the pages of a document with their common marks, and turns them into the stored tree and
 * back. Read first offers the lists and column sets that came along to the user and adjusts the
 * ids in the tree, then reads the pages up to the pane limit and counts what it leaves out in
 * Omissions. Write goes the other way, and its form depends on System and SystemForm. Changes to
 * the order of pages keep m_activeIndex on the same page where that page remains.
 */
#include "libs/files/AttrSet.h"
#include "libs/files/ImportJudge.h"
#include "libs/symbols/Title.h"
#include "pages/PageData.h"
#include "pages/pane/PaneData.h"
#include "pages/settings/ListHelpers.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/PageDialogs.h"
#include "util/Services.h"
#include "util/SysParam.h"

#include <map>
#include <ranges>

namespace {

constexpr int OldestVersion = 100;
constexpr UINT TooManyPanesText = 35092;
constexpr UINT NumberedPageText = 35110;

// On the user's own copy of a delivered page, whose lists, columns and fonts are his choice already.
constexpr const char* OwnCopyMark = "OwnCopy";

// Copying, reading and writing all run through this table, so a flag added here is covered by all
// three. SystemForm isn't in it: it is copied by hand and never stored, as it only decides the
// form of writing.
constexpr std::pair<const char*, int CMultiPageData::*> PageFlags[] = {
    { "System", &CMultiPageData::System },
    { "Lock", &CMultiPageData::Lock },
    { "ShowTab", &CMultiPageData::ShowTab },
    { "SyncSymbol", &CMultiPageData::SyncSymbol },
    { "Rotate", &CMultiPageData::Rotate },
};

// Lists and column sets that came with a page are kept, unless the user has some of that name or has deleted them.
void OfferLists(const XmlNode& root)
{
    std::vector<CListID> lists;
    for (auto& element : root.GetChildren("List") | std::views::take(CMultiPageData::MaximumPanes)) {
        auto text = element.GetAttribute("ListID");
        int bar = text.Find('|');
        CListID list;
        // The text is an id, a bar and then the list. Entries without a bar, too long ones and
        // lists of another type than the user's are skipped.
        if (bar < 0 || text.Std().size() > LongestImportedText || !list.FromString(text.Left(bar))
            || list.GetType() != ListUser)
            continue;
        list.SetNameAndList(list.GetID(), text.Mid(bar + 1));
        lists.push_back(list);
    }
    SaveUserSymbolLists(lists);
}

// The id under which the user has that column set, as he has changed it since. Every user counts from the same one, so
// that the page's own id may mean another set here; but he has no two of one name.
CString ProvideTitle(CQOTitleMgr& manager, const CQOTitle& title)
{
    auto titles = manager.GetTitleList();
    auto sameId = std::ranges::find(titles, title.GetID(), &CQOTitle::GetID);
    bool isIdTaken = sameId != titles.end();
    // The page's id stays if the user has removed that set, or if his set of this id has the same
    // name or the same content.
    if (manager.IsFormer(title) || (isIdTaken && (sameId->GetName() == title.GetName() || !(*sameId != title))))
        return title.GetID();
    auto sameName = std::ranges::find(titles, title.GetName(), &CQOTitle::GetName);
    // If the page brings set 5 "Prices" while the user has 5 as "Volume" and 8 as "Prices", the
    // answer is 8. Without a "Prices" of his own, the set is added under a new id.
    if (sameName != titles.end())
        return sameName->GetID();
    CQOTitle added(
        isIdTaken ? manager.NewUserID() : title.GetID(), title.GetName(), title.GetFieldList(), title.GetCycleTime());
    if (!manager.IsFormer(added)) {
        titles.push_back(added);
        manager.SaveTitleList(titles);
    }
    return added.GetID();
}

// Collects the new ids first and then replaces them throughout the tree in one pass. Each
// reference is looked up once by its old id, so 5 becoming 8 and 8 becoming 9 don't run into each
// other.
void OfferTitles(const XmlNode& root)
{
    auto* manager = GetSymbolHub() ? GetSymbolHub()->GetTitleMgr() : nullptr;
    if (!manager)
        return;
    std::map<CString, CString> ids;
    for (auto& element : root.GetChildren("Title") | std::views::take(CMultiPageData::MaximumPanes)) {
        CQOTitle title(element.GetAttribute("ID"), element.GetAttribute("Name"), element.GetAttribute("Value"),
            element.GetAttributeInt("CycleTime"));
        if (!title.GetID().IsEmpty() && title.GetCount() > 0)
            ids[title.GetID()] = ProvideTitle(*manager, title);
    }
    for (auto& shown : ids.empty() ? std::vector<XmlNode>() : root.SelectNodes(".//@TitleListID")) {
        if (auto found = ids.find(shown.GetText()); found != ids.end())
            shown.SetText(found->second);
    }
}

void WriteListsAndTitles(const CMultiPageData& pages, const XmlNode& root)
{
    // Both sets are shared by all tabs of all pages, so that a tab can tell what an earlier one
    // has already added.
    std::set<CString> lists, titles;
    for (int i = 0; i < pages.GetPageCount(); ++i) {
        for (auto* tab : pages.GetPage(i)->GetTabs()) {
            tab->CollectListID(root, lists);
            tab->CollectTitleList(root, titles);
        }
    }
}

// Works on a copy, so the open page keeps its tools while the system form is written without them.
CPageData WithoutTools(const CPageData& page)
{
    CPageData copy(page);
    for (auto* tab : copy.GetTabs())
        tab->SetToolDataCommand({});
    return copy;
}

}

CMultiPageData::CMultiPageData()
{
    if (auto* parameters = Services().GetSysParam())
        ShowTab = parameters->SingleBigTab;
}

// Copies the pages themselves, so the two sets can be changed independently. Omissions isn't taken
// over, as it belongs to the reading.
CMultiPageData::CMultiPageData(const CMultiPageData& other)
    : RotateTime(other.RotateTime)
    , Symbol(other.Symbol)
    , SystemForm(other.SystemForm)
    , FileDate(other.FileDate)
    , m_activeIndex(other.m_activeIndex)
{
    for (auto& [name, flag] : PageFlags)
        this->*flag = other.*flag;
    for (auto& page : other.m_pages)
        m_pages.push_back(std::make_unique<CPageData>(*page));
}

// Null for an index outside the pages, which other methods use as their range check.
CPageData* CMultiPageData::GetPage(int index) const
{
    return index >= 0 && index < GetPageCount() ? m_pages[index].get() : nullptr;
}

CString CMultiPageData::GetPageName(int index) const
{
    auto name = GetPage(index) ? GetPage(index)->Name : CString();
    if (name.IsEmpty())
        name.Format(NumberedPageText, index + 1);
    return name;
}

// An index out of range appends. A page put at or before the active one moves it along: with page
// 1 active, inserting at 1 makes it 2.
void CMultiPageData::AddPage(int index, std::unique_ptr<CPageData> page)
{
    if (index < 0 || index > GetPageCount())
        index = GetPageCount();
    if (index <= m_activeIndex && !m_pages.empty())
        ++m_activeIndex;
    m_pages.insert(m_pages.begin() + index, std::move(page));
}

BOOL CMultiPageData::RemovePage(int index)
{
    if (!GetPage(index) || GetPageCount() == 1)
        return FALSE;
    m_pages.erase(m_pages.begin() + index);
    // With three pages and 2 active, removing 0 makes it 1, and removing 2 leaves the new last
    // page, 1. If the active page goes from the middle, the next one takes its place.
    m_activeIndex = std::min(m_activeIndex > index ? m_activeIndex - 1 : m_activeIndex, GetPageCount() - 1);
    return TRUE;
}

// Each entry names the old place of the page that comes there: {2, 0, 1} puts the last page first,
// and active page 0 becomes 1. Every old place must occur exactly once, since pages are moved out
// and those left over are destroyed.
void CMultiPageData::OrderPages(const std::vector<int>& oldPlaces)
{
    auto old = std::exchange(m_pages, {});
    for (int place : oldPlaces)
        m_pages.push_back(std::move(old[place]));
    m_activeIndex = static_cast<int>(std::ranges::find(oldPlaces, m_activeIndex) - oldPlaces.begin());
}

// Also true when there are no pages at all.
BOOL CMultiPageData::IsEmpty() const
{
    return std::ranges::all_of(m_pages, &CPageData::IsEmptyPage);
}

void CMultiPageData::InitPages()
{
    for (auto& page : m_pages)
        page->Init();
}

int CMultiPageData::CountPanes() const
{
    std::size_t count = 0;
    for (auto& page : m_pages)
        count += page->GetTabs().size();
    return static_cast<int>(count);
}

// True means there is no room, and the user has been told. Panes are counted over all pages, not
// just the active one.
bool CMultiPageData::CheckPaneLimit(int adding) const
{
    if (CountPanes() + adding <= MaximumPanes)
        return false;
    CString text;
    text.Format(TooManyPanesText, MaximumPanes);
    ShowMessageBox(nullptr, text);
    return true;
}

// ---- The stored form ----------------------------------------------------------------------------------------------

BOOL CMultiPageData::ReadRoot(IAttrSet* root) const
{
    return root && root->GetNode().GetName() == "Page";
}

BOOL CMultiPageData::Read(IAttrSet* root, BOOL system)
{
    auto element = root->GetNode();
    int version = element.GetAttributeInt("Version");
    // Too old a version is refused before anything here is changed. A newer one is still read, but
    // noted in Omissions.
    if (version < OldestVersion)
        return FALSE;
    Omissions = { .isNewerVersion = version > Version };
    for (auto& [name, flag] : PageFlags)
        this->*flag = element.GetAttributeInt(name) != 0;
    // A page is a system page if either the file or the caller says so.
    System |= system != FALSE;
    FileDate = element.GetAttributeInt("FileDate");
    RotateTime = std::clamp(element.GetAttributeInt("RotateTime"), CSetMultiPageRotateDlg::ShortestSeconds,
        CSetMultiPageRotateDlg::LongestSeconds);
    // Both must come before the pages are read, because OfferTitles changes the column set ids in
    // the tree from which the pages take them.
    OfferLists(element);
    OfferTitles(element);

    // The user's own copy of a system page carries the mark and isn't treated as delivered.
    bool isDelivered = system && !element.GetAttributeInt(OwnCopyMark);
    m_pages.clear();
    for (auto& child : element.GetChildren("PageData")) {
        // The room left shrinks with each page read. A page gets it as its own limit, and pages
        // that find none are only counted.
        int room = MaximumPanes - CountPanes();
        if (room <= 0) {
            ++Omissions.pages;
            continue;
        }
        auto& page = m_pages.emplace_back(std::make_unique<CPageData>());
        page->Read(CXmlAttrSet::Create(child, FALSE).get(), version, isDelivered, room, Omissions);
    }
    // Such a tab says so itself and keeps its settings: no reason to hold a delivered page back.
    if (system)
        Omissions.unknownPanes = 0;
    // A stored index beyond the end falls back to the last page: 7 with three pages becomes 2.
    m_activeIndex = std::clamp(element.GetAttributeInt("Active"), 0, std::max(0, GetPageCount() - 1));
    return !m_pages.empty();
}

BOOL CMultiPageData::Write(IAttrSet* root) const
{
    auto element = root->GetNode();
    element.SetAttribute("Version", Version);
    for (auto& [name, flag] : PageFlags) {
        // Only flags that are set are written; Read takes any value but 0 as set.
        if (this->*flag)
            element.SetAttribute(name, 1);
    }
    // A system page that isn't written in the system form is the user's own copy, and Read
    // recognizes it by this mark.
    if (System && !SystemForm)
        element.SetAttribute(OwnCopyMark, 1);
    if (System && FileDate)
        element.SetAttribute("FileDate", FileDate);
    element.SetAttribute("RotateTime", RotateTime);
    element.SetAttribute("Active", m_activeIndex);
    // An own page may be opened by another user, so it brings along the lists and column sets its
    // tabs refer to.
    if (!System)
        WriteListsAndTitles(*this, element);

    for (int i = 0; i < GetPageCount(); ++i) {
        auto page = root->GetChildSet("PageData", "Index", attr_text::Write(i));
        // In the system form each page goes out as a copy without tools. A single page that fails
        // makes the whole write fail.
        if (!page
            || !(SystemForm ? WithoutTools(*GetPage(i)).Write(page.get(), Version)
                            : GetPage(i)->Write(page.get(), Version)))
            return FALSE;
    }
    return TRUE;
}
