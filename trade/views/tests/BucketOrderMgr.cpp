/*
 * Checks a persistent store of prepared orders, grouped in tabs, against a test broker and a real
 * file in a temporary folder. The Buckets fixture opens a store on that folder, gives it one tab,
 * and registers a window that records change messages. Tests add orders and push them through
 * SendOrders, with the answer to an expected dialog queued beforehand. They then compare what the
 * tab holds with what the broker got. A second store loaded from the same folder stands for the
 * program after a restart, so it shows what had reached OrderBucket.xml at that moment.
 */
#include "trade/views/BucketOrderMgr.h"

#include "libs/orders/OrderGate.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/tests/Desk.h"
#include "platform/file/file.h"
#include "platform/testing/fulldisk.h"
#include "platform/xml/dom.h"

#include <filesystem>

namespace {

// A real window is needed because the store reports changes as WM_BUCKET_CHANGED messages to a
// handle. It keeps the kinds in order of arrival, so tests can compare whole sequences.
class CListenerWnd : public CWnd {
public:
    CListenerWnd() { CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0); }
    ~CListenerWnd() override { DestroyWindow(); }
    // Hands over the recorded kinds and leaves the list empty, so a second call returns just what
    // came in since the first.
    std::vector<BucketChange> TakeChanges() { return std::exchange(m_changes, {}); }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // wParam carries a pointer to the notice. The kind is copied out at once, so nothing here
        // refers to the notice after the message has been handled.
        if (message == WM_BUCKET_CHANGED)
            m_changes.push_back(reinterpret_cast<BucketChangeNotice*>(wParam)->kind);
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::vector<BucketChange> m_changes;
};

// Members are destroyed in reverse order of declaration, so the store goes before the listener
// window whose handle it was given.
struct Buckets : Desk {
    Buckets()
    {
        // mkdtemp writes the final name over the X characters, so this has to be a writable array
        // and not a pointer to a literal.
        char name[] = "/tmp/bucketsXXXXXX";
        folder = mkdtemp(name);
        store.Load(folder);
        // The listener is registered before the first tab is added, so a test that compares
        // changes first calls TakeChanges to discard what the setup may have caused.
        store.AddListener(listener.m_hWnd);
        tab = store.AddTab(window.m_hWnd, "X", BucketStock, 0, "one")->Key;
    }
    ~Buckets() override { std::filesystem::remove_all(folder.Std()); }

    // A buy order priced eight steps below the price that Make gives, so that it can wait at the
    // broker. Units are not shares: 3 units of 2330.TW give a GetQty of 3000.
    COrder Resting(const CString& symbol, double units = 1)
    {
        auto order = Make(symbol, GX_BS_BUY, units);
        order.price = PriceSteps(order, nullptr).Step(order.price, -8);
        return order;
    }
    // Works on its own copy, into which the store writes the new bucketKey. Use the returned order
    // for later calls about the row, since the one passed in has no key from this.
    COrder Add(COrder order)
    {
        EXPECT_TRUE(store.AddOrder(window.m_hWnd, tab, order, &order.bucketKey));
        return order;
    }
    // With isAsked the stock option is 0 and the user is asked to confirm; otherwise that question
    // is off, though other dialogs can still come up. The list points into the caller's vector, so
    // results land in those orders and the vector must not be resized during the call.
    int Send(std::vector<COrder>& orders, bool isAsked = false)
    {
        setting.OrderOptions[WordStock] = isAsked ? 0 : OptionNoConfirm;
        COrderArray list;
        for (auto& order : orders)
            list.Add(&order);
        return store.SendOrders(tab, list, nullptr, &window, &window);
    }
    // The broker has it after all.
    void TellTaken(COrder refused)
    {
        // The order is a copy, so the caller's own keeps its refusal. It is turned into an
        // accepted one for the full original quantity, which leaves no rest to stay in the tab.
        refused.result.Accept();
        refused.orderQty = refused.origQty;
        COrderArray list;
        list.Add(&refused);
        store.OnOrdersAnswered(list);
    }
    // Returns copies, so the result can still be read after the store changes or loads again. The
    // store is a parameter so that a reloaded one can be read the same way. The tab has to exist,
    // as FindTab's result is used unchecked.
    static std::vector<COrder> OrdersOf(const CBucketOrderMgr& store, const CString& tabKey)
    {
        COrderArray list;
        store.FindTab(tabKey)->GetOrders(&list);
        std::vector<COrder> orders;
        for (auto* order : list)
            orders.push_back(*order);
        return orders;
    }
    bool IsTicked(const COrder& order) const { return store.FindTab(tab)->IsTicked(order); }
    // Keeps the sequence of the rows and any duplicates, so comparing with a list also checks
    // their order.
    static std::vector<CString> SymbolsOf(const CBucketOrderMgr& store, const CString& tabKey)
    {
        std::vector<CString> symbols;
        for (auto& order : OrdersOf(store, tabKey))
            symbols.push_back(order.symbol);
        return symbols;
    }

    CString folder, tab;
    CListenerWnd listener;
    CBucketOrderMgr store;
};

using Symbols = std::vector<CString>;

}

TEST_F(Buckets, OrdersComeAndGoWithTheirClientAndTheOthersStay)
{
    constexpr auto Guest = "K200000002", GuestAccount = "9800-0000058";
    trading.SignIn(Guest);
    DealMgr()->UpdateAccount();
    auto own = Add(Make("2330.TW")), guests = Make("2317.TW");
    guests.SetAccount(*DealMgr()->GetTradeService()->FindAccount(GuestAccount));
    Add(guests);
    listener.TakeChanges();

    // The account list has to be brought up to date first, because FollowAccounts is expected to
    // act on who is signed in by then.
    auto follow = [&] {
        DealMgr()->UpdateAccount();
        store.FollowAccounts();
        return listener.TakeChanges();
    };
    EXPECT_TRUE(follow().empty());
    GxPLogout(trading.service, Guest);
    EXPECT_EQ(follow(), (std::vector { BucketChange::OrderRemoved }));
    EXPECT_EQ(SymbolsOf(store, tab), (std::vector<CString> { "2330.TW" }));
    EXPECT_EQ(OrdersOf(store, tab)[0].bucketKey, own.bucketKey) << "a question may be open about it";
    // Saved while the guest's order is out of sight. The reload below finds it again, so saving
    // must also write orders whose client is away.
    ASSERT_TRUE(store.Save());
    trading.SignIn(Guest);
    EXPECT_EQ(follow(), (std::vector { BucketChange::OrderAdded }));
    // The first pass looks at the running store, the second at the same store loaded from the file
    // saved before the guest came back.
    for (bool isReloaded : { false, true }) {
        if (isReloaded)
            store.Load(folder);
        EXPECT_EQ(SymbolsOf(store, tab), (std::vector<CString> { "2330.TW", "2317.TW" }));
        EXPECT_EQ(OrdersOf(store, tab)[1].account, GuestAccount);
        EXPECT_FALSE(IsTicked(OrdersOf(store, tab)[1])) << "only the user sends it along";
    }
}

TEST_F(Buckets, AnOrderWhoseClientLeavesUnderAQuestionComesBackAsItWas)
{
    constexpr auto Guest = "K200000002", GuestAccount = "9800-0000058";
    trading.SignIn(Guest);
    DealMgr()->UpdateAccount();
    auto guests = Resting("2317.TW");
    guests.SetAccount(*DealMgr()->GetTradeService()->FindAccount(GuestAccount));
    std::vector orders { Add(guests) };
    auto follow = [&] {
        DealMgr()->UpdateAccount();
        store.FollowAccounts();
    };
    // The client logs out while the confirmation is open, so the store has to follow the accounts
    // in the middle of a send.
    modal.OnNext([&](CWnd& question) {
        GxPLogout(trading.service, Guest);
        follow();
        question.SendMessage(WM_COMMAND, IDCANCEL);
    });
    // Fails just when Send reports success and the broker also has an order, so the value returned
    // for a cancelled send is not pinned down.
    EXPECT_FALSE(Send(orders, true) && CountOrders());
    // Followed once more now that no question is open, after which the order must be gone from the
    // tab until its client returns.
    follow();
    EXPECT_TRUE(OrdersOf(store, tab).empty());
    trading.SignIn(Guest);
    follow();
    ASSERT_EQ(OrdersOf(store, tab).size(), 1u);
    EXPECT_EQ(OrdersOf(store, tab)[0].GetOutcome(), OrderOutcome::Unsent);
}

TEST_F(Buckets, ComeBackAsTheyWereLeft)
{
    // The name mixes non-ASCII text with the characters XML has to escape, so both the encoding
    // and the escaping must survive the file.
    auto* other = store.AddTab(window.m_hWnd, "1", BucketFutOpt, 0, "期權 <&'\">");
    store.SetKeepOrder(other->Key, 1);
    store.SetActiveTab("1", BucketFutOpt, 0);
    auto otherKey = other->Key;
    auto stranger = Resting("2888.TW");
    stranger.account = "9999-0000000"; // of a user who isn't signed in
    Add(stranger);
    auto nobody = Resting("2317.TW");
    // An order with no account is a different case from one with an unknown account: this one is
    // shown after loading, the stranger's is not.
    nobody.account.Empty();
    Add(nobody);
    auto removed = Add(Resting("1101.TW"));
    Add(Resting("2330.TW", 3));
    Add(Resting("0700.HK", 100));
    store.RemoveOrder(window.m_hWnd, tab, removed);
    EXPECT_TRUE(store.Save());

    // The first start saves what it has loaded and the second reads that, so anything lost in a
    // round of loading and saving shows up in the second pass.
    for (int start = 1; start <= 2; ++start) {
        CBucketOrderMgr next;
        ASSERT_TRUE(next.Load(folder));
        EXPECT_EQ(SymbolsOf(next, tab), (Symbols { "2317.TW", "2330.TW", "0700.HK" }));
        EXPECT_EQ(OrdersOf(next, tab)[1].GetQty(), 3000);
        EXPECT_EQ(OrdersOf(next, tab)[2].currencyCode, "HKD");
        EXPECT_EQ(OrdersOf(next, tab)[0].account, "") << "nobody's";
        EXPECT_EQ(OrdersOf(next, tab)[1].account2, nobody.account2);
        EXPECT_EQ(next.FindTab(otherKey)->Name, "期權 <&'\">");
        // The keep setting and the active mark are each expected to be 1, which makes 2.
        EXPECT_EQ(next.FindTab(otherKey)->KeepOrder + next.FindTab(otherKey)->ActiveTab, 2);
        EXPECT_TRUE(next.Save());
    }
    // Neither start showed this order, yet after two rounds of loading and saving it must still be
    // in the file for when its user signs in.
    EXPECT_NE(ReadWholeFile(folder + "/OrderBucket.xml")->find(stranger.account.Std()), std::string::npos);
}

TEST_F(Buckets, GoToAnotherUserWithoutAnAccount)
{
    auto order = Add(Resting("2330.TW", 3)), stranger = Resting("2888.TW"), unclear = Resting("2317.TW");
    stranger.account = "9999-0000000";
    Add(stranger);
    // An unclear order may already be at the broker. It must not travel to another user, so of the
    // three orders here two are counted below.
    unclear.result.SetUnclear();
    unclear.CID = "sent";
    Add(unclear);
    ASSERT_TRUE(store.Save());
    auto file = CBucketOrderMgr::RemoveAccounts(*ReadWholeFile(folder + "/OrderBucket.xml")).value();
    for (auto& text : { order.account, order.accountText, order.TSID, stranger.account, unclear.CID })
        EXPECT_TRUE(text.IsEmpty() || file.find(text.Std()) == file.npos) << text;
    // Text that doesn't parse gives no result rather than a partly cleaned file.
    EXPECT_FALSE(CBucketOrderMgr::RemoveAccounts("<BucketTabs><Tab"));
    EXPECT_EQ(CBucketOrderMgr::CountOrders(file), 2);
    EXPECT_EQ(CBucketOrderMgr::CountOrders(""), 0);

    WriteWholeFile(folder + "/OrderBucket.xml", file);
    CBucketOrderMgr next;
    ASSERT_TRUE(next.Load(folder));
    EXPECT_EQ(SymbolsOf(next, tab), (Symbols { "2330.TW", "2888.TW" }));
    // With its account removed, the stranger's order counts as nobody's and is shown, whereas the
    // file that still named the account kept it hidden.
    EXPECT_EQ(OrdersOf(next, tab)[1].account, "");
    EXPECT_EQ(OrdersOf(next, tab)[0].GetQty(), 3000);
}

// Options are shown by their names alone, also where the user confirms what leaves.
TEST_F(Buckets, ShowWhatTheyWouldSendWhateverTheirFileCallsIt)
{
    auto name = CString(FindSymbol("2330.TW")->name);
    Add(Resting("2330.TW"));
    ASSERT_TRUE(store.Save());
    XmlDocument file;
    ASSERT_TRUE(file.LoadFile(folder + "/OrderBucket.xml"));
    // The name in the file is replaced by a wrong one. Loading has to take the name from the
    // symbol itself, or the user would confirm one product and send another.
    file.SelectNode("//Order").SetAttribute("Name", "Another");
    ASSERT_TRUE(file.SaveFile(folder + "/OrderBucket.xml", "utf-8"));
    CBucketOrderMgr next;
    ASSERT_TRUE(next.Load(folder));
    EXPECT_EQ(OrdersOf(next, tab).at(0).symbolName, name);
}

TEST_F(Buckets, AnOrderForAContractThatHasEndedNeverComesBackForTheNextOneOfItsName)
{
    // LastDay is a number whose year counts in ten thousands and whose month counts in hundreds.
    // Taking off 10000 goes back a year; taking off 10000 - 300 = 9700 goes back a year and
    // forward three months, which is nine months.
    constexpr int Year = 10000, NineMonths = Year - 300;
    Add(Resting(CDealMgr::GetTfxNID("FITX*1.TF")));
    Add(Resting("030000.TW")); // a warrant
    ASSERT_TRUE(store.Save());
    // Loads a new store on each call, so it counts what the file yields at that moment and not
    // what an earlier load left in memory.
    auto count = [&] {
        CBucketOrderMgr next;
        EXPECT_TRUE(next.Load(folder));
        return next.FindTab(tab)->CountOrders();
    };
    EXPECT_EQ(count(), 2);
    XmlDocument file;
    ASSERT_TRUE(file.LoadFile(folder + "/OrderBucket.xml"));
    // The shifts add up, because the same document is edited and saved in both rounds: 9700 after
    // the first, when one of the two orders still loads, and 19700 after the second, when none
    // does.
    for (auto [earlier, left] : { std::pair(NineMonths, 1), { Year, 0 } }) {
        for (auto& order : file.SelectNodes("//Order"))
            order.SetAttribute("LastDay", order.GetAttributeInt("LastDay") - earlier);
        ASSERT_TRUE(file.SaveFile(folder + "/OrderBucket.xml", "utf-8"));
        EXPECT_EQ(count(), left) << earlier;
    }
}

TEST_F(Buckets, AnOrderWhoseStockHasGoneToAnotherBoardIsShownAndNotSent)
{
    Add(Resting("2330.TW"));
    ASSERT_TRUE(store.Save());
    XmlDocument file;
    ASSERT_TRUE(file.LoadFile(folder + "/OrderBucket.xml"));
    // Makes the saved order one for the emerging board, while the symbol is now listed as 2330.TW.
    // Loading shows the present symbol, but sending must be turned down, since the user prepared
    // it for another market.
    file.SelectNode("//Order").SetAttribute("ID", "2330.TE");
    file.SelectNode("//Order").SetAttribute("DealType", GX_DEAL_EMERGING);
    ASSERT_TRUE(file.SaveFile(folder + "/OrderBucket.xml", "utf-8"));
    ASSERT_TRUE(store.Load(folder));
    EXPECT_EQ(SymbolsOf(store, tab), (Symbols { "2330.TW" }));
    auto orders = OrdersOf(store, tab);
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(Send(orders));
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(Buckets, AFileThatCantBeReadIsPutAsideAndNotOverwritten)
{
    auto path = folder + "/OrderBucket.xml";
    const std::string unopened = "<BucketTabs/>";
    // Three ways to fail: XML that breaks off, a sound document with the wrong root, and a good
    // file that can't be opened. The third matters because an unopened file must not be taken for
    // an absent one and written over.
    for (auto& damaged : { std::string("<BucketTabs><Tab Name='mine'"), std::string("<Other/>"), unopened }) {
        WriteWholeFile(path, damaged);
        CBucketOrderMgr next;
        // The comma runs NoHandles() just before Load within one full expression, so a temporary
        // it creates lives until Load has returned.
        EXPECT_FALSE(damaged == unopened ? (NoHandles(), next.Load(folder)) : next.Load(folder));
        next.AddTab(window.m_hWnd, "X", BucketStock, 0, "new");
        EXPECT_TRUE(next.Save());
        // Looks for the old content under whatever name it was given. The three texts differ, so a
        // file kept in an earlier round can't satisfy a later one.
        auto isKept = [&](auto& entry) { return ReadWholeFile(entry.path().string()) == damaged; };
        EXPECT_TRUE(std::ranges::any_of(std::filesystem::directory_iterator(folder.Std()), isKept)) << damaged;
    }
}

TEST_F(Buckets, ChangesThatCantBeSavedAreNotDroppedWithoutAWord)
{
    Add(Resting("2330.TW"));
    auto path = folder + "/OrderBucket.xml";
    // A directory with something in it stands where the file belongs, so the file can't be written
    // or moved into place.
    std::filesystem::create_directories((path + "/full").Std());
    // Clears the obstacle and then chooses Retry, so the second attempt to save can succeed.
    modal.OnNext([&](CWnd& dialog) {
        std::filesystem::remove_all(path.Std());
        dialog.SendMessage(WM_COMMAND, IDRETRY);
    });
    // The added order was not saved explicitly. It is there after loading, so Load must first
    // write pending changes, and must ask the user when that fails.
    EXPECT_TRUE(store.Load(folder));
    EXPECT_EQ(SymbolsOf(store, tab), (Symbols { "2330.TW" }));
}

TEST_F(Buckets, AQuestionIsNeverAboutAnotherOrderAfterAnotherLogin)
{
    std::vector asked { Add(Resting("1101.TW")), Add(Resting("2330.TW")) };
    Add(Resting("2317.TW"));
    // Removing the first row shifts the others. If loading numbered rows afresh from 1, the old
    // key 2 of 2330.TW would now mean 2317.TW, and the stale order below would hit the wrong row.
    store.RemoveOrder(window.m_hWnd, tab, asked[0]);
    asked.erase(asked.begin());
    ASSERT_TRUE(store.Load(folder)); // while the question stands
    // The key dates from before the load, so this must remove nothing; both rows are still
    // expected at the end.
    store.RemoveOrder(window.m_hWnd, tab, asked[0]);
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(Send(asked));
    EXPECT_EQ(CountOrders(), 0);
    EXPECT_EQ(SymbolsOf(store, tab), (Symbols { "2330.TW", "2317.TW" }));
}

TEST_F(Buckets, OnlyARefusedOrderRemainsAfterASend)
{
    // The sale of 400 is the one the broker refuses, so the batch has one order of each outcome.
    std::vector orders { Add(Resting("2330.TW")), Add(Make("2888.TW", GX_BS_SELL, 400)) };
    Add(Resting("2317.TW"));
    listener.TakeChanges();
    modal.AnswerNext(IDOK);
    EXPECT_TRUE(Send(orders));
    EXPECT_EQ(CountOrders(), 2); // the broker lists the refused one too
    using enum BucketChange;
    // Both orders are updated when they are marked ahead of sending; then the accepted one is
    // removed and the refused one is updated with its answer.
    EXPECT_EQ(listener.TakeChanges(), (std::vector { OrderUpdated, OrderUpdated, OrderRemoved, OrderUpdated }));
    EXPECT_EQ(SymbolsOf(store, tab), (Symbols { "2888.TW", "2317.TW" }));
    EXPECT_EQ(OrdersOf(store, tab)[0].GetOutcome(), OrderOutcome::Refused);

    modal.AnswerNext(IDOK); // the first one has left the bucket: nothing of the batch is sent
    EXPECT_FALSE(Send(orders));
    EXPECT_EQ(CountOrders(), 2);

    CBucketOrderMgr next;
    next.Load(folder);
    EXPECT_EQ(SymbolsOf(next, tab), (Symbols { "2888.TW", "2317.TW" }));
    // The refusal lives in memory only: after a reload the same order counts as unsent.
    EXPECT_EQ(OrdersOf(next, tab)[0].GetOutcome(), OrderOutcome::Unsent);
}

TEST_F(Buckets, OfAnOrderThatIsTakenInPartTheRestRemains)
{
    setting.SetSplit(TRUE);
    setting.SetSplitVol(2);
    // With a split size of 2, 5 units leave as 2, 2 and 1. The error hits the second row, so 3
    // units are taken and 2 remain, which is the quantity of 2000 expected below.
    trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "2", .page = "eMultiOrder" });
    std::vector orders { Add(Resting("2888.TW", 5)) };
    for (int box = 0; box < 2; ++box) // what leaves in pieces is asked about, then its refusal is told
        modal.AnswerNext(IDOK);
    EXPECT_TRUE(Send(orders));
    auto rest = OrdersOf(store, tab);
    ASSERT_EQ(rest.size(), 1u);
    EXPECT_EQ(std::tuple(rest[0].GetQty(), rest[0].GetOutcome(), IsTicked(rest[0])),
        std::tuple(2000., OrderOutcome::Refused, true));

    // The rest of 2 units doesn't exceed the split size, so it goes in one piece and no dialog
    // answer is queued.
    EXPECT_TRUE(Send(rest));
    EXPECT_TRUE(OrdersOf(store, tab).empty());
    broker::Decimal taken;
    // Refused entries count as zero, so the sum is 3 from the first send plus 2 from the second. A
    // total other than 5 would mean that some units were lost or sent twice.
    for (auto& sent : trading.broker.Orders())
        taken += sent.IsRefused() ? broker::Decimal() : sent.original;
    EXPECT_EQ(taken, broker::Decimal(5));
    setting.Init();
}

TEST_F(Buckets, ADeclinedOrderStaysAndAKeptOneCanBeSentAgain)
{
    store.SetKeepOrder(tab, 1);
    std::vector orders { Add(Resting("2330.TW")) };
    // While the question is open, the order and its tab can't be removed. The attempt to untick
    // the order has no lasting effect either, as it is still ticked after the cancel.
    modal.OnNext([&](CWnd& question) {
        EXPECT_FALSE(store.RemoveOrder(window.m_hWnd, tab, orders[0])) << "in another frame: it would be sent";
        EXPECT_FALSE(store.RemoveTab(window.m_hWnd, tab));
        store.TickOrder(tab, orders[0].bucketKey, false);
        question.SendMessage(WM_COMMAND, IDCANCEL);
    });
    EXPECT_FALSE(Send(orders, true) && CountOrders());
    EXPECT_EQ(OrdersOf(store, tab)[0].GetOutcome(), OrderOutcome::Unsent);
    EXPECT_TRUE(IsTicked(orders[0]));
    // In a tab that keeps its orders, a sent order stays but loses its tick, so it isn't sent
    // along again unnoticed. Sending it again is still possible: two orders at the broker, one row
    // here.
    EXPECT_TRUE(Send(orders));
    EXPECT_FALSE(IsTicked(orders[0]));
    EXPECT_TRUE(Send(orders));
    EXPECT_EQ(CountOrders(), 2);
    EXPECT_EQ(OrdersOf(store, tab).size(), 1u);
}

TEST_F(Buckets, AKillLeavesAnOrderFreeUntilJustBeforeItIsSent)
{
    std::vector orders { Add(Resting("2330.TW")), Add(Resting("2317.TW")) };
    // Reads the file with a separate store, as a restarted program would, and expects both orders
    // there with the same outcome.
    auto expectAfterAKill = [&](OrderOutcome outcome) {
        CBucketOrderMgr next;
        next.Load(folder);
        EXPECT_EQ(next.FindTab(tab)->CountOrders(), 2);
        for (auto& order : OrdersOf(next, tab))
            EXPECT_EQ(order.GetOutcome(), outcome);
    };
    int leaving = 0;
    // Runs at the last step before an order leaves. The file must say Unclear by then, because a
    // kill right afterwards couldn't tell whether the broker got the order.
    OrderWatcher form([&](NextStep&) {
        ++leaving;
        expectAfterAKill(OrderOutcome::Unclear);
    });
    for (auto answer : { IDCANCEL, IDOK }) {
        modal.OnNext([&](CWnd& question) {
            // Saving during the question must still write the orders as unsent: nothing has left
            // yet, and a kill now should leave them free to send.
            store.SaveChanges();
            expectAfterAKill(OrderOutcome::Unsent);
            // Loading under an open question must not release the orders: the update is still
            // turned down, and with IDOK both are still sent and leave the tab.
            store.Load(folder);
            EXPECT_FALSE(store.UpdateOrder(listener, tab, OrdersOf(store, tab)[0])) << "in another frame";
            question.SendMessage(WM_COMMAND, static_cast<WPARAM>(answer));
        });
        Send(orders, true);
        // After the cancel both counts are 0; after IDOK both are 2.
        EXPECT_EQ(CountOrders(), leaving);
        // The load replaced the rows, so the next round starts from fresh copies with the current
        // keys.
        orders = OrdersOf(store, tab);
    }
    EXPECT_EQ(leaving, 2);
    EXPECT_TRUE(orders.empty());
}

TEST_F(Buckets, AnOrderCaughtInASendComesBackAsUnclearAndIsNeverSentTwice)
{
    std::vector orders { Add(Resting("2330.TW")) };
    CBucketOrderMgr next;
    window.onNotice = [&] { // the program ends here: the broker has the order, its answer isn't stored
        window.onNotice = {};
        ASSERT_TRUE(next.Load(folder));
    };
    EXPECT_TRUE(Send(orders));
    // Emptied so that the wait further down ends on a notice that arrives after this point.
    window.notices.clear();
    auto caught = OrdersOf(next, tab);
    ASSERT_EQ(caught.size(), 1u);
    EXPECT_EQ(caught[0].GetOutcome(), OrderOutcome::Unclear);

    // A copy with its result cleared looks like a new order. The store has to go by its own row,
    // which is unclear, and turn down both the update and the send.
    auto fresh = caught[0];
    fresh.ResetNewOrderResData();
    EXPECT_FALSE(next.UpdateOrder(window.m_hWnd, tab, fresh));
    COrderArray list;
    list.Add(&fresh);
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(next.SendOrders(tab, list, nullptr, &window, &window));

    ASSERT_TRUE(app.PumpUntil([&] { return !window.notices.empty(); }, 30'000));
    // The later notice gives the final answer. It goes to the restarted store, which drops the row
    // without a second order having reached the broker.
    list.SetAt(0, &window.notices[0]);
    next.OnOrdersAnswered(list);
    EXPECT_TRUE(OrdersOf(next, tab).empty());
    EXPECT_EQ(CountOrders(), 1);
}

TEST_F(Buckets, OnlyWhatWasRefusedAtOnceStaysTicked)
{
    window.onNotice = [&] { // as the program's store hears of them
        COrderArray answered;
        answered.Add(&window.notices.back());
        store.OnOrdersAnswered(answered);
    };
    std::vector orders { Add(Make("2888.TW", GX_BS_SELL, 400)), Add(Resting("2330.TW")) };
    for (auto& order : orders) {
        // skip is 1 for 2888.TW and 0 for 2330.TW, so the fault strikes just the second order's
        // request. The first gets a plain refusal from the broker, the second ends up unclear.
        trading.broker.SetFault(
            { .kind = broker::FaultKind::Refuse, .page = "eOrder", .skip = order.symbol == "2888.TW" });
        modal.AnswerNext(IDOK);
        std::vector sent { order };
        Send(sent);
        // Takes over the result of the send, since the copy of the second order is used below to
        // report its final answer.
        order = sent[0];
    }
    EXPECT_EQ(OrdersOf(store, tab)[1].GetOutcome(), OrderOutcome::Unclear);
    auto refused = orders[1]; // as the lists tell it in the end
    // The refusal arrives later than the send. It changes the outcome to Refused but must not tick
    // the order again, so of the two just 2888.TW is ticked.
    refused.result.Refuse("");
    COrderArray list;
    list.Add(&refused);
    store.OnOrdersAnswered(list);
    for (auto& order : OrdersOf(store, tab)) {
        EXPECT_EQ(order.GetOutcome(), OrderOutcome::Refused);
        EXPECT_EQ(IsTicked(order), order.symbol == "2888.TW");
    }
}

TEST_F(Buckets, ARowThatIsAboutAnotherProductNowHearsNothingOfTheLast)
{
    std::vector orders { Add(Make("2888.TW", GX_BS_SELL, 400)) };
    modal.AnswerNext(IDOK);
    Send(orders);
    auto changed = OrdersOf(store, tab)[0];
    // The row keeps its key but now stands for another product, so the update clears the old
    // refusal.
    COrderUtil::SetSymbol(changed, "2317.TW");
    EXPECT_TRUE(store.UpdateOrder(window.m_hWnd, tab, changed));
    EXPECT_EQ(OrdersOf(store, tab)[0].GetOutcome(), OrderOutcome::Unsent);
    // A late acceptance of the old order would normally remove its row. Here the row must stay, so
    // the key alone can't decide which order an answer belongs to.
    TellTaken(orders[0]);
    EXPECT_EQ(SymbolsOf(store, tab), (Symbols { "2317.TW" }));
}

TEST_F(Buckets, ARefusedOrderThatTurnsUpAfterAnotherLoginCanNotBeSentAgain)
{
    std::vector orders { Add(Make("2888.TW", GX_BS_SELL, 400)) };
    modal.AnswerNext(IDOK);
    Send(orders);
    ASSERT_TRUE(store.Load(folder));
    ASSERT_EQ(OrdersOf(store, tab).size(), 1u);
    // The tab was loaded again after the refusal, and the answer comes with the order as it was
    // before. It must still remove the row, or the user could send an order the broker already
    // has.
    TellTaken(orders[0]);
    EXPECT_TRUE(OrdersOf(store, tab).empty());
}

TEST_F(Buckets, WithoutAFileNothingIsSent)
{
    // Load is not called, so this store has no folder. The mark that an order may have left could
    // not be written, so sending must be refused before anything reaches the broker.
    CBucketOrderMgr unsaved;
    auto key = unsaved.AddTab(window.m_hWnd, "X", BucketStock, 0, "one")->Key;
    auto order = Resting("2330.TW");
    unsaved.AddOrder(window.m_hWnd, key, order, &order.bucketKey);
    COrderArray list;
    list.Add(&order);
    setting.OrderOptions[WordStock] = OptionNoConfirm;
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(unsaved.SendOrders(key, list, nullptr, &window, &window));
    EXPECT_EQ(CountOrders(), 0);
    EXPECT_EQ(OrdersOf(unsaved, key)[0].GetOutcome(), OrderOutcome::Refused);
}

TEST_F(Buckets, AGroupKeepsItsOrderAmongTheOthers)
{
    store.AddTab(window.m_hWnd, "1", BucketStock, 0, "other");
    // The number is the position within the group, so last goes in at 1, after the existing tab,
    // and first then goes in at 0 ahead of both. The tab of group 1 doesn't count.
    auto* last = store.AddTab(window.m_hWnd, "X", BucketStock, 1, "last");
    auto* first = store.AddTab(window.m_hWnd, "X", BucketStock, 0, "first");
    auto* one = store.FindTab(tab);
    // The pointers were taken before later tabs were added, so adding a tab must not move the
    // existing ones in memory.
    EXPECT_EQ(store.GetGroupTabs("X", BucketStock), (std::vector { first, one, last }));
    // The new sequence has to name each tab of the group once. Here one is listed twice and
    // another is absent, so it is turned down.
    EXPECT_FALSE(store.ReorderTabs(window.m_hWnd, "X", BucketStock, { last, last, one }));
    EXPECT_TRUE(store.ReorderTabs(window.m_hWnd, "X", BucketStock, { last, first, one }));
    EXPECT_EQ(store.GetGroupTabs("X", BucketStock), (std::vector { last, first, one }));
    // Seven more tabs, at positions 3 to 9, bring the group to ten, which is as many as it takes.
    for (int i = 3; i < 10; ++i)
        EXPECT_TRUE(store.AddTab(window.m_hWnd, "X", BucketStock, i, "more"));
    EXPECT_FALSE(store.AddTab(window.m_hWnd, "X", BucketStock, 0, "eleventh"));
    // The limit applies to a group and type together, so the same group still has room under
    // another type.
    EXPECT_TRUE(store.AddTab(window.m_hWnd, "X", BucketOddLot, 0, "of another type"));
}
