#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

const auto News = Class("CNewsTitleWnd"), Reports = Class("CTradeReportPane");

struct Moment {
    const char *time, *contract, *tradeDate; // what is ordered then, and for when
    const char* headline = nullptr; // of the morning
};

// Whatever a user looks at first on another day is expected here.
void ExpectAsNew(Terminal& terminal, broker::TestBroker& broker, const Moment& moment)
{
    SCOPED_TRACE(moment.time);
    terminal.MoveMarketOn(moment.time);
    auto today = broker.Orders();
    if (moment.headline)
        terminal.WaitFor(TextWith(moment.headline).In(News));
    FillInBuy(terminal, "FITX*1", "23700");
    SendAndConfirm(terminal);
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() > today.size(); });
    auto order = broker.Orders().back();
    EXPECT_FALSE(order.IsRefused()) << order.codeText;
    EXPECT_EQ(order.symbol, moment.contract);
    EXPECT_EQ(order.tradeDate, moment.tradeDate);
    terminal.WaitFor((moment.headline ? Text(order.number) : TextWith("預約單")).In(Reports)); // the list of fills
    terminal.KeepPicture(std::string("week-") + moment.time);
}

}

TEST(Week, EachMorningIsAsGoodAsNewFarFromTaipeiToo)
{
    constexpr auto Account = "9801-0000033";
    Terminal terminal;
    terminal.SetEnvironment("TZ", "America/Los_Angeles");
    terminal.SetMarketStart("20260213090500"); // a Friday, before a week of holidays
    auto& broker = terminal.StartBroker();
    for (auto* contract : { "FITX02", "FITX03" })
        broker.SetPrice(contract, 22000); // fills what the user pays more for
    terminal.StartTrading();
    terminal.Click(Text("全部新聞"));
    terminal.Click(Text("期權").In(Reports));
    terminal.Click(Text("期貨").In(Class("CTradeBar")));
    ExpectAsNew(terminal, broker, { "20260213091000", "FITXB6", "20260213", "02/13 0" });
    ExpectAsNew(terminal, broker, { "20260217100000", "FITXB6", "20260223" }); // reserved
    ExpectAsNew(terminal, broker, { "20260223091000", "FITXB6", "20260223", "02/23 0" }); // its last day
    EXPECT_GT(broker.Holding(Account, "FITXB6"), 0);

    ExpectAsNew(terminal, broker, { "20260223150500", "FITXC6", "20260224" });
    EXPECT_EQ(broker.Holding(Account, "FITXB6"), 0);
    for (auto& morning : { Moment { "20260224091000", "FITXC6", "20260224", "02/24 0" },
             { "20260227091000", "FITXC6", "20260227", "02/27 0" },
             { "20260302091000", "FITXC6", "20260302", "03/02 0" } })
        ExpectAsNew(terminal, broker, morning);
    EXPECT_EQ(terminal.Quit(), 0);
}
