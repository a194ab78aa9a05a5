#pragma once

#include "libs/broker/gxrecords.h"

#include <deque>
#include <map>
#include <mutex>
#include <unordered_map>

namespace gxp {

// What the broker has told of single orders. His lists are held against it, since they may lag behind his reports and
// answers, or come empty once. Any thread.
class ReportedOrders {
public:
    struct Account {
        CString tsid, id;
        int kind; // each may have numbers of its own
        auto operator<=>(const Account&) const = default;
    };

    // Without a time: the broker has accepted it, and it stays until he begins another trading date.
    void Add(const Account& account, const CString& oid, const GXP_TIME& time, bool hasFill);
    void Forget(const CString& tsid, const CString& account);
    void Forget();

    // Whether the list of `today` is older than what was told, or lacks orders for no reason. `oid`: the only order
    // that was asked for; empty for a list of all.
    bool IsBehind(const Account& account, const CString& oid, const std::deque<GXP_ORDER_RECORD>& list, int today);
    bool IsBehind(const Account& account, const CString& oid, const std::deque<GXP_MATCH_RECORD>& list, int today);

private:
    struct Event {
        GXP_TIME time;
        std::int64_t heardAt = 0;
        int seenIn = 0; // the last list that tells as much
        bool isAccepted = false;
    };
    struct List {
        std::unordered_map<CString, Event> events; // by order
        std::size_t count = 0; // of the longest list
        int number = 0; // of the list that is compared
    };
    struct Lists {
        List orders, fills;
    };

    template <class Record> bool Compare(List& known, const CString& oid, const std::deque<Record>& list, int today);

    std::mutex m_lock;
    std::map<Account, Lists> m_accounts;
};

ReportedOrders& GetReportedOrders();

}
