/*
 * Checks how prices that are not current are marked, and that they do not slip into orders.
 * Delayed prices carry a "d", late ones of futures a "c", and those left from before a cut line a
 * "?". The first two tests sign in as a user with delayed quotes and go through the places where a
 * price stands alone. The last cuts the quote line, tries to order at an old price and tries again
 * when the line is back.
 */
#include "demo/broker/TestBroker.h"
#include "pages/pane/PaneCommands.h"
#include "tests/e2e/LadderEntry.h"
#include "tests/e2e/OrderEntry.h"

#include <cctype>
#include <gtest/gtest.h>

TEST(OldPrices, AreMarkedWhereverTheyStandAlone)
{
    constexpr int ValueEdit = 1122, AddButton = 1101;
    // Takes a text made of digits and points with one "d" at its end. In "872.5d" the first other
    // character is at index 5, which is the last of six, so it matches. In "delayed" it is at
    // index 0, so an ordinary word does not.
    auto delayedIn = [](const Match& place) {
        return TextWith("d").In(place).Where("a delayed price", [](const Seen& seen) {
            return seen.text.ends_with('d') && seen.text.find_first_not_of("0123456789.") == seen.text.size() - 1;
        });
    };
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn("delayed");
    terminal.WaitFor(delayedIn(Class("CTAChartWnd"))); // on its axis
    terminal.SignInToTrading();
    OpenLadder(terminal);
    terminal.WaitFor(delayedIn(Class("CQTQotReportCtrl4")));
    terminal.Press("alt+F4");
    // The ladder shows marked prices too. It is closed before the other places are looked at.
    terminal.WaitUntilGone(Class("CQuickTradeDlg"));

    terminal.RightClick(Text("2330.TW").In(Class("CQuoteGrid")));
    terminal.Choose({ Command(CmdSymbolAlert).In(Class("CXTPPopupBar")) });
    terminal.Click(Control(ValueEdit).In(Window("警示")));
    terminal.Type("1");
    terminal.Click(Control(AddButton).In(Window("警示")));
    terminal.WaitFor(Text("延遲報價20分鐘").In(Window("警示")));
    terminal.KeepPicture("late-alert");
    terminal.Click(Control(IDOK).In(Window("警示")));
    // The alert that was just added goes off, and its popup must mark the price as well.
    terminal.WaitFor(delayedIn(Window("警示提示")));
    terminal.Click(Control(IDCANCEL).In(Window("警示提示")));

    terminal.Press("ctrl+F1");
    terminal.WaitFor(delayedIn(Class("MiniWindow")));
    // The same keys that opened the small window put it away again.
    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitUntilGone(Class("MiniWindow"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(OldPrices, OfFuturesAreMarkedForWhoSeesThemAfterTheClose)
{
    constexpr int BuyAtAsk = 25111;
    Terminal terminal;
    terminal.StartBroker(true);
    terminal.Start();
    terminal.SignIn("delayed");
    terminal.SignInToTrading();
    // Wants a digit right before the "c", so "1200c" matches and a word that ends in "c" does not.
    // The length is tested first, because the character before the last is read by its index.
    const auto lateProfit = TextWith("c").Where("a late profit", [](auto& seen) {
        return seen.text.size() > 1 && seen.text.ends_with('c') && std::isdigit(seen.text[seen.text.size() - 2]);
    });
    OpenLadder(terminal, "FITX*1");
    terminal.WaitFor(lateProfit.In(Class("CQuickTradeDlg")));
    terminal.Click(Control(BuyAtAsk));
    // The click brings up a message instead of an order, and Return answers it before the ladder
    // is closed.
    terminal.WaitFor(Text("收盤後提供"));
    terminal.KeepPicture("late-ladder");
    terminal.Press("Return");
    CloseLadder(terminal);
    // The place on screen picks out one of several possible finds: the tab lies below 200 and the
    // group between 45 and 75. A change of the layout can move them out of these ranges.
    terminal.Click(Text("交易帳務").Where("the tab", [](auto& seen) { return seen.rect.top > 200; }));
    terminal.Click(
        Text("期權").Where("the group", [](auto& seen) { return seen.rect.top > 45 && seen.rect.top < 75; }));
    terminal.Click(Text("未平倉部位"));
    terminal.WaitFor(lateProfit.In(Class("CModeViewFutOptTFXQueryOI")));
    terminal.KeepPicture("late-positions");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(OldPrices, MakeNoOrderWhileTheQuotesAreCutOff)
{
    constexpr int PriceField = 104, BuyAtBid = 25110;
    auto ladder = Class("CQTQotReportCtrl4"), form = Class("CTradeBar");
    // The text must begin with a digit, so "872?" counts as an old price and a lone question mark
    // does not.
    auto oldPrice = TextWith("?").Where("an old price", [](auto& seen) { return std::isdigit(seen.text.front()); });
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105111000");
    terminal.CutQuoteLine();
    terminal.WaitFor(Window("報價 : 未連線"));
    DoubleClickAsk(terminal, "2330.TW");
    // With an empty price nothing is typed into the price field. It therefore still shows what the
    // double click on the old ask has put there, which must be nothing.
    FillInBuy(terminal, "2330", "");
    EXPECT_EQ(terminal.WaitFor(Class("CNumEdit").In(Control(PriceField).In(form))).text, "");
    terminal.KeepPicture("old-form");

    OpenLadder(terminal);
    terminal.WaitFor(oldPrice.In(ladder));
    terminal.KeepPicture("old-ladder");
    terminal.Click(Control(BuyAtBid));
    // The first click on the ladder ends in this message. The single order that is counted further
    // down thus comes from the second click.
    terminal.WaitFor(TextWith("舊價格"));
    terminal.Press("Return");
    terminal.CutQuoteLine(false);
    // The marks must go before the next click, or it would meet an old price again.
    terminal.WaitUntilGone(oldPrice.In(ladder));
    terminal.Click(Control(BuyAtBid));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitFor(Text("1(0)").In(ladder));
    EXPECT_EQ(broker.Orders().size(), 1u);
    terminal.MoveMarketOn("20260105112000"); // its network is down for five seconds
    // The mark has to come and then go by itself, as the test does not touch the quote line this
    // time.
    terminal.WaitFor(oldPrice.In(ladder));
    terminal.WaitUntilGone(oldPrice.In(ladder));
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(Class("CQuickTradeDlg"));
    EXPECT_EQ(terminal.Quit(), 0);
}
