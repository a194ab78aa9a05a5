/*
 * Fills a grid with the members of one symbol group, named in the query of the page's address, and
 * opens a page for the member that is chosen. OnCreate registers for notices, parses the query
 * once and calls Reload, which looks the group up again whenever a notice reports changed groups.
 * LinkViewParameters serves both ends: Parse reads the query, and MakeRequest builds the request
 * for the target page.
 */
#include "panes/tick/LinkViewWnd.h"

#include "libs/market/DataSets.h"
#include "libs/market/GroupKinds.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"

namespace {

constexpr int OptionGroups = 5;
constexpr int MostColumns = 20;

// Of the option catalogue, where a row says so.
bool IsHiddenMember(const CQOSymbolListMgr& lists, const CString& id)
{
    constexpr int HiddenColumn = 5;
    void* group = nullptr;
    CString listIds;
    CStringArray* row = nullptr;
    // The row may be shorter than expected, so its size is tested before the column is read. If
    // any lookup fails, the member stays visible.
    return lists.GetGroupHandle(OptionGroups, id, &group) && lists.GetGroupListIDs(group, listIds)
        && CStockKey::GetInfoStringArray(market::InfoOptionCatalog, listIds, &row) && row->GetSize() > HiddenColumn
        && std::atoi((*row)[HiddenColumn]) == 1;
}

std::vector<CQOLinkGridWnd::Item> GetGroupMembers(const CQOSymbolListMgr& lists, int kind, void* group)
{
    std::vector<CQOLinkGridWnd::Item> members;
    for (int index = 0, count = lists.GetGroupCount(kind, group); index < count; ++index) {
        GroupInfo info {};
        if (lists.GetGroupInfo(kind, group, index, &info) && !(kind == OptionGroups && IsHiddenMember(lists, info.id)))
            members.push_back({ info.name, info.id });
    }
    return members;
}

}

std::optional<LinkViewParameters> LinkViewParameters::Parse(const CString& text)
{
    // "5,ABC?12,3;x=1" gives group kind 5, id ABC, target item 12, 3 columns and the suffix
    // ";x=1". Without a question mark the group part stays empty and the text is refused.
    int question = text.Find('?');
    auto group = text.Left(std::max(question, 0)), rest = text.Mid(question + 1);
    auto numbers = rest.SpanExcluding(";");
    int comma = group.Find(',');
    if (comma <= 0 || numbers.IsEmpty())
        return {};
    LinkViewParameters parameters { std::atoi(group), group.Mid(comma + 1), std::atoi(numbers) };
    // A missing column count leaves the default of 4; a given one is held between 1 and 20.
    if (int second = numbers.Find(','); second >= 0)
        parameters.columns = std::clamp(std::atoi(numbers.Mid(second + 1)), 1, MostColumns);
    parameters.suffix = rest.Mid(numbers.GetLength());
    return parameters;
}

CString LinkViewParameters::MakeRequest(const CString& member) const
{
    // Ranking and option groups pass their kind on unchanged, other kinds go one higher. The
    // example above with member M becomes "5,ABC,M;x=1".
    int listType = groupKind == market::RankingGroups || groupKind == OptionGroups ? groupKind : groupKind + 1;
    return FormatText("%d,%s,%s%s", listType, groupId, member, suffix);
}

IMPLEMENT_DYNCREATE(CLinkViewWnd, CChildViewWnd)

BEGIN_MESSAGE_MAP(CLinkViewWnd, CLinkGridViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_MESSAGE(WM_RW_NOTIFY, OnDataNotify)
END_MESSAGE_MAP()

int CLinkViewWnd::OnCreate(const CREATESTRUCT* create)
{
    // Returning -1 makes the window's creation fail. Reload uses the hub without a test of its own
    // and relies on this one.
    if (CLinkGridViewWnd::OnCreate(create) == -1 || !GetSymbolHub() || !GetSymbolHub()->AddNotifyWnd(m_hWnd))
        return -1;
    if (auto* frame = GetMainFrameOf(this))
        frame->ReloadGroupBars();
    if (auto* document = GetDocument())
        m_parameters = LinkViewParameters::Parse(document->GetLinkUrl().GetQuery());
    Reload();
    return 0;
}

void CLinkViewWnd::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    CChildViewWnd::OnDestroy();
}

void CLinkViewWnd::Reload()
{
    auto* lists = GetSymbolHub()->GetSymbolListMgr();
    void* group = nullptr;
    CString title;
    if (!m_parameters || !lists || !lists->GetGroupHandle(m_parameters->groupKind, m_parameters->groupId, &group)
        || !lists->GetGroupName(m_parameters->groupKind, group, title))
        return Grid().SetItems(GetString(texts::NothingFound), {}, 1);
    auto members = GetGroupMembers(*lists, m_parameters->groupKind, group);
    // The same members in another order leave the grid as it is. An empty group must be set
    // regardless, because it would equal an empty grid and its title would never appear.
    if (members.empty() || !std::ranges::is_permutation(members, Grid().GetItems()))
        Grid().SetItems(title, std::move(members), m_parameters->columns);
}

void CLinkViewWnd::OnChosen(const CQOLinkGridWnd::Item& member)
{
    // The grid only gets members while m_parameters is set, so a chosen member implies that it has
    // a value.
    if (auto* frame = GetMainFrameOf(this); frame && !member.link.IsEmpty())
        frame->OpenUrlItem(m_parameters->targetItem, m_parameters->MakeRequest(member.link));
}

LRESULT CLinkViewWnd::OnDataNotify(WPARAM kind, LPARAM)
{
    if (kind == RWS_GropTypeChange || kind == RWS_GroupChange)
        Reload();
    return 0;
}
