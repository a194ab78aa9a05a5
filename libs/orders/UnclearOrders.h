#pragma once

#include "libs/orders/BrokerCalls.h"
#include "libs/orders/SentOrder.h"

#include <list>
#include <set>

// Finds out what became of orders without a clear answer: by asking for the account's list until it tells.
//
// That a list lacks an order proves little: lists lag, come empty or don't name their orders. An order hasn't been
// taken when the list shows another that left after this one could still arrive.
//
// A refusal doesn't name its order: one that the network brings a second time may be about the order before. So a new
// order that was refused is told anew when the lists show it after all.
class UnclearOrders : public BrokerCalls {
public:
    // The broker takes no request whose time stamp is older than ten minutes. Until then it may be on its way.
    static constexpr int LongestTravelMs = 11 * 60'000;

    explicit UnclearOrders(std::function<void(const SentOrder&)> onSettled)
        : m_onSettled(std::move(onSettled))
    {
    }

    void Watch(SentOrder sent, ITSOrderRequest* givenUp = nullptr);
    bool IsWatching(const CString& cid) const;
    std::vector<COrder> ListNew() const; // that may have been taken
    void OnAnswered(const SentOrder& sent, std::int64_t leftAt); // any order, on the steady clock
    // Decides those that are unclear by what the trade center knows already.
    static void Consult(const std::vector<SentOrder*>& orders);

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Watched {
        SentOrder sent;
        std::int64_t since;
        std::int64_t nextAsk = 0;
        CComPtr<ITSOrderRequest> givenUp = {}; // which may still be refused
        bool hadPrice = false; // that it shall have, as far as the lists told
    };
    // The last order of an account that the broker has taken.
    struct Witness {
        CString cid;
        std::int64_t leftAt = 0;
    };

    using Account = std::pair<CString, int>; // with its kind: each may have numbers of its own

    static Account AccountOf(const COrder& order);
    void KeepRefused(const SentOrder& sent, std::int64_t leftAt);
    void TakeLateRefusals();
    void Ask();
    void TellSettled();
    void TellTaken(const CString& account, const ListedOrders& listed);
    void OnList(const Account& account, int tradeDate, ITSResult& result);

    std::function<void(const SentOrder&)> m_onSettled;
    std::list<Watched> m_watched;
    std::list<Watched> m_refused; // new ones, as long as they may turn up
    std::map<Account, Witness> m_witnesses;
    std::set<Account> m_asked;
};
