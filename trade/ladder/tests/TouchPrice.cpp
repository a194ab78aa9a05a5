#include "libs/orders/HeldContract.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/PriceAge.h"
#include "platform/testing/clock.h"
#include "platform/testing/modal.h"
#include "trade/ladder/tests/QuickTradeDesk.h"

#include <gtest/gtest.h>

namespace {

class TouchPrice : public testing::Test {
protected:
    std::unique_ptr<ITradeTask> Make(
        const CString& id, double touchPrice, CMITTask::Direction direction, int better = 0)
    {
        auto order = TestDealing::MakeOrder(desk.symbol);
        return CMITTask::Create(id, order, touchPrice, direction, better);
    }
    // Returns what AddTasks reports, which the tests read as the number of tasks taken: 1 for a
    // new id, 0 for one that is already waiting.
    int Add(std::unique_ptr<ITradeTask> task)
    {
        std::vector<std::unique_ptr<ITradeTask>> tasks;
        tasks.push_back(std::move(task));
        return desk.tasks.AddTasks(std::move(tasks));
    }
    // Lets at least the given number of new trades happen and then shows them to the tasks at
    // once, not one by one.
    void Trade(int trades = 1)
    {
        // The tick count of the trade set serves as the measure of progress. It starts again with
        // a new trading date, so the wait is meant for use within one day.
        int before = desk.Key().UpdateTick(market::SetTrades);
        while (desk.Key().UpdateTick(market::SetTrades) < before + trades)
            desk.Advance(1000);
        // Moving the market does not by itself check the tasks here. PostQuote checks them, and
        // the pump lets a triggered order go out.
        desk.tasks.PostQuote(desk.symbol);
        desk.app.Pump();
    }

    QuickTradeDesk desk;
};

// Its quotes come by another way than its trades, and later.
class LateQuotes : public market::DemoMarket {
public:
    LateQuotes()
        : DemoMarket({ .time = 100000 })
    {
    }
    using DemoMarket::Read;
    // Trades are read through other overloads and stay on time. A quote asked for at 08:45:05 is
    // the one of 08:44:55, so a task that went by quotes would miss the first ten seconds of an
    // opening.
    bool Read(market::SymbolNo symbol, market::Moment moment, market::Quote& quote) const override
    {
        return DemoMarket::Read(symbol, moment - 10 * market::Second, quote);
    }
    // The notice carries the market's new time and must follow the step, since it announces what
    // can be read from then on.
    void GoOn(const CString& symbol)
    {
        Advance(1000);
        stock_source::Apply({ .kind = market::NoticeTick, .symbol = stock_source::Find(symbol), .moment = Now() });
    }
};

class GivenTrades : public market::DemoMarket {
public:
    struct Trade {
        int time, price;
    };
    using DemoMarket::Read;
    // Replaces the trade set alone; other sets come from the demo market. The records are rebuilt
    // at each read, so a change to the list shows at the next one.
    bool Read(market::SymbolNo symbol, int set, market::Moment moment, market::Records& records) const override
    {
        static const market::SetLayout Layout { market::FieldTime, market::FieldPrice };
        if (set != market::SetTrades)
            return DemoMarket::Read(symbol, set, moment, records);
        records.Reset(Layout, symbol, TradingDate(symbol, moment));
        for (auto& trade : trades)
            records.Append({ trade.time, trade.price });
        return true;
    }
    // The date stays that of the demo market while the time of day is set by hand, in seconds
    // after midnight: 36000 is 10:00:00. It may lie before the newest trade, which one of the
    // cases needs.
    market::Moment NowOf(market::SymbolNo) const override
    {
        return market::MidnightOf(market::DateOf(Now())) + now * market::Second;
    }
    std::vector<Trade> trades;
    int now = 0;
};

}

// The side of the order matters just where both prices are equal: at 100 with a last price of 100,
// a buy waits for a rise and a sell for a fall. Otherwise the touch price's place decides, so 101
// is reached by rising for both.
TEST_F(TouchPrice, WaitsForTheWayFromTheLastPrice)
{
    struct {
        bool isBuy;
        double touchPrice, lastPrice;
        const char* text;
    } cases[] = { { true, 101, 100, "漲至 101" }, { false, 101, 100, "漲至 101" }, { true, 99.5, 100, "跌至 99.5" },
        { false, 99.5, 100, "跌至 99.5" }, { true, 100, 100, "漲至 100" }, { false, 100, 100, "跌至 100" } };
    for (auto& c : cases)
        EXPECT_EQ(FormatTouch(c.touchPrice, FindDirection(c.isBuy, c.touchPrice, c.lastPrice)), c.text) << c.isBuy;
}

TEST_F(TouchPrice, SendsOnceWithTheFirstTradeBeyondIt)
{
    double low = *COrderUtil::GetFieldPrice(&desk.Key(), market::FieldLow), now = desk.PriceNow();
    ASSERT_LT(low, now - 5); // the morning has been there
    // The day's low was traded before this task existed, so it must not count. This is the task
    // that is still waiting at the end.
    EXPECT_EQ(Add(Make("morning", low, CMITTask::DownToPrice)), 1);
    // Any price up to 20 above the present one already satisfies this, so the very next trade
    // triggers it. The offset of 3 then goes on top of the touch price: the order is sent at now +
    // 23.
    EXPECT_EQ(Add(Make("next", now + 20, CMITTask::DownToPrice, 3)), 1);
    EXPECT_EQ(Add(Make("next", now + 20, CMITTask::DownToPrice)), 0);
    // A quote without a new trade must send nothing, although the last price already lies beyond
    // the touch price.
    desk.tasks.PostQuote(desk.symbol);
    desk.app.Pump();
    EXPECT_EQ(desk.CountAtBroker(), 0u);
    struct : IMITListener {
        void OnTaskReport(TaskReport, const std::vector<CTaskRecord>& tasks) override
        {
            names.insert(tasks[0].order.CID);
        }
        std::set<CString> names;
    } onItsWay;
    // Joined after the tasks were added, so it hears of the trigger and of the sending. One name
    // in its set means that both reports carry the same order CID, by which a listener can match
    // them.
    desk.tasks.AddListener(&onItsWay);
    Trade();
    Trade();
    // The listener is a local object, and the manager holds its address until this call.
    desk.tasks.RemoveListener(&onItsWay);
    EXPECT_EQ(onItsWay.names.size(), 1u);
    EXPECT_EQ(desk.PricesAtBroker(), std::vector { now + 23 });
    EXPECT_EQ(desk.tasks.GetTaskCount(), 1);
    EXPECT_EQ(desk.reports, (std::vector { TasksAdded, TasksAdded, TaskTriggered, TaskSent }));
}

// The trade count restarts with the trading date, so a task that compares it with yesterday's
// higher count would wait until today has caught up. A touch price of 1 on the way up is met by
// any trade, which leaves the count as the sole thing under test.
TEST_F(TouchPrice, ReadsTheNextDayFromItsFirstTrade)
{
    constexpr int Hour = 3'600'000;
    Add(Make("1", 1, CMITTask::UpToPrice));
    // Not added to the manager, so that its check can be called by hand below and its order read
    // afterwards.
    auto atLimit = Make("2", 1, CMITTask::UpToPrice, CMITTask::DayLimit);
    auto oldLimit = COrderUtil::GetFieldPrice(&desk.Key(), market::FieldUpLimit);
    int seen = desk.Key().UpdateTick(market::SetTrades), day = desk.Key().GetTradingDate();
    while (desk.Key().GetTradingDate() == day)
        desk.Advance(Hour);
    // The new date comes before its first trade. Until then the count is zero and there is nothing
    // to read.
    while (!desk.Key().UpdateTick(market::SetTrades))
        desk.Advance(1000);
    ASSERT_LT(desk.Key().UpdateTick(market::SetTrades), seen);
    desk.tasks.PostQuote(desk.symbol);
    EXPECT_EQ(desk.reports.back(), TaskTriggered);
    auto limit = COrderUtil::GetFieldPrice(&desk.Key(), market::FieldUpLimit);
    // If both days had the same limit, the price below could not tell which day it was taken from.
    ASSERT_NE(limit, oldLimit);
    // The result is an optional, so this asks whether it holds a value; a trigger with the value 0
    // passes too.
    EXPECT_TRUE(atLimit->CheckTask());
    // The limit is looked up when the task triggers, not when it is made: the task dates from the
    // day before and still has today's limit.
    EXPECT_EQ(atLimit->GetOrder().price, limit);
}

// Its price falls by the dividend, and nobody has lost anything.
TEST_F(TouchPrice, LeavesOnTheMorningOfAnExDividendDay)
{
    int exDate = desk.GoToEveOfExDate(QuickTradeDesk::Stock);
    ASSERT_LT(desk.Key().GetTradingDate(), exDate);
    Add(Make("1", 1, CMITTask::UpToPrice));
    while (desk.Key().GetTradingDate() < exDate)
        desk.Advance(3'600'000);
    // The touch price of 1 would be met at once, yet the task is dropped as outdated on the
    // ex-date instead of being sent.
    desk.tasks.PostQuote(desk.symbol);
    EXPECT_EQ(desk.reports.back(), TasksOutdated);
    Add(Make("2", 1, CMITTask::UpToPrice)); // whoever makes it now knows the new prices
    Trade();
    EXPECT_EQ(desk.reports.back(), TaskSent);
    EXPECT_EQ(desk.CountAtBroker(), 1u);
}

// With changed rights the same day is seen up to an earlier moment and then in full again. The
// day's trades thus seem to arrive anew, among them the one at the low, which was made before the
// task and must still not trigger it.
TEST_F(TouchPrice, NeverReadsATradeAgain)
{
    double low = *COrderUtil::GetFieldPrice(&desk.Key(), market::FieldLow);
    EXPECT_EQ(Add(Make("1", low, CMITTask::DownToPrice)), 1);
    using market::Lateness;
    // The user signs in anew: without rights, then with them again.
    for (auto lateness : { Lateness { .minutes = 55 }, Lateness { .hold = Lateness::AtLastClose }, Lateness {} }) {
        DataService::Get().Market().SetLateness([&](auto&) { return lateness; });
        // A step of zero moves no time but lets the desk read the market again under the new
        // lateness.
        desk.Advance(0);
        desk.tasks.PostQuote(desk.symbol);
    }
    EXPECT_EQ(desk.tasks.GetTaskCount(), 1);
}

// Both tasks are made while nothing arrives, so the last trade known to the desk is the same for
// both. What separates them is their own time: trades happened after "early" was made, and none
// after "late". The gap of a whole day checks that this also holds when the trading date has
// changed meanwhile.
TEST_F(TouchPrice, WaitsFromItsOwnTimeOnWhileTheLineIsLost)
{
    constexpr int Minutes = 60'000, Day = 24 * 60 * Minutes;
    auto& market = TestMarket();
    for (int missed : { 10 * Minutes, Day }) {
        int seen = desk.Key().UpdateTick(market::SetTrades);
        SetQuotesLive(false);
        market.Advance(missed);
        Add(Make("early", 1, CMITTask::UpToPrice));
        market.Advance(10 * Minutes);
        Add(Make("late", 1, CMITTask::UpToPrice));
        // Confirms that the desk saw nothing of the trades in between; otherwise the tasks would
        // have been told apart by what it knew.
        EXPECT_EQ(desk.Key().UpdateTick(market::SetTrades), seen);
        SetQuotesLive(true);
        desk.Advance(0);
        desk.tasks.PostQuote(desk.symbol);
        auto waiting = desk.tasks.QueryTasks("", "");
        ASSERT_EQ(waiting.size(), 1u) << missed;
        EXPECT_EQ(waiting[0].id, "late");
        Trade();
        EXPECT_EQ(desk.tasks.GetTaskCount(), 0);
    }
}

// The trades of a time in which the line was lost are read at once.
TEST_F(TouchPrice, WaitsOnWhenTheMarketCameAndLeftUnseen)
{
    auto feed = std::make_shared<GivenTrades>();
    market::NoticeQueue queue;
    stock_source::Open(feed, queue);
    desk.SelectSymbol(desk.symbol, GX_DEAL_STOCK);
    // Plays one arrival: the trades are appended, the clock is set, and a single notice makes them
    // all visible together, as after a lost line.
    auto trade = [&](std::vector<GivenTrades::Trade> trades, int now) {
        std::ranges::move(trades, std::back_inserter(feed->trades));
        feed->now = now;
        stock_source::Apply(
            { .kind = market::NoticeTick, .symbol = stock_source::Find(desk.symbol), .moment = feed->Now() });
        desk.tasks.PostQuote(desk.symbol);
        desk.app.Pump();
    };
    // Seconds after midnight, then two prices in hundredths: 900 and 960, either side of the touch
    // price of 930. The task waits for a fall, so There reaches it and Above does not.
    constexpr int Ten = 36000, There = 90000, Above = 96000;
    // A touch counts if the last trade is still there or if it is recent. In the third case the
    // price was there 30 seconds before the end, and the order goes; in the first it had left 90
    // seconds before, and the task waits on. With a clock behind the trades, as in the last case,
    // a touch counts as recent.
    struct {
        std::vector<GivenTrades::Trade> missed;
        int now;
        bool isSent;
    } cases[] = {
        { { { Ten + 60, There }, { Ten + 90, Above }, { Ten + 180, Above } }, Ten + 180, false },
        { { { Ten + 60, There }, { Ten + 180, There } }, Ten + 180, true },
        { { { Ten + 60, There }, { Ten + 90, Above }, { Ten + 150, There }, { Ten + 180, Above } }, Ten + 180, true },
        { { { Ten + 150, There }, { Ten + 180, Above } }, Ten + 180, true },
        // It trades rarely.
        { { { Ten + 60, There }, { Ten + 90, Above } }, Ten + 600, false },
        { { { Ten + 60, There } }, Ten + 600, true },
        // The feed's clock is behind the exchange's.
        { { { Ten + 60, There }, { Ten + 61, Above } }, Ten + 55, true },
    };
    for (auto& c : cases) {
        feed->trades.clear();
        // The trade at There comes a second before the task is made, so it belongs to the past and
        // the task starts from Above.
        trade({ { Ten - 1, There }, { Ten, Above } }, Ten);
        ASSERT_EQ(Add(Make("1", 930, CMITTask::DownToPrice)), 1);
        trade(c.missed, c.now);
        EXPECT_EQ(desk.tasks.GetTaskCount(), c.isSent ? 0 : 1) << &c - cases;
        // A task that let the missed touch pass must still react to this fresh one, and one that
        // has already gone must not go twice. Hence the same three reports for all cases.
        trade({ { Ten + 700, There }, { Ten + 701, Above } }, Ten + 701);
        EXPECT_EQ(desk.reports, (std::vector { TasksAdded, TaskTriggered, TaskSent })) << &c - cases;
        desk.reports.clear();
    }
}

TEST_F(TouchPrice, MayTakeBackAnotherOrItself)
{
    // Wraps a real task and, during its own check, removes a task from the manager that is calling
    // it. The manager must therefore bear losing entries, even the one being checked, while it
    // goes through them.
    struct Pair : ITradeTask {
        Pair(CTaskMgr& host, std::unique_ptr<ITradeTask> task, const CString& other)
            : host(host)
            , task(std::move(task))
            , other(other)
        {
        }
        // The comma runs the removal first and then returns 0, which as a filled optional means
        // that the task has triggered.
        std::optional<int> CheckTask() override { return host.RemoveTasks({ other }), 0; }
        const CString& GetID() const override { return task->GetID(); }
        const COrder& GetOrder() const override { return task->GetOrder(); }
        double GetTouchPrice() const override { return task->GetTouchPrice(); }
        Direction GetDirection() const override { return task->GetDirection(); }

        CTaskMgr& host;
        std::unique_ptr<ITradeTask> task;
        CString other;
    };
    // The first two try to remove each other, so whichever is checked first goes out and the other
    // does not. The third removes itself and must not be sent in spite of its trigger. That leaves
    // one order at the broker and no task.
    struct {
        const char *id, *takesBack;
    } cases[] = { { "1", "2" }, { "2", "1" }, { "3", "3" } };
    for (auto& c : cases)
        Add(std::make_unique<Pair>(desk.tasks, Make(c.id, desk.PriceNow(), CMITTask::UpToPrice), c.takesBack));
    desk.tasks.PostQuote(desk.symbol);
    desk.app.Pump();
    EXPECT_EQ(desk.tasks.GetTaskCount(), 0);
    EXPECT_EQ(desk.CountAtBroker(), 1u);
}

// Both tasks trigger on the same trade with nobody signed in. Each refusal gets its own message
// naming the symbol, and a refused task is not kept for another try.
TEST_F(TouchPrice, TellsOfARefusal)
{
    for (auto* id : { "1", "2" })
        Add(Make(id, desk.PriceNow() + 20, CMITTask::DownToPrice));
    desk.trading.SignOut();
    Trade();
    auto namesOrder = [](auto& line) { return CString(line.text).Find("(2330)") >= 0; };
    for (int refused = 0; refused < 2; ++refused) {
        ASSERT_TRUE(FindUnasked());
        EXPECT_TRUE(std::ranges::any_of(DrawnTexts(*FindUnasked()), namesOrder));
        // Confirming one message makes room to find the next, so the check after the loop proves
        // that there were just two.
        FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    }
    EXPECT_FALSE(FindUnasked());
    EXPECT_EQ(desk.CountAtBroker(), 0u);
    EXPECT_EQ(desk.tasks.GetTaskCount(), 0);
}

TEST_F(TouchPrice, TellsOfAnOrderThatTheBrokerKeepsForTheNextDay)
{
    Add(Make("1", desk.PriceNow() + 20, CMITTask::DownToPrice));
    // The broker's clock alone is put to 13:31:00 of the trading date, while the market goes on
    // trading. The trade still triggers the task, but the broker books the order as a PreOrder,
    // and the user has to be told.
    desk.trading.broker.SetTime(broker::Time::FromText(FormatText("%d 133100", desk.Key().GetTradingDate())));
    Trade();
    ASSERT_EQ(desk.CountAtBroker(), 1u);
    EXPECT_EQ(desk.trading.broker.Orders()[0].state, broker::State::PreOrder);
    auto saysSo = [](auto& line) { return CString(line.text).Find("預約單") >= 0; };
    ASSERT_TRUE(FindUnasked());
    EXPECT_TRUE(std::ranges::any_of(DrawnTexts(*FindUnasked()), saysSo));
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
}

// The market and then the machine's clock jump by two days, the clock by a minute more. The task
// must be sent on the first trade after that and not be dropped as outdated, so the reports hold
// nothing between its adding and its trigger.
TEST_F(TouchPrice, LeavesBeforeAMachineThatHasSleptKnowsTheTradingDate)
{
    constexpr std::int64_t TwoNights = 48 * 3'600'000, Late = 60'000;
    Add(Make("1", desk.PriceNow() + 100, CMITTask::DownToPrice));
    desk.Advance(TwoNights);
    TestClock clock(GetWallTime() / 1'000'000);
    // Milliseconds become microseconds here: 172,860,000 times 1000 no longer fits in 32 bits,
    // which is why the constants are 64 bits wide.
    MoveClock((TwoNights + Late) * 1000);
    Trade();
    EXPECT_EQ(desk.reports, (std::vector { TasksAdded, TaskTriggered, TaskSent }));
}

// Each task carries the service and account of its own login. When one login ends, its task goes
// and the other's stays; signing in again does not bring the removed one back, so a single order
// arrives at the end.
TEST_F(TouchPrice, GoesWithTheLoginOfItsAccount)
{
    desk.trading.StartTwoServices();
    struct {
        const char *service, *user, *account;
    } logins[] = { { TestTrading::FirstService, TestTrading::User, TestTrading::StockAccount },
        { TestTrading::SecondService, TestTrading::SigningUser, TestTrading::SigningAccount } };
    for (auto& login : logins) {
        desk.trading.service = DealMgr()->GetTSObject(login.service);
        ASSERT_TRUE(desk.trading.SignIn(login.user));
        DealMgr()->UpdateAccount(login.service);
        auto order = TestDealing::MakeOrder(desk.symbol);
        order.TSID = login.service;
        order.account = login.account;
        EXPECT_EQ(Add(CMITTask::Create(login.service, order, desk.PriceNow() + 20, CMITTask::DownToPrice)), 1);
    }
    DealMgr()->UpdateAccount(TestTrading::FirstService);
    EXPECT_EQ(desk.tasks.GetTaskCount(), 2);

    // The loop has left the second service selected, so this logs out the second login and not the
    // first.
    GxPLogout(desk.trading.service);
    DealMgr()->SetTradeConnState(TestTrading::SecondService, GXP_IDLE);
    EXPECT_EQ(desk.reports.back(), TasksRemoved);
    desk.trading.SignIn(TestTrading::SigningUser);
    DealMgr()->UpdateAccount(TestTrading::SecondService);
    Trade();
    EXPECT_EQ(desk.tasks.GetTaskCount(), 0);
    ASSERT_EQ(desk.CountAtBroker(), 1u);
    EXPECT_EQ(desk.trading.broker.Orders()[0].account, TestTrading::StockAccount);
}

// The price need not move and no quote is posted: the account update alone removes the task. An
// account of the same number elsewhere must not keep it alive, so the number by itself does not
// identify an account.
TEST_F(TouchPrice, EndsWithItsAccountThoughAnotherMarketHasThatNumber)
{
    Add(Make("1", desk.PriceNow() - 20, CMITTask::DownToPrice));
    desk.trading.LeaveNamesake();
    DealMgr()->UpdateAccount();
    EXPECT_EQ(desk.tasks.GetTaskCount(), 0);
}

TEST_F(TouchPrice, ShowsInTheLadder)
{
    desk.settings.isMitOn = 1;
    desk.Apply();
    // Two buys at one price stay two tasks but share a cell, which shows their sum: 1 and 2 make
    // the "3" expected below.
    desk.Click("972", MitBuys);
    desk.quantity = 2;
    desk.Click("972", MitBuys);
    desk.Click("958", MitSells);
    EXPECT_EQ(desk.tasks.GetTaskCount(), 3);
    EXPECT_EQ(desk.tasks.QueryTasks(TestTrading::StockAccount, desk.symbol).size(), 3u);
    EXPECT_EQ(desk.tasks.QueryTasks(TestTrading::StockAccount, "2317.TW").size(), 0u);
    // Hands the ladder the full list once more. The cell must still show 3 and not 6, since the
    // list replaces what was there.
    desk.ladder.ApplyMITChanges(CQTPriceWnd4::MitReplaced, desk.tasks.QueryTasks("", ""));
    EXPECT_EQ(desk.CountAtBroker(), 0u);
    EXPECT_TRUE(desk.Shows("3"));
    // Removes both buys at this price and leaves the sell at 958, which is why one task remains.
    desk.Click("972", DeleteMitBuys);
    EXPECT_EQ(desk.tasks.GetTaskCount(), 1);
    EXPECT_FALSE(desk.Shows("3"));
    desk.quantity = 100;
    desk.Click("972", MitBuys);
    EXPECT_TRUE(desk.Shows("100漲")); // where "100 漲至" has no room
    KeepPicture(desk, "touch");
    desk.Click("972", DeleteMitBuys);
    desk.Apply();
    desk.user.Click(*desk.Grid().GetDlgItem(CancelMitSells));
    EXPECT_EQ(desk.tasks.GetTaskCount(), 0);

    desk.settings.fontSize = 0;
    desk.Apply();
    CClientDC dc(&desk.Grid());
    CContextObjHandler font(&dc, desk.Grid().GetPaintManager()->GetTextFont());
    // At this font setting the price column must still be wider than a full time of day, or the
    // text would be cut.
    EXPECT_LT(dc.GetTextExtent("09:59:58").cx, desk.Grid().GetColumns()->Find(PriceCell)->GetWidth());
}

// The ladder has the nearest month, an order its contract, which is shown under each name that it is quoted by.
TEST(TouchPriceOfFutures, IsThatOfTheContract)
{
    QuickTradeDesk desk(QuickTradeDesk::Future);
    desk.settings.isMitOn = 1;
    desk.quantity = 7;
    desk.Apply();
    CString price;
    desk.Key().GetPriceString(desk.Key().GetField(market::FieldPrice), price, 0);
    desk.Click(price, MitBuys);
    EXPECT_TRUE(desk.Shows("7"));
    // The touch is set once under the name the ladder began with, then looked up under three
    // others. Both the display and the query have to translate a name to its contract first.
    auto allDay = CDealMgr::GetTfxNID(QuickTradeDesk::Future);
    for (auto& name : { allDay, GetHeldId(allDay), CString("FITX*1.TF") }) {
        desk.SelectSymbol(name, GX_DEAL_FUTURES);
        EXPECT_TRUE(desk.Shows("7")) << name;
        EXPECT_EQ(desk.tasks.QueryTasks(TestTrading::FuturesAccount, name).size(), 1u) << name;
    }
    desk.SelectSymbol(QuickTradeDesk::Stock, GX_DEAL_STOCK); // it waits on
    RwTick trade { .sets = { market::SetTrades } };
    // copy writes no terminator. The rest of the struct is zeroed by its initializer, and leaving
    // out the last byte keeps the text terminated.
    CDealMgr::GetTfxNID(QuickTradeDesk::Future).Std().copy(trade.id, sizeof trade.id - 1);
    // The ladder has moved to a stock, so the ticks come through the hub under the contract's
    // name. The limit of 600 seconds ends the loop if the price is not reached, and the check
    // below then fails.
    for (int seconds = 0; seconds < 600 && desk.CountAtBroker() == 0; ++seconds) {
        desk.Advance(1000);
        GetTradeHub()->Notify({ RWS_SymbolTick, &trade });
        desk.app.Pump();
    }
    EXPECT_EQ(desk.CountAtBroker(), 1u);
}

// The trades of an opening come at its very second, which the broker's clock, as his replies tell it, may not have
// reached.
TEST(TouchPriceOfFutures, IsThatOfTheOpening)
{
    QuickTradeDesk desk("FITX*1.TF");
    auto contract = CDealMgr::GetTfxNID(desk.symbol);
    int evening = desk.Key().GetTradingDate();
    std::vector<std::unique_ptr<ITradeTask>> tasks;
    tasks.push_back(CMITTask::Create("1", TestDealing::MakeOrder(contract), 1, CMITTask::UpToPrice));
    ASSERT_EQ(desk.tasks.AddTasks(std::move(tasks)), 1);
    // Goes on while it is still the evening's date or the new date has no trade yet; both have to
    // be past before the opening's trades can be read.
    while (desk.Key().GetTradingDate() == evening || !desk.Key().UpdateTick(market::SetTrades))
        desk.Advance(60'000);
    // Half a minute before the 08:45 opening, though the trades are already there. The time is set
    // before the sign-in because it reaches the program with the broker's replies. A task that
    // waited for this clock would not be sent.
    desk.trading.broker.SetTime(broker::Time::FromText(FormatText("%d 084430", desk.Key().GetTradingDate())));
    ASSERT_TRUE(desk.trading.SignIn(TestTrading::User));
    desk.tasks.PostQuote(contract);
    desk.app.Pump();
    EXPECT_EQ(desk.reports, (std::vector { TasksAdded, TaskTriggered, TaskSent }));
    EXPECT_EQ(desk.CountAtBroker(), 1u);
}

// A fall to 1 is out of reach, so expiry is the one way for this task to leave. Market and broker
// are both put to 13:30 of the contract's last day, and the next quote reports it as expired.
TEST(TouchPriceOfFutures, EndsWithItsContract)
{
    QuickTradeDesk desk("FITX*1.TF");
    auto contract = CDealMgr::GetTfxNID(desk.symbol);
    std::vector<std::unique_ptr<ITradeTask>> tasks;
    tasks.push_back(CMITTask::Create("1", TestDealing::MakeOrder(contract), 1, CMITTask::DownToPrice));
    ASSERT_EQ(desk.tasks.AddTasks(std::move(tasks)), 1);
    TestMarket().Seek(GetLastDay(contract), 133000);
    desk.Advance(0);
    desk.trading.broker.SetTime(broker::Time::FromText(FormatText("%d 133000", GetLastDay(contract))));
    ASSERT_TRUE(desk.trading.SignIn(TestTrading::User));
    desk.tasks.PostQuote(contract);
    EXPECT_EQ(desk.reports.back(), TasksExpired);
}

// At the opening, before which it has waited, and amid the day.
TEST(TouchPriceOfFutures, IsThatOfTheTradesWhereQuotesAreBehindThem)
{
    QuickTradeDesk desk("FITX*1.TF");
    auto feed = std::make_shared<LateQuotes>();
    market::NoticeQueue queue;
    stock_source::Open(feed, queue);
    auto contract = CDealMgr::GetTfxNID(desk.symbol);
    PooledKey key(contract);
    int evening = key.Get()->GetTradingDate();
    // The first pass waits for the opening with a price that any trade meets. The second sets the
    // touch 10 above the last trade, amid the day, where the late quotes would still show a lower
    // price.
    for (double rise : { 0, 10 }) {
        std::vector<std::unique_ptr<ITradeTask>> tasks;
        double touchPrice = rise ? *COrderUtil::GetTradedPrice(key.Get()) + rise : 1;
        tasks.push_back(CMITTask::Create("1", TestDealing::MakeOrder(contract), touchPrice, CMITTask::UpToPrice));
        ASSERT_EQ(desk.tasks.AddTasks(std::move(tasks)), 1);
        // In the second pass the new date and its trades are already there, so this falls through
        // at once.
        while (key.Get()->GetTradingDate() == evening || !key.Get()->UpdateTick(market::SetTrades))
            feed->GoOn(contract);
        if (!rise) {
            desk.trading.broker.SetTime(broker::Time::FromText(FormatText("%d 084455", key.Get()->GetTradingDate())));
            ASSERT_TRUE(desk.trading.SignIn(TestTrading::User));
        }
        // Checks after each second and stops as soon as the task has gone, so the market does not
        // run past the touch.
        for (desk.tasks.PostQuote(contract); desk.tasks.GetTaskCount() > 0; desk.tasks.PostQuote(contract))
            feed->GoOn(contract);
        desk.app.Pump();
        EXPECT_EQ(desk.reports, (std::vector { TasksAdded, TaskTriggered, TaskSent }));
        desk.reports.clear();
    }
}

// The ladder shows a trial before it, which doesn't tell from where the price will come.
TEST(TouchPriceOfFutures, WaitsForTheOpening)
{
    // During the trial a click is answered with a message and makes no task; after the first real
    // trade the same click makes one.
    QuickTradeDesk desk("FITX*1.TF");
    desk.settings.isMitOn = 1;
    desk.Apply();
    // The price is read at each click, since the trial's price and the one after the opening may
    // differ.
    auto click = [&] { desk.Click(COrderUtil::FormatPrice(desk.PriceNow()), MitSells); };
    while (!IsOpeningTrial(desk.Key()))
        desk.Advance(60'000);
    desk.ladder.RefreshLadder();
    ModalUser answers;
    answers.AnswerNext(IDOK);
    click();
    EXPECT_TRUE(answers.IsDone());
    EXPECT_EQ(desk.tasks.GetTaskCount(), 0);
    // The end of the trial is not enough: until the first trade there is still no last price from
    // which to tell the direction.
    while (IsOpeningTrial(desk.Key()) || !desk.Key().UpdateTick(market::SetTrades))
        desk.Advance(60'000);
    desk.ladder.RefreshLadder();
    click();
    EXPECT_EQ(desk.tasks.GetTaskCount(), 1);
}
