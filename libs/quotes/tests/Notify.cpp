/*
 * Drives the data service through its Rw functions while a test market supplies the data and the
 * tests move its clock. The usual path is to connect, advance the market, take the notifications
 * and compare what symbol objects show before and after. Service and market are shared by the
 * whole suite, so the time reached by one test carries over to the next. Tests that connect
 * therefore end with RwDisconnect and TakeAll, which leaves the next one an empty queue.
 */
#include "demo/testing/TestMarket.h"
#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKeyPool.h"
#include "platform/xml/dom.h"

#include <condition_variable>
#include <cstring>
#include <gtest/gtest.h>

namespace {

class DataServiceTest : public testing::Test {
protected:
    static void SetUpTestSuite()
    {
        HoldTestMarket({ .time = 100000 });
        RwInitData("");
    }
    static void TearDownTestSuite() { RwFiniData(); }

    // Empties the queue and returns the kinds in order. The payloads are dropped, but taking a
    // notification has an effect of its own: symbol objects then show its moment.
    std::vector<int> TakeAll()
    {
        alignas(8) char buffer[RwMaxPayload];
        std::vector<int> kinds;
        for (int kind = 0; RwGetNotify(&kind, buffer, sizeof buffer) > 0;)
            kinds.push_back(kind);
        return kinds;
    }
};

// Filled by the timer listeners and awaited by the midnight test, hence the lock.
struct {
    std::mutex lock;
    std::condition_variable changed;
    std::vector<long> dates;
} lastSecond;

// Whoever is told first is busy until the next day.
template <int> void HearLastSecond(long date, long time)
{
    if (time != 235959)
        return;
    // Moves the market one second on, past midnight, while the other listener may still wait to be
    // told. That one must get the old date all the same.
    TestMarket().Advance(1000);
    // Taken only after Advance, so that the lock is not held while the market moves.
    std::lock_guard guard(lastSecond.lock);
    lastSecond.dates.push_back(date);
    lastSecond.changed.notify_all();
}

}

TEST_F(DataServiceTest, TellsConnectionQuotesAndOwnEventsInOrder)
{
    RwConnect(RwRealTime);
    // The + 0 makes a plain int of the constant, so that the vector has the type that TakeAll
    // returns.
    EXPECT_EQ(TakeAll(), std::vector { RWS_SystemStatus + 0 });
    // The market was started at 10:00:00; dividing by 100 drops the seconds.
    EXPECT_EQ(RwGetServerTime() / 100, 1000);

    CStockkeyPoolMgr pool;
    ASSERT_TRUE(pool.AddPoolStockKey("2330.TW"));
    auto* key = pool.GetPoolStockKey("2330.TW");
    auto volume = key->GetField(52);
    TestMarket().Advance(60'000);
    RwAddMsgDataNotify(8, "from a worker");
    RwAddMsgDataNotify(8, "from a worker");
    EXPECT_EQ(key->GetField(52), volume); // nothing moves before its notification
    auto kinds = TakeAll();
    ASSERT_FALSE(kinds.empty());
    EXPECT_EQ(kinds.back(), RWS_MsgData);
    // Two equal messages that wait together are told once.
    EXPECT_EQ(std::ranges::count(kinds, RWS_MsgData + 0), 1);
    EXPECT_NE(std::ranges::find(kinds, RWS_SymbolTick + 0), kinds.end());
    EXPECT_GT(key->GetField(52), volume);

    RwDisconnect(RwRealTime);
    EXPECT_EQ(TakeAll(), std::vector { RWS_SystemStatus + 0 });
    EXPECT_EQ(RwGetServerTime(), -1);

    // What is on the screen goes on after the next login.
    TestMarket().Advance(60'000);
    EXPECT_TRUE(TakeAll().empty());
    RwConnect(RwRealTime);
    // The first pass does not advance the clock: the volume must grow from the minute missed while
    // offline alone. The second pass advances it and shows that live quotes flow again.
    for (int missed = 1; missed >= 0; --missed) {
        volume = key->GetField(52);
        if (!missed)
            TestMarket().Advance(60'000);
        TakeAll();
        EXPECT_GT(key->GetField(52), volume) << missed;
    }
    RwDisconnect(RwRealTime);
    TakeAll();
}

TEST_F(DataServiceTest, FindsTheSymbolOfATradeId)
{
    char tradeId[20], id[20];
    // Small letters and a blank at the end are accepted.
    ASSERT_TRUE(RwGetTradeID("2330.tw ", tradeId));
    ASSERT_TRUE(RwGetWVID(1, tradeId, id));
    EXPECT_STREQ(id, "2330.TW");
    EXPECT_FALSE(RwGetWVID(1, "nothing", id));
    // A failed search empties the buffer, which still held the id found before.
    EXPECT_STREQ(id, "");
}

TEST_F(DataServiceTest, ALongLoadReportsItsEndUnlessItIsAborted)
{
    int job = -1;
    // A result of 0 means that no job was begun, unlike for the whole universe below.
    EXPECT_EQ(RwBackProcAllItems("2330.TW,NOSUCH.TW", &job), 0);

    std::string ids;
    for (auto& symbol : TestMarket().TheWorld().universe.symbols)
        ids += symbol.id + ",";
    int aborted = 0;
    ASSERT_NE(RwBackProcAllItems(ids.c_str(), &aborted), 0);
    // Nothing of this job may turn up later: the loop below accepts only reports that carry the
    // number of the second one.
    RwBackProcAbort(aborted);
    TakeAll();

    ASSERT_NE(RwBackProcAllItems(ids.c_str(), &job), 0);
    alignas(8) char buffer[RwMaxPayload];
    RwJobStatus status {};
    // The load runs at its own pace, so the loop polls and yields, also after notifications of
    // other kinds, until a status says that it has finished.
    for (int kind = 0; !status.finished; std::this_thread::yield()) {
        if (RwGetNotify(&kind, buffer, sizeof buffer) <= 0 || kind != RWS_BackProcStatus)
            continue;
        std::memcpy(&status, buffer, sizeof status);
        ASSERT_EQ(status.jobId, job);
    }
    EXPECT_EQ(status.done, status.total);
}

TEST_F(DataServiceTest, AStormLeavesFewNotificationsAndEveryLastValue)
{
    constexpr std::size_t Symbols = 300;
    auto& market = TestMarket();
    RwConnect(RwRealTime);
    CStockkeyPoolMgr pool;
    std::map<std::string, int> volumes;
    for (auto& symbol : market.TheWorld().universe.symbols) {
        // The size is tested before AddPoolStockKey, so the pool gets no more than 300 symbols,
        // each a stock that the present table knows.
        if (symbol.type == market::TypeStock && volumes.size() < Symbols
            && market.Symbols()->Find(symbol.id) != market::NoSymbol && pool.AddPoolStockKey(symbol.id.c_str()))
            volumes[symbol.id] = 0;
    }
    TakeAll();

    for (int round = 0; round < 3; ++round) {
        // The windows are busy for two minutes of market time. Each headline between the ticks may begin a new run.
        market.Advance(120'000);
        auto waiting = static_cast<std::size_t>(RwGetNotifyCount());
        std::size_t others = 0;
        alignas(8) char buffer[RwMaxPayload];
        for (int kind = 0; RwGetNotify(&kind, buffer, sizeof buffer) > 0;) {
            others += kind != RWS_SymbolTick && kind != RWS_SymbolChange;
            auto& tick = *reinterpret_cast<RwTick*>(buffer);
            if (kind != RWS_SymbolTick)
                continue;
            auto volume = tick.values[CStockKey::GetTickIndexInBaseAttr(1, 3)];
            // exchange stores the new volume and returns the last one, which must not be greater,
            // over all rounds. `at` throws if a tick names a symbol outside the pool.
            EXPECT_LE(std::exchange(volumes.at(tick.id), volume), volume) << tick.id;
        }
        // Each other notification may split the run of ticks and quotes, and a run holds at most
        // two per symbol and one more. With none the limit is 601, with two it is 3 * 601 = 1803.
        EXPECT_LE(waiting, (others + 1) * (2 * Symbols + 1));
        for (auto& [id, volume] : volumes) {
            market::Quote quote;
            // Read straight from the market at the same moment: however many ticks were merged,
            // the key has to show the last values.
            market.Read(market.Symbols()->Find(id), market.Now(), quote);
            auto* key = pool.GetPoolStockKey(id.c_str());
            for (int field : { 48, 52 })
                ASSERT_EQ(key->GetField(field), quote.Get(field)) << id << ": " << field;
        }
    }
    // Without trades the checks above would pass on zeros, so more than 200 symbols must have had
    // some.
    EXPECT_GT(std::ranges::count_if(volumes, [](auto& entry) { return entry.second > 0; }), 200);
    RwDisconnect(RwRealTime);
    TakeAll();
}

TEST_F(DataServiceTest, HasPagesForWebPanesAndATemplateForEveryFixedField)
{
    EXPECT_FALSE(RwAddHtmlData("2330.TW", "Nothing", ""));
    EXPECT_FALSE(RwGetHtmlData("NONE.TW", "Profile", "", ""));
    ASSERT_TRUE(RwAddHtmlData("2330.TW", "Dividends", ""));
    EXPECT_EQ(TakeAll().back(), RWS_HtmlDataChange);
    EXPECT_TRUE(RwGetHtmlData("2330.TW", "Dividends", "", "").value_or("").starts_with("<table><tr>"));

    CStockKey key;
    int page = 0, table = 0;
    FixPageAttr attributes;
    // The order matters: the attributes are read from the key that SetupFixPage has prepared, and
    // fill `page` and `table` for the steps below.
    ASSERT_TRUE(key.SetupFixPage("0700.HK") && key.GetExtAttrIntField(201, "V1", page)
        && key.GetExtAttrIntField(201, "V2", table));
    ASSERT_TRUE(key.GetFixPageAttr(page, attributes));
    XmlDocument document;
    EXPECT_TRUE(document.LoadText(RwGetInfoData(table)));
    // Looks for the last field of the page in the template: a count of 7 gives "sp007". Find
    // returns -1 when it is missing.
    EXPECT_GT(
        document.GetRoot().GetFirstChild().GetText().Find(CString(FormatText("sp%03d", attributes.fieldCount))), 0);

    EXPECT_FALSE(RwGetGroupSymbol(7, "主板").empty());
}

TEST_F(DataServiceTest, TellsAfterALoginWhatChangedBeforeIt)
{
    constexpr int WeekEnds = 20240925;
    RwConnect(RwRealTime);
    RwDisconnect(RwRealTime);
    TakeAll();
    // This is 21:00 of that day. The line is down, so nothing is told until the next login.
    TestMarket().AdvanceTo(market::MidnightOf(WeekEnds) + 21 * 60 * market::Minute);
    EXPECT_TRUE(TakeAll().empty());
    RwConnect(RwRealTime);
    auto kinds = TakeAll();
    for (int kind : { RWS_ExchChangeEnd, RWS_ExchChange, RWS_GropTypeChange, RWS_NewsSunrise })
        EXPECT_NE(std::ranges::find(kinds, kind), kinds.end()) << kind;
    RwDisconnect(RwRealTime);
    TakeAll();
}

TEST_F(DataServiceTest, TellsAfterALoginThatRankingsMayHaveMoved)
{
    RwConnect(RwRealTime);
    RwDisconnect(RwRealTime);
    TakeAll();
    // The clock has not moved since the first login, so the login alone must bring the
    // notification.
    RwConnect(RwRealTime);
    auto kinds = TakeAll();
    EXPECT_NE(std::ranges::find(kinds, RWS_GropTypeChange), kinds.end());
    RwDisconnect(RwRealTime);
    TakeAll();
}

TEST_F(DataServiceTest, TellsWhatALostLineHasLeftUntold)
{
    constexpr int NextWeekEnds = 20241002;
    RwConnect(RwRealTime);
    TakeAll();
    TestMarket().AdvanceTo(market::MidnightOf(NextWeekEnds) + 14 * 60 * market::Minute);
    TakeAll();
    RwAddMsgDataNotify(1, "a report to fetch");
    RwDisconnect(RwRealTime);
    // What was posted before the line went down is still delivered, and ahead of the status.
    EXPECT_EQ(TakeAll(), (std::vector<int> { RWS_MsgData, RWS_SystemStatus }));

    TestMarket().AdvanceTo(market::MidnightOf(NextWeekEnds) + 21 * 60 * market::Minute);
    TakeAll();
    // One exchange is told before the new connection, and brings the new table with it.
    DataService::Get().Queue().Post({ .kind = market::NoticeExchange, .value = market::ExchangeTaiwan });
    RwConnect(RwRealTime);
    auto kinds = TakeAll();
    EXPECT_NE(std::ranges::find(kinds, RWS_ExchChangeEnd), kinds.end());
    RwDisconnect(RwRealTime);
    TakeAll();
}

TEST_F(DataServiceTest, WhoHearsThatTheLineIsBackReadsThePricesOfNow)
{
    auto& market = TestMarket();
    // 10:00 on the next day, whatever time the earlier tests have left.
    market.AdvanceTo(market::MidnightOf(market::DateOf(market.Now())) + market::Day + 10 * 60 * market::Minute);
    RwConnect(RwRealTime);
    CStockKey key;
    ASSERT_TRUE(key.Setup("2330.TW") && key.UpdateQuote());
    TakeAll();
    RwDisconnect(RwRealTime);
    TakeAll();
    int before = key.GetField(market::FieldVolume);
    market.Advance(10 * market::Minute);
    TakeAll();
    RwConnect(RwRealTime);
    alignas(8) char payload[RwMaxPayload];
    int kind = 0;
    // Takes a single notification: the volume must already be the new one when the status is
    // heard, before any tick follows.
    RwGetNotify(&kind, payload, sizeof payload);
    EXPECT_EQ(kind, RWS_SystemStatus);
    EXPECT_GT(key.GetField(market::FieldVolume), before);
    RwDisconnect(RwRealTime);
    TakeAll();
}

TEST_F(DataServiceTest, TellsEveryListenerTheSameDayAtMidnight)
{
    auto& market = TestMarket();
    // Read before the clock moves, since the listeners push the market into the next day.
    int today = market::DateOf(market.Now());
    RwConnect(RwRealTime);
    for (auto listener : { HearLastSecond<1>, HearLastSecond<2> })
        RwAddTimerEvent(listener);
    market.AdvanceTo(market::MidnightOf(today) + market::Day - market::Second);
    {
        std::unique_lock guard(lastSecond.lock);
        // The condition also covers listeners that were done before the wait began; after 30
        // seconds the test fails instead of hanging.
        lastSecond.changed.wait_for(guard, std::chrono::seconds(30), [] { return lastSecond.dates.size() == 2; });
        EXPECT_EQ(lastSecond.dates, std::vector<long>(2, today));
    }
    // Left in place, they would go on adding dates at the last second of later days.
    for (auto listener : { HearLastSecond<1>, HearLastSecond<2> })
        RwRemoveTimerEvent(listener);
    RwDisconnect(RwRealTime);
    TakeAll();
}
