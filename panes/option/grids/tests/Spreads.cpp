/*
 * Checks ComputeSpread against the value of the two contracts at expiry, worked out separately for
 * each kind, and checks which figures remain when prices are missing or the spread is free.
 */
#include "panes/option/grids/Spreads.h"

#include "panes/option/OptionModeData.h"

#include <gtest/gtest.h>

namespace {

constexpr int Kinds[]
    = { COptionModeData::BullCall, COptionModeData::BearCall, COptionModeData::BullPut, COptionModeData::BearPut };

// What the two contracts are worth together once prices stand there.
double ValueAtExpiry(int kind, double price)
{
    // An option is never worth less than nothing. At 26000 the calls are worth 3000 and 2800, so a
    // bull call has 200 and a bear call -200.
    auto worth = [&](double strike) { return std::max(IsCallSpread(kind) ? price - strike : strike - price, 0.0); };
    return (worth(23000) - worth(23200)) * (BuysLowerStrike(kind) ? 1 : -1);
}

}

// A spread loses most beyond one of its strikes, gains most beyond the other, and is worth its price in between.
TEST(Spreads, FiguresAreThoseOfTheContractsAtExpiry)
{
    // Each quote is bid, ask and strike. Bid and ask differ, so taking the wrong side of a quote
    // would show in the figures.
    SpreadLegQuote lowerCall { 310, 314, 23000 }, higherCall { 205, 208, 23200 };
    SpreadLegQuote lowerPut { 180, 183, 23000 }, higherPut { 270, 275, 23200 };
    for (auto kind : Kinds) {
        auto figures = IsCallSpread(kind) ? ComputeSpread(kind, lowerCall, higherCall)
                                          : ComputeSpread(kind, lowerPut, higherPut);
        // Both prices lie well outside the strikes, where the value no longer moves. For the bull
        // call the results are -109 and 91.
        auto below = ValueAtExpiry(kind, 20000) + *figures.opening,
             above = ValueAtExpiry(kind, 26000) + *figures.opening;
        EXPECT_DOUBLE_EQ(*figures.maximumLoss, std::min(below, above)) << kind;
        EXPECT_DOUBLE_EQ(*figures.maximumProfit, std::max(below, above)) << kind;
        EXPECT_NEAR(ValueAtExpiry(kind, *figures.breakEven) + *figures.opening, 0, 1e-9) << kind;
        // The loss is below zero here, so its sign is turned to get a positive ratio.
        EXPECT_DOUBLE_EQ(*figures.reward, *figures.maximumProfit / -*figures.maximumLoss) << kind;
        EXPECT_EQ(*figures.opening < 0, IsDebitSpread(kind)) << kind;
        EXPECT_EQ(GetSpreadKind(IsCallSpread(kind), IsBullSpread(kind)), kind);
    }
}

TEST(Spreads, WantOnlyThePricesThatTheyNeed)
{
    // The lower leg has no ask and the higher no bid, so a bull call can be closed, for 310 - 208,
    // but not opened.
    SpreadLegQuote lower { .bid = 310, .strike = 23000 }, higher { .ask = 208, .strike = 23200 };
    auto figures = ComputeSpread(COptionModeData::BullCall, lower, higher);
    EXPECT_EQ(figures.closing, 102);
    EXPECT_FALSE(
        figures.opening || figures.maximumLoss || figures.maximumProfit || figures.breakEven || figures.reward);

    // Buying and selling at the same price opens at 0, so the loss exists but is 0, and no reward
    // can be formed from it.
    lower.ask = higher.bid = 210; // costs nothing
    figures = ComputeSpread(COptionModeData::BullCall, lower, higher);
    EXPECT_EQ(figures.maximumLoss, 0);
    EXPECT_FALSE(figures.reward);
}
