#include "demo/broker/TestBroker.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

TEST(PlugIns, AQuickTradeWindowReadsQuotesBuysAndTakesTheOrderBack)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    std::filesystem::create_directories(terminal.GetFolder() + "/Plugin");
    std::filesystem::copy_file(ADDON_FILE, terminal.GetFolder() + "/Plugin/libqoQuickTrade.so");
    terminal.Start();
    terminal.SignIn();
    terminal.SignInToTrading();
    auto window = Class("CAddOnWnd");
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.WaitFor(Text("trading").In(window));
    terminal.WaitFor(TextWith("2317.TW 1").In(window));

    terminal.Click(Text("Buy").In(window));
    terminal.WaitFor(Text("working").In(window));
    terminal.Click(Text("Take back").In(window));
    terminal.Click(Control(IDOK));
    terminal.WaitFor(Text("gone").In(window));
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].state, broker::State::Cancelled);

    terminal.Press("alt+F4");
    terminal.WaitUntilGone(window);
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.WaitFor(window);
    terminal.Click(Class("CQOStatusBar"));
    EXPECT_EQ(terminal.Quit(), 0); // with a window of the add-on
}

}
