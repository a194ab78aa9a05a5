/*
 * Reads a symbol's quote or one of its trades as the number a user sees, so that alerts compare
 * like with like. ReadPresent chooses between the quote and the last trade, ReadWatched sends
 * volumes to ReadVolume and the rest through ToShownValue. A value that is missing comes out as
 * market::NoNumber.
 */
#include "libs/alerts/WatchedValues.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/FieldTraits.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradeVolume.h"
#include "libs/text/Texts.h"
#include "platform/res/texts.h"

#include <cmath>

namespace {

double GetVolumeUnit(CStockKey& key)
{
    constexpr double IndexUnit = 1e-4;
    int type = key.GetSymbolType();
    if (CountsMoney(type, key.GetSubType()))
        return IndexUnit;
    // At least 1, so a missing unit doesn't turn the volume into 0.
    return type == market::TypeGeneralStock ? std::max(key.GetField(market::FieldVolumeUnit), 1) : 1;
}

double ReadVolume(CStockKey& key, int trade, int field)
{
    CString text; // of an emerging stock with the shares beside its lots
    // The integer only tells whether there is a value; the amount is read from the text.
    int volume
        = trade >= 0 ? key.GetTickFieldString(market::SetTrades, trade, field, text) : key.GetFieldString(field, text);
    if (volume == INT_MIN)
        return market::NoNumber;
    bool isInShares = trade >= 0 && field == market::FieldLastVolume && IsTradeInShares(key, market::SetTrades, trade);
    // With a unit of 1000 the text "5" becomes 5000, unless the trade is already counted in
    // shares.
    return std::atof(text) * (isInShares ? 1 : GetVolumeUnit(key));
}

}

double ToShownValue(CStockKey& key, int field, int value)
{
    auto kind = GetFieldKind(field);
    if (value == INT_MIN
        || (kind == FieldKind::Price && (!key.HasPrice(value) || std::abs(value) == market::MarketPrice)))
        return market::NoNumber;
    // With two decimals 12345 becomes 123.45; a percentage of 250 becomes 2.5 below.
    if (kind == FieldKind::Price || kind == FieldKind::Change)
        return value / std::pow(10.0, key.GetDecimalPt());
    return kind == FieldKind::Percent ? value / 100.0 : value;
}

double ValueOf(CStockKey& key, int field)
{
    CString text;
    if (market::Quote::IsNumber(field))
        return key.GetDoubleFieldString(field, text);
    return ToShownValue(key, field, key.GetField(field));
}

double ValueOfTrade(CStockKey& key, int trade, int field)
{
    return ToShownValue(key, field, key.GetTickField(market::SetTrades, trade, field));
}

CString GetUnitText(const CStockAttr& symbol, int field)
{
    if (GetFieldKind(field) != FieldKind::Volume)
        return {};
    int type = symbol.GetSymbolType();
    return CountsMoney(type, symbol.GetSubType()) ? GetString(texts::HundredMillion)
        : type == market::TypeGeneralStock        ? GetString(texts::Shares)
                                                  : CString();
}

double ReadWatched(CStockKey& key, int trade, int field)
{
    if (GetFieldKind(field) == FieldKind::Volume)
        return ReadVolume(key, trade, field);
    return trade >= 0 ? ValueOfTrade(key, trade, field) : ValueOf(key, field);
}

double ReadPresent(CStockKey& key, int field)
{
    if (!IsOpeningTrial(key))
        return ReadWatched(key, QuoteNow, field);
    // Before the first trade this is -1, the same as QuoteNow, and ReadWatched would read the
    // trial quote after all; hence the test.
    int lastTrade = key.GetTickCurrentIndex(market::SetTrades) - 1;
    return lastTrade < 0 ? market::NoNumber : ReadWatched(key, lastTrade, field);
}
