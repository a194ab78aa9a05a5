/*
 * Follows one large trade from the demo market into the message column of a quote pane. The
 * helpers find the next such hit and how far the user's data lags behind. The test then moves the
 * market to it, waits for the text, lets it expire by timer ticks, and checks that a hidden pane
 * drops its request.
 */
#include "libs/market/Calendar.h"
#include "panes/quote/tests/QuoteWorld.h"

namespace {

constexpr int LargeTrade = 134;

constexpr const char* LargeTradeId = "AL000134.TW";

// Of what the user may see, and of its signals.
market::Moment GetLateness()
{
    auto& market = QuoteWorld::Market();
    return market.Now() - market.NowOf(market.Symbols()->Find(LargeTradeId));
}

// The first one after the market's present time.
market::Hit NextLargeTrade()
{
    auto& market = QuoteWorld::Market();
    auto hits = market.TheWorld().HitsOn(1, market.TheWorld().firstDay);
    // The lag is taken off first, so that the hit is still ahead for the user and not just for the
    // market. The search relies on hits sorted by time and skips one at this very moment.
    auto now = market::MillisOn(market.TheWorld().firstDay, market.Now() - GetLateness());
    return *std::ranges::upper_bound(hits->at(LargeTrade), now, {}, &market::Hit::millis);
}

}

TEST(QuoteSignals, TheColumnShowsTheLatestHitOfEachStockForAMinute)
{
    QuoteWorld world;
    auto hit = NextLargeTrade();
    auto stock = CString(world.Market().Symbols()->At(hit.signal.symbol).id);
    world.SetColumns("1,2,48");
    auto& pane = world.Open({ { "ListID", world.AddList("訊號", stock + ",TSE.TW") }, { "ShowMessageField", "1" },
        { "AlertCondition", "1,0,1,100" }, { "ColumnWidth", "80,80,80,300" } });
    auto& grid = world.Grid();
    constexpr int MessageColumn = 3;
    auto message = [&](int row) { return QuoteWorld::CellText(grid, row, MessageColumn); };
    // Empty before the market moves, which shows that the later text comes from the hit.
    EXPECT_EQ(message(0), "");

    auto day = market::MidnightOf(market::TradingDate(world.Market().TheWorld().firstDay));
    // With a lag of ten minutes, a hit at 10:00 becomes visible when the market reaches 10:10, so
    // the lag is added again.
    world.Market().AdvanceTo(day + hit.millis + GetLateness());
    ASSERT_TRUE(world.app.PumpUntil([&] { return !message(0).IsEmpty(); }, 20000));
    EXPECT_GE(message(0).Find("單量大於100張(台灣)"), 0) << message(0).GetString();
    EXPECT_EQ(message(1), "");

    if (auto* folder = std::getenv("GALLERY"))
        SavePicture(world.frame, FormatText("%s/column.png", folder).c_str());

    constexpr int ExpiryTickMs = 15000;
    // Three ticks make 45 seconds, and the message must still stand. The fourth completes the
    // minute.
    world.clock.Advance(world.app, 3 * ExpiryTickMs, ExpiryTickMs);
    EXPECT_NE(message(0), "");
    world.clock.Advance(world.app, ExpiryTickMs, ExpiryTickMs);
    EXPECT_TRUE(world.app.PumpUntil([&] { return message(0).IsEmpty(); }, 20000));

    // A pane that nobody sees asks for none.
    pane.Activate(false);
    EXPECT_TRUE(CSignalCallBackDataAdapter::GetInstance().GetSignalItems(LargeTradeId).empty());
    pane.Activate(true);
    EXPECT_TRUE(world.app.PumpUntil(
        [] { return !CSignalCallBackDataAdapter::GetInstance().GetSignalItems(LargeTradeId).empty(); }, 20000));
}
