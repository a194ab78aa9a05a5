/*
 * Reads from stock keys what the sector pane needs about an industry: its member symbols, today's
 * turnover and the usual turnover share. A missing value comes back as an empty list or an empty
 * optional, so a caller can tell it from a zero.
 */
#include "panes/sector/SectorMembers.h"

#include "libs/market/Quote.h"
#include "libs/market/SymbolTypes.h"
#include "services/StockList.h"

namespace {

constexpr double MoneyOfIndexUnit = 10000;

}

std::vector<CString> ReadMembers(CStockKey& industry, int item)
{
    // The item is updated first, because the next line reads its rows from the key.
    industry.UpdateDBData(item);
    auto* row = industry.GetDBItemStringArrayAt(item, 0);
    // The symbols come from the first cell of row 0 alone. A missing or empty row gives an empty
    // list.
    return row && !row->IsEmpty() ? ResolveSymbols((*row)[0]) : std::vector<CString>();
}

std::optional<double> ReadTurnover(CStockKey& key, CStockKey& marketIndex)
{
    // The volume of an exchange index is returned without conversion; the other symbols are scaled
    // from money below.
    if (market::IsExchangeIndex(key.GetSymbolType())) {
        int volume = key.GetField(market::FieldVolume);
        return volume > 0 ? std::optional<double>(volume) : std::nullopt;
    }
    double money = key.GetStockValue();
    if (money <= 0)
        return {};
    if (key.GetSymbolType() != market::TypeGeneralStock)
        return money / MoneyOfIndexUnit;
    int unit = marketIndex.GetField(market::FieldVolumeUnit);
    // 5,000,000 with a unit of 1000 gives 5000. A unit of 0 counts as 1, so the division stays
    // defined.
    return money / std::max(unit, 1);
}

std::optional<double> ReadUsualShare(CStockKey& key)
{
    CString text;
    double fraction = key.GetDoubleFieldString(market::FieldAverageTurnoverShare, text);
    // The mark for a missing number has to be tested before the scaling; 0.125 becomes 12.5.
    return fraction == market::NoNumber ? std::nullopt : std::optional(fraction * 100);
}
