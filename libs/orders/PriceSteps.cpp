/*
 * Moves prices along an order's ladder of ticks and quantities along its lots. The constructor
 * picks the spread rule of the quoted symbol and the limits of the day; the price methods turn a
 * price into whole units of the rule's last decimal, walk or test the ladder in integers, and
 * scale back. RoundToFill and GetDayLimit build a PriceSteps without a key, for the ladder alone.
 */
#include "libs/orders/PriceSteps.h"

#include "libs/market/Fields.h"
#include "libs/market/Ladder.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockSource.h"

#include <cmath>

PriceSteps::PriceSteps(const COrder& order, CStockKey* key)
{
    m_rule.bands = { { 0, INT_MAX, 1 } }; // cents, for an unknown symbol
    if (auto symbol = FindSymbol(COrderUtil::GetQuoteSymbol(order))) {
        auto& rules = stock_source::GetFeed()->SpreadRules();
        if (auto rule = std::ranges::find(rules, symbol->spreadRule, &market::SpreadRule::id); rule != rules.end())
            m_rule = *rule;
    }
    m_rule.allowsNegative |= order.IsDifference();
    m_scale = std::pow(10, m_rule.decimals);
    if (order.HasTwoLegs()) // the key may be that of a leg
        return;
    m_upper = COrderUtil::GetFieldPrice(key, market::FieldUpLimit);
    m_lower = COrderUtil::GetFieldPrice(key, market::FieldDownLimit);
    // Those of the next day, or while quotes are old, only the broker knows. They lie within thrice the range.
    if (m_upper && m_lower && (!AreQuotesLive() || IsForNextDay(order, key))) {
        // Taken before either limit moves: 90 and 110 give 20, so they become 70 and 130, three
        // times as wide.
        double range = *m_upper - *m_lower;
        *m_upper += range;
        *m_lower -= range;
    }
}

std::optional<double> PriceSteps::GetDayLimit(const COrder& order, CStockKey* key, int field)
{
    auto limit = COrderUtil::GetFieldPrice(key, field);
    auto reference = COrderUtil::GetFieldPrice(key, market::FieldReference), next = GetReferencePrice(order, key);
    auto symbol = FindSymbol(order.symbol);
    if (!limit || !reference || *reference <= 0 || !symbol || !IsForNextDay(order, key))
        return limit;
    double range = *limit - *reference; // of a warrant that of its stock, else whole percents
    // Limits are themselves cut to ticks, so the percentage is rounded back: 57.5 against a
    // reference of 52.3 is 9.94%, taken as 10%, and a next reference of 55 then gives 60.5. With a
    // right the range stays an amount.
    if (!symbol->right)
        range = std::round(range / *reference * 100) / 100 * *next;
    constexpr double Rounding = 1e-4;
    PriceSteps steps(order, nullptr);
    // Without Rounding, a product such as 6049.9999999 would be floored to 6049 and snapped a
    // whole tick too far in.
    double units = (*next + range) * steps.m_scale;
    int least = market::TickAt(steps.m_rule, 0);
    int inside = field == market::FieldUpLimit
        ? market::SnapDown(steps.m_rule, static_cast<int>(std::floor(units + Rounding)))
        : market::SnapUp(steps.m_rule, std::max(least, static_cast<int>(std::ceil(units - Rounding))));
    return inside / steps.m_scale;
}

int PriceSteps::ToUnits(double price) const
{
    constexpr double Largest = market::MarketPrice;
    // Clamped before the conversion, since a huge price would not fit the integer.
    return COrderUtil::Double2Long(std::clamp(price * m_scale, -Largest, Largest));
}

double PriceSteps::Step(double price, int ticks) const
{
    int units = ToUnits(price);
    // One tick at a time, because the tick size may change from band to band on the way.
    for (int i = 0; i < std::abs(ticks); ++i) {
        int next = ticks > 0 ? market::NextUp(m_rule, units) : market::NextDown(m_rule, units);
        if (next <= 0 && !m_rule.allowsNegative)
            break;
        units = next;
    }
    price = units / m_scale;
    price = std::min(price, m_upper.value_or(price));
    return std::max(price, m_lower.value_or(price));
}

bool PriceSteps::IsOnTick(double price) const
{
    int units = ToUnits(price);
    return std::abs(price * m_scale - units) < 1e-4 && market::SnapUp(m_rule, units) == units;
}

std::vector<double> PriceSteps::Around(double price, int eachSide) const
{
    std::vector<double> prices { Step(price, eachSide) };
    // At most 2 * eachSide + 1 prices. Near the upper limit the first one is capped, so the list
    // reaches further down; a step that changes nothing means the bottom.
    while (std::ssize(prices) <= 2 * eachSide) {
        auto next = Step(prices.back(), -1);
        if (next == prices.back())
            break;
        prices.push_back(next);
    }
    return prices;
}

CString PriceSteps::Format(double price) const
{
    return COrderUtil::FormatPrice(price, IsOnTick(price) ? market::DecimalsAt(m_rule, ToUnits(price)) : -1);
}

double RoundToFill(const COrder& order, double price)
{
    PriceSteps steps(order, nullptr);
    // A buy goes up and a sale down: with ticks of 0.05, 100.03 becomes 100.05 or 100.00.
    return steps.IsOnTick(price) ? price : steps.Step(price, order.IsBuy() ? 1 : -1);
}

int GetQuantityStep(const COrder& order)
{
    auto symbol = order.market == GX_DEAL_OVERSEAS && !order.amountMode ? FindSymbol(order.symbol) : nullptr;
    return symbol ? std::max(1, symbol->unitShares) : 1;
}

int GetTradedUnit(const COrder& order)
{
    return order.IsBuy() ? GetQuantityStep(order) : 1;
}

bool IsInWholeUnits(const COrder& order, double quantity)
{
    if (order.market == GX_DEAL_OVERSEAS && (order.amountMode || order.CheckHKUSStatus()))
        return true;
    return std::fmod(quantity, order.GetVolUnit() * GetTradedUnit(order)) == 0;
}

bool TakesFractions(const COrder& order)
{
    return order.market == GX_DEAL_OVERSEAS && (order.amountMode || (order.CheckHKUSStatus() && order.IsSell()));
}

double StepQuantity(const COrder& order, double units, int steps)
{
    double step = GetQuantityStep(order), count = units / step;
    // From between two steps the first move only reaches the neighbour: with a step of 100, 250
    // goes to 300 or 200.
    count = (steps > 0 ? std::floor(count) : std::ceil(count)) + steps;
    double most = GetMostUnits(order, *DealMgr()->GetTradeSetting());
    // A quantity already above the most may stay or shrink, but not grow.
    return std::min(std::max(1., count) * step, std::max(units, most)); // never far from what was there
}

std::vector<int> QuantityChoices(const COrder& order)
{
    if (order.IsInShares())
        return { 1, 5, 10, 20, 50, 100, 200, 300, 500, 999 };
    std::vector<int> choices { 1, 2, 3, 4, 5, 10, 20, 30, 50, 100 };
    for (auto& choice : choices)
        choice *= GetQuantityStep(order);
    return choices;
}
