/*
 * Tests the signal adapter against a market that the test moves by hand, then the store of signals
 * and the threshold filter on their own. WorkOutHits derives from the market's trades what three
 * alerts have to report, while Listener collects what the adapter delivers. Both sides are sorted
 * before they are compared, so the order of arrival does not matter, but a lost or doubled hit
 * does.
 */
#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "services/signal/SignalCallBackDataAdapter.h"
#include "services/signal/SignalConditions.h"
#include "services/tests/World.h"

namespace {

constexpr const char* AboveLastHigh = "AL000003.TW";
constexpr const char* UpLimitOpened = "AL000005.TW";
constexpr const char* LargeTrade = "AL000134.TW";

using Hit = std::tuple<CString, CString, int>; // alert, stock, time

// Registered with the singleton adapter exactly as long as it lives. The mutex and the atomic
// allow callbacks on another thread while the test reads.
class Listener : public ISignalCallBackListener {
public:
    Listener() { CSignalCallBackDataAdapter::GetInstance().AddListener(this); }
    ~Listener() { CSignalCallBackDataAdapter::GetInstance().RemoveListener(this); }

    void OnSignalCallBack(const CString& alertId, const SignalItems& items) override
    {
        std::lock_guard lock(m_lock);
        for (auto& item : items)
            m_hits.emplace_back(alertId, item->symbol, item->time);
    }
    void DoSunrise(const CString&) override { ++sunrises; }
    void OnResubscribe() override { }

    std::vector<Hit> GetHits() const
    {
        std::lock_guard lock(m_lock);
        // Sorts a copy under the lock and removes no duplicates, so a hit that comes twice makes
        // the comparison fail.
        auto hits = m_hits;
        std::ranges::sort(hits);
        return hits;
    }

    std::atomic<int> sunrises = 0;

private:
    mutable std::mutex m_lock;
    std::vector<Hit> m_hits;
};

std::vector<Hit> WorkOutHits(const market::World& market)
{
    std::vector<Hit> hits;
    for (auto& symbol : market.universe.symbols) {
        if (symbol.exchange != market::ExchangeTaiwan || symbol.type != market::TypeStock || symbol.subType != 0)
            continue;
        auto day = market.TradingOn(symbol.number, market.firstDay);
        // The high of the trading day before; if it is 0, AboveLastHigh cannot fire for this
        // stock.
        auto lastHigh = market.prices.BarOn(symbol.number, market.firstDay - 1).high;
        auto isAbove = false;
        for (int i = 0; i < std::ssize(day->trades); ++i) {
            auto& trade = day->trades[i];
            // Whole seconds, as in the delivered items: 36000999 ms becomes 36000.
            auto add = [&](const char* alert) { hits.emplace_back(alert, symbol.id, trade.millis / 1000); };
            // The trade before stood exactly at the limit and this one is below it, which can
            // happen several times a day. The test for i > 0 comes first because it guards
            // trades[i - 1].
            if (i > 0 && day->upLimit && trade.price < day->upLimit && day->trades[i - 1].price == day->upLimit)
                add(UpLimitOpened);
            if (day->VolumeOf(i) > 100)
                add(LargeTrade);
            // std::exchange runs only once the price is above the high, so the first such trade
            // sets isAbove and later ones add nothing, even after a dip.
            if (lastHigh && trade.price > lastHigh && !std::exchange(isAbove, true))
                add(AboveLastHigh);
        }
    }
    std::ranges::sort(hits);
    return hits;
}

CSignalItem MakeItem(std::uint32_t sequence, int time, std::uint32_t date = 20240923)
{
    CSignalItem item;
    item.alertId = "AL000001.TW";
    item.sequence = sequence;
    item.time = time;
    item.tradeDate = date;
    return item;
}

}

TEST(Signals, EveryHitOfADayComesOnceAlsoAcrossABreak)
{
    World world;
    ASSERT_TRUE(world.Start());
    RwConnect(RwRealTime);
    auto& market = TestMarket();
    auto advanceTo = [&](int hhmm) {
        market.AdvanceTo(
            market::MidnightOf(market.TheWorld().options.date) + market::SecondsOfClock(hhmm) * market::Second);
    };
    // Worked out for the whole day in advance, including trades the market clock has not reached
    // yet.
    auto expected = WorkOutHits(market.TheWorld());
    auto& adapter = CSignalCallBackDataAdapter::GetInstance();
    std::vector<CString> alerts { AboveLastHigh, UpLimitOpened, LargeTrade };
    Listener listener;
    adapter.Subscribe(alerts);
    ASSERT_TRUE(world.app.PumpUntil([&] { return !listener.GetHits().empty(); }, 20000));

    // The clock moves on to 11:00 while the connection is down, so the hits of that time can only
    // arrive after the reconnection.
    RwDisconnect(RwRealTime);
    advanceTo(1100);
    RwConnect(RwRealTime);
    adapter.SetFullHistory(LargeTrade, true); // the service sends the day again
    // A second subscription to the same alert must not double its hits. It is matched by the extra
    // Unsubscribe at the end.
    adapter.Subscribe({ UpLimitOpened });
    advanceTo(1400);
    // The wait also ends if too many hits come; the exact comparison further down catches that.
    EXPECT_TRUE(world.app.PumpUntil([&] { return listener.GetHits().size() >= expected.size(); }, 20000));

    // Sunrises may have come before, so only those after NextDay count, at least one for each
    // alert.
    auto former = listener.sunrises.load();
    market.NextDay();
    EXPECT_TRUE(world.app.PumpUntil([&] { return listener.sunrises >= former + std::ssize(alerts); }, 20000));
    EXPECT_EQ(listener.GetHits(), expected);
    EXPECT_TRUE(adapter.GetSignalItems(LargeTrade).empty());
    adapter.SetFullHistory(LargeTrade, false);
    adapter.Unsubscribe({ UpLimitOpened });
    adapter.Unsubscribe(alerts);
}

TEST(Signals, KeepTheNewestOfADayInOrderAndEachOnce)
{
    CSignalCallBackData data;
    auto add = [&](std::vector<CSignalItem> items) {
        SignalItems shared;
        for (auto& item : items)
            shared.push_back(std::make_shared<CSignalItem>(item));
        return data.Add(shared).size();
    };
    EXPECT_EQ(add({ MakeItem(5, 500), MakeItem(6, 600) }), 2u);
    // Sequence 5 is there already, so only 4 is new, and it goes to the front.
    EXPECT_EQ(add({ MakeItem(4, 400), MakeItem(5, 500) }), 1u); // older ones come late
    EXPECT_EQ(data.GetItems().front()->sequence, 4u);
    // An item of an earlier date is refused, while one of a later date clears what was held and
    // starts again with itself.
    EXPECT_EQ(add({ MakeItem(7, 700, 20240920) }), 0u);
    EXPECT_EQ(add({ MakeItem(1, 100, 20240924) }), 1u);
    EXPECT_EQ(data.GetItems().size(), 1u);

    std::vector<CSignalItem> many;
    // Sequences 2 to 10201 join the 1 already held, which makes 10201 items. The store cuts them
    // to its capacity by dropping the lowest, 1 to 201. With everything kept, adding the same
    // items again therefore brings back 2 to 201, which are 200.
    for (int i = 0; i < 10'200; ++i)
        many.push_back(MakeItem(static_cast<std::uint32_t>(i + 2), 1000 + i, 20240924));
    add(many);
    EXPECT_EQ(data.GetItems().size(), CSignalCallBackData::Capacity);
    EXPECT_EQ(add({ MakeItem(1, 100, 20240924) }), 0u); // it has gone, and stays so
    data.SetKeepAll(true);
    EXPECT_EQ(add(many), 200u);
    EXPECT_EQ(data.GetItems().size(), 10'200u);
}

TEST(Signals, ThresholdsKeepLargeTradesOnly)
{
    constexpr int Volume = 0, Share = 1;
    // The first number of a condition is the exchange, and one with 0 in third place does not
    // count, so a volume of 1 passes the third case. Limits are strict: 200 fails and 201 passes.
    // For exchange 7 the limit is in ten thousands, so 15 means 150000. A share of 5 is a
    // percentage of lastVolume: 50 of 1000. AL000001.TW is not filtered at all.
    struct {
        const char* alert;
        int volume;
        SignalConditions conditions;
        bool passes;
    } cases[] = {
        { "AL000134.TW", 200, { { 1, Volume, 1, { 200 } } }, false },
        { "AL000134.TW", 201, { { 1, Volume, 1, { 200 } } }, true },
        { "AL000134.TW", 1, { { 1, Volume, 0, { 200 } }, { 7, Volume, 1, { 15 } } }, true },
        { "AL000057.HK", 150'000, { { 7, Volume, 1, { 15 } } }, false },
        { "AL000057.HK", 150'001, { { 7, Volume, 1, { 15 } } }, true },
        { "AL000135.TW", 50, { { 1, Share, 1, { 5 } } }, false }, // of 1000 the day before
        { "AL000135.TW", 51, { { 1, Share, 1, { 5 } } }, true },
        { "AL000001.TW", 0, { { 1, Volume, 1, { 200 } } }, true },
    };
    for (auto& c : cases) {
        CSignalItem item;
        item.alertId = c.alert;
        item.volume = c.volume;
        item.lastVolume = 1000;
        EXPECT_EQ(PassesThreshold(c.conditions, item), c.passes) << c.alert << " " << c.volume;
    }
}
