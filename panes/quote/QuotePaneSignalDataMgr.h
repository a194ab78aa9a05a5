#pragma once

#include "libs/program/TaskQueue.h"
#include "platform/afx.h"
#include "services/signal/SignalCallBackDataAdapter.h"
#include "services/signal/SignalConditions.h"

// A quote pane as its signal messages call it, from other threads.
class IQuotePaneSignalUI {
public:
    virtual ~IQuotePaneSignalUI() = default;

    virtual void OnSignalNotify(const char* change) = 0; // SignalsCame or SignalsExpired
    virtual void OnReload() = 0; // there are no messages any more
};
constexpr int QuoteSignalData = 8; // type of the message data that brings them
constexpr const char* SignalsCame = "0";
constexpr const char* SignalsExpired = "1";

constexpr UINT SignalResetMessage = WM_USER + 0x25a; // to the pane, from OnReload

// Brings the news to the pane's own thread. It may outlive the pane.
class CQuotePaneSignalUIEventAdapter : public IQuotePaneSignalUI {
public:
    explicit CQuotePaneSignalUIEventAdapter(HWND pane)
        : m_pane(pane)
    {
    }

    void OnSignalNotify(const char* change) override;
    void OnReload() override;

private:
    HWND m_pane;
};

// The latest signal of each symbol, for about a minute. The pane calls it on its own thread.
class CQuotePaneSignalDataMgr : private ISignalCallBackListener {
public:
    struct Settings {
        std::vector<CString> alertIds;
        SignalConditions conditions;
        bool isOn = false;
        bool operator==(const Settings&) const = default;
    };

    CQuotePaneSignalDataMgr() = default;
    ~CQuotePaneSignalDataMgr() { Shutdown(); }

    void SetSignalUI(std::shared_ptr<IQuotePaneSignalUI> pane);
    void SetModeData(const Settings& settings);
    void Activate(bool isOn); // while the pane is shown
    void Reload(); // asks the service for everything again
    void OnExpiryTick(); // every 15 seconds
    void Shutdown(); // with the pane's window

    bool GetSignalTextAndKind(const CString& symbol, CString& text, int& colorId) const;
    bool HasSignal(const CString& symbol) const;
    bool TakeNewSignals() { return m_hasNewSignals.exchange(false); } // have any come since the last call?
    std::set<CString> TakeExpiredSymbols();

private:
    struct Message {
        int time = 0;
        std::uint32_t tradeDate = 0;
        CString text;
        int colorId = 0;
        int ticksLeft = 0;
    };

    // ISignalCallBackListener
    void OnSignalCallBack(const CString& alertId, const SignalItems& items) override;
    void DoSunrise(const CString&) override { } // messages age out by themselves
    void OnResubscribe() override;

    // On the queue's thread
    void ProcessSignals(const SignalItems& items);
    void ExpireMessages();

    void Push(CTaskQueue::Task task);
    void Subscribe();
    void Unsubscribe();
    void Notify(const char* change) const;

    // The pane's thread only
    bool m_isActive = true;
    std::vector<CString> m_subscribedIds;

    mutable std::mutex m_lock; // guards what follows, up to the expired symbols
    std::shared_ptr<IQuotePaneSignalUI> m_pane;
    Settings m_settings;
    std::map<CString, int> m_colorIds; // of the subscribed alerts
    std::map<CString, Message> m_messages; // by symbol
    std::set<CString> m_expiredSymbols;

    std::atomic<bool> m_hasNewSignals = false;
    CTaskQueue m_queue { "QuotePaneSignalData" };
};
