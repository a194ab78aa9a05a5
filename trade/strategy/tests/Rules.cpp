/*
 * Checks the strategy rules from the contracts they choose to the profit curve of the packs they
 * build. Rules are created by class name through MFC runtime classes and given the same three
 * symbols, so each test starts from a fresh rule. The first test sends each suggested pack through
 * Evaluate and compares the ends of the resulting curve with a table, then looks for the same pack
 * among the built variants. The others cover the choice of expiry, stepping between strikes, and
 * the mapping of wizard answers to an outlook.
 */
#include "trade/strategy/CalcInput.h"
#include "trade/strategy/OutlookAdvice.h"
#include "trade/strategy/tests/Market.h"

#include <cmath>

using namespace OptionCalcEng;

namespace {

// Returns null when no runtime class has this name. The cast is unchecked, so the name must belong
// to a class derived from CRuleBase.
std::unique_ptr<CRuleBase> MakeRule(const char* name)
{
    auto* ruleClass = CRuntimeClass::FromName(name);
    std::unique_ptr<CRuleBase> rule { static_cast<CRuleBase*>(ruleClass ? ruleClass->CreateObject() : nullptr) };
    if (rule)
        rule->SetSymbols("TXO00.TF", "FITXN*1.TF", "FITXN*2.TF");
    return rule;
}

// At the end of its nearest option.
Result Evaluate(const CStrategyPack& pack)
{
    std::vector<Item> items;
    // Only option legs lower this, so a futures leg with a later end doesn't move the evaluation
    // date. With options of 10 and 40 days left, the outlook is made for 10.
    int days = INT_MAX;
    for (auto& leg : pack.legs) {
        double price = GetTradeHub()->GetPriceNow(leg.contract.symbol);
        items.push_back(MakeCalcItem(leg.contract, leg.side == GX_BS_BUY, price));
        if (leg.IsOption())
            days = std::min(days, items.back().daysLeft);
    }
    Result result;
    auto outlook = MakeOutlook("TXO00.TF", 12, days);
    // gtest's ASSERT macros return without a value and so can't be used in a function that returns
    // Result. A failure here is recorded and the caller goes on.
    EXPECT_TRUE(outlook && COptionCalcEng::CalcStrategyStat(items, *outlook, true, result));
    return result;
}

enum Best { AtPrice, Above, Below, Away };

}

// Each strategy does what its name promises: how it gains with a far lower and a far higher index, and where most.
TEST_F(StrategyMarket, EachRuleGainsFromTheMarketThatItIsMeantFor)
{
    struct {
        const char* rule;
        // Rounded delta of the whole pack at the lowest and highest index of the curve. The sign
        // follows the index, not the gain: -1 below means that profit grows as the index falls, so
        // { -1, 1 } gains on both sides and { 1, -1 } loses on both.
        int deltaBelow, deltaAbove;
        Best best;
    } cases[] = {
        { "CRule00", 0, 1, Above },
        { "CRule01", 1, 0, Above },
        { "CRule02", 0, 0, Above },
        { "CRule03", 0, 0, Above },
        { "CRule04", 1, 1, Above },
        { "CRule05", 0, 1, Above },
        { "CRule06", 0, 0, Above },
        { "CRule07", 0, 0, Away },
        { "CRule08", 0, 1, Above },
        { "CRule09", 0, 0, AtPrice },
        { "CRule010", 1, 0, Above },
        { "CRule10", -1, 0, Below },
        { "CRule11", 0, -1, Below },
        { "CRule12", 0, 0, Below },
        { "CRule13", 0, 0, Below },
        { "CRule14", -1, -1, Below },
        { "CRule15", -1, 0, Below },
        { "CRule16", 0, 0, Below },
        { "CRule17", 0, 0, Away },
        { "CRule18", -1, 0, Below },
        { "CRule19", 0, 0, AtPrice },
        { "CRule110", 0, -1, Below },
        { "CRule20", 1, -1, AtPrice },
        { "CRule21", 1, -1, AtPrice },
        { "CRule22", 0, 0, AtPrice },
        { "CRule23", 0, 0, AtPrice },
        { "CRule24", 0, 0, AtPrice },
        { "CRule25", 0, 0, AtPrice },
        { "CRule26", 0, -1, AtPrice },
        { "CRule27", 1, 0, AtPrice },
        { "CRule30", -1, 1, Away },
        { "CRule31", -1, 1, Away },
        { "CRule32", 0, 0, AtPrice },
    };
    constexpr int Interval = 100;
    double price = GetTradeHub()->GetPriceNow("TXO00.TF");
    for (auto& c : cases) {
        SCOPED_TRACE(c.rule);
        auto rule = MakeRule(c.rule);
        // A failure ends the whole test, so the rules further down the table aren't tried.
        ASSERT_TRUE(rule && rule->BuildSuggestedPack(NearMonth));
        auto pack = rule->GetSuggestedPack();
        auto result = Evaluate(pack);
        auto& whole = result.series.back();
        EXPECT_EQ(std::lround(whole.greeks.front().delta), c.deltaBelow);
        EXPECT_EQ(std::lround(whole.greeks.back().delta), c.deltaAbove);
        // AtPrice allows the target to lie up to 200 points from the price. Above and Below only
        // compare the profits at the two ends, and Away leaves the judgement to the deltas.
        if (c.best == AtPrice)
            EXPECT_NEAR(result.stat.targetPrice, price, 2 * Interval);
        else if (c.best != Away)
            EXPECT_EQ(whole.profits.back() > whole.profits.front(), c.best == Above);

        CStrategyPackVector packs;
        ASSERT_TRUE(rule->BuildPacks(Interval, &packs, NearMonth));
        EXPECT_GT(packs.size(), 30u);
        auto suggested = std::ranges::find_if(packs, &CStrategyPack::Suggested);
        ASSERT_TRUE(suggested != packs.end());
        EXPECT_TRUE(*suggested == pack);
        // The search above proves that there is at least one suggested pack; the count rules out a
        // second.
        EXPECT_EQ(std::ranges::count_if(packs, &CStrategyPack::Suggested), 1);
        if (rule->HasStrikeInterval() && pack.legs.size() == 2) { // neighbours aren't 300 apart
            // Packs left from the first call would otherwise be able to satisfy or spoil the
            // checks on the wider interval.
            packs.clear();
            rule->BuildPacks(3 * Interval, &packs, NearMonth);
            EXPECT_FALSE(packs.empty() || std::ranges::count_if(packs, &CStrategyPack::Suggested));
        }
    }
}

TEST_F(StrategyMarket, ChoosesContractsByTheirEnd)
{
    auto rule = MakeRule("CRule22");
    COptSymbolList *near = nullptr, *far = nullptr;
    ASSERT_TRUE(rule->GetMonthLists(NearMonth, &near, &far));
    EXPECT_LT(near->expiry, far->expiry);
    EXPECT_TRUE(near->series.IsEmpty() && far->series.IsEmpty());
    // Kept before the next call overwrites far. The far list of NearMonth must be the very same
    // object as the near list of FarMonth, as pointers are compared.
    auto* second = far;
    ASSERT_TRUE(rule->GetMonthLists(FarMonth, &near, &far));
    EXPECT_EQ(near, second);
    ASSERT_TRUE(rule->GetMonthLists(ShortDated, &near, &far));
    EXPECT_LT(near->expiry, far->expiry);
    EXPECT_TRUE(!near->series.IsEmpty() && far->series.IsEmpty());
    EXPECT_LT(rule->GetRemainingDays(NearMonth), rule->GetRemainingDays(FarMonth));
    // 50 is half of a 100-point strike step, the furthest that the nearest strike can be from the
    // price.
    EXPECT_NEAR(rule->GetAtmStrike(NearMonth), rule->GetLastPrice(), 50);

    CStrategyPackVector packs;
    // Neither value is accepted as a contract: both builders must return false, and packs must
    // still be empty after the loop.
    for (int contract : { -1, 3 }) {
        EXPECT_FALSE(rule->BuildPacks(100, &packs, contract) || rule->BuildSuggestedPack(contract));
        EXPECT_EQ(rule->GetAtmStrike(contract), NoPrice);
    }
    EXPECT_TRUE(packs.empty());
    EXPECT_FALSE(MakeRule("CRule33")->RunWizard(nullptr, nullptr, 0));
}

// The step is looked up again at each strike on the way. From 2950, two steps up are 50 and then
// 100, giving 3100; from 9900 they are 100 and then 200, giving 10200. Downwards, 10000 already
// uses its own 200 and gives 9800.
TEST(StepStrike, TakesTheStepOfTheStrikeThatItLeaves)
{
    struct {
        double strike;
        int steps;
        double expected;
    } cases[] = { { 2950, 2, 3100 }, { 3000, -1, 2900 }, { 10000, -1, 9800 }, { 9900, 2, 10200 }, { 9000, 0, 9000 } };
    for (auto& c : cases)
        EXPECT_EQ(StepStrike(c.strike, c.steps), c.expected) << c.strike;
}

TEST_F(StrategyMarket, AnswersOfTheWizardBecomeAnOutlook)
{
    auto rule = MakeRule("CRule33");
    int price = static_cast<int>(rule->GetLastPrice()), days = rule->GetRemainingDays(NearMonth);
    // Rows in pairs pin down the limits. A rise 900 above the price is strong and one of 700
    // isn't; a break on day days - 1 counts, while one on day days comes too late and leaves
    // Range.
    struct {
        int trend, detail;
        int value; // above the price; for a range, of its middle
        // Counted against the remaining days of the near contract, so the rows hold whatever date
        // the market has.
        int days;
        int expected;
    } cases[] = {
        { RisingTrend, 0, 900, 0, StrongRise },
        { RisingTrend, 0, 700, 0, Rise },
        { RisingTrend, 1, 200, days - 1, Rise },
        { RisingTrend, 1, -200, days - 1, Range },
        { RisingTrend, 5, 200, days, Range },
        { RisingTrend, 4, -100, 0, Rise },
        { RisingTrend, 4, -900, 0, Range },
        { FallingTrend, 0, -900, 0, StrongFall },
        { FallingTrend, 4, 100, 0, Fall }, // near the resistance the rebound ends
        { FallingTrend, 4, 900, 0, Range },
        { FallingTrend, 1, -200, days - 1, Fall },
        { FallingTrend, 5, 200, days - 1, Range },
        { LevelTrend, 0, 0, 0, Range },
        { BreakingTrend, 0, 0, days - 1, Rise },
        { BreakingTrend, 1, 0, days - 1, Fall },
        { BreakingTrend, 1, 0, days, Range },
        { UnclearTrend, 0, -900, 0, Rise },
        { UnclearTrend, 1, 900, 0, Fall },
        { UnclearTrend, 4, 0, 0, Fall },
        { NoTrend, 0, 0, 0, NoOutlook },
    };
    for (auto& c : cases) {
        int value = price + c.value;
        // The range reaches 100 to each side, which keeps value as its middle.
        WizardOutlook answers { c.trend, c.detail, value, c.days, value - 100, value + 100 };
        EXPECT_EQ(MapOutlook(*rule, NearMonth, answers), c.expected)
            << c.trend << "/" << c.detail << " " << c.value << " " << c.days;
    }
}
