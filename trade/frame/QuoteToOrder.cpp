#include "trade/frame/QuoteToOrder.h"

#include "libs/market/Fields.h"
#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeUtility.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "platform/afx.h"
#include "trade/frame/TradeCommands.h"
#include "util/Values.h"

using enum market::Field;
using namespace trade_command;

namespace {

struct PriceFields {
    int first, count;
    UINT command = 0; // 0: no side
    bool isOddLot = false;
};

constexpr int Levels = 5;
constexpr int FieldAveragePrice = 44;
constexpr PriceFields TradeFields[] = {
    { FieldReference, 4 }, // to the low
    { FieldUpLimit, 2 },
    { FieldBidPrices, Levels, Buy },
    { FieldAskPrices, Levels, Sell },
    { FieldAveragePrice, 1 },
    { FieldPrice, 1 },
    { FieldBid, 1, Buy },
    { FieldAsk, 1, Sell },
    { FieldPreviousPrice, 4 },
    { FieldTableUpLimit, 2 },
    { FieldOddLotBid, 1, BuyOddLot, true },
    { FieldOddLotAsk, 1, SellOddLot, true },
    { FieldOddLotPrice, 1, 0, true },
    { FieldOddLotBidPrices, Levels, BuyOddLot, true },
    { FieldOddLotAskPrices, Levels, SellOddLot, true },
    { FieldOddLotTrialPrice, 1, 0, true },
    { FieldOddLotReference, 5, 0, true },
    { 866, 1, 0, true },
};

const PriceFields* FindField(int field)
{
    auto* found = std::ranges::find_if(
        TradeFields, [&](auto& fields) { return field >= fields.first && field < fields.first + fields.count; });
    return found == std::end(TradeFields) ? nullptr : found;
}

GX_PT PriceTypeOf(CStockKey& key, int field)
{
    if (COrderUtil::IsMarketPrice(key.GetField(field)))
        return GX_PT_MARKET;
    if (!COrderUtil::GetFieldPrice(&key, field))
        return GX_PT_LIMIT;
    switch (field) {
    case FieldUpLimit:
    case FieldTableUpLimit:
    case FieldOddLotUpLimit:
        return GX_PT_LIMITUP;
    case FieldDownLimit:
    case FieldTableDownLimit:
    case FieldOddLotDownLimit:
        return GX_PT_LIMITDOWN;
    default:
        return GX_PT_LIMIT;
    }
}

// The price of a limit says it as well, but only on its own day.
bool NeedsPriceType(const COrder& order, GX_PT type)
{
    bool isDayLimit = type == GX_PT_LIMITUP || type == GX_PT_LIMITDOWN;
    return isDayLimit ? IsForNextDay(order, PooledKey(order.symbol).Get()) : type != GX_PT_LIMIT;
}

enum OddLotInterface { AllToLots, AllToOddLots, EachToItsOwn };

bool GoesToOddLots(const QuoteRequest& request, const CTradePriceSetting& setting)
{
    if (request.isClick && setting.OddLotInterface != EachToItsOwn)
        return setting.OddLotInterface == AllToOddLots;
    return request.isOddLot;
}

}

bool IsTradeField(int field)
{
    return FindField(field) != nullptr;
}

UINT CommandFromPriceField(int field)
{
    return IsTradeField(field) ? FindField(field)->command : 0;
}

bool IsOddLotCommand(UINT command)
{
    return command == BuyOddLot || command == SellOddLot;
}

GX_BS SideFromCommand(UINT command)
{
    if (command < BuyLots || command > Sell)
        return GX_BS_NONE;
    return (command - BuyLots) % 2 ? GX_BS_SELL : GX_BS_BUY;
}

bool IsSymbolTradable(const CString& symbol, const CString& serviceId)
{
    auto known = FindSymbol(symbol);
    auto market = symbol.Mid(symbol.ReverseFind('.') + 1);
    COrder order;
    return known && DealMgr()->IsSupportedTradeSymbolType(serviceId, known->type)
        && DealMgr()->GetConfigObject(serviceId).HasMarket(market) && COrderUtil::SetSymbol(order, symbol);
}

void ShowTradeCursor()
{
    constexpr UINT TradeCursor = 999;
    SetCursor(LoadCursor(TradeCursor));
}

QuoteRequest RequestOfField(CStockKey& key, int field)
{
    bool isOdd = IsTradeField(field) && FindField(field)->isOddLot, showsTrial = IsShowingSimQuote(&key);
    QuoteRequest request {
        .symbol = GetTradedSymbol(key), .command = CommandFromPriceField(field), .isOddLot = isOdd, .price = {}
    };
    if (!AreQuotesLive())
        return request;
    request.priceType = PriceTypeOf(key, field);
    for (int source :
        { field, int(isOdd ? FieldOddLotPrice : FieldPrice), int(isOdd ? FieldOddLotReference : FieldReference) }) {
        if (!request.price && (source == field || FillsOrders(&key)))
            request.price = COrderUtil::GetFieldPrice(&key, showsTrial ? FieldCodeToFieldId(source) : source);
    }
    return request;
}

std::optional<QuoteOrder> FillOrderFromQuote(
    const QuoteRequest& request, GX_BS defaultSide, const CTradePriceSetting& setting)
{
    COrder order;
    if (!COrderUtil::SetSymbol(order, request.symbol))
        return {};
    if (order.market == GX_DEAL_STOCK && GoesToOddLots(request, setting))
        order.tradeType = GetOpenSession(GX_TT_INTRADAYODD);
    else if (!request.price) // or an order at the closing price would lose it
        order.tradeType = GetOpenSession(order.tradeType);
    auto side = SideFromCommand(request.command);
    if (side == GX_BS_NONE)
        side = defaultSide;
    else if (request.isClick)
        side = COrderUtil::GetTradeSetBS(order.market == GX_DEAL_EMERGING ? GX_DEAL_STOCK : order.market, side);
    order.SetSide(side);
    order.orderType = GX_OT_NONE;
    order.offsetType = setting.Safe.GetDefaultOffset();
    order.price = request.price.value_or(0);
    auto priceType = request.isClick && setting.QuoteAtMarketPrice ? GX_PT_MARKET : request.priceType;
    if (NeedsPriceType(order, priceType)) {
        OrderTicket::Store(order, OrderTicket::PriceType, priceType);
        if (!OrderTicket::KeepOffered(order, BarDefault, OrderTicket::PriceType)) // not all markets have each
            order.price = COrderUtil::GetTypePrice(order, PooledKey(order.symbol).Get()).value_or(0);
    }
    if (auto* config = GetActReportConfig(DealMgr()->GetActServiceTSID()))
        config->FillMarketInfo(&order, order.market == GX_DEAL_OVERSEAS);
    return QuoteOrder { order, request.price || !order.HasLimitPrice() ? PriceAsGiven : PriceFromQuote };
}

COrder StayInShares(COrder clicked, int priceRule, const COrder* shown)
{
    bool isPrice = clicked.orderType == GX_OT_NONE && priceRule == PriceAsGiven;
    bool isOfShares = shown && shown->IsInShares() && shown->symbol == clicked.symbol;
    bool isForEither // unit
        = clicked.market == GX_DEAL_EMERGING || DealMgr()->GetTradeSetting()->OddLotInterface == EachToItsOwn;
    if (isPrice && isOfShares && isForEither)
        OrderTicket::Store(clicked, OrderTicket::Session, OrderTicket::Get(*shown, OrderTicket::Session));
    return clicked;
}

std::optional<COrder> FollowSymbol(const CString& symbol, const COrder& shown, int stockPage)
{
    COrder order;
    order.tradeType = GetOpenSession(TradeTypeOfBar(stockPage));
    order.orderType = GX_OT_NONE;
    bool isOther = COrderUtil::SetSymbol(order, symbol)
        && COrderUtil::GetQuoteSymbol(order) != COrderUtil::GetQuoteSymbol(shown);
    return isOther ? std::optional(order) : std::nullopt;
}

bool TradeFromQuote(CTradePaneBase& pane, CStockKey* key, int field, bool onlyAsks)
{
    if (!key || !AreQuotesLive() || !IsTradeField(field))
        return false;
    if (auto symbol = GetTradedSymbol(*key); !IsSymbolTradable(symbol, pane.GetTradeServiceID()))
        return onlyAsks ? false : (pane.Refuse(symbol), false);
    if (onlyAsks) {
        ShowTradeCursor();
        return true;
    }
    auto made = FillOrderFromQuote(RequestOfField(*key, field), pane.GetDefaultSide(), *DealMgr()->GetTradeSetting());
    if (!made)
        return false;
    pane.ApplyOrder(*made);
    return true;
}
