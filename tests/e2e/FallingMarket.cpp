#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

TEST(FallingMarket, WhatNobodyBuysIsOfferedAtTheLimit)
{
    Terminal terminal;
    terminal.SetEnvironment("QO_MARKET_FALLS", "yes");
    auto& broker = terminal.StartTradingAt("20260105110000");
    DoubleClickQuote(terminal, "2330.TW", "買進");
    terminal.KeepPicture("falling-market");
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("委託成功").In(Class("CTradeReportPane")));
    auto order = broker.Orders().back();
    EXPECT_EQ(order.side, "S");
    EXPECT_EQ(order.price, 872);
    EXPECT_EQ(terminal.Quit(), 0);
}
