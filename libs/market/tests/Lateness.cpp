/*
 * Moves a demo market forward through one trading day and checks what reaches a user whose data is
 * held back. The first two tests set a lateness, advance the clock, drain the queue and compare
 * what came out with what may be known by then. The last test uses neither queue nor lateness: it
 * reads the odd-lot sets and the quote at the same moments and checks that they agree.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/DemoMarket.h"

#include <gtest/gtest.h>

using namespace market;

namespace {

constexpr int Date = 20240923;

Moment At(int hhmm)
{
    return MidnightOf(Date) + SecondsOfClock(hhmm) * Second;
}

TEST(Lateness, NoticesShowNothingNewerThanTheUserMaySee)
{
    // Date is a Monday, so at 10:05 the last close is that of Friday the 20th: that case still has
    // a price, but of the older date. AtSunrise is already on the new date and has no price yet.
    struct {
        Lateness lateness;
        int date, trades; // at 10:05; 1 some, 0 none
    } cases[] = { { { .minutes = 20 }, Date, 1 }, { { .hold = Lateness::AtSunrise }, Date, 0 },
        { { .hold = Lateness::AtLastClose }, 20240920, 1 } };
    for (auto& c : cases) {
        DemoMarket market(MarketOptions { .date = Date, .time = 100000, .isSmall = true });
        auto symbol = market.Symbols()->Find("2330.TW");
        NoticeQueue queue;
        market.Subscribe(queue, symbol);
        market.SetLateness([&](const Symbol& each) { return each.number == symbol ? c.lateness : Lateness {}; });
        Quote quote;
        auto follow = [&](int hhmm) {
            market.AdvanceTo(At(hhmm));
            for (Notice notice; queue.Take(notice);) {
                // The symbol's own clock, NowOf, is the limit here, not the market's. Reading at
                // the moment of each notice leaves the quote as the last one allowed it.
                EXPECT_LE(notice.moment, market.NowOf(symbol));
                market.Read(symbol, notice.moment, quote);
            }
        };
        follow(1005);
        EXPECT_EQ(quote.date, c.date);
        EXPECT_EQ(quote.Get(FieldPrice) != NoValue, c.trades == 1);
        // 10:05 less 20 minutes is 9:45. Thirty seconds either side of 9:44:30 accepts a last
        // trade from 9:44:00 to 9:45:00 and nothing later.
        if (c.lateness.minutes)
            EXPECT_NEAR(quote.Get(FieldTime), SecondsOfClock(945) - 30, 30);

        follow(1400);
        // At 14:00 even the user 20 minutes behind stands at 13:40, past the last trade at 13:30,
        // so the three cases end alike.
        EXPECT_EQ(quote.date, Date);
        EXPECT_EQ(quote.Get(FieldTime), SecondsOfClock(1330));
    }
}

TEST(Lateness, AHitOfAStrategyComesWithThePriceOfItsMoment)
{
    DemoMarket market(MarketOptions { .date = Date, .time = 85900, .isSmall = true });
    // Taken before any lateness is set, this is the whole day's list that the delayed messages
    // have to add up to.
    auto atOnce = market.StrategyHits(At(1400));
    NoticeQueue queue;
    market.Attach(queue);
    market.SetLateness([](const Symbol&) { return Lateness { .minutes = 20 }; });
    std::vector<std::string> told;
    auto follow = [&](int hhmm) {
        market.AdvanceTo(At(hhmm));
        for (Notice notice; queue.Take(notice);)
            if (notice.kind == NoticeMessage && notice.text.starts_with("<XSMsg"))
                told.push_back(notice.text);
        EXPECT_EQ(market.StrategyHits(market.Now()), told) << "who comes late reads the same";
    };
    // 9:26 shows the market as of 9:06, before the first hit; 10:00 shows it as of 9:40, with some
    // of the hits; 14:00 as of 13:40, with all of them.
    follow(926);
    EXPECT_TRUE(told.empty());
    follow(1000);
    EXPECT_FALSE(told.empty());
    EXPECT_LT(told.size(), atOnce.size());
    follow(1400);
    EXPECT_EQ(told, atOnce);
}

TEST(OddLots, HaveTrialMatchesOfTheirOwnAndBarsOfTheirTrades)
{
    DemoMarket market(MarketOptions { .date = Date, .isSmall = true });
    auto symbol = market.Symbols()->Find("2330.TW");
    Quote quote;
    Records trials, bars, differences;
    market.Read(symbol, At(905), quote);
    market.Read(symbol, SetOddLotTrialMatches, At(905), trials);
    EXPECT_EQ(trials.Get(0, FieldTime), SecondsOfClock(900));
    // The newest record of the set and the quote, both read at 9:05, have to carry the same trial
    // price.
    EXPECT_EQ(trials.Get(trials.Size() - 1, FieldPrice), quote.Get(FieldOddLotTrialPrice));

    market.Read(symbol, At(1000), quote);
    market.Read(symbol, SetOddLotBars, At(1000), bars);
    market.Read(symbol, SetOddLotDifferences, At(1000), differences);
    // By 10:00 the quote no longer holds a trial price, while the bars follow the odd-lot trades.
    EXPECT_EQ(quote.Get(FieldOddLotTrialPrice), NoValue);
    EXPECT_EQ(bars.Get(bars.Size() - 1, FieldBarHigh), quote.Get(FieldOddLotPrice));
    EXPECT_NE(differences.Get(0, FieldBasis), NoValue);
}

}
