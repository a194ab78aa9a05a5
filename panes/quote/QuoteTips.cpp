#include "panes/quote/QuoteTips.h"

#include "libs/market/Quote.h"
#include "libs/qoStock/StockKey.h"
#include "panes/quote/QuoteGrid.h"
#include "services/StockMgr.h"
#include "ui/grid/FieldRoles.h"
#include "ui/TradingState.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

CString GetStateText(int state)
{
    constexpr UINT TrialBeforeOpen = 40116, TrialBeforeClose = 40117;
    auto* parameters = Services().GetSysParam();
    if (state == '4' || state == '5')
        return GetString(TrialBeforeOpen);
    if (state == '6' && parameters && parameters->GetShowSimQuote())
        return GetString(TrialBeforeClose);
    auto session = GetHKSessionName(state);
    return session.IsEmpty() ? GetHaltStateText(state, 0) : session;
}

CString GetTipValue(CStockKey& key, int field)
{
    CString text;
    key.GetID(text);
    if (field == market::FieldId)
        return GetStockMgr() ? GetStockMgr()->NormalizeSymbol(text) : text;
    if (field == market::FieldName)
        return FormatSymbolTitle(text);
    if (field == market::FieldState)
        return GetStateText(key.GetField(field));
    key.GetFieldString(field, text);
    return text.IsEmpty() ? "--" : text;
}

}

CString GetHeaderTip(int field, const CString& title, int sortMark)
{
    constexpr int VolatilityDifference = 271;
    constexpr UINT VolatilityDifferenceTip = 40119, Ascending = 40037, Descending = 40038;
    if (field == FieldMessage)
        return {};
    if (sortMark != SortMarkNone)
        return title + " " + GetString(sortMark == SortMarkDescending ? Descending : Ascending);
    return field == VolatilityDifference ? GetString(VolatilityDifferenceTip) : title;
}

CString GetSymbolTip(CStockKey& key)
{
    using namespace market;
    constexpr UINT FirstCaption = 40102;
    constexpr int Fields[] = { FieldId, FieldName, FieldTradingDay, FieldTime, FieldPrice, FieldChange,
        FieldChangeRatio, FieldHigh, FieldLow, FieldState };
    CString tip;
    auto caption = FirstCaption;
    for (auto field : Fields) {
        if (auto value = GetTipValue(key, field); !value.IsEmpty())
            tip.AppendFormat("%s ： %s\r\n", GetString(caption), value);
        ++caption;
    }
    return tip;
}

CString GetBadgeTip(CStockKey& key)
{
    auto state = key.GetField(market::FieldState);
    auto session = GetHKSessionName(state);
    return session.IsEmpty() ? GetHaltStateText(state, key.GetField(market::FieldDeferral)) : session;
}
