/*
 * Checks the live signal list in its two shapes, as a table that leads linked panes to a stock and
 * as a ticker made by the wizard. Signals keep arriving during a test, so the matches describe
 * what a row looks like instead of naming a stock.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

// 1198 stands for two different boxes. TabsBox is sought inside the settings window and
// TaiwanTradeBox together with its text, so neither search rests on the number alone.
constexpr int PaneSettings = 6115, TabsBox = 1198, FinishButton = 12325, NextButton = 12324, TickerButton = 1178,
              TaiwanTradeBox = 1198;

const auto Menu = Class("CXTPPopupBar");
const auto Table = Class("CSignalScrollGrid"), Tabs = Class("CSignalTab"), Ticker = Class("CMarqSignal");

}

TEST(Signals, LeadTheLinkedPanesToTheirStocksAndComeBackAsTheUserChose)
{
    Terminal terminal;
    auto openPage = [&] {
        terminal.Start();
        terminal.SignIn();
        terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時選股").In(Menu) });
    };
    openPage();
    auto signal = TextWith("(").In(Table).Where(
        "a stock", [](auto& seen) { return seen.text.find("台灣") == std::string::npos; });
    terminal.Click(signal); // whichever is the newest by then
    // A newer signal may have moved in before the click lands, so the pane need not show a
    // particular stock; any text that the table shows as well will do.
    terminal.WaitFor(TextWith("(").In(Class("CTickPaneWnd")).Where("a stock of the list", [&](auto& seen) {
        return terminal.Shows(Text(seen.text).In(Table));
    }));

    terminal.WaitFor(Text("全部條件").In(Tabs));
    terminal.RightClick(Text("成交").In(Table));
    terminal.Click(Command(PaneSettings).In(Menu));
    terminal.Click(Control(TabsBox).In(Window("即時選股設定")));
    terminal.Click(Control(IDOK).In(Window("即時選股設定")));
    terminal.WaitUntilGone(Text("全部條件").In(Tabs));
    EXPECT_EQ(terminal.Quit(), 0);

    openPage();
    terminal.WaitFor(signal);
    // The wait for a row comes first, since the tabs would also be missing from a table that is
    // not built yet.
    EXPECT_FALSE(terminal.Shows(Text("全部條件").In(Tabs)));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Signals, RunAsATickerThatTheWizardMade)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.BeginPage("即時選股");
    terminal.Click(Control(NextButton));
    terminal.Click(Control(NextButton));
    terminal.Click(Control(TaiwanTradeBox).Reading("台灣股票單量大於"));
    terminal.Click(Control(NextButton));
    terminal.Click(Control(TickerButton).Reading("跑馬燈顯示"));
    terminal.Click(Control(FinishButton));
    terminal.WaitFor(TextWith("單量大於100張").In(Ticker));
}
