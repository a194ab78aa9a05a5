/*
 * Opens four kinds of trade and price tables by typed code, tab or menu, and takes a heading or an
 * entry inside each window as the sign that it is shown.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(TickTables, ShowASymbolsTradesAndPricesAndTheBlockTrades)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Type("2330");
    terminal.Press("Return");
    terminal.WaitFor(Text("單量").In(Class("CTickTSWnd")));
    terminal.Click(Text("分價表").In(Class("CTickPaneWnd")));
    terminal.WaitFor(Text("總量").In(Class("CTickPVHTableWnd")));

    // This is a path through the menus, so the order counts.
    terminal.Click(Command("報價"));
    terminal.Click(Command("台股期貨選擇權"));
    terminal.Click(Command("鉅額交易報價"));
    terminal.WaitFor(Text("委託價").In(Class("CTickHTCTableWnd")));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(TickTables, ShowTheTradesOfTheBillsMarketBelowTheirChoice)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Type("BILL.TW");
    terminal.Press("Return");
    terminal.WaitFor(Text("交易利率(%)").In(Class("CTickTSModuleWnd")));
    terminal.WaitFor(Text("CP1").In(Class("CTickTSModuleWnd")));
    EXPECT_EQ(terminal.Quit(), 0);
}
