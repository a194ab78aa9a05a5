#pragma once

#include "libs/orders/HeldContract.h"

#include <span>

// Open positions in futures and options. `side` and `avgPrice` are those of the first leg.

// A kind is GX_TT_ALLFUTOPT, GX_TT_FUTURES, GX_TT_OPTION or GX_TT_OPTION2.
bool IsOfKind(const COrder& position, GX_TT kind);

// One for each contract, side, currency and position effect, at the mean price.
std::vector<COrder> MergePositions(std::span<const COrder> positions);

// With the quotes of its legs. A leg without a price counts as the broker has reported it.
double GetLiveProfit(const COrder& position, const HeldQuote& quote, const HeldQuote& secondQuote);

// Each leg the other way, at what it would cost now; without both quotes it has no price.
COrder MakeClosingOrder(const COrder& position, CStockKey* quote, CStockKey* secondQuote);
