#include "libs/broker/ServerClock.h"

#include "platform/text/time.h"

#include <gtest/gtest.h>

TEST(ServerClock, BelievesAnOtherTimeWhenItIsConfirmed)
{
    gxp::ServerClock clock;
    auto now = CTime::GetCurrentTime().GetTime();
    auto isOffBy = [&](std::int64_t seconds) { return std::abs(clock.GetTime() - now - seconds) < 60; };
    clock.Hear(now + 7200); // the first is all there is
    EXPECT_TRUE(isOffBy(7200));
    clock.Hear(now);
    clock.Hear(now + 1);
    clock.Hear(now + 7200);
    EXPECT_TRUE(isOffBy(0));
    clock.Hear(now);
    clock.Hear(now + 3600);
    clock.Hear(now + 3601);
    EXPECT_TRUE(isOffBy(3600));
    clock.Forget();
    clock.Hear(now);
    EXPECT_TRUE(isOffBy(0));
}
