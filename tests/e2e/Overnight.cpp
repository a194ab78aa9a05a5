/*
 * Follows orders over the end of a day and the opening of the next by moving the market clock of a
 * test broker. Each test places an order at a chosen time, jumps to the hours that matter and
 * compares the report lists with the broker's state. It covers reservations, orders that end with
 * their day, long-valid ones and orders that wait in the terminal for a price. The jumps go
 * forward and are made step by step, so that each stage can be seen before the next begins.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/LadderEntry.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

TEST(Overnight, WhatWasReservedIsTakenOnceWhenTheNextDayOpens)
{
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105150200");
    auto reports = Class("CTradeReportPane");
    // This price serves as a sign of the old day. It must still stand at 05:05, and it is gone
    // once the terminal has changed to the new day at 08:01.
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
    // The change of day alone must not send the reservation to the market or make a second one of
    // it.
    EXPECT_EQ(broker.Orders()[0].state, broker::State::PreOrder);

    // The price is put below the old close before the market opens, so that the opening can fill
    // the reserved order.
    broker.SetPrice("FITX01", 22500);
    terminal.MoveMarketOn("20260106084600");
    terminal.WaitFor(TextWith("完全成交").In(reports));
    terminal.KeepPicture("next-opening");
    // Takes a copy of the list, so the checks below look at one and the same state.
    auto orders = broker.Orders();
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_EQ(orders[0].tradeDate, "20260106");
    // One order in the list is not enough, as a repeated sending might be merged with it. The
    // count of arrivals shows that it came a single time.
    EXPECT_EQ(orders[0].arrivals, 1);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Overnight, AReservationOutsideTheNextDaysLimitsIsToldWhenItIsRefused)
{
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105150200");
    // Both prices are accepted as reservations in the afternoon. Against the limits of the next
    // day one of them fails, so exactly one refusal is expected in the end.
    for (auto* limit : { "872", "1060" }) {
        FillInBuy(terminal, "2330", limit);
        SendAndConfirm(terminal);
        terminal.WaitFor(TextWith("預約成功").In(Class("CTradeBar")));
    }
    terminal.MoveMarketOn("20260106083100");
    // The refusal comes at the opening, without an action of the user. It has to show both as a
    // notice and in the list.
    terminal.WaitFor(TextWith("委託失敗").In(Class("CXTPPopupControl")));
    terminal.WaitFor(TextWith("委託失敗").In(Class("CTradeReportPane")));
    terminal.KeepPicture("refused-reservation");
    auto orders = broker.Orders();
    EXPECT_EQ(std::ranges::count(orders, broker::State::RefusedByBroker, &broker::Order::state), 1);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Overnight, WhatTheDayLeftIsEndedInTheListsToo)
{
    auto reports = Class("CTradeReportPane");
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105132600");
    FillInBuy(terminal, "2330", "872");
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("委託成功").In(reports));
    terminal.MoveMarketOn("20260105133100");
    // The terminal must drop the working state from its list without being asked to reload. The
    // broker's state is compared after that.
    terminal.WaitUntilGone(TextWith("委託成功").In(reports));
    terminal.KeepPicture("day-ended");
    EXPECT_EQ(broker.Orders().back().state, broker::State::Cancelled);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Overnight, HongKongsAuctionsTakeOrdersAtOnce)
{
    auto bar = Class("CTradeBar"), send = Control(SendButton).In(bar);
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105091000");
    terminal.Click(Text("複委託").In(bar));
    FillInBuy(terminal, "0700", "300");
    // The button's own text tells how an order would go. In the auction it offers a plain order,
    // and after the close at 16:11 it speaks of a reservation.
    terminal.WaitFor(Text("買進下單").In(send));
    terminal.KeepPicture("hong-kong-auction");
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("委託成功").In(bar));
    terminal.MoveMarketOn("20260105161100");
    terminal.WaitFor(TextWith("預約").In(send));
    // The broker ends the order some time after the clock has moved, so its state is awaited and
    // not read once.
    terminal.WaitUntil("the end of the day", [&] { return broker.Orders()[0].state == broker::State::Cancelled; });
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Overnight, ALongValidOrderStaysSoAtAnotherPriceAndLivesOn)
{
    constexpr int Settlement = 123, PriceType = 126, PriceField = 104;
    auto bar = Class("CTradeBar"), reports = Class("CTradeReportPane");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Click(Text("國際看盤").In(Class("CQOStatusBar")));
    terminal.Click(Text("複委託").In(bar));
    FillInBuy(terminal, "0700", "300");
    terminal.Choose({ Control(Settlement).In(bar), Text("台幣") });
    terminal.Choose({ Control(PriceType).In(bar), Text("長效單") });
    DoubleClickAsk(terminal, "0700.HK");
    // The old price must be replaced before the choices are checked. Otherwise they would be read
    // before the double click has had its effect on the form.
    terminal.WaitUntilGone(TextWith("300").In(Control(PriceField).In(bar)));
    terminal.KeepPicture("long-valid");
    EXPECT_TRUE(terminal.Shows(Text("台幣").In(bar)) && terminal.Shows(Text("長效單").In(bar)));
    terminal.Click(Class("CNumEdit").In(Control(PriceField).In(bar)));
    // The limit of 350 matters later: on the next day the price is set to 340, which a buyer at
    // 350 accepts, so the order that lived on is filled.
    terminal.Type("350");
    SendAndConfirm(terminal);
    terminal.Click(Text("複委託").In(reports));
    terminal.WaitFor(TextWith("買進(長)").In(reports));

    terminal.MoveMarketOn("20260106100000");
    // Read on the day after the order was placed. An order for one day would have ended by now.
    EXPECT_EQ(broker.Orders().back().state, broker::State::Working);
    broker.SetPrice("0700", 340);
    terminal.WaitFor(TextWith("完全成交").In(reports));
    EXPECT_EQ(broker.Fills().back().tradeDate, "20260106");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Overnight, AnOrderThatWaitsForAPriceGoesOnceAtTheLimitOfItsDay)
{
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105140000");
    OpenTouchLadder(terminal);
    ClickTouchPrice(terminal, TouchColumn::Buy, "1005");
    // The order waits in the terminal and not at the broker, so the confirmation must not call it
    // a reservation.
    EXPECT_FALSE(terminal.Shows(TextWith("預約").In(Window("交易確認"))));
    ConfirmTouchPrice(terminal);
    terminal.KeepPicture("waiting");

    terminal.MoveMarketOn("20260106080100");
    terminal.WaitFor(OnLadder(Text("1100"))); // the new day's limit
    terminal.KeepPicture("new-day");
    // The new day has begun, but the price has not been touched. The broker must not have heard of
    // the order yet.
    EXPECT_EQ(broker.Orders().size(), 0u);
    terminal.MoveMarketOn("20260106091000");
    terminal.WaitUntil("the touched order", [&] { return !broker.Orders().empty(); });
    terminal.KeepPicture("touched");
    auto orders = broker.Orders();
    ASSERT_EQ(orders.size(), 1u);
    // The price that sets off the order is 1005, but the order goes out at 1100, the limit of the
    // new day. A limit kept from the day of the click would show here.
    EXPECT_EQ(orders[0].price.ToDouble(), 1100);
    EXPECT_EQ(orders[0].tradeDate, "20260106");
    EXPECT_EQ(orders[0].arrivals, 1);
    CloseLadder(terminal);
    EXPECT_EQ(terminal.Quit(), 0);
}
