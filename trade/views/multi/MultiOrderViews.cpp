/*
 * Lets these pages be created by class at run time, with CViewTradeM as their base.
 */
#include "trade/views/multi/MultiOrderViews.h"

IMPLEMENT_DYNCREATE(CViewTradeMEmerge, CViewTradeM)
IMPLEMENT_DYNCREATE(CViewTradeMFutOpt, CViewTradeM)
IMPLEMENT_DYNCREATE(CViewTradeMHK, CViewTradeM)
IMPLEMENT_DYNCREATE(CViewQNVTradeM, CViewTradeM)
IMPLEMENT_DYNCREATE(CViewQNVTradeMFutOpt, CViewTradeM)
IMPLEMENT_DYNCREATE(CViewQNVHKTradeM, CViewTradeM)
