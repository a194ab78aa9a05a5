/*
 * Drives the order bar and the dialogs around it by keys, clicks and choices against a simulated
 * broker, and checks what the form shows, what the broker gets and what the user is asked or told.
 * The fixture opens a bar in the window of the desk; its helpers load orders, take clicked prices
 * and enter text, and Shown reads the order of the form back. Answers to dialogs, and whatever has
 * to happen while an order is on its way, are registered before the key that sends it. Settings,
 * quotes and the clock are shared, so a test sets what it depends on.
 */
#include "libs/orders/forms/OrderForm.h"

#include "libs/market/Exchanges.h"
#include "libs/orders/forms/OrderModify.h"
#include "libs/orders/forms/OrderQuotes.h"
#include "libs/orders/forms/TradeViewDialogs.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderGate.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/tests/Desk.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeUtility.h"
#include "libs/quotes/PriceAge.h"
#include "platform/gdi/shade.h"
#include "platform/testing/clock.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/hand.h"
#include "platform/win/scheme.h"

namespace {

using Form = COrderForm;

// Helpers that find a control by its id alone note a look first, as if the user had seen the form.
// PressSend goes without it, so that the tests of hasty keys can see an order held back.
struct Bar : Desk {
    Bar()
    {
        OpenIn("");
        window.SetActiveWindow();
    }
    // A test may have turned the window dark.
    ~Bar() override { SetWindowScheme(window, ColorScheme::Light); }

    // Destroys the bar and sets it up again under a name. Entries are remembered by that name: the
    // same one brings back what was left there, and a new one begins empty. It therefore has to be
    // set before the bar is set up.
    void OpenIn(const char* name)
    {
        bar.DestroyWindow();
        bar.m_window = name;
        CTradeUtility::SetupTradeBar("", &bar, &window, { "bar", "" }, CTradeBar::InView, TRUE);
        bar.MoveWindow(0, 0, 1100, bar.GetMinMaxSize(1100).cy);
    }

    // Looks in the topmost child of the holder, which is the form on view. Look a control up again
    // after a change of page, since another form may be on top. The cast throws if the control is
    // of another kind.
    static CFormControl& Control(CWnd& holder, UINT id)
    {
        return dynamic_cast<CFormControl&>(*holder.GetTopWindow()->GetDlgItem(static_cast<int>(id)));
    }
    CFormControl& Control(UINT id)
    {
        NoteLook(); // its tests press faster than a hand
        return Control(bar, id);
    }
    void PressSend() // by a key: the button may lie beyond the edge of the screen
    {
        Control(bar, Form::SendId).Focus();
        user.Key(VK_RETURN);
    }
    void ClickPart(CFormControl& control, int part) { user.Click(control, control.GetPartRect(part).CenterPoint()); }
    // The typed text takes the place of what stood in the field. With an empty text nothing is
    // typed and the field just gets the focus.
    void Enter(UINT id, const char* text)
    {
        Control(id).Focus();
        user.Type(text);
    }
    // This is the order of the form itself, not a copy, so copy it to compare it with a later
    // state.
    const COrder& Shown() { return *bar.GetActiveTradeDlgInterface()->GetOrder(); }
    // The page has to turn first, since the helper that loads the order is that of the active
    // page.
    void Load(const COrder& order)
    {
        bar.ChangeTrade(CTradeUtility::TransTTToTradeType(order.tradeType));
        EXPECT_TRUE(bar.GetActiveTradeDlgDealHelper()->LoadOrder(&order, FALSE));
    }
    // Calls the handler of the box directly, without opening its list. The boxes are numbered from
    // FirstTermId in the order of the terms.
    void Choose(OrderTicket::Term term, int value)
    {
        dynamic_cast<CChoiceBox&>(Control(Form::FirstTermId + UINT(term))).onChoice(value);
    }
    void TakePrice(const CString& symbol, GX_BS side = GX_BS_BUY, GX_TT session = GX_TT_BOARD,
        double price = 150) // that was clicked; 0: only the symbol
    {
        COrder clicked;
        clicked.tradeType = session;
        COrderUtil::SetSymbol(clicked, symbol);
        clicked.side = side;
        // GX_OT_NONE tells a clicked price from a holding, which brings an order type of its own.
        // Without it the form would take the price for an order to be loaded whole.
        clicked.orderType = GX_OT_NONE;
        clicked.price = price;
        Load(clicked);
    }
    static void LookAt(const AccInfo& account, const char* where = "bar") // in a list
    {
        // The list shares its place with the bar of the window that is named, so choosing an
        // account here is what a click in a list beside that bar does. Another name stands for
        // another window.
        AccountChoice list("", TradePlace("list", where).As(TradePlace::List), { account.kind });
        EXPECT_TRUE(list.Choose(account.id));
    }
    void ClickCell(CWnd& dialog, int row, int column)
    {
        // 102 is the table of contracts in the dialogs that choose symbols and legs.
        auto& table = dynamic_cast<CFormTable&>(*dialog.GetDlgItem(102));
        user.Click(table, table.GetCellRect(row, column).CenterPoint());
    }

    // Returns the whole drawn text that contains the outcome, or an empty one. Tests compare its
    // beginning, too, because the name of an account may stand in front of the outcome.
    CString FindTold(const char* outcome)
    {
        auto texts = DrawnTexts(*bar.GetTopWindow());
        auto told = std::ranges::find_if(texts, [&](auto& drawn) { return drawn.text.Find(outcome) >= 0; });
        return told == texts.end() ? CString() : told->text;
    }

    void SaveDefaults(int lots, GX_BS side)
    {
        setting.GetTPSettingType(GX_DEAL_STOCK)->SetDefPieces(lots);
        setting.GetTPSettingType(GX_DEAL_STOCK)->SetDefBuySell(side);
        // Saving also tells the open forms, so a bar on view may turn its side and quantity at
        // once.
        DealMgr()->SaveTradeSetting();
    }

    void SignInAt(const char* time)
    {
        // Keeps the date of the broker and sets the time of day alone. Signing in anew makes the
        // program take this time, whereas a clock that jumps during a login is believed only when
        // it is told again.
        trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " " + time));
        trading.SignOut();
        DealMgr()->UpdateAccount();
        trading.SignIn(TestTrading::User);
        DealMgr()->UpdateAccount();
    }

    static constexpr UINT SideId = Form::FirstTermId + UINT(OrderTicket::Side);
    CTradeBar bar;
};

}

// Walks through a whole order: a missing side is asked for, a step of the price is one tick down,
// and a double click sends one order. The broker's record is compared and not just the form, since
// the form could show what was never sent.
TEST_F(Bar, SendsWhatWasTypedOncePerDoubleClick)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm; // and nothing is cleared
    KeepPicture(bar, "bar-empty");
    Enter(Form::SymbolId, "2317");
    user.Click(Control(Form::SendId));
    // The form names the first thing that is missing instead of sending with a side of its own.
    EXPECT_TRUE(ShowsText(*bar.GetTopWindow(), "請填入買賣別"));
    ClickPart(Control(SideId), 0);
    ClickPart(Control(Form::PriceId), CEntryBox::Down);
    Enter(Form::QuantityId, "2");
    KeepPicture(bar, "bar-stock");
    auto price = dynamic_cast<CEntryBox&>(Control(Form::PriceId)).GetNumber().value();
    EXPECT_EQ(price, GetTradeHub()->GetPriceNow("2317.TW") - 0.5);

    // The second click of the pair must not send the order once more, although no setting clears
    // the form.
    user.DoubleClick(Control(Form::SendId), TestUser::CenterOf(Control(Form::SendId)));
    ASSERT_EQ(CountOrders(), 1);
    EXPECT_EQ(std::tuple(LastOrder().symbol, LastOrder().side, LastOrder().original, LastOrder().price),
        std::tuple("2317", "B", 2, broker::Decimal(price)));
    KeepPicture(bar, "bar-sent");

    Control(Form::SendId).Focus();
    // KF_REPEAT << 16 sets bit 30, which marks a key that was down already. A Return that is held
    // down sends nothing new.
    Control(Form::SendId).PostMessage(WM_KEYDOWN, VK_RETURN, KF_REPEAT << 16);
    app.Pump();
    EXPECT_EQ(CountOrders(), 1);
}

// Entries that can't be read or are out of range stop the order instead of being rounded or cut.
// The order is loaded anew for each typo, so that a single field is wrong at a time.
TEST_F(Bar, SendsNothingThatItsFieldsDoNotSay)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    // 17x isn't a number as typed, 175.3 lies between two ticks, 9999 is beyond the limits, and
    // the last quantity is larger than 32 bits hold. The code has one digit more than a known one.
    std::pair<UINT, const char*> typos[] = { { Form::PriceId, "17x" }, { Form::PriceId, "175.3" },
        { Form::PriceId, "9999" }, { Form::QuantityId, "1.0004" }, { Form::QuantityId, "-1" },
        { Form::QuantityId, "500" }, { Form::QuantityId, "99999999999" }, { Form::SymbolId, "23170" } };
    for (auto [id, text] : typos) {
        Load(Make("2317.TW"));
        Enter(id, text);
        Control(Form::SendId).OnKey(VK_RETURN, false);
        EXPECT_EQ(CountOrders(), 0) << text;
    }
    // Half a share can be bought by amount and sold as shares, but not bought as shares.
    struct {
        GX_BS side;
        int isByAmount;
        bool isTaken;
    } fractions[] = { { GX_BS_BUY, 0, false }, { GX_BS_BUY, 1, true }, { GX_BS_SELL, 0, true } };
    for (auto& [side, isByAmount, isTaken] : fractions) {
        OrderTicket ticket({ "fractions", "" });
        ticket.Reset(BarOverseas, "");
        ticket.SetSymbol("AAPL.US");
        ticket.Set(OrderTicket::Side, side);
        ticket.Set(OrderTicket::Method, isByAmount);
        ticket.SetUnits(1.5);
        EXPECT_EQ(ticket.FindFault() == ORDER_VALID, isTaken) << static_cast<char>(side) << isByAmount;
    }
    // An account that isn't among those of the user must not be replaced by one that is.
    auto foreign = Make("2317.TW");
    foreign.account = "9800-9999999";
    Load(foreign);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 0);
}

// A first click selects the whole text, so that typing replaces it, and a second one places the
// caret. The test covers fields that have the focus already, that got it from the Tab key and that
// lost it to a choice in between.
TEST_F(Bar, AClickTakesTheWholeTextAndANumberHasNoLetters)
{
    auto click = [&](UINT id) { user.Click(dynamic_cast<CEntryBox&>(Control(id)).GetEdit()); };
    click(Form::SymbolId);
    user.Type("2317");
    click(Form::SymbolId);
    user.Type("2330");
    EXPECT_EQ(Shown().symbol, "2330.TW") << "also where the focus was already";
    // The second click drops the selection, so Backspace takes one character: 2330 becomes 233,
    // which is no symbol, and the 0 that follows completes it again.
    click(Form::SymbolId);
    click(Form::SymbolId);
    user.Key(VK_BACK);
    EXPECT_EQ(Shown().symbol, "") << "of one character";
    user.Type("0");
    click(Form::PriceId);
    // The x is dropped while typing, which leaves 178.5.
    user.Type("17x8.5");
    EXPECT_EQ(std::pair(Shown().symbol, Shown().price), std::pair(CString("2330.TW"), 178.5));
    dynamic_cast<CEntryBox&>(Control(Form::QuantityId)).Focus();
    click(Form::QuantityId);
    user.Type("3");
    EXPECT_EQ(Shown().GetQty(), 3000) << "also where the Tab key had led to it";
    click(Form::QuantityId);
    ClickPart(Control(SideId), 1);
    click(Form::QuantityId);
    user.Type("5");
    EXPECT_EQ(Shown().GetQty(), 5000) << "not 35 lots, where he has chosen the side in between";

    Enter(Form::PriceId, "180");
    // The arrow takes the focus to the quantity. The 5 replaces the number there and doesn't join
    // the 180 of the price.
    ClickPart(Control(Form::QuantityId), CEntryBox::Up);
    user.Type("5");
    EXPECT_EQ(std::pair(Shown().GetQty(), Shown().price), std::pair(5000., 180.)) << "not at 1805";
}

// While a menu is open another program may send a symbol. The chosen quantity then counts if the
// symbol is the same as before, and is dropped if it is another.
TEST_F(Bar, AChoiceFromAMenuIsForTheSymbolThatStoodThere)
{
    TakePrice("2330.TW");
    auto chooseQuantity = [&](const char* symbol) { // which has come meanwhile
        // Runs once a menu is open. ClickPart below doesn't return until that menu is closed, so
        // this has to be prepared before it.
        Later choice(menu_tracker::IsAnyOpen, [&] {
            TakePrice(symbol);
            user.Key(VK_DOWN);
            user.Key(VK_RETURN);
        });
        ClickPart(Control(Form::QuantityId), CEntryBox::More);
        return Shown().GetQty();
    };
    // Down and Return choose two lots. For 2317 the choice is lost and the usual lot stays.
    EXPECT_EQ(chooseQuantity("2330.TW"), 2000);
    EXPECT_EQ(chooseQuantity("2317.TW"), 1000);
}

// With splitting on, a quantity above the largest piece is still stepped by one lot: 1200 becomes
// 1201 and not a multiple of 499. Switching the splitting off leaves the quantity as it is, and
// the next step goes on from there.
TEST_F(Bar, AStepOfAQuantityThatLeavesInPiecesNeverJumps)
{
    setting.SetSplit(TRUE);
    setting.SetSplitVol(499);
    Load(Make("2888.TW", GX_BS_BUY, 1200));
    struct {
        int part, isSplit, lots;
    } steps[] = { { CEntryBox::Up, TRUE, 1201 }, { CEntryBox::Down, TRUE, 1200 }, { CEntryBox::Down, FALSE, 1199 } };
    for (auto& [part, isSplit, lots] : steps) {
        setting.SetSplit(isSplit); // he may switch it off meanwhile
        ClickPart(Control(Form::QuantityId), part);
        EXPECT_EQ(Shown().GetQty(), 1000 * lots);
    }
}

// Five lots leave as 2, 2 and 1, and the broker refuses the second row. The form then offers the 2
// lots that weren't taken, or one lot where the setting clears the quantity.
TEST_F(Bar, OfAnOrderThatIsTakenInPartOnlyTheRestCanBeSentAgain)
{
    setting.SetSplit(TRUE);
    setting.SetSplitVol(2);
    for (auto [symbol, clears, lots] :
        { std::tuple("2888.TW", 0, 2), { "2317.TW", +OptionClearQty, 1 }, { "2454.TW", +OptionClearSide, 2 } }) {
        setting.OrderOptions[WordStock] = OptionNoConfirm | clears;
        // Opened under the name of the symbol, so that nothing of the former case comes back.
        OpenIn(symbol);
        Load(TestDealing::MakeResting(symbol));
        Enter(Form::QuantityId, "5");
        trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "2", .page = "eMultiOrder" });
        modal.AnswerNext(IDOK);
        Control(Form::SendId).OnKey(VK_RETURN, false);
        EXPECT_EQ(Shown().GetQty(), 1000 * lots) << symbol;
    }
}

// While quotes aren't live no price is put in, neither by choosing a side or symbol nor by a step.
// As soon as they are live again, a step finds a price to begin with.
TEST_F(Bar, OldQuotesLeaveThePriceToTheUser)
{
    SetQuotesLive(false);
    OrderTicket ticket({ "ticket", "" });
    ticket.Reset(BarStock, "");
    for (auto side : { GX_BS_BUY, GX_BS_SELL }) {
        ticket.Set(OrderTicket::Side, side);
        ASSERT_TRUE(ticket.SetSymbol("2330.TW"));
        ticket.StepPrice(1);
        EXPECT_FALSE(ticket.GetPrice());
    }
    EXPECT_NE(ticket.FindFault(), ORDER_VALID);
    SetQuotesLive(true);
    ticket.StepPrice(1);
    EXPECT_TRUE(ticket.GetPrice());
}

// Two bars show the same price, but in the second one it was typed. When the day changes the first
// one takes the present price, and the second one keeps what its user entered.
TEST_F(Bar, APriceThatNobodyEnteredIsOfToday)
{
    CTradeBar other;
    CTradeUtility::SetupTradeBar("", &other, &window, { "other", "" }, CTradeBar::InView, TRUE);
    for (auto* shown : { &bar, &other }) {
        shown->ChangeTrade(BarFutures);
        Control(*shown, Form::SymbolId).Focus();
        user.Type("FITX*1");
    }
    auto last = Shown().price;
    // The same number as the bar shows by itself, so what is compared is who entered it and not
    // its value.
    Control(other, Form::PriceId).Focus();
    user.Type(FormatText("%g", last));
    GoToEveOfExDate("2330.TW");
    // Sends the message of the form's timer, rather than waiting for it.
    for (auto* shown : { &bar, &other })
        shown->GetTopWindow()->SendMessage(WM_TIMER, 1);
    EXPECT_EQ(Shown().price, GetTradeHub()->GetPriceNow(Shown().symbol));
    EXPECT_NE(Shown().price, last);
    EXPECT_EQ(other.GetActiveTradeDlgInterface()->GetOrder()->price, last);
}

// The line under the form follows the order in the lists. After the cancellation the text of
// success must be replaced by the one that the broker gives.
TEST_F(Bar, ACancelledOrderIsNotToldAsASuccess)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    auto order = Make("2317.TW");
    // Two below the market, so that the order rests and can still be cancelled.
    order.price -= 2;
    Load(order);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    auto listed = List().back();
    auto isTold = [&](const char* outcome) {
        CString told = FormatText("%s %s  %s", outcome, listed.orderNo, CTradeFormatUtil::FormatOrder(order));
        return ShowsText(*bar.GetTopWindow(), told);
    };
    app.Pump();
    EXPECT_TRUE(isTold("委託成功"));
    EXPECT_TRUE(window.Send(listed, AUTH_CANCEL));
    List();
    EXPECT_TRUE(app.PumpUntil([&] { return isTold("【示範證券】已取消"); }, 20'000));
}

// Follows one order through a smaller quantity, a new price and a fill, and then checks that its
// line goes when the next day begins. The changes are sent from the window and not from the form,
// which learns of them through the lists.
TEST_F(Bar, AResultTellsWhatBecameOfTheOrderAndLeavesWithItsDay)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    auto order = Make("2317.TW", GX_BS_BUY, 4);
    order.price -= 2;
    Load(order);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    // newQty is the quantity that stays and not what is taken off: 3 of 4 lots leave an order for
    // 3.
    auto change = [&](double lots, double price, AUTH_OPTION action) {
        auto listed = List().back();
        listed.newQty = lots * listed.GetVolUnit();
        listed.price = price;
        EXPECT_TRUE(window.Send(listed, action));
        List();
    };
    auto isTold = [&](const char* text) { return app.PumpUntil([&] { return !FindTold(text).IsEmpty(); }, 20'000); };
    change(3, order.price, AUTH_CHANGEQTY);
    EXPECT_TRUE(isTold("3 張 @ " + COrderUtil::FormatPrice(order.price)));
    change(3, order.price - 0.5, AUTH_CHANGEPRICE);
    EXPECT_TRUE(isTold("3 張 @ " + COrderUtil::FormatPrice(order.price - 0.5)));
    trading.Fill("2317", order.price - 0.5);
    List();
    EXPECT_TRUE(isTold("成交 3 張，取消 1 張"));

    // The program has to ask for the dates before it knows of the new day. Setting the clock of
    // the broker alone wouldn't remove the line.
    auto isGoneOn = [&](const char* day, const char* text) {
        trading.broker.SetTime(broker::Time::FromText(day + std::string(" 080000")));
        CComPtr<ITSRequest> dates;
        EXPECT_TRUE(GxPRequest_TDate(trading.service, &dates) && DealMgr()->HandleRequest(dates, 10));
        List();
        return app.PumpUntil([&] { return FindTold(text).IsEmpty(); }, 20'000);
    };
    EXPECT_TRUE(isGoneOn("20260106", "2317"));
    // A refused order has no entry in the lists, so its line has to go with the day on other
    // grounds than a list.
    trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
    Load(Make("2888.TW"));
    modal.AnswerNext(IDOK);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_TRUE(isTold("處理失敗  買進 灣區金控(2888)")); // he may have begun another
    EXPECT_TRUE(isGoneOn("20260107", "處理失敗"));
}

// After the close an order is taken as a reservation. When a report of a later day arrives for it,
// the same order is described as taken and no longer as reserved.
TEST_F(Bar, AReservationIsToldAsTakenOnItsDay)
{
    trading.broker.SetTime(broker::Time::FromText("20260105 150500"));
    List();
    Load(Make("2317.TW"));
    modal.AnswerNext(IDOK);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    List();
    EXPECT_NE(FindTold("預約成功"), "");
    auto& sent = window.notices.front();
    GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .account = sent.account, .accepted { {} } };
    // The report finds its order by these ids, which are those of the order that was sent.
    notice.accepted[0].cid = sent.CID;
    notice.accepted[0].oid = sent.OID;
    // A date far ahead, so that this report counts as newer than what the lists have brought.
    notice.accepted[0].updated = { 20991231 };
    GetTradeHub()->SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
    EXPECT_EQ(DescribeOutcome(sent, sent.account).text.Find("委託成功"), 0);
}

// A clear result is that of the account on view and goes when another is chosen. An unclear one
// stays, with its account in front, since the user still has to find out what became of the order.
TEST_F(Bar, AResultLeavesWithItsAccountUnlessItIsUnclear)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    ASSERT_GE(accounts.size(), 2u);
    Load(Make("2317.TW"));
    Control(Form::SendId).OnKey(VK_RETURN, false);
    app.Pump();
    EXPECT_EQ(FindTold("委託成功").Find("委託成功"), 0);
    LookAt(*accounts[1]);
    EXPECT_EQ(FindTold("委託成功"), "");

    LookAt(*accounts[0]);
    // The answer is lost and the lists stay old, so nothing can settle the outcome during the
    // test.
    trading.broker.SetFault({ .kind = broker::FaultKind::Lost, .page = "eOrder" });
    trading.broker.SetFault({ .kind = broker::FaultKind::Stale, .page = "eQueryAll", .hits = -1 }); // nor do lists tell
    Load(Make("2888.TW"));
    modal.AnswerNext(IDOK);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(FindTold("結果不明").Find("結果不明"), 0);
    LookAt(*accounts[1]);
    EXPECT_EQ(FindTold("結果不明").Find(accounts[0]->dispId), 0);
}

// A result that was told under the name of its account takes over the number that the order gets
// later, and goes when its client logs out. The account changes while the order is on its way,
// which is why the text begins with the name.
TEST_F(Bar, AResultBearsTheLatestNumberOfItsOrderAndLeavesWithItsClient)
{
    constexpr auto Other = "K200000002";
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    ASSERT_TRUE(trading.SignIn(Other));
    DealMgr()->UpdateAccount();
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    auto order = TestDealing::MakeResting("2317.TW");
    order.SetAccount(*accounts.back());
    Load(order);
    // Runs inside the sending, when the notice reaches the window and before the form has told the
    // result.
    window.onNotice = [&] { LookAt(*accounts.front()); }; // while it is on its way
    modal.AnswerNext(IDOK); // nobody has chosen its client
    Control(Form::SendId).OnKey(VK_RETURN, false);
    auto& sent = window.notices.front();
    EXPECT_EQ(FindTold("委託成功").Find(order.accountText), 0);

    GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .account = sent.account, .accepted { {} } };
    auto& repriced = notice.accepted[0];
    repriced.cid = sent.CID;
    repriced.oid = sent.OID;
    repriced.orderNo = "NEW01";
    repriced.updated = { 20991231 };
    GetTradeHub()->SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
    EXPECT_GE(DescribeOutcome(sent, "").text.Find("NEW01"), 0);

    // The client who leaves is that of the order; the first one stays signed in and must not be
    // shown the result.
    GxPLogout(trading.service, Other);
    DealMgr()->UpdateAccount();
    EXPECT_TRUE(app.PumpUntil([&] { return FindTold("委託成功").IsEmpty(); }, 20'000));
}

// The broker answers the second order with the refusal of the first one but has taken it. No
// success is told until a list shows the order, and then the refusal has to give way.
TEST_F(Bar, ARefusalLeavesWhenTheBrokerHasTheOrderAfterAll)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    for (auto fault : { broker::FaultKind::RowError, broker::FaultKind::Repeat }) { // the first refusal comes again
        trading.broker.SetFault({ .kind = fault, .value = "1", .page = "eOrder" });
        Load(TestDealing::MakeResting("2330.TW"));
        modal.AnswerNext(IDOK);
        Control(Form::SendId).OnKey(VK_RETURN, false);
        EXPECT_EQ(FindTold("委託成功"), "");
    }
    // One order out of two sent: the first was really refused.
    EXPECT_EQ(List().size(), 1u); // as after its report
    EXPECT_TRUE(app.PumpUntil([&] { return !FindTold("委託成功").IsEmpty(); }, 20'000));
}

// An account that is chosen in a list turns a form in which just a code stands. Once a holding, a
// side, a quantity or a clicked price has been entered, the order keeps its account until the form
// is cleared or another account is chosen in the form itself.
TEST_F(Bar, AnOrderThatIsBegunStaysWithItsAccountUnlessAnotherIsChosenInIt)
{
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    ASSERT_GE(accounts.size(), 2u);
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    // Has the same name and window as the first bar, so what the list does to one of them must not
    // reach the begun order of the other.
    CTradeBar twin; // of another page, which the list turns
    CTradeUtility::SetupTradeBar("", &twin, &window, { "bar", "" }, CTradeBar::InView, TRUE);
    auto chooseInList = [&](int number) {
        LookAt(*accounts[static_cast<std::size_t>(number)]);
        return Shown().account;
    };
    const std::pair<const char*, std::function<void()>> entries[] = {
        { "a holding", [&] { Load(Make("2317.TW")); } },
        { "a side", [&] { ClickPart(Control(SideId), 1); } },
        { "a quantity", [&] { Enter(Form::QuantityId, "3"); } },
        { "a price", [&] { TakePrice("2317.TW", GX_BS_NONE); } },
    };
    for (auto& [what, enter] : entries) {
        Enter(Form::SymbolId, "2317");
        EXPECT_EQ(chooseInList(1), accounts[1]->id) << "a code alone";
        EXPECT_EQ(chooseInList(0), accounts[0]->id) << "a code alone";
        enter();
        EXPECT_EQ(chooseInList(1), accounts[0]->id) << what;
        // Neither new settings nor another clicked price may move the begun order to the account
        // of the list.
        DealMgr()->SaveTradeSetting();
        TakePrice("2317.TW", GX_BS_BUY, GX_TT_BOARD, 180);
        EXPECT_EQ(Shown().account, accounts[0]->id) << what;
        // Clearing ends the order, and the form then shows the account that the list had turned to
        // meanwhile.
        user.Click(Control(Form::ClearId));
        EXPECT_EQ(Shown().account, accounts[1]->id) << what;
    }
    chooseInList(0);
    TakePrice("2317.TW", GX_BS_BUY, GX_TT_BOARD, 180);
    chooseInList(1);
    // The order is for the first account while the list shows the second, so the user is asked
    // although confirmations are off.
    modal.AnswerNext(IDOK); // the list shows another
    PressSend();
    DealMgr()->SaveTradeSetting();
    EXPECT_EQ(LastOrder().account, accounts[0]->id);
    EXPECT_EQ(Shown().account, accounts[0]->id);
    // A choice in the box of the form counts at once, also for a begun order.
    dynamic_cast<CChoiceBox&>(Control(Form::AccountId)).onChoice(1);
    EXPECT_EQ(Shown().account, accounts[1]->id);

    setting.OrderOptions[WordStock] = OptionNoConfirm;
    // Once sent, the order is begun no longer, whether it was sent at once or after a change and a
    // question. The next code alone follows the list again.
    for (int other : { 0, 1 }) {
        TakePrice("2317.TW", GX_BS_BUY, GX_TT_BOARD, 180);
        if (other) {
            Enter(Form::QuantityId, "3");
            modal.AnswerNext(IDOK); // only a list has turned the form
        }
        PressSend();
        Enter(Form::SymbolId, "2330");
        EXPECT_EQ(chooseInList(other), accounts[static_cast<std::size_t>(other)]->id) << "a code alone again";
    }
}

// When the client of an order logs out, the order waits for him with its entries, and sending is
// stopped. As soon as somebody signs in after all have left, the entries are gone, so that they
// don't pass from one user to the next.
TEST_F(Bar, ALogoutTakesOnlyTheAccountAndTheNextUserFindsNothing)
{
    constexpr auto Other = "K200000002";
    auto signIn = [&](const char* client) {
        ASSERT_TRUE(trading.SignIn(client));
        DealMgr()->UpdateAccount();
    };
    auto signOut = [&](const char* client) {
        GxPLogout(trading.service, client);
        DealMgr()->UpdateAccount();
    };
    signIn(Other);
    auto order = Make("2317.TW", GX_BS_SELL, 3);
    order.SetAccount(*DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK).back());
    Load(order);
    Choose(OrderTicket::Condition, GX_COND_IOC);
    // The account is left out, as it is compared separately.
    auto entered = [&] {
        return std::tuple(Shown().symbol, Shown().side, Shown().GetQty(), Shown().price, Shown().timeInForce);
    };
    auto before = entered();
    signOut(Other);
    LookAt(*DealMgr()->GetDefaultAccount(GX_DEAL_STOCK));
    // The form asks for an account by its text, but its order still names the one it was begun
    // for.
    auto isWaiting = [&] { // for him
        return ShowsText(Control(Form::AccountId), "請選擇交易帳號")
            && std::pair(Shown().account, entered()) == std::pair(order.account, before);
    };
    EXPECT_TRUE(isWaiting());
    // Sending must not fall back on the default account of the client who is still there.
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 0);
    signIn(Other);
    EXPECT_EQ(std::pair(Shown().account, entered()), std::pair(order.account, before));

    // Both leave and the one who signed in first returns: the order is still there for the other,
    // who hasn't come yet.
    signOut(TestTrading::User);
    signOut(Other);
    signIn(TestTrading::User); // who signed in first before
    EXPECT_TRUE(isWaiting());
    // Now a session has ended in which the order was waiting, and it isn't brought back even for
    // its own client.
    signOut(TestTrading::User);
    signIn(Other);
    EXPECT_EQ(std::pair(Shown().account, Shown().symbol), std::pair(order.account, CString()));

    signOut(Other);
    signIn(TestTrading::User);
    signIn(Other);
    Load(Make("2330.TW", GX_BS_SELL, 17));
    // The order is kept by a page that isn't on view when both clients leave, which must empty it
    // as well.
    bar.ChangeTrade(BarFutures, TRUE);
    for (auto* client : { TestTrading::User, Other })
        signOut(client);
    signIn(Other);
    bar.ChangeTrade(BarStock, TRUE);
    EXPECT_EQ(Shown().symbol, "") << "also who was signed in beside him";
}

// What is entered is kept by page name and by group of markets. The test leaves a sale on one page
// and a purchase on another, goes back and forth, and expects the same side, quantity and order
// type.
TEST_F(Bar, EachPageAndWindowOfItComesBackAsItWasLeft)
{
    auto entered = [&] { return std::tuple(bar.GetTrade(), Shown().symbol, Shown().side, Shown().GetQty()); };
    OpenIn("page 1");
    Load(Make("2317.TW", GX_BS_SELL, 7));
    Choose(OrderTicket::OrderType, GX_OT_SHORT);
    auto sale = entered();
    // The second argument turns the group as well, and the group just opened shows an empty form
    // of its own.
    bar.ChangeTrade(BarFutures, TRUE); // with its group
    EXPECT_EQ(entered(), std::tuple(BarFutures, "", GX_BS_NONE, 1));
    bar.ChangeTrade(BarStock, TRUE);
    EXPECT_EQ(entered(), sale);

    OpenIn("page 2");
    EXPECT_EQ(Shown().symbol, "");
    Load(Make("FITX*1.TF", GX_BS_BUY, 2));
    auto purchase = entered();
    OpenIn("page 1");
    EXPECT_EQ(std::pair(entered(), Shown().orderType), std::pair(sale, GX_OT_SHORT));
    OpenIn("page 2");
    EXPECT_EQ(entered(), purchase);
    bar.ZoltTabChanged();
    EXPECT_EQ(entered(), purchase);

    // Clearing also empties what is remembered, so that the order doesn't return with its page.
    user.Click(Control(Form::ClearId));
    OpenIn("page 1");
    OpenIn("page 2");
    EXPECT_EQ(Shown().symbol, "");
}

// Turning through the other markets and back keeps the order for stocks, which can then be sent.
// The pages that were just looked at must show no side and their usual quantity, whether the user
// turned them or the program did.
TEST_F(Bar, ALookAtAnotherMarketLeavesNothingOfTheOrderThere)
{
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    auto choosePage = [&](int page) { dynamic_cast<CChoiceBox&>(Control(Form::PagesId)).onChoice(page); };
    Enter(Form::SymbolId, "2317");
    ClickPart(Control(SideId), 1);
    Enter(Form::QuantityId, "5");
    // Ends on the page for stocks, from where the order is sent below.
    for (int page : { BarEmerging, BarFutures, BarStock })
        choosePage(page);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    ASSERT_EQ(CountOrders(), 1);
    // The usual quantity is one lot of 1000 shares for an emerging stock and one contract for
    // futures.
    for (auto [page, quantity] : { std::pair(BarEmerging, 1000.), { BarFutures, 1. } }) {
        for (bool isByUser : { true, false }) {
            isByUser ? choosePage(page) : void(bar.ChangeTrade(page, TRUE));
            EXPECT_EQ(std::pair(Shown().side, Shown().GetQty()), std::pair(GX_BS_NONE, quantity)) << page << isByUser;
            choosePage(BarStock);
        }
    }
}

// A code alone isn't a begun order and follows the account that is chosen elsewhere. With a side
// and a quantity the order comes back for the account it was entered for.
TEST_F(Bar, OnlyABegunOrderComesBackForItsOwnAccount)
{
    for (auto* client : { "K200000002", "K200000004" }) // the last one has no stocks
        ASSERT_TRUE(trading.SignIn(client));
    DealMgr()->UpdateAccount();
    auto stocks = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK),
         futures = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_FUTURES);
    CString own = stocks[0]->id;
    auto choosePage = [&](int page) { dynamic_cast<CChoiceBox&>(Control(Form::PagesId)).onChoice(page); };
    // The second value is the account that a form for stocks should show, empty for the client who
    // has none.
    for (auto& [other, his] : { std::pair(stocks[1], CString(stocks[1]->id)), { stocks.back(), stocks.back()->id },
             { futures.back(), "" } }) {
        // The quantity stands for a begun order, and the empty one for a code alone.
        for (auto* quantity : { "2", "" }) {
            LookAt(*stocks[0]);
            user.Click(Control(Form::ClearId));
            Enter(Form::SymbolId, "2317");
            if (*quantity) {
                ClickPart(Control(SideId), 0);
                Enter(Form::QuantityId, quantity);
            }
            choosePage(BarEmerging);
            LookAt(*other);
            // The page that was merely turned to has no order to protect, so it follows the list.
            EXPECT_EQ(Shown().account, his) << "nothing was entered here";
            choosePage(BarStock);
            EXPECT_EQ(std::pair(Shown().account, Shown().symbol), std::pair(*quantity ? own : his, CString("2317.TW")));
        }
    }
}

// The order is on a page that isn't on view while its client logs out. On return it still names
// his account, even though another was chosen in a list.
TEST_F(Bar, AnOrderWhoseClientHasLeftWaitsForHimOnItsPage)
{
    constexpr auto Other = "K200000002";
    ASSERT_TRUE(trading.SignIn(Other));
    DealMgr()->UpdateAccount();
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    // Copied, because the list of accounts changes with the logout.
    AccInfo own = *accounts.front(), his = *accounts.back();
    LookAt(his);
    Enter(Form::SymbolId, "2317");
    Enter(Form::QuantityId, "2");
    bar.ChangeTrade(BarFutures, TRUE);
    GxPLogout(trading.service, Other);
    DealMgr()->UpdateAccount();
    bar.ChangeTrade(BarStock, TRUE);
    LookAt(own);
    EXPECT_EQ(std::pair(Shown().account, Shown().symbol), std::pair(CString(his.id), CString("2317.TW")));
}

// Sending elsewhere, another market, another page or clearing must not change the account of the
// bar. A choice in a list of its window does, also while the bar shows another market, and a list
// in another window doesn't.
TEST_F(Bar, ItsAccountsChangeOnlyByAChoiceInItsWindow)
{
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    ASSERT_GE(accounts.size(), 2u);
    CString first = accounts[0]->id, second = accounts[1]->id;
    dynamic_cast<CChoiceBox&>(Control(Form::AccountId)).onChoice(1);
    ClickPart(Control(SideId), 1);
    auto elsewhere = Make("2317.TW");
    elsewhere.SetAccount(*accounts[0]);
    EXPECT_TRUE(window.Send(elsewhere));

    // This code turns the page to emerging stocks, and account and side have to come along.
    Enter(Form::SymbolId, CodeOf(TestDealing::EmergingStock())); // which has a page of its own
    EXPECT_EQ(
        std::tuple(Shown().market, Shown().account, Shown().side), std::tuple(GX_DEAL_EMERGING, second, GX_BS_SELL));
    bar.ChangeTrade(BarFutures);
    bar.ChangeTrade(BarOddLot);
    EXPECT_EQ(std::tuple(Shown().account, Shown().side), std::tuple(second, GX_BS_SELL));
    user.Click(Control(Form::ClearId));
    EXPECT_EQ(Shown().account, second);

    // In a list: beside the bar, also while it shows another market, or in another window.
    DeskWnd other;
    // The list belongs to the other window, so the bar isn't touched.
    LookAt(*accounts[0], "other bar");
    EXPECT_EQ(Shown().account, second);
    bar.ChangeTrade(BarFutures);
    // Chosen while futures are on view: the page for stocks takes it when it comes back.
    LookAt(*accounts[0]);
    bar.ChangeTrade(BarStock);
    EXPECT_EQ(Shown().account, first);

    // A holding that is clicked turns its form alone until it is sent.
    CTradeBar twin;
    CTradeUtility::SetupTradeBar("", &twin, &other, { "bar", "" }, CTradeBar::InView, TRUE);
    elsewhere.SetAccount(*accounts[1]);
    twin.ChangeTrade(BarStock);
    EXPECT_TRUE(twin.GetActiveTradeDlgDealHelper()->LoadOrder(&elsewhere, FALSE));
    EXPECT_EQ(twin.GetActiveTradeDlgInterface()->GetOrder()->account, second);
    EXPECT_EQ(Shown().account, first);
    // Sending for the account makes it the choice of the place, and the first bar follows.
    Control(twin, Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(Shown().account, second);
}

// A client who has no account for futures leaves a begun order with its own account and makes an
// empty form show none. Sending then asks for him to sign in, and a stock finds his account again.
TEST_F(Bar, TurnsToTheClientWhomItsUserChoosesAlsoWhereThatOneHasNoAccount)
{
    ASSERT_TRUE(trading.SignIn("K200000002")); // for stocks only
    DealMgr()->UpdateAccount();
    AccInfo his = *DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK).back();
    bar.ChangeTrade(BarFutures);
    Load(TestDealing::MakeResting("FITX*1.TF"));
    LookAt(his);
    // The order is for another account than the list shows, so the question comes and is
    // cancelled.
    modal.AnswerNext(IDCANCEL);
    user.Click(Control(Form::SendId));
    EXPECT_EQ(window.asksFor, "") << "it is begun for the other";
    EXPECT_TRUE(modal.IsDone());
    user.Click(Control(Form::ClearId));
    LookAt(his);
    EXPECT_EQ(Shown().account, "");
    user.Click(Control(Form::SendId));
    EXPECT_EQ(window.asksFor, "K200000002") << "who may have to sign in for them";
    TakePrice("2317.TW");
    EXPECT_EQ(Shown().account, his.id);
}

// At 14:10 the form chooses the session at a fixed price by itself, and at 14:35 it goes back to
// the regular one. It follows the clock as long as nobody has entered a price or chosen the
// session.
TEST_F(Bar, ItsOwnChoiceOfASessionFollowsTheClock)
{
    constexpr auto SessionId = Form::FirstTermId + UINT(OrderTicket::Session);
    SignInAt("141000");
    // Moves the time without a new login, unlike SignInAt, so that the form has to follow while it
    // is open.
    auto moveTo = [&](const char* time) {
        trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " " + time));
        List(); // a clock that jumps is believed when it is told again
        List();
    };
    auto waitFor = [&](GX_TT session) { return app.PumpUntil([&] { return Shown().tradeType == session; }, 5000); };
    Enter(Form::SymbolId, "2317");
    ASSERT_EQ(Shown().tradeType, GX_TT_FIXED);
    moveTo("143500");
    EXPECT_TRUE(waitFor(GX_TT_BOARD));
    EXPECT_EQ(Shown().price, GetTradeHub()->GetPriceNow("2317.TW"));
    KeepPicture(bar, "bar-followed");
    moveTo("141000");
    EXPECT_TRUE(waitFor(GX_TT_FIXED));

    moveTo("143500");
    EXPECT_TRUE(waitFor(GX_TT_BOARD));
    Enter(Form::PriceId, "175"); // which the other session would drop
    moveTo("141000");
    // Waits for the whole time and expects that nothing happens, since the price of 175 would be
    // lost in the other session.
    EXPECT_FALSE(waitFor(GX_TT_FIXED));
    EXPECT_EQ(Shown().price, 175);

    user.Click(Control(Form::ClearId));
    EXPECT_EQ(Shown().tradeType, GX_TT_FIXED);
    // The same session that the form shows, but now chosen by hand and therefore kept.
    dynamic_cast<CChoiceBox&>(Control(SessionId)).onChoice(GX_TT_FIXED); // by the user
    auto makeSmallWindow = [&] { return CCreateMiniDialog::CreateMiniDlg(&window, BarStock, { "mini", "" }); };
    // The small window remembers the choice beyond its end, as the next one made shows.
    auto small = makeSmallWindow();
    dynamic_cast<CChoiceBox&>(Control(*small, SessionId)).onChoice(GX_TT_FIXED);
    small.reset();
    moveTo("143500");
    EXPECT_FALSE(waitFor(GX_TT_BOARD));
    EXPECT_EQ(makeSmallWindow()->GetOrder()->tradeType, GX_TT_FIXED);
    // 24 * 3600'000 are the milliseconds of a day. A choice of session holds for the day on which
    // it was made.
    trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " 090500") + 24 * 3600'000);
    CComPtr<ITSRequest> dates;
    ASSERT_TRUE(GxPRequest_TDate(trading.service, &dates) && DealMgr()->HandleRequest(dates, 10));
    EXPECT_TRUE(waitFor(GX_TT_BOARD)); // he meant yesterday
    EXPECT_EQ(makeSmallWindow()->GetOrder()->tradeType, GX_TT_BOARD);
}

// An order that was begun before 13:30 becomes a reservation when it is sent after the close. The
// user is asked about this although confirmations are off, because he may not have seen the button
// change.
TEST_F(Bar, AnOrderThatWasBegunBeforeItsSessionEndedIsAskedAbout)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    auto moveTo = [&](const char* time) {
        trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " " + time));
        List(); // a clock that jumps is believed when it is told again
        List();
    };
    for (bool isTyping : { false, true }) {
        moveTo("132900");
        TakePrice("2317.TW");
        int before = CountOrders();
        auto& send = Control(Form::SendId);
        ASSERT_TRUE(ShowsText(send, "買進下單"));
        auto& quantity = dynamic_cast<CEntryBox&>(Control(Form::QuantityId));
        moveTo("133500");
        // The form learns of the new session by an edit or by its timer, and the question must
        // come either way.
        if (isTyping)
            quantity.onEdit();
        else
            bar.GetTopWindow()->SendMessage(WM_TIMER, 1);
        ASSERT_TRUE(ShowsText(send, "預約買進"));
        // After a refusal the same question comes again; after the consent the order leaves.
        for (auto answer : { IDCANCEL, IDOK }) {
            modal.OnNext([=](CWnd& dialog) {
                EXPECT_TRUE(ShowsText(dialog, "非交易時間，將成為預約單"));
                dialog.SendMessage(WM_COMMAND, static_cast<WPARAM>(answer));
            });
            send.OnKey(VK_RETURN, false); // he may not have seen it
        }
        EXPECT_EQ(CountOrders(), before + 1);
        // The question isn't repeated for the next order, which was begun under the new session.
        Control(Form::SendId).OnKey(VK_RETURN, false);
        EXPECT_EQ(CountOrders(), before + 2) << "now he knows";
    }
}

// A key that follows a change too closely was meant for what stood there before, and so nothing is
// sent. A click of the user's own is different: he knows what it brings, and a Return right after
// it counts.
TEST_F(Bar, WhatHasJustComeUnderTheHandIsNotSent)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    SaveDefaults(1, GX_BS_BUY);
    TakePrice("2317.TW", GX_BS_BUY, GX_TT_BOARD, 0);
    // Held so that the change and the key fall into the same moment, whatever the machine does.
    HoldClock(GetWallTime());
    user.isHurried = true;
    // Waits, lets the change happen and presses at once. Returns how many orders this has sent, so
    // 0 means that the key was held back.
    auto countSentAfter = [&](const std::function<void()>& change) {
        MoveClock(1'000'000);
        change();
        int before = CountOrders();
        PressSend();
        return CountOrders() - before;
    };
    EXPECT_EQ(countSentAfter([&] { bar.ShowWindow(SW_HIDE), bar.ShowWindow(SW_SHOW); }), 0) << "with its page";
    // A change from adding to a bucket to sending gives the same button another meaning.
    auto addToBucket = [&](int isMultiOrder) {
        bar.m_isMultiOrder = isMultiOrder;
        bar.ChangeTrade(BarStock);
    };
    addToBucket(1);
    EXPECT_EQ(countSentAfter([&] { addToBucket(0); }), 0) << "the button has added it to a list";
    bar.ChangeTrade(BarFutures);
    EXPECT_EQ(countSentAfter([&] { bar.ChangeTrade(BarStock, TRUE); }), 0) << "this one was begun before";
    // The quantity changes from 1 to 3 through settings that were saved elsewhere, just before the
    // key.
    EXPECT_EQ(countSentAfter([&] { SaveDefaults(3, GX_BS_BUY); }), 0) << "of somebody who trades beside him";
    EXPECT_FALSE(FindTold("尚未送出").IsEmpty());
    auto show = [&](const char* symbol) { TakePrice(symbol, GX_BS_NONE, GX_TT_BOARD, 0); };
    EXPECT_EQ(countSentAfter([&] { show("2330.TW"); }), 0) << "another program has sent its code";
    EXPECT_FALSE(FindTold("尚未送出").IsEmpty());
    // Nothing has changed since the last key, so the order that is now on view leaves.
    EXPECT_EQ(countSentAfter([] { }), 1);
    EXPECT_EQ(countSentAfter([&] { SaveDefaults(4, GX_BS_BUY); }), 0);
    EXPECT_FALSE(FindTold("本筆未送出").IsEmpty()) << "though it has told that the last one was taken";
    CFormButton quote;
    quote.Create(*bar.GetTopWindow(), 1);
    quote.MoveWindow(0, 90, 20, 20);
    auto click = [&](const char* symbol) {
        // Hides the bar, turns its page and changes its symbol, as the cases above do, but within
        // a click of the user. It is the click that makes the difference.
        quote.onClick = [=, this] {
            bar.ShowWindow(SW_HIDE), bar.ShowWindow(SW_SHOW);
            bar.ChangeTrade(BarFutures), bar.ChangeTrade(BarStock);
            TakePrice(symbol, GX_BS_BUY, GX_TT_BOARD, 0);
        };
        user.Click(quote, { 10, 10 });
    };
    EXPECT_EQ(countSentAfter([&] { click("2317.TW"); }), 1) << "he knows what his click has brought";
    int before = CountOrders();
    // A shorter wait than before: two clicked orders in quick succession are both meant.
    MoveClock(200'000);
    click("2330.TW");
    PressSend();
    EXPECT_EQ(CountOrders(), before + 1) << "at once another one";
    setting.OrderOptions[WordOverseas] = OptionNoConfirm;
    EXPECT_EQ(countSentAfter([&] { click("AAPL.US"); }), 1) << "whose market opens at night";
    ReleaseClock();
}

// A clicked price replaces price and symbol and leaves the currency, price type, order type,
// offset and condition that the user has chosen. What merely came with a former order isn't his
// choice and may go.
TEST_F(Bar, ANewPriceChangesNothingElseThatWasChosen)
{
    auto& texts = DealMgr()->GetConfigObject().texts;
    // Offers the long valid price type, which the choice below needs. The text is shared and is
    // put back further down.
    auto before = std::exchange(texts["TradeDefault"], "<TradeDefault LongValid='1'/>");
    bar.ChangeTrade(BarOverseas);
    Enter(Form::SymbolId, "AAPL");
    Choose(OrderTicket::Settlement, 1);
    Choose(OrderTicket::PriceType, GX_PT_LONGVALID);
    ASSERT_EQ(Shown().priceType, GX_PT_LONGVALID);
    TakePrice("AAPL.US");
    EXPECT_EQ(std::tuple(Shown().price, Shown().costCurrency, Shown().priceType), std::tuple(150., 1, GX_PT_LONGVALID));
    // Clicks the word for the last trade in the form, which puts the price beside it into the
    // field.
    user.Click(*bar.GetTopWindow(), FindText(*bar.GetTopWindow(), "成交").value().rect.CenterPoint());
    EXPECT_NE(Shown().price, 150);
    EXPECT_EQ(Shown().priceType, GX_PT_LONGVALID);
    Choose(OrderTicket::Method, 1);
    TakePrice("AAPL.US");
    // With the amount chosen and none entered the quantity is 0, so that one share isn't read as
    // one dollar.
    EXPECT_EQ(std::pair(Shown().amountMode, Shown().GetQty()), std::pair(1, 0.)) << "he has entered none";
    Enter(Form::QuantityId, "500");
    TakePrice("AAPL.US");
    EXPECT_EQ(std::tuple(Shown().amountMode, Shown().GetQty()), std::tuple(1, 500.)) << "dollars";
    auto prepared = Shown();
    // The number is kept as an amount, also when it was loaded and not typed: 500 dollars must not
    // become 500 shares.
    Load(prepared); // nothing in it was chosen here
    TakePrice("AAPL.US");
    EXPECT_EQ(std::tuple(Shown().amountMode, Shown().GetQty()), std::tuple(1, 500.)) << "not shares";
    texts["TradeDefault"] = before;

    bar.ChangeTrade(BarStock);
    Enter(Form::SymbolId, "2317");
    Choose(OrderTicket::OrderType, GX_OT_MARGIN);
    TakePrice("2317.TW");
    EXPECT_EQ(Shown().orderType, GX_OT_MARGIN);
    auto held = Make("2330.TW", GX_BS_SELL);
    held.orderType = GX_OT_MARGIN;
    // The margin belongs to the holding. It stays for a price to sell the same stock and goes when
    // the clicked price is to buy.
    Load(held);
    TakePrice("2330.TW", GX_BS_SELL);
    EXPECT_EQ(Shown().orderType, GX_OT_MARGIN);
    TakePrice("2330.TW");
    EXPECT_EQ(Shown().orderType, GX_OT_CASH) << "nobody has chosen to borrow";
    Choose(OrderTicket::Side, GX_BS_SELL);
    // The usual side is to buy, but the user has chosen to sell. A click that names no side must
    // not turn this, even for another stock.
    setting.GetTPSettingType(GX_DEAL_STOCK)->SetDefBuySell(GX_BS_BUY);
    TakePrice("2330.TW", GX_BS_NONE);
    EXPECT_TRUE(Shown().IsSell());
    TakePrice("2317.TW", GX_BS_NONE);
    EXPECT_TRUE(Shown().IsSell()) << "it names no side";

    bar.ChangeTrade(BarFutures);
    Enter(Form::SymbolId, "FITX01");
    // A market price brings a condition of its own, and going back to a limit removes it. The
    // offset and the condition chosen after that are the user's and stay.
    Choose(OrderTicket::PriceType, GX_PT_MARKET);
    Choose(OrderTicket::PriceType, GX_PT_LIMIT);
    EXPECT_EQ(Shown().timeInForce, GX_COND_ROD) << "only the market price had asked for another";
    Choose(OrderTicket::Offset, GX_OFFSET_CLOSE);
    Choose(OrderTicket::Condition, GX_COND_IOC);
    TakePrice("FITX*1.TF");
    EXPECT_EQ(std::tuple(Shown().offsetType, Shown().timeInForce), std::tuple(GX_OFFSET_CLOSE, GX_COND_IOC));

    // Picks another row in the dialog of contracts, which is registered here and opened by the
    // click below.
    modal.OnNext([&](CWnd& dialog) {
        ClickCell(dialog, 1, 0);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    auto first = Shown().symbol;
    ClickPart(Control(Form::SymbolId), CEntryBox::More);
    EXPECT_NE(Shown().symbol, first);
    TakePrice("FITX*1.TF", GX_BS_SELL);
    EXPECT_EQ(std::tuple(Shown().offsetType, Shown().timeInForce), std::tuple(GX_OFFSET_CLOSE, GX_COND_IOC));
}

// The quantity of a loaded order goes on when the clicked price is for the same symbol, side and
// kind of lot. Otherwise the usual one takes its place, since 5 lots of one order say nothing
// about another.
TEST_F(Bar, ANewPriceKeepsTheQuantityOnlyForTheSameSymbolSideAndLot)
{
    // A click without a side counts as the same side. In the session for odd lots the usual
    // quantity is 1 share and not 1000.
    for (auto [symbol, side, session, quantity] : { std::tuple("2330.TW", GX_BS_BUY, GX_TT_BOARD, 5000),
             { "2330.TW", GX_BS_NONE, GX_TT_BOARD, 5000 }, { "2330.TW", GX_BS_SELL, GX_TT_BOARD, 1000 },
             { "2317.TW", GX_BS_BUY, GX_TT_BOARD, 1000 }, { "2330.TW", GX_BS_BUY, GX_TT_INTRADAYODD, 1 } }) {
        Load(Make("2330.TW", GX_BS_BUY, 5));
        TakePrice(symbol, side, session);
        EXPECT_EQ(Shown().GetQty(), quantity) << symbol << " " << side << " " << session;
    }
    Load(Make("2330.TW"));
    Choose(OrderTicket::Session, GX_TT_ODD);
    Enter(Form::QuantityId, "300");
    // The first click turns the page and the second finds it there; session and shares have to
    // stay in both cases.
    for (auto* page : { "turns", "stays" }) {
        TakePrice("2330.TW", GX_BS_BUY, GX_TT_INTRADAYODD);
        EXPECT_EQ(std::tuple(Shown().tradeType, Shown().GetQty()), std::tuple(GX_TT_ODD, 300.)) << "the page " << page;
    }
    TakePrice("2330.TW", GX_BS_SELL, GX_TT_INTRADAYODD);
    // The 300 were typed and not loaded, so they also survive another side.
    EXPECT_EQ(std::pair(Shown().side, Shown().GetQty()), std::pair(GX_BS_SELL, 300.)) << "shares that he has entered";
    bar.ChangeTrade(BarStock);
    Choose(OrderTicket::Session, GX_TT_FIXED);
    // A price of 0 means that only the symbol was clicked, and then the session that was chosen
    // stays.
    TakePrice("2317.TW", GX_BS_NONE, GX_TT_BOARD, 0);
    EXPECT_EQ(Shown().tradeType, GX_TT_FIXED);
    Load(Make("2330.TW", GX_BS_SELL));
    EXPECT_EQ(Shown().tradeType, GX_TT_FIXED) << "a holding has no session";
    // A real price belongs to its session, and this one came from the regular trade.
    TakePrice("2317.TW");
    EXPECT_EQ(std::tuple(Shown().tradeType, Shown().price), std::tuple(GX_TT_BOARD, 150.));
}

// A quantity or side that is entered before a symbol is clicked belongs to that symbol. It doesn't
// if it was entered for another stock or if the form already showed the other side for it.
TEST_F(Bar, WhatWasEnteredBeforeAClickIsForThatOne)
{
    setting.GetTPSettingType(GX_DEAL_STOCK)->SetDefBuySell(GX_BS_NONE);
    for (auto* code : { "", "2330" }) {
        for (auto usual : { GX_BS_NONE, GX_BS_BUY }) {
            setting.GetTPSettingType(GX_DEAL_STOCK)->SetDefBuySell(usual);
            user.Click(Control(Form::ClearId));
            Enter(Form::QuantityId, "5");
            Enter(Form::SymbolId, code);
            // Only with a code and a usual side does the form show a purchase, which makes the
            // clicked sale another order and brings back one lot.
            bool isOther = *code && usual != GX_BS_NONE; // than the side that was shown for it
            TakePrice("2330.TW", GX_BS_SELL);
            EXPECT_EQ(std::pair(Shown().side, Shown().GetQty()), std::pair(GX_BS_SELL, isOther ? 1000. : 5000.))
                << code;
        }
    }
    // An incomplete code such as 2 empties the symbol, but the 5 lots still belong to the stock
    // that was loaded.
    for (auto* code : { "2330", "2" }) {
        Load(Make("2330.TW", GX_BS_SELL, 5));
        Enter(Form::SymbolId, code);
        TakePrice("2317.TW", GX_BS_SELL);
        EXPECT_EQ(Shown().GetQty(), 1000) << "the number was entered for another, and " << code;
    }
    bar.ChangeTrade(BarOverseas);
    TakePrice("0700.HK");
    EXPECT_EQ(Shown().GetQty(), GetQuantityStep(Shown())) << "one lot";
    bar.ChangeTrade(BarStock);

    // Clicks a symbol without a price or side and returns the side that the form then has.
    auto follow = [&](const char* symbol, GX_TT session) {
        TakePrice(symbol, GX_BS_NONE, session, 0);
        return Shown().side;
    };
    user.Click(Control(Form::ClearId));
    Choose(OrderTicket::Side, GX_BS_SELL);
    EXPECT_EQ(follow("2330.TW", GX_TT_BOARD), GX_BS_SELL);
    EXPECT_EQ(follow("2317.TW", GX_TT_BOARD), GX_BS_SELL);
    EXPECT_EQ(follow("FITX*1.TF", TradeTypeOfBar(BarFutures)), GX_BS_SELL) << "of another market";

    // Even when the sale before purchase isn't remembered as a habit, a choice that was made just
    // before the symbol holds for it.
    setting.GetTPSettingType(GX_DEAL_STOCK)->SetSaveOT16(false);
    user.Click(Control(Form::ClearId));
    Choose(OrderTicket::OrderType, GX_OT_SELLFIRST);
    follow("2330.TW", GX_TT_BOARD);
    EXPECT_EQ(std::pair(Shown().side, Shown().orderType), std::pair(GX_BS_SELL, GX_OT_SELLFIRST));
}

// Without clearing, the side of the sent purchase stays for the next symbol; with clearing there
// is none. A side that is chosen after sending wins in both cases, also where the symbol turns the
// page.
TEST_F(Bar, ASymbolThatIsClickedAfterAnOrderHasTheSideThatWasChosenSinceOrTheOneThatIsNotCleared)
{
    for (const CString& symbol : { CString("2317.TW"), TestDealing::EmergingStock() }) {
        for (auto [clears, chosen, side] :
            { std::tuple(0, GX_BS_NONE, GX_BS_BUY), { +OptionClearAll, GX_BS_NONE, GX_BS_NONE },
                { 0, GX_BS_SELL, GX_BS_SELL }, { +OptionClearAll, GX_BS_SELL, GX_BS_SELL } }) {
            setting.OrderOptions[WordStock] = OptionNoConfirm | clears;
            Load(Make("2330.TW"));
            Control(Form::SendId).OnKey(VK_RETURN, false);
            if (chosen != GX_BS_NONE)
                Choose(OrderTicket::Side, chosen);
            TakePrice(symbol, GX_BS_NONE, TestDealing::MakeOrder(symbol).tradeType);
            EXPECT_EQ(Shown().side, side) << symbol << clears;
        }
    }
}

// A holding brings a side, a quantity and an order type, which end when another code is entered.
// What the user chooses himself, before or after, is kept for the next code.
TEST_F(Bar, WhatCameWithAHoldingIsForThatAlone)
{
    auto held = Make("2330.TW", GX_BS_SELL, 5);
    held.orderType = GX_OT_SHORT;
    Load(held);
    Enter(Form::SymbolId, "2317");
    EXPECT_EQ(Shown().orderType, GX_OT_CASH) << "nobody has chosen to sell short";
    // Margin is now the choice of the user, so the next code keeps it, unlike the short sale that
    // came with the holding.
    Choose(OrderTicket::OrderType, GX_OT_MARGIN);
    Enter(Form::SymbolId, "2330");
    EXPECT_EQ(Shown().orderType, GX_OT_MARGIN);

    SaveDefaults(1, GX_BS_BUY);
    // Before the new code the holding is still to be sold in each case. After it, the sale stays
    // if he has clicked the side or entered a quantity of his own, and otherwise the usual
    // purchase returns.
    struct {
        const char* name;
        std::function<void()> act;
        GX_BS side;
        int quantity;
    } cases[] = {
        { "nothing", [] {}, GX_BS_BUY, 1000 },
        { "a new price", [&] { TakePrice("2330.TW", GX_BS_NONE); }, GX_BS_BUY, 1000 },
        { "a look at another group",
            [&] {
                bar.ChangeTrade(BarFutures, TRUE);
                bar.ChangeTrade(BarStock, TRUE);
            },
            GX_BS_BUY, 1000 },
        { "his own side", [&] { ClickPart(Control(SideId), 1); }, GX_BS_SELL, 1000 },
        { "his own quantity", [&] { Enter(Form::QuantityId, "3"); }, GX_BS_SELL, 3000 },
    };
    for (auto& c : cases) {
        Load(Make("2330.TW", GX_BS_SELL, 17));
        c.act();
        EXPECT_EQ(Shown().side, GX_BS_SELL) << c.name;
        Enter(Form::SymbolId, "2317");
        EXPECT_EQ(std::pair(Shown().side, int(Shown().GetQty())), std::pair(c.side, c.quantity)) << c.name;
    }

    // The page for futures can't show the stock and loses its side. The one for odd lots takes the
    // stock along and keeps the sale.
    for (auto [page, side] : { std::pair(BarFutures, GX_BS_NONE), { BarOddLot, GX_BS_SELL } }) {
        Load(Make("2330.TW", GX_BS_SELL, 17));
        bar.ChangeTrade(page);
        EXPECT_EQ(Shown().side, side) << "without the stock, or with it";
    }
    Enter(Form::SymbolId, "2317");
    EXPECT_EQ(Shown().side, GX_BS_BUY);

    // Works on the ticket without a window: emptying the quantity must not turn the holding's side
    // into a choice of the user.
    OrderTicket ticket({ "emptied", "" });
    ticket.Reset(BarStock, "");
    ticket.Take(Make("2330.TW", GX_BS_SELL, 17), false);
    ticket.EmptyUnits();
    ticket.SetSymbol("2317.TW");
    EXPECT_EQ(std::pair(ticket.GetOrder().side, ticket.GetUnits()), std::pair(GX_BS_BUY, std::optional(1.)));

    // The same rule for futures: an offset that closes a position stays with that contract, and
    // one that was chosen goes on to the next.
    auto position = Make("FITX*1.TF", GX_BS_SELL);
    position.offsetType = GX_OFFSET_CLOSE;
    Load(position);
    Enter(Form::SymbolId, "FIMTX01");
    EXPECT_EQ(Shown().offsetType, GX_OFFSET_AUTO);
    Choose(OrderTicket::Offset, GX_OFFSET_CLOSE);
    Enter(Form::SymbolId, "FITX01");
    EXPECT_EQ(Shown().offsetType, GX_OFFSET_CLOSE);
}

// Turning a holding from sale to purchase starts another order, so the margin, the closing offset
// and the 17 lots or 3 contracts are dropped for the usual ones.
TEST_F(Bar, TheOtherSideOfAHoldingIsAnotherOrder)
{
    auto held = Make("2330.TW", GX_BS_SELL, 17), position = Make("FITX*1.TF", GX_BS_SELL, 3);
    held.orderType = GX_OT_MARGIN;
    position.offsetType = GX_OFFSET_CLOSE;
    for (auto& [order, usual] : { std::pair(held, 1000), { position, 1 } }) {
        Load(order);
        ClickPart(Control(SideId), 0);
        EXPECT_EQ(std::tuple(Shown().symbol, Shown().orderType, Shown().offsetType, int(Shown().GetQty())),
            std::tuple(order.symbol, GX_OT_CASH, GX_OFFSET_AUTO, usual));
    }
    setting.OrderOptions[WordStock] = OptionClearSide | OptionNoConfirm;
    SaveDefaults(1, GX_BS_SELL);
    // A held order is turned to the purchase first and then sent. The setting clears its side, and
    // the usual sale that follows must not bring the margin back.
    held.SetSide(GX_BS_BUY);
    Load(held);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(std::tuple(CountOrders(), Shown().orderType, Shown().GetQty()), std::tuple(1, GX_OT_CASH, 1000.));
}

// Twenty contracts mean the same for another month of one product, but not for a product of
// another size. FITMF01 to FITMF02 keeps them, and FITX01 goes back to 1.
TEST_F(Bar, ANumberOfContractsIsForThoseOfOneSize)
{
    bar.ChangeTrade(BarFutures);
    Enter(Form::QuantityId, "20");
    for (auto [code, units] : { std::pair("FITMF01", 20), { "FITMF02", 20 }, { "FITX01", 1 } }) {
        Enter(Form::SymbolId, code);
        EXPECT_EQ(std::pair(Shown().symbol.IsEmpty(), Shown().GetQty()), std::pair(false, double(units))) << code;
    }
    // Typed beside FITMF01, the number is for that size even after the code was spoiled and
    // another group was looked at. Typed beside an empty code, it waits for whichever contract
    // comes.
    for (auto [code, units] : { std::pair("FITMF01", 1), { "", 20 } }) { // before the look at another group
        user.Click(Control(Form::ClearId));
        Enter(Form::SymbolId, code);
        Enter(Form::QuantityId, "20");
        Enter(Form::SymbolId, "F"); // none
        bar.ChangeTrade(BarStock, TRUE);
        bar.ChangeTrade(BarFutures, TRUE);
        Enter(Form::SymbolId, "FITX01");
        EXPECT_EQ(Shown().GetQty(), units) << code;
    }
}

// Sending has to remove the order also from what the page remembers. Otherwise a turn through
// another group would bring the same 5 lots back, ready to be sent once more.
TEST_F(Bar, AnOrderThatWasSentComesBackToNoPage)
{
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    Load(Make("2317.TW", GX_BS_BUY, 5));
    auto lookElsewhere = [&] {
        bar.ChangeTrade(BarFutures, TRUE);
        bar.ChangeTrade(BarStock, TRUE);
    };
    // The clock is held so that the step below is what separates the return to the page from the
    // Return key.
    HoldClock(GetWallTime());
    lookElsewhere();
    ASSERT_EQ(Shown().GetQty(), 5000);
    MoveClock(1'000'000);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    ASSERT_EQ(CountOrders(), 1);
    // An emerging stock turns the page without a new group, which is another way to leave the page
    // for stocks.
    Enter(Form::SymbolId, CodeOf(TestDealing::EmergingStock()));
    ASSERT_EQ(bar.GetTrade(), BarEmerging);
    lookElsewhere();
    EXPECT_EQ(std::pair(Shown().symbol, Shown().GetQty()), std::pair(CString(), 1000.));
    ReleaseClock();
}

// Selling first is a choice that returns for the next sale, if the setting remembers it and the
// account allows it. A purchase or another account suspends it, and choosing another order type
// ends it.
TEST_F(Bar, WhoeverSellsFirstDoesSoAgainWhereverItIsOffered)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    auto& stocks = *setting.GetTPSettingType(GX_DEAL_STOCK);
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    ASSERT_TRUE(accounts[0]->canSellFirst && !accounts[1]->canSellFirst);
    HoldClock(GetWallTime());
    // The clock moves on before the key, as an order right after a change would be held back. The
    // broker's code for the order type is returned: 16 for selling first and 0 for cash.
    auto send = [&](GX_BS side) {
        Choose(OrderTicket::Side, side);
        MoveClock(1'000'000);
        Control(Form::SendId).OnKey(VK_RETURN, false);
        return LastOrder().orderType;
    };
    for (bool isRemembered : { true, false }) {
        stocks.SetSaveOT16(isRemembered);
        Load(TestDealing::MakeResting("2330.TW"));
        Choose(OrderTicket::OrderType, GX_OT_SELLFIRST);
        auto& account = dynamic_cast<CChoiceBox&>(Control(Form::AccountId));
        // The second account can't sell first, so the form shows cash, yet the choice comes back
        // with the first account.
        account.onChoice(1);
        EXPECT_EQ(Shown().orderType, GX_OT_CASH);
        account.onChoice(0);
        EXPECT_EQ(send(GX_BS_SELL), "16");
        Load(Make("2330.TW")); // which he has sold
        EXPECT_EQ(send(GX_BS_BUY), "0");
        TakePrice("2317.TW", GX_BS_BUY, GX_TT_BOARD, 0);
        EXPECT_EQ(send(GX_BS_SELL), isRemembered ? "16" : "0");
    }
    // This time the choice isn't remembered by the setting but still survives a look at another
    // page.
    Choose(OrderTicket::OrderType, GX_OT_SELLFIRST);
    bar.ChangeTrade(BarFutures);
    bar.ChangeTrade(BarStock);
    EXPECT_EQ(std::pair(Shown().side, Shown().orderType), std::pair(GX_BS_SELL, GX_OT_SELLFIRST));
    stocks.SetSaveOT16(true);
    // Chosen and then suspended by the purchase, so the loop has to find it again after each look
    // elsewhere.
    Choose(OrderTicket::OrderType, GX_OT_SELLFIRST);
    Choose(OrderTicket::Side, GX_BS_BUY);
    for (int resets : { FALSE, TRUE }) {
        bar.ChangeTrade(BarFutures, resets);
        bar.ChangeTrade(BarStock, resets);
        Choose(OrderTicket::Side, GX_BS_SELL);
        EXPECT_EQ(Shown().orderType, GX_OT_SELLFIRST) << "also after a look at another page";
        Choose(OrderTicket::Side, GX_BS_BUY);
    }
    Choose(OrderTicket::OrderType, GX_OT_CASH);
    Choose(OrderTicket::Side, GX_BS_SELL);
    EXPECT_EQ(Shown().orderType, GX_OT_CASH) << "he has chosen another kind";
    Choose(OrderTicket::OrderType, GX_OT_SELLFIRST);
    // What is held is sold as such, and a habit of selling first must not turn it into a new
    // position.
    Load(Make("2330.TW", GX_BS_SELL));
    EXPECT_EQ(Shown().orderType, GX_OT_CASH) << "of what he holds";
    ReleaseClock();
}

// Loads holdings of several kinds while the habit of selling first is set. The order type of the
// holding wins as long as the form stands for it, and the habit returns with a stock that isn't
// held.
TEST_F(Bar, WhoeverSellsFirstStillClosesWhatHeHolds)
{
    setting.GetTPSettingType(GX_DEAL_STOCK)->SetSaveOT16(true);
    bar.ChangeTrade(BarFutures, TRUE); // which remembers no other choice
    bar.ChangeTrade(BarStock, TRUE);
    Choose(OrderTicket::OrderType, GX_OT_SELLFIRST);
    for (auto [side, type] : { std::pair(GX_BS_BUY, GX_OT_SHORT), { GX_BS_BUY, GX_OT_MARGIN },
             { GX_BS_SELL, GX_OT_MARGIN }, { GX_BS_SELL, GX_OT_CASH } }) {
        auto held = Make("2330.TW", side);
        held.orderType = type;
        Load(held);
        EXPECT_EQ(Shown().orderType, type);
        // A look at another group brings the holding back as it was. The odd lot page stands in
        // the same group and takes the order along, which costs it its type.
        for (int resets : { TRUE, FALSE }) {
            bar.ChangeTrade(resets ? BarFutures : BarOddLot, resets);
            bar.ChangeTrade(BarStock, resets);
            EXPECT_EQ(Shown().orderType, resets ? type : GX_OT_CASH) << "after a look at another page";
        }
        // Loads an emerging stock and a future in between, so that the habit must outlast these,
        // too.
        Load(Make(TestDealing::EmergingStock()));
        Load(Make("FITX*1.TF"));
        bar.ChangeTrade(BarStock);
        TakePrice("2317.TW", GX_BS_SELL);
        EXPECT_EQ(Shown().orderType, GX_OT_SELLFIRST) << "what he doesn't hold";
    }
}

// A market or limit-up price that is chosen in an empty form holds for the symbol that is clicked
// next. If a price was clicked, that price counts and the type becomes a plain limit.
TEST_F(Bar, APriceTypeThatWasChosenIsForTheSymbolThatComesUnlessItsPriceWasClicked)
{
    for (auto type : { GX_PT_MARKET, GX_PT_LIMITUP }) {
        user.Click(Control(Form::ClearId));
        Choose(OrderTicket::PriceType, type);
        TakePrice("2330.TW", GX_BS_NONE, GX_TT_BOARD, 0);
        EXPECT_EQ(std::pair(Shown().priceType, Shown().price), std::pair(type, 0.));
        TakePrice("2330.TW");
        EXPECT_EQ(std::pair(Shown().priceType, Shown().price), std::pair(GX_PT_LIMIT, 150.));
    }
}

// Here the price type came with the clicked order and wasn't chosen, so the next code begins with
// a plain limit.
TEST_F(Bar, ALimitThatWasClickedIsThatOfItsSymbol)
{
    for (auto [type, next] : { std::pair(GX_PT_LIMITUP, GX_PT_LIMIT), { GX_PT_MARKET, GX_PT_LIMIT } }) {
        auto clicked = Make("2330.TW");
        clicked.priceType = type;
        clicked.orderType = GX_OT_NONE;
        Load(clicked);
        ASSERT_EQ(Shown().priceType, type);
        Enter(Form::SymbolId, "2317");
        EXPECT_EQ(Shown().priceType, next);
    }
}

// A future has one symbol for the day and another for the whole day. Going from one to the other
// keeps side, offset and quantity, because it is the same position.
TEST_F(Bar, AFutureIsOneHoldingUnderEachOfItsSymbols)
{
    auto allDay = FindAllDayTwin(Make("FITX*1.TF").symbol);
    for (auto [side, price] : { std::pair(GX_BS_SELL, 150.), { GX_BS_NONE, 0. } }) { // clicked, or only looked at
        auto position = Make("FITX*1.TF", GX_BS_SELL, 5);
        position.offsetType = GX_OFFSET_CLOSE;
        Load(position);
        TakePrice(allDay, side, TradeTypeOfBar(BarFutures), price);
        EXPECT_EQ(std::tuple(Shown().symbol, Shown().side, Shown().offsetType, Shown().GetQty()),
            std::tuple(allDay, GX_BS_SELL, GX_OFFSET_CLOSE, 5.));
    }
    // The same for a code that is set in the ticket directly, without a click.
    OrderTicket ticket({ "twins", "" });
    ticket.Reset(BarFutures, "");
    ticket.Take(Make("FITX*1.TF", GX_BS_SELL, 5), false);
    ticket.SetSymbol(allDay);
    EXPECT_EQ(std::pair(ticket.GetOrder().side, ticket.GetUnits()), std::pair(GX_BS_SELL, std::optional(5.)));
}

// A market price and one with a range allow similar conditions. Changing between them must not
// replace the one that was chosen, or an order of all or nothing could be filled in part.
TEST_F(Bar, AnOrderOfAllOrNothingStaysOneWhenItsMarketPriceGetsARange)
{
    auto order = Make("FITX*1.TF");
    order.priceType = GX_PT_MARKET;
    order.timeInForce = GX_COND_FOK;
    Load(order);
    Choose(OrderTicket::PriceType, GX_PT_RANGEMARKET);
    EXPECT_EQ(Shown().timeInForce, GX_COND_FOK);
}

// A holding with nothing left shows 0 and can't be sent. The 0 belongs to this holding, so another
// code gets the usual lot.
TEST_F(Bar, WhereNothingIsLeftToSellItOffersNothing)
{
    auto held = Make("2317.TW", GX_BS_SELL, 0);
    held.orderType = GX_OT_MARGIN;
    Load(held);
    EXPECT_EQ(Shown().GetQty(), 0);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 0);
    Enter(Form::SymbolId, "2330");
    EXPECT_EQ(Shown().GetQty(), 1000) << "as for any other stock";
}

// Whoever clicks a side or session aims at the next field before he sees the form again.
TEST_F(Bar, NoChoiceMovesItsFields)
{
    // Compares the places on the screen of the side, the price, the quantity and the button before
    // and after each choice. The width of 640 stands for a bar whose fields are laid out more
    // tightly.
    auto getPlaces = [&] {
        std::vector<CRect> places;
        for (UINT id : { SideId, UINT(Form::PriceId), UINT(Form::QuantityId), UINT(Form::SendId) })
            Control(id).GetWindowRect(&places.emplace_back());
        return places;
    };
    const std::tuple<const char*, OrderTicket::Term, std::vector<int>> cases[] = {
        { "AAPL.US", OrderTicket::Side, { GX_BS_BUY, GX_BS_SELL } },
        { "0700.HK", OrderTicket::Side, { GX_BS_BUY, GX_BS_SELL } },
        { "2330.TW", OrderTicket::Session, { GX_TT_FIXED, GX_TT_INTRADAYODD, GX_TT_BOARD } },
    };
    for (int width : { 1100, 640 }) {
        bar.MoveWindow(0, 0, width, bar.GetMinMaxSize(width).cy);
        for (auto& [symbol, term, values] : cases) {
            Load(Make(symbol));
            auto before = getPlaces();
            for (int value : values) {
                Choose(term, value);
                EXPECT_EQ(getPlaces(), before) << symbol << " " << value << " in " << width;
            }
        }
    }
}

// An order by amount asks for an amount and names it so in the confirmation. After sending, the
// cleared form counts shares again, beginning with 1.
TEST_F(Bar, AnAmountIsAskedForAndNamedAsOne)
{
    setting.OrderOptions[WordOverseas] = OptionClearAll;
    auto order = Make("AAPL.US");
    order.amountMode = 1;
    order.SetQty(0);
    Load(order);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_TRUE(ShowsText(*bar.GetTopWindow(), "請填入委託金額"));
    Enter(Form::QuantityId, "500");
    modal.OnNext([](CWnd& dialog) {
        // The table must not name a quantity as well, since 500 would then read as shares.
        EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(CTableDialog::TableId), "金額"));
        EXPECT_FALSE(ShowsText(*dialog.GetDlgItem(CTableDialog::TableId), "數量"));
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 1);
    EXPECT_EQ(std::pair(Shown().amountMode, Shown().GetQty()), std::pair(0, 1.)) << "as a new form";
}

// The amount goes on to another stock that takes amounts. For 0700.HK, which is bought in lots,
// the form returns to shares and to one lot of 200, not to the number that was entered as money.
TEST_F(Bar, AnAmountStaysOneForTheNextCode)
{
    Load(Make("AAPL.US"));
    Choose(OrderTicket::Method, 1);
    Enter(Form::QuantityId, "500");
    for (auto [code, isByAmount, quantity] : { std::tuple("TEC1", 1, 500.), { "0700", 0, 200. } }) {
        Enter(Form::SymbolId, code);
        EXPECT_EQ(std::tuple(Shown().amountMode, Shown().GetQty()), std::tuple(isByAmount, quantity)) << code;
    }
    Load(Make("AAPL.US"));
    Choose(OrderTicket::Side, GX_BS_BUY);
    Choose(OrderTicket::Method, 1);
    Control(Form::SymbolId).Focus();
    // Empties the code first, so that the amount is entered beside no symbol and has to be judged
    // when one is clicked.
    user.Key(VK_BACK);
    Enter(Form::QuantityId, "3000");
    TakePrice("0700.HK");
    EXPECT_EQ(std::tuple(Shown().amountMode, Shown().GetQty()), std::tuple(0, 200.)) << "not as many shares";

    setting.OrderOptions[WordOverseas] = OptionClearAll | OptionNoConfirm;
    Enter(Form::SymbolId, "AAPL");
    Choose(OrderTicket::Side, GX_BS_BUY);
    Choose(OrderTicket::Method, 1);
    Enter(Form::QuantityId, "500");
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 1);
    // After an order the method stays an amount but its number is 0, as the 500 were spent on the
    // last one.
    Enter(Form::SymbolId, "TEC1");
    Choose(OrderTicket::Side, GX_BS_BUY);
    EXPECT_EQ(std::tuple(Shown().amountMode, Shown().GetQty()), std::tuple(1, 0.)) << "nor after an order";
}

// A currency that was chosen for one order is cleared with it. A usual currency from the settings
// shows at once in a form in which none was chosen, and a choice of the user is kept against later
// settings.
TEST_F(Bar, AnOrdersCurrencyIsNotThatOfTheNextUnlessItIsTheUsualOne)
{
    setting.OrderOptions[WordOverseas] = OptionClearAll | OptionNoConfirm;
    Load(Make("AAPL.US"));
    Choose(OrderTicket::Settlement, 1);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(std::pair(CountOrders(), Shown().costCurrency), std::pair(1, 0));
    setting.Safe.SubBrokerageFlags = CTradeSafeSetting::UseDefaultCurrency;
    for (int usual : { 1, 0 }) {
        setting.Safe.SubBrokerageCurrency = usual;
        DealMgr()->SaveTradeSetting();
        EXPECT_EQ(Shown().costCurrency, usual);
    }
    // Chooses the value that is shown already: from here on it is the user's and no longer the
    // usual one.
    Choose(OrderTicket::Settlement, 0);
    setting.Safe.SubBrokerageCurrency = 1;
    DealMgr()->SaveTradeSetting();
    EXPECT_EQ(Shown().costCurrency, 0) << "as he has chosen";
}

// A complaint about a field stays until that field is corrected, and the line about a sent order
// until the next one is begun. Both would otherwise be read as belonging to what stands in the
// form now.
TEST_F(Bar, AComplaintGoesWithItsCorrectionAndAResultWhenTheNextOrderBegins)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    Load(Make("2317.TW"));
    Enter(Form::PriceId, "175.3");
    Control(Form::SendId).OnKey(VK_RETURN, false);
    auto& form = *bar.GetTopWindow();
    EXPECT_TRUE(ShowsText(form, "委託價不符合升降單位"));
    Enter(Form::PriceId, "175.5");
    EXPECT_FALSE(ShowsText(form, "委託價不符合升降單位"));
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_NE(FindTold("委託成功"), "");
    Enter(Form::QuantityId, "2");
    EXPECT_EQ(FindTold("委託成功"), "");
}

// At a market price the estimated amount depends on the quotes. A new trade has to mark its place
// for painting, which is checked by the region and not by the text.
TEST_F(Bar, TheEstimateAtTheMarketIsPaintedAnewWithEachPrice)
{
    auto order = Make("2330.TW");
    order.priceType = GX_PT_MARKET;
    Load(order);
    auto& form = *bar.GetTopWindow();
    // Paints what is pending, so that the region read below comes from the trade alone.
    form.UpdateWindow();
    auto texts = DrawnTexts(form);
    auto estimate = std::ranges::find_if(texts, [](auto& drawn) { return drawn.text.Find("預估金額") == 0; });
    ASSERT_NE(estimate, texts.end());
    RwTick trade { .sets = { market::SetTrades } };
    order.symbol.Std().copy(trade.id, sizeof trade.id - 1);
    GetTradeHub()->Notify({ RWS_SymbolTick, &trade });
    CRect unpainted;
    form.GetUpdateRect(&unpainted);
    // The union equals the region only if the estimate lies within it.
    EXPECT_EQ(unpainted | estimate->rect, unpainted);
}

// The text about sending shows while the order is on its way, and neither in the question before
// nor in the box afterwards. A watcher that is called during the sending looks at the form.
TEST_F(Bar, ReadsThatItSendsOnlyWhileItDoes)
{
    auto& form = *bar.GetTopWindow();
    bool wasSending = false;
    OrderWatcher watcher([&](NextStep&) { wasSending = ShowsText(form, "傳送中…"); });
    trading.broker.SetFault({ .kind = broker::FaultKind::Error, .value = "999", .page = "eOrder" });
    Load(Make("2888.TW"));
    auto expectNothingSent = [&](CWnd& dialog) {
        EXPECT_FALSE(ShowsText(form, "傳送中…"));
        dialog.SendMessage(WM_COMMAND, IDOK);
    };
    modal.OnNext(expectNothingSent); // to confirm it
    modal.OnNext(expectNothingSent); // its outcome
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_TRUE(wasSending);
}

// Codes are completed by market: 700, 00700 and 700.HK all mean 0700.HK. With another exchange
// named, or on the market for stocks, the same digits find nothing.
TEST_F(Bar, FindsSymbolsByTheCodesThatClientsType)
{
    struct {
        const char* typed;
        GX_DEAL market;
        const char* found;
    } cases[] = { { "700", GX_DEAL_OVERSEAS, "0700.HK" }, { "700.HK", GX_DEAL_OVERSEAS, "0700.HK" },
        { "0700.hk", GX_DEAL_OVERSEAS, "0700.HK" }, { "00700", GX_DEAL_OVERSEAS, "0700.HK" },
        { "700.US", GX_DEAL_OVERSEAS, "" }, { "AAPL", GX_DEAL_OVERSEAS, "AAPL.US" },
        { "000001", GX_DEAL_OVERSEAS, "000001.SZ" }, { "2317", GX_DEAL_STOCK, "2317.TW" },
        { "700", GX_DEAL_STOCK, "" } };
    for (auto& each : cases) {
        auto symbol = FindTradedSymbol(each.typed, each.market);
        EXPECT_EQ(symbol ? symbol->id : "", each.found) << each.typed;
    }
    // 000001.SZ is found as a symbol but isn't taken into an order.
    for (auto [symbol, isTraded] : { std::pair("0700.HK", true), { "000001.SZ", false } }) {
        COrder order;
        EXPECT_EQ(COrderUtil::SetSymbol(order, symbol), isTraded) << "on the markets of its broker";
    }
}

// The search is closed without a result, which leaves 99 in the field. The next digits have to
// replace it, or the code would read 992317.
TEST_F(Bar, ACodeThatIsTypedAfterASearchInVainDoesNotJoinTheLastOne)
{
    Control(Form::SymbolId).Focus();
    user.Type("99");
    SearchNext("zz"); // he gives up
    user.Key(VK_RETURN);
    user.Type("2317");
    EXPECT_EQ(Shown().symbol, "2317.TW");
}

// The short code that a form shows must lead back to the same symbol, for each symbol that can be
// traded and found. Codes from the broker are read with their exchange, as 0056 exists in more
// than one place.
TEST_F(Bar, ReadsEachSymbolBackFromItsEntryCodeAndABrokersCodeWithItsMarket)
{
    auto table = stock_source::GetFeed()->Symbols();
    int shortened = 0;
    for (int number = 0; number < table->Size(); ++number) {
        auto& symbol = table->At(number);
        auto market = DealKindOf(symbol);
        if (market == GX_DEAL_NONE || !FindSymbol(symbol.id))
            continue;
        auto code = EntryCodeOf(symbol.id, market);
        auto read = FindTradedSymbol(code, market);
        EXPECT_EQ(read ? read->id : "", symbol.id) << code;
        // Counts the codes that really are shorter than the symbol; without the check at the end
        // the test would also pass if none were.
        shortened += code != CString(symbol.id);
    }
    EXPECT_GT(shortened, 1000);

    struct {
        const char *code, *exchange;
        GX_DEAL market;
        const char* found;
    } cases[] = { { "0056", "HK", GX_DEAL_OVERSEAS, "0056.HK" }, { "00713", "HK", GX_DEAL_OVERSEAS, "0713.HK" },
        { "0056", "", GX_DEAL_STOCK, "0056.TW" }, { "AAPL", "HK", GX_DEAL_OVERSEAS, "" },
        { "AAPL", "", GX_DEAL_OVERSEAS, "AAPL.US" } };
    for (auto& each : cases) {
        auto symbol = FindBrokerSymbol(each.code, each.exchange, each.market);
        EXPECT_EQ(symbol ? symbol->id : "", each.found) << each.code << each.exchange;
    }
    // A Hong Kong code that isn't listed keeps its own market and is never replaced by the local
    // 2330.
    COrder unknown;
    unknown.ImportStockHoldingRec({ .tradeType = GX_TT_OVERSEAS, .symbol = "2330", .market = "HK" });
    EXPECT_EQ(unknown.symbol, "2330.HK") << "never the stock of that code here";
}

// 300 odd shares must not become 300 lots when the page changes, so the quantity goes back to one
// lot of 1000. After the login has ended the form is disabled, and the next client finds it empty.
TEST_F(Bar, SharesNeverBecomeLotsAndAnEndedLoginLeavesNoOrder)
{
    Load(Make("2330.TW", GX_BS_SELL, 300, GX_TT_INTRADAYODD));
    EXPECT_EQ(Shown().origQty, 300);
    KeepPicture(bar, "bar-odd");
    bar.ChangeTrade(BarStock);
    EXPECT_EQ(std::pair(Shown().symbol, Shown().origQty), std::pair(CString("2330.TW"), 1000));

    Load(Make("2330.TW", GX_BS_SELL, 7));
    trading.SignOut();
    DealMgr()->UpdateAccount();
    KeepPicture(bar, "bar-offline");
    EXPECT_FALSE(Control(Form::SendId).IsWindowEnabled());
    trading.SignIn("K200000002");
    DealMgr()->UpdateAccount();
    EXPECT_EQ(std::pair(Shown().side, Shown().origQty), std::pair(GX_BS_NONE, 1000));
    EXPECT_EQ(Shown().symbol, "");
}

// With oddFlag the quantity of an emerging stock is a number of shares. The test follows it from
// the form through saved settings, the broker's list, a change and a look at another group, where
// it must not be read as lots.
TEST_F(Bar, OddSharesOfAnEmergingStockAreSharesFromTheFormToTheLists)
{
    auto order = Make(TestDealing::EmergingStock(), GX_BS_BUY);
    order.oddFlag = TRUE;
    for (int shares : { 1, 300 }) {
        order.SetQty(shares);
        Load(order);
        // Saving applies the defaults to the form, which must pass over the quantity that came
        // with the order.
        DealMgr()->SaveTradeSetting(); // its defaults are for what nobody has entered
        EXPECT_EQ(Shown().origQty, shares);
    }
    EXPECT_TRUE(ShowsText(Control(Form::QuantityId), "股"));
    KeepPicture(bar, "bar-emerging");
    order = Shown();
    EXPECT_TRUE(window.Send(order)) << order.result.GetText();
    auto listed = Listed(order);
    for (auto& each : { order, listed })
        EXPECT_EQ(CTradeFormatUtil::FormatQty(each, each.GetQty()), "300 股");

    listed.newQty = 200;
    EXPECT_TRUE(window.Send(listed, AUTH_CHANGEQTY)) << listed.result.GetText();
    bar.GetActiveTradeDlgDealHelper()->LoadOrder(&order, FALSE);
    EXPECT_EQ(Shown().origQty, 300);

    setting.OrderOptions[WordStock] = OptionNoConfirm | OptionClearQty;
    // The quantity is cleared after this order, but the form still counts shares: the 50 that
    // follow are 50 and not 50,000.
    user.Click(Control(Form::SendId));
    DealMgr()->SaveTradeSetting();
    Enter(Form::QuantityId, "50");
    EXPECT_EQ(Shown().origQty, 50) << "not of lots";
    bar.ChangeTrade(BarFutures, TRUE);
    bar.ChangeTrade(BarEmerging, TRUE);
    EXPECT_EQ(Shown().origQty, 50) << "also after a look at another group";
}

// Goes through the times of a day after the close: odd lots at 13:35, the fixed price at 14:10 and
// reservations for the next day. Reference and limits have to be those of the day on which the
// order will count.
TEST_F(Bar, AfterTheCloseItOpensAtTheClosingPriceAndNamesReservations)
{
    setting.OrderOptions[WordStock] = setting.OrderOptions[WordFutures] = OptionNoConfirm;
    SignInAt("133500");
    auto odd = Make("2317.TW");
    odd.tradeType = GX_TT_ODD; // still today
    EXPECT_EQ(OrderFacts::FromQuote(odd).reference,
        COrderUtil::GetFieldPrice(PooledKey(odd.symbol).Get(), market::FieldReference));
    SignInAt("141000");
    EXPECT_EQ(Shown().tradeType, GX_TT_FIXED);
    Enter(Form::SymbolId, "2317");
    ClickPart(Control(SideId), 0);
    KeepPicture(bar, "bar-fixed");
    Control(Form::SendId).OnKey(VK_RETURN, false);
    ASSERT_EQ(CountOrders(), 1);
    EXPECT_EQ(std::pair(LastOrder().tradeType, LastOrder().state), std::pair(std::string("2"), broker::State::Taken));
    EXPECT_NE(LastOrder().price, 0);
    bar.ChangeTrade(BarOddLot);
    EXPECT_EQ(Shown().tradeType, GX_TT_ODD);

    auto tomorrow = Make("2317.TW");
    auto limit = COrderUtil::GetFieldPrice(PooledKey(tomorrow.symbol).Get(), market::FieldUpLimit).value();
    // One tick above the limit of today, which is valid for tomorrow because its limits are taken
    // from the closing price.
    tomorrow.price = PriceSteps(tomorrow, nullptr).Step(limit, 1); // the next day has another
    auto close = GetTradeHub()->GetPriceNow(tomorrow.symbol);
    auto facts = OrderFacts::FromQuote(tomorrow);
    EXPECT_EQ(facts.reference, close);
    // The limits are 10 percent from the close, moved inwards to a tick, so they may lie a little
    // inside but not beyond it.
    EXPECT_TRUE(*facts.upperLimit <= close * 1.1 && *facts.upperLimit > close * 1.09) << *facts.upperLimit;
    EXPECT_TRUE(*facts.lowerLimit >= close * 0.9 && *facts.lowerLimit < close * 0.91) << *facts.lowerLimit;
    Load(tomorrow);
    EXPECT_EQ(Shown().tradeType, GX_TT_BOARD);
    EXPECT_TRUE(ShowsText(Control(Form::SendId), "預約買進"));
    KeepPicture(bar, "bar-reservation");
    Control(Form::SendId).OnKey(VK_RETURN, false);
    ASSERT_EQ(CountOrders(), 2);
    EXPECT_EQ(LastOrder().state, broker::State::PreOrder);
    EXPECT_EQ(LastOrder().price.ToDouble(), tomorrow.price);

    // For futures the confirmation also names the contract that trades at night: from 15:00 when
    // asked at 14:30, and right now at 20:00.
    auto untold = Make("FITX*1.TF");
    CString nightly = FindSymbol(FindAllDayTwin(untold.symbol))->name;
    for (auto& [time, contract] :
        { std::pair("143000", nightly + " 15:00 起可交易"), { "200000", "現在可交易 " + nightly } }) {
        SignInAt(time);
        Load(Make("FITX*1.TF"));
        EXPECT_TRUE(ShowsText(Control(Form::SendId), "預約買進"));
        modal.OnNext([&](CWnd& dialog) {
            EXPECT_TRUE(ShowsText(dialog, "非交易時間，將成為預約單；" + contract));
            KeepPicture(dialog, "confirm-reservation");
            dialog.SendMessage(WM_COMMAND, IDCANCEL);
        });
        // The question is cancelled, so nothing may be sent, and the count at the end stays at 2.
        EXPECT_FALSE(window.Send(untold, AUTH_NEWORDER, ConfirmBySettings));
    }
    EXPECT_EQ(CountOrders(), 2);
}

// On its last day a warrant can still be ordered until the exchange closes, 13:30 or 16:10 here.
// After that no reservation is offered, since there is no next day for it.
TEST_F(Bar, AfterTheLastDayOfAWarrantNothingWaitsForTheNextOne)
{
    struct {
        int exchange;
        const char *lastMinute, *end;
    } cases[] = { { market::ExchangeTaiwan, "132900", "133000" }, { market::ExchangeHongKong, "160900", "161000" } };
    auto table = stock_source::GetFeed()->Symbols();
    auto isWarrant = [&](auto number) { return table->At(number).right != 0; };
    for (auto& c : cases) {
        // Takes the first warrant that the exchange lists, so the test doesn't depend on a code
        // that expires.
        auto& warrant = table->At(*std::ranges::find_if(table->OfExchange(c.exchange), isWarrant));
        auto order = Make(warrant.id);
        // The date has to be set first, because SignInAt keeps the date and changes just the time.
        trading.broker.SetTime(broker::Time::FromText(std::to_string(warrant.expiry) + " 130000"));
        SignInAt(c.lastMinute);
        Load(order);
        EXPECT_EQ(FindTold("合約已到期"), "") << warrant.id;
        SignInAt(c.end);
        Load(order);
        KeepPicture(bar, "bar-warrant-ended");
        EXPECT_NE(FindTold("合約已到期，結束交易"), "") << warrant.id;
        EXPECT_FALSE(ShowsText(Control(Form::SendId), "預約買進"));
        // The end is known from the contract and the clock, so it is told even without live
        // quotes.
        SetQuotesLive(false);
        Load(order);
        EXPECT_NE(FindTold("合約已到期，結束交易"), "") << warrant.id;
        SetQuotesLive(true);
        modal.AnswerNext(IDOK);
        EXPECT_FALSE(window.Send(order)); // a prepared one, without a confirmation
        EXPECT_EQ(order.result.GetText().Find("合約已到期，結束交易"), 0) << order.result.GetText();
    }
    EXPECT_EQ(CountOrders(), 0);
}

// A name such as that of the near month is used again a year later. The order remembers the last
// day of the contract it was made for, and a contract with another last day is refused.
TEST_F(Bar, StandsOnNoOtherContractThatHasGotTheNameOfItsOwn)
{
    auto order = Make(CDealMgr::GetTfxNID("FITX*1.TF"));
    // 10000 in a date written as 20260121 is one year.
    order.lastDay -= 10000; // the user chose it a year ago
    Load(order);
    EXPECT_NE(FindTold("合約已到期，結束交易"), "");
    std::int16_t exchange = market::ExchangeTaiwanFutures;
    GetTradeHub()->Notify({ RWS_ExchChange, &exchange }); // its symbols are listed anew
    EXPECT_EQ(Shown().symbol, "");
    EXPECT_NE(FindTold("查無此商品"), "");
    // Loaded again, the order takes the last day of the present contract and is valid.
    Load(Make(order.symbol));
    EXPECT_EQ(FindTold("合約已到期"), "");
}

// Margin comes with the order and leaves with it when the setting clears the form, so the next one
// isn't bought on credit by accident.
TEST_F(Bar, WhatWasLentDoesNotOutlastAnOrderThatClearsAll)
{
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    auto margin = Make("2317.TW");
    margin.orderType = GX_OT_MARGIN;
    Load(margin);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(LastOrder().orderType, "5");
    EXPECT_EQ(Shown().orderType, GX_OT_CASH);
}

// Defaults that are saved while the form is open change its side and quantity as long as these
// weren't entered. Once 3 lots are typed, the form keeps them, and its side too, though the number
// is the same as the default.
TEST_F(Bar, NewDefaultsHoldAtOnceForWhatWasNotEntered)
{
    Enter(Form::SymbolId, "2317");
    TakePrice("2317.TW", GX_BS_NONE);
    SaveDefaults(3, GX_BS_SELL);
    EXPECT_EQ(Shown().GetQty(), 3000);
    EXPECT_TRUE(Shown().IsSell());
    Enter(Form::QuantityId, "3");
    SaveDefaults(2, GX_BS_BUY);
    EXPECT_EQ(Shown().GetQty(), 3000);
    EXPECT_TRUE(Shown().IsSell());
}

// New defaults turn a form that is empty or holds just a code or a clicked symbol. With a
// quantity, a side or a clicked price the order is begun and stays, even if the entry equals what
// was usual before.
TEST_F(Bar, NewDefaultsTurnOnlyAnOrderThatIsNotBegunAlsoWhenItComesBack)
{
    struct {
        const char* name;
        std::function<void()> enter;
        GX_BS side = GX_BS_BUY;
        int quantity = 1000;
    } cases[] = {
        { "nothing", [] {}, GX_BS_SELL },
        { "only a code", [&] { Enter(Form::SymbolId, "2317"); }, GX_BS_SELL },
        { "as much as is usual",
            [&] {
                Enter(Form::SymbolId, "2317");
                Enter(Form::QuantityId, "5");
            },
            GX_BS_BUY, 5000 },
        { "another page",
            [&] {
                bar.ChangeTrade(BarFutures);
                bar.ChangeTrade(BarStock);
            },
            GX_BS_SELL },
        { "its side", [&] { ClickPart(Control(SideId), 0); } },
        { "a price to buy at", [&] { TakePrice("2317.TW"); } },
        { "a symbol that was clicked", [&] { TakePrice("2317.TW", GX_BS_NONE, GX_TT_BOARD, 0); }, GX_BS_SELL },
    };
    // The second round saves the defaults while another page is on view, so what is remembered
    // must also know what was entered and what was only usual.
    for (bool isAway : { false, true }) {
        for (auto& c : cases) {
            SaveDefaults(5, GX_BS_BUY);
            // The name of the case serves as the name of the page, which keeps the cases apart.
            OpenIn(c.name);
            user.Click(Control(Form::ClearId));
            c.enter();
            if (isAway)
                OpenIn("another");
            SaveDefaults(1, GX_BS_SELL);
            if (isAway)
                OpenIn(c.name);
            EXPECT_EQ(std::pair(Shown().side, int(Shown().GetQty())), std::pair(c.side, c.quantity))
                << c.name << isAway;
        }
    }
}

// The usual offset for day trades comes and goes with its setting, but an offset that the user has
// chosen isn't replaced when the setting returns.
TEST_F(Bar, FuturesAreDayTradedOnlyWhileThatIsUsualOrChosen)
{
    bar.ChangeTrade(BarFutures);
    auto save = [&](int flags) {
        setting.Safe.FutOptFlags = flags;
        setting.Safe.FutDefaultCondition = CTradeSafeSetting::ConditionDayTrade;
        DealMgr()->SaveTradeSetting();
    };
    save(CTradeSafeSetting::UseDefaultCondition);
    EXPECT_EQ(Shown().offsetType, GX_OFFSET_DAYTRADE);
    save(0);
    EXPECT_EQ(Shown().offsetType, GX_OFFSET_AUTO);
    Choose(OrderTicket::Offset, GX_OFFSET_NEW);
    save(CTradeSafeSetting::UseDefaultCondition);
    EXPECT_EQ(Shown().offsetType, GX_OFFSET_NEW);
}

// After a lost answer the same order can't be sent by another Return. The same holds while an
// answer is merely late, even if a click on its side touches the form meanwhile.
TEST_F(Bar, AnUnclearOrderCannotBeClickedAgain)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    trading.broker.SetFault({ .kind = broker::FaultKind::Lost, .page = "eOrder" });
    trading.broker.SetFault({ .kind = broker::FaultKind::Stale, .page = "eQueryAll", .hits = -1 }); // nor do lists tell
    Load(Make("2888.TW"));
    modal.AnswerNext(IDOK);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 1);

    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
    Load(Make("2317.TW"));
    // Clicks the side that is shown already, which changes nothing in the order and must not make
    // it a new one.
    Later next(1, [&] { ClickPart(Control(SideId), 0); }); // the same side again
    Control(Form::SendId).OnKey(VK_RETURN, false);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    trading.broker.ClearFaults();
    app.PumpUntil([&] { return CountOrders() > 1; }, 20'000);
    // One for each of the two stocks, although Return was pressed twice for both.
    EXPECT_EQ(CountOrders(), 2);
}

// A refused order stays in the form to be corrected, but entering another code ends it. The side
// and quantity then are the usual ones, on the same page or on another.
TEST_F(Bar, AfterARefusalTheNextCodeHasTheUsualSideAndQuantity)
{
    SaveDefaults(1, GX_BS_BUY); // else the next purchase, which names no side, would be a sale
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    // The number is the part of the box of pages that is clicked; 0 stays on the page.
    for (auto [tab, code, side, quantity] :
        { std::tuple(0, "2454", GX_BS_BUY, 1000.), { 1, "2454", GX_BS_BUY, 1. }, { 3, "FITX*1", GX_BS_NONE, 1. } }) {
        Enter(Form::SymbolId, "2317");
        ClickPart(Control(SideId), 1);
        Enter(Form::QuantityId, "5");
        trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
        Control(Form::SendId).OnKey(VK_RETURN, false);
        if (tab)
            ClickPart(Control(Form::PagesId), tab);
        Enter(Form::SymbolId, code);
        EXPECT_EQ(std::pair(Shown().side, Shown().GetQty()), std::pair(side, quantity)) << code;
    }
}

// The side stays for the next code, as nothing is cleared, but the 5 lots were those of the
// holding. The form must go back to one lot, whether the sale was taken or refused.
TEST_F(Bar, AfterTheSaleOfAHoldingItsQuantityIsNotTheNextCodes)
{
    SaveDefaults(1, GX_BS_BUY);
    setting.OrderOptions[WordStock] = OptionNoConfirm; // and nothing is cleared
    for (bool isRefused : { true, false }) {
        Load(Make("2317.TW", GX_BS_SELL, 5));
        if (isRefused) {
            trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
            modal.AnswerNext(IDOK);
        }
        Control(Form::SendId).OnKey(VK_RETURN, false);
        if (isRefused)
            ClickPart(Control(SideId), 1); // as it is already, for the next one
        Enter(Form::SymbolId, "2454");
        EXPECT_EQ(std::tuple(Shown().symbol, Shown().side, Shown().GetQty()),
            std::tuple(CString("2454.TW"), GX_BS_SELL, 1000.))
            << isRefused;
    }
}

// While the first order has no answer it can't be repeated, but another one can be entered and
// sent. When the first is given up its outcome is told in a box of its own, and the third order in
// the form stays untouched.
TEST_F(Bar, WhileAnOrderIsSilentTheNextOneIsEnteredAndSent)
{
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eOrder" });
    trading.broker.SetFault({ .kind = broker::FaultKind::Stale, .page = "eQueryAll", .hits = -1 }); // nor do lists tell
    Load(Make("2888.TW"));
    // A list that is asked for meets a fault, too.
    auto isSilent = [&, isAwaited = Later::InSilence(trading.broker, window)] { return CountOrders() && isAwaited(); };
    // Runs within the first sending, once the order has reached the broker and the program is
    // waiting.
    Later next(isSilent, [&] {
        Control(Form::SendId).OnKey(VK_RETURN, false); // the same once more
        EXPECT_EQ(CountOrders(), 1);
        Load(Make("2317.TW"));
        Control(Form::SendId).OnKey(VK_RETURN, false);
        EXPECT_EQ(CountOrders(), 2);
        Load(Make("2454.TW", GX_BS_SELL, 7));
    });
    Control(Form::SendId).OnKey(VK_RETURN, false);
    ASSERT_TRUE(FindUnasked());
    EXPECT_TRUE(ShowsText(*FindUnasked(), "結果不明")); // of the first
    EXPECT_EQ(std::tuple(Shown().symbol, Shown().side, Shown().origQty), std::tuple("2454.TW", GX_BS_SELL, 7000));
}

// The box about the refusal takes no focus away for good: Escape closes the box first and not the
// window in which the user is ordering.
TEST_F(Bar, EscapeClosesTheRefusalAndNotTheWindowInWhichItsUserOrders)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
    Load(Make("2317.TW"));
    Control(Form::SendId).Focus();
    user.Key(VK_RETURN);
    EXPECT_TRUE(FindUnasked());
    user.Key(VK_ESCAPE);
    EXPECT_FALSE(FindUnasked());
}

// As soon as an order has left, its form is free for the next one. A code that is typed or a price
// that is clicked starts a purchase with the usual quantity, and nothing of the sale of 3 lots may
// remain.
TEST_F(Bar, WhatIsEnteredRightAfterAnOrderLeavesBeginsTheNextOne)
{
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    for (bool isClick : { false, true }) {
        trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
        Load(Make("2317.TW", GX_BS_SELL, 3));
        // Acts while the first order is on its way. Clearing the fault at the end lets its late
        // answer through.
        Later next(100, [&] {
            if (isClick) {
                TakePrice("2454.TW");
            } else {
                user.Click(dynamic_cast<CEntryBox&>(Control(Form::SymbolId)).GetEdit());
                user.Type("2454");
            }
            ClickPart(Control(SideId), 0);
            EXPECT_EQ(
                std::tuple(Shown().symbol, Shown().side, Shown().GetQty()), std::tuple("2454.TW", GX_BS_BUY, 1000));
            trading.broker.ClearFaults();
            Load(Make("2454.TW"));
            PressSend();
        });
        PressSend();
        EXPECT_GE(FindTold("委託成功").Find("2454"), 0);
    }
    // Two orders in each of the two rounds. The last one sent needn't be the last to arrive, so
    // the symbols are counted instead of the order compared.
    EXPECT_EQ(CountOrders(), 4);
    EXPECT_EQ(
        std::ranges::count(trading.broker.Orders(), "2454", &broker::Order::symbol), 2); // it may overtake the late one
}

// The user clicks the same side and types the same number while the order is under way. The
// clearing that follows must see this as a new entry, or the rest of the number would be typed
// into an empty field.
TEST_F(Bar, WhatIsEnteredAnewWhileAnOrderIsOnItsWayStaysThoughItReadsTheSame)
{
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    auto order = Make("2317.TW", GX_BS_SELL, 3);
    order.price = 180;
    for (auto [field, begun, rest] : { std::tuple(Form::QuantityId, "3", "5"), { Form::PriceId, "180", ".5" } }) {
        trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
        Load(order);
        Later next(1, [&] {
            ClickPart(Control(SideId), 1);
            Enter(field, begun);
            trading.broker.ClearFaults();
        });
        Control(Form::SendId).OnKey(VK_RETURN, false);
        // Typed after the answer: 3 becomes 35 and 180 becomes 180.5 if the field still holds what
        // was begun.
        user.Type(rest);
        EXPECT_EQ(Shown().side, GX_BS_SELL);
        EXPECT_EQ(dynamic_cast<CEntryBox&>(Control(field)).GetText(), CString(begun) + rest);
    }
}

// An order for futures is prepared on one page while one for stocks is being sent from another.
// The end of the sending clears its own form, and neither the sale nor the 3 contracts on the
// other page.
TEST_F(Bar, WhatIsChosenOnAnotherPageStaysThoughTheLastOneStillSendsItsOrder)
{
    for (auto& word : setting.OrderOptions)
        word = OptionClearAll | OptionNoConfirm;
    Load(Make("FITX*1.TF"));
    Choose(OrderTicket::Side, GX_BS_SELL);
    Enter(Form::QuantityId, "3");
    bar.ChangeTrade(BarStock, TRUE);
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
    Load(Make("2317.TW"));
    Later next(1, [&] {
        for (int turn = 0; turn < 2; ++turn) {
            bar.ChangeTrade(BarFutures, TRUE);
            Enter(Form::SymbolId, "FITX*2");
            EXPECT_EQ(std::pair(Shown().side, Shown().GetQty()), std::pair(GX_BS_SELL, 3.));
            bar.ChangeTrade(BarStock, TRUE);
            // The order on its way comes back with a quantity of 0, so that it can't be sent a
            // second time.
            EXPECT_EQ(Shown().GetQty(), 0) << "another click would repeat it";
        }
        trading.broker.ClearFaults();
    });
    Control(Form::SendId).OnKey(VK_RETURN, false);
}

// While it is on its way the order counts as sent. Coming back to its page, the form keeps the
// code, shows no quantity and follows the account that a list has chosen.
TEST_F(Bar, AnOrderThatIsOnItsWayComesBackAsNoneThatIsBegun)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
    Load(Make("2317.TW"));
    Later next(1, [&] {
        bar.ChangeTrade(BarFutures, TRUE);
        LookAt(*accounts[1]);
        bar.ChangeTrade(BarStock, TRUE);
        EXPECT_EQ(std::tuple(Shown().symbol, Shown().account, Shown().GetQty()),
            std::tuple(CString("2317.TW"), CString(accounts[1]->id), 0.));
        trading.broker.ClearFaults();
    });
    Control(Form::SendId).OnKey(VK_RETURN, false);
}

// Types a whole order into the keyboard bar while the former one waits for its answer. Code, side
// and price have to arrive in the new order, and the answer must not clear them.
TEST_F(Bar, WhatIsTypedWhileAnOrderOfTheKeyboardBarIsSilentBeginsTheNextOne)
{
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
    CKBTradeBar keyboard;
    keyboard.Create(WS_VISIBLE, CRect(0, 200, 980, 310), &window, 5, { "keyboard", "" });
    auto order = Make("2317.TW", GX_BS_SELL, 3);
    keyboard.Order2Ui(&order, FALSE, PriceAsGiven);
    Control(keyboard, Form::QuantityId).Focus();
    Later next(1, [&] { // as soon as the program waits
        user.Type("2454");
        user.Key(VK_RETURN);
        user.Type("b"); // where he chooses the side
        user.Key(VK_RETURN);
        user.Type("1200");
        trading.broker.ClearFaults();
    });
    // The button is pressed without a look of the helper, so it is noted here, or the key would
    // count as hasty.
    NoteLook();
    Control(keyboard, Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 1);
    // 1200 is the price, since the cursor goes there after the side. The quantity is the usual lot
    // and not the 3 lots of the former order.
    auto& begun = *keyboard.GetActiveTradeDlgInterface()->GetOrder();
    EXPECT_EQ(std::tuple(begun.symbol, begun.side, begun.price, begun.GetQty()),
        std::tuple("2454.TW", GX_BS_BUY, 1200., 1000));
}

// The side is clicked before the code of the next order is typed. It belongs to that order, so
// neither the code nor the late answer may reset it.
TEST_F(Bar, ASideThatIsChosenInTheKeyboardBarBeforeTheNextCodeStays)
{
    setting.OrderOptions[WordStock] = OptionClearAll | OptionNoConfirm;
    trading.broker.SetFault({ .kind = broker::FaultKind::Late, .value = "600000", .page = "eOrder" });
    CKBTradeBar keyboard;
    keyboard.Create(WS_VISIBLE, CRect(0, 200, 980, 310), &window, 5, { "keyboard", "" });
    auto order = Make("2317.TW");
    keyboard.Order2Ui(&order, FALSE, PriceAsGiven);
    Control(keyboard, Form::QuantityId).Focus();
    Later next(1, [&] {
        ClickPart(Control(keyboard, SideId), 1);
        Control(keyboard, Form::SymbolId).Focus();
        user.Type("2454");
        trading.broker.ClearFaults();
    });
    NoteLook();
    Control(keyboard, Form::SendId).OnKey(VK_RETURN, false);
    auto& begun = *keyboard.GetActiveTradeDlgInterface()->GetOrder();
    EXPECT_EQ(std::pair(begun.symbol, begun.side), std::pair(CString("2454.TW"), GX_BS_SELL));
}

// A message can lie over the quotes, and a click on it must not take the price beneath. Without
// the message the same kind of click has to work, or the test would prove nothing.
TEST_F(Bar, AClickOnAMessageTakesNoPriceThatItCovers)
{
    auto mini = CCreateMiniDialog::CreateMiniDlg(&window, BarStock, { "mini", "" });
    auto& form = *mini->GetTopWindow();
    auto order = Make("2317.TW");
    // A price between two ticks, which makes the form complain instead of sending.
    order.price = 175.3;
    for (int height : { 160, 225 }) { // covers the quotes, or lies where the limits would
        mini->MoveWindow(0, 0, 330, height);
        EXPECT_TRUE(mini->SetOrder(&order, FALSE, PriceAsGiven));
        NoteLook();
        Control(*mini, Form::SendId).OnKey(VK_RETURN, false);
        KeepPicture(*mini, FormatText("mini-message-%d", height).c_str());
        auto message = FindText(form, "委託價不符合升降單位");
        ASSERT_TRUE(message);
        user.Click(form, message->rect.CenterPoint());
        EXPECT_EQ(mini->GetOrder()->price, 175.3) << height;
        EXPECT_TRUE(mini->SetOrder(&order, FALSE, PriceAsGiven)); // without it
        user.Click(form, FindText(form, "成交").value().rect.CenterPoint());
        EXPECT_NE(mini->GetOrder()->price, 175.3) << height;
    }
}

// The menu of the quantity lies over the button that sends. The first click of a double click
// chooses and closes the menu, and the second would reach the button if it weren't dropped.
TEST_F(Bar, ASecondClickOnAMenuIsNotForTheButtonBelowIt)
{
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    auto mini = CCreateMiniDialog::CreateMiniDlg(&window, BarStock, { "mini", "" });
    mini->MoveWindow(CRect(CPoint(), COrderForm::UprightSize));
    auto order = Make("2317.TW");
    EXPECT_TRUE(mini->SetOrder(&order, FALSE, PriceAsGiven));
    auto place = CXTPWindowRect(&Control(*mini, Form::SendId)).CenterPoint();
    Later choice(menu_tracker::IsAnyOpen, [&] {
        auto* menu = CWnd::WindowFromPoint(place);
        // Makes sure that the menu really covers the button; otherwise the double click would test
        // nothing.
        ASSERT_NE(menu->GetTopLevelParent(), &window);
        menu->ScreenToClient(&place);
        user.DoubleClick(*menu, place);
    });
    ClickPart(Control(*mini, Form::QuantityId), CEntryBox::More);
    EXPECT_GT(mini->GetOrder()->GetQty(), 1000);
    EXPECT_EQ(CountOrders(), 0);
}

// Puts the window at the lower edge of the work area, where a list has no room below. It has to
// open so that the point of the click still belongs to the box, or a second click would choose an
// entry.
TEST_F(Bar, AListAtTheBottomOfTheScreenNeverOpensUnderTheSecondClick)
{
    using enum OrderTicket::Term;
    TakePrice("2330.TW");
    CRect place = CXTPWindowRect(&bar), area = CXTPDrawHelpers::GetWorkArea(&window);
    window.MoveWindow(0, area.bottom - place.Height(), place.Width(), place.Height());
    auto open = [&](UINT id, int part) {
        auto& list = Control(id);
        auto at = list.GetPartRect(part).CenterPoint();
        list.ClientToScreen(&at);
        Later look(menu_tracker::IsAnyOpen, [&] {
            EXPECT_EQ(CWnd::WindowFromPoint(at), &list) << id;
            menu_tracker::CloseAll();
        });
        ClickPart(list, part);
    };
    for (auto number : { Form::PriceId, Form::QuantityId })
        open(number, CEntryBox::More);
    for (auto term : { OrderType, PriceType, Condition })
        open(Form::FirstTermId + UINT(term), 0);
}

// Chooses two options of one chain and sends them as a pair, then changes the legs of a pair that
// closes a position, and at last picks a spread of futures. The dialog has to take the dark
// colours of the bar.
TEST_F(Bar, TwoLegsAreChosenInTheirChains)
{
    SetWindowScheme(window, ColorScheme::Dark);
    bar.ChangeTrade(BarOption2);
    modal.OnNext([&](CWnd& dialog) {
        ClickCell(dialog, 22, 1); // buy the cheaper call,
        ClickCell(dialog, 20, 1); // sell the dearer
        dialog.UpdateWindow();
        EXPECT_TRUE(IsDark(CClientDC(&dialog).GetPixel(2, 2))) << "as the bar is";
        KeepPicture(dialog, "choose-options");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Control(Form::LegsId).OnKey(VK_SPACE, false);
    EXPECT_EQ(
        std::tuple(Shown().side, Shown().leg1Side, Shown().leg2.side), std::tuple(GX_BS_SELL, GX_BS_BUY, GX_BS_SELL));
    KeepPicture(bar, "bar-option2");
    Answer(IDOK, "confirm-legs");
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 1);
    auto last = Shown();
    // The same pair as a closing one: with other legs it is a new order and its offset goes back
    // to automatic.
    auto closing = last; // what is held
    closing.offsetType = GX_OFFSET_CLOSE;
    Load(closing);
    modal.OnNext([&](CWnd& dialog) {
        ClickCell(dialog, 21, 1);
        ClickCell(dialog, 22, 1);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Control(Form::LegsId).OnKey(VK_SPACE, false);
    EXPECT_EQ(Shown().leg2.symbol, last.symbol);
    EXPECT_NE(Shown().symbol, last.symbol);
    EXPECT_EQ(Shown().offsetType, GX_OFFSET_AUTO);
    auto cost
        = [](const CString& symbol, GX_BS side) { return COrderUtil::GetFitPrice(PooledKey(symbol).Get(), side); };
    // The price of the pair is what the bought leg costs now less what the sold leg brings now.
    EXPECT_EQ(Shown().price, cost(Shown().symbol, GX_BS_BUY) - cost(Shown().leg2.symbol, GX_BS_SELL))
        << "not as they were traded last, perhaps days apart";

    bar.ChangeTrade(BarFutures2);
    modal.OnNext([&](CWnd& dialog) {
        ClickCell(dialog, 0, 0);
        KeepPicture(dialog, "choose-spread");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ClickPart(Control(Form::SymbolId), CEntryBox::More);
    KeepPicture(bar, "bar-spread");
    modal.AnswerNext(IDOK);
    Control(Form::SendId).OnKey(VK_RETURN, false);
    EXPECT_EQ(CountOrders(), 2);
}

// The difference of two legs may lie between the ticks of a pair. The price is then moved to the
// side that still fills: up for a purchase and down for a sale.
TEST_F(Bar, ThePriceOfAPairLiesOnTheTickThatFillsIt)
{
    int between = 0;
    for (int strike = 12; strike < 28; ++strike) {
        auto pair = TestDealing::MakeCombination(0);
        pair.leg2.symbol = TestDealing::Call(strike);
        pair.symbol = TestDealing::Call(strike + 2);
        for (auto side : { GX_BS_BUY, GX_BS_SELL }) {
            pair.SetSide(side);
            auto cost = [](const CString& id, GX_BS leg) { return COrderUtil::GetFitPrice(PooledKey(id).Get(), leg); };
            auto sum = COrderUtil::GetTwoLegPrice(
                pair, cost(pair.symbol, pair.leg1Side), cost(pair.leg2.symbol, pair.leg2.side));
            OrderQuotes quotes;
            quotes.Hold(pair);
            auto price = quotes.GetCurrent(pair).value_or(0);
            if (price == 0)
                continue;
            EXPECT_TRUE(side == GX_BS_BUY ? price >= sum : price <= sum) << price << " " << sum;
            // Counts the prices that had to be moved. If there were none, the comparison above
            // would hold without any rounding.
            between += price != sum;
        }
    }
    EXPECT_GT(between, 0);
}

// Pairs are offered with the condition to fill at once. An order that comes with GX_COND_ROD is
// corrected to GX_COND_IOC and not refused.
TEST_F(Bar, APairIsTakenAtOnceOrNotAtAll)
{
    bar.ChangeTrade(BarOption2);
    EXPECT_EQ(Shown().timeInForce, GX_COND_IOC);
    auto resting = TestDealing::MakeCombination(10);
    resting.timeInForce = GX_COND_ROD;
    EXPECT_TRUE(OrderTicket::KeepOffered(resting, BarOption2, OrderTicket::Condition));
    EXPECT_EQ(resting.timeInForce, GX_COND_IOC);
}

// A typed quantity of 20 stays for another strike or direction, as the contracts have the same
// size, and falls to 1 with another product. A quantity that came with the held pair falls to 1 in
// any case.
TEST_F(Bar, OtherLegsKeepOnlyAQuantityThatWasTypedForTheirSize)
{
    constexpr int FirstProductId = 100, FirstSideId = 103;
    auto turnFirst
        = [](CWnd& dialog) { dynamic_cast<CChoiceBox&>(*dialog.GetDlgItem(FirstSideId)).onChoice(GX_BS_BUY); };
    struct {
        const char* name;
        COrder held;
        bool isTyped;
        std::function<void(CWnd&)> correct;
        int quantity;
    } cases[] = {
        { "a strike", TestDealing::MakeCombination(10), true, [&](CWnd& dialog) { ClickCell(dialog, 22, 1); }, 20 },
        { "a direction", TestDealing::MakeCombination(10), true, turnFirst, 20 },
        { "a direction of what is held", TestDealing::MakeCombination(10), false, turnFirst, 1 },
        { "the product", TestDealing::MakeSpread(GX_BS_BUY), true,
            [&](CWnd& dialog) {
                dynamic_cast<CChoiceBox&>(*dialog.GetDlgItem(FirstProductId)).onChoice(2);
                ClickCell(dialog, 0, 0);
            },
            1 },
    };
    for (auto& c : cases) {
        // Each pair begins as one that closes a position, so the automatic offset at the end shows
        // that a new order was made.
        c.held.offsetType = GX_OFFSET_CLOSE;
        c.held.SetQty(20);
        Load(c.held);
        if (c.isTyped)
            Enter(Form::QuantityId, "20");
        modal.OnNext([&](CWnd& dialog) {
            c.correct(dialog);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        dynamic_cast<CEntryBox&>(Control(Form::SymbolId)).onMore();
        EXPECT_NE(std::tuple(Shown().symbol, Shown().leg1Side), std::tuple(c.held.symbol, c.held.leg1Side)) << c.name;
        EXPECT_EQ(std::pair(Shown().offsetType, int(Shown().GetQty())), std::pair(GX_OFFSET_AUTO, c.quantity))
            << c.name;
    }
}

// The contracts of a new day come while the dialog is open: an ended month leaves, and the others stand elsewhere.
TEST_F(Bar, AProductAndAMonthAreChosenByTheirNames)
{
    // The numbers of the controls in the dialog that chooses contracts.
    constexpr int ProductId = 100, MonthId = 101, TableId = 102;
    auto& chains = CStockMgr2::arrOption;
    bar.ChangeTrade(BarOption);
    CString product, month;
    modal.OnNext([&](CWnd& dialog) {
        auto choose = [&](int id, int part) { dynamic_cast<CChoiceBox&>(*dialog.GetDlgItem(id)).onChoice(part); };
        product = chains.GetAt(1)->targetId;
        // Exchanges the first two products after the dialog has listed them, so the entry that the
        // user picks stands at another index in the chains.
        std::swap(*chains.GetAt(0), *chains.GetAt(1));
        choose(ProductId, 1);
        auto& months = chains.LookupFromTargetID(product)->months;
        month = months.at(1).GetTitle();
        // Drops the first month. The title noted above is now at index 0, while the dialog still
        // offers it as its second part.
        months.erase(months.begin());
        ClickPart(dynamic_cast<CFormControl&>(*dialog.GetDlgItem(MonthId)), 1);
        dynamic_cast<CFormTable&>(*dialog.GetDlgItem(TableId)).onPick(0, 0, false);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Control(Form::LegsId).OnKey(VK_SPACE, false);
    auto* chosen = chains.GetStrikeMonth(Shown().symbol);
    ASSERT_TRUE(chosen);
    EXPECT_EQ(chosen->targetId, product);
    EXPECT_EQ(chosen->months[0].GetTitle(), month);
    EXPECT_TRUE(std::ranges::count(chosen->months[0].contracts, Shown().symbol, &CSymbolInfoFutOpt::symbol));
    GetTradeHub()->Notify({ RWS_ExchChangeEnd, nullptr });
}

// A double click on a contract chooses it and closes the dialog. On the column of strikes it must
// do neither, because the contract that was marked before would be taken for that of the row.
TEST_F(Bar, ADoubleClickBesideTheContractsChoosesNone)
{
    constexpr int Strike = 3;
    bar.ChangeTrade(BarOption);
    auto doubleClick = [&](CWnd& dialog, int row, int column) {
        auto& table = dynamic_cast<CFormTable&>(*dialog.GetDlgItem(102));
        user.DoubleClick(table, table.GetCellRect(row, column).CenterPoint());
    };
    modal.OnNext([&](CWnd& dialog) { doubleClick(dialog, 20, 1); });
    Control(Form::LegsId).OnKey(VK_SPACE, false);
    auto chosen = Shown().symbol;
    EXPECT_FALSE(chosen.IsEmpty());
    modal.OnNext([&](CWnd& dialog) {
        doubleClick(dialog, 22, Strike);
        EXPECT_TRUE(dialog.IsWindowVisible()) << "with the former contract, as if it were that of the row";
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    Control(Form::LegsId).OnKey(VK_SPACE, false);
    EXPECT_EQ(Shown().symbol, chosen);
}

// Loads a stock, a future, an option and an overseas stock into the wide bar and the small upright
// window. In both the button has to lie inside and the price field must have room for a number
// such as 12345.0.
TEST_F(Bar, EveryMarketsFieldsFitBothShapes)
{
    bar.MoveWindow(0, 0, 905, bar.GetMinMaxSize(905).cy); // a small screen with large letters
    auto option = CStockMgr2::arrOption.GetAt(0)->months[0].contracts[41].symbol;
    for (int index = 0; auto& symbol : { CString("2330.TW"), CString("FITX*1.TF"), option, CString("AAPL.US") }) {
        // index goes up here, so odd rounds sell in dark colours and even ones buy in light
        // colours.
        auto order = Make(symbol, ++index % 2 ? GX_BS_SELL : GX_BS_BUY);
        Load(order);
        auto mini = CCreateMiniDialog::CreateMiniDlg(&window, bar.GetTrade(), { "mini", "" });
        SetWindowScheme(*mini, index % 2 ? ColorScheme::Dark : ColorScheme::Light);
        EXPECT_TRUE(mini->SetOrder(&order, FALSE, PriceAsGiven));
        for (CWnd* holder : { static_cast<CWnd*>(&bar), static_cast<CWnd*>(mini.get()) }) {
            CRect whole, button;
            holder->GetWindowRect(&whole);
            Control(*holder, Form::SendId).GetWindowRect(&button);
            EXPECT_TRUE(whole.PtInRect(button.BottomRight())) << symbol;
            auto& price = dynamic_cast<CEntryBox&>(Control(*holder, Form::PriceId));
            EXPECT_GT(CXTPWindowRect(&price.GetEdit()).Width(), MeasureFormText("12345.0", FormFont::Strong));
        }
        KeepPicture(bar, FormatText("bar-narrow-%d", index).c_str());
        KeepPicture(*mini, FormatText("mini-%d", index).c_str());
    }
}

// Checks several widths, among them 899 and 900, on each page that the bar can turn to. Visible
// controls must lie within the bar and not overlap, and the box of accounts must stay wide enough
// to tell accounts apart.
TEST_F(Bar, ANarrowBarShowsAllThatOrders)
{
    for (int width : { 530, 640, 683, 820, 899, 900, 956 }) {
        bar.MoveWindow(0, 0, width, bar.GetMinMaxSize(width).cy);
        CRect whole = CXTPWindowRect(&bar);
        for (int page :
            { BarStock, BarOddLot, BarEmerging, BarFutures, BarFutures2, BarOption, BarOption2, BarOverseas }) {
            if (!bar.ChangeTrade(page))
                continue;
            std::vector<CRect> places;
            for (auto* control = bar.GetTopWindow()->GetWindow(GW_CHILD); control;
                control = control->GetWindow(GW_HWNDNEXT)) {
                CRect place = CXTPWindowRect(control);
                if (!(control->GetStyle() & WS_VISIBLE) || place.IsRectEmpty())
                    continue;
                // The right and lower edges of a rectangle lie just outside it, hence one pixel
                // less for the corner.
                EXPECT_TRUE(whole.PtInRect(place.TopLeft()) && whole.PtInRect(place.BottomRight() - CSize(1, 1)))
                    << control->GetDlgCtrlID() << " of " << page << " in " << width;
                // Compared with the controls seen before it, so each pair is looked at once.
                for (auto& other : places)
                    EXPECT_TRUE((place & other).IsRectEmpty()) << control->GetDlgCtrlID() << " of " << page;
                places.push_back(place);
            }
            constexpr int LastDigits = 145;
            EXPECT_GE(CXTPWindowRect(&Control(Form::AccountId)).Width(), LastDigits) << width;
            EXPECT_TRUE(Control(Form::ClearId).IsShown()) << width;
            KeepPicture(bar, FormatText("bar-%d-%d", width, page).c_str());
        }
    }
}

// With m_isMultiOrder set the bar prepares orders for later, so it keeps the regular session at
// 14:10, when a bar that sends changes to the fixed price. The button then adds the order to a
// list and sends nothing.
TEST_F(Bar, TheBarOfABucketOnlyAddsAndStaysInTheSessionOfTheDay)
{
    SignInAt("141000");
    Enter(Form::SymbolId, "2330");
    ClickPart(Control(SideId), 0);
    // Goes there, back and there again, and ends prepared, which the click below relies on.
    for (bool isPrepared : { true, false, true }) {
        bar.m_isMultiOrder = isPrepared;
        bar.ChangeTrade(BarStock);
        EXPECT_EQ(Shown().tradeType, isPrepared ? GX_TT_BOARD : GX_TT_FIXED);
    }
    user.Click(Control(Form::SendId));
    ASSERT_EQ(window.added.size(), 1u);
    EXPECT_EQ(window.added[0].tradeType, GX_TT_BOARD);
    EXPECT_EQ(CountOrders(), 0);
}

// Fills come while the dialog to change an order is open. It has to count from the open quantity
// that is left and refuse a reduction that would take off all of it.
TEST_F(Bar, TheChangeDialogFollowsFills)
{
    auto order = Make("2317.TW", GX_BS_BUY, 5);
    order.price -= 2;
    window.Send(order);
    auto listed = Listed(order);
    COrderModify dialog(&listed, &window);
    modal.OnNext([&](CWnd&) {
        // Fills a part at the price of the order, then raises the price so that no more is filled
        // while the dialog is examined.
        trading.broker.SetPrice("2317", broker::Decimal(order.price), 1);
        trading.broker.Advance(300);
        trading.broker.SetPrice("2317", broker::Decimal(order.price + 5));
        GetTradeHub()->PostMessage(WM_TRADE_REQUERY);
        int open = 5 - static_cast<int>(LastOrder().filled.ToDouble());
        CString change = FormatText("%d 張 → %d 張", open, open - 1);
        EXPECT_TRUE(open < 5 && app.PumpUntil([&] { return ShowsText(*dialog.GetDlgItem(100), change); }, 20'000));
        KeepPicture(dialog, "modify-follows");
        // The number typed is what to take off. Taking off all that is open would be a
        // cancellation, so the dialog stays.
        user.Type(std::to_string(open).c_str());
        user.Key(VK_RETURN);
        EXPECT_TRUE(dialog.IsWindowVisible());
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

// A new market price is painted in the open dialog while the number being typed stays as it is.
TEST_F(Bar, TheChangeDialogFollowsTheMarketAndKeepsWhatIsTyped)
{
    auto order = TestDealing::MakeResting("2330.TW");
    window.Send(order);
    auto listed = Listed(order);
    COrderModify dialog(&listed, &window);
    dialog.m_nModifyType = COrderModify::Price;
    modal.OnNext([&](CWnd&) {
        user.Type("123");
        PooledKey quote(order.symbol);
        auto before = CStockMgr2::FormatPriceNow(quote.Get());
        // Lets time pass until the price really differs, since an unchanged one couldn't show that
        // the dialog follows.
        while (CStockMgr2::FormatPriceNow(quote.Get()) == before)
            Advance(1000);
        RwTick trade { .sets = { market::SetTrades } };
        order.symbol.Std().copy(trade.id, sizeof trade.id - 1);
        GetTradeHub()->Notify({ RWS_SymbolTick, &trade });
        EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(100), CStockMgr2::FormatPriceNow(quote.Get())));
        EXPECT_EQ(dynamic_cast<CEntryBox&>(*dialog.GetDlgItem(COrderModify::EntryId)).GetText(), "123");
        KeepPicture(dialog, "modify-market");
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

// The dialog refuses what can't be done and takes the next entry. The number typed is what to take
// off: 5 of 5 is refused, and 2 leaves the 3 lots that the broker then shows.
TEST_F(Bar, AChangeIsAskedForAndShowsInTheOrdersEvents)
{
    auto order = Make("2888.TW", GX_BS_BUY, 5);
    order.price -= 0.5;
    window.Send(order);
    auto change = [&](int type, const char* wrong, const char* right) {
        auto listed = Listed(order);
        COrderModify dialog(&listed, &window);
        dialog.m_nModifyType = type;
        modal.OnNext([&](CWnd&) {
            user.Type(wrong);
            user.Key(VK_RETURN);
            KeepPicture(dialog, type ? "modify-quantity" : "modify-price");
            EXPECT_TRUE(dialog.IsWindowVisible());
            user.Type(right);
            user.Key(VK_RETURN);
        });
        EXPECT_EQ(dialog.DoModal(), IDOK);
        window.Send(listed, type ? AUTH_CHANGEQTY : AUTH_CHANGEPRICE);
    };
    change(COrderModify::Quantity, "5", "2");
    // 11.01 lies between two ticks.
    change(COrderModify::Price, "11.01", "11.05");
    EXPECT_EQ(std::pair(LastOrder().current, LastOrder().price), std::pair(broker::Decimal(3), broker::Decimal(11.05)));

    auto expectText = [&](const char* text, const char* picture) {
        modal.OnNext([=, this](CWnd& dialog) {
            EXPECT_TRUE(
                app.PumpUntil([&] { return ShowsText(*dialog.GetDlgItem(CTableDialog::TableId), text); }, 20'000));
            KeepPicture(dialog, picture);
        });
    };
    expectText("2 張", "detail");
    qoTradeViewOpenDetail("", &order, &window);
    expectText("融資配額", "quota");
    qoTradeViewQuotaDetail(&window, &order, nullptr);
}

// The dialog refuses a price that is the same as that of the order. Which price that is depends on
// changes that were refused, are on their way or aren't listed yet, so a wrong one can be taken
// back at each of these stages.
TEST_F(Bar, AWrongPriceIsTakenBackUntilTheListsShowIt)
{
    auto order = TestDealing::MakeResting("2330.TW");
    window.Send(order);
    auto listed = Listed(order);
    PriceSteps steps(listed, nullptr);
    auto price = listed.price, wrong = steps.Step(price, -1), last = steps.Step(price, -2);
    CString offered;
    // Opens the dialog on a copy and returns the changed order, or nothing if the price was
    // refused. The price that the dialog offers is kept as well.
    auto enter = [&](double entered) {
        std::optional change = listed;
        COrderModify dialog(&*change, &window);
        dialog.m_nModifyType = COrderModify::Price;
        modal.OnNext([&, entered](CWnd&) {
            offered = dynamic_cast<CEntryBox&>(*dialog.GetDlgItem(COrderModify::EntryId)).GetText();
            user.Type(COrderUtil::FormatPrice(entered));
            user.Key(VK_RETURN);
            if (dialog.IsWindowVisible())
                dialog.SendMessage(WM_COMMAND, IDCANCEL);
        });
        return dialog.DoModal() == IDOK ? change : std::nullopt;
    };
    auto reprice = [&](double entered) {
        auto change = enter(entered);
        return change && window.Send(*change, AUTH_CHANGEPRICE);
    };
    EXPECT_FALSE(enter(price)) << "as it is";
    auto refused = enter(wrong).value();
    trading.broker.SetFault({ broker::FaultKind::RowError, "1", "eModifyOrder" });
    // The failed change opens a box that isn't answered here.
    expectsEveryDialog = false; // which tells of it
    EXPECT_FALSE(window.Send(refused, AUTH_CHANGEPRICE));
    EXPECT_FALSE(enter(price)) << "as it has stayed";

    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eModifyOrder" });
    // While the wrong price waits for its answer, the first one is sent again, although the list
    // still shows it. The inner Later lets the answers through once that second change is waiting.
    Later hand(Later::InSilence(trading.broker, window), [&] {
        Later release(1, [&] { trading.broker.ClearFaults(); });
        EXPECT_TRUE(reprice(price)) << "on its way";
    });
    EXPECT_TRUE(reprice(wrong));
    EXPECT_EQ(LastOrder().price, broker::Decimal(price));

    EXPECT_TRUE(reprice(last));
    // The list still has the old price, yet entering it counts as a change, because the broker has
    // taken the last one. The dialog also offers that last price.
    EXPECT_TRUE(enter(price)) << "not listed yet";
    EXPECT_EQ(offered, steps.Format(last));
    listed = Listed(order);
    EXPECT_FALSE(enter(last)) << "listed";
}

// A market order waits with the condition I, which would cancel a limit that isn't met at the
// opening. When the reservation gets a price, the condition becomes R, so that the order can rest.
TEST_F(Bar, AReservationAtTheMarketThatGetsALimitWaitsForIt)
{
    SignInAt("200000");
    auto order = Make("FITX*1.TF");
    OrderTicket::Store(order, OrderTicket::PriceType, GX_PT_MARKET);
    order.timeInForce = GX_COND_IOC;
    window.Send(order);
    ASSERT_EQ(LastOrder().condition, 'I');
    COrder listed; // once the clock that has jumped is believed
    // Asks for the lists until the order shows up as open.
    ASSERT_TRUE(app.PumpUntil([&] { return (listed = Listed(order)).GetOpenQty() > 0; }, 60'000));
    COrderModify dialog(&listed, &window);
    dialog.m_nModifyType = COrderModify::Price;
    modal.OnNext([&](CWnd&) {
        user.Type(COrderUtil::FormatPrice(Make(order.symbol).price));
        user.Key(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    window.Send(listed, AUTH_CHANGEPRICE);
    EXPECT_EQ(std::pair(LastOrder().priceType, LastOrder().condition), std::pair(std::string("0"), 'R'));
}

// A purchase of one and a half lots is refused and a sale of as many is valid. In the dialog the
// quantity is also reduced by whole lots, so 1 share isn't taken.
TEST_F(Bar, SharesOfHongKongAreBoughtInWholeLots)
{
    auto order = Make("0700.HK");
    int lot = GetQuantityStep(order);
    ASSERT_GT(lot, 2);
    auto check = [&order](GX_BS side, double shares) {
        order.SetSide(side);
        order.SetQty(shares);
        return order.CheckComplete();
    };
    EXPECT_EQ(check(GX_BS_BUY, lot * 1.5), ORDER_BROKEN_UNIT);
    EXPECT_EQ(check(GX_BS_SELL, lot * 1.5), ORDER_VALID) << "what a split left";
    EXPECT_EQ(check(GX_BS_BUY, lot * 3), ORDER_VALID);

    order.price = PriceSteps(order, nullptr).Step(order.price, -50);
    window.Send(order);
    auto listed = Listed(order);
    COrderModify dialog(&listed, &window);
    modal.OnNext([&](CWnd&) {
        EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(100), FormatText("%d 股 → %d 股", lot * 3, lot * 2)));
        user.Type("1");
        user.Key(VK_RETURN);
        EXPECT_TRUE(dialog.IsWindowVisible());
        user.Type(std::to_string(lot * 2).c_str());
        user.Key(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    // Two of three lots are taken off, and newQty is the lot that stays.
    EXPECT_EQ(listed.newQty, lot);
}

// The dialog proposes a reduction that leaves something open: 1 of 2.5 shares, 0.1 of 1 or of 0.3,
// and 0.01 of 0.1. It must accept its own proposal, and the tolerance is for binary fractions.
TEST_F(Bar, FractionsOfAShareAreReducedByWhatCanBeTaken)
{
    for (auto [open, left] : { std::pair(0.3, 0.2), { 1, 0.9 }, { 0.1, 0.09 }, { 2.5, 1.5 } }) {
        auto order = TestDealing::MakeResting("AAPL.US", open);
        window.Send(order);
        order = Listed(order);
        COrderModify dialog(&order, &window);
        modal.OnNext([&](CWnd&) {
            KeepPicture(dialog, "modify-fraction");
            dialog.SendMessage(WM_COMMAND, IDOK);
            if (dialog.IsWindowVisible())
                dialog.SendMessage(WM_COMMAND, IDCANCEL);
        });
        EXPECT_EQ(dialog.DoModal(), IDOK) << open;
        EXPECT_NEAR(order.newQty, left, 1e-9);
    }
}
