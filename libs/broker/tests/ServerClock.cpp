#include "libs/broker/ServerClock.h"

#include "platform/testing/clock.h"
#include "platform/text/time.h"

#include <gtest/gtest.h>

TEST(ServerClock, BelievesAnOtherTimeWhenItIsConfirmed)
{
    gxp::ServerClock clock;
    auto now = CTime::GetCurrentTime().GetTime();
    auto isOffBy = [&](std::int64_t seconds) { return std::abs(clock.GetTime() - now - seconds) < 60; };
    auto hear = [&](std::int64_t time) { clock.Hear(time, clock.Ask()); };
    hear(now + 7200); // the first is all there is
    EXPECT_TRUE(isOffBy(7200));
    hear(now);
    hear(now + 1);
    hear(now + 7200);
    EXPECT_TRUE(isOffBy(0));
    hear(now);
    hear(now + 3600);
    hear(now + 3601);
    EXPECT_TRUE(isOffBy(3600));
    clock.Forget();
    hear(now);
    EXPECT_TRUE(isOffBy(0));

    int late = clock.Ask(), login = clock.Ask(), dates = clock.Ask();
    clock.Hear(now + 7200, login);
    clock.Hear(now, late); // was under way when the clock was set
    clock.Hear(now + 7200, dates);
    clock.Hear(now, late);
    EXPECT_TRUE(isOffBy(7200));
}

TEST(ServerClock, GoesOnWhenTheMachinesClockIsSet)
{
    constexpr int Hour = 3600, Ahead = 120;
    gxp::ServerClock clock;
    auto now = GetWallTime() / 1'000'000;
    TestClock held(now);
    clock.Hear(now + Ahead, clock.Ask());
    for (int set : { Hour, -Hour }) {
        HoldClock((now + set) * 1'000'000);
        EXPECT_NEAR(clock.GetTime(), now + Ahead, 2);
        EXPECT_NEAR(clock.GetOffset(), set - Ahead, 2);
    }
    MoveClock(Hour * 1'000'000LL);
    EXPECT_NEAR(clock.GetTime(), now + Ahead + Hour, 2);
}
