/*
 * Finds an option strategy for an expected market. SuggestStrategy looks up the table row for an
 * outlook, a volatility and an expiry band, and turns its strike offsets into listed contracts
 * round the strike at the money, moving the legs together where one is missing. The wizard's
 * functions lead up to that: GetDetailChoices and GetNeededInput tell what to ask, and MapOutlook
 * condenses the answers into the outlook that SuggestStrategy takes.
 */
#include "trade/strategy/OutlookAdvice.h"

namespace {

struct LegSpec {
    bool isBuy;
    bool isCall;
    // Positive offsets are higher strikes, for calls and puts alike.
    int offset; // in strikes from the one at the money
};

// Where a strike isn't listed, the legs may move together.
enum class Retry { None, Down, Up };

struct Recommendation {
    Outlook outlook;
    VolatilityOutlook volatility;
    ExpiryBand band;
    UINT nameId;
    UINT pictureBitmap;
    int pictureIndex;
    Retry retry;
    // The order matters in a spread: MayMove reads the second leg when moving down and the first
    // when moving up.
    std::vector<LegSpec> legs;
};

enum StrategyName : UINT {
    BuyCall = 63572,
    BuyPut = 63573,
    BuyStrangle = 63576,
    BuyStraddle = 63577,
    Condor = 63578,
    Butterfly = 63579,
    BullCallSpread = 63580,
    BullPutSpread = 63581,
    BearCallSpread = 63582,
    BearPutSpread = 63583,
};

constexpr UINT RisingStrip = 64, FallingStrip = 65, RangeStrip = 66, BreakStrip = 67;
constexpr bool Buy = true, Sell = false, Call = true, Put = false;
constexpr auto Grows = VolatilityGrows, Shrinks = VolatilityShrinks;
constexpr auto Long = LongBand, Middle = MiddleBand, Short = ShortBand;

// One row for each of the 30 combinations of outlook, volatility and band. The rising rows fall
// back to lower strikes and the falling ones to higher. Those for a range don't move, so one
// missing contract leaves them without advice.
const Recommendation Recommendations[] = {
    { StrongRise, Grows, Long, BuyCall, RisingStrip, 0, Retry::Down, { { Buy, Call, 4 } } },
    { StrongRise, Grows, Middle, BuyCall, RisingStrip, 0, Retry::Down, { { Buy, Call, 2 } } },
    { StrongRise, Grows, Short, BuyCall, RisingStrip, 0, Retry::Down, { { Buy, Call, 0 } } },
    { StrongRise, Shrinks, Long, BuyCall, RisingStrip, 0, Retry::Down, { { Buy, Call, 2 } } },
    { StrongRise, Shrinks, Middle, BullCallSpread, RisingStrip, 2, Retry::Down,
        { { Buy, Call, 2 }, { Sell, Call, 3 } } },
    { StrongRise, Shrinks, Short, BuyCall, RisingStrip, 0, Retry::Down, { { Buy, Call, -2 } } },

    { Rise, Grows, Long, BullCallSpread, RisingStrip, 2, Retry::Down, { { Buy, Call, 2 }, { Sell, Call, 3 } } },
    { Rise, Grows, Middle, BullCallSpread, RisingStrip, 2, Retry::Down, { { Buy, Call, 1 }, { Sell, Call, 2 } } },
    { Rise, Grows, Short, BullCallSpread, RisingStrip, 2, Retry::Down, { { Buy, Call, 0 }, { Sell, Call, 1 } } },
    { Rise, Shrinks, Long, BullPutSpread, RisingStrip, 3, Retry::Down, { { Sell, Put, -2 }, { Buy, Put, -3 } } },
    { Rise, Shrinks, Middle, BullPutSpread, RisingStrip, 3, Retry::Down, { { Sell, Put, -1 }, { Buy, Put, -2 } } },
    { Rise, Shrinks, Short, BullPutSpread, RisingStrip, 3, Retry::Down, { { Sell, Put, 0 }, { Buy, Put, -1 } } },

    { Range, Grows, Long, BuyStrangle, BreakStrip, 1, Retry::None, { { Buy, Call, 3 }, { Buy, Put, -3 } } },
    { Range, Grows, Middle, BuyStrangle, BreakStrip, 1, Retry::None, { { Buy, Call, 2 }, { Buy, Put, -2 } } },
    { Range, Grows, Short, BuyStraddle, BreakStrip, 0, Retry::None, { { Buy, Call, 0 }, { Buy, Put, 0 } } },
    { Range, Shrinks, Long, Condor, RangeStrip, 5, Retry::None,
        { { Sell, Put, -1 }, { Buy, Put, -2 }, { Sell, Call, 1 }, { Buy, Call, 2 } } },
    { Range, Shrinks, Middle, Condor, RangeStrip, 5, Retry::None,
        { { Sell, Put, -1 }, { Buy, Put, -2 }, { Sell, Call, 1 }, { Buy, Call, 2 } } },
    { Range, Shrinks, Short, Butterfly, RangeStrip, 4, Retry::None,
        { { Sell, Put, 0 }, { Buy, Put, -1 }, { Sell, Call, 0 }, { Buy, Call, 1 } } },

    { Fall, Grows, Long, BearPutSpread, FallingStrip, 2, Retry::Up, { { Buy, Put, -2 }, { Sell, Put, -3 } } },
    { Fall, Grows, Middle, BearPutSpread, FallingStrip, 2, Retry::Up, { { Buy, Put, -1 }, { Sell, Put, -2 } } },
    { Fall, Grows, Short, BearPutSpread, FallingStrip, 2, Retry::Up, { { Buy, Put, 0 }, { Sell, Put, -1 } } },
    { Fall, Shrinks, Long, BearCallSpread, FallingStrip, 3, Retry::Up, { { Sell, Call, 2 }, { Buy, Call, 3 } } },
    { Fall, Shrinks, Middle, BearCallSpread, FallingStrip, 3, Retry::Up, { { Sell, Call, 1 }, { Buy, Call, 2 } } },
    { Fall, Shrinks, Short, BearCallSpread, FallingStrip, 3, Retry::Up, { { Sell, Call, 0 }, { Buy, Call, 1 } } },

    { StrongFall, Grows, Long, BuyPut, FallingStrip, 0, Retry::Up, { { Buy, Put, -4 } } },
    { StrongFall, Grows, Middle, BuyPut, FallingStrip, 0, Retry::Up, { { Buy, Put, -2 } } },
    { StrongFall, Grows, Short, BuyPut, FallingStrip, 0, Retry::Up, { { Buy, Put, 0 } } },
    { StrongFall, Shrinks, Long, BuyPut, FallingStrip, 0, Retry::Up, { { Buy, Put, -2 } } },
    { StrongFall, Shrinks, Middle, BearPutSpread, FallingStrip, 2, Retry::Up, { { Buy, Put, -2 }, { Sell, Put, -3 } } },
    { StrongFall, Shrinks, Short, BuyPut, FallingStrip, 0, Retry::Up, { { Buy, Put, 1 } } },
};

constexpr int FarthestRetry = 2; // of the leg of a spread that is nearer to where it moves from

// All or nothing: one missing contract gives an empty pack, which BuildPack takes as a reason to
// try elsewhere. The legs keep their distance, as offsets 2 and 3 moved by -1 are looked for at 1
// and 2.
CStrategyPack FindLegs(COptSymbolList& list, double atm, const std::vector<LegSpec>& legs, int moved)
{
    CStrategyPack pack { .Suggested = true };
    for (auto& leg : legs) {
        auto* contract = list.GetOptSymbolInfo(StepStrike(atm, leg.offset + moved), leg.isCall);
        if (!contract)
            return {};
        pack.legs.push_back({ *contract, leg.isBuy ? GX_BS_BUY : GX_BS_SELL });
    }
    return pack;
}

// Limits how far a spread may wander from the money. A call spread with offsets 2 and 3 that moves
// down may go by -5, to -3 and -2; at -6 the second leg would be at -3, beyond the limit, and the
// search ends.
bool MayMove(const Recommendation& wanted, int moved)
{
    if (wanted.legs.size() == 1)
        return true;
    return wanted.retry == Retry::Down ? wanted.legs[1].offset + moved >= -FarthestRetry
                                       : wanted.legs[0].offset + moved <= FarthestRetry;
}

CStrategyPack BuildPack(const CRuleBase& rule, int contract, const Recommendation& wanted)
{
    COptSymbolList* list = nullptr;
    double atm = rule.GetAtmStrike(contract);
    // Without a strike at the money the offsets have nothing to count from, so the pack stays
    // empty.
    if (atm == NoPrice || !rule.GetMonthLists(contract, &list))
        return {};
    auto pack = FindLegs(*list, atm, wanted.legs, 0);
    int step = wanted.retry == Retry::Down ? -1 : 1;
    // Ends at the first complete set of legs. The size of the list bounds the tries, as MayMove
    // sets no limit for a single leg.
    for (int tries = 1; pack.legs.empty() && wanted.retry != Retry::None && tries < list->GetSize(); ++tries) {
        if (!MayMove(wanted, tries * step))
            break;
        pack = FindLegs(*list, atm, wanted.legs, tries * step);
    }
    return pack;
}

}

// NoOutlook and NoVolatilityOutlook match no row. They end in the default advice, as does a row
// whose contracts aren't listed: no legs, and the name that says nothing was found.
StrategyAdvice SuggestStrategy(const CRuleBase& rule, int contract, int outlook, int volatility, ExpiryBand band)
{
    for (auto& one : Recommendations) {
        if (one.outlook != outlook || one.volatility != volatility || one.band != band)
            continue;
        auto pack = BuildPack(rule, contract, one);
        if (!pack.legs.empty())
            return { one.nameId, one.pictureBitmap, one.pictureIndex, std::move(pack) };
    }
    return {};
}

ContractChoice PickQuickContract(const CRuleBase& rule)
{
    constexpr int NearMonthMinDays = 7;
    int days = rule.GetRemainingDays(NearMonth);
    // Unknown days, marked by INT_MIN, count for the near month. With 7 days left it is still
    // chosen, with 6 the far one is.
    return days == INT_MIN || days >= NearMonthMinDays ? NearMonth : FarMonth;
}

Picture GetStrategyPicture(UINT bitmap, int index)
{
    // The cell size of each strip, which CutStrip needs to find a picture by its index. A new
    // strip must be entered here, or its pictures stay empty.
    constexpr struct {
        UINT bitmap;
        CSize size;
    } strips[] = { { 64, { 204, 153 } }, { 65, { 204, 153 } }, { 66, { 204, 153 } }, { 67, { 204, 153 } },
        { 26020, { 96, 75 } }, { 26021, { 32, 32 } }, { 26022, { 32, 32 } }, { 26023, { 32, 32 } },
        { 26024, { 32, 32 } }, { 26025, { 32, 32 } }, { 26026, { 24, 24 } }, { 26027, { 48, 48 } } };
    auto found = std::ranges::find(strips, bitmap, [](auto& strip) { return strip.bitmap; });
    return found == std::end(strips) ? Picture() : CutStrip(bitmap, found->size, index);
}

// ---- The wizard ---------------------------------------------------------------------------------------------------

namespace {

constexpr UINT TrendStrip = 26020, FirstDetailStrip = 26021;
// Each trend has ten ids set aside for the texts of its details: detail 1 of trend 3 has 63591 +
// 30 + 1 = 63622.
constexpr UINT FirstTrendText = 63585, FirstDetailText = 63591;
constexpr int TextsOfTrend = 10;

constexpr auto None = InputNothing, Target = InputTarget, Span = InputRange, Support = InputSupport,
               Resistance = InputResistance;
// By trend, then by detail. The length of a row is also the number of details that the wizard
// offers, so a detail that asks for nothing still needs its None.
const std::vector<OutlookInput> DetailInputs[TrendCount] = {
    { Target, Span, None, None, Support, Span },
    { Target, Span, None, None, Resistance, Span },
    { None },
    { Span, Span, None },
    { Support, Resistance, None, None, None },
};

bool HasTrend(int trend)
{
    return trend >= 0 && trend < TrendCount;
}

// Whether the price is still below the middle of the range, or above it.
int LeaveRange(const WizardOutlook& answers, double price, int days, int side)
{
    // Counts on the order of Outlook, where Range - 1 is Rise and Range + 1 is Fall. For a range
    // of 17000 to 17200 the middle is 17100: with side 1 and a price of 17050 the distance is 50,
    // so the result is Rise if the days asked for end before the contract does. At 17150 it is
    // Range.
    double distance = (answers.RangeLow + answers.RangeHigh) / 2. - price;
    return answers.Days < days && distance * side > 0 ? Range - side : Range;
}

int MapRise(const WizardOutlook& answers, double price, int days)
{
    switch (answers.Detail) {
    case 0:
        // A target counts as a strong rise only when it lies beyond the fourth strike above the
        // price.
        return answers.Value > StepStrike(price, 4) ? StrongRise : Rise;
    case 4:
        // Near its support the price is expected to rise; from two strikes above it on, to stay in
        // a range.
        return price < StepStrike(answers.Value, 2) ? Rise : Range;
    case 1:
    case 5:
        return LeaveRange(answers, price, days, 1);
    default:
        return Rise;
    }
}

int MapFall(const WizardOutlook& answers, double price, int days)
{
    switch (answers.Detail) {
    case 0:
        // The mirror of MapRise: the target must lie beyond the fourth strike below.
        return answers.Value < StepStrike(price, -4) ? StrongFall : Fall;
    case 4:
        return price > StepStrike(answers.Value, -2) ? Fall : Range;
    case 1:
    case 5:
        return LeaveRange(answers, price, days, -1);
    default:
        return Fall;
    }
}

int MapBreak(const WizardOutlook& answers, int days)
{
    // A break that comes no sooner than the contract ends is of no use to it: 5 days asked for
    // with 5 left gives Range.
    if (answers.Detail == 2 || answers.Days >= days)
        return Range;
    return answers.Detail == 0 ? Rise : Fall;
}

int MapUnclear(const WizardOutlook& answers, double price)
{
    switch (answers.Detail) {
    case 0:
        return answers.Value < StepStrike(price, -2) ? Rise : Range;
    case 1:
        return answers.Value > StepStrike(price, 2) ? Fall : Range;
    case 2:
        return Range;
    default:
        return answers.Detail == 3 ? Rise : Fall;
    }
}

}

OutlookChoice GetTrendChoice(int trend)
{
    // The strip has its own order, so the trend isn't the index: LevelTrend is at 3 and
    // UnclearTrend at 2.
    constexpr int images[TrendCount] = { 0, 1, 3, 4, 2 };
    return { FirstTrendText + trend, TrendStrip, images[trend] };
}

std::vector<OutlookChoice> GetDetailChoices(int trend)
{
    std::vector<OutlookChoice> choices;
    // HasTrend is tested before the table is read, so NoTrend gives an empty list.
    for (int i = 0; HasTrend(trend) && i < std::ssize(DetailInputs[trend]); ++i)
        choices.push_back({ FirstDetailText + trend * TextsOfTrend + i, FirstDetailStrip + trend, i });
    return choices;
}

OutlookInput GetNeededInput(int trend, int detail)
{
    bool isKnown = HasTrend(trend) && detail >= 0 && detail < std::ssize(DetailInputs[trend]);
    return isKnown ? DetailInputs[trend][detail] : InputNothing;
}

int MapOutlook(const CRuleBase& rule, int contract, const WizardOutlook& answers)
{
    double price = rule.GetLastPrice();
    int days = rule.GetRemainingDays(contract);
    auto input = GetNeededInput(answers.Trend, answers.Detail);
    // Only answers that are compared with the market need it; a detail without input is mapped
    // even when there are no quotes. Unknown days must stop here, as INT_MIN would look like a
    // contract that has ended.
    if ((input != InputNothing && price == NoPrice) || (input == InputRange && days == INT_MIN))
        return NoOutlook;
    switch (answers.Trend) {
    case RisingTrend:
        return MapRise(answers, price, days);
    case FallingTrend:
        return MapFall(answers, price, days);
    case LevelTrend:
        return Range;
    case BreakingTrend:
        return MapBreak(answers, days);
    case UnclearTrend:
        return MapUnclear(answers, price);
    default:
        return NoOutlook;
    }
}
