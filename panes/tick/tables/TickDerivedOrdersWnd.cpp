/*
 * Shows four derived order fields of a future as a single row, with no subscribed set behind it;
 * other symbol types get no columns.
 */
#include "panes/tick/tables/TickDerivedOrdersWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/TradeCells.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickDerivedOrdersWnd, CTickTable)

std::vector<TableColumn> CTickDerivedOrdersWnd::GetColumns(CStockKey& key)
{
    if (key.GetSymbolType() != TypeFutures)
        return {};
    return { MakeColumn(FieldDerivedBidVolume, 39142), MakeColumn(FieldDerivedBid, 39143),
        MakeColumn(FieldDerivedAsk, 39144), MakeColumn(FieldDerivedAskVolume, 39145) };
}

CTickTable::Rows CTickDerivedOrdersWnd::ReadRows(CStockKey& key, bool)
{
    std::array values { key.GetField(FieldDerivedBidVolume), key.GetField(FieldDerivedBid),
        key.GetField(FieldDerivedAsk), key.GetField(FieldDerivedAskVolume) };
    // The exchange stores the new values and returns the old ones, so the comparison tells whether
    // anything changed. GetCell reads the fields from the key again; m_shown serves just this
    // test.
    return { 1, std::exchange(m_shown, values) != values };
}

ValueCell CTickDerivedOrdersWnd::GetCell(CStockKey& key, int, int field)
{
    bool isPrice = field == FieldDerivedBid || field == FieldDerivedAsk;
    return isPrice ? PriceCell(key, key.GetField(field), GetLimits()) : VolumeCell(key, key.GetField(field), field);
}
