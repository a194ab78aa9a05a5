/*
 * Declares the row that shows a tracked strategy in a report grid, with child rows of the same
 * class for its further legs. The Column values are positions of cells, so the constructors must
 * add cells in exactly that order.
 */
#pragma once

#include "libs/orders/HeldContract.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "trade/strategy/TrackedStrategy.h"

// A tracked strategy, with a row for each further leg below it.
class CTrackDetailRec : public CStockTradeRec {
public:
    DECLARE_DYNCREATE(CTrackDetailRec)

    enum Column { Tick, Date, Product, Price, Volume, Profit, Edit, Delete, SendSame, SendOpposite, Status };

    CTrackDetailRec() = default;
    explicit CTrackDetailRec(const TrackedStrategy& strategy, bool isTicked);

    const TrackedStrategy& GetStrategy() const { return m_strategy; }
    // The tag is set on the first leg alone, so the key is to be asked of the top row.
    CString GetKey() const { return GetOrder()->tag; }

    bool IsTicked() const { return GetItem(Tick)->IsChecked(); }
    bool IsQuotedBy(const DataNotify& notice) const;
    void ShowPrices(); // and what follows from them

private:
    // For a child row; the leg belongs to the parent's m_strategy, which must outlive it.
    explicit CTrackDetailRec(COrder* leg);
    void AddLegCells(const COrder& leg);
    void AddStrategyCells();
    void ShowPrice();
    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override
    {
        DoGetItemMetrics2(args, metrics);
    }

    TrackedStrategy m_strategy;
    HeldQuote m_quote;
};
