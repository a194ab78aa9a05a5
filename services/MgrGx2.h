#pragma once

#include "libs/broker/gxlogin.h"
#include "libs/broker/GxObj.h"
#include "services/accounts/TradeSvcQoc2.h"
#include "services/MgrObj.h"

#include <map>

class CMenu;

// The trade services of the installation: their logins, states and notices. "Index" is the place of a service, "id" its
// trade-service id (TSID). What waits for the broker keeps the windows alive.
class CMgrGx2 : public CMgrObj {
public:
    enum State {
        Idle = GXP_IDLE,
        LoggingIn = GXP_LOGGING_IN,
        LoggedIn = GXP_LOGGED_IN,
        WithReports = GXP_WITH_REPORTS
    };
    // Failures that the user knows of already.
    enum QuietError { LoginAborted = -1, LoginTimedOut = -2, AlreadyWaiting = -1002 };

    CMgrGx2();
    ~CMgrGx2() override;

    int InitPre(int* go) override;
    int InitPos(CWnd* parent) override;
    int TermPre() override;
    int TermPos() override;

    // As the manager of the user's login; reason 0 asks before a logout.
    int Connect(int on, int reason) override;
    int GetConnState() const override; // of the active service, at most LoggedIn
    void SetConnState(int state) override { SetTradeConnState(0, state); }

    // Services
    void RestartServices(); // after one has failed to start; before any login
    int GetTradeServiceCount() const { return static_cast<int>(m_services.size()); }
    CString GetTSID(int index) const; // empty for a bad index
    CString GetTradeServiceName(int index) const;
    ITSObject* GetTSObject(int index) const;
    int FindTradeServiceIndex(const CString& id) const; // -1 when unknown
    // Of the main login's answer; without a name its user id.
    CString GetTradeServiceText(int index, const CString& name = {}) const;
    bool GetLoginServer(CString& name, CString& path, int index) const;
    int TradeConnState(int index) const;
    void SetTradeConnState(int index, int state);
    bool IsMITAuthorized() const { return GetTradeServiceText(0, "MIT") != "N"; }

    // The lists of held symbols are read anew. An empty id: of all services. False for an unknown one.
    // An account's holdings may have changed; those of all, where none is named.
    bool NotifyTradeService(const CString& id, int accountKind, const CString& account = {});
    bool MarkForRefresh(int index, int group, const CString& account); // account kinds, and 4 for emerging stocks
    void WakeDateKeepers();

    // Why the last login, password change or signature check failed.
    const CString& GetLastErrorMsg() const { return m_lastErrorMsg; }
    int GetLastErrorCode() const { return m_lastErrorCode; } // a QuietError or a GXP_RESULT
    bool WasRefused() const; // by the broker, who else was not reached, or silent
    bool WasLoginWrong() const { return m_lastCodeText == GXP_CODE_WRONG_LOGIN; } // the id or the password
    int GetLastLoginResult() const { return m_lastLoginResult; } // GXP_UPDATE_FIRST
    void ClearLastError();
    CRequestTracker& GetRequestTracker() { return m_tracker; } // waits while one of them runs

    // Take SwitchTradeLogin for the main user id, LoginFurtherUID for a new one beside it, SetUIDLogin for one that the
    // account store has, LoginTradeService for a market with a login of its own.
    bool SwitchTradeLogin(int index, bool on, bool isSilent); // by the login dialog, or silently by the stored entries
    void LogoutAll(); // silently
    // For the login dialog, with the entries of the login settings or those given. Trading begins with LoggedIn.
    bool HandleConn(int index);
    bool HandleConnUID(const CString& id, const CString& uid, const CString& password);
    void CheckAccounts(int index); // the broker's notices, after a completed login
    void SetupCA(int index, const CString& uid = {}); // tries the certificates of a user id, or of all

    // While logged in
    bool LoginTradeService(const CString& id, const GXP_LOGIN_INFO& login); // until the logout
    // It joins the account store, and so comes back with each main login.
    bool LoginFurtherUID(const CString& id, const CString& uid, const CString& password);
    // Without a password it asks for one.
    bool SetUIDLogin(
        const CString& id, const CString& uid, const CString& password, CWnd* owner, GXP_LOGINKIND kind = GXP_LOGIN_ID);
    bool LogOutUID(const CString& id, const CString& uid);
    void RefreshAccounts(int index); // after a change of who is logged in or what is hidden
    bool ChangePwd(int index, const CString& password, const char* old, const CString& uid); // old: null when known
    // With which it has logged in. Empty after a change without an answer, when it may be any of several.
    CString GetPassword(int index, const CString& uid);
    bool MayBePassword(int index, const CString& uid, const CString& password) const; // after such a change
    bool AskForNewPassword(int index, const CString& uid, bool isFirstLogin); // false: it keeps its one
    // After a change outside the program, in a box that waits for him. His accounts and touch orders stay.
    void AskForPasswordInForce(int index, const CString& uid, const CSecret& outdated);
    bool SignCheck(ITSObject* service, const GXP_CAINFO& certificate);

    bool FillTradeMenu(CMenu& menu);
    // Only for WM_TRADESESSION.
    void AddNotifyWnd(int message, HWND window);

private:
    struct Service {
        std::unique_ptr<CTradeSvcQoc2> keeper;
        std::map<CString, CString> texts;
        std::vector<CString> firstLogins; // user ids whose password is still the broker's
        std::vector<CString> heardAccounts; // whose reports are referenced
        std::map<CString, std::vector<CSecret>> possiblePasswords; // by user id, after a change without an answer
        std::map<CString, HWND> passwordBoxes; // by user id, until he has answered; null while he types
    };

    Service* At(int index);
    const Service* At(int index) const { return const_cast<CMgrGx2*>(this)->At(index); }
    CComPtr<ITSResult> Await(ITSRequest* request);
    void TakeServices();
    bool RequireFirstPasswords(int index);
    void RenewPassword(int index, const CString& uid, const CSecret& outdated, GXP_LOGINKIND kind, bool isAgreed);
    void ReplacePassword(
        int index, const CString& uid, bool isMain, const std::vector<CSecret>& old, const CString& fresh);
    bool DoTradeConnect(int index, bool isSilent);
    bool LogIn(int index, GXP_LOGIN_INFO login);
    bool TryLogin(int index, const GXP_LOGIN_INFO& login, int serial);
    void TakeLogin(int index, const ITSResultLogin& login);
    void HandOverAccounts(int index);
    void HearAccounts(int index, const std::vector<AccInfo>& accounts);
    void StartTrading(int index);
    void LogOut(int index);
    void OnSessionEnded(int index, const CString& uid);
    void OnPasswordRefused(int index, const GXP_NOTIFY& notice);
    LRESULT OnNotify(WPARAM, LPARAM);

    std::vector<Service> m_services;
    CTradeSvcAccountVector m_accounts;
    CString m_lastErrorMsg;
    CString m_lastCodeText; // of the broker
    CString m_lastUid; // as the broker has named the user of the last login
    int m_lastErrorCode = 0;
    int m_lastLoginResult = 0;
    std::vector<HWND> m_notifyWnds;
    CRequestTracker m_tracker;

    DECLARE_MESSAGE_MAP()
};

CString DescribeServiceFailures(); // why trade services have not started; empty where all have
