/*
 * Tests the helpers that plug-ins call, with test quotes and a test broker behind them. The first
 * tests call a helper and compare what it returns, and those that send orders also look at what
 * reached the broker. The quick trade tests register a window that records its callbacks, then
 * pump messages until the expected answer is in, because answers come later than the question.
 * Notices are handed to the helper by the tests themselves, so that their order and content are
 * fixed. The last tests give texts and notices straight to the functions that read them.
 */
#include "demo/testing/TestDealing.h"
#include "host/plugins/NoticeMatch.h"
#include "host/plugins/QTReplies.h"
#include "host/plugins/WVHelperImp.h"
#include "host/plugins/WVQTHelperImp.h"
#include "host/plugins/WVTradeHelperImp.h"
#include "libs/market/Fields.h"
#include "platform/testing/clock.h"
#include "platform/testing/modal.h"

namespace {

class PluginHelpers : public testing::Test {
protected:
    // Makes a purchase in the test stock account. The trade kind keeps the default of the record,
    // so a test that needs another kind sets it afterwards.
    SagelotOrderRec Record(const char* symbol, int lots, double price)
    {
        SagelotOrderRec record;
        record.account = TestTrading::StockAccount;
        record.symbol = symbol;
        record.side = GX_BS_BUY;
        record.quantity = lots;
        record.price = price;
        return record;
    }

    // Members are built in this order and destroyed in reverse, so the quotes and the dealing are
    // there before the helpers and outlast them.
    TestQuotes quotes;
    TestDealing dealing;
    ModalUser modal;
    CWVHelperImp helper;
    CWVTradeHelperImp trading;
};

TEST_F(PluginHelpers, NumbersReadAsUsersWriteThem)
{
    // At most four decimals are kept, rounded: 1234.56789 becomes 1234.5679. Zeros at the end go,
    // and a whole number has no point.
    struct {
        double value;
        const char* text;
    } numbers[] = { { 0, "0" }, { -1.25, "-1.25" }, { 2.5, "2.5" }, { 100, "100" }, { 1234.56789, "1234.5679" } };
    for (auto& number : numbers)
        EXPECT_EQ(helper.FormatNumber(number.value), number.text);
    for (auto* text : { "-1.5", "a1" })
        EXPECT_TRUE(helper.IsNumeric(text)) << text;
    // What is refused here lacks a digit or has a second point or a second sign.
    for (auto* text : { "", ".", "1..2", "--1" })
        EXPECT_FALSE(helper.IsNumeric(text)) << text;
}

TEST_F(PluginHelpers, AStepStopsAtTheLimitOfTheDay)
{
    PooledKey key("2330.TW");
    // The limit and the reference come from the quotes, so the test holds whatever prices they
    // give. A price that is missing ends the test at value().
    auto limit = COrderUtil::GetFieldPrice(key.Get(), market::FieldUpLimit).value();
    auto price = COrderUtil::GetFieldPrice(key.Get(), market::FieldReference).value();
    EXPECT_EQ(helper.StepPrice("2330.TW", "", TRUE, limit), limit);
    EXPECT_GT(helper.StepPrice("2330.TW", "", TRUE, price), price);
    EXPECT_LT(helper.StepPrice("2330.TW", "", FALSE, price), price);
    // A price far above the limit comes back to the limit, even though the step goes upwards.
    EXPECT_EQ(helper.StepPrice("2330.TW", "", TRUE, 1e12), limit);
    // Without a symbol there is neither a tick size nor a limit to look up, and the step is 1: 10
    // becomes 11.
    EXPECT_EQ(helper.StepPrice("", "points", TRUE, 10), 11);
}

TEST_F(PluginHelpers, ASpreadIsTheSecondLegLessTheFirst)
{
    CString near = CStockMgr2::arrFutures.GetAt(0)->futures[0].symbol;
    CString far = CStockMgr2::arrFutures.GetAt(0)->futures[1].symbol;
    PooledKey first(near), second(far);
    // The first leg is bought and costs its ask, the second is sold and brings its bid. With an
    // ask of 100 and a bid of 103 the spread is 3.
    auto ask = COrderUtil::GetFieldPrice(first.Get(), market::FieldAsk);
    auto bid = COrderUtil::GetFieldPrice(second.Get(), market::FieldBid);
    ASSERT_TRUE(ask && bid);
    CString text = "unchanged";
    EXPECT_EQ(helper.GetSpreadPrice(near, far, 'B', 'S', GX_DEAL_FUTURES2, &text), *bid - *ask);
    EXPECT_EQ(text, FormatText("%f", *bid - *ask));
    // A spread can really be 0, so the return value alone doesn't tell of a failure. The text
    // does: it stays as it was when a leg is unknown.
    text = "unchanged";
    EXPECT_EQ(helper.GetSpreadPrice(near, "NONE.TF", 'B', 'S', GX_DEAL_FUTURES2, &text), 0);
    EXPECT_EQ(text, "unchanged");
}

TEST_F(PluginHelpers, APoolKnowsOnlyWhatWasAdded)
{
    auto* pool = helper.GetStockPool();
    // The pool gives its marker for no value until the symbol is added, even if the quotes know
    // the symbol.
    EXPECT_EQ(pool->GetField("2317.TW", market::FieldReference), WVNoValue);
    EXPECT_TRUE(pool->AddSymbol("2317.TW"));
    // No messages are pumped after AddSymbol, so the reference price has to be there at once.
    EXPECT_GT(pool->GetField("2317.TW", market::FieldReference), 0);
    CString first;
    ASSERT_GT(pool->GetTickCount("2317.TW", 1), 0);
    EXPECT_NE(pool->GetTickFieldString("2317.TW", 1, 1, market::FieldPrice, first, 0), WVNoValue);
    // For the same two numbers the pool has to give the same tick as the key of the hub does.
    EXPECT_EQ(pool->GetTickField("2317.TW", 1, 0, market::FieldPrice),
        GetTradeHub()->GetPoolStockKey("2317.TW")->GetTickField(1, 0, market::FieldPrice));
    EXPECT_TRUE(pool->RemoveSymbol("2317.TW"));
}

TEST_F(PluginHelpers, ABatchTellsWhatBecameOfEachOrder)
{
    auto price = GetTradeHub()->GetPriceNow(CString("2330.TW"));
    auto good = Record("2330.TW", 1, price), wrongKind = good, offTick = Record("2330.TW", 1, price + 0.01);
    wrongKind.tradeKind = GX_DEAL_OVERSEAS;
    // The batch holds pointers to the records of the test, so the outcomes that ISendOrder writes
    // can be read from them afterwards.
    auto send = [&](std::vector<SagelotOrderRec*> records) {
        CPtrArray batch;
        for (auto* record : records)
            batch.Add(record);
        return static_cast<BatchResult>(trading.ISendOrder(&batch));
    };
    // No list, a list with a null entry and an order of the wrong kind all end alike, and the
    // broker gets nothing.
    EXPECT_EQ(static_cast<BatchResult>(trading.ISendOrder(nullptr)), BatchResult::NothingSent);
    EXPECT_EQ(send({ nullptr }), BatchResult::NothingSent);
    EXPECT_EQ(send({ &wrongKind }), BatchResult::NothingSent);
    EXPECT_TRUE(dealing.broker.Orders().empty());

    EXPECT_EQ(send({ &good }), BatchResult::AllAccepted);
    // One bad order doesn't hold up the others. The batch then has no common result, and the
    // caller has to read the outcome of each record.
    EXPECT_EQ(send({ &good, &wrongKind }), BatchResult::LookAtEach);
    EXPECT_EQ(good.outcome, OrderOutcome::Accepted);
    EXPECT_EQ(wrongKind.outcome, OrderOutcome::Unsent);
    // The good record was sent in two batches and makes two orders. The one of the wrong kind adds
    // none.
    EXPECT_EQ(dealing.broker.Orders().size(), 2u);

    // This is a reference to the settings in use, so the next batch is held to the new limit: 2
    // lots are more than 1, the order stays here, and the count at the broker remains 2.
    auto& limits = DealMgr()->GetTradeSetting()->Safe;
    limits.StockFlags |= CTradeSafeSetting::LimitLots;
    limits.StockMaxLots = 1;
    auto large = Record("2330.TW", 2, price);
    EXPECT_EQ(send({ &large }), BatchResult::NothingSent);
    EXPECT_TRUE(FindUnasked()); // the user is told why
    EXPECT_EQ(dealing.broker.Orders().size(), 2u);
}

TEST_F(PluginHelpers, AnOrderThatNobodyClickedForKeepsItsOption)
{
    auto order = TestDealing::MakeOrder("2330.TW");
    CPtrArray orders;
    // CPtrArray keeps void pointers and can't convert them later. The cast makes sure that the
    // address stored is that of the COrderBase part, which needn't be where the COrder begins.
    orders.Add(static_cast<COrderBase*>(&order));
    ASSERT_TRUE(trading.SendOrder(&orders, AUTH_NEWORDER, nullptr, ConfirmBySettings, TRUE));
    // The same object goes out again, now to be cancelled. Had it been taken for a new order, the
    // broker would have two instead of one in the state Cancelled.
    EXPECT_TRUE(trading.SendOrder(&orders, AUTH_CANCEL, nullptr, ConfirmBySettings, TRUE));
    ASSERT_EQ(dealing.broker.Orders().size(), 1u);
    EXPECT_EQ(dealing.broker.Orders()[0].state, broker::State::Cancelled);
}

TEST_F(PluginHelpers, MarginsComeFromTheBroker)
{
    auto& futures = CStockMgr2::arrFutures.GetAt(0)->futures;
    auto one = trading.CalcFuturesMargin(futures[0].symbol, 1, 0);
    EXPECT_GT(one, 0);
    // The margin of futures grows with the lots alone: three lots need exactly three times the
    // margin of one, and the price of 0 doesn't matter.
    EXPECT_EQ(trading.CalcFuturesMargin(futures[0].symbol, 3, 0), 3 * one);
    auto& chain = *CStockMgr2::arrOption.GetAt(0);
    CString option = chain.months[0].contracts[0].symbol;
    // A buyer pays the premium and no more: a price of 10 for 2 lots gives 20, times the factor of
    // the chain.
    EXPECT_EQ(trading.CalcOptionMargin(option, GX_OFFSET_NEW, GX_BS_BUY, GX_PT_LIMIT, 10, 2), 20 * chain.chainFactor);
    EXPECT_GT(trading.CalcOptionMargin(option, GX_OFFSET_NEW, GX_BS_SELL, GX_PT_LIMIT, 10, 1), 0);
    CString other = chain.months[0].contracts[2].symbol;
    auto buyBoth = [&](double price, GX_PT type) {
        return trading.CalcOptionMarginM(nullptr, option, GX_BS_BUY, other, GX_BS_BUY, price, 1, type);
    };
    // A market order has no price of its own, so the 0 is replaced by the present prices of both
    // legs. With legs at 30 and 12 it costs what a limit order at 42 does.
    EXPECT_EQ(buyBoth(0, GX_PT_MARKET),
        buyBoth(GetTradeHub()->GetPriceNow(option) + GetTradeHub()->GetPriceNow(other), GX_PT_LIMIT));
}

TEST_F(PluginHelpers, ASaleThatAPurchaseCoversTiesUpWhatItCanLose)
{
    auto& chain = *CStockMgr2::arrOption.GetAt(0);
    // The far month is the last in the list, so its options outlive those of the first month. The
    // last check of this test depends on that.
    auto &near = chain.months[0].contracts, &far = chain.months.back().contracts;
    CString low = near[0].symbol, high = near[2].symbol, farLow = far[0].symbol; // calls
    // This is the most that the pair can lose between its strikes. With strikes of 20000 and 20100
    // and a factor of 50 it is 100 * 50 = 5000.
    double distance = (near[2].GetStrike() - near[0].GetStrike()) * chain.chainFactor;
    // Builds the same pair with either leg in front, because the margin must not depend on which
    // leg the user entered first.
    auto margin = [&](const CString& bought, const CString& sold, bool isBoughtFirst) {
        return isBoughtFirst
            ? trading.CalcOptionMarginM(nullptr, bought, GX_BS_BUY, sold, GX_BS_SELL, 30, 1, GX_PT_LIMIT)
            : trading.CalcOptionMarginM(nullptr, sold, GX_BS_SELL, bought, GX_BS_BUY, 30, 1, GX_PT_LIMIT);
    };
    // The deposit for the far call when it is sold with nothing to cover it.
    auto deposit = trading.CalcOptionMargin(farLow, GX_OFFSET_NEW, GX_BS_SELL, GX_PT_LIMIT, 0, 1);
    for (bool isBoughtFirst : { true, false }) {
        // The bought call has the lower strike, so it is worth at least as much as the sold one at
        // the end. Nothing but the price paid, 30 times the factor, can be lost.
        EXPECT_EQ(margin(low, high, isBoughtFirst), 30 * chain.chainFactor);
        // Here the bought call has the higher strike. Above it the loss grows no further, so the
        // distance between the strikes is enough.
        EXPECT_EQ(margin(high, low, isBoughtFirst), distance);
        EXPECT_GE(margin(low, farLow, isBoughtFirst), deposit) << "it ends before the sale";
    }
}

// ---- Quick trade --------------------------------------------------------------------------------------------------

class QuickTradeWnd : public IWVQTWnd {
public:
    void OnQuoteNotice(const CString& changed, int code, int, int) override { notices.emplace_back(changed, code); }
    IExtUIWindow* GetPluginObject() override { return nullptr; }
    // Hands out a copy of the default stock account, so one must be logged in. Windows for other
    // markets override this.
    int GetAccount(AccInfo* out) override
    {
        *out = *DealMgr()->GetDefaultAccount(GX_DEAL_STOCK);
        return 1;
    }
    CString GetSymbol() override { return symbol; }
    int OnQueryResult(int, int type, CPtrArray* orders) override
    {
        // The lookup creates the entry even when the list is empty. A test can therefore tell an
        // empty answer from none by asking whether the map contains the type.
        auto& list = answers[type];
        list.clear();
        // The orders belong to the window once they are delivered. The temporary unique_ptr
        // deletes each one after its copy has gone into the list.
        for (auto* order : *orders)
            list.push_back(*std::unique_ptr<COrder>(static_cast<COrder*>(order)));
        return 1;
    }
    // The window takes over this order too and keeps it until the updates are cleared. The comma
    // makes the call return 1.
    int UpdateOneStock(COrder* order, int) override { return updates.emplace_back(order), 1; }
    int UpdateOneFutopt(COrder* order, int*, int) override { return updates.emplace_back(order), 1; }
    void OnPositionRefreshFailed() override { ++warnings; }
    void OnQueryError(int kind, void*) override { errors.push_back(kind); }
    void OnCommand(int) override { }

    // Tests change this while a question is under way, so that the answer belongs to a symbol that
    // the window no longer shows.
    CString symbol = "2330.TW";
    std::vector<std::pair<CString, int>> notices;
    std::map<int, std::vector<COrder>> answers;
    std::vector<std::unique_ptr<COrder>> updates;
    std::vector<int> errors;
    int warnings = 0;
};

TEST_F(PluginHelpers, AQuickTradeWindowGetsTheOrdersOfItsSymbol)
{
    CWnd owner;
    // The popup has no WS_VISIBLE and no size, so it serves as a parent without appearing on the
    // screen.
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    CWVQTHelperImp quickTrade;
    ASSERT_TRUE(quickTrade.Create(&owner, 3));
    QuickTradeWnd window, others[10];
    EXPECT_EQ(quickTrade.RegisterWnd(&window), 0);
    // A window that is registered already gets -1 instead of a second place.
    EXPECT_EQ(quickTrade.RegisterWnd(&window), -1);
    for (auto& other : others)
        quickTrade.RegisterWnd(&other);
    // One window and ten more have asked for a place by now, and no place is left.
    EXPECT_FALSE(quickTrade.CanRegister());
    // The -1 is neither of the expected answers, so a call that wrote nothing would be noticed.
    // The first window is still registered when the ten have gone, hence 0.
    int isLast = -1;
    for (auto& other : others)
        quickTrade.UnregisterWnd(&other, &isLast);
    EXPECT_EQ(isLast, 0);

    CPtrArray batch;
    auto first = Record("2330.TW", 1, GetTradeHub()->GetPriceNow(CString("2330.TW")));
    // The second order is for another symbol. It is there to show that the list for 2330 leaves it
    // out.
    auto second = Record("2317.TW", 1, GetTradeHub()->GetPriceNow(CString("2317.TW")));
    batch.Add(&first);
    batch.Add(&second);
    ASSERT_EQ(trading.ISendOrder(&batch), static_cast<int>(BatchResult::AllAccepted));
    AccInfo account;
    window.GetAccount(&account);
    quickTrade.Query(&window, QTStock, QTOrders, &account, window.symbol, 0, nullptr);
    quickTrade.Query(&window, QTStock, QTQuota, &account, window.symbol, 0, nullptr);
    // The two questions are of different types and fill two entries, in whatever order their
    // answers come.
    ASSERT_TRUE(quotes.app.PumpUntil([&] { return window.answers.size() == 2; }));
    ASSERT_EQ(window.answers[QTOrders].size(), 1u);
    EXPECT_EQ(window.answers[QTOrders][0].symbol, "2330.TW");
    EXPECT_EQ(window.answers[QTOrders][0].account, account.id);

    // Without this the wait below would end at once on the answer to the earlier question.
    window.answers.clear();
    dealing.broker.SetFault({ .kind = broker::FaultKind::NoRows, .page = "eQueryAll" });
    quickTrade.Query(&window, QTStock, QTOrders, &account, window.symbol, 0, nullptr);
    ASSERT_TRUE(quotes.app.PumpUntil([&] { return window.answers.contains(QTOrders); }));
    ASSERT_EQ(window.answers[QTOrders].size(), 1u); // a list that comes empty once takes no order away

    GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .tsid = DealMgr()->GetActServiceTSID(), .account = account.id };
    notice.orders.push_back({ .oid = window.answers[QTOrders][0].OID });
    // SendMessage returns after the handler has run, so the address of a local notice can be
    // passed along.
    quickTrade.SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
    ASSERT_TRUE(quotes.app.PumpUntil([&] { return !window.updates.empty(); }));
    EXPECT_EQ(window.updates[0]->OID, notice.orders[0].oid);

    window.updates.clear();
    window.answers.clear();
    // Resizing adds five copies of the order, which makes six. The window gets a full list instead
    // of six single updates, and two at most may still come singly.
    notice.orders.resize(6, notice.orders[0]);
    quickTrade.SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
    ASSERT_TRUE(quotes.app.PumpUntil([&] { return window.answers.contains(QTOrders); })) << "one list for the rest";
    EXPECT_LE(window.updates.size(), 2u);

    // Waits until the broker has met the fault, which shows that the earlier question has reached
    // it. Then it asks for holdings, and their answer marks the point at which the test can look
    // at what the earlier question left behind.
    auto awaitLists = [&](int earlierHits) { // two may be under way
        if (!quotes.app.PumpUntil([&] { return dealing.broker.FaultHits() > earlierHits; }))
            return false;
        dealing.broker.ClearFaults();
        window.answers.clear();
        quickTrade.Query(&window, QTStock, QTHoldings, &account, window.symbol, 0, nullptr);
        return quotes.app.PumpUntil([&] { return window.answers.contains(QTHoldings); });
    };
    int hits = dealing.broker.FaultHits();
    dealing.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "1", .page = "eQueryAll*", .hits = -1 });
    quickTrade.Query(&window, QTStock, QTOrders, &account, window.symbol, 0, nullptr);
    window.symbol = "2317.TW"; // the answer comes too late
    ASSERT_TRUE(awaitLists(hits));
    EXPECT_FALSE(window.answers.contains(QTOrders));
    // The count goes on from the previous fault, so it is read again. With the old value the wait
    // would end before this question had arrived.
    hits = dealing.broker.FaultHits();
    dealing.broker.SetFault({ .kind = broker::FaultKind::Status, .value = "500", .page = "eQueryAll*", .hits = -1 });
    // The window moves to another symbol before the failure comes back, so the user must not be
    // shown an error for something no longer on display.
    quickTrade.Query(&window, QTStock, QTOrders, &account, window.symbol, 0, nullptr);
    window.symbol = "2330.TW"; // so does its failure
    ASSERT_TRUE(awaitLists(hits));
    EXPECT_TRUE(window.errors.empty());
    quickTrade.Query(&window, QTStock, QTOrders, &account, window.symbol, 0, nullptr);
    quickTrade.UnregisterWnd(&window, &isLast); // nothing reaches it any more
    // No other window is left this time, so the same call now gives 1.
    EXPECT_EQ(isLast, 1);
    // Gives the answer that is still under way a chance to arrive after its window has left.
    quotes.app.Pump();
    owner.DestroyWindow();
}

TEST_F(PluginHelpers, AQuickTradeWindowLeavesOutOrdersOfTwoLegs)
{
    struct : QuickTradeWnd {
        // The comma operator copies the account first and then returns 1, the same result as in
        // the base class.
        int GetAccount(AccInfo* out) override { return *out = *DealMgr()->GetDefaultAccount(GX_DEAL_OPTION), 1; }
    } window;
    auto& calls = CStockMgr2::arrOption.GetAt(0)->months[0].contracts;
    window.symbol = calls[0].symbol;
    // The combination starts as a copy of the single order and shares its account and first leg.
    // The symbol alone would thus let both into the window.
    auto single = TestDealing::MakeOrder(window.symbol), combination = single;
    combination.market = GX_DEAL_OPTION2;
    combination.tradeType = GX_TT_OPTION2;
    combination.leg2.symbol = calls[2].symbol;
    combination.leg1Side = GX_BS_BUY;
    combination.leg2.side = GX_BS_SELL;
    combination.timeInForce = GX_COND_IOC;
    // The array holds pointers, so the numbers that the orders get on sending are written into
    // these two objects. The checks below compare with them.
    for (auto* order : { &combination, &single }) {
        COrderArray list;
        list.Add(order);
        ASSERT_TRUE(DealMgr()->SendSpecialOrder(list, nullptr, nullptr)) << order->result.GetText();
    }

    CWnd owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    CWVQTHelperImp quickTrade;
    quickTrade.Create(&owner, 3);
    quickTrade.RegisterWnd(&window);
    AccInfo account;
    window.GetAccount(&account);
    quickTrade.Query(&window, QTFutOpt, QTOrders, &account, window.symbol, 0, nullptr);
    ASSERT_TRUE(quotes.app.PumpUntil([&] { return window.answers.contains(QTOrders); }));
    ASSERT_EQ(window.answers[QTOrders].size(), 1u);
    EXPECT_EQ(window.answers[QTOrders][0].OID, single.OID);

    GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDERS, .tsid = DealMgr()->GetActServiceTSID(), .account = account.id };
    // The combination stands before the single order. When the update for the single order is in
    // and the count is 1, none was made for the combination.
    notice.orders = { { .oid = combination.OID }, { .oid = single.OID } };
    quickTrade.SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
    ASSERT_TRUE(
        quotes.app.PumpUntil([&] { return !window.updates.empty() && window.updates.back()->OID == single.OID; }));
    EXPECT_EQ(window.updates.size(), 1u);
    // The helper ends while the window that it was created under still exists.
    quickTrade.Term();
    owner.DestroyWindow();
}

TEST_F(PluginHelpers, AQuickTradeWindowHasOneContractUnderAllItsNames)
{
    struct : QuickTradeWnd {
        int GetAccount(AccInfo* out) override { return *out = *DealMgr()->GetDefaultAccount(GX_DEAL_FUTURES), 1; }
    } window;
    // Takes its own copy and returns it as it is after sending, with the number and the symbol
    // that the order then has. The caller's original would lack them.
    auto send = [](COrder order) {
        COrderArray list;
        list.Add(&order);
        EXPECT_TRUE(DealMgr()->SendSpecialOrder(list, nullptr, nullptr)) << order.result.GetText();
        return order;
    };
    auto held = send(TestDealing::MakeOrder("FITX*1.TF", GX_BS_BUY, 3));
    // Lets time pass at the broker so that the purchase is filled and becomes a holding. The
    // resting order is sent after that and stays open.
    dealing.broker.Advance(2000);
    send(TestDealing::MakeResting("FITX*1.TF"));
    CWnd owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    CWVQTHelperImp quickTrade;
    quickTrade.Create(&owner, 3);
    quickTrade.RegisterWnd(&window);
    AccInfo account;
    window.GetAccount(&account);
    // Three names for one contract: two that count the months, and the symbol that the order had
    // after sending. The window has to find the same orders and holdings under each.
    for (auto& name : { CString("FITX*1.TF"), CString("FITXN*1.TF"), held.symbol }) {
        window.symbol = name;
        window.answers.clear();
        for (int type : { QTOrders, QTHoldings })
            quickTrade.Query(&window, QTFutOpt, type, &account, name, 0, nullptr);
        ASSERT_TRUE(quotes.app.PumpUntil([&] { return window.answers.size() == 2; }));
        // The two are the filled purchase and the resting order. Only the purchase leads to a
        // holding, so there is one of those.
        EXPECT_EQ(window.answers[QTOrders].size(), 2u) << name;
        EXPECT_EQ(window.answers[QTHoldings].size(), 1u) << name;
    }

    window.answers.clear();
    auto roll = send(TestDealing::MakeSpread(GX_BS_BUY)); // its price is none of the ladder's
    dealing.broker.Advance(2000);
    GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .tsid = DealMgr()->GetActServiceTSID(), .account = account.id };
    notice.orders = { { .oid = roll.OID } };
    // A fill of the spread also changes the holding of the contract on display. So the holdings
    // are asked for again, while the order itself isn't shown.
    notice.hasFill = true;
    quickTrade.SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
    EXPECT_TRUE(quotes.app.PumpUntil([&] { return window.answers.contains(QTHoldings); }));
    EXPECT_TRUE(window.updates.empty());
    quickTrade.Term();
    owner.DestroyWindow();
}

TEST_F(PluginHelpers, AQuickTradeWindowCallsPositionsOldUntilTheyHaveAllFillsThatWereReported)
{
    CWnd owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    CWVQTHelperImp quickTrade;
    quickTrade.Create(&owner, 3);
    struct : QuickTradeWnd {
        int OnQueryResult(int market, int type, CPtrArray* orders) override
        {
            // A list of holdings clears the mark, and answers of other types leave it as it is. A
            // warning that follows the list sets it again, so the last of the two calls decides.
            isOld &= type != QTHoldings;
            return QuickTradeWnd::OnQueryResult(market, type, orders);
        }
        void OnPositionRefreshFailed() override { isOld = true; }
        int GetHeld() { return answers[QTHoldings].empty() ? 0 : answers[QTHoldings][0].holding.depository.today; }
        bool isOld = false;
    } window;
    quickTrade.RegisterWnd(&window);
    AccInfo account;
    window.GetAccount(&account);
    TestClock clock;
    // Clears the answers before the clock moves, so the list that it waits for has come after the
    // pause and can't be an earlier one.
    auto awaitNext = [&](int milliseconds) {
        window.answers.clear();
        clock.Advance(quotes.app, milliseconds);
        return quotes.app.PumpUntil([&] { return window.answers.contains(QTHoldings); });
    };
    auto ask = [&] { quickTrade.Query(&window, QTStock, QTHoldings, &account, window.symbol, 1, nullptr); };
    // Buys, has the broker fill the order and returns the reports of the fills. They are taken
    // from the queue here, so the helper hears of them only when the test passes them on.
    auto fill = [&](int lots) {
        auto order = TestDealing::MakeOrder(window.symbol, GX_BS_BUY, lots);
        COrderArray list;
        list.Add(&order);
        EXPECT_TRUE(DealMgr()->SendSpecialOrder(list, nullptr, nullptr)) << order.result.GetText();
        // The number before the fill tells how many reports to wait for: with 5 fills earlier and
        // 7 now, the loop ends when 2 reports are in.
        auto earlier = dealing.broker.Fills().size();
        dealing.Fill("2330", order.price);
        std::vector<CString> reports;
        EXPECT_TRUE(quotes.app.PumpUntil([&] {
            // Takes all notices that are waiting, since one pass of the pump may bring several,
            // and a notice may carry more than one report.
            for (GXP_NOTIFY notice; GxGetNotify(&notice);)
                reports.insert(reports.end(), notice.fills.begin(), notice.fills.end());
            return earlier + reports.size() == dealing.broker.Fills().size();
        }));
        return reports;
    };
    // Sends one notice with one report, so that a test can decide how many fills the helper knows
    // of when a list arrives.
    auto tell = [&](const CString& report) {
        GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .tsid = DealMgr()->GetActServiceTSID(), .account = account.id };
        notice.hasFill = true;
        notice.orders = { { .symbol = "2330", .hasFill = true } };
        notice.fills = { report };
        quickTrade.SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
    };
    ask();
    ASSERT_TRUE(awaitNext(0));
    // The account holds some shares from the start, so the later checks count from this number.
    const int held = window.GetHeld();
    EXPECT_GT(held, 0);
    dealing.broker.SetFault({ .kind = broker::FaultKind::NoRows, .page = "eRtPosition" });
    ask();
    ASSERT_TRUE(awaitNext(0));
    EXPECT_EQ(window.GetHeld(), 0);
    // The empty list was shown at once as 0. Another question follows within 600 ms without a new
    // call, and its answer puts the holding right.
    ASSERT_TRUE(awaitNext(600)) << "asked for once more";
    EXPECT_EQ(window.GetHeld(), held);

    auto parts = fill(2);
    EXPECT_EQ(parts.size(), 2u);
    for (auto& part : parts) { // the first list has both
        tell(part);
        ASSERT_TRUE(awaitNext(0));
        // Two lots are 2000 shares. The number must be the same after the second report, because
        // that fill was in the list already and may not be added twice.
        EXPECT_EQ(window.GetHeld(), held + 2000);
    }
    ASSERT_TRUE(awaitNext(600));
    // The lists now cover both reported fills, so nothing may call the positions old.
    EXPECT_FALSE(window.isOld);

    const broker::Fault stale { .kind = broker::FaultKind::Stale, .page = "eRtPosition", .hits = -1 };
    dealing.broker.SetFault(stale);
    tell(fill(1).front());
    // While the list lacks the reported fill, the helper asks again by itself, with longer pauses
    // between the questions. Each pause here is long enough for one more.
    for (int pause : { 0, 600, 1100 }) // one question each
        ASSERT_TRUE(awaitNext(pause));
    EXPECT_TRUE(window.isOld) << "the list lags";
    dealing.broker.ClearFaults();
    ASSERT_TRUE(awaitNext(2100));
    // Two lots from before and the one that the list lacked make 3000 shares more than at the
    // start. The mark goes with the first list that has them all.
    EXPECT_EQ(window.GetHeld(), held + 3000);
    EXPECT_FALSE(window.isOld);

    dealing.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eRtPosition", .hits = -1 });
    tell(fill(1).front());
    // This only moves the clock and doesn't wait for an answer, since none comes. The warning must
    // not depend on a list arriving.
    clock.Advance(quotes.app, 600);
    EXPECT_TRUE(window.isOld) << "no list comes";
    quickTrade.Term();
    owner.DestroyWindow();
}

TEST_F(PluginHelpers, AQuickTradeWindowAsksTheServiceOfItsAccount)
{
    dealing.StartTwoServices();
    dealing.service = DealMgr()->GetTSObject(TestTrading::FirstService);
    ASSERT_TRUE(dealing.SignIn(TestTrading::User));
    // The second service is now the active one, while the account of the window belongs to the
    // first. A helper that asked the active service would miss the order.
    DealMgr()->SetActService(TestTrading::SecondService);
    struct : QuickTradeWnd {
        int GetAccount(AccInfo* out) override { return *out = *account, 1; }
        // This is read without a check, so it has to be set before the helper asks for the
        // account.
        std::optional<AccInfo> account;
    } window;
    window.account = dealing.Account();
    CWVQTHelperImp quickTrade;
    CWnd owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    quickTrade.Create(&owner, 3);
    quickTrade.RegisterWnd(&window);
    auto order = TestDealing::MakeOrder(window.symbol);
    order.TSID = TestTrading::FirstService;
    order.SetAccount(*window.account);
    COrderArray orders;
    orders.Add(&order);
    EXPECT_TRUE(DealMgr()->SendSpecialOrder(orders, nullptr, nullptr));
    auto accounts = dealing.service->GetAccounts();
    auto twin = *window.account; // another market's account may have the same number
    twin.kind = GX_ACCOUNT_FUTOPT;
    // The twin goes to the front, where a search by the number alone would find it first. The
    // right account is found only if its kind is compared too.
    accounts.insert(accounts.begin(), twin);
    dealing.service->SetAccounts(accounts);
    quickTrade.Query(&window, QTStock, QTOrders, &*window.account, window.symbol, 0, nullptr);
    ASSERT_TRUE(quotes.app.PumpUntil([&] { return window.answers.contains(QTOrders); }));
    ASSERT_EQ(window.answers[QTOrders].size(), 1u);
    EXPECT_EQ(window.answers[QTOrders][0].TSID, TestTrading::FirstService); // it would be cancelled there
    quickTrade.Term();
    owner.DestroyWindow();
}

TEST_F(PluginHelpers, QuotaRepliesBecomeTexts)
{
    // Wraps one row in the nested elements of a reply, so that the cases below show nothing but
    // the fields that matter.
    auto read = [](const std::string& row) {
        return ReadQuota(CString("<Result><Data><Info><Data>" + row + "</Data></Info></Data></Result>"));
    };
    // The texts travel in fields of an order that have other uses elsewhere. Stop1 with Y gives a
    // text and Stop2 with N adds none, 12 gets its unit, and abc is passed on without one because
    // it is no number.
    auto quota = read("<Row><Stop1>Y</Stop1><Stop2>N</Stop2><Marge2>60</Marge2><Qty1>12</Qty1><Qty2>abc</Qty2></Row>");
    ASSERT_TRUE(quota);
    EXPECT_EQ(quota->symbolName, "停資");
    EXPECT_EQ(quota->symbol, "融券:60%");
    EXPECT_EQ(quota->accountText, "資:12張");
    EXPECT_EQ(quota->account2, "券:abc");
    auto without = read("<Row><Credit>Y</Credit><Marge1>40</Marge1></Row>");
    ASSERT_TRUE(without);
    EXPECT_EQ(without->account, "無信用交易");
    EXPECT_TRUE(without->symbolName.IsEmpty());
    // The comma for thousands doesn't keep the value from counting as a number: it gets its unit
    // and keeps its comma.
    EXPECT_EQ(read("<Row><Qty1>1,200</Qty1></Row>")->accountText, "資:1,200張");
    // A reply without a row yields no result at all, which differs from a quota whose texts are
    // empty.
    EXPECT_FALSE(read(""));
    // Here the value becomes a number, so the comma has to be dropped: reading must not stop at
    // the 1.
    EXPECT_EQ(
        ReadDayTrade("<Result><Data><Info><Data><Row Qty='1,200'/></Data></Info></Data></Result>")->origQty, 1200);
}

TEST(NoticeMatch, AWindowFollowsTheNoticesOfItsAccount)
{
    auto match = [](GXP_NOTIFY notice, const char* account = "A", int kind = GX_ACCOUNT_STOCK) {
        return MatchAccountKey(&notice, "T", account, kind);
    };
    GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .tsid = "T", .account = "A", .accountKind = GX_ACCOUNT_STOCK };
    // Without a notice nothing tells what has changed, so the window has to ask for everything.
    EXPECT_EQ(MatchAccountKey(nullptr, "T", "A", GX_ACCOUNT_STOCK), NoticeWork::Refresh);
    EXPECT_EQ(match(notice), NoticeWork::UpdateOrder);
    EXPECT_EQ(match(notice, "B"), NoticeWork::None);
    // Account numbers can be the same in two markets, so the kind has to agree as well.
    EXPECT_EQ(match(notice, "A", GX_ACCOUNT_FUTOPT), NoticeWork::None);
    // A window without an account follows no orders.
    EXPECT_EQ(match(notice, ""), NoticeWork::None);
    // This notice names no account and concerns the whole service. After a reconnection the window
    // asks anew, but the end of a session gives it nothing to ask for.
    EXPECT_EQ(match({ .tsid = "T", .code = GXP_STATE_RECONNECTED }), NoticeWork::Refresh);
    EXPECT_EQ(match({ .tsid = "T", .code = GXP_STATE_SESSIONENDED }), NoticeWork::None);
    EXPECT_EQ(match({ .tsid = "other", .code = GXP_STATE_RECONNECTED }), NoticeWork::None);
}

TEST_F(PluginHelpers, AFillChangesTheHoldingsOfItsLegs)
{
    auto& futures = CStockMgr2::arrFutures.GetAt(0)->futures;
    // A hex escape takes in all hex digits that follow it, so the texts are cut after \x06 and
    // \x07. Written in one piece, "\x062" would be the single letter b.
    auto report = [](const CString& body) {
        return CString("1\x06") + "2\x07" + "5\x06" + "4\x05" + "1\x06" + "5\x07" + "12\x06" + "F\x07" + "22\x06"
            + "3\x07" + body;
    };
    // The text for the far leg begins with the separator, so it can be put straight behind the
    // near one. Neighbouring literals are joined after their escapes have been read, which keeps
    // \x07 and 11 apart.
    auto near = "10\x06" + CodeOf(futures[0].symbol),
         far = "\x07"
               "11\x06"
        + CodeOf(futures[1].symbol);
    // A purchase counts as 3 and a sale as -3. In the last case the near leg is sold and the far
    // one bought, so one report gives -3 for the first contract and 3 for the second.
    struct {
        CString report;
        int near, far;
    } cases[] = { { report(near
                        + "\x07"
                          "15\x06"
                          "B"),
                      3, 0 },
        { report(near
              + "\x07"
                "15\x06"
                "S"),
            -3, 0 },
        { report(near + far
              + "\x07"
                "15\x06"
                "S\x07"
                "16\x06"
                "B"),
            -3, 3 } };
    for (auto& c : cases) {
        GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .tsid = DealMgr()->GetActServiceTSID(), .fills = { c.report } };
        // The first two names stand for the same contract and must give the same count. The stock
        // is in none of the reports and stays at 0.
        for (auto [symbol, filled] :
            { std::pair("FITX*1.TF", c.near), { "FITXN*1.TF", c.near }, { "FITX*2.TF", c.far }, { "2330.TW", 0 } })
            EXPECT_EQ(CountFilled(notice, symbol), filled) << c.report << " " << symbol;
    }
    EXPECT_FALSE(CountFilled({ .kind = GXP_NOTIFY_STATE }, "FITX*1.TF")) << "some may have been missed";
}

}
