#include "util/PriceTexts.h"

#include <gtest/gtest.h>

TEST(PriceTexts, HaveAtMostFourPlacesAndLoseOnlyIdleZeros)
{
    EXPECT_EQ(FormatNumberText(12345, 10, 2, 6), "123.4500");
    EXPECT_EQ(FormatNumberText(12345, 32, 2, 2), "123*45");
    std::pair<CString, const char*> cases[] = { { "12.3400", "12.34" }, { "12.340", "12.34" }, { "12.3000", "12.30" },
        { "12.30", "12.30" }, { "1200", "1200" } };
    for (auto& [text, trimmed] : cases) {
        TrimPriceZeros(text);
        EXPECT_EQ(text, trimmed);
    }
}
