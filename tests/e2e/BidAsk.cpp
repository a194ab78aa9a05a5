/*
 * Checks the delivered page of market buying and selling, then a page of the same kind made with
 * the wizard. The titles of the charts tell which statistic and interval they show, so the test
 * reads its results from them.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int Next = 12324, Finish = 12325;
constexpr int ByCategory = 1181, Stocks = 1198, EveryMinute = 1180;

const auto Menu = Class("CXTPPopupBar");
const auto Pane = Class("CBidAskPaneWnd");

}

TEST(BidAsk, IsDeliveredKeepsItsSettingsAndIsMadeByTheWizard)
{
    Terminal terminal;
    // Starts the program as well, so a second call needs a Quit before it and shows what was
    // stored.
    auto openPage = [&] {
        terminal.Start();
        terminal.SignIn();
        terminal.Choose({ Command("大盤").In(Class("CEazyToolBar")), Command("大盤買賣分析").In(Menu) });
    };
    openPage();
    terminal.WaitFor(Text("上市五分鐘買賣累計張數分析圖").In(Pane));
    terminal.WaitFor(Text("上櫃五分鐘買賣累計張數分析圖").In(Pane));
    terminal.RightClick(Text("上市五分鐘買賣累計張數分析圖").In(Pane));
    terminal.Choose({ Command("統計資料").In(Menu), Command("買賣差").In(Menu) });
    terminal.WaitFor(Text("上市五分鐘買賣買賣差分析圖").In(Pane));
    EXPECT_EQ(terminal.Quit(), 0);

    openPage();
    terminal.WaitFor(Text("上市五分鐘買賣買賣差分析圖").In(Pane));
    terminal.BeginPage("Orvane分析");
    terminal.Click(Control(ByCategory));
    terminal.Click(Control(Stocks));
    terminal.Click(Control(Next));
    terminal.Click(Control(EveryMinute));
    terminal.Click(Control(Next));
    terminal.Click(Control(Next));
    terminal.Click(Control(Finish));
    // The new page has the interval chosen in the wizard but the original statistic: the change
    // made on the delivered page must not carry over.
    terminal.WaitFor(Text("上市一分鐘買賣累計張數分析圖").In(Pane));
}
