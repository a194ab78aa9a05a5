/*
 * Follows the keyboard through alerts, late answers, searches and lists of orders. The tests type
 * something and then look at which control received it, because a window can be visible without
 * being active, and active without the right field having the focus. Codes are often typed in two
 * halves with the interruption between them, so that a lost or misdirected key shows in the text.
 * Waits stand before the keys that depend on them, since a key pressed too early goes to whatever
 * has the focus at that moment.
 */
#include "demo/broker/TestBroker.h"
#include "pages/pane/PaneCommands.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

// Typing over the quotes opens SymbolBox, so digits that appear in it show that the page had the
// keyboard.
const auto Menu = Class("CXTPPopupBar"), Bar = Class("CEazyToolBar"), Quotes = Class("CQuoteGrid"),
           SymbolBox = Class("CFAPSymbolComboBoxEditCtrl"), AlertHistory = Window("警示提示");

// One that the market meets at once.
void SetAlert(Terminal& terminal)
{
    constexpr int ValueEdit = 1122, AddButton = 1101;
    const auto Dialog = Window("警示");
    terminal.RightClick(Text("2330.TW").In(Quotes));
    terminal.Choose({ Command(CmdSymbolAlert).In(Menu) });
    terminal.Click(Control(ValueEdit).In(Dialog));
    terminal.Type("1");
    terminal.Click(Control(AddButton).In(Dialog));
    terminal.Click(Control(IDOK).In(Dialog));
}

}

TEST(Keyboard, StaysWithTheUserWhenAnAlertComes)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Quotes));
    // The user opens and closes the list himself first. The window has then had the keyboard once,
    // and must still not take it when the alert brings it back.
    terminal.SendTrayCommand(manager_command::AlertHistory);
    terminal.WaitFor(AlertHistory);
    terminal.Press("Escape");
    terminal.WaitUntilGone(AlertHistory);

    SetAlert(terminal);
    terminal.WaitFor(AlertHistory);
    terminal.KeepPicture("alert");
    // The list is on the screen, as the wait above has shown, but it must not be the active
    // window.
    EXPECT_FALSE(terminal.Shows(AlertHistory.Where("active", &Seen::isActive)));
    terminal.Type("23");
    terminal.WaitFor(SymbolBox.Reading("23").Focused());
}

TEST(Keyboard, IsWhereTheDisplayHasIt)
{
    const auto active = AlertHistory.Where("active", &Seen::isActive);
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.SendTrayCommand(manager_command::AlertHistory);
    terminal.WaitFor(active);
    terminal.Click(Text("2330.TW").In(Quotes));
    terminal.WaitUntilGone(active);

    // While the window manager is held, nobody grants the request for the keyboard. The list must
    // not pass for active until the manager is released.
    terminal.HoldWindowManager(true);
    terminal.SendTrayCommand(manager_command::AlertHistory);
    terminal.Look(); // the command has been carried out
    terminal.WaitUntilGone(active);
    terminal.HoldWindowManager(false);
    terminal.WaitFor(active);
    terminal.Press("Escape");
    terminal.WaitUntilGone(AlertHistory);
    terminal.Type("23");
    terminal.WaitFor(SymbolBox.Reading("23").Focused());
}

TEST(Keyboard, StaysInTheOrderFormWhenAnswersComeLate)
{
    constexpr int QueryButton = 6677, SymbolField = 102, QuantityField = 105, SideField = 125;
    const auto bar = Class("CTradeBar"), code = Class("CEdit").In(Control(SymbolField).In(bar));
    const auto failure = Class("CDialog");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    // Types 23 before the box comes and 17 after it. Only if both halves reach the field does it
    // read 2317, so the box has taken no key. The faults are cleared in between, which lets later
    // requests succeed.
    auto typeWhile = [&](const Match& box) {
        terminal.Click(code);
        terminal.Press("ctrl+a");
        terminal.Type("23");
        terminal.WaitFor(box);
        broker.ClearFaults();
        EXPECT_FALSE(terminal.Shows(box.Where("active", &Seen::isActive)));
        terminal.Type("17");
        terminal.WaitFor(code.Reading("2317").Focused());
    };
    // The delay leaves time to type the first half of the code before the error brings up its box.
    // Both faults are for the same page and last until typeWhile clears them.
    auto failLate = [&](const char* page) {
        broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "3000", .page = page, .hits = -1 });
        broker.SetFault({ .kind = broker::FaultKind::Error, .value = "99", .page = page, .hits = -1 });
    };

    failLate("eQueryAll");
    terminal.Click(Control(QueryButton));
    typeWhile(failure);
    terminal.KeepPicture("late-query");
    terminal.Click(Control(IDOK).In(failure));
    terminal.WaitUntilGone(failure);

    failLate("eOrder");
    terminal.Click(Text("買進").In(Control(SideField).In(bar)));
    SendAndConfirm(terminal);
    // This window is left open on purpose, for the next order to be entered while it stands there.
    typeWhile(Window("委託結果"));
    terminal.KeepPicture("late-order");

    // Nor does it take them from the next order, while it stands there unread.
    FillInBuy(terminal, "2317", "180");
    terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(bar)));
    terminal.Type("1");
    terminal.Press("KP_Insert"); // a zero without NumLock, which adds nothing to a list
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("委託成功").In(bar));
    // The old failure is still on the screen, since its button is clicked next, but the new order
    // must have gone through without it getting the keyboard.
    EXPECT_FALSE(terminal.Shows(Window("委託結果").Where("active", &Seen::isActive)));
    terminal.Click(Control(IDOK).In(Window("委託結果")));
    terminal.WaitUntilGone(Window("委託結果"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Keyboard, ComesBackToThePageAfterAnUnknownCode)
{
    const auto search = Window("商品查詢");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Quotes));
    terminal.Type("qqqq");
    terminal.Press("Return");
    terminal.WaitFor(search);
    terminal.Press("Escape");
    terminal.WaitUntilGone(search);
    // Escape goes back one step at a time: the first closes the search and returns to the code,
    // the second closes the code's box. Only then do new digits start from an empty one.
    terminal.WaitFor(SymbolBox.Focused());
    terminal.Press("Escape");
    terminal.WaitUntilGone(SymbolBox.Focused());
    terminal.Type("23");
    terminal.WaitFor(SymbolBox.Reading("23").Focused());
}

TEST(Keyboard, WritesIntoTheFilterOfTheAlerts)
{
    constexpr int FilterEdit = 8470;
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選股").In(Bar), Command("即時監控").In(Menu) });
    terminal.Click(Control(FilterEdit));
    terminal.Type("2330");
    // On this page digits belong to the filter once it has been clicked, and must not start a
    // search for a symbol.
    terminal.WaitFor(Control(FilterEdit).Reading("2330"));
    terminal.KeepPicture("filter");
}

TEST(Keyboard, EscapeClosesANewsTextAndNotThePageBehindIt)
{
    constexpr int CloseButton = 9596;
    const auto headline = Text("早盤焦點：電子權值股表現活絡");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("資訊").In(Bar), Command("即時新聞").In(Menu) });
    terminal.Click(headline);
    terminal.WaitFor(Control(CloseButton));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Control(CloseButton));
    // The headline is still there, so the one Escape closed the text and went no further.
    EXPECT_TRUE(terminal.Shows(headline));
}

TEST(Keyboard, FindsTicksChangesAndCancelsWhatWasOrdered)
{
    constexpr int OrderGrid = 6947, SymbolField = 102;
    // Both matches include the focus, so waiting for one of them means waiting until the keyboard
    // is there.
    const auto orders = Control(OrderGrid).In(Class("CTradeReportPane")).Focused(),
               code = Class("CEdit").In(Control(SymbolField).In(Class("CTradeBar"))).Focused(),
               question = Window("交易確認");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    // Two prices make the rows distinguishable. Waiting for each row before the next order keeps
    // 180 at the front of the broker's list and 181 at the back.
    for (auto* price : { "180", "181" }) {
        FillInBuy(terminal, "2317", price);
        SendAndConfirm(terminal);
        terminal.WaitFor(Text(price).In(Class("CTradeReportPane")));
    }
    // Accepts whatever has the focus, without regard to its kind.
    const Match stop("the keyboard's place", [](auto&, auto& seen) { return seen.hasFocus; });
    constexpr int MostStops = 12;
    // Gives up after 12 presses. If the list of orders hasn't been reached by then, the wait after
    // the loop fails instead of the loop running on.
    for (int passed = 0; passed < MostStops && !terminal.Shows(orders); ++passed) {
        auto left = terminal.WaitFor(stop).rect;
        terminal.Press("Tab");
        // The next Tab waits until the focus has moved, which is seen by its rectangle. Otherwise
        // presses could pile up and run past the list.
        terminal.WaitUntil("the next stop", [&] { return terminal.WaitFor(stop).rect != left; });
    }
    terminal.WaitFor(orders);
    // The keys lead to the order at 180, as the check on the broker's first order shows. Return
    // offers to change its price, Escape leaves it as it is, and Delete asks about cancelling the
    // same row.
    terminal.Press("Down Down Return");
    terminal.WaitFor(TextWith("改價"));
    terminal.Press("Escape");
    terminal.KeepPicture("orders-by-keyboard");
    terminal.Press("Delete");
    terminal.WaitFor(question);
    terminal.Press("Return");
    terminal.WaitUntil("the cancellation", [&] { return broker.Orders().front().state == broker::State::Cancelled; });
    // The order at 181 must stay open, so the cancellation has hit one row only.
    EXPECT_TRUE(broker.Orders().back().IsOpen());

    terminal.Press("Up Menu");
    terminal.WaitFor(Command("刪單").In(Class("CXTPPopupBar")));
    // Escape closes the menu, and shift+Tab then leads from the list back to the code in the order
    // form.
    terminal.Press("Escape shift+Tab");
    terminal.WaitFor(code);

    const auto keyboard = Class("CTradeTypeBarDlg");
    terminal.Choose({ Command("交易帳務"), Command("鍵盤下單") });
    terminal.Click(Text("庫存部位").In(keyboard));
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(keyboard)));
    // Tab must go round inside this window. ASSERT ends the test at the first stop outside, before
    // more keys go to the wrong place.
    for (int stop = 0; stop < MostStops; ++stop) {
        terminal.Press("Tab");
        ASSERT_TRUE(terminal.Shows(keyboard.Where("active", &Seen::isActive))) << "Delete would cancel behind it";
    }
    // Closes this window only; the program goes on and is ended by Quit.
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(keyboard);
    EXPECT_EQ(terminal.Quit(), 0);
}
