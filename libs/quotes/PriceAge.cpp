/*
 * Judges how far a price can be taken for that of now, from the state of the line, the user's
 * rights and the state of trading. GetPriceAgeMark puts this into one mark, on which FillsOrders
 * decides; DescribeLateRights puts the rights alone into words. The flag for the line is shared by
 * all symbols and set from outside through SetQuotesLive.
 */
#include "libs/quotes/PriceAge.h"

#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "platform/toolkit/core/DrawHelpers.h"

#include <cstring>

namespace {

bool areQuotesLive = true;

}

bool AreQuotesLive()
{
    return areQuotesLive;
}

void SetQuotesLive(bool areLive)
{
    areQuotesLive = areLive;
}

COLORREF FadeIfOld(COLORREF color, COLORREF background)
{
    return areQuotesLive ? color : CXTPDrawHelpers::BlendColors(color, background, 0.45);
}

// The order of the tests is the order of precedence: a lost line hides every other reason, and
// end-of-day rights show even outside trading. "!" appears only when no limit of the rights
// applies.
const char* GetPriceAgeMark(CStockKey& key)
{
    if (!AreQuotesLive())
        return "?";
    int exchange = key.GetExchID(), entitlement = key.GetField(market::FieldEntitlement);
    int state = key.GetField(market::FieldState);
    if (CExchAuthUtil::IsEOD(exchange, entitlement))
        return "e";
    if (!CExchAuthUtil::IsInTradingTime(state)) // a close is as good late
        return "";
    // Reached only while trading is in progress, so a delayed symbol loses its "d" after the
    // close.
    if (CExchAuthUtil::IsDelay(exchange, entitlement).first)
        return "d";
    if (CExchAuthUtil::IsTWClose(exchange, entitlement))
        return "c";
    return state == market::StateSuspended ? "!" : "";
}

bool FillsOrders(CStockKey* key)
{
    // A null key gives false before it is dereferenced; an empty mark contains none of these
    // letters and gives true.
    return key && !std::strpbrk(GetPriceAgeMark(*key), "?ce");
}

CString DescribeLateRights(CStockKey& key)
{
    int exchange = key.GetExchID(), entitlement = key.GetField(market::FieldEntitlement);
    // The state of trading isn't asked, so a delay of 20 minutes is still described after the
    // close, when the mark is already empty.
    if (auto [isDelayed, minutes] = CExchAuthUtil::IsDelay(exchange, entitlement); isDelayed)
        return FormatText(GetString(DelayedQuotesText), minutes);
    if (CExchAuthUtil::IsEOD(exchange, entitlement))
        return GetString(texts::NoDataOfToday);
    return CExchAuthUtil::IsTWClose(exchange, entitlement) ? GetString(texts::AfterClose) : CString();
}
