#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

constexpr int QuantityField = 105, SideField = 125;

TEST(MiniTrade, OrdersComeFromQuotesOnAPageAndInAWindowOfTheirOwn)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    auto mini = Class("CMiniTradeDlg");
    terminal.Choose({ Command("交易帳務"), Command("迷你下單") }); // which needs a login first
    terminal.EnterTradeLogin("K200000001", broker.Password("K200000001"));
    terminal.WaitOutTradeLogin();
    terminal.WaitFor(mini);
    terminal.Press("Escape");
    terminal.WaitUntilGone(mini);

    auto entry = Class("CMiniTradeDlgReport");
    terminal.Choose({ Command("看盤"), Command("九宮格") });
    terminal.WaitFor(entry);
    terminal.Click(Text("水泥龍頭(1101)"));
    terminal.DoubleClick(TextWith("33.").In(Class("CPaneAskWnd")));
    terminal.WaitFor(Text("1101").In(entry));

    terminal.Choose({ Command("交易帳務"), Command("迷你下單") });
    auto window = terminal.WaitFor(mini).rect;
    terminal.ClickAt({ window.right - 70, window.top + 12 }); // its menu
    terminal.Click(Command("報價"));
    terminal.Click(Class("CFAPSymbolComboBoxEditCtrl").In(mini));
    terminal.Type("AAPL.US");
    terminal.Press("Return");
    terminal.WaitFor(Text("AAPL").In(Class("CMiniTradeMainTab").In(mini)));
    terminal.Click(Text("買進").In(Control(SideField).In(mini)));
    terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(mini)));
    terminal.Type("0.5");
    terminal.Click(Control(SendButton).In(mini));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitFor(TextWith("0.5 股").In(mini));
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].symbol, "AAPL");
    terminal.Click(Text("委託").In(Class("CMiniTradeQuoteTab")));
    terminal.WaitFor(TextWith("AAPL").In(Class("CQuickReportWnd")));

    terminal.Press("Escape");
    terminal.WaitUntilGone(mini);
    terminal.Click(Text("水泥龍頭(1101)"));
    EXPECT_EQ(terminal.Quit(), 0);
}

}
