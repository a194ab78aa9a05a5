#pragma once

#include "alerts/signal/SignalSettings.h"
#include "libs/program/TaskQueue.h"
#include "services/signal/SignalCallBackDataAdapter.h"

#include <atomic>

// The signal pane as its data manager calls it, from other threads: it only posts messages to itself.
class ISignalUI {
public:
    virtual ~ISignalUI() = default;

    virtual void DoSunrise() = 0; // the list of an alert was emptied for a new trading day
    virtual void OnHistoryLoaded(const CString& alertId) = 0; // an empty id: the list of all alerts
    virtual void OnNewSignals() = 0; // in the list that is shown
    virtual void OnReload() = 0; // all lists were emptied
};

// The signals of the day that a signal pane shows: a list for each alert of its settings, and one of all, which is tab
// 0. The pane calls it on its own thread.
class CSignalUIDataManager : private ISignalCallBackListener {
public:
    static constexpr int AllAlerts = 0; // tab

    CSignalUIDataManager() = default;
    ~CSignalUIDataManager() { Shutdown(); }

    void SetSignalUI(std::shared_ptr<ISignalUI> pane);
    void SetModeData(const SignalSettings& settings); // loads all lists anew
    bool HasPresentSymbols() const; // of the watch list that it was given
    void SetActive(bool isOn); // while the pane is shown
    void SelectTab(int tab); // AllAlerts, or 1 for the first alert
    void Reload(); // asks the service for everything again
    void Shutdown(); // with the pane's window

    CString GetTabTitle(int tab) const; // empty for no such tab
    int GetShownCount() const; // of the selected tab
    SignalItemPtr GetShownItem(int index) const; // from the newest on; null outside
    int FindShownItem(const CSignalItem& wanted) const; // behind the oldest if it has gone; 0 on another day
    SignalItemPtr NextMarqueeItem(); // the newest 50 of all in turn; null when there is none
    void SubstituteParams(const CSignalItem& item, CString& text) const; // the user's thresholds for %1, %2 ...
    void SetNewData(bool isNew) { m_hasNewData = isNew; }

private:
    // ISignalCallBackListener
    void OnSignalCallBack(const CString& alertId, const SignalItems& items) override;
    void DoSunrise(const CString& alertId) override;
    void OnResubscribe() override;

    // On the queue's thread
    void AppendLive(const CString& alertId, const SignalItems& items);
    void LoadHistory(const std::vector<CString>& alertIds); // of today
    bool DropEndedDay(const CString& alertId);

    void Push(CTaskQueue::Task task);
    void Subscribe();
    void Unsubscribe();
    void KeepFullHistory(const CString& alertId); // and of no other; empty: of none
    const CSignalCallBackData* FindShownList() const; // under the lock
    bool IsShown(const CString& alertId) const;
    // Those that pass the filters and are new, which are now in the lists.
    SignalItems Accept(const CString& alertId, const SignalItems& items);
    std::shared_ptr<ISignalUI> GetPane() const;

    // The pane's thread only
    bool m_isActive = true;
    std::vector<CString> m_subscribedIds;
    CString m_fullHistoryId;

    mutable std::mutex m_lock; // guards what follows, up to the lists
    std::shared_ptr<ISignalUI> m_pane;
    std::shared_ptr<const SignalSettings> m_settings = std::make_shared<SignalSettings>();
    std::shared_ptr<const std::set<CString>> m_watchedSymbols; // null: all
    int m_tab = AllAlerts;
    int m_marqueeCursor = 0;
    std::map<CString, CSignalCallBackData> m_lists; // by alert
    CSignalCallBackData m_combined;

    std::atomic<bool> m_hasNewData = false;
    CTaskQueue m_queue { "SignalPrepareAllHistData" };
};
