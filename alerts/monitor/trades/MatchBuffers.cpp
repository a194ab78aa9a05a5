/*
 * Holds trades between the service's thread and the window, for the table page and for the ticker.
 * The notify buffer and the ticker buffer lock in each method, because one thread fills them and
 * another empties them. The show buffer has no lock and must stay on the window's thread. All are
 * bounded and drop the oldest trades when full.
 */
#include "alerts/monitor/trades/MatchBuffers.h"

void CMatchGridNotifyBuffer::Add(MatchGridItem item)
{
    std::lock_guard lock(m_lock);
    if (m_items.size() == Capacity)
        m_items.pop_front();
    m_items.push_back(std::move(item));
}

std::vector<MatchGridItem> CMatchGridNotifyBuffer::TakeAll()
{
    std::deque<MatchGridItem> items;
    {
        std::lock_guard lock(m_lock);
        // The swap is all that happens under the lock, so the service's thread doesn't wait while
        // the trades are moved into the vector.
        items.swap(m_items);
    }
    return { std::move_iterator(items.begin()), std::move_iterator(items.end()) };
}

// ---- The page

void CMatchGridShowBuffer::SetRowCount(int rows, bool hasGap)
{
    if (rows == m_rowCount && hasGap == m_hasGap)
        return;
    m_rowCount = rows;
    m_hasGap = hasGap;
    while (std::ssize(m_items) > GetCapacity())
        m_items.pop_front();
    // Places the kept trades anew from the top. With 10 rows and a gap, 4 trades put the newest in
    // row 3, while 50 trades put it in row 8 and leave row 9 empty.
    m_newestRow = std::min(static_cast<int>(m_items.size()), GetFilledRowCount()) - 1;
}

void CMatchGridShowBuffer::Put(MatchGridItem item)
{
    if (std::ssize(m_items) >= GetCapacity())
        m_items.pop_front();
    m_items.push_back(std::move(item));
    // Before the first layout there are no rows and the trade is just stored; SetRowCount finds
    // its row later.
    if (m_rowCount > 0)
        m_newestRow = (m_newestRow + 1) % m_rowCount;
}

void CMatchGridShowBuffer::Clear()
{
    m_items.clear();
    m_newestRow = -1;
}

const MatchGridItem* CMatchGridShowBuffer::GetAt(int row) const
{
    if (row < 0 || row >= m_rowCount || m_items.empty())
        return nullptr;
    // The age counts rows back from the newest, across the top of the page. With 10 rows and the
    // newest in row 2, row 8 has age 4 and shows the fifth newest trade. Row 3 has age 9, which
    // the gap leaves empty.
    auto age = (m_newestRow - row + m_rowCount) % m_rowCount;
    auto isFilled = age < std::min(static_cast<int>(m_items.size()), GetFilledRowCount());
    return isFilled ? &m_items[m_items.size() - 1 - age] : nullptr;
}

// ---- The ticker

void CMarqMatchNoiftyBuffer2::Add(const MatchGridItem& item)
{
    std::lock_guard lock(m_lock);
    // Both queues hold a symbol once at most. A new trade replaces the older one of its symbol
    // even if that was never shown.
    for (auto* items : { &m_pending, &m_history }) {
        std::erase_if(*items, [&](auto& known) { return known.symbol == item.symbol; });
        if (items->size() == Capacity)
            items->pop_back();
        items->push_front(item);
    }
}

std::optional<MatchGridItem> CMarqMatchNoiftyBuffer2::Take()
{
    std::lock_guard lock(m_lock);
    // With nothing new waiting, the whole history starts another round, newest first. A trade that
    // comes meanwhile goes to the front of the round.
    if (m_pending.empty())
        m_pending = m_history;
    if (m_pending.empty())
        return {};
    auto item = std::move(m_pending.front());
    m_pending.pop_front();
    return item;
}

std::vector<CString> CMarqMatchNoiftyBuffer2::GetSymbols() const
{
    std::lock_guard lock(m_lock);
    std::vector<CString> symbols;
    for (auto& item : m_history)
        symbols.push_back(item.symbol);
    return symbols;
}

std::vector<MatchGridItem> CMarqMatchNoiftyBuffer2::GetTrades() const
{
    std::lock_guard lock(m_lock);
    return { m_history.rbegin(), m_history.rend() };
}
