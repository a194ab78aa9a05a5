#pragma once

#include "libs/controls/Pictures.h"
#include "trade/strategy/RuleBase.h"

#include <climits>

// From what the user expects of the market to the strategy that fits it.

enum Outlook : int { StrongRise = 0, Rise = 1, Range = 2, Fall = 3, StrongFall = 4, NoOutlook = 5 };
enum VolatilityOutlook : int { VolatilityGrows = 0, VolatilityShrinks = 1, NoVolatilityOutlook = 2 };

struct StrategyAdvice {
    UINT nameId = 63571; // "nothing was found"
    UINT pictureBitmap = 0;
    int pictureIndex = 0;
    CStrategyPack pack; // its legs, round the price of this moment; without any there is no advice
};
StrategyAdvice SuggestStrategy(const CRuleBase& rule, int contract, int outlook, int volatility, ExpiryBand band);
// The near month while it has a week left, else the far one.
ContractChoice PickQuickContract(const CRuleBase& rule);
Picture GetStrategyPicture(UINT bitmap, int index); // empty: there is none

// ---- The wizard asks in two steps: for the trend, then for its details

enum Trend : int {
    RisingTrend = 0,
    FallingTrend = 1,
    LevelTrend = 2,
    BreakingTrend = 3,
    UnclearTrend = 4,
    NoTrend = 5
};
constexpr int TrendCount = 5;

enum OutlookInput : int {
    InputNothing = 0,
    InputTarget = 1,
    InputRange = 2, // how many days, and between which prices
    InputSupport = 3,
    InputResistance = 4,
};

struct OutlookChoice {
    UINT textId;
    UINT bitmapId;
    int imageIndex;
};
OutlookChoice GetTrendChoice(int trend);
std::vector<OutlookChoice> GetDetailChoices(int trend);
OutlookInput GetNeededInput(int trend, int detail);

struct WizardOutlook {
    int Trend = NoTrend;
    int Detail = -1;
    int Value = 0; // the target, the support or the resistance
    int Days = 0;
    int RangeLow = 0, RangeHigh = 0;
};
// NoOutlook where the market doesn't tell what it takes.
int MapOutlook(const CRuleBase& rule, int contract, const WizardOutlook& answers);
