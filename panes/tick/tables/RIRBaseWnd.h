#pragma once

#include "panes/tick/tables/TickTable.h"
#include "panes/tick/tables/TradeRows.h"

// The list of trades of the module pages: oldest first, with Hong Kong's special trades in their places, and columns
// that shrink to what is in sight.
class RIRBaseWnd : public CTickTable {
public:
    DECLARE_DYNCREATE(RIRBaseWnd)

protected:
    std::vector<int> GetSets(CStockKey& key) override;
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    Rows ReadRows(CStockKey& key, bool fromStart) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;
    Looks GetLooks(CStockKey&) override { return { .shrinksColumns = true }; }
    CString GetMark(CStockKey& key, int row) override { return m_trades.GetMark(key, row); }
    int FindRowOfTick(CStockKey&, int tickIndex) override { return m_trades.RowOfTrade(tickIndex); }

private:
    MergedTrades m_trades;
};
