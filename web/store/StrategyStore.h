#pragma once

#include "libs/alerts/SymbolAlertData.h"
#include "shell/FrameMgrFeature.h"

// StrategyStoreURL.xml of the installation, read afresh. All empty without one.
struct StrategyStoreFile {
    static StrategyStoreFile Read();

    CString address;
    CString urlList;
    CString key; // shared with the token service
};

class CStrategyStoreURLMgrImp : public IStrategyStoreURLMgr {
public:
    CStrategyStoreURLMgrImp(const CString& userId, const CString& key);

    void SetUrlList(const CString& list) override { m_strUrlList = list; }
    void SetStoreAddress(const CString& address) override { m_strStore = address; }
    void SetEnabled(int isEnabled) override { m_bEnabled = isEnabled; }
    CString GetHomeUrl() const override { return GetPageWithToken(HomeEntry, "Home:"); }
    CString GetMyUrl() const override { return GetPageWithToken(MyEntry, "My:"); }
    CString GetHome() const override { return m_strHome; }
    CString GetStrategyUrl() const override { return GetEntry(StrategyEntry, "strategy:"); }
    CString GetLogout() const override { return m_strLogout; }
    int GetEnabled() const override { return m_bEnabled; }
    bool IsReady() const override { return !m_strUrlList.IsEmpty() && !m_strStore.IsEmpty() && m_bEnabled; }
    bool SplitUrlList() override;
    void RequestToken() override;
    CString GetUserKey() const override { return m_strUserKey; }

    CString GetTokenAddress() const; // with the program's macros still in it
    void TakeTokenReply(const CString& reply);

private:
    enum Entry { TokenEntry, HomeEntry, MyEntry, StrategyEntry, EntryCount };

    CString GetEntry(Entry entry, const char* label) const;
    CString GetPageWithToken(Entry entry, const char* label) const;

    CString m_strToken, m_strHome, m_strLogout;
    std::vector<CString> m_vecUrls;
    CString m_strUrlList, m_strStore;
    int m_bEnabled = 0;
    CString m_strUserKey;
};

// The alerts get a store for each user, since its key is made of the user's id.
class CStrategyStoreFeature : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    void OnLoginState(int) override;
    std::shared_ptr<IStrategyStoreURLMgr> GetStore() const { return m_store && m_store->IsReady() ? m_store : nullptr; }

private:
    CString m_user;
    std::shared_ptr<CStrategyStoreURLMgrImp> m_store;
};
