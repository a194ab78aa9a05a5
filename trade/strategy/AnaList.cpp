/*
 * Works out what the legs of a strategy are worth over a range of index prices. SetLegs takes the
 * orders, Calculate turns them into items and fills m_result, and the getters read the curves from
 * there. Calculate has to follow SetLegs before curves are read, because the index of the whole's
 * curve comes from m_legs while the series come from the last calculation.
 */
#include "trade/strategy/AnaList.h"

#include "trade/strategy/CalcInput.h"

#include <algorithm>
#include <climits>
#include <cmath>

using namespace OptionCalcEng;

namespace {

CSymbolInfoFutOpt* FindContract(const COrder& order)
{
    auto& chains = order.market == GX_DEAL_OPTION ? CStockMgr2::arrOption : CStockMgr2::arrFutures;
    return chains.GetFutOptSymbolInfo(order.symbol);
}

// An order without a limit price is valued at the price of now. An unknown contract gives an empty
// Item, so that m_items keeps one entry for each leg and both lists share their indexes.
Item MakeItem(const COrder& order)
{
    auto* contract = FindContract(order);
    double price = order.HasLimitPrice() ? order.price : GetTradeHub()->GetPriceNow(order.symbol);
    return contract ? MakeCalcItem(*contract, order.IsBuy(), price, static_cast<int>(order.GetQty())) : Item {};
}

// The table follows the order of CurveValue. Its first entry only fills the place of CurveProfit,
// which GetValue reads elsewhere.
double ValueOf(const Greeks& greeks, CurveValue kind)
{
    const double values[] = { 0, greeks.delta, greeks.gamma, greeks.theta, greeks.vega, greeks.rho };
    return values[kind];
}

bool IsSamePosition(const COrder& one, const COrder& other)
{
    return one.symbol == other.symbol && one.side == other.side && one.GetQty() == other.GetQty();
}

}

COLORREF PickCurveColor()
{
    static constexpr COLORREF colors[] = { RGB(1, 241, 1), RGB(0, 173, 239), RGB(240, 110, 169), RGB(140, 98, 57),
        RGB(188, 140, 191), RGB(0, 166, 80), RGB(0, 0, 255), RGB(255, 0, 255), RGB(198, 156, 109), RGB(102, 45, 145),
        RGB(141, 198, 63), RGB(0, 106, 180), RGB(200, 31, 102), RGB(249, 157, 28), RGB(193, 49, 251), RGB(0, 94, 32),
        RGB(0, 198, 156), RGB(248, 180, 180), RGB(236, 112, 23), RGB(158, 0, 93), RGB(123, 131, 239),
        RGB(140, 217, 247), RGB(236, 0, 140), RGB(232, 203, 66), RGB(202, 103, 165), RGB(176, 153, 62),
        RGB(71, 144, 153), RGB(208, 65, 81), RGB(117, 76, 36), RGB(57, 125, 243) };
    // The count is shared by all lists; with 30 colors, the 31st call starts over.
    static std::size_t picked = 0; // each turn through the table uses every color once
    return colors[picked++ % std::size(colors)];
}

// The comparison comes before m_legs is replaced, and it minds the order. A leg whose quantity
// goes from 1 to 2 keeps its color, yet counts as a change and resets the holding time.
bool CAnaList::SetLegs(const std::vector<COrder>& orders)
{
    bool isSame
        = std::ranges::equal(m_legs, orders, [](auto& leg, auto& order) { return IsSamePosition(leg.order, order); });
    std::vector<Leg> legs;
    for (auto& order : orders) {
        auto known = std::ranges::find_if(m_legs,
            [&](auto& leg) { return leg.order.symbol == order.symbol && leg.order.bucketKey == order.bucketKey; });
        legs.push_back({ order, known == m_legs.end() ? PickCurveColor() : known->color });
    }
    m_legs = std::move(legs);
    if (!isSame)
        m_holdingDays = GetMinDaysLeft();
    return !isSame;
}

int CAnaList::GetMinDaysLeft() const
{
    int days = INT_MAX;
    for (auto& leg : m_legs)
        days = std::min(days, CStockMgr2::RemainDay(PooledKey(leg.order.symbol).Get()));
    return m_legs.empty() ? 0 : days;
}

void CAnaList::Calculate(double rangeCount)
{
    m_result = {};
    m_items.clear();
    // The time only shrinks here: 5 chosen days become 3 when the first leg ends in 3.
    m_holdingDays = std::min(m_holdingDays, GetMinDaysLeft());
    for (auto& leg : m_legs)
        m_items.push_back(MakeItem(leg.order));
    auto outlook = MakeOutlook(UnderlyingId, rangeCount, std::max(m_holdingDays, 0));
    bool lacksPrice = std::ranges::any_of(m_items, [](auto& item) { return item.price <= 0; });
    // The calculation writes into m_result, so a failed one is emptied again.
    if (lacksPrice || !outlook || !COptionCalcEng::CalcStrategyStat(m_items, *outlook, true, m_result)) {
        m_result = {};
        return;
    }
    m_indexPrice = outlook->price;
}

double CAnaList::GetRange(int curve, CurveValue kind) const
{
    double range = 0;
    for (int point = 0; point < GetPointCount(); ++point)
        range = std::max(range, std::abs(GetValue(curve, kind, point)));
    return range;
}

int CAnaList::GetPointCount() const
{
    return m_result.series.empty() ? 0 : static_cast<int>(m_result.series.front().profits.size());
}

double CAnaList::GetValue(int curve, CurveValue kind, int point) const
{
    auto& series = m_result.series[curve];
    return kind == CurveProfit ? series.profits[point] : ValueOf(series.greeks[point], kind);
}

int CAnaList::GetPointNow() const
{
    // Adding 0.5 rounds: at 17000.6 and a lowest price of 16000 this is point 1001.
    int point = static_cast<int>(m_indexPrice + 0.5) - m_result.lowestPrice;
    return std::clamp(point, 0, std::max(GetPointCount() - 1, 0));
}

// Long 0.5 × 2 × 50 against short 0.25 × 1 × 50 gives 50 / 12.5 = 4.
double CAnaList::GetDeltaRatio() const
{
    double gains = 0, losses = 0;
    for (int leg = 0; leg < GetWhole() && GetPointCount(); ++leg) {
        auto& item = m_items[leg];
        double delta = GetValue(leg, CurveDelta, GetPointNow()) * item.volume * item.chainFactor;
        (delta > 0 ? gains : losses) += std::abs(delta);
    }
    return losses > 0 ? gains / losses : 0;
}
