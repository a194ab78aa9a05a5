/*
 * Searches the legs of a strategy and compares two strategies regardless of leg order; repeats
 * count, so a 1:2 ratio differs from 1:1.
 */
#include "libs/orders/StrategyPack.h"

bool CStrategyPack::FindSymbol(const CString& symbol) const
{
    return std::ranges::find(legs, symbol, [](auto& leg) { return leg.contract.symbol; }) != legs.end();
}

const StrategyLeg* CStrategyPack::GetFirstOption() const
{
    auto found = std::ranges::find_if(legs, &StrategyLeg::IsOption);
    return found == legs.end() ? nullptr : &*found;
}

bool CStrategyPack::operator==(const CStrategyPack& other) const
{
    return std::ranges::is_permutation(legs, other.legs);
}
