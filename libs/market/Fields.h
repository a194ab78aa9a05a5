#pragma once

// The fields of a quote and of the records of data sets. Prices are in the symbol's price units, volumes in its trading
// units, times in seconds of the day, ratios in hundredths of a percent; a code holds a character.
namespace market {

constexpr int FieldLimit = 1008; // all fields lie below
constexpr int DepthLevels = 5; // a name in the plural stands for that many fields, the best level first

enum Field : int {
    // The symbol
    FieldId = 1,
    FieldName = 2,
    FieldCurrency = 81,
    FieldBoard = 109,
    FieldSymbolType = 110,
    FieldSubType = 111,
    FieldExchange = 112,
    FieldVolumeUnit = 128, // shares per trading unit
    FieldArea = 136, // of its page of basic information
    FieldFullName = 155,
    FieldShortEnglishName = 156,
    FieldFullEnglishName = 157,
    FieldShortName = 164,
    FieldTableLimitDate = 169, // these three as the symbol table has them
    FieldTableUpLimit = 170,
    FieldTableDownLimit = 171,
    FieldSymbolKind = 172, // chooses the color of its name
    FieldEmergingUnit = 176, // shares per unit of an emerging stock
    FieldProduct = 184,
    FieldTradingUnit = 186,
    FieldEntitlement = 714,
    FieldTableDecimals = 3006, // of the symbol table alone, and so beyond the limit
    FieldTableSpreadRule = 3007,

    // The day
    FieldTradingDay = 3, // noon of the trading date, seconds since 1970
    FieldState = 5, // a TradingState
    FieldReference = 6,
    FieldOpen = 7,
    FieldHigh = 8,
    FieldLow = 9,
    FieldUpLimit = 10,
    FieldDownLimit = 11,
    FieldDeferral = 12, // a Deferral
    FieldPreviousVolume = 13,
    FieldInnerVolume = 14, // traded at the bid
    FieldOuterVolume = 15, // at the ask
    FieldAfterHoursVolume = 16,
    FieldVolume = 52,
    FieldAverage = 77,
    FieldInnerOuterRatio = 80,
    FieldEstimatedVolume = 96,
    FieldTradedLots = 97,
    FieldTradeCount = 98,
    FieldFirstSessionDate = 124,
    FieldPastMidnightDate = 125,
    FieldValue = 158,
    FieldAverageDailyVolume = 163,
    FieldAmplitude = 225,
    FieldCloseDelay = 393, // follows FieldState
    FieldInnerTrades = 722,
    FieldOuterTrades = 723,

    // The last trade
    FieldTime = 47,
    FieldPrice = 48,
    FieldBid = 49,
    FieldAsk = 50,
    FieldLastVolume = 51,
    FieldSide = 53, // a TradeSide
    FieldChange = 78,
    FieldChangeRatio = 79,
    FieldPreviousPrice = 82, // of the trade before; the next three go further back
    FieldOldestPrice = 85,
    FieldTrend = 126, // the last directions, newest last: 'U', 'D', 'E'
    FieldSecondTrend = 168,

    // Trial matching; present only while it runs
    FieldTrialTime = 467,
    FieldTrialPrice = 468,
    FieldTrialLastVolume = 469,
    FieldTrialVolume = 470,
    FieldTrialSide = 473,
    FieldTrialChange = 479,
    FieldTrialChangeRatio = 480,

    // Depth
    FieldBidPrices = 17,
    FieldBidVolumes = 22,
    FieldAskPrices = 27,
    FieldAskVolumes = 32,
    FieldFarBidPrices = 231, // levels 6 to 10
    FieldFarBidVolumes = 236,
    FieldFarAskPrices = 241,
    FieldFarAskVolumes = 246,
    FieldDepthBidVolume = 72,
    FieldDepthBidValue = 73,
    FieldDepthAskVolume = 74,
    FieldDepthAskValue = 75,
    FieldBestBidVolume = 101,
    FieldBestAskVolume = 102,
    FieldBidVolumeSum = 106, // of the five levels
    FieldAskVolumeSum = 107,
    FieldDerivedBid = 193,
    FieldDerivedBidVolume = 194,
    FieldDerivedAsk = 195,
    FieldDerivedAskVolume = 196,
    FieldBookAverageBid = 251, // of all waiting orders
    FieldBookAverageAsk = 252,
    FieldBookBidVolume = 259,
    FieldBookAskVolume = 260,

    // The day's orders
    FieldTotalBidVolume = 40,
    FieldTotalBidOrders = 41,
    FieldTotalAskVolume = 42,
    FieldTotalAskOrders = 43,
    FieldBidAskDifference = 115,
    FieldAverageBidSize = 117, // these three times 100
    FieldAverageAskSize = 118,
    FieldAverageTradeSize = 119,
    FieldFilledBidOrders = 122,
    FieldFilledAskOrders = 123,
    FieldFilledOrderDifference = 311,
    FieldLimitBidVolume = 351, // the part that stands at the limit prices
    FieldLimitBidOrders = 352,
    FieldLimitAskVolume = 353,
    FieldLimitAskOrders = 354,
    FieldLargeBought = 794, // by large traders
    FieldLargeSold = 795,
    FieldSecondLargeBought = 796,
    FieldSecondLargeSold = 797,
    FieldRetailBought = 798,
    FieldRetailSold = 799,
    FieldSecondRetailBought = 800,
    FieldSecondRetailSold = 801,

    // Indexes and sectors
    FieldInnerIssues = 54,
    FieldOuterIssues = 55,
    FieldUpIssues = 56, // those at the limit included
    FieldDownIssues = 57,
    FieldUnchangedIssues = 58,
    FieldUpLimitIssues = 59,
    FieldDownLimitIssues = 60,
    FieldUpVolume = 61,
    FieldDownVolume = 62,
    FieldUpLimitVolume = 63,
    FieldDownLimitVolume = 64,
    FieldUnchangedVolume = 65,
    FieldTurnoverShare = 159,
    FieldVolumeRatio = 160,
    FieldNewHighIssues = 165,
    FieldNewLowIssues = 166,
    FieldAverageTurnoverShare = 177, // a fraction
    FieldFundValue = 347, // traded value by kind of issue
    FieldStockValue = 348,
    FieldCallWarrantValue = 349,
    FieldPutWarrantValue = 350,
    FieldInnovationValue = 960,

    // Futures
    FieldOpenInterest = 37,
    FieldOpenInterestChange = 38,
    FieldSettlement = 39,
    FieldBasis = 66, // spot minus futures
    FieldSpread = 217, // the negative of the basis
    FieldMinuteBasis = 644,

    // Options and warrants
    FieldIntrinsicValue = 114,
    FieldDelta = 137,
    FieldGamma = 138,
    FieldTheta = 139,
    FieldVega = 140,
    FieldVolatility = 141,
    FieldImpliedVolatility = 142,
    FieldTheoryPrice = 143,
    FieldRho = 144,
    FieldPutCallVolume = 145,
    FieldPutCallOpenInterest = 146,
    FieldExerciseProbability = 147,
    FieldImpliedExerciseProbability = 148,
    FieldTimeValue = 151,
    FieldSpotVolatilityPercent = 185, // of an underlying; 0 none
    FieldWarrantKind = 207, // "C" call, "P" put, "U" bull, "B" bear
    FieldUnderlying = 208,
    FieldStrike = 210,
    FieldLastTradingDate = 211,
    FieldMoneyness = 213,
    FieldSpotVolatility = 219, // of an underlying, a fraction
    FieldDaysToExpiry = 254,
    FieldLeverage = 261,
    FieldEffectiveLeverage = 262,
    FieldPremium = 263,
    FieldBreakEven = 264,
    FieldBidVolatility = 265,
    FieldAskVolatility = 266,
    FieldTheoryDifference = 267,
    FieldUnderlyingPrice = 268,
    FieldUnderlyingChange = 269,
    FieldUnderlyingChangeRatio = 270,
    FieldRemainingValue = 271,
    FieldOutstandingShare = 272,
    FieldIssuedVolume = 273,
    FieldAssumedReturn = 320, // at an assumed price of the underlying
    FieldAssumedPrice = 321,
    FieldAssumedGain = 373,
    FieldVolatilityIndex = 357,

    // Foreign exchange
    FieldBank = 99,
    FieldSecondBank = 100,
    FieldRate = 103,
    FieldPreviousRate = 104,

    // The company
    FieldPerShareFigure = 129,
    FieldEarningsPerShare = 130,
    FieldSecondPerShareFigure = 131,
    FieldMarketValue = 132,
    FieldCompanyText = 134,
    FieldSecondCompanyText = 135,
    FieldNetValuePerShare = 188,
    FieldDividend = 189,
    FieldDividendDate = 190,
    FieldDividendText = 191,
    FieldPriceEarnings = 206,
    FieldBorrowableVolume = 976, // for short sales

    // Block trades
    FieldBlockBidPrices = 397,
    FieldBlockBidVolumes = 402,
    FieldBlockAskPrices = 407,
    FieldBlockAskVolumes = 412,
    FieldCombination = 417,
    FieldBlockDate = 535,

    // Emerging stocks: whole lots, and the odd shares beside them
    FieldEmergingBidPrices = 670,
    FieldEmergingBidLots = 675,
    FieldEmergingAskPrices = 680,
    FieldEmergingAskLots = 685,
    FieldEmergingBidShares = 690,
    FieldEmergingAskShares = 695,
    FieldVolumeShares = 1001,
    FieldBestBidShares = 1002,
    FieldBestAskShares = 1003,
    FieldPreviousVolumeShares = 1004,

    // Odd lots; volumes in shares
    FieldOddLotBid = 226,
    FieldOddLotAsk = 227,
    FieldOddLotPrice = 228,
    FieldOddLotLastVolume = 229, // of an emerging stock: the odd shares of FieldLastVolume
    FieldOddLotFlags = 734,
    FieldOddLotDeferral = 826,
    FieldOddLotBidPrices = 827,
    FieldOddLotBidVolumes = 832,
    FieldOddLotAskPrices = 837,
    FieldOddLotAskVolumes = 842,
    FieldOddLotTrialTime = 847,
    FieldOddLotTrialPrice = 848,
    FieldOddLotTrialVolume = 849,
    FieldOddLotReference = 850,
    FieldOddLotHigh = 851,
    FieldOddLotLow = 852,
    FieldOddLotUpLimit = 853,
    FieldOddLotDownLimit = 854,
    FieldOddLotInnerVolume = 855,
    FieldOddLotOuterVolume = 856,
    FieldOddLotValue = 857,
    FieldOddLotBidVolumeSum = 858,
    FieldOddLotAskVolumeSum = 859,
    FieldOddLotVolume = 860,
    FieldOddLotDifference = 861, // the board-lot price minus the odd-lot price
    FieldOddLotTime = 862,
    FieldOddLotChange = 863,
    FieldOddLotChangeRatio = 864,
    FieldOddLotSide = 865,
    FieldOddLotPreviousPrice = 867,
    FieldOddLotTrialSide = 871,
    FieldOddLotState = 872,

    // In records only
    FieldMaker = 68, // code of a market maker
    FieldMakerVolume = 69,
    FieldOrderSide = 71, // '0' bid, '1' ask
    FieldMark = 197, // of a special trade: "*", "U", "P", "D", "M"
    FieldPosition = 198, // of the trade in SetTrades; of a single order, its row
    FieldBarOpen = 511,
    FieldBarHigh = 512,
    FieldBarLow = 513,
    FieldBarClose = 514,
    FieldBarVolume = 515,
    FieldBarTotalVolume = 517,
    FieldTradeNumber = 874, // from 1, in SetTrades
    FieldRankAmountFactor = 149,
    FieldRankAmount = 150,
    FieldRankOrderVolume = 255,
    FieldRankMembers = 256,
    FieldRankTime = 258,
    FieldBillSerial = 220,
    FieldBillType = 221,
    FieldBillDeal = 222,
    FieldBillTenor = 223, // days
    FieldBillRemark = 224, // 1 corrects, 2 cancels the earlier record of its serial

    // Columns that a table draws by itself
    FieldChangeBar = 161, // answers as FieldChangeRatio
    FieldKBar = 253,
    FieldMessage = 1000, // of a signal

    // Of other services: ours never fills them, but stored columns may name them, and their format is known.
    FieldExtraVolume1 = 153,
    FieldExtraVolume2 = 154,
    FieldExtraVolume3 = 162,
    FieldExtraDecimal1 = 180,
    FieldExtraDecimal2 = 181,
    FieldFirstExtraRatio = 199, // but up to 201: changes over a week, a month and a quarter, from CStockKey
    FieldLastExtraRatio = 204,
    FieldExtraContractTerm = 212,
    FieldExtraContractValue1 = 214,
    FieldExtraContractValue2 = 476,
    FieldExtraLiveFigure = 302,
    FieldFirstExtraStatic = 323,
    FieldLastExtraStatic = 346,
    FieldFirstExtraTerm = 358,
    FieldLastExtraTerm = 362,
    FieldExtraAmount1 = 375,
    FieldExtraAmount2 = 377,
    FieldExtraAmount3 = 378,
    FieldExtraText1 = 380,
    FieldExtraText2 = 382,
    FieldExtraText3 = 385,
    FieldExtraText4 = 386,
    FieldExtraOddLotFigure = 873,
};

// The field of the fifth level, for a name in the plural.
constexpr int LastLevel(Field levels)
{
    return levels + DepthLevels - 1;
}

enum TradingState : int {
    StateTrading = '0',
    StateClosed = '1',
    StateSuspended = '2',
    StateCloseDelayed = '3',
    StateOpeningTrial = '4',
    StateSecondOpeningTrial = '5',
    StateClosingTrial = '6',
    StateOpenDelayed = '7',
    StateFurtherTrial = '8',
    StateSecondFurtherTrial = '9',
    StateClosingAuction = 10, // these three in Hong Kong
    StateCoolingOff = 11,
    StateOpeningAuction = 12,
};

enum Deferral : int { DeferralNone = '0', DeferralFalling = '1', DeferralRising = '2' };
enum TradeSide : int { SideInner = '1', SideOuter = '2' }; // at the bid, at the ask

}
