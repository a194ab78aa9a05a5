#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

TEST(Overnight, WhatWasReservedIsTakenOnceWhenTheNextDayOpens)
{
    Terminal terminal;
    terminal.SetMarketStart("20260105150200");
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.SignInToTrading();
    auto reports = Class("CTradeReportPane");
    auto lastClose = InWatchList(Text("22578"));
    terminal.WaitFor(lastClose);
    DoubleClickAsk(terminal, "FITX*1.TF");
    SendAndConfirm(terminal);
    terminal.Click(Text("期權").In(reports));
    terminal.WaitFor(TextWith("預約單").In(reports));

    terminal.MoveMarketOn("20260106050500");
    terminal.WaitFor(lastClose);
    terminal.MoveMarketOn("20260106080100");
    terminal.WaitUntilGone(lastClose);
    terminal.KeepPicture("market-change");
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].state, broker::State::PreOrder);

    broker.SetPrice("FITX01", 22500);
    terminal.MoveMarketOn("20260106084600");
    terminal.WaitFor(TextWith("完全成交").In(reports));
    terminal.KeepPicture("next-opening");
    auto orders = broker.Orders();
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_EQ(orders[0].tradeDate, "20260106");
    EXPECT_EQ(orders[0].arrivals, 1);
    EXPECT_EQ(terminal.Quit(), 0);
}
