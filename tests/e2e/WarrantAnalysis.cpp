/*
 * Picks the warrant calculation from the menu, enters a price and checks that it is there again
 * after a restart.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int PriceBox = 1121;

}

TEST(WarrantAnalysis, StartsFromTheMenuAndKeepsItsConditions)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("權證").In(Class("CEazyToolBar")), Command("權證試算").In(Class("CXTPPopupBar")) });
    terminal.WaitFor(TextWith("030000").In(Class("CQuoteGrid")));
    terminal.Click(Control(PriceBox));
    terminal.Press("ctrl+a");
    terminal.Type("1100");
    terminal.Press("Return");
    terminal.Click(Text("獲利率"));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    // Nothing is chosen from the menu this time: the page must come back by itself.
    terminal.WaitFor(Control(PriceBox).Reading("1100"));
}
