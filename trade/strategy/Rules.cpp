/*
 * Turns a table of recipes into packs of contracts, either one suggestion around the current price
 * or a candidate for each strike. A rule finds its row by its runtime class name; a LegFinder then
 * collects the contracts of the chosen months and notes at which strikes each place can be filled.
 * Both ways end in MakePack, which looks up a contract for each leg and gives an empty pack if one
 * is missing. BuildPacks also renews the suggestion, to mark the candidate that equals it.
 */
#include "trade/strategy/Rules.h"

#include <array>
#include <set>

// Each rule is a row of a table. Its legs stand at the strike at or below the price, at the one above it, or at the
// nearest; outer legs beyond these. A candidate has the lower or nearest strike anywhere and the upper an interval
// higher.

namespace {

// The values index the strike arrays, and ListCandidates fills such an array by position, so a
// change of order has to be made there too. PlaceCount gives the size and stays last.
enum RulePlace { Lower, Upper, Nearest, Below, Above, PlaceCount };

enum class Kind { Call, Put, FarCall, FarPut, Futures };

struct RuleLeg {
    GX_BS side;
    Kind kind;
    RulePlace place = RulePlace::Lower;
};

constexpr auto Buy = GX_BS_BUY, Sell = GX_BS_SELL;
using enum Kind;

// Bits to be combined, apart from OneStrike, which is the absence of them and can't be tested with
// &.
enum RuleTraits : int {
    OneStrike = 0, // or strikes that no interval ties
    WithInterval = 1,
    OuterAtInterval = 2, // the outer legs are an interval away, not at the next strike
    ListsNearFirst = 4, // candidates name the legs the other way round
};

}

// Outside the unnamed namespaces because GetRecipe, a member of CRecipeRule, returns it.
struct StrategyRecipe {
    std::string_view rule;
    int traits;
    std::vector<RuleLeg> legs;
};

namespace {

// A leg without a place stands at Lower, and a leg listed twice is taken twice. With strikes 100
// apart and a price of 18,030, CRule02 sells the call at 18,100 and buys the one at 18,000. The
// packs get their legs in the order of the row.
const StrategyRecipe Recipes[] = {
    // A rising market
    { "CRule00", OneStrike, { { Buy, Call } } },
    { "CRule01", OneStrike, { { Sell, Put } } },
    { "CRule02", WithInterval, { { Sell, Call, Upper }, { Buy, Call } } },
    { "CRule03", WithInterval, { { Buy, Put }, { Sell, Put, Upper } } },
    { "CRule04", OneStrike, { { Buy, Call }, { Sell, Put } } },
    { "CRule05", WithInterval, { { Buy, Call, Upper }, { Buy, Call, Upper }, { Sell, Call } } },
    { "CRule06", WithInterval, { { Buy, FarCall }, { Sell, Call, Upper } } },
    { "CRule07", WithInterval | ListsNearFirst, { { Buy, FarCall, Upper }, { Sell, Call } } },
    { "CRule08", WithInterval, { { Buy, FarCall, Upper }, { Buy, FarCall, Upper }, { Sell, Call } } },
    { "CRule09", OneStrike, { { Buy, FarCall, Upper }, { Sell, Call, Upper } } },
    { "CRule010", OneStrike, { { Buy, Futures, Upper }, { Sell, Call, Upper } } },
    // A falling one
    { "CRule10", OneStrike, { { Buy, Put, Upper } } },
    { "CRule11", OneStrike, { { Sell, Call, Upper } } },
    { "CRule12", WithInterval, { { Buy, Put, Upper }, { Sell, Put } } },
    { "CRule13", WithInterval, { { Buy, Call, Upper }, { Sell, Call } } },
    { "CRule14", OneStrike, { { Sell, Call, Upper }, { Buy, Put, Upper } } },
    { "CRule15", WithInterval, { { Buy, Put }, { Buy, Put }, { Sell, Put, Upper } } },
    { "CRule16", WithInterval, { { Buy, FarPut, Upper }, { Sell, Put } } },
    { "CRule17", WithInterval, { { Buy, FarPut }, { Sell, Put, Upper } } },
    { "CRule18", WithInterval, { { Buy, FarPut }, { Buy, FarPut }, { Sell, Put, Upper } } },
    { "CRule19", OneStrike, { { Buy, FarPut }, { Sell, Put } } },
    { "CRule110", OneStrike, { { Sell, Futures }, { Sell, Put } } },
    // One that stays in its range
    { "CRule20", OneStrike, { { Sell, Call, Nearest }, { Sell, Put, Nearest } } },
    { "CRule21", WithInterval, { { Sell, Call, Upper }, { Sell, Put } } },
    { "CRule22", OneStrike, { { Sell, Call }, { Buy, FarCall } } },
    { "CRule23", OneStrike, { { Sell, Put, Upper }, { Buy, FarPut, Upper } } },
    { "CRule24", WithInterval | OuterAtInterval,
        { { Sell, Call, Nearest }, { Buy, Call, Below }, { Sell, Put, Nearest }, { Buy, Put, Above } } },
    { "CRule25", WithInterval, { { Sell, Call }, { Buy, Call, Below }, { Sell, Put, Upper }, { Buy, Put, Above } } },
    { "CRule26", WithInterval, { { Buy, Call }, { Sell, Call, Upper }, { Sell, Call, Upper } } },
    { "CRule27", WithInterval, { { Buy, Put, Upper }, { Sell, Put }, { Sell, Put } } },
    // One that breaks out of it
    { "CRule30", OneStrike, { { Buy, Call, Nearest }, { Buy, Put, Nearest } } },
    { "CRule31", WithInterval, { { Buy, Call, Upper }, { Buy, Put } } },
    { "CRule32", WithInterval, { { Buy, FarCall, Upper }, { Sell, Call, Upper }, { Buy, FarPut }, { Sell, Put } } },
};

constexpr auto MiniFuturesTarget = "FIMTX00.TF";

using Strikes = std::array<double, PlaceCount>;

bool IsFar(const RuleLeg& leg)
{
    return leg.kind == FarCall || leg.kind == FarPut;
}

// The contracts that a rule may take for a contract choice.
class LegFinder {
public:
    // Any early return leaves the strikes empty, which is what IsUsable reports.
    LegFinder(const CRuleBase& rule, const StrategyRecipe& recipe, int contract)
        : m_recipe(recipe)
    {
        // The second month is asked for only when a leg needs it. Otherwise a rule of near legs
        // would fail for want of a later month, and the short-dated choice would be narrowed to
        // weeklies that end before the monthly.
        if (!rule.GetMonthLists(contract, &m_near, std::ranges::any_of(recipe.legs, IsFar) ? &m_far : nullptr))
            return;
        if (std::ranges::count(recipe.legs, Futures, &RuleLeg::kind)) {
            auto* chain = CStockMgr2::arrFutures.LookupFromTargetID(MiniFuturesTarget);
            if (!chain || chain->futures.empty())
                return;
            m_futures = &chain->futures[FindFuturesIndex(contract, chain->futures)];
        }
        // Has to come last, since it looks up contracts through the lists and the futures set
        // above.
        ListStrikes();
    }

    // Empty when a leg has no contract.
    CStrategyPack Suggest(double price) const
    {
        Strikes strikes;
        // With strikes at 17,900, 18,000 and 18,100 and a price of exactly 18,000, Lower is 18,000
        // and Upper 18,100.
        strikes[Lower] = FindAtMost(Lower, price);
        strikes[Upper] = FindAbove(Upper, price);
        strikes[Nearest] = FindNearest(price);
        bool hasNearest = std::ranges::count(m_recipe.legs, Nearest, &RuleLeg::place) > 0;
        // Outer legs are counted from the middle strike if the recipe has one, else from the inner
        // pair. So they come after the three places above: around a nearest strike of 18,000 they
        // take 17,900 and 18,100 when strikes are 100 apart.
        strikes[Below] = FindBelow(Below, strikes[hasNearest ? Nearest : Lower]);
        strikes[Above] = FindAbove(Above, strikes[hasNearest ? Nearest : Upper]);
        return MakePack(strikes);
    }

    CStrategyPackVector ListCandidates(double interval) const
    {
        CStrategyPackVector packs;
        for (double strike : m_strikes) {
            // An interval of 0 puts Lower, Upper and Nearest at the same strike, which is how
            // rules without an interval get one candidate per strike.
            double upper = strike + interval;
            bool isOuterTied = m_recipe.traits & OuterAtInterval;
            // In the order of RulePlace. At strike 18,000 and interval 200, tied outer legs go to
            // 17,800 and 18,200, or further out if a contract is missing there. Untied ones take
            // the next strike below 18,000 and the next above 18,200.
            auto pack = MakePack(
                { strike, upper, strike, isOuterTied ? FindAtMost(Below, strike - interval) : FindBelow(Below, strike),
                    isOuterTied ? FindAtLeast(Above, upper) : FindAbove(Above, upper) });
            // Common at the ends of the strike range, where the upper strike or an outer one
            // doesn't exist.
            if (pack.legs.empty())
                continue;
            if (m_recipe.traits & ListsNearFirst)
                std::ranges::reverse(pack.legs);
            packs.push_back(std::move(pack));
        }
        return packs;
    }

    bool IsUsable() const { return !m_strikes.empty(); }

private:
    void ListStrikes()
    {
        // The far list is null when no leg needs it. The set sorts the strikes and drops those
        // that calls, puts and both months have in common.
        for (auto* list : { m_near, m_far }) {
            for (int i = 0; list && i < list->GetSize(); ++i)
                m_strikes.insert(list->contracts[i].GetStrike());
        }
        for (int place = 0; place < PlaceCount; ++place) {
            for (double strike : m_strikes) {
                // Legs of other places don't count, so a place that the recipe doesn't use accepts
                // every strike. For CRule09 both legs stand at Upper, so a strike is kept there
                // only if the near and the far month both have its call.
                auto isThere = [&](auto& leg) { return leg.place != place || Find(leg, strike); };
                if (std::ranges::all_of(m_recipe.legs, isThere))
                    m_completeStrikes[place].insert(strike);
            }
        }
    }

    const CSymbolInfoFutOpt* Find(const RuleLeg& leg, double strike) const
    {
        // Futures have no strike: the place of such a leg has no effect, and it never rules out a
        // strike.
        if (leg.kind == Futures)
            return m_futures;
        return (IsFar(leg) ? m_far : m_near)->GetOptSymbolInfo(strike, leg.kind == Call || leg.kind == FarCall);
    }

    CStrategyPack MakePack(const Strikes& strikes) const
    {
        CStrategyPack pack;
        for (auto& leg : m_recipe.legs) {
            auto* contract = Find(leg, strikes[leg.place]);
            // One missing contract voids the whole pack, so that no strategy is offered with a leg
            // left out.
            if (!contract)
                return {};
            pack.legs.push_back({ *contract, leg.side });
        }
        return pack;
    }

    // Among the strikes where all legs of that place have their contracts; NoPrice for none.
    double FindAtLeast(RulePlace place, double strike) const
    {
        return From(place, m_completeStrikes[place].lower_bound(strike));
    }
    double FindAbove(RulePlace place, double strike) const
    {
        return From(place, m_completeStrikes[place].upper_bound(strike));
    }
    double FindAtMost(RulePlace place, double strike) const
    {
        // upper_bound is the first strike above the given one, so the one before it is at or
        // below. FindBelow uses lower_bound to leave out the strike itself.
        return Before(place, m_completeStrikes[place].upper_bound(strike));
    }
    double FindBelow(RulePlace place, double strike) const
    {
        return Before(place, m_completeStrikes[place].lower_bound(strike));
    }

    double From(RulePlace place, std::set<double>::const_iterator at) const
    {
        return at == m_completeStrikes[place].end() ? NoPrice : *at;
    }
    // At the first element there is nothing to step back to, and std::prev would leave the set.
    double Before(RulePlace place, std::set<double>::const_iterator at) const
    {
        return at == m_completeStrikes[place].begin() ? NoPrice : *std::prev(at);
    }
    double FindNearest(double price) const
    {
        double lower = FindAtMost(Nearest, price), upper = FindAbove(Nearest, price);
        // A tie goes to the lower strike: 17,950 between 17,900 and 18,000 gives 17,900. If one
        // side is missing the other is taken, and if both are, `lower` is NoPrice already.
        return upper == NoPrice || (lower != NoPrice && price - lower <= upper - price) ? lower : upper;
    }

    const StrategyRecipe& m_recipe;
    // Point into the lists of the option chain and aren't owned; a finder is made for one call and
    // doesn't outlive it.
    COptSymbolList *m_near = nullptr, *m_far = nullptr;
    const CSymbolInfoFutOpt* m_futures = nullptr;
    std::set<double> m_strikes;
    // For each place, the strikes at which all its legs have contracts. The searches go through
    // these sets, so a suggestion moves on to a strike that can be traded instead of failing at a
    // gap.
    std::array<std::set<double>, PlaceCount> m_completeStrikes;
};

}

const StrategyRecipe& CRecipeRule::GetRecipe() const
{
    // The class name has to match the name in the row letter for letter, so a class and its row
    // are added or renamed together.
    return *std::ranges::find(Recipes, std::string_view(GetRuntimeClass()->m_lpszClassName), &StrategyRecipe::rule);
}

BOOL CRecipeRule::HasStrikeInterval() const
{
    return (GetRecipe().traits & WithInterval) != 0;
}

BOOL CRecipeRule::BuildSuggestedPack(int contract)
{
    // Cleared first, so that a failure doesn't leave an earlier suggestion behind.
    m_suggested = {};
    LegFinder finder(*this, GetRecipe(), contract);
    // The price is that of the option target for any contract choice, even the far month, whose
    // own reference would be the far futures.
    double price = CStockMgr2::GetPriceNow(GetReferenceKey(NearMonth));
    if (!finder.IsUsable() || price <= 0)
        return FALSE;
    m_suggested = finder.Suggest(price);
    m_suggested.Suggested = !m_suggested.legs.empty();
    return m_suggested.Suggested;
}

BOOL CRecipeRule::BuildPacks(int strikeInterval, CStrategyPackVector* packs, int contract)
{
    LegFinder finder(*this, GetRecipe(), contract);
    if (!finder.IsUsable())
        return FALSE;
    // The result is ignored on purpose: without a price there is no suggestion, but the candidates
    // can still be listed. The call replaces the stored suggestion.
    BuildSuggestedPack(contract);
    // Rules without an interval ignore the one that the caller passes.
    auto candidates = finder.ListCandidates(HasStrikeInterval() ? strikeInterval : 0);
    if (auto found = std::ranges::find(candidates, m_suggested); found != candidates.end())
        found->Suggested = true;
    // Appended to what the caller already has. The result is TRUE even if no candidate was
    // complete.
    packs->insert(packs->end(), candidates.begin(), candidates.end());
    return TRUE;
}

// The macro makes the name of the class available at run time, where GetRecipe reads it, and lets
// the class be created from that name. CRuleBase is registered as the parent, so the runtime type
// information passes over CRecipeRule.
#define STRATEGY_RULE(name)                                                                                            \
    class name : public CRecipeRule {                                                                                  \
        DECLARE_DYNCREATE(name)                                                                                        \
    };                                                                                                                 \
    IMPLEMENT_DYNCREATE(name, CRuleBase)

// One class for each row of the table; they differ in nothing but their names.
STRATEGY_RULE(CRule00)
STRATEGY_RULE(CRule01)
STRATEGY_RULE(CRule02)
STRATEGY_RULE(CRule03)
STRATEGY_RULE(CRule04)
STRATEGY_RULE(CRule05)
STRATEGY_RULE(CRule06)
STRATEGY_RULE(CRule07)
STRATEGY_RULE(CRule08)
STRATEGY_RULE(CRule09)
STRATEGY_RULE(CRule010)
STRATEGY_RULE(CRule10)
STRATEGY_RULE(CRule11)
STRATEGY_RULE(CRule12)
STRATEGY_RULE(CRule13)
STRATEGY_RULE(CRule14)
STRATEGY_RULE(CRule15)
STRATEGY_RULE(CRule16)
STRATEGY_RULE(CRule17)
STRATEGY_RULE(CRule18)
STRATEGY_RULE(CRule19)
STRATEGY_RULE(CRule110)
STRATEGY_RULE(CRule20)
STRATEGY_RULE(CRule21)
STRATEGY_RULE(CRule22)
STRATEGY_RULE(CRule23)
STRATEGY_RULE(CRule24)
STRATEGY_RULE(CRule25)
STRATEGY_RULE(CRule26)
STRATEGY_RULE(CRule27)
STRATEGY_RULE(CRule30)
STRATEGY_RULE(CRule31)
STRATEGY_RULE(CRule32)
