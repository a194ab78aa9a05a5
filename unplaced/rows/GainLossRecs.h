/*
 * Declares the rows for gains already taken and for those still open. The open ones share one
 * base, which writes the common cells and leaves a gap in the middle for the figures that differ
 * by kind of position. Each derived row only turns its own figures into that list and passes the
 * cost separately for the percentage.
 */
#pragma once

#include "libs/tradegrid/ActionCells.h"
#include "unplaced/rows/AccountRec.h"

// Rows of gains and losses in stocks. The order's `gain` is the gain, its `amount` the payout or the market value.

struct CViewStockRealizedGLRec : AccountRec<CLinkedTradeRec> {
    CViewStockRealizedGLRec(const COrder& order, double cost);
};

struct CViewStockRealizedGLSummaryRec : AccountRec<CLinkedTradeRec> {
    explicit CViewStockRealizedGLSummaryRec(const COrder& totals);
};

class UnrealizedGLRec : public AccountRec<CLinkedTradeRec> {
protected:
    // One cell of the variable middle part, placed between the average price and the percentage in
    // the order listed.
    struct Figure {
        double value;
        int decimals = 0;
    };
    // Reads the list during construction only; its array dies with the caller's expression, so it
    // must not be kept.
    UnrealizedGLRec(CActionTextArgs actions, const COrder& order, double cost, std::initializer_list<Figure> figures);
};

struct CViewStockUnrealizedGLOT0Rec : UnrealizedGLRec {
    CViewStockUnrealizedGLOT0Rec(CActionTextArgs actions, const COrder& order, double cost, double income)
        : UnrealizedGLRec(std::move(actions), order, cost, { { cost }, { income } })
    {
    }
};

struct CViewStockUnrealizedGLOT5Rec : UnrealizedGLRec {
    struct Margin {
        double cost = 0, loan = 0, ratio = 0, income = 0, ownFunds = 0, interest = 0;
    };
    CViewStockUnrealizedGLOT5Rec(CActionTextArgs actions, const COrder& order, const Margin& held)
        : UnrealizedGLRec(std::move(actions), order, held.cost,
              { { held.loan, -1 }, { held.ratio, -1 }, { held.income }, { held.ownFunds }, { held.interest } })
    {
    }
};

struct CViewStockUnrealizedGLOT6Rec : UnrealizedGLRec {
    struct ShortSale {
        double cost = 0, deposit = 0, collateral = 0, interest = 0;
    };
    CViewStockUnrealizedGLOT6Rec(CActionTextArgs actions, const COrder& order, const ShortSale& held)
        : UnrealizedGLRec(
              std::move(actions), order, held.cost, { { held.deposit }, { held.collateral, -1 }, { held.interest } })
    {
    }
};
