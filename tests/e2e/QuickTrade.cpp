/*
 * Orders through the ladder window and checks in the test broker's own list which keys and clicks
 * really send something. Where OrderByArrows has stored its settings before the start, a single
 * arrow key is an order, so several tests press arrows just where none may go out. Faults set on
 * the broker make its answers fail, lag or stay away, and the ladder's messages are then held
 * against what the broker has. Each test has a Terminal of its own, so no order or setting passes
 * from one to the next.
 */
#include "demo/broker/TestBroker.h"
#include "pages/pane/PaneCommands.h"
#include "tests/e2e/LadderEntry.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

// Before Start: an arrow key on the ladder sends an order at once, and a clicked price goes there.
void OrderByArrows(const Terminal& terminal)
{
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting QuoteToOrderTarget="2"/>)");
    // With LastProdID the ladder opens on 2330.TW, so a test can order without typing a symbol
    // first.
    terminal.StoreSettings("QTBarSetting.xml",
        "<Result><QTModeData Index='0'><Normal DblClk='0' ShowCom='1'/><Key Enable='1'/>"
        "<LastStock LastDeal='0' LastProdID='2330.TW'/><DLG XPT='660' YPT='80' CX='600' "
        "CY='400'/></QTModeData></Result>");
}

// A figure is found by its place, as the same number may stand elsewhere on the ladder. The
// label's rectangle is read once, so the window mustn't move during the wait.
void WaitForFigure(Terminal& terminal, const std::string& label, const char* value) // beside the ladder
{
    const auto ladder = Class("CQuickTradeDlg");
    auto line = terminal.WaitFor(Text(label).In(ladder)).rect;
    // The value has to start right of the label and share some of its height. Beside a label from
    // 100 to 120, a text from 98 to 118 counts, and one from 125 to 145 belongs to another line.
    terminal.WaitFor(Text(value).In(ladder).Where("beside " + label, [=](auto& seen) {
        return seen.rect.left > line.right && seen.rect.top < line.bottom && seen.rect.bottom > line.top;
    }));
}

}

TEST(QuickTrade, BuysAndCancelsOnTheLadder)
{
    constexpr int CancelBuys = 25100, BuyAtTyped = 25106, AccountBox = 101;
    auto ladder = Class("CQTQotReportCtrl4");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    OpenLadder(terminal);
    terminal.Click(Text("872").In(ladder)); // the day's lower limit
    // A buy at the lowest price of the day stays open here, which leaves an order to be hidden,
    // shown again and cancelled.
    terminal.Click(Control(BuyAtTyped));
    // The settings of OrderByArrows aren't stored in this test, so orders and cancels ask first.
    // With them the same button sends at once.
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitFor(Text("1(0)").In(ladder));
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].price.ToDouble(), 872);

    // Another account doesn't show it, even while the broker tells nothing of that one. Once he does, it's there again.
    auto choose = [&](const char* account) {
        terminal.Click(Control(AccountBox).In(Class("CQuickTradeDlg")));
        terminal.Click(Command(account).In(Class("CXTPPopupBar")));
    };
    // The fault outlasts both changes of the account, until ClearFaults. In that time the ladder
    // can't learn which orders either of them has.
    broker.SetFault({ .kind = broker::FaultKind::Status, .value = "500", .page = "eQueryAll*", .hits = -1 });
    choose("9800-0000025");
    terminal.WaitUntilGone(Text("1(0)").In(ladder));
    terminal.WaitFor(TextWith("HTTP").In(Class("CQuickTradeDlg")));
    auto cancel = terminal.WaitFor(Text("刪單").In(ladder)).rect;
    // Without an answer from the broker the row has no order to look for, so the click is aimed:
    // at the middle of the heading 刪單, 10 pixels below its lower edge.
    terminal.ClickAt({ cancel.CenterPoint().x, cancel.bottom + 10 }); // in the first row
    // The ladder doesn't know what there is to cancel. It has to say that nothing was cancelled,
    // since silence would look like success.
    terminal.WaitFor(TextWith("這次未刪除").In(Class("CQuickTradeDlg")));
    choose("9800-0000017");
    terminal.WaitFor(TextWith("HTTP").In(Class("CQuickTradeDlg")));
    terminal.KeepPicture("no-orders");
    terminal.Click(Control(CancelBuys));
    terminal.WaitFor(TextWith("這次未刪除").In(Class("CQuickTradeDlg")));
    broker.ClearFaults();
    // The order stood at the broker all the time, so it comes back by itself once the queries are
    // answered.
    terminal.WaitFor(Text("1(0)").In(ladder));

    // Which account a list in another window shows is nothing to the ladder, where one click is enough for an order.
    constexpr int ListAccount = 1275;
    terminal.Click(Control(ListAccount).In(Class("CTradeReportPane")));
    terminal.Click(TextWith("9800-0000025").In(Class("CListBox")));
    terminal.WaitFor(TextWith("9800-0000025").In(Class("CTradeBar")));
    // The trade bar has followed the list to the other account; the ladder's own box must still
    // read the first one.
    terminal.WaitFor(TextWith("9800-0000017").In(Control(AccountBox).In(Class("CQuickTradeDlg"))));
    terminal.WaitFor(Text("1(0)").In(ladder));
    terminal.KeepPicture("own-account");

    terminal.Click(Control(CancelBuys));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Text("1(0)").In(ladder));
    // A cancel changes the state of the one order and adds no entry to the broker's list.
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].state, broker::State::Cancelled);
    terminal.Click(Control(CancelBuys));
    // Now the broker has answered, so the ladder can say that no order is open, which is more than
    // 這次未刪除 above.
    terminal.WaitFor(TextWith("沒有未成交的委託").In(Class("CQuickTradeDlg")));

    terminal.Press("alt+F4");
    terminal.WaitUntilGone(Class("CQuickTradeDlg"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(QuickTrade, TellsOfTheLastOrderUntilItIsSettled)
{
    constexpr int BuyAtTyped = 25106, QuantityField = 103;
    const auto ladder = Class("CQuickTradeDlg"), waiting = Text("1(0)").In(ladder);
    Terminal terminal;
    OrderByArrows(terminal);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    // The point is kept for its height. The click on 刪單 further down takes x from that heading and
    // y from this row, whatever the row shows by then.
    const auto lowest = terminal.WaitFor(Text("872").In(ladder)).rect.CenterPoint(); // the day's lower limit
    terminal.ClickAt(lowest);
    terminal.Click(Control(BuyAtTyped));
    terminal.WaitFor(TextWith("委託成功").In(ladder));
    terminal.WaitFor(waiting);
    // A late order has no answer: the ladder shows it as 傳送中 and, if that lasts, as 結果不明.
    // ClearFaults lets it come through.
    const broker::Fault late { .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" };
    broker.SetFault(late);
    terminal.Click(Control(BuyAtTyped));
    terminal.WaitFor(TextWith("傳送中").In(ladder));
    // The quantity stays open to change while an order is on its way. The second key puts it back
    // to 1, so the sell below is for one lot again.
    for (auto [key, lots] : { std::pair("KP_5", "10"), { "KP_1", "1" } }) { // for the next order
        terminal.Press(key);
        terminal.WaitFor(Class("CNumEdit").In(Control(QuantityField).In(ladder)).Reading(lots));
    }
    terminal.ClickAt({ terminal.WaitFor(Text("刪單").In(ladder)).rect.CenterPoint().x, lowest.y });
    terminal.WaitFor(TextWith("這次未刪除").In(ladder)); // the one on its way; the other is cancelled
    terminal.WaitUntilGone(waiting);
    terminal.KeepPicture("on-its-way");
    broker.ClearFaults();
    // The first buy is cancelled, so this is the late one, which has arrived after all. That is
    // why the ladder couldn't call it cancelled.
    terminal.WaitFor(waiting);

    broker.SetFault(late);
    terminal.Click(Text("跌停賣").In(ladder));
    terminal.WaitFor(TextWith("傳送中").In(ladder)); // not the success of the first one
    terminal.WaitFor(TextWith("結果不明").In(ladder));
    terminal.Click(Text("賣單全刪").In(ladder));
    terminal.WaitFor(TextWith("這次未刪除").In(ladder)); // it may still arrive
    // The unsettled sell mustn't stand in the way of the buys: the open one is known and goes at
    // once.
    terminal.Click(Text("買單全刪").In(ladder));
    terminal.WaitUntilGone(waiting);
    broker.ClearFaults();
    // The text names the sell, so the success of an earlier buy can't pass for it.
    terminal.WaitFor(TextWith("賣出 晶圓代工(2330) 1 張").In(ladder).Reading("委託成功"));
    terminal.KeepPicture("settled");

    // Whoever orders anew at once still reads that the old order stands.
    auto count = broker.Orders().size();
    broker.SetFault(late);
    terminal.Click(Control(BuyAtTyped));
    terminal.WaitFor(TextWith("傳送中").In(ladder));
    terminal.PressAnywhere("slash shift+Left");
    terminal.WaitUntil("the next order", [&] { return broker.Orders().size() > count; });
    // The new order has messages of its own, and this one must still be there to read after it has
    // gone out.
    terminal.WaitFor(TextWith("這次未刪除").In(ladder));
    terminal.KeepPicture("missed");
}

// A clicked price opens it in front of the list, which keeps the keys.
TEST(QuickTrade, ItsPinStaysLooseAfterARestart)
{
    auto topMost = Command("最上層顯示");
    Terminal terminal;
    OrderByArrows(terminal);
    auto& broker = terminal.StartBroker();
    // The first round finds the window pinned and takes the tick away. The second starts the
    // program again and must find it loose; its own click on the entry is no longer looked at.
    for (bool isPinned : { true, false }) {
        terminal.StartTrading();
        DoubleClickAsk(terminal, "2317.TW");
        auto window = terminal.WaitFor(Class("CQuickTradeDlg")).rect;
        terminal.Press("Left");
        terminal.Type("23");
        // The ladder has just opened in front, yet Left and the digits go to the frame: 23 stands
        // in its symbol box, and the broker has no order.
        terminal.WaitFor(Class("CFAPSymbolComboBoxEditCtrl").Reading("23").Focused());
        terminal.Press("Escape");
        terminal.KeepPicture(isPinned ? "clicked-pinned" : "clicked-loose");
        EXPECT_TRUE(broker.Orders().empty());
        // This point, 200 to the right and 10 below the corner, lies in the caption, where the
        // right button opens the window's menu.
        terminal.ClickAt({ window.left + 200, window.top + 10 }, Terminal::RightButton);
        EXPECT_EQ(terminal.WaitFor(topMost).isChecked, isPinned);
        terminal.Click(topMost);
        // While the menu is open it takes the keys, so it has to be gone before alt+F4 can close
        // the ladder.
        terminal.WaitUntilGone(topMost);
        terminal.Press("alt+F4");
        terminal.WaitUntilGone(Class("CQuickTradeDlg"));
        EXPECT_EQ(terminal.Quit(), 0);
    }
}

// Whoever moves it out of the way has come to it, without having chosen one of its parts.
TEST(QuickTrade, BuysByTheArrowOnceItsCaptionWasClicked)
{
    const auto ladder = Class("CQuickTradeDlg");
    Terminal terminal;
    OrderByArrows(terminal);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    DoubleClickAsk(terminal, "2317.TW");
    auto window = terminal.WaitFor(ladder).rect;
    terminal.ClickAt({ window.left + 200, window.top + 10 });
    // The double click has left the keys with the list. Only when the grid has the focus does Left
    // mean an order.
    terminal.WaitFor(Class("CQTQotReportCtrl4").Focused());
    terminal.Press("Left"); // on the account it would turn to another one
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    EXPECT_EQ(broker.Orders()[0].side, "B");
}

TEST(QuickTrade, OrdersByNoKeyThatIsMeantForTheWatchList)
{
    constexpr int ValueEdit = 1122;
    const auto ladder = Class("CQuickTradeDlg"), list = Class("CQuoteGrid");
    const auto alert = Window("警示"), alertHistory = Window("警示提示");
    Terminal terminal;
    OrderByArrows(terminal);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    // Presses both order keys and types a code, which must end up in the frame's symbol box. It
    // expects exactly one order, that of 漲停買, so it can be called only between that one and the
    // second at the end.
    auto expectKeysInFrame = [&] {
        terminal.Press("Left Right");
        terminal.Type("23");
        // The digits were typed after the arrows, so when they show, the arrows have been dealt
        // with and the count can be read.
        terminal.WaitFor(Class("CFAPSymbolComboBoxEditCtrl").Reading("23").Focused());
        terminal.Press("Escape");
        EXPECT_EQ(broker.Orders().size(), 1u);
    };

    // The answer to an order comes when the user is back in the list.
    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "3000", .page = "eOrder" });
    terminal.Click(Text("漲停買").In(ladder));
    // The slow answer leaves time for this click. When the answer comes, the ladder may show it
    // but not take the keys back.
    terminal.Click(Text("1101.TW").In(list));
    terminal.WaitFor(TextWith("委託成功").In(ladder));
    terminal.KeepPicture("answered");
    expectKeysInFrame();

    // He turns it to another stock from there.
    DoubleClickAsk(terminal, "2317.TW");
    terminal.WaitFor(TextWith("2317").In(ladder));
    terminal.KeepPicture("turned");
    expectKeysInFrame();

    // He closes a window that came by itself.
    terminal.RightClick(Text("2330.TW").In(list));
    terminal.Choose({ Command(CmdSymbolAlert).In(Class("CXTPPopupBar")) });
    terminal.Click(Control(ValueEdit).In(alert));
    // A value of 1 is enough to set the alert off at once, so the history window opens without
    // another step.
    terminal.Type("1");
    terminal.Click(Control(IDOK).In(alert));
    terminal.Click(Control(IDCANCEL).In(alertHistory));
    terminal.WaitUntilGone(alertHistory);
    terminal.KeepPicture("alert-closed");
    expectKeysInFrame();

    // His first click on the ladder only wakes it, the next one orders.
    auto bids = terminal.WaitFor(Text("委買").In(ladder)).rect;
    // Both points lie in the column of the bids, 60 and 100 pixels below the top of its heading.
    // Either click would order on a ladder that is awake.
    terminal.ClickWhileBusy({ { bids.left, bids.top + 60 }, { bids.left, bids.top + 100 } });
    terminal.WaitUntil("the second order", [&] { return broker.Orders().size() > 1; });
    terminal.KeepPicture("woken");
    // Three orders would mean that the waking click had bought as well.
    EXPECT_EQ(broker.Orders().size(), 2u);
}

TEST(QuickTrade, TakesTheKeysBackAfterAnEntry)
{
    constexpr int SymbolField = 102, QuantityField = 103;
    const auto ladder = Class("CQuickTradeDlg"), grid = Class("CQTQotReportCtrl4"),
               quantity = Class("CNumEdit").In(Control(QuantityField).In(ladder)),
               symbol = Class("CEdit").In(Control(SymbolField).In(ladder));
    Terminal terminal;
    OrderByArrows(terminal);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    // Each of the three keys ends the entry and must give the focus back to the grid. The 5 typed
    // here is the quantity that the order further down is checked for.
    for (auto* end : { "Escape", "Tab", "Return" }) {
        terminal.Press("Insert");
        terminal.WaitFor(quantity.Focused());
        terminal.Type("5");
        terminal.Press(end);
        terminal.WaitFor(grid.Focused());
    }
    terminal.KeepPicture("entered");

    // Not to the old symbol while he believes that it is another one.
    terminal.DoubleClick(symbol);
    terminal.Type("231");
    // Left follows Return at once, while it is still open whether 231 is a symbol at all.
    terminal.Press("Return Left");
    terminal.WaitFor(TextWith("查無此商品").In(ladder));
    terminal.KeepPicture("unknown");
    terminal.WaitFor(symbol.Focused());
    EXPECT_TRUE(broker.Orders().empty());
    // The field has kept the focus and the wrong code, so End and a 7 are enough to make 2317 of
    // 231.
    terminal.Press("End");
    terminal.Type("7");
    terminal.Press("Return");
    terminal.WaitFor(grid.Focused());
    terminal.Press("Left");
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    EXPECT_EQ(broker.Orders()[0].symbol, "2317");
    EXPECT_EQ(broker.Orders()[0].original.ToDouble(), 5);

    // A code can be typed over the ladder, too.
    terminal.Type("23");
    terminal.WaitFor(symbol.Reading("23").Focused());
    terminal.Press("Escape");
    terminal.WaitFor(grid.Focused());
    // Escape drops the two digits, and the field shows the symbol that the ladder still stands on.
    EXPECT_TRUE(terminal.Shows(symbol.Reading("2317")));
    terminal.Type("1101");
    // This code exists, so the Left that follows at once does order, and it must be for 1101, not
    // for 2317 from before.
    terminal.Press("Return Down Left");
    terminal.WaitUntil("the next order", [&] { return broker.Orders().size() > 1; });
    EXPECT_EQ(broker.Orders()[1].symbol, "1101");
}

// Alt, arrows and Return are the way through the menus of a main window. Here the arrows order.
TEST(QuickTrade, AltAndF10OpenItsMenuAndNoKeyOrdersUntilThatHasClosed)
{
    const auto menu = Class("CXTPPopupBar");
    Terminal terminal;
    OrderByArrows(terminal);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.WaitFor(Class("CQTQotReportCtrl4").Focused());
    for (auto* key : { "Alt_L", "F10" }) {
        terminal.Press(key);
        terminal.WaitFor(menu);
        terminal.Press("Right Left Return");
        terminal.KeepPicture(std::string("ladder-menu-") + key);
        // The key that opened the menu closes it too. The next round waits until it has gone, or
        // its key would close this menu instead of opening one.
        terminal.Press(key);
        terminal.WaitUntilGone(menu);
    }
    EXPECT_TRUE(broker.Orders().empty());
    // The same key orders now, so the empty list above wasn't that of a ladder that hears no keys
    // at all.
    terminal.Press("Left");
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    EXPECT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].side, "B");
}

TEST(QuickTrade, OrdersByNoKeyAfterTheUserHasLeftItOrWhenItCameByItself)
{
    const auto ladder = Class("CQuickTradeDlg"), frame = Class("CMainFrame");
    const auto isActive = [](const Match& window) { return window.Where("active", &Seen::isActive); };
    Terminal terminal;
    OrderByArrows(terminal);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.WaitFor(isActive(ladder));
    // Right comes so close behind alt+Tab that the ladder may still have the keyboard, and it
    // mustn't order even then.
    terminal.PressWhileBusy("alt+Tab", "Right");
    terminal.WaitFor(isActive(frame));
    terminal.Type("23");
    terminal.WaitFor(Class("CFAPSymbolComboBoxEditCtrl").Reading("23").Focused());
    terminal.Press("Escape");
    EXPECT_TRUE(broker.Orders().empty());

    // The window manager gives it the keyboard of a frame that is minimised. The user's click makes it his.
    terminal.MinimizeWindow();
    terminal.WaitFor(isActive(ladder));
    // The ladder is the active window here, but that alone isn't enough for an arrow to order.
    terminal.Press("Right Left");
    terminal.KeepPicture("came-by-itself");
    // A click on a heading orders nothing by itself, so the one order that follows comes from the
    // key.
    terminal.Click(Text("價格").In(ladder));
    terminal.Press("Right");
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    terminal.KeepPicture("chosen");
    // One order and no more: the arrows pressed before the click were dropped, not kept for later.
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].side, "S");
}

// Whoever flattens his position there must see the stop, and the orders that would open a new one.
TEST(QuickTrade, ShowsAFutureAsOneHoldingUnderEachOfItsSymbols)
{
    constexpr int SymbolField = 102, CancelBuys = 25100, BuyAtTyped = 25106, CancelTouchSells = 25116;
    const auto ladder = Class("CQuickTradeDlg"), bar = Class("CTradeBar");
    const std::string lowest = "19653"; // the day's lower limit
    Terminal terminal;
    terminal.StoreSettings("QTBarSetting.xml",
        "<Result><QTModeData Index='0'><Normal DblClk='0' ShowCom='1' SideBar='1'/><MIT Enable='1'/>"
        "<DLG XPT='400' YPT='0' CX='800' CY='480'/></QTModeData></Result>");
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    // The double click marks the old code, so that typing replaces it. The wait for the name
    // matters: a figure read too early could still be that of the symbol before.
    auto turnTo = [&](const char* code, const char* name) {
        terminal.DoubleClick(Class("CEdit").In(Control(SymbolField).In(ladder)));
        terminal.Type(code);
        terminal.Press("Return");
        terminal.WaitFor(Text(name).In(Control(SymbolField).In(ladder)));
    };
    turnTo("FITX01", "臺指01");
    // A touch order to sell and, below, an open buy, both at 19653, are what the ladder has to
    // show under either symbol.
    terminal.ClickAt(FindTouchPrice(terminal, TouchColumn::Sell, lowest));
    terminal.WaitFor(OnLadder(TextWith("跌至")));
    terminal.Click(OnLadder(Text(lowest)));
    terminal.Click(Control(BuyAtTyped));
    // Both orders were placed under FITX01. FITXN01 is the same contract, so it must show the same
    // two held, one open order and the stop.
    for (auto [code, name] : { std::pair("FITX01", "臺指01"), std::pair("FITXN01", "臺指01全") }) {
        turnTo(code, name);
        WaitForFigure(terminal, "未平倉", "2"); // since the day before
        WaitForFigure(terminal, "未成交", "1");
        terminal.WaitFor(OnLadder(TextWith("跌至")));
        terminal.KeepPicture(std::string("held-") + code);
    }
    // The ladder stands on FITXN01 by now, so the cancels have to reach orders that were placed
    // under the other symbol.
    terminal.Click(Control(CancelBuys));
    terminal.Click(Control(CancelTouchSells));
    terminal.WaitUntilGone(OnLadder(TextWith("跌至")));
    WaitForFigure(terminal, "未成交", "0");
    EXPECT_EQ(broker.Orders()[0].state, broker::State::Cancelled);

    terminal.Click(Text("期貨複式").In(bar)); // a roll sells the near month
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(bar)));
    terminal.Type("FITX01-02");
    terminal.Press("Return");
    terminal.Click(Text("買進").In(bar));
    SendAndConfirm(terminal);
    // Two were held and the roll sold one of them: 2 - 1 = 1.
    WaitForFigure(terminal, "未平倉", "1");
    terminal.KeepPicture("held-rolled");
    turnTo("FITXN02", "臺指02全");
    // The other half of the roll bought one of the next month, which has to show under FITXN02
    // although FITX01-02 was ordered.
    WaitForFigure(terminal, "未平倉", "1");
}

TEST(QuickTrade, HoldsNothingOfAContractThatHasLeftTheList)
{
    Terminal terminal;
    // The clock starts at 13:25, when the contract is still listed, and moves on to 14:51 of the
    // same day, when it no longer is.
    terminal.StartTradingAt("20260121132500");
    OpenLadder(terminal, "FITX01");
    WaitForFigure(terminal, "未平倉", "2");
    terminal.MoveMarketOn("20260121145100");
    // Without the contract in the list there is nothing to reckon a profit from, so dashes must
    // replace the last amount.
    WaitForFigure(terminal, "浮動損益", "--");
}
