/*
 * Colors rows after ticks: each list index keeps a color, the time it was last set and the last
 * price, and Expire takes the color away after three seconds.
 */
#include "panes/quote/QuoteCues.h"

#include "util/ColorSet.h"

namespace {

constexpr int NoCue = IQuoteGridPane::NoCue;
constexpr int CueSeconds = 3;

}

bool CQuoteCues::Set(int listIndex, int colorId, std::int64_t now)
{
    auto& cue = m_cues[listIndex];
    cue.time = now;
    return std::exchange(cue.colorId, colorId) != colorId;
}

// With an open of 100, a first trade at 101 gives ColorUp; a second at 101 gives NoCue, which ends
// the mark at once.
bool CQuoteCues::SetByPrice(int listIndex, int price, int open, std::int64_t now)
{
    auto isNewPrice = std::exchange(m_cues[listIndex].price, price) != price;
    if (!isNewPrice || price == INT_MIN || open == INT_MIN || price == open)
        return Set(listIndex, NoCue, now);
    return Set(listIndex, price > open ? ColorUp : ColorDown, now);
}

int CQuoteCues::GetColorId(int listIndex) const
{
    auto found = m_cues.find(listIndex);
    return found == m_cues.end() ? NoCue : found->second.colorId;
}

std::vector<int> CQuoteCues::Expire(std::int64_t now)
{
    std::vector<int> expired;
    for (auto& [listIndex, cue] : m_cues) {
        // Only the color goes: the entry stays, as its price is needed for the next comparison.
        if (now - cue.time >= CueSeconds && std::exchange(cue.colorId, NoCue) != NoCue)
            expired.push_back(listIndex);
    }
    return expired;
}
