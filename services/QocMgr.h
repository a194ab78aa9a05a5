#pragma once

#include "platform/afx.h"
#include "platform/sync/waitable.h"

class CLoginInfo;
class CLoginSetting;
class CMgrAlert;
class CMgrDde;
class CMgrGx2;
class CMgrMsg;
class CMgrObj;
class CMgrQos;
class CMgrRTD;
class CMgrRw;
class CMgrRwQuote;
class CMgrVel;
class CQoAlertMgr;
class CRssNewsMgr;
class IAlertMgr;
class ILoginDialogs;
class IServiceHost;

// What the application tells its services before they start.
struct ServiceStart {
    CString version;
    CString language; // as the login service names it
    CString languageCode = "TW"; // or "CN"
    bool isTradeLogin = false; // the trade service carries the user's login
};

// Owner of the nine service managers and of the thread on which their libraries start and end. One object, in the
// service table.
class CQocMgr {
public:
    CQocMgr();
    virtual ~CQocMgr();
    CQocMgr(const CQocMgr&) = delete;
    CQocMgr& operator=(const CQocMgr&) = delete;

    CMgrQos* Qos();
    CMgrRw* Rw();
    CMgrGx2* Gx2();
    CMgrMsg* Msg();
    CMgrDde* Dde();
    CMgrAlert* Alert();
    CMgrVel* Vel();
    CMgrRwQuote* RwQuote();
    CMgrRTD* Rtd();
    CLoginSetting* LoginSetting();
    CLoginInfo* LoginInfo();

    // Frames and dialogs, while they exist.
    void SetHost(IServiceHost* host) { m_host = host; }
    IServiceHost* GetHost() const { return m_host; }
    void SetLoginDialogs(ILoginDialogs* dialogs) { m_dialogs = dialogs; }
    ILoginDialogs* GetLoginDialogs() const { return m_dialogs; }

    void SetStart(ServiceStart start) { m_start = std::move(start); }
    const ServiceStart& GetStart() const { return m_start; }
    const CString& GetLocalAddress() const { return m_localAddress; }
    const CString& GetStartTextA() const { return m_startTextA; }
    const CString& GetStartTextB() const { return m_startTextB; }

    // In this order; FALSE ends the program, after a message to the user.
    BOOL StartServices();
    BOOL InitPos(CWnd* parent);
    void StopServices();

    IAlertMgr* GetAlertMgrInterface();
    void ResetAlertFolders();
    CRssNewsMgr* GetRssNewsMgr(); // made at the first call; null: no news
    // What was downloaded for the end of the program; nothing runs that the publisher hasn't signed. Whether the
    // program starts again; the user shall read the problem, if there is one.
    bool LaunchPendingUpgrade(const CString& path, CString& problem);

protected:
    // The managers in the order of their phases.
    virtual std::vector<CMgrObj*> GetManagers();
    virtual void ShowStartFailure();

private:
    struct Members;
    struct ServiceThreadEvents;

    void ServiceThread();
    void RunFirstPhase();
    BOOL StartServiceThread();
    void StopServiceThread();

    std::unique_ptr<Members> m_members;
    std::vector<CMgrObj*> m_sequence;
    std::shared_ptr<CRssNewsMgr> m_rssNews;
    IServiceHost* m_host = nullptr;
    ILoginDialogs* m_dialogs = nullptr;
    ServiceStart m_start;
    CString m_localAddress;
    CString m_startTextA;
    CString m_startTextB;
    HANDLE m_thread = nullptr;
    std::unique_ptr<ServiceThreadEvents> m_events;
    bool m_hasStarted = false; // written before the ready event
    bool m_hasFailed = false; // a manager, not only one that asked to stop
};

// Members of the one owner; null before and after it.
CMgrQos* GetMgrQos();
CMgrRw* GetMgrRw();
CMgrGx2* GetMgrGx2();
CMgrMsg* GetMgrMsg();
CMgrDde* GetMgrDde();
CQoAlertMgr* GetMgrAlert();
CMgrVel* GetMgrVel();
CMgrRTD* GetMgrRTD();
CLoginSetting* GetLoginSetting();
// Null when there are no frames.
IServiceHost* GetServiceHost();
ILoginDialogs& GetLoginDialogs();
// The trade service carries the user's login.
bool IsTradeLoginMode();
CString GetApplicationId();
