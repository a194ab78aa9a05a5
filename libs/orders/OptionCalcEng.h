#pragma once

#include <vector>

// What a set of futures and options gains and loses at each price of its underlying.
namespace OptionCalcEng {

enum ItemKind : int { FuturesItem = 1, OptionItem = 2 };

struct Item {
    ItemKind kind = OptionItem;
    bool isBuy = true;
    double price = 0; // paid or got, in points
    int volume = 1;
    bool isCall = false;
    int strike = 0;
    int daysLeft = 0; // to the last trading day, that included
    int chainFactor = 1; // money for a point
    double dividendPoints = 0; // that the underlying loses till then
};

// Money, and points of the underlying.
struct StatData {
    double premium = 0; // got; below 0 when paid
    double expectedReturn = 0;
    double profitProbability = 0; // a fraction
    double profitTarget = 0, targetPrice = 0; // the largest profit, and where
    double maxRisk = 0, maxLossPoint = 0; // the largest loss, above 0, and where
    std::vector<double> breakEvens; // ascending
};

// As of today. Of one contract as held: a sold one has them with the sign turned. Of the whole in its smallest
// contract.
struct Greeks {
    double delta = 0, gamma = 0, theta = 0, vega = 0, rho = 0;
};

// The values at lowestPrice + i * step.
struct Series {
    std::vector<double> profits;
    std::vector<Greeks> greeks;
};

struct Outlook {
    double price = 0; // of the underlying
    double volatility = 0; // a fraction a year
    double pricedVolatility = 0; // with which options are valued; 0: the same
    double rangeCount = 5; // how far the price may go, in standard deviations of the holding time
    int step = 1;
    int holdingDays = 0; // till the profit is taken; an option that has ended by then is exercised
};

struct Result {
    StatData stat;
    int lowestPrice = 0, highestPrice = 0;
    std::vector<Series> series; // when asked for: of each leg, then of the whole
};

class COptionCalcEng {
public:
    static void Set_RisklessR(double rate); // a year, as a fraction
    // Nothing for no legs, or without a price or a volatility.
    static bool CalcStrategyStat(
        const std::vector<Item>& items, const Outlook& outlook, bool withSeries, Result& result);
};

}
