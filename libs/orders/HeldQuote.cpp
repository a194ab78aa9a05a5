/*
 * Finds the all-day twin of a day contract and chooses, at each call of Get, which of the two
 * quotes a holding counts at. The day's own quote has to exist; the all-day one replaces it only
 * with a price of its own.
 */
#include "libs/orders/HeldQuote.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/StockKey.h"

CString FindAllDayTwin(const CString& symbol)
{
    auto contract = FindSymbol(CDealMgr::GetTfxNID(symbol));
    CString day;
    return contract && CDealMgr::IsAllDayTradeSymbol(contract->exchange, contract->twinId, day) ? contract->twinId : "";
}

HeldQuote::HeldQuote(const CString& symbol)
    : m_own(symbol)
    , m_allDay(FindAllDayTwin(symbol))
{
}

// A night belongs to the next trading date, until whose opening the day's session has no price.
CStockKey* HeldQuote::Get() const
{
    auto *own = m_own.Get(), *allDay = m_allDay.Get();
    if (!own || !COrderUtil::GetFieldPrice(allDay, market::FieldPrice))
        return own;
    // All-day at 20260106 against 20260105 wins; on equal dates it serves only until the day's
    // quote has a price.
    bool isNewer = allDay->GetField(market::FieldTradingDay) > own->GetField(market::FieldTradingDay);
    return isNewer || !COrderUtil::GetFieldPrice(own, market::FieldPrice) ? allDay : own;
}

bool HeldQuote::IsChangedBy(const DataNotify& notice) const
{
    auto *own = m_own.Get(), *allDay = m_allDay.Get();
    return (own && own->IsNotifyForMe(notice)) || (allDay && allDay->IsNotifyForMe(notice));
}
