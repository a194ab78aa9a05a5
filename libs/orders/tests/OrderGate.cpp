/*
 * Drives orders through the whole sending path against a simulated broker and compares three views
 * of the outcome: what the order itself says, what the window was notified of, and what the broker
 * holds. A test first sets limits, options and broker faults, then queues the handlers for the
 * dialogs it expects, and then sends; the order of these steps matters because a dialog runs
 * inside the send. Actions that must happen while a send still waits for its answer are prepared
 * beforehand as well. Time is moved by hand, on the application's side and on the broker's, so
 * that delays and closing hours can be reached without waiting for them. Fixture state such as the
 * settings, the window and its notices is shared by all steps of a test.
 */
#include "libs/orders/OrderGate.h"

#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/SentOrder.h"
#include "libs/orders/tests/Desk.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeUtility.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/PriceAge.h"
#include "platform/base/clock.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/sec/certstore.h"
#include "platform/testing/clock.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/hand.h"

#include <random>
#include <unistd.h>

namespace {

using broker::FaultKind;
using Safe = CTradeSafeSetting;

// Adds to the desk fixture what the tests below share: making orders, letting time pass and
// reading back the notices. The parameterised fixture further down derives from it, so a change
// here reaches both.
struct Gate : Desk {
    static COrder Resting(const CString& symbol, double units = 1, GX_TT session = GX_TT_BOARD)
    {
        // The quantity is counted in the units in which the market is traded, not in shares: 5 of
        // a Taiwan stock on the board become 5000 shares, while 600 of a Hong Kong stock stay 600
        // shares. Tests that write newQty or origQty directly must use shares.
        return TestDealing::MakeResting(symbol, units, GX_BS_BUY, session);
    }
    // Lets the time pass in which a request might still arrive; then the user trades on.
    void WaitOutTravel(TestClock& clock, const std::vector<CString>& laterSymbols = { "2317.TW" })
    {
        // Goes one second beyond the longest time a request may travel, in steps of 30 seconds.
        // The orders that follow are sent after that limit, so lists asked for from then on have
        // something newer to show than the order whose fate is open. Name one symbol for each
        // market concerned.
        clock.Advance(app, UnclearOrders::LongestTravelMs + 1000, 30'000);
        for (auto& symbol : laterSymbols) {
            auto order = Resting(symbol);
            window.Send(order);
        }
    }
    bool PassUntil(TestClock& clock, const std::function<bool()>& isSo)
    {
        // At most 5000 rounds of 200 ms make 1000 seconds of test time, while the real sleep of a
        // millisecond in each round gives other threads a chance to run. The condition is asked
        // several times and once more at the end, so it must bear repetition, and one that comes
        // true in the last round still counts.
        for (int i = 0; i < 5000 && !isSo(); ++i) {
            clock.Advance(app, 200, 200);
            usleep(1000);
        }
        return isSo();
    }
    void PassTo(const char* time) // two answers of the broker tell it
    {
        // The broker keeps his date and changes the time of day, so an earlier time goes back
        // within the same day. The test about a market that closes under the question relies on it
        // when its second round returns from 13:31 to 13:28.
        trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " " + time));
        List();
        List();
    }
    void PassSomeLists(TestClock& clock)
    {
        // Arrivals are compared in lower case, although the faults elsewhere name the page with
        // capitals.
        auto count = [&] { return std::ranges::count(trading.broker.Arrivals(), "equeryall", &broker::Arrival::page); };
        // The target is fixed once, when the lambda is made: if three lists have been asked for so
        // far, it waits for the seventh. Four further lists give an order that is still unclear
        // several chances to be judged wrongly.
        EXPECT_TRUE(PassUntil(clock, [&, enough = count() + 4] { return count() >= enough; }));
    }
    std::vector<OrderOutcome> ToldOf(const COrder& order) const
    {
        // Keeps the sequence in which the window was told, so that a test can demand unclear first
        // and accepted second. Orders are matched by CID; two orders with an empty one could not
        // be told apart here.
        std::vector<OrderOutcome> told;
        for (auto& notice : window.notices) {
            if (notice.CID == order.CID)
                told.push_back(notice.GetOutcome());
        }
        return told;
    }
};

// Puts the process into a zone far from the broker's for the life of the object and then sets the
// Taipei zone, which later tests of the same process run in.
struct OtherZone {
    OtherZone() { SetTimeZone("America/Los_Angeles"); }
    ~OtherZone() { SetTimeZone("Asia/Taipei"); }
};
// The order of the bases is essential. Bases are constructed from left to right, so the zone is
// changed before the desk is set up, and it is set back after the desk has been taken down.
struct FarFromTaipei : OtherZone, Desk { }; // from before the login

}

TEST_F(Gate, SendsEveryMarketInItsUnitsAndReadsItBack)
{
    auto margin = Resting("2317.TW");
    margin.orderType = GX_OT_MARGIN;
    auto combination = TestDealing::MakeCombination(5);
    auto even = TestDealing::MakeCombination(0); // both legs cost the same
    auto spread = TestDealing::MakeSpread(GX_BS_BUY);
    // The price of a spread is a difference and may be negative, so this one has to survive the
    // way to the broker and back with its sign.
    spread.price = -900;

    // The second value is the broker's own count. Two lots on the board are 2 to him, but one lot
    // of an emerging stock is 1000 and an odd-lot order of 50 shares is 50, so one common factor
    // would fail for some of these.
    struct {
        COrder order;
        double atBroker;
    } cases[] = { { Resting("2330.TW", 2), 2 }, { Resting("2330.TW", 50, GX_TT_INTRADAYODD), 50 }, { margin, 1 },
        { Resting(TestDealing::EmergingStock()), 1000 }, { Resting("FITX*1.TF"), 1 },
        { Resting(TestDealing::Call(18), 3), 3 }, { combination, 2 }, { even, 2 }, { spread, 1 },
        { Resting("0700.HK", 600), 600 }, { Resting("AAPL.US", 0.5), 0.5 } };
    for (int count = 0; auto& [order, atBroker] : cases) {
        SCOPED_TRACE(order.symbol.Std());
        // Copied before the send, because sending writes into the order, among other things its
        // CID. The comparison below therefore takes the CID from the order that was sent and
        // everything else from this copy.
        auto wanted = order;
        EXPECT_TRUE(window.Send(order)) << order.result.GetText();
        ASSERT_EQ(CountOrders(), ++count);
        EXPECT_EQ(LastOrder().original, broker::Decimal(atBroker));
        auto listed = Listed(order);
        // A pair may come back with its legs exchanged, so the two symbols are compared as a set.
        EXPECT_EQ((std::set { listed.symbol, listed.leg2.symbol }), (std::set { wanted.symbol, wanted.leg2.symbol }));
        EXPECT_EQ(std::tuple(listed.market, listed.side, listed.orderType, listed.GetQty(), listed.price, listed.CID),
            std::tuple(wanted.market, wanted.side, wanted.orderType, wanted.GetQty(), wanted.price, order.CID));
        // Finds the leg that was the first one when it was sent, wherever it is listed now, and
        // compares its side. Without this, exchanged legs with their sides left in place would
        // pass as equal.
        if (wanted.HasTwoLegs())
            EXPECT_EQ(listed.symbol == wanted.symbol ? listed.leg1Side : listed.leg2.side, wanted.leg1Side);
    }
}

TEST_F(Gate, ReducesRepricesAndCancels)
{
    for (auto order : { Resting("2317.TW", 3), Resting(TestDealing::EmergingStock(), 3), Resting("FIMTX*1.TF", 3) }) {
        window.Send(order);
        auto change = Listed(order);
        // The new quantity is given in shares or contracts: for a stock of 1000 to the lot, 3000
        // become 2000. The broker counts in units of his own, so his figure is multiplied by his
        // unit before the two are compared.
        change.newQty = 2 * change.GetVolUnit();
        Answer(IDOK, "confirm-reduce");
        EXPECT_TRUE(window.Send(change, AUTH_CHANGEQTY, ConfirmBySettings));
        EXPECT_EQ(LastOrder().current * LastOrder().unit, broker::Decimal(change.newQty));

        // Each change starts from a fresh listing. The earlier copy still has the quantity or the
        // price from before the last change and would describe an order that no longer exists in
        // that form.
        change = Listed(order);
        change.price = PriceSteps(change, nullptr).Step(change.price, -1);
        EXPECT_TRUE(window.Send(change, AUTH_CHANGEPRICE));
        EXPECT_EQ(LastOrder().price, broker::Decimal(change.price));

        change = Listed(order);
        EXPECT_TRUE(window.Send(change, AUTH_CANCEL));
        EXPECT_EQ(LastOrder().state, broker::State::Cancelled);
    }
    // Three orders have been placed, and nine changes to them must not have added another one, as
    // a change made by cancelling and ordering anew would.
    EXPECT_EQ(CountOrders(), 3);
}

TEST_F(FarFromTaipei, TheBrokersPagesAreStampedWithHisTime)
{
    CString time, proof;
    CTradeUtility::EncryptMessage("K200000001", time, proof);
    auto now = trading.broker.Now();
    // Twelve characters are the date and the hours and minutes. Seconds are left out, since they
    // may pass between the stamp and the reading of the broker's clock. With the local zone of the
    // machine the hours would differ.
    EXPECT_EQ(time.Left(12), now.DateText() + now.ClockText().substr(0, 4));
}

TEST_F(Gate, AStockAtItsReferencePriceCarriesThatOfToday)
{
    auto order = Make("2330.TW");
    auto reference = *COrderUtil::GetFieldPrice(PooledKey(order.symbol).Get(), market::FieldReference);
    order.priceType = GX_PT_REFERENCE;
    for (bool areLive : { true, false }) {
        // The stale price must not leave with the order. While quotes are live it is replaced by
        // today's reference price, otherwise by 0, which leaves the price to the broker.
        order.price = 1; // of an earlier day
        SetQuotesLive(areLive);
        EXPECT_TRUE(window.Send(order));
        // Builds the request a second time by hand, since this is where the price on the wire can
        // be read; the order that went through the window shows merely that it was accepted.
        SentOrder sent(order, AUTH_NEWORDER, { order.GetQty() });
        EXPECT_EQ(sent.ToWire(sent.pieces.front()).price, areLive ? reference : 0) << "the broker knows it, too";
    }
    // The state of the quotes outlasts the loop, whose last round has switched them off.
    SetQuotesLive(true);
}

TEST_F(Gate, AContractEndsWithItsLastDayWhetherQuotesComeOrNot)
{
    // In milliseconds, and the product below must fit an int: 23 days are 1,987,200,000, while 25
    // days would already exceed 2,147,483,647.
    constexpr int Hour = 3600 * 1000;
    for (auto [step, hasEnded] : { std::pair(23 * 24 * Hour, false), { 4 * Hour, true } }) {
        // The steps add up: after 23 days the contract still lives, and 4 hours later it has
        // ended. Both clocks have to move together, and the new login lets the session start at
        // the new time. The key is fetched after that login.
        Advance(step);
        trading.broker.Advance(step);
        trading.SignOut();
        trading.SignIn(TestTrading::User);
        PooledKey key("FITX10.TF");
        for (bool areLive : { true, false }) { // the last ones may be those of the day before
            SetQuotesLive(areLive);
            EXPECT_EQ(HasContractEnded(Make("FITX10.TF"), key.Get()), hasEnded) << areLive;
        }
        SetQuotesLive(true);
    }
}

TEST_F(Gate, OneBadOrderKeepsTheWholeBatchHere)
{
    // Each entry spoils one thing in an order that is otherwise good: a missing side, prices that
    // are zero, negative or far too high, 1500 shares that make no whole number of lots, no
    // quantity, an account that is missing or of the wrong kind, and an order whose earlier fate
    // is still unclear.
    std::function<void(COrder&)> faults[] = { [](auto& o) { o.side = GX_BS_NONE; }, [](auto& o) { o.price = 0; },
        [](auto& o) { o.price = -2147483648.0; }, [](auto& o) { o.price = 999999999; },
        [](auto& o) { o.origQty = 1500; }, [](auto& o) { o.origQty = 0; }, [](auto& o) { o.account.Empty(); },
        [](auto& o) { o.account = TestTrading::FuturesAccount; }, [](auto& o) { o.symbol = "TSE.TW"; },
        [](auto& o) { o.result.SetUnclear(); } };
    for (auto& spoil : faults) {
        // The batch is made anew for each fault, so that neither the previous fault nor its result
        // text is carried along.
        std::vector orders { Resting("2330.TW"), Resting("2317.TW") };
        spoil(orders[1]);
        modal.AnswerNext(IDOK);
        EXPECT_FALSE(window.Send(orders));
        // The good order gets a text too. It has stayed here because of its neighbour, and the
        // user must be able to see that it has not left.
        EXPECT_FALSE(orders[0].result.GetText().IsEmpty());
    }
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(Gate, AsksUnlessItIsOffForEveryOrder)
{
    // Confirmation is switched off for stocks alone. The futures order in the batch still needs a
    // question, and one such order is enough for the whole batch to be asked about and held back.
    setting.OrderOptions[WordStock] |= OptionNoConfirm;
    std::vector mixed { Resting("2330.TW"), Resting("FITX*1.TF"), Resting("2317.TW", 20, GX_TT_INTRADAYODD) };
    modal.OnNext([&](CWnd& dialog) {
        KeepPicture(dialog, "confirm-batch");
        EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(CTableDialog::TableId), mixed[1].accountText)) << "with its holder";
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    EXPECT_FALSE(window.Send(mixed, AUTH_NEWORDER, ConfirmBySettings));
    EXPECT_EQ(CountOrders(), 0);
    // By itself the same stock order leaves without a dialog; none is queued for it.
    EXPECT_TRUE(window.Send(mixed[0], AUTH_NEWORDER, ConfirmBySettings));
    EXPECT_EQ(CountOrders(), 1);
}

TEST_F(Gate, AsksByTheUsualHoursWhileTheBrokerTellsNone)
{
    for (auto word : { WordStock, WordFutures })
        setting.OrderOptions[word] |= OptionNoConfirm;
    // No rows on this page, for as long as the test runs, means that the broker never tells his
    // trading hours, so the built-in ones have to decide.
    trading.broker.SetFault({ .kind = FaultKind::NoRows, .page = "etdate", .hits = -1 });
    auto emerging = TestDealing::EmergingStock();
    struct {
        const char* time;
        CString symbol;
        GX_TT session;
        // True where the session is closed at that time, so that the order would be kept for
        // later. At 14:10 the board is closed while the fixed-price and odd-lot sessions and the
        // emerging market are open, hence one question among four cases.
        bool isAsked;
    } cases[] = { { "083500", "2330.TW", GX_TT_BOARD, false }, { "083500", "2330.TW", GX_TT_INTRADAYODD, true },
        { "100000", "2330.TW", GX_TT_BOARD, false }, { "100000", "2330.TW", GX_TT_INTRADAYODD, false },
        { "100000", "FITX*1.TF", GX_TT_BOARD, false }, { "141000", "2330.TW", GX_TT_BOARD, true },
        { "141000", "2330.TW", GX_TT_FIXED, false }, { "141000", "2330.TW", GX_TT_ODD, false },
        { "141000", emerging, GX_TT_BOARD, false }, { "200000", "2330.TW", GX_TT_BOARD, true },
        { "200000", "2330.TW", GX_TT_FIXED, true }, { "200000", emerging, GX_TT_BOARD, true } };
    for (auto& [time, symbol, session, isAsked] : cases) {
        SCOPED_TRACE(time + (" " + symbol.Std()) + " " + std::to_string(session));
        trading.SignOut();
        // The time is set between the logouts and the new login, so that the session begins at
        // that hour and carries nothing over from the case before.
        trading.broker.SetTime(broker::Time::FromText(trading.broker.Now().DateText() + " " + time));
        trading.SignIn(TestTrading::User);
        DealMgr()->UpdateAccount();
        if (isAsked) {
            modal.OnNext([&](CWnd& dialog) {
                KeepPicture(dialog, "confirm-usual-hours");
                EXPECT_TRUE(ShowsText(dialog, "非交易時間，將成為預約單"));
                dialog.SendMessage(WM_COMMAND, IDCANCEL);
            });
        }
        auto order = Resting(symbol, 1, session);
        // A question is answered with Cancel, so a send succeeds exactly when none was asked. The
        // check of the queue afterwards shows that the expected dialog has really come.
        EXPECT_EQ(window.Send(order, AUTH_NEWORDER, ConfirmBySettings), !isAsked) << order.result.GetText();
        EXPECT_TRUE(modal.IsDone());
    }
}

TEST_F(Gate, AlwaysAsksBeforeItTouchesOrdersOfSeveralClients)
{
    ASSERT_TRUE(trading.SignIn("K200000002"));
    DealMgr()->UpdateAccount();
    // Options belong to a client, and following one makes the settings refer to his. The switch
    // therefore has to be set once for each of them; set once in all, it would prove nothing about
    // a batch of both.
    for (auto* client : { "K200000002", TestTrading::User }) {
        setting.FollowClient(client);
        setting.OrderOptions[WordStock] |= OptionNoConfirm;
    }
    std::vector orders { Resting("2330.TW"), Resting("2317.TW") };
    orders[1].account = "9800-0000058";
    Answer(IDCANCEL, "confirm-clients");
    EXPECT_FALSE(window.Send(orders, AUTH_NEWORDER, ConfirmBySettings));
    EXPECT_TRUE(modal.IsDone());
    // One at a time each order concerns a single client, and his own setting holds again. So the
    // question above came from the mixture of accounts and from nothing else.
    for (auto& order : orders)
        EXPECT_TRUE(window.Send(order, AUTH_NEWORDER, ConfirmBySettings));
    EXPECT_EQ(CountOrders(), 2);
    std::vector listed { Listed(orders[0]), Listed(orders[1]) };
    Answer(IDCANCEL, "confirm-clients-cancel");
    EXPECT_FALSE(window.Send(listed, AUTH_CANCEL, ConfirmBySettings));
    // The refused question must have left the order at the broker untouched.
    EXPECT_NE(LastOrder().state, broker::State::Cancelled);
}

TEST_F(Gate, AsksForEachClientUntilHeSwitchesItOffHimself)
{
    constexpr auto Other = "K200000002", HisStocks = "9800-0000058";
    ASSERT_TRUE(trading.SignIn(Other));
    DealMgr()->UpdateAccount();
    // Goes through all four combinations of two clients who have the confirmation on or off. An
    // account has to obey the client it belongs to, even when the settings were last following the
    // other one.
    for (auto [isOff, isOffForOther] : { std::pair(false, false), { true, false }, { false, true }, { true, true } }) {
        for (auto [client, isHisOff] : { std::pair(Other, isOffForOther), { TestTrading::User, isOff } }) {
            setting.FollowClient(client);
            setting.OrderOptions[WordStock] = isHisOff ? OptionNoConfirm : 0;
        }
        for (auto [account, leaves] : { std::pair(TestTrading::StockAccount, isOff), { HisStocks, isOffForOther } }) {
            SCOPED_TRACE(FormatText("%s %d %d", account, isOff, isOffForOther));
            auto order = Resting("2330.TW");
            order.account = account;
            // A dialog is queued only where one is due, and it is cancelled. A missing question
            // shows as an unfinished queue and a needless one as a send that fails.
            if (!leaves)
                modal.AnswerNext(IDCANCEL);
            EXPECT_EQ(window.Send(order, AUTH_NEWORDER, ConfirmBySettings), leaves);
            EXPECT_TRUE(modal.IsDone());
        }
    }
}

TEST_F(Gate, RemembersWhoHasSwitchedTheConfirmationOff)
{
    constexpr auto Other = "K200000002";
    auto folder = CreatePrivateFolder();
    // Signs everybody out, lets this client in and reads the settings from the folder again, so
    // the answer comes from what was saved and not from memory. As a side effect the client asked
    // about last stays signed in, and the changes below are saved as his.
    auto isAsked = [&](const char* client) {
        trading.SignOut();
        DealMgr()->UpdateAccount();
        trading.SignIn(client);
        DealMgr()->LoadSetting(folder);
        DealMgr()->UpdateAccount();
        return setting.IsConfirmed(GX_DEAL_STOCK, client);
    };
    // Options without an owner go to the first client who signs in: he keeps the confirmation
    // switched off, and the second one is asked as usual. Asking for the two in the other order
    // would test something else.
    ASSERT_TRUE(WriteWholeFile(folder + "/TradeSetting.xml", "<TradeSetting StockOptions='1024'/>")); // of nobody
    EXPECT_FALSE(isAsked(TestTrading::User));
    EXPECT_TRUE(isAsked(Other));
    // Saving an unrelated limit under the second client must not hand the switch to him nor take
    // it from the first.
    setting.Safe.StockMaxLots = 5;
    DealMgr()->SaveTradeSetting();
    EXPECT_FALSE(isAsked(TestTrading::User));
    EXPECT_TRUE(isAsked(Other));
    // The second client was asked about last, so it is he who switches the question off here.
    // Three lines on the first one has signed in and switches it on again, which must leave the
    // second one's choice alone.
    setting.OrderOptions[WordStock] |= OptionNoConfirm;
    DealMgr()->SaveTradeSetting();
    EXPECT_FALSE(isAsked(TestTrading::User));
    setting.OrderOptions[WordStock] &= ~OptionNoConfirm;
    DealMgr()->SaveTradeSetting();
    EXPECT_TRUE(isAsked(TestTrading::User));
    EXPECT_FALSE(isAsked(Other));

    trading.SignOut(); // nobody is in: what he switches on again holds for all
    DealMgr()->UpdateAccount();
    DealMgr()->LoadSetting(folder);
    EXPECT_FALSE(setting.IsConfirmed(GX_DEAL_STOCK));
    setting.OrderOptions[WordStock] &= ~OptionNoConfirm;
    DealMgr()->SaveTradeSetting();
    EXPECT_TRUE(isAsked(Other));
    DeleteFolder(folder);
}

TEST_F(Gate, SendsWhatWasShownOnce)
{
    auto order = Resting("2330.TW");
    auto shown = order.price;
    COrderArray list;
    // The list holds a pointer to the caller's order, not a copy. That is what makes the change of
    // price during the question possible.
    list.Add(&order);
    modal.OnNext([&](CWnd& dialog) {
        KeepPicture(dialog, "confirm");
        // The price moves by 5 while the question is open. The broker must get the price the user
        // saw, so the order has to be copied before the dialog is shown.
        order.price += 5;
        auto again = Resting("2330.TW");
        EXPECT_FALSE(window.Send(again)); // its window is still sending
        // The repeat flag marks these as keys that are held down, for instance from the entry
        // before. They must not press the button.
        for (int key : { VK_RETURN, VK_SPACE })
            dialog.GetDlgItem(IDOK)->PostMessage(WM_KEYDOWN, static_cast<WPARAM>(key), KF_REPEAT << 16);
        app.Pump();
        EXPECT_TRUE(dialog.IsWindowVisible());
        // From here the test clock decides how long the dialog has been visible. Keys pressed at
        // once are ignored, and after 600 ms the same key confirms.
        TestClock clock(CTime::GetCurrentTime().GetTime());
        user.isHurried = true;
        for (int key : { VK_RETURN, VK_SPACE })
            user.Key(key); // quicker than anybody reads
        EXPECT_TRUE(dialog.IsWindowVisible());
        clock.Advance(app, 600);
        user.Key(VK_RETURN);
    });
    EXPECT_TRUE(DealMgr()->SendOrder(list, AUTH_NEWORDER, nullptr, &window, &window));
    ASSERT_EQ(CountOrders(), 1);
    EXPECT_EQ(LastOrder().price, broker::Decimal(shown));
}

TEST_F(Gate, RefusesWhatWasPreparedUnderAnotherLogin)
{
    auto order = Resting("2330.TW");
    modal.OnNext([&](CWnd& dialog) {
        // The same user signs in again, yet the session is a new one, and what was prepared under
        // the old session is refused after the confirmation. The second queued answer closes the
        // message about it.
        trading.SignOut();
        trading.SignIn(TestTrading::User);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(window.Send(order, AUTH_NEWORDER, ConfirmAlways));
    EXPECT_EQ(CountOrders(), 0);

    trading.SignIn("K200000002");
    modal.OnNext([&](CWnd& dialog) {
        // Here only the other client leaves, and the login that the order was prepared under goes
        // on. Refusing in this case would punish a user for somebody else's logout.
        GxPLogout(trading.service, "K200000002");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(window.Send(order, AUTH_NEWORDER, ConfirmAlways));
}

TEST_F(Gate, AsksAgainWhenTheMarketClosesUnderTheQuestion)
{
    // Cancelling comes first so that the counts stay simple: nothing is sent in the first round,
    // and both orders in the second, which makes 2 in all.
    for (auto button : { IDCANCEL, IDOK }) {
        PassTo("132800");
        std::vector orders { Resting("2330.TW"), Resting("2317.TW") };
        modal.OnNext([&](CWnd& dialog) {
            EXPECT_FALSE(ShowsText(dialog, "非交易時間，將成為預約單"));
            PassTo("133100");
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        // The handlers are used in the order in which they were queued. The first question is
        // confirmed after the market has closed, so its text no longer holds, and a second one
        // must say both that things have changed and that the orders will be kept for later.
        modal.OnNext([&](CWnd& dialog) {
            KeepPicture(dialog, "confirm-again");
            for (auto* line : { "確認期間情況已變更，尚未送出，請重新確認", "非交易時間，將成為預約單" })
                EXPECT_TRUE(ShowsText(dialog, line)) << line << testing::PrintToString(DrawnTexts(dialog));
            dialog.SendMessage(WM_COMMAND, button);
        });
        EXPECT_EQ(window.Send(orders, AUTH_NEWORDER, ConfirmAlways), button == IDOK);
        EXPECT_EQ(CountOrders(), button == IDOK ? 2 : 0);
    }
}

TEST_F(Gate, TheLimitsHoldForWhatWasConfirmedToo)
{
    auto order = Resting("2888.TW", 3);
    modal.OnNext([&](CWnd& dialog) {
        // The limit is set while the question is open: 3 lots were fine when it appeared and
        // exceed 2 when it is confirmed. The limits therefore have to be checked after the answer,
        // not just before the question.
        setting.Safe.StockFlags = Safe::LimitLots;
        setting.Safe.StockMaxLots = 2;
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Answer(IDOK, "limit");
    EXPECT_FALSE(window.Send(order, AUTH_NEWORDER, ConfirmAlways));
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(Gate, AReductionIsAskedAgainWhenTheOrderIsFilledMeanwhile)
{
    auto order = Resting("2317.TW", 5);
    EXPECT_TRUE(window.Send(order));
    auto change = Listed(order);
    // The new quantity counts what is filled as well: 4 lots in all, whatever part of them has
    // been traded by then.
    change.newQty = 4 * change.GetVolUnit();
    int filled = 0;
    modal.OnNext([&](CWnd& dialog) {
        EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(CTableDialog::TableId), "5 張 → 4 張"));
        trading.broker.SetPrice("2317", broker::Decimal(order.price), 2000);
        trading.broker.Advance(1000);
        // Remembered for the second question, whose handler runs after this one. It is queued
        // already but reads the value only when its dialog opens.
        filled = Listed(order).GetFilledQty() / change.GetVolUnit();
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    modal.OnNext([&](CWnd& dialog) {
        KeepPicture(dialog, "confirm-reduce-again");
        // Shows what is still open: with 2 of 5 lots filled meanwhile, "3 to 2" instead of "5 to
        // 4". The target at the broker stays 4 in both cases.
        auto shown = FormatText("%d 張 → %d 張", 5 - filled, 4 - filled);
        EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(CTableDialog::TableId), shown)) << shown;
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(window.Send(change, AUTH_CHANGEQTY, ConfirmAlways));
    EXPECT_EQ(LastOrder().current, broker::Decimal(4));
}

TEST_F(Gate, SignsAllOrSendsNone)
{
    trading.SignIn(TestTrading::SigningUser);
    std::vector orders { Resting("2888.TW"), Resting("2888.TW") };
    orders[1].account = TestTrading::SigningAccount;
    // Copied before the first send, so that these orders carry no results when they are tried
    // without the key.
    auto again = orders;
    EXPECT_TRUE(window.Send(orders));
    EXPECT_EQ(orders[1].GetOutcome(), OrderOutcome::Accepted);
    auto approve = [&] { return DealMgr()->ApproveWaitingOrder(again[1], "跌至 11", 11, &window, ConfirmedAlready); };
    EXPECT_TRUE(approve());

    // Removes the signing key from the folder of the key file. Only the second order needs it, but
    // the first one must not leave alone, and an order that waits for a price must fail at its
    // approval instead of when the price is reached.
    unlink(trading.GetSetup().keyFile.Left(trading.GetSetup().keyFile.ReverseFind('/')) + "/K200000003.pem");
    for (bool waits : { false, true }) {
        Answer(IDOK, "not-signed");
        EXPECT_FALSE(waits ? approve() : window.Send(again)) << waits;
    }
    EXPECT_EQ(CountOrders(), 2);
}

TEST_F(Gate, AWaitingOrderNeedsAPasswordThatTheBrokerTakes)
{
    auto order = Resting("2888.TW"), waiting = order;
    trading.broker.SetFault({ .kind = FaultKind::Error, .value = GXP_CODE_WRONG_LOGIN, .page = "eOrder" });
    // The send comes first and meets the broker's refusal of the password. The approval after it
    // has to fail as well, because the order would otherwise wait for a price and then be refused
    // with nobody there.
    for (bool waits : { false, true }) {
        Answer(IDOK, "wrong-password");
        EXPECT_FALSE(waits ? DealMgr()->ApproveWaitingOrder(waiting, "跌至 11", 11, &window, ConfirmedAlready)
                           : window.Send(order))
            << waits;
    }
}

TEST_F(Gate, KeepsTheSafetyLimitsAlsoForUnattendedOrders)
{
    setting.Safe.StockFlags = Safe::LimitLots;
    setting.Safe.StockMaxLots = 2;
    // Pieces of one lot would each stay below the limit of 2, while together they are 3. The limit
    // has to be judged before the order is split.
    setting.SetSplit(TRUE); // pieces don't get round it
    setting.SetSplitVol(1);
    auto order = Resting("2888.TW", 3);
    COrderArray list;
    list.Add(&order);
    Answer(IDOK, "limit");
    EXPECT_FALSE(window.Send(order));
    // Nobody may be sitting there, so the refusal stands in a window that does not hold the
    // program. In the first round it is left unread, and taking the unread results closes it; in
    // the second it is read, and nothing is left to take.
    for (bool isRead : { false, true }) {
        EXPECT_FALSE(DealMgr()->SendSpecialOrder(list, nullptr, &window));
        ASSERT_TRUE(FindUnasked());
        if (isRead)
            FindUnasked()->SendMessage(WM_COMMAND, IDOK);
        EXPECT_EQ(DealMgr()->TakeUnreadResults().empty(), isRead);
        EXPECT_FALSE(FindUnasked());
    }
    EXPECT_EQ(CountOrders(), 0);
    auto unasked = Resting("2888.TW", 2), approved = unasked; // an add-on may let one wait that nobody has judged
    ASSERT_TRUE(DealMgr()->ApproveWaitingOrder(approved, "跌至 11", 11, &window, ConfirmedAlready));
    order.SetQty(2000);
    // A warning that asks would hold up an unattended order. The page behind it is made silent,
    // and the hit count of zero further down proves that it was not even asked for, which is why
    // that count is read before the faults are cleared.
    setting.Safe.StockWarnFlags = Safe::WarnDisposition; // nobody would read it
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eQuota2", .hits = -1 });
    EXPECT_TRUE(DealMgr()->SendSpecialOrder(list, nullptr, &window));
    // Takes its order by value, so the originals keep the state that they were approved in.
    auto sendTouched = [&](COrder waiting) {
        COrderArray touched;
        touched.Add(&waiting);
        return DealMgr()->SendSpecialOrder(touched, nullptr, &window, AUTH_NEWORDER, "跌至 11");
    };
    // Both orders are for 2 lots and the limit is now 1. The one that nobody has judged is stopped
    // by it, while the approved one leaves under the limits of its approval, even with a further
    // bar set meanwhile.
    setting.Safe.StockMaxLots = 1; // since
    EXPECT_FALSE(sendTouched(unasked));
    ASSERT_TRUE(FindUnasked());
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    setting.Safe.StockFlags |= Safe::BarDayTradeKinds;
    setting.Safe.StockOptionFlags = Safe::KindNoCashDayTrade;
    EXPECT_TRUE(sendTouched(approved));
    EXPECT_EQ(CountOrders(), 2);
    EXPECT_EQ(trading.broker.FaultHits(), 0);
    trading.broker.ClearFaults();
    setting.Safe.StockMaxLots = 2;
    auto barred = Resting("1218.TW");
    // With the faults cleared the broker tells about the stock again, and an approval that breaks
    // a limit is refused at once instead of being left to wait.
    Answer(IDOK, "limit-waiting");
    EXPECT_FALSE(DealMgr()->ApproveWaitingOrder(barred, "跌至 11", 11, &window, ConfirmedAlready));
}

TEST_F(Gate, OnlyAValidVerdictSends)
{
    auto order = Resting("2888.TW");
    COrderArray list;
    list.Add(&order);
    for (bool isValid : { false, true }) {
        if (!isValid)
            Answer(IDOK, "without-reason");
        // A verdict without a reason still counts as a refusal, so a rule that forgets its text
        // cannot let an order through. The count goes from 0 to 1, in the second round alone.
        auto judge = [&] { return isValid ? Verdict::Valid() : Verdict(CString()); };
        EXPECT_EQ(
            DealMgr()->SendOrder(list, AUTH_NEWORDER, nullptr, &window, &window, ConfirmedAlready, judge), isValid);
        EXPECT_EQ(CountOrders(), isValid);
    }
}

TEST_F(Gate, TheResultOfACancellationNamesWhatWasLeftOfTheOrder)
{
    auto order = Resting("2888.TW", 5);
    order.orderQty = 5000;
    order.filledQty = 3000;
    order.result.Accept();
    // A single order and a list of them may be laid out differently, so both are tried. Of 5000
    // shares 3000 are filled, and each row has to name the 2 lots that were cancelled.
    for (int count : { 1, 2 }) {
        COutcomeDialog result(std::vector<COrder>(count, order), AUTH_CANCEL);
        auto names = [](const CString& quantity) {
            // The space before the number keeps "2" from being found within "12".
            return [=](auto& row) { return row[1].text.Find(" " + quantity + " 張") > 0; };
        };
        EXPECT_EQ(std::ranges::count_if(result.rows, names("2")), count);
        EXPECT_EQ(std::ranges::count_if(result.rows, names("5")), 0);
    }
}

TEST_F(Gate, EstimatesOnlyWhatItKnows)
{
    COrderUtil::SetFeeSpec("*=0.001425,20");
    COrderUtil::SetTaxSpec("*=0.003;0*=0.001");
    auto bought = Make("2317.TW", GX_BS_BUY, 2);
    bought.priceType = GX_PT_LIMITUP;
    ASSERT_TRUE(window.Send(bought));
    // The purchase has to be filled before the estimates, since the reduced tax on a sale depends
    // on what was bought on the same day.
    trading.broker.Advance(60'000);
    ASSERT_EQ(Listed(bought).GetFilledQty(), 2000);
    auto kindOf = [this](const char* symbol, GX_BS side, GX_OT kind, double lots = 1) {
        auto order = Make(symbol, side, lots);
        order.price = 100;
        order.orderType = kind;
        return order;
    };
    // All at a price of 100, so one lot is worth 100,000. The fee is 142 with its fraction dropped
    // and the tax 300, which gives 100,142 for a purchase and 99,558 for a sale. A sale that
    // closes a day trade pays half the tax, 150, and leaves 99,708.
    struct {
        COrder order;
        const char* shown;
    } cases[] = { { kindOf("2330.TW", GX_BS_BUY, GX_OT_CASH), "100,142" },
        { kindOf("2330.TW", GX_BS_SELL, GX_OT_CASH), "99,558" },
        { kindOf("2330.TW", GX_BS_SELL, GX_OT_SELLFIRST), "99,708" },
        { kindOf("2317.TW", GX_BS_SELL, GX_OT_CASH), "99,708" }, // bought today
        { kindOf("2317.TW", GX_BS_SELL, GX_OT_CASH, 4), "398,530" }, // two of them
        { kindOf("0050.TW", GX_BS_SELL, GX_OT_SELLFIRST), "99,758" },
        { kindOf("2330.TW", GX_BS_BUY, GX_OT_MARGIN), "100,000" }, // a part of it is lent
        { kindOf("2330.TW", GX_BS_SELL, GX_OT_SHORT), "100,000" },
        { kindOf("0700.HK", GX_BS_BUY, GX_OT_CASH, 100), "HKD 10,000.00 未含費用" },
        { kindOf(TestDealing::Call(18), GX_BS_SELL, GX_OT_CASH), "5,000 未含費用" } };
    for (auto& [order, shown] : cases) {
        auto amount = EstimateAmount(order, PooledKey(order.symbol).Get());
        EXPECT_EQ(amount ? FormatAmount(order, *amount) : CString(), shown) << order.symbol << order.FormatOTString();
    }
    // Fees and taxes are set for the whole process and would change the estimates in later tests.
    COrderUtil::SetFeeSpec("");
    COrderUtil::SetTaxSpec("");
}

TEST_F(Gate, EstimatesByThePriceThatAnOrderWaitsForAndByNoneOfYesterday)
{
    auto atMarket = Make(TestDealing::Call(18), GX_BS_BUY, 5), stock = Make("2330.TW");
    for (auto* order : { &atMarket, &stock })
        OrderTicket::Store(*order, OrderTicket::PriceType, GX_PT_MARKET);
    auto atClose = Make("2330.TW", GX_BS_BUY, 1, GX_TT_FIXED), onCredit = Make("2330.TW");
    onCredit.orderType = GX_OT_MARGIN;
    auto read = [&](const char* caption, const char* amount) {
        // The handler runs after this helper has returned, so it takes copies of the two pointers.
        // It presses no button, and the order then counts as not confirmed, which is why nothing
        // has been sent at the end.
        modal.OnNext([=](CWnd& dialog) {
            KeepPicture(dialog, "confirm-estimate");
            for (auto* text : { caption, amount })
                EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(CTableDialog::TableId), text)) << text;
        });
    };
    // A market order has no price of its own, so the price it waits for is used: 5 contracts at
    // 21.5, with 50 to the point, make 5,375.
    read("預估金額", "5,375 未含費用");
    DealMgr()->ApproveWaitingOrder(atMarket, "漲至 21.5", 21.5, &window, ConfirmAlways);

    // With these rights the quotes are not today's live ones. An order at the market or at the
    // closing price then has nothing to be estimated by and shows dashes, whereas the credit order
    // below has its own price of 100 and still shows an amount.
    ExchAuthTable late;
    late.SetOthers("C");
    late.Add(market::ExchangeTaiwan, "");
    SetExchAuthTable(late);
    for (auto* order : { &atMarket, &stock, &atClose }) {
        read("預估金額", "--");
        window.Send(*order, AUTH_NEWORDER, ConfirmAlways);
    }
    onCredit.price = 100;
    read("預估成交金額", "100,000");
    window.Send(onCredit, AUTH_NEWORDER, ConfirmAlways);
    SetExchAuthTable({});
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(Gate, AsksWithAllWarningsAndButtonsOnTheScreen)
{
    CTableDialog question("", &window);
    // Twenty rows and thirty-one lines of notes are more than a screen takes. The table has to
    // give way by scrolling, so that the last note and the buttons stay in sight.
    for (int row = 0; row < 20; ++row)
        question.AddFact("商品", "2330");
    CString warnings;
    for (int line = 0; line < 30; ++line)
        warnings += "超過上限\n";
    question.SetNotes(warnings + "收盤後");
    modal.OnNext([&](CWnd& dialog) {
        CXTPWindowRect place(&dialog), button(dialog.GetDlgItem(IDOK));
        EXPECT_LE(place.bottom, CXTPDrawHelpers::GetWorkArea(&window).bottom);
        EXPECT_LT(button.bottom, place.bottom);
        auto last = FindText(dialog, "收盤後");
        ASSERT_TRUE(last);
        // The place of a drawn text is given within the dialog, that of the button on the screen
        // until here. The two comparisons above need screen positions and the one below needs this
        // conversion, so the order of these lines matters.
        dialog.ScreenToClient(button);
        EXPECT_LT(last->rect.bottom, button.top);
        EXPECT_GT(dialog.GetDlgItem(CTableDialog::TableId)->GetScrollLimit(SB_VERT), 7);
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    question.DoModal();
}

TEST_F(Gate, JudgesAWaitingOrderLikeOneThatIsSent)
{
    setting.Safe.StockFlags = Safe::LimitLots;
    setting.Safe.StockMaxLots = 2;
    auto order = Resting("2888.TW", 3);
    auto approve = [&](OrderConfirmation confirmation) {
        return DealMgr()->ApproveWaitingOrder(order, "跌至 11", 11, &window, confirmation);
    };
    std::vector<CString> texts;
    // Joins all that the dialog draws into one string, so that two dialogs can be compared as
    // wholes, and then confirms.
    auto keepText = [&](CWnd& dialog) {
        CString text;
        for (auto& line : DrawnTexts(dialog))
            text += line.text;
        texts.push_back(text);
        dialog.SendMessage(WM_COMMAND, IDOK);
    };
    modal.OnNext(keepText);
    EXPECT_FALSE(window.Send(order));
    modal.OnNext(keepText);
    EXPECT_FALSE(approve(ConfirmedAlready));
    ASSERT_EQ(texts.size(), 2u);
    // A waiting order of 3 lots must be stopped with the very words that an order sent at once
    // would get.
    EXPECT_EQ(texts[0], texts[1]);

    order = Resting("2888.TW", 2);
    modal.OnNext([](CWnd& dialog) { EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(CTableDialog::TableId), "跌至 11")); });
    EXPECT_FALSE(approve(ConfirmAlways));
    EXPECT_TRUE(approve(ConfirmedAlready));
    EXPECT_EQ(order.TSID, trading.service->GetTSID()); // also when the user turns to another one meanwhile

    for (auto [contract, isOfDay] : { std::pair("FITX10.TF", true), { "FITXN10.TF", false } }) {
        order = Make(contract);
        modal.OnNext(keepText);
        EXPECT_TRUE(approve(ConfirmAlways));
        // The hint about the night session belongs to the contract that is traded by day. A search
        // that fails gives -1, so the comparison is false for its all-day counterpart.
        EXPECT_EQ(texts.back().Find("要含夜盤") > 0, isOfDay) << contract;
    }
    order.lastDay -= 10000; // it waits on, and another contract has got its name
    COrderArray touched;
    touched.Add(&order);
    EXPECT_FALSE(DealMgr()->SendSpecialOrder(touched, nullptr, &window));
    EXPECT_EQ(order.result.GetText(), COrderUtil::OrderCheckErrorString(ORDER_CONTRACT_ENDED, order.symbol));

    ExchAuthTable rights;
    rights.Add(market::ExchangeTaiwan, "D20");
    // Quotes with a delay of 20 minutes also delay the moment at which a waiting order is touched
    // off. The user has to be told, although this approval is marked as confirmed already.
    SetExchAuthTable(rights);
    order = Resting("2888.TW", 2);
    modal.OnNext([](CWnd& dialog) {
        KeepPicture(dialog, "confirm-late-touch");
        EXPECT_TRUE(ShowsText(dialog, "您的報價延遲 20 分鐘，到價後也會延遲才送出"));
    });
    EXPECT_FALSE(approve(ConfirmedAlready));
    SetExchAuthTable({});
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(Gate, ATouchThatWouldMissTheNightAsksAlthoughConfirmationIsOff)
{
    // After 15:00 the night session is on, and a contract that is watched by its day prices would
    // not react until the next day.
    PassTo("150500");
    for (auto [contract, isOfDay] : { std::pair("FITX*1.TF", true), { "FITXN*1.TF", false } }) {
        auto order = Make(contract);
        bool isTold = false;
        if (isOfDay) {
            modal.OnNext([&](CWnd& dialog) {
                isTold = ShowsText(dialog, "只看日盤的成交價；要含夜盤，請改用臺指10全");
                dialog.SendMessage(WM_COMMAND, IDCANCEL);
            });
        }
        EXPECT_EQ(DealMgr()->ApproveWaitingOrder(order, "跌至 11", 11, &window, ConfirmedAlready), !isOfDay);
        // Together with the result above, this shows that the question came with its text for the
        // day contract, and that the other one was approved without any.
        EXPECT_EQ(isTold, isOfDay) << contract;
    }
}

TEST_F(Gate, AnOrderThatIsStoppedLeavesTheOthersOfItsBatchAsTheyWere)
{
    setting.Safe.StockFlags = Safe::LimitLots;
    setting.Safe.StockMaxLots = 2;
    std::vector orders { Resting("2888.TW", 1), Resting("2888.TW", 3), Resting("2888.TW", 2) };
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(window.Send(orders));
    // The first and third orders keep the state of orders that were not sent, so they can be sent
    // again as they are. Only the one with 3 lots, above the limit of 2, counts as refused.
    EXPECT_EQ(orders[0].GetOutcome(), OrderOutcome::Unsent);
    EXPECT_EQ(orders[1].GetOutcome(), OrderOutcome::Refused);
    EXPECT_EQ(orders[2].GetOutcome(), OrderOutcome::Unsent);
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(Gate, AWarningAsksAlthoughConfirmationIsOff)
{
    setting.OrderOptions[WordStock] |= OptionNoConfirm;
    setting.Safe.StockWarnFlags = Safe::WarnMarginQuota;
    // The broker still has 2000 lots to lend, which is below this threshold. The warning needs an
    // answer even from a user who has switched the confirmation off; the handler gives none, so
    // nothing leaves.
    setting.Safe.MarginQuotaLots = 5000;
    auto order = Resting("2317.TW");
    order.orderType = GX_OT_MARGIN;
    modal.OnNext([](CWnd& dialog) {
        KeepPicture(dialog, "confirm-warning");
        EXPECT_TRUE(ShowsText(dialog, "電子代工(2317) 融資配額僅剩 2000 張"));
    });
    EXPECT_FALSE(window.Send(order, AUTH_NEWORDER, ConfirmBySettings));
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(Gate, AWarningThatWasReadIsNotAskedAgain)
{
    setting.Safe.StockWarnFlags = Safe::WarnMarginQuota;
    setting.Safe.MarginQuotaLots = setting.Safe.ShortQuotaLots = 1'000'000;
    std::vector orders { Resting("2317.TW"), Make("2330.TW", GX_BS_SELL) };
    orders[0].orderType = GX_OT_MARGIN;
    orders[1].orderType = GX_OT_SHORT;
    // The first question shows the warning on margin quotas and is left with the one on short
    // quotas, which is new and has to be asked. During the second the first warning comes back; it
    // has been read, so no third dialog may open, and none is queued.
    for (int next : { Safe::WarnShortQuota, Safe::WarnMarginQuota }) { // as prices move to and fro
        modal.OnNext([this, next](CWnd& dialog) {
            setting.Safe.StockWarnFlags = next;
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
    }
    EXPECT_TRUE(window.Send(orders, AUTH_NEWORDER, ConfirmAlways));
    EXPECT_EQ(CountOrders(), 2);
}

TEST_F(Gate, SilentStandingsKeepABatchWaitingOnce)
{
    setting.Safe.StockWarnFlags = Safe::WarnDisposition;
    // The page that tells about a stock's standing stays silent for every request, so each of the
    // six symbols has to be given up on.
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eQuota2", .hits = -1 });
    std::vector<COrder> orders;
    for (auto* symbol : { "2330.TW", "2317.TW", "2454.TW", "2888.TW", "1101.TW", "0050.TW" })
        orders.push_back(Resting(symbol));
    std::int64_t waited = 0;
    // The start is taken when the handler is queued, just before the send. The wait must be shared
    // by the whole batch; one wait after another for six symbols would add up while the user sees
    // nothing.
    modal.OnNext([&, start = GetSteadyTime()](CWnd& dialog) {
        waited = GetSteadyTime() - start;
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(window.Send(orders, AUTH_NEWORDER, ConfirmBySettings));
    EXPECT_LT(waited, 8'000'000);
    EXPECT_EQ(CountOrders(), std::ssize(orders));
}

TEST_F(Gate, EachLimitStopsWhatItNamesAndNoMore)
{
    // The facts sit just inside the limits set below. Two lots at 103 are 206,000, under the 21
    // times 10,000 allowed, whereas 105.5 gives 211,000. A price limit of 3 percent around 100
    // allows buying up to 103 and selling down to 97, so 103.5 and 96.5 break it.
    OrderFacts facts {
        .price = 103, .reference = 100, .upperLimit = 110, .lowerLimit = 90, .standing = StockStanding {}
    };
    using Change = std::function<void(COrder&, OrderFacts&)>;
    struct {
        int flags, kinds;
        Change breaks;
    } cases[] = { { Safe::LimitLots, 0, [](auto& o, auto&) { o.origQty = 3000; } },
        { Safe::LimitAmount, 0, [](auto&, auto& f) { f.price = 105.5; } },
        { Safe::LimitAmount, 0, [](auto&, auto& f) { f.price.reset(); } },
        { Safe::LimitBuyPrice, 0, [](auto&, auto& f) { f.price = 103.5; } },
        { Safe::LimitSellPrice, 0, [](auto& o, auto& f) { o.side = GX_BS_SELL, f.price = 96.5; } },
        { Safe::BarPriceKinds, Safe::KindLimitUp, [](auto& o, auto&) { o.price = 110; } },
        { Safe::BarPriceKinds, Safe::KindLimitDown, [](auto& o, auto&) { o.priceType = GX_PT_LIMITDOWN; } },
        { Safe::BarPriceKinds, Safe::KindLimitUp, [](auto&, auto& f) { f.reference.reset(), f.upperLimit.reset(); } },
        { Safe::BarStockMarket, 0, [](auto& o, auto&) { o.priceType = GX_PT_MARKET; } },
        { Safe::BarCreditKinds, Safe::KindShort, [](auto& o, auto&) { o.orderType = GX_OT_SHORT; } },
        { Safe::UseNoTradeList, 0, [](auto& o, auto&) { o.symbol = "2317.TW"; } },
        { Safe::UseOnlyTradeList, 0, [](auto& o, auto&) { o.symbol = "1101.TW"; } },
        { Safe::BarDayTradeKinds, Safe::KindNoCashDayTrade, [](auto&, auto& f) { f.standing->mayDayTrade = false; } } };
    Safe limits;
    limits.StockMaxLots = 2;
    limits.StockMaxAmount = 21;
    limits.BuyPriceLimitPct = limits.SellPriceLimitPct = 3;
    // The list names the stock with the suffix of another board and must still match the order,
    // since a stock may have moved since it was entered.
    limits.SetArNoProd({ "2317.TE" }); // on whose board it was then
    limits.SetArUseProd({ "2330.TW" });
    for (auto& [flags, kinds, breaks] : cases) {
        limits.StockFlags = flags;
        limits.StockOptionFlags = kinds;
        auto order = Make("2330.TW", GX_BS_BUY, 2);
        order.price = 103;
        auto changed = facts;
        // The same order has to pass before the one change is made. Otherwise a refusal might come
        // from another rule, and the case would prove nothing about its own.
        EXPECT_TRUE(CheckSafetyLimits(order, changed, limits).IsValid()) << flags;
        breaks(order, changed);
        EXPECT_FALSE(CheckSafetyLimits(order, changed, limits).IsValid()) << flags;
    }
}

TEST_F(Gate, ASplitOrderOfWhichAPieceIsRefusedDoesNotComeBackWhole)
{
    setting.SetSplit(TRUE);
    // Five lots in pieces of two leave as 2, 2 and 1. The second piece is refused, so 3 lots stand
    // at the broker, and the order must count as accepted with that quantity. Reported as refused,
    // it would invite the user to send all five again.
    setting.SetSplitVol(2);
    trading.broker.SetFault({ .kind = FaultKind::RowError, .value = "2", .page = "eMultiOrder" });
    auto order = Resting("2888.TW", 5);
    Answer(IDOK, "outcome-split");
    EXPECT_TRUE(window.Send(order));
    EXPECT_EQ(order.GetOutcome(), OrderOutcome::Accepted);
    EXPECT_GE(order.result.GetText().Find("3 張"), 0) << order.result.GetText();
}

TEST_F(Gate, ARefusedCancellationDoesNotReadAsAFailedOrder)
{
    auto order = Resting("2330.TW");
    window.Send(order);
    // Strikes once: the first cancellation is refused and the same object can be used for the
    // second. Both texts must speak of the cancellation, because a refused one leaves a live order
    // behind.
    trading.broker.SetFault({ .kind = FaultKind::Error, .value = "E130", .page = "eModifyOrder" });
    auto change = Listed(order);
    Answer(IDOK, "outcome-cancel");
    EXPECT_FALSE(window.Send(change, AUTH_CANCEL));
    EXPECT_EQ(change.result.GetStatusText(), "刪單失敗");
    EXPECT_TRUE(window.Send(change, AUTH_CANCEL));
    EXPECT_EQ(change.result.GetText(), "刪單成功");
}

TEST_F(Gate, OnlyAcceptedOrdersAreAnnouncedAsSuch)
{
    // The second order is refused by the broker, but one accepted order is enough for the send to
    // count as done. The notices have to keep the two apart, in the order of the batch.
    std::vector orders { Resting("2330.TW"), Make("2888.TW", GX_BS_SELL, 400) };
    Answer(IDOK, "outcome-batch");
    EXPECT_TRUE(window.Send(orders));
    EXPECT_EQ(orders[1].GetOutcome(), OrderOutcome::Refused);
    ASSERT_EQ(window.notices.size(), 2u);
    EXPECT_EQ(window.notices[0].GetOutcome(), OrderOutcome::Accepted);
    EXPECT_EQ(window.notices[1].GetOutcome(), OrderOutcome::Refused);
}

TEST_F(Gate, ALostAnswerIsUnclearUntilAQueryFindsTheOrder)
{
    trading.broker.SetFault({ .kind = FaultKind::Lost, .page = "eOrder" });
    // The order has reached the broker and its answer is lost. As long as the queries hang as
    // well, nothing can settle it, and it stays in the list of unclear orders until the faults are
    // cleared.
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eQuery*", .hits = -1 });
    auto order = Resting("2330.TW");
    order.bucketKey = "row";
    Answer(IDOK, "outcome-unclear");
    EXPECT_TRUE(window.Send(order));
    EXPECT_EQ(order.GetOutcome(), OrderOutcome::Unclear);
    EXPECT_EQ(DealMgr()->ListUnclearOrders().size(), 1u);
    trading.broker.ClearFaults();
    ASSERT_TRUE(app.PumpUntil([&] { return window.notices.size() == 2; }, 30'000));
    EXPECT_TRUE(DealMgr()->ListUnclearOrders().empty());
    EXPECT_EQ(window.notices[1].GetOutcome(), OrderOutcome::Accepted);
    // The notice that settles the order carries the key of the row it came from, so that a list in
    // the window can find it again.
    EXPECT_EQ(window.notices[1].bucketKey, "row");
    EXPECT_EQ(window.notices[1].orderNo, LastOrder().number);

    COrder stored; // as a bucket has it at the next start
    stored.ReadXML(order.GetXML());
    // Settling asks for the order's fate and does not send it again; the count of 1 at the end
    // would show a second one.
    DealMgr()->SettleUnclearOrder(stored);
    ASSERT_TRUE(app.PumpUntil([&] { return window.notices.size() == 3; }, 30'000));
    EXPECT_EQ(window.notices[2].OID, LastOrder().id);
    EXPECT_EQ(CountOrders(), 1);
}

TEST_F(Gate, AnOrderThatIsSettledWhileTheUserReadsIsUnclearNoMore)
{
    trading.broker.SetFault({ .kind = FaultKind::Lost, .page = "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eQuery*", .hits = -1 });
    auto order = Resting("2330.TW");
    modal.OnNext([&](CWnd& dialog) {
        EXPECT_TRUE(ShowsText(dialog, "結果不明"));
        // The place of the button is noted before the text changes from unclear to accepted under
        // the user's eyes. The dialog must not be laid out anew in a way that moves it.
        auto place = CXTPWindowRect(dialog.GetDlgItem(IDOK));
        trading.broker.ClearFaults();
        EXPECT_TRUE(app.PumpUntil([&] { return window.notices.size() == 2; }, 30'000));
        EXPECT_TRUE(ShowsText(dialog, "委託成功"));
        EXPECT_EQ(CXTPWindowRect(dialog.GetDlgItem(IDOK)), place) << "he may be pressing it";
        KeepPicture(dialog, "outcome-settled");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(window.Send(order));
    // The caller's order takes over the outcome that arrived while the dialog was open, not the
    // unclear one that the dialog began with.
    EXPECT_EQ(order.GetOutcome(), OrderOutcome::Accepted);
    EXPECT_EQ(order.orderNo, LastOrder().number);
}

TEST_F(Gate, ASilentReductionByAFractionIsFoundInTheList)
{
    auto order = Resting("AAPL.US", 0.3);
    EXPECT_TRUE(window.Send(order));
    auto change = Listed(order);
    // In binary fractions 0.3 less 0.1 is slightly below 0.2. The broker holds exactly 0.2, so a
    // strict comparison with the listed quantity would never recognise the reduction.
    change.newQty = change.GetFilledQty() + change.GetOpenQty() - 0.1; // not quite 0.2
    trading.broker.SetFault({ .kind = FaultKind::Lost, .page = "eHKModifyOrder" });
    modal.OnNext([&](CWnd& dialog) {
        EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(dialog, "改量成功"); }, 30'000));
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(window.Send(change, AUTH_CHANGEQTY));
    EXPECT_EQ(change.GetOutcome(), OrderOutcome::Accepted);
    EXPECT_EQ(LastOrder().current, broker::Decimal(0.2));
}

TEST_F(Gate, ASilentChangeOfAnOrderThatIsFilledMeanwhileCanNotHappenAnyMore)
{
    auto order = Resting("2330.TW");
    EXPECT_TRUE(window.Send(order));
    // The request is held on its way and has not reached the broker. Once the order is filled
    // there is nothing left to cancel, and the unclear change can be closed although no answer
    // ever came.
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "e*Order" });
    window.Send(order, AUTH_CANCEL);
    EXPECT_EQ(order.GetOutcome(), OrderOutcome::Unclear);
    auto* outcome = FindUnasked();
    ASSERT_TRUE(outcome);
    trading.Fill("2330", order.price);
    EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(*outcome, "這筆委託已沒有未成交的數量"); }, 60'000));
    KeepPicture(*outcome, "outcome-filled");
    outcome->SendMessage(WM_COMMAND, IDOK);
    EXPECT_FALSE(FindUnasked());
}

TEST_F(Gate, AReductionAndFillsOfTheRestAreNoCancellation)
{
    for (auto order : { Resting("2330.TW", 3), Resting("FIMTX*1.TF", 3), Resting("0700.HK", 600) }) {
        SCOPED_TRACE(order.symbol.Std());
        EXPECT_TRUE(window.Send(order));
        auto change = Listed(order);
        // A third of each order: 1000 of 3000 shares, 1 of 3 contracts, 200 of 600 shares. This
        // rest is then filled completely, so the fills fall short of the original quantity without
        // anything having been cancelled.
        change.newQty = order.GetQty() / 3;
        EXPECT_TRUE(window.Send(change, AUTH_CHANGEQTY));
        trading.Fill(CodeOf(order.symbol).Std(), order.price);
        List();
        trading.broker.SetFault({ FaultKind::Lost, "", "e*ModifyOrder" });
        modal.OnNext([&](CWnd& dialog) {
            EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(dialog, "這筆委託已沒有未成交的數量"); }, 30'000));
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        // This copy still has the original quantity. Taking the difference between it and the
        // fills for a successful cancellation would be wrong, since the reduction explains it.
        window.Send(order, AUTH_CANCEL); // as it was before all that
        EXPECT_EQ(order.GetOutcome(), OrderOutcome::Refused);
        EXPECT_EQ(LastOrder().state, broker::State::Filled);
    }
}

TEST_F(Gate, AReductionThatNoListShowsYetCountsForTheCancellation)
{
    auto order = Resting("0700.HK", 600);
    EXPECT_TRUE(window.Send(order));
    auto change = Listed(order);
    // The lists keep showing an old state, so the program's own note of the reduction has to tell
    // that 200 is the whole order. It is then filled, and the cancellation has failed.
    trading.broker.SetFault({ .kind = FaultKind::Stale, .hits = -1 });
    change.newQty = 200;
    EXPECT_TRUE(window.Send(change, AUTH_CHANGEQTY));
    trading.Fill("0700", order.price);
    trading.broker.SetFault({ FaultKind::Lost, "", "e*ModifyOrder" });
    modal.OnNext([&](CWnd& dialog) {
        trading.broker.ClearFaults();
        EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(dialog, "這筆委託已沒有未成交的數量"); }, 30'000));
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    window.Send(order, AUTH_CANCEL);
    EXPECT_EQ(order.GetOutcome(), OrderOutcome::Refused);
}

TEST_F(Gate, AReductionThatTheExchangeRefusesCountsNoMore)
{
    auto order = Resting("2330.TW", 5);
    EXPECT_TRUE(window.Send(order));
    auto change = Listed(order);
    trading.broker.Advance(1000);
    // The change is answered as accepted and then not kept, so the broker still has 5 lots. The
    // list that follows has to overrule the noted reduction and bring the open quantity back to
    // 5000.
    trading.broker.SetFault({ FaultKind::Undone });
    change.newQty = 2000;
    EXPECT_TRUE(window.Send(change, AUTH_CHANGEQTY));
    EXPECT_EQ(LastOrder().current, broker::Decimal(5));
    List();
    EXPECT_TRUE(DealMgr()->GetTradeCenter()->TakeFills(change));
    EXPECT_EQ(change.GetOpenQty(), 5000);
}

TEST_F(Gate, AReductionCountsForAsLongAsNoListIsAnswered)
{
    auto order = Resting("2330.TW", 5);
    EXPECT_TRUE(window.Send(order));
    auto change = Listed(order);
    change.newQty = 2000;
    // Every list fails. Not even a minute takes the note away, because without an answered list
    // nothing speaks against the reduction, and showing 5000 open shares might lead to cancelling
    // or changing too much.
    trading.broker.SetFault({ .kind = FaultKind::Error, .value = "E999", .page = "e*query*", .hits = -1 });
    EXPECT_TRUE(window.Send(change, AUTH_CHANGEQTY));
    List();
    HoldClock(GetWallTime());
    MoveClock(60'000'000);
    EXPECT_TRUE(DealMgr()->GetTradeCenter()->TakeFills(change));
    ReleaseClock();
    EXPECT_EQ(change.GetOpenQty(), 2000);
}

TEST_F(Gate, OfTwoReductionsTheLowerOneCountsThoughTheOtherIsNotedLast)
{
    auto order = Resting("2330.TW", 5);
    EXPECT_TRUE(window.Send(order));
    auto change = Listed(order);
    auto& center = *DealMgr()->GetTradeCenter();
    // Noted without being sent, the lower quantity first. A reduction cannot give back what
    // another one has taken, so of 2000 and 4000 the lower one holds, whatever their order.
    for (double quantity : { 2000., 4000. }) {
        change.newQty = quantity;
        center.NoteReduction(change);
    }
    EXPECT_TRUE(center.TakeFills(change));
    EXPECT_EQ(change.GetOpenQty(), 2000);
}

TEST_F(Gate, TheNewPriceThatWasAskedForLastCountsUntilAListShowsAForeignOne)
{
    auto order = Resting("2330.TW");
    EXPECT_TRUE(window.Send(order));
    auto listed = Listed(order), first = listed, second = listed;
    auto& center = *DealMgr()->GetTradeCenter();
    // Asks which price counts when a list shows the given one. No noted price means that the
    // listed one is taken as it is.
    auto counts = [&](double shown) {
        auto now = listed;
        now.price = shown;
        return center.FindNewPrice(now).value_or(shown);
    };
    first.price += 5;
    second.price += 10;
    double elsewhere = listed.price - 5;
    for (auto* change : { &first, &second })
        center.NoteNewPrice(*change);
    // With a listed price p, the changes asked for p+5 and then p+10. A list that still shows p or
    // p+5 is merely behind, so p+10 counts; p-5 was asked for by neither and must come from
    // elsewhere, so it is believed.
    for (double earlier : { listed.price, first.price })
        EXPECT_EQ(counts(earlier), second.price);
    EXPECT_EQ(counts(elsewhere), elsewhere);
    // Taking back the later change brings the earlier one up again, not the listed price.
    center.DropNewPrice(second);
    EXPECT_EQ(counts(listed.price), first.price);

    HoldClock(GetWallTime());
    MoveClock(60'000'000);
    EXPECT_EQ(counts(listed.price), first.price) << "no list is answered";
    // The difference to the minute before is this answered list. The note outlives any time
    // without one, but when time has passed after a list that still shows the old price, the
    // change is taken as lost.
    List();
    MoveClock(60'000'000);
    EXPECT_EQ(counts(listed.price), listed.price) << "it has never arrived";
    ReleaseClock();
}

TEST_F(Gate, ANewPriceThatCouldNotBeSignedCountsNoMore)
{
    trading.SignIn(TestTrading::SigningUser);
    DealMgr()->UpdateAccount();
    auto order = Resting("2330.TW");
    order.account = TestTrading::SigningAccount;
    window.Send(order);
    auto listed = Listed(order), change = listed;
    ASSERT_EQ(listed.price, order.price);
    change.price += 5;
    // The order was signed and sent while the certificate was there. The change fails here before
    // it leaves, and its price must not be kept as one that the broker might still adopt.
    DeleteFile(GetCertificateFolder() + "/" + TestTrading::SigningUser + ".pem");
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(window.Send(change, AUTH_CHANGEPRICE));
    EXPECT_EQ(DealMgr()->GetTradeCenter()->FindNewPrice(listed).value_or(listed.price), listed.price);
}

TEST_F(Gate, WhatBecomesOfOneSilentChangeIsNotToldOfAnother)
{
    auto first = Resting("2330.TW"), second = Resting("2317.TW");
    for (auto* order : { &first, &second }) {
        EXPECT_TRUE(window.Send(*order));
        // Both orders now share the same empty CID, so their changes have to be told apart by
        // something else.
        order->CID = ""; // as if it had been given by telephone
    }
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "e*Order", .hits = -1 });
    window.Send(first, AUTH_CANCEL);
    auto* ofFirst = FindUnasked();
    ASSERT_TRUE(ofFirst);
    window.Send(second, AUTH_CANCEL);
    // The search finds a visible window, so the first one is hidden to get hold of the second. It
    // is shown again before its text is read.
    ofFirst->ShowWindow(SW_HIDE);
    auto* ofSecond = FindUnasked();
    ASSERT_TRUE(ofSecond);
    trading.Fill("2317", second.price);
    EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(*ofSecond, "這筆委託已沒有未成交的數量"); }, 60'000));
    ofFirst->ShowWindow(SW_SHOWNOACTIVATE);
    EXPECT_TRUE(ShowsText(*ofFirst, "刪單結果不明"));
}

TEST_F(Gate, TheNextUserReadsNothingOfTheLastOnesOrders)
{
    auto order = Resting("2330.TW");
    EXPECT_TRUE(window.Send(order));
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "e*Order", .hits = -1 });
    window.Send(order, AUTH_CANCEL);
    // After a logout the window stays. It survives when the same user returns and goes when
    // another one signs in, so the round of the same user has to come first.
    for (auto* user : { TestTrading::User, "K200000002" }) {
        trading.SignOut();
        DealMgr()->UpdateAccount();
        EXPECT_TRUE(FindUnasked());
        trading.SignIn(user);
        DealMgr()->UpdateAccount();
        EXPECT_EQ(FindUnasked() != nullptr, user == TestTrading::User);
    }
}

TEST_F(Gate, WhatAClientHasNotReadWaitsForHimWhileOthersTrade)
{
    trading.SignIn("K200000002");
    DealMgr()->UpdateAccount();
    auto order = Resting("2330.TW");
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "2000", .page = "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::RowError, .value = "1", .page = "eOrder" });
    EXPECT_FALSE(window.Send(order));
    // One of two clients leaves while the session goes on. His unread refusal is hidden from the
    // one who stays and appears again when he is back.
    GxPLogout(trading.service, TestTrading::User);
    DealMgr()->UpdateAccount();
    EXPECT_FALSE(FindUnasked());
    trading.SignIn(TestTrading::User);
    DealMgr()->UpdateAccount();
    EXPECT_TRUE(FindUnasked());
    trading.LeaveNamesake();
    DealMgr()->UpdateAccount();
    EXPECT_FALSE(FindUnasked());
    // Although no window shows it any more, the result still counts as unread and can be taken.
    EXPECT_EQ(DealMgr()->TakeUnreadResults().size(), 1u);
}

TEST_F(Gate, WhatIsToldAfterItsClientHasLeftWaitsForHim)
{
    trading.SignIn("K200000002");
    DealMgr()->UpdateAccount();
    auto order = Resting("2330.TW");
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::RowError, .value = "1", .page = "eOrder" });
    // The action is prepared before the send and runs while the send waits for the silent broker.
    // The client leaves first and the answer is released afterwards, so his refusal arrives when
    // he is gone and has to be kept for him.
    Later hand(Later::InSilence(trading.broker, window), [&] {
        GxPLogout(trading.service, TestTrading::User);
        DealMgr()->UpdateAccount();
        trading.broker.ClearFaults();
    });
    window.Send(order);
    EXPECT_FALSE(FindUnasked());
    trading.SignIn(TestTrading::User);
    DealMgr()->UpdateAccount();
    EXPECT_TRUE(FindUnasked());
}

TEST_F(Gate, ReportsMakeNoUnclearOrderAskForWholeListsAgain)
{
    constexpr int Reports = 10;
    trading.broker.SetFault({ FaultKind::Lost, "", "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::NoIds, .page = "e*QueryAll", .hits = -1 });
    auto order = Resting("2330.TW");
    Answer(IDOK, "outcome-unclear");
    window.Send(order);
    TestClock clock(CTime::GetCurrentTime().GetTime());
    clock.Advance(app, 300'000, 10'000);
    // Gives the unclear order time to ask on its own, so that the count starts from a settled
    // rhythm and what follows is caused by the refreshes.
    PassSomeLists(clock);
    auto count = [&] { return std::ranges::count(trading.broker.Arrivals(), "equeryall", &broker::Arrival::page); };
    auto* center = DealMgr()->GetTradeCenter();
    auto before = count();
    for (int i = 0; i < Reports; ++i) {
        center->Refresh(order.account);
        EXPECT_TRUE(PassUntil(clock, [&] { return !center->IsBusy(); }));
        clock.Advance(app, 2000, 500);
    }
    // Ten refreshes may cause ten lists and two that were due anyway. If the unclear order asked
    // for one more after each report, there would be about twenty.
    EXPECT_LE(count() - before, Reports + 2);
    EXPECT_EQ(ToldOf(order).size(), 1u);
}

TEST_F(Gate, ASilentBrokerLeavesTheWindowsAliveAndTheOrderUnclear)
{
    // Its message keeps coming round during the send, and lets the time run out once the broker has the request.
    struct Bystander : CWnd {
        std::function<bool()> hasArrived;
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // Until the request has arrived, the window keeps posting the message to itself, which
            // works only if the send goes on handling messages. Afterwards it moves the clock one
            // second past the time for an answer and posts no more, so the time runs out once.
            if (message == WM_USER && hasArrived())
                MoveClock((OrderGate::AnswerSeconds + 1) * 1'000'000LL);
            else if (message == WM_USER)
                PostMessage(WM_USER);
            return CWnd::WindowProc(message, wParam, lParam);
        }
    } bystander;
    bystander.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    bystander.hasArrived = [&] { return trading.broker.FaultHits() > 0; };
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "25000", .page = "eOrder" });
    std::optional<TestClock> clock(CTime::GetCurrentTime().GetTime());
    // The test clock ends with the first notice, while the send is still running, which is why it
    // is held in an optional. The handler refers to this local and is removed before the test
    // ends.
    window.onNotice = [&] { clock.reset(); };
    auto order = Resting("2330.TW");
    bystander.PostMessage(WM_USER);
    EXPECT_TRUE(window.Send(order));
    EXPECT_EQ(window.notices.at(0).GetOutcome(), OrderOutcome::Unclear);
    EXPECT_TRUE(window.IsWindowEnabled());
    // Whether the delayed request has reached the broker by now is open, so none or one are both
    // right; two would mean that it was sent again.
    EXPECT_LE(CountOrders(), 1);
    window.onNotice = {};
    bystander.DestroyWindow();
}

TEST_F(Gate, WhileAnOrderIsSilentItsWindowCancelsAndOrdersOthers)
{
    auto working = Resting("2330.TW"), silent = Resting("2317.TW"), other = Resting("2454.TW");
    EXPECT_TRUE(window.Send(working));
    // Copied while the order still has a fixed price. The silent one is then turned into a market
    // order, so this one differs from it and may be sent beside it.
    auto limited = silent;
    silent.priceType = GX_PT_MARKET;
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eOrder" });
    Later hand(Later::InSilence(trading.broker, window), [&] {
        // Differs from the silent order only in its price, which means nothing at the market, and
        // in an old result. It has to be recognised as the same order and stay unsent.
        auto again = silent;
        again.result.Accept(); // as of an order that is changed
        again.price += 0.5; // the market's, by now
        EXPECT_FALSE(window.Send(again)); // a second click
        EXPECT_EQ(again.GetOutcome(), OrderOutcome::Unsent);
        EXPECT_TRUE(window.Send(limited));
        EXPECT_TRUE(window.Send(working, AUTH_CANCEL));
        EXPECT_TRUE(window.Send(other));
    });
    EXPECT_TRUE(window.Send(silent));
    EXPECT_EQ(working.GetOutcome(), OrderOutcome::Accepted);
    EXPECT_EQ(other.GetOutcome(), OrderOutcome::Accepted);
    // The working, the silent, the limited and the other order; the second click has added none.
    EXPECT_EQ(CountOrders(), 4);
}

TEST_F(Gate, WhoeverOrdersOnRepeatsAnOrderOnceItIsAnswered)
{
    OrderWatcher quickHand([](NextStep& next) { next = NextStep::GoesOn; });
    auto first = Resting("2317.TW"), silent = Resting("2454.TW");
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "300", .page = "eOrder" });
    // Skips the first order and holds the second, so one order is answered soon while the other
    // stays silent.
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "eOrder", .skip = 1 });
    Later next(Later::InSilence(trading.broker, window), [&] { // else the first may meet the second fault
        Later repeat(1, [&] {
            auto sendAgain = [&] {
                auto again = Resting("2317.TW");
                return window.Send(again);
            };
            // The send itself is the condition and is tried until it succeeds. As long as the
            // first order is unanswered, the repetition is refused without any effect; once the
            // answer is in, it leaves, although another order is still open.
            EXPECT_TRUE(app.PumpUntil(sendAgain, 60'000)); // while another one is silent
            trading.broker.ClearFaults();
        });
        EXPECT_TRUE(window.Send(silent));
    });
    EXPECT_TRUE(window.Send(first));
}

TEST_F(Gate, ASecondPressMeansNoSecondOrder)
{
    constexpr CPoint Here(10, 10), There(100, 10);
    const auto order = Resting("2317.TW"), other = Resting("2454.TW");
    user.isHurried = true;
    TestClock clock(CTime::GetCurrentTime().GetTime());
    MoveClock(RepeatDelay); // the window has been there for a while
    // Takes the order by value, so that each press sends a fresh one without the result of an
    // earlier press.
    auto press = [&](CPoint at, COrder pressed) {
        user.Click(window, at);
        return window.Send(pressed);
    };
    EXPECT_TRUE(press(Here, order));
    EXPECT_TRUE(press(There, other)) << "who presses elsewhere goes on";
    MoveClock(RepeatDelay / 2);
    // Within the delay a press at the same place sends nothing, neither the same order nor another
    // one, because the content under the pointer may have changed between two presses of a double
    // click.
    EXPECT_FALSE(press(There, other));
    EXPECT_FALSE(press(There, order)) << "the price there has moved";
    MoveClock(RepeatDelay / 2);
    // The two halves add up to the delay since the last press that was sent. The refused presses
    // in between have not prolonged it.
    EXPECT_TRUE(press(There, other)) << "by now he has seen the answer";
    // Any other input at that place shows intent, so the next press counts at once. The accepted
    // presses make four orders.
    user.Wheel(window, There, 1);
    EXPECT_TRUE(press(There, order)) << "he has entered something else";
    EXPECT_EQ(CountOrders(), 4);
}

TEST_F(Gate, ALateAnswerLeadsNobodyAwayFromWhatHeHasTurnedTo)
{
    auto opensReport = [&] {
        auto order = Resting("2317.TW");
        COrderArray orders;
        orders.Add(&order);
        int opens = 0;
        // The send tells through this flag whether the caller should open its report. Without a
        // disturbance it does; with a click during the wait the user has turned to something else,
        // and the report must not come to the front.
        EXPECT_TRUE(DealMgr()->SendOrder(orders, AUTH_NEWORDER, &opens, &window, &window, ConfirmedAlready));
        return opens;
    };
    EXPECT_TRUE(opensReport());
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eOrder" });
    Later hand(Later::InSilence(trading.broker, window), [&] {
        user.Click(window, {});
        trading.broker.ClearFaults();
    });
    EXPECT_FALSE(opensReport());
}

TEST_F(Gate, WhatBecomesOfASilentOrderIsToldWhileTheUserReadsAnotherQuestion)
{
    auto silent = Resting("2317.TW"), other = Resting("2454.TW");
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::RowError, .value = "1", .page = "eOrder" });
    Later hand(Later::InSilence(trading.broker, window), [&] {
        modal.OnNext([&](CWnd& dialog) {
            // Lets the held answer go while another question is open. The refusal appears in a
            // window of its own, and the same order can then be sent again from within, before the
            // outer send has returned.
            trading.broker.ClearFaults();
            EXPECT_TRUE(app.PumpUntil([&] { return FindUnasked() && ShowsText(*FindUnasked(), "委託失敗"); }, 30'000));
            auto again = silent;
            EXPECT_TRUE(window.Send(again)) << again.result.GetText();
            dialog.SendMessage(WM_COMMAND, IDCANCEL);
        });
        EXPECT_FALSE(window.Send(other, AUTH_NEWORDER, ConfirmAlways));
    });
    EXPECT_FALSE(window.Send(silent));
    EXPECT_EQ(silent.GetOutcome(), OrderOutcome::Refused);
    // The outer send returns after that and must not tell the same refusal a second time.
    EXPECT_EQ(std::ssize(ToldOf(silent)), 1);
}

TEST_F(Gate, ARefusalIsToldUntilTheSameIsOrderedAnew)
{
    auto refused = Resting("2317.TW"), other = Resting("2454.TW"), again = refused;
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::RowError, .value = "1", .page = "eOrder" });
    Later hand(Later::InSilence(trading.broker, window), [&] {
        // The user clicks elsewhere during the wait, so the refusal comes in a window beside his
        // work instead of a dialog that demands an answer.
        user.Click(window, {});
        trading.broker.ClearFaults();
    });
    EXPECT_FALSE(window.Send(refused));
    ASSERT_TRUE(FindUnasked());
    KeepPicture(*FindUnasked(), "outcome-refused");
    EXPECT_TRUE(ShowsText(*FindUnasked()->GetDlgItem(CTableDialog::TableId), "類別"));
    // Each press is at another place, since one at the same place would be taken for a second
    // press and sent nowhere.
    user.Click(window, { 50, 0 });
    EXPECT_TRUE(window.Send(other));
    EXPECT_TRUE(FindUnasked());
    // The new order for the same stock differs in its kind, yet it answers the refusal, whose
    // window now closes. The order for another stock before it has left that window standing.
    again.orderType = GX_OT_MARGIN;
    user.Click(window, { 100, 0 });
    EXPECT_TRUE(window.Send(again));
    EXPECT_FALSE(FindUnasked());
}

TEST_F(Gate, ARefusalThatComesAfterTheNextOrderHasLeftIsTold)
{
    auto refused = Resting("2317.TW"), next = refused;
    next.price -= 0.5;
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "3000", .page = "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::RowError, .value = "1", .page = "eOrder" });
    // The first order is refused after 3 seconds, while the second is held without end. The reader
    // lets the second go only when the refusal is visible, so a program that waited for the second
    // before telling would not get through in time.
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eOrder", .skip = 1 });
    Later hand(Later::InSilence(trading.broker, window), [&] {
        Later reader([] { return FindUnasked() != nullptr; }, [&] { trading.broker.ClearFaults(); });
        EXPECT_TRUE(window.Send(next));
        EXPECT_TRUE(FindUnasked());
    });
    EXPECT_FALSE(window.Send(refused));
}

TEST_F(Gate, ADialogOfAnotherFrameHoldsNoWindowThatHasSent)
{
    DeskWnd second;
    auto silent = Resting("2317.TW"), other = Resting("2454.TW");
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eOrder" });
    // The moment at which the sending window is locked. A dialog of another frame opens just then
    // and runs its own message loop, and the lock has to end from within that loop, not when the
    // dialog is closed.
    Later hand([&] { return !window.IsWindowEnabled(); },
        [&] {
            modal.OnNext([&](CWnd& dialog) {
                EXPECT_TRUE(app.PumpUntil([&] { return window.IsWindowEnabled(); }, 30'000));
                trading.broker.ClearFaults();
                dialog.SendMessage(WM_COMMAND, IDCANCEL);
            });
            EXPECT_FALSE(second.Send(other, AUTH_NEWORDER, ConfirmAlways));
        });
    EXPECT_TRUE(window.Send(silent));
}

TEST_F(Gate, WhileAChangeIsSilentAnotherOneIsSentAndTheSameOneSaysThatItIsNot)
{
    auto order = Resting("FIMTX*1.TF", 5);
    EXPECT_TRUE(window.Send(order));
    auto first = Listed(order), same = first, second = first;
    // Two changes to the same quantity are one change sent twice: the second is kept here and says
    // so. The change to 2 is different and leaves, although the answer to the first is still open.
    first.newQty = same.newQty = 4;
    second.newQty = 2;
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "efModifyOrder" });
    Later hand(Later::InSilence(trading.broker, window), [&] {
        modal.AnswerNext(IDOK);
        EXPECT_FALSE(window.Send(same, AUTH_CHANGEQTY));
        EXPECT_TRUE(window.Send(second, AUTH_CHANGEQTY));
    });
    window.Send(first, AUTH_CHANGEQTY);
    EXPECT_EQ(second.GetOutcome(), OrderOutcome::Accepted);
    EXPECT_EQ(LastOrder().current, broker::Decimal(2));
}

TEST_F(Gate, OfTwoChangesTheLaterOneHoldsThoughTheNetworkHasHeldTheFirst)
{
    auto order = Resting("2330.TW");
    window.Send(order);
    auto first = Listed(order), second = first;
    PriceSteps steps(order, nullptr);
    first.price = steps.Step(order.price, -1);
    second.price = steps.Step(order.price, -2);
    // The first change has not reached the broker yet. Were the second to arrive before it, the
    // first would come last and set the wrong price, so the second has to wait for its turn.
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "eModifyOrder" });
    Later hand([&] { return trading.broker.FaultHits() > 0; },
        [&] {
            // Prepared before the second change is sent, since that send returns only after the
            // first one has been let through.
            Later release(1, [&] { trading.broker.ClearFaults(); });
            EXPECT_TRUE(window.Send(second, AUTH_CHANGEPRICE));
        });
    EXPECT_TRUE(window.Send(first, AUTH_CHANGEPRICE));
    EXPECT_EQ(LastOrder().price, broker::Decimal(second.price));
}

TEST_F(Gate, AConfirmedChangeLeavesInItsTurnThoughADialogStandsInAnotherFrame)
{
    DeskWnd second;
    auto order = Resting("2330.TW"), other = Resting("2454.TW");
    window.Send(order);
    auto first = Listed(order), next = first;
    PriceSteps steps(order, nullptr);
    first.price = steps.Step(order.price, -1);
    next.price = steps.Step(order.price, -2);
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "eModifyOrder" });
    Later hand([&] { return trading.broker.FaultHits() > 0; },
        [&] {
            // Opens the question while the second change is already waiting behind the first. When
            // the first gets through, the waiting one must leave from within the dialog's message
            // loop; it may not depend on the dialog being closed.
            Later question(1, [&] {
                modal.OnNext([&](CWnd& dialog) {
                    trading.broker.ClearFaults();
                    auto hasArrived = [&] { return LastOrder().price == broker::Decimal(next.price); };
                    EXPECT_TRUE(app.PumpUntil(hasArrived, 30'000));
                    dialog.SendMessage(WM_COMMAND, IDCANCEL);
                });
                EXPECT_FALSE(second.Send(other, AUTH_NEWORDER, ConfirmAlways));
            });
            EXPECT_TRUE(window.Send(next, AUTH_CHANGEPRICE));
        });
    EXPECT_TRUE(window.Send(first, AUTH_CHANGEPRICE));
}

TEST_F(Gate, AnUnclearCancellationIsTriedAgainThoughADialogStandsInAnotherFrame)
{
    DeskWnd second;
    auto order = Resting("2330.TW"), other = Resting("2454.TW");
    window.Send(order);
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "eModifyOrder" });
    Later hand([&] { return trading.broker.FaultHits() > 0; },
        [&] {
            modal.OnNext([&](CWnd& dialog) {
                // Waits until the first cancellation has been given up as unclear. From then on
                // the same cancellation may be sent again, even though the outer send and a
                // foreign dialog are both still open.
                EXPECT_TRUE(app.PumpUntil([&] { return FindUnasked(); }, 30'000));
                auto again = order;
                EXPECT_TRUE(window.Send(again, AUTH_CANCEL)) << again.result.GetText();
                dialog.SendMessage(WM_COMMAND, IDCANCEL);
            });
            EXPECT_FALSE(second.Send(other, AUTH_NEWORDER, ConfirmAlways));
        });
    window.Send(order, AUTH_CANCEL);
    EXPECT_EQ(LastOrder().state, broker::State::Cancelled);
}

TEST_F(Gate, ARefusalThatComesAfterTheUserWasToldThatNothingIsKnownIsTold)
{
    // Dialogs that no handler was queued for are accepted in this test, since the two results may
    // each open one.
    expectsEveryDialog = false;
    trading.broker.SetFault({ FaultKind::Slow, "600000", "eOrder" });
    trading.broker.SetFault({ FaultKind::RowError, "1", "eOrder" });
    auto order = Resting("2330.TW");
    window.Send(order);
    EXPECT_EQ(order.GetOutcome(), OrderOutcome::Unclear);
    trading.broker.ClearFaults();
    EXPECT_TRUE(app.PumpUntil([&] { return ToldOf(order).size() > 1; }, 60'000));
    // The late refusal is real news after "unclear" and has to be told, in this order.
    EXPECT_EQ(ToldOf(order), (std::vector { OrderOutcome::Unclear, OrderOutcome::Refused }));
}

TEST_F(Gate, ACancellationThatArrivesAfterTheNextOneHasNotFailed)
{
    // Kept as a function because clearing the faults removes this one too. It is set again at
    // once, so that the lists cannot settle the matter before the refusal has come.
    auto hideLists = [&] { trading.broker.SetFault({ .kind = FaultKind::NoRows, .page = "e*QueryAll", .hits = -1 }); };
    auto order = Resting("2330.TW");
    window.Send(order);
    // Copied before the first cancellation, so it carries no unclear result and can be sent as the
    // second one.
    auto again = order;
    hideLists();
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "eModifyOrder" });
    window.Send(order, AUTH_CANCEL);
    auto* outcome = FindUnasked();
    ASSERT_TRUE(outcome);
    EXPECT_TRUE(window.Send(again, AUTH_CANCEL));
    trading.broker.ClearFaults(); // the first one arrives, and is refused
    hideLists();
    TestClock clock(CTime::GetCurrentTime().GetTime());
    PassSomeLists(clock);
    trading.broker.ClearFaults();
    // The refusal of the first cancellation means only that the order was gone by then. When the
    // lists show it as cancelled, the window of the first has to report success.
    EXPECT_TRUE(PassUntil(clock, [&] { return ShowsText(*outcome, "刪單成功"); }));
}

TEST_F(Gate, ThePriceOfBeforeInAListDoesNotTellThatTheOrderHasItAgain)
{
    auto order = Resting("2330.TW");
    window.Send(order);
    auto back = Listed(order);
    trading.broker.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "eModifyOrder" });
    // The price asked for is the one that the lists show already. Seeing it there proves nothing,
    // so several lists have to pass without a success being reported.
    window.Send(back, AUTH_CHANGEPRICE); // as after another change that no list shows yet
    auto* outcome = FindUnasked();
    ASSERT_TRUE(outcome);
    TestClock clock(CTime::GetCurrentTime().GetTime());
    PassSomeLists(clock);
    EXPECT_FALSE(ShowsText(*outcome, "改價成功"));
    trading.broker.Advance(1000);
    // Now the change arrives, and the lists that follow may confirm it.
    trading.broker.ClearFaults();
    EXPECT_TRUE(PassUntil(clock, [&] { return ShowsText(*outcome, "改價成功"); }));
}

TEST_F(Gate, WhatTheListsHaveShownMeanwhileIsNotUnclear)
{
    auto order = Resting("2330.TW");
    for (auto action : { AUTH_NEWORDER, AUTH_CANCEL }) {
        trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "e*Order" });
        // The answer is held, but a list fetched meanwhile already shows the new state. The send
        // must use it and return as accepted, with the number of the order, instead of reporting
        // an unclear result.
        Later report(Later::InSilence(trading.broker, window), [&] { List(); });
        EXPECT_TRUE(window.Send(order, action));
        EXPECT_EQ(order.GetOutcome(), OrderOutcome::Accepted);
        EXPECT_EQ(order.OID, LastOrder().id);
    }
    EXPECT_EQ(LastOrder().state, broker::State::Cancelled);
}

// By day a position can be traded in two contracts.
TEST_F(Gate, ASoldLegFollowsTheOneThatClosesItsPositionInTheOtherContract)
{
    auto day = GetHeldId("FITX*1.TF");
    std::vector legs { Make("FIMTX*1.TF"), Make(day, GX_BS_SELL), Make(FindAllDayTwin(day), GX_BS_SELL) };
    for (auto& leg : legs)
        leg.state |= ORDER_STRATEGYLEG;
    legs[1].offsetType = GX_OFFSET_CLOSE;
    // Lets the first leg through and holds the answer to the second, which has reached the broker.
    // The count of 2 shows that the third waits for it: the leg that closes the position must be
    // accepted before the sale in the other contract leaves.
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "e*Order", .skip = 1 });
    int arrived = 0;
    Later look(Later::InSilence(trading.broker, window), [&] {
        arrived = CountOrders();
        trading.broker.ClearFaults();
    });
    window.Send(legs);
    EXPECT_EQ(arrived, 2);
    for (auto& leg : legs)
        EXPECT_EQ(leg.GetOutcome(), OrderOutcome::Accepted) << leg.result.GetErrorText();
}

TEST_F(Gate, AnOrderThatNeverArrivedIsRefusedOnlyWhenItCannotArriveAnyMore)
{
    auto order = Resting("2330.TW");
    DealMgr()->GetOrderTDate(&order);
    // Builds an order that looks as if its answer had been lost, although it was never sent. No
    // list can ever show it.
    order.result.SetUnclear();
    order.CID = GxPNewClientOrderID();
    DealMgr()->SettleUnclearOrder(order);
    auto earlier = Resting("2317.TW");
    EXPECT_TRUE(window.Send(earlier));
    List();
    List();
    // Two lists without it are not enough, since a request may still be on its way. It is called
    // refused only after the longest travel time has passed and a later order has been placed.
    EXPECT_TRUE(ToldOf(order).empty());
    TestClock clock(CTime::GetCurrentTime().GetTime());
    WaitOutTravel(clock);
    EXPECT_TRUE(PassUntil(clock, [&] { return !ToldOf(order).empty(); }));
    EXPECT_EQ(ToldOf(order), (std::vector { OrderOutcome::Refused }));
    auto told = std::ranges::find(window.notices, order.CID, &COrder::CID);
    EXPECT_NE(told->reportName.Find("並未收到"), -1);
}

// Runs one test with three kinds of bad lists: old ones, empty ones and ones without ids. In none
// of them is a missing order a proof that it does not exist.
struct GateWithPoorLists : Gate, testing::WithParamInterface<FaultKind> { };
INSTANTIATE_TEST_SUITE_P(
    Lists, GateWithPoorLists, testing::Values(FaultKind::Stale, FaultKind::NoRows, FaultKind::NoIds));

TEST_P(GateWithPoorLists, NeverCallsALiveOrderRefused)
{
    trading.broker.SetFault({ FaultKind::Lost, "", "eOrder" });
    trading.broker.SetFault({ .kind = GetParam(), .page = "e*QueryAll", .hits = -1 });
    auto order = Resting("2330.TW");
    Answer(IDOK, "outcome-unclear");
    window.Send(order);
    TestClock clock(CTime::GetCurrentTime().GetTime());
    WaitOutTravel(clock);
    PassSomeLists(clock);
    // Still told once, as unclear, although the travel time is over and several lists have come.
    // With good lists again it has to turn out as accepted.
    EXPECT_EQ(ToldOf(order).size(), 1u);
    trading.broker.ClearFaults();
    EXPECT_TRUE(PassUntil(clock, [&] { return ToldOf(order).size() > 1; }));
    EXPECT_EQ(ToldOf(order), (std::vector { OrderOutcome::Unclear, OrderOutcome::Accepted }));
}

TEST_F(Gate, AnAnswerAboutAnOrderThatOnlyTheListsToldOfIsNoneToTheNext)
{
    trading.broker.SetFault({ FaultKind::Lost, "", "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eQuery*", .hits = -1 });
    auto first = Resting("2330.TW");
    Answer(IDOK, "outcome-unclear");
    window.Send(first);
    trading.broker.ClearFaults();
    // The send has already told the order as unclear, so there is an entry to look at when the
    // last one is read.
    ASSERT_TRUE(app.PumpUntil([&] { return ToldOf(first).back() == OrderOutcome::Accepted; }, 60'000));

    auto change = List().at(0);
    change.price = PriceSteps(change, nullptr).Step(change.price, -1);
    trading.broker.SetFault({ FaultKind::NoIds, "", "eModifyOrder" });
    EXPECT_TRUE(window.Send(change, AUTH_CHANGEPRICE));
    // The broker repeats an earlier answer instead of answering the new order. It speaks of an
    // order that this program knows from the lists alone, and must not be taken for the acceptance
    // of the next one, which therefore stays unclear.
    trading.broker.SetFault({ FaultKind::Repeat, "0", "eOrder" });
    auto next = Resting("2330.TW");
    Answer(IDOK, "outcome-unclear");
    window.Send(next);
    EXPECT_EQ(next.GetOutcome(), OrderOutcome::Unclear);
}

TEST_F(Gate, TheRefusalOfAnEarlierOrderThatComesAgainIsCorrected)
{
    expectsEveryDialog = false;
    trading.broker.SetFault({ FaultKind::RowError, "1", "eOrder" });
    auto first = Resting("2330.TW"), next = first;
    next.tag = "next";
    window.Send(first);
    // The second order gets the refusal of the first once more, although the broker has taken it.
    // At first it is told as refused; the list then shows it alive and corrects that, while
    // nothing new is told of the first.
    trading.broker.SetFault({ FaultKind::Repeat, "1", "eOrder" });
    window.Send(next);
    EXPECT_EQ(List().size(), 1u); // as after its report
    EXPECT_EQ(ToldOf(next), (std::vector { OrderOutcome::Refused, OrderOutcome::Accepted }));
    EXPECT_EQ(ToldOf(first), std::vector { OrderOutcome::Refused });
}

TEST_F(Gate, OfARefusedOrderEachPieceThatTurnsUpIsTold)
{
    expectsEveryDialog = false;
    setting.SetSplit(TRUE);
    setting.SetSplitVol(1);
    trading.broker.SetFault({ FaultKind::Halt, "", "eMultiOrder" });
    trading.broker.SetFault({ .kind = FaultKind::NoIds, .page = "eQuery*", .hits = -1 });
    auto order = Resting("2330.TW", 2);
    window.Send(order);
    List();
    std::vector<double> taken;
    // The pieces of a split order carry its CID with a number added. Each report is made by hand
    // and names one piece, so the quantity told grows from 1000 to 2000 as they turn up.
    for (auto* piece : { "_1", "_2" }) {
        GXP_NOTIFY notice { .kind = GXP_NOTIFY_ORDER, .account = order.account, .accepted { {} } };
        notice.accepted[0].cid = order.CID + piece;
        notice.accepted[0].oid = piece;
        notice.accepted[0].status = GXP_STATUS_ACCEPTED;
        // Sent, not posted, because the notice lives on the stack: the call returns after it has
        // been handled.
        GetTradeHub()->SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
        app.Pump();
        taken.push_back(window.notices.back().orderQtyF);
    }
    EXPECT_EQ(taken, (std::vector { 1000., 2000. }));
    setting.Init();
}

TEST_F(Gate, AnOrderThatTheNetworkHoldsIsUnclearUntilItArrives)
{
    trading.broker.SetFault({ FaultKind::Late, "600000", "eOrder" });
    auto order = Resting("2330.TW");
    window.Send(order);
    TestClock clock(CTime::GetCurrentTime().GetTime());
    // Seventy seconds pass while the request is held. The order is neither at the broker nor dead,
    // so nothing may be told beyond the first unclear result.
    clock.Advance(app, 70'000, 1000);
    EXPECT_EQ(ToldOf(order).size(), 1u);
    EXPECT_EQ(CountOrders(), 0);
    trading.broker.ClearFaults();
    EXPECT_TRUE(PassUntil(clock, [&] { return ToldOf(order).size() > 1; }));
    EXPECT_EQ(ToldOf(order), (std::vector { OrderOutcome::Unclear, OrderOutcome::Accepted }));
}

TEST_F(Gate, AFillProvesAnOrderThatTheListsLack)
{
    trading.broker.SetFault({ FaultKind::Lost, "", "eOrder" });
    trading.broker.SetFault({ .kind = FaultKind::NoRows, .page = "eQueryAll", .hits = -1 });
    auto order = Resting("2330.TW");
    Answer(IDOK, "outcome-unclear");
    window.Send(order);
    trading.Fill("2330", order.price);
    // The order lists stay empty, but the fill names the order and so proves that it was accepted.
    // It also brings the broker's id, which the last notice has to carry.
    EXPECT_EQ(List(CTradeCenter::Fills).size(), 1u); // as after its report
    EXPECT_TRUE(app.PumpUntil([&] { return ToldOf(order).size() > 1; }, 60'000));
    EXPECT_EQ(ToldOf(order).back(), OrderOutcome::Accepted);
    EXPECT_EQ(window.notices.back().OID, LastOrder().id);
}

TEST_F(Gate, TwoThousandOrdersUnderFaultsEndAsTheBrokerHasThem)
{
    for (auto kind : { FaultKind::Lost, FaultKind::Refuse, FaultKind::Cut, FaultKind::BadXml, FaultKind::Status,
             FaultKind::RowError, FaultKind::Repeat, FaultKind::Foreign, FaultKind::Swap, FaultKind::Busy })
        trading.broker.SetFault({ kind, kind == FaultKind::Status ? "502" : "1", "e*order", "", 0, -1, 0.04 });
    for (auto kind : { FaultKind::NoRows, FaultKind::NoIds, FaultKind::Stale })
        trading.broker.SetFault({ kind, "500", "e*QueryAll", "", 0, -1, 0.2 });
    expectsEveryDialog = false;
    setting.SetSplitOdd(TRUE);
    setting.SetSplitOddVol(2);
    // A fixed seed gives the same numbers in every run. Changing the sequence of calls below
    // changes the whole scenario.
    std::mt19937 random(7);
    std::map<CString, COrder> told;
    for (int count = 0; count < 2000;) {
        // One send in three has a single order, the others have between 1 and 40. The last batch
        // may go beyond 2000, so the number told is compared with "at least".
        std::vector<COrder> orders(random() % 3 ? 1 + random() % 40 : 1);
        for (auto& order : orders) {
            order = random() % 9 ? Resting("2888.TW", 1 + random() % 3, GX_TT_INTRADAYODD) : Resting("AAPL.US", 0.01);
            // A running number identifies the order through all its notices, whatever becomes of
            // its ids.
            order.tag = std::to_string(count++);
        }
        window.Send(orders);
        if (random() % 20 == 0) {
            trading.SignOut();
            trading.SignIn(TestTrading::User);
        }
    }
    auto isSettled = [&] {
        // Takes the notices out of the window on each call and lets later ones replace earlier
        // ones, so what remains is the last word on each order. It can therefore be asked again
        // and again while time passes.
        for (auto& notice : std::exchange(window.notices, {}))
            told[notice.tag] = notice;
        return std::ranges::none_of(told, [](auto& one) { return one.second.GetOutcome() == OrderOutcome::Unclear; });
    };
    trading.broker.ClearFaults();
    TestClock clock(CTime::GetCurrentTime().GetTime());
    WaitOutTravel(clock, { "2317.TW", "AAPL.US" });
    ASSERT_TRUE(PassUntil(clock, isSettled));
    ASSERT_GE(told.size(), 2000u);
    EXPECT_GT(trading.broker.FaultHits(), 10);

    std::set<std::string> ids;
    std::map<CString, broker::Decimal> taken;
    for (auto& order : trading.broker.Orders()) {
        // An id that turns up twice would mean that an order was sent again although it had
        // arrived.
        EXPECT_TRUE(order.clientId.empty() || ids.insert(order.clientId).second) << "twice: " << order.clientId;
        if (!order.IsRefused())
            taken[CString(order.clientId).SpanExcluding("_")] += order.original;
    }
    for (auto& [tag, order] : told) {
        // Holds in both directions: what is told as accepted stands at the broker, and what is
        // told as refused does not. Where no error text mentions a missing piece, the full
        // quantity must be there.
        EXPECT_EQ(order.GetOutcome() == OrderOutcome::Accepted, taken.contains(order.CID)) << order.result.GetText();
        if (order.result.GetErrorText().IsEmpty())
            EXPECT_EQ(taken[order.CID], broker::Decimal(order.GetQty()));
    }
    // Each order with an id has to be listed once, neither missing nor doubled after all the
    // corrections.
    auto listed = List();
    EXPECT_EQ(
        std::ranges::count_if(listed, [&](auto& order) { return ids.contains(order.CID.Std()); }), std::ssize(ids));
}

TEST(ListedOrders, ANamelessPairMayBeListedTheOtherWayRound)
{
    GXP_ORDER sent;
    sent.deal = GX_DEAL_OPTION2;
    sent.symbol = "TXO23000A7";
    sent.side = GXP_SIDE_BUY;
    sent.symbol2 = "TXO23200A7";
    sent.side2 = GXP_SIDE_SELL;
    GXP_ORDER_RECORD record;
    // Copies only the part that a record has in common with a sent order. The legs are then
    // exchanged together with their sides, so it remains the same position.
    static_cast<GXP_DEAL_RECORD&>(record) = sent;
    std::swap(record.symbol, record.symbol2);
    std::swap(record.side, record.side2);
    std::vector records { record };
    EXPECT_TRUE(ListedOrders(records, {}).MayHoldNameless(sent));
    sent.deal = GX_DEAL_OPTION;
    // The same record must not match a single option, whose kind differs, though one of its
    // symbols is the same.
    EXPECT_FALSE(ListedOrders(records, {}).MayHoldNameless(sent));
}

// A broker may number the accounts of each market by themselves.
TEST_F(Gate, OneNumberOfTwoAccountsHasTheOrdersOfBoth)
{
    auto order = TestDealing::MakeResting("2888.TW");
    ASSERT_TRUE(window.Send(order));
    auto accounts = trading.service->GetAccounts();
    auto twin = *std::ranges::find(accounts, GX_ACCOUNT_STOCK, &AccInfo::kind);
    twin.kind = GX_ACCOUNT_FUTOPT;
    // The twin has the same number and another kind and is put in front, so a search by number
    // alone would find it first and miss the stock orders. The list has to cover both accounts.
    accounts.insert(accounts.begin(), twin);
    trading.service->SetAccounts(accounts);
    DealMgr()->UpdateAccount(trading.service->GetTSID());
    EXPECT_EQ(Listed(order).OID, order.OID);
}
