/*
 * Surrounds a search pane with a title strip and fold button above and a bar of search items
 * below. The pane's settings hold the active item, the folded state and the filters, so most
 * methods read them anew. ShowActiveItem lays out the window and then either loads the item's
 * address into the browser or fills a panel with the user's symbol lists. The warrants of the
 * chosen list go through OnPageHook to the page; choosing another list or receiving new ones at
 * login takes the same path.
 */
#include "web/warrants/UserHtmlSinkEx.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/PageData.h"
#include "pages/PageRuleMgr.h"
#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"
#include "web/user/UserPaneWnd.h"

namespace {

constexpr UINT BarId = 25219, FoldButtonId = 25222;
constexpr UINT CustomText = 62904, OwnWarrantsText = 62905, SearchText = 62906, StatisticsText = 63008;
constexpr int HeaderHeight = 22, ButtonSize = 16, ListGroupId = 1;
constexpr int TitleSize = 15; // the strip doesn't grow with the pane's font, as the buttons below don't
constexpr DWORD ChildStyle = WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN;
constexpr const char* FilterKey = "WarrantSearch";

CString GetCaption(int item)
{
    return GetString(item == CustomSearchItem ? CustomText
            : item == OwnWarrantsItem         ? OwnWarrantsText
                                              : StatisticsText);
}

bool IsWarrant(const CString& symbol, bool isHongKong)
{
    // Type and subtype have to match as a pair: 16 with 204 for Hong Kong, 1 with 2 for Taiwan. A
    // symbol for which either lookup fails is no warrant.
    constexpr std::pair Taiwan { 1, 2 }, HongKong { 16, 204 };
    std::pair<int, int> kind;
    return GetSymbolHub()->LookUpSymbolGetInt(market::FieldSymbolType, symbol, kind.first)
        && GetSymbolHub()->LookUpSymbolGetInt(market::FieldSubType, symbol, kind.second)
        && kind == (isHongKong ? HongKong : Taiwan);
}

}

BEGIN_MESSAGE_MAP(CUserHtmlSinkEx, CUserHtmlSink)
ON_WM_CREATE()
ON_WM_PAINT()
ON_MESSAGE(WM_XTP_SHORTCUTBAR, OnShortcutNotify)
ON_MESSAGE(WM_XTP_TASKPANEL, OnListChosen)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginMessage)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_COMMAND(FoldButtonId, OnCmdCollapse)
END_MESSAGE_MAP()

CUserHtmlSinkEx::CUserHtmlSinkEx(CUserPaneWnd& pane, const CPageRule& rule)
    : CUserHtmlSink(pane)
    , m_isHongKong(rule.Content.Find("Warrant_HK") >= 0)
    , m_items(ReadSearchItems(rule.WLinkAddrs))
{
}

// The bar holds only the buttons; browser and lists are the sink's own children, so that it hears from them.
int CUserHtmlSinkEx::OnCreate(const CREATESTRUCT* create)
{
    // The tips are created last, and ResizeControl takes their handle as the sign that the other
    // children exist.
    if (CUserHtmlSink::OnCreate(create) == -1 || !m_bar.Create(ChildStyle, {}, this, BarId)
        || !m_listPanel.Create(ChildStyle, {}, this, OwnWarrantsItem)
        || !m_foldButton.Create("", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, {}, this, FoldButtonId)
        || !m_tips.Create(this))
        return -1;
    m_bar.SetItemHeight(HeaderHeight);
    for (auto& item : m_items)
        m_bar.AddItem(item.id, nullptr)->SetCaption(GetCaption(item.id));
    // FillSymbolLists looks this group up by its id and relies on finding it.
    m_listPanel.AddGroup(ListGroupId)->ShowCaption(FALSE);
    UpdateCollapseButton();
    return 0;
}

// ---- Items --------------------------------------------------------------------------------------------------------

const SearchItem* CUserHtmlSinkEx::GetActiveItem() const
{
    auto* settings = m_pane.GetSettings();
    // Without settings the search is for 0, which is no item's id. That case, and a stored id that
    // the rule doesn't have, fall back to the first item; a rule without items gives null.
    auto found = std::ranges::find(m_items, settings ? settings->ActiveItem : 0, &SearchItem::id);
    return found != m_items.end() ? &*found : m_items.empty() ? nullptr : &m_items.front();
}

void CUserHtmlSinkEx::ShowActiveItem()
{
    auto* item = GetActiveItem();
    if (!item)
        return;
    // The item may be the fallback, so its id is stored. This comes before SelectItem, so that a
    // notification from there finds the id unchanged and doesn't lead back here.
    m_pane.GetSettings()->ActiveItem = item->id;
    m_bar.SelectItem(m_bar.FindItem(item->id));
    CRect client;
    GetClientRect(&client);
    // Switches between browser and list panel, which depends on the active item.
    ResizeControl(client.Width(), client.Height());
    UpdateCollapseButton();
    m_control.Stop();
    if (item->id != OwnWarrantsItem)
        return NavigateUrl(item->address);
    NavigateUrl(CUserPaneModeData::BlankAddress);
    // Has to come before ReadWarrantsOfList, as it settles which list is chosen.
    FillSymbolLists();
    OnPageHook(ReadWarrantsOfList());
}

LRESULT CUserHtmlSinkEx::OnShortcutNotify(WPARAM code, LPARAM parameter)
{
    constexpr WPARAM Selected = 3;
    auto* settings = m_pane.GetSettings();
    if (code != Selected || !parameter || !settings)
        return 0;
    // The id is stored in any case, but only a different one loads anything, so a click on the
    // active item keeps its page.
    if (int id = reinterpret_cast<CXTPShortcutBarItem*>(parameter)->GetID();
        std::exchange(settings->ActiveItem, id) != id)
        ShowActiveItem();
    return 1;
}

void CUserHtmlSinkEx::OnPageHook(const CString& symbols)
{
    // Remembered even if nothing is passed on, since OnLoginMessage compares new warrants with it.
    // The word "gosearch" isn't a list of symbols and never reaches the page.
    m_shownSymbols = symbols;
    if (auto* view = m_pane.GetPageView(); view && view->GetPageData() && symbols != "gosearch")
        CPageRuleMgr::ShowSymbols(*view->GetPageData(), symbols);
}

void CUserHtmlSinkEx::SetPaneValue(const CString& name, const CString& value)
{
    auto* item = GetActiveItem();
    // The item for the user's own warrants has no address, and so no entry for a filter.
    if (auto* settings = m_pane.GetSettings(); settings && item && name == FilterKey && !item->address.IsEmpty())
        settings->WFilterParam = SetSearchFilter(settings->WFilterParam, item->address, value);
}

void CUserHtmlSinkEx::GetPaneValue(const CString& name, CString& value)
{
    // For another name the caller's value stays as it was.
    if (auto* settings = m_pane.GetSettings(); settings && GetActiveItem() && name == FilterKey)
        value = GetSearchFilter(settings->WFilterParam, GetActiveItem()->address);
}

// ---- The user's lists ---------------------------------------------------------------------------------------------

void CUserHtmlSinkEx::FillSymbolLists()
{
    auto& group = *m_listPanel.FindGroup(ListGroupId);
    group.Clear();
    m_lists.clear();
    auto* lists = GetSymbolHub()->GetSymbolListMgr();
    QOSymbolListInfo info {};
    // The id of each link is its index in m_lists, by which OnListChosen finds the list again.
    // Both are therefore cleared and filled together.
    for (int index = 0; lists && lists->GetQOSymbolListInfo(index, &info); ++index) {
        auto* link = group.AddLinkItem(index);
        link->SetCaption(info.name);
        link->SetTooltip(info.name);
        m_lists.emplace_back(info.id);
    }
    if (m_lists.empty())
        return;
    // The choice outlasts a refill if its list is still there; otherwise the first list takes its
    // place.
    auto chosen = std::ranges::find(m_lists, m_chosenList);
    chosen = chosen == m_lists.end() ? m_lists.begin() : chosen;
    m_chosenList = *chosen;
    group.GetAt(static_cast<int>(chosen - m_lists.begin()))->SetItemSelected(TRUE);
}

CString CUserHtmlSinkEx::ReadWarrantsOfList() const
{
    CStringArray symbols;
    if (auto* lists = GetSymbolHub()->GetSymbolListMgr())
        lists->GetSymbolListIDs(ListUser, m_chosenList, nullptr, &symbols);
    CString warrants;
    for (auto& symbol : symbols) {
        // The list may hold symbols of other kinds and markets; those are left out, and the rest
        // are joined by commas.
        if (IsWarrant(symbol, m_isHongKong))
            warrants += (warrants.IsEmpty() ? "" : ",") + symbol;
    }
    return warrants;
}

LRESULT CUserHtmlSinkEx::OnListChosen(WPARAM, LPARAM item)
{
    m_pane.ActivatePaneFrame();
    // A notification without an item just activates the pane.
    if (item) {
        m_chosenList = m_lists[reinterpret_cast<CXTPTaskPanelGroupItem*>(item)->GetID()];
        OnPageHook(ReadWarrantsOfList());
    }
    return 1;
}

LRESULT CUserHtmlSinkEx::OnLoginMessage(WPARAM kind, LPARAM payload)
{
    CUserHtmlSink::OnLoginMessage(kind, payload);
    // The payload is a command only for this kind of message, so it isn't cast for others.
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(payload) : nullptr;
    bool hasNewLists = command && (command->command == QOSC_SymbolLists || command->command == QOSC_UserLists);
    if (!hasNewLists || !GetActiveItem() || GetActiveItem()->id != OwnWarrantsItem)
        return 0;
    FillSymbolLists();
    // Lists that come again with the same warrants leave the page as it is.
    if (auto warrants = ReadWarrantsOfList(); warrants != m_shownSymbols)
        OnPageHook(warrants);
    return 1;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

bool CUserHtmlSinkEx::IsFolded() const
{
    return m_pane.GetSettings() && m_pane.GetSettings()->Collapse;
}

void CUserHtmlSinkEx::ResizeControl(int width, int height)
{
    // Sizes can come before OnCreate has made the children.
    if (!m_tips.m_hWnd)
        return;
    bool isFolded = IsFolded(), showsLists = GetActiveItem() && GetActiveItem()->id == OwnWarrantsItem;
    // The bar has 22 pixels for each item at the bottom: a height of 300 with three items puts its
    // top at 234. In a low window it stops below the title strip, and the content between them has
    // no height.
    int barTop = std::max(HeaderHeight, height - HeaderHeight * m_bar.GetItemCount());
    CRect content(0, HeaderHeight, width, barTop);
    // Folded, the button sits in the middle of the whole height, at 142 of 300; otherwise in the
    // middle of the strip, at 3.
    m_foldButton.MoveWindow(
        std::max(0, width - ButtonSize), ((isFolded ? height : HeaderHeight) - ButtonSize) / 2, ButtonSize, ButtonSize);
    m_bar.MoveWindow(0, barTop, width, std::max(0, height - barTop));
    m_control.MoveWindow(content);
    // Browser and panel share one place, and at most one of them is shown.
    m_listPanel.MoveWindow(content);
    m_bar.ShowWindow(isFolded ? SW_HIDE : SW_SHOWNA);
    m_control.ShowWindow(isFolded || showsLists ? SW_HIDE : SW_SHOWNA);
    m_listPanel.ShowWindow(isFolded || !showsLists ? SW_HIDE : SW_SHOWNA);
    Invalidate();
}

void CUserHtmlSinkEx::OnPaint()
{
    CPaintDC dc(this);
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    // Folded, the window is about as wide as the button and has no room for a title.
    if (IsFolded())
        return;
    if (auto* fonts = Services().GetFontMgr())
        dc.SelectObject(fonts->GetFontOfSize(TitleSize)->GetFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(colors->GetColor(ColorPlain));
    CRect title(ButtonSize / 2, 0, client.right - ButtonSize, HeaderHeight);
    // DT_NOPREFIX keeps an "&" in the caption from turning into an underline.
    dc.DrawText(GetActiveItem() ? GetCaption(GetActiveItem()->id) : GetString(SearchText), title,
        DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CUserHtmlSinkEx::UpdateCollapseButton()
{
    if (auto* colors = GetColorSetOf(this)) {
        m_foldButton.InitBitmap(FoldButtonId, { ButtonSize, ButtonSize }, colors->GetStyleColumn());
        m_foldButton.SetBackColor(colors->GetColor(ColorPaneBack));
    }
    m_foldButton.SetCheck(IsFolded());
    // The text depends on the folded state, so the old tip is removed before the new one is added.
    m_tips.DelTool(&m_foldButton);
    m_tips.AddTool(&m_foldButton, GetString(IsFolded() ? texts::Expand : texts::Collapse));
}

LRESULT CUserHtmlSinkEx::OnColorsChanged(WPARAM, LPARAM)
{
    UpdateCollapseButton();
    OnStyleChanged();
    Invalidate();
    return 0;
}

void CUserHtmlSinkEx::OnCmdCollapse()
{
    auto* settings = m_pane.GetSettings();
    auto* split = m_pane.GetPageView() ? m_pane.GetPageView()->GetActiveSplitWnd() : nullptr;
    if (!settings || !split)
        return;
    CRect cell, page;
    // Taken to the coordinates of the split window, in which the edge is moved below.
    m_pane.GetPaneFrame()->GetWindowRect(&cell);
    split->ScreenToClient(&cell);
    split->GetClientRect(&page);
    // A reference into the settings, so the rectangle kept at folding is still there at unfolding.
    auto& unfolded = settings->PreClient;
    settings->Collapse = !settings->Collapse;
    // A remembered width that exceeds the page or leaves no more than the button is replaced by a
    // third of the page: 300 of 900.
    if (settings->Collapse)
        unfolded = cell;
    else if (unfolded.Width() > page.Width() || unfolded.Width() <= ButtonSize)
        unfolded.right = unfolded.left + page.Width() / 3;
    CRect next = cell, client;
    GetClientRect(&client);
    // The difference between cell and client is what the frame takes. With a cell of 306 and a
    // client of 300, the folded cell is 16 + 6 = 22 wide, which leaves the button its 16.
    next.right = cell.left + (settings->Collapse ? ButtonSize + cell.Width() - client.Width() : unfolded.Width());
    split->MoveCellEdge(next, cell);
    // Read again, as moving the edge may have changed it. The layout is run even if the size
    // stayed the same, because the folded state decides what is shown.
    GetClientRect(&client);
    ResizeControl(client.Width(), client.Height());
    UpdateCollapseButton();
}
