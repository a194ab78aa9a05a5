/*
 * Queues notices between threads and folds a new tick into the entry of its symbol that still
 * waits. m_waiting is read from m_next on, m_open finds the entry to fold into, and m_barrier
 * closes those ahead of a notice of another kind. m_lock guards them all, but is released before
 * the reader is woken and the callback runs.
 */
#include "libs/market/Notice.h"

#include <chrono>

namespace market {

NoticeQueue::NoticeQueue(std::function<void()> onWaiting)
    : m_onWaiting(std::move(onWaiting))
{
}

void NoticeQueue::Post(const Notice& notice)
{
    bool isFirst;
    {
        std::lock_guard guard(m_lock);
        bool isTick = notice.kind == NoticeTick || notice.kind == NoticeSymbol;
        if (isTick && notice.symbol >= 0) {
            auto key = KeyOf(notice);
            if (key >= m_open.size())
                m_open.resize(key + 256);
            auto& open = m_open[key];
            // Positions in m_open are not reset when entries leave, so each is checked before use.
            // They count from 1: with m_next at 3, position 3 has been taken and 4 still waits.
            if (open > m_barrier && open > m_next && open <= m_waiting.size()
                && m_waiting[open - 1].symbol == notice.symbol && m_waiting[open - 1].kind == notice.kind) {
                auto& entry = m_waiting[open - 1];
                // AllSets is 0, so a plain OR with set bit 8 would shrink "everything" to that one
                // set.
                auto sets = entry.sets == AllSets || notice.sets == AllSets ? AllSets : entry.sets | notice.sets;
                entry = notice;
                entry.sets = sets;
                return;
            }
            open = uint32_t(m_waiting.size() + 1);
        }
        isFirst = m_next == m_waiting.size();
        m_isIdle = false;
        m_waiting.push_back(notice);
        if (!isTick)
            m_barrier = m_waiting.size();
    }
    m_filled.notify_one();
    if (isFirst && m_onWaiting)
        m_onWaiting();
}

bool NoticeQueue::Take(Notice& notice)
{
    std::lock_guard guard(m_lock);
    if (m_next == m_waiting.size()) {
        m_isIdle = true;
        return false;
    }
    notice = std::move(m_waiting[m_next++]);
    if (m_next == m_waiting.size()) {
        m_waiting.clear();
        m_next = m_barrier = 0;
    } else if (m_next >= 65536) {
        // Positions in m_open are then too high: they name no entry, or one whose symbol and kind are compared.
        m_waiting.erase(m_waiting.begin(), m_waiting.begin() + ptrdiff_t(m_next));
        // Closes all entries that moved, as their old positions no longer fit.
        m_barrier = m_waiting.size();
        m_next = 0;
    }
    return true;
}

bool NoticeQueue::Wait(int timeoutMs)
{
    std::unique_lock lock(m_lock);
    return m_filled.wait_for(lock, std::chrono::milliseconds(timeoutMs), [&] { return m_next < m_waiting.size(); });
}

void NoticeQueue::Clear()
{
    std::lock_guard guard(m_lock);
    m_waiting.clear();
    m_next = m_barrier = 0;
    m_isIdle = true;
}

bool NoticeQueue::IsIdle() const
{
    std::lock_guard guard(m_lock);
    return m_isIdle;
}

size_t NoticeQueue::Size() const
{
    std::lock_guard guard(m_lock);
    return m_waiting.size() - m_next;
}

}
