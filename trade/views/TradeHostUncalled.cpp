/*
 * Carries out requests of a page that reach past itself: opening another view, passing orders on,
 * keeping items under a key, and asking the configuration, menu, web login and session services.
 * Pending orders wait in the host until the tabs report a shown page; cached items last until the
 * service is disabled or the host ends. Where a service is missing, the calls give an empty result
 * or do nothing.
 */
#include "trade/views/TradeHost.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/TradeMessages.h"
#include "libs/orders/TradeUtility.h"
#include "libs/web/QocUtil.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "trade/views/MenuActions.h"
#include "util/Config.h"
#include "util/Services.h"

// What trade pages may ask of their host, and no page of the program does: here nothing is ever cached or pending.

// ---- Pages

HWND TradeHost::GetActivePageWnd()
{
    return HandleOf(m_tabs.GetShownPage());
}

int TradeHost::ShowQueryView(int market)
{
    if (ShowOwnPage(LocationQuery))
        return 1;
    auto* frame = GetMainFrame(&m_window);
    // The new object is made only if there is a frame. No pointer to it is kept here, so ownership
    // goes with the message.
    return frame
        && frame->GetWnd()->SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionOpenMarketPage),
            reinterpret_cast<LPARAM>(new TradeMarketPage { static_cast<GX_DEAL>(market) }));
}

void TradeHost::ShowView(int tradeKind, int tab, int subTab, const COrder* order)
{
    if (tradeKind != GroupNone)
        TurnTo(tradeKind);
    // TurnTo comes first because tab counts within the group it turns to. GroupNone means to stay:
    // tab is ignored and only the sub-tab changes.
    SelectPage(tradeKind != GroupNone ? tab : m_tabs.GetCurSel(), subTab);
    if (order)
        FillOrderBar(*order, PriceAsGiven);
}

// ---- Pending orders

void TradeHost::SetPendingOrders(std::vector<COrder> orders)
{
    m_pendingOrders = std::move(orders);
}

void TradeHost::HandOverPendingOrders()
{
    // Emptied before the page is called, so a further activation can't hand over the same orders
    // twice. The orders and the list end with this call; a page must copy what it keeps.
    auto orders = std::exchange(m_pendingOrders, {});
    COrderArray list;
    ListOrders(orders, list);
    if (auto* page = m_tabs.GetShownPage(); page && !orders.empty())
        page->SetOrder(&list);
}

// ---- The cache

bool TradeHost::AddCacheItem(std::unique_ptr<CQotCacheItem> item)
{
    // A refused item is destroyed on return, since the call has taken it over.
    if (!item || FindCacheItem(item->GetKey().text, item->GetKey().first, item->GetKey().second))
        return false;
    m_cache.push_back(std::move(item));
    return true;
}

std::vector<CQotCacheItem*> TradeHost::FindCacheItems(const char* text)
{
    std::vector<CQotCacheItem*> items;
    for (auto& item : m_cache) {
        // Compares the text alone, whatever the two numbers of the key are.
        if (item->GetKey().text == text)
            items.push_back(item.get());
    }
    return items;
}

CQotCacheItem* TradeHost::FindCacheItem(const char* text, int first, int second)
{
    auto found = std::ranges::find(m_cache, CQotCacheItem::Key { text, first, second }, &CQotCacheItem::GetKey);
    return found == m_cache.end() ? nullptr : found->get();
}

// ---- The program around it

CString TradeHost::GetUserDataFolder()
{
    auto* config = Services().GetConfig();
    return config ? config->GetUserDataFolder() : CString();
}

IFrameMgr* TradeHost::GetFrameMgr()
{
    // The leading :: is needed, or the method would call itself.
    return ::GetFrameMgr();
}

CString TradeHost::LookupSourceText(const CString& tsid, int list, const CString& key)
{
    CString text;
    auto* config = GetActReportConfig(tsid);
    return config && config->LookupSource(key, text) ? text : CString();
}

// A class name that isn't registered is replaced by PurchaseHandler. The context carries a number
// in a pointer, of which only what fits an int goes on.
void TradeHost::RunMenuHandler(void* context, const CString& command, const CString& handlerClass)
{
    ::RunMenuHandler(command, CRuntimeClass::FromName(handlerClass) ? handlerClass : CString(PurchaseHandler),
        static_cast<int>(reinterpret_cast<INT_PTR>(context)));
}

BOOL TradeHost::BuildWebAuthQuery(CString* out, const CString& key)
{
    // With a null out, the call only tells whether a login can be made.
    auto login = MakeWebLogin(WebProof::UserId, key);
    if (login && out)
        *out = login->headers;
    return login.has_value();
}

void TradeHost::NotifyTradeService(const CString& tsid, int code)
{
    if (auto* sessions = GetMgrGx2())
        sessions->NotifyTradeService(tsid, code);
}
