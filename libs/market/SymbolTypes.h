#pragma once

namespace market {

enum SymbolType : int {
    TypeStock = 1,
    TypeMarketIndex = 2,
    TypeSectorIndex = 3,
    TypeSubIndustryIndex = 4,
    TypeFutures = 6,
    TypeFuturesSpot = 7,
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
    TypeBondMarket = 26,
    TypeBond = 27,
};

constexpr int SubTypeSpread = 1; // of futures; its prices may be negative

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
