#pragma once

#include "libs/market/Types.h"

#include <map>

using SpreadRule = market::SpreadRule;

// Tick sizes, by the rule id of a symbol (attribute 3007); its price decimals are attribute 3006. User-interface
// thread.
class CSpreadRuleTable {
public:
    static CSpreadRuleTable& GetInstance();

    void Reload();
    const SpreadRule* FindRule(int16_t id); // null without one

    // The step at a price, in units of that price; 1 without a rule.
    int GetTick(int price, int priceDecimals, int16_t rule);
    // Decimals worth showing: those of the rule without the closing zeros of the step.
    int GetShownDecimals(int price, int priceDecimals, int16_t rule);

private:
    std::map<int16_t, SpreadRule> m_rules;
    bool m_isLoaded = false;
};
