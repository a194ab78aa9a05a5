#pragma once

#include "libs/orders/Order.h"
#include "trade/strategy/StrategyMgr.h"

#include <optional>

// A strategy of the history as an order: its first leg, with the others in COrder::legs and the strategy's own figures
// in COrder::strategy. None when no leg is known; `qty` of a sold leg is positive, as that of any order.
std::optional<COrder> MakeTrackedStrategy(const CStrategyRecord& record);

std::vector<COrder> GetLegsOf(const COrder& strategy); // the first one too, without the others in it
void ReadPrices(COrder& strategy); // the last ones, and with them its profit
bool HaveAllLegsEnded(const CStrategyRecord& record); // false while contracts aren't known at all
bool IsOfThisLogin(const CStrategyRecord& record); // others' stay in the file and out of sight

// How its profit stands to the points at which the user wants to take it or to end a loss.
struct ProfitAlert {
    CString text;
    COLORREF back = CLR_DEFAULT; // with white letters where it is strong
    bool isReached = false;
};
ProfitAlert JudgeProfit(double profit, double profitPoint, double lossPoint);

// How many contracts the account has, and how many its strategies.
struct TrackedPosition {
    COrder order; // symbol and side
    int held = 0, tracked = 0;
};
std::vector<TrackedPosition> ComparePositions(
    const std::vector<COrder>& held, const CString& account, CStrategyMgr& history);
