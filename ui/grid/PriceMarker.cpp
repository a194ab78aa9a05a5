/*
 * Reduces the state of a quote to one small sign beside its price. The Read functions copy the
 * fields of a key into a PriceState, and ChoosePriceMarker and ChooseStateArrow then decide from
 * those plain values alone. ChoosePriceMarker takes the first case that applies: stale data, then
 * the trading state, then the comparison with the previous price.
 */
#include "ui/grid/PriceMarker.h"

#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"

namespace {

constexpr int ColorSuspended = 470, ColorTrial = 474, ColorDelayed = 545, ColorEndOfDay = 546, ColorAfterClose = 547;

// Two closing states count as trial only while trial values are shown. That matters to
// ChooseStateArrow, which without showsTrial treats them as normal trading; ChoosePriceMarker asks
// for showsTrial in any case.
bool IsTrial(const PriceState& price)
{
    auto isOptional = price.state == market::StateCloseDelayed || price.state == market::StateClosingTrial;
    return price.state == market::StateOpeningTrial || price.state == market::StateOpenDelayed
        || price.state == market::StateFurtherTrial || (isOptional && price.showsTrial);
}

bool IsTrialWithoutMatch(int state)
{
    return state == market::StateSecondOpeningTrial || state == market::StateSecondFurtherTrial;
}

// The order is a ranking: end of day hides a delay, and a delay hides the after-close state.
PriceState::Freshness ReadFreshness(CStockKey& key)
{
    auto exchange = key.GetExchID(), entitlement = key.GetField(market::FieldEntitlement);
    if (CExchAuthUtil::IsEOD(exchange, entitlement))
        return PriceState::EndOfDay;
    if (CExchAuthUtil::IsDelay(exchange, entitlement).first)
        return PriceState::Delayed;
    return CExchAuthUtil::IsTWClose(exchange, entitlement) ? PriceState::AfterClose : PriceState::Live;
}

}

PriceState ReadPriceState(CStockKey& key, bool showsTrial)
{
    // The values go by position, so their order has to match the members of PriceState; the
    // literal false is isOddLot.
    return { ReadFreshness(key), key.GetField(market::FieldState), key.GetField(market::FieldDeferral),
        key.GetField(market::FieldPrice), key.GetField(market::FieldPreviousPrice), false, showsTrial };
}

PriceState ReadSinglePriceState(CStockKey& key, bool showsTrial)
{
    auto state = ReadPriceState(key, showsTrial);
    // A close that only seems the latest keeps its mark.
    if (state.freshness != PriceState::EndOfDay && !CExchAuthUtil::IsInTradingTime(state.state))
        state.freshness = PriceState::Live;
    return state;
}

// The caller passes the price, since an odd-lot cell may show either the trade or the trial price.
PriceState ReadOddLotState(CStockKey& key, int price, bool showsTrial)
{
    return { ReadFreshness(key), key.GetField(market::FieldOddLotState), key.GetField(market::FieldOddLotDeferral),
        price, key.GetField(market::FieldOddLotPreviousPrice), true, showsTrial };
}

PriceMarker ChoosePriceMarker(const PriceState& price)
{
    auto letter = [](const char* text, int colorId) { return PriceMarker { PriceMarker::Letter, text, colorId }; };
    switch (price.freshness) {
    case PriceState::EndOfDay:
        return letter("e", ColorEndOfDay);
    case PriceState::Delayed:
        return letter("d", ColorDelayed);
    case PriceState::AfterClose:
        return letter("c", ColorAfterClose);
    case PriceState::Live:
        break;
    }
    // Odd lots get the star for a deferral in either direction, whether or not trial values are
    // shown.
    if (price.isOddLot ? price.direction == market::DeferralFalling || price.direction == market::DeferralRising
                       : price.showsTrial && IsTrial(price))
        return letter("*", ColorTrial);
    if (price.state == market::StateClosed)
        return letter("s", ColorPlain);
    if (price.state == market::StateSuspended)
        return letter("!", ColorSuspended);
    // With trial values hidden the answer is an empty marker, not the arrow that the comparison
    // below would give.
    if (IsTrialWithoutMatch(price.state))
        return price.showsTrial ? letter("#", ColorTrial) : PriceMarker();
    // A previous price of zero, or the INT_MIN default, gives nothing to compare with. Otherwise
    // 505 after 500 points up and 500 after 500 is even.
    if (price.previous < 1)
        return {};
    if (price.price == price.previous)
        return { PriceMarker::Even };
    return price.price > price.previous ? PriceMarker { PriceMarker::Up, "", ColorUp }
                                        : PriceMarker { PriceMarker::Down, "", ColorDown };
}

PriceMarker ChooseDeferralArrow(CStockKey& key)
{
    // Types other than stock read as 0, which is no direction and ends in an empty marker.
    int direction = key.GetSymbolType() == market::TypeStock ? key.GetField(market::FieldDeferral) : 0;
    if (direction == market::DeferralRising)
        return { PriceMarker::Up, "", ColorUp };
    return direction == market::DeferralFalling ? PriceMarker { PriceMarker::Down, "", ColorDown } : PriceMarker();
}

// Any freshness but Live, a closed or suspended market and the trial states suppress the arrow.
PriceMarker ChooseStateArrow(const PriceState& price)
{
    auto isTrading = price.state != market::StateClosed && price.state != market::StateSuspended && !IsTrial(price)
        && !IsTrialWithoutMatch(price.state);
    if (price.freshness != PriceState::Live || !isTrading)
        return {};
    if (price.direction == market::DeferralRising)
        return { PriceMarker::Up, "", ColorUp };
    return price.direction == market::DeferralFalling ? PriceMarker { PriceMarker::Down, "", ColorDown }
                                                      : PriceMarker();
}
