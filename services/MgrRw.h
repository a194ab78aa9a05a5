#pragma once

#include "libs/alerts/AlertHit.h"
#include "libs/market/rwtypes.h"
#include "libs/program/TaskQueue.h"
#include "libs/quotes/DataNotify.h"
#include "services/MgrObj.h"

#include <mutex>
#include <optional>
#include <set>

struct CloudUserDataItem;

constexpr int RwBothServers = 3; // RwRealTime | RwDatabase

// The quote service: its connection, every notification of data, and the messages it pushes.
class CMgrRw : public CMgrObj {
public:
    CMgrRw();

    int InitPre(int* go) override;
    int InitPos(CWnd* parent) override;
    int TermPre() override;
    int TermPos() override;

    // Flags name the servers: RwRealTime, RwDatabase. 0 when it can't be tried; then the connection comes later, as a
    // notification.
    int Connect(int on, int flags) override;
    void ConnectAfterLogin(); // both servers, in the way of the network settings
    int GetConnState() const override { return m_state; } // 0 logged out, 4 connecting, 3 connected, 5 lost
    void SetConnState(int state) override;

    int LoadServers(); // of the current server group
    CString GetDbServer() const { return m_servers ? CString(m_servers->db) : CString(); }
    int SwapServerGroup(const CString& group); // 0: the login has no such group
    void SetStateFlag(int flag) { m_stateFlag = flag; } // 1: the user has changed the connection mode by hand
    void SetLangCode(const CString& code) { m_langCode = code; } // "TW", "CN"
    const CString& GetLangCode() const { return m_langCode; }
    void SetLoginNumber(int number) { m_loginNumber = number; }
    int GetLoginNumber() const { return m_loginNumber; }

    CString GetDefaultExchanges(CString& exchanges) const; // of the installation: "1,2,3"
    void RefreshSystem(CWnd* owner);
    void SendUpdateList();

    // From the service's thread.
    void OnPushMessage(int kind, const char* bytes, int length);

protected:
    bool TakeNotify() override;
    int CountWaiting() const override;

private:
    LRESULT OnNotify(WPARAM kind, LPARAM lParam);
    LRESULT OnSystemMessage(WPARAM, LPARAM text);
    LRESULT OnAlertHits(WPARAM, LPARAM);
    LRESULT OnCloudFile(WPARAM, LPARAM item);
    LRESULT OnDifferentSession(WPARAM, LPARAM);
    void Handle(const DataNotify& notify);
    void OnSystemStatus(int code);
    void OnWarning(const RwWarning& warning);
    void QueueHit(std::shared_ptr<WVSymbolAlertCenterDataItem> hit);
    void ReadQueuedMessage(const CString& text);

    std::optional<RwSInfo> m_servers;
    int m_state = 0;
    int m_stateFlag = 0;
    int m_loginNumber = 0;
    CString m_langCode = "TW";
    CTaskQueue m_pushQueue { "PushMsgNotify" };
    std::mutex m_hitLock;
    std::vector<AlertHit> m_hits;
    std::set<CString> m_updates;

    DECLARE_MESSAGE_MAP()
};
