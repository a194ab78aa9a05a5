#pragma once

#include "libs/orders/BrokerCalls.h"
#include "libs/orders/TradeCenter.h"

#include <set>

// What became of orders of contracts on earlier days, of which today's lists no longer tell. UI thread.
class PastOrders {
public:
    explicit PastOrders(std::function<void()> onTold)
        : m_onTold(std::move(onTold))
    {
    }

    void Ask(const CString& account, int firstDay); // yyyymmdd; only once in a login and on a trading day
    const std::map<CString, SentProgress>& GetProgress() const { return m_progress; } // by the names that we gave them

private:
    void Read(const CString& answer, int today);

    std::function<void()> m_onTold;
    std::set<std::tuple<int, int, CString>> m_asked; // login, day, account
    std::map<CString, SentProgress> m_progress;
    BrokerCalls m_calls;
};
