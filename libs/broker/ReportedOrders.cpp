#include "libs/broker/ReportedOrders.h"

#include "platform/base/clock.h"

#include <algorithm>
#include <utility>

namespace gxp {

namespace {

constexpr std::int64_t Second = 1'000'000;
constexpr auto LongestAbsence = 60 * Second; // of an order that only a report has told
constexpr auto LongestLag = 10 * Second; // of its state; some lists don't tell when it changed

GXP_TIME TimeOf(const GXP_ORDER_RECORD& order)
{
    return std::max(order.created, order.updated);
}
GXP_TIME TimeOf(const GXP_MATCH_RECORD& fill)
{
    return fill.matched;
}

}

void ReportedOrders::Add(const Account& account, const CString& oid, const GXP_TIME& time, bool hasFill)
{
    if (oid.IsEmpty())
        return;
    std::lock_guard guard(m_lock);
    auto& lists = m_accounts[account];
    for (auto* list : { &lists.orders, &lists.fills }) {
        if (list == &lists.fills && !hasFill)
            continue;
        auto [event, isNew] = list->events.try_emplace(oid);
        if (isNew || event->second.time < time) {
            event->second.time = time;
            event->second.heardAt = GetSteadyTime();
        }
        event->second.isAccepted |= time == GXP_TIME();
    }
}

void ReportedOrders::Forget(const CString& tsid, const CString& account)
{
    std::lock_guard guard(m_lock);
    std::erase_if(m_accounts, [&](auto& entry) { return entry.first.tsid == tsid && entry.first.id == account; });
}

void ReportedOrders::Forget()
{
    std::lock_guard guard(m_lock);
    m_accounts.clear();
}

template <class Record>
bool ReportedOrders::Compare(List& known, const CString& oid, const std::deque<Record>& list, int today)
{
    auto now = GetSteadyTime();
    std::erase_if(known.events, [&](auto& entry) {
        auto& event = entry.second;
        bool isOfEarlierDay = event.time.date > 0 && event.time.date < today;
        return !event.isAccepted && (isOfEarlierDay || now - event.heardAt > LongestAbsence);
    });
    auto missing = oid.IsEmpty() ? known.events.size() : known.events.count(oid);
    ++known.number;
    for (auto record = list.begin(); record != list.end() && missing > 0; ++record) {
        auto found = oid.IsEmpty() || record->oid == oid ? known.events.find(record->oid) : known.events.end();
        if (found == known.events.end())
            continue;
        auto& event = found->second;
        if (TimeOf(*record) >= event.time || now - event.heardAt > LongestLag)
            missing -= std::exchange(event.seenIn, known.number) != known.number;
    }
    if (!oid.IsEmpty() || missing > 0)
        return missing > 0;

    // A list of the day never gets shorter.
    bool isShorter = list.size() < known.count;
    known.count = std::max(known.count, list.size());
    return isShorter;
}

bool ReportedOrders::IsBehind(
    const Account& account, const CString& oid, const std::deque<GXP_ORDER_RECORD>& list, int today)
{
    std::lock_guard guard(m_lock);
    return Compare(m_accounts[account].orders, oid, list, today);
}

bool ReportedOrders::IsBehind(
    const Account& account, const CString& oid, const std::deque<GXP_MATCH_RECORD>& list, int today)
{
    std::lock_guard guard(m_lock);
    return Compare(m_accounts[account].fills, oid, list, today);
}

ReportedOrders& GetReportedOrders()
{
    static auto& orders = *new ReportedOrders; // channels may still speak while the program ends
    return orders;
}

}
