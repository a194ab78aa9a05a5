#pragma once

#include "libs/market/Feed.h"

#include <atomic>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

// Three stocks and a handful of trades: the least that a quote service has to be for the terminal. Its server falls
// silent for a while, and for good after its last trade.
class SmallFeed : public market::Feed {
public:
    SmallFeed();
    ~SmallFeed() override { Stop(); }

    market::Moment Now() const override { return m_now; }
    int TradingDate(market::SymbolNo, market::Moment) const override;
    std::shared_ptr<const market::SymbolTable> Symbols() const override { return m_symbols; }
    const std::vector<market::Exchange>& Exchanges() const override { return m_exchanges; }
    bool Read(market::SymbolNo, market::Moment, market::Quote&) const override;
    bool Read(market::SymbolNo, int set, market::Moment, market::Records&) const override;
    std::vector<market::Bar> Bars(market::SymbolNo, const market::BarQuery&, market::Moment) const override;
    void Attach(market::NoticeQueue&) override;
    void Detach(market::NoticeQueue&) override;
    void Subscribe(market::NoticeQueue&, market::SymbolNo, int set) override;
    void Unsubscribe(market::NoticeQueue&, market::SymbolNo, int set) override;
    // Its server sends nothing that the user may not see.
    void SetLateness(const std::function<market::Lateness(const market::Symbol&)>&) override { }
    void Stop() override;

private:
    void Run(); // on its thread
    void TellAll(const market::Notice&); // under the lock

    const std::shared_ptr<const market::SymbolTable> m_symbols;
    const std::vector<market::Exchange> m_exchanges;
    std::atomic<market::Moment> m_now;

    std::mutex m_lock; // guards all below
    std::map<market::NoticeQueue*, std::map<market::SymbolNo, int>> m_readers; // how often each symbol is subscribed
    bool m_isStopping = false;
    std::condition_variable m_stop;
    std::thread m_thread;
};
