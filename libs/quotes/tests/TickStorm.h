#pragma once

#include "demo/testing/TestMarket.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockSource.h"
#include "platform/base/clock.h"

#include <algorithm>
#include <functional>
#include <thread>

// Listed shares, the most traded first.
inline std::vector<CString> GetMostTraded(int count)
{
    auto& market = TestMarket();
    auto symbols = market.Symbols();
    std::vector<std::pair<int, CString>> byVolume;
    for (auto number : symbols->OfExchange(market::ExchangeTaiwan)) {
        if (market::Quote quote;
            symbols->At(number).type == market::TypeStock && market.Read(number, market.Now(), quote))
            byVolume.emplace_back(-std::max(quote.Get(market::FieldVolume), 0), symbols->At(number).id);
    }
    std::ranges::sort(byVolume);
    std::vector<CString> ids;
    for (int i = 0; i < std::min<int>(count, std::ssize(byVolume)); ++i)
        ids.push_back(byVolume[i].second);
    return ids;
}

// While it lives, 100,000 trades a second of these symbols reach the quote service from a thread of their own, and the
// market runs ten times as fast as a real one.
class TickStorm {
public:
    static constexpr int TradesPerSecond = 100'000, Speed = 10;
    using OnTrade = std::function<void(market::SymbolNo, std::int64_t now)>; // on that thread, before the trade

    TickStorm(const std::vector<CString>& symbols, OnTrade onTrade)
        : m_onTrade(std::move(onTrade))
    {
        for (auto& id : symbols)
            m_symbols.push_back(stock_source::Find(id));
        m_thread = std::jthread([this](std::stop_token stop) { Run(std::move(stop)); });
    }

    std::int64_t GetSent() const { return m_sent; }

private:
    void Run(std::stop_token stop)
    {
        constexpr std::int64_t Stride = 7919; // prime, so that neighbours in the list don't trade together
        auto& market = TestMarket();
        auto start = GetSteadyTime();
        for (auto firstMoment = market.Now(); !stop.stop_requested();) {
            auto now = GetSteadyTime();
            market.AdvanceTo(firstMoment + (now - start) / 1000 * Speed);
            for (; m_sent < (now - start) * TradesPerSecond / 1'000'000; ++m_sent) {
                auto symbol = m_symbols[m_sent * Stride % m_symbols.size()];
                m_onTrade(symbol, now);
                DataService::Get().Queue().Post({ .kind = market::NoticeTick,
                    .symbol = symbol,
                    .moment = market.Now(),
                    .sets = market::SetBit(market::SetTrades) });
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    OnTrade m_onTrade;
    std::vector<market::SymbolNo> m_symbols;
    std::atomic<std::int64_t> m_sent = 0;
    std::jthread m_thread; // ends first
};
