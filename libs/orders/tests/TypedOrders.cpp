/*
 * Enters orders into the trading forms by keys and clicks, then compares the fields, the place of
 * the keyboard and the orders that reached the test broker. A test sets the options and hands rows
 * to Play, which prepares a row, presses its keys and checks Shown and Left together. Rows build
 * on one another: fields, keyboard and the count of orders already told carry over, so a row can't
 * be moved or dropped without looking at those after it.
 */
#include "libs/orders/forms/OrderForm.h"
#include "libs/orders/tests/Desk.h"
#include "libs/orders/TradeUtility.h"
#include "platform/win/hand.h"

namespace {

// Both turn the confirmation off, so the last Return sends at once. A test that expects a question
// all the same has to queue its answer with modal.AnswerNext before the keys are pressed.
constexpr int ClearsAll = OptionClearAll | OptionNoConfirm, ClearsNothing = OptionNoConfirm;

// What stands in the fields is written as "code side price quantity @field that has the keyboard", what has left
// without that. The current price is "now". Of the keys, / is Return, > Tab, < Backspace, ^ and _ are the arrows up and
// down.
struct TypedOrders : Desk {
    TypedOrders()
    {
        keyboard.Create(WS_VISIBLE, CRect(0, 0, 1100, 110), &window, 5, { "keyboard", "" });
        window.SetActiveWindow();
        form = keyboard.GetTopWindow();
        keyboard.SetFocus();
    }

    // The cast to a reference throws if the control is of another kind, so a mistaken id fails the
    // test instead of reading the wrong thing.
    CFormControl& Field(UINT id) { return dynamic_cast<CFormControl&>(*form->GetDlgItem(static_cast<int>(id))); }
    const COrder& GetOrder() { return *dynamic_cast<COrderForm&>(*form).GetOrder(); }
    static UINT IdOf(OrderTicket::Term term) { return COrderForm::FirstTermId + static_cast<UINT>(term); }
    // Calls the control's handler directly, without a key or a click, so the keyboard is not taken
    // there by the user's hand.
    void Choose(OrderTicket::Term term, int value) { dynamic_cast<CChoiceBox&>(Field(IdOf(term))).onChoice(value); }

    void Press(const char* keys)
    {
        for (; *keys; ++keys) {
            auto key = *keys == '/' ? VK_RETURN
                : *keys == '>'      ? VK_TAB
                : *keys == '<'      ? VK_BACK
                : *keys == '^'      ? VK_UP
                : *keys == '_'      ? VK_DOWN
                                    : 0;
            // 0 means that the character has no special key and is typed as it stands, as digits,
            // letters and "\b" are.
            key ? user.Key(key) : user.Type({ keys, 1 });
        }
    }
    // A price that equals the current one is written as "now", even if it was typed. Where the
    // field holds no number its text is written instead: nothing, which leaves two spaces as in
    // "2330 -  1", or words and half numbers such as "90,5".
    std::string Shown()
    {
        auto text = [&](UINT id) { return dynamic_cast<CEntryBox&>(Field(id)).GetText().Std(); };
        auto price = dynamic_cast<CEntryBox&>(Field(COrderForm::PriceId)).GetNumber();
        bool isCurrent = price && price == GetTradeHub()->GetPriceNow(GetOrder().symbol);
        auto side = dynamic_cast<CChoiceBox&>(Field(IdOf(OrderTicket::Side))).GetValue();
        auto isHere = [&](auto& named) { return Field(named.first).HasFocus(); };
        const std::pair<UINT, const char*> names[]
            = { { COrderForm::SymbolId, "code" }, { IdOf(OrderTicket::Side), "side" }, { COrderForm::PriceId, "price" },
                  { COrderForm::QuantityId, "quantity" }, { COrderForm::SendId, "button" } };
        auto here = std::ranges::find_if(names, isHere);
        return text(COrderForm::SymbolId) + ' ' + (side == GX_BS_NONE ? '-' : static_cast<char>(side)) + ' '
            + (isCurrent    ? "now"
                    : price ? FormatText("%g", *price)
                            : text(COrderForm::PriceId))
            + ' ' + text(COrderForm::QuantityId) + " @" + (here == std::end(names) ? "elsewhere" : here->second);
    }
    std::string Left() // since it was asked
    {
        std::string left;
        for (; m_told < CountOrders(); ++m_told) {
            // The broker's list may be longer than CountOrders, so the index is taken from its
            // end: with 5 in the list, 2 counted and 1 told, 5 - 2 + 1 gives index 4, the newest.
            auto order = trading.broker.Orders()[trading.broker.Orders().size() - CountOrders() + m_told];
            left += (left.empty() ? "" : ", ") + order.symbol + ' ' + order.side + ' '
                + FormatText("%g %g", order.price.ToDouble(), order.original.ToDouble());
        }
        return left;
    }
    struct Row {
        // The pointers are not copied. Strings put together inside a call of Play live until that
        // call returns, which is as long as they are needed. A row that gives no left claims that
        // nothing was sent.
        const char *keys, *shown, *left = "";
        const char* why = "";
        std::function<void()> before = {};
    };
    void Play(std::initializer_list<Row> rows)
    {
        for (auto& row : rows) {
            // The preparation may itself send orders; Left counts them towards this row.
            if (row.before)
                row.before();
            Press(row.keys);
            EXPECT_EQ(std::pair(Shown(), Left()), std::pair(std::string(row.shown), std::string(row.left)))
                << row.keys << " " << row.why;
        }
    }
    // The side a fresh order starts with. Once it is saved as B, a cleared form shows "2330 B  1"
    // instead of "2330 -  1".
    void SaveSide(GX_BS side)
    {
        setting.GetTPSettingType(GX_DEAL_STOCK)->SetDefBuySell(side);
        DealMgr()->SaveTradeSetting();
    }
    // Each call refuses one order: the rows that follow send theirs without clearing the fault.
    void Refuse() { trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" }); }

    CKBTradeBar keyboard;
    // The form that the helpers above read and type into. It starts as the one inside keyboard,
    // and a test may point it at the form of another window.
    CWnd* form = nullptr;

private:
    // How many of the counted orders Left has already told. Calling Left and ignoring its result
    // marks the orders so far as told.
    int m_told = 0;
};

}

TEST_F(TypedOrders, AReturnGoesOneWayAndWhatIsTypedStandsWhereTheKeyboardIs)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    // After sending, the code stays, the other fields are cleared and the keyboard is back at the
    // code, where ten more Returns must send nothing. The side takes letters and arrows, so the
    // digits typed there are lost.
    Play({
        { "2330/b/900/1/", "2330 -  1 @code", "2330 B 900 1" },
        { "//////////", "2330 -  1 @code", "", "Returns too many" },
        { "2317/s/180/2/", "2317 -  1 @code", "2317 S 180 2" },
        { "2330/88", "2330 - now 1 @side", "", "nothing can be typed there" },
        { "_/900/3/", "2330 -  1 @code", "2330 S 900 3", "an arrow" },
    });
}

TEST_F(TypedOrders, AComplaintLeadsToItsField)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    // An empty side doesn't hold the keyboard up. The complaint comes with the last Return, which
    // leads back to the field at fault and keeps the others.
    Play({
        { "2330//900/1/", "2330 - 900 1 @side" },
        { "b/900.3//", "2330 B 900.3 1 @price" },
        { "901/0050/", "2330 B 901 0050 @quantity", "", "a code" },
    });
    EXPECT_TRUE(ShowsText(*form, "委託數量輸入錯誤"));
    // 0050 is not read as 50, neither as a quantity above nor as a price here; the order stays and
    // its field gets the keyboard.
    Play({
        { "2/", "2330 -  1 @code", "2330 B 901 2" },
        { "2330/b/0050/1/", "2330 B 0050 1 @price" },
        { "90,5/1/", "2330 B 90,5 1 @price", "", "no number, and not 905" },
    });
    EXPECT_TRUE(ShowsText(*form, "不正確的價格輸入。"));
}

TEST_F(TypedOrders, TheFirstCodeAfterAPressBeginsANewOrderWhateverBecameOfTheLast)
{
    SaveSide(GX_BS_BUY);
    setting.OrderOptions[WordStock] = ClearsAll;
    // After a press the first code starts afresh: the refused 30 is forgotten and 2317 leaves as B
    // 180 1. Leaving the code by Tab instead corrects the same order, which keeps S and 900 and
    // takes the new 4. A side entered since the press is meant for the next order, so that S
    // outlives the change to 2317, but not the press after it.
    Play({
        { "2330/s/900/30/", "2330 S 900 30 @code", "", "refused", [&] { Refuse(); } },
        { "/2317//180//", "2317 B  1 @code", "2317 B 180 1" },
        { "2330/s/900/30/", "2330 S 900 30 @code", "", "refused", [&] { Refuse(); } },
        { ">///4/", "2330 B  1 @code", "2330 S 900 4", "corrected" },
        { "2330/s/900/30/", "2330 S 900 30 @code", "", "refused", [&] { Refuse(); } },
        { ">/s", "2330 S 900 30 @side", "", "for the next" },
        { "", "2317 S now 1 @side", "", "", [&] { Field(COrderForm::SymbolId).Focus(), Press("2317/"); } },
        { "s//0.1/", "2317 S now 0.1 @quantity", "", "the form refuses it" },
        { "", "2330 B now 1 @side", "", "", [&] { Field(COrderForm::SymbolId).Focus(), Press("2330/"); } },
    });
    // Now the confirmation is on and is cancelled. The order stays in the fields, yet the press
    // counts, so the next code begins a new order with the saved side.
    setting.OrderOptions[WordStock] = OptionClearAll;
    modal.AnswerNext(IDCANCEL);
    Play({ { "s/900/5/", "2330 S 900 5 @code" }, { "2317/", "2317 B now 1 @side" } });
}

TEST_F(TypedOrders, WhatIsNotClearedStaysAndTheSameOrderLeavesAgainOnlyFromAnotherField)
{
    setting.OrderOptions[WordStock] = ClearsNothing;
    // The order just sent still stands in the fields, so Returns at the code must not send it
    // twice. Once Tab has left the code they lead through the fields again, and the same order
    // leaves a second time, but no third. A new code keeps the side and quantity.
    Play({
        { "2330/s/900/2/", "2330 S 900 2 @code", "2330 S 900 2" },
        { "////", "2330 S 900 2 @code" },
        { ">/////", "2330 S 900 2 @code", "2330 S 900 2" },
        { "2317//180//", "2317 S 180 2 @code", "2317 S 180 2" },
    });
}

TEST_F(TypedOrders, AFixedPriceIsAFieldThatTakesNone)
{
    setting.OrderOptions[WordStock] = ClearsNothing;
    Press("2330/b/");
    Choose(OrderTicket::PriceType, GX_PT_MARKET);
    // The price field shows 市價 and ignores digits and arrows, but Return still stops there: in
    // "2317//180/4/" the 180 is lost and 4 becomes the quantity. Such an order reaches the broker
    // with a price of 0.
    Play({
        { "900", "2330 B 市價 1 @price" },
        { "^/3/", "2330 B 市價 3 @code", "2330 B 0 3" },
        { "2317//180/4/", "2317 B 市價 4 @code", "2317 B 0 4" },
    });
}

TEST_F(TypedOrders, TheLineTellsWhatKeptAnOrderHere)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    setting.Safe.StockFlags = CTradeSafeSetting::LimitLots;
    setting.Safe.StockMaxLots = 1;
    Press("2330/b/900/1/");
    // Marks the order of 1 lot, which is within the limit, as told, so that the row below can
    // expect nothing new.
    Left();
    // This answer closes the message about the limit; the 2 lots stay in the form nevertheless.
    modal.AnswerNext(IDOK);
    Play({ { "2330/b/900/2/", "2330 B 900 2 @code" } });
    auto isReason = [](auto& drawn) { return drawn.text.Find("下單保險") == 0; };
    EXPECT_TRUE(std::ranges::any_of(DrawnTexts(*form), isReason));
}

TEST_F(TypedOrders, ASessionThatWasChosenIsForOneOrder)
{
    // The chosen session has to fall back to "0" for the second order under both options, even
    // where the fields keep what was sent.
    for (int options : { ClearsAll, ClearsNothing }) {
        setting.OrderOptions[WordStock] = options;
        for (auto [session, sent] : { std::pair(GX_TT_FIXED, "2"), { GX_TT_INTRADAYODD, "3" } }) {
            Field(COrderForm::SymbolId).Focus();
            Choose(OrderTicket::Session, session);
            Press("2330/b/900/5/");
            EXPECT_EQ(LastOrder().tradeType, sent);
            Left();
            // After odd lots the quantity changes from shares to lots, which raises a question, so
            // this round needs an answer ready.
            if (session == GX_TT_INTRADAYODD)
                modal.AnswerNext(IDOK); // from shares to lots
            Press("2317/b/180/2/");
            EXPECT_EQ(
                std::pair(LastOrder().tradeType, Left()), std::pair(std::string("0"), std::string("2317 B 180 2")));
        }
    }
}

TEST_F(TypedOrders, TheOtherFormsStandOnTheirButtonBeforeTheySend)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    CTradeBar bar;
    CTradeUtility::SetupTradeBar("", &bar, &window, { "bar", "" }, CTradeBar::InView, TRUE);
    auto mini = CCreateMiniDialog::CreateMiniDlg(&window, BarStock, { "mini", "" });
    // The same rows run in both windows. Return leads from the quantity to the button, and it
    // takes one more to send, unlike in the keyboard bar.
    for (CWnd* holder : { static_cast<CWnd*>(&bar), static_cast<CWnd*>(mini.get()) }) {
        form = holder->GetTopWindow();
        Field(COrderForm::SymbolId).Focus();
        Play({
            { "2330/b/900/1/", "2330 B 900 1 @button" },
            { "/", "2330 -  1 @code", "2330 B 900 1" },
            { "///2317/s/180/2//", "2317 -  1 @code", "2317 S 180 2" },
        });
    }
}

TEST_F(TypedOrders, AClickGivesTheKeyboardToWhatWasClicked)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    // Builds a click that Play carries out later as a row's preparation, so id and part are
    // copied: they would be gone by then.
    auto click = [&](UINT id, int part) {
        return [=, this] { user.Click(Field(id), Field(id).GetPartRect(part).CenterPoint()); };
    };
    Play({
        { "2330", "2330 - now 1 @code" },
        { "1101", "2330 S now 1 @side", "", "nothing can be typed there", click(IdOf(OrderTicket::Side), 1) },
        { "/1101", "2330 S 1101 1 @price", "", "a price, and no code" },
        { "/5", "2330 S 1101 5 @quantity" },
    });
    // A click on the drawn 成交 replaces the typed 1101 with the current price and takes the
    // keyboard to that field; side and quantity stay.
    user.Click(*form, FindText(*form, "成交").value().rect.CenterPoint());
    Play({
        { "", "2330 S now 5 @price" },
        { "900/", "2330 S 900 5 @quantity" },
        { "2317/", "2317 - now 1 @side", "2330 S 900 5", "", [&] { user.Click(Field(COrderForm::SendId)); } },
    });
}

TEST_F(TypedOrders, AskThoughConfirmationsAreOffWhenTheyLeaveInPiecesOrACodeHasLedFromSharesToLots)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    setting.SetSplit(TRUE);
    setting.SetSplitVol(2);
    // 5 lots in pieces of 2 are asked about even with confirmations off, and Cancel must leave the
    // order in the form.
    modal.AnswerNext(IDCANCEL);
    Play({ { "2330/b/900/5/", "2330 B 900 5 @code" } });

    keyboard.CTradeBar::ChangeTrade(BarOddLot);
    Field(COrderForm::SymbolId).Focus();
    // The code leads from the odd lot tab to the emerging one, but this order still counts in
    // shares, so 200 leaves as 200 without a question. The order after it counts in lots, and the
    // same digits would mean a thousand times as much, so it is asked about.
    auto emerging = CodeOf(TestDealing::EmergingStock());
    Play({ { emerging + "/b/60/200/", emerging + " -  1 @code", emerging + " B 60 200", "still shares" } });
    EXPECT_EQ(keyboard.GetTrade(), BarEmerging);
    modal.AnswerNext(IDCANCEL);
    Play({ { emerging + "/b/60/2/", emerging + " B 60 2 @code", "", "lots" } });
}

TEST_F(TypedOrders, OddSharesAreThoseOfOneOrderWhetherChosenOrHeld)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    // The default is 7 in shares and 1 in lots, so the quantity shown tells which unit the form is
    // counting in.
    setting.GetTPSettingType(GX_DEAL_STOCK)->SetDefShares(7);
    auto emerging = CodeOf(TestDealing::EmergingStock());
    auto begin = [&] { Field(COrderForm::SymbolId).Focus(); };
    auto beginShares = [&] { begin(), Choose(OrderTicket::Session, GX_TT_INTRADAYODD); };
    Play({
        { emerging + "/b/60/200/", emerging + " -  7 @code", emerging + " B 60 200", "of another market", beginShares },
        { "2317", "2317 - now 1 @code" },
        { emerging, emerging + " - now 1 @code", "", "", begin },
        { "2317/b/180", "2317 B 180 7 @price", "", "of another market", beginShares },
    });
    EXPECT_EQ(keyboard.GetTrade(), BarStock);
    user.Click(Field(COrderForm::ClearId)); // what he has chosen

    for (auto& symbol : { CString("2330.TW"), TestDealing::EmergingStock() }) {
        auto held = Make(symbol, GX_BS_SELL);
        // An emerging stock is marked as held in shares by oddFlag, a listed one by its trade
        // type.
        held.oddFlag = held.market == GX_DEAL_EMERGING;
        held.tradeType = held.oddFlag ? held.tradeType : GX_TT_ODD;
        held.SetQty(345);
        auto clicked = held; // its price, wherever it is quoted
        clicked.orderType = GX_OT_NONE;
        clicked.account.Empty();
        auto expect = [&](const char* keys, bool isInShares, double quantity) {
            Press(keys);
            EXPECT_EQ(std::pair(GetOrder().IsInShares(), GetOrder().GetQty()), std::pair(isInShares, quantity)) << keys;
        };
        // Selling keeps the 345 that are held, while buying falls back to the default of 7; both
        // stay in shares. A new code ends that and gives one lot, which GetQty reports as 1000.
        for (auto* side : { "s", "b" }) {
            keyboard.Order2Ui(&held, TRUE, PriceAsGiven);
            keyboard.Order2Ui(&clicked, TRUE, PriceAsGiven);
            EXPECT_NE(keyboard.GetTrade(), BarOddLot);
            expect(side, true, *side == 's' ? 345 : 7);
            begin();
            expect(held.oddFlag ? "1260" : "1101", false, 1000);
        }
    }
}

TEST_F(TypedOrders, AnAnswerChangesNothingOnceSomethingWasEnteredSinceThePress)
{
    SaveSide(GX_BS_BUY);
    setting.OrderOptions[WordStock] = ClearsAll;
    auto enterMeanwhile = [&](UINT field, const char* keys) {
        trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eOrder" });
        // Has to be set up before the order is pressed, since it runs while the answer is still
        // held back by the slow fault. It makes the entry and then clears the fault, so the answer
        // arrives at a form that has already changed.
        Later entry(Later::InSilence(trading.broker, window), [&, field, keys] {
            Field(field).Focus();
            Press(keys);
            trading.broker.ClearFaults();
        });
        Field(COrderForm::SymbolId).Focus();
        Press("2330/s/900/1/");
    };
    constexpr auto PriceId = COrderForm::PriceId, QuantityId = COrderForm::QuantityId;
    // An answer would normally clear the form. Whatever was entered in the meantime prevents that,
    // even a price that was emptied or is half typed; "<^" empties it and brings the current price
    // back with the arrow. The last row enters nothing, so there the form is cleared and the saved
    // side returns.
    Play({
        { "", "2330 S 905 2 @quantity", "2330 S 900 1", "", [&] { enterMeanwhile(PriceId, "905/2"); } },
        { "/", "2330 B  1 @code", "2330 S 905 2" },
        { "", "2330 S  1 @price", "2330 S 900 1", "emptied", [&] { enterMeanwhile(PriceId, "\b"); } },
        { "s", "2330 S  1 @price", "", "still empty" },
        { "", "2330 S now 1 @price", "2330 S 900 1", "the current price", [&] { enterMeanwhile(PriceId, "<^"); } },
        { "", "2330 S . 1 @price", "2330 S 900 1", "half a number", [&] { enterMeanwhile(PriceId, "."); } },
        { "", "2330 S 900 5 @quantity", "2330 S 900 1", "", [&] { enterMeanwhile(QuantityId, "5"); } },
        { "", "2330 B  1 @code", "2330 S 900 1", "nothing", [&] { enterMeanwhile(COrderForm::SymbolId, ""); } },
    });
}

TEST_F(TypedOrders, WhoeverCountsInSharesIsAskedAboutHisNextOrderInLots)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    auto turnTo = [&](int page) { dynamic_cast<CChoiceBox&>(Field(COrderForm::PagesId)).onChoice(page); };
    auto enterShares = [&] {
        Choose(OrderTicket::Session, GX_TT_INTRADAYODD);
        Press("2330/b/900/50");
    };
    // Neither clearing the form nor a detour to another tab may make it forget that the user was
    // counting in shares: 50 typed next would be 50 lots, so it asks.
    for (auto& goOn : std::initializer_list<std::function<void()>> {
             [&] { user.Click(Field(COrderForm::ClearId)); },
             [&] { turnTo(BarFutures), turnTo(BarStock), user.Click(Field(COrderForm::ClearId)); },
         }) {
        enterShares();
        goOn();
        modal.AnswerNext(IDCANCEL);
        Play({ { "2317/b/180/50/", "2317 B 180 50 @code" } });
    }
    // Choosing the board session by hand settles the unit, so the order just cancelled now leaves
    // without a question.
    Choose(OrderTicket::Session, GX_TT_BOARD);
    Play({ { ">/////", "2317 -  1 @code", "2317 B 180 50", "he has chosen lots" } });
    enterShares();
    // This one answer is for the 2 lots of the second row. The 50 shares before them and the 3
    // lots after them are sent unasked.
    modal.AnswerNext(IDOK);
    Play({
        { "/", "2330 -  1 @code", "2330 B 900 50" },
        { "2317/b/180/2/", "2317 -  1 @code", "2317 B 180 2" },
        { "2317/b/180/3/", "2317 -  1 @code", "2317 B 180 3", "he orders in lots" },
    });
}

TEST_F(TypedOrders, AQuantityOfAHoldingIsForThatAlone)
{
    setting.OrderOptions[WordStock] = ClearsNothing;
    auto load = [&] {
        auto held = Make("2317.TW", GX_BS_SELL, 17);
        keyboard.Order2Ui(&held, TRUE, PriceAsGiven);
    };
    // The 17 belongs to the holding of 2317. A new code brings back 1, although the options say
    // that nothing is cleared.
    Play({ { "s", "2317 S now 17 @side", "", "", load } });
    Field(COrderForm::SymbolId).Focus();
    Play({ { "2454", "2454 S now 1 @code" } });

    // In this mode the order goes to the window's list instead of the broker, so Left stays empty
    // and window.added grows.
    keyboard.m_isMultiOrder = 1;
    keyboard.CTradeBar::ChangeTrade(BarStock);
    Play({ { "///", "2317 S now 17 @code", "", "stored", load }, { "2454", "2454 S now 1 @code" } });
    EXPECT_EQ(window.added.size(), 1u);
}

TEST_F(TypedOrders, ALimitStaysBetweenOddLotsAndLotsAndAClickedMarketPriceIsThatOfItsSymbol)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    keyboard.CTradeBar::ChangeTrade(BarOddLot);
    Field(COrderForm::SymbolId).Focus();
    Press("2317/b/180/1");
    keyboard.CTradeBar::ChangeTrade(BarStock);
    modal.AnswerNext(IDOK); // from shares to lots
    Play({ { "/", "2317 -  1 @code", "2317 B 180 1" } });

    auto clicked = Make("2330.TW");
    clicked.orderType = GX_OT_NONE;
    // The market price goes with 2330. If it stayed when 1101 is typed, the price field would take
    // no digits and the 32 below would be lost.
    OrderTicket::EnterPrice(clicked, GX_PT_MARKET, 0);
    keyboard.Order2Ui(&clicked, FALSE, PriceAsGiven);
    Play({ { "1101//32/1/", "1101 -  1 @code", "1101 B 32 1" } });
}

TEST_F(TypedOrders, ACodeOfAnotherMarketLeadsToItsTabAndSoDoTheArrows)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    auto emerging = CodeOf(TestDealing::EmergingStock());
    // Emerging orders reach the broker in shares, so 2 lots arrive as 2000, while 1 lot of a
    // listed stock arrives as 1.
    auto keys = emerging + "/b/60/2/", shown = emerging + " -  1 @code", sent = emerging + " B 60 2000";
    keyboard.CTradeBar::ChangeTrade(BarFutures);
    Field(COrderForm::SymbolId).Focus();
    Play({
        { "2330", "2330 -  1 @code", "", "no contract" },
        { "/", "2330 - now 1 @side" },
        { "b/900/1/", "2330 -  1 @code", "2330 B 900 1" },
        { keys, shown, sent, "an emerging stock" },
    });
    EXPECT_EQ(keyboard.GetTrade(), BarEmerging);
    // From the emerging tab the left arrow passes the odd lot tab before it reaches the stock tab.
    for (int page : { BarOddLot, BarStock }) {
        Field(COrderForm::PagesId).Focus();
        user.Key(VK_LEFT);
        EXPECT_EQ(keyboard.GetTrade(), page);
    }
    Play({ { "/2317", "2317 - now 1 @code" } });
}

TEST_F(TypedOrders, AHalfEnteredOrderIsStillThereAfterALookAtAnotherTab)
{
    setting.OrderOptions[WordStock] = ClearsAll;
    auto look = [&] {
        for (int page : { BarFutures, BarStock })
            dynamic_cast<CChoiceBox&>(Field(COrderForm::PagesId)).onChoice(page);
    };
    // The look at futures takes the keyboard back to the code but loses no field. Nothing was
    // pressed yet, so the order can be finished from there with Tabs and Returns.
    Play({
        { "2330/s/900/3", "2330 S 900 3 @quantity" },
        { "", "2330 S 900 3 @code", "", "", look },
        { ">>>>>//", "2330 -  1 @code", "2330 S 900 3" },
    });
}
