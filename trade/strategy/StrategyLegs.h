#pragma once

#include "libs/orders/Order.h"
#include "libs/orders/StrategyPack.h"

#include <deque>
#include <optional>

class CViewBase;
struct GXP_TFX_QUERYOI_REC;

// The legs of strategies as orders, each for one contract. Those of one strategy have the same tag.

// Null unless it may be a leg: index options, and the large and small futures of the index.
const CSymbolInfoFutOpt* FindDealedProd(const CString& symbol);
double GetPriceToOrder(const COrder& leg); // the one that fills it now; 0 while it is unknown
// At that price; none for a contract that may not be a leg.
std::optional<COrder> MakeLeg(const CString& symbol, GX_BS side, int volume, const CString& strategyTag);
// The same for what is held, in the contract that is traded now.
std::optional<COrder> MakeHeldLeg(const CString& symbol, GX_BS side, int volume, const CString& strategyTag);
// A strategy with a leg that may not be one is left out as a whole.
std::vector<COrder> MakeLegs(const CStrategyPackVector& packs);
// Of open positions: one for each contract and side, marked as held.
std::vector<COrder> MakeLegs(const std::deque<GXP_TFX_QUERYOI_REC>& positions);

// The contract that many steps up the strikes of its month, with the same right; null beyond their end.
const CSymbolInfoFutOpt* FindStrike(const CString& option, int steps);

// To the order page of the group in which the page stands. False: it has none, or there are no legs.
bool HandToOrderPage(CViewBase& page, std::vector<COrder> legs);
