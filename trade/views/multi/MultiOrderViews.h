/*
 * Binds each page description to a class of its own, because creation at run time starts from a
 * class and calls a constructor without arguments. The classes add no behaviour: what differs
 * between the pages stands in MultiOrderPage, and the rest is in CViewTradeM.
 */
#pragma once

#include "trade/views/multi/ViewTradeM.h"

// The pages of the other markets and those of a broker's own layout, by the names that layouts use.

class CViewTradeMEmerge : public CViewTradeM {
public:
    DECLARE_DYNCREATE(CViewTradeMEmerge)
    CViewTradeMEmerge()
        : CViewTradeM(MultiOrderPage::Emerging)
    {
    }
};

class CViewTradeMFutOpt : public CViewTradeM {
public:
    DECLARE_DYNCREATE(CViewTradeMFutOpt)
    CViewTradeMFutOpt()
        : CViewTradeM(MultiOrderPage::FutOpt)
    {
    }
};

// Its description lists GX_ACCOUNT_OVERSEAS as the one kind of account.
class CViewTradeMHK : public CViewTradeM {
public:
    DECLARE_DYNCREATE(CViewTradeMHK)
    CViewTradeMHK()
        : CViewTradeM(MultiOrderPage::Overseas)
    {
    }
};

class CViewQNVTradeM : public CViewTradeM {
public:
    DECLARE_DYNCREATE(CViewQNVTradeM)
    CViewQNVTradeM()
        : CViewTradeM(MultiOrderPage::VariantStock)
    {
    }
};

class CViewQNVTradeMFutOpt : public CViewTradeM {
public:
    DECLARE_DYNCREATE(CViewQNVTradeMFutOpt)
    CViewQNVTradeMFutOpt()
        : CViewTradeM(MultiOrderPage::VariantFutOpt)
    {
    }
};

// Unlike CViewTradeMHK, it has a LongValid tick and no LastPrice column.
class CViewQNVHKTradeM : public CViewTradeM {
public:
    DECLARE_DYNCREATE(CViewQNVHKTradeM)
    CViewQNVHKTradeM()
        : CViewTradeM(MultiOrderPage::VariantOverseas)
    {
    }
};
