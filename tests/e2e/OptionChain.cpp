/*
 * Checks the page that lists the options of a month. One test takes a price from the list into the
 * order form, one lets the month change while the login dialog is still open, and one watches the
 * chart beside the list follow the chosen product. Months and products are changed with the arrow
 * keys in their boxes, and a text that goes or comes shows that the change has arrived.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int MonthBox = 1275, ProductBox = 1278;

const auto Chain = Class("COptionPaneWnd");

}

TEST(OptionChain, APriceOfTheChosenMonthFillsTheOrderForm)
{
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("報價").In(Class("CEazyToolBar")), Command("選擇權").In(Class("CXTPPopupBar")) });

    // The whole text is kept because it differs from month to month. When exactly this text has
    // gone, the list has left the near month and its prices may be used.
    auto nearMonth = terminal.WaitFor(TextWith("剩餘").In(Chain)).text;
    terminal.Click(Control(MonthBox).In(Chain));
    terminal.Press("Down Return");
    terminal.WaitUntilGone(Text(nearMonth).In(Chain));

    auto heading = terminal.WaitFor(Text("賣出").In(Class("COptGrid")));
    // The cell is found where its column and row cross: six pixels inside the right edge of the
    // heading, at the height of the strike price. With a heading that ends at 300, x is 294.
    CPoint ask(heading.rect.right - 6, terminal.WaitFor(Text("22000").In(Chain)).rect.CenterPoint().y);
    terminal.DoubleClick(
        TextWith("").In(Class("COptGrid")).Where("the ask", [&](auto& seen) { return seen.rect.PtInRect(ask); }));
    // The form names the month, so a price taken from the near month would be noticed.
    terminal.WaitFor(TextWith("臺指02買權22000").In(Class("CTradeBar")));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(OptionChain, KnowsTheMonthsThatHaveChangedBeforeTheLogin)
{
    constexpr int SymbolField = 102;
    const auto bar = Class("CTradeBar"), contracts = Window("選擇商品");
    Terminal terminal;
    terminal.SetMarketStart("20260223100000"); // the last day of a month
    terminal.StartBroker();
    terminal.Start();
    // The terminal must be up before the clock moves, so that it has started on the last day of
    // the old month and logs in on the first day of the new one.
    terminal.WaitFor(Class("CLoginDlg"));
    terminal.MoveMarketOn("20260224091000");
    terminal.SignIn();
    terminal.SignInToTrading();
    terminal.Choose({ Command("報價").In(Class("CEazyToolBar")), Command("選擇權").In(Class("CXTPPopupBar")) });
    terminal.Click(Control(MonthBox).In(Chain));
    // The list is open once a later month is seen. The old month is looked for after that, as it
    // would also be missing from a closed list.
    terminal.WaitFor(Text("2026/05"));
    EXPECT_FALSE(terminal.Shows(Text("2026/02")));
    terminal.Press("Escape");

    terminal.Click(Text("期貨").In(bar));
    auto field = terminal.WaitFor(Control(SymbolField).In(bar)).rect;
    // The click goes ten pixels inside the right edge of the field, which opens the window of
    // contracts instead of typing a symbol.
    terminal.ClickAt({ field.right - 10, field.CenterPoint().y });
    terminal.WaitFor(Text("臺指03").In(contracts));
    EXPECT_FALSE(terminal.Shows(Text("臺指02").In(contracts)));
    terminal.Press("Escape");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(OptionChain, TheChartBesideItShowsItsFutures)
{
    const auto chart = Class("CTickPaneWnd"), bar = Class("CEazyToolBar"), menu = Class("CXTPPopupBar");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    // Typing names no target, so the watch list has to be there before the keys are sent.
    terminal.WaitFor(Text("2330.TW").In(Class("CQuotePaneWnd")));
    terminal.Type("2330");
    terminal.Press("Return");
    // The chart is first brought to a stock. The futures that it shows on the next page are then a
    // change made by that page.
    terminal.WaitFor(TextWith("(2330)").In(chart));
    terminal.Choose({ Command("看盤").In(bar), Command("選擇權看盤").In(menu) });
    terminal.WaitFor(TextWith("臺指近月").In(chart));
    terminal.Click(Control(ProductBox).In(Chain));
    terminal.Press("Down Return");
    // One step down in the product box must take the chart from one future to the other without a
    // click on the chart.
    terminal.WaitFor(TextWith("電子近月").In(chart));
    EXPECT_EQ(terminal.Quit(), 0);
}
