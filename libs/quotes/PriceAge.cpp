#include "libs/quotes/PriceAge.h"

#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"

const char* GetPriceAgeMark(CStockKey& key)
{
    int exchange = key.GetExchID(), entitlement = key.GetField(market::FieldEntitlement);
    int state = key.GetField(market::FieldState);
    if (CExchAuthUtil::IsEOD(exchange, entitlement))
        return "e";
    if (!CExchAuthUtil::IsInTradingTime(state)) // a close is as good late
        return "";
    if (CExchAuthUtil::IsDelay(exchange, entitlement).first)
        return "d";
    if (CExchAuthUtil::IsTWClose(exchange, entitlement))
        return "c";
    return state == market::StateSuspended ? "!" : "";
}
