/*
 * Counts work in rounds of 55 ms: Resume opens one, Count charges each notice to it, and GetRest
 * gives what is left of the round once its allowance is used up.
 */
#include "services/NoticePace.h"

#include <algorithm>

namespace {

// A round that stays below either is no storm.
constexpr int CalmCount = 1000;
constexpr std::int64_t CalmCost = 5000;

}

void NoticePace::Resume(std::int64_t now, int waiting)
{
    if (now < m_roundEnd)
        return;
    m_roundEnd = now + RoundTime;
    m_cost = 0;
    m_allowance = std::max(waiting, CalmCount);
}

void NoticePace::Count(std::int64_t cost)
{
    m_cost += cost;
    m_allowance = std::max(m_allowance - 1, 0);
}

std::int64_t NoticePace::GetRest(std::int64_t now) const
{
    // Both limits must be reached: 1000 notices that cost 4000 in all bring no rest, but with a
    // cost of 5000, at 20000 into the round, it is 35000.
    return m_allowance == 0 && m_cost >= CalmCost ? std::max<std::int64_t>(m_roundEnd - now, 0) : 0;
}
