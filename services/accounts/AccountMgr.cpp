/*
 * Keeps the user ids with their accounts, passwords and default accounts, and moves them between
 * memory and an XML file named after the active service's user. Load decodes the file, compares
 * its check value and then builds the items; Save writes them back with a new check value. m_items
 * owns the user ids, while m_loaded points to those that came from the file, so a removal has to
 * touch both. Permission queries combine these items with the account lists of the active service.
 */
#include "services/accounts/AccountMgr.h"

#include "libs/program/Common.h"
#include "libs/web/EncryptEngine.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sec/protect.h"
#include "platform/text/mbcs.h"
#include "platform/xml/dom.h"
#include "services/accounts/TradeSvcAccount.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"
#include "util/TextLists.h"

namespace {

constexpr auto FileEnding = "-AccountMgr.xml";
constexpr std::string_view CheckStart = "<Info>", CheckEnd = "</Info>";

// The ampersand has to go first, or those of the entities put in for the other characters would be
// escaped again.
CString Escape(CString text)
{
    for (auto [plain, entity] :
        { std::pair("&", "&amp;"), { "<", "&lt;" }, { ">", "&gt;" }, { "'", "&apos;" }, { "\"", "&quot;" } })
        text.Replace(plain, entity);
    return text;
}

// An empty password stays empty, so it is still recognizable as none in the file.
CString Protect(const CString& password)
{
    return password.IsEmpty() ? CString() : ProtectText(password);
}

const std::vector<AccInfo>& AccountsOf(const CString& uid)
{
    // The function returns a reference, so the empty answer has to outlive the call.
    static const std::vector<AccInfo> none;
    auto* service = GetActiveSvcAccount();
    auto* user = service ? service->FindAccount(uid) : nullptr;
    return user ? user->GetAccounts() : none;
}

}

CAccountMgr* GetAccountMgr()
{
    return dynamic_cast<CAccountMgr*>(DealMgr()->GetAccMgrIF());
}

CString GetPermissionLetter(int accountKind)
{
    constexpr const char* Letters[] = { "S", "F", "HK", "E" };
    // Kinds count from 1, so 2 gives F. A kind outside the table is written as its number, which
    // still keeps the permission keys distinct.
    return accountKind >= 1 && accountKind <= std::ssize(Letters) ? Letters[accountKind - 1]
                                                                  : std::to_string(accountKind);
}

// ---- One user id ----

void CUIDItem::SetPassword(const CString& password)
{
    // An empty password doesn't replace a known one, so AddUIDItem can be called for a known user
    // without having it at hand.
    if (!password.IsEmpty())
        m_password = password;
}

BOOL CUIDItem::AddAccount(const CString& id, BOOL isHidden, const AccInfo& info)
{
    m_accounts.push_back({ id, isHidden, info });
    return TRUE;
}

void CUIDItem::ClearAccounts()
{
    m_accounts.clear();
    m_permissions.clear();
}

void CUIDItem::RenewAccounts(const std::vector<AccInfo>& accounts)
{
    // The hidden flags are looked up in this copy while the list itself is rebuilt. Accounts that
    // are new start out visible.
    auto before = *this;
    // Permissions stay, unlike in ClearAccounts.
    m_accounts.clear();
    for (auto& account : accounts)
        AddAccount(account.id, before.IsAccountHidden(account.id, account.kind), account);
}

// The pointer leads into the vector, so it is good only until accounts are added or cleared.
_AccItem* CUIDItem::GetAccount(int index)
{
    return index >= 0 && index < GetAccountCount() ? &m_accounts[index] : nullptr;
}

BOOL CUIDItem::IsAccountHidden(const CString& id, int kind) const
{
    auto found = std::ranges::find_if(m_accounts, [&](auto& account) { return account.Is(id, kind); });
    return !id.IsEmpty() && found != m_accounts.end() && found->isHidden;
}

bool CUIDItem::HideAccount(const CString& id, int kind, bool isHidden)
{
    auto found = std::ranges::find_if(m_accounts, [&](auto& account) { return account.Is(id, kind); });
    // True only if the account exists and its flag changed. The negated old value equals the new
    // one just when they differ: hiding an account that is already hidden compares false with
    // true.
    return found != m_accounts.end() && !std::exchange(found->isHidden, isHidden) == isHidden;
}

CString CUIDItem::MakePermissionKey(const CString& uid, const CString& account, int kind, int channel)
{
    // User U, account 12, kind 2 and channel 3 give "U_12F_3".
    return FormatText("%s_%s%s_%d", uid, account, GetPermissionLetter(kind), channel);
}

int CUIDItem::GetPermission(const CString& key) const
{
    auto found = m_permissions.find(key);
    // -1 stands for a permission that isn't known, which a stored 0 is not.
    return found == m_permissions.end() ? -1 : found->second;
}

void CUIDItem::Load(const XmlNode& element)
{
    m_uid = element.GetAttribute("ID");
    m_password = UnprotectText(element.GetAttribute("PWD"));
    m_status = element.GetAttributeInt("STATUS", Active);
    m_certificate = { m_uid, element.GetAttribute("KeyPath"), UnprotectText(element.GetAttribute("CaPW")),
        element.GetAttributeInt("CaMethod", CCaItem().method) };
    auto& listed = AccountsOf(m_uid);
    for (auto& node : element.GetChildren()) {
        // In spite of its name, USE holds the hidden flag: 1 means hidden.
        _AccItem item { node.GetAttribute("ID"), node.GetAttributeInt("USE") };
        item.info.kind = node.GetAttributeInt("Kind", GX_ACCOUNT_NONE);
        // The file keeps only id, kind and flag, so the details come from the active service's
        // list. An account missing there is still added with its kind, which preserves its hidden
        // flag for the next save.
        auto found = std::ranges::find_if(listed, [&](auto& account) { return item.Is(account.id, account.kind); });
        AddAccount(item.id, item.isHidden, found == listed.end() ? item.info : *found);
    }
}

CString CUIDItem::Format() const
{
    CString text = FormatText("<UID ID='%s' PWD='%s' STATUS='%d'", Escape(m_uid), Protect(m_password), m_status);
    // Without a key path the certificate's attributes are left out, and Load then falls back to
    // empty texts and the default method.
    if (!m_certificate.keyPath.IsEmpty())
        text.AppendFormat(" KeyPath='%s' CaPW='%s' CaMethod='%d' ", Escape(m_certificate.keyPath),
            Protect(m_certificate.password), m_certificate.method);
    text += ">\n";
    for (auto& account : m_accounts)
        text.AppendFormat(
            "<ACC ID='%s' USE='%d' Kind='%d'/>\n", Escape(account.id), !!account.isHidden, account.info.kind);
    return text + "</UID>\n";
}

// ---- The file ----

BOOL CAccountMgr::Load(const CString& folder)
{
    // Comes before any exit, so a load that fails doesn't leave another user's items behind.
    Clear();
    auto* service = GetActiveSvcAccount();
    if (!service)
        return FALSE;
    m_path = GetFileOfUser(folder, service->UID(), FileEnding);
    // When the given folder has no such file, the path moves to the user root folder, whether or
    // not one exists there. Later saves go to the same place.
    if (auto* config = Services().GetConfig(); config && !PathFileExists(m_path))
        m_path = GetFileOfUser(config->GetUserRootFolder(), service->UID(), FileEnding);
    auto stored = ReadWholeFile(m_path);
    if (!stored && PathFileExists(m_path))
        PutFileAside(m_path, "it can't be read"); // and told now: the next save may come with the end of the program
    auto bytes = stored.value_or("");
    // The encoding must be known before decoding, so its name is sought in the raw first line.
    // Without a match the position is the largest possible one, the comparison fails and the text
    // is read as Big5.
    m_fileText = bytes.find("'gb2312'") < bytes.find('\n') ? FromGbk(bytes) : FromBig5(bytes);
    // Save computes the check value over plain line feeds, so the text has to be brought back to
    // them before it is compared.
    m_fileText.Replace("\r\n", "\n");
    // A missing or wrong check value doesn't stop the load; it is only recorded in m_checkError.
    LoadFileAndCheck();

    XmlDocument document;
    if (!document.LoadText(m_fileText)) {
        // Empty text is what a missing file gives, so there is nothing to put aside then.
        if (!bytes.empty())
            PutFileAside(m_path, document.GetError());
        return FALSE;
    }
    auto users = document.SelectNode("/Data/UIDs");
    for (auto& element : users.GetChildren()) {
        // The raw pointer stays valid while m_items grows, because the vector moves the
        // unique_ptrs and not the items.
        m_loaded.push_back(m_items.emplace_back(std::make_unique<CUIDItem>("", "")).get());
        m_loaded.back()->Load(element);
    }
    auto defaults = document.SelectNode("/Data/DefAcc");
    for (auto& element : defaults.GetChildren()) {
        if (!element.GetAttribute("Type").IsEmpty() && !element.GetAttribute("ID").IsEmpty())
            SetDefAccount(element.GetAttribute("Type"), element.GetAttribute("ID"));
    }
    for (auto& element : document.SelectNode("/Data/AccountSort").GetChildren()) {
        if (auto order = element.GetAttribute("IDs"); !order.IsEmpty())
            m_order = order;
    }
    // Both sections have to be there for a success, while the sort order may be missing. What was
    // read remains in either case.
    return users && defaults;
}

CString CAccountMgr::MakeCheckValue(const CString& text) const
{
    CString digest;
    // The file's name goes into the digest, so the same text under another user's file name
    // doesn't match.
    CEncryptEngine().HashMessage(text + GetFileName(m_path), digest);
    return digest;
}

void CAccountMgr::LoadFileAndCheck()
{
    int start = m_fileText.Find(CheckStart);
    if (start < 0) {
        m_checkError = NoCheckValue;
        WriteProgramLog(LogInformation, "Multi Account - LoadFileAndCheck(): Can't find <Info> tag");
        return;
    }
    auto rest = m_fileText.Mid(start + static_cast<int>(CheckStart.size()));
    // The value covers the text before the Info element. If its end is missing, Find gives -1,
    // which max turns into 0, and an empty text is compared.
    bool isRight = rest.Left(std::max(rest.Find(CheckEnd), 0)) == MakeCheckValue(m_fileText.Left(start));
    m_checkError = isRight ? NoCheckError : WrongCheckValue;
    if (!isRight)
        WriteProgramLog(LogInformation, "Multi Account - LoadFileAndCheck(): Compare hash error");
}

BOOL CAccountMgr::Save(const CString& path) const
{
    // A save would give untrusted ids a fresh check value that matches on the next load, so it is
    // refused while there are some.
    if ((path.IsEmpty() && m_path.IsEmpty()) || HasUntrustedUIDs())
        return FALSE;
    CString text = FormatText("<?xml version='1.0' encoding='%s' ?>\n<Data>\n<UIDs>\n", GetXmlEncoding());
    for (auto& item : m_items)
        text += item->Format();
    text += "</UIDs>\n<DefAcc>\n";
    for (auto& [kind, account] : m_defaults)
        text.AppendFormat("<Account Type='%s' ID='%s' />\n", Escape(kind), Escape(account));
    text.AppendFormat("</DefAcc>\n<AccountSort>\n<Account IDs='%s' />\n</AccountSort>\n", Escape(m_order));
    // The check covers what a reader gets, who can't know the characters that the encoding lacks.
    auto bytes = IsTraditionChinese() ? ToBig5(text) : ToGbk(text);
    auto checkValue = MakeCheckValue(IsTraditionChinese() ? FromBig5(bytes) : FromGbk(bytes));
    // The closing Data tag comes after the check value and isn't covered by it. A given path
    // changes only where the file goes; m_path stays.
    return WriteWholeFile(
        path.IsEmpty() ? m_path : path, bytes + FormatText("%s%s%s\n</Data>\n", CheckStart, checkValue, CheckEnd));
}

void CAccountMgr::DeleteFile() const
{
    ::DeleteFile(m_path);
}

void CAccountMgr::Clear()
{
    // These pointers lead to the items in m_items, so they go first.
    m_loaded.clear();
    m_items.clear();
    m_defaults.clear();
    m_order.Empty();
    m_path.Empty();
    m_fileText.Empty();
}

// ---- User ids ----

CUIDItem* CAccountMgr::AddUIDItem(const CString& uid, const CString& password)
{
    // A user id exists once, whatever its case. The manager keeps the ownership, and the pointer
    // holds until DelUIDItem or Clear.
    if (auto* known = FindUIDItem(uid)) {
        WriteProgramLog(LogInformation, "Multi Account - AddUIDItem(): return UID %s", uid);
        known->SetPassword(password);
        return known;
    }
    WriteProgramLog(LogInformation, "Multi Account - AddUIDItem(): Add UID %s", uid);
    return m_items.emplace_back(std::make_unique<CUIDItem>(uid, password)).get();
}

BOOL CAccountMgr::DelUIDItem(const CString& uid)
{
    auto* item = FindUIDItem(uid);
    if (!item)
        return FALSE;
    WriteProgramLog(LogInformation, "Multi Account - DelUIDItem(): Delete UID %s", uid);
    // Has to precede the next line, which destroys the item that the pointer leads to.
    std::erase(m_loaded, item);
    std::erase_if(m_items, [item](auto& entry) { return entry.get() == item; });
    return TRUE;
}

void CAccountMgr::ForgetUntrustedPasswords()
{
    if (!HasUntrustedUIDs())
        return;
    auto* service = GetActiveSvcAccount();
    for (auto* item : m_loaded) {
        // A user who is logged in keeps the password. Without an active service, all loaded ids
        // lose theirs.
        if (!service || !service->IsLoggedIn(item->GetUID()))
            item->ForgetPassword();
    }
    TrustUIDs();
}

void CAccountMgr::UnhideAll()
{
    for (auto& item : m_items) {
        for (int i = 0; i < item->GetAccountCount(); ++i)
            item->GetAccount(i)->isHidden = FALSE;
    }
}

CUIDItem* CAccountMgr::FindUIDItem(const CString& uid) const
{
    auto found = std::ranges::find_if(m_items, [&](auto& item) { return item->GetUID().CompareNoCase(uid) == 0; });
    return found == m_items.end() ? nullptr : found->get();
}

CUIDItem* CAccountMgr::GetUIDItem(int index) const
{
    return index >= 0 && index < GetUIDCount() ? m_items[index].get() : nullptr;
}

CUIDItem* CAccountMgr::GetLoadedUIDItem(int index) const
{
    return index >= 0 && index < GetLoadedUIDCount() ? m_loaded[index] : nullptr;
}

void CAccountMgr::GetUIDList(CStringArray* userIds)
{
    userIds->RemoveAll();
    for (auto& item : m_items) {
        // Items without a user id are left out, so positions in this list needn't match the
        // indexes of GetUIDItem.
        if (!item->GetUID().IsEmpty())
            userIds->Add(item->GetUID());
    }
}

CString CAccountMgr::GetDefAccount(const CString& kindKey)
{
    auto found = m_defaults.find(kindKey);
    return found == m_defaults.end() ? CString() : found->second;
}

void CAccountMgr::GetAccountSort(CStringArray* accountIds)
{
    accountIds->RemoveAll();
    SplitToArray(m_order, accountIds, ',', TRUE);
}

// ---- Permissions ----

int CAccountMgr::GetAccountPermission(
    const CString& owner, const CString& loginUid, const CString& account, int kind, int channel) const
{
    if (!GetActiveSvcAccount())
        return 0;
    auto* item = FindUIDItem(owner);
    // The test applies only once there are user ids: then the owner must be among them and active.
    // With an empty list the query goes on to the service's accounts.
    if (!m_items.empty() && !(item && item->GetStatus() & CUIDItem::Active))
        return -1;
    // Other channels have their own entry in the permission map. These two take the sign flag of
    // the owner's first account of that kind, whichever account was asked for.
    if (channel != ChannelWeb && channel != ChannelMIT)
        return item ? item->GetPermission(CUIDItem::MakePermissionKey(loginUid, account, kind, channel)) : -1;
    auto& accounts = AccountsOf(owner);
    auto first = std::ranges::find(accounts, kind, &AccInfo::kind);
    return first == accounts.end() ? -1 : first->signFlag;
}

int CAccountMgr::GetMainAccountPermission(int channel) const
{
    auto* service = GetActiveSvcAccount();
    auto* item = service ? FindUIDItem(service->UID()) : nullptr;
    int answer = -1;
    if (!item || !(item->GetStatus() & CUIDItem::Active))
        return answer;
    for (auto& account : AccountsOf(service->UID())) {
        // A 1 from one account settles the matter; otherwise the last account's answer stands. The
        // answers 0, 1, -1 give 1, while 0, -1 give -1.
        if (answer != 1)
            answer = GetAccountPermission(account.uid, account.uid, account.id, account.kind, channel);
    }
    return answer;
}
