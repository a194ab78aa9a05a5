/*
 * Gives a window an optional order bar above the tabs of a group, and answers what the bar and the
 * pages ask of the program around them. ShowGroup stores a copy of the group, lays out the window
 * and fills the tabs; SelectPage then brings up a page. Actions come back through RouteAction,
 * which tries the host's own pages for bucket actions and sends the others to the main frame.
 * Lookups go through the main frame around the window or, failing that, the first one.
 */
#include "trade/views/TradeHost.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/TradeBar.h"
#include "libs/orders/TradeLayouts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/web/QocUtil.h"
#include "shell/FrameCommands.h"
#include "shell/FrameFeature.h"
#include "shell/FrameMgrFeature.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/views/TradeLayoutOwner.h"
#include "trade/views/ViewTabContainer.h"
#include "trade/views/ViewTradeFolder.h"
#include "util/SymbolSearch.h"

namespace {

constexpr UINT TabsId = 6945;

IMainFrame* FindMainFrame(const CWnd* window)
{
    auto* frame = GetMainFrameOf(window);
    return frame ? frame : GetMainFrameOf(nullptr);
}

}

ITradeLayoutOwner* FindTradeLayoutOwner(const CWnd* window)
{
    return FindFrameFeature<ITradeLayoutOwner>(FindMainFrame(window));
}

CString GetChosenService(const CWnd* window)
{
    auto* owner = FindTradeLayoutOwner(window);
    return owner ? owner->GetActiveServiceId() : DealMgr()->GetActServiceTSID();
}

std::vector<COrder> CopyOrders(const COrderArray& orders)
{
    std::vector<COrder> copies;
    for (auto* order : orders)
        copies.push_back(*order);
    return copies;
}

// The list gets pointers into the vector, so the vector must neither grow nor end while the list
// is in use.
void ListOrders(std::vector<COrder>& orders, COrderArray& list)
{
    for (auto& order : orders)
        list.Add(&order);
}

int CTradeServiceMgr::ResolveSymbolInput(CWnd* edit, CWnd* owner, CString text, CString* symbolId, CString* displayText)
{
    CString id, shown;
    // A null edit is allowed, but one whose window is gone fails. On failure both outputs stay
    // untouched.
    if ((edit && !edit->GetSafeHwnd()) || !PickSymbolIntoEdit(edit, owner, text, id, shown))
        return 0;
    if (symbolId)
        *symbolId = id;
    if (displayText)
        *displayText = shown;
    return 1;
}

// ---- The window ---------------------------------------------------------------------------------------------------

TradeHost::TradeHost(CWnd& window, std::unique_ptr<CTradePageTabs> tabs)
    : m_window(window)
    , m_ownedTabs(std::move(tabs))
    , m_tabs(*m_ownedTabs)
{
    // Runs at each activation of a page, so orders that were set while no page was up reach the
    // next one shown.
    m_tabs.onPageShown = [this] { HandOverPendingOrders(); };
}

TradeHost::~TradeHost() = default;

bool TradeHost::CreateTabs()
{
    return m_tabs.Create(m_window, TabsId);
}

void TradeHost::DestroyChildren()
{
    // Goes first because it clears the tabs, which saves their state while the pages still have
    // windows.
    ShowGroup(nullptr);
    m_bar.reset();
    m_tabs.DestroyWindow();
}

void TradeHost::LayOut()
{
    CRect area;
    m_window.GetClientRect(&area);
    // The style bit is tested rather than IsWindowVisible, which would also be false while a
    // parent is hidden. In a client area 300 high, a bar that needs 80 takes 0 to 80 and the rest
    // starts at 80; a bar never gets more than the client height.
    if (m_bar && m_bar->m_hWnd && (m_bar->GetStyle() & WS_VISIBLE)) {
        area.top = std::min(area.bottom, m_bar->GetMinMaxSize(area.Width()).cy);
        m_bar->MoveWindow(0, 0, area.Width(), area.top);
    }
    m_tabs.Place(PlaceOwnRow(area));
}

CString TradeHost::GetPlaceName() const
{
    // Without a name set, a CTradeBookWnd that shows the group with id 506 gets the place
    // "CTradeBookWnd-506".
    return m_placeName.IsEmpty() ? CString(m_window.GetRuntimeClass()->m_lpszClassName) : m_placeName;
}

void TradeHost::SetGroup(const CTradeGroupItem* group)
{
    // Has to come before SetPlace: it saves the old pages, and that must go under the old place.
    m_tabs.Clear();
    m_tabs.SetHost(this);
    if (group) { // two windows of one frame may show the same one
        auto place = GetPlaceIn(GetMainFrame(&m_window), CString(FormatText("%s-%d", GetPlaceName(), group->ID)));
        m_tabs.SetPlace(GetFormPlace().GetNeighbour(place.name));
    }
    m_group = group ? std::optional(*group) : std::nullopt;
}

TradePlace TradeHost::GetFormPlace()
{
    return GetOrderBarPlace(GetMainFrame(&m_window));
}

void TradeHost::ShowGroup(const CTradeGroupItem* group, bool comesBack)
{
    SetGroup(group);
    if (!group)
        return;
    LayOut();
    m_tabs.Fill(*m_group, this, comesBack);
}

int TradeHost::GetRememberedTab() const
{
    // The tabs give -1 when nothing is remembered. Without a group the result stays -1.
    int last = m_tabs.GetLastTab();
    return last < 0 && m_group ? m_group->InitView : last;
}

bool TradeHost::CreateOrderBar(const CString& layoutClass, int barType, int placement)
{
    m_bar = std::make_unique<CTradeBar>();
    m_bar->m_window = FormatText("%s-%d", GetPlaceName(), barType);
    if (!CTradeUtility::SetupTradeBar(GetFrameTradeServiceId(&m_window), m_bar.get(), &m_window, GetFormPlace(),
            placement, TRUE, layoutClass, barType)) {
        // A bar that could not be set up is dropped, so GetTradeBar gives null after a failure.
        m_bar.reset();
        return false;
    }
    m_bar->SetOwner(&m_window);
    m_bar->EnableIndicator(TRUE);
    LayOut();
    return true;
}

void TradeHost::DestroyOrderBar()
{
    m_bar.reset();
    LayOut();
}

bool TradeHost::TranslateTabKey(const MSG& message)
{
    auto key = message.wParam;
    // GetKeyState is negative while a key is down, so this lets only keys pressed with Ctrl
    // through.
    if (message.message != WM_KEYDOWN || GetKeyState(VK_CONTROL) >= 0 || m_tabs.GetItemCount() == 0
        || (key != VK_TAB && key != VK_NEXT && key != VK_PRIOR))
        return false;
    // Tab and Page Down go forward, Page Up and Shift+Tab back. Shift makes no difference to the
    // page keys.
    m_tabs.SelectNext(key == VK_PRIOR || (key == VK_TAB && GetKeyState(VK_SHIFT) < 0) ? -1 : 1);
    return true;
}

// ---- Pages --------------------------------------------------------------------------------------------------------

CViewBase* TradeHost::GetShownLeafPage() const
{
    // Looks one level down only. The result is null when no page is shown.
    auto* container = dynamic_cast<CViewTabContainer*>(m_tabs.GetShownPage());
    return container ? container->GetTabs().GetShownPage() : m_tabs.GetShownPage();
}

CString TradeHost::GetActiveTabCaption() const
{
    auto* container = dynamic_cast<CViewTabContainer*>(m_tabs.GetShownPage());
    return container ? container->GetCurrentCaption() : m_tabs.GetCaption(m_tabs.GetCurSel());
}

bool TradeHost::SelectPage(int tab, int subTab)
{
    if (!m_tabs.Select(tab))
        return false;
    // The result speaks for the tab alone: a sub-tab that can't be selected still gives true.
    if (auto* container = dynamic_cast<CViewTabContainer*>(m_tabs.GetShownPage()))
        container->GetTabs().Select(subTab);
    return true;
}

void TradeHost::SetActiveService(const char* tsid, BOOL enable)
{
    // Saved before the pages hear that the service ends, so that what they do in EnableDeal can't
    // change what is stored.
    if (!enable)
        m_tabs.SaveState();
    m_tabs.EnableDeal(tsid, enable);
    // Pointers that FindCacheItem and FindCacheItems gave out are invalid from here on.
    if (!enable)
        m_cache.clear();
    if (auto* form = m_bar ? m_bar->GetActiveTradeDlgDealHelper() : nullptr)
        form->EnableDeal(tsid, enable);
}

ViewLocation TradeHost::GetViewLocation(int kind)
{
    auto location = m_group ? m_group->GetViewLocation(kind) : CTradeGroupItem::ViewLocation();
    return { location.group, location.view };
}

// ---- Orders -------------------------------------------------------------------------------------------------------

bool TradeHost::FillOrderBar(const COrder& order, int priceRule)
{
    return m_bar && m_bar->SetOrder(order, FALSE, priceRule);
}

CViewBase* TradeHost::ShowOwnPage(int kind)
{
    auto location = GetViewLocation(kind);
    // The location carries a group id, which is the index plus 500: index 6 matches id 506. For
    // another group the selection is left as it is.
    bool isShown = location.groupId == GetGroupIndex() + FirstGroupId && SelectPage(location.viewIndex);
    return isShown ? GetShownLeafPage() : nullptr;
}

void TradeHost::ShowOwnReport(int kind, const COrder& order)
{
    // SetQueryData takes a pointer that isn't const, so the page gets a copy that lives only for
    // this call.
    auto given = order;
    if (auto* page = ShowOwnPage(kind))
        page->SetQueryData(&given);
}

int TradeHost::ShowOrderBucketPage(int kind, LPARAM orders)
{
    auto* page = ShowOwnPage(kind);
    if (page)
        page->SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddListToBucket), orders);
    // Tells that the page exists and was sent the orders, not what it did with them.
    return page != nullptr;
}

LRESULT TradeHost::RouteAction(WPARAM action, LPARAM payload)
{
    auto* frame = FindMainFrame(&m_window);
    if (int code = static_cast<int>(action); code != ActionAddToBucket && code != ActionAddListToBucket)
        return frame ? frame->GetWnd()->SendMessage(WM_TRADE_ACTION, action, payload) : 0;
    // A folder that is already shown takes the order itself, so the user stays on that page. Only
    // then is the group's bucket page selected, and the floating folder comes last.
    if (auto* folder = dynamic_cast<CViewTradeFolder*>(GetShownLeafPage()))
        return folder->SendMessage(WM_TRADE_ACTION, action, payload);
    if (auto* page = ShowOwnPage(LocationOrderBucket))
        return page->SendMessage(WM_TRADE_ACTION, action, payload);
    auto* folder = FindFrameMgrFeature<IOrderFolderFeature>();
    return folder ? folder->SendToOrderFolder(action, payload, frame) : 0;
}

CBucketOrderMgr* TradeHost::GetBucketOrderMgr()
{
    auto* buckets = FindFrameMgrFeature<IOrderBucketsFeature>();
    return buckets ? buckets->GetBucketOrderMgr() : nullptr;
}

// ---- The program around it ----------------------------------------------------------------------------------------

BOOL TradeHost::PostToMainFrame(WPARAM wParam, LPARAM lParam)
{
    auto* frame = FindMainFrame(&m_window);
    // The message is handled after this returns, so an order in lParam must outlive the call. On
    // FALSE nothing was posted and the order is still the caller's.
    return frame && frame->GetWnd()->PostMessage(WM_TRADEVIEW_OPEN, wParam, lParam);
}

int TradeHost::IsTradePageActive()
{
    auto* frame = GetMainFrameOf(&m_window);
    // Asks only the window's own frame, without falling back to the first one: a window outside a
    // main frame counts as active.
    return !frame || frame->GetCurrentWorkspace() == TradeWorkspace;
}

IMainFrame* TradeHost::GetMainFrame(CWnd* window)
{
    return FindMainFrame(window);
}

CXTPPropExchangeXMLNode* TradeHost::GetFrameTradeNode(CWnd* window)
{
    auto* owner = FindTradeLayoutOwner(window);
    return owner ? owner->GetAppProp() : nullptr;
}

CString TradeHost::GetFrameTradeServiceId(CWnd* window)
{
    return GetChosenService(window);
}

int TradeHost::ResolveSymbolInput(CWnd* edit, CWnd* owner, CString text, CString* symbolId, CString* displayText)
{
    return CTradeServiceMgr().ResolveSymbolInput(edit, owner, text, symbolId, displayText);
}
