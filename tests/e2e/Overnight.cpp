#include "demo/broker/TestBroker.h"
#include "pages/pane/PaneCommands.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

#include <thread>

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

TEST(Overnight, AnOrderThatWaitsForAPriceGoesOnceAtTheLimitOfItsDay)
{
    constexpr int SettingsButton = 104, TouchBox = 1201;
    auto window = Class("CQuickTradeDlg"), ladder = Class("CQTQotReportCtrl4");
    Terminal terminal;
    terminal.SetMarketStart("20260105140000");
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.SignInToTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.Click(Control(SettingsButton).In(window));
    terminal.Click(Control(TouchBox));
    terminal.Click(Control(IDOK).In(Class("CQTSettingDlg4")));
    auto column = terminal.WaitFor(Text("MIT").In(ladder)).rect.CenterPoint().x;
    terminal.ClickAt({ column, terminal.WaitFor(Text("1005").In(ladder)).rect.CenterPoint().y });
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Window("交易確認"));
    terminal.KeepPicture("waiting");

    terminal.MoveMarketOn("20260106080100");
    terminal.WaitFor(Text("1100").In(ladder)); // the new day's limit
    terminal.KeepPicture("new-day");
    EXPECT_EQ(broker.Orders().size(), 0u);
    terminal.MoveMarketOn("20260106091000");
    terminal.WaitUntil("the touched order", [&] { return !broker.Orders().empty(); });
    terminal.KeepPicture("touched");
    auto orders = broker.Orders();
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_EQ(orders[0].price.ToDouble(), 1100);
    EXPECT_EQ(orders[0].tradeDate, "20260106");
    EXPECT_EQ(orders[0].arrivals, 1);
    EXPECT_EQ(terminal.Quit(), 0);
}

// To look at, not to keep.
TEST(Overnight, TryAlerts)
{
    constexpr int ValueEdit = 1122, AddButton = 1101, CmdAlert = CmdSymbolAlert;
    const auto Menu = Class("CXTPPopupBar");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.RightClick(Text("2330.TW").In(Class("CQuoteGrid")));
    terminal.Choose({ Command(CmdAlert).In(Menu) });
    terminal.Click(Control(ValueEdit).In(Window("警示")));
    terminal.Type("1");
    terminal.Click(Control(AddButton).In(Window("警示")));
    terminal.Click(Control(IDOK).In(Window("警示")));
    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時監控").In(Menu) });
    terminal.WaitFor(TextWith("≥ 1").In(Class("CAlertGrid")));
    terminal.KeepPicture("alerts-monday");
    terminal.MoveMarketOn("20260106080100"); // as after a night asleep
    terminal.KeepPicture("alerts-tuesday");
    std::this_thread::sleep_for(std::chrono::seconds(190));
    terminal.KeepPicture("alerts-reset");
    terminal.MoveMarketOn("20260106084530");
    terminal.KeepPicture("notice-0845");
    terminal.MoveMarketOn("20260106090130");
    std::this_thread::sleep_for(std::chrono::seconds(3));
    terminal.KeepPicture("alerts-open");
    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時選股").In(Menu) });
    std::this_thread::sleep_for(std::chrono::seconds(3));
    terminal.KeepPicture("signals-open");
    terminal.MoveMarketOn("20260107090130");
    std::this_thread::sleep_for(std::chrono::seconds(3));
    terminal.KeepPicture("signals-next");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Overnight, TryStrategy)
{
    constexpr int PickSpread = 744, SendTicked = 752;
    const auto order = Class("CViewStrategyDeal"), track = Class("CViewStrategyTrack");
    Terminal terminal;
    terminal.SetMarketStart("20260105140000");
    auto& broker = terminal.StartBroker();
    auto open = [&] {
        terminal.Start();
        terminal.SignIn();
        terminal.SignInToTrading();
        terminal.Choose({ Command("交易帳務"), Command("選擇權策略") });
        terminal.WaitFor(Class("CViewStrategy"));
        terminal.Click(Control(IDOK).In(Class("CDialog")));
    };
    open();
    terminal.Click(Control(PickSpread).In(Class("CViewStrategy")));
    terminal.WaitFor(TextWith("買權").In(order));
    terminal.Click(Control(SendTicked).In(order));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntil("the orders", [&] { return broker.Orders().size() == 2; });
    terminal.WaitUntilGone(TextWith("買權").In(order));
    EXPECT_EQ(terminal.Quit(), 0);
    open();
    terminal.Click(Text("策略追蹤").In(Class("CQotView")));
    terminal.WaitFor(TextWith("買權").In(track));
    terminal.KeepPicture("tracked");
    auto reports = Class("CTradeReportPane");
    terminal.Click(Text("期權").In(reports));
    for (int i = 2; i-- > 0;) {
        auto row = terminal.WaitFor(TextWith("預約單").In(reports));
        auto buttons = terminal.WaitFor(Text("刪改").In(reports));
        terminal.ClickAt({ buttons.rect.left - 10, row.rect.CenterPoint().y });
        terminal.Click(Control(IDOK).Reading("確認"));
        terminal.WaitUntil("the cancellation",
            [&] { return std::ranges::count(broker.Orders(), broker::State::Cancelled, &broker::Order::state) == 2 - i; });
        std::this_thread::sleep_for(std::chrono::seconds(2));
        terminal.KeepPicture("cancelled" + std::to_string(i));
    }
    terminal.WaitUntilGone(TextWith("買權").In(track));
    EXPECT_EQ(terminal.Quit(), 0);
    open();
    terminal.Click(Text("策略追蹤").In(Class("CQotView")));
    std::this_thread::sleep_for(std::chrono::seconds(3));
    terminal.KeepPicture("after-restart");
    EXPECT_FALSE(terminal.Shows(TextWith("買權").In(track)));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Overnight, TryNewYork)
{
    Terminal terminal;
    terminal.SetMarketStart("20260306223500");
    terminal.Start();
    terminal.SignIn();
    terminal.Press("ctrl+Home");
    terminal.Type("AAPL.US");
    terminal.Press("Return");
    std::this_thread::sleep_for(std::chrono::seconds(3));
    terminal.KeepPicture("ny-winter");
    terminal.MoveMarketOn("20260309213500");
    std::this_thread::sleep_for(std::chrono::seconds(3));
    terminal.KeepPicture("ny-summer");
    EXPECT_EQ(terminal.Quit(), 0);
}
