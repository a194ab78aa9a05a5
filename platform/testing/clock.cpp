#include "platform/testing/clock.h"

#include "platform/testing/app.h"

#include <ctime>

std::int64_t GetThreadTime()
{
    timespec time {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1'000'000LL + time.tv_nsec / 1000;
}

void TestClock::Advance(TestApp& app, int milliseconds, int step)
{
    while (milliseconds > 0) {
        auto part = std::min(step, milliseconds);
        MoveClock(part * 1000);
        app.Pump();
        milliseconds -= part;
    }
}
