/*
 * Builds the list of orders and marks what the steps did to them. Rebuild starts from the volumes
 * and applies the steps in turn. Removed orders stay in place with a mark, so the positions in
 * later steps don't shift; Settle drops them.
 */
#include "unplaced/level2/OrderQueue.h"

#include "platform/afx.h"
#include "unplaced/level2/Level2Data.h"

namespace {

constexpr int MostShown = 50;

}

void COrderQueue::Rebuild(const CLevel2Data& data)
{
    m_fullCount = 0;
    m_items.clear();
    for (int volume : data.GetVols())
        m_items.push_back({ .Vol = volume });
    for (auto& command : data.GetCommands()) {
        if (command.type == CL2DataItem::Added) {
            for (int volume : command.values)
                m_items.push_back({ .Vol = volume, .State = CBAQueueItem::Added });
        } else if (command.type == CL2DataItem::Changed)
            Change(command.values);
        else if (command.type == CL2DataItem::Removed)
            Remove(command.values);
        else if (command.type == CL2DataItem::OrderCount)
            m_fullCount = command.values.front();
    }
}

CBAQueueItem* COrderQueue::Find(int position)
{
    return position >= 0 && position < std::ssize(m_items) ? &m_items[position] : nullptr;
}

void COrderQueue::Change(const std::vector<int>& pairs)
{
    for (std::size_t place = 0; place + 1 < pairs.size(); place += 2) {
        auto* item = Find(pairs[place]);
        if (!item)
            continue;
        int before = std::exchange(item->Vol, pairs[place + 1]);
        // From 500 to 300 the delta is 200. A negative new volume is a coded fraction that can't
        // be subtracted, so the whole former volume is taken.
        item->Delta = before > 0 && item->Vol < 0 ? before : before - item->Vol;
        item->State = CBAQueueItem::Changed;
    }
}

// Orders are traded from the front on; those that left from further behind were taken back.
void COrderQueue::Remove(std::vector<int> positions)
{
    // Once sorted, an unbroken run from 0 is the front: 3, 0, 1 marks 0 and 1 as traded and 3 as
    // deleted.
    std::ranges::sort(positions);
    int front = 0;
    for (int position : positions) {
        if (auto* item = Find(position))
            item->State = position == front++ ? CBAQueueItem::Traded : CBAQueueItem::Deleted;
    }
}

void COrderQueue::Settle()
{
    // This relies on Traded and Deleted being the last marks.
    std::erase_if(m_items, [](auto& item) { return item.State >= CBAQueueItem::Traded; });
    for (auto& item : m_items)
        item.State = CBAQueueItem::Unmarked;
}

int COrderQueue::GetOrderCount() const
{
    return m_fullCount ? m_fullCount : static_cast<int>(m_items.size());
}

bool COrderQueue::HasMore() const
{
    // With exactly 50 listed, the count from the service decides.
    return std::ssize(m_items) > MostShown || (std::ssize(m_items) == MostShown && m_fullCount > MostShown);
}

int COrderQueue::GetShownCount() const
{
    return std::min(static_cast<int>(m_items.size()), MostShown);
}

CString FormatQueueVolume(int volume)
{
    if (volume >= 0)
        return FormatText("%d", volume);
    // The digits go behind the point: -25 becomes 0.25 with two decimals, and -100 becomes 0.100.
    double fraction = -static_cast<double>(volume);
    int decimals = 0;
    for (; fraction >= 1; ++decimals)
        fraction /= 10;
    return FormatText("%.*f", decimals, fraction);
}
