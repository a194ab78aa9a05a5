/*
 * Gathers the hits of the user's conditions and of strategies, numbers them in one sequence and
 * tells the listeners. They come in through Add, AddPushed or, at each connection, TakeTodaysHits,
 * and are kept in a DayOfHits under m_lock. Listeners are called by tasks on m_queue, except for
 * OnDataEvent, which follows a message to a hidden window. One DataCentre lives from
 * InitWVSymbolAlertData to FinitWVSymbolAlertData; a logout merely empties it.
 */
#include "libs/alerts/SymbolAlertData.h"

#include "libs/alerts/AlertMgr.h"
#include "libs/program/TaskQueue.h"
#include "platform/afx.h"

#include <deque>
#include <map>
#include <set>

namespace {

constexpr UINT WM_REFRESH = WM_USER + 1;

// In the order in which they came, whoever told them.
class DayOfHits {
public:
    bool IsEmpty() const { return m_hits.empty(); }
    // Puts the last hit of each symbol that has dropped out of m_hits before the rest. If the
    // limit were 3, a fourth hit after A1, B2, B3 would push out A1, whose 1 is below the 2 now in
    // front, so A1 still comes first.
    AlertHits GetAll() const
    {
        AlertHits hits;
        for (auto& [symbol, own] : m_bySymbol) {
            if (own.hits.back()->sequence < m_hits.front()->sequence)
                hits.push_back(own.hits.back());
        }
        std::ranges::sort(hits, {}, [](auto& hit) { return hit->sequence; });
        hits.insert(hits.end(), m_hits.begin(), m_hits.end());
        return hits;
    }
    AlertHits GetOf(const CString& symbol) const // newest first
    {
        auto found = m_bySymbol.find(symbol);
        return found == m_bySymbol.end() ? AlertHits()
                                         : AlertHits(found->second.hits.rbegin(), found->second.hits.rend());
    }
    // Counts go on when old hits are dropped, so this can exceed the number of hits that GetOf
    // returns.
    int GetCount(const CString& symbol, int direction) const // 0: all
    {
        auto found = m_bySymbol.find(symbol);
        return found == m_bySymbol.end() || direction < 0 || direction > AlertBear ? 0
                                                                                   : found->second.counts[direction];
    }
    AlertHit Add(const AlertHit& told)
    {
        auto& own = m_bySymbol[told->symbol];
        // Numbered on a copy, because the teller may still hold the hit with its own sequence and
        // count.
        auto hit = std::make_shared<WVSymbolAlertCenterDataItem>(*told);
        hit->sequence = ++m_lastSequence;
        hit->triggerCount = ++own.counts[0];
        if (hit->direction == AlertBull || hit->direction == AlertBear)
            ++own.counts[hit->direction];
        own.hits.push_back(hit);
        m_hits.push_back(hit);
        if (m_hits.size() > MostAlertHits)
            DropOldest();
        return hit;
    }

private:
    struct SymbolHits {
        std::deque<AlertHit> hits;
        int counts[AlertBear + 1] = {}; // by direction; the first is that of all
    };

    void DropOldest()
    {
        auto& own = m_bySymbol[m_hits.front()->symbol].hits;
        // The last hit of a symbol stays, so a list in m_bySymbol is never empty and GetAll may
        // call back() on it.
        if (own.size() > 1)
            own.pop_front();
        m_hits.pop_front();
    }

    std::deque<AlertHit> m_hits;
    std::map<CString, SymbolHits, IgnoresCase> m_bySymbol;
    int m_lastSequence = 0;
};

// Sequence and count are left out of the comparison, since Add gives each stored hit new ones.
bool Contains(const AlertHits& hits, const WVSymbolAlertCenterDataItem& wanted)
{
    auto identity = [](auto& hit) { return std::tie(hit.symbol, hit.date, hit.time, hit.periodText, hit.alertName); };
    return std::ranges::any_of(hits, [&](auto& hit) { return identity(*hit) == identity(wanted); });
}

class DataCentre final : public IWVSymbolAlertData, public IWVSymbolAlertDataHandle {
public:
    explicit DataCentre(IAlertMgr* alerts)
        : m_alerts(alerts)
    {
        m_refreshWnd.owner = this;
        m_refreshWnd.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        m_queue.Start();
        alerts->SetHitListener([this](AlertHit hit) { Add(std::move(hit)); });
    }
    ~DataCentre()
    {
        // The alert manager must still exist here. It lets go first, so that no new hit comes in
        // while the queue and the window are being taken down.
        m_alerts->SetHitListener({});
        m_queue.Stop(true);
        m_refreshWnd.DestroyWindow();
    }

    // Called at each connection, the first time perhaps before the user's own alerts have been read.
    void TakeTodaysHits(const AlertHits& ofStrategies)
    {
        auto hits = GetMissing(m_alerts->GetTodaysHits());
        // With none of the user's own hits missing and some already known, this is a mere
        // reconnection: the missed hits of strategies are told one by one. Otherwise the list is
        // rebuilt and sent as a whole, even when it is empty.
        if (hits.empty() && !IsEmpty())
            return TakeMissedHits(ofStrategies);
        auto missingOfStrategies = GetMissing(ofStrategies);
        hits.insert(hits.end(), missingOfStrategies.begin(), missingOfStrategies.end());
        {
            std::lock_guard guard(m_lock);
            auto known = m_hits.GetAll();
            hits.insert(hits.end(), known.begin(), known.end());
            // Hits found late belong between the known ones, so all are sorted by time and added
            // anew, which numbers them from 1 again. The counts then cover just the hits that were
            // still held.
            std::ranges::stable_sort(hits, {}, [](auto& hit) { return std::pair(hit->triggerDate, hit->triggerTime); });
            m_hits = {};
            for (auto& hit : hits)
                m_hits.Add(hit);
            m_readHits = ofStrategies;
        }
        Reload(0);
    }

    // It may have been on its way while the day's hits were read.
    void AddPushed(const AlertHit& hit)
    {
        {
            std::lock_guard guard(m_lock);
            if (Contains(m_readHits, *hit))
                return;
        }
        Add(hit);
    }

    void Add(AlertHit hit)
    {
        {
            std::lock_guard guard(m_lock);
            // From here on the numbered copy is used, so listeners get the same object that
            // GetHits returns.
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
        m_requests.erase(request);
    }
    int GetTriggerCount(const CString& symbol, int direction) override
    {
        std::lock_guard guard(m_lock);
        return m_hits.GetCount(symbol, direction);
    }
    AlertHits GetHits(const CString& symbol) override
    {
        std::lock_guard guard(m_lock);
        return m_hits.GetOf(symbol);
    }
    void Reload(int) override
    {
        m_queue.Push([this] {
            auto hits = CopyHits();
            TellAll([&](auto* listener) { listener->OnRebuild(hits); });
        });
    }
    // Posting doesn't wait and works from any thread; the listeners are then called on the thread
    // that created the window. A negative kind survives the casts: -1 arrives as -1.
    void RequestRefresh(int kind) override { PostMessage(m_refreshWnd.m_hWnd, WM_REFRESH, static_cast<WPARAM>(kind)); }
    void OnMsgData(int16_t type) override { RequestRefresh(type); }
    CString GetStoreAddress() override { return m_store ? m_store->GetHomeUrl() : CString(); }
    CString GetStoreUrl() override { return m_store ? m_store->GetStrategyUrl() : CString(); }

    void SetStoreURLMgr(std::shared_ptr<IStrategyStoreURLMgr> store) override { m_store = std::move(store); }
    void ResetDay() override
    {
        {
            std::lock_guard guard(m_lock);
            // Sequence and counts begin again at 1, and the empty list makes the next
            // TakeTodaysHits rebuild.
            m_hits = {};
            m_readHits.clear();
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

    bool IsEmpty()
    {
        std::lock_guard guard(m_lock);
        return m_hits.IsEmpty();
    }

    AlertHits GetMissing(AlertHits hits)
    {
        // GetHits takes m_lock, which isn't recursive, so callers must not hold it.
        std::erase_if(hits, [this](auto& hit) { return Contains(GetHits(hit->symbol), *hit); });
        return hits;
    }

    // The connection was lost for a while.
    void TakeMissedHits(const AlertHits& ofStrategies)
    {
        for (auto& hit : GetMissing(ofStrategies))
            Add(hit);
        std::lock_guard guard(m_lock);
        m_readHits = ofStrategies;
    }

    AlertHits CopyHits()
    {
        std::lock_guard guard(m_lock);
        return m_hits.GetAll();
    }

    void Answer(IWVSymbolAlertDataEvent* listener, int number)
    {
        {
            std::lock_guard guard(m_lock);
            // The number is gone when the request was cancelled. A cancellation after this point
            // comes too late, and the listener may still be answered.
            if (m_requests.erase(number) == 0)
                return;
        }
        // CopyHits takes m_lock while this one is held. Taking them in the opposite order
        // elsewhere could make two threads wait for each other forever.
        std::lock_guard guard(m_listenerLock);
        if (m_listeners.contains(listener))
            listener->OnHistoryHits(number, CopyHits());
    }

    template <class Call> void TellAll(Call call)
    {
        std::lock_guard guard(m_listenerLock); // a listener that removes itself waits for this
        // The lock is recursive, so a listener may add or remove listeners during its call; the
        // copy keeps the loop valid then. One removed in this round is skipped, one added waits
        // for the next.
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
    AlertHits m_readHits; // of strategies, when the connection came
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

int InitWVSymbolAlertData(IAlertMgr* alerts, const AlertHits& ofStrategies)
{
    // Later calls keep the first alert manager and just take the hits of the new connection.
    if (!s_centre && alerts)
        s_centre = std::make_unique<DataCentre>(alerts);
    if (s_centre)
        s_centre->TakeTodaysHits(ofStrategies);
    return s_centre != nullptr;
}

void LogoutWVSymbolAlertData()
{
    if (s_centre)
        s_centre->ResetDay();
}

void FinitWVSymbolAlertData()
{
    // Pointers from the two getters below are invalid after this; the getters themselves return
    // null again.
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
        s_centre->AddPushed(hit);
}
