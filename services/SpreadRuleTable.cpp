/*
 * Answers the tick size and the decimals to show for a price, from market rules kept by id. The
 * rules are loaded at the first search and stay until Reload. Prices are converted to the decimals
 * of the rule before it is asked.
 */
#include "services/SpreadRuleTable.h"

#include "libs/market/Ladder.h"
#include "libs/quotes/DataService.h"

#include <algorithm>
#include <climits>

namespace {

int Scale(std::int64_t value, int fromDecimals, int toDecimals)
{
    // From 2 to 4 decimals 1234 becomes 123400; from 4 to 2, 12345 becomes 123, the rest being cut
    // off.
    for (; fromDecimals < toDecimals; ++fromDecimals)
        value *= 10;
    for (; fromDecimals > toDecimals; --fromDecimals)
        value /= 10;
    return static_cast<int>(std::clamp<std::int64_t>(value, INT_MIN, INT_MAX));
}

}

CSpreadRuleTable& CSpreadRuleTable::GetInstance()
{
    static CSpreadRuleTable table;
    return table;
}

void CSpreadRuleTable::Reload()
{
    m_rules.clear();
    for (auto& rule : DataService::Get().Market().SpreadRules())
        m_rules[rule.id] = rule;
    m_isLoaded = true;
}

const SpreadRule* CSpreadRuleTable::FindRule(int16_t id)
{
    if (!m_isLoaded)
        Reload();
    auto found = m_rules.find(id);
    // The pointer leads into m_rules, so the next Reload ends it.
    return found == m_rules.end() ? nullptr : &found->second;
}

int CSpreadRuleTable::GetTick(int price, int priceDecimals, int16_t id)
{
    auto* rule = FindRule(id);
    if (!rule)
        return 1;
    auto tick = market::TickAt(*rule, Scale(price, priceDecimals, rule->decimals));
    // A step of 5 at 3 decimals would be 0 at 2; callers get at least 1.
    return std::max(Scale(tick, rule->decimals, priceDecimals), 1);
}

int CSpreadRuleTable::GetShownDecimals(int price, int priceDecimals, int16_t id)
{
    auto* rule = FindRule(id);
    return rule ? market::DecimalsAt(*rule, Scale(price, priceDecimals, rule->decimals)) : priceDecimals;
}
