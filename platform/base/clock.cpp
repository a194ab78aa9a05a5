/*
 * Serves time in microseconds from the system clocks, or from stored values while the clock is
 * held. The order is hold, move, release; a release carries the steady time gained over into later
 * readings.
 */
#include "platform/base/clock.h"

#include <algorithm>
#include <atomic>
#include <ctime>

namespace {

std::atomic<bool> isHeld = false;
std::atomic<std::int64_t> heldSteady = 0;
std::atomic<std::int64_t> heldWall = 0;
std::atomic<std::int64_t> steadyLead = 0; // over the machine's, since a test has moved it on

std::int64_t Read(clockid_t clock)
{
    timespec now {};
    clock_gettime(clock, &now);
    return static_cast<std::int64_t>(now.tv_sec) * 1'000'000 + now.tv_nsec / 1000;
}

}

std::int64_t GetSteadyTime()
{
    return isHeld.load(std::memory_order_relaxed) ? heldSteady.load() : Read(CLOCK_MONOTONIC) + steadyLead.load();
}

std::int64_t GetSleeplessTime()
{
    // The two clocks differ by the time spent asleep.
    return GetSteadyTime() + Read(CLOCK_BOOTTIME) - Read(CLOCK_MONOTONIC);
}

std::int64_t GetWallTime()
{
    return isHeld.load(std::memory_order_relaxed) ? heldWall.load() : Read(CLOCK_REALTIME);
}

void HoldClock(std::int64_t wallTime)
{
    // A second hold without a release changes only the wall time.
    if (!isHeld)
        heldSteady = GetSteadyTime();
    heldWall = wallTime;
    isHeld = true;
}

void MoveClock(std::int64_t microseconds)
{
    heldSteady += microseconds;
    heldWall += microseconds;
}

void ReleaseClock()
{
    // The lead only grows, so steady time doesn't fall back: moved on by 1 s while almost none
    // passed, it becomes about 1 s.
    steadyLead = std::max(steadyLead.load(), heldSteady - Read(CLOCK_MONOTONIC));
    isHeld = false;
}
