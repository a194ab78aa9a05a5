#pragma once

namespace market {

enum SymbolType : int {
    TypeStock = 1,
    TypeMarketIndex = 2,
    TypeSectorIndex = 3,
    TypeSubIndustryIndex = 4,
    TypeFutures = 6,
    TypeFuturesSpot = 7,
    TypeOtherIndex = 8,
    TypeOption = 9,
    TypeOptionSpot = 10,
    TypeEmergingIndex = 11,
    TypeEmergingStock = 12,
    TypeForeignIndexFutures = 13,
    TypeForeignIndexSpot = 14,
    TypeGeneralIndex = 15,
    TypeGeneralStock = 16,
    TypeCurrency = 17,
    TypeGeneralFutures = 18,
    TypeGeneralFuturesSpot = 19,
    TypeRanking = 20, // holds a ranking of stocks
    TypeOptionSeries = 24,
    TypeAlertKey = 25,
    TypeBondMarket = 26,
    TypeBond = 27,
    TypeFirmProduct = 31, // with pages of the firm's own
    TypeBills = 32,
};

// Each counts within its type.
enum SymbolSubType : int {
    SubTypeWarrant = 2, // of stocks
    SubTypeSpread = 1, // of futures; its prices may be negative
    SubTypeChineseIndex = 1, // of general indexes
    SubTypeHongKongIndex = 2,
    SubTypeHongKongShare = 2, // of general stocks
    SubTypeChineseFund = 103,
    SubTypeHongKongWarrant = 204,
    SubTypeOpenEndFund = 601, // of emerging stocks
    SubTypeGoldSpot = 602,
};

template <class... Types> constexpr bool IsTypeAmong(int type, Types... types)
{
    return ((type == types) || ...);
}

// An index of a market, a sector or a sub-industry.
constexpr bool IsExchangeIndex(int type)
{
    return type >= TypeMarketIndex && type <= TypeSubIndustryIndex;
}

}
