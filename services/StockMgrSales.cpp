/*
 * Answers which exchanges, order channels and sales accounts the logged-in user may see. Exchange
 * entitlements are loaded into a map in one go and afterwards just looked up. Sales accounts come
 * from the login data or from a server query; the reload brings the server's into one set and
 * registers them, and the account check and the filter text read that set. Their answers are
 * therefore as old as the last reload.
 */
#include "services/StockMgr.h"

#include "libs/login/QOSProxy.h"
#include "libs/login/VelProxy.h"
#include "libs/quotes/RwProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/xml/dom.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/MgrMsg.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"

// What the user may see: exchanges, order channels, customers.

namespace {

constexpr int AccountDigits = 7;

// Appends to pieces without emptying it first. Empty pieces are dropped, so "12,,34" adds 12 and
// 34.
void SplitAt(const CString& text, CStringArray& pieces)
{
    for (int start = 0; start >= 0 && start < text.GetLength();) {
        if (auto piece = text.Tokenize(",", start); !piece.IsEmpty())
            pieces.Add(piece);
    }
}

}

int CStockMgr::LoadExchAuthMap()
{
    ClearExchAuthMap();
    auto exchanges = RwGetExch();
    for (auto& entitlement : GetEntitlements(EntitlementKind::Exchange)) {
        // An entitlement carries the exchange's number as text, while the map is keyed by the
        // exchange's code, so the number is looked up in the exchange list. One without a match is
        // skipped.
        auto exchange = std::ranges::find(exchanges, static_cast<std::int16_t>(std::atoi(entitlement.id)), &RwExch::id);
        if (exchange != exchanges.end())
            m_entitlements[exchange->code] = entitlement;
    }
    return !m_entitlements.empty();
}

const QosAuth* CStockMgr::GetExchAuth(const CString& exchange) const
{
    auto found = m_entitlements.find(exchange);
    return found == m_entitlements.end() ? nullptr : &found->second;
}

// The symbol table decides first, and an entitlement record can only take its yes away; an
// exchange without a record keeps the table's answer. The return value is 1 in all cases, so
// callers have to read isEntitled.
int CStockMgr::IsExchAuthorized(const CString& exchange, int* isEntitled)
{
    auto* table = GetSymbolTableMgr();
    *isEntitled = !exchange.IsEmpty() && table && table->IsAuthorizedExch(exchange);
    if (auto* entitlement = GetExchAuth(exchange); *isEntitled && entitlement)
        *isEntitled = entitlement->on != 0;
    return 1;
}

int CStockMgr::IsAnyExchAuthorized(const CString& exchanges, int* isEntitled)
{
    *isEntitled = 0;
    if (exchanges.IsEmpty())
        return 0;
    // The first entitled exchange ends the loop, which also keeps a later one from overwriting the
    // yes.
    for (int start = 0; start >= 0 && start < exchanges.GetLength() && !*isEntitled;)
        IsExchAuthorized(exchanges.Tokenize(",", start), isEntitled);
    return 1;
}

int CStockMgr::GetVelInfoText(CString& id, CString& second, int entry, int onlyWhenLoggedIn)
{
    if (onlyWhenLoggedIn && !QOSIsLogin())
        return 0;
    auto info = QOSGetVelInfo();
    // Filled before the channel search, so the caller gets it even when the entry isn't found and
    // id comes back empty.
    second = info.second;
    if (entry == 0)
        return id = info.branch, 1;
    auto channel = std::ranges::find(info.channels, entry, &std::pair<std::string, int>::second);
    id = channel == info.channels.end() ? "" : channel->first;
    return channel != info.channels.end();
}

int CStockMgr::SetSalesMessageSubscription(const CString& id, const CString& key, bool isAdded)
{
    auto* messages = GetMgrMsg();
    if (id.IsEmpty() || key.IsEmpty() || !messages)
        return 0;
    if (isAdded)
        messages->AddRef(id, key);
    else
        messages->RemoveRef(id, key);
    return 1;
}

int CStockMgr::RefreshSalesMessage(const CString& id, const CString& key)
{
    auto* messages = GetMgrMsg();
    if (id.IsEmpty() || key.IsEmpty() || !messages)
        return 0;
    messages->Refresh(id, key);
    return 1;
}

int CStockMgr::RefreshVelMode()
{
    // RefreshSalesAuthorization hands this stored value to the host, so a changed mode has to be
    // fetched here first.
    m_velMode = GetVelMode();
    return 1;
}

// Mode 0 hides the tab and drops the accounts, 2 shows it and loads them. Other modes change
// nothing but still return 1.
int CStockMgr::RefreshSalesAuthorization(int mode)
{
    if (!GetServiceHost())
        return 0;
    if (mode == 0) {
        TellHost(&ISalesHost::ShowSalesTab, false, 0);
        // Registration walks m_salesAccounts, so this call has to come before the set is emptied.
        if (!m_salesAccounts.empty())
            RegisterSalesAccounts(0);
        m_salesAccounts.clear();
    } else if (mode == 2) {
        TellHost(&ISalesHost::ShowSalesTab, true, m_velMode);
        ReloadSalesAccountFilter(0);
    }
    return 1;
}

// An empty list counts as a failure when it comes from the login data, but as a success when the
// server sends it.
bool CStockMgr::GetSalesAccounts(bool fromServer, int onlyWhenLoggedIn, CStringArray& accounts)
{
    if (!QOSIsLogin())
        return false;
    if (!fromServer) {
        SplitAt(QOSGetVelInfo().accounts, accounts);
        return !accounts.IsEmpty();
    }
    CString id, second;
    if (!GetVelInfoText(id, second, 0, onlyWhenLoggedIn) || id.IsEmpty())
        return false;
    VelParamSales sales {};
    CopyFixed(sales.second, second);
    CopyFixed(sales.bid, id);
    auto answer = VelGetSalesAuth(sales);
    // Only an outright refusal clears the flag that IsSalesAccountAllowed tests; other failures
    // leave it alone.
    if (answer.kind == VelSalesAuth::Refused)
        m_bSalesAuthValid = 0;
    if (answer.kind != VelSalesAuth::Accounts)
        return false;
    for (auto& account : answer.accounts)
        accounts.Add(account);
    return true;
}

void CStockMgr::SetSalesAccountFilter(const CStringArray& accounts)
{
    m_salesAccounts.clear();
    for (auto& account : accounts) {
        // Short numbers are padded to seven digits, so "123" is stored as "0000123". Text that
        // atoi reads as 0 is kept as it stands.
        auto number = std::atoi(account);
        m_salesAccounts.insert(
            account.GetLength() < AccountDigits && number != 0 ? CString(FormatText("%.7d", number)) : account);
    }
}

void CStockMgr::RegisterSalesAccounts(int mode)
{
    constexpr int IdLength = 10;
    for (auto& account : m_salesAccounts)
        VelUniqueAID(account.Left(IdLength), mode);
}

int CStockMgr::ReloadSalesAccountFilter(int onlyWhenLoggedIn)
{
    CStringArray accounts;
    // When the query fails, the former set and its registrations stay in force.
    if (GetSalesAccounts(true, onlyWhenLoggedIn, accounts)) {
        SetSalesAccountFilter(accounts);
        RegisterSalesAccounts(1);
    }
    return 1;
}

// An empty set means no restriction, whereas a cleared m_bSalesAuthValid refuses all accounts.
int CStockMgr::IsSalesAccountAllowed(const CString& account) const
{
    return m_bSalesAuthValid && (m_salesAccounts.empty() || m_salesAccounts.contains(account));
}

int CStockMgr::GetSalesAccountFilterText(CString& accounts) const
{
    // Without a filter the caller's text is left untouched.
    if (m_salesAccounts.empty())
        return 0;
    accounts.Empty();
    for (auto& account : m_salesAccounts)
        accounts += (accounts.IsEmpty() ? "" : ",") + account;
    return 1;
}
