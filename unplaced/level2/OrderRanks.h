#pragma once

#include "unplaced/level2/RankBase.h"

// The stocks for which most is ordered.
class CTotalOrderRank : public CRankBase {
public:
    DECLARE_DYNCREATE(CTotalOrderRank)
    CTotalOrderRank();
};

// The largest orders that were taken back.
class CSingleOrderCancelRank : public CRankBase {
public:
    DECLARE_DYNCREATE(CSingleOrderCancelRank)
    CSingleOrderCancelRank();
};

// The stocks by all that was taken back.
class CAccOrderCancelRank : public CRankBase {
public:
    DECLARE_DYNCREATE(CAccOrderCancelRank)
    CAccOrderCancelRank();
};
