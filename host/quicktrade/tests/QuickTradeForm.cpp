/*
 * Runs the form in a real window against a test trading service, and looks at the account it
 * holds, the order it makes and the notes it shows. Sign-ins and sign-outs reach it in two steps:
 * DealMgr()->UpdateAccount() first, then RefreshAccounts() for a form that is already open. A
 * settings object that is handed from one form to the next stands for closing and reopening the
 * window.
 */
#include "host/quicktrade/QuickTradeForm.h"

#include "libs/orders/tests/Desk.h"
#include "libs/quotes/PriceAge.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/win/hand.h"
#include "trade/ladder/QTModeData4.h"

namespace {

struct QuickForm : Desk {
    // The choice is made beside the form, under the same place, so the form learns of it through
    // RefreshAccounts.
    void Choose(CQuickTradeForm& form, const char* account)
    {
        ASSERT_TRUE(AccountChoice("", place, { GX_ACCOUNT_STOCK }).Choose(account));
        form.RefreshAccounts();
    }
    // The ladder's own name comes first. "bar" is the place in which some tests choose an account
    // outside the ladder.
    TradePlace place { "ladder", {}, "bar" };
};

}

// Here one click is enough for an order.
TEST_F(QuickForm, ItsAccountsChangeOnlyByAChoiceInItsWindow)
{
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    // With a single account a wrong one couldn't be told from the right one.
    ASSERT_GE(accounts.size(), 2u);
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    Choose(form, accounts[1]->id);
    // The form goes to futures and back, so that it has to find its stock account again. Meanwhile
    // another was chosen in the bar, which mustn't win over the choice made here.
    ASSERT_TRUE(form.SetSymbol("FITX*1.TF"));
    AccountChoice("", { "bar" }, { GX_ACCOUNT_STOCK }).Choose(accounts[0]->id);
    ASSERT_TRUE(form.SetSymbol("2317.TW"));
    EXPECT_STREQ(form.GetAccount()->id, accounts[1]->id);
}

// One who had it to herself yesterday isn't he who opens it today.
TEST_F(QuickForm, AsksItsFrameForWhomItOpensUnlessAClientWasChosenThere)
{
    constexpr auto His = "9800-0000058";
    AccountChoice bar("", { "bar" }, { GX_ACCOUNT_STOCK });
    CQTModeData4 settings;
    auto expect = [&](CQuickTradeForm& form, const char* account) {
        ASSERT_TRUE(form.GetAccount());
        EXPECT_STREQ(form.GetAccount()->id, account);
    };
    // The three differ in when they open. The first keeps its account although the bar changes,
    // the second opens with the bar's, and the third with the one chosen in the second, which now
    // goes before the bar's.
    CQuickTradeForm first, second, third;
    ASSERT_TRUE(first.Create(window, place, settings) && first.SetSymbol("2330.TW"));
    ASSERT_TRUE(trading.SignIn("K200000002"));
    DealMgr()->UpdateAccount();
    ASSERT_TRUE(bar.Choose(His));
    first.RefreshAccounts();
    expect(first, TestTrading::StockAccount);
    ASSERT_TRUE(second.Create(window, place, settings));
    expect(second, His);
    Choose(second, TestTrading::StockAccount);
    ASSERT_TRUE(third.Create(window, place, settings));
    expect(third, TestTrading::StockAccount);
}

TEST_F(QuickForm, BeginsWithTheDefaultAccountOfTheMarketThatItReturnsTo)
{
    struct Defaults : IAccountMgr {
        CString GetDefAccount(const CString& kind) override
        {
            // Futures and stocks get defaults of different clients, so the account shows which
            // market was asked for.
            return kind == "F" ? "9801-0000074" : TestTrading::StockAccount; // of two clients
        }
        void GetUIDList(CStringArray*) override { }
        void GetAccountSort(CStringArray*) override { }
    } defaults;
    DealMgr()->SetAccMgrIF(&defaults);
    ASSERT_TRUE(trading.SignIn("K200000004"));
    DealMgr()->UpdateAccount();
    CQTModeData4 settings;
    // Set before Create, so that the form opens for futures. If it began with the stock default,
    // it could stay with the wrong client.
    settings.lastSymbol = "FITX*1.TF";
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol(settings.lastSymbol) && form.GetAccount());
    EXPECT_STREQ(form.GetAccount()->id, "9801-0000074");
}

TEST_F(QuickForm, NobodyTakesThePlaceOfAnAccountThatHasLoggedOut)
{
    // A second client stays signed in throughout, and would be there to slip into the empty place.
    ASSERT_TRUE(trading.SignIn("K200000002"));
    DealMgr()->UpdateAccount();
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    Choose(form, TestTrading::StockAccount);
    GxPLogout(trading.service, TestTrading::User);
    DealMgr()->UpdateAccount();
    form.RefreshAccounts();
    // Stock, futures and stock again: no change of market may bring in the other client's account.
    for (auto* symbol : { "2330.TW", "FITX*1.TF", "2317.TW" }) {
        ASSERT_TRUE(form.SetSymbol(symbol));
        EXPECT_FALSE(form.GetAccount()) << symbol;
    }
    // Set while there is no account. After the return of the first client it has to be there
    // still: 7 lots are 7000 shares.
    form.SetQuantity(7);
    ASSERT_TRUE(trading.SignIn(TestTrading::User));
    DealMgr()->UpdateAccount();
    form.RefreshAccounts();
    ASSERT_TRUE(form.GetAccount());
    EXPECT_STREQ(form.GetAccount()->id, TestTrading::StockAccount);
    EXPECT_EQ(form.MakeOrder(GX_BS_BUY, AtMarket, 0).value().GetQty(), 7000) << "nothing else has changed";
}

// A client's login may end at any moment, also while the list is open.
TEST_F(QuickForm, TakesTheAccountThatWasChosenAlthoughOthersHaveGone)
{
    // The control ids are private to the form, so the tests repeat their numbers.
    constexpr int AccountField = 101;
    ASSERT_TRUE(trading.SignIn("K200000002"));
    DealMgr()->UpdateAccount();
    CString other = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK).back()->id;
    CQTModeData4 settings;
    CQuickTradeForm form;
    // A choice in the box may call it, and an std::function without a target throws.
    form.onAccount = [] { };
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    auto& box = *static_cast<CChoiceBox*>(form.GetDlgItem(AccountField));
    // The comma makes the choice first and then reads the value that the box has for it.
    auto choiceOf = [&](const CString& account) { return Choose(form, account), box.GetValue(); };
    // Both values are read while both clients are signed in, as an open list would still have them
    // after one has left.
    int present = choiceOf(other), gone = choiceOf(TestTrading::StockAccount);
    GxPLogout(trading.service, TestTrading::User);
    DealMgr()->UpdateAccount();
    form.RefreshAccounts();
    // The value of an account that is gone has to give none, not whichever has moved to its
    // position. The other value still has to mean the same account.
    box.onChoice(gone);
    EXPECT_FALSE(form.GetAccount());
    box.onChoice(present);
    ASSERT_TRUE(form.GetAccount());
    EXPECT_STREQ(form.GetAccount()->id, other);
}

TEST_F(QuickForm, ACodeThatIsBeingTypedStaysWhenSomebodySignsInOrOut)
{
    constexpr int SymbolField = 102;
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    auto& field = static_cast<CEntryBox&>(*form.GetDlgItem(SymbolField));
    // Half a code is put in the field. The refresh may renew the accounts, but mustn't complete
    // the text or write the traded code over it.
    field.GetEdit().SetWindowText("00");
    form.RefreshAccounts();
    EXPECT_EQ(field.GetText(), "00") << "6208 would be another stock than 006208";
}

TEST_F(QuickForm, IsClosedAndOpenedWithTheQuantityOfEachMarket)
{
    CQTModeData4 settings;
    // Each call also keeps the terms at its end, as closing a window does, so the order of the
    // calls below counts.
    auto expect = [&](const TradePlace& where, const char* symbol, double quantity) {
        CQuickTradeForm form;
        ASSERT_TRUE(form.Create(window, where, settings) && form.SetSymbol(symbol));
        auto order = form.MakeOrder(GX_BS_BUY, AtMarket, 0);
        EXPECT_EQ(order ? order->GetQty() : 0, quantity) << where.name << " " << symbol;
        form.KeepTerms();
    };
    // The stock comes last, so the settings end with its 5 units while the place has to remember
    // both markets.
    for (auto [symbol, units] : { std::pair("FITX*1.TF", 3), { "2330.TW", 5 } }) {
        CQuickTradeForm form;
        ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol(symbol));
        form.SetQuantity(units);
        form.KeepTerms();
    }
    // A place of another name has no memory of its own and depends on the settings: 5 lots, 5000
    // shares.
    expect({ "after a restart", "" }, "2330.TW", 5000);
    expect(place, "FITX*1.TF", 3);
    expect(place, "2330.TW", 5000);
    // The settings were last kept for the stock, whose number mustn't become one of futures
    // contracts. So this place starts with 1.
    expect({ "another", "" }, "FITX*1.TF", 1);
}

TEST_F(QuickForm, BringsNobodyTheQuantityOfAnotherClient)
{
    ASSERT_TRUE(trading.SignIn("K200000002"));
    DealMgr()->UpdateAccount();
    CString other = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK).back()->id;
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings));
    Choose(form, TestTrading::StockAccount);
    ASSERT_TRUE(form.SetSymbol("2330.TW"));
    form.SetQuantity(50);
    // The account changes while futures are shown, and the stock comes back afterwards. The other
    // client has to begin with 1 lot, and the first one has to find his 50 again, 50000 shares.
    for (auto& [account, units] : { std::pair(other, 1), { CString(TestTrading::StockAccount), 50 } }) {
        ASSERT_TRUE(form.SetSymbol("FITX*1.TF"));
        Choose(form, account);
        ASSERT_TRUE(form.SetSymbol("2330.TW"));
        EXPECT_EQ(form.MakeOrder(GX_BS_BUY, AtMarket, 0).value().GetQty(), 1000 * units) << account;
    }
}

TEST_F(QuickForm, KeepsTheLastQuantityOfAClientWhoHasJustSignedOut)
{
    CQTModeData4 settings;
    // Once nobody is left after the sign-out, and once another client is, to whom the quantity
    // mustn't be ascribed.
    for (bool isAlone : { true, false }) {
        if (!isAlone)
            ASSERT_TRUE(trading.SignIn("K200000002"));
        // 5 is kept first and 1 after the sign-out. If the second were lost, the order at the end
        // would have 5000 shares instead of 1000.
        for (int units : { 5, 1 }) {
            DealMgr()->UpdateAccount();
            CQuickTradeForm form;
            ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
            Choose(form, TestTrading::StockAccount);
            form.SetQuantity(units);
            if (units == 1) {
                // The sign-out comes between the entry and KeepTerms, so the form has to know
                // whose quantity it was without an account to ask.
                GxPLogout(trading.service, TestTrading::User);
                DealMgr()->UpdateAccount();
                form.RefreshAccounts();
            }
            form.KeepTerms();
        }
        // He has to be back before the last form opens, or there would be no account to order
        // with.
        ASSERT_TRUE(trading.SignIn(TestTrading::User));
        DealMgr()->UpdateAccount();
        CQuickTradeForm form;
        ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
        auto order = form.MakeOrder(GX_BS_BUY, AtMarket, 0);
        EXPECT_EQ(order ? order->GetQty() : 0, 1000) << isAlone;
    }
}

TEST_F(QuickForm, KeepsItsQuantityOnlyForContractsOfOneSize)
{
    CQTModeData4 settings;
    // Each case gives the symbols in turn and the units expected at the last. From FITMF to FITX
    // the 20 fall back to 1, even with a stock in between; between contracts of one size they
    // stay, and also when a stock was shown between them.
    for (auto [symbols, units] :
        { std::pair(std::vector { "FITMF*1.TF", "FITX*1.TF" }, 1), { { "FITMF*1.TF", "2330.TW", "FITX*1.TF" }, 1 },
            { { "FITX*1.TF", "FITXN*1.TF", "FITX*2.TF" }, 20 }, { { "FITMF*1.TF", "2330.TW", "FITMF*2.TF" }, 20 } }) {
        CQuickTradeForm form;
        ASSERT_TRUE(form.Create(window, { symbols.back(), "" }, settings) && form.SetSymbol(symbols.front()));
        form.SetQuantity(20);
        for (auto* symbol : symbols)
            ASSERT_TRUE(form.SetSymbol(symbol));
        EXPECT_EQ(form.MakeOrder(GX_BS_BUY, AtMarket, 0).value().GetQty(), units) << symbols.front();
    }
}

TEST_F(QuickForm, AQuantityBeyondAllNumbersIsKeptAsTheHighest)
{
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    form.FocusQuantity();
    // More than an int can hold, which ends at 2147483647. The number has to stop there and not
    // wrap into a small or negative one.
    user.Type("99999999999");
    form.KeepTerms();
    EXPECT_EQ(settings.lastQuantity, INT_MAX);
}

TEST_F(QuickForm, ShowsTheQuantityThatAClickSends)
{
    constexpr int SymbolField = 102, QuantityField = 103;
    CQTModeData4 settings;
    CQuickTradeForm form;
    // Typing a symbol may call it, so it needs a target.
    form.onSymbol = [] { };
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    form.FocusQuantity();
    user.Type("5");
    auto& symbol = *static_cast<CEntryBox*>(form.GetDlgItem(SymbolField));
    auto& quantity = *static_cast<CEntryBox*>(form.GetDlgItem(QuantityField));
    symbol.Focus();
    // Everything in the field is selected first, so that the new code replaces the old one instead
    // of being added to it.
    user.Key('A', { VK_CONTROL });
    user.Type("FITX*1");
    // If the typed code hadn't been taken, the comparison below would still be about the stock and
    // prove nothing.
    ASSERT_EQ(form.GetMarket(), GX_DEAL_FUTURES);
    auto order = form.MakeOrder(GX_BS_BUY, AtMarket, 0);
    ASSERT_TRUE(order);
    // The field is compared with the order itself and not with a fixed number: whatever the change
    // of market makes of the 5, both have to agree.
    EXPECT_EQ(quantity.GetText(), COrderUtil::FormatPrice(order->GetQty()));
}

TEST_F(QuickForm, OrdersNothingWhileTheUserMayMeanAnotherSymbol)
{
    constexpr int SymbolField = 102;
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    static_cast<CEntryBox*>(form.GetDlgItem(SymbolField))->Focus();
    // The start of a code, which isn't taken as a symbol. The first MakeOrder gives nothing and
    // brings the traded code back, which is why the same call succeeds right after it: the two
    // checks can't be swapped.
    user.Type("231");
    EXPECT_FALSE(form.MakeOrder(GX_BS_BUY, AtMarket, 0));
    EXPECT_TRUE(form.MakeOrder(GX_BS_BUY, AtMarket, 0)) << "its code is back";
}

TEST_F(QuickForm, DropsAComplaintOnceItsCauseHasChangedAndNoOrdersOutcome)
{
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    form.MoveWindow(0, 0, 600, CQuickTradeForm::Height);
    auto complaint = COrderUtil::OrderCheckErrorString(ORDER_NO_SYMBOL);
    // A complaint is about what the user has set, so a new quantity is enough to remove it.
    form.Complain(ORDER_NO_SYMBOL);
    EXPECT_TRUE(ShowsText(form, complaint));
    form.SetQuantity(2);
    EXPECT_FALSE(ShowsText(form, complaint));
    // Raised again, so that the outcome has a complaint to replace. The outcome has to survive the
    // next change of quantity, as it tells of an order and not of an entry.
    form.Complain(ORDER_NO_SYMBOL);
    auto sent = TestDealing::MakeOrder("2330.TW");
    sent.result.Refuse("");
    form.Tell({ sent });
    form.SetQuantity(3);
    EXPECT_TRUE(ShowsText(form, DescribeOutcome(sent, sent.account).text));
}

// Each click waits within the one before it, so the first order's answer comes back last.
TEST_F(QuickForm, TellsWhatBecameOfTheLastOrderWhicheverIsAnsweredLast)
{
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    form.MoveWindow(0, 0, 600, CQuickTradeForm::Height);
    std::vector<COrder> orders;
    for (auto* reason : { "first", "last" }) {
        // The reference holds until the next emplace_back, which may move the orders, so it is
        // used within its own turn alone.
        auto& order = orders.emplace_back(TestDealing::MakeOrder("2330.TW"));
        // Its own CID tells one order from the other. Both leave before either is told of, and the
        // second is then the latest.
        order.CID = GxPNewClientOrderID();
        form.OnOrderLeaves(order);
        order.result.Refuse(reason);
    }
    // The answers come in reverse. The late one of the first order mustn't cover that of the last.
    form.Tell({ orders.back() });
    form.Tell({ orders.front() });
    EXPECT_TRUE(ShowsText(form, DescribeOutcome(orders.back(), orders.back().account).text));

    // This one never went through OnOrderLeaves, so it isn't the latest that left. Its outcome has
    // to be shown all the same, or the user would see that of an earlier order.
    auto barred = TestDealing::MakeOrder("2330.TW");
    barred.CID = GxPNewClientOrderID();
    barred.result.Withhold("by a limit", true);
    form.Tell({ barred });
    EXPECT_TRUE(ShowsText(form, DescribeOutcome(barred, barred.account).text)) << "it never left";
}

TEST_F(QuickForm, SearchesForWhatIsTypedAndTellsWhatItCannotTake)
{
    constexpr int SymbolField = 102, SearchEdit = 1121;
    CQOSymbolListMgr lists;
    // The search looks in these lists, so they are set up before the form opens.
    GetTradeHub()->Init("test", &lists);
    CQTModeData4 settings;
    CQuickTradeForm form;
    form.onSymbol = [] { };
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    auto& symbol = *static_cast<CEntryBox*>(form.GetDlgItem(SymbolField));
    CString begun;
    auto search = [&](const char* chosen) {
        // The answer is prepared before onMore opens the dialog, because a modal dialog returns
        // only when it is closed. It first reads what the search began with, then types a code and
        // confirms.
        modal.OnNext([&, chosen](CWnd& dialog) {
            dialog.GetDlgItemText(SearchEdit, begun);
            user.Type(chosen);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        symbol.onMore();
    };
    symbol.Focus();
    // The search has to begin with the unfinished "231" and not with the symbol that is still
    // traded.
    user.Type("231");
    search("2317");
    EXPECT_EQ(std::pair(begun, form.GetSymbol()), std::pair(CString("231"), CString("2317.TW")));

    // Now nothing is half typed, so it begins with the traded code. The form can't take the chosen
    // one and has to stay with 2317.TW.
    search("0700.HK");
    EXPECT_EQ(std::pair(begun, form.GetSymbol()), std::pair(CString("2317.TW"), CString("2317.TW")));
}

TEST_F(QuickForm, LeavesTheLimitsOfTheNextDayToTheBroker)
{
    // At 14:35 the day's regular stock session is over, and an order is for the next day. The
    // sign-in is repeated after the clock has moved, so that the form opens in that state.
    trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " 143500"));
    trading.SignOut();
    trading.SignIn(TestTrading::User);
    DealMgr()->UpdateAccount();
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    auto order = form.MakeOrder(GX_BS_SELL, AtDownLimit, 0);
    ASSERT_TRUE(order);
    // The order keeps limit-down as its kind of price, for the broker to work out.
    EXPECT_EQ(order->priceType, GX_PT_LIMITDOWN);
}

TEST_F(QuickForm, LeavesTheDaysLimitsToTheBrokerWhileQuotesAreOld)
{
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, place, settings) && form.SetSymbol("2330.TW"));
    // With live quotes the form puts in a price of its own. This shows that the 0 below comes from
    // their age and not from a missing limit.
    EXPECT_GT(form.MakeOrder(GX_BS_SELL, AtDownLimit, 0)->price, 0);
    SetQuotesLive(false);
    auto order = form.MakeOrder(GX_BS_SELL, AtDownLimit, 0);
    // Switched back before the assertion, which would leave the test on failure and let later ones
    // run with old quotes.
    SetQuotesLive(true);
    ASSERT_TRUE(order);
    EXPECT_EQ(order->priceType, GX_PT_LIMITDOWN);
    EXPECT_EQ(order->price, 0);
}
