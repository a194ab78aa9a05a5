#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

constexpr int SideField = 125, QuantityField = 105;

TEST(MiniTrade, OrdersComeFromQuotesOnAPageAndInAWindowOfTheirOwn)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.SignInToTrading();

    auto entry = Class("CMiniTradeDlgReport");
    terminal.Choose({ Command("看盤"), Command("九宮格") });
    terminal.WaitFor(entry);
    terminal.Click(Text("水泥龍頭(1101)"));
    terminal.DoubleClick(TextWith("33.").In(Class("CPaneAskWnd")));
    terminal.WaitFor(Text("1101").In(entry));
    terminal.SavePicture("/work/shots/minitrade/n1.png");

    auto mini = Class("CMiniTradeDlg");
    terminal.Choose({ Command("交易帳務"), Command("迷你下單") });
    auto window = terminal.WaitFor(mini).rect;
    terminal.ClickAt({ window.right - 70, window.top + 12 });
    terminal.Click(Command("報價"));
    terminal.Click(Class("CFAPSymbolComboBoxEditCtrl").In(mini));
    terminal.Type("AAPL.US");
    terminal.Press("Return");
    terminal.WaitFor(Text("AAPL").In(Class("CMiniTradeMainTab").In(mini)));
    terminal.Click(Text("買進").In(Control(SideField).In(mini)));
    terminal.Click(Class("CEdit").In(Control(QuantityField).In(mini)));
    terminal.Press("ctrl+a");
    terminal.Type("0.5");
    terminal.SavePicture("/work/shots/minitrade/n2.png");
    terminal.Click(Control(SendButton).In(mini));
    terminal.WaitFor(Control(IDOK).In(Window("交易確認")));
    terminal.SavePicture("/work/shots/minitrade/n3.png");
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    terminal.Click(Text("委託").In(Class("CMiniTradeQuoteTab")));
    EXPECT_EQ(broker.Orders().size(), 1u);
    terminal.Click(Text("自選股報價").In(Class("CMiniTradeQuoteTab")));
    terminal.Click(Command(25278).In(mini));
    terminal.WaitFor(Text("取消"));
    terminal.SavePicture("/work/shots/minitrade/n4.png");
    terminal.Click(Text("取消"));
    terminal.Click(Command(25279).In(mini));
    terminal.WaitFor(Text("取消"));
    terminal.SavePicture("/work/shots/minitrade/n5.png");
    terminal.Click(Text("取消"));
    terminal.Click(Command(25275).In(mini));
    terminal.Click(Command(25275).In(mini));
    terminal.SavePicture("/work/shots/minitrade/n6.png");
    terminal.Click(Text("個股").In(Class("CMiniTradeQuoteTab")));
    terminal.SavePicture("/work/shots/minitrade/n7.png");
    terminal.Press("Escape");
    terminal.WaitUntilGone(mini);
    terminal.Click(Text("水泥龍頭(1101)"));
    terminal.SavePicture("/work/shots/minitrade/n8.png");
    EXPECT_EQ(terminal.Quit(), 0);
}

}
