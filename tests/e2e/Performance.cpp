/*
 * Drives one chart page through its settings sheet: a symbol is added to the comparison, removed
 * by code and Delete, and replaced by another with Insert. The program is then started a second
 * time to see that the last choice was kept. Both runs use the same Terminal, so the second finds
 * what the first left behind.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int PaneSettings = 6115, LastCompared = 1126, HidePrices = 25003;

const auto Menu = Class("CXTPPopupBar");
const auto Chart = Class("CEffectCompareWnd");

}

TEST(Performance, IsComparedOnTheDeliveredPageAndKeepsItsSettings)
{
    Terminal terminal;
    auto openPage = [&] {
        terminal.Start();
        terminal.SignIn();
        terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("績效比較").In(Menu) });
        terminal.WaitFor(TextWith("香港指數").In(Chart));
    };
    openPage();
    auto sheet = Window("績效比較設定");
    terminal.RightClick(Chart);
    terminal.Click(Command(PaneSettings).In(Menu));
    terminal.Click(Text("比較").In(sheet));
    terminal.Click(Control(LastCompared).In(sheet));
    terminal.Press("ctrl+a");
    terminal.Type("2454");
    terminal.Press("Return");
    // The blank at the end was never typed, so the bare keystrokes can't meet this: the program
    // has taken the code up.
    terminal.WaitFor(Control(LastCompared).Reading("2454 "));
    terminal.Click(Text("顯示").In(sheet));
    terminal.Click(Control(HidePrices).In(sheet));
    terminal.Click(Control(IDOK).In(sheet));
    terminal.WaitFor(TextWith("(2454)").In(Chart));

    terminal.Type("2454");
    terminal.Press("Delete");
    terminal.WaitUntilGone(TextWith("(2454)").In(Chart));
    terminal.Press("ctrl+a");
    terminal.Type("1101");
    terminal.Press("Insert");
    terminal.WaitFor(TextWith("(1101)").In(Chart));
    EXPECT_EQ(terminal.Quit(), 0);

    openPage();
    terminal.WaitFor(TextWith("(1101)").In(Chart));
    EXPECT_EQ(terminal.Quit(), 0);
}
