#include "util/DatePeriods.h"

#include <gtest/gtest.h>

TEST(DatePeriods, CountBackFromTheEndDate)
{
    const struct {
        int period, end;
        std::optional<int> start;
    } cases[] = {
        { 1, 20240331, 20240229 },
        { 1, 20240115, 20231215 },
        { 4, 20240115, 20230715 },
        { 5, 20240831, 20240101 },
        { 6, 20240229, 20230228 },
        { 10, 20240229, 20190228 },
        { 0, 20240115, {} },
        { 11, 20240115, {} },
        { 1, 20241301, {} },
        { 1, 20240230, {} },
    };
    for (auto& c : cases)
        EXPECT_EQ(GetPeriodStart(c.period, c.end), c.start) << c.period << " to " << c.end;
}

TEST(DatePeriods, TakeOnlyDaysThatExist)
{
    const struct {
        const char* text;
        bool isReadable;
        std::optional<int> date;
    } cases[] = {
        { " 2023/1/5 ", true, 20230105 },
        { "2024/02/29", true, 20240229 },
        { "2023/02/30", true, {} },
        { "2023/13/01", true, {} },
        { "2023/-1/05", true, {} },
        { "1969/12/31", true, {} },
        { "2023-01-05", false, {} },
        { "23/1/5", false, {} },
        { "2023/0105", false, {} },
        { "", false, {} },
    };
    for (auto& c : cases) {
        auto entry = ParseDateEntry(c.text);
        EXPECT_EQ(entry.isReadable, c.isReadable) << c.text;
        EXPECT_EQ(entry.date, c.date) << c.text;
    }
}
