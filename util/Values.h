#pragma once

#include "libs/market/Types.h"
#include "platform/coll/arrays.h"

#include <climits>
#include <map>
#include <vector>

class CStockAttr;
class CStockKey;

using market::NoNumber;

// The only way to ask whether a value is there.
bool IsValidFieldValue(int value, int type, int subType);
constexpr bool IsValidTimeSeconds(int value)
{
    return value >= 1 && value <= 86400;
}
constexpr bool IsValidNonNegative(double value)
{
    return value != NoNumber && value >= 0;
}
constexpr bool IsPositiveValue(int value)
{
    return value > 0;
}

// Symbols

// The name, or "name(code)". An unknown symbol gives its id.
CString FormatSymbolTitle(const CString& symbol, const CString& name = {}, BOOL withCode = FALSE);
inline void FormatSymbolTitle(CString& text, const CString& symbol, const CString& name = {}, BOOL withCode = FALSE)
{
    text = FormatSymbolTitle(symbol, name, withCode);
}
// Trial matching runs and its values are shown.
bool IsShowingSimQuote(CStockKey* key);
// The trial-matching counterpart of a field; others unchanged.
int FieldCodeToFieldId(int field);
// The trading unit.
int GetTypeDependentField(CStockKey* key);
int GetVolumeUnitSize(CStockKey* key);
void GetVolumeUnitText(const CStockAttr* attributes, CString& text);
void GetVolumeUnitText(const CStockAttr* attributes, double value, CString& text);
bool GetSymbolDisplayName(const CString& id, CString& text); // "code name"; false and untouched when unknown
void GetListItemSymbol(CString& symbol, const std::vector<CString>& ids, int index, bool strip);

struct TradeSection {
    int start; // seconds of the day
    int end;
};
void GetTradeSections(const CStockAttr* key, std::vector<TradeSection>& sections);
// Onto the symbol's own trading day, where times past midnight go on counting, and back.
void ConvertTradeSections(
    const CStockAttr* key, const std::vector<TradeSection>& from, std::vector<TradeSection>& to, bool back);
bool SessionsOverlap(const CStockAttr* a, const CStockAttr* b);

bool HasSpecialMarketRight(int exchange);
bool IsFeatureAvailable(int feature);
void SetVersionType(int type); // the edition of the application
int GetVersionType();

bool QueryLoginInfoNumber(const char* key, int& number); // false for none or 0
// The user's exchanges by id, each with the number above as text, or none. False when the login doesn't tell.
bool GetUserExchAuthMap(std::map<CString, CString>& numbers);
