#include "ui/grid/PriceMarker.h"

#include "libs/market/Quote.h"
#include "libs/qoStock/StockKey.h"
#include "libs/qoUtil/ExchAuth.h"

namespace {

constexpr int ColorSuspended = 470, ColorTrial = 474, ColorDelayed = 545, ColorEndOfDay = 546, ColorAfterClose = 547;
constexpr int Closed = '1', Suspended = '2', Falling = '1', Rising = '2';

bool IsTrial(const PriceState& price)
{
    auto isOptional = price.state == '3' || price.state == '6';
    return price.state == '4' || price.state == '7' || price.state == '8' || (isOptional && price.showsTrial);
}

bool IsTrialWithoutMatch(int state)
{
    return state == '5' || state == '9';
}

PriceState::Freshness ReadFreshness(CStockKey& key)
{
    constexpr int EntitlementField = 714;
    auto exchange = key.GetExchID(), entitlement = key.GetField(EntitlementField);
    if (CExchAuthUtil::IsEOD(exchange, entitlement))
        return PriceState::EndOfDay;
    if (CExchAuthUtil::IsDelay(exchange, entitlement).first)
        return PriceState::Delayed;
    return CExchAuthUtil::IsTWClose(exchange, entitlement) ? PriceState::AfterClose : PriceState::Live;
}

}

PriceState ReadPriceState(CStockKey& key, bool showsTrial)
{
    constexpr int PreviousPriceField = 82;
    return { ReadFreshness(key), key.GetField(market::FieldState), key.GetField(market::FieldDeferral),
        key.GetField(market::FieldPrice), key.GetField(PreviousPriceField), false, showsTrial };
}

PriceState ReadOddLotState(CStockKey& key, int price, bool showsTrial)
{
    constexpr int StateField = 872, DirectionField = 826, PreviousPriceField = 867;
    return { ReadFreshness(key), key.GetField(StateField), key.GetField(DirectionField), price,
        key.GetField(PreviousPriceField), true, showsTrial };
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
    if (price.isOddLot ? price.direction == Falling || price.direction == Rising : price.showsTrial && IsTrial(price))
        return letter("*", ColorTrial);
    if (price.state == Closed)
        return letter("s", ColorPlain);
    if (price.state == Suspended)
        return letter("!", ColorSuspended);
    if (IsTrialWithoutMatch(price.state))
        return price.showsTrial ? letter("#", ColorTrial) : PriceMarker();
    if (price.previous < 1)
        return {};
    if (price.price == price.previous)
        return { PriceMarker::Even };
    return price.price > price.previous ? PriceMarker { PriceMarker::Up, "", ColorUp }
                                        : PriceMarker { PriceMarker::Down, "", ColorDown };
}

PriceMarker ChooseStateArrow(const PriceState& price)
{
    auto isTrading
        = price.state != Closed && price.state != Suspended && !IsTrial(price) && !IsTrialWithoutMatch(price.state);
    if (price.freshness != PriceState::Live || !isTrading)
        return {};
    if (price.direction == Rising)
        return { PriceMarker::Up, "", ColorUp };
    return price.direction == Falling ? PriceMarker { PriceMarker::Down, "", ColorDown } : PriceMarker();
}
