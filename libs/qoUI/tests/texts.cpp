/*
 * Checks conversion of HTML to text, titles, links and charsets, then fee specifications, then GIF
 * decoding. The tests share no state and use literal input, except the GIF one, which needs the
 * qoVersion module to be loadable at run time.
 */
#include "libs/qoUI/FeeSpec.h"
#include "libs/qoUI/Gif.h"
#include "libs/qoUI/HtmlText.h"
#include "platform/res/module.h"
#include "platform/text/mbcs.h"

#include <gtest/gtest.h>

TEST(HtmlText, ReadsLikeThePage)
{
    struct { const char* html; const char* text; } cases[] = {
        { "<html><head><title>A</title><style>p{}</style></head><body><p>甲 &amp;\n  乙</p><p>丙<br>丁</p></body></html>", "甲 & 乙\n\n丙\n丁" },
        { "<table><tr><td>成交</td><td>100</td></tr><tr><td>漲跌</td><td>&#43;5</td></tr></table>", "成交\t100\n漲跌\t+5" },
        { "<ul><li>一</li><li>二</li></ul>", "• 一\n• 二" },
        { "a &lt;b&gt; & &#x4e00;", "a <b> & 一" },
        { "<script>if (a<b) x()</script>y<!-- <b> -->z", "yz" },
        { "unfinished <b", "unfinished" },
        { "", "" },
    };
    for (auto& c : cases)
        EXPECT_EQ(TextOfHtml(c.html), c.text) << c.html;
    EXPECT_EQ(TextOfTag("<HEAD><Title>今日 新聞</Title></HEAD>", "title"), "今日 新聞");
    auto links = LinksOfHtml("<p>see <a class=x href='http://a.tw/?a=1&amp;b=2'>this</a></p>");
    ASSERT_EQ(links.size(), 1u);
    EXPECT_EQ(links[0].address, "http://a.tw/?a=1&b=2");
    EXPECT_EQ(links[0].text, "this");
    EXPECT_EQ(DecodeHtml(ToBig5("台積電")), "台積電");
    EXPECT_EQ(DecodeHtml(ToGbk("台湾"), "text/html; charset=GB2312"), "台湾");
}

TEST(CFeeSpec, TakesTheRateOfTheDealOrTheCommonOne)
{
    CFeeSpec fees;
    ASSERT_TRUE(fees.Setup("0B=0.001425,20;*=0.003", "FeeRate"));
    // 100,000 x 0.001425 gives 142.5, which is above the minimum of 20. On 1000 the rate gives
    // only 1.425, so the minimum applies.
    EXPECT_DOUBLE_EQ(fees.Calculate(100'000, 0, 'B'), 142.5);
    EXPECT_DOUBLE_EQ(fees.Calculate(1000, 0, 'B'), 20);
    // No entry fits 1 and 'S', so the "*" rate applies without a minimum: 1000 x 0.003 = 3.
    EXPECT_DOUBLE_EQ(fees.Calculate(1000, 1, 'S'), 3);
    // A failed Setup must also drop the rates of the earlier good one, or Calculate would still
    // return 20 here.
    for (auto* broken : { "", "0B", "=1", "0B=x", "0B=1,", "0B=1,2,3", "0B=-1" }) {
        EXPECT_FALSE(fees.Setup(broken, "")) << broken;
        EXPECT_EQ(fees.Calculate(1000, 0, 'B'), 0) << broken;
    }
}

TEST(DecodeGif, ReadsTheProgramsAnimationAndStopsWhereAFileIsCut)
{
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    auto* table = AfxFindResourceHandle(ResourceKind::AniGif, 1000);
    ASSERT_TRUE(table);
    auto file = table->FindResource(ResourceKind::AniGif, 1000);
    auto frames = DecodeGif(file);
    ASSERT_EQ(frames.size(), 8u);
    EXPECT_EQ(frames[0].picture->Width(), 100);
    EXPECT_EQ(frames[0].delayMs, 100);
    // Cuts at 0, 37, 74 bytes and so on may lose frames but must never yield more than the whole
    // file's eight.
    for (std::size_t length = 0; length < file.size(); length += 37)
        EXPECT_LE(DecodeGif(file.first(length)).size(), 8u);
}
