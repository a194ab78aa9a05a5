#pragma once

#include "panes/tick/tables/TickTable.h"
#include "panes/tick/tables/TradeRows.h"

// Time and sales: the records of one data set, in the columns that suit the symbol.
class CTickTSWnd : public CTickTable {
public:
    DECLARE_DYNCREATE(CTickTSWnd)

protected:
    bool NeedsLiveData() const override { return true; }
    using CTickTable::CTickTable;

    virtual int GetTickKind(CStockKey& key) const; // the set that it lists

    std::vector<int> GetSets(CStockKey& key) override { return { GetTickKind(key) }; }
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    Rows ReadRows(CStockKey& key, bool fromStart) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;
    Looks GetLooks(CStockKey& key) override;
    CString GetMark(CStockKey& key, int row) override { return GetRecordMark(key, m_rows.At(row)); }
    int FindRowOfTick(CStockKey& key, int tickIndex) override;

    TimedRows m_rows;
};

// The trial matches of a stock.
class CTickStockSimulate : public CTickTSWnd {
public:
    DECLARE_DYNCREATE(CTickStockSimulate)

protected:
    int GetTickKind(CStockKey&) const override { return market::SetTrialMatches; }
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    Notice GetNotice(CStockKey& key) override;
};

// The matches before a contract's opening, inside the pre-market child. Its order is its own, not the page's.
class CTickPMSTSWnd : public CTickTSWnd {
public:
    DECLARE_DYNCREATE(CTickPMSTSWnd)

protected:
    int GetTickKind(CStockKey&) const override { return market::SetPreMarketMatches; }
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;
    bool IsLatestAtTop() const override { return m_isLatestAtTop; }
    void SetLatestAtTop(bool isAtTop) override { m_isLatestAtTop = isAtTop; }

private:
    bool m_isLatestAtTop = false;
};
