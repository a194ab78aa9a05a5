/*
 * Turns a record of a trade list into table cells, and a symbol type into the columns that suit
 * it. GetTradeFields picks the fields, MakeTradeColumns gives them titles, and GetTradeCell is
 * then asked for one field of one row at a time. Nothing is kept between calls: the caller hands
 * in the trade before, since a volume may take its color from the price change.
 */
#include "panes/tick/tables/TradeCells.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradeVolume.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/TableColors.h"
#include "util/NumberTexts.h"

using namespace market;

namespace {

bool IsIndex(int type)
{
    return IsExchangeIndex(type) || IsTypeAmong(type, TypeEmergingIndex, TypeGeneralIndex);
}

UINT GetTitleId(int field, int symbolType)
{
    constexpr std::pair<int, UINT> Titles[] = { { FieldTime, 39003 }, { FieldPrice, 39001 }, { FieldBid, 39007 },
        { FieldAsk, 39008 }, { FieldLastVolume, 39005 }, { FieldVolume, 39006 }, { FieldBank, 39017 } };
    auto found = std::ranges::find(Titles, field, &std::pair<int, UINT>::first);
    // The price of an index has a title of its own. A field without an entry gets title id 0.
    return field == FieldPrice && IsIndex(symbolType) ? texts::Index : found == std::end(Titles) ? 0 : found->second;
}

CString GetHongKongMark(CStockKey& key, RecordRef trade)
{
    return key.GetSymbolType() == TypeGeneralStock && key.GetSubType() == SubTypeHongKongShare
        ? GetRecordMark(key, trade)
        : CString();
}

ValueCell GetLastVolumeCell(CStockKey& key, RecordRef trade, RecordRef before)
{
    auto read = [&](RecordRef record, int field) { return key.GetTickField(record.set, record.index, field); };
    int type = key.GetSymbolType();
    double volume = GetRecordVolume(key, trade, FieldLastVolume);
    // The 64-bit difference can't overflow even if a price is INT_MIN, the value that
    // GetRecordVolume takes for none.
    int color = IsIndex(type) || type == TypeCurrency
        ? GetDirectionColor(std::int64_t { read(trade, FieldPrice) } - read(before, FieldPrice))
        : GetSideColor(read(trade, FieldSide));
    auto cell = VolumeCell(key, volume, FieldLastVolume, color);
    // Only the text is replaced; the color chosen above stays.
    if (IsTradeInShares(key, trade.set, trade.index))
        FormatVolumeText({}, type, key.GetSubType(), cell.text, volume, FieldLastVolume, 0, 1);
    return cell;
}

}

std::vector<int> GetTradeFields(int type)
{
    if (IsTypeAmong(type, TypeStock, TypeFutures, TypeOption, TypeEmergingStock, TypeForeignIndexFutures,
            TypeGeneralStock, TypeGeneralFutures, TypeBond))
        return { FieldTime, FieldBid, FieldAsk, FieldPrice, FieldLastVolume, FieldVolume };
    if (IsIndex(type) || type == TypeBondMarket)
        return { FieldTime, FieldPrice, FieldLastVolume, FieldVolume };
    if (IsTypeAmong(type, TypeFuturesSpot, TypeOptionSpot, TypeForeignIndexSpot, TypeGeneralFuturesSpot))
        return { FieldTime, FieldPrice };
    if (type == TypeCurrency)
        return { FieldTime, FieldBid, FieldAsk, FieldBank };
    // A type that no case above names gets no price column.
    return { FieldTime, FieldBid, FieldAsk, FieldLastVolume, FieldVolume };
}

TableColumn MakeColumn(int field, UINT titleId, UINT align)
{
    return { field, LabelCell(titleId, table_color::Title, align) };
}

std::vector<TableColumn> MakeTradeColumns(const std::vector<int>& fields, int symbolType)
{
    std::vector<TableColumn> columns;
    for (int field : fields)
        columns.push_back(MakeColumn(field, GetTitleId(field, symbolType)));
    return columns;
}

ValueCell GetTradeCell(CStockKey& key, RecordRef trade, RecordRef before, int field, const PriceLimits& limits)
{
    constexpr int ThreeDecimals = 3;
    int value = key.GetTickField(trade.set, trade.index, field);
    switch (field) {
    case FieldBid:
    case FieldAsk:
        return PriceCell(key, value, limits);
    case FieldPrice: {
        auto cell = PriceCell(key, value, limits);
        // A price marked P is written anew with three decimals, in the color that PriceCell gave
        // it. For symbols other than Hong Kong shares the mark comes back empty, so their text
        // stays.
        if (GetHongKongMark(key, trade) == "P")
            key.GetTickFieldString(trade.set, trade.index, field, cell.text, ThreeDecimals);
        return cell;
    }
    case FieldLastVolume:
        return GetLastVolumeCell(key, trade, before);
    case FieldVolume:
        // An emerging stock's volume can have a fraction, which the integer in value would lose.
        return VolumeCell(key, GetRecordVolume(key, trade, field), field);
    default:
        return { .text = GetRecordText(key, trade, field), .isDigits = field != FieldBank };
    }
}

bool IsHKStock(const CStockAttr& symbol)
{
    // Wider than the test in GetHongKongMark, which takes SubTypeHongKongShare alone, so a symbol
    // can pass here without its P prices being written anew.
    int subType = symbol.GetSubType();
    return symbol.GetSymbolType() == TypeGeneralStock
        && (subType == SubTypeHongKongShare || (subType >= 201 && subType <= 205)
            || (subType >= 301 && subType <= 304));
}
