#include "demo/broker/TestBroker.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(QuickTrade, BuysAndCancelsOnTheLadder)
{
    constexpr int CancelBuys = 25100, BuyAtTyped = 25106;
    auto ladder = Class("CQTQotReportCtrl4");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.SignInToTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.Click(Text("872").In(ladder)); // the day's lower limit
    terminal.Click(Control(BuyAtTyped));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitFor(Text("1(0)").In(ladder));
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].price.ToDouble(), 872);

    terminal.Click(Control(CancelBuys));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Text("1(0)").In(ladder));
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].state, broker::State::Cancelled);

    terminal.Press("alt+F4");
    terminal.WaitUntilGone(Class("CQuickTradeDlg"));
    EXPECT_EQ(terminal.Quit(), 0);
}
