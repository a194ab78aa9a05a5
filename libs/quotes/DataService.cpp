#include "libs/quotes/DataService.h"

#include "libs/market/Calendar.h"
#include "libs/market/demo/StartOptions.h"
#include "libs/market/GroupKinds.h"
#include "libs/market/Payload.h"
#include "libs/program/Common.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockSource.h"
#include "platform/text/simplified.h"
#include "platform/text/time.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int OwnPayload = -1; // notices whose value is a ticket for bytes kept here
constexpr int Connected = 100;
constexpr int ConnectionLost = 101;
constexpr int HttpConnected = 108; // and the next for its loss

market::Lateness GetLateness(const market::Symbol& symbol)
{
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
    : m_queue([this] { OnWaiting(); })
{
}

void DataService::SetOptions(const Options& options)
{
    std::lock_guard lock(m_lock);
    m_options = options;
}

DataService::Options DataService::DefaultOptions()
{
    return { market::GetStartOptions(CTime::GetCurrentTime().GetTime()) };
}

void DataService::Start()
{
    std::lock_guard lock(m_lock);
    if (m_users++ > 0)
        return;
    auto options = m_options.value_or(DefaultOptions());
    if (!IsTraditionChinese())
        options.market.translator = ToSimplified;
    m_market = std::make_shared<market::DemoMarket>(options.market);
    m_isPaused = false;
    stock_source::Open(m_market, m_queue);
    if (!options.isHeld)
        m_market->Run(options.speed);
}

void DataService::Stop()
{
    std::shared_ptr<market::DemoMarket> ended;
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

market::DemoMarket& DataService::Market()
{
    std::lock_guard lock(m_lock);
    if (!m_market)
        Start();
    return *m_market;
}

std::shared_ptr<market::DemoMarket> DataService::SharedMarket()
{
    Market();
    std::lock_guard lock(m_lock);
    return m_market;
}

void DataService::ApplyRights()
{
    std::unique_lock lock(m_lock);
    auto running = m_market;
    lock.unlock();
    if (running)
        running->SetLateness(GetLateness);
}

void DataService::SetWindow(HWND window)
{
    m_window = window;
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
    if (m_isReady && m_window.load() && m_queue.Size() > 0)
        PostMessage(m_window, WM_RW_NOTIFY, RwDataWaiting);
}

void DataService::Connect()
{
    if (m_isConnected.exchange(true))
        return;
    m_isPaused = false;
    Market().Attach(m_queue);
    ApplyRights();
    m_queue.Post({ .kind = market::NoticeStatus, .moment = Market().Now(), .value = Connected });
}

// The windows stay, and with them what they subscribed.
void DataService::Disconnect()
{
    if (!m_isConnected.exchange(false) || !m_market)
        return;
    m_isPaused = true;
    {
        std::lock_guard lock(m_lock);
        m_queue.Clear();
        m_payloads.clear();
    }
    m_queue.Post({ .kind = market::NoticeStatus, .moment = m_market->Now(), .value = ConnectionLost });
}

void DataService::Post(int kind, const void* payload, std::size_t size)
{
    int ticket = 0;
    {
        std::lock_guard lock(m_lock);
        auto* bytes = static_cast<const char*>(payload);
        std::pair entry(kind, std::vector<char>(bytes, bytes + size));
        // Such a message only says that there is something to fetch, and workers send it for each item.
        if (kind == RWS_MsgData
            && std::ranges::any_of(m_payloads, [&](auto& waiting) { return waiting.second == entry; }))
            return;
        ticket = ++m_lastTicket;
        m_payloads[ticket] = std::move(entry);
    }
    m_queue.Post({ .kind = OwnPayload, .value = ticket });
}

// Lists and headlines that changed while nobody listened are told now, for whoever holds the old ones.
void DataService::Renew()
{
    auto* before = stock_source::GetSymbols();
    stock_source::Renew();
    if (!std::exchange(m_hasLostLine, false))
        return;
    auto& feed = Market();
    auto now = feed.Now();
    if (stock_source::GetSymbols() != before) {
        for (auto& exchange : feed.Exchanges()) {
            for (auto kind : { market::NoticeExchangeStart, market::NoticeExchangeEnd, market::NoticeExchange })
                m_queue.Post({ .kind = kind, .moment = now, .value = exchange.id });
        }
        for (int kind : market::ContractGroups)
            m_queue.Post({ .kind = market::NoticeGroupType, .moment = now, .value = kind });
    }
    m_queue.Post({ .kind = market::NoticeGroupType, .moment = now, .value = market::RankingGroups });
    for (auto& provider : feed.NewsProviders())
        m_queue.Post(
            { .kind = market::NoticeNewsSunrise, .moment = now, .value = market::DateOf(now), .text = provider.code });
}

std::size_t DataService::Take(int& kind, void* buffer, std::size_t size)
{
    market::Notice notice;
    while (m_queue.Take(notice)) {
        if (notice.kind == OwnPayload) {
            std::lock_guard lock(m_lock);
            auto found = m_payloads.extract(notice.value);
            if (found.empty())
                continue;
            auto& [ownKind, bytes] = found.mapped();
            kind = ownKind;
            std::memcpy(buffer, bytes.data(), std::min(size, bytes.size()));
            return std::max<std::size_t>(std::min(size, bytes.size()), 1);
        }
        bool isStatus = notice.kind == market::NoticeStatus;
        if (m_isPaused && !(isStatus && notice.value == ConnectionLost))
            continue;
        stock_source::Apply(notice);
        if (isStatus && notice.value == Connected)
            Renew();
        else if (isStatus)
            m_hasLostLine = true;
        if (m_isHttp && isStatus && (notice.value == Connected || notice.value == ConnectionLost))
            notice.value += HttpConnected - Connected;
        kind = notice.kind;
        if (auto written = market::WritePayload(Market(), notice, buffer); written > 0) {
            m_traffic = { m_traffic.frames + 1, m_traffic.bytes + written, std::time(nullptr) };
            return written;
        }
    }
    return 0;
}
