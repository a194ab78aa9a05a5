#pragma once

#include "trade/strategy/RuleBase.h"

struct StrategyRecipe;

// A strategy whose legs follow from the price and the strikes. Its class name says which.
class CRecipeRule : public CRuleBase {
public:
    BOOL HasStrikeInterval() const override;
    BOOL BuildSuggestedPack(int contract) override;
    BOOL BuildPacks(int strikeInterval, CStrategyPackVector* packs, int contract) override;

private:
    const StrategyRecipe& GetRecipe() const;
};
