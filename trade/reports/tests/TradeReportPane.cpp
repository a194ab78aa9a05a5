/*
 * Works the report pane with clicks, keys and dialogs as a user would, and checks both what it
 * shows and what reaches the broker. The tests place orders, let the broker's answers or lists be
 * late, stale or wrong, and wait for a condition instead of a fixed time. Whether an order was
 * changed is judged by its events in the broker's book, because a grid could show a change that
 * was never sent. Where something must happen in the middle of a request, a Later object is
 * prepared before the call that waits.
 */
#include "libs/files/RegConfig.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/text/Texts.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "platform/testing/modal.h"
#include "platform/win/hand.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "trade/reports/QuickReportPane.h"
#include "trade/reports/tests/ReportDesk.h"
#include "trade/reports/TradeReportDlg.h"
#include "util/Services.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using broker::FaultKind;

struct ReportPane : testing::Test, ReportDesk {
    // Looks up the field's number among the columns of the selected account's kind, then asks the
    // grid for the column with that number. An account must be selected and the field must belong
    // to its columns. The place holds only until rows or columns move.
    CRect CellOf(int row, ReportField field)
    {
        auto columns = GetReportColumns(pane.GetSelectedAccount()->kind, ReportKind::Orders);
        auto item = std::ranges::find(columns, field, &ReportColumn::field) - columns.begin();
        return orders.GetRows()->GetAt(row)->GetItemRect(orders.GetColumns()->Find(static_cast<int>(item)));
    }
    // The buttons are 22 pixels wide, and the point is the middle of one: index 2 lies 55 pixels
    // from the left edge. Index 0 cancels, 1 reduces and 2 changes the price.
    CPoint ButtonOf(const COrder& order, int index)
    {
        CRect cell = CellOf(RowOf(order), ReportField::Actions);
        return { cell.left + 22 * index + 11, cell.CenterPoint().y };
    }
    // A copy of the order as the broker has it now, so ask again after each change. The order must
    // have been booked.
    broker::Order AtBroker(const COrder& order)
    {
        auto all = trading.broker.Orders();
        return *std::ranges::find(all, order.OID.Std(), &broker::Order::id);
    }
    // The first event is the order itself, so an untouched order has 0 changes.
    int CountChanges(const COrder& order) { return static_cast<int>(AtBroker(order).events.size()) - 1; }

    // Adds a client to those who are signed in already. The accounts must be updated afterwards,
    // or the panes would not learn of it.
    void SignIn(const char* client)
    {
        ASSERT_TRUE(trading.SignIn(client));
        DealMgr()->UpdateAccount();
    }
    void SignOut(const char* client)
    {
        GxPLogout(trading.service, client);
        DealMgr()->UpdateAccount();
    }
    static CString AccountOn(const CReportPanel& panel)
    {
        auto* account = panel.GetSelectedAccount();
        return account ? account->id : "";
    }
    // SetCurSel sends no notification, so the message that a user's choice would cause is sent by
    // hand.
    static void Choose(CReportPanel& panel, int box, int index)
    {
        auto& choices = static_cast<CComboBox&>(*panel.GetDlgItem(box));
        choices.SetCurSel(index);
        panel.SendMessage(WM_COMMAND, MAKEWPARAM(box, CBN_SELCHANGE), reinterpret_cast<LPARAM>(choices.m_hWnd));
    }

    ModalUser modal;
};

}

TEST(TradeReportModeData, TheStyleThatTheUserHasChosenOutlastsARestart)
{
    using enum CTradeReportModeData::Layout;
    auto folder = CreatePrivateFolder();
    // A private folder takes the place of the registry, so the settings of whoever runs the test
    // stay as they are.
    SetRegistryFolder(folder);
    CRegConfig config;
    config.Init(HKEY_CURRENT_USER, "Software\\Test");
    for (std::optional<int> choice : { std::optional<int>(), { Combined }, { Horizontal } }) {
        // Two objects that share nothing but the saved configuration stand for two runs of the
        // program.
        CTradeReportModeData today, tomorrow;
        today.BeginDocked();
        if (choice)
            today.SetLayout(*choice);
        today.SaveSetting(&config);
        tomorrow.LoadSetting(&config);
        tomorrow.BeginDocked();
        // Without a choice the layout is Horizontal.
        EXPECT_EQ(tomorrow.GetLayout(), choice.value_or(Horizontal));
    }
    SetRegistryFolder("");
    DeleteFolder(folder);
}

TEST_F(ReportPane, ShowsAnOrderAndItsFillAsTheyCome)
{
    auto order = Place(Resting("2317.TW", 3));
    auto odd = Place(Resting("2330.TW", 50, GX_BS_BUY, GX_TT_INTRADAYODD));
    Place(Resting("2330.TW", 1, GX_BS_SELL));
    EXPECT_TRUE(ShowsText(orders, "50股"));
    trading.Fill("2317", order.price);
    EXPECT_TRUE(Await([&] { return CompareWithBooks().empty(); })) << CompareWithBooks();
    // Three units of 1000 shares.
    EXPECT_EQ(Shown(order).filledQty, 3000);
    EXPECT_TRUE(Await([&] { return Shown(odd).result.GetStatusText().Find("委託成功") >= 0; }));
    app.Pump();
    EXPECT_TRUE(ShowsText(fills, order.FormatSymbolString(1)));
    KeepPicture(pane, "horizontal");

    // The divider goes from the middle of a pane 1200 wide to 900, and 900 / 1200 is the 0.75
    // expected below.
    user.Drag(pane, { 600, 200 }, { 900, 200 });
    EXPECT_NEAR(settings.ratios.horizontal, 0.75, 0.01);
    user.Click(*pane.GetDlgItem(CTradeReportPane::StyleButton));
    // The combined style has no separate list of fills. Docked at the side, below, the pane shows
    // both lists again.
    EXPECT_FALSE(fills.IsWindowVisible());
    KeepPicture(pane, "combined");
    pane.SetDockSide(true);
    pane.MoveWindow(0, 0, 260, 500);
    EXPECT_TRUE(fills.IsWindowVisible());
    KeepPicture(pane, "vertical");
}

TEST_F(ReportPane, ShowsEveryOrderAlthoughTheListsLagOrComeEmpty)
{
    auto first = Place(Resting("2317.TW", 3));
    // The next four list queries give old contents, so the new order has to appear although the
    // lists don't have it yet.
    trading.broker.SetFault({ .kind = broker::FaultKind::Stale, .page = "eQuery*", .hits = 4 });
    auto late = Send({ Resting("2330.TW") }).front();
    EXPECT_TRUE(Await([&] { return RowOf(late) >= 0; }));
    Settle();
    trading.broker.ClearFaults();
    // Now the lists come without rows. That must not remove orders that are already shown.
    trading.broker.SetFault({ .kind = broker::FaultKind::NoRows, .hits = 2 });
    orders.Requery();
    Settle();
    EXPECT_TRUE(RowOf(first) >= 0 && RowOf(late) >= 0);
    // The fill, too, must get through although the lists still tell of the time before it.
    trading.broker.SetFault({ .kind = broker::FaultKind::Stale, .hits = 4 });
    trading.Fill("2317", first.price);
    EXPECT_TRUE(Await([&] { return CompareWithBooks().empty(); })) << CompareWithBooks();
}

TEST_F(ReportPane, ShowsAnAcceptedOrderAtOnceThoughEveryListTakesLong)
{
    // Ten minutes are far more than the two that Await allows, so what appears below can't have
    // come from a list.
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "e*query*", .hits = -1 });
    auto sent = Send({ Resting("2317.TW", 3), Resting("2330.TW", 50, GX_BS_BUY, GX_TT_INTRADAYODD) });
    EXPECT_TRUE(Await([&] { return RowOf(sent[0]) >= 0 && RowOf(sent[1]) >= 0; }));
    EXPECT_EQ(CompareWithBooks(), "");
    EXPECT_EQ(Shown(sent[0]).result.GetStatusText(), "委託成功");
    EXPECT_TRUE(DealMgr()->GetTradeCenter()->GetListed(sent[0].account).Find(sent[0].OID));
    KeepPicture(pane, "accepted");
    trading.broker.ClearFaults();
    // Only a list from the broker gives the row its key, so this shows that the row is completed
    // later.
    EXPECT_TRUE(Await([&] { return IsListed(sent[0]); }));
}

TEST_F(ReportPane, ReducesRepricesAndCancelsInEveryMarket)
{
    for (auto* symbol : { "2317.TW", "FITX*1.TF", "AAPL.US" }) {
        auto order = Resting(symbol, 3);
        // The pane shows one account, and Place would wait in vain for a row that belongs to
        // another.
        ASSERT_TRUE(pane.SelectAccount(order.account, AccountKindOf(order.market)));
        order = Place(order);
        modal.AnswerNext(IDOK); // by one
        // The first answer settles by how much, this one confirms the change.
        modal.AnswerNext(IDOK);
        user.Click(orders, ButtonOf(order, 1));
        // One of three units is gone.
        EXPECT_TRUE(Await([&] { return Shown(order).GetOpenQty() == 2 * order.GetVolUnit(); })) << symbol;
        KeepPicture(pane, symbol);

        // Overseas orders get no price change here, so their count of changes below is one lower.
        if (order.market != GX_DEAL_OVERSEAS) {
            // The key lowers the price by a step in the open dialog before it is accepted.
            modal.OnNext([&](CWnd& dialog) {
                user.Key(VK_DOWN);
                dialog.SendMessage(WM_COMMAND, IDOK);
            });
            modal.AnswerNext(IDOK);
            user.Click(orders, ButtonOf(order, 2));
            EXPECT_TRUE(Await([&] { return Shown(order).price < order.price; })) << symbol;
        }
        modal.AnswerNext(IDOK);
        // The second click of a double click must not cancel again. The count below would show it:
        // reduction, new price and one cancellation make 3, or 2 overseas.
        user.DoubleClick(orders, ButtonOf(order, 0));
        EXPECT_TRUE(Await([&] { return Shown(order).GetOpenQty() == 0; })) << symbol;
        EXPECT_EQ(AtBroker(order).state, broker::State::Cancelled);
        EXPECT_EQ(CountChanges(order), order.market == GX_DEAL_OVERSEAS ? 2 : 3);
        // Each prepared answer must have been used, otherwise an expected dialog did not open.
        ASSERT_TRUE(modal.IsDone()) << symbol;
    }
}

TEST_F(ReportPane, AConfirmedChangeIsSentThoughItsListHasGone)
{
    auto order = Place(Resting("2317.TW"));
    modal.OnNext([&](CWnd& dialog) {
        user.Key(VK_DOWN);
        // The list's window goes while its dialog is still open. The change has to rest on the
        // order, not on the window it was started from.
        pane.DestroyWindow();
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    modal.AnswerNext(IDOK);
    user.Click(orders, ButtonOf(order, 2));
    EXPECT_LT(AtBroker(order).price.ToDouble(), order.price);
    EXPECT_TRUE(modal.IsDone());
}

TEST_F(ReportPane, CancelsWhatWasTickedThoughTheRowsHaveMoved)
{
    auto first = Place(Resting("2317.TW")), kept = Place(Resting("2330.TW")), second = Place(Resting("2888.TW"));
    user.Click(orders, orders.GetColumns()->Find(9)->GetRect().CenterPoint()); // by price
    for (auto& order : { first, second })
        user.Click(orders, CellOf(RowOf(order), ReportField::Tick).CenterPoint());
    // Arrives after the ticks, with the symbol of an order that is ticked, and shifts rows in the
    // list sorted by price. Ticks must stay with their orders, not with row numbers.
    auto later = Place(Resting("2888.TW"));

    modal.AnswerNext(IDOK);
    user.Click(*pane.GetDlgItem(CReportPanel::CancelButton));
    // One change for each of the two ticked orders, none for the one left alone or the one that
    // came later.
    EXPECT_EQ((std::vector { CountChanges(first), CountChanges(second), CountChanges(kept), CountChanges(later) }),
        (std::vector { 1, 1, 0, 0 }));
}

TEST_F(ReportPane, AKeyMeansTheOrderInTheFrameAlsoWhenNoneIsSelected)
{
    auto aimed = Place(Resting("2317.TW"));
    Settle();
    // Puts the frame on the row. The next click, on empty space, takes the selection away but
    // leaves the frame.
    user.Click(orders, CellOf(RowOf(aimed), ReportField::Status).CenterPoint());
    user.Click(orders, { 5, orders.GetReportRectangle().bottom - 5 }); // below the rows
    // The new row moves the others, yet the key below must still mean the framed order.
    Place(Resting("2888.TW"));
    user.Key(VK_SPACE);
    auto ticked = orders.GetReport().GetTickedOrders();
    ASSERT_EQ(ticked.size(), 1u);
    EXPECT_EQ(ticked.front().OID, aimed.OID);
}

TEST_F(ReportPane, ATickHoldsUntilItsMarketBeginsTheNextDay)
{
    auto today = trading.broker.Now().DateText();
    trading.broker.SetTime(broker::Time::FromText(today + " 160000"));
    auto reserved = Place(Resting("2317.TW"));
    user.Click(orders, CellOf(RowOf(reserved), ReportField::Tick).CenterPoint());
    // A new day in another market must leave the tick alone.
    GXP_NOTIFY ofAnotherMarket { .tsid = DealMgr()->GetActServiceTSID(), .code = GXP_STATE_NEWDAY };
    GetTradeHub()->SendMessage(WM_TRADESESSION, ofAnotherMarket.kind, reinterpret_cast<LPARAM>(&ofAnotherMarket));
    EXPECT_EQ(orders.GetReport().GetTickedOrders().size(), 1);

    // Five past nine on the next day: the day is added in milliseconds.
    trading.broker.SetTime(broker::Time::FromText(today + " 090500") + 24 * 3600'000);
    CComPtr<ITSRequest> dates;
    // Asking for the trading date is what lets the program find out that the day has changed.
    ASSERT_TRUE(GxPRequest_TDate(trading.service, &dates) && DealMgr()->HandleRequest(dates, 10));
    EXPECT_TRUE(Await([&] { return orders.GetReport().GetTickedOrders().empty(); }));
    // Only the tick goes; the order stays in the list.
    EXPECT_GE(RowOf(reserved), 0);
}

TEST_F(ReportPane, WhatIsBeingCancelledIsNotCancelledAgainWithTheNextOrder)
{
    // Without confirmations a press sends at once, and no dialog needs an answer.
    DealMgr()->GetTradeSetting()->OrderOptions.fill(OptionNoConfirm);
    auto first = Place(Resting("2317.TW")), second = Place(Resting("2330.TW"));
    auto cancel = [&](const COrder& order) {
        user.Click(orders, CellOf(RowOf(order), ReportField::Tick).CenterPoint());
        user.Click(*pane.GetDlgItem(CReportPanel::CancelButton));
    };
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "e*order*" });
    // Prepared before the first cancellation, because it has to act while that one is still
    // waiting for its answer. The first order is then on its way to being cancelled and must not
    // go out again with the second.
    Later hand(Later::InSilence(trading.broker, host), [&] {
        cancel(second);
        trading.broker.ClearFaults();
    });
    cancel(first);
    EXPECT_TRUE(Await([&] { return CountChanges(first) && CountChanges(second); }));
    // Two changes for the first order would mean that it was sent again.
    EXPECT_EQ(std::pair(CountChanges(first), CountChanges(second)), std::pair(1, 1));
}

TEST_F(ReportPane, WhoseCancellationWasRefusedIsCancelledAgainWhileALaterOneIsUnanswered)
{
    DealMgr()->GetTradeSetting()->OrderOptions.fill(OptionNoConfirm);
    auto first = Place(Resting("2317.TW")), second = Place(Resting("2330.TW"));
    auto cancel = [&](const COrder& order) { user.Click(orders, ButtonOf(order, 0)); };
    // Both faults strike the first cancellation: it is refused, and the refusal is held back until
    // the faults are cleared.
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "e*order*" });
    trading.broker.SetFault({ .kind = FaultKind::RowError, .value = "1", .page = "e*order*" });
    Later hand(Later::InSilence(trading.broker, host), [&] {
        trading.broker.ClearFaults(); // the refusal comes
        // Leaves the second cancellation without an answer, so that the first order is tried again
        // during that time.
        trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "e*order*" });
        // Waits until the refusal has been read. Before that the first order still counts as being
        // cancelled.
        Later again([] { return DealMgr()->IsAnyOutcomeUnread(); },
            [&] {
                cancel(first);
                trading.broker.ClearFaults();
            });
        cancel(second);
    });
    cancel(first);
    EXPECT_EQ(AtBroker(first).state, broker::State::Cancelled);
    EXPECT_EQ(AtBroker(second).state, broker::State::Cancelled);
}

TEST_F(ReportPane, WhoeverWaitsCancelsOneAfterTheOtherAtOnePlaceAndAnImpatientPressCancelsNone)
{
    DealMgr()->GetTradeSetting()->OrderOptions.fill(OptionNoConfirm);
    // A cancelled order leaves this list, and the next one moves up under the resting mouse.
    Choose(pane, CTradeReportPane::FilterBox, static_cast<int>(OrderFilter::Working));
    for (int i = 0; i < 5; ++i)
        Place(Resting("2888.TW"));
    Settle();
    // Each answer takes 600 ms, which leaves time for a press while the cancellation is under way.
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600", .page = "e*order*", .hits = -1 });
    // Measured once and used for each press, as by a hand that does not move.
    auto at = ButtonOf(orders.GetReport().GetRowOrder(0), 0);
    auto press = [&] {
        NoteLook();
        user.Click(orders, at);
        auto all = trading.broker.Orders();
        return std::ranges::count(all, broker::State::Cancelled, &broker::Order::state);
    };
    user.isHurried = true; // the mouse rests where it is
    user.Move(orders, {});
    user.Move(orders, at);
    EXPECT_EQ(press(), 1);
    EXPECT_EQ(press(), 2);
    // Runs during the third cancellation. The row still shows the order that is being cancelled,
    // so this press must not reach the one that follows.
    Later impatience(Later::InSilence(trading.broker, host), [&] {
        EXPECT_GE(orders.GetReport().GetRowOrder(0).result.GetStatusText().Find("刪單傳送中"), 0);
        press();
    });
    // Still 3, so the press in between cancelled nothing.
    EXPECT_EQ(press(), 3);
    EXPECT_EQ(press(), 3) << "another one stands there now";
    // Leaving the place and coming back shows that the user means the order that stands there now.
    // His press counts again, and the number rises to 4 of the five.
    user.Move(orders, {});
    user.Move(orders, at);
    EXPECT_EQ(press(), 4);
}

TEST_F(ReportPane, AClickCancelsTheOrderThatWasPressedWhateverArrivesMeanwhile)
{
    DealMgr()->GetTradeSetting()->OrderOptions.fill(OptionNoConfirm);
    trading.broker.Advance(1000);
    // Sends an order without a window of its own, as if from elsewhere, and waits until it takes
    // the top row and pushes the others down.
    auto arrive = [&] {
        auto newer = Resting("2330.TW");
        COrderArray list;
        list.Add(&newer);
        DealMgr()->SendSpecialOrder(list, nullptr, nullptr);
        EXPECT_TRUE(Await([&] { return RowOf(newer) == 0; }));
        return newer;
    };
    auto first = Place(Resting("2888.TW"));
    // Once with a short list and once with forty more orders.
    for (bool isLong : { false, true }) {
        for (int i = 0; isLong && i < 40; ++i)
            Send({ Resting("2888.TW") });
        auto aimed = Place(Resting("2317.TW"));
        Settle();
        auto place = ButtonOf(aimed, 0);
        // The new order moves in between press and release. The mouse is let go at the old place,
        // where another row stands by then.
        user.Press(orders, place);
        auto newer = arrive();
        EXPECT_EQ(orders.GetTopRowIndex(), 0);
        user.Release(orders, place);
        EXPECT_TRUE(Await([&] { return CountChanges(aimed) == 1; }));
        // Neither the order that moved under the mouse nor the one below may have been touched.
        EXPECT_EQ(CountChanges(newer) + CountChanges(first), 0);
    }
}

TEST_F(ReportPane, WhoeverCancelsOneOrderBelowFindsTheNextInItsPlace)
{
    DealMgr()->GetTradeSetting()->OrderOptions.fill(OptionNoConfirm);
    for (int i = 0; i < 40; ++i)
        Send({ Resting("2888.TW") });
    Settle();
    user.Wheel(orders, orders.GetReportRectangle().CenterPoint(), -5);
    int top = orders.GetTopRowIndex();
    // The list must really be scrolled, or an unchanged top row would prove nothing.
    ASSERT_GT(top, 0);
    for (int row : { top + 1, top + 2 }) {
        // A copy, because the row changes as soon as the order is cancelled.
        COrder order = orders.GetReport().GetRowOrder(row);
        user.Click(orders, ButtonOf(order, 0));
        EXPECT_TRUE(Await([&] { return Shown(order).GetOpenQty() == 0; }));
        Settle();
        // The top row must stay, so that the list does not slip away under the user's hand.
        EXPECT_EQ(orders.GetTopRowIndex(), top);
    }
}

TEST_F(ReportPane, ANewOrderOfTheUserIsSeenWhereverTheMouseIsAndHoweverTheListIsSorted)
{
    for (int i = 0; i < 40; ++i)
        Send({ Resting("2888.TW") });
    Settle();
    // The rectangle is empty for a row outside the visible part.
    auto isSeen = [&](const COrder& order) { return !orders.FindRowRect(RowOf(order)).IsRectEmpty(); };
    // Once unsorted and once sorted, where the new row need not be at the top.
    for (int column : { 0, -7 }) {
        orders.SortBy(column);
        user.Wheel(orders, orders.GetReportRectangle().CenterPoint(), -5);
        user.Move(orders, orders.GetReportRectangle().CenterPoint());
        auto order = Place(Resting("2317.TW"));
        Settle();
        EXPECT_TRUE(isSeen(order)) << column;
    }

    user.Wheel(orders, orders.GetReportRectangle().CenterPoint(), 5);
    // Holds back the answer to the order, so that the broker's report of it arrives first. The row
    // then exists before the program has its answer, and must still come into view as the user's
    // own.
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eOrder" });
    Later answer(Later::InSilence(trading.broker, host), [&, count = orders.GetReport().GetRowCount()] {
        EXPECT_TRUE(Await([&] { return orders.GetReport().GetRowCount() > count; })) << "its report comes first";
        trading.broker.ClearFaults();
    });
    auto order = Place(Resting("2330.TW"));
    Settle();
    EXPECT_TRUE(isSeen(order));
}

TEST_F(ReportPane, KeysChooseTickChangeAndCancelAnOrder)
{
    // The later order stands above the earlier one, so the second press of the down key reaches
    // the lower.
    auto lower = Place(Resting("2317.TW", 3)), upper = Place(Resting("2330.TW"));
    Settle();
    pane.SetFocus();
    EXPECT_EQ(GetFocus(), orders.m_hWnd);
    user.Key(VK_DOWN);
    user.Key(VK_DOWN);
    user.Key(VK_SPACE);
    auto ticked = orders.GetReport().GetTickedOrders();
    ASSERT_EQ(ticked.size(), 1u);
    EXPECT_EQ(ticked.front().OID, lower.OID);

    modal.OnNext([&](CWnd& dialog) {
        user.Key(VK_DOWN);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    modal.AnswerNext(IDOK);
    // Return opens the price dialog for the framed row, which the answers above then accept and
    // confirm.
    user.Key(VK_RETURN);
    EXPECT_TRUE(Await([&] { return Shown(lower).price < lower.price; }));
    modal.AnswerNext(IDCANCEL);
    user.Key(VK_DELETE);
    // The one change is the new price; the declined cancellation adds none.
    EXPECT_EQ(CountChanges(lower), 1) << "he has thought better of it";
    modal.AnswerNext(IDOK);
    user.Key(VK_DELETE);
    EXPECT_TRUE(Await([&] { return AtBroker(lower).state == broker::State::Cancelled; }));
    EXPECT_EQ(CountChanges(upper), 0);
}

TEST_F(ReportPane, AKeyActsOnTheRowThatIsSeen)
{
    for (int i = 0; i < 40; ++i)
        Send({ Resting("2888.TW") });
    Settle();
    pane.SetFocus();
    user.Key(VK_DOWN);
    // Scrolls the framed row out of view. The first key may then only bring it back, so that
    // nobody ticks an order that he can't see.
    user.Wheel(orders, orders.GetReportRectangle().CenterPoint(), -20);
    user.Key(VK_SPACE);
    EXPECT_TRUE(orders.GetReport().GetTickedOrders().empty()) << "it only comes into view";
    user.Key(VK_SPACE);
    EXPECT_EQ(orders.GetReport().GetTickedOrders().size(), 1u);
}

TEST_F(ReportPane, TheLightLeadsToAnotherAccountsReportAndALogoutEmptiesAll)
{
    // Send and not Place, because the pane still shows another account and no row would come.
    auto order = Send({ Resting("FITX*1.TF") }).front();
    EXPECT_TRUE(Await([&] {
        // Pressed again on each turn of the wait, since the notice that it follows may not have
        // arrived yet.
        pane.SendMessage(WM_COMMAND, CReportPanel::NoticeLight);
        return RowOf(order) >= 0;
    }));
    EXPECT_STREQ(pane.GetSelectedAccount()->id, TestTrading::FuturesAccount);

    // The answer for the account that was left must not land in the next.
    orders.Requery();
    user.Click(*pane.GetDlgItem(CTradeReportPane::FirstMarketButton));
    Settle();
    EXPECT_EQ(CompareWithBooks(), "");

    trading.SignOut();
    DealMgr()->UpdateAccount();
    EXPECT_EQ(pane.GetSelectedAccount(), nullptr);
    // No rows of the user who has left may remain, and the empty list asks for a login instead.
    EXPECT_EQ(orders.GetRows()->GetCount() + fills.GetRows()->GetCount(), 0);
    EXPECT_EQ(orders.GetPaintManager()->m_noItemsText, GetString(texts::PleaseLogIn));
}

TEST_F(ReportPane, WorksForWhomItsUserChoseUntilHeChoosesAgain)
{
    constexpr auto Client = "K200000002", HisStocks = "9800-0000058", WithoutStocks = "K200000004";
    const TradePlace place { "reports", "bar" };
    SignIn(Client);
    auto& accounts = DealMgr()->GetTradeService()->GetAccounts();
    auto his = std::ranges::find(accounts, CString(HisStocks), [](auto& account) { return CString(account.id); });
    // The box lists the accounts in the service's order, so the position there is the index to
    // choose.
    Choose(pane, CReportPanel::AccountBox, static_cast<int>(his - accounts.begin()));
    Choose(pane, CTradeReportPane::FilterBox, static_cast<int>(OrderFilter::Failed));
    EXPECT_EQ(AccountOn(pane), HisStocks);

    // One choice belongs to another bar and must not move this pane; the other shares its bar.
    AccountChoice elsewhere("", { "other bar" }, { GX_ACCOUNT_STOCK }), bar("", { "bar" }, { GX_ACCOUNT_STOCK });
    ASSERT_TRUE(elsewhere.Choose(TestTrading::StockAccount));
    EXPECT_EQ(AccountOn(pane), HisStocks);
    SignOut(Client);
    // The first user is still signed in, but the pane does not turn to his account in place of the
    // one that was chosen.
    EXPECT_EQ(AccountOn(pane), "");
    SignIn(Client);
    pane.GetOrderGrid().SortBy(-7);
    SignOut(Client);
    // A new pane at the same place takes over account, filter and sorting, so these must be kept
    // by place and not by window.
    pane.DestroyWindow();
    CTradeReportPane again(&settings);
    again.Create(&host, place);
    EXPECT_EQ(AccountOn(again), "");
    SignIn(Client);
    EXPECT_EQ(AccountOn(again), HisStocks);
    EXPECT_EQ(again.GetOrderGrid().GetReport().GetFilter(), OrderFilter::Failed);
    EXPECT_EQ(again.GetOrderGrid().GetSorting(), -7);

    ASSERT_TRUE(bar.Choose(TestTrading::StockAccount, AccountChoice::Look)); // as by an order
    EXPECT_EQ(AccountOn(again), TestTrading::StockAccount);
    auto& setting = *DealMgr()->GetTradeSetting();
    // While the views are not tied together, the pane may go its own way. When they are tied
    // again, it returns to the account of its bar.
    setting.SetViewSyncAccView(FALSE);
    DealMgr()->SaveTradeSetting();
    ASSERT_TRUE(again.SelectAccount(HisStocks, GX_ACCOUNT_STOCK));
    setting.SetViewSyncAccView(TRUE); // the list belongs to its window again
    DealMgr()->SaveTradeSetting();
    EXPECT_EQ(AccountOn(again), TestTrading::StockAccount);
    SignIn(WithoutStocks);
    for (auto [client, account] :
        { std::pair(WithoutStocks, "9801-0000074"), { TestTrading::User, TestTrading::StockAccount } }) {
        // Choosing a client also moves the pane, to an account of that client.
        bar.ChooseClient(client);
        EXPECT_EQ(AccountOn(again), account);
    }

    for (auto* client : { TestTrading::User, Client, WithoutStocks })
        SignOut(client);
    // Another person starts afresh: the filter and the sorting of the users before must not reach
    // him.
    SignIn(TestTrading::SigningUser); // the next user
    EXPECT_EQ(AccountOn(again), TestTrading::SigningAccount);
    EXPECT_EQ(again.GetOrderGrid().GetReport().GetFilter(), OrderFilter::All);
    EXPECT_EQ(again.GetOrderGrid().GetSorting(), 0);
}

TEST_F(ReportPane, AnAccountThatComesByItselfWaitsForTheUserAndTakesNoPressThatWasMeantForTheLast)
{
    constexpr int JumpsToReports = 8;
    constexpr UINT_PTR BlinkTimer = 9239;
    // Shows an account, stops the clock, notes that the user has looked, and moves one step on.
    // Whatever changes after that counts as newer than his look.
    auto show = [&](const char* account, int kind) {
        ASSERT_TRUE(pane.SelectAccount(account, kind));
        Settle();
        HoldClock(GetWallTime());
        NoteLook();
        MoveClock(1);
    };
    CQocMgr services;
    // Lets an order's notice carry the pane to the report by itself.
    services.LoginSetting()->SetActReportAuto(JumpsToReports);
    // The order comes from another window, so the pane has not caused the notice itself.
    DeskWnd elsewhere;
    auto order = Resting("FITX*1.TF");
    elsewhere.Send(order);
    Await([&] { return DealMgr()->GetTradeCenter()->GetListed(order.account).Find(order.OID); });
    Services().Set(&services);
    pane.SetCapture(); // as while he chooses from a menu
    show(TestTrading::StockAccount, GX_ACCOUNT_STOCK);
    // The timer message is sent by hand instead of waiting for the timer. While the mouse is
    // captured it must not change the account.
    pane.SendMessage(WM_TIMER, BlinkTimer);
    EXPECT_EQ(AccountOn(pane), TestTrading::StockAccount);
    ReleaseCapture();
    EXPECT_FALSE(HasJustCome(pane));
    pane.SendMessage(WM_TIMER, BlinkTimer);
    EXPECT_EQ(AccountOn(pane), TestTrading::FuturesAccount);
    // The account has changed by itself since the user looked, so a press now may have been meant
    // for the one before.
    EXPECT_TRUE(HasJustCome(pane));
    // The services live in this function and must be taken out before they are destroyed.
    Services().Set(static_cast<CQocMgr*>(nullptr));

    show(TestTrading::StockAccount, GX_ACCOUNT_STOCK);
    // Choosing the account that is already shown changes nothing, so nothing has just come.
    AccountChoice("", { "bar" }, { GX_ACCOUNT_STOCK }).Choose(TestTrading::StockAccount);
    EXPECT_FALSE(HasJustCome(pane));
    AccountChoice("", { "bar" }, { GX_ACCOUNT_FUTOPT }).Choose(TestTrading::FuturesAccount);
    EXPECT_EQ(AccountOn(pane), TestTrading::FuturesAccount);
    EXPECT_TRUE(HasJustCome(pane));
    show(TestTrading::FuturesAccount, GX_ACCOUNT_FUTOPT);
    Choose(pane, CReportPanel::AccountBox, 0);
    EXPECT_NE(AccountOn(pane), TestTrading::FuturesAccount);
    EXPECT_FALSE(HasJustCome(pane)) << "he has chosen it here himself";
    ReleaseClock();
}

TEST_F(ReportPane, APressIsNotForTheButtonThatMovesThereWhenSomebodyElseSignsIn)
{
    SignOut(TestTrading::User);
    SignIn(TestTrading::SigningUser);
    Settle();
    HoldClock(GetWallTime());
    // One login that moves the buttons and one that doesn't. The second shows that a press is not
    // held back without need.
    for (auto [client, moves] : { std::pair("K200000002", true), { "K200000004", false } }) {
        NoteLook();
        MoveClock(1);
        SignIn(client);
        EXPECT_EQ(HasJustCome(pane), moves) << client;
    }
    ReleaseClock();
}

TEST_F(ReportPane, AFilterThatComesBackWithItsListIsNamed)
{
    const TradePlace filtered { "page", "bar" }, other { "other page", "bar" };
    // Stores a filter for one of the two places before a list is created there.
    DealMgr()->GetTradeService()->GetPlaces().Set(filtered.name, "filter", "3");
    auto captionIn = [&](const TradePlace& place) {
        // A new list for each call, so the caption can only come from what was stored.
        CQuickReportPane list;
        EXPECT_TRUE(list.CreateView(&host, { .place = place, .layout = LayoutStockOrders }));
        CString caption;
        list.GetDlgItemText(CQuickReportPane::StatusButton, caption);
        return caption;
    };
    EXPECT_EQ(captionIn(filtered), "失敗委託");
    EXPECT_EQ(captionIn(other), "狀態");
}

TEST_F(ReportPane, ALongRefusalTakesOnlyTheRoomThatTheOtherColumnsLeave)
{
    auto order = Place(Resting("2317.TW"));
    Place(Resting("2888.TW", 400, GX_BS_SELL)); // more than is held
    pane.SetDockSide(true); // where the message stands before the buttons
    // Changes the width, lets the layout and the painting finish, and measures the message column
    // of the top row, where the refused order stands.
    auto measure = [&](int width) {
        pane.MoveWindow(0, 0, width, 500);
        Settle();
        orders.UpdateWindow();
        app.Pump();
        return CellOf(0, ReportField::Error).Width();
    };
    int narrow = measure(420);
    // The buttons must stay within the pane, however long the message is.
    EXPECT_LE(CellOf(RowOf(order), ReportField::Actions).right, 420);
    KeepPicture(pane, "refused-at-the-side");
    EXPECT_GT(measure(1600), narrow + 40);
    // The width depends on the room alone, not on how wide the pane has been before.
    EXPECT_EQ(measure(420), narrow);
}

TEST_F(ReportPane, AsksAgainAfterAGapForListsThatAreLate)
{
    auto order = Place(Resting("2317.TW"));
    // The first lists after the gap are old, so asking once is not enough.
    trading.broker.SetFault({ .kind = FaultKind::Stale, .page = "eQuery*", .hits = 4 });
    // The lines that report the fill are lost for good, which leaves the lists as the only way to
    // learn of it.
    trading.broker.SetFault({ .kind = FaultKind::LostLine, .hits = -1 });
    trading.Fill("2317", order.price);
    // Tells the program that the connection was interrupted and that a fill may have been missed.
    GXP_NOTIFY gap { .tsid = DealMgr()->GetActServiceTSID(), .code = GXP_STATE_RECONNECTED, .hasFill = true };
    GetTradeHub()->SendMessage(WM_TRADESESSION, gap.kind, reinterpret_cast<LPARAM>(&gap));
    EXPECT_TRUE(Await([&] { return CompareWithBooks().empty(); })) << CompareWithBooks();
}

TEST_F(ReportPane, TellsThatAnOrderHasReachedTheExchangeHoweverLongItWasOnItsWay)
{
    auto order = Place(Resting("2317.TW"));
    EXPECT_TRUE(Await([&] { return Shown(order).result.GetStatusText().Find("委託傳送中") >= 0; }));
    // The condition is never true, so this lets the full 2.5 seconds pass.
    app.PumpUntil([] { return false; }, 2500);
    trading.broker.Advance(1000);
    EXPECT_TRUE(Await([&] { return Shown(order).result.GetStatusText().Find("委託成功") >= 0; }));
}

TEST_F(ReportPane, SaysWhenItMayBeOutOfDateAndCatchesUpWhenShown)
{
    auto order = Place(Resting("2317.TW"));
    // Each query now fails with 502. The rows must stay, with a word that they may be old.
    trading.broker.SetFault({ .kind = FaultKind::Status, .value = "502", .hits = -1 });
    orders.Requery();
    Settle();
    EXPECT_NE(orders.GetTrouble(), "");
    EXPECT_GE(RowOf(order), 0);
    KeepPicture(pane, "trouble");
    trading.broker.ClearFaults();
    user.Click(*pane.GetDlgItem(CReportPanel::QueryButton));
    Settle();
    EXPECT_EQ(orders.GetTrouble(), "");
    EXPECT_TRUE(pane.GetDlgItem(CReportPanel::QueryButton)->IsWindowEnabled());

    CTradeReportDlg floating(settings);
    floating.Show(&host);
    floating.Hide();
    // Placed while the floating window is hidden, so it must catch up when it is shown again.
    auto unseen = Place(Resting("2330.TW"));
    floating.Show(&host);
    EXPECT_TRUE(Await([&] { return floating.GetPane().GetOrderGrid().GetReport().FindRow(unseen.OID) >= 0; }));
    app.Pump();
    KeepPicture(floating, "floating");
}

TEST_F(ReportPane, EqualsTheBrokersBooksAfterTwoThousandOrdersUnderFaults)
{
    for (auto kind : { FaultKind::Lost, FaultKind::Refuse, FaultKind::Cut, FaultKind::BadXml, FaultKind::Status })
        trading.broker.SetFault({ kind, kind == FaultKind::Status ? "502" : "1", "e*", "", 0, -1, 0.02 });
    for (auto kind : { FaultKind::LostLine, FaultKind::DupFill, FaultKind::Reorder, FaultKind::CutReport })
        trading.broker.SetFault({ kind, "", "*", "", 0, -1, 0.05 });
    std::mt19937 random(11);
    for (int count = 0; count < 2000;) {
        // One batch in three is a single order, the others have 1 to 60.
        std::vector<COrder> batch(random() % 3 ? 1 + random() % 60 : 1);
        // Two to six shares, so that taking one away still leaves an order.
        for (auto& order : batch)
            order = Resting(random() % 2 ? "2888.TW" : "2317.TW", 2 + random() % 5, GX_BS_BUY, GX_TT_INTRADAYODD);
        count += static_cast<int>(batch.size());
        auto sent = Send(batch).back();
        app.Pump();
        // Draws one of the first forty rows and leaves out those that can't be ticked.
        if (int row = static_cast<int>(random() % 40); orders.GetReport().CanTick(row)) {
            auto order = orders.GetReport().GetRowOrder(row);
            // The new quantity includes what is filled: with 2 filled and 3 open it is 4.
            order.newQty = order.GetFilledQty() + order.GetOpenQty() - 1;
            Send({ order }, random() % 2 ? AUTH_CANCEL : AUTH_CHANGEQTY);
        }
        if (random() % 8 == 0) {
            trading.Fill(CodeOf(sent.symbol).Std(), sent.price);
            // The price is cleared after each fill, and the next fill sets its own.
            trading.broker.ClearPrices();
        }
        if (random() % 30 == 0) {
            trading.SignOut();
            while (!trading.SignIn(TestTrading::User)) { } // the faults hit logins, too
            DealMgr()->UpdateAccount();
        }
    }
    // Without enough hits the run would say little about faults.
    EXPECT_GT(trading.broker.FaultHits(), 100);
    trading.broker.ClearFaults();

    // Nobody presses the query button.
    int compared = -1;
    Await([&] {
        int version = orders.GetReport().GetVersion() + fills.GetReport().GetVersion();
        // Comparing thousands of rows is slow, so it is done only when a grid has changed since
        // the last try. The exchange stores the new version and gives back the old one.
        return std::exchange(compared, version) != version && CompareWithBooks().empty();
    });
    EXPECT_EQ(CompareWithBooks(), "");
    EXPECT_GT(orders.GetReport().GetRowCount(), 1500);
    EXPECT_GT(fills.GetReport().GetRowCount(), 200);
    std::set<std::string> names;
    for (auto& order : trading.broker.Orders())
        EXPECT_TRUE(order.clientId.empty() || names.insert(order.clientId).second) << "twice: " << order.clientId;
}
