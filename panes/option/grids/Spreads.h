#pragma once

#include <optional>

// A vertical spread buys one option and sells another of the same month and side. Its kind is one of
// COptionModeData::BullCall to BearPut.

constexpr int FirstSpreadKind = 1;

// What the two choices of the user stand for, and back.
constexpr int GetSpreadKind(bool isCall, bool isBull)
{
    return FirstSpreadKind + (isCall ? 0 : 2) + (isBull ? 0 : 1);
}
constexpr bool IsCallSpread(int kind)
{
    return kind < FirstSpreadKind + 2;
}
constexpr bool IsBullSpread(int kind)
{
    return (kind - FirstSpreadKind) % 2 == 0;
}
// Whoever thinks that prices rise buys the lower strike.
constexpr bool BuysLowerStrike(int kind)
{
    return IsBullSpread(kind);
}
// Opening it costs money; the others bring some.
constexpr bool IsDebitSpread(int kind)
{
    return IsCallSpread(kind) == IsBullSpread(kind);
}

struct SpreadLegQuote {
    std::optional<double> bid, ask;
    double strike = 0;
};

// In points; below zero is what the user pays or loses. None while a price is missing.
struct SpreadFigures {
    std::optional<double> maximumLoss, maximumProfit;
    std::optional<double> reward; // profit for each point of loss; none without a loss
    std::optional<double> breakEven;
    std::optional<double> closing, opening;
};

SpreadFigures ComputeSpread(int kind, const SpreadLegQuote& lower, const SpreadLegQuote& higher);
