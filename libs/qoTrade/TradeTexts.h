/*
 * Gives the order windows their wording by number. Each enumerator is the id of a string resource;
 * Text loads that string and, when the caller passes arguments, uses it as a format for them.
 */
#pragma once

#include "platform/text/string.h"

// The texts of the order windows in the resource library.
namespace trade_text {

// The numbers are keys into the string table, so a value may change only together with its
// resource entry. The order of the entries carries no meaning.
enum Id : UINT {
    ShortMargin = 37204,
    LimitUp = 37226,
    LimitDown = 37227,
    Reference = 37228,
    Market = 37229,
    LongValid = 37230,
    RangeMarket = 37249,
    Lots = 37273,
    Shares = 37274,
    OffsetNew = 37276,
    OffsetClose = 37277,
    OffsetAuto = 37278,
    Suspended = 37021,
    NoPrice = 37452,
    NoSide = 37453,
    NoQuantity = 37460,
    ShortCash = 37203,
    ShortShort = 37205,
    CancelOrder = 37250,
    ChangeQty = 37251,
    LocalCurrency = 62975,
    ForeignCurrency = 62976,
    Code = 62922,
    Message = 62923,
    Buy = 45000,
    Sell = 45001,
    Contracts = 45002,
    DayTrade = 45003,
    Cash = 45004,
    AgentMargin = 45005,
    AgentShort = 45006,
    OwnMargin = 45007,
    OwnShort = 45008,
    MarginPurchase = 45009,
    ShortSale = 45010,
    SellFirst = 45011,
    BoardLot = 45012,
    OddLot = 45013,
    FixedPrice = 45014,
    IntradayOdd = 45015,
    Emerging = 45016,
    Futures = 45017,
    Option = 45018,
    Futures2 = 45019,
    Option2 = 45020,
    Overseas = 45021,
    Stock = 45022,
    Limit = 45023,
    ByAmount = 45024,
    ByShares = 45025,
    Subscribe = 45026,
    ChangePrice = 45027,
    NoAccount = 45028,
    NoSymbol = 45029,
    WrongMarket = 45030,
    AboveLimit = 45031,
    BelowLimit = 45032,
    OffTick = 45033,
    WrongPriceType = 45034,
    TooLarge = 45035,
    BrokenUnit = 45036,
    WrongOrderType = 45037,
    WrongCondition = 45038,
    WrongLegs = 45039,
};

// The arguments must match the placeholders of the resource string in number, order and type; the
// compiler can't check this, as the string is known only at run time.
template <class... Arguments> CString Text(Id id, const Arguments&... arguments)
{
    CString text;
    // Without arguments the string is taken as it stands, so a percent sign in it is not read as a
    // placeholder.
    if constexpr (sizeof...(arguments) == 0)
        text.LoadString(id);
    else
        text.Format(static_cast<UINT>(id), arguments...);
    return text;
}

}
