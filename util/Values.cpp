#include "util/Values.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "libs/quotes/TradeVolume.h"
#include "libs/symbols/SymbolListMgr.h"
#include "util/Services.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"
#include "util/TextLists.h"

using enum market::Field;
using enum market::SymbolType;

namespace {

constexpr int SecondsOfDay = 86400;

int versionType = 1;

int SecondsOf(int hhmm)
{
    return (hhmm / 100 * 60 + hhmm % 100) * 60;
}

// Users know the symbols of their default exchanges without a suffix, and a stock on its board of today.
CString GetShownCode(const CString& symbol)
{
    auto id = GetPresentId(symbol);
    if (auto* lists = GetSearchedLists())
        return lists->GetSymbolTableMgr()->HandleDefaultExchangeSymbol(id);
    auto point = id.ReverseFind('.');
    return point > 0 ? id.Left(point) : id;
}

}

bool IsValidFieldValue(int value, int type, int subType)
{
    return value != INT_MIN && (value > 0 || (type == TypeFutures && subType == market::SubTypeSpread));
}

CString FormatSymbolTitle(const CString& symbol, const CString& name, BOOL withCode)
{
    CStockAttr attributes(symbol);
    CString shown = name;
    if (shown.IsEmpty())
        attributes.GetName(shown);
    if (shown.IsEmpty())
        return symbol;
    return withCode ? CString(FormatText("%s(%s)", shown, GetShownCode(symbol))) : shown;
}

bool IsShowingSimQuote(CStockKey* key)
{
    if (!key || key->GetExchID() != market::ExchangeTaiwan || key->GetSymbolType() != TypeStock)
        return false;
    auto state = key->GetField(FieldState);
    auto* parameters = Services().GetSysParam();
    auto isOptional = (state == market::StateCloseDelayed || state == market::StateClosingTrial) && parameters
        && parameters->ShowSimQuote;
    if (state != market::StateOpeningTrial
        && !(state >= market::StateOpenDelayed && state <= market::StateSecondFurtherTrial) && !isOptional)
        return false;
    CString time;
    key->GetFieldString(FieldTrialTime, time);
    return time != "--";
}

int FieldCodeToFieldId(int field)
{
    switch (field) {
    case FieldTime:
        return FieldTrialTime;
    case FieldPrice:
        return FieldTrialPrice;
    case FieldLastVolume:
        return FieldTrialLastVolume;
    case FieldVolume:
        return FieldTrialVolume;
    case FieldSide:
        return FieldTrialSide;
    case FieldChange:
        return FieldTrialChange;
    case FieldChangeRatio:
        return FieldTrialChangeRatio;
    default:
        return field;
    }
}

int GetTypeDependentField(CStockKey* key)
{
    return key ? key->GetField(key->GetSymbolType() == TypeEmergingStock ? FieldEmergingUnit : FieldVolumeUnit)
               : INT_MIN;
}

int GetVolumeUnitSize(CStockKey* key)
{
    constexpr int AmountUnit = 10000;
    if (!key)
        return INT_MIN;
    return CountsMoney(key->GetSymbolType(), key->GetSubType()) ? AmountUnit : key->GetField(FieldVolumeUnit);
}

void GetVolumeUnitText(const CStockAttr* attributes, double value, CString& text)
{
    constexpr double InHundredMillions = 10000;
    text.Empty();
    if (!attributes)
        return;
    auto type = attributes->GetSymbolType(), subType = attributes->GetSubType();
    if (type == TypeStock)
        text.LoadString(41059);
    else if (CountsMoney(type, subType))
        text.LoadString(value < InHundredMillions ? 41167 : 41062);
    else if (market::IsTypeAmong(type, TypeFutures, TypeOption, TypeOptionSpot, TypeForeignIndexFutures))
        text.LoadString(41061);
    else if (type == TypeEmergingStock)
        text.LoadString(41170);
}

void GetVolumeUnitText(const CStockAttr* attributes, CString& text)
{
    GetVolumeUnitText(attributes, 0, text);
}

bool GetSymbolDisplayName(const CString& id, CString& text)
{
    CStockAttr attributes(id);
    CString name;
    attributes.GetName(name);
    if (name.IsEmpty())
        return false;
    text.Format("%s %s", GetShownCode(id), name);
    return true;
}

void GetListItemSymbol(CString& symbol, const std::vector<CString>& ids, int index, bool strip)
{
    if (index < 0 || index >= std::ssize(ids))
        return;
    symbol = ids[index];
    if (auto point = symbol.ReverseFind('.'); strip && point > 0)
        symbol = symbol.Left(point);
}

void GetTradeSections(const CStockAttr* key, std::vector<TradeSection>& sections)
{
    sections.clear();
    for (int i = 0; key && i < 4; ++i) {
        auto time = key->GetTradeTime(i);
        if (time <= 0)
            return;
        sections.push_back({ SecondsOf(time / 10000), SecondsOf(time % 10000) });
    }
}

void ConvertTradeSections(
    const CStockAttr*, const std::vector<TradeSection>& from, std::vector<TradeSection>& to, bool back)
{
    to = from;
    int days = 0, last = -1;
    for (auto& section : to) {
        if (back) {
            section = { section.start % SecondsOfDay, section.end % SecondsOfDay };
            continue;
        }
        if (section.start < last)
            ++days; // past midnight
        last = section.end;
        section.start += days * SecondsOfDay;
        if (section.end < section.start % SecondsOfDay)
            ++days;
        section.end += days * SecondsOfDay;
    }
}

bool SessionsOverlap(const CStockAttr* a, const CStockAttr* b)
{
    std::vector<TradeSection> first, second;
    GetTradeSections(a, first);
    GetTradeSections(b, second);
    return std::ranges::any_of(first, [&](auto& one) {
        return std::ranges::any_of(second, [&](auto& other) { return one.start < other.end && other.start < one.end; });
    });
}

bool QueryLoginInfoNumber(const char* key, int& number)
{
    constexpr int SpecialMarketItem = 28, AnswerSize = 15;
    char text[AnswerSize + 1] = {};
    if (!QOSGetLoginInfo(SpecialMarketItem, text, AnswerSize, key) || std::atoi(text) == 0)
        return false;
    number = std::atoi(text);
    return true;
}

bool GetUserExchAuthMap(std::map<CString, CString>& numbers)
{
    constexpr int ExchangesItem = 0, AnswerSize = 1023;
    char text[AnswerSize + 1] = {};
    numbers.clear();
    if (!QOSGetUserInfo(ExchangesItem, text, AnswerSize))
        return false;
    CStringArray exchanges;
    SplitToArray(text, &exchanges, ',', TRUE);
    for (auto& exchange : exchanges) {
        int number = 0;
        numbers[exchange] = QueryLoginInfoNumber(exchange, number) ? CString(FormatText("%d", number)) : CString();
    }
    return true;
}

bool HasSpecialMarketRight(int exchange)
{
    int number = 0;
    auto wanted = exchange == market::ExchangeShanghai ? 68 : exchange == market::ExchangeShenzhen ? 69 : 0;
    return wanted != 0 && QueryLoginInfoNumber(CString(FormatText("%d", exchange)), number) && number == wanted;
}

void SetVersionType(int type)
{
    versionType = type;
}
int GetVersionType()
{
    return versionType;
}

bool IsFeatureAvailable(int feature)
{
    constexpr int Restricted = 14;
    return feature != Restricted || (versionType != 0 && versionType != 4);
}
