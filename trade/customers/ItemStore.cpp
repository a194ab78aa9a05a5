/*
 * Turns the new lines of a trade message into report items and keeps them in lists of limited
 * length, newest first. Both stores remove what the message replaces before they insert. The rows
 * skip a report they already have; the ticker keeps a history and a queue, which PopNext empties
 * from the front.
 */
#include "trade/customers/ItemStore.h"

#include "libs/orders/TradingHours.h"
#include "services/MgrMsg.h"

#include <algorithm>

namespace {

using Items = std::vector<CMatchReportShowItem>;

constexpr UINT NoReportText = 47461;

Items ReadNewLines(const CMsgSymbol& message, ReportLegs legs)
{
    Items items;
    auto end = std::min<int>(message.firstNew + message.newCount, message.lines.GetSize());
    for (int line = std::max(message.firstNew, 0); line < end; ++line) {
        for (auto& item : ReadReportLine(message.lines[line], legs)) {
            if (HasDatePassed(item.tradeDate, GXP_DATE_STOCK)) // the rows tell the time alone
                continue;
            items.push_back(std::move(item));
            items.back().channel = message.id;
            items.back().line = message.droppedCount + line;
        }
    }
    return items;
}

void RemoveReplaced(Items& items, const CMsgSymbol& message)
{
    if (message.replaced.IsEmpty())
        return;
    std::erase_if(items, [&](auto& item) {
        return item.channel == message.id && item.accountText == message.key
            && std::ranges::count(message.replaced, static_cast<UINT>(item.line)) > 0;
    });
}

// A trading date begins with the evening before it, at three.
std::pair<int, int> WhenOf(const CMatchReportShowItem& item)
{
    constexpr int Day = 240000, UntilMidnight = 90000;
    // 15:00:00 gives 0, midnight 90000 and 09:00:00 180000, so the evening sorts before the
    // morning of its trading date.
    return { item.tradeDate, (item.time + UntilMidnight) % Day };
}

// Before the others of its time.
void InsertByTime(Items& items, const CMatchReportShowItem& item, std::size_t most)
{
    // Needs a sorted list. An item older than all others goes to the end, and comes off again at
    // once when the list was full.
    auto place = std::ranges::find_if(items, [&](auto& other) { return WhenOf(other) <= WhenOf(item); });
    items.insert(place, item);
    if (items.size() > most)
        items.pop_back();
}

}

void CMatchReportItemStore::AddMessageLines(const CMsgSymbol& message)
{
    // Must come first: an old version left in the list could make Find take the new one for a
    // duplicate.
    RemoveReplaced(m_items, message);
    for (auto& item : ReadNewLines(message, ReportLegs::Apart))
        InsertItem(item);
}

void CMatchReportItemStore::InsertItem(const CMatchReportShowItem& item)
{
    if (Find(item) < 0)
        InsertByTime(m_items, item, MostItems);
}

int CMatchReportItemStore::Find(const CMatchReportShowItem& item) const
{
    auto found = std::ranges::find_if(
        m_items, [&](auto& other) { return WhenOf(other) == WhenOf(item) && other.GetKey() == item.GetKey(); });
    return found == m_items.end() ? -1 : static_cast<int>(found - m_items.begin());
}

void CMatchReportItemStore::RemoveItems(const CString& channel, const CString& account)
{
    std::erase_if(m_items, [&](auto& item) { return item.channel == channel && item.accountText == account; });
}

const CMatchReportShowItem* CMatchReportItemStore::GetItem(int index) const
{
    return index >= 0 && index < GetCount() ? &m_items[index] : nullptr;
}

void CMatchReportTickerLists::AddMessageLines(const CMsgSymbol& message)
{
    RemoveReplaced(m_history, message);
    RemoveReplaced(m_queue, message);
    for (auto& item : ReadNewLines(message, ReportLegs::Together)) {
        InsertByTime(m_history, item, MostItems);
        InsertByTime(m_queue, item, MostItems);
    }
}

void CMatchReportTickerLists::Clear()
{
    m_history.clear();
    m_queue.clear();
}

CMatchReportShowItem CMatchReportTickerLists::PopNext()
{
    // A new turn begins with a copy of the history. If that is empty too, the word is returned but
    // not stored, so IsEmpty stays true.
    if (m_queue.empty())
        m_queue = m_history;
    CMatchReportShowItem next;
    if (m_queue.empty()) {
        next.remark = GetString(NoReportText);
        return next;
    }
    next = m_queue.front();
    m_queue.erase(m_queue.begin());
    return next;
}
