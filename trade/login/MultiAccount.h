#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/login/LoginForm.h"

class CAccountMgr;
class CTradeSvcAccount;
struct AccInfo;

// The user's accounts under all his user ids: the default of each kind, those that are hidden, their order.
class CMultiAccount : public CLoginForm {
public:
    DECLARE_DYNAMIC(CMultiAccount)

    CMultiAccount(CAccountMgr& store, CTradeSvcAccount& service, CWnd* parent);
    bool NeedsNewLogin() const { return m_needsNewLogin; } // the file has changed, and only a login applies it

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    struct Row;

    bool IsLoggedIn() const; // else the store has gone with the login
    std::vector<AccInfo> ListAccounts() const;
    std::vector<Row*> GetRows();
    CString GetShownDefault(int kind) const; // the first one, until the user has chosen
    void Fill();
    bool IsDefaultAway(const CString& kindKey) const;
    bool HasOneDefaultOfEachKind();
    void TakeRows();
    void SaveAndEnd();
    void EndForNewLogin();
    void OnRemove(NMHDR* notice, LRESULT* result);
    void OnAddButton();
    void OnVertifyButton();
    void OnSortButton();
    void OnUnhideButton();

    CAccountMgr& m_store;
    CTradeSvcAccount& m_service;
    CQotReportCtrl m_grid;
    std::vector<CString> m_removedUids;
    bool m_isChanged = false;
    bool m_needsNewLogin = false;

    DECLARE_MESSAGE_MAP()
};

// Asks for the passwords of up to three stored user ids. IDOK: they were right, or wrong for the third time.
class CMultiAccountVertify : public CLoginForm {
public:
    DECLARE_DYNAMIC(CMultiAccountVertify)

    CMultiAccountVertify(const CAccountMgr& store, CWnd* parent);
    bool IsVerified() const { return m_isVerified; }

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    const CAccountMgr& m_store;
    std::vector<CString> m_askedUids;
    bool m_isVerified = false;
};
