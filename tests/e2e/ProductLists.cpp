/*
 * Opens the pages that list products: those related to a stock on its tick page, the cross rates,
 * and a Chinese market from the menu. After each step it waits for words from the rows of the new
 * list, so a page that opens empty fails as well.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(ProductLists, AreTabsOfTheTickPageAndCrossRatesAMenuAway)
{
    const auto pane = Class("CTickPaneWnd"), related = Class("CTickDerivedWnd");
    const auto bar = Class("CEazyToolBar"), menu = Class("CXTPPopupBar");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("看盤").In(bar), Command("個股看盤").In(menu) });
    terminal.WaitFor(pane);
    terminal.Type("2330");
    terminal.Press("Return");
    terminal.WaitFor(TextWith("2330").In(pane));
    terminal.RightClick(Class("CTickChartWnd"));
    terminal.Choose({ Command("切換資訊內容").In(menu), Command("相關商品").In(menu) });
    terminal.WaitFor(TextWith("期近月").In(related));
    terminal.Click(Text("成交").In(related));
    terminal.WaitFor(TextWith("期次月").In(related));
    terminal.Click(Text("相關期貨").In(pane));
    // The same words were found in CTickDerivedWnd before. Asking for them in another class shows
    // that the tab has brought its own list.
    terminal.WaitFor(TextWith("期近月").In(Class("CTickRelatedFuture")));
    terminal.Choose({ Command("大盤").In(bar), Command("交叉匯率").In(menu) });
    terminal.WaitFor(Text("新臺幣").In(Class("CFXTableWnd")));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(ProductLists, OfChinaOpenFromTheMenu)
{
    const auto menu = Class("CXTPPopupBar");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("報價").In(Class("CEazyToolBar")), Command("大陸市場").In(menu), Command("上海A股").In(menu) });
    // Shanghai codes end in .SH, so one filled row is enough.
    terminal.WaitFor(TextWith(".SH").In(Class("CQuoteGrid")));
    EXPECT_EQ(terminal.Quit(), 0);
}
