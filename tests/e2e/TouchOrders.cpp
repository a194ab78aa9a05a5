/*
 * Follows orders that wait in the program until the market touches their price, from the click on
 * the ladder to the broker's list. The tests move the market's clock themselves, so a price is
 * reached, passed or missed when they want it, and broker.Orders() tells what was really sent.
 * Where the outcome depends on the new time, they first wait until a window shows it. Waiting
 * orders also stand in the way of closing, logging out and switching off, so several tests go
 * through those questions.
 */
#include "demo/broker/TestBroker.h"
#include "services/LoginState.h"
#include "tests/e2e/LadderEntry.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

#include <filesystem>

// A click on a quote turns the ladder to another stock, also while it asks.
TEST(TouchOrders, GoAtOnceAsTheyWereReadWhenThePriceWasPassedMeanwhile)
{
    auto confirmation = Window("交易確認");
    Terminal terminal;
    terminal.SetMarketStart("20260105101400");
    auto& broker = terminal.StartBroker();
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting QuoteToOrderTarget="2"/>)"); // the ladder
    terminal.StartTrading();
    OpenTouchLadder(terminal);
    ClickTouchPrice(terminal, TouchColumn::Sell, "990");
    terminal.WaitFor(Text("跌至 990").In(confirmation));
    terminal.KeepPicture("touch-confirmation");
    terminal.MoveMarketOn("20260105105500");
    // The new price must have arrived before OK is clicked. The market is past 990 by then, so
    // this OK doesn't start a wait but turns the question into one about sending at once.
    terminal.WaitFor(OnLadder(TextWith("10:55:")));
    terminal.Click(Control(IDOK).In(confirmation));
    terminal.WaitFor(TextWith("立即送出").In(confirmation));
    // Turns the ladder away while the question about 2330 is still open. The order must stay what
    // the user has read, whatever the ladder shows now.
    DoubleClickAsk(terminal, "電子代工");
    terminal.WaitFor(TextWith("電子代工").In(Class("CQuickTradeDlg")));
    terminal.KeepPicture("touch-passed");
    // The first OK has only changed the question, so nothing may have been sent yet.
    EXPECT_EQ(broker.Orders().size(), 0u);
    terminal.ClickAt(terminal.WaitFor(Control(IDOK).In(confirmation)).rect.CenterPoint());
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() == 1; });
    auto order = broker.Orders().front();
    // The symbol is still 2330 although the ladder shows another stock. The price is 872, not 990,
    // because the clicked price only sets the order off.
    EXPECT_EQ(std::tuple(order.symbol, order.side, order.price.ToDouble()), std::tuple("2330", "S", 872));
    terminal.Click(OnLadder(Text("價格"))); // the list may still have the keyboard
    CloseLadder(terminal);
    EXPECT_EQ(terminal.Quit(), 0);
}

// The market was there at 11:45, and has left.
TEST(TouchOrders, WaitOnWhenThePriceCameAndWentWhileNobodyCouldSeeIt)
{
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105113900");
    OpenTouchLadder(terminal);
    PlaceTouchOrder(terminal, TouchColumn::Sell, "982");
    terminal.CutQuoteLine();
    terminal.MoveMarketOn("20260105115000");
    terminal.CutQuoteLine(false);
    // The program must have the market back before the order is looked at, or the checks below
    // would pass without proving anything.
    terminal.WaitFor(OnLadder(TextWith("11:50:")));
    terminal.KeepPicture("touch-passed-by");
    // One order still waits, and none has been sent: a touch during the gap doesn't count.
    EXPECT_TRUE(terminal.Shows(OnLadder(Text("1 跌至"))));
    EXPECT_TRUE(broker.Orders().empty());
    // Now the price is touched while the line stands, and the same order goes.
    terminal.MoveMarketOn("20260105123830");
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() == 1; });
}

TEST(TouchOrders, ARefusalIsToldOnceTheHiddenProgramIsBack)
{
    const auto refusal = Window("委託結果");
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105101400");
    // The fault is set before the order exists, so that it meets the order when the touched price
    // sends it.
    broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
    OpenTouchLadder(terminal);
    ClickTouchPrice(terminal, TouchColumn::Sell, "990");
    ConfirmTouchPrice(terminal);
    terminal.Press("ctrl+F2");
    terminal.WaitUntilGone(Class("CMainFrame"));
    terminal.MoveMarketOn("20260105105500");
    // With the windows hidden, only the broker can tell that the order has come and was refused.
    // The check that no message shows makes sense only after that.
    terminal.WaitUntil("the refusal", [&] { return broker.FaultHits() == 1; });
    EXPECT_FALSE(terminal.Shows(refusal));
    // The main window is gone and can't have the keyboard, so the key isn't sent to it as by
    // Press.
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitFor(refusal);
    terminal.KeepPicture("touch-refused-while-hidden");
    terminal.Click(Text("委託失敗").In(refusal)); // a pinned ladder may lie over its button
    terminal.Click(Control(IDOK).In(refusal));
    terminal.WaitUntilGone(refusal);
}

TEST(TouchOrders, LeaveForTheNextDayOnlyWhenTheUserHasReadSo)
{
    auto confirmation = Window("交易確認");
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105101400");
    FillInBuy(terminal, "2330", "872");
    SendAndConfirm(terminal); // its end tells the program the time
    OpenTouchLadder(terminal);
    ClickTouchPrice(terminal, TouchColumn::Sell, "990");
    terminal.MoveMarketOn("20260105105500");
    terminal.WaitFor(OnLadder(TextWith("10:55:")));
    // The price has been passed, so this OK brings up the question about sending at once, as in
    // the first test.
    terminal.Click(Control(IDOK).In(confirmation));
    terminal.WaitFor(TextWith("立即送出").In(confirmation));
    terminal.MoveMarketOn("20260105133100");
    // The trade bar's button shows when the program has noticed the end of the trading day. An
    // earlier OK would still be taken for the running day and send the order.
    terminal.WaitFor(TextWith("預約").In(Control(SendButton).In(Class("CTradeBar"))));
    terminal.Click(Control(IDOK).In(confirmation));
    terminal.WaitFor(TextWith("預約賣出").In(confirmation));
    terminal.WaitFor(Text("跌停").In(confirmation)); // of that day
    terminal.KeepPicture("touch-next-day");
    // This one order is the purchase from the beginning. OK was clicked twice for the sale, but
    // each time the meaning had changed since the user read it, so it was asked again and not
    // sent.
    EXPECT_EQ(broker.Orders().size(), 1u);
    terminal.Click(Control(IDCANCEL).In(confirmation));
    terminal.WaitUntilGone(confirmation);
    CloseLadder(terminal);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(TouchOrders, AreNamedBeforeNoWindowShowsThem)
{
    constexpr int TakeBackBuys = 25115; // below the column
    // Each question below must contain this text, which names the waiting order by its direction
    // and price.
    auto names = TextWith("漲至 1020");
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    OpenTouchLadder(terminal);
    auto quantity = Class("CNumEdit").In(Class("CQuickTradeDlg")),
         fault = TextWith("單筆上限").In(Class("CQuickTradeDlg"));
    // A double click selects the old quantity, so that typing replaces it. 500 is above the limit
    // for a single order and must be refused on the ladder.
    terminal.DoubleClick(quantity);
    terminal.Type("500");
    terminal.ClickAt(FindTouchPrice(terminal, TouchColumn::Buy, "1020"));
    terminal.WaitFor(fault); // touched orders aren't split
    terminal.DoubleClick(quantity);
    terminal.Type("1");
    PlaceTouchOrder(terminal, TouchColumn::Buy, "1020");
    terminal.WaitFor(OnLadder(Text("1 漲至")));
    EXPECT_FALSE(terminal.Shows(fault));
    terminal.KeepPicture("touch-waiting");

    // Four ways follow that would leave the order without a window: closing the program, switching
    // the column off, a new login, and closing the ladder. The first three are answered with
    // Cancel or No, and the order must still wait after each; the last is answered with Yes.
    terminal.Press("alt+F4");
    terminal.WaitFor(names);
    terminal.KeepPicture("touch-closing");
    terminal.Click(Control(IDCANCEL));
    terminal.WaitUntilGone(names);

    SwitchTouchOrders(terminal);
    terminal.WaitFor(names);
    terminal.KeepPicture("touch-switched-off");
    // No keeps the order but still lets the column go, and its button with it. Switched on again,
    // the column must show the order as before.
    terminal.Click(Control(IDNO));
    terminal.WaitUntilGone(Control(TakeBackBuys));
    SwitchTouchOrders(terminal);
    terminal.WaitFor(OnLadder(Text("1 漲至")));

    constexpr int UnhideButton = 1104; // with a new login
    terminal.Choose({ Command("選單"), Command("交易設定"), Command("多帳號設定") });
    terminal.Click(Control(UnhideButton).In(Class("CMultiAccount")));
    terminal.WaitFor(TextWith("程式將自動登出"));
    // Agrees to the announced logout. The waiting order is named only after this, in a second
    // question that can still stop it.
    terminal.Click(Control(IDOK));
    terminal.WaitFor(names);
    terminal.KeepPicture("touch-new-login");
    terminal.Click(Control(IDNO));
    terminal.WaitUntilGone(names);
    terminal.WaitFor(OnLadder(Text("1 漲至")));

    // Gives the keyboard to the ladder, so that alt+F4 is meant for it and not for the main window
    // as above.
    terminal.Click(Class("CNumEdit").In(Class("CQuickTradeDlg")));
    terminal.Press("alt+F4");
    terminal.WaitFor(names);
    // Yes gives the order up. Nothing waits afterwards, so Quit meets no further question.
    terminal.Click(Control(IDYES));
    terminal.WaitUntilGone(Class("CQuickTradeDlg"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(TouchOrders, AreNamedWhileTheyCantSeeThePriceAndLapseWithTheClosingAuction)
{
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105132500");
    OpenTouchLadder(terminal);
    PlaceTouchOrder(terminal, TouchColumn::Buy, "998"); // the last price is 997, the close 1000
    terminal.CutQuoteLine();
    terminal.WaitFor(TextWith("無法判斷是否到價"));
    terminal.KeepPicture("touch-blind");
    terminal.CutQuoteLine(false);
    terminal.WaitUntilGone(TextWith("無法判斷是否到價")); // nobody has clicked it
    // The second cause is a reported status with the line left as it is. The warning must come and
    // go just as it did for the cut line.
    terminal.ReportQuoteStatus(ConnNetworkDown);
    terminal.WaitFor(TextWith("無法判斷是否到價"));
    terminal.KeepPicture("touch-no-network");
    terminal.ReportQuoteStatus(ConnPush);
    terminal.WaitUntilGone(TextWith("無法判斷是否到價"));
    terminal.Click(Class("CNumEdit").In(Class("CQuickTradeDlg")));
    terminal.MoveMarketOn("20260105133005");
    // The close of 1000 has reached 998, but with the auction the day's trading is over. The order
    // is reported as touched at 13:30:00 and not sent, and the broker's list stays empty.
    terminal.WaitFor(TextWith("漲至 998  （13:30:00 觸價，未能送出）"));
    terminal.KeepPicture("touch-lapsed");
    EXPECT_EQ(broker.Orders().size(), 0u);
    CloseLadder(terminal);
    terminal.Click(Control(IDOK));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(TouchOrders, EndWithTheLastDayOfTheirContract)
{
    constexpr int SymbolField = 102;
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260121130000"); // a settlement Wednesday
    OpenTouchLadder(terminal);
    terminal.DoubleClick(Class("CEdit").In(Control(SymbolField).In(Class("CQuickTradeDlg"))));
    terminal.Type("FITX01");
    terminal.Press("Return");
    terminal.WaitFor(Text("臺指01").In(Control(SymbolField).In(Class("CQuickTradeDlg"))));
    // Two columns have this heading. The first is the one for purchases, and the last, used in a
    // later test, the one for sales. Ten pixels below the heading lies the topmost row: a heading
    // that ends at y 60 is clicked at y 70.
    auto highest = OnLadder(Text("MIT")).FindAll(terminal.Look()).front().rect;
    terminal.ClickAt({ highest.CenterPoint().x, highest.bottom + 10 }); // the day's upper limit stands first
    ConfirmTouchPrice(terminal);
    terminal.WaitFor(OnLadder(Text("1 漲至")));
    terminal.KeepPicture("touch-last-day");
    terminal.MoveMarketOn("20260121133100");
    // The contract ends with this day, so the order can't wait for another one. It must be
    // reported, leave the ladder and never reach the broker.
    terminal.WaitFor(TextWith("已過最後交易日"));
    terminal.KeepPicture("touch-contract-ended");
    terminal.WaitUntilGone(OnLadder(Text("1 漲至")));
    terminal.Click(Class("CNumEdit").In(Class("CQuickTradeDlg")));
    CloseLadder(terminal);
    EXPECT_TRUE(broker.Orders().empty());
}

TEST(TouchOrders, SayWhatTheyWouldNotFindHeld)
{
    constexpr int SymbolField = 102, Figures = 11062, SellNow = 25104;
    auto ladder = Class("CQuickTradeDlg"), confirmation = Window("交易確認");
    Terminal terminal;
    // Stored before the program starts, so that the ladder opens with its MIT column switched on.
    terminal.StoreSettings("QTBarSetting.xml",
        "<Result><QTModeData Index='0'><Normal DblClk='0' SideBar='1'/><MIT Enable='1'/></QTModeData></Result>");
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    // Enters a code and waits until the figures show what is held. The warnings compare a sale
    // with this number, so a click before it arrives could be judged by the last symbol.
    auto turnTo = [&](const char* code, const char* held) {
        terminal.DoubleClick(Class("CEdit").In(Control(SymbolField).In(ladder)));
        terminal.Type(code);
        terminal.Press("Return");
        terminal.WaitFor(Text(held).In(Control(Figures)));
    };
    // Clicks the topmost row under the last heading of this text and waits for the question. With
    // the default it makes a sale that waits for its price; with another column's heading, an
    // ordinary one.
    auto clickSale = [&](const char* column = "MIT") {
        auto heading = OnLadder(Text(column)).FindAll(terminal.Look()).back().rect;
        terminal.ClickAt({ heading.CenterPoint().x, heading.bottom + 10 });
        terminal.WaitFor(confirmation);
    };
    turnTo("2888", "20"); // on margin alone
    clickSale();
    terminal.WaitFor(TextWith("現股 0 張").In(confirmation));
    terminal.KeepPicture("touch-nothing-held");
    terminal.Click(Control(IDCANCEL).In(confirmation));
    terminal.WaitUntilGone(confirmation);

    turnTo("2317", "30");
    terminal.DoubleClick(Class("CNumEdit").In(ladder));
    terminal.Type("30");
    // 30 are held, so the first sale of 30 brings no warning. The second comes on top of it: 60
    // against 30, and the question must say that the whole order would be returned.
    clickSale();
    EXPECT_FALSE(terminal.Shows(TextWith("整筆被退回")));
    ConfirmTouchPrice(terminal);
    clickSale();
    terminal.WaitFor(TextWith("委託中 30 張；到價後賣出 30 張會整筆被退回").In(confirmation));
    terminal.KeepPicture("touch-two-sales");
    terminal.Click(Control(IDCANCEL).In(confirmation));
    terminal.WaitUntilGone(confirmation);
    terminal.DoubleClick(Class("CNumEdit").In(ladder));
    terminal.Type("10");
    clickSale("委賣");
    ConfirmTouchPrice(terminal);
    // The ordinary sale takes 10 of the 30, which leaves 20 for the waiting sale of 30. No
    // question is open for that one any more, so the ladder itself must tell.
    terminal.WaitFor(TextWith("委託中 10 張；到價後賣出 30 張會整筆被退回").In(ladder));
    terminal.KeepPicture("touch-sale-beside");

    turnTo("FITX01", "2");
    // Two contracts are held. One waiting sale stays within them and brings no warning; two more
    // make three, which is one too many.
    auto closesTooMany = TextWith("共 3 口等待賣出，未平倉 2 口").In(confirmation);
    clickSale();
    EXPECT_FALSE(terminal.Shows(closesTooMany));
    ConfirmTouchPrice(terminal);
    terminal.WaitFor(OnLadder(TextWith("1漲")));
    terminal.DoubleClick(Class("CNumEdit").In(ladder));
    terminal.Type("2"); // beside the one that waits
    clickSale();
    terminal.WaitFor(closesTooMany);
    terminal.KeepPicture("touch-too-many");
    terminal.Click(Control(IDCANCEL).In(confirmation));
    terminal.WaitUntilGone(confirmation);

    // The position goes, and the one that waits stays.
    terminal.Click(Control(SellNow));
    terminal.Click(Control(IDOK).In(confirmation));
    // The quantity is still 2, so this sale takes the position from 2 to 0. The waiting sale of 1
    // has nothing left to close and would open a new position, which the ladder must say.
    terminal.WaitFor(TextWith("共 1 口等待賣出，未平倉 0 口，會開新倉").In(ladder));
    terminal.KeepPicture("touch-outlived");
}

TEST(TouchOrders, ThatLeaveWhileALogoutIsAskedAreToldBeforeIt)
{
    constexpr int TradeLogout = 1975;
    // The first text belongs to orders that the logout would cancel, the second to orders that
    // have stopped waiting since the question was put.
    auto willEnd = TextWith("將一併取消"), hasLeft = TextWith("剛才已不再等待");
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105101400");
    OpenTouchLadder(terminal);
    PlaceTouchOrder(terminal, TouchColumn::Sell, "990");
    terminal.SendTrayCommand(TradeLogout);
    terminal.WaitFor(willEnd);
    terminal.MoveMarketOn("20260105105500");
    // The order has to be with the broker before the question is answered; its text is out of date
    // from then on.
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    // This Yes was given to a question that no longer holds, so it must not log out yet. It brings
    // up what has happened instead, and the next Yes ends the session.
    terminal.Click(Control(IDYES));
    terminal.WaitFor(hasLeft);
    terminal.KeepPicture("touch-left-while-asked");
    EXPECT_FALSE(terminal.Shows(willEnd));
    terminal.Click(Control(IDYES));
    terminal.WaitUntilGone(Class("CQuickTradeDlg"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(TouchOrders, AreNeverBelievedToBeTakenBackWhileTheyLeave)
{
    constexpr int TakeBackSales = 25116;
    Terminal terminal;
    auto& broker = terminal.StartTradingAt("20260105101400");
    OpenTouchLadder(terminal);
    auto addSale = [&](const char* price) {
        PlaceTouchOrder(terminal, TouchColumn::Sell, price);
        terminal.WaitFor(OnLadder(Text("1 跌至")));
    };
    addSale("990");
    // Holds back the broker's answer, so that the order leaves the ladder while its fate stays
    // open.
    broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
    terminal.MoveMarketOn("20260105105500");
    terminal.WaitUntilGone(OnLadder(Text("1 跌至")));
    // The file must outlast the sending. If it went at once, an order that never arrived would
    // leave no trace.
    EXPECT_TRUE(std::filesystem::exists(terminal.GetFolder() + "/User/demo/Data/WaitingOrders.txt"))
        << "it may never arrive";
    terminal.Click(Control(TakeBackSales));
    // There is nothing left on the ladder to take back, but the program may not say so as if all
    // were settled: one order is still without an answer.
    terminal.WaitFor(TextWith("尚有委託等待券商回覆").In(Class("CQuickTradeDlg")));

    terminal.WaitFor(TextWith("結果不明")); // which holds up the end of the program
    // A second order waits when the program is told to end, and the user agrees to give it up. The
    // main window goes, while the open message keeps the program and its ladder alive.
    addSale("985");
    terminal.Click(Class("CQOStatusBar"));
    terminal.Press("alt+F4");
    terminal.WaitFor(TextWith("將一併取消"));
    terminal.Click(Control(IDYES));
    terminal.WaitUntilGone(Class("CMainFrame"));
    terminal.MoveMarketOn("20260105113000");
    terminal.WaitFor(OnLadder(TextWith("11:30:")));
    terminal.KeepPicture("touch-held-up");
    // The ladder still follows the market, but the order that was given up must not be sent by it.
    EXPECT_TRUE(broker.Orders().empty());
    // An order placed in this state must be turned down with the remark that the program has
    // ended, not left waiting.
    PlaceTouchOrder(terminal, TouchColumn::Buy, "990");
    terminal.WaitFor(TextWith("990  （程式已結束）"));
    terminal.Click(Class("CNumEdit").In(Class("CQuickTradeDlg")));
    CloseLadder(terminal);
    // Closes the message that has held up the end. The program was already told to close, so the
    // test now waits for it and doesn't call Quit.
    terminal.Click(Control(IDOK).In(Window("委託結果")));
    EXPECT_EQ(terminal.WaitForEnd(), 0);
    EXPECT_TRUE(broker.Orders().empty());
}
