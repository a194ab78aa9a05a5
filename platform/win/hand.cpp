#include "platform/win/hand.h"

#include "platform/base/clock.h"

#include <atomic>

static std::atomic<std::int64_t> lastLook = 0;

bool IsTooRecent(std::int64_t time, std::int64_t delay)
{
    return time > lastLook.load(std::memory_order_relaxed) && GetSteadyTime() < time + delay;
}

void NoteLook()
{
    lastLook = GetSteadyTime();
}
