/*
 * Tests how ladder windows keep their place, account, quantity and keys, and for which account an
 * order goes out. The tests write settings first, then start the program with a broker and open
 * ladders from the menu. Where two ladders are open they are told apart by their place on the
 * screen, so the stored positions and the matches for left and right belong together. What the
 * broker received is the proof that a key or a click did or did not order.
 */
#include "demo/broker/TestBroker.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/LadderEntry.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

constexpr int AccountField = 101, QuantityField = 103;
constexpr int Middle = Terminal::MonitorSize.cx / 2;

const auto Ladder = Class("CQuickTradeDlg");
// Only the left edge counts, so a ladder is always one of the two and never both. The stored
// positions 0 and 660 need Middle to lie above 0 and not beyond 660.
const auto Left = Ladder.Where("at the left", [](auto& seen) { return seen.rect.left < Middle; });
const auto Right = Ladder.Where("at the right", [](auto& seen) { return seen.rect.left >= Middle; });

// Where an arrow key orders at once at the left, and never at the right. That one was closed last.
void PlaceLadders(const Terminal& terminal)
{
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting QuoteToOrderTarget="2"/>)");
    // Index 0 stands at x 0 and has its keys enabled, Index 1 stands at x 660 and has no Key
    // element. The tests count on the right one to open first and the left one second.
    terminal.StoreSettings("QTBarSetting.xml",
        "<Result><QTModeData Index='0'><Normal DblClk='0' ShowCom='1' SideBar='0'/><Key Enable='1'/>"
        "<LastStock LastDeal='0' LastProdID='2330.TW'/>"
        "<DLG XPT='0' YPT='330' CX='600' CY='420'/></QTModeData>"
        "<QTModeData Index='1'><Normal DblClk='0' SideBar='0'/><LastStock LastDeal='0' LastProdID='2330.TW'/>"
        "<DLG XPT='660' YPT='330' CX='600' CY='420'/></QTModeData></Result>");
}

// Unlike OpenLadder it types no symbol, as the stored settings name one. It also returns without
// waiting, so the next step has to look for the ladder it expects.
void OpenNext(Terminal& terminal)
{
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
}

void Prepare(Terminal& terminal, const Match& ladder, const char* account, const char* quantity)
{
    terminal.Click(Control(AccountField).In(ladder));
    terminal.Click(Command(account).In(Class("CXTPPopupBar")));
    // The double click selects the old number, so that the typed one replaces it and isn't added
    // to it.
    terminal.DoubleClick(Class("CNumEdit").In(Control(QuantityField).In(ladder)));
    terminal.Type(quantity);
}

// Both values are waited for, so a ladder that is still filling its fields passes as soon as they
// are right.
void ExpectLadder(Terminal& terminal, const Match& ladder, const char* account, const char* quantity)
{
    terminal.WaitFor(TextWith(account).In(Control(AccountField).In(ladder)));
    terminal.WaitFor(Class("CNumEdit").In(Control(QuantityField).In(ladder)).Reading(quantity));
}

}

// The parts build on each other. The broker's count stays at 1 from the first key order until the
// ladders have been closed and opened again, so an order too many shows at the next check.
TEST(Ladders, ComeBackAsTheyWereLeftTheLastOneFirst)
{
    Terminal terminal;
    PlaceLadders(terminal);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    // A second login joins the first, so that the two ladders can stand on different accounts. The
    // tab in the typed text goes on to the next field.
    terminal.Choose({ Command("選單"), Command("交易設定"), Command("帳號登入") });
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("58\tdemo0002");
    terminal.Press("Return");
    terminal.WaitUntilGone(Class("RIRReLoginDlg"));

    OpenNext(terminal);
    Prepare(terminal, Right, "9800-0000058", "4");
    OpenNext(terminal);
    Prepare(terminal, Left, "9800-0000017", "3");
    terminal.KeepPicture("ladders-both");

    // Its keys are its own.
    terminal.Click(Text("價格").In(Right));
    terminal.Press("Right");
    terminal.Click(Text("價格").In(Left));
    EXPECT_TRUE(broker.Orders().empty());
    terminal.Press("Right");
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    // Exactly one is asked for because an order from the right ladder might come too late for the
    // look above; it would make two here.
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].account, "9800-0000017");

    // And they are his who set them: for another client it asks.
    Prepare(terminal, Left, "9800-0000058", "3");
    terminal.Click(Text("價格").In(Left));
    terminal.Press("Right");
    terminal.WaitFor(Window("交易確認"));
    terminal.KeepPicture("ladders-another-client");
    terminal.Press("Escape");
    terminal.WaitUntilGone(Window("交易確認"));
    Prepare(terminal, Left, "9800-0000017", "3");
    EXPECT_EQ(broker.Orders().size(), 1u);

    // Where keys order, the first click only wakes it.
    terminal.Click(Text("價格").In(Right));
    auto lowest = terminal.WaitFor(Text("872").In(Left)).rect.CenterPoint(); // the day's lower limit
    // The heading gives x and the row of 872 gives y, so the click falls on the cell where the two
    // cross.
    terminal.ClickAt({ terminal.WaitFor(Text("委買").In(Left)).rect.CenterPoint().x, lowest.y });
    terminal.WaitFor(TextWith("並未執行").In(Left));
    terminal.KeepPicture("ladders-woken");
    EXPECT_EQ(broker.Orders().size(), 1u);

    // A clicked price goes to the last one.
    terminal.Click(Text("價格").In(Right));
    DoubleClickAsk(terminal, "2317.TW");
    terminal.WaitFor(TextWith("2317").In(Right));
    terminal.KeepPicture("ladders-clicked");
    // Looked at only after the right ladder has changed. Any earlier the symbol would be missing
    // at the left in any case.
    EXPECT_FALSE(terminal.Shows(TextWith("2317").In(Left)));

    // The right ladder is closed last, and therefore is the one that the next OpenNext brings back
    // first.
    for (auto& ladder : { Left, Right }) {
        terminal.Click(Text("價格").In(ladder));
        terminal.Press("alt+F4");
        terminal.WaitUntilGone(ladder);
    }
    OpenNext(terminal);
    ExpectLadder(terminal, Right, "9800-0000058", "4");
    EXPECT_FALSE(terminal.Shows(Left)) << "one click there orders";
    OpenNext(terminal);
    ExpectLadder(terminal, Left, "9800-0000017", "3");
    terminal.KeepPicture("ladders-back");

    // Its main window shows somebody else: for whom it has again by itself it asks once.
    for (bool isAsked : { true, false }) {
        // Counted anew in each round, so that the wait ends only with this round's order. In the
        // second round nobody answers a question, and the order has to come without one.
        auto before = broker.Orders().size();
        terminal.Click(Text("價格").In(Left));
        terminal.Press("Right");
        if (isAsked)
            terminal.Click(Control(IDOK).In(Window("交易確認")));
        terminal.WaitUntil("the order", [&] { return broker.Orders().size() > before; });
    }

    // Another frame has its own, and gets none of a client whom nobody has chosen there.
    terminal.Click(Text("價格").In(Right));
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(Right);
    terminal.Choose({ Command(MenuButton), Command("檢視"), Command(NewQuoteFrame) });
    // The double click below is meant for the new frame and must not be sent while there is only
    // the first.
    terminal.WaitUntil("two frames", [&] { return Class("CMainFrame").FindAll(terminal.Look()).size() == 2; });
    terminal.KeepPicture("ladders-frame");
    DoubleClickAsk(terminal, "2317.TW");
    terminal.WaitFor(Text("請選擇交易帳號").In(Control(AccountField).In(Ladder)));
    terminal.KeepPicture("ladders-another");
}

// The first user leaves two ladders behind and disconnects. The next one gets a ladder with his
// own account, the quantity 1 and a key that doesn't order, and after him the first user finds his
// 3 again.
TEST(Ladders, LeaveTheNextUserNothing)
{
    Terminal terminal;
    PlaceLadders(terminal);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    OpenNext(terminal);
    terminal.WaitFor(Right);
    OpenNext(terminal);
    Prepare(terminal, Left, "9800-0000017", "3");
    terminal.SendTrayCommand(manager_command::FirstDisconnect);
    terminal.Click(Control(IDYES));
    // Ladder matches both windows, so the wait lasts until the disconnect has taken away the left
    // and the right one.
    terminal.WaitUntilGone(Ladder);

    terminal.SignInToTrading("K200000002");
    OpenNext(terminal);
    ExpectLadder(terminal, Ladder, "9800-0000058", "1");
    terminal.KeepPicture("ladders-next-user");
    terminal.Click(Text("價格").In(Ladder));
    terminal.Press("Right");
    CloseLadder(terminal);
    EXPECT_TRUE(broker.Orders().empty());
    terminal.SendTrayCommand(manager_command::FirstDisconnect);
    terminal.Click(Control(IDYES));
    // No ladder is open this time, so the end of the login is seen by the report pane.
    terminal.WaitUntilGone(Class("CTradeReportPane"));

    terminal.SignInToTrading("K200000001");
    OpenNext(terminal);
    terminal.KeepPicture("ladders-first-user");
    // The match for the left checks the place together with the quantity.
    terminal.WaitFor(Class("CNumEdit").In(Control(QuantityField).In(Left)).Reading("3"));
    CloseLadder(terminal);
    EXPECT_EQ(terminal.Quit(), 0);
}

// With its keys armed, any other symbol would be bought in its place, such as a stock that was looked at before.
TEST(Ladders, OpenWithoutASymbolOnceTheirContractHasEnded)
{
    constexpr int SymbolField = 102, SettingsLink = 104;
    const auto code = Class("CEdit").In(Control(SymbolField).In(Ladder)), grid = Class("CQTQotReportCtrl4");
    Terminal terminal;
    // The clock starts at 10:00 on the contract's LastDay, 20260121, when it can still be chosen.
    // The later move to 20260122 puts it past its end while the ladder is closed.
    terminal.StoreSettings("QTBarSetting.xml",
        "<Result><QTModeData Index='0'><Normal DblClk='0' ShowCom='1'/><Key Enable='1'/>"
        "<LastStock LastDeal='1' LastProdID='FITX01.TF' LastDay='20260121'/></QTModeData></Result>");
    auto& broker = terminal.StartTradingAt("20260121100000");
    OpenNext(terminal);
    // The stock comes first and the contract last. So there is an earlier symbol to which the
    // ladder could wrongly go back once the contract has ended.
    for (auto* symbol : { "2330", "FITX01" }) {
        terminal.DoubleClick(code);
        terminal.Type(symbol);
        terminal.Press("Return");
        terminal.WaitFor(grid.Focused());
    }
    terminal.KeepPicture("ladder-last-day");
    CloseLadder(terminal);
    terminal.MoveMarketOn("20260122091000");
    OpenNext(terminal);
    terminal.WaitFor(code.Focused());
    // In the grid an arrow key orders. Here the keys must neither order nor take the focus out of
    // the empty symbol field, not even after Escape.
    terminal.Press("shift+Left Escape shift+Left Left");
    terminal.KeepPicture("ladder-empty");
    terminal.WaitFor(code.Focused());
    terminal.Type("2330");
    terminal.Press("Return");
    terminal.WaitFor(grid.Focused());
    EXPECT_TRUE(broker.Orders().empty());

    terminal.Press("Tab Tab");
    terminal.WaitFor(Control(SettingsLink).In(Ladder).Focused());
    // Two steps back undo the two steps forward. The order that follows shows that the keys were
    // armed all along, so the empty list above didn't come from keys that were off.
    terminal.Press("shift+Tab shift+Tab");
    terminal.WaitFor(grid.Focused());
    terminal.KeepPicture("ladder-by-tab");
    terminal.Press("Left");
    terminal.WaitUntil("the order", [&] { return !broker.Orders().empty(); });
    EXPECT_EQ(broker.Orders()[0].symbol, "2330");
}
