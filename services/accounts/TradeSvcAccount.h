#pragma once

#include "libs/broker/gxrecords.h"
#include "platform/sec/secret.h"

#include <memory>
#include <optional>

// Who is logged in to which trade service, with which accounts. User-interface thread. User ids and service ids are
// compared exactly.

// One user id of a client.
class CUserAcc {
public:
    CUserAcc(const CString& uid, const CString& dispUid)
        : m_uid(uid)
        , m_dispUid(dispUid)
    {
    }

    const CString& GetUID() const { return m_uid; }
    const CString& GetDispUID() const { return m_dispUid; }
    int IsLoggedIn() const { return m_isLoggedIn; }
    const std::vector<AccInfo>& GetAccounts() const { return m_accounts; } // in the order of their arrival
    CString GetFuturesPassword() const; // they may have one of their own. Empty: he has no such account
    int GetCAInfoCount() const { return static_cast<int>(m_certificates.size()); }
    const GXP_CAINFO* GetCAInfo(int index) const;

private:
    friend class CTradeSvcAccount;

    CString m_uid;
    CString m_dispUid;
    CString m_authKey;
    int m_isLoggedIn = 0;
    bool m_isLeaving = false;
    std::vector<AccInfo> m_accounts;
    std::vector<GXP_CAINFO> m_certificates;
};

// Its texts are read with an empty argument and set with any other.
class CTradeService {
public:
    virtual ~CTradeService() = default;
    CString TSID(const CString& value = {}) { return Property(m_tsid, value); }
    CString ServiceName(const CString& value = {}) { return Property(m_name, value); }

protected:
    static CString Property(CString& member, const CString& value) { return value.IsEmpty() ? member : member = value; }

private:
    CString m_tsid;
    CString m_name;
};

class CTradeSvcAccount : public CTradeService {
public:
    CString UID(const CString& value = {}) { return Property(m_mainUid, value); } // the first that logged in
    int MultiUID() const { return m_multiUid; } // 0: the client may manage no further ids
    void SetMultiUID(int count) { m_multiUid = count; }

    int GetUserCount() const { return static_cast<int>(m_users.size()); }
    CUserAcc* GetUserAt(int index) const;
    CUserAcc* FindAccount(const CString& uid) const;
    int AddUser(const CString& uid, const CString& dispUid);
    int RemoveUser(const CString& uid, BOOL removesEntry); // without the flag it stays, empty
    void ForgetAfterLogout(const CString& uid); // unless he logs in once more before it
    int ClearUsers(BOOL removesEntries);
    int SwapUsers(const CString& first, const CString& second);

    int AddAccount(const AccInfo* account); // replaces the same account of its user
    int HasAccount(int kind, const CString& id, BOOL isPrefix) const;
    std::vector<AccInfo> ListAccounts() const; // of all users, also the hidden ones
    const AccInfo* FindAccountRecord(const CString& id, int kind = GX_ACCOUNT_NONE) const;
    // Where it is one of the old ones, or unknown: a market may have a password of its own.
    void ReplacePassword(const CString& uid, const std::vector<CSecret>& old, const CString& fresh);

    int AddCAInfo(const CString& uid, const GXP_CAINFO& certificate); // replaces that for the same kind of account
    void SetAuthKey(const CString& uid, const CString& key);
    int IsLoggedIn(const CString& uid) const;
    CUserAcc* SetLoggedIn(const CString& uid, int state);

    // What shows that client to the broker's web pages.
    CString BuildWebHeaders(const CString& uid, const CString& account, const CString& symbol) const;

    // The further user ids that go with the main one.
    int ExchangeUIDFile(BOOL isLoad) { return isLoad ? LoadUIDFile() : SaveUIDFile(); }
    int LoadUIDFile();
    int SaveUIDFile();

private:
    CString GetUIDFile() const;

    CString m_mainUid;
    int m_multiUid = 0;
    bool m_hasStoredUsers = false;
    std::vector<std::unique_ptr<CUserAcc>> m_users;
};

class CTradeSvcAccountVector {
public:
    int GetSize() const { return static_cast<int>(m_services.size()); }
    CTradeSvcAccount* GetAt(int index) const;
    CTradeSvcAccount* FindByTSID(const CString& tsid) const;
    int AddService(const CString& tsid);
    int SetServiceName(const CString& tsid, const CString& name);
    int GetUserCount(const CString& tsid) const;
    int HasAccount(int kind, const CString& id, BOOL isPrefix) const;

private:
    std::vector<std::unique_ptr<CTradeSvcAccount>> m_services;
};

// Of the active trade service; null without one.
CTradeSvcAccount* GetActiveSvcAccount();

enum class WebProof { UserId, Password }; // of the trade login

// The enciphered form with which the broker's pages are opened for a client, and the headers that go with it. Nothing,
// and the headers as they were, without an active service, its key or what the proof is made from.
std::optional<std::string> BuildEncryptedPwdParam(CString& headers, const CString& uid, const CString& account,
    const CString& symbol = {}, WebProof proof = WebProof::UserId);

// A file named after a user id, which came from the network. Empty when the id would lead out of the folder.
CString GetFileOfUser(const CString& folder, const CString& uid, const char* ending);
