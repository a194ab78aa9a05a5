/*
 * Checks ticks, local times, spans and OLE dates. The Time tests run on a clock held at one
 * moment, so their results don't depend on when they run; they expect the local zone to be that of
 * Taipei. The OLE date test uses only given dates and needs no clock.
 */
#include "platform/text/time.h"

#include "platform/base/clock.h"

#include <gtest/gtest.h>

// The clock is set in microseconds before each test and let go afterwards, so a moved clock
// doesn't reach the next test.
class Time : public testing::Test {
protected:
    // 2024-02-29 09:00:00 in Taipei
    void SetUp() override { HoldClock(1'709'168'400'000'000); }
    void TearDown() override { ReleaseClock(); }
};

TEST_F(Time, TheWholeProgramFollowsOneClock)
{
    auto tick = GetTickCount();
    auto start = CTime::GetCurrentTime();
    EXPECT_EQ(start.Format("%Y/%m/%d %H:%M:%S"), "2024/02/29 09:00:00");

    // 90'000'000 microseconds are 90 seconds, or 90'000 ticks of a millisecond.
    MoveClock(90'000'000);
    EXPECT_EQ(GetTickCount() - tick, 90'000U);
    EXPECT_EQ((CTime::GetCurrentTime() - start).Format("%D %H:%M:%S"), "0 00:01:30");
    EXPECT_EQ(COleDateTime::GetCurrentTime().GetMinute(), 1);
}

TEST_F(Time, CalendarFieldsAreLocal)
{
    CTime closing(2024, 2, 29, 13, 30, 0);
    EXPECT_EQ(closing - CTime::GetCurrentTime(), CTimeSpan(0, 4, 30, 0));
    // Days count from Sunday as 1, so Thursday is 5.
    EXPECT_EQ(closing.GetDayOfWeek(), 5);
    EXPECT_EQ((closing + CTimeSpan(1, 0, 0, 0)).Format("%m%d"), "0301");
    EXPECT_EQ(closing.Format(""), "");
}

TEST(OleDateTime, KnowsWhetherItMeansAnything)
{
    COleDateTime launch(2024, 2, 29, 18, 0, 0);
    // Three quarters of a day are 18 hours.
    EXPECT_DOUBLE_EQ(launch.m_dt, 45351.75);
    EXPECT_EQ(COleDateTime(45351.75).Format(), "2024/02/29 18:00:00");
    EXPECT_EQ(COleDateTime(-1.25).Format(), "1899/12/29 06:00:00");
    EXPECT_EQ(COleDateTime(1899, 12, 29, 6, 0, 0).m_dt, -1.25);
    // -1.25 is six in the morning and -1.75 six in the evening of the same day, so the smaller
    // number is the later time.
    EXPECT_LT(COleDateTime(-1.25), COleDateTime(-1.75));

    COleDateTime wrong(2023, 2, 29, 0, 0, 0);
    EXPECT_EQ(wrong.GetStatus(), COleDateTime::invalid);
    EXPECT_EQ(wrong.Format(), "Invalid DateTime");
    EXPECT_EQ(wrong.GetYear(), -1);
    // Like NaN, an invalid date is neither equal to itself nor before or after another.
    EXPECT_FALSE(wrong == wrong || wrong < launch || wrong > launch);
    wrong.SetStatus(COleDateTime::null);
    EXPECT_EQ(wrong.Format(), "");
}
