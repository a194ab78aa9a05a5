#pragma once

#include "libs/tradegrid/ActionCells.h"
#include "unplaced/rows/AccountRec.h"

#include <array>

// Rows for the lists of a securities account. What an order doesn't tell comes beside it.

class StockOrderRec : public AccountRec<CStockTradeRec> {
protected:
    StockOrderRec(bool isChecked, bool mayCheck, CActionArgs actions, const COrder& order); // up to the product
    void AddPrice();
    void AddStatus();
};

struct CStockQueryRec : StockOrderRec {
    CStockQueryRec(bool isChecked, CActionArgs actions, const COrder& order, bool mayCheck);
};

struct CStockQueryPreOrderRec : StockOrderRec {
    CStockQueryPreOrderRec(bool isChecked, CActionArgs actions, const COrder& order, bool mayCheck);
};

struct CStockHoldingRec : AccountRec<CStockTradeRec> {
    explicit CStockHoldingRec(const COrder& order);
};

struct CStockHoldingSellRec : AccountRec<CStockTradeRec> {
    CStockHoldingSellRec(bool isChecked, CActionArgs actions, const COrder& order);
};

struct CStockProfitLossRec : AccountRec<CStockTradeRec> {
    struct Figures {
        int origin = 0; // 1 bought, 2 transferred, 3 allotted, 4 on margin, 5 sold short
        double cost = 0, income = 0, gain = 0, rate = 0;
    };
    CStockProfitLossRec(const COrder& order, const Figures& figures);
};

// A public offer, or a subscription to one.
struct CStockPurchaseListRec : AccountRec<CStockTradeRec> {
    struct Offer {
        char type = 0;
        int issuedShares = 0;
        std::array<int, 7> days {}; // yyyymmdd
    };
    CStockPurchaseListRec(bool isChecked, CActionArgs actions, const COrder& order, const Offer& offer);
};
using CStockPurchaseQueryRec = CStockPurchaseListRec;

// The maintenance ratio of a position on credit.
struct CStockRateRec : AccountRec<CStockTradeRec> {
    struct Figures {
        int shares = 0;
        int ownFunds = 0, loan = 0; // of a margin purchase
        int deposit = 0, collateral = 0; // of a short sale
        std::array<int, 3> charges {};
        double ratio = 0;
    };
    CStockRateRec(const COrder& order, const Figures& figures);
    CStockRateRec(int loans, int ownFunds, const std::array<int, 3>& charges); // the subtotal
};

struct CWithdrawQueryHistRec : AccountRec<CStockTradeRec> {
    explicit CWithdrawQueryHistRec(const COrder& order);
};

struct CWithdrawQueryRec : CWithdrawQueryHistRec {
    CWithdrawQueryRec(CActionArgs actions, const COrder& order);
};
