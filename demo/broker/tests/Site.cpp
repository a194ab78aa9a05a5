/*
 * Asks the demo broker's web pages in process, through AnswerSite and without a server, against a
 * small market held at one time. One test crawls: it starts from known addresses, adds each new
 * local link it finds in a page, and wants a marked page with status 200 from each address it
 * visits. The other checks single pages for section choice, escaping and the 404 answer.
 */
#include "demo/broker/SitePages.h"
#include "demo/broker/Text.h"
#include "libs/market/demo/DemoMarket.h"

#include <gtest/gtest.h>

#include <regex>
#include <set>

using namespace broker;

namespace {

struct Site : testing::Test {
    std::optional<HttpReply> Ask(const std::string& address)
    {
        // Without a question mark find gives npos, so substr keeps the whole address as the path
        // and the query stays empty.
        auto question = address.find('?');
        HttpRequest request { .method = "GET", .path = address.substr(0, question) };
        request.query = question == address.npos ? "" : address.substr(question + 1);
        return AnswerSite(market, request);
    }

    market::DemoMarket market { { .time = 100000, .isSmall = true } };
};

}

TEST_F(Site, ServesWhatTheTerminalOpensWithoutDeadEnds)
{
    std::vector<std::string> addresses { "/", "/zoltweb/company.html?symbol=2330.TW", "/zoltweb/info.html?symbol=23",
        "/zoltweb/qov3.aspx?a=A-TW&b=2330.TW&c=", "/zoltweb/warrants.html?symbol=2330,TW",
        "/ZoltWeb/QOV3.aspx?@sectionid=F10&@symbolid=2330.TW|5,2330.TW&@funcid=0",
        "/zoltweb/group.html?group=&name=", "/zoltweb/popup.html",
        "/zoltweb/browser.html?symbol=", "/zoltweb/industry.html?symbol=2330.TW",
        "/zoltweb/futures.html?symbol=2330.TW,2317.TW", "/zoltweb/logout.html", "/speedtest", "/store/home?token=1",
        "/zoltweb/qov1.aspx?a=S&c=12" };
    // Quotes around the address are optional, and only addresses that begin with a slash match, so
    // links to other hosts are not followed.
    const std::regex link("href=\"?(/[^\" >]*)");
    std::set<std::string> seen(addresses.begin(), addresses.end());
    constexpr std::size_t Enough = 120;
    // The list grows inside the loop, hence an index, which stays valid when push_back
    // reallocates. Enough bounds the crawl when pages keep yielding new addresses.
    for (std::size_t i = 0; i < addresses.size() && i < Enough; ++i) {
        auto page = Ask(addresses[i]);
        ASSERT_TRUE(page) << addresses[i];
        EXPECT_EQ(page->status, 200) << addresses[i];
        EXPECT_NE(page->body.find("示範網站"), std::string::npos) << addresses[i];
        for (std::sregex_iterator found(page->body.begin(), page->body.end(), link), end; found != end; ++found) {
            if (seen.insert((*found)[1]).second)
                addresses.push_back((*found)[1]);
        }
    }
    // Fifteen addresses are given, so more than 20 proves that links were found and followed.
    EXPECT_GT(addresses.size(), 20u);
}

TEST_F(Site, ShowsTheSectionThatIsAskedForAndEscapesWhatItRepeats)
{
    auto margin = Ask("/zoltweb/qov3.aspx?@sectionid=ZF10&@symbolid=2330.TW&modeid=4")->body;
    EXPECT_NE(margin.find("融資餘額"), std::string::npos);
    EXPECT_EQ(margin.find("近期股價</h2>"), std::string::npos);
    EXPECT_EQ(Ask("/zoltweb/info.html?symbol=%3Cscript%3Ealert(1)")->body.find("<script>alert"), std::string::npos);
    EXPECT_EQ(Ask("/zoltweb/nothing.html")->status, 404);
}
