/*
 * Keeps the program's trading state: the accounts of each service, the active service, the account
 * last used for each kind and the trade settings. Orders are handed to the gate and account
 * actions to BrokerActions, both of which Init creates and Term drops. A login, a logout or a
 * change of service leads to UpdateAccount, which takes over the service's account list, sorts it,
 * passes it to the gate and the actions, settles the default accounts of the active service and
 * tells the forms.
 */
#include "libs/orders/DealMgr.h"

#include "libs/broker/GxObj.h"
#include "libs/market/SymbolTypes.h"
#include "libs/orders/AccountChoice.h"
#include "libs/orders/BrokerActions.h"
#include "libs/orders/OrderGate.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"
#include "libs/program/Unasked.h"
#include "platform/file/file.h"
#include "platform/file/path.h"

namespace {

constexpr auto SettingFile = "TradeSetting.xml";
constexpr int AccountKinds[] = { GX_ACCOUNT_STOCK, GX_ACCOUNT_FUTOPT, GX_ACCOUNT_OVERSEAS };

// What an account of this kind could trade at most. GetAccountSupportTrade joins these bits over
// the accounts and then cuts them down to what the service supports.
DWORD SupportOfAccount(int kind)
{
    switch (kind) {
    case GX_ACCOUNT_STOCK:
        return GX_SUPPORT_STOCK | GX_SUPPORT_EMERGING | GX_SUPPORT_ODD;
    case GX_ACCOUNT_FUTOPT:
        return GX_SUPPORT_FUTURES | GX_SUPPORT_OPTION | GX_SUPPORT_OPTION2;
    case GX_ACCOUNT_OVERSEAS:
        return GX_SUPPORT_OVERSEAS;
    default:
        return 0;
    }
}

// For optional out parameters: a null pointer means that the caller doesn't want the value.
template <class Value> void Give(Value* out, const Value& value)
{
    if (out)
        *out = value;
}

}

std::vector<const AccInfo*> CTradeServiceQot::GetAccountsFor(GX_DEAL market) const
{
    std::vector<const AccInfo*> accounts;
    for (auto& account : m_accounts) {
        // GX_DEAL_NONE takes the accounts of every kind. The pointers lead into m_accounts, so
        // they don't outlast the next change of that list.
        if (market == GX_DEAL_NONE || account.kind == AccountKindOf(market))
            accounts.push_back(&account);
    }
    return accounts;
}

const AccInfo* CTradeServiceQot::FindAccount(const CString& id, GX_DEAL market) const
{
    // Only accounts of the market's kind are compared, so an equal id of another kind isn't
    // mistaken for it.
    for (auto* account : GetAccountsFor(market)) {
        if (id == account->id)
            return account;
    }
    return nullptr;
}

bool CTradeServiceQot::HasMarketGroup(int accountKind) const
{
    return std::ranges::count(m_accounts, accountKind, &AccInfo::kind) > 0;
}

const AccInfo* CTradeServiceQot::GetMainAccount() const
{
    // The first account that belongs to the user m_places names; null when none does.
    auto found = std::ranges::find_if(m_accounts, [this](auto& account) { return m_places.GetUser() == account.uid; });
    return found == m_accounts.end() ? nullptr : &*found;
}

CDealMgr* DealMgr()
{
    static auto* manager = new CDealMgr; // outlives every window that is registered with it
    return manager;
}

CDealMgr::CDealMgr() = default;
CDealMgr::~CDealMgr() = default;

// Returned by reference, as callers also assign through it. Any kind other than futures and
// overseas shares the stock entry.
CString& CDealMgr::LastTradeAccount(int accountKind)
{
    return accountKind == GX_ACCOUNT_FUTOPT  ? strAccLastTradeIDFutOpt
        : accountKind == GX_ACCOUNT_OVERSEAS ? strAccLastTradeIDHK
                                             : strAccLastTradeID;
}

BOOL CDealMgr::Init(CWnd*, int, const char*, int)
{
    // These three come before SetActService: it runs UpdateAccount, which uses the gate and the
    // actions without asking whether they exist.
    m_center = std::make_unique<CTradeCenter>();
    m_gate = std::make_shared<OrderGate>(*this);
    m_actions = std::make_shared<BrokerActions>();
    GxTSInfo first;
    if (GxPGetTSInfo(0, &first))
        SetActService(first.id);
    return TRUE;
}

void CDealMgr::Term()
{
    // A request that is still waited for is cancelled before the objects around it go.
    CancelRequest();
    m_gate.reset();
    m_actions.reset();
    m_center.reset();
    m_services.clear();
    m_activeId.Empty();
    m_settingPath.Empty();
    m_setting.Init();
    m_accountStore = nullptr;
    m_placeStore = nullptr;
    for (int kind : AccountKinds)
        LastTradeAccount(kind).Empty();
}

int CDealMgr::SendOrder(const COrderArray& orders, int option, int* openReport, CWnd* owner, CWnd* view,
    int confirmation, const std::function<Verdict()>& onLeaving)
{
    // Its own reference keeps the gate alive until Send returns, even if Term drops m_gate while
    // the user is being asked.
    auto gate = m_gate;
    OrderGate::Request request { .action = static_cast<AUTH_OPTION>(option), .confirmation = confirmation };
    request.owner = owner ? owner->m_hWnd : nullptr;
    request.view = view ? view->m_hWnd : nullptr;
    request.onLeaving = onLeaving;
    auto sent = gate ? gate->Send(orders, request) : OrderGate::Sent();
    // Becomes 1 only for orders that were both taken and awaited.
    Give(openReport, int { sent.isTaken && sent.wasAwaited });
    return sent.isTaken;
}

int CDealMgr::SendSpecialOrder(
    const COrderArray& orders, int* openReport, CWnd* owner, AUTH_OPTION option, const CString& occasion)
{
    auto gate = m_gate;
    // Set before anything can fail; these orders don't ask for the report window, whatever becomes
    // of them.
    Give(openReport, 0);
    return gate
        && gate->Send(orders,
                   { .action = option,
                       .confirmation = ConfirmedAlready,
                       .owner = owner ? owner->m_hWnd : nullptr,
                       .isUnattended = true,
                       .occasion = occasion })
               .isTaken;
}

bool CDealMgr::ApproveWaitingOrder(COrder& order, const CString& condition, double touchPrice, CWnd* owner,
    OrderConfirmation confirmation, const CString& warning)
{
    // Held for the whole call, as in SendOrder.
    auto gate = m_gate;
    return gate
        && gate->Approve(order, condition, touchPrice,
            { .confirmation = confirmation, .owner = owner ? owner->m_hWnd : nullptr, .warning = warning });
}

void CDealMgr::SettleUnclearOrder(const COrder& order)
{
    if (m_gate)
        m_gate->Settle(order);
}

std::vector<COrder> CDealMgr::ListUnclearOrders() const
{
    return m_gate ? m_gate->ListUnclear() : std::vector<COrder>();
}

std::vector<UnreadResult> CDealMgr::ListUnreadResults() const
{
    // Results of orders come first, those of account actions after them.
    auto unread = m_gate ? m_gate->ListUnread() : std::vector<UnreadResult>();
    if (m_actions)
        std::ranges::move(m_actions->GetOutcomes().ListUnread(), std::back_inserter(unread));
    return unread;
}

std::vector<UnreadResult> CDealMgr::TakeUnreadResults()
{
    // Listed before both sources put theirs away, so the caller gets what is removed.
    auto unread = ListUnreadResults();
    if (m_gate)
        m_gate->PutUnreadAway();
    if (m_actions)
        m_actions->GetOutcomes().PutAway();
    return unread;
}

void CDealMgr::SendAction(const BrokerAction& action, const std::function<bool()>& confirm, CWnd* owner)
{
    if (auto actions = m_actions)
        actions->Send(action, confirm, owner);
}

bool CDealMgr::IsSending() const
{
    // The gate's part is static and can be asked without a gate; only the actions need the check
    // for null.
    return OrderGate::IsSending() || (m_actions && m_actions->IsSending());
}

bool CDealMgr::IsAnyOutcomeUnread() const
{
    return OrderGate::IsAnyOutcomeUnread() || (m_actions && m_actions->GetOutcomes().IsAnyShown());
}

void CDealMgr::GetOrderTDate(COrder* order) const
{
    auto service = order ? GetTSObject(order->TSID) : nullptr;
    if (!service)
        return;
    int type = DateTypeOf(order->market);
    // Without a date for this type the order keeps its own, but the suspended mark below is
    // brought up to date all the same.
    if (auto dates = service->GetTDate(type))
        order->tradeDate = COrderUtil::ConvertTime(dates->date);
    // Sets or clears this one bit and leaves the other state bits alone.
    order->state = service->IsHalted(type) ? order->state | ORDER_SUSPENDED : order->state & ~ORDER_SUSPENDED;
}

CComPtr<ITSResult> CDealMgr::HandleRequest(ITSRequest* request, int seconds)
{
    // Keeps the request alive while it is waited for, even if the caller's reference goes.
    CComPtr<ITSRequest> held(request);
    CComPtr<ITSResult> result;
    if (!request || !request->Sign() || request->Call() < 0)
        return result;
    // Another request may begin while this one waits. The outer one is remembered and put back
    // afterwards, so CancelRequest reaches the innermost.
    auto outer = std::exchange(m_pending, held);
    if (!request->Wait(seconds))
        request->Cancel();
    m_pending = outer;
    // Asked for after a cancelled wait too; the result stays null if the request has none, so
    // callers must check it.
    request->GetResult(&result);
    return result;
}

void CDealMgr::CancelRequest()
{
    if (m_pending)
        m_pending->Cancel();
}

void CDealMgr::SendNotifyWndMsg(UINT message, WPARAM wParam, LPARAM lParam, HWND also)
{
    // Found out before sending, because a handler may change the registered windows. It keeps a
    // window that is registered from getting the message twice.
    bool isTold = m_windows.Has(also);
    m_windows.Send(message, wParam, lParam);
    if (!isTold && ::IsWindow(also))
        ::SendMessage(also, message, wParam, lParam);
}

void CDealMgr::ActReportNotify(const COrder* report)
{
    // Only the account named in the report is refreshed.
    if (report && m_center)
        m_center->Refresh(report->account);
}

BOOL CDealMgr::SetActService(const char* tsid)
{
    // An unknown service is refused, and the active one stays.
    if (!tsid || !*tsid || !GetTSObject(tsid))
        return FALSE;
    // Setting the active service again does nothing. On a change m_activeId is already the new one
    // when UpdateAccount compares it, so the default accounts are taken from the new service.
    if (std::exchange(m_activeId, tsid) != tsid) {
        oColor.SetColor(GxGetTradeConfig(GxTextColors, tsid));
        UpdateAccount(tsid);
    }
    return TRUE;
}

CComPtr<ITSObject> CDealMgr::GetTSObject(const char* tsid) const
{
    CComPtr<ITSObject> service;
    GxPGetTSObject(Resolve(tsid), &service);
    return service;
}

ITSConfig& CDealMgr::GetConfigObject(const char* tsid) const
{
    // Lets callers read a configuration without a check: an unknown service gives this one shared,
    // default-made object.
    static const CComPtr<ITSConfig> none(new ITSConfig);
    auto service = GetTSObject(tsid);
    return service ? *service->GetConfig() : *none;
}

int CDealMgr::TradeConnState(const char* tsid) const
{
    auto service = GetTSObject(tsid);
    return service ? service->GetConnState() : GXP_IDLE;
}

void CDealMgr::SetTradeConnState(const char* tsid, int state)
{
    auto service = GetTSObject(tsid);
    if (!service)
        return;
    service->SetConnState(state);
    // While logged in the forms only need to hear of the new state; UpdateAccount tells them
    // itself in the other case.
    if (service->IsLoggedIn())
        TellForms();
    else
        UpdateAccount(tsid); // the next user sees none of them
}

BOOL CDealMgr::UpdateAccount(const char* tsid)
{
    auto service = GetTSObject(tsid);
    if (!service)
        service = GetTSObject(); // the id may be that of an account
    if (!service)
        return FALSE;
    // References into the service's entry, which is created at its first update, so the changes
    // below are kept there.
    auto& [accounts, places] = m_services[service->GetTSID()];
    // The old list is needed twice: to recognise a login here, and to see in TakeDefaultAccounts
    // which accounts are new.
    auto before = std::exchange(accounts, service->GetAccounts());
    // Only the step from no accounts to some counts as a login. Going from 0 to 3 starts the
    // user's places and settings; going from 3 to 4 doesn't.
    if (before.empty() && !accounts.empty()) {
        places.BeginFor(accounts.front().uid, { m_placeStore, "TradePlaces\\" + service->GetTSID() });
        if (m_setting.FollowClient(accounts.front().uid) && !m_settingPath.IsEmpty())
            m_setting.Save(m_settingPath); // before the next one signs in
    }
    for (auto& account : accounts)
        places.NoteClient(account.uid);
    CStringArray order;
    if (m_accountStore)
        m_accountStore->GetAccountSort(&order);
    // Sorts by position in the stored order. Ids that aren't in it share the position past the end
    // and keep the service's order: with B, A stored, the accounts A, C, B get 1, 2, 0 and become
    // B, A, C.
    std::ranges::stable_sort(accounts, {}, [&](auto& account) {
        return std::find(order.begin(), order.end(), static_cast<const char*>(account.id)) - order.begin();
    });
    // The chains are filled only while there are none, not at each update.
    if (!CStockMgr2::arrFutures.GetSize())
        CStockMgr2::FillChains();
    if (m_center)
        m_center->KeepOnly(GetLogins().GetAccounts());
    m_gate->ShowOnlyTo(accounts, service->GetTSID());
    m_actions->GetOutcomes().ShowOnlyTo(accounts, service->GetTSID());
    // The last used accounts belong to the active service; an update of another one must not
    // replace them.
    if (service->GetTSID() == m_activeId)
        TakeDefaultAccounts(before);
    TellForms();
    return TRUE;
}

// A default account holds from the moment when it is logged in; until then the first one does.
void CDealMgr::TakeDefaultAccounts(const std::vector<AccInfo>& before)
{
    // One market stands for each kind of account.
    for (auto market : { GX_DEAL_STOCK, GX_DEAL_FUTURES, GX_DEAL_OVERSEAS }) {
        auto& last = LastTradeAccount(AccountKindOf(market));
        auto* chosen = FindChosenDefault(market, m_activeId);
        auto isChosen = [&](auto& account) { return CString(account.id) == chosen->id; };
        // The chosen default takes over only when it has just appeared. If it was there before, an
        // account the user has since switched to stays. The check for null must come first,
        // because isChosen reads through the pointer.
        if (chosen && std::ranges::none_of(before, isChosen))
            last = chosen->id;
        // Keeps the last account if it is still logged in, else takes the chosen default, else the
        // first of its kind. With none left the entry is emptied.
        auto* account = GetDefaultAccount(market);
        last = account ? CString(account->id) : CString();
    }
}

void CDealMgr::TellForms()
{
    m_forms.Send(WM_TRADE_ACTION, static_cast<WPARAM>(ActionConnectionChanged), 0);
}

CTradeServiceQot* CDealMgr::GetTradeService(const char* tsid)
{
    auto id = Resolve(tsid);
    // The service is checked first, since the index would create an entry for any id.
    return GetTSObject(id) ? &m_services[id] : nullptr;
}

CTradeServiceQot& CDealMgr::GetLogins(const char* tsid)
{
    static CTradeServiceQot none;
    auto* service = GetTradeService(tsid);
    // The shared empty object is cleared on each miss, so nothing written to it by an earlier
    // caller shows up.
    return service ? *service : none = {};
}

const AccInfo* CDealMgr::FindAccountOf(const COrder& order)
{
    return GetLogins(order.TSID).FindAccount(order.account, order.market);
}

DWORD CDealMgr::GetAccountSupportTrade(const char* tsid) const
{
    // Searched with find, as this const method must not add an entry; a service without one
    // supports nothing yet.
    auto service = m_services.find(Resolve(tsid));
    if (service == m_services.end())
        return 0;
    DWORD support = 0;
    for (auto& account : service->second.m_accounts)
        support |= SupportOfAccount(account.kind);
    // Both must allow it: a stock account brings stock, emerging and odd, and with a service that
    // supports just stock and futures only stock remains.
    return support & GetConfigObject(tsid).supportTrade;
}

const AccInfo* CDealMgr::GetDefaultAccount(GX_DEAL market, const char* tsid)
{
    auto& logins = GetLogins(tsid);
    // The account last used goes before the chosen default, and that before the first in the
    // sorted list. Each must be logged in and of the market's kind.
    if (auto* last = logins.FindAccount(LastTradeAccount(AccountKindOf(market)), market))
        return last;
    if (auto* chosen = FindChosenDefault(market, tsid))
        return chosen;
    auto accounts = logins.GetAccountsFor(market);
    return accounts.empty() ? nullptr : accounts.front();
}

bool CDealMgr::IsDefaultAccount(const AccInfo& account) const
{
    // The store keeps one default for each of these keys; kinds other than futures and overseas
    // use "S".
    auto* key = account.kind == GX_ACCOUNT_FUTOPT ? "F" : account.kind == GX_ACCOUNT_OVERSEAS ? "H" : "S";
    return m_accountStore && m_accountStore->GetDefAccount(key) == account.id;
}

// Null: the user has chosen none, or it isn't logged in.
const AccInfo* CDealMgr::FindChosenDefault(GX_DEAL market, const char* tsid)
{
    // This list is local, but its pointers lead to the service's accounts, so the one returned
    // stays usable after it.
    auto accounts = GetLogins(tsid).GetAccountsFor(market);
    auto found = std::ranges::find_if(accounts, [this](auto* account) { return IsDefaultAccount(*account); });
    return found == accounts.end() ? nullptr : *found;
}

BOOL CDealMgr::BuildRequestAccInfo(
    ITSObject* service, GXP_ACCOUNT_INFO& info, const char* account, const char* source, int kind) const
{
    auto found = service ? service->FindAccount(account, kind) : std::nullopt;
    // For an account that isn't found, info keeps its old content and the result is FALSE.
    if (found)
        info = { *found, source };
    return found.has_value();
}

int CDealMgr::CanHedge(const CString& symbol, const AccInfo* account) const
{
    auto stock = FindSymbol(symbol);
    // Gives 0 when the account or the symbol is no stock one, 2 when the account can sell first
    // and the symbol is no warrant, and 1 for the rest.
    if (!account || account->kind != GX_ACCOUNT_STOCK || !stock || DealKindOf(*stock) != GX_DEAL_STOCK)
        return 0;
    return account->canSellFirst && stock->subType != market::SubTypeWarrant ? 2 : 1;
}

BOOL CDealMgr::LoadSetting(const char* folder)
{
    // Slashes at the end are cut first: "conf/" and "conf" both give "conf/TradeSetting.xml".
    m_settingPath = CString(folder).TrimRight("/\\") + "/" + SettingFile;
    // Asked before loading, to tell a file that can't be read from one that doesn't exist yet. The
    // latter needs no warning.
    bool isThere = PathFileExists(m_settingPath);
    BOOL isLoaded = m_setting.Load(m_settingPath);
    if (isThere && !isLoaded) { // he would trust in limits that are gone
        if (PathFileExists(m_settingPath))
            PutFileAside(m_settingPath, "it can't be read"); // and told once: each login loads it again
        ShowUnasked(nullptr, trade_text::Text(trade_text::LimitsLost), MB_OK | MB_ICONWARNING);
    }
    TellForms();
    AccountChoice::TellAll();
    return isLoaded;
}

BOOL CDealMgr::SaveTradeSetting()
{
    // Told before saving: the settings in memory already apply, even if there is no path yet or
    // the file can't be written.
    TellForms();
    AccountChoice::TellAll();
    return !m_settingPath.IsEmpty() && m_setting.Save(m_settingPath);
}

BOOL CDealMgr::IsSupportedTradeSymbolType(const char* tsid, int symbolType) const
{
    auto market = TradeTypeToKind(symbolType, 0);
    // Who has no futures account yet can log it in from the order form.
    auto support = AccountKindOf(market) == GX_ACCOUNT_FUTOPT ? GetConfigObject(tsid).supportTrade
                                                              : GetAccountSupportTrade(tsid);
    for (int bar = 0; bar < BarTypeCount; ++bar) {
        // The first bar of this market decides. A market that has no bar isn't supported.
        if (DealKindOfBar(bar) == market)
            return (support & SupportBitOfBar(bar)) != 0;
    }
    return FALSE;
}

CString CDealMgr::GetTfxNID(const CString& symbol)
{
    auto known = FindSymbol(symbol);
    // An unknown symbol, or one without a readId, comes back unchanged.
    return known && !known->readId.empty() ? CString(known->readId) : symbol;
}

BOOL CDealMgr::IsAllDayTradeSymbol(int exchange, const CString& symbol, CString& dayTwin)
{
    auto known = FindSymbol(GetTfxNID(symbol));
    auto twin = known && known->exchange == exchange ? FindSymbol(known->twinId) : nullptr;
    // True only for the side whose product has the extra "N": product "ABN" with a twin "AB"
    // matches, while asking from "AB" compares it with "ABNN" and fails.
    bool isAllDay = twin && known->product == twin->product + "N";
    // Set in both cases, so the caller can go on with dayTwin without looking at the result.
    dayTwin = isAllDay ? CString(twin->id) : symbol;
    return isAllDay;
}

BOOL CDealMgr::IsInGroup(const CString& symbol, int kind, const CString& product, const char*)
{
    constexpr int OptionKind = 3;
    // Kind 3 is looked up among the option chains, any other kind among the futures.
    auto* chain
        = (kind == OptionKind ? CStockMgr2::arrOption : CStockMgr2::arrFutures).GetStrikeMonth(GetTfxNID(symbol));
    return chain && chain->product == product;
}

std::vector<GX_OFFSET> CDealMgr::GetOffSetAry(int market)
{
    // Day trading is offered for futures alone. The other markets of a futures account get the
    // three remaining choices, and markets of other accounts get an empty list.
    if (market == GX_DEAL_FUTURES)
        return { GX_OFFSET_AUTO, GX_OFFSET_NEW, GX_OFFSET_CLOSE, GX_OFFSET_DAYTRADE };
    if (AccountKindOf(static_cast<GX_DEAL>(market)) == GX_ACCOUNT_FUTOPT)
        return { GX_OFFSET_AUTO, GX_OFFSET_NEW, GX_OFFSET_CLOSE };
    return {};
}
