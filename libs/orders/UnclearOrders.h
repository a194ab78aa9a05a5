#pragma once

#include "libs/orders/BrokerCalls.h"
#include "libs/orders/SentOrder.h"

#include <list>
#include <set>

// Finds out what became of orders without a clear answer: by asking for the account's list until it tells.
class UnclearOrders : public BrokerCalls {
public:
    // A request may still be on its way so long after it was given up. Only a list asked for later proves its absence.
    static constexpr int LongestTravelMs = 45'000;

    explicit UnclearOrders(std::function<void(const SentOrder&)> onSettled)
        : m_onSettled(std::move(onSettled))
    {
    }

    void Watch(SentOrder sent);
    bool IsWatching(const CString& cid) const;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Watched {
        SentOrder sent;
        std::int64_t since;
    };

    void Ask();
    void OnList(const CString& account, std::int64_t askedAt, int tradeDate, ITSResult& result);

    std::function<void(const SentOrder&)> m_onSettled;
    std::list<Watched> m_watched;
    std::set<CString> m_asked; // accounts
};
