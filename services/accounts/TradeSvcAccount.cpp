#include "services/accounts/TradeSvcAccount.h"

#include "libs/files/UserFile.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "platform/file/path.h"
#include "platform/text/mbcs.h"
#include "platform/xml/dom.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "util/Services.h"

namespace {

constexpr auto BrokerCode = "QNV";

template <class Item> Item* At(const std::vector<std::unique_ptr<Item>>& items, int index)
{
    return index >= 0 && index < std::ssize(items) ? items[index].get() : nullptr;
}

bool HasSameId(const AccInfo& first, const AccInfo& second)
{
    return CString(first.id).CompareNoCase(second.id) == 0;
}

}

CString GetFileOfUser(const CString& folder, const CString& uid, const char* ending)
{
    return uid.IsEmpty() || uid.FindOneOf("/\\") >= 0 ? CString() : folder + "\\" + uid + ending;
}

CTradeSvcAccount* GetActiveSvcAccount()
{
    auto* services = Services().GetTradeSvcAccounts();
    return services ? services->FindByTSID(DealMgr()->GetActServiceTSID()) : nullptr;
}

std::optional<std::string> BuildEncryptedPwdParam(
    CString& headers, const CString& uid, const CString& account, const CString& symbol, WebProof kind)
{
    auto* service = GetActiveSvcAccount();
    if (!service)
        return {};
    auto source = uid;
    if (auto* sessions = GetMgrGx2(); kind == WebProof::Password)
        source = sessions ? sessions->GetPassword(sessions->FindTradeServiceIndex(service->TSID()), source) : CString();
    CString time, proof;
    if (source.IsEmpty() || !CTradeUtility::EncryptMessage(source, time, proof))
        return {};
    headers = service->BuildWebHeaders(uid, account, symbol);
    return CTradeUtility::EncryptData(FormatText("time=%s&pwd=%s", time.Trim(), proof.Trim()), headers);
}

CString CUserAcc::GetFuturesPassword() const
{
    auto account = std::ranges::find(m_accounts, GX_ACCOUNT_FUTOPT, &AccInfo::kind);
    return account == m_accounts.end() ? CString() : CString(account->password);
}

const GXP_CAINFO* CUserAcc::GetCAInfo(int index) const
{
    return index >= 0 && index < GetCAInfoCount() ? &m_certificates[index] : nullptr;
}

// ---- Users ----

CUserAcc* CTradeSvcAccount::GetUserAt(int index) const
{
    return At(m_users, index);
}

CUserAcc* CTradeSvcAccount::FindAccount(const CString& uid) const
{
    auto found = std::ranges::find(m_users, uid, &CUserAcc::m_uid);
    return found == m_users.end() ? nullptr : found->get();
}

int CTradeSvcAccount::AddUser(const CString& uid, const CString& dispUid)
{
    if (!FindAccount(uid))
        m_users.push_back(std::make_unique<CUserAcc>(uid, dispUid));
    return 1;
}

int CTradeSvcAccount::RemoveUser(const CString& uid, BOOL removesEntry)
{
    auto* user = FindAccount(uid);
    if (!user)
        return 1;
    if (removesEntry || user->m_isLeaving) // no window waits for him
        DealMgr()->GetLogins(TSID()).GetPlaces().ForgetAfterLogout(uid);
    user->m_accounts.clear();
    user->m_certificates.clear();
    if (removesEntry)
        std::erase_if(m_users, [user](auto& entry) { return entry.get() == user; });
    return 1;
}

void CTradeSvcAccount::ForgetAfterLogout(const CString& uid)
{
    if (auto* user = FindAccount(uid))
        user->m_isLeaving = true;
}

int CTradeSvcAccount::ClearUsers(BOOL removesEntries)
{
    for (auto& user : m_users)
        RemoveUser(user->m_uid, FALSE);
    if (removesEntries)
        m_users.clear();
    return 1;
}

int CTradeSvcAccount::SwapUsers(const CString& first, const CString& second)
{
    auto one = std::ranges::find(m_users, first, &CUserAcc::m_uid);
    auto other = std::ranges::find(m_users, second, &CUserAcc::m_uid);
    if (one == m_users.end() || other == m_users.end())
        return 0;
    std::iter_swap(one, other);
    return 1;
}

// ---- Accounts ----

int CTradeSvcAccount::AddAccount(const AccInfo* account)
{
    AddUser(account->uid, account->dispUid);
    auto& accounts = FindAccount(account->uid)->m_accounts;
    auto known = std::ranges::find_if(
        accounts, [&](auto& other) { return other.kind == account->kind && HasSameId(other, *account); });
    if (known == accounts.end())
        accounts.push_back(*account);
    else
        *known = *account;
    return 1;
}

int CTradeSvcAccount::HasAccount(int kind, const CString& id, BOOL isPrefix) const
{
    auto fits = [&](const AccInfo& account) {
        return account.kind == kind
            && (isPrefix ? std::string_view(account.id).starts_with(id.Std()) : id == account.id);
    };
    return std::ranges::any_of(m_users, [&](auto& user) { return std::ranges::any_of(user->m_accounts, fits); });
}

std::vector<AccInfo> CTradeSvcAccount::ListAccounts() const
{
    std::vector<AccInfo> accounts;
    for (auto& user : m_users)
        accounts.insert(accounts.end(), user->m_accounts.begin(), user->m_accounts.end());
    return accounts;
}

const AccInfo* CTradeSvcAccount::FindAccountRecord(const CString& id, int kind) const
{
    auto isMeant = [&](auto& account) { return id == account.id && (kind == GX_ACCOUNT_NONE || kind == account.kind); };
    for (auto& user : m_users) {
        auto found = std::ranges::find_if(user->m_accounts, isMeant);
        if (found != user->m_accounts.end())
            return &*found;
    }
    return nullptr;
}

void CTradeSvcAccount::ReplacePassword(const CString& uid, const std::vector<CSecret>& old, const CString& fresh)
{
    auto* user = FindAccount(uid);
    if (!user)
        return;
    for (auto& account : user->m_accounts) {
        CSecret own(account.password);
        if (own.IsEmpty() || std::ranges::count(old, own))
            CopyFixed(account.password, fresh);
    }
}

int CTradeSvcAccount::AddCAInfo(const CString& uid, const GXP_CAINFO& certificate)
{
    if (auto* user = FindAccount(uid)) {
        std::erase_if(user->m_certificates, [&](auto& other) { return other.type == certificate.type; });
        user->m_certificates.push_back(certificate);
    }
    return 1;
}

void CTradeSvcAccount::SetAuthKey(const CString& uid, const CString& key)
{
    if (auto* user = FindAccount(uid))
        user->m_authKey = key;
}

int CTradeSvcAccount::IsLoggedIn(const CString& uid) const
{
    auto* user = FindAccount(uid);
    return user ? user->m_isLoggedIn : 0;
}

CUserAcc* CTradeSvcAccount::SetLoggedIn(const CString& uid, int state)
{
    auto* user = FindAccount(uid);
    if (user) {
        user->m_isLoggedIn = state;
        user->m_isLeaving &= !state;
    }
    return user;
}

CString CTradeSvcAccount::BuildWebHeaders(const CString& uid, const CString& account, const CString& symbol) const
{
    auto* user = FindAccount(uid);
    if (!user)
        return {};
    const std::pair<const char*, CString> values[] = { { "UIDMAIN", m_mainUid }, { "UID", uid }, { "AID", account },
        { "AUTHKEY", user->m_authKey }, { "BID", BrokerCode }, { "STKID", symbol } };
    CString headers;
    for (auto& [name, value] : values) {
        if (auto line = value.SpanExcluding("\r\n"); !line.IsEmpty())
            headers.AppendFormat("X-KV-%s: %s\r\n", name, line);
    }
    return headers;
}

// ---- The file ----

CString CTradeSvcAccount::GetUIDFile() const
{
    return GetFileOfUser(GetProgramFolder() + "\\USER\\UID", m_mainUid, ".uid");
}

int CTradeSvcAccount::LoadUIDFile()
{
    XmlDocument document;
    m_hasStoredUsers = LoadUserFile(document, GetUIDFile(), "TSUID");
    if (!m_hasStoredUsers)
        return 0;
    for (auto& node : document.GetRoot().GetChildren("Assoc")) {
        if (!node.GetAttribute("UID").IsEmpty() && !node.GetAttribute("DispUID").IsEmpty())
            AddUser(node.GetAttribute("UID"), node.GetAttribute("DispUID"));
    }
    return 1;
}

int CTradeSvcAccount::SaveUIDFile()
{
    if (m_users.size() <= 1 && !m_hasStoredUsers) // else the user has removed the last of them
        return 1;
    auto* main = FindAccount(m_mainUid);
    auto path = GetUIDFile();
    if (!main || path.IsEmpty() || !CreateFolder(GetFolderOf(path)))
        return 0;
    auto describe = [](XmlNode node, const CUserAcc& user) {
        node.SetAttribute("UID", user.m_uid);
        node.SetAttribute("DispUID", user.m_dispUid);
    };
    XmlDocument document;
    describe(document.CreateRoot("TSUID"), *main);
    for (auto& user : m_users) {
        if (user.get() != main && !user->m_isLeaving)
            describe(document.GetRoot().AddChild("Assoc"), *user);
    }
    bool isSaved = document.SaveFile(path, "big5", true);
    m_hasStoredUsers |= isSaved;
    return isSaved;
}

// ---- All services ----

CTradeSvcAccount* CTradeSvcAccountVector::GetAt(int index) const
{
    return At(m_services, index);
}

CTradeSvcAccount* CTradeSvcAccountVector::FindByTSID(const CString& tsid) const
{
    auto found = std::ranges::find_if(m_services, [&](auto& service) { return service->TSID() == tsid; });
    return found == m_services.end() ? nullptr : found->get();
}

int CTradeSvcAccountVector::AddService(const CString& tsid)
{
    if (!FindByTSID(tsid))
        m_services.emplace_back(std::make_unique<CTradeSvcAccount>())->TSID(tsid);
    return 1;
}

int CTradeSvcAccountVector::SetServiceName(const CString& tsid, const CString& name)
{
    auto* service = FindByTSID(tsid);
    if (service)
        service->ServiceName(name);
    return service != nullptr;
}

int CTradeSvcAccountVector::GetUserCount(const CString& tsid) const
{
    auto* service = FindByTSID(tsid);
    return service ? service->GetUserCount() : 0;
}

int CTradeSvcAccountVector::HasAccount(int kind, const CString& id, BOOL isPrefix) const
{
    return std::ranges::any_of(m_services, [&](auto& service) { return service->HasAccount(kind, id, isPrefix); });
}
