/*
 * Lets the broker answer two withdrawals late and checks that the user still hears of each, once
 * after leaving the page and once while the program is ending.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

TEST(Withdrawals, AreToldWhenTheirPageHasGoneAndBeforeTheProgramEnds)
{
    const auto page = Class("CViewQuery"), told = Text("出金已受理");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Click(Text("交易帳務").Where("the tab", [](auto& seen) { return seen.rect.top > 200; }));
    auto withdraw = [&](const char* answerMs) {
        // Set before the form is sent, so that this very request is delayed; the time is in
        // milliseconds.
        broker.SetFault({ .kind = broker::FaultKind::Slow, .value = answerMs, .page = "efWithdrawApply" });
        terminal.Click(Text("期權帳務").Where("the group", [](auto& seen) { return seen.rect.top < 75; }));
        terminal.Click(Text("出金申請"));
        auto row = terminal.WaitFor(Text("模擬交割銀行").In(page)).rect.CenterPoint().y;
        // An empty amount has no text to find, so the click takes its x from the column title and
        // its y from the bank's row.
        terminal.ClickAt({ terminal.WaitFor(Text("出金金額").In(page)).rect.CenterPoint().x, row });
        terminal.Type("25000");
        terminal.Press("Return");
        terminal.Click(Text("出金").In(page));
        terminal.Click(Control(IDOK).In(Window("交易確認")));
        terminal.WaitUntilGone(Window("交易確認"));
    };
    auto read = [&] {
        terminal.WaitFor(told);
        terminal.ClickAt(terminal.WaitFor(Text("確定")).rect.CenterPoint());
    };

    withdraw("15000");
    terminal.Click(Text("證券").In(Class("CTradeBar")));
    FillInBuy(terminal, "2330", "900");
    SendAndConfirm(terminal);
    terminal.WaitUntilGone(Text("出金金額")); // the list of orders stands in its place
    read();
    terminal.WaitUntilGone(told);

    withdraw("6000");
    terminal.Press("alt+F4");
    terminal.Click(Control(IDYES));
    // The main window is gone before the answer comes, yet the message must still appear.
    terminal.WaitUntilGone(Class("CMainFrame"));
    read();
    EXPECT_EQ(terminal.WaitForEnd(), 0);
    // Two requests for two withdrawals: none was lost or sent twice.
    EXPECT_EQ(std::ranges::count(broker.Arrivals(), "efwithdrawapply", &broker::Arrival::page), 2);
}
