/*
 * Follows orders from a double click on a price to what the user is told of them: filled,
 * cancelled, refused, unclear or reserved. Faults of the test broker delay or change its answers,
 * so that the order of events is known and each message can be traced to its source. Other tests
 * check where bars and reports stand and how a client without a futures login gets one. The prices
 * are set before the order they decide on.
 */
#include "demo/broker/TestBroker.h"
#include "shell/DocumentCommands.h"
#include "tests/e2e/LadderEntry.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

constexpr int QuantityField = 105, CancelButton = 740, SelectButton = 742;

TEST(Trading, FromAnAskPriceToTheFillAndACancellation)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    // At these prices the two orders end differently: the one for 2330 is filled, while that for
    // 2317 stays open and can be cancelled.
    broker.SetPrice("2330", 900);
    broker.SetPrice("2317", 194);
    terminal.Start();
    terminal.SignIn();
    EXPECT_FALSE(terminal.Shows(Class("CTradeBar")));
    terminal.SignInToTrading();
    auto reports = Class("CTradeReportPane");
    terminal.WaitFor(reports);

    DoubleClickAsk(terminal, "2330.TW");
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("完全成交").In(reports));
    terminal.WaitFor(Text("900").In(reports));

    DoubleClickAsk(terminal, "2317.TW");
    SendAndConfirm(terminal);
    auto row = terminal.WaitFor(TextWith("委託成功").In(reports));
    auto buttons = terminal.WaitFor(Text("刪改").In(reports));
    // The buttons have no text to find, so the place is put together from the row's height and the
    // heading above them. With the heading starting at x = 500 and the row centred on y = 320, the
    // click goes to (490, 320).
    terminal.ClickAt({ buttons.rect.left - 10, row.rect.CenterPoint().y });
    terminal.Click(Control(IDOK).Reading("確認"));
    // The broker must know of the cancellation before the report is expected to change.
    terminal.WaitUntil("the cancellation", [&] { return broker.Orders().back().state == broker::State::Cancelled; });
    terminal.WaitUntilGone(TextWith("委託成功").In(reports));

    auto orders = broker.Orders();
    ASSERT_EQ(orders.size(), 2u);
    EXPECT_EQ(orders[0].state, broker::State::Filled);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Trading, ReportsWithFixedPositionsAreToldToo)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    broker.SetPrice("2330", 900);
    // With hits at -1, the reports of the order's acceptance and of its fill are both sent in this
    // form.
    broker.SetFault({ .kind = broker::FaultKind::OddReport, .value = "1", .hits = -1 });
    terminal.StartTrading();
    DoubleClickAsk(terminal, "2330.TW");
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("張 900元").In(Class("CXTPPopupControl")));
    terminal.KeepPicture("fixed-report");
    terminal.WaitFor(TextWith("完全成交").In(Class("CTradeReportPane")));
    EXPECT_EQ(terminal.Quit(), 0);
}

// Lets an order of four lots be filled in parts and another be filled while a question is open.
// The parts must share one card, and the cards must not cover the question or the form.
TEST(Trading, ReportsStandInOneStackBesideWhatIsDecidedAndTheFillsOfAnOrderOnOneCard)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    broker.SetPrice("2330", 900, 1); // one lot at a time
    broker.SetPrice("2317", 194);
    terminal.StartTrading();
    auto cards = Class("CXTPPopupControl"), form = Class("CTradeBar"), question = Window("交易確認");

    DoubleClickAsk(terminal, "2330.TW");
    terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(form)));
    terminal.Type("4");
    SendAndConfirm(terminal);
    // Waits for a card with the sum of four lots and for more than one fill at the broker. Only
    // then does the single heading below prove that several fills were joined.
    terminal.WaitFor(
        TextWith(" 4張 900元").In(cards).Where("a fill", [&](auto&) { return broker.Fills().size() > 1; }));
    EXPECT_EQ(Text("成交回報").In(cards).FindAll(terminal.Look()).size(), 1u);
    terminal.KeepPicture("cards");

    DoubleClickAsk(terminal, "2317.TW");
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("2317").In(cards));
    DoubleClickAsk(terminal, "2330.TW");
    terminal.Click(Control(SendButton).In(form));
    terminal.WaitFor(question);
    // Lowering the price from 194 to 180 fills the waiting buy order while the question is still
    // open.
    broker.SetPrice("2317", 180);
    terminal.WaitUntil("the fill", [&] { return Text("成交回報").In(cards).FindAll(terminal.Look()).size() == 2; });
    terminal.KeepPicture("cards-question");
    auto stack = terminal.WaitFor(cards).rect;
    for (auto& kept : { question, form })
        EXPECT_FALSE(CRect().IntersectRect(stack, terminal.WaitFor(kept).rect)) << kept.GetName();
    // No key answers a question that could not be read yet.
    terminal.WaitUntil("the time to read it", [readable = std::chrono::steady_clock::now() + std::chrono::seconds(1)] {
        // The moment is worked out once, when the lambda is made, so each call compares with the
        // same end and the wait lasts one second.
        return std::chrono::steady_clock::now() > readable;
    });
    terminal.Press("Return"); // goes to the question
    terminal.WaitUntilGone(question);
    // The two orders for 2330 and the one for 2317 between them make three.
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() == 3; });
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Trading, AnAcceptedOrderStandsInTheReportsThoughEveryListTakesLong)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    broker.SetPrice("2317", 194);
    terminal.StartTrading();
    terminal.WaitFor(Class("CTradeReportPane"));
    // Holds the lists back for ten minutes, so the row can only come from the answer to the order
    // itself.
    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "e*query*", .hits = -1 });
    DoubleClickAsk(terminal, "2317.TW");
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("委託成功").In(Class("CTradeReportPane")));
    terminal.KeepPicture("accepted");
    broker.ClearFaults();
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Trading, ARefusalOfAnotherOrderLeavesThisOneUnclearUntilTheListTells)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    broker.SetPrice("2317", 194);
    terminal.StartTrading();
    auto reports = Class("CTradeReportPane"), outcome = Window("委託結果");
    terminal.WaitFor(reports);
    // The answer speaks of another order, and the list has no rows that could settle it. Both are
    // needed for the result to stay unclear.
    broker.SetFault({ .kind = broker::FaultKind::Foreign, .value = "1", .page = "eOrder" });
    broker.SetFault({ .kind = broker::FaultKind::NoRows, .page = "eQueryAll", .hits = -1 });
    DoubleClickAsk(terminal, "2317.TW");
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("結果不明").In(outcome));
    terminal.KeepPicture("unclear");
    // From here on the list brings the order, and the window still open must change to the success
    // by itself.
    broker.ClearFaults();
    terminal.WaitFor(TextWith("委託成功").In(outcome));
    terminal.KeepPicture("settled");
    terminal.Press("Escape");
    terminal.WaitUntilGone(outcome);
    terminal.WaitFor(TextWith("委託成功").In(reports));
    // An unclear result must not lead to a second order.
    EXPECT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(terminal.Quit(), 0);
}

// Ends the session while the answer to an order is still on its way. The end must wait for that
// answer but not for a reader: a refusal is told at the next start instead.
TEST(Trading, TheEndOfTheSessionWaitsForTheAnswerToAnOrderAndForNobodyToReadIt)
{
    struct {
        const char* milliseconds;
        bool isRefused;
    } answers[] = { { "3000", false }, { "3000", true }, { "800", true } };
    for (auto& [milliseconds, isRefused] : answers) {
        SCOPED_TRACE(std::string(milliseconds) + (isRefused ? " refused" : " accepted"));
        Terminal terminal;
        auto& broker = terminal.StartBroker();
        terminal.StartTrading();
        terminal.WaitFor(Class("CTradeReportPane"));
        broker.SetFault({ .kind = broker::FaultKind::Slow, .value = milliseconds, .page = "eOrder" });
        // Added to the delay, so that the refusal arrives only after the end was asked for.
        if (isRefused)
            broker.SetFault({ .kind = broker::FaultKind::Halt, .page = "eOrder" });
        DoubleClickAsk(terminal, "2317.TW");
        SendAndConfirm(terminal);
        EXPECT_EQ(terminal.Terminate(), 0);
        // An accepted order leaves nothing to be told, so no second run is needed.
        if (!isRefused)
            continue;
        terminal.StartTrading();
        terminal.WaitFor(TextWith("委託失敗").In(Window("Oryx")));
        terminal.KeepPicture("refused-before-the-end");
        EXPECT_EQ(terminal.Quit(), 0);
    }
}

// Here the user closes the program himself and is present, so the bad news must be shown before it
// ends. One round has no answer in time and the other a late refusal.
TEST(Trading, AnOrderThatGoesWrongWhileTheUserEndsTheProgramIsTold)
{
    for (bool isRefused : { false, true }) {
        Terminal terminal;
        auto& broker = terminal.StartBroker();
        terminal.StartTrading();
        terminal.WaitFor(Class("CTradeReportPane"));
        auto outcome = Window("委託結果"), frame = Class("CMainFrame");
        if (isRefused)
            broker.SetFault({ .kind = broker::FaultKind::Halt, .page = "eOrder" });
        // A refusal after three seconds still arrives in time, whereas an answer after sixty comes
        // too late and leaves the result unclear.
        broker.SetFault({ .kind = isRefused ? broker::FaultKind::Slow : broker::FaultKind::Late,
            .value = isRefused ? "3000" : "60000",
            .page = "eOrder" });
        DoubleClickAsk(terminal, "2317.TW");
        SendAndConfirm(terminal);
        terminal.WaitUntil("the order", [&] { return broker.FaultHits() > 0; });
        terminal.WaitFor(frame.Enabled()); // it rests for a moment when an order has left
        terminal.Press("alt+F4");
        terminal.WaitFor(Control(IDYES));
        auto asked = std::chrono::steady_clock::now();
        // For the refused order this is over at once, so that the end is confirmed early. The
        // other one waits more than six seconds, until the time for an answer has run out.
        terminal.WaitUntil("the end of the time for an answer",
            [&] { return isRefused || std::chrono::steady_clock::now() - asked > std::chrono::seconds(6); });
        terminal.Click(Control(IDYES));
        terminal.WaitUntilGone(frame);
        terminal.WaitFor(TextWith(isRefused ? "暫停交易" : "結果不明").In(outcome));
        terminal.KeepPicture(isRefused ? "refused-at-end" : "unclear-at-end");
        terminal.ClickAt(terminal.WaitFor(Control(IDOK).In(outcome)).rect.CenterPoint()); // no window has the keyboard
        // Closing the message is the last step: the program then has to end by itself.
        EXPECT_EQ(terminal.WaitForEnd(), 0);
    }
}

TEST(Trading, TheFloatingReportsHaveAMenuAndLeadTheTradeViewsToWhatWasCancelled)
{
    Terminal terminal;
    // This broker has orders from the start, so the test can cancel without sending any.
    terminal.StartBroker(true);
    terminal.StartTrading();
    auto floating = Class("CTradeReportDlg");
    terminal.Choose({ Command("選單"), Command("檢視"), Command("下單列與回報列"), Command("浮動回報視窗") });
    auto window = terminal.WaitFor(floating).rect;
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    terminal.Choose({ Command("期權").In(Class("CXTPMenuBar")), Command("未平倉部位") });
    terminal.WaitFor(Text("口").In(Class("CQotView")));

    terminal.WaitFor(TextWith("委託成功").In(floating));
    terminal.Click(Control(SelectButton).In(floating));
    terminal.Click(Command("全部選取"));
    terminal.Click(Control(CancelButton).In(floating));
    terminal.Click(Control(IDOK).Reading("確認"));
    // The view was opened on futures and options. After the cancellation it has to show the stock
    // order that was cancelled.
    terminal.WaitFor(TextWith("2330").In(Class("CQotView")));

    terminal.ClickAt({ window.CenterPoint().x, window.top + 10 }, Terminal::RightButton);
    terminal.WaitFor(Command("最上層顯示"));
    terminal.Click(Command("最小化"));
    terminal.WaitUntilGone(floating);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Trading, BarsKeepTheirPlacesAndGiveWayToTheTradeViews)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker(true);
    auto bar = Class("CTradeBar"), reports = Class("CTradeReportPane");
    terminal.StartTrading();
    // The broker starts with orders of its own, so the test remembers their number to show at its
    // end that none was added.
    auto orders = broker.Orders().size();
    for (auto* place : { "下單列置於上方", "回報列置於右方" })
        terminal.Choose({ Command("選單"), Command("檢視"), Command("下單列與回報列"), Command(place) });
    DoubleClickAsk(terminal, "FITX*1.TF");
    terminal.WaitFor(Text("口").In(bar));
    terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(bar)));
    // Goes through the keys of the number field: the last digit is removed, 42 is typed, and Left
    // and Delete take away the 2 behind the caret, which leaves 4.
    terminal.Press("End BackSpace");
    terminal.Type("42");
    terminal.Press("Left Delete");
    terminal.WaitFor(Text("4").In(Control(QuantityField)));

    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    terminal.WaitUntilGone(reports);
    terminal.Choose({ Command("期權").In(Class("CXTPMenuBar")), Command("未平倉部位") });
    terminal.WaitFor(Text("口").In(Class("CQotView")));
    terminal.WaitFor(Text("未平倉").In(Class("CQotView")));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.StartTrading();
    auto page = terminal.WaitFor(Class("CPageViewWnd")).rect;
    // The places were chosen in the run before. The bar must stand above the reports, and the
    // reports in the right half.
    EXPECT_LT(terminal.WaitFor(bar).rect.top, terminal.WaitFor(reports).rect.top);
    EXPECT_GT(terminal.WaitFor(reports).rect.left, page.CenterPoint().x);
    terminal.Choose({ Command("交易帳務"), Command("複委託下單") });
    terminal.WaitFor(bar.In(Class("CTradeViewWnd")));
    // The trade view brings a bar of its own, so the one of the main window must give way each
    // time the view is entered, also by going back and forward.
    auto hasOneBar = [&] { return bar.FindAll(terminal.Look()).size() == 1; };
    terminal.WaitUntil("one order bar", hasOneBar);
    terminal.Click(Command(document_command::GoBack).In(Class("CQOToolBar")));
    terminal.WaitUntilGone(Class("CTradeViewWnd"));
    terminal.Click(Command(document_command::GoForward).In(Class("CQOToolBar")));
    terminal.WaitFor(bar.In(Class("CTradeViewWnd")));
    terminal.WaitUntil("one order bar again", hasOneBar);
    terminal.Choose({ Command("交易帳務"), Command("鍵盤下單") });
    terminal.WaitFor(Class("CKBTradeBarS2"));
    terminal.Press("Escape");
    EXPECT_EQ(terminal.Quit(), 0);
    EXPECT_EQ(broker.Orders().size(), orders);
}

TEST(Trading, ReportsLeaveThePageHalfOfTheWindowUntilTheUserWantsThem)
{
    const auto reports = Class("CTradeReportPane");
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.ClickAt({ Terminal::MonitorSize.cx - 26, 9 }); // it fills the monitor no more
    terminal.ResizeWindow({ 1100, 600 });
    // The new size has to be in force before the trade login, since that is when it is decided
    // whether the reports open.
    terminal.WaitFor(Class("CMainFrame").Where("low", [](auto& seen) { return seen.rect.Height() < 700; }));
    terminal.SignInToTrading();
    terminal.WaitFor(Class("CTradeBar"));
    terminal.KeepPicture("low-window");
    EXPECT_FALSE(terminal.Shows(reports));
    terminal.Click(Text("回報列").In(Class("CQOStatusBar")));
    terminal.WaitFor(reports);
    EXPECT_EQ(terminal.Quit(), 0);
    terminal.StartTrading();
    // The user's wish outlasts the program: the reports now open by themselves.
    terminal.WaitFor(reports);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Trading, AfterTheCloseStocksTradeAtTheClosingPriceAndContractsWait)
{
    constexpr int SymbolField = 102, SideField = 125;
    auto bar = Class("CTradeBar");
    Terminal terminal;
    // Starts at ten past two in the afternoon, when the stock order still goes out at the closing
    // price but the futures order can only be reserved.
    auto& broker = terminal.StartTradingAt("20260105141000");
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(bar)));
    terminal.Type("2330");
    terminal.WaitFor(Text("定盤").In(bar));
    terminal.Click(Text("買進").In(Control(SideField).In(bar)));
    SendAndConfirm(terminal);
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() == 1; });
    EXPECT_EQ(broker.Orders()[0].tradeType, "2");
    EXPECT_NE(broker.Orders()[0].state, broker::State::PreOrder);

    DoubleClickAsk(terminal, "FITX*1.TF");
    terminal.WaitFor(Text("預約買進").In(Control(SendButton).In(bar)));
    terminal.WaitFor(TextWith("將成為預約單").In(bar));
    SendAndConfirm(terminal);
    terminal.WaitUntil("the reservation", [&] { return broker.Orders().size() == 2; });
    EXPECT_EQ(broker.Orders()[1].state, broker::State::PreOrder);
    EXPECT_EQ(terminal.Quit(), 0);
}

// Offers the missing futures login from the ladder and from the order bar. Afterwards each symbol
// must go with the matching account of the same client.
TEST(Trading, TheBarOffersTheFuturesLogin)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.SignInToTrading("K200000014");
    OpenLadder(terminal, "FITX*1");
    terminal.Click(Text("登入期貨").In(Class("CQuickTradeDlg")));
    terminal.WaitFor(Text("K200000014").In(Class("CLoginfutureDlg")));
    terminal.KeepPicture("ladder-login");
    // Given up here, so that the bar has to offer the login once more.
    terminal.Press("Escape");
    terminal.WaitUntilGone(Class("CLoginfutureDlg"));
    CloseLadder(terminal);
    DoubleClickAsk(terminal, "FITX*1.TF");
    terminal.Click(Text("登入期貨").In(Class("CTradeBar")));
    terminal.WaitFor(Class("CLoginfutureDlg"));
    terminal.Type("demo0014");
    terminal.Press("Return");
    terminal.WaitFor(TextWith("9801-0000114").In(Class("CTradeBar")));
    // Logging in from the bar must not send the order that was being prepared.
    EXPECT_TRUE(broker.Orders().empty());
    DoubleClickAsk(terminal, "2330.TW"); // with the account of the first login
    terminal.WaitFor(TextWith("9800-0000114").In(Class("CTradeBar")));
    SendAndConfirm(terminal);
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() == 1; });
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Trading, WhoHasNoFuturesAccountIsToldSo)
{
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.SignInToTrading("K200000005");
    terminal.WaitFor(Text("無交易帳號可供查詢"));
    DoubleClickAsk(terminal, "FITX*1.TF");
    terminal.Click(Text("登入期貨").In(Class("CTradeBar")));
    terminal.WaitFor(Class("CLoginfutureDlg"));
    terminal.Type("demo0005");
    terminal.Press("Return");
    terminal.WaitFor(TextWith("沒有期貨帳號"));
    terminal.KeepPicture("no-futures");
    terminal.Press("Return");
    EXPECT_EQ(terminal.Quit(), 0);
}

// Two clients are signed in and the bar is set to the second. The futures login it offers has to
// carry his id and not that of the first.
TEST(Trading, TheBarOffersTheFuturesLoginOfItsClientBesideAnother)
{
    constexpr int AccountField = 101;
    const auto bar = Class("CTradeBar");
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("選單"), Command("交易設定"), Command("帳號登入") });
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("114\tdemo0014");
    terminal.Press("Return");
    terminal.WaitUntilGone(Class("RIRReLoginDlg"));
    terminal.Click(Control(AccountField).In(bar));
    terminal.Click(Command("9800-0000114").In(Class("CXTPPopupBar")));
    DoubleClickAsk(terminal, "FITX*1.TF");
    terminal.Click(Text("登入期貨").In(bar));
    terminal.WaitFor(Text("K200000014").In(Class("CLoginfutureDlg")));
    terminal.KeepPicture("futures-login");
    terminal.Type("demo0014");
    terminal.Press("Return");
    terminal.WaitFor(TextWith("9801-0000114").In(bar));
    EXPECT_EQ(terminal.Quit(), 0);
}

}
