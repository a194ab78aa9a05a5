#pragma once

#include "panes/tick/tables/TickTable.h"

// The best bid and ask that a future derives from the orders in its spreads.
class CTickDerivedOrdersWnd : public CTickTable {
public:
    DECLARE_DYNCREATE(CTickDerivedOrdersWnd)

protected:
    std::vector<int> GetSets(CStockKey&) override { return {}; }
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    Rows ReadRows(CStockKey& key, bool fromStart) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;

private:
    std::array<int, 4> m_shown {};
};
