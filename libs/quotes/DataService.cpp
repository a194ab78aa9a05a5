/*
 * Runs the program's one market feed and turns its notices into window notifications. Notices from
 * the feed and the program's own posts meet in m_queue, OnWaiting tells the window that something
 * waits, and Take hands out one record per call. Start and Stop count users and own the feed,
 * while Connect and Disconnect decide whether its notices flow. The lock has to be recursive,
 * since Market calls Start, and Stop calls Disconnect, with it held.
 */
#include "libs/quotes/DataService.h"

#include "libs/connect/Connect.h"
#include "libs/market/Calendar.h"
#include "libs/market/GroupKinds.h"
#include "libs/market/Payload.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockSource.h"

#include <algorithm>
#include <cstring>
#include <ranges>

namespace {

constexpr int OwnPayload = -1; // notices whose value is a ticket for bytes kept here
constexpr int HttpConnected = 108; // and the next for its loss

market::Lateness GetLateness(const market::Symbol& symbol)
{
    // End-of-day rights come first, then those after the close, and only then a delay in minutes,
    // which is 0 for quotes that aren't delayed.
    if (CExchAuthUtil::IsEOD(symbol.exchange, symbol.authority))
        return { .hold = market::Lateness::AtLastClose };
    if (CExchAuthUtil::IsTWClose(symbol.exchange, symbol.authority))
        return { .hold = market::Lateness::AtSunrise };
    auto [isDelayed, minutes] = CExchAuthUtil::IsDelay(symbol.exchange, symbol.authority);
    return { .minutes = static_cast<std::int16_t>(isDelayed ? minutes : 0) };
}

}

DataService& DataService::Get()
{
    static auto* service = new DataService; // static objects may still ask at exit
    return *service;
}

DataService::DataService()
    : m_connect(ConnectFeed)
    , m_queue([this] { OnWaiting(); })
{
}

void DataService::SetConnector(Connector connect)
{
    std::lock_guard lock(m_lock);
    m_connect = std::move(connect);
}

void DataService::Start()
{
    std::lock_guard lock(m_lock);
    // Only the first user opens the feed; later ones just raise the count that Stop lowers.
    if (m_users++ > 0)
        return;
    m_market = m_connect();
    m_isPaused = false;
    stock_source::Open(m_market, m_queue);
}

void DataService::Stop()
{
    // The feed is moved out under the lock but stopped after its release, so that work which Stop
    // waits for can still take the lock.
    std::shared_ptr<market::Feed> ended;
    {
        std::lock_guard lock(m_lock);
        if (m_users == 0 || --m_users > 0)
            return;
        Disconnect();
        m_market->Detach(m_queue);
        ended = std::move(m_market);
    }
    if (ended)
        ended->Stop();
}

market::Feed& DataService::Market()
{
    std::lock_guard lock(m_lock);
    // Starting here counts as one user, like a call of Start.
    if (!m_market)
        Start();
    return *m_market;
}

std::shared_ptr<market::Feed> DataService::SharedMarket()
{
    Market();
    std::lock_guard lock(m_lock);
    // The shared pointer keeps the feed object alive for the caller even after the last Stop.
    return m_market;
}

void DataService::ApplyRights()
{
    std::unique_lock lock(m_lock);
    // The copy keeps the feed alive while SetLateness runs without the lock.
    auto running = m_market;
    lock.unlock();
    if (running)
        running->SetLateness(GetLateness);
}

void DataService::SetWindow(HWND window)
{
    m_window = window;
    // Notices that came before there was a window had no message sent for them, so they are
    // announced now.
    if (window)
        OnWaiting();
}

void DataService::SetReady(bool isReady)
{
    m_isReady = isReady;
    if (isReady)
        OnWaiting();
}

void DataService::OnWaiting()
{
    // Until the service is ready and has a window, notices just wait in the queue; SetReady and
    // SetWindow ask again.
    if (m_isReady && m_window.load() && m_queue.Size() > 0)
        PostMessage(m_window, WM_RW_NOTIFY, RwDataWaiting);
}

void DataService::Connect()
{
    // The exchange lets one caller through, so the queue is attached once per connection.
    if (m_isConnected.exchange(true))
        return;
    m_isPaused = false;
    // Posted before attaching, so that a loss told at once comes after it in the queue and has the
    // last word.
    m_queue.Post({ .kind = market::NoticeStatus, .moment = Market().Now(), .value = market::LineStands });
    Market().Attach(m_queue); // which may tell at once that its line is lost
    ApplyRights();
}

// The windows stay, and with them what they subscribed; so do the program's own notices.
void DataService::Disconnect()
{
    if (!m_isConnected.exchange(false) || !m_market)
        return;
    m_isPaused = true;
    std::vector<int> own;
    {
        std::lock_guard lock(m_lock);
        // This also removes the tickets of the program's own notices, whose bytes stay in
        // m_payloads. They are collected here and posted again below.
        m_queue.Clear();
        std::ranges::copy(std::views::keys(m_payloads), std::back_inserter(own));
    }
    for (int ticket : own)
        m_queue.Post({ .kind = OwnPayload, .value = ticket });
    // Comes after the clearing, which would drop it. It is the one status that Take lets through
    // during the pause.
    m_queue.Post({ .kind = market::NoticeStatus, .moment = m_market->Now(), .value = market::LineLost });
}

void DataService::Post(int kind, const void* payload, std::size_t size)
{
    int ticket = 0;
    {
        std::lock_guard lock(m_lock);
        auto* bytes = static_cast<const char*>(payload);
        // The bytes are copied, so the caller's record need not outlive the call.
        std::pair entry(kind, std::vector<char>(bytes, bytes + size));
        // Such a message only says that there is something to fetch, and workers send it for each item.
        if (kind == RWS_MsgData
            && std::ranges::any_of(m_payloads, [&](auto& waiting) { return waiting.second == entry; }))
            return;
        ticket = ++m_lastTicket;
        m_payloads[ticket] = std::move(entry);
    }
    // The bytes are stored before the ticket is posted; otherwise Take could draw a ticket without
    // bytes and skip it.
    m_queue.Post({ .kind = OwnPayload, .value = ticket });
}

// Lists and headlines that changed while nobody listened are told now, for whoever holds the old ones.
void DataService::Renew()
{
    auto* before = stock_source::GetSymbols();
    stock_source::Renew();
    // The pointers are compared, not the contents: another list object counts as a change. The
    // flag stays set until Take has emptied the queue.
    m_hasUntoldSymbols |= stock_source::GetSymbols() != before;
    auto& feed = Market();
    auto now = feed.Now();
    if (m_hasUntoldSymbols) {
        for (auto& exchange : feed.Exchanges()) {
            for (auto kind : { market::NoticeExchangeStart, market::NoticeExchangeEnd, market::NoticeExchange })
                m_queue.Post({ .kind = kind, .moment = now, .value = exchange.id });
        }
        for (int kind : market::ContractGroups)
            m_queue.Post({ .kind = market::NoticeGroupType, .moment = now, .value = kind });
    }
    // The rest is needed only after a lost line, and clearing the flag here tells it once per
    // loss.
    if (!std::exchange(m_hasLostLine, false))
        return;
    m_queue.Post({ .kind = market::NoticeGroupType, .moment = now, .value = market::RankingGroups });
    for (auto& provider : feed.NewsProviders())
        m_queue.Post(
            { .kind = market::NoticeNewsSunrise, .moment = now, .value = market::DateOf(now), .text = provider.code });
}

std::size_t DataService::Take(int& kind, void* buffer, std::size_t size)
{
    market::Notice notice;
    while (m_queue.Take(notice)) {
        // The program's own notices go out even during a pause, as this comes before the check for
        // it.
        if (notice.kind == OwnPayload) {
            std::lock_guard lock(m_lock);
            auto found = m_payloads.extract(notice.value);
            if (found.empty())
                continue;
            auto& [ownKind, bytes] = found.mapped();
            kind = ownKind;
            std::memcpy(buffer, bytes.data(), std::min(size, bytes.size()));
            // A record longer than the buffer is cut. The result is at least 1, even for a notice
            // without bytes, because 0 means that the queue is empty.
            return std::max<std::size_t>(std::min(size, bytes.size()), 1);
        }
        bool isStatus = notice.kind == market::NoticeStatus;
        // During a pause, whatever the feed still sends is dropped, except the loss of the line.
        if (m_isPaused && !(isStatus && notice.value == market::LineLost))
            continue;
        auto* before = stock_source::GetSymbols();
        stock_source::Apply(notice);
        m_hasUntoldSymbols |= stock_source::GetSymbols() != before;
        if (isStatus && notice.value == market::LineStands)
            Renew();
        else if (isStatus)
            m_hasLostLine = true;
        // The shift turns LineStands into 108 and keeps LineLost at its distance from it. It must
        // follow the comparisons above, which need the plain values.
        if (m_isHttp && isStatus && (notice.value == market::LineStands || notice.value == market::LineLost))
            notice.value += HttpConnected - market::LineStands;
        kind = notice.kind;
        // A notice that yields no record is passed over, and the loop goes on to the next.
        if (auto written = market::WritePayload(Market(), notice, buffer); written > 0) {
            m_traffic = { m_traffic.frames + 1, m_traffic.bytes + written, std::time(nullptr) };
            return written;
        }
    }
    // With the queue empty, no pause and no loss pending, the symbol changes have been handed out,
    // so the next Renew needn't repeat them.
    if (!m_isPaused && !m_hasLostLine)
        m_hasUntoldSymbols = false;
    return 0;
}
