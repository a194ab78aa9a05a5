/*
 * Supplies the prices that an order form shows and starts from, for one symbol or for two option
 * legs priced as one. Hold takes the quote keys and has to come first, since the other methods
 * read those keys and not the order's symbol. Get reads one field for the order's session, and
 * GetCurrent chooses that field by the order's side and the user's settings.
 */
#include "libs/orders/forms/OrderQuotes.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/TradingHours.h"

void OrderQuotes::Hold(const COrder& order)
{
    m_key = PooledKey(COrderUtil::GetQuoteSymbol(order));
    m_secondKey = PooledKey(order.market == GX_DEAL_OPTION2 ? order.leg2.symbol : "");
}

std::optional<double> OrderQuotes::Get(const COrder& order, int field) const
{
    using namespace market;
    if (order.market == GX_DEAL_OPTION2) {
        if (!GetKey() || !m_secondKey.Get() || (field != FieldPrice && field != FieldBid && field != FieldAsk))
            return {};
        // The ask of the whole is what buying it would cost: the ask of a leg that goes with it, the bid of the other.
        auto sideOf = [&](GX_BS leg) {
            // A pair without a side is read in the direction of its first leg. For a pair that is
            // bought, with legs bought and sold, the ask field takes the buying price of the first
            // leg and the selling price of the second.
            bool isAlong = leg == (order.side == GX_BS_NONE ? order.leg1Side : order.side);
            return field == FieldPrice ? GX_BS_NONE : (field == FieldAsk) == isAlong ? GX_BS_BUY : GX_BS_SELL;
        };
        return COrderUtil::GetTwoLegPrice(order, COrderUtil::GetLastFitPrice(GetKey(), sideOf(order.leg1Side)),
            COrderUtil::GetLastFitPrice(m_secondKey.Get(), sideOf(order.leg2.side)));
    }
    if (order.IsOddLot() && (field == FieldPrice || field == FieldBid || field == FieldAsk))
        field = field == FieldPrice ? FieldOddLotPrice : field == FieldBid ? FieldOddLotBid : FieldOddLotAsk;
    // A limit of today would be wrong for an order of the next day, so the caller gets none.
    if ((field == FieldUpLimit || field == FieldDownLimit) && IsForNextDay(order, GetKey()))
        return {}; // it has others, which only the broker knows
    return COrderUtil::GetFieldPrice(GetKey(), field);
}

std::optional<double> OrderQuotes::GetCurrent(const COrder& order) const
{
    enum { LastPrice, OwnSide, OtherSide };
    int kind = order.side == GX_BS_NONE
        ? LastPrice
        : DealMgr()->GetTradeSetting()->GetTPSettingType(order.market)->GetBarPriceType();
    if (order.market == GX_DEAL_OPTION2 && kind == LastPrice) // the last ones of two options may be of different days
        kind = OtherSide;
    // The bid serves a buyer who starts from his own side and also a seller who starts from the
    // other one; the two remaining cases take the ask.
    auto price = Get(order,
        kind == LastPrice                        ? market::FieldPrice
            : (kind == OwnSide) == order.IsBuy() ? market::FieldBid
                                                 : market::FieldAsk);
    // Without a quote in that field the fit price stands in, unless it is 0, which means there is
    // none.
    if (auto fit = COrderUtil::GetFitPrice(GetKey(), GX_BS_NONE, order.tradeType); !price && fit != 0)
        price = fit;
    // A pair that comes to 0 or less gives no price to start from; any other is rounded to one
    // that can fill.
    if (price && order.market == GX_DEAL_OPTION2)
        return *price > 0 ? std::optional(RoundToFill(order, *price)) : std::nullopt;
    return price;
}
