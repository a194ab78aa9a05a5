/*
 * Fills a growing table with the timed records of one data set. GetTickKind chooses the set, and
 * ReadRows keeps a TimedRows for it that maps row numbers to records, which GetCell and
 * FindRowOfTick then go through. The two derived tables swap the set and the columns but keep that
 * row handling.
 */
#include "panes/tick/tables/TickTSWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/TradeCells.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickTSWnd, CTickTable)
IMPLEMENT_DYNCREATE(CTickStockSimulate, CTickTSWnd)
IMPLEMENT_DYNCREATE(CTickPMSTSWnd, CTickTSWnd)

int CTickTSWnd::GetTickKind(CStockKey& key) const
{
    return IsHKStock(key) ? SetFullTrades : SetTrades;
}

std::vector<TableColumn> CTickTSWnd::GetColumns(CStockKey& key)
{
    return MakeTradeColumns(GetTradeFields(key.GetSymbolType()), key.GetSymbolType());
}

CTickTable::Looks CTickTSWnd::GetLooks(CStockKey& key)
{
    return { .hasOrderButton = true, .markProbe = IsHKStock(key) ? "國" : "" };
}

CTickTable::Rows CTickTSWnd::ReadRows(CStockKey& key, bool fromStart)
{
    if (fromStart)
        m_rows = TimedRows(GetTickKind(key));
    m_rows.TakeNew(key);
    return { m_rows.GetCount() };
}

ValueCell CTickTSWnd::GetCell(CStockKey& key, int row, int field)
{
    // Row 0 has no row before it and is compared with itself, so its price direction is 0.
    return GetTradeCell(key, m_rows.At(row), m_rows.At(std::max(row - 1, 0)), field, GetLimits());
}

int CTickTSWnd::FindRowOfTick(CStockKey& key, int tickIndex)
{
    // tickIndex counts in SetTrades, so for the full trades the matching record must be looked up.
    // What isn't among the records taken so far leads to row 0.
    int record = GetTickKind(key) == SetFullTrades ? FindFullTrade(key, tickIndex) : tickIndex;
    return record >= 0 && record < m_rows.GetRecordCount() ? m_rows.RowOf(record) : 0;
}

std::vector<TableColumn> CTickStockSimulate::GetColumns(CStockKey& key)
{
    constexpr UINT PriceTitleId = 39026, VolumeTitleId = 39027;
    auto columns = MakeTradeColumns({ FieldTime, FieldBid, FieldAsk }, key.GetSymbolType());
    columns.insert(columns.end(), { MakeColumn(FieldPrice, PriceTitleId), MakeColumn(FieldLastVolume, VolumeTitleId) });
    return columns;
}

CTickRowsWnd::Notice CTickStockSimulate::GetNotice(CStockKey& key)
{
    constexpr UINT NoTrialTextId = 41099;
    return key.GetSymbolType() == TypeStock ? Notice() : Notice { GetString(NoTrialTextId), Notice::AtTop };
}

std::vector<TableColumn> CTickPMSTSWnd::GetColumns(CStockKey& key)
{
    return MakeTradeColumns({ FieldTime, FieldBid, FieldAsk, FieldPrice, FieldLastVolume }, key.GetSymbolType());
}

ValueCell CTickPMSTSWnd::GetCell(CStockKey& key, int row, int field)
{
    // m_rows lists SetPreMarketMatches here because GetTickKind names it, so the index fits that
    // set.
    if (field == FieldLastVolume && key.GetTickField(SetPreMarketMatches, m_rows.At(row).index, field) == 0)
        return MissingCell();
    return CTickTSWnd::GetCell(key, row, field);
}
