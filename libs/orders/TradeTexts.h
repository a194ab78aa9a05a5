/*
 * Names the faults that an order check can report and the string resources that the order windows
 * show. A fault goes through TextOf to a resource id, and Text turns an id into a string, filling
 * in arguments where there are some. The faults, the ids and the switch in TextOf have to grow
 * together: a new fault needs an id and a case.
 */
#pragma once

#include "platform/text/string.h"

// What is wrong with an order. Each has a line in TextOf.
enum ORDER_CHECK_ERROR : int {
    // Success is 1 and the faults are negative, so a result must be compared with ORDER_VALID. A
    // plain truth test would take -1 for success as well.
    ORDER_VALID = 1,
    ORDER_NO_ACCOUNT = -1,
    ORDER_NO_SYMBOL = -2,
    ORDER_WRONG_MARKET = -3,
    ORDER_NO_SIDE = -4,
    ORDER_NO_PRICE = -5,
    ORDER_ABOVE_LIMIT = -6,
    ORDER_BELOW_LIMIT = -7,
    ORDER_OFF_TICK = -8,
    ORDER_WRONG_PRICETYPE = -9,
    ORDER_NO_QUANTITY = -10,
    ORDER_TOO_LARGE = -11,
    ORDER_BROKEN_UNIT = -12,
    ORDER_WRONG_ORDERTYPE = -13,
    ORDER_WRONG_CONDITION = -14,
    ORDER_WRONG_LEGS = -15,
    ORDER_NO_AMOUNT = -16,
    ORDER_CONTRACT_ENDED = -17,
};

// The texts of the order windows in the resource library.
namespace trade_text {

// The values are the keys into the resource library, so changing one here loads another string.
// The list isn't sorted by number, and the compiler accepts two names with one value, so search
// the whole list before adding an id. The enum is unscoped and converts to UINT by itself, while
// the namespace keeps short names such as Buy, Close and OK apart from others.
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
    // The first block mixes several number ranges, so the position of a name tells nothing about
    // its value.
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
    Auction = 59580,
    WrongPrice = 60518,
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
    NotLoggedIn = 45040,
    LoginEnded = 45041,
    UnknownAccount = 45042,
    StillSending = 45043,
    StillUnclear = 45044,
    NotChangeable = 45045,
    WrongNewQty = 45046,
    TooManyPieces = 45047,
    NotSigned = 45048,
    SafetyStop = 45049,
    SafeLots = 45050,
    SafeAmount = 45051,
    SafeContracts = 45052,
    SafeKind = 45053,
    SafeNoTrade = 45054,
    SafeOnlyTrade = 45055,
    SafeBuyBand = 45056,
    SafeSellBand = 45057,
    SafeNoCreditDayTrade = 45058,
    SafeNoCashDayTrade = 45059,
    SafeUnknown = 45060,
    // These eight follow the bits of CTradeSafeSetting::StockWarnFlag in order: 0x1 belongs to
    // 45061, 0x2 to 45062 and so on up to 0x80 and 45068. Some names are the same in both enums
    // but the values aren't interchangeable: WarnMarginStopped is 0x1 there and 45061 here.
    WarnMarginStopped = 45061,
    WarnShortStopped = 45062,
    WarnMarginQuota = 45063,
    WarnShortQuota = 45064,
    WarnDisposition = 45065,
    WarnSingle = 45066,
    WarnMultiple = 45067,
    WarnNoShortBelow = 45068,
    Accepted = 45069,
    PreOrderAccepted = 45070,
    Refused = 45071,
    Unclear = 45072,
    UnclearAdvice = 45073,
    NotTaken = 45074,
    PartlyAccepted = 45075,
    ConfirmTitle = 45076,
    ResultTitle = 45077,
    ConfirmMany = 45078,
    ResultMany = 45079,
    Confirm = 45080,
    SendAll = 45081,
    Cancel = 45082,
    Close = 45083,
    OK = 45084,
    Account = 45085,
    Product = 45086,
    Side = 45087,
    Kind = 45088,
    Price = 45089,
    Quantity = 45090,
    Condition = 45091,
    Offset = 45092,
    Session = 45093,
    Settlement = 45094,
    Estimate = 45095,
    OrderNo = 45096,
    Result = 45097,
    Pieces = 45098,
    PieceCount = 45099,
    OpenQty = 45100,
    FilledQty = 45101,
    ReduceBy = 45102,
    Remaining = 45103,
    NewPrice = 45104,
    SamePrice = 45105,
    WrongReduction = 45106,
    Send = 45107,
    SendSide = 45108,
    AddToBucket = 45109,
    Added = 45110,
    Clear = 45111,
    Sending = 45112,
    Offline = 45113,
    NoAccountHere = 45114,
    Settings = 45115,
    Safety = 45116,
    Quota = 45117,
    Last = 45118,
    Bid = 45119,
    Ask = 45120,
    CurrentPrice = 45121,
    SymbolCue = 45122,
    ChooseLegs = 45123,
    Intraday = 45124,
    AfterHours = 45125,
    OddLotHint = 45126,
    ChooseProduct = 45127,
    Call = 45128,
    Put = 45129,
    Strike = 45130,
    FirstLeg = 45131,
    SecondLeg = 45132,
    ChooseInTable = 45133,
    DetailTitle = 45134,
    ErrorTitle = 45135,
    Time = 45136,
    Event = 45137,
    EventNew = 45138,
    EventPreOrder = 45139,
    EventFailed = 45140,
    NoAnswer = 45141,
    NoData = 45142,
    MarginQuota = 45143,
    ShortQuota = 45144,
    MarginRate = 45145,
    ShortRate = 45146,
    Stopped = 45147,
    Allowed = 45148,
    Barred = 45149,
    ShortBelowClose = 45150,
    CashDayTrade = 45151,
    WithoutFee = 45152,
    Amount = 45153,
    Method = 45154,
    PartlyAcceptedStatus = 45155,
    ChooseContract = 45156,
    // The answers to a change mirror those to a new order, but not at a fixed distance. Accepted
    // to ChangeAccepted is 91, Refused to ChangeRefused is 90, because PreOrderAccepted lies
    // between the first two. Choose them by name, not by adding an offset.
    ChangeAccepted = 45160,
    ChangeRefused = 45161,
    ChangeUnclear = 45162,
    ChangeUnclearAdvice = 45163,
    ChangeNotTaken = 45164,
    NoAmount = 45165,
    OtherSession = 45166,
    FilledAndCancelled = 45167,
    NothingOpen = 45168,
    ContractEnded = 45172,
    JustTurned = 45175,
    CameByItself = 45176,
    TradeValue = 45177,
    TradedFrom = 45178,
    TradedNow = 45179,
    ReserveSide = 45186,
    WillWait = 45187,
    AskedAgain = 45188,
    NewTradeDate = 45189,
    WaitsNoMore = 45190,
    // Unlike the other Warn texts, this one has no bit in StockWarnFlag.
    WarnNotChecked = 45198,
    TouchSide = 64174,
    TouchCondition = 64175,
    TouchWaits = 64176,
    TouchByDay = 64184,
    LimitsLost = 64185,
};

#pragma GCC diagnostic push
#pragma GCC diagnostic error "-Wswitch" // a fault without its text doesn't compile
// The two numberings don't run in parallel, so the mapping is spelled out: ORDER_NO_SIDE, -4,
// gives 37453 and ORDER_OFF_TICK, -8, gives 45033.
constexpr Id TextOf(ORDER_CHECK_ERROR fault)
{
    // There is no default label on purpose of the check above: with one, -Wswitch would no longer
    // report a missing case.
    switch (fault) {
    case ORDER_VALID:
        // Id 0, which is none of the listed texts. An unlisted number gives the same, so 0 doesn't
        // prove that the order is valid.
        return {};
    case ORDER_NO_ACCOUNT:
        return NoAccount;
    case ORDER_NO_SYMBOL:
        return NoSymbol;
    case ORDER_WRONG_MARKET:
        return WrongMarket;
    case ORDER_NO_SIDE:
        return NoSide;
    case ORDER_NO_PRICE:
        return NoPrice;
    case ORDER_ABOVE_LIMIT:
        return AboveLimit;
    case ORDER_BELOW_LIMIT:
        return BelowLimit;
    case ORDER_OFF_TICK:
        return OffTick;
    case ORDER_WRONG_PRICETYPE:
        return WrongPriceType;
    case ORDER_NO_QUANTITY:
        return NoQuantity;
    case ORDER_TOO_LARGE:
        return TooLarge;
    case ORDER_BROKEN_UNIT:
        return BrokenUnit;
    case ORDER_WRONG_ORDERTYPE:
        return WrongOrderType;
    case ORDER_WRONG_CONDITION:
        return WrongCondition;
    case ORDER_WRONG_LEGS:
        return WrongLegs;
    case ORDER_NO_AMOUNT:
        return NoAmount;
    case ORDER_CONTRACT_ENDED:
        return ContractEnded;
    }
    // Reached by a value outside the enum, -99 for example, which the fixed underlying type int
    // can hold. The caller has to find words for it elsewhere.
    return {}; // an add-on's own number
}
#pragma GCC diagnostic pop

template <class... Arguments> CString Text(Id id, const Arguments&... arguments)
{
    CString text;
    // Without arguments the string is loaded as it stands, so a percent sign in it stays a percent
    // sign. With arguments the resource is a format string, and their number, order and types must
    // match its placeholders, which the compiler can't check. The cast to UINT selects the Format
    // that takes a resource id.
    if constexpr (sizeof...(arguments) == 0)
        text.LoadString(id);
    else
        text.Format(static_cast<UINT>(id), arguments...);
    return text;
}

}
