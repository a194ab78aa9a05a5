/*
 * Checks that counting trade days skips weekends and holidays both ways.
 */
#include "demo/broker/Time.h"

#include <gtest/gtest.h>

using namespace broker;

TEST(NextTradeDate, PassesOverHolidays)
{
    struct {
        const char* date;
        int days;
        // Two days back from 20260105 gives 20260102, then 20251231.
        const char* result;
    } cases[] = { { "20260105", -2, "20251231" }, { "20251231", 1, "20260102" }, { "20260104", -1, "20260102" },
        { "20260103", 1, "20260105" }, { "20260105", 0, "20260105" } };
    for (auto& c : cases)
        EXPECT_EQ(NextTradeDate(c.date, c.days), c.result) << c.date;
}
