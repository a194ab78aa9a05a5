#pragma once

#include "libs/market/rwtypes.h"
#include "services/signal/SignalCallBackData.h"

#include <map>
#include <mutex>
#include <set>

// Is called on the thread of the quote service, so hands lengthy work to its own. It must not add or remove listeners
// from within.
class ISignalCallBackListener {
public:
    virtual void OnSignalCallBack(const CString& alertId, const SignalItems& items) = 0; // new ones
    virtual void DoSunrise(const CString& alertId) = 0; // a new trading day: its items are gone
    virtual void OnResubscribe() = 0; // all items are gone and will be sent again

protected:
    ~ISignalCallBackListener() = default;
};

// Receives the signals of the quote service for the whole program, and keeps those of the alerts that somebody
// subscribed. Any thread may call it.
class CSignalCallBackDataAdapter {
public:
    static CSignalCallBackDataAdapter& GetInstance();

    void AddListener(ISignalCallBackListener* listener);
    void RemoveListener(ISignalCallBackListener* listener); // returns once no call to it runs

    void Subscribe(const std::vector<CString>& alertIds);
    void Unsubscribe(const std::vector<CString>& alertIds);
    void Resubscribe(); // asks for everything again
    void SetFullHistory(const CString& alertId, bool isOn); // keeps all of the day, not the newest 10,000

    SignalItems GetSignalItems(const CString& alertId) const; // oldest first

    void DoSignalCallBack(const RwSignalMsg* message); // as the service calls it

private:
    CSignalCallBackDataAdapter() = default;

    void DoSunrise(const RwSignalMsg& message);
    void DoData(const RwSignalMsg& message);
    CString GetSubscribedIDs() const;

    std::mutex m_serviceLock; // what the service is asked for; taken before the others
    std::map<CString, int> m_subscriptions; // users
    std::map<CString, int> m_fullHistories; // users

    std::mutex m_listenerLock;
    std::set<ISignalCallBackListener*> m_listeners;

    mutable std::mutex m_storeLock;
    struct Alert {
        CString name;
        CSignalCallBackData data;
    };
    std::map<CString, Alert> m_store; // the subscribed ones
};
