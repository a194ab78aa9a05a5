/*
 * Tells how a quote field is shown, by a lookup in a table that is built at compile time. The
 * table is written by kind, with the fields listed under each, while GetFieldKind reads it the
 * other way, from the field to its kind. Nothing here changes at run time, so calls need no order
 * and may come from any thread. To show a field in another way, move it to the list of that kind;
 * the lookup stays as it is.
 */
#include "libs/quotes/FieldKinds.h"

#include "libs/market/FieldSet.h"

using enum market::Field;

namespace {

// The kind can't be told from the word in a field's name, so check the lists before adding or
// moving one. Of the dates, FieldTradingDay is a Day, FieldLastTradingDate an Integer and
// FieldDividendDate a Text. Of the orders, FieldTotalBidOrders is a Volume and
// FieldFilledBidOrders a Count. FieldVolatilityIndex is shown as a Price but FieldSpotVolatility
// as a Number, and FieldIssuedVolume is a Number too, not a Volume. A change in price is a Change,
// whereas its ratio is a Percent.
constexpr FieldTable<FieldKind> Kinds {
    { FieldKind::Text,
        { FieldId, FieldName, FieldCurrency, FieldBank, FieldSecondBank, FieldMaker, FieldBoard, FieldFirstSessionDate,
            FieldPastMidnightDate, FieldTrend, FieldCompanyText, FieldSecondCompanyText, FieldArea, FieldFullName,
            FieldShortEnglishName, FieldFullEnglishName, FieldShortName, FieldSecondTrend, FieldProduct,
            FieldNetValuePerShare, FieldDividend, FieldDividendDate, FieldDividendText, FieldMark, FieldWarrantKind,
            FieldUnderlying, FieldRankTime, { FieldExtraText1, FieldExtraText2 }, FieldExtraText3, FieldExtraText4 } },
    { FieldKind::Day, { FieldTradingDay, FieldBlockDate } },
    { FieldKind::Code,
        { FieldState, FieldDeferral, FieldSide, FieldOrderSide, FieldCloseDelay, FieldTrialSide, FieldOddLotDeferral,
            FieldOddLotSide, FieldOddLotTrialSide, FieldOddLotState } },
    { FieldKind::Price,
        { FieldReference, FieldOpen, FieldHigh, FieldLow, FieldUpLimit, FieldDownLimit, Levels(FieldBidPrices),
            Levels(FieldAskPrices), FieldSettlement, FieldPrice, FieldBid, FieldAsk, FieldAverage,
            { FieldPreviousPrice, FieldOldestPrice }, FieldRate, FieldPreviousRate, FieldTableUpLimit,
            FieldTableDownLimit, FieldDerivedBid, FieldDerivedAsk, FieldStrike, FieldOddLotBid, FieldOddLotAsk,
            FieldOddLotPrice, Levels(FieldFarBidPrices), Levels(FieldFarAskPrices), FieldBookAverageBid,
            FieldBookAverageAsk, FieldUnderlyingPrice, FieldVolatilityIndex, Levels(FieldBlockBidPrices),
            Levels(FieldBlockAskPrices), FieldTrialPrice, FieldBarOpen, FieldBarHigh, FieldBarLow, FieldBarClose,
            Levels(FieldEmergingBidPrices), Levels(FieldEmergingAskPrices), Levels(FieldOddLotBidPrices),
            Levels(FieldOddLotAskPrices), FieldOddLotTrialPrice, FieldOddLotReference, FieldOddLotHigh, FieldOddLotLow,
            FieldOddLotUpLimit, FieldOddLotDownLimit, FieldOddLotPreviousPrice } },
    { FieldKind::Volume,
        { FieldPreviousVolume, FieldInnerVolume, FieldOuterVolume, FieldAfterHoursVolume, Levels(FieldBidVolumes),
            Levels(FieldAskVolumes), FieldTotalBidVolume, FieldTotalBidOrders, FieldTotalAskVolume, FieldTotalAskOrders,
            FieldLastVolume, FieldVolume, FieldUpVolume, FieldDownVolume, FieldUpLimitVolume, FieldDownLimitVolume,
            FieldUnchangedVolume, FieldDepthBidVolume, FieldDepthBidValue, FieldDepthAskVolume, FieldDepthAskValue,
            FieldEstimatedVolume, FieldTradedLots, FieldBestBidVolume, FieldBestAskVolume, FieldBidVolumeSum,
            FieldAskVolumeSum, FieldBidAskDifference, FieldExtraVolume1, FieldExtraVolume2, FieldExtraVolume3,
            FieldAverageDailyVolume, FieldDerivedBidVolume, FieldDerivedAskVolume, FieldOddLotLastVolume,
            Levels(FieldFarBidVolumes), Levels(FieldFarAskVolumes), FieldRankOrderVolume, FieldRankMembers,
            FieldBookBidVolume, FieldBookAskVolume, FieldFundValue, FieldStockValue, FieldCallWarrantValue,
            FieldPutWarrantValue, FieldLimitBidVolume, FieldLimitBidOrders, FieldLimitAskVolume, FieldLimitAskOrders,
            Levels(FieldBlockBidVolumes), Levels(FieldBlockAskVolumes), FieldTrialLastVolume, FieldTrialVolume,
            { FieldBarVolume, FieldBarTotalVolume }, Levels(FieldEmergingBidLots), Levels(FieldEmergingAskLots),
            Levels(FieldEmergingBidShares), Levels(FieldEmergingAskShares), FieldLargeBought, FieldLargeSold,
            FieldSecondLargeBought, FieldSecondLargeSold, FieldRetailBought, FieldRetailSold, FieldSecondRetailBought,
            FieldSecondRetailSold, Levels(FieldOddLotBidVolumes), Levels(FieldOddLotAskVolumes), FieldOddLotTrialVolume,
            FieldOddLotInnerVolume, FieldOddLotOuterVolume, FieldOddLotValue, FieldOddLotBidVolumeSum,
            FieldOddLotAskVolumeSum, FieldOddLotVolume, FieldInnovationValue, FieldVolumeShares, FieldBestBidShares,
            FieldBestAskShares, FieldPreviousVolumeShares } },
    { FieldKind::Count,
        { FieldOpenInterest, FieldOpenInterestChange, FieldInnerIssues, FieldOuterIssues, FieldUpIssues,
            FieldDownIssues, FieldUnchangedIssues, FieldUpLimitIssues, FieldDownLimitIssues, FieldTradeCount,
            FieldFilledBidOrders, FieldFilledAskOrders, FieldNewHighIssues, FieldNewLowIssues, FieldDaysToExpiry,
            FieldFilledOrderDifference, FieldInnerTrades, FieldOuterTrades } },
    { FieldKind::Seconds, { FieldTime, FieldTrialTime, FieldOddLotTrialTime, FieldOddLotTime } },
    { FieldKind::Number,
        { FieldBasis, FieldPerShareFigure, FieldEarningsPerShare, FieldSecondPerShareFigure, FieldMarketValue,
            FieldPutCallVolume, FieldPutCallOpenInterest, FieldExerciseProbability, FieldImpliedExerciseProbability,
            FieldValue, FieldTurnoverShare, FieldVolumeRatio, FieldAverageTurnoverShare, FieldPriceEarnings,
            { FieldExtraContractValue1, FieldSpread }, FieldSpotVolatility, FieldAmplitude, FieldOutstandingShare,
            FieldIssuedVolume, FieldExtraContractValue2, FieldMinuteSpread, FieldBorrowableVolume } },
    { FieldKind::Change,
        { FieldChange, FieldUnderlyingChange, FieldTrialChange, FieldOddLotDifference, FieldOddLotChange } },
    { FieldKind::Percent,
        { FieldChangeRatio, FieldChangeBar, { FieldFirstExtraRatio, FieldLastExtraRatio }, FieldUnderlyingChangeRatio,
            FieldTrialChangeRatio, FieldOddLotChangeRatio } },
    { FieldKind::Integer,
        { FieldInnerOuterRatio, FieldSymbolType, FieldSubType, FieldExchange, FieldVolumeUnit, FieldTableLimitDate,
            FieldEmergingUnit, FieldTradingUnit, FieldPosition, FieldLastTradingDate, FieldEntitlement } },
    { FieldKind::Average, { FieldAverageBidSize, FieldAverageAskSize, FieldAverageTradeSize } },
};

}

// Takes the field as a plain int and does no range check of its own, so the caller has to pass the
// number of a market::Field. FieldTrialTime, for example, gives Seconds, FieldOddLotChange gives
// Change and FieldState gives Code.
FieldKind GetFieldKind(int field)
{
    // The index is the number of the field itself, not its place in the lists above.
    return Kinds[field];
}
