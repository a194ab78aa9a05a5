/*
 * Checks that a batch of orders survives a kill of the terminal without being sent twice. Two
 * orders are imported from a file and a third is added by hand, then they are sent to a test
 * broker that answers slowly. The terminal is killed once the broker has them, and after a new
 * start its list must agree with what the broker did.
 */
#include "demo/broker/TestBroker.h"
#include "platform/file/file.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int SendButton = 753, ImportButton = 758;
constexpr int SymbolBox = 102, AddButton = 106, SideBox = 125; // of the order bar
constexpr auto OrdersFile = R"(<?xml version="1.0" encoding="utf-8"?>
<QamOrdersFile><Orders>
<Order ID="2330.TW" BS="B" Vol="1000" Price="900" AName="9800-0000017 證券 示範一號"/>
<Order ID="2888.TW" BS="S" Vol="400000" Price="8" AName="9800-0000017 證券 示範一號"/>
</Orders></QamOrdersFile>)";

const auto Page = Class("CViewTradeM");

// Signs in to quotes and then to trading before the page is opened. The test needs it a second
// time after the kill, as the new process begins without a login.
void OpenPage(Terminal& terminal)
{
    terminal.SignIn();
    terminal.SignInToTrading();
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    terminal.Click(Text("下單匣").In(Class("CQotView")));
    terminal.WaitFor(Page);
}

}

TEST(MultiOrders, AfterAKillInTheMiddleOfSendingOnlyWhatWasRefusedRemains)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    OpenPage(terminal);
    auto file = terminal.GetFolder() + "/orders.xml";
    // The file must exist before the dialog is given its path.
    WriteWholeFile(file, OrdersFile);
    terminal.Click(Control(ImportButton).In(Page));
    terminal.WaitFor(Class("CFileDialog"));
    terminal.Press("ctrl+a");
    terminal.Type(file);
    terminal.Press("Return");
    terminal.WaitFor(TextWith("2888").In(Page));

    auto bar = Class("CTradeBar");
    terminal.Click(Control(SymbolBox).In(bar));
    terminal.Type("2317");
    terminal.Press("Return");
    auto side = terminal.WaitFor(Control(SideBox).In(bar)).rect;
    // The click lands a quarter of the way into the box, which picks the choice on its left. With
    // a left edge of 100 and a width of 80 it falls on x = 120.
    terminal.ClickAt({ side.left + side.Width() / 4, side.CenterPoint().y });
    terminal.Click(Control(AddButton).In(bar));
    terminal.WaitFor(TextWith("2317").In(Page));
    // Importing and adding fill the list and must not send anything yet.
    EXPECT_TRUE(broker.Orders().empty());

    // Slow answers keep the sending unfinished: the broker already counts three orders when the
    // kill comes, while the terminal still waits for its replies.
    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "30000", .page = "*order*" });
    terminal.Click(Control(SendButton).In(Page));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntil("the orders", [&] { return broker.Orders().size() == 3; });
    terminal.Kill();
    terminal.Start();
    OpenPage(terminal);
    terminal.WaitFor(TextWith("委託失敗").In(Page));
    // The two accepted orders have to leave the list, and the refused one for 2888 stays. The
    // broker's count is still three afterwards, so the restart has sent none of them again.
    for (auto* accepted : { "2330", "2317" })
        terminal.WaitUntilGone(TextWith(accepted).In(Page));
    EXPECT_EQ(broker.Orders().size(), 3u);
    EXPECT_EQ(terminal.Quit(), 0);
}
