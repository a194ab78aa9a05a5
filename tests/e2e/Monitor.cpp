/*
 * Tests the monitoring page that lists trades as they happen: its menu on a trade, its column
 * layout and whether that layout outlives a restart, and its creation by the page wizard. Trades
 * of the demo quotes are recognised by times beginning with 10:0. The quote line is cut while a
 * row has to be hit, since rows move as long as trades arrive.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar"), Tape = Class("CMatchGrid"), Ticker = Class("CMarqueeMatch");
constexpr int ContentBox = 1280, TickerButton = 1178, NextButton = 12324, FinishButton = 12325, AddMenuSymbol = 6120;
const auto VolumeTitle = Text("單量").In(Tape);
// Finds a symbol by its neighbour: some text with the same parent and the same top, further right,
// starts with 10:0. A header cell has no such time beside it and doesn't match.
const Match TradedSymbol { "the symbol left of a time", [](auto& sight, auto& seen) {
                              return std::ranges::any_of(sight, [&](auto& other) {
                                  return other.parent == seen.parent && other.rect.top == seen.rect.top
                                      && other.rect.left > seen.rect.right && other.text.starts_with("10:0");
                              });
                          } };

void OpenMonitor(Terminal& terminal)
{
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時監控").In(Menu) });
    terminal.SignInToTrading(); // the account brings the tape
    terminal.WaitFor(VolumeTitle);
}

}

TEST(Monitor, ShowsTradesAndKeepsWhatTheUserChose)
{
    Terminal terminal;
    terminal.StartBroker();
    OpenMonitor(terminal);
    terminal.WaitFor(TextWith("10:0").In(Tape));
    auto hasOneTable = [&] { return VolumeTitle.FindAll(terminal.Look()).size() == 1; };
    // The title was already waited for, so false means several tables here, and the later wait for
    // one proves a change.
    EXPECT_FALSE(hasOneTable());
    terminal.CutQuoteLine(); // the tape comes to rest once it has told what is on its way
    // A menu without the wanted entry is closed with Escape, and the comma expression then yields
    // false, so the next try starts with no menu open.
    terminal.WaitUntil("the menu of a trade", [&] {
        terminal.RightClick(TradedSymbol.In(Tape));
        terminal.WaitFor(Menu);
        return terminal.Shows(Command(AddMenuSymbol).In(Menu)) || (terminal.Press("Escape"), false);
    });
    terminal.Click(Command(AddMenuSymbol).In(Menu));
    terminal.WaitFor(TextWith("勾選要放入的商品組合"));
    terminal.Press("Escape");
    terminal.CutQuoteLine(false);
    terminal.RightClick(Text("代碼").In(Tape));
    terminal.Choose({ Command("排列方式").In(Menu), Command("1欄").In(Menu) });
    terminal.WaitUntil("one table", hasOneTable);
    EXPECT_EQ(terminal.Quit(), 0);

    OpenMonitor(terminal);
    // The layout chosen before the restart is there at once, with nothing chosen again.
    EXPECT_TRUE(hasOneTable());
}

TEST(Monitor, IsMadeByTheWizard)
{
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.BeginPage("即時監控");
    terminal.WaitFor(Control(ContentBox).Focused());
    terminal.Press("Up"); // from the alerts to the trades
    terminal.Click(Control(TickerButton));
    terminal.Click(Control(NextButton));
    terminal.Click(Control(FinishButton));
    terminal.WaitFor(TextWith("10:0").In(Ticker));
}
