/*
 * Chooses the tool tips for a quote grid's headers, from title and sort direction, and for a
 * symbol's badge, from its trading state.
 */
#include "panes/quote/QuoteTips.h"

#include "libs/market/Quote.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/quote/QuoteGrid.h"
#include "services/StockMgr.h"
#include "ui/grid/FieldRoles.h"
#include "ui/TradingState.h"
#include "util/Services.h"
#include "util/SysParam.h"

CString GetHeaderTip(int field, const CString& title, int sortMark)
{
    constexpr int VolatilityDifference = 271;
    constexpr UINT VolatilityDifferenceTip = 40119;
    if (field == FieldMessage)
        return {};
    // Tested before the special tip, so a sorted VolatilityDifference column shows its title and
    // direction instead.
    if (sortMark != SortMarkNone)
        return title + " " + GetString(sortMark == SortMarkDescending ? texts::Descending : texts::Ascending);
    return field == VolatilityDifference ? GetString(VolatilityDifferenceTip) : title;
}

CString GetBadgeTip(CStockKey& key)
{
    auto state = key.GetField(market::FieldState);
    auto session = GetHKSessionName(state);
    // The halt text is only asked for when the state has no session name.
    return session.IsEmpty() ? GetHaltStateText(state, key.GetField(market::FieldDeferral)) : session;
}
