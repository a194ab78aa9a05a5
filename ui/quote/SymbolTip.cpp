/*
 * Builds the tool tip of a symbol from a fixed list of fields. GetSymbolTip puts a caption before
 * each value that GetTipValue returns and leaves out empty ones; GetStateText words the trading
 * state.
 */
#include "ui/quote/SymbolTip.h"

#include "libs/market/Quote.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "services/StockMgr.h"
#include "ui/TradingState.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/Values.h"

namespace {

CString GetStateText(int state)
{
    auto* parameters = Services().GetSysParam();
    if (state == '4' || state == '5')
        return GetString(texts::OpeningTrial);
    if (state == '6' && parameters && parameters->GetShowSimQuote())
        return GetString(texts::ClosingTrial);
    // A Hong Kong session name goes first, the halt text is the fallback. If that is empty too,
    // the tip has no state line.
    auto session = GetHKSessionName(state);
    return session.IsEmpty() ? GetHaltStateText(state, 0) : session;
}

CString GetTipValue(CStockKey& key, int field)
{
    CString text;
    key.GetID(text);
    if (field == market::FieldId)
        return GetSymbolHub() ? GetSymbolHub()->NormalizeSymbol(text) : text;
    if (field == market::FieldName)
        return FormatSymbolTitle(text);
    if (field == market::FieldState)
        return GetStateText(key.GetField(field));
    // The reading stands first in the condition because every field needs its text; only a price
    // that exists gets the age mark.
    if (key.GetFieldString(field, text) != INT_MIN && field == market::FieldPrice)
        text += GetPriceAgeMark(key);
    return text.IsEmpty() ? "--" : text;
}

}

CString GetSymbolTip(CStockKey& key, bool showsState)
{
    using namespace market;
    constexpr UINT FirstCaption = 40102;
    constexpr int Fields[] = { FieldId, FieldName, FieldTradingDay, FieldTime, FieldPrice, FieldChange,
        FieldChangeRatio, FieldHigh, FieldLow, FieldState };
    CString tip;
    auto caption = FirstCaption;
    for (auto field : Fields) {
        auto value = field == FieldState && !showsState ? CString() : GetTipValue(key, field);
        if (!value.IsEmpty())
            tip.AppendFormat("%s ： %s\r\n", GetString(caption), value);
        // Caption ids run parallel to Fields, so this counts skipped lines too: the price, fifth
        // in the list, has 40106.
        ++caption;
    }
    return tip;
}
