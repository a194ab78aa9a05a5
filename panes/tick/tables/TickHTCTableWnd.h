#pragma once

#include "panes/tick/tables/TickTable.h"

// One of the lists of a market's block trades, chosen by the page. Each row names its own product.
class CTickHTCTableWnd : public CTickTable {
public:
    DECLARE_DYNCREATE(CTickHTCTableWnd)

    enum List { NoList, Quotes, SingleTrades, CombinationOrders, CombinationTrades }; // the setting HTType

    CTickHTCTableWnd();

protected:
    std::vector<int> GetSets(CStockKey& key) override;
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    Rows ReadRows(CStockKey& key, bool fromStart) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;
    Looks GetLooks(CStockKey& key) override;
    CString GetMark(CStockKey& key, int row) override;
    CRect GetTableRect() const override;
    void DrawRowBackground(CellPainter& painter, CStockKey& key, int row, const CRect& line) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    Notice GetNotice(CStockKey& key) override;

private:
    int GetList() const;
    int GetTickListKind() const; // 0 none
    bool HasTrades() const { return GetList() == SingleTrades || GetList() == CombinationTrades; }
    bool HasBands() const { return GetList() == CombinationOrders || GetList() == CombinationTrades; }

    std::vector<bool> m_isOddBand; // of each record
};
