#pragma once

#include <cstdint>

// Keeps a storm of ticks from taking the whole UI thread. Ticks of one symbol merge while they wait, so taking them in
// rounds shows the same values for a fraction of the work. An ordinary market never waits, and neither does a machine
// that needs a round's whole time. Times are microseconds.
class NoticePace {
public:
    static constexpr std::int64_t RoundTime = 55'000;

    // Before a run of notices; begins a new round when the last one is over.
    void Resume(std::int64_t now, int waiting);
    void Count(std::int64_t cost); // one notice was worked off
    std::int64_t GetRest(std::int64_t now) const; // until the next one may be taken

private:
    std::int64_t m_roundEnd = 0;
    std::int64_t m_cost = 0;
    int m_allowance = 0;
};
