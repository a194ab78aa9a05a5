#pragma once

#include <cstdint>

// All time in the program comes from here, so that a test can hold the clock and move it.

// Microseconds since an unnamed moment; never runs backwards.
std::int64_t GetSteadyTime();
// The same, but it goes on while the machine sleeps.
std::int64_t GetSleeplessTime();
// Microseconds since 1970.
std::int64_t GetWallTime();

// Stops both clocks for the whole process; the wall clock shows this time.
void HoldClock(std::int64_t wallTime);
void MoveClock(std::int64_t microseconds);
void ReleaseClock();
