/*
 * Turns a pixel band into slots of one bar width and keeps the first shown index between 0 and
 * GetMaxFirst when bars are added or the capacity changes. Whether the newest bar is in view is
 * asked before a count or capacity changes, as that decides whether the view follows.
 */
#include "charts/engine/Viewport.h"

#include <algorithm>
#include <cmath>

void Viewport::SetBand(int left, int right, int barWidth)
{
    bool showedNewest = ShowsNewest();
    int last = GetLast();
    int capacity = m_capacity;
    int room = std::max(right - left - 2, 0);
    m_barWidth = std::max(barWidth, 1);
    m_capacity = std::max(room / m_barWidth, 1);
    m_left = left + 1 + std::max(room - m_capacity * m_barWidth, 0) / 2;
    if (m_capacity != capacity)
        ScrollTo(showedNewest ? GetMaxFirst() : last - m_capacity + 1);
}

void Viewport::Reset(int barCount)
{
    m_barCount = barCount;
    m_first = GetMaxFirst();
}

bool Viewport::Append(int added, bool usesBlankFirst)
{
    bool follows = added > 0 && ShowsNewest();
    m_barCount += added;
    // Asked again with the new count: while blank slots still take the new bars, the view stays.
    if (!follows || (usesBlankFirst && ShowsNewest()))
        return false;
    return ScrollTo(usesBlankFirst ? GetMaxFirst() : m_first + added);
}

void Viewport::Prepend(int added)
{
    m_barCount += added;
    ScrollTo(m_first + added);
}

bool Viewport::ScrollTo(int first)
{
    first = std::clamp(first, 0, GetMaxFirst());
    return std::exchange(m_first, first) != first;
}

int Viewport::GetBlankSlots() const
{
    return std::clamp(m_wantedBlank, 0, m_capacity - 1);
}

int Viewport::GetMaxFirst() const
{
    return std::max(m_barCount + GetBlankSlots() - m_capacity, 0);
}

BarSpan Viewport::GetShownBars() const
{
    return { m_first, std::min(GetLast(), m_barCount - 1) };
}

int Viewport::XToBar(int x) const
{
    // Floor, not truncation: with 8-pixel slots, 3 pixels left of the first slot is bar m_first -
    // 1, not m_first.
    return m_first + static_cast<int>(std::floor((static_cast<double>(x) - m_left) / m_barWidth));
}

BarSpan Viewport::GetBarsBetween(int left, int right) const
{
    auto shown = GetShownBars();
    return { std::max(shown.first, XToBar(left)), std::min(shown.last, XToBar(right - 1)) };
}
