/*
 * Tells in which unit a volume is counted and converts single trades to trading units.
 * GetTradeLots asks IsTradeInShares whether the volume of a tick has to be divided by the unit of
 * its symbol.
 */
#include "libs/quotes/TradeVolume.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"

bool CountsMoney(int symbolType, int subType)
{
    using namespace market;
    return CStockKey::IsShowStockValueFieldAsVol(symbolType)
        || (symbolType == TypeGeneralIndex && (subType == SubTypeChineseIndex || subType == SubTypeHongKongIndex));
}

bool IsTradeInShares(CStockKey& key, int set, int index)
{
    using namespace market;
    constexpr std::string_view MarksOfShares = "DMP";
    if (key.GetTickField(set, index, FieldMark) == INT_MIN || key.GetSymbolType() != TypeGeneralStock
        || key.GetSubType() != SubTypeHongKongShare)
        return false;
    CString mark;
    key.GetTickFieldString(set, index, FieldMark, mark);
    return mark.GetLength() == 1 && MarksOfShares.find(mark[0]) != MarksOfShares.npos;
}

int GetTradeLots(CStockKey& key, int set, int index)
{
    int volume = key.GetTickField(set, index, market::FieldLastVolume);
    // Zero and negative volumes, INT_MIN among them, go back as they are.
    if (volume <= 0 || !IsTradeInShares(key, set, index))
        return volume;
    // Whole division drops the rest: 1,250 shares at a unit of 500 give 2. A unit below 1 counts
    // as 1, which avoids a division by zero.
    return volume / std::max(key.GetField(market::FieldVolumeUnit), 1);
}
