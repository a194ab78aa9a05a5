/*
 * Picks the warning, if one is due, for an order or for the legs of a strategy, from the trading
 * hours, the limit price and the quotes the user gets. The functions return a text or an empty
 * string and leave the orders as they are. DescribeMissedLegs puts the question of
 * DescribeMissedMarket to each leg, while those for unseen and waiting legs make their own tests
 * and need at least two legs that are dealt separately.
 */
#include "libs/orders/MissedMarket.h"

#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/PriceAge.h"

namespace {

// Two that are dealt as one never part.
bool IsLeg(const COrder& order)
{
    return (order.state & ORDER_STRATEGYLEG) && !order.HasTwoLegs();
}

bool HasSeveralLegs(const std::vector<COrder>& orders)
{
    return std::ranges::count_if(orders, IsLeg) > 1;
}

}

CString DescribeMissedMarket(const COrder& order)
{
    constexpr UINT AskText = 45608, BidText = 45609, NoAskText = 45610, NoBidText = 45611;
    if (!order.HasLimitPrice() || order.HasTwoLegs() || order.price <= 0 || (!order.IsBuy() && !order.IsSell())
        || !IsMarketOpen(order))
        return {};
    PooledKey key(order.symbol);
    if (!FillsOrders(key.Get()))
        return {};
    bool isBuy = order.IsBuy();
    // A buyer is served from the ask, a seller from the bid. The order's own side matters only
    // when the other is missing: if it has a price, there is just nobody to deal with; if not,
    // nothing can be told.
    auto other = COrderUtil::GetFieldPrice(key.Get(), isBuy ? market::FieldAsk : market::FieldBid);
    auto own = COrderUtil::GetFieldPrice(key.Get(), isBuy ? market::FieldBid : market::FieldAsk);
    if (!other)
        return own ? GetString(isBuy ? NoAskText : NoBidText) : CString();
    // Meeting the price is enough: a buy at 100 reaches an ask of 100, one at 99.5 doesn't.
    bool isReached = isBuy ? order.price >= *other : order.price <= *other;
    return isReached ? CString() : FormatText(GetString(isBuy ? AskText : BidText), COrderUtil::FormatPrice(*other));
}

CString DescribeOldPrice(const COrder& order)
{
    constexpr UINT OldPriceText = 45622;
    bool isKnown = order.RTPrice && FillsOrders(PooledKey(COrderUtil::GetQuoteSymbol(order)).Get());
    auto now = isKnown ? COrderUtil::FormatPrice(order.RTPrice) : "--";
    return FormatText(GetString(OldPriceText), now);
}

CString DescribeMissedLegs(const std::vector<COrder>& orders)
{
    constexpr UINT MissedText = 45614;
    auto isMissed
        = [](auto& order) { return (order.state & ORDER_STRATEGYLEG) && !DescribeMissedMarket(order).IsEmpty(); };
    auto missed = std::ranges::count_if(orders, isMissed);
    // Of three orders, one or two missed give the text. None or all three don't, as then no leg is
    // filled without the others.
    return missed > 0 && missed < std::ssize(orders) ? GetString(MissedText) : CString();
}

CString DescribeUnseenLegs(const std::vector<COrder>& orders)
{
    constexpr UINT UnseenText = 45624;
    auto isUnseen = [](auto& order) {
        return IsLeg(order) && order.HasLimitPrice() && IsMarketOpen(order)
            && !FillsOrders(PooledKey(order.symbol).Get());
    };
    return HasSeveralLegs(orders) && std::ranges::any_of(orders, isUnseen) ? GetString(UnseenText) : CString();
}

CString DescribeWaitingLegs(const std::vector<COrder>& orders)
{
    constexpr UINT WaitingText = 45617;
    auto first = std::ranges::find_if(orders, IsLeg);
    auto mayPart = [&](auto& order) { // futures are traded at night, options aren't
        bool mayMiss = order.HasLimitPrice() && !IsMarketOpen(order);
        // Each leg is compared with the first in both directions, so it doesn't matter which of
        // them opens earlier. `first` may be dereferenced because HasSeveralLegs is asked before
        // this runs.
        return IsLeg(order) && (mayMiss || OpensBefore(order, *first) || OpensBefore(*first, order));
    };
    return HasSeveralLegs(orders) && std::ranges::any_of(orders, mayPart) ? GetString(WaitingText) : CString();
}

CString DescribeLateTouch(const COrder& order)
{
    constexpr UINT DelayedText = 64192, AfterCloseText = 64193, NoQuotesText = 64188;
    if (!AreQuotesLive())
        return GetString(NoQuotesText);
    PooledKey pooled(order.symbol);
    auto* key = pooled.Get();
    if (!key)
        return {};
    int exchange = key->GetExchID(), entitlement = key->GetField(market::FieldEntitlement);
    // A delay in minutes is told before the test for prices that come after the close, so it wins
    // where both apply.
    if (auto [isDelayed, minutes] = CExchAuthUtil::IsDelay(exchange, entitlement); isDelayed)
        return FormatText(GetString(DelayedText), minutes);
    bool isAfterClose = CExchAuthUtil::IsEOD(exchange, entitlement) || CExchAuthUtil::IsTWClose(exchange, entitlement);
    return isAfterClose ? GetString(AfterCloseText) : CString();
}
