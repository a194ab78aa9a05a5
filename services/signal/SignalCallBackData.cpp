/*
 * Keeps the signals of one trade date sorted by time, with no duplicates. m_items owns them, and
 * m_known holds bare pointers to the same items for the duplicate check, so both must change
 * together.
 */
#include "services/signal/SignalCallBackData.h"

#include <algorithm>
#include <string_view>

std::size_t CSignalCallBackData::Hash::operator()(const CSignalItem* item) const
{
    // Items that IsSameSignal finds equal must hash alike, so only fields that it compares may go
    // in here.
    auto number = static_cast<std::size_t>(item->series) << 32 | item->sequence;
    return std::hash<std::string_view>()(item->alertId.GetString())
        ^ std::hash<std::size_t>()(number * 0x9E3779B97F4A7C15);
}

bool CSignalCallBackData::IsSame::operator()(const CSignalItem* a, const CSignalItem* b) const
{
    return IsSameSignal(*a, *b);
}

void CSignalCallBackData::SetKeepAll(bool keepsAll)
{
    m_keepsAll = keepsAll;
    if (!keepsAll && m_items.size() > Capacity)
        Trim();
}

void CSignalCallBackData::Clear()
{
    m_known.clear();
    m_items.clear();
}

// It would be the first to go.
bool CSignalCallBackData::IsTooOld(const CSignalItem& item) const
{
    return !m_keepsAll && m_items.size() >= Capacity && item.time < m_items.front()->time;
}

SignalItems CSignalCallBackData::Add(const SignalItems& items)
{
    auto isEarlier = [](auto& a, auto& b) { return a->time < b->time; };
    SignalItems added;
    for (auto& item : items) {
        // The batch is looked at first, since after a change of date m_items is empty; 0 lets the
        // very first item set the date.
        auto date = !added.empty() ? added.front()->tradeDate : !m_items.empty() ? m_items.front()->tradeDate : 0;
        if (item->tradeDate < date)
            continue;
        if (item->tradeDate > date) {
            Clear();
            added.clear();
        }
        if (!IsTooOld(*item) && m_known.insert(item.get()).second)
            added.push_back(item);
    }
    std::stable_sort(added.begin(), added.end(), isEarlier);
    auto formerCount = static_cast<std::ptrdiff_t>(m_items.size());
    m_items.insert(m_items.end(), added.begin(), added.end());
    std::inplace_merge(m_items.begin(), m_items.begin() + formerCount, m_items.end(), isEarlier);
    // Trimming waits for 10,101 items and then goes back to 10,000.
    if (!m_keepsAll && m_items.size() > Capacity + Slack)
        Trim();
    return added;
}

void CSignalCallBackData::Trim()
{
    auto end = m_items.end() - Capacity;
    // erase reads the item to hash it, so this must come before the items go.
    for (auto item = m_items.begin(); item != end; ++item)
        m_known.erase(item->get());
    m_items.erase(m_items.begin(), end);
}
