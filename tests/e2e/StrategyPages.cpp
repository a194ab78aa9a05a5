#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

void OpenStrategies(Terminal& terminal)
{
    terminal.Choose({ Command("交易帳務"), Command("選擇權策略") });
    terminal.WaitFor(Class("CViewStrategy"));
    terminal.Click(Control(IDOK).In(Class("CDialog"))); // that all this is only advice
}

}

// Picked in the gallery, sent with both legs, and tracked after a restart.
TEST(StrategyPages, AStrategyIsPickedSentAndTracked)
{
    constexpr int PickSpread = 744, SendTicked = 752;
    const auto order = Class("CViewStrategyDeal"), track = Class("CViewStrategyTrack");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    OpenStrategies(terminal);
    terminal.Click(Control(PickSpread).In(Class("CViewStrategy")));
    terminal.WaitFor(TextWith("買權").In(order));
    terminal.Click(Control(SendTicked).In(order));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntil("the orders", [&] { return broker.Orders().size() == 2; });
    terminal.WaitUntilGone(TextWith("買權").In(order));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.StartTrading();
    OpenStrategies(terminal);
    terminal.Click(Text("策略追蹤").In(Class("CQotView")));
    terminal.WaitFor(TextWith("買權").In(track));
    terminal.WaitFor(Text("2026/01/05").In(track)); // the market's day
    EXPECT_EQ(broker.Orders().size(), 2u);
    EXPECT_EQ(terminal.Quit(), 0);
}
