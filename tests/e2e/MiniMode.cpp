/*
 * Drives the program with two keys: ctrl+F1 swaps the normal panes for the mini window and back,
 * ctrl+F2 hides what is in sight and brings it back. A test brings the program into some state,
 * such as an open menu, a focused button or an unanswered question, then leaves and returns with
 * the same key and checks what is there again. Steps wait for a window to come or go before the
 * next key, because a key sent too early would meet the previous state.
 */
#include "demo/broker/TestBroker.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

const auto Mini = Class("MiniWindow");
const auto Chart = Class("CMiniWVChartDlg");
// A quote text within this class stands for the normal view; the class being gone means that the
// view is hidden or replaced.
const auto Pane = Class("CQuotePaneWnd");

}

TEST(MiniMode, TakesThePlaceOfTheProgramAndGivesItBack)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Pane));
    terminal.Press("ctrl+F1");
    terminal.WaitUntilGone(Pane);
    CPoint row;
    // The position is read afresh on each try, so row ends as the centre from the try that passed
    // the corner test. The clicks below rely on it.
    terminal.WaitUntil("the mini window in its corner", [&] {
        row = terminal.WaitFor(Text("晶圓代工").In(Mini)).rect.CenterPoint();
        return row.x > 900 && row.y > 500;
    });
    // Its menu closes with Escape and with a click beside it.
    const auto menu = Class("CXTPPopupBar");
    terminal.ClickAt(row, Terminal::RightButton);
    terminal.WaitFor(menu);
    terminal.Press("Escape");
    terminal.WaitUntilGone(menu);
    terminal.ClickAt(row, Terminal::RightButton);
    terminal.WaitFor(menu);
    terminal.ClickAt({ 100, 100 });
    terminal.WaitUntilGone(menu);

    // The menu has to be gone by now, or this click would be spent on closing it instead of
    // opening the chart.
    terminal.ClickAt(row);
    terminal.WaitFor(Class("CMiniWVTickChartWnd").In(Chart));
    terminal.KeepPicture("mini");

    // Hidden, only its own key brings back what was there before.
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitUntilGone(Mini);
    // Looked at once, without waiting: the chart must vanish no later than the mini window.
    EXPECT_FALSE(terminal.Shows(Chart));
    // Must do nothing while hidden. If it switched modes here, the next key would not bring back
    // the mini row, or Pane would be in sight.
    terminal.PressAnywhere("ctrl+F1");
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitFor(Text("晶圓代工").In(Mini));
    EXPECT_FALSE(terminal.Shows(Pane));

    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitFor(Text("2330.TW").In(Pane));
    terminal.WaitUntilGone(Mini);
    EXPECT_EQ(terminal.Quit(), 0);
}

// Two orders are prepared: 1101 in the order bar, then 2317 in the small window, which has the
// focus last. The final Return sends whichever has the keyboard, so the symbol at the broker tells
// whether the focus came back to the right window.
TEST(MiniMode, GivesBackTheWindowInWhichTheUserWas)
{
    constexpr int SymbolField = 102;
    const auto order = Class("CMiniTradeDlg"), menu = Class("CXTPPopupBar");
    const auto ready = Control(SendButton).In(order).Focused();
    Terminal terminal;
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting StockOptions="1794"/>)"); // no confirmations
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    // Return closes each field and moves on; after the fourth text the focus is on the send
    // button, which ready waits for.
    auto enter = [&](std::initializer_list<const char*> texts) {
        for (auto* text : texts) {
            terminal.Type(text);
            terminal.Press("Return");
        }
    };
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(Class("CTradeBar"))));
    enter({ "1101", "b", "33.5", "3" });
    terminal.Choose({ Command("交易帳務"), Command("迷你下單") });
    terminal.WaitFor(Class("CEdit").In(Control(SymbolField).In(order)).Focused());
    enter({ "2317", "b", "177", "1" });
    terminal.WaitFor(ready);
    terminal.Press("Alt_L");
    terminal.WaitFor(menu);
    // The menu is open just for the first key. It must not return with the window, where it would
    // swallow the Return that sends the order.
    for (auto* key : { "ctrl+F2", "ctrl+F1" }) {
        terminal.PressAnywhere(key);
        terminal.WaitUntilGone(order);
        terminal.PressAnywhere(key);
        terminal.WaitFor(ready);
        EXPECT_FALSE(terminal.Shows(menu));
    }
    terminal.KeepPicture("same-window");
    terminal.Press("Return");
    // The order arrives some time after the key, so the list must be non-empty before its first
    // element is read.
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    EXPECT_EQ(broker.Orders()[0].symbol, "2317");
}

TEST(MiniMode, BringsBackWhatLiesOverAWindowOverIt)
{
    const auto refusal = Window("委託結果");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    // Set before the order is sent, so that the broker's answer to it raises the refusal window.
    broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
    DoubleClickAsk(terminal, "2317.TW");
    SendAndConfirm(terminal);
    terminal.WaitFor(refusal);
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitUntilGone(refusal);
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitFor(refusal);
    terminal.KeepPicture("refusal-after-hiding");
    // The click shows that the window came back usable and not merely visible.
    terminal.Click(Control(IDOK).In(refusal));
    terminal.WaitUntilGone(refusal);
}

TEST(MiniMode, EndsInSightThoughTheProgramWasMinimisedWithAQuestion)
{
    const auto question = Window("交易確認");
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    DoubleClickAsk(terminal, "2317.TW");
    terminal.Click(Control(SendButton).In(Class("CTradeBar")));
    terminal.WaitFor(question);
    terminal.MinimizeWindow();
    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitFor(Mini);
    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitFor(Text("2330.TW").In(Pane));
    // Both must be in sight, the pane and the question over it, although the frame was minimised
    // when mini mode began.
    terminal.WaitFor(question);
    terminal.KeepPicture("question-after-mini");
    terminal.Press("Escape");
    terminal.WaitUntilGone(question);
}

TEST(MiniMode, HidesNothingThatTheUserCannotBringBack)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Pane));
    terminal.Press("ctrl+F2");
    terminal.WaitUntilGone(Pane);
    // A second start is another way out of hiding: it ends with 0 itself, and the first program
    // shows its panes again.
    EXPECT_EQ(terminal.RunSecond({ "unknown" }), 0);
    terminal.WaitFor(Text("2330.TW").In(Pane));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.SetEnvironment("WAYLAND_DISPLAY", "wayland-0"); // where its key wouldn't arrive
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command(MenuButton), Command("檢視") });
    // The command stays in the menu but is disabled, so hiding can't be chosen.
    EXPECT_FALSE(terminal.WaitFor(Command("完全隱藏模式")).isEnabled);
}
