#pragma once

#include "libs/market/Feed.h"
#include "libs/market/Notice.h"
#include "platform/sync/queue.h"

#include <atomic>
#include <ctime>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

// The quote service behind the Rw functions: one market for the process, one queue of notices for its manager's window.
class DataService {
public:
    static DataService& Get();

    // Before the first use: in place of the one that ConnectFeed gives.
    using Connector = std::function<std::shared_ptr<market::Feed>()>;
    void SetConnector(Connector connect);
    // Counted: every host of a service joins the same market.
    void Start();
    void Stop();

    market::Feed& Market(); // starts it when nobody did
    std::shared_ptr<market::Feed> SharedMarket();
    market::NoticeQueue& Queue() { return m_queue; }

    void ApplyRights(); // prices are as late as the user's entitlements say

    void SetWindow(HWND window);
    void SetReady(bool isReady); // nothing is posted before every manager has its window
    void Connect();
    void SetHttpMode(bool isOn) { m_isHttp = isOn; } // before Connect
    bool IsHttpMode() const { return m_isHttp; }
    void Disconnect();
    bool IsConnected() const { return m_isConnected; }

    // A notification that is no notice of the market, in its turn. Any thread.
    void Post(int kind, const void* payload, std::size_t size);
    // UI thread: the next notification. 0 when there is none; symbols then show its moment.
    std::size_t Take(int& kind, void* buffer, std::size_t size);
    // What Take has given of the market; UI thread.
    struct Traffic {
        std::uint64_t frames = 0;
        std::uint64_t bytes = 0;
        std::time_t lastTime = 0;
    };
    const Traffic& GetTraffic() const { return m_traffic; }

private:
    DataService();
    void OnWaiting();
    void Renew();

    mutable std::recursive_mutex m_lock;
    Connector m_connect;
    std::shared_ptr<market::Feed> m_market;
    int m_users = 0;
    market::NoticeQueue m_queue;
    std::atomic<HWND> m_window = nullptr;
    std::atomic<bool> m_isReady = false;
    std::atomic<bool> m_isConnected = false;
    std::atomic<bool> m_isPaused = false; // after a connection, until the next
    std::atomic<bool> m_isHttp = false;
    std::map<int, std::pair<int, std::vector<char>>> m_payloads; // by ticket
    int m_lastTicket = 0;
    bool m_hasLostLine = false; // since the last connection
    bool m_hasUntoldSymbols = false; // the table has changed, and not all notices of that were taken
    Traffic m_traffic;
};
