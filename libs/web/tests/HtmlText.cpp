#include "libs/web/HtmlText.h"

#include <gtest/gtest.h>

// With the square of its length each of these would take minutes.
TEST(HtmlText, IsReadInNoMoreTimeThanItIsLong)
{
    auto repeat = [](std::string_view text) {
        std::string all;
        while (all.size() < 1'000'000)
            all += text;
        return all;
    };
    auto links = LinksOfHtml("<a " + repeat("=") + " title=href HREF='http://a.tw'>x</a>");
    ASSERT_EQ(links.size(), 1u);
    EXPECT_EQ(links[0].address, "http://a.tw");
    EXPECT_EQ(TextOfHtml(repeat("<br>") + repeat("<p>") + "x").Right(2), "\nx");
    EXPECT_EQ(TextOfHtml(repeat("<") + repeat("<script") + repeat("&")).Left(2), "<<");
}
