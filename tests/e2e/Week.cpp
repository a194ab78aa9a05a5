/*
 * Takes one running terminal through several trading days, across a holiday week and the last day
 * of a futures contract, by moving the market's clock. At each moment it buys and compares the
 * contract and trade date that reach the broker. On mornings it also checks the alert, news and
 * statement of the day. The clock only moves forward and the terminal is not restarted, so views
 * left open on one day must renew themselves for the next. The moments therefore have to stay in
 * order of time.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/AlertFile.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

const auto News = Class("CNewsTitleWnd"), Reports = Class("CTradeReportPane"), Alerts = Window("警示提示"),
           Statement = Class("CViewQuery"), Bar = Class("CTradeBar"), Pages = Class("CQOStatusBar");

// A filled stock marks a morning and brings the checks of alert, news and statement with it;
// without one only the futures order is checked.
struct Moment {
    std::string time, contract, tradeDate; // what is ordered then, and for when
    std::string stock = {}; // of a morning: what is bought, too
};

const Moment BeforeSettlement[] = {
    { "20260213091000", "FITXB6", "20260213", "2330" }, { "20260217100000", "FITXB6", "20260223" }, // reserved
    { "20260223091000", "FITXB6", "20260223", "2317" }, // its last day
};
const Moment AfterSettlement[] = {
    { "20260223150500", "FITXC6", "20260224" },
    { "20260224091000", "FITXC6", "20260224", "2330" },
    { "20260302091000", "FITXC6", "20260302", "2317" },
};

// Each names its day by its price.
std::vector<PriceAlert> MakeAlerts()
{
    std::vector<PriceAlert> alerts;
    for (int date : { 20260213, 20260223, 20260224, 20260302 })
        alerts.push_back({ "FITX*1.TF", date, date % 10000 });
    return alerts;
}

broker::Order Buy(
    Terminal& terminal, broker::TestBroker& broker, const std::string& symbol, const std::string& price = {})
{
    // Counted before sending, so that the wait ends with the new order and back() cannot return an
    // earlier one.
    auto count = broker.Orders().size();
    FillInBuy(terminal, symbol, price);
    SendAndConfirm(terminal);
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() > count; });
    auto order = broker.Orders().back();
    EXPECT_FALSE(order.IsRefused()) << order.codeText;
    return order;
}

void ExpectTodaysAlert(Terminal& terminal, const std::string& day)
{
    // The month and day are read as a number, which drops the leading zero: "0213" becomes 213,
    // the price of that day's alert.
    terminal.WaitFor(TextWith("≥ " + std::to_string(std::stoi(day.substr(4)))).In(Alerts));
    // Exactly one, so alerts of earlier or later days must not be shown with it.
    EXPECT_EQ(TextWith("≥").In(Alerts).FindAll(terminal.Look()).size(), 1u);
    terminal.Click(Control(IDCANCEL).In(Alerts));
    terminal.WaitUntilGone(Alerts);
}

// The user has left the sums of his fills open.
void ExpectTodaysStatement(Terminal& terminal, broker::TestBroker& broker, const Moment& moment)
{
    constexpr int FirstDay = 672, LastDay = 673;
    terminal.Click(Text("交易帳務").In(Pages));
    for (int control : { FirstDay, LastDay }) {
        terminal.WaitUntil("the day of the statement", [&] {
            std::string day;
            // The date stands in several texts. Joined without their slashes, "2026", "/", "02",
            // "/", "13" give "20260213", the form of the trade date.
            for (auto& part : TextWith("").In(Control(control).In(Statement)).FindAll(terminal.Look()))
                day += part.text == "/" ? "" : part.text;
            return day == moment.tradeDate;
        });
    }
    // The fills of the day before must be gone before this day's purchase, or they could be taken
    // for it.
    terminal.WaitFor(Text("查無資料").In(Statement));
    Buy(terminal, broker, moment.stock);
    terminal.Click(Text("成交彙總").In(Class("CTradePageTabs"))); // from the orders
    terminal.WaitFor(TextWith(moment.stock).In(Statement));
    terminal.KeepPicture("statement-" + moment.time);
    terminal.Click(Text("自選看盤").In(Pages));
}

// Whatever a user looks at first on another day is expected here.
void ExpectAsNew(Terminal& terminal, broker::TestBroker& broker, const Moment& moment)
{
    // Adds the moment to each failure below, as the same checks run for all of them.
    SCOPED_TRACE(moment.time);
    bool isMorning = !moment.stock.empty();
    terminal.MoveMarketOn(moment.time);
    terminal.TellClockChange();
    if (isMorning) {
        auto& day = moment.tradeDate;
        ExpectTodaysAlert(terminal, day);
        // For 20260213 this looks for "02/13 0": news of that day from before ten o'clock.
        terminal.WaitFor(TextWith(day.substr(4, 2) + "/" + day.substr(6) + " 0").In(News));
    }
    auto order = Buy(terminal, broker, "FITX*1", "23700");
    EXPECT_EQ(order.symbol, moment.contract);
    EXPECT_EQ(order.tradeDate, moment.tradeDate);
    // A morning order is filled at once and found by its number. At the other moments it is only
    // reserved for the trade date.
    terminal.WaitFor((isMorning ? Text(order.number) : TextWith("預約單")).In(Reports)); // the list of fills
    terminal.KeepPicture("week-" + moment.time);
    if (isMorning)
        ExpectTodaysStatement(terminal, broker, moment);
}

}

TEST(Week, EachMorningIsAsGoodAsNewFarFromTaipeiToo)
{
    constexpr auto Account = "9801-0000033";
    Terminal terminal;
    // The machine's own day differs from that in Taipei for much of the time, so a date taken from
    // the local clock would show.
    terminal.SetEnvironment("TZ", "America/Los_Angeles");
    terminal.SetMarketStart("20260213083000"); // a Friday, before a week of holidays
    SetAlerts(terminal, MakeAlerts());
    auto& broker = terminal.StartBroker();
    for (auto* contract : { "FITX02", "FITX03" })
        broker.SetPrice(contract, 22000); // fills what the user pays more for
    for (auto* stock : { "2330", "2317" })
        broker.SetPrice(stock, 1);
    terminal.StartTrading();
    terminal.Click(Text("交易帳務").In(Pages));
    // These views are opened once and then left. ExpectAsNew relies on them and does not open the
    // news or the sums of fills itself.
    terminal.Choose({ Command("證券").In(Class("CXTPMenuBar")), Command("成交彙總") });
    terminal.Click(Text("自選看盤").In(Pages));
    terminal.Click(Text("全部新聞"));
    terminal.Click(Text("期權").In(Reports));
    terminal.Click(Text("期貨").In(Bar));
    for (auto& moment : BeforeSettlement)
        ExpectAsNew(terminal, broker, moment);
    // The position must exist here, or its absence after the settlement would prove nothing.
    EXPECT_GT(broker.Holding(Account, "FITXB6"), 0);

    terminal.MoveMarketOn("20260223133100"); // earlier than on other days
    FillInBuy(terminal, "FITX*1", "23700");
    terminal.WaitFor(Text("合約已到期，結束交易").In(Bar));
    terminal.MoveMarketOn("20260223145500");
    terminal.WaitFor(Text("查無此商品 (臺指02)").In(Bar)); // on which the order form was left
    terminal.KeepPicture("week-settled");
    for (auto& moment : AfterSettlement)
        ExpectAsNew(terminal, broker, moment);
    EXPECT_EQ(broker.Holding(Account, "FITXB6"), 0);
    EXPECT_EQ(terminal.Quit(), 0);
}
