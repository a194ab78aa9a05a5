#include "platform/testing/clock.h"

#include "platform/testing/app.h"

void TestClock::Advance(TestApp& app, int milliseconds, int step)
{
    while (milliseconds > 0) {
        auto part = std::min(step, milliseconds);
        MoveClock(part * 1000);
        app.Pump();
        milliseconds -= part;
    }
}
