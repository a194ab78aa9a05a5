#include "panes/tick/LinkViewWnd.h"

#include "libs/market/DataSets.h"
#include "libs/qoStock/StockKey.h"
#include "libs/qoSymbol/SymbolListMgr.h"
#include "libs/qoUI/FontRef.h"
#include "libs/RwProxy/DataNotify.h"
#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "platform/doc/print.h"
#include "platform/gdi/guards.h"
#include "platform/text/time.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "ui/BarCommands.h"
#include "util/Services.h"

namespace {

constexpr UINT GridId = 9570, NothingFoundText = 47262, PageText = 47021, CmdReload = 6203;
constexpr int RankingGroups = 3, OptionGroups = 5;
constexpr int MostColumns = 20;

// Of the option catalogue, where a row says so.
bool IsHiddenMember(const CQOSymbolListMgr& lists, const CString& id)
{
    constexpr int HiddenColumn = 5;
    void* group = nullptr;
    CString listIds;
    CStringArray* row = nullptr;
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

// Title and page above, the time below, at twice the screen's size.
void PrintMargins(CDC& dc, const CString& title, const CPrintInfo& info)
{
    constexpr int Scale = 2, Left = 75, Height = 100;
    int state = dc.SaveDC();
    dc.SetViewportOrg(0, 0);
    dc.SetViewportExt(dc.GetWindowExt().cx * Scale, dc.GetWindowExt().cy * Scale);
    if (auto* font = CFontSize().GetFontRef())
        dc.SelectObject(font->GetFont());
    dc.SetTextColor(RGB(0, 0, 0));
    dc.SetBkMode(TRANSPARENT);
    CRect header(Left, 0, dc.GetDeviceCaps(HORZRES) / Scale - Left, Height), footer = header;
    footer.bottom = dc.GetDeviceCaps(VERTRES) / Scale;
    footer.top = footer.bottom - Height / Scale;
    constexpr UINT Line = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
    dc.DrawText(title, header, Line);
    dc.DrawText(CString(FormatText(GetString(PageText), info.m_nCurPage, info.GetMaxPage())), header, Line | DT_RIGHT);
    auto now = CTime::GetCurrentTime();
    dc.DrawText(CString(FormatText("%d/%d/%d %02d:%02d:%02d", now.GetYear(), now.GetMonth(), now.GetDay(),
                    now.GetHour() % 12, now.GetMinute(), now.GetSecond())),
        footer, Line | DT_RIGHT);
    dc.RestoreDC(state);
}

}

std::optional<LinkViewParameters> LinkViewParameters::Parse(const CString& text)
{
    int question = text.Find('?');
    auto group = text.Left(std::max(question, 0)), rest = text.Mid(question + 1);
    auto numbers = rest.SpanExcluding(";");
    int comma = group.Find(',');
    if (comma <= 0 || numbers.IsEmpty())
        return {};
    LinkViewParameters parameters { std::atoi(group), group.Mid(comma + 1), std::atoi(numbers) };
    if (int second = numbers.Find(','); second >= 0)
        parameters.columns = std::clamp(std::atoi(numbers.Mid(second + 1)), 1, MostColumns);
    parameters.suffix = rest.Mid(numbers.GetLength());
    return parameters;
}

CString LinkViewParameters::MakeRequest(const CString& member) const
{
    int listType = groupKind == RankingGroups || groupKind == OptionGroups ? groupKind : groupKind + 1;
    return FormatText("%d,%s,%s%s", listType, groupId, member, suffix);
}

IMPLEMENT_DYNCREATE(CLinkViewWnd, CChildViewWnd)

BEGIN_MESSAGE_MAP(CLinkViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_NOTIFY(0, GridId, OnChosen)
ON_MESSAGE(WM_RW_NOTIFY, OnDataNotify)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateDisabled)
ON_UPDATE_COMMAND_UI_RANGE(PaneKindCaption, PaneKindBox, OnUpdateDisabled)
ON_UPDATE_COMMAND_UI(CmdReload, OnUpdateDisabled)
END_MESSAGE_MAP()

int CLinkViewWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CChildViewWnd::OnCreate(create) == -1 || !GetStockMgr() || !GetStockMgr()->AddNotifyWnd(m_hWnd)
        || !m_grid.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), this, GridId))
        return -1;
    if (auto* frame = GetMainFrameOf(this))
        frame->ReloadGroupBars();
    if (auto* fonts = Services().GetFontMgr())
        m_grid.SetFontSize(fonts->GetRange14Size(), fonts->GetRange14Size());
    if (auto* document = GetDocument())
        m_parameters = LinkViewParameters::Parse(document->GetLinkUrl().GetQuery());
    Reload();
    OnColorsChanged(0, 0);
    return 0;
}

void CLinkViewWnd::OnDestroy()
{
    if (auto* hub = GetStockMgr())
        hub->RemoveNotifyWnd(m_hWnd);
    CChildViewWnd::OnDestroy();
}

void CLinkViewWnd::Reload()
{
    auto* lists = GetStockMgr()->GetSymbolListMgr();
    void* group = nullptr;
    CString title;
    if (!m_parameters || !lists || !lists->GetGroupHandle(m_parameters->groupKind, m_parameters->groupId, &group)
        || !lists->GetGroupName(m_parameters->groupKind, group, title))
        return m_grid.SetItems(GetString(NothingFoundText), {}, 1);
    auto members = GetGroupMembers(*lists, m_parameters->groupKind, group);
    if (members.empty() || !std::ranges::is_permutation(members, m_grid.GetItems()))
        m_grid.SetItems(title, std::move(members), m_parameters->columns);
}

void CLinkViewWnd::OnSize(UINT, int width, int height)
{
    if (width > 0 && height > 0 && m_grid.GetSafeHwnd())
        m_grid.MoveWindow(0, 0, width, height);
}

void CLinkViewWnd::OnChosen(NMHDR* header, LRESULT*)
{
    auto& member = m_grid.GetItems()[static_cast<std::size_t>(reinterpret_cast<LinkGridChoice*>(header)->index)].link;
    if (auto* frame = GetMainFrameOf(this); frame && !member.IsEmpty())
        frame->OpenUrlItem(m_parameters->targetItem, m_parameters->MakeRequest(member));
}

LRESULT CLinkViewWnd::OnDataNotify(WPARAM kind, LPARAM)
{
    if (kind == RWS_GropTypeChange || kind == RWS_GroupChange)
        Reload();
    return 0;
}

LRESULT CLinkViewWnd::OnColorsChanged(WPARAM, LPARAM)
{
    if (auto* colors = GetColorSetOf(this))
        m_grid.SetColors(*colors);
    return 0;
}

BOOL CLinkViewWnd::PreTranslateMessage(MSG* message)
{
    return !(message->message == WM_CHAR && message->wParam == ' ') && CChildViewWnd::PreTranslateMessage(message);
}

// The view around has set the scale.
void CLinkViewWnd::OnPrint(CDC* dc, int, int, CPrintInfo* info)
{
    if (CString title; info && GetMainFrameOf(this)) {
        GetMainFrameOf(this)->GetWnd()->GetWindowText(title);
        PrintMargins(*dc, title, *info);
    }
    m_grid.Print(*dc, std::max<int>(1, dc->GetViewportExt().cx / std::max<int>(1, dc->GetWindowExt().cx)));
}
