#include "demo/broker/TestBroker.h"
#include "platform/file/file.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

constexpr int SendButton = 753, ImportButton = 758;
constexpr auto OrdersFile = R"(<?xml version="1.0" encoding="utf-8"?>
<QamOrdersFile><Orders>
<Order ID="2330.TW" BS="B" Vol="1000" Price="900" AName="9800-0000017 模擬證券 示範一號"/>
<Order ID="2888.TW" BS="S" Vol="400000" Price="8" AName="9800-0000017 模擬證券 示範一號"/>
</Orders></QamOrdersFile>)";

const auto Page = Class("CViewTradeM");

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
    WriteWholeFile(file, OrdersFile);
    terminal.Click(Control(ImportButton).In(Page));
    terminal.WaitFor(Class("CFileDialog"));
    terminal.Press("ctrl+a");
    terminal.Type(file);
    terminal.Press("Return");
    terminal.WaitFor(TextWith("2888").In(Page));
    terminal.SavePicture("/work/shots/multiorder/e2e-imported.png");

    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "30000", .page = "*order*" });
    terminal.Click(Control(SendButton).In(Page));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntil("the orders", [&] { return broker.Orders().size() == 2; });
    terminal.Kill();
    terminal.Start();
    OpenPage(terminal);
    terminal.SavePicture("/work/shots/multiorder/e2e-again.png");
    terminal.WaitFor(TextWith("委託失敗").In(Page));
    terminal.WaitUntilGone(TextWith("2330").In(Page));
    terminal.SavePicture("/work/shots/multiorder/e2e-settled.png");
    EXPECT_EQ(broker.Orders().size(), 2u);
    EXPECT_EQ(terminal.Quit(), 0);
}
