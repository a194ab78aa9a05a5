/*
 * Decides which data sets a symbol offers and sends the reading of one to the function that fills
 * it. SetsOf gives the sets as the bits of one number. ReadSet refuses a set without its bit,
 * finds the day and the time within it, and calls a special reader for samples, rankings and bills
 * or else the one that Groups lists for the set. Records handed in again can grow from where they
 * were, for which ReadSet notes the time of a reading as their revision.
 */
#include "libs/market/demo/SetReading.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

namespace market {
namespace {

// The sets share one 64-bit number, which has room for 64 of them at most; a set listed twice
// changes nothing.
constexpr uint64_t Mask(std::initializer_list<int> sets)
{
    uint64_t mask = 0;
    for (int set : sets)
        mask |= SetBit(set);
    return mask;
}

struct SetGroup {
    uint64_t sets;
    SetReader read;
};

// Every set that SetsOf can grant needs a row here, apart from those of samples, rankings and
// bills, which never get this far. The first row with the bit wins. SetLeadingIndex is listed
// because two indexes that aren't samples can have it too.
constexpr SetGroup Groups[] = {
    { Mask({ SetTrades, SetFullTrades }), ReadTrades },
    { Mask({ SetLeadingIndex, SetMinutes, SetChartMinutes }), ReadMinuteBars },
    { Mask({ SetPriceVolumes }), ReadPriceVolumes },
    { Mask({ SetRunningTotals }), ReadRunningTotals },
    { Mask({ SetSpecialTrades }), ReadSpecialTrades },
    { Mask({ SetPreMarketMatches, SetTrialMatches }), ReadTrials },
    { Mask({ SetOddLotTrialMatches }), ReadOddTrials },
    { Mask({ SetOddLotTrades, SetOddLotBars, SetOddLotDifferences }), ReadOddLots },
    { Mask({ SetOrderStatistics }), ReadOrderStatistics },
    { Mask({ SetSideIssues, SetSideValues, SetUpDownIssues, SetUpDownValues, SetNewHighsLows, SetSideValuesNoWarrants,
          SetUpDownIssuesNoWarrants, SetSideIssuesNoWarrants, SetUpDownValuesNoWarrants }),
        ReadBreadth },
    { Mask({ SetMarketOrders, SetFundOrders, SetStockOrders, SetCallWarrantOrders, SetPutWarrantOrders,
          SetInnovationOrders }),
        ReadMarketOrders },
    { Mask({ SetDepth, SetEffectiveDepth, SetHeavyweightDepth }), ReadDepths },
    { Mask({ SetOptionValues, SetOptionVolatility }), ReadOptionValues },
    { Mask({ SetVolatilityIndex }), ReadVolatilityIndex },
    { Mask({ SetPriceList }), ReadPriceList },
    { Mask({ SetMakers }), ReadMakers },
    { Mask({ SetBrokerLevels }), ReadBrokerLevels },
    { Mask({ SetBidQueue, SetAskQueue }), ReadOrderQueue },
    { Mask({ SetSingleOrders }), ReadSingleOrders },
    { Mask({ SetBlockTrades, SetBlockOrders, SetCombinationTrades, SetCombinationOrders, SetBlockOrderList }),
        ReadBlocks },
};

SetReader FindReader(int set)
{
    // The result of the search is used without a check, so the set must have a row. ReadSet sees
    // to that by asking SetsOf first.
    return std::ranges::find_if(Groups, [set](auto& group) { return group.sets & SetBit(set); })->read;
}

}

uint64_t SetsOf(const World& world, SymbolNo number)
{
    auto& symbol = world.SymbolAt(number);
    auto model = world.InstrumentAt(number).model;
    // Asked before the type: a sample gets these sets alone, whatever type it has.
    if (model == Model::Samples)
        return Mask(
            { SetLeadingIndex, SetLeadingSideIssues, SetLeadingSideValues, SetLeadingDepth, SetLeadingEffectiveDepth,
                SetLeadingHeavyweightDepth, SetLeadingUpDownIssues, SetLeadingUpDownValues, SetLeadingNewHighsLows });
    switch (symbol.type) {
    case TypeStock:
        // The odd-lot sets depend on a session for odd lots; a first entry of 0 means there is
        // none.
        return Mask({ SetTrades, SetPriceList, SetDepth, SetSpecialTrades, SetTrialMatches, SetMinutes, SetChartMinutes,
                   SetPriceVolumes, SetRunningTotals })
            | (symbol.oddSessions[0]
                    ? Mask({ SetOddLotTrades, SetOddLotTrialMatches, SetOddLotBars, SetOddLotDifferences })
                    : 0);
    case TypeMarketIndex:
        return Mask({ SetTrades, SetOrderStatistics, SetSideIssues, SetSideValues, SetUpDownIssues, SetUpDownValues,
            SetDepth, SetEffectiveDepth, SetHeavyweightDepth, SetNewHighsLows, SetMarketOrders, SetFundOrders,
            SetStockOrders, SetCallWarrantOrders, SetPutWarrantOrders, SetSideValuesNoWarrants,
            SetUpDownIssuesNoWarrants, SetSideIssuesNoWarrants, SetUpDownValuesNoWarrants, SetMinutes, SetChartMinutes,
            SetPriceVolumes, SetRunningTotals, SetInnovationOrders, SetVolatilityIndex });
    case TypeSectorIndex:
        return Mask({ SetTrades, SetSideIssues, SetSideValues, SetUpDownIssues, SetUpDownValues, SetDepth,
            SetEffectiveDepth, SetHeavyweightDepth, SetMinutes, SetChartMinutes, SetPriceVolumes, SetRunningTotals });
    case TypeSubIndustryIndex:
    case TypeGeneralIndex:
        // Two indexes, picked by their ids, have a leading index as well and get it from
        // ReadMinuteBars, not from ReadSample.
        return Mask({ SetTrades, SetSideIssues, SetSideValues, SetUpDownIssues, SetUpDownValues, SetMinutes,
                   SetChartMinutes, SetPriceVolumes, SetRunningTotals })
            | (symbol.id == "000001.SH" || symbol.id == "399001.SZ" ? SetBit(SetLeadingIndex) : 0);
    case TypeFutures:
        return Mask({ SetTrades, SetOrderStatistics, SetDepth, SetBlockTrades, SetBlockOrders, SetCombinationTrades,
            SetCombinationOrders, SetPreMarketMatches, SetMinutes, SetChartMinutes, SetBlockOrderList, SetPriceVolumes,
            SetRunningTotals });
    case TypeOption:
        return Mask({ SetTrades, SetOrderStatistics, SetDepth, SetOptionValues, SetOptionVolatility, SetBlockTrades,
            SetBlockOrders, SetCombinationTrades, SetCombinationOrders, SetPreMarketMatches, SetMinutes,
            SetChartMinutes, SetBlockOrderList, SetPriceVolumes, SetRunningTotals });
    case TypeFuturesSpot:
    case TypeOptionSpot:
    case TypeOptionSeries:
        return Mask({ SetTrades, SetVolatilityIndex, SetMinutes });
    case TypeForeignIndexSpot:
    case TypeGeneralFuturesSpot:
    case TypeBondMarket:
    case TypeFirmProduct:
        return Mask({ SetTrades, SetMinutes });
    case TypeEmergingIndex:
        return Mask({ SetTrades, SetOrderStatistics, SetSideValues, SetUpDownIssues, SetUpDownValues, SetMinutes,
            SetChartMinutes, SetPriceVolumes, SetRunningTotals });
    case TypeEmergingStock:
        return Mask({ SetTrades, SetMakers, SetMinutes, SetChartMinutes, SetPriceVolumes, SetRunningTotals });
    case TypeForeignIndexFutures:
        return Mask({ SetTrades, SetMinutes, SetChartMinutes, SetPriceVolumes, SetRunningTotals });
    case TypeGeneralStock:
        // Hong Kong is asked for first, so the comparison behind it only sees other exchanges.
        // That one goes by the order of the exchange numbers: a new exchange placed before
        // Shenzhen would get the order queues too.
        return Mask({ SetTrades, SetSpecialTrades, SetMinutes, SetChartMinutes, SetFullTrades, SetPriceVolumes,
                   SetRunningTotals })
            | (symbol.exchange == ExchangeHongKong        ? Mask({ SetMakers, SetBrokerLevels })
                    : symbol.exchange <= ExchangeShenzhen ? Mask({ SetBidQueue, SetAskQueue, SetSingleOrders })
                                                          : 0);
    case TypeCurrency:
    case TypeGeneralFutures:
        return Mask({ SetTrades, SetMinutes, SetChartMinutes, SetPriceVolumes });
    case TypeRanking:
        return Mask({ SetTrades, SetSpecialTrades });
    case TypeBond:
        return Mask({ SetTrades, SetMakers });
    case TypeBills:
        return SetBit(SetTrades);
    default:
        return 0;
    }
}

bool ReadSet(const World& world, SymbolNo number, int set, Moment moment, Records& records)
{
    // The range is tested first, so that SetBit never gets a number outside it.
    if (set < 1 || set >= DataSetLimit || !(SetsOf(world, number) & SetBit(set)))
        return false;
    auto& symbol = world.SymbolAt(number);
    int day = world.DayAt(number, moment);
    int32_t millis = MillisOn(day, moment);
    // This case and the next two come before TradingOn, because their readers take no trading day.
    // They return true whatever was filled in, and the revision isn't set here for them.
    if (world.InstrumentAt(number).model == Model::Samples)
        return ReadSample(world, symbol, day, millis, set, records), true;
    if (symbol.type == TypeRanking)
        return ReadRanking(world, symbol, day, millis, set, records), true;
    if (symbol.type == TypeBills)
        return ReadBills(world, symbol, day, millis, records), true;
    auto trading = world.TradingOn(number, day);
    if (!trading)
        return false;
    // The reading only refers to the day, so trading must stay in scope until the reader returns.
    Reading reading { world, symbol, *trading, millis, set, records };
    FindReader(set)(reading);
    // Set after the reader, since Prepare compares the old value with the present time to see
    // whether the clock went back. After a reading at 36,000,000, one at 35,000,000 starts anew;
    // with the revision already set to 35,000,000 it would keep the later records.
    records.revision = millis;
    return true;
}

}
