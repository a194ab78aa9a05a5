#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/rows/LinkedRec.h"

// The ways to list what an account holds: which holdings get a row, its columns, and the order behind each link.
enum class HoldingStyle {
    Lots = 1,
    OddShares = 2,
    Emerging = 3,
    Overseas = 4,
    OverseasAvailable, // only what is or was there, and sales of no more than is free
    Brisk, // the same in four columns
};

void SetUpHoldingColumns(CQotReportCtrl& grid, HoldingStyle style);
void ShowHoldingColumns(CQotReportCtrl& grid, HoldingStyle style, bool showsAll);

// Null: that style doesn't list it.
std::unique_ptr<CLinkedTradeRec> MakeHoldingRow(HoldingStyle style, const COrder& holding, const AccInfo& account);

// What a click on that column offers. Without a quote it has no price.
COrder PrepareQuickOrder(HoldingStyle style, const COrder& holding, int item, CStockKey* quote);
