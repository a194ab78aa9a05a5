/*
 * Opens three symbols one after another and visits tabs of their pages, waiting each time for a
 * text inside the window behind the tab. On the way it uses the menus of two charts and opens a
 * further view by a double click. The steps share one running program, so each starts from the
 * page and tab that the last one left.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(TickCharts, StandBehindTheTabsOfTheirSymbolsWithMenusAndInspector)
{
    auto page = Class("CTickPaneWnd"), tabs = Class("CZuvaroTabCtrl"), menu = Class("CXTPPopupBar");
    Terminal terminal;
    auto open = [&](const std::string& symbol, const std::string& title, const std::string& tab) {
        terminal.Type(symbol);
        terminal.Press("Return");
        terminal.WaitFor(Text(title).In(page));
        // The title has been awaited above, so this asks about the tabs of the new symbol and not
        // those of the last page.
        if (!terminal.Shows(Text(tab).In(tabs)))
            terminal.Click(Text("...").In(tabs)); // to the tabs that found no room
        terminal.Click(Text(tab).In(tabs));
    };
    terminal.Start();
    terminal.SignIn();
    open("FITX*1", "臺指近月(FITX*1)", "盤前模擬");
    terminal.Click(Control(1102).In(Class("CTickPreMarketSimWnd")));
    terminal.WaitFor(Text("08:35").In(Class("CTickPMSChartWnd")));
    open("TSE", "加權指數(TSE)", "開盤委買賣");
    terminal.WaitFor(Text("-開盤委買").In(Class("CTickOpenBAWnd")));

    open("2330", "晶圓代工(2330)", "K線圖");
    terminal.Click(Control(8998).In(Class("CTickKWnd")));
    terminal.Click(Command("5分鐘").In(menu));
    terminal.WaitFor(TextWith("MA60").In(Class("CTickKWnd")));
    terminal.Click(Text("買賣力").In(tabs));
    terminal.WaitFor(Text("-外盤張數").In(Class("CTickBAChartWnd")));
    terminal.Click(Text("零股走勢").In(tabs));
    terminal.Click(Control(8988).In(Class("COddTickChart")));
    terminal.Click(Command("標記最高最低").In(menu));
    terminal.WaitFor(TextWith("←").In(Class("COddTickChart")));
    terminal.DoubleClick(Class("COddTickChart"));
    terminal.WaitFor(TextWith("零股單量"));
    EXPECT_EQ(terminal.Quit(), 0);
}
