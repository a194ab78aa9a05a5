/*
 * Turns a table row or the quotes of three contracts into filled orders. A spread becomes one
 * order that carries both legs and a net price, while an arbitrage becomes three market orders,
 * one for each contract. The arbitrage goes through MakeLeg, and one leg that cannot be made
 * leaves the whole set empty, so the caller never gets part of it.
 */
#include "panes/option/grids/OptionOrders.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "panes/option/grids/Spreads.h"

namespace {

// What a contract of that product is worth for each point; 0 when unknown.
int GetMultiplier(CStockKey& key)
{
    CString product;
    CStringArray* row = nullptr;
    key.GetFieldString(market::FieldProduct, product);
    // The number is text in the third entry, so the row needs more than two; text that does not
    // begin with a number gives 0 as well.
    return CStockKey::GetInfoStringArray(market::InfoProducts, product, &row) && row->GetSize() > 2
        ? std::atoi((*row)[2])
        : 0;
}

std::optional<COrder> MakeLeg(CStockKey& key, GX_BS side, int quantity)
{
    COrder order;
    if (!COrderUtil::SetSymbol(order, GetTradedSymbol(key)))
        return {};
    order.SetSide(side);
    order.priceType = GX_PT_MARKET;
    order.timeInForce = GX_COND_IOC;
    order.SetQty(quantity);
    return order;
}

}

COrder MakeSpreadOrder(int kind, const SpreadRow& row, double opening)
{
    COrder order;
    order.market = GX_DEAL_OPTION2;
    order.tradeType = GX_TT_OPTION2;
    COrderUtil::ConvertSymbol(row.lower.symbol, order.market, order.symbol, order.symbolName);
    COrderUtil::ConvertSymbol(row.higher.symbol, order.market, order.leg2.symbol, order.leg2.name);
    order.leg1Side = BuysLowerStrike(kind) ? GX_BS_BUY : GX_BS_SELL;
    order.leg2.side = Opposite(order.leg1Side);
    order.side = IsDebitSpread(kind) ? GX_BS_BUY : GX_BS_SELL;
    // A debit comes with `opening` below zero, so a buy turns the sign: -109 becomes a price of
    // 109. RoundToFill is given the order itself, so market, symbols and sides are filled in
    // before this.
    order.price = RoundToFill(order, order.side == GX_BS_BUY ? -opening : opening);
    order.orderType = GX_OT_NONE;
    order.timeInForce = GX_COND_IOC;
    return order;
}

std::vector<COrder> MakeArbitrageOrders(int column, CStockKey& call, CStockKey& put, CStockKey& futures)
{
    auto isLong = column == ColumnLongSpread;
    auto callPrice = COrderUtil::GetFieldPrice(&call, isLong ? market::FieldAsk : market::FieldBid);
    auto putPrice = COrderUtil::GetFieldPrice(&put, isLong ? market::FieldBid : market::FieldAsk);
    auto ofOption = GetMultiplier(put);
    // Options needed to match one futures contract: 200 a point against 50 gives 4 calls and 4
    // puts. The division drops fractions, so a futures contract worth less than the option gives 0
    // and no orders.
    auto ratio = ofOption > 0 ? GetMultiplier(futures) / ofOption : 0;
    // The prices only show that both options are quoted on the side needed; the legs are market
    // orders and carry none.
    if (!callPrice || !putPrice || ratio == 0)
        return {};
    auto side = isLong ? GX_BS_BUY : GX_BS_SELL;
    std::vector<COrder> orders;
    for (auto& leg :
        { MakeLeg(call, side, ratio), MakeLeg(put, Opposite(side), ratio), MakeLeg(futures, Opposite(side), 1) }) {
        if (!leg)
            return {};
        orders.push_back(*leg);
    }
    return orders;
}
