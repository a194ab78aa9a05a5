/*
 * Tests the number, attribute and date helpers with fixed examples. The number cases include a
 * unit after the digits, rounding that adds a digit, and texts without a number.
 */
#include "libs/text/StrUtil.h"

#include "libs/text/TimeUtil.h"

#include <gtest/gtest.h>

TEST(CNumberUtil, SeparatesThousandsBeforeAUnit)
{
    struct {
        const char* text;
        int decimals;
        const char* result;
    } cases[] = {
        { "1234567", -1, "1,234,567" },
        { "1234.50", -1, "1,234.50" },
        { "-1234", -1, "-1,234" },
        { "1234567億", -1, "1,234,567億" },
        { "12,345.678", 1, "12,345.7" },
        { "999.5", 0, "1,000" },
        { "123", 2, "123.00" },
        { "--", -1, "--" },
        { "", -1, "" },
    };
    for (auto& c : cases)
        EXPECT_EQ(CNumberUtil::ConvertNumber(c.text, c.decimals), c.result) << c.text;
    EXPECT_EQ(CStrUtil::TrimNumberString("1,234.50"), "1,234.5");
    EXPECT_EQ(CStrUtil::TrimNumberString("100.00"), "100");
    EXPECT_EQ(CStrUtil::TrimNumberString("100"), "100");
}

TEST(CStrUtil, FindsAttributesByTheirWholeName)
{
    // "xid" stands before "id" so that a search for a mere part of a name would find the wrong
    // value.
    CString value;
    EXPECT_TRUE(CStrUtil::GetAttr("xid=1&id='a b';name=\"c\"", "id", value));
    EXPECT_EQ(value, "a b");
    EXPECT_TRUE(CStrUtil::GetAttr("xid=1&id='a b';name=\"c\"", "name", value));
    EXPECT_EQ(value, "c");
    EXPECT_FALSE(CStrUtil::GetAttr("xid=1", "id", value));
}

TEST(CTimeUtil, FallsOnTheLastDayOfAShorterMonth)
{
    // February 2024 has 29 days, so the 31st must come down to the 29th.
    SYSTEMTIME time { .wYear = 2024, .wMonth = 3, .wDay = 31 };
    CTimeUtil::CalcMonthAgo(1, time);
    EXPECT_EQ(time.wMonth, 2);
    EXPECT_EQ(time.wDay, 29);
    // Goes on from 29 February 2024: 14 months back crosses two turns of the year, to December
    // 2022.
    CTimeUtil::CalcMonthAgo(14, time);
    EXPECT_EQ(time.wYear, 2022);
    EXPECT_EQ(time.wMonth, 12);
}
