#pragma once

#include "libs/orders/DealMgr.h"
#include "platform/sec/secret.h"

class XmlNode;

// Ways to trade that the broker allows account by account.
enum TradeChannel : int { ChannelWeb = 1, ChannelMIT = 2, ChannelCompanion = 3, ChannelAPI = 4 };

CString GetPermissionLetter(int accountKind);

struct _AccItem {
    CString id;
    BOOL isHidden = TRUE; // from trading
    AccInfo info; // nothing but its kind while the broker hasn't listed the account

    // Accounts in several markets may have one number. Older files tell no kind.
    bool Is(const CString& other, int kind) const
    {
        return id == other && (info.kind == kind || info.kind == GX_ACCOUNT_NONE);
    }
};

// Kept for the user; nothing here reads it.
struct CCaItem {
    CString uid;
    CString keyPath;
    CSecret password;
    int method = 1; // asks for the password 0 never, 1 at the first order, 2 at each
};

// A user id that is logged in together with the main one.
class CUIDItem {
public:
    enum Status { Active = 1, MarkedForRemoval = 2 };

    CUIDItem(const CString& uid, const CString& password)
        : m_uid(uid)
        , m_password(password)
    {
    }

    const CString& GetUID() const { return m_uid; }
    const CString& GetPassword() const { return m_password; }
    void SetPassword(const CString& password); // an empty one changes nothing
    void ForgetPassword() { m_password = {}; }
    int GetStatus() const { return m_status; }
    void SetStatus(int status) { m_status = status; }

    BOOL AddAccount(const CString& id, BOOL isHidden, const AccInfo& info);
    void ClearAccounts(); // and their permissions
    void RenewAccounts(const std::vector<AccInfo>& accounts); // hidden marks and permissions stay
    int GetAccountCount() const { return static_cast<int>(m_accounts.size()); }
    _AccItem* GetAccount(int index);
    BOOL IsAccountHidden(const CString& id, int kind) const;
    bool HideAccount(const CString& id, int kind, bool isHidden); // true: that is a change

    static CString MakePermissionKey(const CString& uid, const CString& account, int kind, int channel);
    void SetPermission(const CString& key, int value) { m_permissions[key] = value; }
    int GetPermission(const CString& key) const; // -1: unknown

    void Load(const XmlNode& element);
    CString Format() const;

private:
    CString m_uid;
    CSecret m_password;
    int m_status = Active;
    CCaItem m_certificate;
    std::deque<_AccItem> m_accounts;
    std::map<CString, int> m_permissions;
};

// The user ids of a client with their passwords and accounts, his default accounts and their order. User ids are
// compared without regard to case.
class CAccountMgr : public IAccountMgr {
public:
    enum CheckError : UINT {
        NoCheckError = 0,
        NoCheckValue = 47781,
        WrongCheckValue = 47782
    }; // the last two are texts

    BOOL Load(const CString& folder); // that of the active service's main user id
    BOOL Save(const CString& path = {}) const; // refused while it has untrusted user ids
    void DeleteFile() const;
    void Clear(); // the file stays, and isn't written any more
    int GetCheckError() const { return m_checkError; } // a file that fails its check is loaded all the same
    // Further user ids from such a file. They are not logged in, and a save would vouch for them.
    bool HasUntrustedUIDs() const { return m_checkError && m_loaded.size() > 1; }
    void TrustUIDs() { m_checkError = NoCheckError; } // the user has proved to know them
    void ForgetUntrustedPasswords(); // the user ids stay, and log in once he types theirs
    void UnhideAll();

    CUIDItem* AddUIDItem(const CString& uid, const CString& password); // or the one that is there
    BOOL DelUIDItem(const CString& uid);
    CUIDItem* FindUIDItem(const CString& uid) const;
    int GetUIDCount() const { return static_cast<int>(m_items.size()); }
    CUIDItem* GetUIDItem(int index) const;
    int GetLoadedUIDCount() const { return static_cast<int>(m_loaded.size()); }
    CUIDItem* GetLoadedUIDItem(int index) const;
    void GetUIDList(CStringArray* userIds) override;

    CString GetDefAccount(const CString& kindKey) override;
    void SetDefAccount(const CString& kindKey, const CString& account) { m_defaults[kindKey] = account; }
    void GetAccountSort(CStringArray* accountIds) override;
    void SetAccountSort(const CString& accountIds) { m_order = accountIds; }

    // 1 allowed, 0 not, -1 unknown.
    int GetAccountPermission(
        const CString& owner, const CString& loginUid, const CString& account, int kind, int channel) const;
    int GetMainAccountPermission(int channel) const;

private:
    void LoadFileAndCheck();
    CString MakeCheckValue(const CString& text) const;

    std::vector<std::unique_ptr<CUIDItem>> m_items;
    std::vector<CUIDItem*> m_loaded;
    std::map<CString, CString> m_defaults;
    CString m_order;
    CString m_path;
    CString m_fileText;
    int m_checkError = NoCheckError;
};

// The program's store; null before and after it.
CAccountMgr* GetAccountMgr();
