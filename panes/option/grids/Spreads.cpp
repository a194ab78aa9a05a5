/*
 * Computes what a vertical spread costs, risks and can gain from the quotes of its two legs.
 */
#include "panes/option/grids/Spreads.h"

#include <cmath>

namespace {

std::optional<double> Difference(std::optional<double> a, std::optional<double> b)
{
    return a && b ? std::optional(*a - *b) : std::nullopt;
}

}

// A bull call buying 23000 at 314 and selling 23200 at 205 opens at -109: it loses 109 at most,
// gains 91 at most, breaks even at 23109 and has a reward of about 0.83. Closing needs the
// opposite prices, so it can be known when opening is not.
SpreadFigures ComputeSpread(int kind, const SpreadLegQuote& lower, const SpreadLegQuote& higher)
{
    constexpr double SmallestShown = 0.005;
    auto& bought = BuysLowerStrike(kind) ? lower : higher;
    auto& sold = BuysLowerStrike(kind) ? higher : lower;
    SpreadFigures figures { .closing = Difference(bought.bid, sold.ask), .opening = Difference(sold.bid, bought.ask) };
    if (!figures.opening)
        return figures;
    auto width = higher.strike - lower.strike;
    auto isDebit = IsDebitSpread(kind);
    // The strikes' distance counts against a credit and for a debit: a credit of 102 over 200
    // points can lose 98.
    figures.maximumLoss = *figures.opening - (isDebit ? 0 : width);
    figures.maximumProfit = *figures.opening + (isDebit ? width : 0);
    // What the user has paid or got moves it away from the strike where the option begins to have a value.
    auto premium = isDebit ? -*figures.opening : *figures.opening;
    figures.breakEven = IsCallSpread(kind) ? lower.strike + premium : higher.strike - premium;
    // A loss that would read as 0.00 gives no reward, which also avoids dividing by zero.
    if (std::abs(*figures.maximumLoss) >= SmallestShown)
        figures.reward = *figures.maximumProfit / std::abs(*figures.maximumLoss);
    return figures;
}
