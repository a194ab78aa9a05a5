#pragma once

#include "libs/market/Types.h"

// Arithmetic on tick ladders. Prices are integers in units of 10^-decimals.
namespace market {

int TickAt(const SpreadRule&, int price); // tick of the band that holds the price
int DecimalsAt(const SpreadRule&, int price); // those of the rule without the closing zeros of that tick
int NextUp(const SpreadRule&, int price); // next price strictly above that lies on the ladder
int NextDown(const SpreadRule&, int price); // strictly below; 0 when there is none
int SnapUp(const SpreadRule&, int price); // the price itself when it lies on the ladder
int SnapDown(const SpreadRule&, int price);
int SnapNear(const SpreadRule&, double price);
int StepBy(const SpreadRule&, int price, int ticks); // from a price on the ladder

const std::vector<SpreadRule>& DemoSpreadRules();

enum SpreadRuleId : int16_t {
    LadderStock = 1,
    LadderFund,
    LadderWarrant,
    LadderIndexFuture,
    LadderSpread,
    LadderOption,
    LadderCent, // indexes, China, US
    LadderHongKong,
    LadderCurrency,
    LadderStockFuture,
    LadderElectronicsFuture,
    LadderFinanceFuture,
    LadderElectronicsSpread,
    LadderFinanceSpread,
};

}
