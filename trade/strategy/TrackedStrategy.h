#pragma once

#include "libs/orders/Order.h"
#include "trade/strategy/StrategyMgr.h"

#include <optional>

// A strategy of the history, with the legs that are listed. The first one has its account, and its key as the tag.
struct TrackedStrategy {
    CTime createTime;
    double profitAlert = 0, lossAlert = 0;
    double pastGain = 0; // of the contracts that were closed or have ended
    double lastGain = 0; // of all
    std::vector<COrder> legs;
};

int GetPointValue(const CString& contract); // money; 0: it isn't listed
// In money; `contracts` below 0 were sold. Not a number where the price, or what a point is worth, is 0: not known.
double CountGain(double contracts, double cost, double price, int pointValue);

std::optional<TrackedStrategy> MakeTrackedStrategy(const CStrategyRecord& record); // none without legs
void ReadPrices(TrackedStrategy& strategy); // the last ones, and with them its profit
void NoteLastPrices(CStrategyMgr& history); // of contracts that have ended, as long as they are listed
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
