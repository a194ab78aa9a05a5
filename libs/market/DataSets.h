#pragma once

// What a feed holds beside the quotes: lists of records and rows of texts of each symbol, and tables for all.
namespace market {

// Every record has FieldTime. A "whole" set is replaced at each change; the others grow.
enum DataSet : int {
    SetTrades = 1, // of an index, each calculation
    SetPriceList = 3, // whole: all waiting orders by price
    SetSpecialTrades = 28,
    SetPreMarketMatches = 48, // of contracts
    SetTrialMatches = 49, // of stocks
    SetMinutes = 50,
    SetChartMinutes = 51, // at the times of SetRunningTotals
    SetFullTrades = 52, // Hong Kong
    SetPriceVolumes = 54,
    SetRunningTotals = 55,

    // Orders
    SetOrderStatistics = 2,
    SetDepth = 8,
    SetEffectiveDepth = 19, // near the price
    SetHeavyweightDepth = 20,
    SetMakers = 9, // whole: quotes of market makers; in Hong Kong the broker queue
    SetBrokerLevels = 29, // whole
    SetBidQueue = 30, // whole
    SetAskQueue = 31, // whole
    SetSingleOrders = 32,

    // The order statistics of a market by the minute, all at the same times
    SetMarketOrders = 33,
    SetFundOrders = 34,
    SetStockOrders = 35,
    SetCallWarrantOrders = 36,
    SetPutWarrantOrders = 37,
    SetInnovationOrders = 63,

    // Breadth of an index
    SetSideIssues = 4, // last traded at the bid, at the ask
    SetSideValues = 5,
    SetUpDownIssues = 6,
    SetUpDownValues = 7,
    SetNewHighsLows = 26,
    SetSideValuesNoWarrants = 44,
    SetUpDownIssuesNoWarrants = 45,
    SetSideIssuesNoWarrants = 46,
    SetUpDownValuesNoWarrants = 47,

    // The newest sample of the leading indicators, one record each
    SetLeadingIndex = 11, // of a Chinese index: its minutes
    SetLeadingSideIssues = 12,
    SetLeadingSideValues = 13,
    SetLeadingDepth = 14,
    SetLeadingEffectiveDepth = 15,
    SetLeadingHeavyweightDepth = 16,
    SetLeadingUpDownIssues = 17,
    SetLeadingUpDownValues = 18,
    SetLeadingNewHighsLows = 23,

    // Options
    SetOptionValues = 21,
    SetOptionVolatility = 22,
    SetVolatilityIndex = 38,

    // Block trades
    SetBlockTrades = 39,
    SetBlockOrders = 40,
    SetCombinationTrades = 42,
    SetCombinationOrders = 43, // whole
    SetBlockOrderList = 53, // whole

    // Odd lots
    SetOddLotTrades = 58,
    SetOddLotTrialMatches = 59,
    SetOddLotBars = 60, // one for each record of SetOddLotTrades
    SetOddLotDifferences = 62,
};

constexpr int DataSetLimit = 64; // all sets lie below

// Rows of texts of one symbol.
enum DataItem : int {
    ItemPriceVolumes = 1, // of earlier days: price, shares, high, low
    ItemSupportLevels = 2, // key in InfoLevelNames, price
    ItemDatedPriceVolumes = 9, // with today, when its date is today
    ItemHtmlBlock = 15,
    ItemDailyCloses = 16, // newest first
    ItemRatings = 17,
    ItemRelatedProducts = 35,
    ItemSubIndustries = 37,
    ItemConstituents = 38,
    ItemExDates = 44,
    ItemRelatedFutures = 50,
};

// Rows of texts for the whole program; the first text of a row is its key.
enum InfoTableId : int {
    InfoMakers = 1,
    InfoLevelNames = 2,
    InfoBondDealers = 5,
    InfoSymbolKinds = 6, // the colors of symbol names follow its rows
    InfoBrokers = 7, // of Hong Kong
    InfoEconomy = 8,
    InfoCommodities = 10,
    InfoForeignFutures = 11,
    InfoProducts = 12, // code, name, multiplier
    InfoOptionParameters = 14,
    InfoWarrantParameters = 15,
    InfoOptionCatalog = 17,
    InfoProductCodes = 18, // the server's, ours
    InfoOptionFutures = 21,
    InfoGroupQualifiers = 22,
    InfoRawMaterials = 24,
    InfoIndustries = 25,
    InfoMoneyFlow = 26,
    InfoVolatilityOutlook = 28,
};

}
