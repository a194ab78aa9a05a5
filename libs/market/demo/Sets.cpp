#include "libs/market/demo/SetReading.h"

namespace market {
namespace {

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
    return std::ranges::find_if(Groups, [set](auto& group) { return group.sets & SetBit(set); })->read;
}

}

uint64_t SetsOf(const World& world, SymbolNo number)
{
    auto& symbol = world.SymbolAt(number);
    auto model = world.InstrumentAt(number).model;
    if (model == Model::Samples)
        return Mask(
            { SetLeadingIndex, SetLeadingSideIssues, SetLeadingSideValues, SetLeadingDepth, SetLeadingEffectiveDepth,
                SetLeadingHeavyweightDepth, SetLeadingUpDownIssues, SetLeadingUpDownValues, SetLeadingNewHighsLows });
    switch (symbol.type) {
    case 1:
        return Mask({ SetTrades, SetPriceList, SetDepth, SetSpecialTrades, SetTrialMatches, SetMinutes, SetChartMinutes,
                   SetPriceVolumes, SetRunningTotals })
            | (symbol.oddSessions[0]
                    ? Mask({ SetOddLotTrades, SetOddLotTrialMatches, SetOddLotBars, SetOddLotDifferences })
                    : 0);
    case 2:
        return Mask({ SetTrades, SetOrderStatistics, SetSideIssues, SetSideValues, SetUpDownIssues, SetUpDownValues,
            SetDepth, SetEffectiveDepth, SetHeavyweightDepth, SetNewHighsLows, SetMarketOrders, SetFundOrders,
            SetStockOrders, SetCallWarrantOrders, SetPutWarrantOrders, SetSideValuesNoWarrants,
            SetUpDownIssuesNoWarrants, SetSideIssuesNoWarrants, SetUpDownValuesNoWarrants, SetMinutes, SetChartMinutes,
            SetPriceVolumes, SetRunningTotals, SetInnovationOrders, SetVolatilityIndex });
    case 3:
        return Mask({ SetTrades, SetSideIssues, SetSideValues, SetUpDownIssues, SetUpDownValues, SetDepth,
            SetEffectiveDepth, SetHeavyweightDepth, SetMinutes, SetChartMinutes, SetPriceVolumes, SetRunningTotals });
    case 4:
    case 15:
        return Mask({ SetTrades, SetSideIssues, SetSideValues, SetUpDownIssues, SetUpDownValues, SetMinutes,
                   SetChartMinutes, SetPriceVolumes, SetRunningTotals })
            | (symbol.id == "000001.SH" || symbol.id == "399001.SZ" ? SetBit(SetLeadingIndex) : 0);
    case 6:
        return Mask({ SetTrades, SetOrderStatistics, SetDepth, SetBlockTrades, SetBlockOrders, SetCombinationTrades,
            SetCombinationOrders, SetPreMarketMatches, SetMinutes, SetChartMinutes, SetBlockOrderList, SetPriceVolumes,
            SetRunningTotals });
    case 9:
        return Mask({ SetTrades, SetOrderStatistics, SetDepth, SetOptionValues, SetOptionVolatility, SetBlockTrades,
            SetBlockOrders, SetCombinationTrades, SetCombinationOrders, SetPreMarketMatches, SetMinutes,
            SetChartMinutes, SetBlockOrderList, SetPriceVolumes, SetRunningTotals });
    case 7:
    case 10:
    case 24:
        return Mask({ SetTrades, SetVolatilityIndex, SetMinutes });
    case 14:
    case 19:
    case 26:
        return Mask({ SetTrades, SetMinutes });
    case 11:
        return Mask({ SetTrades, SetOrderStatistics, SetSideValues, SetUpDownIssues, SetUpDownValues, SetMinutes,
            SetChartMinutes, SetPriceVolumes, SetRunningTotals });
    case 12:
        return Mask({ SetTrades, SetMakers, SetMinutes, SetChartMinutes, SetPriceVolumes, SetRunningTotals });
    case 13:
        return Mask({ SetTrades, SetMinutes, SetChartMinutes, SetPriceVolumes, SetRunningTotals });
    case 16:
        return Mask({ SetTrades, SetSpecialTrades, SetMinutes, SetChartMinutes, SetFullTrades, SetPriceVolumes,
                   SetRunningTotals })
            | (symbol.exchange == 7        ? Mask({ SetMakers, SetBrokerLevels })
                    : symbol.exchange < 10 ? Mask({ SetBidQueue, SetAskQueue, SetSingleOrders })
                                           : 0);
    case 17:
    case 18:
        return Mask({ SetTrades, SetMinutes, SetChartMinutes, SetPriceVolumes });
    case 20:
        return Mask({ SetTrades, SetSpecialTrades });
    case 27:
        return Mask({ SetTrades, SetMakers });
    case 32:
        return SetBit(SetTrades);
    default:
        return 0;
    }
}

bool ReadSet(const World& world, SymbolNo number, int set, Moment moment, Records& records)
{
    if (set < 1 || set >= DataSetLimit || !(SetsOf(world, number) & SetBit(set)))
        return false;
    auto& symbol = world.SymbolAt(number);
    int day = world.DayAt(number, moment);
    int32_t millis = MillisOn(day, moment);
    if (world.InstrumentAt(number).model == Model::Samples)
        return ReadSample(world, symbol, day, millis, set, records), true;
    if (symbol.type == TypeRanking)
        return ReadRanking(world, symbol, day, millis, set, records), true;
    if (symbol.type == 32)
        return ReadBills(world, symbol, day, millis, records), true;
    auto trading = world.TradingOn(number, day);
    if (!trading)
        return false;
    Reading reading { world, symbol, *trading, millis, set, records };
    FindReader(set)(reading);
    records.revision = millis;
    return true;
}

}
