#include "services/SpreadRuleTable.h"

#include "libs/RwProxy/RwProxy.h"

#include <algorithm>
#include <climits>
#include <memory>

namespace {

std::int64_t Scale(std::int64_t value, int fromDecimals, int toDecimals)
{
    for (; fromDecimals < toDecimals; ++fromDecimals)
        value *= 10;
    for (; fromDecimals > toDecimals; --fromDecimals)
        value /= 10;
    return value;
}

}

CSpreadRuleTable& CSpreadRuleTable::GetInstance()
{
    static CSpreadRuleTable table;
    return table;
}

void CSpreadRuleTable::Reload()
{
    RwSpreadRule* rules = nullptr;
    int count = 0;
    m_rules.clear();
    m_isLoaded = RwGetSpreadRule(&rules, &count);
    std::unique_ptr<RwSpreadRule[]> owner(rules);
    for (int i = 0; i < count; ++i) {
        for (auto& band : rules[i].bands) {
            if (band.high == -1)
                band.high = INT_MAX;
        }
        m_rules[rules[i].id] = rules[i];
    }
}

const SpreadRule* CSpreadRuleTable::FindRule(int16_t id)
{
    if (!m_isLoaded)
        Reload();
    auto found = m_rules.find(id);
    return found == m_rules.end() ? nullptr : &found->second;
}

int FindTick(const SpreadRule& rule, int price, int priceDecimals)
{
    if (rule.fixedTick > 0)
        return rule.fixedTick;
    auto decimals = std::max<int>(priceDecimals, rule.decimals);
    auto scaledPrice = Scale(price, priceDecimals, decimals);
    for (auto& band : rule.bands) {
        if (band.tick <= 0)
            break;
        auto isOpen = band.high == INT_MAX || band.high == -1;
        if (Scale(band.low, rule.decimals, decimals) <= scaledPrice && (isOpen || scaledPrice < Scale(band.high, rule.decimals, decimals)))
            return band.tick;
    }
    return 0;
}

int CSpreadRuleTable::GetTick(int price, int priceDecimals, int16_t id)
{
    auto* rule = FindRule(id);
    auto tick = rule ? FindTick(*rule, price, priceDecimals) : 0;
    return tick > 0 ? static_cast<int>(std::max<std::int64_t>(Scale(tick, rule->decimals, priceDecimals), 1)) : 1;
}

int CSpreadRuleTable::GetShownDecimals(int price, int priceDecimals, int16_t id)
{
    auto* rule = FindRule(id);
    if (!rule)
        return priceDecimals;
    int decimals = rule->decimals;
    for (auto tick = FindTick(*rule, price, priceDecimals); decimals > 0 && tick > 0 && tick % 10 == 0; tick /= 10)
        --decimals;
    return decimals;
}
