/*
 * Does the arithmetic of open positions: merging records of the same position, valuing it at live
 * quotes and building the order that closes it. The legs are averaged and valued apart before they
 * are combined. MakeClosingOrder turns the sides round first and then prices by market, leaving
 * spreads and option pairs to their own functions. An order price of 0 stands for none.
 */
#include "trade/holdings/Positions.h"

#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/StockKey.h"

namespace {

bool IsSamePosition(const COrder& one, const COrder& other)
{
    auto key = [](const COrder& held) {
        return std::tie(held.tradeType, held.side, held.symbol, held.leg2.side, held.leg2.symbol, held.currencyCode,
            held.offsetType);
    };
    return key(one) == key(other);
}

void AddLeg(double& price, int& quantity, double morePrice, int moreQuantity)
{
    // Mean weighted by quantity: 2 at 100 and 1 at 103 give 303 / 3 = 101. A sum of 0 keeps the
    // old price instead of dividing by 0. The formula needs the old quantity, so that is raised
    // last.
    if (quantity + moreQuantity != 0)
        price = (price * quantity + morePrice * moreQuantity) / (quantity + moreQuantity);
    quantity += moreQuantity;
}

double GetLegProfit(const HeldQuote& quote, GX_BS side, int quantity, double cost, double reported)
{
    auto price = quote.GetLivePrice();
    // Bought at 100 and now at 103, 2 lots at 50 a point make 3 * 50 * 2 = 300; sold, they make
    // -300. A side that is neither gives 0.
    int sign = side == GX_BS_BUY ? 1 : side == GX_BS_SELL ? -1 : 0;
    return price ? (*price - cost) * quote.GetPointValue() * quantity * sign : reported;
}

// A spread is traded as its far month, against the near one.
void PriceFuturesSpread(COrder& order, double first, double second)
{
    auto near = FindSymbol(order.symbol), far = FindSymbol(order.leg2.symbol);
    // Swaps the legs so that leg2 is the later month, prices included, as first must still belong
    // to order.symbol. If FindSymbol misses one, the legs stay as they came.
    if (near && far && near->expiry > far->expiry) {
        std::swap(order.symbol, order.leg2.symbol);
        std::swap(order.symbolName, order.leg2.name);
        std::swap(order.leg1Side, order.leg2.side);
        std::swap(first, second);
    }
    order.side = order.leg2.side;
    order.price = first > 0 && second > 0 ? COrderUtil::GetTwoLegPrice(order, first, second) : 0;
}

// A combination is traded from the side of its dearer leg, so that its price is above 0.
void PriceOptionPair(COrder& order, double first, double second)
{
    if (first <= 0 || second <= 0)
        return;
    // At 40 and 65 the second leg gives the side; equal prices leave it to the first.
    order.side = second > first ? order.leg2.side : order.leg1Side;
    order.price = RoundToFill(order, COrderUtil::GetTwoLegPrice(order, first, second));
}

}

bool IsOfKind(const COrder& position, GX_TT kind)
{
    return kind == GX_TT_ALLFUTOPT || position.tradeType == kind
        || (kind == GX_TT_FUTURES && position.tradeType == GX_TT_FUTURES2)
        || (kind == GX_TT_OPTION && position.tradeType == GX_TT_OPTION2);
}

std::vector<COrder> MergePositions(std::span<const COrder> positions)
{
    std::vector<COrder> merged;
    for (auto& position : positions) {
        auto same = std::ranges::find_if(merged, [&](auto& one) { return IsSamePosition(one, position); });
        if (same == merged.end()) {
            merged.push_back(position);
            continue;
        }
        AddLeg(same->avgPrice, same->origQty, position.avgPrice, position.origQty);
        AddLeg(same->leg2.price, same->leg2.qty, position.leg2.price, position.leg2.qty);
        same->gain += position.gain;
        same->leg2.gain += position.leg2.gain;
        same->amount += position.amount;
    }
    // Judged by the total, so a record of 0 merged with one of 3 survives as 3.
    std::erase_if(merged, [](auto& position) { return position.origQty < 1; });
    return merged;
}

double GetLiveProfit(const COrder& held, const HeldQuote& quote, const HeldQuote& secondQuote)
{
    // The legs fall back on their reported gains separately, so the sum may mix a live leg with a
    // reported one.
    double first = GetLegProfit(quote, held.leg1Side, held.origQty, held.avgPrice, held.gain);
    if (!held.HasTwoLegs())
        return first;
    return first + GetLegProfit(secondQuote, held.leg2.side, held.leg2.qty, held.leg2.price, held.leg2.gain);
}

COrder MakeClosingOrder(const COrder& position, CStockKey* quote, CStockKey* secondQuote)
{
    auto order = position;
    order.tradeDate = {}; // its price is entered now
    order.side = order.leg1Side = Opposite(position.leg1Side);
    order.leg2.side = Opposite(position.leg2.side);
    order.offsetType = GX_OFFSET_CLOSE;
    order.priceType = GX_PT_LIMIT;
    order.price = 0;
    // Asked for after the sides are reversed, since the price is that of the closing side.
    double first = quote ? COrderUtil::GetFitPrice(quote, order.leg1Side) : 0;
    double second = secondQuote ? COrderUtil::GetFitPrice(secondQuote, order.leg2.side) : 0;
    if (order.market == GX_DEAL_FUTURES2)
        PriceFuturesSpread(order, first, second);
    else if (order.market == GX_DEAL_OPTION2)
        PriceOptionPair(order, first, second);
    else
        order.price = first;
    return order;
}
