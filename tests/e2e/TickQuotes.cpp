/*
 * Compares figures of the quote panel with the list of trades, then takes a price from the panel
 * to the trade bar. ValueOf reads a figure by its place beside a label, so no price is written
 * into the test.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

// The text that stands next on the right of a label.
std::string ValueOf(Terminal& terminal, const Match& window, const std::string& label)
{
    auto place = terminal.WaitFor(Text(label).In(window)).rect;
    // A value has the same top edge as its label and begins at or behind the label's right edge.
    // The leftmost such text is the answer; there must be at least one, since min needs a range
    // that isn't empty.
    auto values = TextWith("").In(window).Where("behind the label", [&](auto& seen) {
        return seen.kind == Seen::Text && seen.rect.top == place.top && seen.rect.left >= place.right;
    });
    return std::ranges::min(values.FindAll(terminal.Look()), {}, [](auto& seen) { return seen.rect.left; }).text;
}

// The stock is halted at this time, so its figures stand still.
TEST(TickQuotes, ThePanelAgreesWithTheTradesAndAPriceGoesToTheTicket)
{
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.Type("2509");
    terminal.Press("Return");
    auto panel = Class("CTickQuoteWnd");
    terminal.WaitFor(Text("!").In(panel));
    for (auto* label : { "成交", "時間", "總量" })
        terminal.WaitFor(Text(ValueOf(terminal, panel, label)).In(Class("CTickTSWnd")));

    auto low = ValueOf(terminal, panel, "最低");
    terminal.DoubleClick(Text(low).In(panel));
    terminal.WaitFor(Text(low).In(Class("CTradeBar")));
    terminal.Click(Text("最佳買賣").In(Class("CTickPaneWnd")));
    terminal.WaitFor(Text("價格").In(Class("CTickBestBuySellExWnd2")));
    EXPECT_EQ(terminal.Quit(), 0);
}

}
