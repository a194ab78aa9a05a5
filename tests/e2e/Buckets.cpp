/*
 * Tests the folders in which orders are gathered before they are sent together. AddBuy puts an
 * order into the folder of a given window, and the tests then send what is ticked and compare the
 * list on the screen with the orders that reached the test broker. What matters is the difference
 * between them: refused orders stay, sent ones leave, and those of another client are left alone.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

constexpr int SymbolField = 102, ClearButton = 107, SendTicked = 753;

// Fills in the order bar of one window and waits for the row in that window's list. Several
// windows have such a bar, so each step is confined to the given one. The bar is cleared first,
// because it may still hold the order before.
void AddBuy(Terminal& terminal, const Match& window, const char* symbol)
{
    auto bar = Class("CTradeBar").In(window);
    terminal.Click(Control(ClearButton).In(bar));
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(bar)));
    terminal.Type(symbol);
    terminal.Press("Return");
    terminal.Click(Text("買進").In(bar));
    terminal.Click(Control(SendButton).In(bar));
    terminal.WaitFor(TextWith(symbol).In(Class("CQotReportCtrl").In(window)));
}

TEST(Buckets, WhatIsRefusedStaysInTheFolderOverARestart)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    auto folder = Class("COrderFolderDlg"), orders = Class("CQotReportCtrl").In(folder);
    // Starts the program too, so each call begins a new run. The broker lives on between them and
    // keeps its orders.
    auto openFolder = [&] {
        terminal.StartTrading();
        terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
        terminal.Choose({ Command("證券").In(Class("CXTPMenuBar")), Command("浮動下單夾") });
    };
    auto closeFolder = [&] {
        // Clicking a row gives the folder the focus, so that Escape closes it and nothing else.
        terminal.Click(TextWith("2317").In(orders));
        terminal.Press("Escape");
        terminal.WaitUntilGone(folder);
    };
    openFolder();
    terminal.WaitFor(Class("CEdit").In(Control(SymbolField).In(folder)).Focused());
    AddBuy(terminal, folder, "2317");
    AddBuy(terminal, folder, "2330");
    // In the folder the button of the bar only adds a row. Nothing may have reached the broker
    // yet.
    EXPECT_TRUE(broker.Orders().empty());
    // Set only now, after both rows are in the folder. Of the two orders the broker refuses one:
    // 2317 has to stay in the list and 2330 to leave it.
    broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "*order*", .hits = -1 });
    terminal.Click(Control(SendTicked).In(folder));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitFor(Window("委託結果"));
    terminal.Press("Escape");
    terminal.WaitUntilGone(TextWith("2330").In(orders));
    terminal.WaitFor(TextWith("2317").In(orders));
    closeFolder();
    EXPECT_EQ(terminal.Quit(), 0);

    openFolder();
    terminal.WaitFor(TextWith("2317").In(orders));
    // Checked after 2317 has appeared, when the stored list has been loaded. The order that was
    // sent must not come back, and the broker must still count just one.
    EXPECT_FALSE(terminal.Shows(TextWith("2330").In(orders)));
    EXPECT_EQ(broker.Orders().size(), 1u);
    closeFolder();
    terminal.Choose({ Command("證券").In(Class("CXTPMenuBar")), Command("證券下單暫存匣") });
    terminal.WaitFor(Text("暫存匣1").In(Class("CViewTradeFolder")));
    AddBuy(terminal, Class("CQotView"), "2888");
    terminal.Click(Text("委託回報").In(Class("CQotView")));
    terminal.WaitFor(Text("下單").In(Class("CTradeBar")));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Buckets, AnEveningsBasketLeadsToItsReservations)
{
    Terminal terminal;
    terminal.StartTradingAt("20260105183000");
    // Sends one order from the folder of the given window and expects that window to turn to the
    // page that lists it. It is used for a window of its own and for a tab of the main window,
    // which must behave alike.
    auto send = [&](const Match& window, const char* symbol) {
        terminal.Click(Text("下單匣").In(window));
        AddBuy(terminal, window, symbol);
        terminal.Click(Control(SendTicked).In(window));
        terminal.Click(Control(IDOK).In(Window("交易確認")));
        terminal.WaitFor(TextWith(symbol).In(Class("CViewQuery").In(window)));
        terminal.KeepPicture(std::string("evening-") + symbol);
    };
    terminal.Choose({ Command("交易帳務"), Command("證券下單") });
    send(Class("CQotViewWnd"), "2330");
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    send(Class("CQotView"), "2317");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Buckets, TheFolderOfOneClientSendsNothingOfAnothers)
{
    constexpr int AccountField = 101, AccountFilter = 670;
    const auto view = Class("CQotView"), page = Class("CViewQNVTradeM").In(view);
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    auto openFolder = [&] {
        terminal.Choose({ Command("證券").In(Class("CXTPMenuBar")), Command("證券下單暫存匣") });
        terminal.WaitFor(page);
    };
    openFolder();
    AddBuy(terminal, view, "2330");
    // A second account logs in beside the first, so the folder can hold orders of both clients.
    terminal.Choose({ Command("交易設定").In(Class("CXTPMenuBar")), Command("帳號登入") });
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("58\tdemo0002");
    terminal.Press("Return");
    terminal.WaitUntilGone(Class("RIRReLoginDlg"));
    terminal.Click(Control(AccountField).In(Class("CTradeBar").In(view)));
    terminal.Click(Command("9800-0000058").In(Class("CXTPPopupBar")));
    AddBuy(terminal, view, "2317");
    terminal.Click(Control(AccountFilter).In(page));
    // End picks the last entry of the filter, the account just added. The order of the first
    // client is only hidden by this and still lies in the folder.
    terminal.Press("End Return");
    terminal.WaitUntilGone(TextWith("2330").In(page));

    // Leaves the page and returns. The filter must still be in force, or the first client's order
    // would be ticked and sent along.
    terminal.Choose({ Command("期權").In(Class("CXTPMenuBar")), Command("期權下單暫存匣") });
    terminal.WaitUntilGone(page);
    openFolder();
    terminal.WaitFor(TextWith("2317").In(page));
    EXPECT_FALSE(terminal.Shows(TextWith("2330").In(page)));
    terminal.Click(Control(SendTicked).In(page));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    // The order reaches the broker some time after the click. Waiting here also ensures that there
    // is a first element to look at below.
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    terminal.WaitUntilGone(TextWith("2317").In(page));
    EXPECT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].account, "9800-0000058");
    EXPECT_EQ(terminal.Quit(), 0);
}

}
