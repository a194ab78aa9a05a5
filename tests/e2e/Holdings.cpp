/*
 * Sells and closes holdings from the places that list them: the account pages, the quote page and
 * the floating accounts window. StartBroker comes before StartTrading in each test. A click on a
 * quantity or a price fills in the order form, SendAndConfirm sends it, and the result is read
 * from the screen or from the broker's own list of orders. Windows that should stay or go after an
 * order are checked as closely as the orders, because the user's next step depends on them.
 */
#include "demo/broker/TestBroker.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

constexpr auto HandsWay = std::chrono::milliseconds(200); // from one button to another
constexpr int ApplyList = 5005, ReportSettings = 1911, CentreRadio = 1179;

// In the bar; those of the first account.
void ChooseHoldings(Terminal& terminal)
{
    // The same words may stand elsewhere on the page, so the position picks out the box in the
    // bar.
    auto categories = Text("我的商品組合").Where("in the bar", [](auto& seen) {
        return seen.rect.top < 75 && seen.rect.left < 300;
    });
    // A list opened too early may still lack the holdings. Then Escape closes it, the comma
    // operator turns the pass into false, and the next pass opens the list afresh.
    terminal.WaitUntil("the lists of holdings", [&] {
        terminal.Click(categories);
        terminal.WaitFor(Class("CXTPControlComboBoxList"));
        return terminal.Shows(Text("我的庫存股")) || (terminal.Press("Escape"), false);
    });
    terminal.Click(Text("我的庫存股"));
    terminal.WaitFor(Text("9800-0000017"));
}

TEST(Holdings, AreSoldAndClosedFromTheirRowsAndTheFillsAreAnnounced)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    // Quotes go to the ladder, holdings don't.
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting QuoteToOrderTarget="2"/>)");
    broker.SetPrice("1101", 36);
    terminal.StartTrading();
    ChooseHoldings(terminal);
    terminal.Click(Command(ApplyList));
    // The list that the page showed before is gone, so the holdings have taken its place.
    terminal.WaitUntilGone(Text("權值股"));

    terminal.Click(Text("交易帳務").Where("the tab", [](auto& seen) { return seen.rect.top > 200; }));
    terminal.Click(Text("庫存部位"));
    // The 8 is the quantity in the row. Clicking it fills in the sale, and the announcement below
    // must name the same 8 lots.
    terminal.Click(Text("8").In(Class("CModeViewStockHolding")));
    SendAndConfirm(terminal);
    auto popup = Class("CXTPPopupControl");
    terminal.WaitFor(TextWith("8張").In(popup));
    terminal.WaitFor(Text("成交回報").In(popup));
    EXPECT_TRUE(terminal.Shows(Class("CModeViewStockHolding"))) << "he may sell the next one at once";
    terminal.Click(Text("[ 詳細 ]").In(popup));
    terminal.WaitFor(Text("書號").In(Class("CQuickReportPane")));

    // From here on the test looks for the announcement in CWinActReportDlg and no longer in the
    // popup, since the setting moves it.
    terminal.SendTrayCommand(ReportSettings);
    terminal.Click(Control(CentreRadio));
    terminal.Click(Control(IDOK).In(Window("主動回報設定")));
    // The strip between 45 and 75 holds the groups; the same word can also appear outside it.
    terminal.Click(
        Text("期權").Where("the group", [](auto& seen) { return seen.rect.top > 45 && seen.rect.top < 75; }));
    terminal.Click(Text("權益數"));
    terminal.WaitFor(Class("CHtmlMessageWnd"));
    terminal.KeepPicture("equity");
    terminal.Click(Text("未平倉部位"));
    terminal.Click(Text("2").In(Class("CModeViewFutOptTFXQueryOI")));
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("賣出 平倉").In(Class("CWinActReportDlg")));
    EXPECT_TRUE(terminal.Shows(Class("CModeViewFutOptTFXQueryOI")));
    FillInBuy(terminal, "FITX*1", "23700"); // which is none of them
    SendAndConfirm(terminal);
    // The positions stayed after the order that was made from them, so that the next could be
    // closed. After an order from elsewhere they make way.
    terminal.WaitUntilGone(Class("CModeViewFutOptTFXQueryOI"));
    terminal.KeepPicture("report-of-the-order");

    // The sale of 8 lots, the closing of 2 contracts and the buy: no click has sent anything
    // twice.
    EXPECT_EQ(broker.Orders().size(), 3u);
    EXPECT_EQ(terminal.Quit(), 0);
}

}

TEST(Holdings, OddSharesAreSoldWhereTheNextOrderIsInLots)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    terminal.Click(Text("庫存部位"));
    terminal.Click(TextWith("整股 (零股"));
    terminal.Click(Command("零股").In(Class("CXTPPopupBar")));
    terminal.Click(Text("345").In(Class("CModeViewStockHolding")));
    SendAndConfirm(terminal);
    FillInBuy(terminal, "2330", "900");
    SendAndConfirm(terminal);
    // With two orders present, front and back are different ones, and the sale was sent first.
    terminal.WaitUntil("both orders", [&] { return broker.Orders().size() == 2; });
    auto sale = broker.Orders().front(), purchase = broker.Orders().back();
    EXPECT_EQ(std::pair(sale.tradeType, sale.original), std::pair(std::string("3"), broker::Decimal(345)));
    // The sale went out as type "3" with 345, the purchase as type "0" with 1. The choice of odd
    // shares thus ends with the order it was made for.
    EXPECT_EQ(std::pair(purchase.tradeType, purchase.original), std::pair(std::string("0"), broker::Decimal(1)));
    EXPECT_EQ(terminal.Quit(), 0);
}

// The floating accounts window is made anew for each login, and leaves the form that takes the order in sight.
TEST(Holdings, OfHongKongAreNeverTheStocksOfTheSameCodeHere)
{
    constexpr int SymbolField = 102, FoundSymbols = 1225;
    constexpr auto Account = "9802-0000041";
    auto bar = Class("CTradeBar"), symbol = Control(SymbolField).In(bar);
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Click(Text("複委託").In(bar));
    FillInBuy(terminal, "0056", "50");
    auto field = terminal.WaitFor(symbol).rect;
    terminal.ClickAt({ field.right - 8, field.CenterPoint().y }); // opens the search
    terminal.Click(Control(IDOK).In(Window("商品查詢")));
    terminal.WaitUntilGone(Control(FoundSymbols));
    SendAndConfirm(terminal);
    // Without the fill the account would hold nothing yet, and the list chosen next would lack
    // 0056.
    terminal.WaitUntil("the fill", [&] { return broker.Fills().size() == 1; });
    EXPECT_EQ(broker.Orders()[0].account, Account);

    ChooseHoldings(terminal);
    // ChooseHoldings ends at the first account, so its number is what the bar shows and what opens
    // the list of accounts.
    terminal.Click(Text("9800-0000017").Where("in the bar", [](auto& seen) { return seen.rect.top < 75; }));
    terminal.Click(Text(Account).In(Class("CXTPControlComboBoxList")));
    terminal.Click(Command(ApplyList));
    // The suffix tells the Hong Kong stock from the one with the same code here. The double click
    // must then also bring the form for Hong Kong and its account.
    terminal.WaitFor(Text("0056.HK").In(Class("CQuoteGrid")));
    DoubleClickAsk(terminal, "0056.HK");
    terminal.WaitFor(Text("買進下單").In(bar));
    terminal.WaitFor(Text(Account + std::string(" 複委託 示範一號")).In(bar));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Holdings, APositionIsClosedFromTheAccountsWindowAfterAnotherLogin)
{
    const auto accounts = Class("CTradeBookDlg"), button = Text("帳務").In(Class("CQOStatusBar"));
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.Click(button);
    terminal.WaitFor(Text("期權").In(accounts));
    terminal.Click(Text("就緒").In(Class("CQOStatusBar"))); // the frame covers it
    std::this_thread::sleep_for(HandsWay); // within it both presses count as the one that asks for the window
    terminal.Click(button);
    // That the tab can be clicked shows that the button brought the covered window to the front
    // instead of closing it.
    terminal.Click(Text("期權").In(accounts));
    // With the window in front the button closes it, and the click after that opens it again, so
    // that it is open when the connection ends.
    terminal.Click(button);
    terminal.WaitUntilGone(accounts);
    terminal.Click(button);
    terminal.SendTrayCommand(manager_command::FirstDisconnect);
    terminal.Click(Control(IDYES));
    terminal.WaitUntilGone(accounts);
    terminal.SignInToTrading();
    terminal.Click(button);
    terminal.Click(Text("期權").In(accounts));
    terminal.WaitFor(Text("臺指01").In(accounts));
    // One click on the quantity does two things: it fills in the opposite order, a sale here, and
    // closes the window.
    terminal.Click(Text("2").In(accounts)); // contracts
    terminal.WaitFor(Text("賣出下單").In(Class("CTradeBar")));
    terminal.WaitUntilGone(accounts);

    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar"))); // which has a form of its own, at the top
    terminal.Click(button);
    // The window is taken 10 below its top and dropped at 60 + 10 = 70. One whose top is at 200 is
    // taken at 210 and moves up by 140, which puts its top at exactly 60.
    constexpr int CaptionMiddle = 10, Top = 60;
    auto window = terminal.WaitFor(accounts).rect;
    CPoint caption(window.CenterPoint().x, window.top + CaptionMiddle);
    terminal.DragAt(caption, { caption.x, Top + CaptionMiddle });
    terminal.WaitFor(accounts.Where("over the form", [](auto& seen) { return seen.rect.top == Top; }));
    terminal.Click(Text("2").In(accounts));
    terminal.WaitUntilGone(accounts);
    EXPECT_EQ(terminal.Quit(), 0);
}
