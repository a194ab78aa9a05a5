/*
 * The C-style functions through which the program uses the login service. Most of them lock the
 * one LoginService, read or change a member and copy the result into the caller's buffer or
 * record. What the program sets itself is kept beside the account and found before it. Changes
 * that others must learn of go through Notify, which copies a record into the queue that
 * QOSGetNotify empties. Notify takes the same lock, so it is called only after the lock has been
 * released.
 */
#include "libs/login/QOSProxy.h"

#include "libs/login/LoginService.h"
#include "libs/login/QOSObj.h"
#include "libs/program/Script.h"
#include "libs/quotes/DataService.h"
#include "platform/file/ini.h"
#include "platform/file/path.h"
#include "platform/sys/process.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"

#include <algorithm>

namespace {

// The first five are answered in UserItem. The four for groups are keys among the account's login
// items, used by QOSServerGroupNext.
constexpr int ExchangeItem = 0;
constexpr int ServiceKeyItem = 4;
constexpr int FullIdItem = 9;
constexpr int ServiceKeyTimeItem = 12;
constexpr int UserNameItem = 16;
constexpr int GroupIdItem = 29;
constexpr int GroupNameItem = 30;
constexpr int GroupIdsItem = 35;
constexpr int GroupNamesItem = 36;
constexpr const char* DataHost = "127.0.0.1";

CString GetHtmlHost()
{
    return GetSiteSetting("HtmlServer", DataHost);
}

LoginService& Service()
{
    return LoginService::Get();
}

int PutText(std::string_view value, char* text, int size)
{
    // `size` doesn't count the terminator: for 8, the buffer needs 9 bytes. Without a buffer or
    // with a negative size nothing is written, and the result is still 1.
    if (text && size >= 0)
        CopyFixed(text, static_cast<std::size_t>(size) + 1, InUsersScript(value));
    return 1;
}

// The caller holds the lock. A value set by the program wins, then come the items worked out here,
// which ignore the key, then those of the profile.
CString UserItem(LoginService& service, int item, const CString& key)
{
    if (auto own = service.userItems.find({ item, key }); own != service.userItems.end())
        return own->second;
    auto& profile = service.Profile();
    switch (item) {
    case ExchangeItem:
        // Before a login the profile is the guest's, whose exchanges aren't reported here.
        return service.account ? CString(profile.ExchangeList()) : CString();
    case ServiceKeyItem:
        return service.serviceKey;
    case FullIdItem:
        return profile.fullId;
    case ServiceKeyTimeItem:
        // The time of this call, not of the login.
        return service.account ? CTime::GetCurrentTime().Format("%Y%m%d%H%M%S") : CString();
    case UserNameItem:
        return profile.name;
    default:
        break;
    }
    auto found = profile.userItems.find({ item, key.Std() });
    return found == profile.userItems.end() ? CString() : CString(found->second);
}

void FillEntitlement(const market::Entitlement& from, QosAuth& to)
{
    to = {};
    CopyFixed(to.id, from.id);
    CopyFixed(to.start, from.start);
    CopyFixed(to.end, from.end);
    CopyFixed(to.subId, from.subId);
    CopyFixed(to.remark, from.remark);
    CopyFixed(to.rtAuth, from.realTime);
    to.on = from.isOn;
}

// Runs `change` on a known service under the lock and returns its result; 0 for an unknown
// service. `change` must not call anything that locks again, such as Notify. The callers' lambdas
// use the comma operator to do their work and then yield true.
template <class Change> int WithTradeService(const char* service, Change change)
{
    std::lock_guard guard(Service().lock);
    auto found = Service().tradeServices.find(service ? service : "");
    return found != Service().tradeServices.end() && change(found->second);
}

}

void QOSSetNotifyWnd(HWND window)
{
    Service().SetWindow(window);
}
int QOSGetNotify(int* kind, void* buffer, int size)
{
    return static_cast<int>(Service().Take(*kind, buffer, static_cast<std::size_t>(size)));
}

int QOSCall(const char* application, int, int command, const char* text)
{
    // The record is copied into the queue, so it may live on the stack. The result says only that
    // the command was queued, not that somebody has handled it.
    QosCommand record {};
    CopyFixed(record.name, application ? application : "");
    CopyFixed(record.text, text ? text : "");
    record.command = command;
    Service().Notify(QOS_Command, &record, sizeof record);
    return 1;
}

int QOSLogin(HWND notify, const char* account, const char* password, const char*, const char*, const char*, const char*,
    const char*)
{
    // Returns at once with 1. The outcome arrives later at `notify` as a QOS_LoginAnswer message.
    // The five unnamed texts aren't used.
    return Service().Login({ notify, account, password ? password : "" });
}

void QOSLogout()
{
    Service().Logout();
}
void QOSAbort()
{
    Service().Abort();
}
int QOSIsLogin()
{
    // Also true while a login is still under way, since that is state 1.
    return QOSGetConnState() != 0;
}

int QOSGetConnState()
{
    std::lock_guard guard(Service().lock);
    return Service().connState;
}

void QOSSetConnState(int state)
{
    std::lock_guard guard(Service().lock);
    Service().connState = state;
}

const char* QOSLastError()
{
    // The pointer returned stays valid after the lock is gone, but only until the same thread
    // calls again.
    static thread_local CString text;
    std::lock_guard guard(Service().lock);
    text = InUsersScript(Service().lastError);
    return text;
}

int QOSChangePwd(const char* password, int atService)
{
    // Without `atService` nothing is changed here, and the result is 1.
    return !atService || Service().ChangePassword(password ? password : "");
}

int QOSGetUserInfo(int item, char* text, int size, const char* key)
{
    std::lock_guard guard(Service().lock);
    return PutText(UserItem(Service(), item, key), text, size);
}

int QOSSetUserInfo(int item, const char* text, const char* key)
{
    std::lock_guard guard(Service().lock);
    // Replaces an earlier value for the same item and key. Logging out doesn't remove it, so it
    // also covers the next account's value.
    Service().userItems[{ item, key }] = text;
    return 1;
}

int QOSGetLoginInfo(int item, char* text, int size, const char* key)
{
    std::lock_guard guard(Service().lock);
    // The program's own values are found by item alone; the key counts only for those of the
    // profile.
    if (auto own = Service().loginItems.find(item); own != Service().loginItems.end())
        return PutText(own->second, text, size);
    auto& items = Service().Profile().loginItems;
    auto found = items.find({ item, key ? key : "" });
    // An unknown item gives an empty text and still 1, so the result doesn't tell the two apart.
    return PutText(found == items.end() ? std::string_view() : std::string_view(found->second), text, size);
}

int QOSSetLoginInfo(int item, const char* text)
{
    std::lock_guard guard(Service().lock);
    Service().loginItems[item] = text;
    return 1;
}

int QOSGetUserExtraValue(const char*, const char* key, char* text, int size)
{
    std::lock_guard guard(Service().lock);
    // The text is written in any case, so an unknown key or a missing login empties the buffer and
    // returns 0.
    auto value = Service().account ? Service().account->ExtraValue(key ? key : "") : std::string();
    PutText(value, text, size);
    return !value.empty();
}

std::vector<QosAuth> QOSGetLoginInfoAuth(int kind)
{
    std::lock_guard guard(Service().lock);
    std::vector<QosAuth> entitlements;
    if (!Service().account)
        return entitlements;
    // Kind 0 asks for the exchanges, any other value for the news.
    for (auto& own : kind == 0 ? Service().account->exchanges : Service().account->news)
        FillEntitlement(own, entitlements.emplace_back());
    return entitlements;
}

int QOSGetRwSInfo(RwSInfo* servers)
{
    *servers = {};
    // These three point to this machine; only the web host can be changed by a site setting.
    for (auto* name : { &servers->db, &servers->rt, &servers->pull })
        CopyFixed(*name, DataHost);
    CopyFixed(servers->web, GetHtmlHost());
    return 1;
}

QosVelInfo QOSGetVelInfo()
{
    std::lock_guard guard(Service().lock);
    return Service().account ? Service().account->sales.value_or(QosVelInfo()) : QosVelInfo();
}

int QOSGetHtmlHost(char* host, int size)
{
    return PutText(GetHtmlHost(), host, size);
}

int QOSGetAppInitState(int* state)
{
    std::lock_guard guard(Service().lock);
    *state = Service().initState;
    return 1;
}

void QOSAppInitState(int state)
{
    {
        // The inner block ends the lock before QOSCall, which would otherwise wait for it for
        // ever.
        std::lock_guard guard(Service().lock);
        Service().initState = state;
    }
    QOSCall("", -1, QOSC_InitState);
}

std::vector<QosServerEntry> QOSGetQOSInfo()
{
    std::lock_guard guard(Service().lock);
    return Service().servers;
}

// Makes another server group the current one, by writing its id and name into the account's login
// items. Returns 0, with the current group unchanged, when nobody is logged in or the id isn't
// listed.
int QOSServerGroupNext(const char* wanted)
{
    std::lock_guard guard(Service().lock);
    if (!Service().account)
        return 0;
    auto& items = Service().account->loginItems;
    CString ids(items[{ GroupIdsItem, "" }]), names(items[{ GroupNamesItem, "" }]);
    // Both lists are walked in step, as the nth name belongs to the nth id. With ids "1,2", names
    // "A,B" and "2" wanted, the first pair is passed over and the second stores "2" and "B".
    for (int idAt = 0, nameAt = 0; idAt >= 0 && nameAt >= 0;) {
        auto id = ids.Tokenize(",", idAt), name = names.Tokenize(",", nameAt);
        if (id.IsEmpty() || id != wanted)
            continue;
        items[{ GroupIdItem, "" }] = id.Std();
        items[{ GroupNameItem, "" }] = name.Std();
        return 1;
    }
    return 0;
}

int QOSServerGroupDefault()
{
    return 1;
} // a login begins there
int QOSApCount()
{
    return 1;
}

int QOSWinExec(const char*, const char* file, const char* argument)
{
    // Only what lies directly in the program folder, and never through a shell.
    CString name(file);
    if (name.IsEmpty() || name.FindOneOf("/\\") >= 0 || name == "." || name == "..")
        return 0;
    std::vector<CString> arguments;
    // Handed over as one argument, even if it holds spaces.
    if (argument && *argument)
        arguments.emplace_back(argument);
    auto process = StartProcess(FindInstalledFile(name), arguments);
    // This gives up the handle and leaves the program running. The comparison below looks only at
    // the value, to tell whether it was started.
    CloseHandle(process);
    return process != nullptr;
}

int QOSVersionCheck()
{
    std::unique_lock guard(Service().lock);
    if (!Service().checksVersions || Service().Users()->GetUpdates().empty())
        return 0;
    // Users needed the lock, but Notify takes it itself.
    guard.unlock();
    // The one byte is the terminator of the empty text; the kind alone carries the message.
    Service().Notify(QOS_VersionCheck, "", 1);
    return 1;
}

int QOSGetUpdateInfo(const char* application, QosUpdateInfo* update)
{
    std::lock_guard guard(Service().lock);
    // The service's own pointer keeps the directory alive through the loop, since Stop can't drop
    // it while the lock is held.
    for (auto& known : Service().Users()->GetUpdates()) {
        if (known.application != application)
            continue;
        *update = { known.version, known.language, known.address, InUsersScript(known.description) };
        return 1;
    }
    return 0;
}

void QOSSetVersionCheck(int on)
{
    std::lock_guard guard(Service().lock);
    Service().checksVersions = on != 0;
}

// For a live service, which signs in with it.
void QOSDefaultLogin(const char*) { }

int QOSAddTS(const char* service, const char* name)
{
    std::lock_guard guard(Service().lock);
    // Adds the service or renames a known one, which keeps its accounts and dates. This has to
    // come before the other calls for a service, which return 0 until it is known.
    Service().tradeServices[service].name = name;
    return 1;
}

int QOSAddTSAccount(const char* service, const QOS_ACCOUNTINFO* account)
{
    // Stores a copy at the end of the list and doesn't look for one already there, so adding an
    // account again needs QOSClearTSAccount first.
    return WithTradeService(service, [account](auto& known) { return known.accounts.push_back(*account), true; });
}

int QOSClearTSAccount(const char* service)
{
    return WithTradeService(service, [](auto& known) { return known.accounts.clear(), true; });
}

bool QOSHasAccount(const char* account, int kind)
{
    std::lock_guard guard(Service().lock);
    // Searches the accounts of all services, whether they are on or off; number and kind must
    // match in the same entry.
    return std::ranges::any_of(Service().tradeServices, [&](auto& service) {
        return std::ranges::any_of(service.second.accounts,
            [&](auto& known) { return known.kind == kind && CString(known.accountId) == account; });
    });
}

int QOSSetTSStatus(const char* service, int isOn)
{
    // The lock is held only inside this call, so the notification below can take it. An unknown
    // service sends none.
    if (!WithTradeService(service, [isOn](auto& known) { return known.isOn = isOn != 0, true; }))
        return 0;
    QosTSState state {};
    CopyFixed(state.tsid, service);
    state.on = isOn;
    Service().Notify(QOS_TradeService, &state, sizeof state);
    return 1;
}

int QOSGetTDate(const char* service, int type, QOS_TDATE* date, const char* product)
{
    *date = {};
    return WithTradeService(service, [&](auto& known) {
        // -1 takes the lowest type there is, because the map is sorted: with dates for types 1 and
        // 3 it gives that of 1. Without any dates, begin is also the end, and the answer is 0 with
        // a cleared date.
        auto found = type == -1 ? known.dates.begin() : known.dates.find(type);
        if (found == known.dates.end())
            return false;
        *date = found->second;
        if (product) {
            // Looked up by the type that was found, not the one asked for, which may be -1. A
            // product without an entry leaves the subTT stored with the date.
            auto subType = known.subTypes.find({ product, found->first });
            if (subType != known.subTypes.end())
                date->subTT = subType->second;
        }
        return true;
    });
}

int QOSSetTDate(const char* service, int type, const QOS_TDATE* date)
{
    return WithTradeService(service, [&](auto& known) { return known.dates[type] = *date, true; });
}

int QOSSetAccTDate(const char* service, int type, const QOS_ACCTDATE* date)
{
    return WithTradeService(service, [&](auto& known) { return known.accountDates[type] = *date, true; });
}

int QOSSetID2SubTT(const char* service, const char* id, int type, int subTT)
{
    // `id` is what QOSGetTDate is given as `product`; an entry takes effect there once a date of
    // the same type is set.
    return WithTradeService(service, [&](auto& known) { return known.subTypes[{ id, type }] = subTT, true; });
}

int QOSSetSubTT2Session(const char* service, int subTT, int session)
{
    return WithTradeService(service, [&](auto& known) { return known.sessions[subTT] = session, true; });
}

int QOSClearTDateSubTTMap(const char* service)
{
    // Both maps go together, since the sessions are filed under the subTT numbers that the first
    // one hands out. The dates stay.
    return WithTradeService(service, [](auto& known) { return known.subTypes.clear(), known.sessions.clear(), true; });
}

int QOSSetAccountHolding(const char* service, const char* account, int kind, const char* symbols)
{
    // The new list replaces the old one for this account and kind; nothing is merged.
    if (!WithTradeService(service, [&](auto& known) { return known.holdings[{ account, kind }] = symbols, true; }))
        return 0;
    // The symbols aren't put into the record, so a receiver fetches them with
    // QOSGetAccountHolding.
    QosHolding holding {};
    CopyFixed(holding.tsid, service);
    CopyFixed(holding.account, account);
    holding.kind = kind;
    Service().Notify(QOS_Holding, &holding, sizeof holding);
    return 1;
}

int QOSGetAccountHolding(const char* service, const char* account, int kind, char* symbols, int size)
{
    CString list;
    auto isKnown = WithTradeService(service, [&](auto& known) {
        auto found = known.holdings.find({ account, kind });
        // The list is copied under the lock and written out afterwards. A known but empty list
        // returns 1, an unknown one 0, and both empty the buffer.
        return found != known.holdings.end() && (list = found->second, true);
    });
    PutText(list, symbols, size);
    return isKnown;
}

int QOSInitData2(const char*, const char*, int isTradeLogin, const char*)
{
    // Of the four arguments only this one is used. It has to be set before a login, as it decides
    // which request the login sends.
    Service().SetTradeLogin(isTradeLogin != 0);
    return 1;
}

int QOSProcessCmdLine(int* go)
{
    *go = 1;
    return 1;
}

int QOSAddIP(const char* addressAndPath, const char* name, const char* attributeKey, int isBackup)
{
    CString address(addressAndPath);
    // "host//path" splits into "host" and "path", without the slashes. Without "//" the whole text
    // is the address and the path stays empty.
    auto separator = address.Find("//");
    QosServerEntry server {};
    CopyFixed(server.Name, name);
    CopyFixed(server.IP, separator < 0 ? address : address.Left(separator));
    CopyFixed(server.Path, separator < 0 ? CString() : address.Mid(separator + 2));
    CopyFixed(server.AttrKey, attributeKey ? attributeKey : "");
    server.Backup = static_cast<std::int16_t>(isBackup);
    Service().AddServer(server);
    return 1;
}

int QOSRegisterClassFactory()
{
    return 1;
}
void QOSFiniData()
{
    // Logs out, then drops the servers, the guest and the directory; a later call that needs the
    // directory connects anew.
    Service().Stop();
}

int QOSGetLoginRecord(QosLoginRecord& record)
{
    std::lock_guard guard(Service().lock);
    // Emptied first, so a caller who gets 0 has no values left from an earlier login. Fields not
    // set below stay empty as well.
    record = {};
    if (!Service().account)
        return 0;
    auto& account = *Service().account;
    record.ExchID = account.ExchangeList();
    // Joins the ids with commas and none in front: providers A and B give "A,B".
    for (auto& provider : account.news)
        record.NewsID += (record.NewsID.IsEmpty() ? "" : ",") + CString(provider.id);
    record.LastAuthTime = CTime::GetCurrentTime().Format("%Y%m%d%H%M%S");
    record.RwKey = Service().serviceKey;
    // UserItem is used because the lock is already held; QOSGetUserInfo would take it again. Item
    // 6 isn't worked out there, so it comes from the program's own values or the profile.
    record.DefExch = UserItem(Service(), 6, "");
    record.UserIDFull = account.fullId;
    record.AutoLogoutTime = account.autoLogout;
    for (auto& [key, value] : account.extraValues)
        record.ExtraValues[CString(key)] = value;
    return 1;
}
