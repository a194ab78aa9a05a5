/*
 * Supplies the rows and cells of a trade table from m_trades, which ReadRows has to fill before
 * GetCell can read it.
 */
#include "panes/tick/tables/RIRBaseWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/TradeCells.h"

IMPLEMENT_DYNCREATE(RIRBaseWnd, CTickTable)

namespace {

bool HasSpecialTrades(const CStockKey& key)
{
    constexpr int SubTypeWithout = 205;
    return IsHKStock(key) && key.GetSubType() != SubTypeWithout;
}

}

std::vector<int> RIRBaseWnd::GetSets(CStockKey& key)
{
    // The same test is passed to TakeNew in ReadRows, so the special trades are asked for just
    // when their set is subscribed.
    if (HasSpecialTrades(key))
        return { market::SetTrades, market::SetSpecialTrades };
    return { market::SetTrades };
}

std::vector<TableColumn> RIRBaseWnd::GetColumns(CStockKey& key)
{
    return MakeTradeColumns(GetTradeFields(key.GetSymbolType()), key.GetSymbolType());
}

CTickTable::Rows RIRBaseWnd::ReadRows(CStockKey& key, bool fromStart)
{
    if (fromStart)
        m_trades = {};
    int known = m_trades.GetCount();
    bool isAppended = m_trades.TakeNew(key, HasSpecialTrades(key));
    // The volume of a market index follows its price, into the same record.
    bool isLastRewritten = key.GetSymbolType() == market::TypeMarketIndex && m_trades.GetCount() == known;
    // Without a new row, a market index still sets the flag, since its last row may have changed
    // in place.
    return { m_trades.GetCount(), !isAppended || isLastRewritten };
}

ValueCell RIRBaseWnd::GetCell(CStockKey& key, int row, int field)
{
    // The first row has no row before it, so it is passed as its own predecessor.
    return GetTradeCell(key, m_trades.At(row), m_trades.At(std::max(row - 1, 0)), field, GetLimits());
}
