#pragma once

#include "libs/orders/BrokerCalls.h"
#include "libs/orders/TradeCenter.h"

#include <set>

// What became of orders of contracts on earlier days, of which today's lists no longer tell. UI thread.
class PastOrders : private BrokerCalls {
public:
    explicit PastOrders(std::function<void()> onTold)
        : m_onTold(std::move(onTold))
    {
    }

    void Ask(const CString& account, int firstDay); // yyyymmdd; answered once in a login and on a trading day
    const std::map<CString, SentProgress>& GetProgress() const { return m_progress; } // by the names that we gave them

private:
    using Question = std::tuple<int, int, CString>; // login, day, account

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void AskAgainLater(const Question& question);
    void Read(const CString& answer, int today);

    std::function<void()> m_onTold;
    std::set<Question> m_asked, m_failed;
    LagPause m_pause { 300'000 };
    std::map<CString, SentProgress> m_progress;
};
