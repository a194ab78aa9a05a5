/*
 * Plays a user at a ladder, with clicks, keys and buttons on a QuickTradeDesk, and checks which
 * orders reach a simulated broker. PricesAtBroker lists them in the order of their arrival, sales
 * as negative prices, and the list grows through a test, so later checks repeat the earlier
 * prices. Where it matters how long something has been on the screen, a TestClock is set up first
 * and MoveClock lets the time pass. The last two tests need no window: they work on the list of
 * prices and on the prices of the keys.
 */
#include "libs/program/Common.h"
#include "libs/quotes/PriceAge.h"
#include "platform/backend/inject.h"
#include "platform/testing/clock.h"
#include "platform/win/adapt.h"
#include "platform/win/scheme.h"
#include "trade/ladder/tests/QuickTradeDesk.h"

#include <gtest/gtest.h>

// The stock trades at 966.

using Prices = std::vector<double>;

namespace {

// Runs the market in steps until its last price is another one, and has the ladder show it. The
// new price isn't known beforehand, so tests compare cells or ask PriceNow.
void MovePrice(QuickTradeDesk& desk)
{
    for (double old = desk.PriceNow(); desk.PriceNow() == old;)
        desk.Advance(1000);
    desk.ladder.RefreshLadder();
}

}

// By default one click orders, and a double click mustn't order twice. With ordersByDoubleClick a
// single click does nothing, which is why the count stays at 2 until the double click at 960.
TEST(PriceLadder, OrdersOnceForAGesture)
{
    QuickTradeDesk desk;
    desk.Click("962", BidVolume);
    EXPECT_EQ(desk.PricesAtBroker(), Prices { 962 });
    // One order is open at this price and none is filled.
    EXPECT_TRUE(desk.Shows("1(0)"));
    desk.user.DoubleClick(desk.Grid(), desk.FindCell("970", OwnSells));
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 962, -970 }));

    desk.settings.ordersByDoubleClick = 1;
    desk.Apply();
    desk.Click("960", OwnBuys);
    EXPECT_EQ(desk.CountAtBroker(), 2u);
    desk.user.DoubleClick(desk.Grid(), desk.FindCell("960", OwnBuys));
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 962, -970, 960 }));

    // The limits stand at the ends, the sums of the market and the time below them.
    for (auto* place : { "1060", "872", "09:59:58" })
        desk.user.DoubleClick(desk.Grid(), desk.FindCell(place, PriceCell));
    // Double clicks on the price column, and on the time below it, order nothing.
    EXPECT_EQ(desk.CountAtBroker(), 3u);
    KeepPicture(desk, "ladder");
    desk.user.DoubleClick(*desk.Grid().GetDlgItem(BuyNow), { 10, 8 });
    // The second half of a double click comes once more, apart from its first, and must add
    // nothing: the list ends with a single 1060, the upper limit.
    for (UINT half : { WM_LBUTTONDBLCLK, WM_LBUTTONUP }) // the broker may have answered before it
        desk.Grid().GetDlgItem(BuyNow)->SendMessage(half, 0, MAKELPARAM(10, 8));
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 962, -970, 960, 1060 }));
}

// Without the ladder's keys the click that activates the window orders as well. With them it only
// wakes the ladder, and the second half of the double click orders. Either way a round adds one
// order, so the count is 1 and then 2.
TEST(PriceLadder, OrdersByTheClickAfterTheOneThatWokeIt)
{
    QuickTradeDesk desk;
    CWnd other;
    other.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(700, 0, 800, 50), nullptr, 0);
    for (int isKeyboardOn : { 0, 1 }) {
        desk.settings.isKeyboardOn = isKeyboardOn;
        desk.Apply();
        other.SetActiveWindow();
        desk.user.DoubleClick(desk.Grid(), desk.FindCell("962", BidVolume));
        EXPECT_EQ(desk.CountAtBroker(), isKeyboardOn + 1u);
    }
    other.SetActiveWindow();
    desk.Click("962", BidVolume);
    EXPECT_EQ(desk.CountAtBroker(), 2u) << "it only wakes a ladder that takes keys";
    other.SetActiveWindow();
    // Taking over a price orders nothing, so the waking click does that at once. If it were lost,
    // the price box would still hold an earlier price.
    desk.Click("960", PriceCell);
    EXPECT_EQ(desk.Grid().GetTypedPrice(), "960") << "its buttons would order at the last one";
    other.DestroyWindow();
}

// A delete column counts at 962, where the order stands, but not at 960, where there is nothing to
// cancel. Deleting takes one click in either mode, while a click on a volume doesn't count when
// orders need a double click. A right click counts only with its setting on, at a price with an
// order, and while orders go by single clicks.
TEST(PriceLadder, TellsOfAPressThatOnlyWokeItWhereItWouldHaveOrderedOrCancelled)
{
    enum Button { Left, Right };
    struct {
        Button button;
        int byDoubleClick, byRightClick;
        const char* price; // an order stands at 962
        int column;
        bool isTold;
    } presses[] = {
        { Left, 0, 0, "960", BidVolume, true },
        { Left, 0, 0, "960", MitBuys, true },
        { Left, 0, 0, "960", PriceCell, false },
        { Left, 0, 0, "960", DeleteBuys, false },
        { Left, 0, 0, "962", DeleteBuys, true },
        { Left, 1, 0, "960", BidVolume, false },
        { Left, 1, 0, "962", DeleteBuys, true },
        { Right, 0, 0, "962", BidVolume, false },
        { Right, 0, 1, "962", BidVolume, true },
        { Right, 0, 1, "960", BidVolume, false },
        { Right, 1, 1, "962", BidVolume, false },
    };
    QuickTradeDesk desk;
    // Placed before the ladder takes keys and through the desk itself, so that this order doesn't
    // depend on the clicks under test.
    desk.PlaceQuickOrder(GX_BS_BUY, AtPrice, 962);
    desk.settings.isKeyboardOn = desk.settings.isMitOn = 1;
    CWnd other;
    other.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(700, 0, 800, 50), nullptr, 0);
    for (auto& [button, byDoubleClick, byRightClick, price, column, isTold] : presses) {
        desk.settings.ordersByDoubleClick = byDoubleClick;
        desk.settings.cancelsByRightClick = byRightClick;
        desk.Apply();
        // The press before has woken the ladder, so another window has to be activated again for
        // each case.
        other.SetActiveWindow();
        desk.lostPresses = 0;
        auto place = desk.FindCell(price, column);
        button == Left ? desk.user.Click(desk.Grid(), place) : desk.user.RightClick(desk.Grid(), place);
        // A number is compared with a flag: a press that is told of must be reported exactly once,
        // the others not at all.
        EXPECT_EQ(desk.lostPresses, isTold)
            << price << " in column " << column << ", button " << button << ", by double click: " << byDoubleClick;
    }
    // None of the presses has ordered or cancelled: 962 is still the one order, and some of it is
    // open.
    EXPECT_EQ(desk.PricesAtBroker(), Prices { 962 });
    EXPECT_GT(desk.trading.broker.Orders()[0].current.ToDouble(), 0);
    other.DestroyWindow();
}

// A press holds the rows still for a while, but not for ever. When they do move before the button
// is released, the order still goes out at 962, the price under the pointer when it went down, and
// not at the one that stands there now.
TEST(PriceLadder, OrdersThePriceThatWasPressed)
{
    QuickTradeDesk desk;
    TestClock clock;
    auto cell = desk.FindCell("962", BidVolume);
    desk.user.Press(desk.Grid(), cell);
    MovePrice(desk);
    EXPECT_EQ(desk.FindCell("962", BidVolume), cell) << "it moved away under the hand";
    MoveClock(2'000'000);
    desk.ladder.RefreshLadder();
    ASSERT_NE(desk.FindCell("962", BidVolume), cell);
    desk.user.Release(desk.Grid(), cell);
    EXPECT_EQ(desk.PricesAtBroker(), Prices { 962 });
}

// For HandDelay after the rows have moved, a click or key counts for what was shown before, since
// the user can't have reacted to the change yet. Later the same cell and the same key mean the new
// prices.
TEST(PriceLadder, OrdersAndCancelsAtThePriceThatWasSeen)
{
    QuickTradeDesk desk;
    desk.settings.isKeyboardOn = 1;
    desk.Apply();
    TestClock clock;
    auto order = desk.FindCell("962", BidVolume), cancel = desk.FindCell("962", DeleteBuys);
    desk.user.isHurried = true;
    // The first prices must have been shown this long to count as seen; only then does the market
    // move.
    MoveClock(HandDelay);
    MovePrice(desk);
    ASSERT_NE(desk.FindCell("962", BidVolume), order);
    desk.user.Click(desk.Grid(), order);
    desk.user.Key(VK_LEFT);
    // The cell now shows another price and the market has left 966, yet both orders go out at the
    // old ones.
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 962, 966 }));
    desk.user.Click(desk.Grid(), cancel);
    // The cell that showed the delete mark of 962 still cancels the order at 962, the first in the
    // list.
    EXPECT_EQ(desk.trading.broker.Orders()[0].state, broker::State::Cancelled);
    MoveClock(HandDelay); // by now he has seen the others
    desk.user.Click(desk.Grid(), order);
    desk.user.Key(VK_LEFT);
    ASSERT_EQ(desk.CountAtBroker(), 4u);
    EXPECT_NE(desk.PricesAtBroker()[2], 962);
    EXPECT_EQ(desk.PricesAtBroker()[3], desk.PriceNow());

    // Takes the keys' prices so far from the last one that they lie at the edge of what is shown,
    // where a move of the market can push one out.
    for (int i = 0; i < 30; ++i)
        desk.user.Key(VK_DOWN);
    MoveClock(2'000'000); // the pointer holds the rows no more
    MovePrice(desk);
    desk.user.Key(VK_LEFT);
    desk.user.Key(VK_RIGHT);
    EXPECT_EQ(desk.CountAtBroker(), 6u) << "one of them has just moved out of sight";

    // After a change of symbol there is no earlier price to fall back on: the click is dropped,
    // while the key, which stands for the last price, orders at that of the new symbol.
    desk.SelectSymbol("2317.TW", GX_DEAL_STOCK);
    desk.user.Click(desk.Grid(), order);
    EXPECT_EQ(desk.CountAtBroker(), 6u) << "he has seen none of its prices";
    desk.user.Key(VK_LEFT);
    ASSERT_EQ(desk.CountAtBroker(), 7u) << "he means the last one, whatever it is";
    EXPECT_EQ(desk.PricesAtBroker()[6], desk.PriceNow());
}

// Both halves of a double click must mean one price. The first comes 300'000 after the rows moved
// and still counts for the old ones; the second comes 450'000 after it, when the new ones would
// count. The order takes the price of the first, 960.
TEST(PriceLadder, OrdersByADoubleClickAlsoWhenTheRowsHaveJustMoved)
{
    QuickTradeDesk desk;
    desk.settings.ordersByDoubleClick = 1;
    desk.Apply();
    TestClock clock;
    auto cell = desk.FindCell("960", BidVolume);
    desk.user.isHurried = true;
    MoveClock(HandDelay);
    MovePrice(desk);
    ASSERT_NE(desk.FindCell("960", BidVolume), cell);
    MoveClock(300'000);
    desk.user.Click(desk.Grid(), cell);
    MoveClock(150'000); // by now the others count as seen
    // Windows sends this pair as the second half of a double click, after the down and up that
    // Click has sent.
    for (UINT half : { WM_LBUTTONDBLCLK, WM_LBUTTONUP })
        desk.Grid().SendMessage(half, 0, MAKELPARAM(cell.x, cell.y));
    EXPECT_EQ(desk.PricesAtBroker(), Prices { 960 });
}

// The dark scheme changes black text so that it can be read, but not where the ground stays
// bright, as at the lower limit, or where the user has set the colours of the column himself.
TEST(PriceLadder, KeepsAGroundThatTheUserChoseInTheDark)
{
    constexpr COLORREF Black = 0;
    QuickTradeDesk desk;
    desk.ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    SetWindowScheme(desk, ColorScheme::Dark);
    EXPECT_NE(desk.Find("962")->color, Black);
    EXPECT_EQ(desk.Find("872")->color, Black) << "on the bright green of the lower limit";
    desk.settings.SetItemColor({ RGB(255, 240, 200), Black, CQTModeData4::PriceColumn });
    desk.Apply();
    EXPECT_EQ(desk.Find("962")->color, Black);
}

// The first click opens a question. A button and a key that come while it is open must neither
// order at once nor be kept for later, so that the one order at the end is the one that was
// confirmed.
TEST(PriceLadder, DropsGesturesWhileTheUserIsAsked)
{
    QuickTradeDesk desk;
    desk.settings.skipsConfirmation = 0;
    desk.settings.isKeyboardOn = 1;
    desk.Apply();
    qoSetFilterHwnd({ desk.m_hWnd }, 0); // it waits for no dialog but its own
    ModalUser answers;
    answers.OnNext([&](CWnd& dialog) {
        // Messages are sent straight to the windows: disabling a window keeps mouse and keyboard
        // from it, but not a message that is sent.
        desk.Grid().SendMessage(
            WM_COMMAND, MAKEWPARAM(BuyNow, BN_CLICKED), reinterpret_cast<LPARAM>(desk.Grid().m_hWnd));
        desk.ladder.SendMessage(WM_KEYDOWN, VK_RIGHT, 1);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    desk.Click("962", BidVolume);
    EXPECT_TRUE(answers.IsDone());
    EXPECT_EQ(desk.PricesAtBroker(), Prices { 962 });
}

// The second order waits for a broker that doesn't answer, and the click that cancels the first
// one comes during this wait. It must get through, although the waiting order ends as unclear.
TEST(PriceLadder, CancelsWhileAnotherOrderIsSilent)
{
    QuickTradeDesk desk;
    desk.Click("962", BidVolume);
    // Set after the first order, which therefore arrives as usual and can be cancelled.
    desk.trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eOrder" });
    ModalUser answers;
    answers.AnswerNext(IDOK); // that it is unclear
    Later cancelling(Later::InSilence(desk.trading.broker, desk), [&] { desk.Click("962", DeleteBuys); });
    desk.Click("960", BidVolume);
    EXPECT_EQ(desk.sent.back().GetOutcome(), OrderOutcome::Unclear);
    EXPECT_EQ(desk.trading.broker.Orders()[0].state, broker::State::Cancelled);
}

TEST(PriceLadder, CancelsAtThePriceOfTheCell)
{
    QuickTradeDesk desk;
    for (double price : { 960, 962 })
        desk.PlaceQuickOrder(GX_BS_BUY, AtPrice, price);
    desk.PlaceQuickOrder(GX_BS_SELL, AtPrice, 970);
    // The broker's list keeps cancelled orders, so those with nothing left are passed over.
    auto openAtBroker = [&] {
        Prices prices;
        for (auto& order : desk.trading.broker.Orders()) {
            if (order.current.ToDouble() > 0)
                prices.push_back(order.price.ToDouble());
        }
        return prices;
    };
    desk.Click("964", DeleteBuys); // there is none
    desk.Click("960", DeleteBuys);
    EXPECT_EQ(openAtBroker(), (Prices { 962, 970 }));
    // Without cancelsByRightClick a right click on an own order changes nothing.
    desk.user.RightClick(desk.Grid(), desk.FindCell("962", OwnBuys));
    EXPECT_EQ(openAtBroker(), (Prices { 962, 970 }));
    desk.settings.cancelsByRightClick = 1;
    desk.Apply();
    // The column decides the side: on the bids' side of 970 there is no buy to cancel, and the
    // sale there stays. The same click on the asks' side takes it.
    desk.user.RightClick(desk.Grid(), desk.FindCell("970", BidVolume));
    EXPECT_EQ(openAtBroker(), (Prices { 962, 970 }));
    desk.user.RightClick(desk.Grid(), desk.FindCell("970", AskVolume));
    EXPECT_EQ(openAtBroker(), Prices { 962 });
}

// Three orders, two ticks apart, start at the price that was clicked and go away from the market:
// buys downwards, sales upwards. A price beyond the limit is left out and not moved to it: from
// 875 the third would be 871, below 872.
TEST(PriceLadder, LaysOrdersOverSeveralPrices)
{
    QuickTradeDesk desk;
    desk.settings.laysOrders = 1;
    desk.settings.spreadCount = 3;
    desk.settings.spreadTicks = 2;
    desk.Apply();
    desk.Click("962", OwnBuys);
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 962, 960, 958 }));
    desk.Click("970", AskVolume);
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 962, 960, 958, -970, -972, -974 }));
    desk.ladder.SendSpreadOrdersFromPrice(GX_BS_BUY, AtPrice, 875);
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 962, 960, 958, -970, -972, -974, 875, 873 })); // the limit is 872

    // Of the two orders handed over for 962 one is completely filled, so the cell shows one open
    // and one filled.
    auto filled = desk.sent.front();
    filled.filledQty = filled.origQty;
    desk.ladder.UpdateWorkingOrdersAtPrice(962, GX_BS_BUY, { filled, desk.sent[1] });
    EXPECT_TRUE(desk.Shows("1(1)"));
}

// Left buys and Right sells, at prices that Down moves away from the last one: three times from
// 966 gives a buy at 963. With Shift the sale goes to the lower limit, 872.
TEST(PriceLadder, KeysOrderWhatIsSeenAndNeverRepeat)
{
    QuickTradeDesk desk;
    desk.user.Key(VK_LEFT);
    EXPECT_EQ(desk.CountAtBroker(), 0u);
    desk.settings.isKeyboardOn = 1;
    desk.Apply();
    for (int i = 0; i < 3; ++i)
        desk.user.Key(VK_DOWN);
    desk.user.Key(VK_LEFT);
    // KF_REPEAT marks a key that was already down. Without this check a key held too long would
    // send order after order.
    desk.Grid().PostMessage(WM_KEYDOWN, VK_LEFT, 1 | KF_REPEAT << 16);
    desk.app.Pump();
    EXPECT_EQ(desk.PricesAtBroker(), Prices { 963 });
    desk.user.Key(VK_RIGHT, { VK_SHIFT });
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 963, -872 }));
    KeepPicture(desk, "keys");
    // The price chosen by the keys may lie outside the visible rows. The order still goes out, and
    // the ladder must show its price afterwards.
    for (int i = 0; i < 30; ++i)
        desk.user.Key(VK_DOWN);
    desk.user.Key(VK_LEFT);
    ASSERT_EQ(desk.CountAtBroker(), 3u) << "its price has left the ladder";
    EXPECT_TRUE(desk.Shows(FormatText("%g", desk.PricesAtBroker()[2]).c_str()));

    // With just this entry chosen the arrow no longer orders. Esc still goes to the host, and a
    // digit of the keypad still chooses a quantity.
    desk.settings.hotKeys = { 1 };
    desk.Apply();
    desk.user.Key(VK_LEFT);
    EXPECT_EQ(desk.CountAtBroker(), 3u);
    desk.user.Key(VK_ESCAPE);
    desk.user.Key(VK_NUMPAD0 + 3);
    EXPECT_EQ(desk.keys, std::vector<UINT> { VK_ESCAPE });
    EXPECT_EQ(desk.quantity, 3);
}

// A lit row is a price at which a key orders.
TEST(PriceLadder, LightsNoRowAsAListDoes)
{
    // In a list control Ctrl+Down moves the focus to a row without selecting it; the ladder must
    // not take this over.
    QuickTradeDesk desk;
    desk.user.Key(VK_DOWN, { VK_CONTROL });
    EXPECT_FALSE(desk.Grid().GetFocusedRow());
}

// Down moves the two prices apart, the buy to 963 and the sale to 969. With 966 in the first row,
// 969 is above the visible part, so the ladder has to scroll before the key may order there.
TEST(PriceLadder, KeysBringTheirPricesIntoView)
{
    QuickTradeDesk desk;
    desk.settings.isKeyboardOn = 1;
    desk.settings.isCentred = 0;
    desk.Apply();
    while (desk.Shows("967")) // then the last price has the first row
        desk.Grid().SendMessage(WM_VSCROLL, SB_LINEDOWN);
    ASSERT_TRUE(desk.Shows("966"));
    for (int i = 0; i < 3; ++i)
        desk.user.Key(VK_DOWN);
    desk.user.Key(VK_LEFT);
    desk.user.Key(VK_RIGHT);
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 963, -969 }));
}

// With NumLock off the keypad sends the codes of the arrows and Home. They differ from the real
// keys in the missing extended bit of lParam, so 4 must choose the fourth quantity and not buy,
// and 7 must not reach the host as Home.
TEST(PriceLadder, TheKeypadChoosesQuantitiesWithoutNumLockToo)
{
    QuickTradeDesk desk;
    desk.settings.isKeyboardOn = 1;
    desk.Apply();
    for (auto [key, scanCode, quantity] : { std::tuple(VK_LEFT, 75, 4), { VK_UP, 72, 8 }, { VK_HOME, 71, 7 } }) {
        desk.Grid().PostMessage(WM_KEYDOWN, static_cast<WPARAM>(key), 1 | scanCode << 16);
        desk.app.Pump();
        EXPECT_EQ(desk.quantity, desk.settings.GetVol()[quantity - 1]);
    }
    EXPECT_TRUE(desk.keys.empty());
    EXPECT_EQ(desk.CountAtBroker(), 0u);
}

// Of the typed text the 2 and the a begin a code; the asterisk, the space and the slash don't. A 3
// on the keypad begins one as long as the ladder takes no keys, which makes 3; otherwise it
// chooses a quantity and the number stays at 2.
TEST(PriceLadder, BeginsACodeByADigitOrLetterThatIsNoneOfItsKeys)
{
    QuickTradeDesk desk;
    for (int isKeyboardOn : { 0, 1 }) {
        desk.settings.isKeyboardOn = isKeyboardOn;
        desk.Apply();
        desk.codes = 0;
        desk.user.Type("2a* /");
        EXPECT_EQ(desk.codes, 2) << isKeyboardOn;
        InjectKey(true, VK_NUMPAD0 + 3, "3");
        desk.app.Pump();
        EXPECT_EQ(desk.codes, isKeyboardOn ? 2 : 3);
        InjectKey(false, VK_NUMPAD0 + 3, "");
    }
    EXPECT_EQ(desk.quantity, 3);
}

// An asterisk comes from the keypad or, on a US layout, from Shift+8. A plain 8 must cancel
// nothing even when all keys are chosen.
TEST(PriceLadder, OnlyTheAsteriskCancelsSales)
{
    const std::vector<int> allKeys { 0, 1, 2, 3, 4, 5, 6, 7, 8, 9 };
    EXPECT_EQ(FindLadderKey(allKeys, '8', false), LadderKey::None);
    EXPECT_EQ(FindLadderKey(allKeys, '8', true), LadderKey::CancelSells);
    EXPECT_EQ(FindLadderKey(allKeys, VK_MULTIPLY, false), LadderKey::CancelSells);
}

// While the quotes aren't live, the last price is marked by a question mark and another colour.
// Whatever would order at a price from the screen brings a message instead, be it a cell, a touch
// order, a key or a button. A price that the user types is his own and still goes out.
TEST(PriceLadder, OrdersAtNoOldPrice)
{
    QuickTradeDesk desk;
    desk.settings.isKeyboardOn = desk.settings.isMitOn = 1;
    desk.Apply();
    auto live = desk.Find("966")->color;
    SetQuotesLive(false);
    desk.ladder.RefreshLadder();
    EXPECT_NE(desk.Find("966?")->color, live);
    auto refuses = [&](auto act) {
        ModalUser answers;
        answers.AnswerNext(IDOK);
        act();
        return answers.IsDone();
    };
    EXPECT_TRUE(refuses([&] { desk.Click("962", BidVolume); }));
    EXPECT_TRUE(refuses([&] { desk.Click("962", MitBuys); }));
    EXPECT_TRUE(refuses([&] { desk.user.Key(VK_LEFT); }));
    EXPECT_TRUE(refuses([&] { desk.user.Click(*desk.Grid().GetDlgItem(SellAtBid)); }));
    EXPECT_EQ(desk.Grid().GetTypedPrice(), "");
    desk.Grid().SetDlgItemText(PriceBox, "961");
    desk.user.Click(*desk.Grid().GetDlgItem(BuyAtTyped));
    EXPECT_EQ(desk.PricesAtBroker(), Prices { 961 });
    // This switch isn't the desk's and would outlast it, so it is set back for the tests that
    // follow.
    SetQuotesLive(true);
}

// The grid must have painted by the time ShowLines returns. If it left that to a later WM_PAINT, a
// click could come first and order at a price that isn't on the screen yet.
TEST(PriceLadder, PaintsOtherPricesBeforeTheNextClick)
{
    QuickTradeDesk desk;
    LadderLine line { 0, 12300 };
    line.cells[PriceCell].text = "123";
    desk.Grid().ShowLines({ line });
    EXPECT_FALSE(desk.Grid().GetUpdateRect(nullptr)) << "something isn't painted";
}

// Text that is no plain price, or is 0, brings a message and no order. A number off the tick, or
// beyond the limit as 2000 is, brings a question, here answered with no. 961 is accepted without
// either.
TEST(PriceLadder, TakesTypedPrices)
{
    struct {
        const char* text;
        int answer; // 0: nobody asks
        double sent; // 0: nothing
    } cases[] = { { "961", 0, 961 }, { "96..1", IDOK, 0 }, { "", IDOK, 0 }, { "0", IDOK, 0 }, { "1,000", IDOK, 0 },
        { "961.3", IDNO, 0 }, { "961.004", IDNO, 0 }, { "2000", IDNO, 0 } };
    QuickTradeDesk desk;
    for (auto& c : cases) {
        SCOPED_TRACE(c.text);
        ModalUser answers;
        if (c.answer)
            answers.AnswerNext(static_cast<UINT>(c.answer));
        auto before = desk.CountAtBroker();
        desk.Grid().SetDlgItemText(PriceBox, c.text);
        desk.user.Click(*desk.Grid().GetDlgItem(BuyAtTyped));
        // Holds as well where no answer was prepared; where one was, the dialog must really have
        // come up.
        EXPECT_TRUE(answers.IsDone());
        EXPECT_EQ(desk.CountAtBroker(), before + (c.sent > 0));
    }
    desk.user.Click(*desk.Grid().GetDlgItem(SellAtBid));
    EXPECT_EQ(desk.PricesAtBroker(), (Prices { 961, -965 }));

    desk.SelectSymbol("2317.TW", GX_DEAL_STOCK);
    EXPECT_EQ(desk.Grid().GetTypedPrice(), ""); // it was another symbol's
}

// The wheel leaves the ladder centred, while the scroll bar switches the setting off, or the next
// refresh would pull the rows back.
TEST(PriceLadder, ScrollingLetsGoOfTheMiddle)
{
    QuickTradeDesk desk;
    desk.user.Wheel(desk.Grid(), { 50, 100 }, 2);
    EXPECT_TRUE(desk.settings.isCentred);
    desk.Grid().SendMessage(WM_VSCROLL, SB_PAGEUP);
    EXPECT_FALSE(desk.settings.isCentred);
    desk.app.Pump();
    EXPECT_FALSE(desk.Shows("966"));
    TestClock clock;
    MoveClock(HandDelay);
    desk.user.isHurried = true;
    desk.user.Click(*desk.Grid().GetDlgItem(ToggleCentre));
    EXPECT_TRUE(desk.Shows("966"));
    desk.Click("962", BidVolume);
    // The rows have changed a moment ago, which would otherwise make a click count for the old
    // ones. Here the user has asked for the change himself, so the new price counts at once.
    EXPECT_EQ(desk.PricesAtBroker(), Prices { 962 }) << "he has just made it show this one";
}

// On a new trading day the old price in the box is cleared, and the ladder shows the middle again
// even though the user had scrolled away before. Prices of a quote are in hundredths, hence the
// division.
TEST(PriceLadder, ANewDayBeginsInTheMiddleWithoutAPrice)
{
    constexpr int Hour = 3'600'000;
    QuickTradeDesk desk;
    desk.Click("961", PriceCell);
    ASSERT_EQ(desk.Grid().GetTypedPrice(), "961");
    desk.Grid().SendMessage(WM_VSCROLL, SB_PAGEUP);
    ASSERT_FALSE(desk.settings.isCentred);
    for (int day = desk.Key().GetTradingDate(); desk.Key().GetTradingDate() == day;)
        desk.Advance(Hour);
    desk.ladder.RefreshLadder();
    auto quote = LadderPrices::Quote::Read(desk.Key());
    EXPECT_TRUE(desk.Shows(FormatText("%d", quote.price / 100).c_str()));
    EXPECT_EQ(desk.Grid().GetTypedPrice(), "");
}

// The keys remember their distance from the last price in rows, and a limit cuts the price but not
// the distance. Two moves down at 997 give 995 and 999. With the market at 1010 the buy is two
// rows lower, 1000, and the sale stays at the limit; back at 997 the full distance is there again.
TEST(KeyboardPrices, KeepTheirDistanceThroughALimit)
{
    TestQuotes quotes;
    CStaticKey stock;
    CString name;
    stock.GetFieldString("2330.TW", market::FieldName, name);
    LadderPrices prices;
    KeyboardPrices keys;
    auto at = [&](int price) {
        prices.Update(stock, { 101000, 99000, price }, true); // nine prices from 1010 to 990 by way of 1000
        auto priceOf = [&](bool isBuy) { return prices.GetPrice(keys.GetRow(prices, isBuy)) / 100; };
        return std::pair(priceOf(true), priceOf(false));
    };
    at(99700);
    EXPECT_EQ(at(99700), std::pair(997, 997));
    keys.Move(prices, false, 9);
    keys.Move(prices, false, 9);
    EXPECT_EQ(at(99700), std::pair(995, 999));
    EXPECT_EQ(at(101000), std::pair(1000, 1010));
    // A move counts while the sale is held at the limit too: the distance grows to three, so 997
    // later gives 994 and 1000.
    keys.Move(prices, false, 9);
    EXPECT_EQ(at(101000), std::pair(999, 1010));
    EXPECT_EQ(at(99700), std::pair(994, 1000));
    keys.Move(prices, true, 9);
    EXPECT_EQ(at(99700), std::pair(995, 999));
}

// Between the limits the list has a row for each price and one more for the summary. Without
// limits it is laid around the last price, and it stays where it is while the market moves unless
// the last argument asks for a new centre: row 50 keeps 966 and then becomes 970.
TEST(LadderPrices, ReachFromLimitToLimit)
{
    TestQuotes quotes;
    CStaticKey stock;
    CString name;
    stock.GetFieldString("2330.TW", market::FieldName, name);
    LadderPrices prices;
    prices.Update(stock, { 0, 0, 0 }, false);
    EXPECT_EQ(prices.GetPrice(prices.GetCentre()), 0);
    prices.Update(stock, { 0, 0, 96600 }, false); // no limits: fifty on each side
    EXPECT_EQ(prices.GetCount(), 101);
    EXPECT_EQ(prices.GetPrice(prices.GetCentre()), 96600);
    prices.Update(stock, { 0, 0, 97000 }, false);
    EXPECT_EQ(prices.GetPrice(50), 96600);
    prices.Update(stock, { 0, 0, 97000 }, true);
    EXPECT_EQ(prices.GetPrice(50), 97000);

    // A price that falls between two rows, as 998.5 does, is centred on the lower one, 998 in row
    // 3. One below the lower limit gets the last price and not the summary's row.
    struct {
        LadderPrices::Quote quote;
        int count, centre;
    } cases[] = {
        { { 100500, 99800, 100000 }, 5, 1 }, // 1005, 1000, 999, 998 and the summary's
        { { 100500, 99800, 99850 }, 5, 3 }, // between two prices
        { { 100500, 99800, 99700 }, 5, 3 },
        { { 101000, 99800, 100000 }, 6, 2 },
    };
    for (auto& c : cases) {
        prices.Update(stock, c.quote, false);
        EXPECT_EQ(prices.GetCount(), c.count);
        EXPECT_EQ(prices.GetCentre(), c.centre);
        EXPECT_EQ(prices.GetPrice(prices.GetLast()), c.quote.downLimit);
    }
    // The last case reaches from 1010 to 998, so 990 has no row to start from.
    EXPECT_TRUE(prices.GetSpread(prices.Find(99000), true, 3, 1).empty()); // outside
}
