#pragma once

#include "libs/qoUtil/RequestTracker.h"
#include "services/MgrObj.h"

#include <map>

class CMenu;

constexpr UINT WM_TRADESESSION = WM_USER + 0x96;

// The trade services of the installation: their logins, states and notices. "Index" is the place of a service, "id" its
// trade-service id (TSID).
class CMgrGx2 : public CMgrObj {
public:
    enum State { Idle = 0, LoggingIn = 1, LoggedIn = 2, WithReports = 3 };

    CMgrGx2();

    int InitPre(int* go) override;
    int InitPos(CWnd* parent) override;
    int TermPre() override;
    int TermPos() override;

    // As the manager of the user's login; reason 0 asks before a logout.
    int Connect(int on, int reason) override;
    int GetConnState() const override; // of the active service
    void SetConnState(int state) override { SetTradeConnState(0, state, 0); }

    // Services
    int GetTradeServiceCount() const { return static_cast<int>(m_services.size()); }
    CString GetTSID(int index) const; // empty for a bad index
    CString GetTradeServiceName(int index) const;
    int FindTradeServiceIndex(const CString& id) const; // -1 when unknown
    CString GetTradeServiceText(
        int index, const CString& name = {}) const; // of the login's answer; "" = its account text
    int GetLoginServer(CString& name, CString& path, int index, int = 0) const;
    int TradeConnState(int index) const;
    void SetTradeConnState(int index, int state, int isForced);
    bool IsMITAuthorized() const { return GetTradeServiceText(0, "MIT") != "N"; }

    // Why the last login, password change or signature check failed.
    const CString& GetLastErrorMsg() const { return m_lastErrorMsg; }
    int GetLastErrorCode() const { return m_lastErrorCode; } // -1002, -2, -1: show no box
    int GetLastLoginResult() const { return m_lastLoginResult; } // 17: the program must be updated first
    CRequestTracker& GetRequestTracker() { return m_tracker; } // waits while a login runs

    // Logging in runs the login dialog of the service.
    int SwitchTradeLogin(int index, int on, int isSilent);
    void LogoutAll(); // silently

    BOOL FillTradeMenu(CMenu& menu);
    // 1174: a receiver of WM_TRADESESSION.
    void AddNotifyWnd(int message, HWND window);

private:
    struct Service {
        CString id;
        CString name;
        int state = Idle;
        std::map<CString, CString> texts;
    };

    LRESULT OnNotify(WPARAM kind, LPARAM record);
    const Service* At(int index) const;

    std::vector<Service> m_services;
    CString m_lastErrorMsg;
    int m_lastErrorCode = 0;
    int m_lastLoginResult = 0;
    std::vector<HWND> m_notifyWnds;
    CRequestTracker m_tracker;

    DECLARE_MESSAGE_MAP()
};
