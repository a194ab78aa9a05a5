/*
 * Opens the Hong Kong page for 0700, first as a tab of the tick page and then on its own by typing
 * /999, and checks that the symbol comes along.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(HongKongPage, OpensFromTheTickPageInATabAndOnItsOwn)
{
    const auto page = Class("CHKPageWnd"), pane = Class("CTickPaneWnd");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("看盤").In(Class("CEazyToolBar")), Command("個股看盤").In(Class("CXTPPopupBar")) });
    terminal.WaitFor(pane);
    terminal.Type("0700");
    terminal.Press("Return");
    terminal.WaitFor(TextWith("0700").In(pane));
    terminal.Click(Text("大利市").In(pane));
    // The page must lie inside the pane here.
    terminal.WaitFor(TextWith("0700").In(page).In(pane));
    terminal.WaitFor(TextWith("網路平臺控股").In(Class("CTickNewsHKModuleWnd")));
    terminal.Click(Text("走勢圖").In(page));
    terminal.WaitFor(Class("CTickChartHKModuleWnd"));

    terminal.Type("/999");
    terminal.Press("Return");
    // With the pane gone, the page found next can only be the separate one.
    terminal.WaitUntilGone(pane);
    terminal.WaitFor(TextWith("0700").In(page));
    terminal.WaitFor(TextWith("大利市頁-").In(Class("CZoltFlatTabCtrl")));
    EXPECT_TRUE(terminal.Shows(Class("CChildFrame").Reading("大利市頁-網路平臺控股")));
    EXPECT_EQ(terminal.Quit(), 0);
}
