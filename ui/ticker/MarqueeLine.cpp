/*
 * Turns one offset and the widths of the items into positions in the view. The offset starts at
 * minus the view's width, rises through 0, and from then on goes round within the length of all
 * items. Content at c stands at x = c - offset, and again after each further length.
 */
#include "ui/ticker/MarqueeLine.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr std::size_t ShortLine = 10; // items

// In C++ the remainder of a negative value is negative or 0; this wraps -10 in a length of 300 to
// 290.
int GetRemainder(int value, int length)
{
    auto rest = value % length;
    return rest < 0 ? rest + length : rest;
}

}

void MarqueeLine::SetWidths(std::vector<int> widths)
{
    m_widths = std::move(widths);
    m_length = std::reduce(m_widths.begin(), m_widths.end());
}

void MarqueeLine::SetViewWidth(int width)
{
    m_viewWidth = width;
    m_offset = std::max(m_offset, -width);
}

int MarqueeLine::CountPassed() const
{
    if (m_widths.size() < ShortLine)
        return 0;
    int count = 0;
    for (int right = 0; count < std::ssize(m_widths); ++count) {
        right += m_widths[count];
        if (right > m_offset)
            break;
    }
    return count;
}

void MarqueeLine::RemoveFirst(int count)
{
    auto end = m_widths.begin() + count;
    auto length = std::reduce(m_widths.begin(), end);
    m_widths.erase(m_widths.begin(), end);
    m_offset -= length;
    m_length -= length;
}

bool MarqueeLine::IsRepeating(int step) const
{
    if (IsEmpty())
        return false;
    auto right = m_offset + m_viewWidth;
    // The first end of a round at or behind the view's right edge, and at least one length: with a
    // length of 160, edge 160 gives 160 and edge 161 gives 320.
    auto next = std::max(m_length, (right + m_length - 1) / m_length * m_length);
    return next < right + step;
}

void MarqueeLine::Advance(int step)
{
    m_offset += step;
    if (m_offset > 0)
        m_offset = IsEmpty() ? 0 : m_offset % m_length;
}

int MarqueeLine::Drag(int distance)
{
    if (IsEmpty())
        return 0;
    auto old = m_offset;
    m_offset -= distance;
    if (old < 0)
        m_offset = std::max(m_offset, -m_viewWidth);
    // Taken after the stop at the right edge but before the wrap, because the pixels on the screen
    // move by this much.
    auto moved = old - m_offset;
    if (old >= 0 || m_offset > 0)
        m_offset = GetRemainder(m_offset, m_length);
    return moved;
}

std::optional<MarqueeLine::Place> MarqueeLine::Find(int x) const
{
    auto places = FindAll(x, x + 1);
    return places.empty() ? std::nullopt : std::optional(places.front());
}

std::vector<MarqueeLine::Place> MarqueeLine::FindAll(int left, int right) const
{
    std::vector<Place> places;
    if (IsEmpty())
        return places;
    // The start of the round that holds the left side: offset 50, length 160 and left 111 give
    // 160, which stands at 110.
    auto first = std::max(0, left + m_offset) / m_length * m_length;
    for (int start = first - m_offset; start < right; start += m_length) {
        for (int item = 0, x = start; item < std::ssize(m_widths) && x < right; ++item) {
            auto end = x + m_widths[item];
            if (end > left && end > x)
                places.push_back({ item, x });
            x = end;
        }
    }
    return places;
}
