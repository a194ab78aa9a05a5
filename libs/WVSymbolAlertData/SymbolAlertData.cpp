/*
 * Keeps the day's alert hits in memory and passes them on to listeners. Hits from the alert
 * manager or AddPushedAlertHit are numbered and stored under m_lock, then told from the task
 * queue, as are rebuilds, resets and answers to requests. Refresh notices go through a hidden
 * window instead, to the thread that made it. InitWVSymbolAlertData creates the one instance;
 * before that and after FinitWVSymbolAlertData the getters return null.
 */
#include "libs/WVSymbolAlertData/SymbolAlertData.h"

#include "libs/QoAlert/AlertMgr.h"
#include "libs/qoUtil/TaskQueue.h"
#include "platform/afx.h"

#include <map>
#include <set>

namespace {

constexpr UINT WM_REFRESH = WM_USER + 1;

// In the order in which they came, whoever told them.
class DayOfHits {
public:
    bool IsEmpty() const { return m_hits.empty(); }
    const AlertHits& GetAll() const { return m_hits; }
    // The reference leads into the map or to a shared empty list, so it is good only while the
    // caller holds the lock around the day.
    const AlertHits& GetOf(const CString& symbol) const
    {
        static const AlertHits none;
        auto found = m_bySymbol.find(symbol);
        return found == m_bySymbol.end() ? none : found->second;
    }
    AlertHit Add(const AlertHit& told)
    {
        auto& ofSymbol = m_bySymbol[told->symbol];
        // A copy, since the numbers are written into it; both lists then share it. The fourth hit
        // of the day, if it is the second of its symbol, gets sequence 4 and triggerCount 2.
        auto hit = std::make_shared<WVSymbolAlertCenterDataItem>(*told);
        hit->sequence = static_cast<int>(m_hits.size()) + 1;
        hit->triggerCount = static_cast<int>(ofSymbol.size()) + 1;
        ofSymbol.push_back(hit);
        return m_hits.emplace_back(std::move(hit));
    }

private:
    struct IgnoresCase {
        bool operator()(const CString& one, const CString& other) const { return one.CompareNoCase(other) < 0; }
    };

    AlertHits m_hits;
    std::map<CString, AlertHits, IgnoresCase> m_bySymbol;
};

class DataCentre final : public IWVSymbolAlertData, public IWVSymbolAlertDataHandle {
public:
    explicit DataCentre(IAlertMgr* alerts)
        : m_alerts(alerts)
    {
        m_refreshWnd.owner = this;
        m_refreshWnd.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        // Before the listener is set, because Add pushes to the queue.
        m_queue.Start();
        alerts->SetHitListener([this](AlertHit hit) { Add(std::move(hit)); });
    }
    // New hits end first, then the tasks, which use this object, then the window. Windows lets
    // only the creating thread destroy it, so the instance has to end on the thread that made it.
    ~DataCentre()
    {
        m_alerts->SetHitListener({});
        m_queue.Stop(true);
        m_refreshWnd.DestroyWindow();
    }

    void TakeTodaysHits()
    {
        auto hits = m_alerts->GetTodaysHits();
        {
            std::lock_guard guard(m_lock);
            // A repeated InitWVSymbolAlertData would otherwise store the same hits twice.
            if (!m_hits.IsEmpty())
                return;
            for (auto& hit : hits)
                m_hits.Add(hit);
        }
        Reload(0);
    }

    void Add(AlertHit hit)
    {
        {
            std::lock_guard guard(m_lock);
            // From here on it is the stored item, so that listeners see its numbers.
            hit = m_hits.Add(hit);
        }
        m_queue.Push([this, hit] { TellAll([&](auto* listener) { listener->OnAlertHit(hit); }); });
    }

    void AddListener(IWVSymbolAlertDataEvent* listener) override
    {
        std::lock_guard guard(m_listenerLock);
        m_listeners.insert(listener);
    }
    void RemoveListener(IWVSymbolAlertDataEvent* listener) override
    {
        std::lock_guard guard(m_listenerLock);
        m_listeners.erase(listener);
    }
    int RequestHits(IWVSymbolAlertDataEvent* listener) override
    {
        std::lock_guard guard(m_lock);
        auto number = ++m_lastRequest;
        m_requests.insert(number);
        // The answer needs the lock that is held until the number has been returned to here.
        m_queue.Push([this, listener, number] { Answer(listener, number); });
        return number;
    }
    void CancelRequest(int request) override
    {
        std::lock_guard guard(m_lock);
        // Without effect once Answer has taken the number out.
        m_requests.erase(request);
    }
    // Direction 0 counts every hit of the symbol: with directions 1, 1 and 2, asking for 0 gives 3
    // and for 1 gives 2.
    int GetTriggerCount(const CString& symbol, int direction) override
    {
        std::lock_guard guard(m_lock);
        auto& hits = m_hits.GetOf(symbol);
        return static_cast<int>(direction == 0 ? std::ssize(hits) : std::ranges::count(hits, direction, [](auto& hit) {
            return hit->direction;
        }));
    }
    AlertHits GetHits(const CString& symbol) override
    {
        std::lock_guard guard(m_lock);
        auto& hits = m_hits.GetOf(symbol);
        // Newest first, unlike the lists that listeners get.
        return { hits.rbegin(), hits.rend() };
    }
    void Reload(int) override
    {
        m_queue.Push([this] {
            // Copied when the task runs, so hits stored since the call are in it too.
            auto hits = CopyHits();
            TellAll([&](auto* listener) { listener->OnRebuild(hits); });
        });
    }
    // Returns without waiting for the listeners. A negative kind survives the trip through WPARAM:
    // -1 arrives as -1.
    void RequestRefresh(int kind) override { PostMessage(m_refreshWnd.m_hWnd, WM_REFRESH, static_cast<WPARAM>(kind)); }
    void OnMsgData(int16_t type) override { RequestRefresh(type); }
    CString GetStoreAddress() override { return m_store ? m_store->GetHomeUrl() : CString(); }
    CString GetStoreUrl() override { return m_store ? m_store->GetStrategyUrl() : CString(); }

    void SetStoreURLMgr(std::shared_ptr<IStrategyStoreURLMgr> store) override { m_store = std::move(store); }
    void ResetDay() override
    {
        {
            std::lock_guard guard(m_lock);
            // Sequences and trigger counts begin at 1 again. Open requests stay, and are answered
            // with what is stored by then.
            m_hits = {};
        }
        m_queue.Push([this] { TellAll([](auto* listener) { listener->OnReset(); }); });
    }

private:
    class RefreshWnd : public CWnd {
    public:
        DataCentre* owner = nullptr;

    private:
        LRESULT OnRefresh(WPARAM kind, LPARAM)
        {
            owner->TellAll([kind](auto* listener) { listener->OnDataEvent(static_cast<int>(kind)); });
            return 0;
        }
        DECLARE_MESSAGE_MAP()
    };

    AlertHits CopyHits()
    {
        std::lock_guard guard(m_lock);
        return m_hits.GetAll();
    }

    void Answer(IWVSymbolAlertDataEvent* listener, int number)
    {
        {
            std::lock_guard guard(m_lock);
            if (m_requests.erase(number) == 0)
                return;
        }
        // Where both locks are held, this one comes first; taking them the other way round could
        // deadlock. CopyHits has released m_lock before the listener runs, so the listener may
        // call GetHits.
        std::lock_guard guard(m_listenerLock);
        if (m_listeners.contains(listener))
            listener->OnHistoryHits(number, CopyHits());
    }

    template <class Call> void TellAll(Call call)
    {
        std::lock_guard guard(m_listenerLock); // a listener that removes itself waits for this
        // The lock is recursive, so a listener may add or remove listeners during its call. The
        // copy keeps the loop valid then, and the check skips those removed meanwhile; new ones
        // wait for the next call.
        auto listeners = m_listeners;
        for (auto* listener : listeners) {
            if (m_listeners.contains(listener))
                call(listener);
        }
    }

    IAlertMgr* m_alerts;
    RefreshWnd m_refreshWnd;
    CTaskQueue m_queue { "SymbolAlertData" };
    std::mutex m_lock;
    DayOfHits m_hits;
    std::set<int> m_requests;
    int m_lastRequest = 0;
    std::recursive_mutex m_listenerLock;
    std::set<IWVSymbolAlertDataEvent*> m_listeners;
    std::shared_ptr<IStrategyStoreURLMgr> m_store;
};

BEGIN_MESSAGE_MAP(DataCentre::RefreshWnd, CWnd)
ON_MESSAGE(WM_REFRESH, OnRefresh)
END_MESSAGE_MAP()

std::unique_ptr<DataCentre> s_centre;

}

int InitWVSymbolAlertData(IAlertMgr* alerts)
{
    if (!s_centre && alerts)
        s_centre = std::make_unique<DataCentre>(alerts);
    if (s_centre)
        s_centre->TakeTodaysHits();
    return s_centre != nullptr;
}

// The instance and its listeners stay, and the next InitWVSymbolAlertData fills the emptied day.
void LogoutWVSymbolAlertData()
{
    if (s_centre)
        s_centre->ResetDay();
}

void FinitWVSymbolAlertData()
{
    s_centre.reset();
}
IWVSymbolAlertData* GetIWVSymbolAlertData()
{
    return s_centre.get();
}
IWVSymbolAlertDataHandle* GetIWVSymbolAlertDataHandle()
{
    return s_centre.get();
}

void AddPushedAlertHit(const AlertHit& hit)
{
    if (s_centre)
        s_centre->Add(hit);
}
