/*
 * Opens charts from the watch list, the menu and typed codes, and checks what they show and
 * remember. Both tests recognise a chart's symbol and indicators by the text inside it. The first
 * goes on into a second run, in which an indicator added earlier has to be there again.
 */
#include "charts/kchart/KChartCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Chart = Class("CTAChartWnd");
const auto Quotes = Class("CQuotePaneWnd");
const auto Menu = Class("CXTPPopupBar");

}

TEST(Charts, OpenFromTheWatchListFollowItAndKeepTheirSettings)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Text("2317.TW").In(Quotes));
    terminal.Press("F8");
    terminal.WaitFor(TextWith("2317").In(Chart));
    terminal.WaitFor(Text("日線圖").In(Chart));

    // Only the list is changed here. The chart must follow to a stock of the new list without a
    // click on it.
    terminal.Click(Text("晶圓代工").In(Quotes));
    terminal.WaitFor(TextWith("2330").In(Chart));
    terminal.RightClick(Chart);
    terminal.Click(Command("新增副圖").In(Menu));
    terminal.Press("Down Right");
    // The keys open a submenu, which takes a moment, so its command is awaited before the click.
    terminal.WaitFor(Command(CmdAddIndicator + 1001).In(Menu));
    terminal.Click(Command(CmdAddIndicator + 1001).In(Menu));
    terminal.WaitFor(TextWith("RSI").In(Chart));
    // Typing begins without a click on an input field. Return is held back until the code is
    // shown, so that it confirms the whole of it.
    terminal.Type("1101");
    terminal.WaitFor(Text("1101").In(Class("CMainFrame")));
    terminal.Press("Return");
    terminal.WaitFor(TextWith("1101").In(Chart));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("技術分析").In(Class("CEazyToolBar")), Command("加權指數").In(Menu) });
    terminal.WaitFor(TextWith("TSE").In(Chart));
    // Another symbol, opened another way after a restart, still has the indicator: the setting
    // belongs to the charts and not to the stock for which it was made.
    terminal.WaitFor(TextWith("RSI").In(Chart));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Charts, TakeIndicatorsFromATypedCodeAndFromTheirSheet)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Text("2317.TW").In(Quotes));
    terminal.Press("F8");
    terminal.WaitFor(Text("日線圖").In(Chart));
    terminal.Click(Chart);
    // The slash makes this the code of an indicator and not of a stock, so a settings dialog opens
    // instead of another chart.
    terminal.Type("/27");
    terminal.Press("Return");
    terminal.WaitFor(Window("新增副圖指標設定"));
    terminal.Type("16");
    // The 42 appears in answer to the typed 16. Return must not close the dialog before it is
    // there.
    terminal.WaitFor(Text("42").In(Window("新增副圖指標設定")));
    terminal.Press("Return");
    terminal.WaitFor(TextWith("CCI").In(Chart));

    auto sheet = Window("技術分析設定");
    terminal.RightClick(Chart);
    terminal.Click(Command(6115).In(Menu));
    terminal.Click(Text("主圖指標").In(sheet));
    terminal.Click(Control(1209).Reading("SAR").In(sheet));
    // Control 1 is IDOK, which closes the sheet and applies the choice to the chart.
    terminal.Click(Control(1).In(sheet));
    terminal.WaitFor(TextWith("SAR").In(Chart));
    EXPECT_EQ(terminal.Quit(), 0);
}
