#pragma once

#include "platform/base/clock.h"

class TestApp;

// Microseconds that the processor has worked for this thread.
std::int64_t GetThreadTime();

// Holds the program's one clock while it lives; only the test moves it.
class TestClock {
public:
    // Seconds since 1970.
    explicit TestClock(std::int64_t wallTime = 1'718'000'000) { HoldClock(wallTime * 1'000'000); }
    ~TestClock() { ReleaseClock(); }
    TestClock(const TestClock&) = delete;
    TestClock& operator=(const TestClock&) = delete;

    // In steps, so that every timer ticks as often as it would.
    void Advance(TestApp& app, int milliseconds, int step = 50);
};
