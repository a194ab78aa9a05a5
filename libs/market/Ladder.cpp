/*
 * Moves integer prices along ladders whose tick can change from one price band to the next. BandAt
 * finds the band, FloorTo rounds down inside it, and the snapping and stepping functions build on
 * these two. A rule with a single band keeps its tick in fixedTick, so TickAt and StepBy can do
 * without the search. The demo rules are built on first use and then shared.
 */
#include "libs/market/Ladder.h"

#include <algorithm>
#include <cmath>

namespace market {
namespace {

constexpr int32_t Open = 2147483647;

// A price below the first band still gets that band, and the last one has no upper limit, so the
// rule needs at least one band. The upper bound is exclusive: with bands from 0 and 1000, 999 is
// in the first and 1000 in the second.
const SpreadBand& BandAt(const SpreadRule& rule, int price)
{
    size_t band = 0;
    while (band + 1 < rule.bands.size() && price >= rule.bands[band].high)
        ++band;
    return rule.bands[band];
}

int FloorTo(int price, int low, int tick)
{
    // The remainder takes the sign of the dividend. For -130 with low 0 and tick 100 it is -30,
    // which becomes 70 and gives -200, not -100.
    int rest = (price - low) % tick;
    return price - (rest < 0 ? rest + tick : rest);
}

SpreadRule Rule(SpreadRuleId id, int decimals, std::initializer_list<std::pair<int, int>> ticks)
{
    SpreadRule rule { .id = id, .decimals = int16_t(decimals) };
    for (auto [from, tick] : ticks) {
        // Each start closes the band before it, so the pairs must come in ascending order.
        if (!rule.bands.empty())
            rule.bands.back().high = from;
        rule.bands.push_back({ from, Open, tick });
    }
    if (rule.bands.size() == 1)
        rule.fixedTick = rule.bands[0].tick;
    return rule;
}

}

int TickAt(const SpreadRule& rule, int price)
{
    return rule.fixedTick ? rule.fixedTick : BandAt(rule, price).tick;
}

int DecimalsAt(const SpreadRule& rule, int price)
{
    int decimals = rule.decimals;
    // A tick of 50 drops one decimal, a tick of 500 two.
    for (int tick = TickAt(rule, price); decimals > 0 && tick > 0 && tick % 10 == 0; tick /= 10)
        --decimals;
    return decimals;
}

int SnapDown(const SpreadRule& rule, int price)
{
    auto& band = BandAt(rule, price);
    return FloorTo(price, band.low, band.tick);
}

int SnapUp(const SpreadRule& rule, int price)
{
    int lower = SnapDown(rule, price);
    return lower == price ? price : lower + TickAt(rule, lower);
}

int NextUp(const SpreadRule& rule, int price)
{
    int lower = SnapDown(rule, price);
    return lower + TickAt(rule, lower);
}

int NextDown(const SpreadRule& rule, int price)
{
    if (price <= 0 && !rule.allowsNegative)
        return 0;
    // Starting from price - 1 lets the band below decide at an edge: with ticks 1 and 5 around
    // 1000, the step down leads to 999, not 995.
    return SnapDown(rule, price - 1);
}

int SnapNear(const SpreadRule& rule, double price)
{
    auto& band = BandAt(rule, int(std::floor(price)));
    // Adding a half before the floor sends ties upwards, below zero too: -150 with tick 100
    // becomes -100.
    return band.low + int(std::floor((price - band.low) / band.tick + 0.5)) * band.tick;
}

int StepBy(const SpreadRule& rule, int price, int ticks)
{
    if (rule.fixedTick)
        return price + ticks * rule.fixedTick;
    // The band is looked up again for each step, as a step may cross an edge: two ticks up from
    // 999 give 1000, then 1005.
    for (; ticks > 0; --ticks)
        price = NextUp(rule, price);
    for (; ticks < 0; ++ticks)
        price = NextDown(rule, price);
    return price;
}

const std::vector<SpreadRule>& DemoSpreadRules()
{
    static const std::vector<SpreadRule> rules = [] {
        std::vector<SpreadRule> all {
            Rule(LadderStock, 2,
                { { 0, 1 }, { 1000, 5 }, { 5000, 10 }, { 10000, 50 }, { 50000, 100 }, { 100000, 500 } }),
            Rule(LadderFund, 2, { { 0, 1 }, { 5000, 5 } }),
            Rule(
                LadderWarrant, 2, { { 0, 1 }, { 500, 5 }, { 1000, 10 }, { 5000, 50 }, { 10000, 100 }, { 50000, 500 } }),
            Rule(LadderIndexFuture, 2, { { 0, 100 } }),
            Rule(LadderSpread, 2, { { 0, 100 } }),
            Rule(LadderOption, 2, { { 0, 10 }, { 1000, 50 }, { 5000, 100 }, { 50000, 500 }, { 100000, 1000 } }),
            Rule(LadderCent, 2, { { 0, 1 } }),
            Rule(LadderHongKong, 3,
                { { 0, 1 }, { 250, 5 }, { 500, 10 }, { 10000, 20 }, { 20000, 50 }, { 100000, 100 }, { 200000, 200 },
                    { 500000, 500 }, { 1000000, 1000 }, { 2000000, 2000 }, { 5000000, 5000 } }),
            Rule(LadderCurrency, 4, { { 0, 1 } }),
            Rule(LadderStockFuture, 2,
                { { 0, 1 }, { 1000, 5 }, { 5000, 10 }, { 10000, 50 }, { 50000, 100 }, { 100000, 500 } }),
            Rule(LadderElectronicsFuture, 2, { { 0, 5 } }),
            Rule(LadderFinanceFuture, 2, { { 0, 20 } }),
            Rule(LadderElectronicsSpread, 2, { { 0, 5 } }),
            Rule(LadderFinanceSpread, 2, { { 0, 20 } }),
        };
        // Ids start at 1, so the list above must keep the order of the enum for this index to hit
        // the right rule.
        for (auto spread : { LadderSpread, LadderElectronicsSpread, LadderFinanceSpread })
            all[spread - 1].allowsNegative = true;
        return all;
    }();
    return rules;
}

}
