#pragma once

#include "libs/market/DataSets.h"
#include "panes/tick/tables/TickTable.h"

// Every order for the symbol, one by one. Those of the same time are numbered.
class CTickSingleBAOrderWnd : public CTickTable {
public:
    DECLARE_DYNCREATE(CTickSingleBAOrderWnd)

    bool IsSymbolSupported() override;

protected:
    std::vector<int> GetSets(CStockKey&) override { return { market::SetSingleOrders }; }
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    Looks GetLooks(CStockKey&) override { return { .shrinksColumns = true }; }
    Rows ReadRows(CStockKey& key, bool fromStart) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;
    CRect GetTableRect() const override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    void DrawHeader(CellPainter& painter, CStockKey& key, const CRect& header) override;

private:
    struct Row {
        int record;
        int number; // among the orders of its time; 0: the first
    };

    std::vector<Row> m_rows;
    int m_lastTime = INT_MIN, m_lastNumber = 0; // of the last order that has a time
};
