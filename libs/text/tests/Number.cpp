/*
 * Checks ReadNumber against a table: texts with separators, blanks or a sign that must read whole,
 * and near misses, such as a misplaced comma, that must give nothing.
 */
#include "libs/text/Number.h"

#include <gtest/gtest.h>

TEST(ReadNumber, ReadsTheWholeTextOrNothing)
{
    struct {
        const char* text;
        std::optional<double> number;
    } cases[] = {
        { "15,345.00", 15345 },
        { "1,234,567", 1234567 },
        { " -0580.50 ", -580.5 },
        { "+3", 3 },
        { "", {} },
        { "12張", {} },
        { "1,23", {} },
        { ",345", {} },
        { "1.234,567", {} },
        { "+-3", {} },
        { "nan", {} },
        { "inf", {} },
        { "1e999", {} },
    };
    for (auto& c : cases)
        EXPECT_EQ(ReadNumber(c.text), c.number) << c.text;
}
