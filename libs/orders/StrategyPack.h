#pragma once

#include "libs/orders/FutOptChains.h"

// One contract of a strategy. A copy, because the chains may be filled anew while a window holds it.
struct StrategyLeg {
    CSymbolInfoFutOpt contract;
    GX_BS side = GX_BS_BUY;

    bool IsOption() const { return contract.kind == CSymbolInfoFutOpt::Option; }
    bool operator==(const StrategyLeg& other) const
    {
        return contract.symbol == other.contract.symbol && side == other.side;
    }
};

// The legs of one strategy, each for one contract: a ratio repeats a leg.
class CStrategyPack {
public:
    std::vector<StrategyLeg> legs;
    bool Suggested = false; // the one that its rule proposes

    bool FindSymbol(const CString& symbol) const;
    const StrategyLeg* GetFirstOption() const; // null: it has none
    bool operator==(const CStrategyPack& other) const; // in any order
};

using CStrategyPackVector = std::vector<CStrategyPack>;
