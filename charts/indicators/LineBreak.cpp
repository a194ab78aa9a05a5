/*
 * Turns closes, added one by one, into the blocks of a line-break chart.
 */
#include "charts/indicators/LineBreak.h"

bool LineBreak::Add(int close)
{
    if (!m_firstClose)
        m_firstClose = close;
    auto start = FindStart(close);
    if (start)
        m_blocks.push_back({ *start, close });
    return start.has_value();
}

std::optional<int> LineBreak::FindStart(int close) const
{
    if (m_blocks.empty())
        return close != m_firstClose ? m_firstClose : std::nullopt;
    auto& last = m_blocks.back();
    if (last.IsRising() ? close > last.end : close < last.end)
        return last.end;
    // With fewer blocks than asked for, all must be passed. After 10 to 12 and 12 to 14, with two
    // to break, a close of 9 opens a block from 12 to 9.
    auto count = std::clamp<std::ptrdiff_t>(m_blocksToBreak, 1, std::ssize(m_blocks));
    bool breaksAll = std::all_of(m_blocks.rbegin(), m_blocks.rbegin() + count, [&](const Block& block) {
        return last.IsRising() ? close < std::min(block.start, block.end) : close > std::max(block.start, block.end);
    });
    return breaksAll ? std::optional(last.start) : std::nullopt;
}
