/*
 * Takes option strategies from the gallery to the order page, on to a demo broker and finally to
 * the tracking page, across restarts, changes of client, the end of a month and legs that are not
 * filled. OpenStrategies leads to the gallery, a click there prepares two legs, and SendLegs sends
 * them and waits until the broker has them. The screen tells what the user sees and
 * broker.Orders() what really arrived. The broker outlives a restart of the terminal, and its
 * orders add up within a test, so later indexes count on from the earlier ones.
 */
#include "demo/broker/TestBroker.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

// Callers have started trading already; without that login the same menu first brings up
// CLoginTrade2Dlg.
void OpenStrategies(Terminal& terminal)
{
    terminal.Choose({ Command("交易帳務"), Command("選擇權策略") });
    terminal.WaitFor(Class("CViewStrategy"));
    terminal.Click(Control(IDOK).In(Class("CDialog"))); // that all this is only advice
}

// At the market, which moves on meanwhile.
void SendLegs(Terminal& terminal, broker::TestBroker& broker)
{
    constexpr int Terms = 753, SendTicked = 752;
    const auto page = Class("CViewStrategyDeal");
    // Taken before anything is sent, because the broker keeps earlier orders: with two from the
    // opening, the closing legs are complete at four.
    auto count = broker.Orders().size() + 2;
    terminal.WaitFor(TextWith("買權").In(page));
    terminal.Choose({ Control(Terms).In(page), Command("全部市價") });
    terminal.Click(Control(SendTicked).In(page));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntil("the orders", [&] { return broker.Orders().size() == count; });
    // The page drops the legs once they are sent. Waiting for that keeps a later search for 買權
    // here from finding the old ones.
    terminal.WaitUntilGone(TextWith("買權").In(page));
}

}

// Picked in the gallery, sent with both legs, and tracked after a restart.
TEST(StrategyPages, AStrategyIsPickedSentAndTracked)
{
    constexpr int PickSpread = 744;
    const auto track = Class("CViewStrategyTrack");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    OpenStrategies(terminal);
    terminal.Click(Control(PickSpread).In(Class("CViewStrategy")));
    SendLegs(terminal, broker);
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.StartTrading();
    OpenStrategies(terminal);
    terminal.Click(Text("策略追蹤").In(Class("CQotView")));
    terminal.WaitFor(TextWith("買權").In(track));
    const auto strategy = Text("2026/01/05").In(track); // the market's day
    terminal.WaitFor(strategy);
    // Still the two orders of the first run: restoring the strategy must not send anything again.
    EXPECT_EQ(broker.Orders().size(), 2u);

    // The order matters: the other client must not see the strategy, and the first must find it
    // again after that client has been signed in.
    for (auto* user : { "K200000004", "K200000001" }) { // another client, and the first again
        terminal.SendTrayCommand(manager_command::FirstDisconnect);
        terminal.Click(Control(IDYES));
        terminal.WaitUntilGone(strategy);
        terminal.SignInToTrading(user);
        // Both clients have positions to show, so this wait makes sure that the new account has
        // arrived before the strategy's presence is judged.
        terminal.WaitFor(TextWith("9801-").In(track));
        terminal.KeepPicture(user);
        // The comparison goes through std::string, as two char pointers would be compared by
        // address and not by content.
        EXPECT_EQ(terminal.Shows(strategy), user == std::string("K200000001"));
    }
    EXPECT_EQ(terminal.Quit(), 0);
}

// Whoever plans without it signs in to send them.
TEST(StrategyPages, LegsThatWerePreparedBeforeTheTradeLoginAreThereAfterIt)
{
    constexpr int PickSpread = 744;
    const auto page = Class("CViewStrategyDeal"), leg = TextWith("買權").In(page);
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("交易帳務"), Command("選擇權策略") });
    terminal.WaitFor(Class("CLoginTrade2Dlg"));
    terminal.Press("Escape");
    terminal.Click(Control(IDOK).In(Class("CDialog"))); // that all this is only advice
    terminal.Click(Control(PickSpread).In(Class("CViewStrategy")));
    terminal.WaitFor(leg);
    // Turns to another page of the view and back, so the prepared legs must survive even that
    // without a trading login.
    terminal.Click(Text("看多策略").In(Class("CQotView")));
    terminal.WaitUntilGone(leg);
    terminal.Click(Text("策略下單").In(Class("CQotView")));
    terminal.WaitFor(leg);

    terminal.SignInToTrading();
    // The button becomes usable only with the trading login, so this is the sign that the page has
    // taken notice of it.
    terminal.WaitFor(Text("確認送出").In(page).Enabled());
    terminal.KeepPicture("prepared");
    terminal.Click(Text("全部選取").In(page));
    SendLegs(terminal, broker);
    EXPECT_EQ(terminal.Quit(), 0);
}

// What was filled is closed again; what is left of a strategy in which one leg found nobody is told.
TEST(StrategyPages, ALegThatStandsAloneIsTold)
{
    constexpr int PickSpread = 744, SendOpposite = 201;
    const auto order = Class("CViewStrategyDeal"), track = Class("CViewStrategyTrack");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    OpenStrategies(terminal);
    // True for an empty list as well, so it is asked only after SendLegs has seen the orders
    // arrive. It covers all orders so far, the opening ones included.
    auto isFilled = [&] {
        return std::ranges::all_of(broker.Orders(), [](auto& one) { return one.state == broker::State::Filled; });
    };
    terminal.Click(Control(PickSpread).In(Class("CViewStrategy")));
    SendLegs(terminal, broker);
    EXPECT_EQ(broker.Orders()[0].side, "B");
    terminal.WaitUntil("the fills", isFilled);
    terminal.Click(Text("策略追蹤").In(Class("CQotView")));
    terminal.WaitFor(Text("-1").In(track));
    terminal.KeepPicture("tracked");
    terminal.Click(Control(SendOpposite).In(track));
    terminal.WaitFor(Text("平倉").In(order));
    terminal.KeepPicture("closing");
    SendLegs(terminal, broker);
    // Orders 0 and 1 opened the spread, 2 and 3 close it. Order 0 was the purchase, so a purchase
    // in third place buys back the leg that was sold.
    EXPECT_EQ(broker.Orders()[2].side, "B");
    EXPECT_EQ(broker.Orders()[3].offset, "1");
    terminal.WaitUntil("the closing fills", isFilled);
    terminal.Click(Text("策略追蹤").In(Class("CQotView")));
    terminal.WaitFor(TextWith("總損益  --").In(track));

    // Kept as a copy for the third round, in which the same spread is picked and this leg is to
    // remain unfilled.
    auto bought = broker.Orders()[0].symbol;
    terminal.Click(Text("看多策略").In(Class("CQotView")));
    terminal.Click(Control(PickSpread).In(Class("CViewStrategy")));
    // Has to come before SendLegs: at the market the leg would otherwise be filled at once and no
    // single leg would be left.
    broker.SetPrice(bought, 300, 0); // and nobody sells
    SendLegs(terminal, broker);
    terminal.WaitFor(TextWith("留下單腳部位"));
    terminal.KeepPicture("alone");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(StrategyPages, AStrategyOfTwoMonthsIsTrackedUntilTheLaterOneEnds)
{
    constexpr int PickTimeSpread = 758;
    const auto nearMonth = TextWith("臺指01買權").In(Class("CViewStrategyTrack")),
               farMonth = TextWith("臺指02買權").In(Class("CViewStrategyTrack"));
    Terminal terminal;
    // Starts at 13:00 on 21 January; the market is then moved to 13:40 and to 9:00 the next
    // morning, while the page stays open all the time.
    auto& broker = terminal.StartTradingAt("20260121130000"); // the last hour of the near one
    OpenStrategies(terminal);
    terminal.Click(Control(PickTimeSpread).In(Class("CViewStrategy")));
    SendLegs(terminal, broker);
    terminal.Click(Text("策略追蹤").In(Class("CQotView")));
    terminal.WaitFor(nearMonth);
    terminal.WaitFor(farMonth);
    terminal.MoveMarketOn("20260121134000"); // under an open page
    terminal.WaitFor(Text("0.1").In(Class("CViewStrategyTrack"))); // its last price
    terminal.MoveMarketOn("20260122090000");
    // Only the near leg may go. Had the whole strategy been dropped with it, the wait for the far
    // leg would fail.
    terminal.WaitUntilGone(nearMonth);
    terminal.WaitFor(farMonth);
    EXPECT_FALSE(terminal.Shows(TextWith("總損益  --"))) << "what the near one has brought counts";
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(StrategyPages, WhatIsFilledWhileTheProgramIsClosedIsTrackedTheNextDay)
{
    constexpr int PickSpread = 744, Terms = 753, SendTicked = 752;
    const auto page = Class("CViewStrategyDeal"), track = Class("CViewStrategyTrack"), edit = Window("策略記錄修改");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    OpenStrategies(terminal);
    terminal.Click(Control(PickSpread).In(Class("CViewStrategy")));
    terminal.WaitFor(TextWith("買權").In(page));
    broker.SetPrice("TXO22100A6", 400); // both legs wait
    broker.SetPrice("TXO22200A6", 200);
    terminal.CutQuoteLine(); // a market that leaves a price would ask
    terminal.Choose({ Control(Terms).In(page), Command("全部買賣價") });
    terminal.CutQuoteLine(); // or the market moves on, and each time the user is asked once more
    terminal.WaitFor(Window("報價 : 未連線"));
    terminal.Click(Control(SendTicked).In(page));
    // The condition also acts: as long as the question about prices comes up, each look answers
    // No, until the confirmation is there. How often it is asked depends on the market, so the
    // number of answers is not fixed.
    terminal.WaitUntil("the confirmation", [&] {
        if (terminal.Shows(Control(IDNO))) // it had left one of the prices, which stay
            terminal.Click(Control(IDNO));
        return terminal.Shows(Window("交易確認"));
    });
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntil("the orders", [&] { return broker.Orders().size() == 2; });
    EXPECT_EQ(terminal.Quit(), 0);

    // The test stops here if anything has been filled already, as it is about fills that the
    // closed terminal did not see.
    ASSERT_TRUE(broker.Fills().empty());
    std::vector<std::string> costs;
    for (auto& order : broker.Orders()) { // each is filled 20 points better than it was ordered
        // A buy becomes cheaper and a sale dearer. A buy ordered at 390, for example, is filled at
        // 370 and noted as "370.00", so a page that showed the ordered price as the cost would be
        // found out.
        auto price = order.price + (order.side == "B" ? -20 : 20);
        broker.SetPrice(order.symbol, price);
        costs.push_back(std::to_string(static_cast<int>(price.ToDouble())) + ".00");
    }
    // One day in milliseconds, 86,400,000. The terminal's market is set to the next day separately
    // below, so the two must be changed together.
    broker.Advance(24 * 3600 * 1000);
    broker.SetFault(
        { .kind = broker::FaultKind::Status, .value = "500", .page = "efQueryHisOrder" }); // then asked again
    terminal.SetMarketStart("20260106100100");
    terminal.StartTrading();
    OpenStrategies(terminal);
    terminal.Click(Text("策略追蹤").In(Class("CQotView")));
    // As a leg, and among the positions as what the strategies and what the account have.
    terminal.WaitUntil("the sold leg", [&] { return Text("-1").In(track).FindAll(terminal.Look()).size() == 3; });
    terminal.KeepPicture("filled-later");
    // The cell to click is found where two texts cross: x from the heading 編輯, y from the row with
    // the date. Centres at x 500 and y 240 give a click at 500, 240.
    auto column = terminal.WaitFor(Text("編輯").In(track)).rect,
         row = terminal.WaitFor(Text("2026/01/05").In(track)).rect;
    terminal.ClickAt({ column.CenterPoint().x, row.CenterPoint().y });
    for (auto& cost : costs)
        terminal.WaitFor(Text(cost).In(edit));
    // Cancel closes the record without changing it; the costs were only to be read.
    terminal.Click(Control(IDCANCEL).In(edit));
    EXPECT_EQ(terminal.Quit(), 0);
}
