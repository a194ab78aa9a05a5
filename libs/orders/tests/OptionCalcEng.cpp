/*
 * Compares the valuation of option strategies with results worked out by hand or by the pricing
 * function itself. The items have a multiplier of 50, and a calculation gives the statistics and,
 * on demand, series of profits and greeks by price. The first test takes strategies that end
 * together with the holding, the second one an option that outlives it.
 */
#include "libs/orders/OptionCalcEng.h"

#include "libs/market/Pricing.h"

#include <gtest/gtest.h>

using namespace OptionCalcEng;

namespace {

Item Option(bool isBuy, bool isCall, int strike, double price, int daysLeft = 10, int volume = 1)
{
    return { OptionItem, isBuy, price, volume, isCall, strike, daysLeft, 50 };
}

constexpr Outlook AtExpiry { .price = 9000, .volatility = 0.2, .rangeCount = 3, .holdingDays = 10 };

Result Calculate(const std::vector<Item>& items, const Outlook& outlook = AtExpiry, bool withSeries = false)
{
    Result result;
    EXPECT_TRUE(COptionCalcEng::CalcStrategyStat(items, outlook, withSeries, result));
    return result;
}

}

TEST(OptionCalcEng, MeetsPayoffsWorkedByHand)
{
    // In money, at 50 a point. The strangle brings 40 + 35 = 75 points, so 3750, and loses from 75
    // points beyond its strikes: 8725 and 9275. The ratio brings 140 - 120 = 20 points; at 9100
    // another 100 make 120, so 6000, and the second sold call has used these up at 9220.
    struct {
        const char* name;
        std::vector<Item> items;
        double premium, bestProfit, worstLoss;
        std::vector<double> breakEvens;
    } cases[] = {
        // Paid 120 - 70 = 50 points; between the strikes 100 points can be won.
        { "bull call spread", { Option(true, true, 9000, 120), Option(false, true, 9100, 70) }, -2500, 2500, 2500,
            { 9050 } },
        { "sold strangle", { Option(false, true, 9200, 40), Option(false, false, 8800, 35) }, 3750, 3750, -1,
            { 8725, 9275 } },
        { "ratio 1:2", { Option(true, true, 9000, 120), Option(false, true, 9100, 70, 10, 2) }, 1000, 6000, -1,
            { 9220 } },
        { "covered call", { { FuturesItem, true, 9000, 1, false, 0, 10, 50 }, Option(false, true, 9100, 70) }, 3500,
            8500, -1, { 8930 } },
    };
    for (auto& c : cases) {
        auto stat = Calculate(c.items).stat;
        EXPECT_DOUBLE_EQ(stat.premium, c.premium) << c.name;
        EXPECT_DOUBLE_EQ(stat.profitTarget, c.bestProfit) << c.name;
        // A worst loss of -1 marks a strategy whose loss isn't compared: it has an unlimited one,
        // or none worked out here.
        if (c.worstLoss >= 0)
            EXPECT_DOUBLE_EQ(stat.maxRisk, c.worstLoss) << c.name;
        EXPECT_EQ(stat.breakEvens, c.breakEvens) << c.name;
        EXPECT_GT(stat.profitProbability, 0.2) << c.name;
        EXPECT_LT(stat.profitProbability, 0.95) << c.name;
    }
    // 120 points times 50 times 100,000,000 contracts. The contracts times 50 are already too many
    // for 32 bits.
    EXPECT_DOUBLE_EQ(Calculate({ Option(true, true, 9000, 120, 10, 100'000'000) }).stat.premium, -6e11);
}

TEST(OptionCalcEng, ValuesWhatLivesLongerThanItsHolding)
{
    // The sold near option ends, the bought far one still has time value: the best place is the strike.
    std::vector items { Option(false, true, 9000, 120, 10), Option(true, true, 9000, 210, 40) };
    auto result = Calculate(items, AtExpiry, true);
    EXPECT_NEAR(result.stat.targetPrice, 9000, 20);
    EXPECT_EQ(result.stat.breakEvens.size(), 2u);
    EXPECT_DOUBLE_EQ(result.stat.profitTarget, Calculate(items).stat.profitTarget);

    // One series for each of the two items, and the last one for their sum.
    ASSERT_EQ(result.series.size(), 3u);
    // The series begin at lowestPrice and go up point by point, so this is the place of the
    // strike.
    auto at = 9000 - result.lowestPrice;
    // At the strike the sold call ends worthless, and its 120 points are kept.
    EXPECT_DOUBLE_EQ(result.series[0].profits[at], 120 * 50);
    EXPECT_DOUBLE_EQ(result.series[2].profits[at], result.series[0].profits[at] + result.series[1].profits[at]);
    EXPECT_NEAR(result.series[1].greeks[at].delta, 0.5, 0.05);

    // Today is one of the days left, and the last one counts whole.
    for (auto [daysLeft, days] : { std::pair(1, 1), { 2, 1 }, { 10, 9 } }) {
        auto theta = market::PriceOption({ 9000, 9000, days / 365., 0.2 }).theta;
        auto series = Calculate({ Option(true, true, 9000, 50, daysLeft) }, AtExpiry, true);
        EXPECT_DOUBLE_EQ(series.series[0].greeks[9000 - series.lowestPrice].theta, theta) << daysLeft;
    }

    Result none;
    EXPECT_FALSE(COptionCalcEng::CalcStrategyStat({}, AtExpiry, false, none));
    // A price alone is no outlook: the volatility, the range and the days are still zero.
    EXPECT_FALSE(COptionCalcEng::CalcStrategyStat(items, { .price = 9000 }, false, none));
}
