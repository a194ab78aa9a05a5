/*
 * Checks that the news pages agree with one another and that faults can be switched on in them.
 * The first test follows one story from the counts over the headlines to its text and its symbol,
 * then moves the clock and counts again. The second sets a fault for a group of pages and looks
 * for its mark in the answer.
 */
#include "demo/broker/tests/Client.h"

#include <gtest/gtest.h>

using namespace broker;

TEST(News, CountsAgreeWithHeadlinesAndTexts)
{
    TestBroker server;
    Client client(server);
    Answer categories = client.Get("/rws/14/TW/getextradata.rwxml?a=1&type=&lang=TW");
    auto groups = categories.document.child("Result").child("Data").children("Group");
    EXPECT_EQ(std::distance(groups.begin(), groups.end()), 3);
    EXPECT_STREQ(categories.document.child("Result").attribute("Expires").value(), "20260105-101500");

    // Asks anew at each call, so the same count can be compared before and after the clock moves.
    // It reads the first item alone.
    auto countToday = [&] {
        Answer days = client.Get("/rws/49/PID/GetRSSNewsList.rwxml?pid=DMFLSH,DMCORP&type=&lang=");
        return days.document.child("Result").child("Data").child("Item").attribute("Count").as_int();
    };
    int before = countToday();
    Answer headlines
        = client.Get("/rws/49/PID/20260105/GetRSSNewsHeadline.rwxml?pid=DMFLSH&a=20260105&b=1&type=&lang=");
    auto items = headlines.document.child("Result").child("Data").children("News");
    EXPECT_EQ(std::distance(items.begin(), items.end()), before);
    auto first = *items.begin();
    std::string detail
        = client
              .Get(std::string("/rws/49/RSS/NEWS/20260105/GetRSSNewsDetail.rwxml?PID=DMFLSH&a=20260105&b=")
                  + first.attribute("SeqNo").value())
              .text;
    EXPECT_NE(detail.find(first.child_value("Headline")), std::string::npos);
    EXPECT_NE(detail.find("虛構"), std::string::npos);

    // A story may name several symbols, separated by commas; the first is enough to find it again
    // by symbol.
    std::string symbol = Split(first.attribute("Related").value(), ',')[0];
    Answer ofSymbol
        = client.Get("/rws/49/TW/2330/GetRSSSymbolNews.rwxml?sid=" + symbol + "&pid=DMFLSH&ST=1&a=20260105&b=30");
    EXPECT_NE(ofSymbol.text.find(first.child_value("Headline")), std::string::npos);

    server.Advance(12 * 60000);
    // Twelve stories over six providers make two for each.
    EXPECT_GE(countToday(), before + 2) << "one a minute, spread over six providers";
    EXPECT_EQ(
        client.Get("/rws/gettime.rwxml").document.child("Result").child_value("Time"), std::string("20260105 092700"));
}

TEST(News, LiesWhenAsked)
{
    TestBroker server;
    Client client(server);
    const char* page = "/rws/49/PID/20260105/GetRSSNewsHeadline.rwxml?pid=DMFLSH&a=20260105&b=1";
    server.SetFault({ .kind = FaultKind::Lie, .page = "/rws/*" });
    EXPECT_NE(client.Get(page).text.find("DMFLSHTOOLONG"), std::string::npos);
    server.SetFault({ .kind = FaultKind::Endless, .value = "3000000", .page = "/rws/*" });
    // Exchange is used here because the raw reply is wanted, with the fault's bytes in it.
    EXPECT_GT(client.Exchange(std::string("GET ") + page + " HTTP/1.1\r\n\r\n").size(), 3000000u);
    server.SetFault({ .kind = FaultKind::WrongText, .value = "0", .page = "/rws/*" });
    EXPECT_NE(client.Exchange(std::string("GET ") + page + " HTTP/1.1\r\n\r\n").find("示範"), std::string::npos)
        << "UTF-8 where Big5 is promised";
    EXPECT_TRUE(client.Get(page).isXml);
}
