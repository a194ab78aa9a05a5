/*
 * Checks the date and time the demo market starts with, given the wall clock and an optional pin
 * in an environment variable.
 */
#include "libs/market/demo/StartOptions.h"

#include <cstdlib>
#include <gtest/gtest.h>

TEST(StartOptions, FollowTheWallClockUnlessPinned)
{
    // The 23rd is a Monday: 11:00 is kept, 20:00 becomes 10:00 of the same day, and Sunday goes
    // back to Friday. A pin that can't be read counts as none.
    struct {
        int day, hour; // in September 2024
        const char* pin;
        int date, time;
    } cases[] = {
        { 23, 11, "", 20240923, 110000 },
        { 23, 20, "", 20240923, 100000 },
        { 22, 11, "", 20240920, 100000 }, // a Sunday
        { 23, 11, "20260105084500", 20260105, 84500 },
        { 23, 11, "tomorrow", 20240923, 110000 },
    };
    for (auto& c : cases) {
        // Months count from 0 and years from 1900; -1 leaves daylight saving to mktime.
        std::tm now { .tm_hour = c.hour, .tm_mday = c.day, .tm_mon = 8, .tm_year = 124, .tm_isdst = -1 };
        setenv("QO_MARKET_START", c.pin, 1);
        auto options = market::GetStartOptions(std::mktime(&now));
        EXPECT_EQ(std::pair(options.date, options.time), std::pair(c.date, c.time)) << c.day << " " << c.pin;
    }
    unsetenv("QO_MARKET_START");
}
