/*
 * Tests what the user is told when things change after he has filled in or sent an order: the
 * market closes while a question is open, or a refusal comes the next morning. The clock is set at
 * the start and moved on by the test, so that the change falls into the wanted moment. The two
 * refusal tests enter the same reservations and differ in whether the program is small or hidden
 * when the news comes.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

const auto Notice = Class("CXTPPopupControl"), Question = Window("交易確認");

// The first is refused next morning: its price is below the new day's limit.
void ReserveForTomorrow(Terminal& terminal)
{
    for (auto* limit : { "872", "1060" }) {
        FillInBuy(terminal, "2330", limit);
        SendAndConfirm(terminal);
        // Both callers set the clock to 15:02, after the close, so the orders are taken as
        // reservations.
        terminal.WaitFor(TextWith("預約成功").In(Class("CTradeBar")));
    }
}

}

TEST(LateNews, AQuestionThatStandsOverTheCloseIsAskedAgain)
{
    Terminal terminal;
    // The clock stands at 13:28 while trading is open, and the jump to 13:31 crosses the close
    // with the question on the screen.
    auto& broker = terminal.StartTradingAt("20260105132800");
    FillInBuy(terminal, "2330", "872");
    SendAndConfirm(terminal); // its end tells the program the time
    FillInBuy(terminal, "2330", "873");
    auto send = Control(SendButton).In(Class("CTradeBar"));
    terminal.Press("Return"); // on to the quantity
    terminal.Press("Return");
    terminal.WaitFor(send.Focused());
    // The first opens the question. If the second answered it, the wait below would find none.
    terminal.Press("Return Return"); // once too often
    terminal.WaitFor(Question);
    terminal.MoveMarketOn("20260105133100");
    // The changed button shows that the program has noticed the close. Only then does the OK below
    // meet a changed situation.
    terminal.WaitFor(TextWith("預約").In(send));
    terminal.Click(Control(IDOK).In(Question));
    terminal.WaitFor(TextWith("情況已變更").In(Question));
    terminal.KeepPicture("asked-again");
    // Still the one order at 872: the first OK sent nothing, and the second makes it two.
    EXPECT_EQ(broker.Orders().size(), 1u);
    terminal.Click(Control(IDOK).In(Question));
    terminal.WaitFor(TextWith("預約成功").In(Class("CTradeBar")));
    EXPECT_EQ(broker.Orders().size(), 2u);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(LateNews, ARefusalIsToldBesideTheMiniWindowWithOrderNoticesOff)
{
    constexpr int ReportSettings = 1911, OrdersBox = 1200;
    Terminal terminal;
    terminal.StartTradingAt("20260105150200");
    terminal.SendTrayCommand(ReportSettings);
    // This switches the order notices off, and the refusal has to be told all the same.
    terminal.Click(Control(OrdersBox));
    terminal.Click(Control(IDOK).In(Window("主動回報設定")));
    ReserveForTomorrow(terminal);
    terminal.Press("ctrl+F1");
    terminal.WaitFor(Class("MiniWindow"));
    terminal.MoveMarketOn("20260106083100");
    terminal.WaitFor(TextWith("委託失敗").In(Notice));
    terminal.KeepPicture("refused-in-mini");
    terminal.ClickAt(terminal.WaitFor(Text("[ 詳細 ]").In(Notice)).rect.CenterPoint());
    terminal.WaitFor(TextWith("】委託失敗"));
    terminal.KeepPicture("refused-details");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(LateNews, ARefusalWaitsForAHiddenProgramToComeBack)
{
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105150200");
    ReserveForTomorrow(terminal);
    terminal.Press("ctrl+F2");
    terminal.WaitUntilGone(Class("CMainFrame"));
    terminal.MoveMarketOn("20260106083100");
    // Without this wait, a missing notice might only mean that the refusal hadn't come yet.
    terminal.WaitUntil("the refusal",
        [&] { return std::ranges::count(broker.Orders(), broker::State::RefusedByBroker, &broker::Order::state) > 0; });
    EXPECT_FALSE(terminal.Shows(TextWith("委託失敗")));
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitFor(TextWith("委託失敗").In(Notice));
    terminal.KeepPicture("refused-while-hidden");
    terminal.Press("ctrl+F1"); // he hasn't read it
    terminal.WaitFor(Class("MiniWindow"));
    terminal.WaitFor(TextWith("委託失敗").In(Notice));
    // The unread notice goes away with the program and has to return with it, first beside the
    // small window and then with the main one.
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitUntilGone(Notice);
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitFor(TextWith("委託失敗").In(Notice));
    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitFor(Class("CMainFrame"));
    terminal.WaitFor(TextWith("委託失敗").In(Notice));
    EXPECT_EQ(terminal.Quit(), 0);
}
