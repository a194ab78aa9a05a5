#pragma once

#include "unplaced/rows/AccountRec.h"

// A row of futures or options. Of two legs it has the tint of the second, which gets a row of its own beneath it.
class CFutOptLegsRec : public AccountRec<CStockTradeRec> {
public:
    enum class List { OrderDetail, Orders, OldFills, OldOrders, Fills, Positions };

    explicit CFutOptLegsRec(const COrder& order)
        : AccountRec(order)
    {
    }

    // In the columns of that list. FALSE: the order has one leg.
    BOOL AddLegRow(List list);

protected:
    COLORREF BuySellMode() override;

private:
    CFutOptLegsRec() = default;

    void AddLegCells(List list);
    void AddSideAndProduct();
    void AddEventQuantities();
};

CString GetClosedPositionSideText(int side);
double GetPositionValue(const COrder& position); // the gains of its legs
